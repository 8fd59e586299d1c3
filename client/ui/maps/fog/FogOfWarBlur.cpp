/*
 * Blurs one render texture into another by way of smaller temporary targets and a shader material.
 * The material is made on enabling and dropped on disabling, and without it BlurImage only copies.
 * With it the picture is shrunk once, softened by a pair of passes per iteration and drawn into
 * the destination.
 */
#include "client/ui/maps/fog/FogOfWarBlur.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/scene/Node.h"

namespace Client
{

using Engine::Graphics;
using Engine::RenderTexture;

void FogOfWarBlur::OnEnabled()
{
    if (!blurShader)
    {
        blurShader = Engine::Shader::Find("Fog/Blur");
    }
    // Returning before the material is made leaves BlurImage to its plain copy.
    if (blurShader->IsStandIn())
    {
        Engine::Log::Warning("Missing shader in " + GetNode().GetName());
        SetEnabled(false);
        return;
    }
    material = Engine::MakeAsset<Engine::Material>("Fog blur", blurShader);
}

void FogOfWarBlur::OnDisabled()
{
    material = nullptr;
}

void FogOfWarBlur::BlurImage(const Engine::Held<RenderTexture>& source,
                             const Engine::Held<RenderTexture>& destination)
{
    if (!material)
    {
        if (source != destination)
        {
            Graphics::Blit(source, destination.Get());
        }
        return;
    }
    // With 2 halvings a width of 130 becomes 32 and a blurSize of 1 becomes 0.25, so the reach
    // shrinks along with the picture.
    const int halvings = std::clamp(downsample, 0, 8);
    const float size = blurSize / static_cast<float>(1 << halvings);
    const int width = std::max(source->GetWidth() >> halvings, 1);
    const int height = std::max(source->GetHeight() >> halvings, 1);
    // The loop below thus draws passes 1 and 2 for StandardGauss, 3 and 4 for SgxGauss.
    const int passes = blurType == BlurType::StandardGauss ? 1 : 3; // after the one that only shrinks
    const auto draw = [&](const Engine::Held<RenderTexture>& from, int pass)
    {
        auto to = RenderTexture::Take(width, height, 0, source->GetFormat());
        Graphics::Blit(from, to.Get(), *material, pass);
        return to;
    };
    material->SetVector("_Parameter", {size, -size, 0, 0});
    auto blurred = draw(source, 0);
    for (int i = 0; i < blurIterations; ++i)
    {
        const float reach = size + static_cast<float>(i);
        material->SetVector("_Parameter", {reach, -reach, 0, 0});
        for (const int pass : {passes, passes + 1})
        {
            // The old target is read by draw before it is replaced, so it can be given back only
            // afterwards.
            const auto used = std::exchange(blurred, draw(blurred, pass));
            RenderTexture::GiveBack(used);
        }
    }
    // The destination is first written here, when the source is no longer needed; that lets both
    // be one texture.
    Graphics::Blit(blurred, destination.Get());
    RenderTexture::GiveBack(blurred);
}

} // namespace Client

DESCRIBE(Client::FogOfWarBlur, Engine::Component)
{
    Enum<Self::BlurType>("BlurType", {{"StandardGauss", Self::BlurType::StandardGauss},
                                      {"SgxGauss", Self::BlurType::SgxGauss}});
    Field("downsample", &Self::downsample);
    Field("blurSize", &Self::blurSize);
    Field("blurIterations", &Self::blurIterations);
    Field("blurType", &Self::blurType);
    Field("blurShader", &Self::blurShader);
}
