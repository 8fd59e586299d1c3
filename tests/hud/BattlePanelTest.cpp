/*
 * Plays real battles frame by frame and checks what the battle screen shows and what its buttons
 * do. Fight starts a level and waits until the fighters are at it, then the tests act on the
 * panel's widgets or on the battle behind them, let frames pass with Step or StepFor, and compare
 * statuses, alphas, fills and positions. Fifty frames make a second of the game, so the frame
 * counts stand for time. Where a test checks right after a call, without a step between, the
 * effect has to come within that call.
 */
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/assets/AssetLoader.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/FightSettings.h"
#include "client/battle/Revivals.h"
#include "client/battle/TargetChoice.h"
#include "client/config/BinLoader.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/hud/ArtifactSkillButton.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/ChatBubble.h"
#include "client/hud/HeroStatusInfoBar.h"
#include "client/hud/HudEffects.h"
#include "client/hud/ItemFlyToUIController.h"
#include "client/hud/NumberFloating.h"
#include "client/hud/SkillIconFloating.h"
#include "client/hud/SkillProgresBar.h"
#include "client/ui/DeviceStatusMonitor.h"
#include "client/ui/labels/UIRichLabel.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Restore.h"
#include "engine/input/Input.h"
#include "engine/input/KeyCode.h"
#include "engine/scene/Hooks.h"
#include "engine/scene/Time.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/Sprite.h"
#include "tests/battle/LevelSession.h"

namespace
{

using Client::Services;
using Client::SkillButton;
using TavNotification::Events;
using Status = SkillButton::SkillStatus;

/// The screen of a battle, in a level of the sample game.
class BattlePanel : public Testing::LevelSession
{
protected:
    /// Until everybody fights.
    void Fight(int level)
    {
        // For a test that begins outside the game. A test that needs to change user data first, or
        // fights a second time, calls Enter once itself and then FightFromHome.
        Enter();
        FightFromHome(level);
    }
    void FightFromHome(int level)
    {
        Begin(level);
        // A failed ASSERT returns from this function alone and not from the test that called it;
        // panel then keeps the value it had.
        ASSERT_TRUE(StepFor(60, IsFighting));
        Step(30);
        // Fetched again for each battle that starts from home, so a test that leaves and fights
        // once more works on the current screen.
        panel = Client::BattleMainUI::current.Get();
        ASSERT_NE(panel, nullptr);
    }
    SkillButton& GetButton(int skillId) const
    {
        // The result is a reference, so skillId has to belong to a fighter who has a button on the
        // panel; the message names the id that is missing.
        SkillButton* const button = panel->skills.Find(skillId);
        EXPECT_NE(button, nullptr) << skillId;
        return *button;
    }
    static void Post(std::string_view event, int skillId, int actorId)
    {
        // The arguments live on the stack for the time of the call. Listeners answer within it: a
        // test reads the button's status right after Post, with no frame between.
        TavNotification::TavEventArgs arguments;
        arguments.Set(TavNotification::EventKeys::SkillId, skillId)
            .Set(TavNotification::EventKeys::ActorId, actorId);
        TavNotification::NotificationCenter::GetInstance().PostNotification(event, nullptr, &arguments);
    }
    void Tap(const Engine::Node& button, int frames = 1)
    {
        // Goes through the touch input, unlike a direct OnClick, so whatever lies over the button
        // or bars it for a while has its say. The finger stays down for the given frames, and two
        // more let the release take effect.
        const Engine::Vector2 place = Engine::InterfaceCamera::ToScreen(button, {0, 0});
        Engine::Input::PressTouch(0, place);
        Step(frames);
        Engine::Input::ReleaseTouch(0, place);
        Step(2);
    }
    bool Reaches(const SkillButton& button, Status status, float seconds)
    {
        // Steps the game until the status is there and gives up after that many seconds; a status
        // that is already there counts as well.
        return StepFor(seconds, [&] { return button.GetStatus() == status; });
    }

