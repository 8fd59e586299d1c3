/*
 * Tests the curves that warheads fly and whom they hit, with fixed places and random draws so that
 * the times are exact. The curve tests ask BallisticCurve for points directly; the others cast a
 * skill, let the battle run and read who was hit in which millisecond. Warheads go back to pools,
 * so several tests catch one in flight, let it end, change its AttackBehaviour and cast again to
 * get the same one with the new settings. Fight(0.64f) recurs because a cast lets go at 600 ms and
 * the warhead is then just on its way.
 */
#include "client/skills/warheads/WarHead.h"
#include "client/actors/mind/ClientActor.h"
#include "client/assets/PoolManager.h"
#include "client/base/EventKeys.h"
#include "client/base/LayersID.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/Fighters.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "client/skills/warheads/BallisticCurve.h"
#include "client/skills/warheads/WarheadEnums.h"
#include "engine/core/Random.h"
#include "engine/core/Restore.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/Renderer.h"
#include "engine/scene/Node.h"
#include "tests/support/Battlefield.h"

#include <cmath>

namespace
{

using namespace Engine;
using LumoAI::BallisticCurve;
using TavGamePlay::BallisticCurveType;
using TavGamePlay::WarHead;

TEST(BallisticCurves, GoTheirOwnWays)
{
    Random::Script([] { return 0.5; });
    struct Case
    {
        BallisticCurveType type;
        float part;
        Vector3 point;
        LumoAI::Swing swing{};
    };
    // With Radius 3 the snake is 3 to one side after a quarter of the way and 1.5 to the other
    // after three quarters, so its swing is fading by then. That fading brings Snake and Spiral
    // onto the target at part 1; with DampingStartAt at 1 the spiral still ends 2 above it.
    const Case cases[] = {
        {BallisticCurveType::Linear, 0.5f, {0, 0, 10}},
        {BallisticCurveType::Linear, 1.5f, {0, 0, 30}}, // who misses flies on
        {BallisticCurveType::Parabolic, 0.5f, {0, 2.4f, 10}},
        {BallisticCurveType::Parabolic, 1, {0, 0, 20}},
        {BallisticCurveType::Arc, 0.1625f, {0, 0.7486f, -3}}, // first back
        {BallisticCurveType::Arc, 1, {0, 0, 20}},
        {BallisticCurveType::Snake, 1.0f / 60, {2, 0, 1.0f / 3}},
        {BallisticCurveType::Snake, 1, {0, 0, 20}},
        {BallisticCurveType::Spiral, 0, {0, 2, 0}},
        {BallisticCurveType::Spiral, 1, {0, 0, 20}},
        {BallisticCurveType::Snake, 0.25f, {3, 0, 5}, {.Radius = 3, .CycleRange = 30}},
        {BallisticCurveType::Snake, 0.75f, {-1.5f, 0, 15}, {.Radius = 3, .CycleRange = 30}},
        {BallisticCurveType::Spiral, 1, {0, 2, 20}, {.DampingStartAt = 1}}, // never
        {BallisticCurveType::Spiral, 0.3f, {0, 0, 6}, {.CycleRange = 0}},   // no swing
        {BallisticCurveType::Bezier, 2, {0, 0, 20}},
        {BallisticCurveType::BezierPower3, 0, {0, 0, 0}},
        {BallisticCurveType::BezierPower3, 1, {0, 0, 20}},
    };
    for (const auto& [type, part, point, swing] : cases)
    {
        BallisticCurve curve;
        curve.Reset(type, 0, {0, 1, 0}, swing);
        EXPECT_LT(Distance(curve.PointAt(part, 20), point), 0.002f)
            << static_cast<int>(type) << " at " << part << ": " << curve.PointAt(part, 20).y;
    }
    Random::Script({});
}

/// Whatever a template says of their swing.
TEST(BallisticCurves, StayOnTheField)
{
    const float odd[] = {0, -1, 1, 0.999f, 1e-30f, 1e30f, -1e30f, INFINITY, NAN};
    constexpr float range = 20;
    const auto measure = [](const LumoAI::Swing& swing, float part)
    {
        BallisticCurve curve;
        curve.Reset(BallisticCurveType::Spiral, 0, {0, 1, 0}, swing);
        // How far the spiral is from the straight line at the same part. If this came out as NaN,
        // the comparison with 31 would be false, so such a point fails the test too.
        return Distance(curve.PointAt(part, range), {0, 0, range * part});
    };
    for (const float radius : odd)
    {
        for (const float cycle : odd)
        {
            for (const float start : odd)
            {
                // 0.9995 lies between a start of 0.999 and the end, where the swing has to fade
                // within a thousandth of the way; 1.3 is beyond the target.
                for (const float part : {0.0f, 0.9995f, 1.0f, 1.3f})
                {
                    EXPECT_LT(measure({radius, cycle, start}, part), 31)
                        << radius << " " << cycle << " " << start;
                }
            }
        }
    }
}

/// An acolyte or an archer casts at the first of four enemies, whose places are known. Chance always draws
/// the middle.
class Warheads : public Testing::Battlefield
{
protected:
    Warheads()
    {
        Random::Script([] { return 0.5; });
        for (const Vector3& place : {Vector3(0, 0, 5), Vector3(2, 0, 6), Vector3(-2, 0, 7), Vector3(0, 0, 9)})
        {
            foes.push_back(&Add(Bandit, Side::Enemy, place));
        }
    }
    ~Warheads() override { Random::Script({}); }

