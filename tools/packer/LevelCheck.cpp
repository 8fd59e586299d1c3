#include "tools/packer/LevelCheck.h"
#include "client/base/Numbers.h"
#include "client/base/Tags.h"
#include "client/battle/CameraTriggerBehaviour.h"
#include "client/battle/EnemyLocations.h"
#include "client/battle/WayPoints.h"
#include "client/config/ConfigTable.h"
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
    const Json& base;
    const Json& detail;
    const Node& layout;
    std::string table; // of its kind

    void Report(std::string_view column, const std::string& what) const
    {
        Log::Error(Concat("tables/", base.Has(column) ? "map_base" : table, ".json: row ",
                          base["id"].ToText(), ", ", column, ": ", what));
    }
};

void CheckStories(const Level& level, int sections)
{
    for (const auto& [moment, story] : level.base["storyLine"].Members())
    {
        bool isKnown = moment == "battle_before" || moment == "battle_end";
        for (const std::string_view start : {"sub_battle_before_", "sub_battle_end_"})
        {
            const int number =
                moment.starts_with(start) ? ParseInt(moment.substr(start.size())).value_or(0) : 0;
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
    if (sections.Size() != enemies.Size())
    {
        level.Report("sections", Concat(uint64_t(sections.Size()), " waves, but enemyIds has ",
                                        uint64_t(enemies.Size())));
    }
    int paths = 0;
    for (size_t i = 0; i < sections.Size(); ++i)
    {
        const Json& wave = sections.At(i);
        const int path = IntOf(wave.At(0));
        const int kind = IntOf(wave.At(1));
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
        paths = std::max(paths, path);
    }
    return paths;
}

void CheckPlaces(const Level& level)
{
    const auto* const all = level.layout.GetInChildren<TavAux::EnemyLocations>(true);
    const Json& sections = level.detail["sections"];
    const Json& locations = level.detail["locations"];
    for (size_t i = 0; i < level.detail["enemyIds"].Size(); ++i)
    {
        const int path = sections.Size() > 0 ? std::max(IntOf(sections.At(i).At(0)), 1) : 1;
        const auto objects =
            all != nullptr ? all->EnemiesInSection(path - 1) : std::vector<TavAux::EnemyLocators*>();
        if (objects.empty())
        {
            level.Report("battleEditorId",
                         Concat(level.layout.GetName(), " has no places for enemies on path ", path));
            return;
        }
        for (const Json& place : locations.At(i).Items())
        {
            const size_t count = objects.front()->Locators.size();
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

bool HasTag(const Node& node, std::string_view tag)
{
    return node.GetTag() == tag ||
           std::ranges::any_of(node.GetChildren(), [tag](const Node* child) { return HasTag(*child, tag); });
}

void CheckLayout(const Level& level, int paths)
{
    const auto cameras = level.layout.GetAllInChildren<TavAux::CameraTriggerBehaviour>(true);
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
    if (paths > 0 && (walks == nullptr || static_cast<int>(walks->Paths.size()) < paths))
    {
        level.Report("sections", Concat("path ", paths, ", but ", level.layout.GetName(), " has ",
                                        uint64_t(walks != nullptr ? walks->Paths.size() : 0)));
    }
}

/// The map shows each level once, and one that waits for itself never opens.
void CheckChapters(const TableRows& tables)
{
    if (tables.contains("map_chapter") && RowsOf(tables, "map_chapter").empty())
    {
        Log::Error("tables/map_chapter.json: without a chapter there is nothing to play");
    }
    std::set<std::string> shown;
    for (const Json& chapter : RowsOf(tables, "map_chapter"))
    {
        for (const Json& id : chapter["normalLevel"].Items())
        {
            if (!shown.insert(id.ToText()).second)
            {
                Log::Error(Concat("tables/map_chapter.json: row ", chapter["id"].ToText(),
                                  ", normalLevel: level ", id.ToText(), " is on the map already"));
            }
        }
    }
    std::map<std::string, Json> before;
    for (const Json& level : RowsOf(tables, "map_general"))
    {
        before.emplace(level["id"].ToText(), level["preId"]);
    }
    for (const auto& [id, first] : before)
    {
        std::vector<Json> open = first.Items();
        std::set<std::string> seen;
        while (!open.empty())
        {
            const std::string needed = open.back().ToText();
            open.pop_back();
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

} // namespace

void CheckLevels(const TableRows& tables, const FindModel& find)
{
    CheckChapters(tables);
    const auto bases = RowsById(tables, "map_base");
    for (const auto& [name, rows] : tables)
    {
        const auto* const known = Client::ConfigTable::Find(name);
        const bool isOfLevels =
            known != nullptr && known->FindColumn("enemyIds") != nullptr && name.starts_with("map_");
        for (const Json& row : isOfLevels ? rows.Items() : std::vector<Json>())
        {
            const auto base = bases.find(row["id"].ToText());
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
            const int paths = hasWaves ? CheckWaves(level) : 0;
            CheckStories(level, paths);
            CheckLayout(level, paths);
            if (hasWaves)
            {
                CheckPlaces(level);
            }
        }
    }
}

} // namespace Tools
