/*
 * Loads a real scene once per tier and checks which children of its dressing container stay active
 * after the console has been told the tier. Each round loads the scene anew, so no tier sees what
 * the one before switched.
 */
#include "client/render/pipeline/SceneRenderingControllerConsole.h"
#include "engine/scene/Scenes.h"
#include "tests/support/Content.h"
#include "tests/support/SteppedWorld.h"

namespace
{

using TavRender::SceneRenderingControllerConsole;
using Tiers = SceneRenderingControllerConsole::SceneRenderingControllerTiers;

class SceneDressing : public Testing::SteppedWorld
{
protected:
    Testing::Content content;
};

TEST_F(SceneDressing, IsWhatTheSettingAllows)
{
    const std::pair<Tiers, std::vector<std::string>> cases[] = {
        {Tiers::Tier0, {"All"}}, {Tiers::Tier1, {"Few"}}, {Tiers::Tier2, {}}};
    for (const auto& [tier, wanted] : cases)
    {
        Engine::Scenes::Load("BattleForest");
        // A load takes effect in the next step, so the container can only be looked up after it.
        Step();
        const Engine::Node* const dressings = Engine::Node::Find("SceneRenderingControllerContainer");
        ASSERT_NE(dressings, nullptr);
        auto& console = *dressings->Get<SceneRenderingControllerConsole>();
        // Index 1 points past the scene's single entry and must do no harm; the call with 0 does
        // the switching.
        console.EnableSceneRenderingController(tier, 1); // the scene has one
        console.EnableSceneRenderingController(tier, 0);
        std::vector<std::string> shown;
        for (const Engine::Node* child : dressings->GetChildren())
        {
            if (child->IsActive())
            {
                shown.push_back(child->GetName());
            }
        }
        EXPECT_EQ(shown, wanted) << static_cast<int>(tier);
    }
}

} // namespace
