/*
 * Plays small battles in steps of simulated time and checks that a fighter finds his way back to
 * attacking after whatever interrupts, moves, holds or slows him. Most tests call Begin, which
 * sends hero and foe into battle and leaves the foe passive, then disturb the hero through buffs,
 * battle states or positions. Hits and WaitForAttack drive the clock until he strikes or the time
 * is up. The rest covers deaths, auras, traps, repeated casts, crowds and calls from scripts.
 */
#include "client/actors/body/ActorMovement.h"
#include "client/actors/body/ActorSeparation.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/mind/ClientActor.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/assets/AssetLoader.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/ActorList.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/playerdata/BattleAttributeManager.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/SingleBuff.h"
#include "engine/animation/Animator.h"
#include "engine/core/Class.h"
#include "engine/core/Guard.h"
#include "engine/core/Restore.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"
#include "tests/support/BuffField.h"
#include "tests/support/FaultyListener.h"

namespace
{

using TavGamePlay::SingleBuff;

/// A bandit who fights another one, as long as nothing stops him for good.
class Orders : public Testing::BuffField
{
protected:
    using State = Actor::InCheckPointBattleState;

    void Begin()
    {
        for (Actor* actor : {&hero, &foe})
        {
            MakePlain(*actor);
            actor->StartCheckPointBattle();
        }
        // Set after the battle has started. The foe stays a target that neither strikes back nor
        // walks off, so what happens is the hero's doing.
        foe.GetBuffManager()->GetCounters().CanNotAttack_Counter = 1;
        foe.GetBuffManager()->GetCounters().CanNotMove_Counter = 1;
    }
    bool Hits()
    {
        // Full health first, so that each call asks for a new hit and an earlier one doesn't
        // count. Sixty steps of 0.1 give him six seconds.
        foe.Hero->SetHeroHP();
        for (int i = 0; i < 60 && GetHP(foe) >= foe.Hero->GetMaxHP(); ++i)
        {
            Fight(0.1f);
        }
        return GetHP(foe) < foe.Hero->GetMaxHP();
    }
    void WaitForAttack()
    {
        // Finer steps than in Hits, to stop close to the start of the attack; six seconds at most.
        for (int i = 0; i < 300 && !hero.IsTurnedOn(State::NormalAttacking); ++i)
        {
            Fight(0.02f);
        }
        // A failed assertion leaves only this helper; the test that called it goes on.
        ASSERT_TRUE(hero.IsTurnedOn(State::NormalAttacking));
    }
};

TEST_F(Orders, ComeAgainWhateverEndsAnAction)
{
    Begin();
    ASSERT_TRUE(Hits());
    // The cases share one pair of fighters and run in this order, so each begins with whatever the
    // one before has left behind.
    const std::pair<const char*, std::function<void()>> ends[]{
        {"a push",
         [&] {
             Give(hero, Make(1, {{704, 3}}), foe);
         }},
        {"a push on the way",
         [&]
         {
             // The foe is taken away and the hero put back to the origin, so that the push meets
             // him while he walks instead of while he strikes.
             foe.GetNode().SetPosition(foe.GetNode().GetPosition() + Engine::Vector3(6, 0, 0));
             Fight(3);
             hero.GetNode().SetPosition({0, 0, 0});
             hero.TurnOnBattleState(State::MovingTowardTarget);
             Fight(0.1f);
             Give(hero, Make(1, {{704, 3}}), foe);
         }},
        {"an interruption that is still counted down",
         [&]
         {
             // Set before the buff comes, so the interruption finds a count that isn't used up
             // yet.
             hero.CurrentSkill->InterruptCount = 5;
             Give(hero, Make(1, {{136}}), foe);
         }},
        {"a stop from outside", [&] { hero.StopSkillAttack(); }},
        {"a walk to a place that is called off",
         [&]
         {
             hero.MoveToTargetPos = {0, 0, -8};
             hero.GetBuffManager()->GetCounters().Moving_To_Target_Pos_Counter = 1;
             hero.TurnOnBattleState(State::MovingToTargetPosition);
             Fight(1);
             // The walk to the target is turned on while the other walk is still in force; only
             // then do its counter and its state go. This overlap is what the case is about.
             hero.TurnOnBattleState(State::MovingTowardTarget);
             hero.GetBuffManager()->GetCounters().Moving_To_Target_Pos_Counter = 0;
             hero.TurnOffBattleState(State::MovingToTargetPosition);
         }},
        {"routines that end", [&] { hero.StopAllRoutines(); }},
    };
    for (const auto& [name, end] : ends)
    {
        // Every ending has to break into a running attack; one that came during a rest would prove
        // little.
        WaitForAttack();
        end();
        EXPECT_TRUE(Hits()) << name;
    }
}

/// Traps answer only those effects that they are made for.
TEST_F(Orders, FindNoTrapsWhereNoneAreMeant)
{
    foe.ActorType = TavGamePlay::ActorType::Trap;
    const auto count = [this](bool includeTrap)
    {
        TavGamePlay::ActorList found;
        hero.GetFindAttackTargetsAI()->ConfirmCandidates(
            found, Side::Enemy, false, TavGamePlay::FindAttackTargetsAI::AnyRange, includeTrap, 5);
        return found.size();
    };
    EXPECT_EQ(count(false), 0u);
    EXPECT_EQ(count(true), 1u);
    // The search passes 5 as its effect and the trap now names only 6, so it is left out although
    // traps are included.
    foe.Hero->SummonTrapEffectIds = {6};
    EXPECT_EQ(count(true), 0u);
}

/// As many as the skill wants, and then a rest.
TEST_F(Orders, CastASkillSeveralTimesInARow)
{
    constexpr int shamanId = 1000301;
    constexpr int thrownAxe = 20202;
    Actor& shaman = Add(shamanId, Side::Player, {1, 0, 0});
    Begin();
    shaman.StartCheckPointBattle();
    // Gives the time from looking for a target to the rest, in lengths of the skill's action: 1
    // for one cast, 3 for three.
    const auto measure = [&](int casts)
    {
        Client::Skill& skill = *shaman.GetSkillByID(thrownAxe);
        skill.CastCount = casts;
        // The second measurement starts from the same point as the first: no state on, the skill
        // chosen and the count of casts back at 1.
        shaman.TurnOffAllBattleState(State::None);
        shaman.CurrentSkill = &skill;
        shaman.GetActorSkillManager()->SkillCastCount = 1;
        shaman.TurnOnBattleState(State::FindTarget);
        int steps = 0;
        // Twenty seconds at most; a shaman who never comes to rest fails the comparison instead of
        // hanging the test.
        for (; steps < 1000 && !shaman.IsTurnedOn(State::InAttackinterval); ++steps)
        {
            Fight(0.02f);
        }
        return steps * 0.02f / skill.ActionDuration;
    };
    EXPECT_NEAR(measure(1), 1, 0.1f);
    EXPECT_NEAR(measure(3), 3, 0.1f);
}

TEST_F(Orders, AndDeathsTakeAnAuraAlong)
{
    // A reference, so the checks below read the team's present value, while before keeps the old
    // one.
    auto& given = Client::BattleAttributeManager::GetInstance().PlayerTeamAttributes[3];
    const float before = given;
    // The aura is added before the battle starts and must count exactly once after it: 10 more,
    // not 20.
    hero.GetActorSkillManager()->AddAuraAttribute(Side::Player, 3, 10);
    Begin();
    EXPECT_EQ(given, before + 10);
    hero.SetActorToDead();
    EXPECT_EQ(given, before);
}

/// Whoever listens, and whatever goes wrong there.
TEST_F(Orders, AndDeathsComeInSpiteOfAHandlersError)
{
    ExpectErrors({"a handler's error"});
    FaultyListener faulty;
    using TavNotification::Events;
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    const auto names = {Events::STOP_SKILL_ATTACK, Events::ACTOR_IS_DEAD};
    for (const auto& name : names)
    {
        // The bus outlives this test and the listener doesn't, which is why both handlers are
        // removed at the end.
        bus.AddEventHandler<&FaultyListener::Fail>(name, faulty);
    }
    Begin();
    WaitForAttack();
    hero.StopSkillAttack();
    // The stop has reached a listener that fails, and still the hero must be able to attack again.
    EXPECT_TRUE(Hits());
    foe.SetActorToDead();
    EXPECT_EQ(foe.GetState(), Actor::States::Dying);
    // At least two calls: otherwise the test could pass without the errors it is about.
    EXPECT_GT(faulty.heard, 1);
    for (const auto& name : names)
    {
        bus.RemoveEventHandler<&FaultyListener::Fail>(name, faulty);
    }
}

TEST_F(Orders, AreNothingToTheDeadWhateverTheirClipsDo)
{
    Begin();
    foe.SetActorToDead();
    foe.ActorAnimator()->speed = 0; // it never tells that he lies
    Fight(5);
    // Five seconds on he is still dying, as his clip stands still. After fifteen he must be done
    // all the same, so the end can't depend on the clip alone.
    EXPECT_EQ(foe.GetState(), Actor::States::Dying);
    Fight(10);
    EXPECT_EQ(foe.GetState(), Actor::States::None);
}

TEST_F(Orders, TurnNobodyAgainstHimselfOrHisFriends)
{
    Actor& friendly = Add(Bandit, Side::Player, {3, 0, 0});
    Begin();
    // The buff comes from a friend, who must not become the target; the foe stays it.
    Give(hero, Make(1, {{703, 1}}), friendly);
    EXPECT_EQ(hero.GetDefaultAttackTarget(), &foe);
    // Now he is locked on himself as well, and the buffs come from himself: neither may make him
    // his own target.
    hero.SetLockedTargets({Engine::Ref<TavGamePlay::Actor>(hero)});
    Give(hero, Make(1, {{703, 1}}), hero);
    EXPECT_EQ(hero.GetDefaultAttackTarget(), &foe);
    Give(hero, Make(1, {{121}}), hero);
    EXPECT_EQ(hero.GetDefaultAttackTarget(), &foe);
}

TEST_F(Orders, KeepFightersOnTheGround)
{
    Begin();
    // In tenths of a metre, rounded: anything within five centimetres of the ground counts as 0.
    const auto getHeight = [&] { return std::round(hero.GetNode().GetPosition().y * 10); };
    // The foe lies two metres below the field, and whoever is drawn to him must not follow him
    // down.
    foe.GetNode().SetPosition({0, -2, 5}); // he is sinking into it
    Give(hero, Make(1, {{703, 1}}), foe);
    EXPECT_EQ(getHeight(), 0);
    foe.GetNode().SetPosition({0, 0, -48});
    hero.GetNode().SetPosition({0, 0, -47});
    hero.GetNode().SetRotation({1, 0, 0, 0});
    Give(hero, Make(1, {{704, 9}}), foe); // over the edge of the field
    Fight(3);
    EXPECT_EQ(getHeight(), 0);
    // He may be pushed as far as the edge, with half a metre to spare, but not beyond.
    EXPECT_GT(hero.GetNode().GetPosition().z, -50.5f);
    // A target out there must not lure him off the ground either.
    foe.GetNode().SetPosition({0, 0, -58}); // nobody goes there
    Fight(3);
    EXPECT_EQ(getHeight(), 0);
}

/// A charge that came to him while he was held took him there all the same.
TEST_F(Orders, LetNobodyChargeWhoIsHeld)
{
    Begin();
    hero.SetLockedTargets({Engine::Ref<TavGamePlay::Actor>(foe)});
    // The hold has to be there before the charge is ordered. The target is then put 30 metres
    // away, so that a charge would show clearly within half a second.
    Give(hero, MakeLasting(1, {{301}}), foe);
    foe.GetNode().SetPosition({0, 0, 30});
    hero.SetActorToCharge(0);
    Fight(0.5f);
    EXPECT_LT(hero.GetNode().GetPosition().z, 3);
}

/// Nobody walks up to a target there: each has his place, and fights from there.
TEST_F(Orders, BringFightersRoundABossToTheirPlaces)
{
    TavGamePlay::BattlePhase::Of(*battle).mode = TavGamePlay::BattleModes::BattleMode_B;
    TavGamePlay::BossCircle::Of(*battle).boss = foe;
    // Half a metre of tolerance: fighters needn't stop exactly on their places.
    const auto isAt = [](const Actor& actor, Engine::Vector3 place)
    { return glm::distance(actor.GetNode().GetPosition(), place) < 0.5f; };
    Begin();
    // Begin has forbidden the foe to move. That is lifted here, so that it is his being the boss
    // that keeps him in place and not the counter.
    foe.GetBuffManager()->GetCounters().CanNotMove_Counter = 0;
    foe.SetActorToCharge(0);
    Fight(0.5f);
    EXPECT_TRUE(isAt(foe, {0, 0, 3})) << "a boss has no other place";

    const Engine::Vector3 place{4, 0, 3};
    hero.PositionLocator->SetPosition(place);
    // Stunned before the team is sent off, he misses the order. Once the stun ends he has to catch
    // up without being told again.
    SingleBuff* const stun = Give(hero, MakeLasting(1, {{301}}), foe);
    hero.StartStrategyMoving({});
    EXPECT_FALSE(isAt(hero, place));
    stun->StopWork();
    EXPECT_TRUE(Hits());
    EXPECT_TRUE(isAt(hero, place)) << "who was held when the team gathered";

    Give(hero, Make(2, {{704, 9}}), foe);
    // Time for the push to carry him off; the next check makes sure that it did, or coming back
    // would prove nothing.
    Fight(1);
    EXPECT_FALSE(isAt(hero, place));
    EXPECT_TRUE(Hits());
    EXPECT_TRUE(isAt(hero, place)) << "who was pushed away";

    const Engine::Vector3 next{4, 0, -1};
    hero.PositionLocator->SetPosition(next);
    hero.TurnOnBattleState(State::GoToBattlePosition);
    // A short walk first, so that the stun catches him between the old place and the new one.
    Fight(0.2f);
    Give(hero, MakeLasting(4, {{301}}, 0.5f), foe);
    EXPECT_TRUE(Hits());
    EXPECT_TRUE(isAt(hero, next)) << "who was stunned on his way";

    // Hits isn't used here, as the pushes have to go on while time passes, so the foe's health is
    // filled by hand.
    foe.Hero->SetHeroHP();
    hero.PositionLocator->SetPosition({0, 0, 9});
    hero.TurnOnBattleState(State::GoToBattlePosition);
    // Four seconds with a new push every tenth. He can't reach his place and has to strike from
    // wherever he is.
    for (int i = 0; i < 40; ++i) // faster than he walks
    {
        Give(hero, Make(3, {{711, 2, 180}}), foe);
        Fight(0.1f);
    }
    EXPECT_LT(GetHP(foe), foe.Hero->GetMaxHP()) << "who is carried away again and again";
}

/// As somebody who was summoned meanwhile. The others' places turn round the boss with the middle of the
/// team.
TEST_F(Orders, TurnWhoeverHasNoPlaceYetFromWhereHeStands)
{
    TavGamePlay::BattlePhase::Of(*battle).mode = TavGamePlay::BattleModes::BattleMode_B;
    auto& circle = TavGamePlay::BossCircle::Of(*battle);
    circle.boss = foe;
    circle.Centre = Engine::Node::Create("middle");
    circle.Centre->SetPosition({0, 0, -2});
    Begin();
    const Engine::Vector3 place{4, 0, 3};
    hero.GetNode().SetPosition(place);
    hero.StartAroundTarget(1);
    Fight(0.5f);
    // Beginning to circle must not move him: his angle is taken from where he stands, not from a
    // place he was never given.
    EXPECT_LT(glm::distance(hero.GetNode().GetPosition(), place), 0.3f);
    // Seen from the boss at (0, 0, 3), the middle goes from behind him to his right. The hero, 4
    // metres to the right, turns by the same quarter and comes to (0, 0, 7).
    circle.Centre->SetPosition({5, 0, 3}); // a quarter of the way round
    Fight(3);
    EXPECT_LT(glm::distance(hero.GetNode().GetPosition(), {0, 0, 7}), 0.5f);
}

/// As long as the buff lasts that leads him, whatever holds him meanwhile.
TEST_F(Orders, LeadAHelperRoundTheBossAgainAfterEachStun)
{
    constexpr double leads = 535;
    TavGamePlay::BattlePhase::Of(*battle).mode = TavGamePlay::BattleModes::BattleMode_B;
    auto& circle = TavGamePlay::BossCircle::Of(*battle);
    circle.boss = foe;
    circle.Centre = Engine::Node::Create("middle");
    circle.Centre->SetPosition({0, 0, -2});
    hero.GetNode().SetTag("Npc");
    Begin();
    // How far he gets in half a second, as the distance between start and end: over 0.3 he is
    // being led, under 0.2 he is held.
    const auto measure = [&]
    {
        const Engine::Vector3 before = hero.GetNode().GetPosition();
        Fight(0.5f);
        return glm::distance(hero.GetNode().GetPosition(), before);
    };
    // Lasts far longer than the three seconds or so of this test, so only the stuns can stop him.
    Give(hero, MakeLasting(1, {{leads, 1, 1}}, 100), foe);
    for (int i = 0; i < 2; ++i)
    {
        EXPECT_GT(measure(), 0.3f) << i;
        Give(hero, MakeLasting(2, {{Stun}}, 0.6f), foe);
        EXPECT_LT(measure(), 0.2f) << i;
        // With the half second measured before, 0.7 seconds have passed since the stun of 0.6
        // began, so he is free when the next round measures him.
        Fight(0.2f);
    }
    EXPECT_GT(measure(), 0.3f);
}

TEST_F(Orders, ReachWhomTheyTouchWhateverShortensTheirArms)
{
    Begin();
    // A penalty far larger than the distance between them: he must still be able to hit somebody
    // he stands next to.
    At(hero.Hero->BattleAttributes, Client::HeroAttributes::AttackRange) = -30;
    EXPECT_TRUE(Hits());
}

TEST_F(Orders, LeadRoundSceneryAndNeverBackwards)
{
    Begin();
    Engine::Node& wall = Engine::Node::Create("wall");
    wall.SetPosition({0, 0, 5});
    wall.Add<Engine::BoxCollider>().size = {5, 10, 1}; // they climb what is low
    hero.GetNode().SetPosition({0, 0, 0});
    foe.StartStandby();
    foe.GetNode().SetPosition({0, 0, 15}); // whom he doesn't reach across it
    // Each call waits six seconds at most, and the way round the wall may take longer than one of
    // them.
    EXPECT_TRUE(Hits() || Hits());

    // A reference to his attribute, so the values set below act on him at once.
    float& speed = At(hero.Hero->BattleAttributes, Client::HeroAttributes::MoveSpeed);
    speed = -100;
    foe.GetNode().SetPosition({30, 0, 10});
    // Three seconds for whatever was under way to settle. After that he must not move at all,
    // which also rules out walking backwards at a negative speed.
    Fight(3);
    const Engine::Vector3 place = hero.GetNode().GetPosition();
    Fight(3);
    EXPECT_EQ(hero.GetNode().GetPosition(), place);
    speed = 4;
    EXPECT_TRUE(Hits() || Hits());
}

/// The way round what stood between him and the last goal is of no use for the next one.
TEST_F(Orders, ForAnotherPlaceLeadStraightThereFromTheMiddleOfADetour)
{
    // No battle is begun here: he gets his goals from the test alone, and no target can draw him
    // elsewhere.
    MakePlain(hero);
    Engine::Node& wall = Engine::Node::Create("wall");
    wall.SetPosition({0, 0, 5});
    wall.Add<Engine::BoxCollider>().size = {60, 10, 1};
    hero.GetNode().SetPosition({0, 0, 0});
    constexpr float speed = 4;
    hero.GetMovement()->Move({0, 0, 10}, speed, nullptr);
    Fight(2);
    EXPECT_GT(std::abs(hero.GetNode().GetPosition().x), 1) << "he doesn't stand before it for long";
    Fight(2.2f); // he has begun the third one
    const Engine::Vector3 goal{0, 0, -4};
    const float way = Engine::Distance(hero.GetNode().GetPosition(), goal);
    hero.GetMovement()->Move(goal, speed, nullptr);
    // Just the time that the straight way takes, and 0.2 seconds more: 8 metres at a speed of 4
    // allow 2.2 seconds. If he first finished the old detour, he would come too late.
    Fight(way / speed + 0.2f);
    EXPECT_LT(Engine::Distance(hero.GetNode().GetPosition(), goal), 0.5f) << way;
}

/// Whoever walks up to his partner's target strikes from a place beside him.
TEST_F(Orders, OfPartnersLeadThemBesideEachOther)
{
    Actor& partner = Add(Bandit, Side::Player, {0, 0, 0});
    Begin();
    // Begin does this only for hero and foe.
    MakePlain(partner);
    const std::pair<const char*, std::array<Engine::Vector3, 2>> starts[]{
        {"both walk", {{{0.5f, 0, -8}, {-0.5f, 0, -8}}}},
        {"one behind the other", {{{0, 0, -8}, {0, 0, -9.5f}}}},
        {"one is there already", {{{0, 0, 0.7f}, {0, 0, -8}}}},
    };
    for (const auto& [name, places] : starts)
    {
        hero.GetNode().SetPosition(places[0]);
        partner.GetNode().SetPosition(places[1]);
        // Both are stopped and started anew, so that an attack or a walk from the case before
        // doesn't decide this one.
        for (Actor* const one : {&hero, &partner})
        {
            one->StopSkillAttack();
            one->StartCheckPointBattle();
        }
        // Waits for the partner and not for the hero: he is the one who has to find room beside
        // him. Ten seconds at most.
        for (int i = 0; i < 500 && !partner.IsTurnedOn(State::NormalAttacking); ++i)
        {
            Fight(0.02f);
        }
        ASSERT_TRUE(partner.IsTurnedOn(State::NormalAttacking)) << name;
        EXPECT_GT(partner.DistanceTo(hero), -partner.ActorRadius()) << name; // less than half of a body
    }
}

/// Those of the section are whoever the test says.
struct Crowd : TavGamePlay::ClientBattleManager
{
    const TavGamePlay::ActorList& GetEnemies() const override { return enemies; }
    TavGamePlay::ActorList enemies;
};

/// The usual five enemies do, a larger crowd has no room for it.
TEST_F(Orders, EnemiesAtOneTargetMakeRoomForEachOther)
{
    Begin();
    auto& crowd = Engine::Node::Create("crowd").Add<Crowd>();
    crowd.SetEnabled(false);
    // It needs a name: an unnamed one would end with this statement, and the crowd would no longer
    // be in place for the fights below.
    const Engine::Restore there(Client::Services::clientBattleManager,
                                Engine::Ref<TavGamePlay::ClientBattleManager>(&crowd));
    std::vector<Actor*> enemies{&foe};
    crowd.enemies.emplace_back(foe);
    while (enemies.size() < 6)
    {
        enemies.push_back(&Add(Bandit, Side::Enemy, {0, 0, 0}));
        crowd.enemies.emplace_back(*enemies.back());
        enemies.back()->StartCheckPointBattle();
        enemies.back()->GetBuffManager()->GetCounters().CanNotAttack_Counter = 1;
        enemies.back()->GetBuffManager()->GetCounters().CanNotMove_Counter = 1; // but for what he is told
        const size_t count = enemies.size();
        // The crowd grows by one each round, and only rounds with five and with six enemies are
        // measured.
        if (count < 5)
        {
            continue;
        }
        for (size_t i = 0; i < count; ++i)
        {
            // A tenth of a metre apart, in one row: much closer than the 0.3 metres that tell
            // whether they have made room.
            enemies[i]->GetNode().SetPosition({0.1f * static_cast<float>(i), 0, 1.5f});
            enemies[i]->SetActorDefaultTarget(&hero);
        }
        // Only after all of them stand in place and share the target, so that none begins to give
        // way to a row that is half built.
        for (Actor* const enemy : enemies)
        {
            enemy->Get<AILocomotion::ActorSeparation>()->EnableSeperation();
        }
        Fight(0.5f);
        const float distance =
            Engine::Length(enemies[0]->GetNode().GetPosition() - enemies[1]->GetNode().GetPosition());
        // Works both ways: five must have moved apart, and six must not.
        EXPECT_EQ(distance > 0.3f, count <= 5) << count << " enemies, " << distance << " m";
        // Turned off again, so that the round with six enemies begins as the one with five did.
        for (Actor* const enemy : enemies)
        {
            enemy->Get<AILocomotion::ActorSeparation>()->DisableSeperation();
        }
    }
}

TEST_F(Orders, ComeAsSoonAsASlowedFighterIsHimselfAgain)
{
    Begin();
    // A reference to the live attribute: it can change in the middle of a rest.
    float& percent = At(hero.Hero->BattleAttributes, Client::HeroAttributes::AttackIntervalPercent);
    percent = -5;
    ASSERT_TRUE(Hits());
    Fight(3);
    EXPECT_FALSE(Hits()); // his next attack is minutes away
    percent = 0;
    // Nothing but the attribute has changed since the last try. The rest that is already running
    // has to take the new interval into account, or this would fail like the try before.
    EXPECT_TRUE(Hits());
}

/// Who is moved while he rests begins another rest; whichever is over first counts.
TEST_F(Orders, ComeSoonerForWhoeverIsHastenedAndMoved)
{
    Begin();
    float& percent = At(hero.Hero->BattleAttributes, Client::HeroAttributes::AttackIntervalPercent);
    // The attack and the start of the rest happen at the usual pace. Only then is the pace changed
    // and the hero moved, so that a second rest with another length begins while the first one
    // runs.
    const auto measureRest = [&](float haste)
    {
        percent = 0;
        WaitForAttack();
        for (int i = 0; i < 200 && !hero.IsTurnedOn(State::InAttackinterval); ++i)
        {
            Fight(0.02f);
        }
        percent = haste;
        hero.SetActorToTeleSport(0, foe);
        int steps = 0;
        for (; steps < 500 && hero.IsTurnedOn(State::InAttackinterval); ++steps)
        {
            Fight(0.02f);
        }
        return static_cast<float>(steps) * 0.02f;
    };
    const float usual = hero.Hero->GetAttackInterval();
    EXPECT_NEAR(measureRest(0), usual, 0.05f);
    // Slowed, the second rest would last longer than the first, so the first one ends it at the
    // usual time.
    EXPECT_NEAR(measureRest(-0.5f), usual, 0.05f);
    percent = 0.5f;
    const float hastened = hero.Hero->GetAttackInterval();
    // Makes sure that both rests differ by clearly more than the tolerance of 0.05; otherwise the
    // last check couldn't tell them apart.
    ASSERT_LT(hastened, usual - 0.2f);
    EXPECT_NEAR(measureRest(0.5f), hastened, 0.05f);
}

/// As scripts reach them: put on any node, and the team's soul, which walks nowhere.
TEST_F(Orders, OfScriptsReachFightersWhoLackSomething)
{
    ExpectErrors({"empty is no complete fighter"});
    const auto soul =
        Client::AssetLoader::LoadAsset<Engine::Template>("TavPrefabs/Avatar/TeamSoulBase.prefab");
    size_t called = 0;
    // Goes through what the class itself describes, so a function that is added there later is
    // tried as well.
    for (const auto& function : Engine::Class::Find(typeid(TavGamePlay::Actor))->GetFunctions())
    {
        // Only those that can be called with nothing but a fighter.
        if (function.isStatic || !function.parameters.empty())
        {
            continue;
        }
        // New nodes for each function, since the one before may have ended its fighter or left him
        // in another state.
        Engine::Node& empty = Engine::Node::Create("empty");
        Engine::Node& soulNode = soul->Instantiate();
        // The soul borrows the foe's hero and so lacks less than the actor on the bare node, who
        // gets none.
        soulNode.Get<TavGamePlay::Actor>()->Hero = foe.Hero;
        for (TavGamePlay::Actor* actor :
             {&empty.Add<TavGamePlay::Actor>(), soulNode.Get<TavGamePlay::Actor>()})
        {
            Engine::Guard(function.name, [&] { function.thunk(actor); });
            ++called;
        }
        // Lets a frame pass, so that what the call has started runs too and its errors show here.
        Fight(0.02f);
    }
    // Two calls for each function, so more than fifty must have been found; an empty list would
    // otherwise pass unnoticed.
    EXPECT_GT(called, 100u);
}

} // namespace
