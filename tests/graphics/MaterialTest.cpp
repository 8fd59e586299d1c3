/*
 * Draws with small shaders, written out in the tests, into tiny targets and reads the pixels back,
 * so that each result can be worked out by hand. The first tests cover where a material takes its
 * values, keywords and blend factors from, the later ones textures, targets and the record of the
 * device. Globals, texture limit and device record are shared by the whole program, so tests that
 * change them put them back. The log is checked too, as a faulty shader has to be reported once
 * and clearly.
 */
#include "engine/graphics/Material.h"
#include "engine/graphics/DeviceInfo.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/Texture2D.h"
#include "engine/io/Files.h"
#include "engine/scene/AssetReader.h"
#include "tests/support/DrawnWorld.h"
#include "tests/support/Scripts.h"

namespace MaterialTest
{

using namespace Engine;

// Fills the target with _Color plus _GShared. The latter is not declared as a property, so its
// value can come from the globals. The factors 1 and 0 overwrite what was there, and the fixed
// "one zero" does the same for alpha. HALF comes before GREEN, so GREEN gives a full 1 even when
// both are on.
constexpr const char* Paint = R"(
@property float _Source 1
@property float _Destination 0
@property color _Color 0.5 0 0 1
@keywords HALF GREEN
@pass paint
@cull off
@depthtest always
@blend [_Source] [_Destination] one zero
@vertex
void main() { gl_Position = vec4(position, 1); }
@fragment
uniform vec4 _Color;
uniform vec4 _GShared;
void main()
{
    result = _Color + _GShared;
#ifdef HALF
    result *= 0.5;
#endif
#ifdef GREEN
    result.g = 1.0;
#endif
}
)";

class Materials : public Testing::DrawnWorld
{
protected:
    Materials() : DrawnWorld(4, 4) {}

    // Fills the display's own target and returns one pixel, rounded to tenths so that colours can
    // be compared exactly: 0.5 is stored as 128 of 255, about 0.502, and comes back as 0.5.
    // Nothing is cleared first, which the blending tests rely on, as they draw over the result of
    // the call before.
    static Color Draw(Material& material)
    {
        Graphics::SetTarget(nullptr);
        EXPECT_TRUE(Graphics::SelectPass(material));
        Graphics::DrawMesh(*Mesh::FullScreen(), Matrix4(1));
        const Color color = PixelAt(1, 1);
        const auto round = [](float value) { return std::round(value * 10) / 10; };
        return {round(color.r), round(color.g), round(color.b), round(color.a)};
    }
};

TEST_F(Materials, TakeValuesFromThemselvesThenTheShaderThenWhatAllShare)
{
    Material material(Shader::Parse("paint", Paint));
    EXPECT_EQ(Draw(material), (Color{0.5f, 0, 0, 1}));
    material.SetColor("_Color", {0, 0, 0.2f, 1});
    EXPECT_EQ(Draw(material), (Color{0, 0, 0.2f, 1}));
    // The material has no value of this name, so the shared one is added: 0 + 0.3 red beside its
    // own 0.2 blue.
    Graphics::Globals().SetVector("_GShared", {0.3f, 0, 0, 0});
    EXPECT_EQ(Draw(material), (Color{0.3f, 0, 0.2f, 1}));
    EXPECT_EQ(Graphics::Globals().GetVector("_GShared"), Vector4(0.3f, 0, 0, 0));
    // Left in place, the 0.3 would also redden the drawing of the copy below.
    Graphics::Globals().SetVector("_GShared", Vector4(0));

    // The copy takes the values of this moment; the colour set on the first material afterwards
    // must not reach it.
    Material copy(material);
    material.SetColor("_Color", Color());
    EXPECT_EQ(Draw(copy), (Color{0, 0, 0.2f, 1}));
    EXPECT_TRUE(copy.Has("_Source"));
    // A value that all share does not count as one of the material's own.
    EXPECT_FALSE(copy.Has("_GShared"));
}

