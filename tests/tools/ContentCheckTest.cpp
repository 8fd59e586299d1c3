/*
 * Runs the content check over whole content folders and compares the lines it logs with the faults
 * that were put into them. Several cases take a copy of soundContent, break or extend its text,
 * Write it to a temporary folder and hand that to Check, which listens to the log while the check
 * runs; others copy the sample game or make a few files by hand. ElementsAre demands the full list
 * of lines, so such a case fails on a surplus message as well as on a missing one. The last case
 * runs no check and goes over the list of buff effects.
 */
#include "tools/packer/ContentCheck.h"
#include "client/skills/buffs/BuffEffect.h"
#include "client/skills/buffs/RowNumbers.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/graphics/Display.h"
#include "engine/io/Files.h"
#include "tests/support/Folders.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/packer/Packer.h"

#include <cstring>
#include <gmock/gmock.h>
#include <sstream>

using testing::ElementsAre;
using testing::HasSubstr;

namespace
{

using Severity = Engine::Log::Severity;

/// Warnings are no faults, and stop nobody.
std::vector<std::string> Check(const std::filesystem::path& content, Severity least = Severity::Warning)
{
    // The notice below holds references to both locals, so it has to be removed before this
    // function returns.
    std::vector<std::string> lines;
    int errors = 0;
    // Listening starts before ContentFiles is made, so whatever is logged while the files are
    // gathered counts as well as what Run logs.
    const int notice = Engine::Log::OnLine(
        [&](const Engine::Log::Line& line)
        {
            // Counted whatever `least` is, so that the sum can be held against the result of Run.
            errors += line.severity >= Severity::Error ? 1 : 0;
            // With the default, warnings are kept too, so a case that expects no lines fails on a
            // mere warning.
            if (line.severity >= least)
            {
                // The severity is dropped here: an expectation on these lines cannot tell a
                // warning from an error.
                lines.push_back(line.message);
            }
        });
    const Tools::ContentFiles files(content);
    // Run returns the number of errors alone: two errors and a warning have to give 2. This is
    // EXPECT because ASSERT returns without a value, which does not compile in a function with a
    // result.
    EXPECT_EQ(Tools::ContentCheck(files, content).Run(), errors);
    Engine::Log::RemoveNotice(notice);
    return lines;
}

/// Templates, an atlas, a level and its layout, a buff, and a panel with its scripts: in order until a case
/// replaces one of the files.
const std::map<std::string, std::string> soundContent{
    {"texts/en_us/all.json",
     R"({"map_base_name_1": "Ford", "map_base_desc_1": "Cross it.", "map_monster_name_5": "Wolf", "shop": "Shop"})"},
    {"tables/map_base.json",
     R"([{"id": 1, "sceneId": "River", "battleDuration": 9, "battleEditorId": "Ford.prefab", "storyLine": {"sub_battle_end_1": 0}}])"},
    {"tables/map_general.json",
     R"([{"id": 1, "enemyIds": [[5], [5]], "locations": [[1], [1]], "sections": [[1, 1, 0], [1, 2, 0]]}])"},
    {"tables/map_monster.json", R"([{"id": 5, "level": 1, "plots": [[4]]}])"},
    {"templates/TavPrefabs/BattleLevel/Ford.prefab",
     R"({"name": "Ford", "children": [
            {"name": "path_list", "components": [{"type": "BattlePathsBehaviour", "Paths": ["Way"]}],
             "children": [{"name": "Way", "components": [{"type": "WayPointsBehaviour"}]}]},
            {"name": "enemy_locations", "components": [{"type": "TavAux.EnemyLocations", "Locations": ["Wolves"]}],
             "children": [{"name": "Wolves", "components": [{"type": "TavAux.EnemyLocators", "Locators": ["1"]}],
                           "children": [{"name": "1"}]}]},
            {"name": "maincamera_position", "components": [{"type": "TavAux.CameraTriggerBehaviour"}]},
            {"name": "plots", "components": [{"type": "Client.PlotManagerBehaviour", "PlotList": ["Howl", "Rest"]}],
             "children": [
                {"name": "Howl", "components": [{"type": "Client.PlotBehaviour", "ID": "4"}, {"type": "Client.PlotPartBehaviour",
                 "PlotEventList": [{"Text": ["#shop", "Who is there?"], "NarrationText": ["#shop"]}]}]},
                {"name": "Rest", "components": [{"type": "Client.PlotBehaviour", "ID": "1_end"}]},
                {"name": "Gate", "components": [{"type": "Client.PlotBehaviour", "ID": "7_start"}], "children": [
                    {"name": "Visit", "components": [{"type": "Client.PlotPartBehaviour", "TriggerType": "MoveToTrigger"}]}]},
                {"name": "Bridge", "components": [{"type": "Client.PlotBehaviour", "ID": "bridge"}]}]}]})"},
    {"pictures/Icons.png.atlas", R"({"texture": "", "sprites": {"coin": {"rect": [0, 0, 4, 4]}}})"},
    {"templates/Shop.prefab",
     R"({"name": "Shop", "components": [{"type": "Engine.Sprite", "atlas": "pictures/Icons.png.atlas", "spriteName": "coin"},
            {"type": "Engine.Label", "text": "#shop"}]})"},
    {"tables/buff_base.json",
     R"([{"id": 7, "effects": [[701, 5, 2, 0, 9, 1]], "particleURL1": [["Shop.prefab", "6"]],
              "effectSide": 2, "chance": [1, 0, 0, 0]}])"},
    {"tables/skill_effect.json", R"([{"id": 8, "targetSide": 2, "effectCount": 1, "startBuffs": [7]}])"},
    {"scenes/River.json", R"({"nodes": []})"},
    {"models/Swing.anim", R"({"length": 1, "tracks": {"Bell": {"rotation": [[0, 0, 0, 9]]}}})"},
    {"tables/panel.json", R"([{"id": "Inn", "path": "Inn.prefab"}])"},
    {"templates/TavPrefabs/UI/Inn.prefab", R"({"name": "Inn", "children": [{"name": "Price"}]})"},
    {"scripts/ui/Bed.lua",
     "local Bed = {}\nfunction Bed.Price()\nend\nfunction Bed.Say()\nend\nreturn Bed\n"},
    {"scripts/panels/Inn.lua", R"(local Bed = require("ui.Bed")
local Inn = {}
function Inn.OnShow(view)
    view:Text("Price", Bed.Price())
    print(Engine.Time.frameCount, View.Say("shop"))
    UIManager.ShowTipPanel("Inn", {})
end
View = Bed
function Inn.OnRefresh(view, level)
    print(level.SceneId)
end
return Inn
)"},
    {"settings.json", R"({"log": true, "server": {"gateway": "game.example"}})"}};

