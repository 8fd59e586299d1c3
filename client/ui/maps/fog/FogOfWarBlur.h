#pragma once

#include "engine/core/Asset.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Material;
class RenderTexture;
class Shader;
} // namespace Engine

namespace Client
{

/// Softens the fog. Where its shader is missing it only copies.
class FogOfWarBlur : public Engine::Component
{
public:
    enum class BlurType
    {
        StandardGauss,
        SgxGauss
    };

    int downsample = 1; // halves the size so often
    float blurSize = 1;
    int blurIterations = 1;
    BlurType blurType = BlurType::StandardGauss;
    Engine::Held<Engine::Shader> blurShader; // none: the usual one

    /// Both may be the same.
    void BlurImage(const Engine::Held<Engine::RenderTexture>& source,
                   const Engine::Held<Engine::RenderTexture>& destination);

private:
    void OnEnabled() override;
    void OnDisabled() override;

    Engine::Held<Engine::Material> material;
};

} // namespace Client
