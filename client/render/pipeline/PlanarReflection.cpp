/*
 * Draws the scene a second time through a camera mirrored in a level plane, optionally blurs the
 * result, and hands it to the shaders as a global texture. Draw takes the textures and
 * DrawMirrored fills the first of them. GiveBack has to run between two calls of Draw: Draw picks
 * the texture to publish by whether softRT is set, so a leftover one would show an old picture
 * once the blur is off. The hidden camera is the caller's, and is set anew from the main one each
 * time.
 */
#include "client/render/pipeline/PlanarReflection.h"
#include "client/base/LayersID.h"
#include "client/render/pipeline/Blur.h"
#include "client/render/pipeline/LumoPropertyHashID.h"
#include "client/render/pipeline/PictureSettings.h"
#include "engine/scene/Node.h"

#include <glm/geometric.hpp>

namespace TavRender
{

using Engine::Graphics;
using Engine::Matrix4;
using Engine::RenderTexture;
using Engine::Vector3;
using Engine::Vector4;

// Subtracts twice the distance to the plane along its normal. For (0, 1, 0, -2), a floor at height
// 2, y is scaled by -1 and moved by 4, so a point at 5 lands at -1.
Matrix4 PlanarReflection::CalculatePlanarReflectionMatrix(const Vector4& plane)
{
    Matrix4 matrix(1);
    for (int column = 0; column < 4; ++column)
    {
        for (int row = 0; row < 3; ++row)
        {
            matrix[column][row] -= 2 * plane[row] * plane[column];
        }
    }
    return matrix;
}

Vector4 PlanarReflection::CameraSpacePlane(const Engine::Camera& camera, Vector3 place, Vector3 normal,
                                           float sideSign, float clipPlaneOffset)
{
    const Matrix4 toView = camera.GetWorldToView();
    const Vector3 seenPlace = Engine::TransformPoint(toView, place + normal * clipPlaneOffset);
    // The cut to 3x3 drops the translation, which must not act on a direction.
    const Vector3 seenNormal = Engine::Normalized(glm::mat3(toView) * normal) * sideSign;
    return {seenNormal, -glm::dot(seenPlace, seenNormal)};
}

void PlanarReflection::DrawMirrored(Engine::Camera& hidden, const Engine::Camera& mainCamera,
                                    const PictureSettings& settings) const
{
    using Client::LayersID;
    const auto bit = [](LayersID layer) { return 1 << static_cast<int>(layer); };
    const Vector3 up(0, 1, 0);
    const Engine::Node* const locator = settings.reflectionPlainHeightLocator.Get();
    const float height = locator != nullptr ? locator->GetPosition().y : settings.reflectionPlainHeight;
    const float offset = settings.reflectionPlainClipOffset;
    // The mirror lies at height plus offset, the same level at which the clip plane below cuts.
    const Matrix4 mirror = CalculatePlanarReflectionMatrix({up, -height - offset});

    hidden.CopyFrom(mainCamera);
    hidden.viewport = {0, 0, 1, 1};
    hidden.SetTarget(reflectionRT);
    // The mirror is applied first, then the main camera's view. This must precede CameraSpacePlane
    // below, which reads this matrix from the hidden camera.
    hidden.SetWorldToView(mainCamera.GetWorldToView() * mirror);
    hidden.GetNode().SetPosition(Engine::TransformPoint(mirror, mainCamera.GetNode().GetPosition()));
    hidden.aspect = mainCamera.GetAspect();
    hidden.projection = hidden.GetObliqueProjection(CameraSpacePlane(hidden, {0, height, 0}, up, 1, offset));
    hidden.background = {0, 0, 0, 1};
    hidden.clear = settings.reflectSkybox ? Engine::Camera::Clear::Skybox : Engine::Camera::Clear::SolidColor;
    hidden.cullingMask =
        bit(LayersID::ReflectionProxy) | (settings.reflectDynamic ? bit(LayersID::Units) : 0) |
        (settings.reflectStatic ? bit(LayersID::Default) | bit(LayersID::TransparentFX) : 0) |
        (settings.reflectParticleFX ? bit(LayersID::ParticleFX) : 0);

    // Mirroring turns the winding of triangles round, so without this the front faces would be
    // culled. The former state is put back, not plain false.
    const bool wasInverted = Graphics::IsCullingInverted();
    Graphics::SetCullingInverted(true);
    hidden.Render();
    Graphics::SetCullingInverted(wasInverted);
    hidden.SetTarget(nullptr);
}

void PlanarReflection::Draw(Engine::Camera& hidden, const Engine::Camera& mainCamera,
                            const PictureSettings& settings, int width, int height, Blur& blur)
{
    constexpr auto Format = RenderTexture::Format::RGB111110Float;
    // A main picture of 1280x720 gives 320x180 here and 160x90 for the blurred copy, which needs
    // no depth.
    reflectionRT = RenderTexture::Take(width >> 2, height >> 2, 16, Format);
    DrawMirrored(hidden, mainCamera, settings);
    if (settings.reflectionBlur > 0)
    {
        softRT = RenderTexture::Take(width >> 3, height >> 3, 0, Format);
        blur.DoBlur(
            reflectionRT, *softRT,
            {ShaderProcessingChannel::RGB, ShaderProcessingChannel::RGB, Format, 3, settings.reflectionBlur});
    }
    Graphics::Globals().SetTexture(LumoPropertyHashID::GReflectionMap, softRT ? softRT : reflectionRT);
}

void PlanarReflection::GiveBack()
{
    for (auto* texture : {&reflectionRT, &softRT})
    {
        RenderTexture::GiveBack(*texture);
        *texture = nullptr;
    }
}

} // namespace TavRender
