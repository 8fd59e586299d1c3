/*
 * Holds the tables of levels against each other and against the scenes the levels are played in,
 * and logs what would make one impossible to open, play or win. CheckLevels first looks at the
 * tables as a whole: the order of the map, and stories nobody begins. Then it joins each level's
 * row with its row in map_base and its layout into a Level, which the smaller checks read and
 * report through. CheckWaves has to come first among these, because the number of paths it returns
 * is what CheckStories and CheckLayout measure against.
 */
#include "tools/packer/LevelCheck.h"
#include "client/base/Numbers.h"
#include "client/base/Tags.h"
#include "client/battle/CameraTriggerBehaviour.h"
#include "client/battle/EnemyLocations.h"
#include "client/battle/WayPoints.h"
#include "client/config/ConfigTable.h"
#include "client/records/BuffEnums.h"
#include "engine/core/Log.h"
#include "engine/core/Numbers.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"

namespace Tools
{

using namespace Engine;
using Client::IntOf;

namespace
{

/// A level's own row, the one in the table of its kind, and what its scene is furnished with.
struct Level
{
    // The three references own nothing: they lead to rows and a node that CheckLevels holds, so a
    // Level is good for one round of its loop.
    const Json& base;
    const Json& detail;
    const Node& layout;
    std::string table; // of its kind