// One way to spoil soundContent: in `file`, the first place that reads `right` is turned into
// `wrong`, and the check must then log `message` and nothing else.
struct Mistake
{
    // A key of soundContent, spelt as it is there. Any other path would make a new, empty file, in
    // which `right` cannot be found.
    const char* file;
    // Has to be long enough that its first occurrence is the place meant. ["#shop"] with its
    // closing bracket passes over the Text of Howl, which goes on after a comma, and hits
    // NarrationText. A bare 2 is enough in skill_effect.json, where only the id 8 stands before
    // targetSide.
    const char* right;
    // Often repeats `right`, to add something and lose nothing: "id": 1 becomes "id": 1, "type":
    // 99 and the row is still valid JSON. In W\xf6lf the escape ends before the l, which is no hex
    // digit, so the file gets the single byte F6, which never occurs in UTF-8.
    const char* wrong;
    const char* message;
};

// Short names for the files that several rows change. Later cases use base, buff and inn as keys
// too.
constexpr const char* shop = "templates/Shop.prefab";
constexpr const char* layout = "templates/TavPrefabs/BattleLevel/Ford.prefab";
constexpr const char* level = "tables/map_general.json";
constexpr const char* base = "tables/map_base.json";
constexpr const char* buff = "tables/buff_base.json";
constexpr const char* inn = "scripts/panels/Inn.lua";

