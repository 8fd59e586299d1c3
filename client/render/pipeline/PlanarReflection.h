#pragma once

#include "engine/graphics/Camera.h"

namespace TavRender
{

class Blur;
struct PictureSettings;

/// The scene as a mirror on the ground shows it, small and soft, for the shaders of water and polished
/// floors.
class PlanarReflection
{
public:
    /// For a main picture of that size.
    void Draw(Engine::Camera& hidden, const Engine::Camera& mainCamera, const PictureSettings& settings,
              int width, int height, Blur& blur);
    /// After the frame.
    void GiveBack();

    /// Of the plane (a, b, c, d) with the unit normal (a, b, c).
    static Engine::Matrix4 CalculatePlanarReflectionMatrix(const Engine::Vector4& plane);
    /// A plane of the world as the camera sees it.
    static Engine::Vector4 CameraSpacePlane(const Engine::Camera& camera, Engine::Vector3 place,
                                            Engine::Vector3 normal, float sideSign, float clipPlaneOffset);

private:
    void DrawMirrored(Engine::Camera& hidden, const Engine::Camera& mainCamera,
                      const PictureSettings& settings) const;

    Engine::Held<Engine::RenderTexture> reflectionRT;
    Engine::Held<Engine::RenderTexture> softRT;
};

} // namespace TavRender
