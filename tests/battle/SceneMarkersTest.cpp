/*
 * Checks that components which mark places and parts of a scene find the nodes they refer to. One
 * test loads a scene from JSON and follows names and paths to its nodes; the other builds a camera
 * and a model by hand, lets a ComponentLocator collect body parts and shadow casters, and then
 * adds and deletes the shadows. The render agent's slots for shadow casters are reached through
 * static calls, so the second test can watch them from outside the locator.
 */
#include "client/actors/ComponentLocator.h"
#include "client/battle/BattleLocators.h"
#include "client/battle/WayPoints.h"
#include "client/render/pipeline/LumoplayL6RenderMasterControl.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/physics/CapsuleCollider.h"
#include "tests/support/SteppedWorld.h"

using namespace Client;

namespace
{

class SceneMarkers : public Testing::SteppedWorld
{
};

TEST_F(SceneMarkers, PathsComeFromTheSceneWithTheirPoints)
{
    // Paths and WPGo give bare names of child nodes, while the boss location is an absolute path
    // into the other branch.
    LoadScene(R"({"nodes": [
        {"name": "path_list", "components": [{"type": "BattlePathsBehaviour", "Paths": ["first"]}], "children": [
            {"name": "first", "components": [{"type": "WayPointsBehaviour", "WayPointsList": [
                {"WPGo": "start", "NeedFormation": true}, {"WPGo": "end", "FormationType": "Formation_221"}]}],
             "children": [{"name": "start", "position": [1, 0, 0]}, {"name": "end", "position": [9, 0, 0]}]}]},
        {"name": "bosses", "components": [{"type": "BossLocations", "Locations": [{"Index": 1, "Location": "/path_list/first/end"}]}]}]})");
    // Compared with an empty list, so that a failure prints the messages.
    EXPECT_EQ(log, std::vector<std::string>());
    const auto& paths = Engine::Node::Find("path_list")->Get<BattlePathsBehaviour>()->Paths;
    ASSERT_EQ(paths.size(), 1u);
    EXPECT_TRUE(paths[0]->WayPointsList[0].NeedFormation);
    EXPECT_EQ(paths[0]->WayPointsList[1].WPGo->GetPosition().x, 9);
    EXPECT_EQ(paths[0]->WayPointsList[1].FormationType, BattleFormations::Formation_221);
    // The location given with Index 1 is expected at place 0.
    EXPECT_EQ(Engine::Node::Find("bosses")->Get<BossLocations>()->Bosses()[0]->GetName(), "end");
}

TEST_F(SceneMarkers, AModelsPartsAndShadowsAreFound)
{
    using Picture = TavRender::LumoplayRenderMasterControlAgent;
    // Created inactive and switched on once its three components are attached, so each finds the
    // others there when the node becomes active.
    auto& camera = Engine::Node::Create("camera_main", nullptr, false);
    camera.Add<Engine::Camera>();
    camera.Add<TavRender::LumoplayL6RenderMasterControl>();
    camera.Add<Picture>();
    camera.SetActive(true);
    auto& model = Engine::Node::Create("model");
    auto& locator = model.Add<ComponentLocator>();
    auto& body = model.Add<Engine::CapsuleCollider>();
    body.center.y = 0.5f;
    body.radius = 0.4f;
    auto& bones = Engine::Node::Create("bones", &model);
    Engine::Node::Create("head", &bones);
    // Shares its name with the node above but lies one level deeper, to settle which of the two
    // the locator keeps.
    auto& head = Engine::Node::Create("head", &Engine::Node::Create("neck", &bones));
    Engine::Node::Create("sword", &bones).Add<Engine::MeshRenderer>();
    Engine::Node::Create("skin", &bones).Add<Engine::SkinnedMeshRenderer>();
    Engine::Node::Create("hidden", &bones, false).Add<Engine::MeshRenderer>();
    locator.CollectBodyPartsLocator(model);
    locator.CollectShadowCasters();
    EXPECT_EQ(locator.BodyPartsLocator[1], &head); // the last one met

    const auto findFreeSlot = []
    {
        auto& other = Engine::Node::Create("other");
        // The caster is added just to learn which slot it gets and is deleted at once, so that the
        // probe doesn't occupy a slot itself.
        const int id = Picture::AddPlanarShadowCaster(other.Add<Engine::MeshRenderer>(), &other, false, 1, 1);
        Picture::DeletePlanarShadowCaster(id);
        return id;
    };
    locator.AddAvatarShadow();
    // Slots count from 0: two shadows take 0 and 1, and the probe gets 2. A shadow for the hidden
    // renderer would make it 3.
    EXPECT_EQ(findFreeSlot(), 2) << "the skin and the sword have theirs, what is hidden has none";
    locator.DeleteAvatarShadow();
    EXPECT_EQ(findFreeSlot(), 0);
}

} // namespace
