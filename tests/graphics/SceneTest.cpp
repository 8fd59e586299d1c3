/*
 * Builds a small scene of boxes, ground, light and camera, draws it on a display without a window
 * and judges the pixels that are read back. The tests change the camera, its command buffers or
 * its callbacks, then step the world by a frame or call the camera themselves, and compare either
 * single pixels or the whole picture. Where a step should draw nothing of the scene, the camera is
 * disabled or its culling mask is 0, so that what is seen comes from the call under test. Pixel
 * positions count on a display of 320 by 180.
 */
#include "engine/graphics/CommandBuffer.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "tests/support/DeviceObjects.h"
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

// Layers are bit numbers: a culling mask takes them as 1 << 12, not as 12. The ground has its own,
// so that a camera which looks at Things leaves it out.
constexpr int Ground = 11;
constexpr int Things = 12;

/// Draws the scene once more, through a hidden camera, from within the callback of the camera that it sits
/// on, and lays that picture over a corner.
class Mirror : public Component
{
public:
    // Disabled by AddMirror(), so that a frame doesn't draw it by itself; it draws when
    // OnBeforeRender() tells it to.
    Camera* hidden = nullptr;
    // Taken in OnBeforeRender() and given back in OnAfterRender() of the same frame. The test
    // counts the taken ones after a frame and wants none.
    Held<RenderTexture> picture;
    std::vector<std::string> calls;

private:
    void OnBeforeCull() override { calls.emplace_back("before cull"); }
    void OnBeforeRender() override
    {
        calls.emplace_back("before render");
        picture = RenderTexture::Take(96, 54, 24);
        // Comes before the settings below, which it would overwrite otherwise. Copying in each
        // frame lets the hidden camera follow the one that it sits beside.
        hidden->CopyFrom(*Get<Camera>());
        hidden->cullingMask = 1 << Things;
        hidden->clear = Camera::Clear::SolidColor;
        hidden->background = {0.1f, 0.1f, 0.12f, 1};
        hidden->SetTarget(picture);
        hidden->Render();
    }
    void OnAfterRender() override
    {
        calls.emplace_back("after render");
        Graphics::SetTarget(nullptr);
        // As large as the picture that was taken, so one pixel of it falls on one of the display.
        Graphics::SetViewport({8, 8, 96, 54});
        // Made at the first call and kept for the later ones, also those of other mirrors. That is
        // why it must let go of the picture below.
        static Material copy("Scene/Unlit");
        copy.SetTexture("_MainTex", picture);
        // Has to live until the quad is drawn, whose corners are given from 0 to 1.
        const Graphics::UnitSquare square;
        // Clears the depths and keeps the colours: what the scene left there could hide the quad.
        Graphics::Clear(true, false);
        Graphics::SelectPass(copy);
        Graphics::DrawQuad(
            std::array{Vector3(0, 0, 0.1f), Vector3(0, 1, 0.1f), Vector3(1, 1, 0.1f), Vector3(1, 0, 0.1f)});
        // The material outlives this frame and would go on holding a picture that has been given
        // back.
        copy.SetTexture("_MainTex", nullptr);
        RenderTexture::GiveBack(picture);
    }
};

// The camera stands at z = -6 and looks along +z, tilted down by 14 degrees, at two boxes on the
// ground. Tests that need more add a post, a mirror or a second camera.
class Scene : public Testing::DrawnWorld
{
protected:
    Scene()
    {
        camera = &Add<Camera>("camera", {0, 2.2f, -6});
        camera->GetNode().SetEuler({14, 0, 0});
        camera->fieldOfView = 40;
        Shine({45, -35, 0});
        red = &AddBox({-1.5f, 0.5f, 0}, {0.85f, 0.33f, 0.24f, 1});
        AddBox({1.5f, 0.5f, 1}, {0.25f, 0.55f, 0.85f, 1});
        Node& ground = AddBox({0, -0.05f, 0}, {0.62f, 0.66f, 0.6f, 1}).GetNode();
        // The cube has sides of 1, so this is a slab 0.1 thick. With its middle at -0.05 its top
        // lies at y = 0, where the boxes with their middle at 0.5 stand.
        ground.SetLocalScale({9, 0.1f, 9});
        ground.SetLayer(Ground);
    }