// Each row is tried alone on a sound copy, so rows may break the same spot and their order means
// nothing. Some come in pairs around one rule: chance [1] has too few numbers, while [0, 0, 0, 1]
// has enough and still nobody gets it. A new row must lead to exactly one message, so choose a
// change that causes no second fault elsewhere.
const Mistake mistakes[] = {
    {shop, "\"text\"", "\"txet\"", "template templates/Shop.prefab: /Shop Engine.Label: no field txet"},
    {shop, "Icons", "Icon",
     "template templates/Shop.prefab: /Shop Engine.Sprite.atlas: no Engine.Atlas pictures/Icon.png.atlas"},
    {shop, "coin", "cion",
     "templates/Shop.prefab: /Shop Engine.Sprite.spriteName: pictures/Icons.png.atlas has no cion"},
    {shop, "#shop", "#shp", "templates/Shop.prefab: /Shop Engine.Label.text: there is no text shp"},
    {shop, "\"name\"", "\"layer\": \"8\", \"name\"",
     "template templates/Shop.prefab: /Shop: its layer is written as a number"},
    {layout, "[\"Way\"]", "[\"Road\"]",
     "template templates/TavPrefabs/BattleLevel/Ford.prefab: /Ford/path_list "
     "Client.BattlePathsBehaviour.Paths[0]: no node Road"},
    {layout, "maincamera", "camera",
     "tables/map_base.json: row 1, battleEditorId: Ford has no view for the camera: maincamera_position"},
    {layout, "[\"#shop\"]", "[\"#shp\"]",
     "templates/TavPrefabs/BattleLevel/Ford.prefab: /Ford/plots/Howl: there is no text shp"},
    {layout, "[\"#shop\"]", "[\"map_base_name_1\"]",
     "templates/TavPrefabs/BattleLevel/Ford.prefab: /Ford/plots/Howl: map_base_name_1 is a text's key: "
     "#map_base_name_1 shows that text"},
    {shop, "#shop", "map_base_name_1",
     "templates/Shop.prefab: /Shop Engine.Label.text: map_base_name_1 is a text's key: #map_base_name_1 "
     "shows that text"},
    {layout, "[\"Howl\", ", "[",
     "templates/TavPrefabs/BattleLevel/Ford.prefab: /Ford/plots/Howl: the plot 4 never begins: the PlotList "
     "above lacks it"},
    {layout, ", \"Rest\"]", "]",
     "templates/TavPrefabs/BattleLevel/Ford.prefab: /Ford/plots/Rest: the plot 1_end never begins: the "
     "PlotList above lacks it"},
    {layout, "1_end", "2_end",
     "templates/TavPrefabs/BattleLevel/Ford.prefab: /Ford/plots/Rest: the plot 2_end never begins: map_base "
     "has no row 2"},
    {"tables/map_monster.json", "[4]", "[9]",
     "tables/map_monster.json: row 5, plots: no layout and no scene has the plot 9"},
    {level, "\"locations\": [[1]", "\"locations\": [[2]",
     "tables/map_general.json: row 1, locations: wave 1 names place 2, but path 1 of Ford has 1"},
    {level, "[[1], [1]]", "[[1], [0]]",
     "tables/map_general.json: row 1, locations: wave 2 names place 0, which is for a boss; path 1 of Ford "
     "has "
     "places from 1 to 1"},
    {level, "[1, 2, 0]", "[1, 7, 0]",
     "tables/map_general.json: row 1, sections: wave 2 comes in way 7, which is none of 1, 2, 3"},
    {level, "[[1], [1]]", "[[1]]",
     "tables/map_general.json: row 1, locations: wave 2 has places for 0 of its 1 enemies"},
    {level, ", [1, 2, 0]", "", "tables/map_general.json: row 1, sections: 1 waves, but enemyIds has 2"},
    {level, "[5], [5]", "[5], [6]", "tables/map_general.json: row 1, enemyIds: map_monster has no row 6"},
    {base, "sub_battle_end", "sub_batle_end",
     "tables/map_base.json: row 1, storyLine: sub_batle_end_1 is no moment of this level: there are "
     "battle_before, "
     "battle_end, and for each path sub_battle_before_1, sub_battle_end_1 …"},
    {base, "\"id\": 1", "\"id\": 1, \"otherIds\": [[3, 5]]",
     "tables/map_base.json: row 1, otherIds: [3,5] is none of [1, villager, …], [2, walker] and [4, row of "
     "enemies, second, path, thief, how he fights]"},
    {base, "\"id\": 1", "\"id\": 1, \"otherIds\": [[2, 5]]",
     "tables/map_base.json: row 1, otherIds: Ford has no stratagem_path_list for the walker"},
    {base, "\"id\": 1", "\"id\": 1, \"loadingTips\": [9]",
     "tables/map_base.json: row 1, loadingTips: there is no text ui_battle_loadingTips_9"},
    {base, "\"id\": 1", "\"id\": 1, \"loadingBGs\": [9]",
     "tables/map_base.json: row 1, loadingBGs: there is no Atlas/LoadingScenePanel/loading_scene_bg_9.png"},
    {base, "\"id\": 1", "\"id\": 1, \"type\": 99", "tables/map_base.json: row 1, type: there is no 99"},
    {base, "\"id\": 1", "\"id\": 1, \"type\": 18",
     "tables/map_base.json: row 1: the table map_teach has no id 1"},
    {base, "Ford", "Fort",
     "tables/map_base.json: row 1, battleEditorId: there is no TavPrefabs/BattleLevel/Fort.prefab"},
    {"texts/en_us/all.json", "base_name", "base_nam",
     "tables/map_base.json: row 1 has no text map_base_name_1 in texts/en_us"},
    {"texts/en_us/all.json", "it.", "{name}.",
     "texts/en_us has the text map_base_desc_1 with {name}: its numbers count from {1}"},
    {"texts/en_us/all.json", "Wolf", "W\xf6lf",
     "texts/en_us has the text map_monster_name_5 that is no UTF-8: save its file as such"},
    {"texts/en_us/all.json", "Wolf", "Wolf[-]",
     "texts/en_us has the text map_monster_name_5: [-] ends a colour that none has begun"},
    {"texts/en_us/all.json", "Wolf", "[ff000]Wolf",
     "texts/en_us has the text map_monster_name_5: [ff000 is no colour: [RRGGBB] or [RRGGBBAA]"},
    {"texts/en_us/all.json", "{", "{\"shop\": \"Inn\",\n",
     "texts/en_us/all.json:2: \"shop\" stands there twice"},
    {"pictures/Icons.png.atlas", "rect", "rct",
     "pictures/Icons.png.atlas: nobody reads \"rct\": there are texture sprites rect border"},
    {"pictures/Icons.png.atlas", "0, 0, 4, 4", "0, 0, 4",
     "pictures/Icons.png.atlas: coin: its rect is four numbers"},
    {"models/Swing.anim", "rotation", "rotaton",
     "models/Swing.anim: nobody reads \"rotaton\": there are name length loop events time call value tracks "
     "position rotation scale fields node type field keys"},
    {buff, R"("effects": [[701, 5, 2, 0, 9, 1]])", R"("bod": 2)",
     "tables/buff_base.json: row 7, effects: there are none; [] would only mark somebody"},
    {buff, "701, 5", "701, 6", "tables/buff_base.json: row 7, effects 1: map_monster has no row 6"},
    {buff, "Shop.prefab", "Shop", "tables/buff_base.json: row 7, particleURL1: there is no Shop"},
    {buff, "[1, 0, 0, 0]", "[1]",
     "tables/buff_base.json: row 7, chance: with less than four numbers nobody gets it: [1, 0, 0, 0] is "
     "always"},
    {buff, "[1, 0, 0, 0]", "[0, 0, 0, 1]",
     "tables/buff_base.json: row 7, chance: nobody ever gets it: [1, 0, 0, 0] is always"},
    {buff, "[[701, 5, 2, 0, 9, 1]]", "[[101, 150, 0, 0, 0]]",
     "tables/buff_base.json: row 7, effects: 150 is too much: it is a share, and 0.1 is 10 %"},
    {"templates/TavPrefabs/UI/Inn.prefab", "\"children\"",
     "\"components\": [{\"type\": \"Engine.Panel\"}], \"children\"",
     "templates/TavPrefabs/UI/Inn.prefab: /Inn Engine.Panel: on layer 0 it hangs small in the scene, "
     "interfaces lie on 8"},
    {shop, "{\"type\": \"Engine.Label\"", "{\"type\": \"Engine.Button\"}, {\"type\": \"Engine.Label\"",
     "templates/Shop.prefab: /Shop Engine.Button: without an Engine.TouchBox beside it nobody presses it"},
    {buff, "\"6\"", "\"head\"",
     "tables/buff_base.json: row 7, particleURL1: head is no part of the body, which go from 1 to 6"},
    {buff, "\"chance", "\"effectConditions\": [[1], [3]], \"chance",
     "tables/buff_base.json: row 7, effectConditions: skill_condition has no row 3"},
    {"tables/skill_effect.json", "8,", "8, \"rangePoint\": 4,",
     "tables/skill_effect.json: row 8, rangePoint: there is no 4 (the shape lies on: 1 target, 2 caster, 3 "
     "where the shot has hit)"},
    {"tables/skill_effect.json", "8,", "8, \"specialArgs\": [[1]],",
     "tables/skill_effect.json: row 8: a cell has too few values"},
    {"tables/skill_effect.json", "2", "1",
     "tables/skill_effect.json: row 8 reaches enemies, and buff 7 is for his own side"},
    {inn, "Bed.Price", "Bed.Prize", "scripts/panels/Inn.lua:4: scripts/ui/Bed.lua has no Prize"},
    {inn, "(\"Price", "(\"Prize", "scripts/panels/Inn.lua:4: Inn has no Prize"},
    {inn, "print", "pritn", "scripts/panels/Inn.lua:5: there is no pritn"},
    {inn, "frameCount", "frameCout", "scripts/panels/Inn.lua:5: Engine.Time has no frameCout"},
    {inn, "\"shop", "\"shp", "scripts/panels/Inn.lua:5: there is no text shp"},
    {inn, "Panel(\"Inn", "Panel(\"Out", "scripts/panels/Inn.lua:6: tables/panel.json has no panel Out"},
    {inn, "\"Price\"", "\"Prize/\" .. 1", "scripts/panels/Inn.lua:4: Inn has no Prize"},
    {inn, "print(level",
     "TavNotification.NotificationCenter.GetInstance():AddEventHandler(\"batle_is_end\", print) print(level",
     "scripts/panels/Inn.lua:10: there is no event batle_is_end"},
    {inn, "print(level", "local card = view card:Text(\"Prize\", \"\") print(level",
     "scripts/panels/Inn.lua:10: no panel has Prize"},
    {inn, "print(level", "local next = \"BedPanel\" print(next, level",
     "scripts/panels/Inn.lua:10: tables/panel.json has no panel BedPanel"},
    {inn, "SceneId", "ScenId", "scripts/panels/Inn.lua:10: nothing has a field or method ScenId"},
    {inn, "return Inn", "",
     "scripts/panels/Inn.lua: it ends without \"return\" and its table, so nobody hears of it"},
    {"settings.json", "log", "lgo",
     "settings.json: there is no setting lgo: there are accessCode, application, channel, language, log, "
     "loginByName, publisher, scripts, server, update"},
    {"settings.json", "gateway", "gatway",
     "settings.json: there is no setting server.gatway: there are certificates, clientCertificate, "
     "gateway, loginToken, otherGateways, passPhrase"},
    {"settings.json", "true", "\"on\"", "settings.json: log is true or false"},
};

