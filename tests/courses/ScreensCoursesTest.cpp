/*
 * Opens the client's panels one after another, turns what stands on each into named lines and
 * hands those to a course, which is compared at the end of each test. One fixture does this for a
 * single account; the other builds on it, logs several accounts in and out, and tells for later
 * ones only where they differ from the first. Both wait until a panel is shown and let frames pass
 * before they describe it.
 */
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/net/NetWorkConnection.h"
#include "client/playerdata/Player.h"
#include "client/serverbattle/BattleSides.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "engine/io/JsonFile.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/InterfaceCamera.h"
#include "tests/courses/Course.h"
#include "tests/courses/ScreenParts.h"
#include "tests/net/GameSession.h"
#include "tests/support/PackedContent.h"
#include "tools/server/ServerClock.h"

namespace
{

using Client::Services;
using Client::UIManager;
using Engine::Concat;
using Engine::Json;
using Engine::Node;
using Testing::Course;

struct Screen
{
    const char* name;
    const char* panel;
    // Lua source, pasted between the braces of a table: "1, 2" makes {1, 2}, and the empty default
    // makes {}.
    const char* parameters = "";
    const char* button = nullptr; // that the player presses there
};

/// All that stands on a screen at rest, and what Return would press.
class CoursesOfScreens : public Testing::GameSession
{
protected:
    CoursesOfScreens() : GameSession({}, Course::Content) {}

    // The line for Return is added only if what is selected lies inside this node; with nothing
    // selected, or something on another panel, it is left out.
    Testing::ScreenParts::Lines Look(const Node& node, int frames)
    {
        Step(frames); // until it rests
        Testing::ScreenParts::Lines lines = parts.Describe(node);
        const Node* const chosen = Engine::InterfaceCamera::GetSelected();
        if (chosen != nullptr && chosen->IsInside(node))
        {
            lines.emplace_back("Return", chosen->GetName());
        }
        return lines;
    }
    // Throws where other places assert: it has to return a reference, and ASSERT macros fit only
    // void functions.
    const Node& Await(const std::string& panel)
    {
        if (!StepUntil([&panel] { return IsShown(panel); }))
        {
            throw std::runtime_error(panel + " doesn't come");
        }
        return *UIManager::state.InstantiatedPanelDic[panel];
    }
    // Accounts play no part here, so the second column is a dash; the other fixture puts the
    // account first and the screen second.
    void Tell(const std::string& screen, const std::string& panel)
    {
        for (const auto& [name, line] : Look(Await(panel), 60))
        {
            course.Tell(screen, "-", name, line);
        }
    }
    Testing::ScreenParts parts;
    Course course;
};

TEST_F(CoursesOfScreens, Screens)
{
    Start();
    Tell("Log-in", "LoginPanel");
    LogIn();
    // All rows share one session and the loop closes nothing between them, so their order matters.
    // Rows with the same panel open it again.
    const Screen cases[]{
        {"The village", "MainScenePanel"},
        {"The map", "LevelMapPanel"},
        {"The chapter before", "LevelMapPanel", "", "Before"},
        {"A level", "MapLevelInfoPanel", "10002"},
        {"A replay", "MapLevelInfoPanel", "40004"},
        {"Heroes", "HeroDisplayPanel"},
        {"A hero", "HeroInfoPanelNew", "1"},
        {"His skills", "HeroInfoPanelNew", "1", "Skills"},
        {"His traits", "HeroInfoPanelNew", "1", "Growth"},
        {"What all share", "HeroInfoPanelNew", "1", "Account"},
        {"Recruit", "RecruitPanel"},
        {"The shop", "ShoppingMallPanel"},
        {"Where shards are", "ItemGetWayPanel", "1005"},
        {"Where something unknown is", "ItemGetWayPanel", "999999"},
        {"Where iron is", "ItemGetWayPanel", "101"},
        {"The chat", "ChatPanel", "1, 2"},
        {"Energy", "BuyEnergyPanel"},
        {"A level risen", "PlayerLevelUpPanel"},
        {"Settings", "BattleSettingPanel"},
        {"The cave", "BigSecretMissionMapPanel"},
        {"One without a script", "TrainingPanel"},
        {"Fallen before the alliance's boss", "AllianceBossPlayerDeadPanel"},
        {"The alliance's boss has fallen", "AllianceBossBattleVictoryPanel"},
    };
    for (const Screen& each : cases)
    {
        // For "His skills" this runs UIManager.ShowUIPanel('HeroInfoPanelNew', true, {1}).
        Run(Concat("UIManager.ShowUIPanel('", each.panel, "', true, {", each.parameters, "})"));
        if (each.button != nullptr)
        {
            // The button is looked up on the panel, which has to be there first, hence a wait
            // before the one in Tell.
            ASSERT_TRUE(StepUntil([&each] { return IsShown(each.panel); })) << each.name;
            const Node& node = *UIManager::state.InstantiatedPanelDic[each.panel];
            Engine::EventListener::Get(*node.FindChild(each.button)).OnClick();
        }
        Tell(each.name, each.panel);
    }

    // Puts a single chapter with seven levels in place of the script's own list, then opens the
    // map anew. The replacement stays, so this comes after the rows that need the real chapters.
    Run(R"(require("ui.Chapters").All = function()
               local levels = { 10001, 10002, 10003, 10005, 10006, 10007, 10008 }
               return { { ItemID = 1, Name = "A Long Road", NormalLevel = levels, BossLevel = {}, Star = { 3, 6, 9 } } }
           end
           UIManager.ShowUIPanel("LevelMapPanel", true, {}))");
    Tell("A chapter with more levels than places", "LevelMapPanel");

    // Of a duel that the server has decided.
    Services::player->UID = 7;
    // The player's UID, 7, is also that of the first side below, so he is Ariane of camp 1, and
    // Bryn of camp 2 is his opponent.
    Services::battleManager->type = TavGamePlay::BattleTypes::RPVP;
    Services::serverBattleManager->GetSides().ConfigBattleCamp(
        *Json::Parse(R"([{"uid": 7, "camp": 1, "roleName": "Ariane", "heros": [{"heroId": 101, "level": 3}]},
                         {"uid": 8, "camp": 2, "roleName": "Bryn", "heros": [{"heroId": 301, "level": 4}]}])"));
    for (const auto& [name, panel] :
         {std::pair("A duel, won", "BattleVictoryPanel"), std::pair("A duel, lost", "BattleDefeatPanel")})
    {
        Run(Concat("UIManager.ShowUIPanel('", panel, "', true, {{items = {{itemId = 1, count = 5}}}})"));
        Tell(name, panel);
    }
    course.Compare("Screens");
}

/// What stands there for players who have come to different places: whole for the first of them, and for the
/// others where it differs.
class CoursesOfPlayers : public CoursesOfScreens
{
protected:
    CoursesOfPlayers() { parts.hasNumbers = true; }

