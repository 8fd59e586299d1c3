/*
 * Checks the amounts in the header, the bar at the right side and the scissor of scrolling lists.
 * The fixture loads small tables and one player, and stops the server's time at 10000, so that the
 * growth of energy can be reckoned by hand. Each asset is built like a template, inactive until
 * its label is set, and then follows the player's data through events of the NotificationCenter.
 * Taps are judged by the notes PanelNotes takes of the panels opened and closed.
 */
#include "client/ui/widgets/HeaderAssets.h"
#include "client/base/TimeManager.h"
#include "client/ui/DeviceStatusMonitor.h"
#include "client/ui/panels/UIManager.h"
#include "client/ui/widgets/RightLayout.h"
#include "client/ui/widgets/ScrollViewScissor.h"
#include "engine/device/AndroidBridge.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/Sprite.h"
#include "tests/playerdata/PlayerDataTest.h"
#include "tests/support/InterfaceParts.h"
#include "tests/support/PanelNotes.h"

namespace HeaderAssetsTest
{

using namespace Client;
using TavNotification::Events;
using TavNotification::NotificationCenter;

class HeaderAssets : public Testing::PlayerDataTest
{
protected:
    HeaderAssets()
    {
        // At level 5 the cap is 100, and a point of energy takes 300 seconds. Module 75 wants
        // level 6 and mission 3: the mission is reached below, the level is not, so whatever hangs
        // on that module is still closed.
        Load({{"user_level", R"([{"id": 5, "energyCap": 100}])"},
              {"global_setting", R"([{"id": "energyRegenerationRate", "value": 300}])"},
              {"module_list", R"([{"id": 75, "level": 6, "missionId": 3}])"}});
        auto& clock = Engine::Node::Create("clock").Add<TavGamePlay::TimeManager>();
        clock.SetServerTimeStamp(10000, true);
        Services::timeManager = clock;
        data.UpdateUserDataByKey("player_info",
                                 Parse(R"({"level": 5, "coin": 1234, "energy": 95, "energyCTS": 9000})"));
        data.UpdateUserDataByKey("user_mission&&progress", 3);
    }