// Returns nothing because ASSERT_TRUE needs that. A write that fails ends this function alone: the
// test that called it is marked as failed, but goes on with the files written so far.
void Write(const std::map<std::string, std::string>& files, const Testing::TemporaryFolder& folder)
{
    for (const auto& [name, text] : files)
    {
        ASSERT_TRUE(Engine::Files::Write(folder / name, text));
    }
}

} // namespace

// Check is called with its default here, so the sample game may not cause even a warning.
TEST(ContentCheck, FindsNoFaultInTheSampleGame)
{
    EXPECT_THAT(Check(Testing::SourceFolder() / "content"), ElementsAre());
}

// EXPECT lets the loop go on after a mismatch, so one run shows all rows that disagree, and
// `wrong` is printed to tell them apart.
TEST(ContentCheck, NamesEachMistakeWithFileAndPlace)
{
    for (const Mistake& mistake : mistakes)
    {
        // A new copy for each row. A change made in soundContent itself would stay, and each row
        // would then meet the faults of those before it.
        auto files = soundContent;
        std::string& changed = files[mistake.file];
        // If `right` is not in the file, find gives npos and replace throws std::out_of_range. So
        // a row that no longer fits soundContent fails the test instead of passing unnoticed,
        // though the rows after it are then not tried. `wrong` may have another length or be
        // empty, as for the missing "return Inn".
        changed.replace(changed.find(mistake.right), std::strlen(mistake.right), mistake.wrong);
        // Made inside the loop, so that each row gets a folder with nothing left in it from the
        // row before.
        const Testing::TemporaryFolder folder;
        Write(files, folder);
        EXPECT_THAT(Check(folder.GetPath()), ElementsAre(mistake.message)) << mistake.wrong;
    }
}

