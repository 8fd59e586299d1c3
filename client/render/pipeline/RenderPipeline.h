#pragma once

#include "client/render/pipeline/CameraShake.h"
#include "client/render/pipeline/FramePlan.h"
#include "client/render/pipeline/LightRigs.h"
#include "client/render/pipeline/PictureSettings.h"
#include "client/render/pipeline/QualityTiers.h"
#include "client/render/pipeline/Shadows.h"
#include "client/render/pipeline/Silhouettes.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Camera;
}

namespace TavRender
{

/// Draws the whole picture from the callbacks of the camera that it sits on: masks, mirror and depths first,
/// then the scene into one target, its halo or blur, and on the screen the scene composed with the interface
/// over it. Callers write into `settings` and the parts; the next frame shows it.
class RenderPipeline : public Engine::Component
{
public:
    PictureSettings settings;
    QualityTiers tiers;
    Shadows shadows;
    Silhouettes silhouettes;
    LightRigs rigs;
    CameraShake shake;
    double drawnAt = 0; // game time; not every frame is drawn

    void ApplyGraphicsQualityTier(LumoGraphicsQualityTiers tier);
    LumoGraphicsQualityTiers GetGraphicsQualityTier() const { return graphicsQualityTier; }
    void ToggleGraphicsPipelineSafeMode(bool on) { inSafeMode = on; }
    bool IsInSafeMode() const { return inSafeMode; }

    /// Fits the tiers to this device; gives what the server is told of it.
    virtual Engine::Json ApplyDeviceSpecificGraphicsConfig(
        const std::optional<std::vector<int>>& overrideSettings) = 0;

    void SetLights(Engine::Light* primary, Engine::Light* secondary);
    void SetupViewport(const Engine::Rect& rect);
    /// Pixels from the upper left.
    void EnableScissorTestRect(const Engine::Rect& rect) { scissorTestRect = rect; }
    void DisableScissorTestRect() { scissorTestRect.reset(); }
    Engine::Camera& GetCamera() const { return *mainCamera; }

protected:
    RenderPipeline();
    ~RenderPipeline() override;

    void OnEnabled() override;
    void OnDisabled() override;
    void OnBeforeCull() override;
    void OnBeforeRender() override;
    void OnAfterRender() override;

    /// Called once a frame.
    virtual FramePlan MakePlan();
    /// Right before the scene is drawn into that target. True when something is in there that must stay.
    virtual bool PrepareScene(const Engine::Held<Engine::RenderTexture>&) { return false; }
    /// A picture that did not go to the screen.
    virtual void TakeGrab(Engine::RenderTexture&) {}

    /// Height to width of what the game draws into.
    float GetRatio() const;
    const GraphicsFeatures& GetFeatures() const { return features; }

private:
    struct Passes;

    void SetUp();
    void CheckHardware();
    void FollowScreen();
    void TellShaders();
    void TellTone(float lightingExposure) const;
    void DrawShadowMask();
    void DrawDepthMap();
    void DrawOsdLayer();
    void Compose();
    void DrawInterface(const Engine::Held<Engine::RenderTexture>& output);
    void DrawScissorTestRect();
    void ForgetMasks();

    std::unique_ptr<Passes> passes; // from the first frame on that is drawn
    FramePlan plan;
    GraphicsFeatures features;
    LumoGraphicsQualityTiers graphicsQualityTier = LumoGraphicsQualityTiers::Tier2;
    int cullingMask = 0; // nothing before a tier is applied
    FramePlan::Size mainSize;
    bool inSafeMode = false;
    Engine::Rect actuallyRenderRect{0, 0, 1, 1};
    std::optional<Engine::Rect> scissorTestRect;

    Engine::Ref<Engine::Camera> mainCamera;
    Engine::Ref<Engine::Camera> uiCamera;
};

} // namespace TavRender