    MeshRenderer& AddBox(Vector3 position, Color color)
    {
        auto& box = Add<MeshRenderer>("box", position);
        box.GetNode().SetLayer(Things);
        box.SetMesh(Mesh::Cube());
        // A material for each box, so that a colour set on one doesn't reach the others.
        box.SetMaterial(MakeMaterial("Scene/Lit", color));
        return box;
    }
    static Held<Material> MakeMaterial(const std::string& shader, Color color)
    {
        auto material = MakeAsset<Material>("material", shader);
        material->SetColor("_Color", color);
        return material;
    }
    // The nodes are called "low" and "high" like the bones of the mesh, and nothing else here ties
    // them to it. "high" lies at the place that its bone has at rest, so the turn by -40 degrees
    // is all that bends the post: the upper ring follows it, the middle one by half.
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
        // Called last, when all nodes below the model exist.
        model.SetLayerOfAll(Things);
        return renderer;
    }
    Mirror& AddMirror()
    {
        auto& mirror = camera->GetNode().Add<Mirror>();
        mirror.hidden = &Add<Camera>("hidden");
        mirror.hidden->SetEnabled(false);
        return mirror;
    }
    // Each call lets a whole frame pass, callbacks included, before it reads the display.
    Images::Pixels Draw()
    {
        Step();
        return {Display::GetWidth(), Display::GetHeight(), Display::GetTarget()->ReadBytes()};
    }

    // Both belong to their nodes, and the constructor sets them.
    Camera* camera;
    MeshRenderer* red;
};

TEST_F(Scene, IsDrawnOnceMoreByAHiddenCameraWithinACallback)
{
    SkinnedMeshRenderer& post = AddPost();
    RenderSettings::skybox = MakeMaterial("Scene/Sky", Color());
    Mirror& mirror = AddMirror();
    // Shared, because the test takes it off the camera and attaches the same one again.
    const auto outline = std::make_shared<CommandBuffer>("outline");
    const auto glow = MakeMaterial("Effects/Add", {0.5f, 0.1f, 0.1f, 1});
    outline->DrawRenderer(post, glow);
    camera->Attach(Camera::Moment::AfterOpaque, outline);

    const Images::Pixels whole = Draw();
    EXPECT_EQ(log, std::vector<std::string>());
    // One frame gives each call once: the hidden camera's own rendering, which happens in the
    // middle of it, must not call the mirror again.
    EXPECT_THAT(mirror.calls, testing::ElementsAre("before cull", "before render", "after render"));
    EXPECT_EQ(RenderTexture::CountTaken(), 0);
    ExpectPicture("graphics", "scene");

    // The comparison must see each pass that is left out.
    camera->Detach(Camera::Moment::AfterOpaque, *outline);
    // A glow that made less difference than the tolerance could vanish without the comparison
    // above noticing. Each thing is put back before the next is taken away, so that one difference
    // can't cover for another.
    EXPECT_GT(Difference(Draw(), whole), Tolerance) << "the glow of the command buffer";
    camera->Attach(Camera::Moment::AfterOpaque, outline);
    mirror.SetEnabled(false);
    EXPECT_GT(Difference(Draw(), whole), Tolerance) << "the hidden camera's picture";
    mirror.SetEnabled(true);
    // The same light with a strength of 0; the last call gives it back its usual strength.
    Shine({45, -35, 0}, 0);
    EXPECT_GT(Difference(Draw(), whole), Tolerance) << "the light";
    Shine({45, -35, 0});
    // Much stricter than the tolerance: once all is put back, nothing of the changes may remain.
    EXPECT_LT(Difference(Draw(), whole), 0.01);
}

/// All that was on the device went with it, or was for another size.
TEST_F(Scene, LooksTheSameOnADisplayThatIsOpenedAnewOrChangesItsSize)
{
    Step(3);
    const auto wanted = Display::GetTarget()->ReadBytes();
    const int width = Display::GetWidth();
    const int height = Display::GetHeight();
    Display::Close();
    // Frames without a display must pass without harm, too.
    Step(3);
    ASSERT_TRUE(Display::OpenHeadless(width, height));
    Step();
    EXPECT_EQ(Display::GetTarget()->ReadBytes(), wanted);
    // 640 by 90 has as many pixels as 320 by 180, so whatever is kept from before must be told
    // apart by its sides and not by its area.
    Display::SetSize(width * 2, height / 2);
    Step();
    Display::SetSize(width, height);
    Step();
    EXPECT_EQ(Display::GetTarget()->ReadBytes(), wanted);
}