    // Warheads in their pools are still found in the scene, but switched off, so they are sorted
    // out here.
    static std::vector<WarHead*> GetFlying()
    {
        std::vector<WarHead*> flying = Node::FindComponents<WarHead>();
        std::erase_if(flying, [](const WarHead* one) { return !one->IsOn(); });
        return flying;
    }
    // Gives the hits as text, such as "1@740 3@1120": the enemy's number and the millisecond. The
    // two heroes are actors 1 and 2, so taking 2 away turns actor 3 into enemy 1, which is
    // foes[0]. A change to the caster himself would show as -1.
    std::string Describe() const
    {
        std::string text;
        for (const Change& change : changes)
        {
            text += (text.empty() ? "" : " ") + std::to_string(change.actorId - 2) + "@" +
                    std::to_string(change.time);
        }
        return text;
    }

    static constexpr int Bandit = 1000201;
    static constexpr int Archer = 1000203;
    static constexpr int Acolyte = 1000401;
    // The heroes are added while the members are set up, in the order of declaration and before
    // the constructor's body adds the enemies. One more actor before those would shift the numbers
    // in Describe.
    Actor& caster = Add(Acolyte, Side::Player, {0, 0, 0});
    Actor& archer = Add(Archer, Side::Player, {-1, 0, 0});
    std::vector<Actor*> foes;
};

/// Who is hit by each kind, and in which millisecond. A cast lets go at 600, an attack at 450.
TEST_F(Warheads, HitWhomAndWhenTheirKindSays)
{
    struct Case
    {
        const char* kind;
        int skill;
        const char* hits;
        bool isArchers = false;
    };
    // The times are multiples of a frame of 20 ms, so intervals show rounded up. The hits of the
    // link fit 450 ms from 620 on: 1070, 1520 and 1970 become 1080, 1520 and 1980. The ray hits
    // each 100 ms, 16 times from 620 to 2120.
    const Case cases[] = {
        {"collider", 3001, "1@740"},
        {"time", 7002, "1@1220"},
        {"distance", 20702, "1@5440"},
        {"eject", 20302, "1@920 3@1120 2@1360 3@1580", true},
        {"rotation", 20403, "1@820 2@820"},
        {"link", 20402, "1@620 1@1080 1@1520 1@1980"},
        {"position", 20203, "1@1260 2@1260"},
        {"chain", 20604, "1@620 2@880 4@1140 3@1400"},
        {"spread", 7003, "1@620 2@620 3@620 4@620"},
        {"source chain", 20605, "1@620 2@1100 4@1480 3@1860"},
        {"ray", 20503,
         "1@620 1@720 1@820 1@920 1@1020 1@1120 1@1220 1@1320 1@1420 1@1520 1@1620 1@1720 1@1820 1@1920 "
         "1@2020 1@2120"},
        {"boomerang", 20202, "1@1040 3@1300"},
        {"scatter chain", 20606, "1@620 2@860 3@1000 4@1140"},
    };
    for (const int time : {1, 2}) // then from their pools
    {
        for (const auto& [kind, skill, hits, isArchers] : cases)
        {
            // Cast begins the list of changes anew, otherwise the second round would also describe
            // the hits of the first. 8 s are enough for the slowest row, which hits at 5440.
            Cast(isArchers ? archer : caster, skill, {foes[0]});
            Fight(8);
            EXPECT_EQ(Describe(), hits) << kind << " " << time;
            EXPECT_TRUE(GetFlying().empty()) << kind << " " << time;
        }
    }
}

/// What is left of an interval when a frame ends counts for the next one.
TEST_F(Warheads, HitAsOftenOnEveryMachine)
{
    constexpr int ray = 20503;
    constexpr int link = 20402;
    Client::Hero& foe = *foes[0]->Hero;
    for (const int id : {ray, link})
    {
        // None of these frames divides the 0.13 s of the link evenly: at 0.02 s it takes 6.5
        // frames, at 0.04 s 3.25. If the rest were dropped, the hits would drift and long frames
        // would bring fewer of them.
        for (const float frameTime : {1 / 60.0f, 0.02f, 1 / 30.0f, 0.04f})
        {
            Client::Skill& skill = Cast(caster, id, {foes[0]});
            if (id == link)
            {
                // 16 hits take 15 * 0.13 = 1.95 s, so a count of 30 is not used up and the beam's
                // own time decides when it ends.
                skill.EffectCount = 30;
                skill.EffectInterval = 0.13f;
            }
            int hits = 0;
            for (float time = 0; time < 4; time += frameTime)
            {
                // Full health before each frame makes a hit visible after it and keeps the foe
                // alive through all of them. Two hits in one frame would count as one, but the
                // longest frame is 0.04 s and the shortest interval 0.1 s.
                foe.SetHP(foe.GetMaxHP());
                Step(1, frameTime);
                hits += foe.GetHP() < foe.GetMaxHP() ? 1 : 0;
            }
            EXPECT_EQ(hits, 16) << id << " at " << frameTime;
        }
    }
}

/// Who joins a chain at the end of its reach stays in it, and who stands on the other side of its caster.
TEST_F(Warheads, OfAChainHitEachTargetOnce)
{
    // Each centre lies one radius inside its body, so the first case leaves 7.13 between the edges
    // of the two foes.
    const float radii = 2 * foes[0]->ActorRadius();
    const std::tuple<int, Vector3, Vector3> cases[] = {{20605, {0, 0, 3}, {0, 0, 3 + radii + 7.13f}},
                                                       {20606, {0, 0, 5}, {0, 0, -5}},
                                                       {20606, {0, 0, 9}, {0, 0, -9}}};
    // With these two dead, only the foes that are placed below can become links of the chain.
    foes[2]->SetActorToDead();
    foes[3]->SetActorToDead();
    for (const auto& [skill, first, second] : cases)
    {
        foes[0]->GetNode().SetPosition(first);
        foes[1]->GetNode().SetPosition(second);
        Cast(caster, skill, {foes[0]});
        Fight(4);
        EXPECT_EQ(GetHitTimes(*foes[0]).size(), 1u) << skill << " at " << second.z;
        EXPECT_EQ(GetHitTimes(*foes[1]).size(), 1u) << skill << " at " << second.z;
    }
}

/// One cast, whose rows go to all who are linked by then: never to the caster, with whom the chain begins.
TEST_F(Warheads, OfAChainMayRepeatTheirRows)
{
    // This cast only serves to get hold of the warhead's settings. Once it is back in its pool,
    // the next cast of 20605 takes it again with the flag that is set below.
    Cast(caster, 20605, {foes[0]});
    Fight(0.64f);
    ASSERT_EQ(GetFlying().size(), 1u);
    auto& settings = *GetFlying()[0]->Get<TavGamePlay::AttackBehaviour>();
    Fight(8);
    settings.IsBaseOnSkillExplosion = true;
    auto& tables = Client::StaticConfigManager::GetInstance();
    const auto item = tables.GetSkillItemByItemID(20605);
    // The tables are shared and handed out as const, so the changes go through a cast and Restore
    // takes them back when the test ends.
    const Engine::Restore counted(const_cast<Client::SkillItem&>(*item).IsBulletCountLimit, true);
    const auto buff = tables.GetBuffItemByItemID(206050);
    const Engine::Restore forBothSides(const_cast<Client::BuffItem&>(*buff).EffectSide, 0);
    Client::Skill& skill = Cast(caster, 20605, {foes[0]});
    skill.EffectCount = 3;
    skill.EffectInterval = 0.6f;
    Fight(8);
    // The rows come at 620, 1220 and 1820. The chain links foe 2 at 1100, foe 4 at 1480 and foe 3
    // at 1860, as in the table of kinds, so the rows hit one, two and three foes, and foe 3 is 40
    // ms too late for the last.
    EXPECT_EQ(Describe(), "1@620 1@1220 2@1220 1@1820 2@1820 4@1820");
}

/// Who has switched his allies off sees nothing of what they cast, but for what it does to others.
TEST_F(Warheads, OfUnseenAlliesAreUnseen)
{
    caster.IsAlliance = true;
    TavGamePlay::Fighters::Of(*battle).areAlliesShown = false;
    std::set<std::string> seen;
    std::set<const Renderer*> known;
    // Remembers each renderer when it is first seen, and names it only if isNew. The insertion has
    // to stand before isNew in the condition: the first call passes false and must still fill
    // known with what was there before the casts.
    const auto look = [&](bool isNew)
    {
        for (const Renderer* one : Node::FindComponents<Renderer>())
        {
            const bool isSeen = one->IsOn() && one->GetNode().GetLayer() !=
                                                   static_cast<int>(Client::LayersID::ObjectPoolLayer);
            if (isSeen && known.insert(one).second && isNew)
            {
                seen.insert(one->GetNode().GetName());
            }
        }
    };
    look(false);
    for (const int skill : {3001, 7002, 20702, 20403, 20402, 20203, 20604, 7003, 20605, 20503, 20202, 20606})
    {
        Cast(caster, skill, {foes[0]});
        for (int i = 0; i < 40; ++i)
        {
            Fight(0.1f);
            look(true);
        }
    }
    // The set sorts by character code, so the capital of "Ice" comes before the small letters. A
    // visible beam or flying warhead would add its own name here.
    EXPECT_THAT(seen, testing::ElementsAre("Ice", "flakes", "flames", "flare", "flash", "mist", "sparks"))
        << "the marks of hits";
}

/// One that comes back from its pool waits and flies like the first time.
TEST_F(Warheads, WaitAsLongAsTheyAreToldEachTime)
{
    Cast(caster, 3001, {foes[0]});
    Fight(0.64f);
    ASSERT_EQ(GetFlying().size(), 1u);
    WarHead& first = *GetFlying()[0];
    Fight(7);
    ASSERT_EQ(Describe(), "1@740");
    // Set while the warhead lies in its pool, so the next cast takes it with a longer wait. Both
    // casts must hit at 1280; a wait that was not counted anew would make the second one differ.
    first.Get<TavGamePlay::AttackBehaviour>()->CastTime = 0.5f;
    for (int i = 0; i < 2; ++i)
    {
        Cast(caster, 3001, {foes[0]});
        Fight(8);
        EXPECT_EQ(Describe(), "1@1280") << i;
    }
}

/// From two places in turn, and in each fight from the first of them first.
TEST_F(Warheads, StartWhereItIsTheirTurn)
{
    // Shoots three times, a second apart, and notes the height at which each arrow starts. The two
    // places are set only at the end, so the first call, whose result is dropped, just prepares
    // the behaviour.
    const auto shoot = [&]
    {
        Client::Skill& skill = Cast(archer, 4002, {foes[3]});
        skill.EffectCount = 3;
        skill.EffectInterval = 1;
        std::string starts;
        bool wasFlying = false;
        for (int frame = 0; frame < 200; ++frame)
        {
            Fight(0.02f);
            const auto flying = GetFlying();
            // A start is a frame in which something flies after one in which nothing did. This
            // needs each arrow to be gone before the next one leaves.
            if (!flying.empty() && !wasFlying)
            {
                starts += flying[0]->GetNode().GetPosition().y > 1.5f ? "head " : "foot ";
            }
            wasFlying = !flying.empty();
        }
        TavGamePlay::SkillBehaviour& skillBehaviour = *archer.CurrentSkillBehaviour;
        skillBehaviour.MultiLaunchTransPath = {"Places/Head", "Places/Foot"}; // from the next time on
        skillBehaviour.Reset();
        Client::PoolManager::GetInstance().Store(&skillBehaviour.GetNode());
        Step();
        return starts;
    };
    shoot();
    // Three shots over two places end on the first of them. If the turn were carried over, the
    // next fight would begin with the foot.
    EXPECT_EQ(shoot(), "head foot head ");
    EXPECT_EQ(shoot(), "head foot head ");
}

/// A boomerang may lie at its owner's feet for a while; whoever comes near then is not hurt.
TEST_F(Warheads, LingerWhereTheyCameBackTo)
{
    Cast(caster, 20202, {foes[0]});
    Fight(0.7f);
    ASSERT_EQ(GetFlying().size(), 1u);
    WarHead& axe = *GetFlying()[0];
    Fight(3);
    ASSERT_TRUE(GetFlying().empty());
    const std::string hits = Describe();
    // It now lies there for 1 s, which is 50 frames of 0.02 s. The margin of 8 leaves room for the
    // last of its way back, which is also within 1.5 of the caster.
    axe.Get<TavGamePlay::AttackBehaviour>()->DestroyWarHeadTimePoint = 1;
    for (int i = 0; i < 2; ++i)
    {
        // The round before has moved him onto the boomerang, so he is put back out of its way.
        foes[3]->GetNode().SetPosition({0, 0, 9});
        Cast(caster, 20202, {foes[0]});
        int frames = 0; // that it lies there
        for (int frame = 0; frame < 300; ++frame)
        {
            Fight(0.02f);
            const auto flying = GetFlying();
            // The boomerang is near its caster on the way out as well. It leaves at 0.6 s, so the
            // first 60 frames, 1.2 s, are left out.
            if (!flying.empty() &&
                Distance(flying[0]->GetNode().GetPosition(), caster.GetNode().GetPosition()) < 1.5f &&
                frame > 60)
            {
                ++frames;
                foes[3]->GetNode().SetPosition(flying[0]->GetNode().GetPosition());
            }
        }
        EXPECT_NEAR(frames, 50, 8) << i;
        EXPECT_EQ(Describe(), hits) << i;
    }
}

// A beam is stretched along z to reach its target. If it kept that scale in the pool, its next use
// would begin with the wrong size.
TEST_F(Warheads, GoBackToTheirPoolsInTheirOwnSize)
{
    Cast(caster, 20402, {foes[3]}); // a beam as long as the way
    Fight(0.7f);
    ASSERT_EQ(GetFlying().size(), 1u);
    const Node& beam = GetFlying()[0]->GetNode();
    EXPECT_GT(beam.GetLocalScale().z, 3);
    Fight(3);
    EXPECT_TRUE(GetFlying().empty());
    EXPECT_EQ(beam.GetLocalScale(), Vector3(1));
}

TEST_F(Warheads, CircleTheirTargetWhereverItGoes)
{
    Cast(caster, 20403, {foes[0]});
    Fight(0.65f);
    ASSERT_EQ(GetFlying().size(), 1u);
    const Node& blades = GetFlying()[0]->GetNode();
    auto& settings = *blades.Get<TavGamePlay::AttackBehaviour>();
    // At 90 degrees a second a quarter turn takes 1 s, the time between the two measurements
    // below. The settings stay with the pooled warhead, so they are put back at the end.
    const Engine::Restore revolution(settings.RevolutionRotateType, Client::RotationTypes::Clockwise);
    const Engine::Restore speed(settings.RevolutionRotateSpeed, 90.0f);
    const Engine::Restore spin(settings.SelfRotateSpeed, 90.0f);
    foes[0]->GetNode().SetPosition({0, 0, 3});
    const auto getWay = [&] { return blades.GetPosition() - foes[0]->GetNode().GetPosition(); };
    Fight(0.5f);
    const Vector3 before = getWay();
    EXPECT_NEAR(std::hypot(before.x, before.z), 2, 0.01f); // as far as it was when they began
    const Vector3 front = blades.GetForward();
    foes[0]->GetNode().SetPosition({1, 0, 4});
    Fight(1);
    const Vector3 after = getWay();
    // A quarter clockwise, seen from above, takes (x, z) to (z, -x): an offset of (0, 2) becomes
    // (2, 0).
    EXPECT_NEAR(after.x, before.z, 0.01f); // a quarter further
    EXPECT_NEAR(after.z, -before.x, 0.01f);
    EXPECT_NEAR(blades.GetForward().x, front.z, 0.01f); // each about itself, too
    EXPECT_NEAR(blades.GetForward().z, -front.x, 0.01f);
}

// The target leaves the battle while the arrow is in the air. The arrow must neither stay there
// nor pick somebody else.
TEST_F(Warheads, EndWhereTheirTargetWas)
{
    Cast(archer, 4002, {foes[3]});
    Fight(0.7f);
    ASSERT_EQ(GetFlying().size(), 1u);
    foes[3]->StoreAvatar();
    Fight(1);
    EXPECT_TRUE(GetFlying().empty());
    EXPECT_TRUE(changes.empty()); // nor has it hit those on its way
}

// The first foe lies at z 5 on the way to the fourth at z 9 and must not stop the ray. In 0.7 s
// there is time for one hit only, as the next would come at 720.
TEST_F(Warheads, OfARayPassWhoeverHasFallen)
{
    foes[0]->SetActorToDead();
    Cast(caster, 20503, {foes[3]});
    Fight(0.7f);
    EXPECT_EQ(Describe(), "4@620");
}

/// Who was aimed at may be gone by the time that a shot is made.
TEST_F(Warheads, WithoutATargetHitNobody)
{
    for (const int skill : {3001, 7002, 20402, 20604, 20605, 20606})
    {
        Cast(caster, skill, {foes[0]});
        Fight(0.64f);
        ASSERT_EQ(GetFlying().size(), 1u) << skill;
        auto& settings = *GetFlying()[0]->Get<TavGamePlay::AttackBehaviour>();
        // A copy, taken before the warhead ends, so that it can be changed and used again
        // afterwards.
        TavGamePlay::AttackBehaviour::Shot shot = settings.GetShot();
        GetFlying()[0]->End();
        Fight(4);
        changes.clear();
        shot.target = nullptr;
        // The shot is started past the skill and the pool, so the node has to be switched on by
        // hand.
        settings.GetNode().SetActive(true);
        settings.StartPerforming(shot);
        Fight(8);
        EXPECT_TRUE(changes.empty()) << skill << ": " << Describe();
        EXPECT_TRUE(GetFlying().empty()) << skill;
    }
}

/// Beams and chains hang on their caster; what flies does not.
TEST_F(Warheads, EndWithTheSkillThatHoldsThem)
{
    // The second number is how many warheads are left right after the skill is stopped. 20604 and
    // 20605 are both chains, but only the first of them flies on its own.
    const std::pair<int, size_t> cases[] = {{20402, 0}, {20503, 0}, {20605, 0},
                                            {20606, 0}, {20604, 1}, {3001, 1}};
    for (const auto& [skill, left] : cases)
    {
        Cast(caster, skill, {foes[0]});
        Fight(0.64f);
        EXPECT_EQ(GetFlying().size(), 1u) << skill;
        caster.StopSkillAttack();
        EXPECT_EQ(GetFlying().size(), left) << skill;
        Fight(4);
    }
}

/// The server knows those that it steers by their number among the shots of a skill.
TEST_F(Warheads, AreGivenToTheServerWhereItDecides)
{
    auto& server = Engine::Node::Create("server").Add<Client::ServerBattleManager>();
    server.SetEnabled(false); // it has no battle that would go on
    const Engine::Restore there(Client::Services::serverBattleManager, Engine::Ref(&server));
    // Returns the numbers under which the shots of one cast were given to the server, and clears
    // them for the next call.
    const auto shoot = [&](int id)
    {
        Client::Skill& skill = Cast(archer, id, {foes[0]});
        skill.EffectCount = 3;
        skill.EffectInterval = 0.1f;
        Fight(2);
        std::vector<int> keys;
        for (const auto& [key, warHead] : server.GetField().GetBullets())
        {
            keys.push_back(key);
        }
        server.GetField().GetBullets().clear();
        return keys;
    };
    EXPECT_THAT(shoot(20302), testing::IsEmpty()); // the device decides
    Client::BattleTerms::Get().type = TavGamePlay::BattleTypes::PVP;
    EXPECT_THAT(shoot(20302), testing::ElementsAre(0, 1, 2));
    EXPECT_THAT(shoot(4002), testing::IsEmpty()); // an arrow finds its target alone
    EXPECT_TRUE(changes.empty());

    const auto castRay = [&]() -> const LineRenderer&
    {
        Cast(caster, 20503, {foes[0]});
        Fight(0.64f);
        const auto flying = GetFlying();
        const auto isRay = [](const WarHead* one) { return one->GetNode().Get<LineRenderer>() != nullptr; };
        return *(*std::ranges::find_if(flying, isRay))->GetNode().Get<LineRenderer>();
    };
    const auto measure = [](const LineRenderer& ray) { return Distance(ray.GetPoint(0), ray.GetPoint(1)); };
    const LineRenderer& first = castRay();
    EXPECT_LT(measure(first), 6);
    auto& settings = *first.GetNode().Get<TavGamePlay::AttackBehaviour>();
    // With a wait of 1 s the second ray has hit nobody yet at 0.64 s, so it must show its full
    // Length and not the short way to the foe from its last flight.
    const Engine::Restore waits(settings.CastTime, 1.0f);
    Fight(4);
    EXPECT_NEAR(measure(castRay()), settings.Length, 0.01f) << "it points at whom it hit the last time";
}

/// By the player's button: every warhead of that skill, once.
TEST_F(Warheads, AreDetonatedOnRequest)
{
    Cast(caster, 20203, {foes[3]});
    Fight(0.8f);
    ASSERT_EQ(GetFlying().size(), 1u);
    TavNotification::TavEventArgs arguments;
    const auto request = [&](int skillId, const Actor& by)
    {
        arguments.Set(TavNotification::EventKeys::SkillId, skillId);
        arguments.Set(TavNotification::EventKeys::ActorId, by.ActorId);
        TavNotification::NotificationCenter::GetInstance().PostNotification(
            TavNotification::Events::START_DETONATE_WARHEAD, nullptr, &arguments);
    };
    // Both the skill and the actor have to match. The first request has the wrong skill, the
    // second the wrong actor.
    request(20202, caster);
    request(20203, archer); // who has cast the same
    EXPECT_EQ(GetFlying().size(), 1u);
    WarHead* const warHead = GetFlying()[0];
    // No frame passes before the next check: the warhead has to end during the notification
    // itself.
    request(20203, caster);
    EXPECT_TRUE(GetFlying().empty());
    warHead->DestoryWarHead(Vector3(0), true, 0); // once too often
    Fight(2);
    EXPECT_TRUE(changes.empty());
}

} // namespace