TEST_F(Materials, JoinTheirKeywordsWithThoseOfAll)
{
    Material material(Shader::Parse("paint", Paint));
    material.SwitchKeyword("HALF", true);
    // A keyword that the shader does not list may be switched on and changes nothing.
    material.SwitchKeyword("UNKNOWN_TO_THE_SHADER", true);
    // Half of 0.5 is 0.25, stored as 64 of 255 or 0.251, which Draw rounds up to 0.3.
    EXPECT_EQ(Draw(material).r, 0.3f);
    Graphics::Globals().SwitchKeyword("GREEN", true);
    EXPECT_EQ(Draw(material).g, 1);
    // The global keyword goes off separately, since emptying the material's own list does not
    // touch it.
    Graphics::Globals().SwitchKeyword("GREEN", false);
    material.SetKeywords({});
    EXPECT_EQ(Draw(material), (Color{0.5f, 0, 0, 1}));
}

TEST_F(Materials, GiveTheFactorsOfBlending)
{
    Material material(Shader::Parse("paint", Paint));
    // Lays down (0.5, 0, 0, 1) as the ground for the two blends that follow.
    Draw(material);
    material.SetColor("_Color", {0, 0, 1, 1});
    material.SetFloat("_Destination", 1);
    EXPECT_EQ(Draw(material), (Color{0.5f, 0, 1, 1})) << "one, one: added";
    material.SetFloat("_Source", 0);
    material.SetColor("_Color", {0, 1, 0, 1});
    EXPECT_EQ(Draw(material), (Color{0.5f, 0, 1, 1})) << "zero, one: unchanged";
}

/// By their numbers, as materials name them.
TEST_F(Materials, KnowEachFactorByItsNumber)
{
    constexpr int forTheSourceAlone = 9; // its alpha, saturated
    // What is left of the ground (1, 0.6) with alpha 0.7, once multiplied by each factor and
    // rounded, under a source of (0.2, 0.2) with alpha 0.4. Number 6, one minus the source colour,
    // gives 0.8 and 0.6 x 0.8 = 0.48, so 0.5. Number 10, one minus the source alpha, gives 0.6 and
    // 0.36, so 0.4.
    const std::pair<float, float> cases[] = {{0, 0},       {1, 0.6f},    {1, 0.4f},    {0.2f, 0.1f},
                                             {0, 0.2f},    {0.4f, 0.2f}, {0.8f, 0.5f}, {0.7f, 0.4f},
                                             {0.3f, 0.2f}, {0, 0},       {0.6f, 0.4f}};
    for (int factor = 0; factor < static_cast<int>(std::size(cases)); ++factor)
    {
        Material material(Shader::Parse("paint", Paint));
        material.SetColor("_Color", {1, 0.6f, 0, 0.7f});
        // Drawn with the shader's own factors, which overwrite whatever the round before has left.
        Draw(material);
        material.SetColor("_Color", {0.2f, 0.2f, 0, 0.4f});
        // With the source multiplied by zero, the result shows the destination's factor alone.
        material.SetFloat("_Source", 0);
        material.SetFloat("_Destination", static_cast<float>(factor));
        // Number 9 is not drawn; the zeros here match its entry in the table.
        const Color color = factor == forTheSourceAlone ? Color{0, 0, 0, 0} : Draw(material);
        EXPECT_EQ(std::pair(color.r, color.g), cases[factor]) << factor;
    }
}

TEST_F(Materials, WithoutASoundShaderDrawInMagentaAndSaySoOnce)
{
    const Held<Shader> missing = Shader::Find("Hidden/Missing");
    EXPECT_EQ(missing, Shader::Find("Hidden/Missing"));
    EXPECT_EQ(missing->GetName(), "Hidden/Missing");
    Material material(missing);
    EXPECT_EQ(Draw(material).b, 1);
    EXPECT_THAT(log, testing::ElementsAre("There is no shader Hidden/Missing"));
    log.clear();

    // The text parses well and fails only when it is compiled for drawing. Two draws must still
    // leave one message.
    Material broken(Shader::Parse("broken", "@pass p\n@vertex\nvoid main() { nonsense }"));
    Draw(broken);
    EXPECT_EQ(Draw(broken).r, 1);
    EXPECT_EQ(log.size(), 1u);
    log.clear();
    // Errors in the instructions come up while parsing, without any drawing.
    Shader::Parse("typo", "@pass p\n@cul off");
    EXPECT_THAT(log, testing::ElementsAre("Shader typo: line 2: unknown instruction \"@cul\""));
}