/// Frames that need no depths on the display go without.
TEST_F(Scene, HasItsDepthsFromTheFirstFrameOn)
{
    Step(3);
    const auto wanted = Display::GetTarget()->ReadBytes();
    const std::string held = Testing::CountOnDevice();
    // Puts the mask aside and sets it to 0, so that nothing of the scene is drawn.
    const int everything = std::exchange(camera->cullingMask, 0);
    // Long enough for the display to give its depths up, as the next check demands.
    Step(40);
    EXPECT_EQ(Display::GetTarget()->GetDepthBits(), 0);
    EXPECT_NE(Display::GetTarget()->ReadBytes(), wanted);
    camera->cullingMask = everything;
    // The first frame must already be right, not just the one after the depths were made.
    for (int frame = 0; frame < 2; ++frame)
    {
        Step();
        EXPECT_EQ(Display::GetTarget()->ReadBytes(), wanted) << frame;
    }
    EXPECT_EQ(Testing::CountOnDevice(), held); // the depths before are given up
}

// The shader has two sub-shaders, tagged Glass and Opaque, that give different colours, so the
// pixel tells which one drew. All results are 0 or 1 in each channel, which a display keeps
// exactly, and can be compared with ==.
TEST_F(Scene, ReplacementShadersDrawWhatCarriesTheirTag)
{
    const auto replacement = Shader::Parse("replacement", R"(
@property color _Color 1 1 1 1
@tag RenderType Glass
@pass glass
@subshader
@tag RenderType Opaque
@pass opaque OPAQUE
@vertex
void main() { gl_Position = worldToClip * (objectToWorld * vec4(position, 1)); }
@fragment
uniform vec4 _Color;
void main()
{
#ifdef OPAQUE
    result = vec4(_Color.r > 0.5 ? 1 : 0, 1, 0, 1);
#else
    result = vec4(0, 0, 1, 1);
#endif
}
)");
    // The camera then draws when RenderWithShader() is called and not in the step below.
    camera->SetEnabled(false);
    camera->clear = Camera::Clear::SolidColor;
    camera->background = {0, 0, 0, 1};
    Step(); // clears the display
    const Vector3 place = camera->WorldToScreen(red->GetNode().GetPosition());
    // Reads anew at each call, always at the middle of the red box.
    const auto pixel = [&] { return PixelAt(static_cast<int>(place.x), static_cast<int>(place.y)); };

    camera->RenderWithShader(replacement, "RenderType");
    EXPECT_EQ(pixel(), (Color{1, 1, 0, 1})) << "the sub-shader of its tag, with its own colour";
    camera->RenderWithShader(replacement, "");
    EXPECT_EQ(pixel(), (Color{0, 0, 1, 1})) << "the first sub-shader";
    camera->RenderWithShader(replacement, "RenderEffect");
    // Black is the background, so this also shows that the pictures of the two calls before were
    // cleared away.
    EXPECT_EQ(pixel(), (Color{0, 0, 0, 1})) << "nothing carries that tag";
}

// A second camera sees the world with y turned round, as in a mirror lying at y = 0. The plane is
// handed over in the space of that camera, and its picture is then looked up with the first one.
TEST_F(Scene, APlaneMirrorsItWithAnObliqueNearPlane)
{
    // What lies below the plane must be cut off, and front faces must stay in front.
    red->GetNode().SetPosition({0, 1, 0});
    // Reaches from y = 0 to 2, and its mirror image from 0 down to -2, with the middle at -1.
    red->GetNode().SetLocalScale({1, 2, 1});
    AddBox({0, -1, -1.5f}, {0, 1, 0, 1})
        .GetNode()
        .SetLocalScale({3, 1.8f, 0.2f}); // hides all if it isn't cut
    camera->SetEnabled(false);
    auto& reflection = Add<Camera>("reflection");
    reflection.SetEnabled(false);
    reflection.CopyFrom(*camera);
    reflection.clear = Camera::Clear::SolidColor;
    reflection.cullingMask = 1 << Things;
    const Matrix4 mirror({1, 0, 0, 0}, {0, -1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1});
    // Points are mirrored first and then seen by the camera: (0, 1, 0) is drawn where the camera
    // sees (0, -1, 0).
    reflection.SetWorldToView(camera->GetWorldToView() * mirror);
    // A point of the plane and its normal, both in view space. The normal takes the 3x3 part
    // alone, since a direction must not be moved; the fourth number below is minus their dot
    // product, so that points on the plane give 0.
    const Vector3 origin = TransformPoint(reflection.GetWorldToView(), Vector3(0));
    const Vector3 normal = glm::mat3(reflection.GetWorldToView()) * Vector3(0, 1, 0);
    reflection.projection = reflection.GetObliqueProjection(
        {normal.x, normal.y, normal.z, -(normal.x * origin.x + normal.y * origin.y + normal.z * origin.z)});

    // Mirroring turns the winding of triangles round, and without this their back faces would be
    // drawn. It holds for all that is drawn after it, so it must be taken back.
    Graphics::SetCullingInverted(true);
    reflection.Render();
    Graphics::SetCullingInverted(false);
    const Vector3 place = camera->WorldToScreen({0, -1, 0}); // where the mirrored box is seen
    const Color color = PixelAt(static_cast<int>(place.x), static_cast<int>(place.y));
    // The light changes how bright the box is, so the channels are compared with each other and
    // not with its colour.
    EXPECT_GT(color.r, color.g);
    EXPECT_GT(color.r, color.b);
}