/// Nothing is written until all faults are gone: what only looks like one would be in the author's way.
TEST(ContentCheck, FindsNoFaultInWhatAuthorsMayWish)
{
    auto files = soundContent;
    // Puts `text` in front of the first `before` and replaces nothing. For a file that
    // soundContent lacks, files[file] makes an empty string, and an empty `before` is found in it
    // at 0, so `text` becomes the whole file: skill_base.json below comes about that way. A
    // `before` that is not there makes insert throw std::out_of_range.
    const auto add = [&files](const char* file, const std::string& before, const std::string& text)
    { files[file].insert(files[file].find(before), text); };
    // Brackets that may not be taken for broken colours. Added, faded and 10000 are five hex
    // digits each, like the [ff000] among the mistakes, but they are letters alone or digits
    // alone, where that one mixes both. The last begins with six digits and goes on with a word.
    add("texts/en_us/all.json", "Wolf", "[Added] [faded] [10000] [250000 gold] ");
    // The texts of the skill 9 that is added next. Two of them are empty, which has to pass: a
    // text that is there but says nothing differs from one that is lacking. The comma at the end
    // joins them to "shop".
    add("texts/en_us/all.json", "\"shop\"",
        R"("skill_base_name_9": "Rest", "skill_base_desc_9": "", "skill_base_details_9": "", )");
    add("tables/skill_base.json", "",
        R"([{"id": 9, "releaseType": 2, "targetTypes": [2], "targetCount": 1, "commonEffect": [[8]],
             "effectCount": 1, "cdTime": 3, "maxLevel": 1, "icon": "Shop.prefab", "skillAction": ["Shop.prefab"]}])");
    // An empty list of effects passes if it is written out, while the mistakes hold a row without
    // `effects` that is reported. The new row goes in front of row 7, inside the same array.
    add(buff, R"({"id": 7)",
        R"({"id": 10, "buffDuration": 5, "effects": [], "effectSide": 2, "chance": [1, 0, 0, 0]}, )");
    // Lua that seems to name missing panels and texts. Some stand in a line comment, some in a
    // long comment that only ]==] closes, so the ]] inside does not end it. The -- within a string
    // begins no comment. bar is the script's own table with its own Show, and level.name is a
    // plain field, so neither what Show is given nor what is joined to "Panel" has to be in
    // tables/panel.json.
    add(inn, "print(level", R"(
    -- view:Text("Gone", UIManager.ShowTipPanel("GonePanel"))
    --[==[ View.Say("gone")
    ]] ]==]
    local bar = { Show = print }
    bar:Show("You have won -- at last")
    level.name = "SidePanel"
    print(level.name .. "Panel")
    )");
    const Testing::TemporaryFolder folder;
    Write(files, folder);
    EXPECT_THAT(Check(folder.GetPath()), ElementsAre());
}

/// Its level's row may have lost it, or a script begins it.
TEST(ContentCheck, WarnsOfAStoryThatNothingInTheTablesBegins)
{
    // Three stories share one template and differ only in what begins them: the level's storyLine
    // begins 3, a buff's effect begins 4, and nothing begins 5, so row 5 alone is named.
    auto files = soundContent;
    files["templates/TavPrefabs/Story/Tale.prefab"] = R"({"name": "Tale"})";
    files["tables/story_base.json"] = R"([{"id": 3, "url": "Tale.prefab"}, {"id": 4, "url": "Tale.prefab"},
                                          {"id": 5, "url": "Tale.prefab"}])";
    files[base] = Engine::Replace(files[base], "_end_1\": 0", "_end_1\": 3");
    // [[701, ... becomes [[707, 4], [701, ...: an effect that begins story 4 is put in front, and
    // buff 7 keeps the one it had.
    files[buff] = Engine::Replace(files[buff], "[[701", "[[707, 4], [701");
    const Testing::TemporaryFolder folder;
    Write(files, folder);
    EXPECT_THAT(Check(folder.GetPath()),
                ElementsAre("tables/story_base.json: row 5: no level and no buff begins this story"));
}

TEST(ContentCheck, TellsWhatALanguageLacks)
{
    const Testing::TemporaryFolder folder;
    Write({{"texts/en_us/all.json", R"({"inn": "Inn", "bed": "Bed", "bill": "Bill"})"},
           {"texts/de/inn.json", R"({"inn": "Gasthof"})"}},
          folder);
    EXPECT_THAT(Check(folder.GetPath()), ElementsAre("texts/de lacks 2 of the texts of en_us: bed bill"));
}

