/*
 * Runs the game's screens with their scripts against a server and checks what the player sees and
 * what the account holds afterwards. Most tests call Start and LogIn, open a screen, click nodes
 * by their paths and step frames until the outcome shows. Loading, scripts and answers take
 * frames, so outcomes are awaited with StepUntil, while Step with a number lets a fixed time pass.
 * Scripts hand values back through keys of DataCenterManager, which Read fetches. The panels live
 * in the shared UIManager, so a window or notice that is left open has an effect on the steps
 * after it.
 */
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/config/BinLoader.h"
#include "client/net/NetWorkConnection.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/playerdata/InventoryItem.h"
#include "client/records/MapLevelItem.h"
#include "client/records/MapRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/render/camera/MainCameraController.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/render/pipeline/RenderPipeline.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/scenes/LevelFinishedLoading.h"
#include "client/scenes/LoadingScenePanel.h"
#include "client/ui/maps/LevelMapUI.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Input.h"
#include "engine/input/KeyCode.h"
#include "engine/io/Files.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/InterfaceRoot.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Picture.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/Slider.h"
#include "engine/widgets/Sprite.h"
#include "engine/widgets/TextInput.h"
#include "tests/net/GameSession.h"
#include "tests/support/Folders.h"
#include "tests/support/PackedContent.h"
#include "tests/support/Tables.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/server/Accounts.h"
#include "tools/server/Opening.h"