TEST_F(Scene, ScreenPointsAndRaysFitTheCamera)
{
    // The right half of the display, to catch sums that forget where the viewport begins.
    camera->viewport = {0.5f, 0, 0.5f, 1};
    for (const bool isOrthographic : {false, true})
    {
        camera->isOrthographic = isOrthographic;
        const Vector3 point(0.7f, 1.1f, 2);
        const Vector3 screen = camera->WorldToScreen(point);
        EXPECT_LT(Distance(camera->ScreenToWorld(screen), point), 1e-3f);
        const Ray ray = camera->ScreenToRay(screen);
        // The way along the ray is measured from its origin and handed to At(), which fits if the
        // direction has a length of 1.
        const float along = Length(point - ray.origin);
        EXPECT_LT(Distance(ray.At(along), point), 1e-3f);
    }
    // A point on the axis of view falls on the middle of the viewport: 160 + 160 / 2 = 240 across,
    // 180 / 2 = 90 up, and its depth is the distance of 5. The loop has left the camera
    // orthographic.
    const Vector3 middle = camera->WorldToScreen(camera->GetNode().ToWorld({0, 0, 5}));
    EXPECT_NEAR(middle.x, 240, 0.01f); // the middle of the right half
    EXPECT_NEAR(middle.y, 90, 0.01f);
    EXPECT_NEAR(middle.z, 5, 1e-4f);
}

TEST_F(Scene, CamerasClearAsTheyAreTold)
{
    // Nothing of the scene is drawn in this test, so the pixels show how the cameras cleared.
    camera->cullingMask = 0;
    camera->background = {1, 0, 0, 1};
    camera->clear = Camera::Clear::Skybox;
    Step();
    EXPECT_EQ(PixelAt(5, 5), (Color{1, 0, 0, 1})) << "a sky without a material is the background colour";

    auto& second = Add<Camera>("second");
    second.cullingMask = 0;
    // Greater than the first camera's, so this one draws after it, over the right half. There x =
    // 300 lies, while x = 5 is left to the first.
    second.depth = 1;
    second.background = {0, 0, 1, 1};
    second.viewport = {0.5f, 0, 0.5f, 1};
    second.clear = Camera::Clear::SolidColor;
    Step();
    EXPECT_EQ(PixelAt(5, 5), (Color{1, 0, 0, 1}));
    EXPECT_EQ(PixelAt(300, 5), (Color{0, 0, 1, 1}));
    // Clears no colours, so the red of the first camera shows through.
    second.clear = Camera::Clear::Depth;
    Step();
    EXPECT_EQ(PixelAt(300, 5), (Color{1, 0, 0, 1}));

    second.clear = Camera::Clear::SolidColor;
    camera->SetEnabled(false);
    Step();
    EXPECT_EQ(PixelAt(5, 5), (Color{0, 0, 0, 1}))
        << "the last frame doesn't stay beside a part that is drawn";
    EXPECT_EQ(PixelAt(300, 5), (Color{0, 0, 1, 1}));
    second.SetEnabled(false);
    Step();
    EXPECT_EQ(PixelAt(300, 5), (Color{0, 0, 0, 1})) << "nor where nobody draws";
}

// A callback may ask whether anything that the camera is about to draw reads a value. The answer
// must follow what the callback itself has just changed.
TEST_F(Scene, CamerasKnowWhichValuesWillBeRead)
{
    struct Question : Component
    {
        MeshRenderer* box = nullptr;
        std::vector<bool> answers;
        void OnBeforeRender() override
        {
            const PropertyId color("_Color");
            answers.push_back(Camera::SeesReaderOf(color));
            answers.push_back(Camera::SeesReaderOf(PropertyId("_Other")));
            box->SetMaterial(nullptr);
            answers.push_back(Camera::SeesReaderOf(color));
        }
    };
    constexpr int alone = 20;
    // Alone in its layer, or the other boxes, whose materials have a _Color as well, would keep
    // the third answer true.
    red->GetNode().SetLayer(alone);
    camera->cullingMask = 1 << alone;
    auto& question = camera->GetNode().Add<Question>();
    question.box = red;
    Step();
    EXPECT_EQ(question.answers, (std::vector{true, false, false}))
        << "the last: what a callback has taken away is read by nobody";
}