TEST_F(Materials, AMistypedWordOfAShaderIsNamedWithItsLine)
{
    // Each text is put on the second line, behind a valid pass, and holds one mistake.
    const std::pair<const char*, const char*> cases[] = {
        {"@queue late", "a number is wanted, not \"late\""},
        {"@property float _Size 1,5", "a number is wanted, not \"1,5\""},
        {"@property color _Color 1 1 O 1", "a number is wanted, not \"O\""},
        {"@property vector _Place 1 1 1", "a word is missing"},
        {"@property number _Size 1", "unknown word \"number\""},
        {"@property texture _MainTex red", "unknown word \"red\""},
        {"@depthoffset near", "a number is wanted, not \"near\""},
        {"@depthtest sometimes", "unknown word \"sometimes\""},
        {"@depthwrite yes", "unknown word \"yes\""},
        {"@cull", "a word is missing"},
        {"@stencil one write", "a number is wanted, not \"one\""},
        {"@stencil 1 read", "unknown word \"read\""},
        {"@blend one two", "unknown blend factor \"two\""},
        {"@include Nobody.glsl", "there is no Nobody.glsl"},
    };
    for (const auto& [text, problem] : cases)
    {
        // The log is emptied for each case, so a second complaint that follows from the first
        // mistake would fail the test as well.
        log.clear();
        Shader::Parse("typo", Concat("@pass p\n", text));
        EXPECT_THAT(log, testing::ElementsAre(Concat("Shader typo: line 2: ", problem))) << text;
    }
}

TEST_F(Materials, ScriptsReadWhatTheyHaveSet)
{
    Testing::Scripts scripts;
    // The two textures are declared behind the fragment code, so instructions have to be
    // recognised there too.
    scripts.Set(
        "material",
        std::make_shared<Material>(Shader::Parse(
            "paint", Concat(Paint, "\n@property texture _MainTex white\n@property texture _Mask black"))));
    scripts.Set("dot", MakeAsset<Texture2D>("dot", 1, 1));
    scripts.Set("line", MakeAsset<Texture2D>("line", 4, 1));
    // Each leaves what the others have set.
    scripts.Run(R"(
        material.mainTexture = dot
        material.mainTextureOffset = Engine.Vector2(0.25, 0.5)
        material.mainTextureScale = Engine.Vector2(2, 3)
        material:SetTexture('_Mask', line)
        material:SetTextureScale('_Mask', Engine.Vector2(4, 5))
        material:SetTextureOffset('_Mask', Engine.Vector2(6, 7))
        material.color = Engine.Color(0.5, 0.25, 0, 1)
        material:SetFloat('_Source', 1.5)
        material:SetInt('_Destination', 3)
        material:SetVector('_Wind', Engine.Vector4(1, 2, 3, 4))
        material:SetColor('_Glow', Engine.Color(0, 0, 1, 0.5))
        material:EnableKeyword('HALF')
        material:EnableKeyword('GREEN')
        material:DisableKeyword('GREEN')
        material.renderQueue = 2100
        copy = Engine.Material.new(material)
        copy.mainTextureScale = Engine.Vector2(8, 9))");
    // Scale and offset of a texture share one vector, scale first: (2, 3) and (0.25, 0.5) read as
    // (2, 3, 0.25, 0.5). Setting one half must therefore keep the other, in the copy as well.
    // Numbers are kept as floats: 1.5 read as an integer is 1, and an integer 3 reads as a float.
    const std::pair<const char*, const char*> cases[] = {
        {"material.mainTexture == dot", "true"},
        {"material:GetTexture('_MainTex') == dot", "true"},
        {"material.mainTextureOffset", "(0.25, 0.5)"},
        {"material.mainTextureScale", "(2, 3)"},
        {"material:GetVector('_MainTex_ST')", "(2, 3, 0.25, 0.5)"},
        {"material:GetTexture('_Mask') == line", "true"},
        {"material:GetVector('_Mask_ST')", "(4, 5, 6, 7)"},
        {"material.color", "(0.5, 0.25, 0, 1)"},
        {"material:GetColor('_Color')", "(0.5, 0.25, 0, 1)"},
        {"material:GetFloat('_Source')", "1.5"},
        {"material:GetInt('_Source')", "1"},
        {"material:GetFloat('_Destination')", "3"},
        {"material:GetVector('_Wind')", "(1, 2, 3, 4)"},
        {"material:GetColor('_Glow')", "(0, 0, 1, 0.5)"},
        {"material:HasProperty('_Mask')", "true"},
        {"material:HasProperty('_Nothing')", "false"},
        {"material:IsKeywordEnabled('HALF')", "true"},
        {"material:IsKeywordEnabled('GREEN')", "false"},
        {"table.concat(material.shaderKeywords, ' ')", "HALF"},
        {"material.renderQueue", "2100"},
        {"copy.mainTextureScale", "(8, 9)"},
        {"copy.mainTextureOffset", "(0.25, 0.5)"},
    };
    for (const auto& [expression, value] : cases)
    {
        EXPECT_EQ(scripts.Run(Concat("return tostring(", expression, ")")).AsText(), value) << expression;
    }
}