    // Joins the lines by part, compares them with what the first account left for this screen,
    // then looks for parts that are gone. What was already told of this account in the same words
    // is not repeated on another screen.
    void TellDifferences(const std::string& account, const std::string& screen, const Node& node)
    {
        std::map<std::string, std::string> now;
        for (const auto& [part, line] : Look(node, 20))
        {
            // Several lines of one part become one: "5" and "7" give "5, 7". No comma follows an
            // empty beginning, so "" and "7" give "7".
            now[part] += Concat(now.contains(part) && !now[part].empty() ? ", " : "", line);
        }
        // Stores only if the screen has no entry yet. Later accounts are thus measured against the
        // first one, not against the one visited just before.
        const auto [found, isFirst] = usual.try_emplace(screen, now);
        for (const auto& [part, line] : now)
        {
            // The order of conditions matters: emplace also records, so it may run only for a line
            // that is due. If a part reads "5" for the first account and "7" for this one, "7" is
            // told on the first screen that has it, and on the next ones emplace returns false.
            if ((isFirst || found->second[part] != line) && told.emplace(part, line).second)
            {
                course.Tell(account, screen, part, line);
            }
        }
        // An empty line stands in `told` for a part that is missing. On the first account's visit
        // both maps are equal, and nothing is found.
        for (const auto& [part, line] : found->second)
        {
            if (!now.contains(part) && told.emplace(part, "").second)
            {
                course.Tell(account, screen, part, "nothing");
            }
        }
    }
    // Begins and ends at the log-in panel, so that visits can follow each other with the account
    // changed in between.
    void Visit(const std::string& account)
    {
        told.clear();
        LogIn();
        // The panel may exist while the loading screen is still shown, so both are asked.
        const auto isHome = []
        { return Node::Find("MainScenePanel") != nullptr && !IsShown("LoadingScenePanel"); };
        ASSERT_TRUE(StepUntil(isHome));
        TellDifferences(account, "Village,", *Node::Find("MainScenePanel"));
        // A part that several screens share is told with the first that has it, so moving a row
        // moves lines in the course too.
        const Screen screens[]{
            {"Map,", "LevelMapPanel"},
            {"Cave,", "BigSecretMissionMapPanel"},
            {"Shop,", "ShoppingMallPanel"},
            {"Heroes,", "HeroDisplayPanel"},
            {"Hero,", "HeroInfoPanelNew", "1"},
            {"Skills,", "HeroInfoPanelNew", "1", "Skills"},
            {"Traits,", "HeroInfoPanelNew", "1", "Growth"},
            {"Crusade,", "MapLevelInfoPanel", "20301"},
            {"Crusade against heroes,", "MapLevelInfoPanel", "20302"},
            {"Cart,", "MapLevelInfoPanel", "20201"},
            {"Ways to shards,", "ItemGetWayPanel", "1005"},
            {"Ways to iron,", "ItemGetWayPanel", "101"},
            {"What all share,", "HeroInfoPanelNew", "1", "Account"},
            {"Race,", "MapLevelInfoPanel", "20701"},
            {"World boss,", "MapLevelInfoPanel", "21001"},
            {"Recruit,", "RecruitPanel"},
            {"Energy,", "BuyEnergyPanel"},
            {"A level risen,", "PlayerLevelUpPanel"},
        };
        for (const auto& [name, panel, parameters, button] : screens)
        {
            Run(Concat("UIManager.ShowUIPanel('", panel, "', true, {", parameters, "})"));
            const Node& node = Await(panel);
            if (button != nullptr)
            {
                Engine::EventListener::Get(*node.FindChild(button)).OnClick();
            }
            TellDifferences(account, name, node);
            // A string is made so that texts are compared and not pointers. Behind the map's
            // button is a list, of which only the entry for trials is told.
            if (panel == std::string("LevelMapPanel"))
            {
                Engine::EventListener::Get(*node.FindChild("Header/List")).OnClick();
                TellDifferences(account, "Trials,", *Await("LevelMap").FindChild("Map_Panel/Grid/Trials"));
            }
        }
        Run("UIManager.ShowTipPanel('BattleSettingPanel', {})");
        Await("BattleSettingPanel");
        Press("BattleSettingPanel", "LogOut");
        Await("LoginPanel");
    }

