/*
 * Compares the tables of heroes, skills and monsters with each other and logs an error where a row
 * exists but belongs to somebody else, or where values contradict each other. CheckHeroes goes
 * through hero_character, hero_base and map_monster in turn, with the rows that its helpers look
 * up put in maps by id beforehand. Helpers that take a place use it as the beginning of their
 * message, so it must end with its own separator. CheckSkillLevel also serves the check of
 * accounts, whose heroes have skill levels too.
 */
#include "tools/tables/HeroCheck.h"
#include "client/base/Numbers.h"
#include "client/records/SkillEnums.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace Tools
{

using Engine::Concat;
using Engine::Json;
using Engine::Log;

namespace
{

/// A row that isn't there has been told already.
void CheckStar(const std::map<std::string, Json>& stars, const std::string& place, const Json& star,
               const Json& character)
{
    const auto row = stars.find(star.ToText());
    // If character 3 names row 31, that row must have cid 3.
    if (row != stars.end() && row->second["cid"] != character)
    {
        Log::Error(Concat(place, "the row ", star.ToText(), " of hero_base is hero ",
                          row->second["cid"].ToText(), "'s (cid), not ", character.ToText(), "'s"));
    }
}

/// Whoever writes a character's id where a row of hero_base is wanted may get somebody else's row.
void CheckWho(const std::map<std::string, Json>& stars, const std::map<std::string, Json>& characters,
              const Json& monster)
{
    const std::string who = monster["avatarId"].ToText();
    // Asked only where hero_base has rows; without them no avatarId could name one.
    if (!stars.empty() && monster["avatarId"].AsNumber() <= 0)
    {
        Log::Error(Concat("tables/map_monster.json: row ", monster["id"].ToText(),
                          ", avatarId: without a row of hero_base he is nobody"));
    }
    // The same number is tried as a row of hero_base and as a character, to see which of them was
    // meant. If either is missing, or both lead to the same hero, there is nothing to confuse.
    const auto star = stars.find(who);
    const auto meant = characters.find(who);
    if (star == stars.end() || meant == characters.end() || star->second["cid"] == meant->second["id"])
    {
        return;
    }
    const auto known = meant->second["skills"].Items();
    for (const Json& skill : monster["skills"].Items())
    {
        // A shared skill gives the mix-up away: avatarId 5 is a row of hero 3, yet the monster has
        // a skill of character 5. One such skill is enough, so the first message ends the search.
        if (std::ranges::find(known, skill.At(0)) != known.end())
        {
            Log::Error(Concat("tables/map_monster.json: row ", monster["id"].ToText(), ", avatarId: ", who,
                              " is hero ", star->second["cid"].ToText(),
                              "'s row in hero_base, and his skills are those of character ", who,
                              ": name that one's row there"));
            return;
        }
    }
}

// Reports a skill that is listed twice, and a character who looks for side 2 while a JobSkill of
// his is for side 1 and has 1 as its first target type. All of these must hold together; later
// target types don't count.
void CheckSkills(const std::map<std::string, Json>& skills, const Json& character)
{
    const std::string place = Concat("tables/hero_character.json: row ", character["id"].ToText(), ", ");
    constexpr int enemies = 1;
    constexpr int ownSide = 2;
    constexpr int hisTarget = 1;
    std::set<std::string> own;
    for (const Json& id : character["skills"].Items())
    {
        if (!own.insert(id.ToText()).second)
        {
            Log::Error(Concat(place, "skills: ", id.ToText(), " stands there twice"));
        }
        const auto skill = skills.find(id.ToText());
        const Json row = skill != skills.end() ? skill->second : Json();
        // One that looks for enemies by itself may be a guard's, who stays with his friends.
        if (Client::IntOf(character["targetSide"]) == ownSide &&
            Client::IntOf(row["targetSide"]) == enemies &&
            Client::IntOf(row["releaseType"]) == static_cast<int>(Client::SkillReleaseTypes::JobSkill) &&
            Client::IntOf(row["targetTypes"].At(0)) == hisTarget)
        {
            Log::Error(Concat(place, "targetSide: he looks for his own side, and his attack ", id.ToText(),
                              " is for enemies"));
        }
    }
}

} // namespace

void CheckSkillLevel(const std::map<std::string, Json>& skills, const std::string& place,
                     const std::string& skill, const Json& level)
{
    const auto row = skills.find(skill);
    // A most of 0 means that no limit is known, and then any level passes. With a maxLevel of 10,
    // the levels 1 and 10 pass, while 0 and 11 are reported.
    const double most = row != skills.end() ? row->second["maxLevel"].AsNumber() : 0;
    if (most > 0 && (level.AsNumber() < 1 || level.AsNumber() > most))
    {
        Log::Error(Concat(place, "skill ", skill, " has the levels 1 to ", most, ", not ", level.ToText()));
    }
}

void CheckHeroes(const TableRows& tables)
{
    const auto stars = RowsById(tables, "hero_base");
    const auto skills = RowsById(tables, "skill_base");
    std::map<std::string, std::string> owners; // of pieces
    for (const Json& row : RowsOf(tables, "hero_character"))
    {
        const std::string place = Concat("tables/hero_character.json: row ", row["id"].ToText(), ", ");
        CheckStar(stars, place + "initialId: ", row["initialId"], row["id"]);
        CheckSkills(skills, row);
        const std::string piece = row["pieceId"].ToText();
        // The first row with a piece becomes its owner, and later rows are reported against that
        // one. Empty text and 0 get an owner here too, but the test below passes them over, so
        // many heroes may have them.
        const auto [owner, isFirst] = owners.try_emplace(piece, row["id"].ToText());
        if (!isFirst && !piece.empty() && piece != "0")
        {
            Log::Error(Concat(place, "pieceId: ", piece, " is hero ", owner->second, "'s"));
        }
    }
    // The next star must still be the same hero's: if row 31 with cid 3 names row 32, that one
    // needs cid 3 as well.
    for (const auto& [id, row] : stars)
    {
        CheckStar(stars, Concat("tables/hero_base.json: row ", id, ", nextStarId: "), row["nextStarId"],
                  row["cid"]);
    }
    const auto characters = RowsById(tables, "hero_character");
    for (const Json& monster : RowsOf(tables, "map_monster"))
    {
        for (const Json& skill : monster["skills"].Items())
        {
            // A monster's skill is a list with the id first and the level second.
            CheckSkillLevel(skills,
                            Concat("tables/map_monster.json: row ", monster["id"].ToText(), ", skills: "),
                            skill.At(0).ToText(), skill.At(1));
        }
        CheckWho(stars, characters, monster);
    }
}

} // namespace Tools
