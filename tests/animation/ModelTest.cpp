/*
 * Plays the animations of fighter models and checks the calls that their clips make and how they
 * look in mid-clip. Each model is instantiated from its template and gets a Receiver on the
 * animator's own node, which notes the calls by name. One test sets triggers and parameters on the
 * Animator, steps the world, and compares the noted calls and the current state. The other holds
 * three models still at chosen moments and compares the drawn picture with a stored one.
 */
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/scene/AssetSource.h"
#include "engine/scene/Template.h"
#include "tests/support/Content.h"
#include "tests/support/DrawnWorld.h"

namespace ModelTest
{

using namespace Engine;

/// Takes the calls that a fighter's clips make in a battle.
class Receiver : public Component
{
public:
    void OnActorBirth() { calls.push_back("birth"); }
    void OnAttackAnimationEvent() { calls.push_back("hit"); }
    void OnMultiAttackAnimationEvent() { calls.push_back("further hit"); }
    void OnActorHitRunStart() { calls.push_back("hit and run"); }
    void OnActorHitRunEnd() { calls.push_back("ran"); }
    void OnActorIntroduceStart() { calls.push_back("seen"); }
    void OnActorIntroduceEnd() { calls.push_back("introduced"); }
    void OnActorDead() { calls.push_back("dead"); }

    // Kept in the order in which the calls came, so that a test checks their sequence as well as
    // their number.
    std::vector<std::string> calls;
};

class Models : public Testing::DrawnWorld
{
protected:
    Models() : DrawnWorld(480, 270) {}

    static Animator& Add(const char* name, Vector3 position = {})
    {
        const auto model = AssetSource::Find<Template>(std::string("templates/Models/") + name + ".prefab");
        Node& node = model->Instantiate(position, FromEuler({0, 215, 0}));
        // Must be on the animator's node, because the tests reach it with animator.Get, and must
        // be there before the first step, or the birth call would find no one to note it.
        node.Add<Receiver>();
        return *node.Get<Animator>();
    }

    Testing::Content content;
};

TEST_F(Models, EveryFighterMakesTheCallsThatABattleWaitsFor)
{
    using Calls = std::vector<std::string>;
    for (const char* name : {"Knight", "Wolf", "Golem"})
    {
        Animator& animator = Add(name);
        const auto play = [&](const char* trigger)
        {
            animator.SetTrigger(trigger);
            Step(120);
            // Hands over the calls and leaves the list empty, so each expectation sees only what
            // its own 120 steps brought.
            return std::exchange(animator.Get<Receiver>()->calls, {});
        };
        animator.SetTrigger("BeHit"); // doesn't keep it from being born
        EXPECT_EQ(play("Idle"), Calls{"birth"}) << name;
        EXPECT_EQ(play("Attack01"), Calls{"hit"}) << name;
        EXPECT_EQ(play("Skill01"), (Calls{"hit", "further hit"})) << name;
        // With these two set, the trigger that gave a plain hit above puts the hit between the two
        // run calls and leaves the model in "Run".
        animator.SetFloat("Speed", 1);
        animator.SetBool("IsHitAndRun", true);
        EXPECT_EQ(play("Attack01"), (Calls{"hit and run", "hit", "ran"})) << name;
        EXPECT_EQ(animator.GetCurrentState().name, "Run") << name;
        animator.SetFloat("Speed", 0);
        EXPECT_EQ(play("Initial"), Calls{}) << name;
        EXPECT_EQ(play("Introduce"), (Calls{"seen", "introduced"})) << name;
        EXPECT_EQ(play("BeStun"), Calls{}) << name;
        EXPECT_EQ(animator.GetCurrentState().name, "Stun") << name;
        EXPECT_EQ(play("AbnormalEnd"), Calls{}) << name;
        EXPECT_EQ(animator.GetCurrentState().name, "Idle") << name;
        // Set before the trigger, so that the attack asked for in the same step has to give way:
        // "dead" comes and no "hit".
        animator.SetBool("Isdead", true);
        EXPECT_EQ(play("Attack01"), Calls{"dead"}) << name;
        animator.GetNode().Destroy();
    }
    EXPECT_EQ(log, Calls()); // no clip moves what its model does not have
}

TEST_F(Models, FightersInMidClip)
{
    Node& eye = Node::Create("eye");
    eye.SetPosition({0, 2.4f, -6.5f});
    eye.SetEuler({12, 0, 0});
    eye.Add<Camera>().fieldOfView = 40;
    Shine({45, -35, 0});
    RenderSettings::skybox = MakeAsset<Material>("sky", std::string("Scene/Sky"));

    const std::tuple<const char*, float, const char*, float> poses[] = {
        {"Knight", -1.9f, "Attack", 0.35f}, {"Wolf", -0.1f, "Run", 0.3f}, {"Golem", 1.7f, "Attack", 0.4f}};
    for (const auto& [name, x, state, time] : poses)
    {
        Animator& animator = Add(name, {x, 0, 0});
        // At speed 0 the step below draws the model without moving it on, so the picture shows
        // exactly the moment given to Play.
        animator.speed = 0;
        animator.Play(state, 0, time);
    }
    Step();
    ExpectPicture("animation", "fighters");
}

} // namespace ModelTest

// The names are plain strings, so the compiler does not notice when one of them no longer fits its
// method.
DESCRIBE(ModelTest::Receiver, Engine::Component)
{
    Method("OnActorBirth", &Self::OnActorBirth);
    Method("OnAttackAnimationEvent", &Self::OnAttackAnimationEvent);
    Method("OnMultiAttackAnimationEvent", &Self::OnMultiAttackAnimationEvent);
    Method("OnActorHitRunStart", &Self::OnActorHitRunStart);
    Method("OnActorHitRunEnd", &Self::OnActorHitRunEnd);
    Method("OnActorIntroduceStart", &Self::OnActorIntroduceStart);
    Method("OnActorIntroduceEnd", &Self::OnActorIntroduceEnd);
    Method("OnActorDead", &Self::OnActorDead);
}