namespace MenusTest
{

using namespace Client;
using namespace Engine;
using testing::ElementsAre;

/// The game's own screens, with their scripts and a server.
class Menus : public Testing::GameSession
{
protected:
    // Shows the panel and steps until it is there. The node comes from UIManager's own table, so
    // it is the instance that UIManager works with, and the reference is good as long as that
    // panel isn't destroyed.
    Node& Open(const std::string& panel)
    {
        UIManager::ShowUIPanel(panel);
        EXPECT_TRUE(StepUntil([&] { return IsShown(panel); }));
        return *UIManager::state.InstantiatedPanelDic[panel];
    }
    // Calls the handlers directly, so it works even when something covers the button. Tests that
    // depend on where a finger lands use Input::PressTouch instead. The path has to lead to an
    // existing node.
    static void Click(const Node& panel, const char* path)
    {
        EventListener::Get(*panel.FindChild(path)).OnClick();
    }
    /// The ware of that name, wherever it stands in the shop.
    static void Buy(const Node& shop, const std::string& ware)
    {
        const std::vector<Node*> cards = shop.FindChild("Wares")->GetChildren();
        // A part of the Name is enough, so a label may hold more than the ware, such as a count.
        // The first card that fits is taken.
        const auto isIt = [&](const Node* card)
        { return GetText(*card, "Name").find(ware) != std::string::npos; };
        const auto found = std::ranges::find_if(cards, isIt);
        // ASSERT leaves this function alone; the test that called it goes on without having bought
        // anything.
        ASSERT_NE(found, cards.end()) << ware;
        Click(**found, "Buy");
    }
    static std::string GetText(const Node& panel, const char* path)
    {
        return panel.FindChild(path)->Get<Label>()->GetText();
    }
    /// What the server says; null when it refuses.
    Json Recruit()
    {
        // Empty as long as no answer has come, and a null Json inside once the server has refused.
        // Without that difference a refusal would look like an answer that is still under way.
        std::optional<Json> answer;
        connection->Request("connector.heroHandler.recruit", Json::Object(),
                            [&answer](bool ok, const Json& data) { answer = ok ? data : Json(); });
        EXPECT_TRUE(StepUntil([&answer] { return answer.has_value(); }));
        return answer.value_or(Json());
    }
};

// A recruit costs 100 diamonds and brings either a hero who joins or 10 pieces. The server refuses
// once fewer than 100 are left, which ends the loop.
TEST_F(Menus, WhoeverIsUnknownJoinsTheHeroesAndOthersLeavePieces)
{
    Start();
    LogIn();
    // A reference, not a copy, so that its size further down is the present one.
    const auto& heroes = InstanceDataManager::GetInstance().AllHeros;
    const size_t before = heroes.size();
    int gems = Read("player_info&&diamond").AsInt();
    size_t joined = 0;
    for (Json answer = Recruit(); answer; answer = Recruit())
    {
        const bool isNew = answer["isNew"].AsBool();
        EXPECT_EQ(answer["pieces"].AsInt(), isNew ? 0 : 10);
        joined += isNew;
        EXPECT_EQ(heroes.size(), before + joined);
        gems -= 100;
        // Has to stop the test at once: the loop ends with a refusal, and recruits that took no
        // diamonds would never lead to one.
        ASSERT_EQ(Read("player_info&&diamond").AsInt(), gems);
    }
    EXPECT_LT(gems, 100);
    EXPECT_EQ(joined, 1u);
}

TEST_F(Menus, TheShopSellsAndTheChatIsHeard)
{
    Start();
    LogIn();
    const int gems = Read("player_info&&diamond").AsInt();
    const int energy = Read("player_info&&energy").AsInt();
    const Node& shop = Open("ShoppingMallPanel");
    Buy(shop, "Energy");
    // Price and goods arrive with the server's answer, hence the wait. The energy costs 50
    // diamonds and brings 60.
    ASSERT_TRUE(StepUntil([&] { return Read("player_info&&diamond").AsInt() == gems - 50; }));
    EXPECT_EQ(Read("player_info&&energy").AsInt(), energy + 60);
    Buy(shop, "Shard of Ismar");
    // Until the first shard is bought the inventory has no such item, which counts as 0 here.
    const auto getShards = []
    {
        const auto shards = InstanceDataManager::GetInstance().GetInventoryByInstanceID(1005);
        return shards ? shards->GetCount() : 0;
    };
    EXPECT_TRUE(StepUntil([&] { return getShards() == 10; }));
    // Exactly the price of the energy: buying it would leave 0, so a question has to come first.
    DataCenterManager::GetInstance().UpdateUserDataByKey("player_info&&diamond", 50);
    Buy(shop, "Energy");
    EXPECT_TRUE(StepUntil([] { return IsShown("ConfirmCancelPanel"); })) << "it takes all that he has";
    // Puts the question away without a yes; the shop below it is still there to be closed by its
    // own button.
    UIManager::ClosePanelByDevice();
    Click(shop, "Close");

    // The server sends this without having been asked. A message with channel type 2 goes to
    // zone_chat.
    server.GetConnector().Push("onChat", Json::Object({{"channelType", 2}, {"text", "It snows"}}));
    ASSERT_TRUE(StepUntil([] { return Read("chat&&zone_chat").Size() == 1; }));
    UIManager::ShowTipPanel("ChatPanel");
    ASSERT_TRUE(StepUntil([] { return IsShown("ChatPanel"); }));
    const Node& chat = *UIManager::state.InstantiatedPanelDic["ChatPanel"];
    EXPECT_TRUE(StepUntil([&] { return GetText(chat, "Said").ends_with("It snows"); }))
        << "which nobody has said";
    chat.FindChild("Field")->Get<TextInput>()->SetValue("Who is there?");
    Click(chat, "Send");
    EXPECT_TRUE(StepUntil([] { return Read("chat&&zone_chat").Size() == 2; }));
    EXPECT_EQ(Read("chat&&zone_chat").At(1)["text"], Json("Who is there?"));
    for (int i = 1; i <= 120; ++i)
    {
        server.GetConnector().Push("onChat",
                                   Json::Object({{"channelType", 2}, {"text", Concat("line ", i)}}));
    }
    EXPECT_TRUE(StepUntil([&] { return GetText(chat, "Said").ends_with("line 119\nline 120"); }));
    EXPECT_EQ(Read("chat&&zone_chat").Size(), 100u); // no more are shown
    Click(chat, "Close");
    EXPECT_FALSE(IsShown("ChatPanel"));
}

TEST_F(Menus, AScreenWithARuleOfItsOwnTellsItFromItsHeader)
{
    Start();
    LogIn();
    const Node& map = Open("LevelMapPanel");
    // This map has no rule, so the place in its header where the other screen has one stays empty.
    EXPECT_EQ(map.FindChild("Header/Line/1")->GetChildCount(), 0u);
    const Node& cave = Open("BigSecretMissionMapPanel");
    const Node& header = *cave.FindChild("Header");
    // Places count from the middle of the screen, so half its height is the upper edge. The header
    // begins above that and has slid down to 57 below it 15 steps later.
    const auto edge = static_cast<float>(InterfaceRoot::Get()->GetActiveHeight() / 2);
    EXPECT_GT(header.GetLocalPosition().y, edge);
    Step(15);
    EXPECT_EQ(header.GetLocalPosition().y, edge - 57);

    const Node& tip = *header.FindChild("Line/1/DarkArea/RuleTip");
    Click(header, "Line/1/DarkArea");
    EXPECT_THAT(GetText(tip, "Label"), testing::HasSubstr("shows the next ones"));
    // The tip lasts about 150 steps from the first click: it is still there after 100 + 45 and
    // gone after 155. Had the second click started the time anew, it would be visible at the end.
    Step(100);
    Click(header, "Line/1/DarkArea"); // which changes nothing
    Step(45);
    EXPECT_TRUE(tip.IsActive());
    Step(10);
    EXPECT_FALSE(tip.IsActive());
}

TEST_F(Menus, ALevelLeadsBackToTheListItWasOpenedFrom)
{
    Start();
    LogIn();
    const auto panel = [](const char* name) -> const Node&
    { return *UIManager::state.InstantiatedPanelDic[name]; };
    const auto waitFor = [this](const char* name) { return StepUntil([name] { return IsShown(name); }); };
    Click(Open("LevelMapPanel"), "Header/List");
    ASSERT_TRUE(waitFor("LevelMap"));
    Step(); // its buttons start
    // Looks the list up at each call, so that the position is read from the panel that is there at
    // that moment.
    const auto list = [&panel]
    { return panel("LevelMap").FindChild("Map_Panel")->Get<Engine::ScrollView>(); };
    // Halfway down, which the list has to remember over the visit to the level.
    list()->SetPosition({0, 0.5f});
    Click(panel("LevelMap"), "Map_Panel/Grid/Trials/Level_0");
    ASSERT_TRUE(waitFor("MapLevelInfoPanel"));
    EXPECT_FALSE(IsShown("LevelMap"));
    Click(panel("MapLevelInfoPanel"), "Close");
    ASSERT_TRUE(waitFor("LevelMap"));
    Step();
    EXPECT_NEAR(list()->GetPosition().y, 0.5f, 0.01f);

    // The back key leaves the list, and the map from which it was opened appears again.
    UIManager::ClosePanelByDevice();
    EXPECT_FALSE(IsShown("LevelMap"));
    EXPECT_TRUE(IsShown("LevelMapPanel"));
    // Opened on the map itself, the level leads back to the map. The 30 steps afterwards give a
    // list that came by mistake the time to appear.
    Click(panel("LevelMapPanel"), "Map/Levels/1");
    ASSERT_TRUE(waitFor("MapLevelInfoPanel"));
    Click(panel("MapLevelInfoPanel"), "Close");
    ASSERT_TRUE(waitFor("LevelMapPanel"));
    Step(30);
    EXPECT_FALSE(IsShown("LevelMap"));

    // Also from a fight in the cave, which has a screen of its own to come back to.
    Click(panel("LevelMapPanel"), "Header/List");
    ASSERT_TRUE(waitFor("LevelMap"));
    Step();
    const auto& trials =
        panel("LevelMap").FindChild("Map_Panel/Grid/Trials")->Get<GameLevelsBehaviour>()->Scenes;
    // The buttons are numbered by the order of Scenes, so the place of 20401 in that list gives
    // the name of its button.
    const auto cave = std::ranges::find(trials, 20401) - trials.begin();
    Click(panel("LevelMap"), ("Map_Panel/Grid/Trials/Level_" + std::to_string(cave)).c_str());
    ASSERT_TRUE(waitFor("MapLevelInfoPanel"));
    Click(panel("MapLevelInfoPanel"), "Fight");
    // What is checked is the screen noted for the time after the fight: the map, though the level
    // was chosen in the list.
    EXPECT_EQ(TavDaemon::LevelFinishedLoading::ShowingPanelName, "LevelMapPanel");
}

TEST_F(Menus, TheStairBeginsBehindTheLevelThatTellsOfItAlsoWhenTheRoadGoesOn)
{
    // The stair belongs to the chapter around these levels: at 10009 it is still hidden, from
    // 10010 on it can be found, and 19999 stands for a road that has gone far beyond.
    constexpr int before = 10009;
    constexpr int found = 10010;
    constexpr int all = 19999;
    Start();
    LogIn();
    auto& data = DataCenterManager::GetInstance();
    // Opens the map for an account with this progress and level, and returns the stair if it is
    // visible, otherwise null. The former screen is closed first, so that the map opens with the
    // new values.
    const auto open = [&](int progress, int level) -> Node*
    {
        UIManager::BackUIPanel();
        data.UpdateUserDataByKey("user_mission&&progress", progress);
        data.UpdateUserDataByKey("player_info&&level", level);
        const Node& map = Open("LevelMapPanel");
        const Node* const stair = map.FindChild("Map/Stair");
        if (progress >= found) // the map shows where one goes on
        {
            EXPECT_FALSE(stair != nullptr && stair->IsActive()) << progress;
            // Turns the pages back until the title is that of the stair's chapter. Five tries are
            // the limit, so a title that never comes can't hold the test up.
            for (int i = 0; i < 5 && GetText(map, "Header/Title") != "Under the Mountain"; ++i)
            {
                Click(map, "Before");
            }
        }
        Node* const shown = map.FindChild("Map/Stair");
        return shown != nullptr && shown->IsActive() ? shown : nullptr;
    };
    // Three cases follow. Before the level that tells of it there is no stair; behind it, with
    // level 11, the stair is visible but answers with what is missing; with level 12 it opens its
    // first step.
    EXPECT_EQ(open(before, 11), nullptr);
    Node* const closed = open(found, 11);
    ASSERT_NE(closed, nullptr);
    // Clears notices from before, since one of them would end the wait below at once.
    UIManager::CloseAllTipPanels();
    EventListener::Get(*closed).OnClick();
    ASSERT_TRUE(StepUntil([] { return IsShown("TextTipsPanel"); }));
    EXPECT_THAT(GetText(*UIManager::state.InstantiatedPanelDic["TextTipsPanel"], "Tip/Label"),
                testing::AllOf(testing::HasSubstr("level 12"), testing::HasSubstr(" experience today")))
        << "and what brings him there";
    Node* const stair = open(all, 12);
    ASSERT_NE(stair, nullptr);
    EventListener::Get(*stair).OnClick();
    ASSERT_TRUE(StepUntil([] { return IsShown("MapLevelInfoPanel"); }));
    EXPECT_EQ(GetText(*UIManager::state.InstantiatedPanelDic["MapLevelInfoPanel"], "Title"),
              "The Long Stair, step 1");
    // The script puts its sentence under the key "told", from where the test reads it.
    const auto getPrize = [&]
    {
        Run("DataCenterManager.GetInstance():UpdateUserDataByKey('told', require('ui.Trials').SayPrize())");
        return Read("told").AsText();
    };
    EXPECT_THAT(getPrize(), testing::AllOf(testing::StartsWith("Step 5 brings "),
                                           testing::Not(testing::HasSubstr("who built the stair"))));
    // Once 20605 is noted as won, the promise moves on from step 5 to step 10.
    data.UpdateUserDataByKey("trials&&20605", 1);
    EXPECT_THAT(getPrize(), testing::AllOf(testing::StartsWith("Step 10 brings "),
                                           testing::HasSubstr("who built the stair")));
}

TEST_F(Menus, AtTheTopNobodyIsPromisedMore)
{
    // Takes the last id of a table as its highest, which holds as long as the ids come in
    // ascending order.
    const auto getLast = [](const char* table) { return BinLoader::GetInstance().GetIdsOf(table).back(); };
    const auto getTip = []
    { return GetText(*UIManager::state.InstantiatedPanelDic["TextTipsPanel"], "Tip/Label"); };
    Start();
    LogIn();
    auto& data = DataCenterManager::GetInstance();
    // Level and progress both stand at the end of their tables, so there is no next row from which
    // a notice could promise something.
    data.UpdateUserDataByKey("player_info&&level", getLast("user_level"));
    data.UpdateUserDataByKey("user_mission&&progress", getLast("map_general"));
    ASSERT_TRUE(StepUntil([] { return Node::Find("MainScenePanel") != nullptr; }));
    Click(*Node::Find("MainScenePanel"), "Player/Avatar");
    ASSERT_TRUE(StepUntil([] { return IsShown("TextTipsPanel"); }));
    EXPECT_THAT(getTip(), testing::EndsWith("There is nothing above that."));
    Open("LevelMapPanel");
    // The notice about the level may still be up in the same panel. IsShown would be true at once,
    // so the wait is for the new words.
    ASSERT_TRUE(StepUntil([&] { return getTip().starts_with("The road is won"); }));
    EXPECT_THAT(getTip(), testing::Not(testing::HasSubstr("experience")));

    // With this item there are no more stars for him to gain, and the button on his ware has to
    // say so.
    Run("InstanceDataManager.GetInstance():GetHeroByInstanceID(1):SetItem(105)");
    const auto wares = Open("ShoppingMallPanel").FindChild("Wares")->GetChildren();
    const auto isForHim = [](const Node* card)
    { return GetText(*card, "Name").starts_with("Shard of Odrun"); };
    const auto shard = std::ranges::find_if(wares, isForHim);
    ASSERT_NE(shard, wares.end());
    EXPECT_EQ(GetText(**shard, "Buy/Label"), "Has all stars");

    // Climbing to the last row must end within the table: the round has to be the one that this
    // row gives as its EndlessChallengeCeil.
    const int step = getLast("map_endless");
    Run(Concat("require('ui.Battle').Climb(", step, ")"));
    EXPECT_EQ(Services::battleManager->GetEndlessChallengeRound(),
              StaticConfigManager::GetInstance().GetMapLevelItemByItemID(step)->EndlessChallengeCeil);
}

TEST_F(Menus, WhoeverLetsHeroesFightByThemselvesReadsWhereTheyDont)
{
    Start();
    LogIn();
    // Opens the level's window, looks for "no Auto" in its first rule and closes the window again,
    // so that the next call has it filled anew.
    const auto isTold = [this](int level)
    {
        UIManager::ShowUIPanel("MapLevelInfoPanel", true, {ToValue(level)});
        EXPECT_TRUE(StepUntil([] { return IsShown("MapLevelInfoPanel"); }));
        const Node& panel = *UIManager::state.InstantiatedPanelDic["MapLevelInfoPanel"];
        const bool isFirst = GetText(panel, "Rules/1/Text").find("no Auto") != std::string::npos;
        UIManager::BackUIPanel();
        return isFirst;
    };
    constexpr int cart = 20201;
    // As long as the heroes aren't set to fight by themselves, there is nothing to warn of, even
    // at the cart.
    EXPECT_FALSE(isTold(cart));
    Run("TavDaemon.Daemon.BattleManager:SetAutoBattleStateOnDisk(true)");
    EXPECT_TRUE(isTold(cart));
    EXPECT_FALSE(isTold(10001));
    EXPECT_FALSE(isTold(20601)) << "the stair has it";
    EXPECT_FALSE(isTold(40004)) << "one watches it";
    for (const int served : {40001, 40002, 40003})
    {
        EXPECT_TRUE(isTold(served)) << served;
    }
    Run("DataCenterManager.GetInstance():UpdateUserDataByKey('user_mission&&resourcesMission&&1&&record', "
        "20201)");
    EXPECT_FALSE(isTold(cart)) << "all stars were won there";
    const std::string path =
        "DataCenterManager.GetInstance():UpdateUserDataByKey('user_mission&&resourcesMission&&1', ";
    // starLevel holds one bit for each star: 3 is 1 + 2, so the first two are won and the third is
    // missing. The rule is therefore told again. With isKnown the same record counts as complete.
    Run(path + "{ record = 22211, starLevel = { ['22211'] = 3 } })");
    EXPECT_TRUE(isTold(cart));
    Run(path + "{ record = 22211, starLevel = { ['22211'] = 3 }, isKnown = 1 })");
    EXPECT_FALSE(isTold(cart)) << "all were, before its guards grew";
}

TEST_F(Menus, ACartShowsTheStarsThatWereWonThere)
{
    Start();
    LogIn();
    // Turns the three stars of the window into text: '*' for one drawn at full strength, '.' for a
    // paler one.
    const auto readStars = [this]
    {
        UIManager::ShowUIPanel("MapLevelInfoPanel", true, {ToValue(20201)});
        EXPECT_TRUE(StepUntil([] { return IsShown("MapLevelInfoPanel"); }));
        const Node& panel = *UIManager::state.InstantiatedPanelDic["MapLevelInfoPanel"];
        std::string stars;
        for (const char* const star : {"Rules/1/Star", "Rules/2/Star", "Rules/3/Star"})
        {
            stars += panel.FindChild(star)->Get<Engine::Sprite>()->GetAlpha() == 1 ? '*' : '.';
        }
        UIManager::BackUIPanel();
        return stars;
    };
    EXPECT_EQ(readStars(), "...");
    // 5 is 1 + 4, the bits of the first and the third star, so the middle one stays pale.
    Run("DataCenterManager.GetInstance():UpdateUserDataByKey('user_mission&&resourcesMission&&1', "
        "{ record = 20201, starLevel = { ['20201'] = 5 } })");
    EXPECT_EQ(readStars(), "*.*");
    // A record whose level has no entry in starLevel counts as won with all three.
    Run("DataCenterManager.GetInstance():UpdateUserDataByKey('user_mission&&resourcesMission&&1', "
        "{ record = 20201, starLevel = {} })");
    EXPECT_EQ(readStars(), "***");
}

TEST_F(Menus, ACartPaysInTheOrderOfItsWindow)
{
    Start();
    LogIn();
    // Collects the numbers at the places 1 to 3 of a list. Both windows have such a list, but
    // under other paths, so the two results can be compared place by place.
    const auto read = [](const char* name, const std::string& list, const std::string& number)
    {
        std::vector<std::string> counts;
        for (int i = 1; i <= 3; ++i)
        {
            counts.push_back(GetText(*UIManager::state.InstantiatedPanelDic[name],
                                     Concat(list, "/", i, "/", number).c_str()));
        }
        return counts;
    };
    UIManager::ShowUIPanel("MapLevelInfoPanel", true, {ToValue(20201)});
    ASSERT_TRUE(StepUntil([] { return IsShown("MapLevelInfoPanel"); }));
    // Copied as text here, because the next panel is opened over this window.
    const auto offered = read("MapLevelInfoPanel", "Pay", "Number");
    // Hands the end panel the same pay, but sorted by itemId. The panel has to restore the order
    // of the window itself, or numbers would stand at other places than they were offered at.
    Run("local level = StaticConfigManager.GetInstance():GetMapLevelItemByItemID(20201) "
        "local items = require('ui.Pay').Of(level) "
        "table.sort(items, function(a, b) return a.itemId < b.itemId end) " // as the server has it
        "UIManager.ShowUIPanel('MapResourcesBattleEndPanel', true, { { items = items }, '', 7 })");
    ASSERT_TRUE(StepUntil([] { return IsShown("MapResourcesBattleEndPanel"); }));
    EXPECT_EQ(read("MapResourcesBattleEndPanel", "Outcome/Rewards", "Corner/Number"), offered);
}

TEST_F(Menus, ATrialsWindowLiesOverTheMapUnlessTheListHasClosedIt)
{
    Start();
    LogIn();
    const Node& map = Open("LevelMapPanel");
    // Waits for the window and tells whether it draws a ground of its own. Over the map it needs
    // none.
    const auto hasGround = [this]
    {
        EXPECT_TRUE(StepUntil([] { return IsShown("MapLevelInfoPanel"); }));
        return UIManager::state.InstantiatedPanelDic["MapLevelInfoPanel"]->FindChild("Ground")->IsActive();
    };
    UIManager::ShowUIPanel("MapLevelInfoPanel", true, {ToValue(20601)}); // as its mark on the map does
    EXPECT_FALSE(hasGround());
    UIManager::BackUIPanel();
    Click(map, "Header/List");
    // The list's buttons have to exist and get their handlers before one is clicked, hence the
    // wait and the 30 steps.
    ASSERT_TRUE(StepUntil([] { return Node::Find("Level_0") != nullptr; }));
    Step(30);
    EventListener::Get(*Node::Find("Level_0")).OnClick();
    // The list has closed the map, so nothing would lie behind the window without its own ground.
    EXPECT_TRUE(hasGround());

    // Its parts are back in their places after one that is only watched.
    const auto getPlaces = [this](int level)
    {
        // Closes the window first, so that showing it again fills it for the other level.
        UIManager::BackUIPanel();
        UIManager::ShowUIPanel("MapLevelInfoPanel", true, {ToValue(level)});
        EXPECT_TRUE(StepUntil([] { return IsShown("MapLevelInfoPanel"); }));
        const Node& panel = *UIManager::state.InstantiatedPanelDic["MapLevelInfoPanel"];
        return std::pair(panel.FindChild("Story")->GetLocalPosition(),
                         panel.FindChild("Fight")->GetLocalPosition());
    };
    constexpr int replay = 40004;
    const auto before = getPlaces(10002);
    const auto meanwhile = getPlaces(replay);
    EXPECT_NE(meanwhile.first, before.first);
    EXPECT_NE(meanwhile.second, before.second);
    // Compared exactly: the shift made for the level that is watched has to be undone completely,
    // also when the window is filled many times.
    EXPECT_EQ(getPlaces(10002), before);
}

/// Once he is at home, and without another log-in.
TEST_F(Menus, AnArtifactThatShinesBrighterMakesTheTeamStronger)
{
    Start();
    LogIn();
    UIManager::ShowUIPanel("MapLevelInfoPanel", true, {ToValue(10002)});
    ASSERT_TRUE(StepUntil([] { return IsShown("MapLevelInfoPanel"); }));
    const Node& panel = *UIManager::state.InstantiatedPanelDic["MapLevelInfoPanel"];
    const auto readStrength = [&panel]
    {
        // The number stands between the first space and the first comma. In a text like "Power
        // 1200, more" the space is at 5 and the comma at 10, so 4 characters from place 6 on give
        // 1200. What can't be read counts as 0.
        const std::string text = GetText(panel, "Power");
        return ParseInt(text.substr(text.find(' ') + 1, text.find(',') - text.find(' ') - 1)).value_or(0);
    };
    const int before = readStrength();
    // Also catches a text that couldn't be read; otherwise the comparison at the end would start
    // from a meaningless 0.
    ASSERT_GT(before, 0);
    DataCenterManager::GetInstance().UpdateUserDataByKey("user_artifact&&1&&star", 2);
    // The strength isn't worked out within this call, so the window, which stays open all the
    // time, is watched until its number rises.
    Run("require('ui.Strength').RefreshLater()");
    EXPECT_TRUE(StepUntil([&] { return readStrength() > before; }));
}

TEST_F(Menus, ACartHasTheStrongestGuardsWhomTheTeamCanBeat)
{
    Start();
    LogIn();
    // The RecommendPoint of the guards that a team of the given strength would meet at the cart.
    const auto advisedFor = [this](int strength)
    {
        // Puts a function with a fixed result in the place of Crusade.Strength, asks for the
        // cart's next guards and sets the former function back in the same script, so that later
        // calls count the real team again.
        Run("local Crusade = require('ui.Crusade') local kept = Crusade.Strength "
            "Crusade.Strength = function() return " +
            std::to_string(strength) +
            " end local cart = StaticConfigManager.GetInstance():GetMapLevelItemByItemID(20201) "
            "DataCenterManager.GetInstance():UpdateUserDataByKey('advised', "
            "require('ui.Trials').Next(cart).RecommendPoint) Crusade.Strength = kept");
        return Read("advised").AsInt();
    };
    const int weakest = advisedFor(1);
    EXPECT_GT(weakest, 1) << "somebody is always there";
    // The limit belongs to the range: a team exactly as strong as the weakest guards still gets
    // these.
    EXPECT_EQ(advisedFor(weakest), weakest);
    const int strong = advisedFor(9000);
    EXPECT_GT(strong, weakest);
    // The strongest who can be beaten, so never above the team itself, but above the weakest.
    EXPECT_LE(strong, 9000);
}

TEST_F(Menus, ReturnChoosesTheNextLevelOnTheMapAndTurnsItOnWithAnArrow)
{
    Start();
    LogIn();
    const Node& map = Open("LevelMapPanel");
    // The map selects its next level as it opens, and Return would press that.
    EXPECT_EQ(InterfaceCamera::GetSelected(), map.FindChild("Map/Levels/1"));
    Node* const arrow = map.FindChild("Before");
    InterfaceCamera::Select(arrow);
    Click(map, "Before");
    // Turning the page must not move the selection to a level of the new page, or a second Return
    // would open that level and not turn on.
    EXPECT_EQ(InterfaceCamera::GetSelected(), arrow);
}

TEST_F(Menus, ReturnLogsInWhoeverHasWrittenHisName)
{
    Start();
    Step(5);
    // Nobody has tapped the field before this, so it has to take the keys by itself once the
    // screen has started.
    Input::TypeText("Bryn");
    Step();
    // Pressed and released in different steps, so that one frame sees the key go down.
    Input::PressKey(KeyCode::Return);
    Step();
    Input::ReleaseKey(KeyCode::Return);
    EXPECT_TRUE(StepUntil([this] { return connection->IsInGame; }));
}

TEST_F(Menus, ReturnAnswersAQuestionAlsoWhenAScreenOpensBelowIt)
{
    Start();
    LogIn();
    bool isAnswered = false;
    UIManager::Ask({.text = "?", .confirm = [&isAnswered] { isAnswered = true; }, .hasOneButton = true});
    ASSERT_TRUE(StepUntil([] { return IsShown("ConfirmCancelPanel"); }));
    // As it opens, the map selects a level for Return. The question lies above it and has to get
    // the key nevertheless; if the map got it, the level's window would open.
    Open("LevelMapPanel");
    Step(30);
    Input::PressKey(KeyCode::Return);
    Step();
    Input::ReleaseKey(KeyCode::Return);
    EXPECT_TRUE(isAnswered);
    EXPECT_FALSE(IsShown("MapLevelInfoPanel"));
}

/// It may come in the middle of a word.
TEST_F(Menus, AQuestionLeavesTheKeysToWhoeverWrites)
{
    Start();
    LogIn();
    Open("ChatPanel");
    // One stroke of a key. The steps after pressing and after releasing let the screens handle
    // both before the next stroke.
    const auto press = [this](KeyCode key)
    {
        Input::PressKey(key);
        Step();
        Input::ReleaseKey(key);
        Step();
    };
    Input::TypeText("On my ");
    Step();
    bool isAnswered = false;
    // Comes between "On my " and "way"; if it took the keys, the second half of the sentence would
    // be lost.
    UIManager::Ask({.text = "?", .confirm = [&isAnswered] { isAnswered = true; }});
    Step(5);
    Input::TypeText("way");
    Step();
    // The field still has the keys, so Return sends the message and the question stays unanswered.
    press(KeyCode::Return);
    ASSERT_TRUE(StepUntil([] { return Read("chat&&zone_chat").Size() == 1; }));
    EXPECT_EQ(Read("chat&&zone_chat").At(0)["text"], Json("On my way"));
    EXPECT_TRUE(IsShown("ConfirmCancelPanel"));
    EXPECT_FALSE(isAnswered);
    press(KeyCode::Escape); // he has written enough
    // Escape has taken the keys from the field, so this Return reaches the question.
    press(KeyCode::Return);
    EXPECT_TRUE(isAnswered);
}

/// However long the answer to the last one takes.
TEST_F(Menus, WhoWritesOneMessageAfterAnotherLosesNone)
{
    Start();
    LogIn();
    const Node& chat = Open("ChatPanel");
    // A touch at the node's place on the screen and not a mere Click, so that it passes through
    // the same handling as a finger and chooses which part gets the keys.
    const auto tap = [&](const char* path)
    {
        const Vector2 place = InterfaceCamera::ToScreen(*chat.FindChild(path), {0, 0});
        Input::PressTouch(0, place);
        Step();
        Input::ReleaseTouch(0, place);
        Step();
    };
    // While the panel is still moving, the places computed for the taps would be out of date by
    // the time of the touch.
    Step(30); // it has come
    // From here on the server keeps its answers back, so the second and the third message are
    // written while the first is still unanswered.
    server.SetFaults({.isHolding = true});
    for (const char* const line : {"One", "Two", "Three"})
    {
        tap("Field");
        Input::TypeText(line);
        Step();
        tap("Send");
    }
    // Makes sure that something was really outstanding; without it the test would pass with
    // answers that came at once.
    EXPECT_TRUE(IsWaiting());
    server.SetFaults({});
    EXPECT_TRUE(StepUntil([] { return Read("chat&&zone_chat").Size() == 3; }));
}

TEST_F(Menus, ALockedLevelSaysWhatIsMissing)
{
    Start();
    LogIn();
    // The names below belong to the game's own levels, whose first chapter has three of them.
    if (StaticConfigManager::GetInstance().GetMapChapterItemByItemId(1)->NormalLevel.size() != 3)
    {
        GTEST_SKIP() << "somebody's own levels are on the map";
    }
    const Node& map = Open("LevelMapPanel");
    // Compares the notice with the expected words and clears it, so that the next click isn't
    // judged by an old one. The result is true if a notice came and the map is still the screen in
    // front.
    const auto says = [this](const char* words)
    {
        const bool isSaid = StepUntil([] { return IsShown("TextTipsPanel"); });
        EXPECT_EQ(GetText(*UIManager::state.InstantiatedPanelDic["TextTipsPanel"], "Tip/Label"), words);
        UIManager::CloseAllTipPanels();
        return isSaid && IsShown("LevelMapPanel");
    };
    Click(map, "Map/Levels/3"); // of the chapter that the account has come to
    EXPECT_TRUE(says("Win Chapel Steps first."));
    Click(map, "Next");
    Click(map, "Map/Levels/1");
    EXPECT_TRUE(says("Win The Last Candle first."));
    const auto getMark = [&map](int number) { return map.FindChild("Map/Levels/" + std::to_string(number)); };
    for (int i = 1; i <= 4; ++i)
    {
        // A name is as wide as the way to the nearest neighbour, and at most 330. With one
        // neighbour 250 to the left and another 300 to the right it would be 250; the marks at
        // both ends have a single neighbour. The width may be off by 7.
        float room = 330; // up to the names beside it
        for (const int other : {i - 1, i + 1})
        {
            if (other >= 1 && other <= 4)
            {
                room = std::min(
                    room, std::abs(getMark(other)->GetLocalPosition().x - getMark(i)->GetLocalPosition().x));
            }
        }
        EXPECT_NEAR(static_cast<float>(getMark(i)->FindChild("Name")->Get<Label>()->GetWidth()), room, 7)
            << i;
    }
    Click(map, "Next");
    Click(map, "Map/Levels/1");
    EXPECT_TRUE(says("Win The Mountain's Heart first."));
    Click(map, "Next");
    Click(map, "Map/Levels/1");
    EXPECT_TRUE(says("Win The Chandlery first."));
    // On the last chapter there is nothing to turn to, so the arrow is hidden.
    EXPECT_FALSE(map.FindChild("Next")->IsActive());
    // Goes back four times after three turns forward, which is enough to reach the first chapter.
    for (int chapter = 5; chapter > 1; --chapter)
    {
        Click(map, "Before");
    }
    EXPECT_FALSE(map.FindChild("Map/Levels/4")->IsActive()); // the last chapter's alone
    Click(map, "Map/Levels/1");
    EXPECT_TRUE(StepUntil([] { return IsShown("MapLevelInfoPanel"); }));
}

TEST_F(Menus, TheBackKeyLeavesSomethingToPress)
{
    // Shows a tip panel with "?" as its parameter and tells whether it came.
    const auto showTip = [this](const char* name)
    {
        UIManager::ShowTipPanel(name, {ToValue("?")});
        return StepUntil([name] { return IsShown(name); });
    };
    Start();
    ASSERT_TRUE(StepUntil([] { return IsShown("LoginPanel"); }));
    UIManager::ClosePanelByDevice(); // nothing lies behind it
    EXPECT_TRUE(IsShown("LoginPanel"));
    LogIn();
    Open("HeroDisplayPanel");
    ASSERT_TRUE(showTip("ReConnectNetWorkPanel"));
    // This panel ignores the back key and keeps it from the screen below, so both stay.
    UIManager::ClosePanelByDevice(); // the player has to choose
    EXPECT_TRUE(IsShown("ReConnectNetWorkPanel") && IsShown("HeroDisplayPanel"));
    UIManager::CloseAllTipPanels();
    EXPECT_FALSE(IsShown("ReConnectNetWorkPanel"));
    // Evaluated from left to right: the error comes first and the line of text after it. The back
    // key passes over the line and closes the error.
    ASSERT_TRUE(showTip("RequestErrorPanel") && showTip("TextTipsPanel"));
    Step(30); // it comes by itself: before that the key was meant for what it covers
    UIManager::ClosePanelByDevice();
    EXPECT_FALSE(IsShown("RequestErrorPanel"));
    EXPECT_TRUE(IsShown("HeroDisplayPanel"));
    UIManager::ClosePanelByDevice(); // a line that fades is in nobody's way
    EXPECT_FALSE(IsShown("HeroDisplayPanel"));
}

TEST_F(Menus, EachScreenIsLeftByItsOwnButton)
{
    Start();
    LogIn();
    struct Case
    {
        // What one round needs: the name of the panel, the values it is opened with as Lua text,
        // and the path of the button that closes it. "1, 2" becomes the parameter table {1, 2}.
        const char* panel;
        const char* parameters;
        const char* button;
    };
    for (const Case& each : {Case{"ShoppingMallPanel", "", "Close"},
                             {"ItemGetWayPanel", "101", "Close"},
                             {"ChatPanel", "1, 2", "Close"},
                             {"MapLevelInfoPanel", "10002", "Close"},
                             {"HeroDisplayPanel", "", "Close"},
                             {"BuyEnergyPanel", "", "Close"},
                             {"HeroInfoPanelNew", "1", "Close_Button"},
                             {"RecruitPanel", "", "Close_Button"},
                             {"BigSecretMissionMapPanel", "", "Header/Close_Button"},
                             {"LevelMapPanel", "", "Header/Close_Button"}})
    {
        // Opens and closes twice, since the button must also work on a panel that has been closed
        // before.
        for (int i = 0; i < 2; ++i)
        {
            Run(Concat("UIManager.ShowUIPanel('", each.panel, "', true, {", each.parameters, "})"));
            ASSERT_TRUE(StepUntil([&each] { return IsShown(each.panel); })) << each.panel;
            // Lets the opening run out first, so that the click meets a screen that is ready.
            Step(30);
            Click(*UIManager::state.InstantiatedPanelDic[each.panel], each.button);
            EXPECT_FALSE(IsShown(each.panel)) << each.panel << i;
        }
    }
}

TEST_F(Menus, ATapBesideAWindowLeavesIt)
{
    Start();
    LogIn();
    const Node& heroes = Open("HeroDisplayPanel");
    Click(heroes, "Veil"); // the second half of a double tap on the button that opened it
    EXPECT_TRUE(IsShown("HeroDisplayPanel"));
    // After this time a tap on the veil no longer counts as part of the opening.
    Step(60);
    // The frame is the window itself; a tap on it isn't beside the window and closes nothing.
    Click(heroes, "Frame");
    EXPECT_TRUE(IsShown("HeroDisplayPanel"));
    for (const char* tip : {"BattleSettingPanel", "ReConnectNetWorkPanel"})
    {
        UIManager::ShowTipPanel(tip);
        ASSERT_TRUE(StepUntil([tip] { return IsShown(tip); }));
        Step(60);
        Click(*UIManager::state.InstantiatedPanelDic[tip], "Veil");
    }
    EXPECT_FALSE(IsShown("BattleSettingPanel"));
    EXPECT_TRUE(IsShown("ReConnectNetWorkPanel")); // the player has to choose
    UIManager::CloseAllTipPanels();
    // Now the tips are gone and the time after the opening is over, so the veil closes the screen.
    Click(heroes, "Veil");
    EXPECT_FALSE(IsShown("HeroDisplayPanel"));
}

TEST_F(Menus, AListThatIsFilledAnewIsSeenAndHearsWhoFilledItLast)
{
    Start();
    LogIn();
    const auto open = [this]
    {
        UIManager::ShowTipPanel("ItemGetWayPanel", {ToValue(101), ToValue(102), ToValue(103), ToValue(1001)});
        EXPECT_TRUE(StepUntil([] { return IsShown("ItemGetWayPanel"); }));
        Step(20);
        return UIManager::state.InstantiatedPanelDic["ItemGetWayPanel"]->FindChild("Ways")->Get<ScrollView>();
    };
    // The panel is kept when it closes, so this reference stays good through the second opening
    // and the fills below.
    ScrollView& ways = *open();
    // 0 is the beginning of the list and 1 its end.
    ways.SetPosition({0, 1});
    EXPECT_GT(ways.GetPosition().y, 0.9f);
    UIManager::CloseTipPanel("ItemGetWayPanel");
    EXPECT_EQ(open()->GetPosition().y, 0) << "it was read to its end the last time";

    // Fills the list through the scripts with entries like "old1" to "old20". A tap on a row
    // stores its entry under the key "tapped", which tells whose handler was called.
    const auto fill = [this](int count, const char* word)
    {
        Run(Concat("local view = require('ui.View').Of(UIManager.InstantiatedPanelDic.ItemGetWayPanel) "
                   "local entries = {} for i = 1, ",
                   count, " do entries[i] = '", word,
                   "' .. i end "
                   "view:List('Ways', entries, function(row, entry) row:Text('Name', entry) end, function(i) "
                   "DataCenterManager.GetInstance():UpdateUserDataByKey('tapped', entries[i]) end)"));
    };
    fill(20, "old");
    ways.SetPosition({0, 1});
    // From the end of 20 rows to 2: the list has to return to rows that exist, and row 2 has to
    // forget "old2".
    fill(2, "new");
    // Touched by its place on the screen, so the row has to be really in view; a direct call of
    // the handler wouldn't show that.
    const Vector2 place = InterfaceCamera::ToScreen(*ways.GetNode().FindChild("2"), {0, 0});
    Input::PressTouch(0, place);
    Step();
    Input::ReleaseTouch(0, place);
    Step();
    EXPECT_EQ(Read("tapped"), Json("new2"));
}

/// Also on a device that takes long frames while a screen opens.
TEST_F(Menus, ANoticeStaysAsLongAsTheScreenThatItCameWith)
{
    Start();
    LogIn();
    UIManager::ShowTextTip("loads it");
    ASSERT_TRUE(StepUntil([] { return IsShown("TextTipsPanel"); }));
    const Node& notice = *UIManager::state.InstantiatedPanelDic["TextTipsPanel"]->FindChild("Tip");
    // Opened once beforehand, so that the second opening below is quick and falls into the
    // lifetime of the second notice.
    Open("HeroDisplayPanel");
    UIManager::ClosePanelByDevice();
    // Enough for the first notice to fade, which the next line makes sure of.
    Step(200);
    ASSERT_FALSE(notice.IsActive() || IsShown("HeroDisplayPanel"));
    UIManager::ShowTextTip("Look!");
    // Long frames of half a second: 1.5 seconds pass in three steps, which must not use up the
    // time of the notice while the screen opens.
    Step(1, 0.5f);
    UIManager::ShowUIPanel("HeroDisplayPanel");
    Step(2, 0.5f);
    EXPECT_TRUE(notice.IsActive() && IsShown("HeroDisplayPanel"));
    Step(10);
    EXPECT_TRUE(notice.IsActive());
    UIManager::ClosePanelByDevice();
    // The notice goes with its screen, though nobody has closed it.
    Step(2);
    EXPECT_FALSE(notice.IsActive());
}

TEST_F(Menus, TheCaveGoesOnAfterAChangeOfScene)
{
    Start();
    LogIn();
    const auto open = [this]
    {
        UIManager::ShowUIPanel("BigSecretMissionMapPanel", false);
        return StepUntil([] { return IsShown("BigSecretMissionMapPanel"); });
    };
    ASSERT_TRUE(open());
    const Node& cave = *UIManager::state.InstantiatedPanelDic["BigSecretMissionMapPanel"];
    const auto isAt = [&cave](float x)
    { return std::abs(cave.FindChild("View/Map/Hero")->GetLocalPosition().x - x) < 1; };
    ASSERT_TRUE(StepUntil([&] { return isAt(520); }));
    Step(2);
    Click(cave, "View/Map/Points/1");
    // Too few steps to arrive, so the change of scene catches him somewhere between 520 and 1060.
    Step(10);
    ASSERT_FALSE(isAt(520)) << "he is on his way to somebody";
    TavDaemon::AsyncLoadSceneManager::GetInstance().AsyncLoadScene("MainScene");
    // The panel itself outlives the change and is merely hidden, so cave stays a good reference.
    ASSERT_TRUE(StepUntil([&] { return !cave.IsActive(); }));
    // First shown, then gone: waiting just for its absence would be over before the loading has
    // begun.
    ASSERT_TRUE(StepUntil([] { return IsShown("LoadingScenePanel"); }));
    ASSERT_TRUE(StepUntil([] { return !IsShown("LoadingScenePanel"); }));
    ASSERT_TRUE(open());
    // Time in which a walk left over from the former scene would show itself.
    Step(60);
    EXPECT_TRUE(isAt(520)) << "he stands where he was last";
    Click(cave, "View/Map/Points/1");
    EXPECT_TRUE(StepUntil([&] { return isAt(1060); }));
    EXPECT_FALSE(HasLogged("has been destroyed"));

    ASSERT_TRUE(StepUntil([] { return IsShown("MapLevelInfoPanel"); }));
    // Leaving the level without a fight sends him back from 1060 to the point where he stood
    // before.
    UIManager::ClosePanelByDevice();
    EXPECT_TRUE(StepUntil([&] { return isAt(520); })) << "he hides who is still there";
}

/// In a game of one's own nobody may wait in the cave or sell energy, and there may be no faces to choose
/// from.
TEST_F(Menus, ATableWithoutRowsKeepsNobodyFromTheVillage)
{
    Start();
    std::map<std::string, std::string> tables;
    // Reads all tables from the source folder and replaces three of them, so that everything else
    // is as in the game itself.
    for (const auto& file : Files::FilesIn(Testing::SourceFolder() / "content/tables"))
    {
        tables[file.stem().string()] = *Files::Read(file);
    }
    tables["secret_instance"] = tables["user_icon"] = tables["shop_item"] = "[]";
    Testing::LoadTables(tables);
    // The records have to be built from the new tables before the log-in, as the screens opened
    // afterwards use them.
    StaticConfigManager::GetInstance().InitConfigData();
    LogIn();
    Open("LevelMapPanel");
    Open("BigSecretMissionMapPanel");
    UIManager::ShowTipPanel("BuyEnergyPanel");
    EXPECT_TRUE(StepUntil([] { return IsShown("BuyEnergyPanel"); }));
}

/// And keeps it from then on, wherever he goes meanwhile.
TEST_F(Menus, TheNextPlayerHasAMapOfHisOwn)
{
    Start();
    // Logs in and opens the map. The Ref turns false once its node is destroyed, so it tells later
    // whether this very map still exists.
    const auto open = [this]
    {
        LogIn();
        UIManager::ShowUIPanel("LevelMapPanel", false);
        EXPECT_TRUE(StepUntil([] { return IsShown("LevelMapPanel"); }));
        return Ref<Node>(*UIManager::state.InstantiatedPanelDic["LevelMapPanel"]);
    };
    const Ref<Node> former = open();
    connection->LogoutGame();
    ASSERT_TRUE(StepUntil([] { return IsShown("LoginPanel"); }));
    // Logging out has destroyed the map, so the next player can't meet the former one's progress
    // on it.
    EXPECT_FALSE(former);
    const Ref<Node> own = open();
    for (int i = 0; i < 2; ++i)
    {
        TavDaemon::AsyncLoadSceneManager::GetInstance().AsyncLoadScene("MainScene");
        // Without waiting for the loading to appear, the next wait would be fulfilled at once and
        // the map checked too early.
        ASSERT_TRUE(StepUntil([] { return IsShown("LoadingScenePanel"); }));
        ASSERT_TRUE(StepUntil([] { return !IsShown("LoadingScenePanel"); }));
        EXPECT_TRUE(own) << i;
    }
}

TEST_F(Menus, TheCaveBeginsWhereItWasWonLast)
{
    Start();
    LogIn();
    for (const auto& [point, turn] : {std::pair(2, 1), std::pair(7, 2)})
    {
        DataCenterManager::GetInstance().UpdateUserDataByKey(Concat("iz_room_info&&nodes&&", point), turn);
    }
    Run("local Cave = require('ui.Cave') Cave.Win(Cave.LevelAt(2))"); // again
    const Node& cave = Open("BigSecretMissionMapPanel");
    const Node& points = *cave.FindChild("View/Map/Points");
    ASSERT_TRUE(StepUntil([&] { return points.FindChild("8")->IsActive(); }))
        << "the ways from there are known";
    // The hero stands at the place of a point, so both are compared exactly.
    const Vector3 place = cave.FindChild("View/Map/Hero")->GetLocalPosition();
    EXPECT_EQ(place, points.FindChild("6")->GetLocalPosition());
    // The map is shifted by the opposite of his place: if he stood at (300, 200), it would lie at
    // (-300, -200), which puts him at (0, 0) of the view.
    EXPECT_EQ(cave.FindChild("View/Map")->GetLocalPosition(), -place) << "it is in the middle of the view";
    // A point counts as cleared here when it has a child named Revealer.
    const auto isCleared = [&](const char* point) { return points.FindChild(point)->FindChild("Revealer"); };
    EXPECT_TRUE(isCleared("4")) << "he came that way";
    EXPECT_FALSE(isCleared("3")) << "somebody is still there";

    Click(points, "6"); // where he stands: whom he has beaten there fights again
    EXPECT_TRUE(StepUntil([] { return IsShown("MapLevelInfoPanel"); }));
    UIManager::ClosePanelByDevice();
    ASSERT_TRUE(StepUntil([&cave] { return cave.IsActive(); }));
    Step(30);

    const auto findMap = [&cave] { return InterfaceCamera::ToScreen(*cave.FindChild("View/Map"), {0, 0}); };
    // Draws a finger over the view in two halves. The steps in between let the map see the press,
    // both moves and the release in different frames.
    const auto drag = [this](Vector2 way)
    {
        const Vector2 from{400, 640};
        Input::PressTouch(0, from);
        for (const float share : {0.5f, 1.0f})
        {
            Step();
            Input::MoveTouch(0, from + way * share);
        }
        Step();
        Input::ReleaseTouch(0, from + way);
        Step(2);
    };
    const Vector2 middle = findMap();
    drag({120, -60});
    // A drag of 120 moves the map by 120 on the screen, whatever its scale, with at most 1 of
    // rounding.
    EXPECT_NEAR(findMap().x, middle.x + 120, 1) << "it stays under the finger";
    EXPECT_NEAR(findMap().y, middle.y - 60, 1);
    drag({-120, 60});
    EXPECT_NEAR(findMap().x, middle.x, 1);
    // Much further than the map reaches, so it stops at its edge, and the next pull in that
    // direction changes nothing.
    drag({5000, 0});
    const Vector2 edge = findMap();
    drag({100, 0});
    EXPECT_EQ(findMap(), edge);
    // The way pulled beyond the edge isn't saved up: the first 50 back move the map by 50 at once.
    drag({-50, 0});
    EXPECT_NEAR(findMap().x, edge.x - 50, 1) << "nothing is beyond the edge";
    Click(points, "4");
    const auto isBack = [&]
    {
        const Vector3 hero = cave.FindChild("View/Map/Hero")->GetLocalPosition();
        // He has arrived, and the map has caught up with him except for less than 20, since it may
        // follow a little behind.
        return hero == points.FindChild("4")->GetLocalPosition() &&
               glm::distance(cave.FindChild("View/Map")->GetLocalPosition(), -hero) < 20;
    };
    EXPECT_TRUE(StepUntil(isBack)) << "it follows whoever walks";
}

TEST_F(Menus, PicturesOfLoadingsGoWithThemAndComeBack)
{
    Start();
    // The second round shows that a picture which was let go is loaded again when it is needed.
    for (int i = 0; i < 2; ++i)
    {
        TavDaemon::AsyncLoadSceneManager::GetInstance().AsyncLoadScene("MainScene");
        ASSERT_TRUE(StepUntil([] { return IsShown("LoadingScenePanel"); }));
        const auto* panel = Node::FindComponent<TavGameUI::LoadingScenePanel>();
        ASSERT_NE(panel->BGTexture->GetTexture(), nullptr);
        // A weak pointer, because a shared one would keep the picture in memory and the check
        // below could not succeed.
        const std::weak_ptr<Asset> picture = panel->BGTexture->GetTexture()->weak_from_this();
        ASSERT_TRUE(StepUntil([] { return !IsShown("LoadingScenePanel"); }));
        EXPECT_TRUE(picture.expired()) << "it takes memory for nobody";
    }
}

TEST_F(Menus, ValuesAreTunedWithASlider)
{
    Start();
    // Has to be written before the panel opens and reads it. The limits of Height may be text,
    // "0", or a number, 10.
    ASSERT_TRUE(
        Files::Write(folder / "data/Configures/god_mode.json", R"({"content": [["name", "Height", "Far"],
        ["Camera", {"handle": "F2Handle", "type": "float", "min": "0", "max": 10}, {"Height": {"Away": {}}}]]})"));
    UIManager::ShowTipPanel("GodModeUI");
    ASSERT_TRUE(StepUntil([] { return IsShown("GodModeUI"); }));
    Step();
    const Node& panel = *UIManager::state.InstantiatedPanelDic["GodModeUI"];
    EXPECT_FALSE(panel.FindChild("Main")->IsActive());
    Click(panel, "State");
    const Node& board = *panel.FindChild("Main/Down/GodModeUIBoard");
    Click(panel, "Main/Items/Camera/Btn");
    // Camera leads to two entries, Height and Far, and Far has the index 2.
    EXPECT_EQ(panel.FindChild("Main/Items")->GetChildCount(), 2u);
    EXPECT_EQ(GetText(panel, "Main/Items/Far/Index"), "2");
    EXPECT_FALSE(board.IsActive());
    Click(panel, "Main/Items/Height/Btn"); // the first of that name
    EXPECT_EQ(GetText(board, "Value"), "0.10");
    auto& slider = *board.FindChild("Slider")->Get<Slider>();
    // The slider goes from 0 to 1, so 0.5 is the middle of 0 to 10, which is 5. onDragFinished
    // stands for the finger that lets go.
    slider.SetValue(0.5f);
    slider.onDragFinished();
    EXPECT_TRUE(HasLogged("Ahundle5"));

