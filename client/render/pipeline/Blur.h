#pragma once

#include "client/render/pipeline/RenderTypes.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/RenderTexture.h"

namespace TavRender
{

/// Softens a picture into another one, by way of halves and quarters of its size.
class Blur
{
public:
    Blur();

    struct Way
    {
        ShaderProcessingChannel input = ShaderProcessingChannel::RGB;
        ShaderProcessingChannel output = ShaderProcessingChannel::RGB;
        Engine::RenderTexture::Format format = Engine::RenderTexture::Format::ARGB32; // on the way
        int taps = 3;                                                                 // or 9
        float size = 4;
    };
    void DoBlur(const Engine::Held<Engine::RenderTexture>& source, Engine::RenderTexture& destination,
                const Way& way);

    /// The shader's passes: down, then across.
    static std::array<int, 4> ChoosePasses(ShaderProcessingChannel input, ShaderProcessingChannel output,
                                           int taps);

private:
    Engine::Held<Engine::Material> material;
};

} // namespace TavRender