TEST(ContentCheck, NamesLettersThatNoFontHas)
{
    // The text has two letters beyond ASCII. Only the bee may be named, so the face must have the
    // ü, and the message must pick out single letters instead of blaming the text as a whole.
    const Testing::TemporaryFolder folder;
    // This has to come before the copy: copy() puts a file into a directory that exists, but would
    // otherwise write the face to a file called fonts.
    std::filesystem::create_directories(folder / "fonts");
    std::filesystem::copy(Testing::SourceFolder() / "content/fonts/GameText.ttf", folder / "fonts");
    ASSERT_TRUE(Engine::Files::Write(folder / "fonts/Main.font", R"({"faces": ["fonts/GameText.ttf"]})"));
    ASSERT_TRUE(Engine::Files::Write(folder / "texts/en_us/all.json", R"({"bee": "Für Bienen 🐝"})"));
    EXPECT_THAT(Check(folder.GetPath()),
                ElementsAre("texts/en_us has the text bee with 🐝, which no face of fonts/Main.font has"));
}

/// A misspelt member is one that the other account lacks, and the right one is missed.
TEST(ContentCheck, LooksOverWhatTheGameServerReads)
{
    // ElementsAre also holds the messages to their order: first the file that cannot be parsed,
    // then the one that is absent, then the row that no table has, and last the two accounts
    // against each other, in both directions.
    const Testing::TemporaryFolder folder;
    Write({{"server/enterGame.json", R"({"player_info": {"roleName": "Ada", "coin": 900}})"},
           {"server/newPlayer.json",
            R"({"player_info": {"roleName": "Ada", "coins": 9}, "user_mission": {"progress": 4}})"},
           {"server/recruits.json", "[\n{\"cid\": 1 \"heroId\": 101}]"}},
          folder);
    // The second line of recruits.json lacks a comma after its 1. Counted from 1, the brace is
    // byte 1, the digit is byte 9 and the quote before heroId is byte 11, where a comma or a
    // closing brace would have to stand.
    EXPECT_THAT(
        Check(folder.GetPath()),
        ElementsAre(testing::AllOf(HasSubstr("server/recruits.json: "), HasSubstr("(line 2, byte 11)")),
                    "there is no server/trials.json, which the game server reads",
                    "server/newPlayer.json, user_mission, progress: map_general has no row 4",
                    "server/enterGame.json: server/newPlayer.json has no coin",
                    "server/newPlayer.json: server/enterGame.json has no user_mission",
                    "server/newPlayer.json: server/enterGame.json has no coins"));
    const Testing::TemporaryFolder packed; // also by who packs with faults: without it nobody could log in
    // The call sits in a lambda because ThrowsMessage has to make it itself to catch what it
    // throws. The broken file must end the packing with an exception that names it; a line in the
    // log would not be enough.
    EXPECT_THAT([&] { Tools::Packer(folder.GetPath(), packed.GetPath()).Run(); },
                testing::ThrowsMessage<std::runtime_error>(HasSubstr("server/recruits.json: ")));
}

/// With the line that it has in its file, whatever was included before.
TEST(ContentCheck, CompilesShaders)
{
    const Testing::TemporaryFolder folder;
    Write(
        {{"shaders/Glow.shader", "@pass glow\n@vertex\nvoid main() { gl_Position = vec4(0); }\n"
                                 "@fragment\n@include Lamp.glsl\nvoid main() { result = Lamp() + dark; }\n"},
         {"shaders/Lamp.glsl", "vec4 Lamp()\n{\n    return vec4(light);\n}\n"}},
        folder);
    using Engine::Display; // whose size others go by
    // Passing the present width and height back in leaves them as they are. If no display opens,
    // ASSERT ends the test before the check.
    ASSERT_TRUE(Display::OpenHeadless(Display::GetWidth(), Display::GetHeight()));
    // A list of one AllOf: both places have to be named in the same message. EXPECT, so that a
    // mismatch still gets to Close.
    EXPECT_THAT(Check(folder.GetPath()),
                ElementsAre(testing::AllOf(HasSubstr("Lamp.glsl:3"), HasSubstr("Glow.shader:6"))));
    Display::Close();
}

