#pragma once

#include "engine/graphics/Graphics.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/scene/Component.h"

namespace Engine
{

class CommandBuffer;
class Material;

/// What Camera::CopyFrom copies.
struct CameraSettings
{
    enum class Clear
    {
        Skybox = 1, // the background colour where there is no sky material
        SolidColor = 2,
        Depth = 3,
        Nothing = 4
    };

    float fieldOfView = 60; // from bottom to top, in degrees
    float nearClipPlane = 0.3f;
    float farClipPlane = 1000;
    bool isOrthographic = false;
    float orthographicSize = 5; // half the height
    float aspect = 0;           // 0: that of its viewport
    Rect viewport{0, 0, 1, 1};  // as shares of the target
    int cullingMask = -1;       // a bit for each layer
    Clear clear = Clear::Skybox;
    Color background{0.19f, 0.3f, 0.47f, 0};
    float depth = 0; // cameras draw in this order

    // Kept for whoever chooses targets and passes by them; a camera itself draws into the target it is given.
    bool allowsHdr = true;
    bool allowsMultiSample = true;

    // None: the display.
    Held<RenderTexture> target;

    std::optional<Matrix4> projection; // in place of what follows from the values above
};

/// Draws the scene as seen from its node, along the node's z axis. Cameras that are on draw by themselves
/// each frame; any camera can be drawn by hand, also from inside another's callbacks.
///
/// Order: callbacks "before cull" → what is in sight → "before render" → clear → opaque → sky → transparent →
/// "after render". Command buffers run at the moments named below. The target, the way of clearing, the
/// background and the viewport are read after "before render"; mask, place and lens after "before cull".
class Camera : public Component, public CameraSettings
{
public:
    enum class Moment
    {
        BeforeOpaque,
        AfterOpaque,
        AfterTransparent
    };

    Camera();
    ~Camera() override;

    /// Of those that are on, the first whose node has the tag "MainCamera".
    static Camera* GetMain();
    /// Those that are on, in their order of drawing.
    static std::vector<Camera*> GetAll();

    /// Without it frames go by undrawn: for runs that nobody watches.
    static void SetDrawingFrames(bool draws) { isDrawingFrames = draws; }
    static bool IsDrawingFrames() { return isDrawingFrames; }
    /// All cameras that are on, as at the end of each frame.
    static void DrawFrame();

    /// In a callback "before render": whether anything that the camera is about to draw reads that value.
    static bool SeesReaderOf(PropertyId value);

    void Render();
    /// Every object is drawn with the replacement, with its own material's values. With a tag, only objects
    /// whose shader carries it, with the replacement's sub-shader of the same value; "" takes all objects
    /// and the first sub-shader.
    void RenderWithShader(const Held<Shader>& replacement, std::string_view tag);

    /// All settings and the place of its node; not the command buffers, nor whether it is on. An earlier
    /// SetWorldToView ends.
    void CopyFrom(const Camera& other);

    void SetTarget(Held<RenderTexture> texture);

    // Run in the order in which they were attached; attaching twice runs it twice.
    void Attach(Moment moment, std::shared_ptr<const CommandBuffer> buffer);
    void Detach(Moment moment, const CommandBuffer& buffer);

    float GetAspect() const;
    Matrix4 GetWorldToView() const; // z forward
    void SetWorldToView(const Matrix4& matrix) { worldToView = matrix; }
    void ResetWorldToView() { worldToView.reset(); }
    Matrix4 GetProjection() const;
    /// Its projection with the near plane replaced by `plane` (normal and distance, in view space).
    Matrix4 GetObliqueProjection(const Vector4& plane) const;

    // Screen points are pixels from the bottom left, viewport points shares of its viewport; z is the
    // distance from the camera along its view.
    Vector3 WorldToScreen(Vector3 point) const;
    Vector3 ScreenToWorld(Vector3 point) const;
    Vector3 WorldToViewport(Vector3 point) const;
    Vector3 ViewportToWorld(Vector3 point) const;
    Ray ScreenToRay(Vector3 point) const;

private:
    void Draw(Shader* replacement, std::string_view tag);
    void ClearTarget();
    Rect GetPixels() const;

    static inline bool isDrawingFrames = true;

    std::optional<Matrix4> worldToView;
    std::array<std::vector<std::shared_ptr<const CommandBuffer>>, 3> buffers;
};

} // namespace Engine
