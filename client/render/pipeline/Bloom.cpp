/*
 * Extracts the bright parts of a picture at a quarter of its width and height, mixes them into a
 * history kept between frames, and spreads that history into a halo. The spreading goes down
 * through ever smaller textures and back up, where each step also reads the level of its own size.
 * The two histories and the two results change roles through `latest`, so a frame never reads the
 * history it is writing. The finished texture reaches shaders as GBloomRT and callers through
 * GetResult.
 */
#include "client/render/pipeline/Bloom.h"
#include "client/base/LayersID.h"
#include "client/render/pipeline/LumoPropertyHashID.h"
#include "client/render/pipeline/PictureSettings.h"
#include "client/render/pipeline/QualityTiers.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/Texture2D.h"

namespace TavRender
{

using Engine::Graphics;
using Engine::Held;
using Engine::RenderTexture;
using Id = LumoPropertyHashID;

namespace
{

// These are indices into the shader's list of passes, so they may change only together with it.
enum BloomShaderPass
{
    ExtractTypeACut = 1,
    DownSample = 4,
    UpSample = 5,
    Final = 6,
    FinalWithLensDirt = 7
};

constexpr auto GlowFormat = RenderTexture::Format::RGB111110Float;

} // namespace

Bloom::Bloom()
    : material(
          Engine::MakeAsset<Engine::Material>("bloom", "Hidden/LUMOPLAY/Miscellaneous/PostEffect_Bloom")),
      historyMaterial(Engine::MakeAsset<Engine::Material>("bloom history",
                                                          "Hidden/LUMOPLAY/Miscellaneous/PostEffect_TAA"))
{
    // A history that counts for so much must be held within what the frame shows around each pixel.
    historyMaterial->SetFloat(Id::FeedbackMin, 0.99f);
    historyMaterial->SetFloat(Id::FeedbackMax, 1);
}

// Log2 of the height less one, cut to a whole number: 270 gives 7.08, so 7 levels, and halving 270
// seven times leaves 2 rows. A height of 0 counts as 1. The result stays between 1 and
// MaxBloomIterations, the size of the arrays in DoHDRBloom.
int Bloom::CountLevels(int quarterHeight, int most)
{
    const float levels = std::log2(static_cast<float>(std::max(quarterHeight, 1))) + 7 - 8;
    return std::clamp(static_cast<int>(levels), 1, std::clamp(most, 1, QualityTiers::MaxBloomIterations));
}

void Bloom::PrepareResources(int width, int height)
{
    const uint32_t current = Engine::Display::GetGeneration();
    // Exchanged outside the condition below, so that the new generation is recorded whatever the
    // other tests say.
    const bool isSameDevice = std::exchange(device, current) == current;
    if (isSameDevice && history[0] && history[0]->GetWidth() == width && history[0]->GetHeight() == height)
    {
        return;
    }
    for (auto* pair : {&history, &results})
    {
        for (Held<RenderTexture>& texture : *pair)
        {
            texture = Engine::MakeAsset<RenderTexture>("bloom", width, height, 0, GlowFormat);
        }
    }
    // Only history[0] needs content: with `latest` at 0 the coming draw reads it and fills
    // history[1].
    Graphics::Blit(Engine::Texture2D::Black(), history[0].Get());
    latest = 0;
}

void Bloom::Draw(Engine::Material& drawn, int pass, RenderTexture& target) const
{
    Graphics::SetTarget(&target);
    if (Graphics::SelectPass(drawn, pass))
    {
        Graphics::DrawMesh(*Engine::Mesh::FullScreen(), Engine::Matrix4(1));
    }
}

void Bloom::DoHDRBloom(const Held<RenderTexture>& source, const PictureSettings& settings, int mostLevels,
                       Engine::Camera& auxCamera, const Engine::Camera& mainCamera)
{
    const int width = source->GetWidth() >> 2;
    const int height = source->GetHeight() >> 2;
    PrepareResources(width, height);
    material->SetVector(Id::BloomControl,
                        {settings.bloomThreshold, settings.bloomIntensity, settings.lensDirtIntensity, 0});

    const bool hasExtra = settings.shouldRenderBloomExtraPass;
    const Held<RenderTexture> bright = RenderTexture::Take(width, height, hasExtra ? 16 : 0, GlowFormat);
    if (hasExtra)
    {
        // The depth is there only for the units drawn below and has to start out empty for them.
        Graphics::SetTarget(bright.Get());
        Graphics::Clear(true, true, {0, 0, 0, 1});
    }
    material->SetTexture(Id::MainTex, source);
    Draw(*material, ExtractTypeACut, *bright);
    if (hasExtra)
    {
        // The copy comes first, since it would overwrite the settings that follow. Clearing
        // nothing keeps the bright parts extracted above, and the units are drawn on top.
        auxCamera.CopyFrom(mainCamera);
        auxCamera.clear = Engine::Camera::Clear::Nothing;
        auxCamera.SetTarget(bright);
        auxCamera.cullingMask = 1 << static_cast<int>(Client::LayersID::Units);
        auxCamera.viewport = {0, 0, 1, 1};
        auxCamera.RenderWithShader(
            Engine::Shader::Find("Hidden/LUMOPLAY/Miscellaneous/Replacement_BloomExtra"), "RenderEffect");
        // The camera must let go of the texture, which is given back at the end.
        auxCamera.SetTarget(nullptr);
    }

    const size_t next = 1 - latest;
    historyMaterial->SetTexture(Id::MainTex, bright);
    historyMaterial->SetTexture(Id::PrevTex, history[latest]);
    Draw(*historyMaterial, 0, *history[next]);
    bloomRT = results[next];
    latest = next;

    const int count = CountLevels(height, mostLevels);
    std::array<Held<RenderTexture>, QualityTiers::MaxBloomIterations> down;
    std::array<Held<RenderTexture>, QualityTiers::MaxBloomIterations> up;
    Held<RenderTexture> last = history[next];
    for (size_t i = 0; i < static_cast<size_t>(count); ++i)
    {
        down[i] = RenderTexture::Take(last->GetWidth() >> 1, last->GetHeight() >> 1, 0, GlowFormat);
        material->SetTexture(Id::MainTex, last);
        Draw(*material, DownSample, *down[i]);
        last = down[i];
    }
    // With 3 levels, `last` starts as down[2] and i runs through 1 and 0. With one level the body
    // is skipped and down[0] goes straight to the final pass.
    for (size_t i = static_cast<size_t>(count) - 1; i-- > 0;)
    {
        up[i] = RenderTexture::Take(down[i]->GetWidth(), down[i]->GetHeight(), 0, GlowFormat);
        material->SetTexture(Id::MainTex, last);
        material->SetTexture(Id::BaseTex, down[i]);
        Draw(*material, UpSample, *up[i]);
        last = up[i];
    }
    material->SetTexture(Id::MainTex, last);
    material->SetTexture(Id::LensDirtTex, settings.lensDirtTexture);
    Draw(*material, settings.lensDirtTexture ? FinalWithLensDirt : Final, *bloomRT);
    Graphics::Globals().SetTexture(Id::GBloomRT, bloomRT);

    RenderTexture::GiveBack(bright);
    // Entries from `count` on, and the last level's entry in `up`, were never filled and are
    // handed over empty.
    for (size_t i = 0; i < down.size(); ++i)
    {
        RenderTexture::GiveBack(down[i]);
        RenderTexture::GiveBack(up[i]);
    }
}

} // namespace TavRender