/// In the sample game, all at once.
TEST(ContentCheck, NamesWhatWouldBreakAFight)
{
    const Testing::TemporaryFolder folder;
    const auto content = folder / "content";
    // The changes below are written to files, so they are made in a copy and never in the sources.
    // Without `recursive` the files in deeper folders would be left behind.
    std::filesystem::copy(Testing::SourceFolder() / "content", content,
                          std::filesystem::copy_options::recursive);
    // Sets one column in the row with this id and writes the whole table back. An id that no row
    // has changes nothing and says nothing here; it shows only at the end, where its message is
    // missing.
    const auto change = [&content](const char* table, int id, const char* column, const Engine::Json& value)
    {
        const auto file = content / "tables" / (std::string(table) + ".json");
        const auto rows = Engine::Json::Parse(Engine::Files::Read(file).value()).value();
        // The loop sets the column on `row` but `rows` is written, so this relies on Items()
        // giving out values that share their contents with `rows`.
        for (Engine::Json row : rows.Items())
        {
            // void() stands there because both branches of ?: need the same type.
            row["id"] == Engine::Json(id) ? row.Set(column, value) : void();
        }
        ASSERT_TRUE(Engine::Files::Write(file, rows.Write()));
    };
    // One wrong number shows in two places: row 202 now belongs to hero 1, so nextStarId leads
    // from row 201 to another hero, and the account in server/enterGame.json has hero 2 standing
    // on a foreign row.
    change("hero_base", 202, "cid", 1);
    change("hero_character", 2, "initialId", 301);
    change("hero_character", 4, "pieceId", 1003);
    change("map_monster", 1000101, "skills", Engine::Json::Array({Engine::Json::Array({20101, 999})}));
    change("map_chapter", 2, "normalReward2", Engine::Json::Object());
    change("map_base", 21101, "battleEditorId", "Trail.prefab");
    change("map_monster", 1000102, "avatarId", 101);
    change("map_monster", 1000103, "avatarId", 0);
    change("shop_item", 2, "price", Engine::Json());
    // This and the next change are of the wrong size for their unit: the interval counts seconds
    // and the condition's value is a share, so 1200 and 50 are both too much.
    change("hero_base", 401, "attackInterval", 1200);
    change("skill_condition", 1, "conditionValue", 50);
    // The line expected for this names a level, row 10002 of map_general, and not the rule.
    change("battle_star_rule", 2, "ruleValue", 999);
    change("hero_character", 1, "canMove", 0);
    change("hero_character", 101, "deathMode", Engine::Json::Array({1}));
    change("skill_base", 1002, "cdTime", 0);
    change("skill_base", 21802, "cdTime", Engine::Json());
    change("buff_base", 30030, "effectTimer", Engine::Json());
    change("buff_base", 50021, "buffDuration", Engine::Json());
    change("skill_effect", 40030, "effectDuration", Engine::Json());
    change("map_general", 10005, "preId", Engine::Json::Array());
    change("map_general", 10006, "energy", 999);
    // Rewards have two spellings: a list of [item, count] here, and an object from item to count
    // in the next change. A count of 0 has to be found in both.
    change("map_general", 10007, "normalRewards", Engine::Json::Array({Engine::Json::Array({101, 0})}));
    change("map_general", 10008, "firstRewards", Engine::Json::Parse(R"({"2": 0})").value());
    change("item_box", 301, "baseItem", Engine::Json::Array({Engine::Json::Array({1999, 1})}));
    change("item_consumable", 301, "value", 302);
    // This list is wrong in itself, as 5003 stands third and fifth. The next one has no such
    // repeat, but the account in server/enterGame.json is left alone, so its hero 6 lacks the 5002
    // that the table now gives him.
    change("hero_character", 5, "skills", Engine::Json::Array({5001, 5002, 5003, 5004, 5003}));
    change("hero_character", 6, "skills", Engine::Json::Array({6001, 6002, 6003, 6004, 5002}));
    change("hero_character", 7, "targetSide", 2);
    // Only the order is wrong: 10003 now comes before 10002.
    change("map_chapter", 1, "normalLevel", Engine::Json::Array({10001, 10003, 10002}));
    // Moved and not deleted: the script is still in the content, but outside scripts/panels, and
    // is named by its new path.
    std::filesystem::rename(content / "scripts/panels/RecruitPanel.lua",
                            content / "scripts/RecruitPanel.lua");
    const auto templates = content / "templates/TavPrefabs";
    // Now two templates are called Wasps.prefab, one in Effects and one in Skills/Monsters. The
    // message has to name both paths, since the file name alone no longer tells which is meant.
    std::filesystem::copy(templates / "Effects/Stun.prefab", templates / "Effects/Wasps.prefab");
    const auto clips = content / "models/Wolf.animator";
    // The clip keeps an event, but under another name, so no event of the attack is left: this
    // leads to "he never hits".
    ASSERT_TRUE(Engine::Files::Write(clips, Engine::Replace(Engine::Files::Read(clips).value(),
                                                            "OnAttackAnimationEvent", "OnActorBirth")));
    // One run for all the changes, so no change may keep the check from reaching the fault of
    // another.
    const auto told = Check(content);
    for (const char* fault :
         {"hero_base.json: row 201, nextStarId: the row 202 of hero_base is hero 1's (cid), not 2's",
          "hero_character.json: row 2, initialId: the row 301 of hero_base is hero 3's (cid), not 2's",
          "hero_character.json: row 4, pieceId: 1003 is hero 3's",
          "map_monster.json: row 1000101, skills: skill 20101 has the levels 1 to 60, not 999",
          "server/enterGame.json: hero 2, heroId: the row 202 of hero_base is hero 1's",
          "map_chapter.json: row 2, normalReward2",
          "map_base.json: row 21101, battleEditorId: levels of map_ultimate are a boss's",
          "map_monster.json: row 1000102, avatarId: 101 is hero 1's row in hero_base",
          "map_monster.json: row 1000103, avatarId: without a row",
          "shop_item.json: row 2: it wants a count",
          "hero_base.json: row 401, attackInterval: 1200 is too much: it counts seconds",
          "skill_condition.json: row 1, conditionValue: 50 is too much: it is a share",
          "map_general.json: row 10002, starRules: nobody earns star 2 for 999 seconds left of ",
          "hero_character.json: row 1, canMove",
          "hero_character.json: row 101, deathMode",
          "skill_base.json: row 1002, cdTime",
          "skill_base.json: row 21802, cdTime",
          "buff_base.json: row 30030, effectTimer: without a 1 or 2 all its ticks come at once",
          "buff_base.json: row 50021, buffDuration: without seconds it ticks once, not 4 times",
          "skill_effect.json: row 40030, effectDuration",
          "map_general.json: row 10005, preId: it lacks 10004",
          "map_general.json: row 10006, energy: 999 is more than anybody gathers",
          "map_general.json: row 10007, normalRewards: nobody gets 0 of item 101",
          "map_general.json: row 10008, firstRewards: nobody gets 0 of item 2",
          "item_box.json: row 301, baseItem: item_base has no row 1999",
          "item_consumable.json: row 301, value: item_box has no row 302",
          "hero_character.json: row 5, skills: 5003 stands there twice",
          "hero_character.json: row 7, targetSide: he looks for his own side, and his attack 7001 is for "
          "enemies",
          "server/enterGame.json: hero 6, skills: he lacks his skill 5002",
          "map_chapter.json: row 1, normalLevel: 10002 comes after 10003",
          "scripts/RecruitPanel.lua: the panel",
          "Skills/Monsters/Wasps.prefab: fights would mix it up with "
          "templates/TavPrefabs/Effects/Wasps.prefab",
          "he never hits"})
    {
        // Looks for a part of a message in any line, so order and further lines do not matter. One
        // change may well cause more messages than are listed.
        EXPECT_THAT(told, testing::Contains(HasSubstr(fault)));
    }
}