/// The left half of the screen is one part, the right half another.
TEST_F(Scene, CommandBuffersDrawThePartThatTheyAreTold)
{
    // The scene draws nothing, so the red comes from the buffer. The shader takes positions as
    // clip space, where x from -1 to 0 is the left half.
    camera->cullingMask = 0;
    const auto material = MakeAsset<Material>("red", Shader::Parse("red", R"(
@depthtest always
@cull off
@pass red
@vertex
void main() { gl_Position = vec4(position, 1); }
@fragment
void main() { result = vec4(1, 0, 0, 1); }
)"));
    auto& halves = Add<MeshRenderer>("halves");
    // Each inner list is a part of its own: the first has the left square, the second the right
    // one.
    halves.SetMesh(Mesh::Parse("halves", R"({
        "vertices": [-1,-1,0, 0,-1,0, 0,1,0, -1,1,0, 0,-1,0, 1,-1,0, 1,1,0, 0,1,0],
        "triangles": [[0,1,2,0,2,3], [4,5,6,4,6,7]]})"));
    const auto buffer = std::make_shared<CommandBuffer>("part");
    camera->Attach(Camera::Moment::BeforeOpaque, buffer);
    for (const int part : {0, 1})
    {
        for (const bool isMesh : {true, false})
        {
            // The buffer stays attached while it is emptied and filled anew for each case.
            buffer->Clear();
            if (isMesh)
            {
                buffer->DrawMesh(halves.GetMesh(), Matrix4(1), material, part, 0);
            }
            else
            {
                buffer->DrawRenderer(halves, material, part, 0);
            }
            Step();
            const Color red{1, 0, 0, 1};
            // Both halves are checked each time, so a buffer that drew the whole mesh would fail.
            EXPECT_EQ(PixelAt(40, 90) == red, part == 0) << isMesh;
            EXPECT_EQ(PixelAt(280, 90) == red, part == 1) << isMesh;
        }
    }
}

// All passes fill the whole display whatever the depths are, so the colour that remains is that of
// the last draw. The last number of DrawMesh() picks the pass: 0 is red, 1 green and 2 blue.
TEST_F(Scene, CommandBuffersRunInTheOrderInWhichTheyWereAttached)
{
    camera->cullingMask = 0;
    const auto material = MakeAsset<Material>("two passes", Shader::Parse("two passes", R"(
@depthtest always
@cull off
@pass red RED
@pass green
@pass blue BLUE
@vertex
void main() { gl_Position = vec4(position, 1); }
@fragment
void main()
{
#ifdef RED
    result = vec4(1, 0, 0, 1);
#elif defined(BLUE)
    result = vec4(0, 0, 1, 1);
#else
    result = vec4(0, 1, 0, 1);
#endif
}
)"));
    const auto blue = std::make_shared<CommandBuffer>("blue");
    blue->DrawMesh(Mesh::FullScreen(), Matrix4(1), material, 0, 2);
    const auto green = std::make_shared<CommandBuffer>("green");
    green->DrawMesh(Mesh::FullScreen(), Matrix4(1), material, 0, 1);
    camera->Attach(Camera::Moment::BeforeOpaque, blue);
    camera->Attach(Camera::Moment::BeforeOpaque, green);
    Step();
    // Both wait for the same moment, and green was attached later.
    EXPECT_EQ(PixelAt(5, 5), (Color{0, 1, 0, 1}));
    camera->Detach(Camera::Moment::BeforeOpaque, *blue);
    // A later moment of the frame now puts blue behind green.
    camera->Attach(Camera::Moment::AfterTransparent, blue);
    Step();
    EXPECT_EQ(PixelAt(5, 5), (Color{0, 0, 1, 1}));
    // An emptied buffer may stay attached and draws nothing. The other gets a second draw after it
    // was attached, which must count and come after its first.
    blue->Clear();
    green->DrawMesh(Mesh::FullScreen(), Matrix4(1), material, 0, 0);
    Step();
    EXPECT_EQ(PixelAt(5, 5), (Color{1, 0, 0, 1}));
}

} // namespace SceneTest
