/*
 * Performs skills frame by frame on a small stage of bare nodes, with no model files or real
 * battle, and checks what their timelines do. A test fills the timelines of the shared behaviour,
 * starts it for the caster, steps the engine in frames of mostly 0.1 s and looks up the effects by
 * name. The fixture must have its tables loaded before a skill is made from them. Further tests
 * cover dice, previews, held poses and cool-downs, and the last one a list of vectors that needs
 * none of this.
 */
#include "client/actors/Actor.h"
#include "client/assets/PoolManager.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/render/looks/ParticleScaler.h"
#include "client/skills/performing/BetterVec3List.h"
#include "client/skills/performing/BossSkillBehaviour.h"
#include "client/skills/performing/ShortRangeSkill.h"
#include "engine/animation/Animator.h"
#include "engine/animation/AnimatorController.h"
#include "engine/scene/Template.h"
#include "tests/support/PackedContent.h"
#include "tests/support/Tables.h"

#include <numeric>

namespace
{

using namespace Engine;
using Client::PoolManager;
using Client::Services;
using TavGamePlay::Actor;
using TavGamePlay::SkillBehaviour;
using TavGamePlay::SkillEventTypes;
using TavGamePlay::SkillTimePoint;
using TavGamePlay::SkillTypes;
using States = SkillBehaviour::SkillStates;

/// Somebody performs a skill all alone, whose events show effects of different names.
class SkillTimeline : public Testing::PackedContent
{
protected:
    // The nodes below already exist when this body runs, since member initializers come first.
    // Within it the order matters: the tables are loaded, then the configuration is read from
    // them, and only then can a skill be made by its id.
    SkillTimeline()
    {
        for (const char* name : {"a", "b", "c", "song"})
        {
            AddFile(std::string("templates/") + name + ".prefab", R"({"name": "effect"})");
        }
        Pack();
        Testing::LoadTables({{"skill_base", R"([{"id": 1, "effectCount": 1},
            {"id": 2, "specialArgs": [[4], [3], [2], [0]]},
            {"id": 3, "releaseType": 2, "initTime": 4, "cdTime": 9}])"}});
        Client::StaticConfigManager::GetInstance().InitConfigData();
        skill = Client::InstanceDataObject::Make<Client::Skill>(1);
        Services::clientBattleManager = Node::Create("client battle").Add<TavGamePlay::ClientBattleManager>();
        battle.type = TavGamePlay::BattleTypes::PVE;
        caster.Avatar = Node::Create("model", &caster.GetNode());
    }

    // The template and the node it creates bear the same name, so that IsShown can ask both the
    // scene and the pool with one string.
    static Held<Template> Effect(const std::string& name)
    {
        return Template::Parse(name, R"({"name": ")" + name + R"("})");
    }
    // With 0 seconds the effect doesn't end by itself, so it stays until the performance takes it
    // away.
    static SkillTimePoint Show(float time, const std::string& name, float seconds = 0.1f)
    {
        SkillTimePoint point;
        point.TimePoint = time;
        point.Event.Type = SkillEventTypes::PlayParticleFX;
        point.Event.ParticleFXTemplate = Effect(name);
        point.Event.IsDestroyed = seconds > 0;
        point.Event.DestroyTime = seconds;
        return point;
    }
    static bool IsShown(const std::string& name)
    {
        // A parked node may still be found by name, so the pool is asked as well. One idle copy is
        // enough to make this false, even if a second copy were on the field; show each name only
        // once at a time.
        const Node* node = Node::Find(name);
        return node != nullptr && PoolManager::GetInstance().CountIdle(name) == 0;
    }
    void Start()
    {
        behaviour.InitAttackerData(caster);
        behaviour.StartPerforming(*skill, {});
    }
    /// The first frame, of 0.1 s each, in which it is there.
    std::map<std::string, int> Perform(int frames)
    {
        std::map<std::string, int> first;
        Start();
        // Frame 0 is looked at before any step, so it holds what the start itself has shown. One
        // step more than the number of frames is made in all.
        for (int frame = 0; frame <= frames; ++frame)
        {
            for (const char* name : {"a", "b", "c", "song"})
            {
                if (IsShown(name))
                {
                    first.try_emplace(name, frame);
                }
            }
            Step(1, 0.1f);
        }
        return first;
    }

    // These are created in the order they stand here, before the constructor's body; the skill
    // stays null until the body makes it.
    PoolManager& pools = Node::Create("pools").Add<PoolManager>();
    TavGamePlay::BattleManager& battle = Node::Create("battle").Add<TavGamePlay::BattleManager>();
    Actor& caster = Node::Create("caster").Add<Actor>();
    SkillBehaviour& behaviour = Node::Create("skill").Add<TavGamePlay::ShortRangeSkill>();
    std::shared_ptr<Client::Skill> skill;
};

TEST_F(SkillTimeline, PlaysItsEventsOnTime)
{
    behaviour.SkillType = SkillTypes::DirectOneShot;
    behaviour.TimeOfOutput = 1;
    // An event comes with the first frame that reaches its time, so 0.25 s means frame 3. Equal
    // times form one group and appear together, as b and c do.
    behaviour.SkillTimeLine = {Show(0, "a"), Show(0.25f, "b"), Show(0.25f, "c"), Show(0.26f, "song")};
    // One group a frame, so the last one comes a frame later than its time.
    EXPECT_EQ(Perform(12), (std::map<std::string, int>{{"a", 0}, {"b", 3}, {"c", 3}, {"song", 4}}));
    EXPECT_EQ(behaviour.GetState(), States::Finished);
}

TEST_F(SkillTimeline, SingsFirstAndDropsWhatComesTooLate)
{
    behaviour.SkillType = SkillTypes::SingOneShot;
    // Singing ends with the first frame past 0.55 s, which is frame 6. The clock of the output
    // starts again there, and 0.15 s takes two more frames, hence 8. The event at 0.7 s lies
    // beyond the singing and is dropped.
    behaviour.TimeOfSing = 0.55f;
    behaviour.TimeOfOutput = 1;
    behaviour.SingTimeLine = {Show(0.2f, "song"), Show(0.7f, "c")};
    behaviour.SkillTimeLine = {Show(0.15f, "a")};
    EXPECT_EQ(Perform(12), (std::map<std::string, int>{{"song", 2}, {"a", 8}})); // 0.6 s, and 0.15 s on
}

TEST_F(SkillTimeline, StandsStillDuringAStory)
{
    behaviour.SkillType = SkillTypes::DirectOneShot;
    behaviour.TimeOfOutput = 1;
    behaviour.SkillTimeLine = {Show(0.1f, "a")};
    // The phase is entered before the start, so the clock never leaves 0; otherwise the effect
    // would be there at frame 1.
    battle.phase.Enter(TavGamePlay::BattleStates::StoryMode);
    EXPECT_TRUE(Perform(5).empty());
    EXPECT_EQ(behaviour.GetTimeCounter(), 0);
}

TEST_F(SkillTimeline, AStopAtAnyMomentEndsItAndGivesAllBack)
{
    behaviour.SkillType = SkillTypes::SingOneShot;
    behaviour.TimeOfSing = 0.3f;
    behaviour.TimeOfOutput = 0.5f;
    behaviour.SingTimeLine = {Show(0, "song", 0)};
    behaviour.SkillTimeLine = {Show(0, "a", 0), Show(0.2f, "b", 0)};
    // Stops fall before the first frame, into the singing, into the output and, as 0.3 + 0.5 s are
    // over by then, after the end. Even there the state becomes Interrupted. Each round starts the
    // same behaviour again, so a stopped one must be fit for reuse.
    for (int frames = 0; frames < 12; ++frames)
    {
        Start();
        Step(frames, 0.1f);
        behaviour.StopSkillAttack();
        behaviour.StopSkillAttack(); // once too often
        EXPECT_EQ(behaviour.GetState(), States::Interrupted);
        Step(10, 0.1f);
        for (const char* name : {"song", "a", "b"})
        {
            EXPECT_FALSE(IsShown(name)) << name << " after " << frames;
        }
    }
}

/// On whoever casts, only the particles do so.
TEST_F(SkillTimeline, AnEffectGrowsWithWhomItIsShownOn)
{
    Actor& target = Node::Create("target").Add<Actor>();
    target.Avatar = Node::Create("giant", &target.GetNode());
    target.Avatar->SetLocalScale(Vector3(2));
    caster.Avatar->SetLocalScale(Vector3(3));
    // Only this effect has a scaler; the plain one has to keep its size in both rounds.
    const auto scaled = Template::Parse("b", R"({"name": "b", "components": [{"type": "ParticleScaler"}]})");
    behaviour.SkillType = SkillTypes::DirectOneShot;
    behaviour.TimeOfOutput = 1;
    for (const auto& [type, size] : {std::pair(SkillEventTypes::PlayParticleFXAtTarget, 2.0f),
                                     std::pair(SkillEventTypes::PlayParticleFX, 1.0f)})
    {
        behaviour.SkillTimeLine = {Show(0, "a", 0), Show(0, "b", 0)};
        behaviour.SkillTimeLine[1].Event.ParticleFXTemplate = scaled;
        for (SkillTimePoint& point : behaviour.SkillTimeLine)
        {
            point.Event.Type = type;
        }
        behaviour.InitAttackerData(caster);
        behaviour.StartPerforming(*skill, {target});
        Step();
        ASSERT_TRUE(IsShown("a") && IsShown("b"));
        EXPECT_EQ(Node::Find("a")->GetLocalScale().x, 1);
        EXPECT_EQ(Node::Find("b")->GetLocalScale().x, size);
        // At the target, node and particles both take its 2. On the caster the node stays at 1 and
        // the particles alone take his 3.
        EXPECT_EQ(Node::Find("b")->Get<Client::ParticleScaler>()->ParticleScale, size == 1 ? 3 : 2);
        // Nodes are found by name, so the effects of this round have to be gone before the next
        // one looks for its own.
        behaviour.Reset();
        Step();
    }
}

TEST_F(SkillTimeline, AGamblersDiceTurnAWheelOfTwelve)
{
    // The node stays inactive until both components are on it, so neither wakes up without the
    // other.
    Node& node = Node::Create("dice", nullptr, false);
    auto& gambler = node.Add<TavGamePlay::GamblerSkillBehaviour>();
    auto& performing = node.Add<TavGamePlay::ShortRangeSkill>();
    node.SetActive(true);
    skill = Client::InstanceDataObject::Make<Client::Skill>(2);
    performing.InitAttackerData(caster);
    std::vector<int> slots{1};
    for (int cast = 0; cast < 40; ++cast)
    {
        performing.StartPerforming(*skill, {});
        const auto& dice = gambler.GetDice();
        ASSERT_EQ(dice.size(), 3u);
        const int sum = std::accumulate(dice.begin(), dice.end(), 0);
        // Slots run from 1 to 12 and carry over from cast to cast. The 120 keeps the left side of
        // % from going negative when the sum does: from slot 2 a sum of -5 gives 116 % 12 + 1,
        // which is 9.
        slots.push_back((slots.back() + sum - 1 + 120) % 12 + 1);
        ASSERT_EQ(gambler.GetDiceFlag(), slots.back());
        // The bullet starts one unit from the target, 30 degrees further round for each slot,
        // counted from +z towards +x: slot 4 lies at (1, 0, 0).
        const Vector3 way = gambler.GetBulletPos({5, 0, 5}) - Vector3(5, 0, 5);
        const float degrees = static_cast<float>(slots.back() - 1) * 30;
        EXPECT_NEAR(way.x, std::sin(degrees * Radians), 1e-4);
        EXPECT_NEAR(way.z, std::cos(degrees * Radians), 1e-4);
    }
    EXPECT_GT(std::set<int>(slots.begin(), slots.end()).size(), 8u); // negative dice too
}

/// Neither has an actor, nor the skill a record.
TEST_F(SkillTimeline, IsPreviewedAtWhoeverStandsThere)
{
    Node& node = Node::Create("preview", nullptr, false);
    auto& gambler = node.Add<TavGamePlay::GamblerSkillBehaviour>();
    auto& performing = node.Add<TavGamePlay::ShortRangeSkill>();
    performing.SkillType = SkillTypes::DirectOneShot;
    performing.TimeOfOutput = 1;
    performing.SkillTimeLine = {Show(0.1f, "a", 0)};
    node.SetActive(true);
    Node& target = Node::Create("target");
    performing.InitActorDataForRelax(Node::Create("hero"));
    performing.AttackTargets.emplace_back(target);
    performing.StartPerformingForEditor();
    EXPECT_EQ(gambler.GetDice().size(), 3u);
    ASSERT_EQ(performing.GetLockedTargets().size(), 1u);
    // The target began as a bare node; the performance has given it the actor, with a hero, that
    // is found here.
    EXPECT_EQ(performing.GetLockedTargets()[0].Get(), target.Get<Actor>());
    EXPECT_EQ(target.Get<Actor>()->Hero->GetHP(), 100);
    Step(3, 0.1f);
    EXPECT_TRUE(IsShown("a"));

    // The same component now serves a real cast, and the dice of the preview must not linger.
    performing.InitAttackerData(caster);
    performing.StartPerforming(*skill, {});
    EXPECT_TRUE(gambler.GetDice().empty()); // its record has none
}

/// As long as the skill says; at home, where there is none, ten seconds.
TEST_F(SkillTimeline, APoseIsHeldUntilItsTimeIsOver)
{
    Node& model = Node::Create("hero", nullptr, false);
    auto& animator = model.Add<Animator>();
    // The pose names only Hold. Nothing here sets Hold_stop, so the performance has to derive that
    // name and trigger it, or the model would never return to Idle.
    animator.SetController(AnimatorController::Parse("poses", R"({
        "parameters": {"Idle": "trigger", "Cast": "trigger", "Hold": "trigger", "Hold_stop": "trigger"},
        "clips": [{"name": "Still", "length": 1, "loop": true}],
        "layers": [{"name": "Base", "start": "Idle", "states": [
            {"name": "Idle", "clip": "Still", "transitions": [{"to": "Hold", "when": {"Hold": "set"}}]},
            {"name": "Hold", "clip": "Still", "transitions": [{"to": "Idle", "when": {"Hold_stop": "set"}}]}]}]})"));
    model.SetActive(true);
    SkillTimePoint pose;
    pose.Event.Type = SkillEventTypes::TriggerAnimation;
    pose.Event.AniTriggerName = "Cast";
    pose.Event.ContinueAniTriggerName = "Hold";
    behaviour.SkillType = SkillTypes::DirectOneShot;
    behaviour.TimeOfOutput = 1;
    behaviour.SkillTimeLine = {pose};
    const auto isHeld = [&] { return animator.GetCurrentState().name == "Hold"; };
    behaviour.InitActorDataForRelax(model);
    behaviour.StartPerformingForRelax();
    Step(2, 0.1f);
    // The clip has no event of its own, so the attack frame is given by hand.
    behaviour.StartMultiSkillAttack(); // as its clip says
    // The output was over after 1 s, yet the pose goes on. 95 frames end just short of ten seconds
    // and 10 more pass them, whether one counts from the start or from the attack frame.
    Step(95, 0.1f);
    EXPECT_TRUE(isHeld());
    Step(10, 0.1f);
    EXPECT_FALSE(isHeld());
}

TEST_F(SkillTimeline, ABattlesFirstCoolDownHasItsOwnLength)
{
    const auto small = Client::InstanceDataObject::Make<Client::Skill>(3);
    small->InitSkillData(caster.ActorId);
    // True takes the record's initTime of 4, false its cdTime of 9.
    small->SetToCDState(true);
    EXPECT_EQ(small->LeftCD, 4);
    small->SetToCDState(false);
    EXPECT_EQ(small->LeftCD, 9);
}

TEST(BetterVec3List, KeepsItsOrder)
{
    TavGamePlay::BetterVec3List list;
    for (const float x : {3.0f, 1.0f, 2.0f})
    {
        list.Add(Vector3(x));
    }
    EXPECT_GE(list.GetCapacity(), 32u);
    list.Insert(1, Vector3(9));
    list.Insert(7, Vector3(0)); // outside: at the end
    EXPECT_EQ(list.ToArray(), (std::vector{Vector3(3), Vector3(9), Vector3(1), Vector3(2), Vector3(0)}));
    EXPECT_TRUE(list.Remove(Vector3(9)));
    // An index must lie from 0 to 3 here, as four are left. Since || stops at the first true, a
    // removal that wrongly succeeded would also skip the others.
    EXPECT_FALSE(list.Remove(Vector3(9)) || list.RemoveAt(-1) || list.RemoveAt(4));
    // The comparison returns a difference and not a bool: below zero means that a comes first.
    list.Sort([](Vector3 a, Vector3 b) { return a.x - b.x; });
    EXPECT_EQ(list.ToArray(), (std::vector{Vector3(0), Vector3(1), Vector3(2), Vector3(3)}));
    EXPECT_EQ(list.Pop(), Vector3(3));
    list.Clear();
    // An empty list gives a zero vector, which can't be told from a stored one.
    EXPECT_EQ(list.Pop(), Vector3(0));
}

} // namespace