    // The column decides which file is named: map_base if the level's row there has it, otherwise
    // the table of its kind. Checks can so report a column without knowing where it lives.
    void Report(std::string_view column, const std::string& what) const
    {
        Log::Error(Concat("tables/", base.Has(column) ? "map_base" : table, ".json: row ",
                          base["id"].ToText(), ", ", column, ": ", what));
    }
};

// Looks at the names of the moments only, not at the stories. The number of paths comes from
// CheckWaves and is 0 for a kind without waves.
void CheckStories(const Level& level, int sections)
{
    for (const auto& [moment, story] : level.base["storyLine"].Members())
    {
        bool isKnown = moment == "battle_before" || moment == "battle_end";
        for (const std::string_view start : {"sub_battle_before_", "sub_battle_end_"})
        {
            // What follows the beginning must be a number: sub_battle_end_2 gives 2, while
            // sub_battle_end_x gives 0, which is no path, as these count from 1.
            const int number =
                moment.starts_with(start) ? ParseInt(moment.substr(start.size())).value_or(0) : 0;
            // A level without waves still has one path, so sub_battle_before_1 is good there. With
            // two paths, 1 and 2 are known and 3 is not.
            isKnown = isKnown || (number > 0 && number <= std::max(sections, 1));
        }
        if (!isKnown)
        {
            level.Report("storyLine",
                         moment + " is no moment of this level: there are battle_before, battle_end, and for "
                                  "each path sub_battle_before_1, sub_battle_end_1 …");
        }
    }
}

/// How many paths the level has.
int CheckWaves(const Level& level)
{
    const Json& sections = level.detail["sections"];
    const Json& enemies = level.detail["enemyIds"];
    // Both lists are read by the same index, one entry for each wave. The check goes on after
    // this, over the waves that sections has.
    if (sections.Size() != enemies.Size())
    {
        level.Report("sections", Concat(uint64_t(sections.Size()), " waves, but enemyIds has ",
                                        uint64_t(enemies.Size())));
    }
    // The highest path so far, and at the end the result.
    int paths = 0;
    for (size_t i = 0; i < sections.Size(); ++i)
    {
        const Json& wave = sections.At(i);
        const int path = IntOf(wave.At(0));
        const int kind = IntOf(wave.At(1));
        // A wave stays on the path reached or opens the next one. Waves on the paths 1, 1, 2 take
        // paths from 0 to 1, 1 and 2, and pass; after 1 a wave on 3 is reported, and so is one on
        // 1 after 2.
        if (wave.Size() != 3 || path < std::max(paths, 1) || path > paths + 1)
        {
            level.Report("sections",
                         Concat("wave ", uint64_t(i + 1),
                                " wants [path, how it comes, number], and paths in order from 1"));
        }
        else if (path == paths && (kind < 1 || kind > 3)) // that of a path's first wave isn't read
        {
            level.Report("sections", Concat("wave ", uint64_t(i + 1), " comes in way ", kind,
                                            ", which is none of 1, 2, 3"));
        }
        // Goes up even after a wave that was reported, so that a jump from 1 to 3 is told once and
        // the following waves on 3 are not blamed for it.
        paths = std::max(paths, path);
    }
    return paths;
}

void CheckPlaces(const Level& level)
{
    const auto* const all = level.layout.GetInChildren<TavAux::EnemyLocations>(true);
    const Json& sections = level.detail["sections"];
    const Json& locations = level.detail["locations"];
    const Json& enemies = level.detail["enemyIds"];
    for (size_t i = 0; i < enemies.Size(); ++i)
    {
        // An empty wave is reported, but its path is still looked up below.
        if (enemies.At(i).Size() == 0)
        {
            level.Report("enemyIds", Concat("wave ", uint64_t(i + 1), " has nobody"));
        }
        // More places than enemies are no fault; fewer would leave somebody without one.
        if (locations.At(i).Size() < enemies.At(i).Size())
        {
            level.Report("locations", Concat("wave ", uint64_t(i + 1), " has places for ",
                                             uint64_t(locations.At(i).Size()), " of its ",
                                             uint64_t(enemies.At(i).Size()), " enemies"));
        }
        // Tables count paths from 1, the layout from 0. Without sections, or with a number below
        // 1, the first path is taken, so the index handed on is not negative.
        const int path = sections.Size() > 0 ? std::max(IntOf(sections.At(i).At(0)), 1) : 1;
        const auto objects =
            all != nullptr ? all->EnemiesInSection(path - 1) : std::vector<TavAux::EnemyLocators*>();
        if (objects.empty())
        {
            level.Report("battleEditorId",
                         Concat(level.layout.GetName(), " has no places for enemies on path ", path));
            // A path without places ends the check of this level, as later waves on the same path
            // would only say it again.
            return;
        }
        for (const Json& place : locations.At(i).Items())
        {
            // The first object of the path is the one whose places are counted; others on it are
            // not looked at.
            const size_t count = objects.front()->Locators.size();
            // Place 0 is only right on a path that has no numbered places. With 5 of them, 1 to 5
            // pass, while 0 is reported here and 6 or -1 below; with none, 0 is the only number
            // that passes.
            if (place.AsNumber() == 0 && count > 0)
            {
                level.Report("locations",
                             Concat("wave ", uint64_t(i + 1), " names place 0, which is for a boss; path ",
                                    path, " of ", level.layout.GetName(), " has places from 1 to ",
                                    uint64_t(count)));
            }
            if (place.AsNumber() < 0 || place.AsNumber() > static_cast<double>(count))
            {
                level.Report("locations",
                             Concat("wave ", uint64_t(i + 1), " names place ", IntOf(place), ", but path ",
                                    path, " of ", level.layout.GetName(), " has ", uint64_t(count)));
            }
        }
    }
}

/// Of a kind whose table names no places: everybody stands on the markers for a boss.
void CheckBossPlaces(const Level& level)
{
    const auto* const all = level.layout.GetInChildren<TavAux::EnemyLocations>(true);
    const auto objects = all != nullptr ? all->EnemiesInSection(0) : std::vector<TavAux::EnemyLocators*>();
    // The boss's marker is an object on the first path that has no numbered places. Having no
    // object there is as wrong as having one with a list.
    if (objects.empty() || !objects.front()->Locators.empty())
    {
        level.Report("battleEditorId",
                     Concat("levels of ", level.table, " are a boss's, and ", level.layout.GetName(),
                            " has no place for one on its first path: take Lair.prefab"));
    }
}

/// A star for so many seconds left takes a fight that has more.
void CheckStars(const Level& level, const std::map<std::string, Json>& rules)
{
    // The type of rule that gives a star for time left; rules of other types are passed over, and
    // so are ids without a rule.
    constexpr int forSecondsLeft = 2;
    for (const Json& id : level.detail["starRules"].Items())
    {
        const auto rule = rules.find(id.ToText());
        // Equal counts as out of reach too: in a fight of 120 seconds a star for 120 left is
        // reported, and one for 119 is not.
        if (rule != rules.end() && IntOf(rule->second["type"]) == forSecondsLeft &&
            rule->second["ruleValue"].AsNumber() >= level.base["battleDuration"].AsNumber())
        {
            level.Report("starRules", Concat("nobody earns star ", id.ToText(), " for ",
                                             rule->second["ruleValue"].ToText(), " seconds left of ",
                                             level.base["battleDuration"].ToText()));
        }
    }
}

/// Who else is there, by the first number of his row.
void CheckOthers(const Level& level, const std::map<std::string, Json>& monsters)
{
    const auto* const thieves = level.layout.GetInChildren<Client::ThiefPathsBehaviour>(true);
    // A layout without the component has 0 paths, so any path a thief names is then reported.
    const size_t thiefPaths = thieves != nullptr ? thieves->Paths.size() : 0;
    for (const Json& row : level.base["otherIds"].Items())
    {
        constexpr size_t thiefNumbers = 6;
        constexpr size_t fighterOfThief = 4;
        const int kind = IntOf(row.At(0));
        const bool isThief = kind == 4;
        // The length is tested before anything else in the row is read: 6 numbers for a thief, at
        // least 2 for the others.
        if ((kind != 1 && kind != 2 && !isThief) || row.Size() < (isThief ? thiefNumbers : 2))
        {
            level.Report("otherIds",
                         Concat(row.Write(), " is none of [1, villager, …], [2, walker] and [4, row "
                                             "of enemies, second, path, thief, how he fights]"));
            continue;
        }
        // A thief's row has its fighter at index 4 alone, the other kinds have theirs from index 1
        // to the end. Of [1, 501, 502] both 501 and 502 are looked up, of [4, 12, 0, 1, 501, 2]
        // only 501.
        for (size_t i = isThief ? fighterOfThief : 1; i < (isThief ? fighterOfThief + 1 : row.Size()); ++i)
        {
            if (!monsters.contains(row.At(i).ToText()))
            {
                level.Report("otherIds", "map_monster has no row " + row.At(i).ToText());
            }
        }
        if (kind == 2 && level.layout.GetInChildren<Client::StratagemWayPointsBehaviour>(true) == nullptr)
        {
            level.Report("otherIds", level.layout.GetName() + " has no stratagem_path_list for the walker");
        }
        // The number is read for all kinds, but judged for a thief only. His paths count from 1,
        // so with two of them 1 and 2 are good.
        if (const int path = IntOf(row.At(3));
            isThief && (path < 1 || static_cast<size_t>(path) > thiefPaths))
        {
            level.Report("otherIds", Concat("thieves' path ", path, ", but ", level.layout.GetName(), " has ",
                                            uint64_t(thiefPaths)));
        }
    }
}

// Counts the node itself as well as everything below it, and stops at the first that has the tag.
bool HasTag(const Node& node, std::string_view tag)
{
    return node.GetTag() == tag ||
           std::ranges::any_of(node.GetChildren(), [tag](const Node* child) { return HasTag(*child, tag); });
}

void CheckLayout(const Level& level, int paths)
{
    const auto cameras = level.layout.GetAllInChildren<TavAux::CameraTriggerBehaviour>(true);
    // The component alone is not enough: the camera's view is known by the name of the node it
    // sits on.
    if (std::ranges::none_of(cameras, [](const auto* one)
                             { return one->GetNode().GetName() == "maincamera_position"; }))
    {
        level.Report("battleEditorId",
                     level.layout.GetName() + " has no view for the camera: maincamera_position");
    }
    if (level.base["needBossIntroduce"].AsNumber() != 0 && !HasTag(level.layout, Client::Tags::Boss))
    {
        level.Report("needBossIntroduce",
                     Concat("nothing in ", level.layout.GetName(), " has the tag ", Client::Tags::Boss));
    }
    const auto* const walks = level.layout.GetInChildren<Client::BattlePathsBehaviour>(true);
    // More ways to walk than paths are no fault. Without waves the number is 0, and nothing is
    // asked of the layout.
    if (paths > 0 && (walks == nullptr || static_cast<int>(walks->Paths.size()) < paths))
    {
        level.Report("sections", Concat("path ", paths, ", but ", level.layout.GetName(), " has ",
                                        uint64_t(walks != nullptr ? walks->Paths.size() : 0)));
    }
}

/// A level of the map opens after others that are there, and is won by the star for victory.
void CheckOpening(const TableRows& tables, const Json& level)
{
    // CheckOrder calls this for the levels that a chapter shows, so one on no map is not looked at
    // here.
    const std::string place = Concat("tables/map_general.json: row ", level["id"].ToText(), ", ");
    const auto chapters = RowsOf(tables, "map_chapter");
    for (const Json& before : level["preId"].Items())
    {
        // Any chapter will do, not just the level's own: what counts is that the level waited for
        // can be played at all.
        const auto shows = [&before](const Json& chapter)
        {
            const auto levels = chapter["normalLevel"].Items();
            return std::ranges::find(levels, before) != levels.end();
        };
        if (std::ranges::none_of(chapters, shows))
        {
            Log::Error(Concat(place, "preId: it never opens, as ", before.ToText(), " is on no map"));
        }
    }
    const auto rules = RowsById(tables, "battle_star_rule");
    const auto own = level["starRules"].Items();
    // A rule without a row passes for victory, so that one wrong id doesn't bring a second
    // message.
    const auto isVictory = [&rules](const Json& id)
    {
        const auto rule = rules.find(id.ToText());
        return rule == rules.end() || rule->second["type"].AsNumber() == 1; // or it was told already
    };
    if (own.size() != 3 || std::ranges::none_of(own, isVictory))
    {
        Log::Error(place +
                   "starRules: it wants three, and one of them for victory (type 1), or it may be won "
                   "without a star, which counts as lost");
    }
}

/// Of all chapters in turn. Who has won a level counts as the winner of all with lower ids.
void CheckOrder(const TableRows& tables)
{
    const auto levels = RowsById(tables, "map_general");
    auto chapters = RowsOf(tables, "map_chapter");
    // Rows may stand in any order in the table, while the comparison with the level before runs
    // across chapters, so they are put in order by id first.
    std::ranges::stable_sort(chapters, {}, [](const Json& chapter) { return chapter["id"].AsNumber(); });
    std::set<std::string> shown;
    // The level before the current one, carried over from chapter to chapter. It is null until the
    // first level has passed, which for that reason needs nothing in its preId.
    Json last;
    for (const Json& chapter : chapters)
    {
        const std::string place =
            Concat("tables/map_chapter.json: row ", chapter["id"].ToText(), ", normalLevel: ");
        // Its panel shows three chests.
        const auto stars = chapter["star"].Items();
        // A level gives up to three stars, so a chapter of 8 levels has 24, and a chest that wants
        // 25 could not be opened.
        const uint64_t most = 3 * chapter["normalLevel"].Size();
        if (stars.size() != 3 || std::ranges::any_of(stars, [most](const Json& one)
                                                     { return one.AsNumber() > static_cast<double>(most); }))
        {
            Log::Error(Concat("tables/map_chapter.json: row ", chapter["id"].ToText(),
                              ", star: three chests want three numbers up to ", most));
        }
        for (const char* chest : {"normalReward1", "normalReward2", "normalReward3"})
        {
            if (chapter[chest].Size() == 0)
            {
                Log::Error(Concat("tables/map_chapter.json: row ", chapter["id"].ToText(), ", ", chest,
                                  ": the chest is empty"));
            }
        }
        for (const Json& id : chapter["normalLevel"].Items())
        {
            const auto level = levels.find(id.ToText());
            if (level != levels.end())
            {
                CheckOpening(tables, level->second);
            }
            // The set spans all chapters, so a level shown in two of them is found as well. The
            // second showing doesn't become last, and the order is judged as if it weren't there.
            if (!shown.insert(id.ToText()).second)
            {
                Log::Error(Concat(place, "level ", id.ToText(), " is on the map already"));
                continue;
            }
            // If 103 follows 105, it is reported here, and its preId is not looked at, since the
            // order itself has to change first.
            if (id.AsNumber() < last.AsNumber())
            {
                Log::Error(Concat(place, id.ToText(), " comes after ", last.ToText(),
                                  ", but who wins a level has won all with lower ids: they rise through all "
                                  "chapters"));
            }
            else if (const auto before =
                         level != levels.end() ? level->second["preId"].Items() : std::vector<Json>();
                     level != levels.end() && !last.IsNull() &&
                     std::ranges::find(before, last) == before.end())
            {
                // The level right before must be named itself: after 101 and 102, level 103 has to
                // list 102, and listing only 101 is reported though 102 may in turn wait for 101.
                Log::Error(Concat("tables/map_general.json: row ", id.ToText(), ", preId: it lacks ",
                                  last.ToText(),
                                  ", the level before it on the map, which would count as won"));
            }
            // Moves on even after a wrong order, so that of 101, 105, 103, 104 only 103 is
            // reported for its place.
            last = id;
        }
    }
}

/// The map shows each level once, and one that waits for itself never opens.
void CheckChapters(const TableRows& tables)
{
    // A table that isn't among those read is not the same as an empty one, and is not reported
    // here.
    if (tables.contains("map_chapter") && RowsOf(tables, "map_chapter").empty())
    {
        Log::Error("tables/map_chapter.json: without a chapter there is nothing to play");
    }
    CheckOrder(tables);
    // What each level waits for, by its id, so that the walk below can go back from level to
    // level.
    std::map<std::string, Json> before;
    for (const Json& level : RowsOf(tables, "map_general"))
    {
        before.emplace(level["id"].ToText(), level["preId"]);
    }
    for (const auto& [id, first] : before)
    {
        std::vector<Json> open = first.Items();
        // Needed for loops that don't contain the level itself: if 1 waits for 2, and 2 and 3 wait
        // for each other, the walk from 1 would not end without it. The loop is then reported for
        // 2 and for 3, from their own walks.
        std::set<std::string> seen;
        while (!open.empty())
        {
            const std::string needed = open.back().ToText();
            open.pop_back();
            // Tested before seen is asked, as the level's own id is not put in there at the start.
            if (needed == id)
            {
                Log::Error(
                    Concat("tables/map_general.json: row ", id, ", preId: the level waits for itself"));
                break;
            }
            const auto next = seen.insert(needed).second ? before.find(needed) : before.end();
            for (const Json& one : next != before.end() ? next->second.Items() : std::vector<Json>())
            {
                open.push_back(one);
            }
        }
    }
}

/// A story loses its place without a word when its level's row is written anew. Scripts may begin one, too.
void CheckUntold(const TableRows& tables)
{
    // Ids of the stories that something begins, from two sources: the moments of levels, and buffs
    // whose effect starts a story, with its id at index 1.
    std::set<std::string> told;
    for (const Json& level : RowsOf(tables, "map_base"))
    {
        for (const auto& [moment, story] : level["storyLine"].Members())
        {
            told.insert(story.ToText());
        }
    }
    for (const Json& buff : RowsOf(tables, "buff_base"))
    {
        for (const Json& effect : buff["effects"].Items())
        {
            if (IntOf(effect.At(0)) == static_cast<int>(Client::BuffEffectType::TriggerStoryLine))
            {
                told.insert(effect.At(1).ToText());
            }
        }
    }
    for (const Json& story : RowsOf(tables, "story_base"))
    {
        if (!told.contains(story["id"].ToText()))
        {
            // A warning and not an error, since a script may be what begins it, and scripts aren't
            // searched here.
            Log::Warning(Concat("tables/story_base.json: row ", story["id"].ToText(),
                                ": no level and no buff begins this story"));
        }
    }
}

} // namespace

void CheckLevels(const TableRows& tables, const FindModel& find)
{
    // Both look at whole tables and need no layout, so they run once, before the loop over the
    // levels.
    CheckChapters(tables);
    CheckUntold(tables);
    const auto bases = RowsById(tables, "map_base");
    const auto monsters = RowsById(tables, "map_monster");
    const auto rules = RowsById(tables, "battle_star_rule");
    for (const auto& [name, rows] : tables)
    {
        const auto* const known = Client::ConfigTable::Find(name);
        // A table holds levels if its name begins with map_ and its description has a column
        // enemyIds; the others give an empty list of rows below.
        const bool isOfLevels =
            known != nullptr && known->FindColumn("enemyIds") != nullptr && name.starts_with("map_");
        for (const Json& row : isOfLevels ? rows.Items() : std::vector<Json>())
        {
            const auto base = bases.find(row["id"].ToText());
            // The layout is named in map_base, not in the table of the kind, so a level without a
            // row there has none to look up.
            const Node* const layout =
                base != bases.end()
                    ? find("TavPrefabs/BattleLevel/" + base->second["battleEditorId"].ToText())
                    : nullptr;
            if (layout == nullptr)
            {
                continue; // none, or its row was told already
            }
            const Level level{base->second, row, *layout, name};
            const bool hasWaves = known->FindColumn("sections") != nullptr;
            // Kinds without the column sections have no waves to check and go on with 0 paths.
            const int paths = hasWaves ? CheckWaves(level) : 0;
            CheckStories(level, paths);
            CheckLayout(level, paths);
            CheckOthers(level, monsters);
            CheckStars(level, rules);
            // Some kinds bring one place of their own, a boss's; where a server decides, it knows the places.
            const auto* const places = known->FindColumn("locations");
            // The column's kind tells whether the client reads the places. If it doesn't, only the
            // boss's marker is looked for; if there is no such column at all, neither check is
            // made.
            if (places != nullptr && places->kind == Client::CellKind::Unread)
            {
                CheckBossPlaces(level);
            }
            else if (places != nullptr)
            {
                CheckPlaces(level);
            }
        }
    }
}

} // namespace Tools
