#pragma once

#include "engine/core/Ref.h"
#include "engine/graphics/ShaderValues.h"

namespace Engine
{

class Material;
class Mesh;
class RenderTexture;
class Shader;
class Texture;

/// Drawing by hand: targets, passes, full-screen copies. Cameras are built on it; so are passes that run
/// inside a camera's callbacks. Without an open display everything here does nothing.
///
/// A target of null is the display. Pixels and viewports count from the bottom left.
class Graphics
{
public:
    /// Values and keywords that every shader reads unless its material has its own.
    static ShaderValues& Globals();

    static void SetTarget(RenderTexture* target);
    static RenderTexture* GetTarget();
    /// Puts target and viewport back when it ends.
    class KeptTarget
    {
    public:
        KeptTarget();
        ~KeptTarget();

    private:
        Ref<RenderTexture> target;
        Rect viewport;
    };
    /// A new target starts with a viewport over all of it.
    static void SetViewport(const Rect& pixels);
    static Rect GetViewport();
    /// The whole target, whatever the viewport.
    static void Clear(bool depth, bool color, const Color& background = {0, 0, 0, 0});
    /// Tells the device that it need not keep or load what the current target holds; stencils go with depths.
    static void Discard(bool color, bool depth);
    /// Nothing is drawn outside, until ClearClip() or a new target.
    static void SetClip(const Rect& pixels);
    static void ClearClip();

    /// "_MainTex" of the material becomes the source. Leaves the destination as the target.
    static void Blit(const Held<Texture>& source, RenderTexture* destination, Material& material,
                     int pass = 0);
    /// A plain copy, scaled to the destination.
    static void Blit(const Held<Texture>& source, RenderTexture* destination);

    /// What the next draws use. False when the material has no such pass.
    static bool SelectPass(Material& material, int pass = 0, const Matrix4& objectToWorld = Matrix4(1));
    /// The same with a pass of another shader, read with this material's values.
    static bool SelectPass(const ShaderValues& values, Shader& shader, int subShader, int pass,
                           const Matrix4& objectToWorld);
    static void DrawMesh(Mesh& mesh, const Matrix4& objectToWorld, int subMesh = 0);
    /// One quad: corners around it, with the places of the texture in the unit square.
    static void DrawQuad(std::span<const Vector3, 4> corners,
                         std::span<const Vector2, 4> uvs = UnitSquareCorners);
    static const std::array<Vector2, 4> UnitSquareCorners;

    struct View
    {
        Matrix4 worldToView{1}; // z forward
        Matrix4 viewToClip{1};
        float nearClipPlane = 0.3f;
        float farClipPlane = 1000;
    };
    static const View& GetView();
    static void SetView(const View& view);
    /// Takes (0, 0) … (1, 1) as the viewport's corners while it lives, whatever the camera; depth 0 to 1.
    class UnitSquare
    {
    public:
        UnitSquare();
        ~UnitSquare();

    private:
        View saved;
    };

    /// Back faces are drawn in place of front faces: for mirrored views.
    static void SetCullingInverted(bool inverted);
    static bool IsCullingInverted();

    /// Waits until the device has drawn everything: for measurements.
    static void Finish();

    struct Counters
    {
        int drawCalls = 0;
        int triangles = 0;
        int passChanges = 0;
    };
    /// Since the start of the frame, and of the whole frame before.
    static const Counters& GetCounters();
    static const Counters& GetLastCounters();

    // For the layer itself.
    static void StartFrame(); // the display is black, from when it is first drawn on
    static void EndFrame();
    static void ForgetTarget(); // it was changed or dropped behind our back
    /// Before each draw call: false when there is nothing to draw with.
    static bool PrepareDraw(int triangles);

private:
    static void EnsureTarget();
    /// Most frames draw nothing on the display that needs them: the last pass of the picture, and widgets.
    static void EnsureDepths();
    static void ClearLastFrame();
};

} // namespace Engine