TEST_F(Materials, TexturesAndTargetsOutliveADisplay)
{
    // From here on the texture and the target are made and filled while there is no device to hold
    // them.
    Display::Close();
    const auto texture = MakeAsset<Texture2D>("dot", 1, 1);
    texture->SetPixels(std::array<uint8_t, 4>{0, 255, 0, 255});
    const auto target = RenderTexture::Take(2, 2, 16, RenderTexture::Format::ARGBHalf);
    Graphics::Blit(texture, target.Get()); // nothing to draw with, and no fault
    EXPECT_TRUE(target->Read().empty());
    // The second round opens another device after the first has gone, so both objects have to be
    // set up there anew from what they keep themselves.
    for (int i = 0; i < 2; ++i)
    {
        ASSERT_TRUE(Display::OpenHeadless(4, 4));
        Graphics::Blit(texture, target.Get());
        EXPECT_EQ(target->Read().at(0), (Color{0, 1, 0, 1}));
        Display::Close();
    }
    // The display is closed again by now, so giving back has to work without a device.
    RenderTexture::GiveBack(target);
}

TEST_F(Materials, PicturesOfFilesAreReadAgainWhenTheyAreAskedFor)
{
    // The process number keeps test programs that run side by side from using the same file.
    const auto path = std::filesystem::temp_directory_path() / ("dots" + std::to_string(getpid()) + ".png");
    ASSERT_TRUE(Images::WritePng(path, {2, 1, {255, 0, 0, 255, 0, 0, 255, 255}}));
    // The bytes stay in memory and the file is deleted at once, so any later decoding has to work
    // from these bytes. The shared pointer goes along with them to the decoder.
    const auto file = std::make_shared<std::string>(Files::Read(path).value());
    std::filesystem::remove(path);
    const auto texture = std::dynamic_pointer_cast<Texture2D>(
        AssetReader::Find("dots.png")->Decode("dots.png", {*file, file})());
    // Without smoothing, each of the two dots keeps its pure colour in a target of the same size.
    texture->SetFilter(Texture::Filter::Point);
    const auto target = RenderTexture::Take(2, 1, 0);
    const auto draw = [&]
    {
        Graphics::Blit(Held<Texture>(std::static_pointer_cast<Texture>(texture)), target.Get());
        return target->Read();
    };
    const std::vector<Color> dots{{1, 0, 0, 1}, {0, 0, 1, 1}};
    EXPECT_EQ(draw(), dots);
    EXPECT_EQ(texture->GetPixel(1, 0), dots[1]);
    // The device's copy of the picture goes with the display.
    Display::Close();
    ASSERT_TRUE(Display::OpenHeadless(4, 4));
    EXPECT_EQ(draw(), dots) << "another device asks anew";
    // Only the left dot is replaced. The right one was not given here, so it has to come from the
    // file's bytes once more.
    texture->SetPixels(0, 0, 1, 1, std::array<uint8_t, 4>{0, 255, 0, 255});
    EXPECT_EQ(draw(), (std::vector<Color>{{0, 1, 0, 1}, dots[1]})) << "the rest is still the file's";
    EXPECT_EQ(texture->GetPixel(0, 0), (Color{0, 1, 0, 1}));
    RenderTexture::GiveBack(target);
}

