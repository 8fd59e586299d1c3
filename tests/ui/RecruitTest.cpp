/*
 * Drives a HeroDrunbySceneUI through whole recruit shows against packed prefabs and tables built
 * in the fixture. Each test calls StartYouShow with a hero id, steps the world in fixed slices
 * through Wait, then looks at node activity, positions and the finished counter that OnFinish
 * raises. Together they cover the timing of one show, restarts and deactivation midway, clearing
 * of greetings between heroes, and a model that cannot be loaded.
 */
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/records/StaticConfigManager.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "client/ui/home/HeroDrunbySceneUI.h"
#include "engine/animation/TransformTween.h"
#include "engine/physics/CapsuleCollider.h"
#include "tests/support/PackedContent.h"
#include "tests/support/Tables.h"

namespace RecruitTest
{

using namespace Client;
using namespace Engine;

/// A stage, and heroes who are capsules: number 1 is tall, number 2 has no model.
class Recruiting : public Testing::PackedContent
{
protected:
    Recruiting()
    {
        AddFile("templates/Models/Tall.prefab",
                R"({"name": "Tall", "components": [{"type": "Engine.CapsuleCollider", "height": 3.4}]})");
        AddFile(
            "templates/Skills/Greeting.prefab",
            R"({"name": "Greeting", "components": [{"type": "TavGamePlay.ShortRangeSkill", "TimeOfOutput": 1,
                    "SkillTimeLine": [{"TimePoint": 0, "Event": {"Type": "TriggerAnimation", "AniTriggerName": "Recruit"}}]}]})");
        Pack();
        // Hero 2 points at Models/Gone.prefab, which is never added above, so its load finds
        // nothing. Only hero 3 has a drunbyActionPath and so a greeting.
        Testing::LoadTables(
            {{"hero_character", R"([{"id": 1, "initialId": 101, "highModelURL": "Models/Tall.prefab"},
                                                    {"id": 3, "initialId": 101, "highModelURL": "Models/Tall.prefab", "drunbyActionPath": ["Skills/Greeting.prefab"]},
                                                    {"id": 2, "initialId": 101, "highModelURL": "Models/Gone.prefab"}])"},
             {"hero_base", R"([{"id": 101, "cid": 1, "scalingSize": 1}])"}});
        StaticConfigManager::GetInstance().InitConfigData(); // other tests have other heroes
        const auto make = [this](const char* name) { return &Node::Create(name, &stage); };
        show.HeroPoint = make("point");
        show.TransfromPoint = make("rest");
        show.TransfromPoint->SetLocalPosition({1, 0, 0});
        show.Room = make("room");
        show.HaloEffect = make("halo");
        show.BirthEffect = make("birth");
        show.UpStarOrQualityEffect = make("opening");
        show.Leaves = {make("leaf")};
        show.TweenTransform = show.HeroPoint->Add<TransformTween>();
        show.TweenTransform->to = make("end");
        show.TweenTransform->duration = 0.5f;
        show.WaitBirthTime = 1;
        show.WaitEffectTime = 1;
        show.OnFinish = Delegate<void()>(ToValue(std::function<void()>([this] { ++finished; })).AsFunction());
    }
    // OnFinish captures this, so the world ends here, while finished and the other members still
    // exist.
    ~Recruiting() override { world.reset(); }

    // One step is 0.02 seconds, so Wait(0.5f) makes 25 steps. Rounding keeps a quotient that falls
    // just under a whole number from losing a step.
    void Wait(float seconds) { Step(static_cast<int>(std::lround(seconds / 0.02f))); }
    bool IsShown() const { return show.Hero && show.Hero->IsActive(); }

    // Must stay declared before show, whose initializer adds its component to this node.
    Node& stage = Node::Create("stage");
    HeroDrunbySceneUI& show = stage.Add<HeroDrunbySceneUI>();
    int finished = 0;
};

TEST_F(Recruiting, AHeroComesAndTheScriptsHearOfTheEnd)
{
    show.StartYouShow(1);
    Wait(0.5f);
    EXPECT_TRUE(show.Room->IsActive() && show.HaloEffect->IsActive() && show.Leaves[0]->IsActive());
    EXPECT_FALSE(IsShown());
    Wait(1);
    EXPECT_TRUE(IsShown()); // one whom the player knows
    // The collider is 3.4 high and scalingSize is 1; a scale of 0.5 brings the hero to a height of
    // 1.7.
    EXPECT_EQ(show.Hero->GetLocalScale(), Vector3(0.5f));
    EXPECT_EQ(show.HeroPoint->GetLocalPosition(), Vector3(1, 0, 0));
    Wait(3.2f); // nothing greets: two seconds, and a little rest
    EXPECT_LT(show.HeroPoint->GetLocalPosition().x, 1);
    EXPECT_EQ(finished, 0);
    Wait(0.6f);
    EXPECT_EQ(finished, 1);

    const Ref<Node> model = show.Hero;
    show.IsNewHero = true;
    show.StartYouShow(1);
    EXPECT_EQ(show.HeroPoint->GetLocalPosition(), Vector3(1, 0, 0));
    // A new hero takes both waits, 1 + 1 = 2 seconds, so he is still hidden at 1.9 and visible by
    // 2.4. The known hero above was there by 1.5.
    Wait(1.9f);
    EXPECT_FALSE(IsShown() || show.HaloEffect->IsActive());
    Wait(0.5f);
    EXPECT_TRUE(IsShown());
    EXPECT_EQ(show.Hero, model); // is loaded once
}

TEST_F(Recruiting, TheLatestOneEndsTheOthers)
{
    show.StartYouShow(1);
    show.StartYouShow(1); // while the model still loads
    Wait(2);
    show.StartYouShow(1);
    Wait(10);
    // Three starts give one finish, because each start drops the run before it. Ten seconds is
    // ample, as a full run ends before 5.3.
    EXPECT_EQ(finished, 1);
    EXPECT_EQ(show.HeroPoint->GetChildCount(), 1u);

    show.StartYouShow(1);
    Wait(1);
    stage.SetActive(false);
    // IsActiveSelf is needed here: under an inactive stage IsActive would be false whatever the
    // effect's own flag says.
    EXPECT_FALSE(show.UpStarOrQualityEffect->IsActiveSelf());
    stage.SetActive(true);
    Wait(10);
    // Switching the stage off ends the run for good; switching it on again does not resume it, so
    // the count stays at 1.
    EXPECT_EQ(finished, 1);
}

TEST_F(Recruiting, EachGreetingGoesWithItsHero)
{
    Services::battleManager = stage.Add<TavGamePlay::BattleManager>(); // whose clock he keeps to
    const auto count = [] { return Node::FindComponents<TavGamePlay::SkillBehaviour>().size(); };
    // The second round shows that a repeat replaces the greeting instead of adding another. Hero 1
    // then has none, and the count drops to 0.
    for (int i = 0; i < 2; ++i)
    {
        show.StartYouShow(3);
        Wait(2.5f);
        EXPECT_EQ(count(), 1u) << i;
    }
    show.StartYouShow(1);
    Wait(2.5f);
    EXPECT_EQ(count(), 0u);
}

TEST_F(Recruiting, OneWithoutAModelStillEnds)
{
    show.StartYouShow(2);
    Wait(10);
    EXPECT_EQ(finished, 1);
}

} // namespace RecruitTest