    Client::BattleMainUI* panel = nullptr;
};

TEST_F(BattlePanel, AButtonFollowsItsSkillAndTheGamesTime)
{
    Fight(10002);
    SkillButton& button = GetButton(1002); // Odrun's
    ASSERT_TRUE(Reaches(button, Status::Ready, 20));
    EXPECT_EQ(button.SkillCDCircle->GetFillAmount(), 0);
    button.OnClick();
    ASSERT_TRUE(Reaches(button, Status::InCD, 10));
    Step(20);
    const float fill = button.SkillCDCircle->GetFillAmount();
    EXPECT_GT(fill, 0.5f);
    // The fill has to stay exactly the same over a whole second, which shows that the button reads
    // the clock of the battle and not the frames that go by.
    Services::battleManager->GetClock().Pause();
    Step(50);
    EXPECT_EQ(button.SkillCDCircle->GetFillAmount(), fill);
    Services::battleManager->GetClock().Resume();
    Step(50);
    EXPECT_LT(button.SkillCDCircle->GetFillAmount(), fill);
    // The same skill id with another actor's id must leave the button alone, as two fighters may
    // own the same skill. With the right owner the cool-down ends at once, circle included.
    Post(Events::SKILL_IS_READY, 1002, button.Owner->ActorId + 1); // somebody else's
    EXPECT_EQ(button.GetStatus(), Status::InCD);
    Post(Events::SKILL_IS_READY, 1002, button.Owner->ActorId);
    EXPECT_EQ(button.GetStatus(), Status::Ready);
    EXPECT_EQ(button.SkillCDCircle->GetFillAmount(), 0);
    // Giving the button its data again clears its status, even with the skill it already has.
    button.InitSkillData(*button.Owner->GetSkillByID(1002)); // somebody else's, or changed
    EXPECT_EQ(button.GetStatus(), Status::None);
}

TEST_F(BattlePanel, WhatSomebodySaysCoversNeitherGoalsNorClock)
{
    using Engine::Widget;
    Fight(10002);
    // A bubble 600 wide and 170 high around its own centre; FindRoom gets the wanted centre and
    // returns the one to use.
    const Widget::Bounds bubble{{-300, -85}, {300, 85}, false};
    const auto measure = [](const Engine::Node& words)
    { return Widget::MeasureBounds(*Services::uiCamera, words); };
    const Widget::Bounds goals = measure(panel->StarRuleContainer->GetNode());
    const Widget::Bounds clock = measure(*panel->BattleInfoContainer);
    const auto room = [&bubble](Engine::Vector2 place)
    { return Client::ChatBubble::FindRoom(bubble, place); };
    // The wanted place overlaps the goals, so the bubble moves right until its left edge, left.x -
    // 300, lies on their right edge. Its height stays as it was.
    const Engine::Vector2 left = room(goals.GetCenter() + Engine::Vector2(100, 0));
    EXPECT_EQ(left.x + bubble.min.x, goals.max.x);
    EXPECT_EQ(left.y, goals.GetCenter().y);
    // Under the clock the way out is down: the upper edge, 85 above the centre, comes to lie on
    // the clock's lower edge.
    EXPECT_EQ(room(clock.GetCenter()).y + bubble.max.y, clock.min.y);
    const Engine::Vector2 free(0, -100);
    EXPECT_EQ(room(free), free);
    TavNotification::NotificationCenter::GetInstance().PostNotification(Events::HIDE_BATTLE_UI);
    // The bubble would reach up to 15 below the middle of the clock, but with the battle screen
    // hidden it may stay there.
    EXPECT_EQ(room(clock.GetCenter() - Engine::Vector2(0, 100)).y, clock.GetCenter().y - 100)
        << "nobody reads it";
}

TEST_F(BattlePanel, WhatFloatsOverAFighterGoesAndComesBack)
{
    Fight(10002);
    TavGamePlay::Actor& hero = *Services::battleManager->fighters.players.front();
    // What floats is hidden by its scale and stays active, so a look at IsActive would miss it.
    const auto isShown = [](const Engine::Node& node) { return node.GetLocalScale() == Engine::Vector3(1); };
    const Engine::Node& bar = hero.statusInfoBar->GetNode();
    hero.Tell(TavGamePlay::News::BarHidden{true});
    EXPECT_FALSE(isShown(bar));
    hero.Tell(TavGamePlay::News::BarHidden{false});
    EXPECT_TRUE(isShown(bar));
    const auto countNumbers = [&]
    {
        const auto all = Engine::Node::FindComponents<Client::NumberFloating>();
        return std::ranges::count_if(all, [&](const auto* one) { return isShown(one->GetNode()); });
    };
    const auto all = countNumbers();
    // The value is a time in seconds. 0.2 hides the hero's numbers and 0 brings them back at once;
    // further down, 15 frames or 0.3 s pass and they return by themselves.
    hero.Tell(TavGamePlay::News::NumbersHidden{0.2f});
    EXPECT_EQ(countNumbers(), all - 1);
    hero.Tell(TavGamePlay::News::NumbersHidden{0});
    EXPECT_EQ(countNumbers(), all);
    hero.Tell(TavGamePlay::News::NumbersHidden{0.2f});
    Step(15);
    EXPECT_EQ(countNumbers(), all);

    // Whatever content lacks isn't shown, and harms nobody.
    ExpectErrors({"is not exsit"});
    // Swaps the list of assets for an empty one and puts the old one back at the end of the scope,
    // also when the test returns early, so that later tests find their content.
    const Engine::Restore everything(Client::AssetLoader::BundleAssetMapper,
                                     decltype(Client::AssetLoader::BundleAssetMapper)());
    // Copies left in the pools would otherwise be used again, and the missing assets would go
    // unnoticed.
    EmptyPools();
    const std::string name = "Strike";
    hero.Tell(TavGamePlay::News::NumbersWanted{});
    hero.Tell(TavGamePlay::News::BarEnded{});
    hero.Tell(TavGamePlay::News::BarWanted{});
    hero.Tell(TavGamePlay::News::Casting{});
    hero.Tell(TavGamePlay::News::SkillNamed{name, name});
    hero.Tell(TavGamePlay::News::SkillSuffered{1002});
    hero.Tell(TavGamePlay::News::Damaged{1, {}, &hero});
    hero.Tell(TavGamePlay::News::EnergyBallsWanted{3});
    // Goes through the ids of the table instead of a fixed list, so a kind that is added to it is
    // tried here too.
    for (const int kind : Client::BinLoader::GetInstance().GetIdsOf("item_fly_to_ui"))
    {
        hero.Tell(TavGamePlay::News::Dropped{kind, {}});
    }
    panel->skills.ShowCast(1002, *panel->BossSkillBarWidget);
    Step(2);
    // The hero's old numbers are gone and no new ones could be made, which leaves one less than at
    // the start.
    EXPECT_EQ(countNumbers(), all - 1);
}

TEST_F(BattlePanel, TheBarOfASummonedFighterTellsHowLongItStays)
{
    Fight(10002);
    TavGamePlay::Actor& hero = *Services::battleManager->fighters.players.front();
    auto& bar = *hero.statusInfoBar->GetNode().Get<TavGamePlay::HeroStatusInfoBar>();
    // The bar runs for 4 seconds: after one it stands at 3/4, after two more at 1/4. The tolerance
    // of 0.05 is worth 0.2 s, or ten frames.
    bar.InitStatusBarInfo(hero, TavGamePlay::HeroStatusInfoBar::StatusBarType::Time, 4);
    Step(50); // a second
    EXPECT_NEAR(bar.PlayerHPBar->GetValue(), 0.75f, 0.05f);
    Step(100);
    EXPECT_NEAR(bar.PlayerHPBar->GetValue(), 0.25f, 0.05f);
}

TEST_F(BattlePanel, ASkillWithTwoChargesIsCastTwiceInARow)
{
    Fight(20501);                          // a boss, who lasts long enough
    SkillButton& button = GetButton(4002); // Wenna's
    ASSERT_TRUE(Reaches(button, Status::Ready, 20));
    EXPECT_TRUE(button.ChargeUI->IsActive());
    EXPECT_FALSE(GetButton(1002).ChargeUI->IsActive());
    // A button can be ready with a single charge, so the second one has to be waited for before
    // the cast.
    EXPECT_TRUE(StepFor(20, [&] { return button.ReleaseCount->GetText() == "2"; }));
    button.OnClick();
    ASSERT_TRUE(Reaches(button, Status::InChargeCD, 10));
    EXPECT_EQ(button.ReleaseCount->GetText(), "1");
    EXPECT_EQ(button.ChargeCDCover->GetAlpha(), 1);
    // Five frames are 0.1 s, and about a fifth of the cover is gone. The rest takes some 0.4 s
    // more, which is why 0.6 s is enough for the wait below.
    Step(5);
    EXPECT_NEAR(button.ChargeCDCover->GetFillAmount(), 0.8f, 0.1f); // it uncovers the icon
    ASSERT_TRUE(Reaches(button, Status::Ready, 0.6f));
    EXPECT_EQ(button.ChargeCDCover->GetAlpha(), 0);
    Step();
    // One charge is left to cast while the circle shows the spent one coming back. The next cast
    // uses up the last charge and leads to the ordinary cool-down instead of the short one.
    EXPECT_GT(button.ChargeCDCircle->GetFillAmount(), 0.5f);
    button.OnClick();
    EXPECT_TRUE(Reaches(button, Status::InCD, 5));
}

TEST_F(BattlePanel, ASkillThatASecondTapSetsOffFlashesWhileItIsOnItsWay)
{
    Fight(20501);
    SkillButton& button = GetButton(5002); // Ismar's
    EXPECT_EQ(button.GetStatus(), Status::InInitCD);
    EXPECT_FALSE(button.TriggerParticleFx->IsActive());
    ASSERT_TRUE(Reaches(button, Status::Ready, 20));
    button.OnClick();
    // InTrigger lies between the first tap and the shot, and the flashing effect has to be on for
    // just that time: it is off while the skill cools down at the start, and off again once InCD
    // is reached.
    ASSERT_TRUE(Reaches(button, Status::InTrigger, 10));
    EXPECT_TRUE(button.TriggerParticleFx->IsActive());
    ASSERT_TRUE(Reaches(button, Status::InCD, 10));
    EXPECT_FALSE(button.TriggerParticleFx->IsActive());

    // Of a cast that is stopped before the shot nothing is on its way.
    ASSERT_TRUE(Reaches(button, Status::Ready, 30));
    button.OnClick();
    ASSERT_TRUE(Reaches(button, Status::InTrigger, 10));
    // Stopping the cast has to take the button out of InTrigger within the call; no frame passes
    // before the check. Otherwise it would go on flashing for a shot that doesn't come.
    button.Owner->StopSkillAttack();
    EXPECT_EQ(button.GetStatus(), Status::InCD);
    EXPECT_FALSE(button.TriggerParticleFx->IsActive());
}

/// Whoever joins brings his own, also beside the same hero or a brother of his.
TEST_F(BattlePanel, EachHeroHasHisButtonsInTheSameOrderEachTime)
{
    using Ids = std::vector<int>;
    constexpr int corvin = 2000403;
    Enter();
    // The order 1, 6, 3 isn't sorted, so the test can tell buttons in the order of the formation
    // from buttons in the order of ids. It has to be set before the battle begins.
    Run("DataCenterManager.GetInstance():UpdateUserDataByKey('user_formation&&d1&&heros', {1, 6, 3})");
    const auto getButtons = [this]
    { return panel->SkillContainer->GetNode().GetAllInChildren<SkillButton>(false); };
    const auto getSkills = [&]
    {
        Ids ids;
        std::ranges::transform(getButtons(), std::back_inserter(ids), &SkillButton::SkillId);
        return ids;
    };
    FightFromHome(10002);
    auto& battle = *Services::battleManager;
    // He joins, stays away and joins again. The round without him shows that PlayAgain has removed
    // his button, the third that he gets one again and no second one beside it.
    for (const bool isJoined : {true, false, true})
    {
        EXPECT_EQ(getSkills(), Ids({1002, 1003, 6002, 6003, 3002, 3003}));
        if (isJoined)
        {
            battle.InsertAvatarToBattle({corvin}, {});
            EXPECT_EQ(getSkills(), Ids({1002, 1003, 6002, 6003, 3002, 3003, 6005}));
            // A frame for the hint to move aside before its bounds are measured.
            Step(1);
            const auto measure = [](const Engine::Node& shown)
            { return Engine::Widget::MeasureBounds(*Services::uiCamera, shown); };
            EXPECT_LT(measure(panel->SkillHintContainer->GetNode()).max.x,
                      measure(getButtons().back()->GetNode()).min.x)
                << "the hint covers the one who has joined";
        }
        // From the second round on this looks at what the end of the round before has left:
        // buttons barred by an aim must be free again after PlayAgain.
        EXPECT_TRUE(std::ranges::all_of(getButtons(), &SkillButton::CanClick));
        TavGamePlay::Actor& hero = *battle.fighters.players.front();
        // While one hero aims, the buttons of the others are barred. The last fighter dies in that
        // state, before End frees them, which is the order that could leave his buttons barred in
        // the next round.
        battle.GetChoice().Begin(hero, *hero.GetSkillByID(1002));
        battle.fighters.players.back()->SetActorToDead(); // his buttons are barred then
        battle.GetChoice().End(nullptr);
        battle.PlayAgain();
        ASSERT_TRUE(StepFor(60, IsFighting));
        Step(30);
    }
    Leave();
    ASSERT_TRUE(StepFor(30, IsAtHome));
    FightFromHome(20701); // Osric comes along
    // After a new start from home the formation still leads, and the buttons of the one who comes
    // with the level stand behind it.
    EXPECT_EQ(getSkills(), Ids({1002, 1003, 6002, 6003, 3002, 3003, 20902, 20903}));
}

TEST_F(BattlePanel, WhoJoinsHasAShadowAndNoBarUntilHeHasLanded)
{
    Fight(10002);
    Services::battleManager->InsertAvatarToBattle({2000403}, {});
    // The one who has joined is last in the list of players, so back() finds him.
    TavGamePlay::Actor& joined = *Services::battleManager->fighters.players.back();
    EXPECT_FALSE(joined.PlanarShadowCasterIDs.empty());
    joined.StartCheckPointBattle();
    // The bar exists from the start and is hidden by a scale of 0, so its size is what tells
    // whether it is seen.
    const auto hasBar = [&] { return joined.statusInfoBar->GetNode().GetLocalScale().x > 0; };
    Step(2);
    EXPECT_FALSE(hasBar());
    EXPECT_TRUE(StepFor(2, hasBar));
    EXPECT_GT(joined.Avatar->GetLocalScale().x, 0);
}

TEST_F(BattlePanel, AFallenHeroIsPaidForOnce)
{
    Fight(10002);
    auto& revivals = Services::battleManager->GetRevivals();
    // The rest makes sense just where the level offers revivals, so the test stops here if it
    // doesn't.
    ASSERT_TRUE(revivals.isOffered);
    // Two coins, so that a second payment would be possible and would show. With a single one the
    // later calls could fail for want of money and the test would prove nothing.
    revivals.coins = 2;
    SkillButton& button = GetButton(1003);
    button.Owner->SetActorToDead();
    // A change of the skill's state must not wake the button of a dead hero: Disable and the heart
    // stay.
    button.Owner->GetSkillByID(1003)->SetToCDState(false); // by a buff
    EXPECT_EQ(button.GetStatus(), Status::Disable);
    EXPECT_EQ(button.ReviveBtn->GetAlpha(), 1);
    button.OnClickReviveBtn(button.GetNode());
    button.OnClickReviveBtn(button.GetNode());
    button.Revive(); // a late confirmation
    EXPECT_EQ(revivals.count, 1);
    EXPECT_EQ(revivals.coins, 1);
    EXPECT_TRUE(StepFor(10, [&] { return !button.Owner->IsDead(); }));
    EXPECT_EQ(button.ReviveBtn->GetAlpha(), 0);
}

/// It comes by itself where the player taps the skill.
TEST_F(BattlePanel, AFallenHerosHeartTakesNoTapThatWasMeantForHisSkill)
{
    Fight(10002);
    // A reference, so the checks below see each payment as it happens.
    auto& coins = Services::battleManager->GetRevivals().coins;
    coins = 1;
    const SkillButton& button = GetButton(1003);
    button.Owner->SetActorToDead();
    Step(10);
    Tap(button.GetNode());
    EXPECT_EQ(coins, 1) << "0.2 s after his fall";
    Engine::Input::PressKey(Engine::KeyCode::Return); // the tap has selected it
    Step();
    Engine::Input::ReleaseKey(Engine::KeyCode::Return);
    EXPECT_EQ(coins, 1) << "a key";
    // The finger goes down while the heart is still new and comes up 0.6 s later. That it doesn't
    // count shows that the moment of the press decides, not that of the release.
    Tap(button.GetNode(), 30);
    EXPECT_EQ(coins, 1) << "a slow finger";
    // The hero has been dead for long by now, so the wait after his fall is over. What bars the
    // tap this time is the panel that closed a frame earlier; 30 frames later the same tap pays
    // the coin.
    Client::UIManager::ShowTipPanel("BattleSettingPanel");
    ASSERT_TRUE(StepFor(1, [] { return IsShown("BattleSettingPanel"); }));
    Step(30);
    Client::UIManager::CloseTipPanel("BattleSettingPanel");
    Step();
    Tap(button.GetNode());
    EXPECT_EQ(coins, 1) << "meant for what has lain over it";
    Step(30);
    Tap(button.GetNode());
    EXPECT_EQ(coins, 0);
    EXPECT_TRUE(StepFor(10, [&] { return !button.Owner->IsDead(); }));
}

/// Else he can be tapped and doesn't come.
TEST_F(BattlePanel, AFallenHerosHeartIsThereWhileHeCanBeBroughtBack)
{
    Fight(10002);
    auto& phase = Services::battleManager->phase;
    const SkillButton& button = GetButton(1003);
    // Heart and cover exclude each other, so each check looks at both alphas; one alone would miss
    // a state in which both or neither are shown.
    const auto hasHeart = [&button]
    { return button.ReviveBtn->GetAlpha() == 1 && button.DisableCover->GetAlpha() == 0; };
    const auto hasCover = [&button]
    { return button.ReviveBtn->GetAlpha() == 0 && button.DisableCover->GetAlpha() == 1; };
    button.Owner->SetActorToDead();
    Step();
    EXPECT_TRUE(hasHeart());
    // With the section's enemies down the fighters move on. Nobody can be revived on the way, so
    // the cover takes the place of the heart until the next fight begins.
    Fell(Services::clientBattleManager->GetCurrentSectionEnemies());
    ASSERT_TRUE(StepFor(20, [&] { return phase.GetState() == TavGamePlay::BattleStates::Patrolling; }));
    Step();
    EXPECT_TRUE(hasCover());
    ASSERT_TRUE(StepFor(30, IsFighting));
    Step();
    EXPECT_TRUE(hasHeart());

    // Asked for, but the server has not heard it, or doesn't want to.
    GetButton(1003).SetStatus(Status::WaitingToRevive);
    Step();
    EXPECT_TRUE(hasCover());
    EXPECT_TRUE(StepFor(3, hasHeart));
}

TEST_F(BattlePanel, TheShieldBesideABossTellsOfHimAsOftenAsItIsTapped)
{
    const auto fellOthers = [this]
    {
        // Goes over a copy, since the deaths inside the loop may change the section's own list.
        // The boss is spared, as the test waits for his introduction.
        for (const auto& enemy :
             TavGamePlay::ActorList(Services::clientBattleManager->GetCurrentSectionEnemies()))
        {
            // IsFighting is asked for each enemy and not once before the loop, because a death can
            // end the fight of the section halfway through.
            if (IsFighting() && IsLiving(enemy) && enemy != Services::battleManager->circle.boss)
            {
                enemy->SetActorToDead();
            }
        }
        return IsShown("BossIntroducePanel");
    };
    Fight(10003);
    const auto getName = [](const Engine::Node& node) { return node.Get<Engine::Label>()->GetText(); };
    ASSERT_TRUE(StepFor(120, fellOthers));
    // Asks for the introduction while it is shown already. A single press on the band still has to
    // close it, or the wait for the fight below would fail.
    panel->boss.Introduce(); // he is still coming
    Press("BossIntroducePanel", "Band");
    ASSERT_TRUE(StepFor(5, IsFighting));
    Step(50);
    // The second round shows that the first has left nothing behind that keeps the shield from
    // working.
    for (int time = 0; time < 2; ++time)
    {
        Tap(*panel->BossInfoBtn);
        ASSERT_TRUE(IsShown("BossIntroducePanel"));
        EXPECT_EQ(getName(*Client::UIManager::state.InstantiatedPanelDic["BossIntroducePanel"]->FindChild(
                      "Band/Name")),
                  getName(*panel->BossInfoContainer->FindChild("Name")));
        // A tap on the shield while the panel is open must not stack up a second one: one press on
        // the band closes it for good.
        Tap(*panel->BossInfoBtn);
        Press("BossIntroducePanel", "Band");
        EXPECT_FALSE(IsShown("BossIntroducePanel"));
        Tap(*panel->BossInfoBtn);
        // Two seconds, so that a count-down started by one of the earlier openings would have run
        // out and closed the panel.
        Step(100);
        EXPECT_TRUE(IsShown("BossIntroducePanel")) << "a count-down of before has closed it";
        Press("BossIntroducePanel", "Band");
    }
    Tap(*panel->BossInfoBtn);
    Services::clientBattleManager->MissionAccomplished(true);
    Step(2);
    EXPECT_FALSE(IsShown("BossIntroducePanel")) << "it lies over the panel that ends the fight";
}

TEST_F(BattlePanel, NobodyPaysForARevivalAfterTheFight)
{
    Fight(10002);
    auto& revivals = Services::battleManager->GetRevivals();
    // Without coins the revival costs diamonds, and for those the player is asked first. The 1000
    // rule out that it fails for lack of money.
    revivals.coins = 0;
    revivals.diamonds = 1000;
    SkillButton& button = GetButton(1003);
    button.Owner->SetActorToDead();
    button.OnClickReviveBtn(button.GetNode());
    ASSERT_TRUE(StepFor(1, [] { return IsShown("ConfirmCancelPanel"); }));
    Services::clientBattleManager->MissionAccomplished(true);
    Step(2);
    EXPECT_FALSE(IsShown("ConfirmCancelPanel"));
    // As if the player's yes came in after the end of the fight: it must neither take diamonds nor
    // wake the hero.
    button.Revive();
    EXPECT_EQ(revivals.count, 0);
    EXPECT_EQ(revivals.diamonds, 1000);
    EXPECT_TRUE(button.Owner->IsDead());
}

TEST_F(BattlePanel, TheFightWaitsForTheAnswerWhetherAHeroComesBack)
{
    Fight(10002);
    auto& battle = *Services::battleManager;
    battle.GetRevivals().coins = 0;
    battle.GetRevivals().diamonds = 1000;
    SkillButton& button = GetButton(1003);
    button.Owner->SetActorToDead();
    button.OnClickReviveBtn(button.GetNode());
    // Asking twice must not stop the clock twice, or the one answer below would leave it standing.
    button.OnClickReviveBtn(button.GetNode()); // the same question once more
    ASSERT_TRUE(IsShown("ConfirmCancelPanel"));
    const float used = battle.GetClock().used;
    Step(50);
    EXPECT_EQ(battle.GetClock().used, used);
    // The question and the settings stop the clock independently. This pair begins and ends while
    // the question is open, so its Resume must not set the clock going.
    battle.GetClock().Pause(); // the player has come back from another program: the settings are open
    battle.GetClock().Resume();
    Step(50);
    EXPECT_EQ(battle.GetClock().used, used);
    // Now the other way round: the question closes while this pause still holds. The clock may run
    // again when both have let go, which is after the last Resume.
    battle.GetClock().Pause();
    Client::UIManager::ClosePanelByDevice();
    Step(50);
    EXPECT_FALSE(IsShown("ConfirmCancelPanel"));
    EXPECT_EQ(battle.GetClock().used, used);
    battle.GetClock().Resume();
    Step(50);
    EXPECT_GT(battle.GetClock().used, used);
}

TEST_F(BattlePanel, TheFightStandsStillEachTimeTheSettingsAreOpen)
{
    Fight(20501);
    const auto& clock = Services::battleManager->GetClock();
    // How much fight time half a second of frames uses up: about 0.5 while it runs, exactly 0
    // while it stands.
    const auto measure = [&]
    {
        const float before = clock.used;
        Step(25);
        return clock.used - before;
    };
    // Three ways out of the settings, by the names of the nodes that are tapped. The measurement
    // at the head of the loop checks that the way before has set the clock going again, and the
    // one after the loop does so for the last.
    for (const char* const way : {"Resume", "Close", "Veil"})
    {
        EXPECT_GT(measure(), 0.2f);
        Engine::EventListener::Get(*panel->SettingButton).OnClick();
        ASSERT_TRUE(StepFor(1, [] { return IsShown("BattleSettingPanel"); }));
        Step(50);
        EXPECT_EQ(measure(), 0);
        const Engine::Node& settings = *Client::UIManager::state.InstantiatedPanelDic["BattleSettingPanel"];
        Engine::EventListener::Get(*settings.FindChild(way)).OnClick();
        EXPECT_FALSE(IsShown("BattleSettingPanel")) << way;
    }
    EXPECT_GT(measure(), 0.2f);
}

TEST_F(BattlePanel, AnAimEndsWithWhoeverTakesIt)
{
    Fight(20501);
    auto& battle = *Services::battleManager;
    SkillButton& button = GetButton(1002);
    SkillButton& other = GetButton(4002);
    battle.GetChoice().Begin(*button.Owner, *button.Owner->GetSkillByID(1002));
    Step(10);
    EXPECT_TRUE(battle.GetChoice().isOn);
    // An aim bars the buttons of the other heroes. If the death of the one who aims didn't end it,
    // they would stay barred with nobody left to finish the aim.
    EXPECT_FALSE(other.CanClick);
    button.Owner->SetActorToDead();
    Step(2);
    EXPECT_FALSE(battle.GetChoice().isOn);
    EXPECT_TRUE(other.CanClick);
}

TEST_F(BattlePanel, ASecondTapLeavesTheAimToTheHero)
{
    Fight(20501);
    SkillButton& button = GetButton(1002);
    ASSERT_TRUE(Reaches(button, Status::Ready, 20));
    auto& choice = Services::battleManager->GetChoice();
    choice.Begin(*button.Owner, *button.Owner->GetSkillByID(1002));
    Step(10);
    // A tap on the button of the skill that is being aimed ends the choice without a target, and
    // the skill is still cast; it isn't a way to cancel.
    button.OnClick();
    EXPECT_FALSE(choice.isOn);
    EXPECT_TRUE(Reaches(button, Status::InCD, 5)) << "it is cast";
}

TEST_F(BattlePanel, AnAimIsGivenUpWithTheCrossEachTime)
{
    Fight(20501);
    auto& choice = Services::battleManager->GetChoice();
    SkillButton& button = GetButton(1002);
    Engine::Node* const cross = panel->GetNode().FindChild("Skills/SkillHint/Cancel");
    ASSERT_NE(cross, nullptr);
    for (int i = 0; i < 2; ++i)
    {
        // Begun directly on the choice, so the button doesn't have to be ready. The second round
        // shows that the cross works again after it has been used.
        choice.Begin(*button.Owner, *button.Owner->GetSkillByID(1002));
        panel->SkillHintContainer->SetAlpha(1); // who knows how it works sees none
        Step(10);
        EXPECT_TRUE(cross->IsActive());
        Engine::EventListener::Get(*cross).OnClick();
        EXPECT_FALSE(choice.isOn);
        // The cross follows the state of the choice some frames later, whereas isOn is off within
        // the click.
        Step(10);
        EXPECT_FALSE(cross->IsActive());
    }
}

TEST_F(BattlePanel, WhoGetsOutOfReachHasNoMarkerAnyMore)
{
    Fight(10002);
    auto& choice = Services::battleManager->GetChoice();
    TavGamePlay::Actor& hero = *Services::battleManager->fighters.players.front();
    TavGamePlay::Actor& enemy = *Services::clientBattleManager->GetCurrentSectionEnemies().front();
    const auto& marker = *enemy.statusInfoBar->GetNode().Get<TavGamePlay::HeroStatusInfoBar>()->CanSelectFlag;
    // A skill made for this test and not one of the hero's own, so the choice can begin without
    // waiting for a cool-down.
    const auto blow = hero.Hero->InstantiateSkill(20201, 1);
    enemy.GetNode().SetPosition(hero.GetNode().GetPosition());
    choice.Begin(hero, *blow);
    EXPECT_EQ(marker.GetAlpha(), 1);
    // At the hero's own position the enemy is surely in reach, 45 units away he is not. No frames
    // pass here, so the candidates have to be refreshed by hand.
    enemy.GetNode().SetPosition(hero.GetNode().GetPosition() + Engine::Vector3(0, 0, 45));
    choice.RefreshCandidates();
    EXPECT_EQ(marker.GetAlpha(), 0);
}

TEST_F(BattlePanel, ARaceBringsTheFallenBackByItself)
{
    Fight(21201);
    SkillButton& button = GetButton(1003);
    button.Owner->SetActorToDead();
    EXPECT_TRUE(button.AutoReviveObj->IsActive());
    // The label shows how many revivals are left, the same number as leftTimes.
    EXPECT_EQ(button.AutoReviveLeftTime->GetText(), "2");
    EXPECT_EQ(Services::battleManager->GetRevivals().leftTimes, 2);
    // 140 frames are 2.8 s, in which he must stay down; he gets up at some time in the 5 s after
    // that, with nobody tapping or paying.
    Step(140);
    EXPECT_TRUE(button.Owner->IsDead());
    EXPECT_TRUE(StepFor(5, [&] { return !button.Owner->IsDead(); }));
}

TEST_F(BattlePanel, AReplayBeginsWithEveryArtifact)
{
    using Artifact = Client::ArtifactSkillButton;
    Fight(10002);
    const auto& client = *Services::clientBattleManager;
    Artifact* button = nullptr;
    for (const auto& [id, skill] : client.TeamSoulActor->Hero->Skills)
    {
        // Keeps the first skill of the team's actor that has a button on the panel; the later ones
        // don't replace it.
        button = button != nullptr ? button : panel->artifacts.Find(skill->InstanceID);
    }
    ASSERT_NE(button, nullptr);
    const auto isReady = [button] { return button->GetStatus() == Artifact::SkillStatus::Ready; };
    const auto isSpent = [button] { return button->GetStatus() == Artifact::SkillStatus::Disable; };
    ASSERT_TRUE(StepFor(20, isReady));
    panel->RefreshSkillActor();
    EXPECT_TRUE(isReady()) << "scripts may ask for that in the middle of a fight";
    // CanClick has to hold off the tap even though the status is Ready. The target is chosen all
    // the same, so that an aim opened in spite of the bar would be carried out and show as
    // Disable.
    button->CanClick = false;
    button->OnClick();
    Services::battleManager->GetChoice().End(client.GetCurrentSectionEnemies().front().Get());
    EXPECT_FALSE(StepFor(2, isSpent)) << "it is barred";
    button->CanClick = true;
    button->OnClick();
    // The tap opens the aim and End gives it a target. The enemies are fetched afresh each time,
    // because those of the last fight are gone after a replay.
    Services::battleManager->GetChoice().End(client.GetCurrentSectionEnemies().front().Get());
    ASSERT_TRUE(StepFor(10, isSpent));
    Services::battleManager->PlayAgain();
    // None comes before Ready in the new fight. Without it, a button that had kept its old state
    // could pass for a new one.
    const auto isNew = [button] { return button->GetStatus() == Artifact::SkillStatus::None; };
    EXPECT_TRUE(StepFor(30, isNew)) << "what the last fight has left on it is gone";
    EXPECT_TRUE(StepFor(60, isReady));
    EXPECT_EQ(button->DisableCover->GetAlpha(), 0);
    button->OnClick();
    Services::battleManager->GetChoice().End(client.GetCurrentSectionEnemies().front().Get());
    EXPECT_TRUE(StepFor(10, isSpent));
}

TEST_F(BattlePanel, LeavesTheTimeToTheBossAndKeepsTheRoundOfAnEndlessChallenge)
{
    Fight(10003);
    const auto& info = panel->BattleInfoContainer;
    const auto* const time = info->FindChild("leftTimeLabel")->Get<Engine::Label>();
    const auto* const wave = info->FindChild("sectionLabel");
    const float below = wave->GetLocalPosition().y;
    EXPECT_FALSE(info->IsActive());
    auto& battle = *Services::battleManager;
    // Kept aside because the cases overwrite circle.boss. The last case puts boss and module back
    // as a normal level with a boss has them, and the replay below needs that.
    const Engine::Ref boss = battle.circle.boss;
    struct Case
    {
        bool isEndless, hasBoss, isShown, hasTime;
    };
    for (const Case& each : {Case{true, true, true, false},
                             {true, false, true, true},
                             {false, false, true, true},
                             {false, true, false, true}})
    {
        battle.module = each.isEndless ? TavGamePlay::BattleModules::PVE_ENDLESS_CHALLENGE
                                       : TavGamePlay::BattleModules::PVE_Normal;
        battle.circle.boss = each.hasBoss ? boss : nullptr;
        panel->RefreshContainerState();
        EXPECT_EQ(info->IsActive(), each.isShown);
        EXPECT_EQ(time->GetAlpha() > 0, each.hasTime);
        // The line with the round stands below the time while that is shown and moves to height 0
        // when it stands alone. In the last case the whole container is hidden, and its labels
        // keep the layout with the time.
        EXPECT_EQ(wave->GetLocalPosition().y, each.hasTime ? below : 0);
    }
    Services::battleManager->PlayAgain();
    ASSERT_TRUE(StepFor(30, IsFighting));
    EXPECT_EQ(wave->Get<Client::UIRichLabel>()->GetText(), "Fight 1/3");
}

TEST_F(BattlePanel, IsLaidOutByTheKindOfTheBattle)
{
    using Types = TavGamePlay::BattleTypes;
    Fight(10002);
    struct Case
    {
        Types type;
        bool hasPlayers, hasInfo, hasPVPTime, hasAutomatic, hasSettings;
    };
    // Sets the type on a running battle and lays the panel out again, so that one level serves for
    // the four kinds. PVP and RPVP differ in the settings button alone.
    for (const Case& each : {Case{Types::MPVE, true, false, false, false, true},
                             Case{Types::PVP, false, false, true, false, false},
                             Case{Types::RPVP, false, false, true, false, true},
                             Case{Types::PVE, false, true, false, true, true}})
    {
        Services::battleManager->type = each.type;
        panel->RefreshContainerState();
        EXPECT_EQ(panel->MPVEButtonsContainer->IsActive(), each.hasPlayers);
        EXPECT_EQ(panel->BattleInfoContainer->IsActive(), each.hasInfo);
        EXPECT_EQ(panel->PVPTimeContainer->IsActive(), each.hasPVPTime);
        EXPECT_EQ(panel->AutoBattleContainer->IsActive(), each.hasAutomatic);
        EXPECT_EQ(panel->SettingButton->IsActive(), each.hasSettings);
    }
}

TEST_F(BattlePanel, TellsOfAServedBattleHowFarAwayItsServerIs)
{
    Fight(10002);
    Services::battleManager->type = TavGamePlay::BattleTypes::MPVE;
    auto& monitor = TavAux::DeviceStatusMonitor::GetInstance();
    monitor.SetEnabled(false); // it would ask
    // The values lie on both sides of the limits: green up to 100, yellow up to 300, red above.
    // Above 300 the text no longer follows the value and says 500ms, as the case of 301 shows.
    for (const auto& [ping, text, sprite] : {std::tuple(100, "100ms", "ping_green"),
                                             {101, "101ms", "ping_yellow"},
                                             {300, "300ms", "ping_yellow"},
                                             {301, "500ms", "ping_red"}})
    {
        monitor.PingValue = ping;
        // The panel looks at the value from time to time and not in each frame, hence the wait of
        // up to 6 s. The sprite is checked once the text has changed.
        EXPECT_TRUE(StepFor(6, [&] { return panel->NetworkPing->GetText() == text; })) << ping;
        EXPECT_EQ(panel->NetworkSignal->GetSpriteName(), sprite) << ping;
    }
}

TEST_F(BattlePanel, ACartThatIsKnownByHeartHasTheSwitchAlsoOnceMore)
{
    Fight(20201);
    EXPECT_FALSE(panel->AutoBattleContainer->IsActive());
    // Writes down the level as the player's record and starts it over through the script of the
    // end panel, since the switch is decided when a battle begins.
    Run("DataCenterManager.GetInstance():UpdateUserDataByKey('user_mission&&resourcesMission&&1&&record', "
        "20201)");
    Run("require('ui.Battle').Again('MapResourcesBattleEndPanel')");
    ASSERT_TRUE(StepFor(60, IsFighting));
    Step(30);
    EXPECT_TRUE(panel->AutoBattleContainer->IsActive());
    // The switch comes without its neighbours: no choice of speed and no lock.
    for (const char* const others : {"TimeScale", "Checkbox/Lock"})
    {
        EXPECT_FALSE(panel->AutoBattleContainer->FindChild(others)->IsActive()) << others;
    }
}

TEST_F(BattlePanel, SpeedAndAutomaticFightingAreKeptForTheNextBattle)
{
    Fight(10002);
    auto& battle = *Services::battleManager;
    const float before = battle.GetClock().timeScale;
    panel->controls.ChooseNextSpeed();
    EXPECT_NE(battle.GetClock().timeScale, before);
    const float chosen = battle.GetClock().timeScale;
    // Spoils the value in memory alone. RefreshContainerState turns it into 1, and ReadKept then
    // has to bring back the chosen speed from what was stored, or the next battle would begin with
    // the wrong one.
    battle.GetSettings().keptSpeed = 77; // what the file says counts, and nonsense is x1
    panel->RefreshContainerState();
    EXPECT_EQ(battle.GetClock().timeScale, 1);
    battle.GetSettings().ReadKept(); // as after a new start
    Leave();
    ASSERT_TRUE(StepFor(30, IsAtHome));
    Begin(10002);
    ASSERT_TRUE(StepFor(60, IsFighting));
    EXPECT_EQ(battle.GetClock().timeScale, chosen);
}

TEST_F(BattlePanel, WhoLooksAwayFindsTheFightWaitingOnlyOnceItIsThere)
{
    Enter();
    Begin(10002);
    const auto lookAway = []
    {
        Engine::Hooks::RaisePause(true);
        Engine::Hooks::RaisePause(false);
    };
    const auto isLoading = [] { return IsShown("LoadingScenePanel"); };
    ASSERT_TRUE(StepFor(5, isLoading));
    // StepFor asks this again and again, so the player looks away throughout the loading and not
    // just once. None of it may open the settings, neither then nor later when the fight begins.
    const auto hasLoaded = [&]
    {
        if (isLoading())
        {
            lookAway();
        }
        return !isLoading();
    };
    ASSERT_TRUE(StepFor(60, hasLoaded));
    EXPECT_FALSE(IsShown("BattleSettingPanel"));
    EXPECT_TRUE(StepFor(30, IsFighting));
    lookAway();
    const auto isWaiting = [] { return IsShown("BattleSettingPanel"); };
    EXPECT_TRUE(StepFor(1, isWaiting));
    const auto leave = []
    {
        const auto& settings = Client::UIManager::state.InstantiatedPanelDic["BattleSettingPanel"];
        Engine::EventListener::Get(*settings->FindChild("Leave")).OnClick();
    };
    // The panel has just come up by itself, so a tap in that moment doesn't count; 30 frames later
    // the same tap leaves.
    leave();
    EXPECT_TRUE(isWaiting()) << "the tap was meant for the field";
    Step(30);
    leave();
    EXPECT_FALSE(isWaiting());
}

TEST_F(BattlePanel, ReturnGoesOnFromTheSettingsAndNeverToThem)
{
    Fight(10002);
    const auto press = [this](Engine::KeyCode key)
    {
        Engine::Input::PressKey(key);
        Step();
        Engine::Input::ReleaseKey(key);
        Step(5);
    };
    // Twice, because the first press could select something that the second would then set off.
    const auto pressTwice = [&]
    {
        press(Engine::KeyCode::Return);
        press(Engine::KeyCode::Return);
        EXPECT_FALSE(IsShown("BattleSettingPanel"));
    };
    pressTwice();
    press(Engine::KeyCode::Escape);
    ASSERT_TRUE(IsShown("BattleSettingPanel"));
    const float used = Services::battle->GetClock().used;
    Step(50);
    EXPECT_EQ(Services::battle->GetClock().used, used);
    press(Engine::KeyCode::Return);
    EXPECT_FALSE(IsShown("BattleSettingPanel"));
    Step(50);
    EXPECT_GT(Services::battle->GetClock().used, used);
    // Once more after the settings have been open: the button that led to them must not have
    // stayed selected for Return to press.
    pressTwice();
}

TEST_F(BattlePanel, ASkillsPictureFliesFromItsButtonToTheBarOfTheBoss)
{
    using Icon = Client::SkillIconFloating;
    Fight(20501);
    auto& bar = *panel->GetNode().GetAllInChildren<Client::SkillProgresBar>(true).front();
    const auto send = [&]
    {
        panel->skills.ShowCast(1002, bar);
        EXPECT_TRUE(StepFor(2, [] { return Engine::Node::FindComponent<Icon>() != nullptr; }));
        // A Ref turns null once the icon is destroyed, which the checks below use to see that it
        // is gone; a plain pointer would dangle.
        return Engine::Ref<Icon>(Engine::Node::FindComponent<Icon>());
    };
    bar.Widget->SetAlpha(0);
    Engine::Ref<Icon> icon = send();
    const Engine::Vector3 goal = bar.SkillIconContainer->GetPosition();
    const float way = glm::distance(GetButton(1002).GetNode().GetPosition(), goal);
    // In the first frame the icon still has to be more than half the way from the bar, or it
    // hasn't started at the button.
    EXPECT_GT(glm::distance(icon->GetNode().GetPosition(), goal), way / 2);
    float left = way;
    const auto isGone = [&]
    {
        // Remembers the last distance before the icon vanished, since a destroyed one has no
        // position. It must have come within a twentieth of the way.
        left = icon ? glm::distance(icon->GetNode().GetPosition(), goal) : left;
        return !icon;
    };
    ASSERT_TRUE(StepFor(3, isGone));
    EXPECT_LT(left, way / 20);
    EXPECT_EQ(bar.Widget->GetColor().a, 1) << "the bar shows itself then";

    // Over somebody it rises, and is gone.
    icon = send();
    const Engine::Vector3 hero = Services::battle->fighters.players[0]->GetNode().GetPosition();
    // Turns the icon from a flight to the bar into one that floats over an actor: after 0.5 s it
    // is 0.4 higher and not moved sideways, and 0.2 s later it is gone.
    icon->ConfigDisplayInfo(1002, hero, Icon::SkillIconFloatingType::FloatingOnActor);
    const Engine::Vector3 place = icon->GetNode().GetPosition();
    Step(25);
    ASSERT_TRUE(icon);
    EXPECT_NEAR(icon->GetNode().GetPosition().y, place.y + 0.4f, 0.05f);
    EXPECT_NEAR(icon->GetNode().GetPosition().x, place.x, 0.01f);
    Step(10);
    EXPECT_FALSE(icon);
}

TEST_F(BattlePanel, SparksLightARowThatBurstsWhenItIsFull)
{
    Fight(10002);
    panel->energyBalls.Configure(5);
    panel->energyBalls.Configure(3); // another count builds it anew
    EXPECT_EQ(panel->EnergyBallGrid->GetNode().GetChildCount(), 3u);
    EXPECT_TRUE(panel->energyBalls.CanFlyToCollect());
    EXPECT_EQ(panel->energyBalls.Add(), 1);
    EXPECT_EQ(panel->energyBalls.Add(), 2);
    // With two of three collected no more may fly in, although the row isn't full yet.
    EXPECT_FALSE(panel->energyBalls.CanFlyToCollect());
    // Add counts and Light makes it visible, so the test lights the second ball by hand before it
    // looks.
    panel->energyBalls.Light(2);
    const auto* second = panel->EnergyBallGrid->GetNode().GetChild(1);
    EXPECT_TRUE(second->FindChild("Light")->IsActive());
    // The third fills the row: Add returns 0 as the count begins again, the lights go out and the
    // burst is shown.
    EXPECT_EQ(panel->energyBalls.Add(), 0);
    EXPECT_FALSE(second->FindChild("Light")->IsActive());
    EXPECT_TRUE(second->FindChild("Bomb")->IsActive());
}

TEST_F(BattlePanel, WhatIsCollectedFliesFromWhereItFell)
{
    Fight(20501);
    panel->energyBalls.Configure(5);
    const Engine::Vector3 place = Services::battle->fighters.players[0]->GetNode().GetPosition();
    const Engine::Vector3 start = Client::HudEffects::ToInterface(place);
    // Guards the check below: were the start close to the origin, flights that had not been placed
    // at all would pass as well.
    ASSERT_GT(glm::length(start), 0.2f) << "where new ones would stand by themselves";
    // The second round gets the objects that the first has given back, which still stand where
    // their last flight ended unless they are placed anew.
    for (const char* origin : {"new", "from the pool"})
    {
        SCOPED_TRACE(origin);
        for (const int kind : {1, 2})
        {
            Client::ItemFlyToUIController::FlyToUIByTypeID(kind, place);
        }
        const auto find = [](const char* icon) { return Engine::Node::Find(icon); };
        // Stops at the first frame in which both flights exist, so they have hardly moved and can
        // be compared with the start to within 0.01.
        ASSERT_TRUE(StepFor(1, [&] { return find("LuckFlight") && find("EnergyFlight"); }));
        for (const char* icon : {"LuckFlight", "EnergyFlight/1", "EnergyFlight/2", "EnergyFlight/3"})
        {
            EXPECT_LT(glm::distance(find(icon)->GetPosition(), start), 0.01f) << icon;
        }
        ASSERT_TRUE(StepFor(3, [&] { return !find("LuckFlight") && !find("EnergyFlight"); }));
        Step(); // they can be taken again from then on
    }
}

} // namespace
