/*
 * Walks the JSON files below server/ and looks up the ids they name in the content's tables; what
 * doesn't fit becomes an error in the log, and the check goes on. CheckAccounts builds one
 * AccountCheck for the whole run and hands it file after file: trials and the week by their paths,
 * the rest by shape, a list as heroes and anything else as an account. An account's heroes go
 * through the same CheckHeroes as a bare list. The accounts are also kept until the end, because
 * their member names can be compared only once all have been read.
 */
#include "tools/tables/AccountCheck.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "tools/tables/HeroCheck.h"

namespace Tools
{

using Engine::Concat;
using Engine::Json;
using Engine::Log;

namespace
{

// Keeps what the lookups share between files: whole rows by id where their content matters, and in
// known the ids of each table that was asked for. It holds the tables by reference, so they must
// outlive it.
class AccountCheck
{
public:
    explicit AccountCheck(const TableRows& tables)
        : tables(tables), stars(RowsById(tables, "hero_base")), skills(RowsById(tables, "skill_base")),
          characters(RowsById(tables, "hero_character"))
    {
    }

    /// Of whoever begins with it.
    void CheckAccount(const std::string& file, const Json& account)
    {
        const Json player = account["player_info"];
        if (player["roleName"].ToText().empty())
        {
            Log::Error(file + ", player_info: it has no roleName");
        }
        Find(file + ", player_info, level", "user_level", player["level"].ToText());
        const Json items = account["user_item"]; // the first row names the columns
        for (size_t i = 1; i < items.Size(); ++i)
        {
            Find(file + ", user_item", "item_base", items.At(i).At(0).ToText());
        }
        const Json mission = account["user_mission"];
        Find(file + ", user_mission, progress", "map_general", mission["progress"].ToText());
        // The keys of starLevel are the ids of levels; only they are looked up, not the stars.
        for (const auto& [level, stars] : mission["starLevel"].Members())
        {
            Find(file + ", user_mission, starLevel", "map_general", level);
        }
        CheckHeroes(file, account["user_hero"]);
        CheckTeams(file, account);
    }

    void CheckHeroes(const std::string& file, const Json& heroes)
    {
        // Fresh for each list: a hero may stand in several files, but once in each.
        std::set<std::string> known;
        for (const Json& hero : heroes.Items())
        {
            const std::string who = Concat(file, ": hero ", hero["cid"].ToText());
            // These have to be JSON numbers. An id written as text would get through the lookups
            // below, since they compare text.
            for (const char* needed : {"cid", "heroId", "level", "qualityId", "battlePoint", "soulId"})
            {
                if (!hero[needed].IsNumber())
                {
                    Log::Error(Concat(who, " has no ", needed));
                }
            }
            if (!known.insert(hero["cid"].ToText()).second)
            {
                Log::Error(who + " stands there twice");
            }
            Find(who, "hero_character", hero["cid"].ToText());
            Find(who + ", heroId", "hero_base", hero["heroId"].ToText());
            // The row of hero_base must belong to this hero: with cid 3 and heroId 31, row 31
            // needs cid 3. A heroId without a row is left to the lookup before.
            if (const auto star = stars.find(hero["heroId"].ToText());
                star != stars.end() && star->second["cid"] != hero["cid"])
            {
                Log::Error(Concat(who, ", heroId: the row ", star->first, " of hero_base is hero ",
                                  star->second["cid"].ToText(), "'s (cid)"));
            }
            Find(who + ", level", "hero_level", hero["level"].ToText());
            Find(who + ", qualityId", "hero_upgrade", hero["qualityId"].ToText());
            Find(who + ", soulId", "soul_part", hero["soulId"].ToText());
            for (const auto& [skill, level] : hero["skills"].Members())
            {
                Find(who + ", skills", "skill_base", skill);
                // Says nothing of a skill without a row, which the lookup above has reported.
                CheckSkillLevel(skills, who + ", skills: ", skill, level);
            }
            const auto character = characters.find(hero["cid"].ToText());
            // Goes the other way, from the character's skills to those the hero has. For a cid
            // without a row the list is empty, so nothing more is logged here.
            for (const Json& skill :
                 character != characters.end() ? character->second["skills"].Items() : std::vector<Json>())
            {
                if (!hero["skills"].Has(skill.ToText())) // nothing would give him one later
                {
                    Log::Error(Concat(who, ", skills: he lacks his skill ", skill.ToText()));
                }
            }
            for (const auto& [talent, level] : hero["talents"].Members())
            {
                Find(who + ", talents", "hero_talent", talent);
            }
            for (const Json& skill : hero["friendshipSkill"].Items())
            {
                Find(who + ", friendshipSkill", "friendship_skill", skill.ToText());
            }
        }
    }