    Click(panel, "Main/Return");
    EXPECT_FALSE(board.IsActive());
    Click(panel, "Main/Return"); // from the root leads nowhere
    Click(panel, "Main/Items/Camera/Btn");
    Click(panel, "Main/Items/Height/Btn");
    // The value set before stays with its entry, so the board no longer starts at 0.10.
    EXPECT_EQ(GetText(board, "Value"), "5.00");
    Click(panel, "Main/Return");
    EXPECT_EQ(panel.FindChild("Main/Items")->GetChildCount(), 1u);
    Step();
    // The key after Keypad0 is the 1 of the keypad, and it opens the first entry just as the click
    // on Camera did.
    const auto one = static_cast<KeyCode>(static_cast<int>(KeyCode::Keypad0) + 1);
    Input::PressKey(one); // the first of them
    Step(2);
    Input::ReleaseKey(one);
    EXPECT_EQ(panel.FindChild("Main/Items")->GetChildCount(), 2u);
}

TEST_F(Menus, DevelopersAreLoggedInAtOnce)
{
    Start();
    UIManager::ShowUIPanel(PanelName::LoginUI);
    // Nothing is typed or clicked: the panel logs in by itself and closes.
    ASSERT_TRUE(StepUntil([this] { return connection->IsInGame; }));
    EXPECT_FALSE(IsShown("LoginUI"));
    EXPECT_EQ(connection->player.Zone, 2);
}