/// Its blocks begin with the file that their rows or texts are added to.
TEST(ContentCheck, FindsNoFaultInTheGameThatTheDocsMake)
{
    const Testing::TemporaryFolder folder;
    std::filesystem::copy(Testing::SourceFolder() / "content", folder / "content",
                          std::filesystem::copy_options::recursive);
    std::istringstream page(Engine::Files::Read(Testing::SourceFolder() / "docs/own-game.md").value());
    std::map<std::string, std::string> added;
    // The file whose block is being read, or empty between blocks, where the lines are prose and
    // are dropped.
    std::string file;
    for (std::string line; std::getline(page, line);)
    {
        // Four spaces in front make a line code in Markdown. If such a line goes on with content/,
        // it is the head of a block: it names the file and does not become part of it.
        const bool isFile = line.starts_with("    content/");
        // A head opens its file. Empty and indented lines keep the present one open, since a block
        // may have blank lines within it, and any other text closes it. An indented block without
        // a head thus belongs to no file once prose has come before it.
        file = isFile ? line.substr(4) : line.empty() || line.starts_with("    ") ? file : "";
        if (isFile)
        {
            // A second block for the same JSON file needs a comma between its rows and those
            // before. The right side of += is evaluated first, so contains() still looks at the
            // map before added[file] makes the entry; the other way round, even a file's first
            // block would begin with a comma.
            added[file] += added.contains(file) && file.ends_with(".json") ? ",\n" : "";
        }
        else if (!file.empty())
        {
            // Takes off the indentation. An empty line has no four characters, and substr(4) would
            // throw on it, hence the min.
            added[file] += line.substr(std::min<size_t>(line.size(), 4)) + "\n";
        }
    }
    // If the page changed its layout and no heads were found, the loop below would have nothing to
    // do and the test would pass without testing.
    EXPECT_GE(added.size(), 10U);
    for (const auto& [name, text] : added)
    {
        const auto known = Engine::Files::Read(folder / name);
        const size_t end = known.value_or("").find_last_of("]}");
        // The brackets turn the rows, already joined by commas, into one array. A script does not
        // parse like this and gives an empty value, which the loop leaves alone, as it asks for
        // rows only under content/tables/.
        const auto rows = Engine::Json::Parse("[" + text + "]").value_or(Engine::Json());
        for (const Engine::Json& row :
             name.starts_with("content/tables/") ? rows.Items() : std::vector<Engine::Json>())
        {
            // Searches the table's raw text, so the row has to be spelt just like this. The comma
            // ends the number: without it, id 10 would also be found in a row with id 101.
            if (known->find("{\"id\": " + row["id"].ToText() + ",") != std::string::npos)
            {
                // Leaves the whole test. A row added a second time would give two rows one id, and
                // the failure would say nothing about the page.
                GTEST_SKIP() << "somebody has made it already: " << name << " has a row "
                             << row["id"].ToText();
            }
        }
        // A known file gets the text in front of its last bracket, and then that bracket again. In
        // [{"id": 1}] the last bracket is at 10, so the first ten characters stay, then come a
        // comma, the new rows and the ]. A text file ending in } works the same way. A new file
        // consists of its block alone.
        ASSERT_TRUE(Engine::Files::Write(folder / name,
                                         known ? known->substr(0, end) + "," + text + (*known)[end] : text))
            << name;
    }
    EXPECT_THAT(Check(folder / "content", Severity::Error), ElementsAre()); // its texts are English alone
}

// Goes by the program's own list of effects, so an effect added there without its line fails here
// by its name.
TEST(ContentCheck, KnowsWhatTheNumbersOfEachEffectRowAre)
{
    for (const auto& effect : TavGamePlay::BuffEffect::GetAll())
    {
        EXPECT_NE(TavGamePlay::FindRowNumbers(effect.type), "")
            << effect.name << " has no line in RowNumbers.inc";
    }
}