    /// As a template makes it.
    template <class Asset> Asset& Add()
    {
        // Inactive until the label is set, because the asset writes its first text when it is
        // switched on.
        Engine::Node& node = Engine::Node::Create("purse", nullptr, false);
        auto& asset = node.Add<Asset>();
        asset.Label = Engine::Node::Create("text", &node).template Add<Engine::Label>();
        node.SetActive(true);
        return asset;
    }
    void SetEnergy(int energy, int stamp)
    {
        player->SetEnergy(energy);
        player->SetEnergyCTS(stamp);
        // The setters alone don't bring the label up to date. The event makes the asset reckon the
        // growth since the stamp and write the text.
        NotificationCenter::GetInstance().PostNotification(Events::REFRESH_PLAYER_ENERGY);
    }
};

TEST_F(HeaderAssets, EnergyGrowsWithTheTime)
{
    auto& energy = Add<Energy>();
    // The stored amount, although 1000 seconds have passed since the stamp: the growth is added
    // with the event.
    EXPECT_EQ(energy.Label->GetText(), "95/100");
    SetEnergy(95, 9000); // 1000 seconds: 3 points, and what is left over is dropped
    EXPECT_EQ(energy.Label->GetText(), "98/100");
    EXPECT_EQ(player->GetEnergyCTS(), 10000);
    // 600 seconds bring 2 points. Since 99 is below the cap both are added, and the sum of 101
    // isn't cut back to 100 but shown in colour.
    SetEnergy(99, 9400);
    EXPECT_EQ(energy.Label->GetText(), "[27ed42]101[-]/100");
    // The stamp lies 1000 seconds ahead of the server. No energy is taken away for that, and the
    // stamp is drawn back to now, so that the growth doesn't have to wait until 11000.
    SetEnergy(50, 11000); // the clock was set back
    EXPECT_EQ(player->GetEnergy(), 50);
    EXPECT_EQ(player->GetEnergyCTS(), 10000);
}

TEST_F(HeaderAssets, AmountsFollowTheirEventWhileTheyAreOn)
{
    auto& coin = Add<Coin>();
    EXPECT_EQ(coin.Label->GetText(), "1234");
    data.UpdateUserDataByKey("player_info&&coin", 7);
    // While it is off the asset doesn't hear the event and keeps its old text. Switching it on
    // reads the amount anew, so nothing missed in between is lost.
    coin.GetNode().SetActive(false);
    NotificationCenter::GetInstance().PostNotification(Events::REFRESH_HEADER_ASSETS);
    EXPECT_EQ(coin.Label->GetText(), "1234");
    coin.GetNode().SetActive(true);
    EXPECT_EQ(coin.Label->GetText(), "7");
}

TEST_F(HeaderAssets, EachShowsItsOwnAmount)
{
    // Six different numbers, so that an asset reading its neighbour's field would be noticed.
    data.UpdateUserDataByKey("player_info", Parse(R"({"level": 5, "coin": 1, "diamond": 2, "allianceMoney": 3,
        "allianceDkp": 4, "crusadeMoney": 5, "talentEnergy": 6})"));
    Load({{"item_base", R"([{"id": 121}])"}});
    EXPECT_EQ(Add<Coin>().Label->GetText(), "1");
    EXPECT_EQ(Add<Diamond>().Label->GetText(), "2");
    EXPECT_EQ(Add<Alliance>().Label->GetText(), "3");
    EXPECT_EQ(Add<DKP>().Label->GetText(), "4");
    EXPECT_EQ(Add<Crusade>().Label->GetText(), "5");
    EXPECT_EQ(Add<TalentEnergy>().Label->GetText(), "6");
    // The only one here that counts an item of the inventory, 121, and not a field of the player.
    // Having none gives "0" and not an empty text.
    auto& stones = Add<TalentStone>();
    EXPECT_EQ(stones.Label->GetText(), "0");
    registry.AddInventoryItem(121, 7);
    stones.Refresh();
    EXPECT_EQ(stones.Label->GetText(), "7");
}

/// Where more of it can be had.
TEST_F(HeaderAssets, ATapLeadsToMore)
{
    Load({{"module_list", R"([{"id": 75, "level": 6, "missionId": 3}])"},
          {"panel", R"([{"id": "TextTipsPanel"}, {"id": "BuyEnergyPanel"}, {"id": "ItemGetWayPanel"},
                        {"id": "ShoppingMallPanel"}, {"id": "WelfareActivityPanel"}])"}});
    Testing::LoadTexts(Parse(
        R"({"ui_carnival_functionNoOpen": "not yet", "ui_generalTipPanel_rechargeFunctoinClose": "closed"})"));
    Testing::PanelNotes panels;
    for (const char* const name :
         {"TextTipsPanel", "BuyEnergyPanel", "ItemGetWayPanel", "ShoppingMallPanel", "WelfareActivityPanel"})
    {
        panels.AddScriptPanel(name);
    }
    const auto tap = [&](HeaderAsset& asset)
    {
        // Drops the notes of earlier taps. The step after the button lets the panels be opened
        // before the notes are read.
        panels.Take();
        asset.OnButton();
        Step();
        std::string all;
        for (const std::string& note : panels.Take())
        {
            all += note + "; ";
        }
        return all;
    };
    EXPECT_EQ(tap(Add<Energy>()), "show BuyEnergyPanel []; ");
    EXPECT_EQ(tap(Add<Diamond>()), "show ShoppingMallPanel [9]; ");
    EXPECT_EQ(tap(Add<Coin>()), "show TextTipsPanel [\"not yet\"]; ");
    // Now module 75 is open, so the same tap leads to the offers instead of the hint. The shop,
    // still open from the tap on the diamonds, is closed first.
    data.UpdateUserDataByKey("player_info&&level", 6);
    EXPECT_EQ(tap(Add<Coin>()), "close ShoppingMallPanel; show WelfareActivityPanel [153]; ");
    EXPECT_EQ(tap(Add<DKP>()), "show ItemGetWayPanel [100]; ");
    EXPECT_EQ(tap(Add<Alliance>()), "show ItemGetWayPanel [111]; ");
    EXPECT_EQ(tap(Add<TalentEnergy>()), "") << "there is nothing to buy";
    // With 56 in this list a tap on the diamonds gives only the text that buying is closed, and
    // the shop stays shut.
    data.FunctionList = {56};
    EXPECT_EQ(tap(Add<Diamond>()), "show TextTipsPanel [\"closed\"]; ");
}

TEST_F(HeaderAssets, TheBarAtTheSideLeadsHomeAndToTheChat)
{
    Load({{"panel", R"([{"id": "ChatPanel"}, {"id": "ShoppingMallPanel"}])"}});
    Testing::PanelNotes panels;
    panels.AddScriptPanel("ChatPanel");
    panels.AddScriptPanel("ShoppingMallPanel");
    auto& device =
        Engine::Node::Create(Engine::AndroidBridge::ReceiverName).Add<TavAux::DeviceStatusMonitor>();
    device.PingValue = 100;
    Engine::Node& node = Engine::Node::Create("bar", nullptr, false);
    auto& bar = node.Add<RightLayout>();
    bar.NetworkSignal = Engine::Node::Create("signal", &node).Add<Engine::Sprite>();
    bar.Electric = Engine::Node::Create("battery", &node).Add<Engine::ProgressBar>();
    // A value that the bar must replace: without a battery it shows full.
    bar.Electric->SetValue(0.3f);
    node.SetActive(true);
    Step();
    EXPECT_EQ(bar.NetworkSignal->GetSpriteName(), "wifi2");
    EXPECT_EQ(bar.Electric->GetValue(), 1) << "a machine without a battery";
    device.PingValue = 200;
    // The signal is read at intervals. After 50 frames the old picture for 100 still stands, and
    // within 200 more the one for 200 has come.
    Step(50);
    EXPECT_EQ(bar.NetworkSignal->GetSpriteName(), "wifi2");
    Step(200);
    EXPECT_EQ(bar.NetworkSignal->GetSpriteName(), "wifi3") << "now and then";

    bar.OnChat();
    Step();
    EXPECT_THAT(panels.Take(), testing::ElementsAre("show ChatPanel [1,2]"));
    UIManager::ShowUIPanel("ShoppingMallPanel");
    Step();
    panels.Take();
    // From here only what OnMain does is counted: the notes of opening the shop have just been
    // taken, and earlier events are dropped.
    events.clear();
    bar.OnMain();
    Step();
    EXPECT_THAT(panels.Take(), testing::Contains("close ShoppingMallPanel"));
    EXPECT_EQ(events.size(), 1u);
}

TEST_F(HeaderAssets, SignalAndScissorFollowTheirRules)
{
    // Both sides of each limit: up to 59, from 60 to 149, and from 150 on.
    for (const auto& [ping, sprite] :
         {std::pair(59, "wifi1"), std::pair(60, "wifi2"), std::pair(149, "wifi2"), std::pair(150, "wifi3")})
    {
        EXPECT_STREQ(RightLayout::GetSignalSprite(ping), sprite) << ping;
    }
    // 100 x 50 units in the middle of a screen with two pixels a unit, then 10 units up.
    const float scale = 2.0f / 540;
    // The height of 1080 pixels holds 540 units, so 100 x 50 units are 200 x 100 pixels. Centred,
    // that starts at 960 - 100 = 860 and 540 - 50 = 490. y counts from the top, so 10 units up
    // take 20 pixels away and give 470.
    const auto middle = ScrollViewScissor::FindPlace({100, 50}, {0, 0}, {1920, 1080}, 540, scale);
    EXPECT_FLOAT_EQ(middle.x, 860);
    EXPECT_FLOAT_EQ(middle.y, 490);
    EXPECT_FLOAT_EQ(middle.w, 200);
    EXPECT_FLOAT_EQ(ScrollViewScissor::FindPlace({100, 50}, {0, 10 * scale}, {1920, 1080}, 540, scale).y,
                    470);

    // A list beside the middle of a screen with a pixel for each unit.
    Testing::InterfaceParts parts;
    // Half its size to the right and up, so the lower left corner of the box is the middle of the
    // screen at (240, 135). Its upper edge is then 135 - 64 = 71.
    Engine::Node& list = parts.AddNode("list", {64, 32});
    auto& panel = list.Add<Engine::Panel>();
    panel.SetClipping(true);
    panel.SetClipRegion({0, 0, 128, 64});
    list.Add<Engine::ScrollView>();
    list.Add<ScrollViewScissor>().Scissor();
    EXPECT_TRUE(HasLogged("open..list x:240 y:71 w:128 h:64"));
}

} // namespace HeaderAssetsTest
