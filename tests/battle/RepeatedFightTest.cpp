/*
 * Plays battles to their end, starts them again and checks what the next round keeps and what it
 * resets. Fight brings a level to the point where fighting has begun; a test then ends it by
 * felling heroes, by BattleTimeOut or by playing on, and GoOn presses a button of the panel that
 * follows. The shared state sits in Services and BattleMainUI::current, which the helpers look up
 * at each call. Enter has to come before the first Fight, and a test that starts another fight
 * from home calls Leave and waits for IsAtHome first.
 */
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/Revivals.h"
#include "client/heroes/Hero.h"
#include "client/hud/ArtifactSkillButton.h"
#include "client/hud/BattleMainUI.h"
#include "client/playerdata/InstanceDataManager.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Sprite.h"
#include "tests/battle/LevelSession.h"
#include "tests/courses/ScreenParts.h"

namespace
{

using Client::Services;
using Client::SkillButton;

/// Fights from the panel that ended them, and heroes who get up again.
class RepeatedFights : public Testing::LevelSession
{
protected:
    void Fight(int level)
    {
        Begin(level);
        // ASSERT_TRUE leaves by a bare return, so the helpers that use it return void. A failure
        // ends the helper, while the test that called it runs on.
        ASSERT_TRUE(StepFor(60, IsFighting));
    }
    /// With that button of the panel that ends it.
    void GoOn(const std::string& panel, const char* button)
    {
        ASSERT_TRUE(StepFor(30, [&] { return IsShown(panel); })) << panel;
        Step(10);
        Press(panel, button);
    }
    static const Client::BattleMainUI& GetPanel() { return *Client::BattleMainUI::current; }
    static const TavGamePlay::ActorList& GetTeam() { return Services::battleManager->fighters.players; }
    /// Until his body is gone.
    void AwaitEndOf(TavGamePlay::Actor& fighter)
    {
        fighter.SetActorToDead();
        ASSERT_TRUE(StepFor(20, [&] { return fighter.GetState() == TavGamePlay::Actor::States::None; }));
    }
    /// As soon as it is ready. A second tap leaves the aim to the hero.
    bool Casts(int skill)
    {
        // A button that is missing or inactive counts as not having the status, so the wait goes
        // on instead of reading through null.
        const auto hasStatus = [&](SkillButton::SkillStatus status)
        {
            const SkillButton* const button = GetPanel().skills.Find(skill);
            return button != nullptr && button->GetNode().IsActive() && button->GetStatus() == status;
        };
        const auto isCast = [&, frame = 0]() mutable
        {
            // The count rises before the status is looked at, also while the skill isn't ready. If
            // it becomes ready at call 13, the tap falls on call 20; if that leaves the status at
            // Ready, call 30 taps again. The cast counts as done at InCD.
            if (++frame % 10 == 0 && hasStatus(SkillButton::SkillStatus::Ready))
            {
                GetPanel().skills.Find(skill)->OnClick();
            }
            return hasStatus(SkillButton::SkillStatus::InCD);
        };
        return StepFor(60, isCast);
    }
};

TEST_F(RepeatedFights, WhoGetsUpAgainHasTheSkillThatHisTalentBrought)
{
    constexpr int talia = 3;
    constexpr int skill = 3005; // in the place of her own
    Enter();
    const auto hero = Client::InstanceDataManager::GetInstance().GetHeroByInstanceID(talia);
    // The talent has to be set before the fight, because the button is looked up by 3005, the
    // skill it brings, as soon as fighting has begun.
    hero->SetTalents(Engine::Json::Object({{"33", 1}}));
    Fight(20501);
    Services::battleManager->GetRevivals().coins = 1;
    const SkillButton& button = *GetPanel().skills.Find(skill);
    AwaitEndOf(*button.Owner);
    Engine::EventListener::Get(button.ReviveBtn->GetNode()).OnClick();
    EXPECT_TRUE(StepFor(10, [&] { return !button.Owner->IsDead(); }));
    EXPECT_TRUE(Casts(skill));
}

TEST_F(RepeatedFights, ALessonHasItsButtonsAlsoAfterAFall)
{
    constexpr int skill = 1003;
    Enter();
    Fight(20901);
    AwaitEndOf(*GetPanel().skills.Find(skill)->Owner);
    // No panel is pressed between this fall and the next wait, so the lesson has to put its heroes
    // back on their feet by itself.
    Fell(GetTeam());
    ASSERT_TRUE(StepFor(20, [] { return !GetTeam().front()->IsDead() && IsFighting(); }));
    EXPECT_TRUE(Casts(skill));
    ASSERT_TRUE(Play({"TeacherEndBattle"}));
    GoOn("TeacherEndBattle", "Lost/Again");
    ASSERT_TRUE(StepFor(60, IsFighting));
    EXPECT_TRUE(Casts(skill));
}

TEST_F(RepeatedFights, OfALostCrusadeBeginWithWhoeverCanStillGo)
{
    using Artifact = Client::ArtifactSkillButton;
    Enter();
    for (const int level : {20301, 20302})
    {
        Fight(level);
        const size_t count = GetTeam().size();
        Artifact& artifact = *GetPanel().artifacts.Find(9001);
        // The artifact is tapped in the first level alone. In 20302 it must be found at Disable
        // without a tap, since its one use is spent.
        if (level == 20301)
        {
            ASSERT_TRUE(StepFor(30, [&] { return artifact.GetStatus() == Artifact::SkillStatus::Ready; }));
            artifact.OnClick();
            artifact.OnClick(); // wherever it may hit
        }
        EXPECT_TRUE(StepFor(5, [&] { return artifact.GetStatus() == Artifact::SkillStatus::Disable; }))
            << "it works once in a crusade";
        for (const size_t standing : {size_t{1}, size_t{0}})
        {
            // With standing at 1 the range starts behind the first hero and leaves him alive; with
            // 0 it takes whoever is left. A team of five therefore begins its next fights with 1
            // and then with 5.
            Fell({GetTeam().begin() + static_cast<std::ptrdiff_t>(standing), GetTeam().end()});
            Services::clientBattleManager->BattleTimeOut();
            GoOn("BattleDefeatPanel", "Lost/Again");
            // Unlike in the other tests, Again leads home to the level's info panel, and the fight
            // must be started from there.
            ASSERT_TRUE(StepFor(60, [] { return IsAtHome() && IsShown("MapLevelInfoPanel"); })) << level;
            EXPECT_TRUE(IsShown("LevelMapPanel")) << "it lies on the map";
            Press("MapLevelInfoPanel", "Fight");
            ASSERT_TRUE(StepFor(60, IsFighting));
            EXPECT_EQ(GetTeam().size(), standing > 0 ? standing : count) << "all, once nobody is left";
            EXPECT_TRUE(std::ranges::all_of(GetTeam(), TavGamePlay::IsLiving));
        }
        Leave();
        ASSERT_TRUE(StepFor(30, IsAtHome));
    }
}

TEST_F(RepeatedFights, AreFoughtWithWhatTheLastOneTaught)
{
    Enter();
    const auto getStrength = []
    {
        const auto& hero = *Services::clientBattleManager->GetPlayerByCId(1)->Hero;
        return std::pair(hero.GetMaxHP(), hero.GetAttackDamage());
    };
    // Has to be in place before the victory, because the reply to the battle's end carries the
    // hero's new level.
    server.SetReply(
        "connector.battleHandler.endMissionBattle",
        *Engine::Json::Parse(R"({"code": 200, "data": {"heros": [{"cid": 1, "level": 15, "xp": 0}]}})"));
    Fight(10002);
    const auto first = getStrength();
    ASSERT_TRUE(Play({"BattleVictoryPanel"}));
    GoOn("BattleVictoryPanel", "Repeat");
    ASSERT_TRUE(StepFor(60, IsFighting));
    const auto repeated = getStrength();
    // Pairs compare by their first member and turn to the second on a tie: (110, 5) is greater
    // than (100, 9). So more health is enough, and attack damage decides if health is equal.
    EXPECT_GT(repeated, first);
    Leave();
    ASSERT_TRUE(StepFor(30, IsAtHome));
    Fight(10002);
    // Entering afresh from home must give the same values as the repeat, neither the old ones nor
    // a further rise.
    EXPECT_EQ(getStrength(), repeated);
}

TEST_F(RepeatedFights, OfARaceHaveAllOfItsTime)
{
    Enter();
    Fight(21201);
    const auto& clock = Services::battleManager->GetClock();
    const float left = clock.GetLeft();
    for (int time = 2; time <= 3; ++time)
    {
        // The condition is never true, so the whole limit passes and the clock runs down before
        // the replay has to set it back.
        StepFor(20, [] { return false; });
        EXPECT_TRUE(GetPanel().EnergyBallContainer->IsActive());
        Services::clientBattleManager->BattleTimeOut();
        GoOn("RaceChallengeBattleEndPanel", "Lost/Again");
        EXPECT_FALSE(GetPanel().EnergyBallContainer->IsActive()) << "Marro isn't there yet";
        ASSERT_TRUE(StepFor(60, IsFighting));
        EXPECT_NEAR(clock.GetLeft(), left, 2) << time;
    }
}

/// All of the panel, but for its numbers, as the fight begins and some seconds later.
TEST_F(RepeatedFights, LookAsTheFirstTime)
{
    Enter();
    const auto look = [this]
    {
        std::string seen;
        // The steps add up, so the panel is described after 20 and again after 150. Both
        // descriptions go into one string, which lets a single check compare two fights.
        for (const int frames : {20, 130})
        {
            Step(frames);
            for (const auto& [part, faces] : Testing::ScreenParts().Describe(GetPanel().GetNode()))
            {
                seen += part + ": " + faces + "\n";
            }
        }
        return seen;
    };
    // The first entry spells out std::pair and thereby fixes the type for the braced ones after
    // it.
    for (const auto& [level, end] : {std::pair(20601, "EndlessChallengeEnd"),
                                     {20801, "BattleDefeatPanel"},
                                     {21201, "RaceChallengeBattleEndPanel"}})
    {
        // Set once for each level and not again before the replays, which still have to look like
        // the first fight.
        Services::battleManager->Seed = 7;
        Fight(level);
        const std::string first = look();
        for (int time = 2; time <= 3; ++time)
        {
            // Changes the running fight before it is lost, so that whatever this press alters must
            // not carry over into the replay's look.
            Engine::EventListener::Get(*GetPanel().GetNode().FindChild("Strategies/togetherBtn")).OnClick();
            Step(50);
            Services::clientBattleManager->BattleTimeOut();
            GoOn(end, "Lost/Again");
            ASSERT_TRUE(StepFor(60, IsFighting));
            EXPECT_EQ(look(), first) << level << ", " << time;
        }
        Leave();
        ASSERT_TRUE(StepFor(30, IsAtHome));
    }
}

} // namespace