TEST_F(Materials, LargePicturesThatNobodyHasDrawnForLongAreStillThere)
{
    constexpr int side = 1024;
    const auto path = std::filesystem::temp_directory_path() / ("large" + std::to_string(getpid()) + ".png");
    // 1024 x 1024 pixels of 4 bytes, 4 MiB once decoded, all white, so that any part shrunk to one
    // pixel gives 1.
    ASSERT_TRUE(Images::WritePng(path, {side, side, std::vector<uint8_t>(size_t(side) * side * 4, 255)}));
    const auto file = std::make_shared<std::string>(Files::Read(path).value());
    std::filesystem::remove(path);
    const auto texture = std::dynamic_pointer_cast<Texture2D>(
        AssetReader::Find("large.png")->Decode("large.png", {*file, file})());
    const auto target = RenderTexture::Take(1, 1, 0);
    // The first round waits before any drawing, the second after the drawing of the first, so both
    // ways of lying idle are covered.
    for (const char* time : {"never drawn", "drawn before"})
    {
        // After six seconds without use the decoded pixels have been let go; the drawing below has
        // to bring them back from the file's bytes.
        Step(60, 0.1f);
        EXPECT_FALSE(texture->HasPixels()) << time;
        Graphics::Blit(Held<Texture>(std::static_pointer_cast<Texture>(texture)), target.Get());
        EXPECT_EQ(target->Read(), (std::vector<Color>{{1, 1, 1, 1}})) << time;
    }
    RenderTexture::GiveBack(target);
}

TEST_F(Materials, EachFormatOfATargetCanBeDrawnIntoAndRead)
{
    using Format = RenderTexture::Format;
    Material material(Shader::Parse("paint", Paint));
    // Red lies above 1 on purpose: formats of bytes cut it to 1, those of floats keep the 2.
    material.SetColor("_Color", {2, 0.5f, 0, 1});
    // Channels that a format lacks read as 0, and alpha as 1, as R8 and RHalf show.
    const std::pair<Format, Color> formats[] = {{Format::ARGB32, {1, 0.5f, 0, 1}},
                                                {Format::ARGBHalf, {2, 0.5f, 0, 1}},
                                                {Format::RGB111110Float, {2, 0.5f, 0, 1}},
                                                {Format::R8, {1, 0, 0, 1}},
                                                {Format::RHalf, {2, 0, 0, 1}}};
    for (const auto& [format, wanted] : formats)
    {
        RenderTexture target(4, 4, 16, format);
        Graphics::Blit(nullptr, &target, material);
        // Number 5 in a target four wide is the pixel at (1, 1).
        const Color color = target.Read().at(5);
        EXPECT_NEAR(color.r, wanted.r, 0.01f) << static_cast<int>(format);
        EXPECT_NEAR(color.g, wanted.g, 0.01f) << static_cast<int>(format);
        const auto bytes = target.ReadBytes();
        // 4 x 4 pixels come as four bytes each, whatever the format. Pixel 5 begins at byte 20, so
        // 20 is its red and 21 its green.
        ASSERT_EQ(bytes.size(), 64u);
        EXPECT_EQ(bytes[20], 255) << static_cast<int>(format); // no more than a byte holds
        EXPECT_NEAR(bytes[21], wanted.g * 255, 1) << static_cast<int>(format);
    }
    auto depth = std::make_shared<RenderTexture>(4, 4, 24, Format::Depth);
    Graphics::SetTarget(depth.get());
    Graphics::Clear(true, false);
    // Clearing sets the depth to 1, the farthest there is.
    EXPECT_EQ(depth->Read().at(5).r, 1);
    EXPECT_EQ(log, std::vector<std::string>());
}