TEST_F(Menus, DevelopersMoveTheCamera)
{
    Start();
    UIManager::ShowUIPanel(PanelName::CameraControlUI);
    ASSERT_TRUE(StepUntil([] { return Node::Find("CameraControlUI") != nullptr; }));
    Step(2);
    const Node& panel = *Node::Find("CameraControlUI");
    auto& camera = *Services::mainCameraController;
    // A fixed camera that looks along the x axis, so that going forward shows in x.
    camera.SwitchToStatic({0, 5, 0}, FromEuler({0, 90, 0}), TavRender::CameraUpdateMode::Immediate);
    // Keeps a button down for 10 steps, since the camera moves as long as it is pressed.
    const auto hold = [&](const char* path)
    {
        EventListener::Get(*panel.FindChild(path)).OnPress(true);
        Step(10);
        EventListener::Get(*panel.FindChild(path)).OnPress(false);
    };
    hold("Buttons/TurnDown_Button");
    EXPECT_EQ(camera.LensRotation, Vector3(0)); // it isn't there yet
    // Opens the board; before this a held button has no effect.
    Click(panel, "Toggle");
    hold("Buttons/Forward_Button");
    hold("Buttons/TurnDown_Button");
    // 10 steps forward make 1 unit, so 0.1 a step, and 10 steps of turning make 5 degrees, so 0.5
    // a step.
    EXPECT_NEAR(camera.LensPosition.x, 1, 0.001f);
    EXPECT_NEAR(camera.LensRotation.x, 5, 0.001f);
    panel.FindChild("Slider")->Get<Slider>()->SetValue(0.5f);
    EXPECT_EQ(Services::mainCameraComponent->fieldOfView, 60);
    EXPECT_EQ(GetText(panel, "Slider/View"), "FOV:60");
}