    std::set<std::pair<std::string, std::string>> told; // of this account, on one screen or another
    std::map<std::string, std::map<std::string, std::string>> usual; // by the screen's name and the part's
};

TEST_F(CoursesOfPlayers, Players)
{
    Start();
    // Sets the measure for all visits below, so it has to stay the first.
    Visit("Halfway");
    ChangeAccount("newPlayer.json",
                  {{"user_mission/progress", "10001"}, {"today", R"({"day": 20000, "greeted": {"0": 1}})"}});
    Visit("After the first fight");

    const Json trials = Engine::ReadJson(Testing::SampleContent(additions).source / "server/trials.json");
    ChangeAccount("enterGame.json",
                  {{"user_mission/progress", "10016"},
                   {"user_mission/starLevel", R"({"10002": 5, "10011": 5, "10016": 1})"},
                   {"user_mission/starChests", R"({"1": {"1": 1, "2": 1}, "4": {"1": 1}})"},
                   {"trials", trials.Write()},
                   {"iz_room_info", R"({"nodes": {"2": 1, "4": 2, "7": 3, "8": 4, "9": 5}})"},
                   {"today", R"({"day": 20001, "greeted": {"0": 1}, "paid": {"1": 2}, "bought": {"4": 5}})"},
                   {"user_hero/0/heroId", "105"},
                   {"user_hero/0/level", "60"},
                   {"user_hero/0/qualityId", "512"},
                   {"player_info/level", "60"}});
    Visit("All is won, and a cart and the shop are empty for today");
    ChangeAccount("enterGame.json", {{"today", R"({"day": 20002, "again": [20601, 21401]})"},
                                     {"crusadeData/herosInfo", R"({"1": {"HP": 0}, "2": {"HP": 35}})"},
                                     {"player_info/level", "16"},
                                     {"player_info/coin", "700"},
                                     {"player_info/diamond", "40"},
                                     {"player_info/energy", "120"},
                                     {"trials", R"({"20301": 1, "20601": 1, "20602": 1})"},
                                     {"iz_room_info", R"({"nodes": {"2": 1}})"}});
    Visit("Back on another day, poor and wounded");

    // Gives each id in the table a 1, so the account has climbed every step, however many the
    // table holds.
    Json climbed = Json::Object();
    for (const Json& step :
         Engine::ReadJson(Testing::SampleContent(additions).source / "tables/map_endless.json").Items())
    {
        climbed.Set(step["id"].ToText(), 1);
    }
    ChangeAccount("enterGame.json", {{"user_mission/progress", "10016"}, {"trials", climbed.Write()}});
    Visit("At the top of the stair");
    course.Compare("Players");
}

} // namespace