/// A part of the picture is as near as the depths that it is compared with, the other part is behind them.
TEST_F(Materials, ShadersCompareWithAMapOfShadows)
{
    // A z of 0 in clip space lies halfway between near and far, which is stored as 0.5.
    Material nearer(Shader::Parse("nearer", R"(
@pass nearer
@cull off
@depthtest always
@vertex
void main() { gl_Position = vec4(position.xy, 0.0, 1.0); }
@fragment
void main() { result = vec4(1); }
)"));
    const auto shadows = MakeAsset<RenderTexture>("shadows", 4, 4, 24, RenderTexture::Format::Shadowmap);
    Graphics::SetTarget(shadows.Get());
    // The shadow map has to be cleared and filled before the second material reads it; Draw then
    // turns to the display's target.
    Graphics::Clear(true, false);
    ASSERT_TRUE(Graphics::SelectPass(nearer));
    Graphics::DrawMesh(*Mesh::FullScreen(), Matrix4(1)); // a depth of 0.5
    Material lit(Shader::Parse("lit", R"(
@property texture _Shadows white
@pass lit
@cull off
@depthtest always
@vertex
void main() { gl_Position = vec4(position, 1); }
@fragment
uniform highp sampler2DShadow _Shadows;
void main() { result = vec4(texture(_Shadows, vec3(0.5, 0.5, 0.4)), texture(_Shadows, vec3(0.5, 0.5, 0.6)), 0, 1); }
)"));
    lit.SetTexture("_Shadows", shadows);
    // The third coordinate is compared with the stored 0.5: 0.4 is not behind it and gives 1, 0.6
    // is behind it and gives 0.
    EXPECT_EQ(Draw(lit), (Color{1, 0, 0, 1}));
}

TEST_F(Materials, ShadersReadAsManyNumbersAsTheyWant)
{
    // The material keeps vectors of four and floats, while the shader declares a vec2, a vec3, an
    // int and a bool. Each value has to be handed over in the type that the shader declares.
    Material material(Shader::Parse("numbers", R"(
@property vector _Two 0.1 0.2 0 0
@property vector _Three 0.1 0.1 0.3 0
@property float _Count 4
@property float _IsOn 1
@pass numbers
@cull off
@depthtest always
@vertex
void main() { gl_Position = vec4(position, 1); }
@fragment
uniform vec2 _Two;
uniform vec3 _Three;
uniform int _Count;
uniform bool _IsOn;
void main() { result = vec4(vec3(_Two, 0) + _Three, _IsOn ? float(_Count) * 0.1 : 0.0); }
)"));
    // 0.1 + 0.1, 0.2 + 0.1 and 0 + 0.3 make the colour, and 4 x 0.1 the alpha.
    EXPECT_EQ(Draw(material), (Color{0.2f, 0.3f, 0.3f, 0.4f}));
    Material other(material);
    other.SetVector("_Two", Vector4(0));
    other.SetFloat("_IsOn", 0);
    // With _Two at zero only _Three is left, and the bool that is off gives an alpha of 0.
    EXPECT_EQ(Draw(other), (Color{0.1f, 0.1f, 0.3f, 0}));
    // The values go over to a material that has already been drawn with others, so the next draw
    // must not use the old ones.
    material.CopyValuesFrom(other);
    EXPECT_EQ(Draw(material), (Color{0.1f, 0.1f, 0.3f, 0}));
}

TEST_F(Materials, ShadersKnowTheirTexturesSizeAndPlace)
{
    Material material(Shader::Parse("measure", R"(
@property texture _MainTex white
@pass measure
@depthtest always
@cull off
@vertex
void main() { gl_Position = vec4(position, 1); }
@fragment
uniform vec4 _MainTex_TexelSize;
uniform vec4 _MainTex_ST;
void main() { result = vec4(_MainTex_TexelSize.xy, _MainTex_TexelSize.z / 10.0, _MainTex_ST.z); }
)"));
    // The offset stays with the material, although Blit puts another texture in the place of
    // _MainTex.
    material.SetTextureOffset("_MainTex", {0.3f, 0});
    // Half floats keep the results fine enough for a tolerance of 0.001, which steps of 1/255
    // would not.
    RenderTexture target(2, 2, 0, RenderTexture::Format::ARGBHalf);
    Graphics::Blit(MakeAsset<Texture2D>("wide", 5, 2), &target, material);
    const Color measured = target.Read().at(0);
    // For a texture of 5 x 2, one texel is 1/5 = 0.2 wide and 1/2 = 0.5 high; the width of 5 is
    // divided by 10 in the shader, and the last value is the offset.
    EXPECT_NEAR(measured.r, 0.2f, 0.001f);
    EXPECT_NEAR(measured.g, 0.5f, 0.001f);
    EXPECT_NEAR(measured.b, 0.5f, 0.001f);
    EXPECT_NEAR(measured.a, 0.3f, 0.001f);
}

TEST_F(Materials, TexturesAreShownSmallerWhereTheDeviceIsWeak)
{
    // The last argument asks for smaller levels as well, without which there would be nothing
    // smaller to show.
    const auto stripes = MakeAsset<Texture2D>("stripes", 2, 2, Texture2D::Format::Rgba, true);
    // Each row is one black and one white pixel, so the next smaller level is a single pixel of
    // their mean, 0.5.
    stripes->SetPixels(
        std::array<uint8_t, 16>{0, 0, 0, 255, 255, 255, 255, 255, 0, 0, 0, 255, 255, 255, 255, 255});
    stripes->SetFilter(Texture::Filter::Point);
    RenderTexture target(2, 2, 0);
    const auto corner = [&]
    {
        Graphics::Blit(stripes, &target);
        return target.Read().at(0).r;
    };
    EXPECT_EQ(corner(), 0);
    RenderSettings::SetTextureLimit(1);
    EXPECT_NEAR(corner(), 0.5f, 0.01f);
    // The limit applies to all textures, so it goes back to 0, and the full size has to return
    // with it.
    RenderSettings::SetTextureLimit(0);
    EXPECT_EQ(corner(), 0);
}

TEST_F(Materials, ARecordStandsInForTheDevice)
{
    using Format = RenderTexture::Format;
    // Before anything is replaced, the record describes the device that really draws.
    EXPECT_EQ(DeviceInfo::Get().api, DeviceInfo::Api::OpenGlEs3);
    EXPECT_TRUE(DeviceInfo::Get().CanDrawInto(Format::ARGB32) && DeviceInfo::Get().CanBlend(Format::ARGB32));
    DeviceInfo weak;
    weak.gpuName = "weak";
    // The formats are kept as bits, one at the place of each format's number; here only that of R8
    // is set.
    weak.targetFormats = 1 << static_cast<int>(Format::R8);
    DeviceInfo::Replace(weak);
    EXPECT_EQ(DeviceInfo::Get().gpuName, "weak");
    EXPECT_FALSE(DeviceInfo::Get().CanDrawInto(Format::ARGB32));
    EXPECT_TRUE(DeviceInfo::Get().CanDrawInto(Format::R8));
    // Giving nothing brings the real device's record back; otherwise later tests would see the
    // weak one.
    DeviceInfo::Replace(std::nullopt);
    EXPECT_NE(DeviceInfo::Get().gpuName, "weak");
}

} // namespace MaterialTest