    void CheckTrials(const std::string& file, const Json& trials)
    {
        for (const auto& [level, items] : trials.Members())
        {
            const std::string place = Concat(file, ": level ", level);
            Find(place, "map_base", level);
            for (const Json& item : items.Items())
            {
                Find(place, "item_base", item["itemId"].ToText());
                // Anything below 1 counts as none, so a 0 or a negative number is reported as
                // well.
                if (item["count"].AsNumber() < 1)
                {
                    Log::Error(Concat(place, ": ", item.Write(), " has no count"));
                }
            }
        }
    }

    void CheckWeek(const std::string& file, const Json& week)
    {
        for (const Json& day : week.Items())
        {
            for (const Json& level : day.Items())
            {
                Find(file, "map_base", level.ToText());
            }
        }
    }

private:
    /// Whoever stands in an account's team is among its heroes.
    static void CheckTeams(const std::string& file, const Json& account)
    {
        std::set<std::string> owned;
        for (const Json& hero : account["user_hero"].Items())
        {
            owned.insert(hero["cid"].ToText());
        }
        constexpr size_t places = 5;
        for (const auto& [team, formation] : account["user_formation"].Members())
        {
            // Only d1 must have somebody in it; other teams may be empty. The size counts places,
            // so a list of six entries is too long even if some of them are 0.
            if ((team == "d1" && formation["heros"].Size() == 0) || formation["heros"].Size() > places)
            {
                Log::Error(Concat(file, ": user_formation, ", team, ": a team has 1 to ", uint64_t(places),
                                  " heroes"));
            }
            for (const Json& hero : formation["heros"].Items())
            {
                // A 0 is a place with nobody in it.
                if (hero != Json(0) && !owned.contains(hero.ToText()))
                {
                    Log::Error(
                        Concat(file, ": user_formation, ", team, ": user_hero has no hero ", hero.ToText()));
                }
            }
        }
    }

    /// 0 names nothing.
    void Find(const std::string& place, const std::string& table, const std::string& id)
    {
        // The ids of a table are gathered at the first question about it and kept for later ones.
        // A table that isn't there leaves an empty set, so ids looked up in it are reported, not
        // passed over.
        const auto [ids, isNew] = known.try_emplace(table);
        for (const Json& row : isNew ? RowsOf(tables, table) : std::vector<Json>())
        {
            ids->second.insert(row["id"].ToText());
        }
        // Empty text passes like 0, so a caller that needs the member must ask for it separately,
        // as CheckHeroes does with its list of needed names.
        if (id != "0" && !id.empty() && !ids->second.contains(id))
        {
            Log::Error(Concat(place, ": ", table, " has no row ", id));
        }
    }

    const TableRows& tables;
    const std::map<std::string, Json> stars;
    const std::map<std::string, Json> skills;
    const std::map<std::string, Json> characters;
    std::map<std::string, std::set<std::string>> known; // the ids of each table
};

/// Accounts have the same members: one that another lacks is misspelt, here or there.
void CompareNames(const std::string& path, const Json& account, const std::string& other, const Json& known)
{
    // Looks one way only, from account to known; CheckAccounts calls it for both orders of a pair.
    for (const auto& [name, value] : account.Members())
    {
        if (!known.Has(name))
        {
            Log::Error(Concat(path, ": ", other, " has no ", name));
        }
    }
}

} // namespace

void CheckAccounts(const TableRows& tables, const ContentFiles& files)
{
    AccountCheck check(tables);
    std::map<std::string, Json> accounts;
    // Only content with something below server/ must have the files that the game server reads;
    // other content passes without them.
    const bool isForServers = std::ranges::any_of(files.GetFiles(), [](const ContentFiles::File& file)
                                                  { return file.path.starts_with("server/"); });
    for (const char* name : {"newPlayer", "enterGame", "recruits", "trials"})
    {
        if (isForServers && files.Find(Concat("server/", name)) == nullptr)
        {
            Log::Error(Concat("there is no server/", name, ".json, which the game server reads"));
        }
    }
    for (const auto& file : files.GetFiles())
    {
        const auto told = file.path.starts_with("server/") ? Json::Parse(file.data) : std::nullopt;
        if (!told)
        {
            continue; // or it was named already
        }
        // The two paths must be tested before the shape: the week is a list too and would be taken
        // for heroes, and trials have members as an account does.
        if (file.path == "server/trials.json")
        {
            check.CheckTrials(file.path, *told);
        }
        else if (file.path == "server/week.json")
        {
            check.CheckWeek(file.path, *told);
        }
        else if (told->IsArray())
        {
            check.CheckHeroes(file.path, *told);
        }
        else
        {
            check.CheckAccount(file.path, *told);
            accounts[file.path] = *told;
        }
    }
    for (const auto& [path, account] : accounts)
    {
        // Each account also meets itself here, which finds nothing. The names inside player_info
        // need a call of their own, because CompareNames doesn't look into members.
        for (const auto& [other, known] : accounts)
        {
            CompareNames(path, account, other, known);
            CompareNames(path, account["player_info"], other, known["player_info"]);
        }
    }
}

} // namespace Tools