TEST_F(Menus, DevelopersTuneTheSpeedOfWalks)
{
    // speedValue names the node whose label shows the speed.
    LoadScene(R"({"nodes": [{"name": "speed", "components": [{"type": "AdjustSpeed", "speedValue": "Value"}],
                     "children": [{"name": "Value", "components": [{"type": "Engine.Label"}]}]}]})");
    Step();
    Node& speed = *Node::Find("speed");
    EXPECT_EQ(GetText(speed, "Value"), "5.5");
    // Each button changes the speed by 0.1: 5.5 - 0.1 - 0.1 + 0.1 = 5.4.
    for (const char* button : {"ReduceSpeed", "ReduceSpeed", "AddSpeed"})
    {
        speed.Send(button);
    }
    EXPECT_EQ(GetText(speed, "Value"), "5.4");
    // Puts the speed back to 5.5, where the test found it.
    speed.Send("AddSpeed");
}

/// The operation leaves it in safe mode, which is a fifth darker; the scripts take it out again.
TEST_F(Menus, PictureOfTheServersChoiceIsNoDarkerOne)
{
    Start();
    LogIn();
    using Picture = TavRender::LumoplayRenderMasterControlAgent;
    Picture::ToggleGraphicsPipelineSafeMode(true); // as before the first log-in
    // The server's choice arrives with the game data, and it has to end safe mode besides setting
    // the tier.
    DataCenterManager::GetInstance().UpdateGameData(
        *Json::Parse(R"({"extra_data": {"gfxConfigOverride": [1, 1280, -1, 2, 1, 0, 1, 0, 0]}})"));
    const auto& master = *Picture::GetMaster();
    EXPECT_FALSE(master.IsInSafeMode());
    EXPECT_EQ(master.GetGraphicsQualityTier(), TavRender::LumoGraphicsQualityTiers::Tier0);
}

