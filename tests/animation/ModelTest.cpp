#include "engine/animation/Animator.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/io/Files.h"
#include "engine/scene/AssetReader.h"
#include "engine/scene/AssetSource.h"
#include "engine/scene/Template.h"
#include "tests/support/DrawnWorld.h"

using namespace Engine;

namespace
{

class ModelTest : public Testing::DrawnWorld
{
protected:
    ModelTest()
    {
        AssetSource::Set(
            [](const std::string& path, const Class& wanted) -> std::shared_ptr<Asset>
            {
                const auto bytes = Files::Read(std::filesystem::path(SOURCE_FOLDER) / "content" / path);
                return bytes ? AssetReader::Read(wanted, path, *bytes) : nullptr;
            });
    }
    ~ModelTest() override { AssetSource::Set({}); }
};

TEST_F(ModelTest, Show)
{
    Add<Light>("sun").GetNode().SetEuler({45, -35, 0});
    RenderSettings::skybox = MakeAsset<Material>("sky", std::string("Scene/Sky"));
    auto& ground = Add<MeshRenderer>("ground", {0, -0.05f, 0});
    ground.SetMesh(Mesh::Cube());
    auto material = MakeAsset<Material>("material", std::string("Scene/Lit"));
    material->SetColor("_Color", {0.55f, 0.6f, 0.5f, 1});
    ground.SetMaterial(material);
    ground.GetNode().SetLocalScale({60, 0.1f, 60});
    auto& camera = Add<Camera>("camera", {0, 7.5f, -13});
    camera.GetNode().SetEuler({26, 0, 0});
    camera.fieldOfView = 30;
    const char* env = getenv("SHOW");
    const std::string only = env ? env : "";
    const std::pair<const char*, float> shown[] = {{"Idle", 0.2f}, {"Run", 0.0f}, {"Run", 0.25f}, {"Attack", 0.35f}, {"Attack", 0.55f}, {"Skill", 0.42f}, {"BeHit", 0.3f}, {"Stun", 0.3f}, {"Birth", 0.1f}, {"Death", 0.45f}, {"Death", 1.0f}};
    int i = 0;
    Display::SetSize(1600, 900);
    ASSERT_TRUE(Display::OpenHeadless(1600, 900));
    for (const auto& [state, time] : shown)
    {
        const auto model = AssetSource::Find<Template>("templates/Models/" + only + ".prefab");
        Node& node = model->Instantiate({-4.6f + 2.3f * (i % 5), 0, i / 5 * -3.0f + 4}, FromEuler({0, 180.0f + 35, 0}));
        auto& animator = *node.Get<Animator>();
        animator.speed = 0;
        animator.Play(state, 0, time);
        ++i;
    }
    Step(3);
    EXPECT_EQ(log, std::vector<std::string>());
    EXPECT_TRUE(Display::SavePicture("/tmp/show" + only + ".png"));
}

} // namespace
