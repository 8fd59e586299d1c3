/*
 * Blurs a picture in four draws: down to half size, across at half size, down to a quarter, and
 * across into the destination. ChoosePasses picks the shader pass for each draw, and DoBlur runs
 * them through three borrowed textures that it gives back at the end. The destination keeps
 * whatever size its owner gave it.
 */
#include "client/render/pipeline/Blur.h"
#include "client/render/pipeline/LumoPropertyHashID.h"
#include "engine/graphics/Graphics.h"

namespace TavRender
{

using Engine::Held;
using Engine::RenderTexture;

namespace
{

/// Each has a pass down and, one further, a pass across.
enum BlurShaderPass
{
    RGBA_9Tap = 0,
    RGB_9Tap = 2,
    RGBA_3Tap = 4,
    RGB_3Tap = 6,
    R_3Tap = 8,
    A_3Tap = 10
};

} // namespace

Blur::Blur()
    : material(Engine::MakeAsset<Engine::Material>("blur", "Hidden/LUMOPLAY/Miscellaneous/PostEffect_Blur"))
{
}

// Only the first pass depends on the input's channels, as the later ones read what this blur
// wrote. RGB to RGB with 3 taps gives {6, 7, 6, 7}; RGBA to R with 9 taps gives {0, 9, 8, 9}. Any
// tap count but 3 counts as 9.
std::array<int, 4> Blur::ChoosePasses(ShaderProcessingChannel input, ShaderProcessingChannel output, int taps)
{
    using Channel = ShaderProcessingChannel;
    const int rgba = taps == 3 ? RGBA_3Tap : RGBA_9Tap;
    const int rgb = taps == 3 ? RGB_3Tap : RGB_9Tap;
    const int first = input == Channel::RGBA  ? rgba
                      : input == Channel::RGB ? rgb
                      : input == Channel::R   ? static_cast<int>(R_3Tap)
                      : input == Channel::A   ? static_cast<int>(A_3Tap)
                                              : static_cast<int>(RGBA_9Tap);
    const int rest = output == Channel::RGBA ? rgba : output == Channel::RGB ? rgb : static_cast<int>(R_3Tap);
    return {first, rest + 1, rest, rest + 1};
}

void Blur::DoBlur(const Held<RenderTexture>& source, RenderTexture& destination, const Way& way)
{
    constexpr float FirstSpread = 0.6f;
    constexpr float SecondSpread = 0.59f;
    const auto passes = ChoosePasses(way.input, way.output, way.taps);
    const auto take = [&](int shift)
    { return RenderTexture::Take(source->GetWidth() >> shift, source->GetHeight() >> shift, 0, way.format); };
    const Held<RenderTexture> down = take(1);
    const Held<RenderTexture> across = take(1);
    const Held<RenderTexture> small = take(2);
    material->SetFloat(LumoPropertyHashID::BlurSize, way.size / 2 * FirstSpread);
    Engine::Graphics::Blit(source, down.Get(), *material, passes[0]);
    Engine::Graphics::Blit(down, across.Get(), *material, passes[1]);
    // Set between the draws, so the first pair uses the first spread and the second pair this one:
    // a size of 4 gives 1.2, then 1.18.
    material->SetFloat(LumoPropertyHashID::BlurSize, way.size / 2 * SecondSpread);
    Engine::Graphics::Blit(across, small.Get(), *material, passes[2]);
    Engine::Graphics::Blit(small, &destination, *material, passes[3]);
    for (const auto& texture : {down, across, small})
    {
        RenderTexture::GiveBack(texture);
    }
}

} // namespace TavRender