/// Both work it out, each from the tables that it has.
TEST_F(Menus, TrialsOpenForTheServerWhenTheirListSaysSo)
{
    Start();
    const Testing::TemporaryFolder folder;
    // An account store of its own in a temporary folder, so that the levels set below don't touch
    // the account of the running session.
    Tools::Accounts accounts(folder.GetPath(), Testing::SampleContent().source);
    const Json game = accounts.Get(accounts.LogIn("Ben").uid).data["game"];
    const auto isOpen = [&](const std::string& trial, int level)
    {
        // game is const, but Set works on the data that it shares, so IsTrialOpen sees the new
        // level.
        game["player_info"].Set("level", level);
        return Tools::IsTrialOpen(accounts, game, ParseInt(trial).value());
    };
    for (const auto& [trial, items] : accounts.Read("trials.json").Members())
    {
        // Asks the scripts from which level on they open the trial; the number comes back under
        // the key "needed".
        Run("local level = StaticConfigManager.GetInstance():GetMapLevelItemByItemID(" + trial +
            ") DataCenterManager.GetInstance():UpdateUserDataByKey('needed', require('ui.Opening')(level))");
        const int needed = Read("needed").AsInt();
        EXPECT_TRUE(isOpen(trial, needed)) << trial;
        // Both sides have to agree on the exact border: with 12 needed the server opens the trial
        // at 12 and not at 11. If 1 is enough there is no lower level to try.
        EXPECT_TRUE(needed <= 1 || !isOpen(trial, needed - 1)) << trial;
    }
}

} // namespace MenusTest
