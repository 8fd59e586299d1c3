#include "engine/graphics/CommandBuffer.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/graphics/Texture2D.h"
#include "tests/support/DrawnWorld.h"

namespace SceneTest
{

using namespace Engine;

/// A post that bends: two bones, one above the other.
constexpr const char* Post = R"({
    "vertices": [-0.2,0,-0.2, 0.2,0,-0.2, 0.2,0,0.2, -0.2,0,0.2,
                 -0.2,1,-0.2, 0.2,1,-0.2, 0.2,1,0.2, -0.2,1,0.2,
                 -0.2,2,-0.2, 0.2,2,-0.2, 0.2,2,0.2, -0.2,2,0.2],
    "triangles": [[0,4,5,0,5,1, 1,5,6,1,6,2, 2,6,7,2,7,3, 3,7,4,3,4,0,
                   4,8,9,4,9,5, 5,9,10,5,10,6, 6,10,11,6,11,7, 7,11,8,7,8,4, 8,11,10,8,10,9]],
    "bones": [{"name": "low", "position": [0,0,0]}, {"name": "high", "position": [0,1,0]}],
    "weights": [[0,1],[0,1],[0,1],[0,1], [0,0.5,1,0.5],[0,0.5,1,0.5],[0,0.5,1,0.5],[0,0.5,1,0.5],
                [1,1],[1,1],[1,1],[1,1]]})";

class Scene : public Testing::DrawnWorld
{
protected:
    Scene()
    {
        camera = &Add<Camera>("camera", {0, 2.2f, -6});
        camera->GetNode().SetEuler({14, 0, 0});
        camera->fieldOfView = 40;
        Add<Light>("sun").GetNode().SetEuler({45, -35, 0});
        AddBox({-1.5f, 0.5f, 0}, {0.85f, 0.33f, 0.24f, 1});
        AddBox({1.5f, 0.5f, 1}, {0.25f, 0.55f, 0.85f, 1});
        Node& ground = AddBox({0, -0.05f, 0}, {0.62f, 0.66f, 0.6f, 1}).GetNode();
        ground.SetLocalScale({9, 0.1f, 9});
    }

    MeshRenderer& AddBox(Vector3 position, Color color)
    {
        auto& box = Add<MeshRenderer>("box", position);
        box.SetMesh(Mesh::Cube());
        box.SetMaterial(MakeMaterial("Scene/Lit", color));
        return box;
    }
    static Held<Material> MakeMaterial(const char* shader, Color color)
    {
        auto material = MakeAsset<Material>("material", std::string(shader));
        material->SetColor("_Color", color);
        return material;
    }
    SkinnedMeshRenderer& AddPost()
    {
        Node& model = Node::Create("post");
        Node& low = Node::Create("low", &model);
        Node& high = Node::Create("high", &low);
        high.SetLocalPosition({0, 1, 0});
        high.SetLocalEuler({0, 0, -40});
        Node& body = Node::Create("body", &model);
        auto& renderer = body.Add<SkinnedMeshRenderer>();
        renderer.SetMesh(Mesh::Parse("post", Post));
        renderer.SetMaterial(MakeMaterial("Scene/Lit", {0.95f, 0.78f, 0.3f, 1}));
        return renderer;
    }

    Camera* camera;
};

TEST_F(Scene, BoxesAndASkinnedModelInOneLight)
{
    AddPost();
    RenderSettings::skybox = MakeAsset<Material>("sky", std::string("Scene/Sky"));
    Step();
    EXPECT_EQ(log, std::vector<std::string>());
    ExpectPicture("graphics", "lit_scene");
}

} // namespace SceneTest
