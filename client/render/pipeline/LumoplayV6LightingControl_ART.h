#pragma once

#include "client/render/pipeline/RenderPipeline.h"

namespace TavRender
{

enum class LumoShadingDebugMode
{
    OFF,
    DiffuseColor,
    SpecularColor,
    WorldSpaceNormal,
    Glossiness,
    DirectLight,
    DirectDiffuseLitUp,
    DirectSpecularLitUp,
    DirectLitUp,
    IndirectDiffuseLight,
    IndirectDiffuseLitUp,
    IndirectSpecularLight,
    IndirectSpecularLitUp,
    AllIndirectLight,
    AllIndirectLitUp
};

/// The same picture on the camera of a scene that an artist works on, always in high quality. It can show one
/// part of the light alone, and save a frame in sizes beyond the screen's.
class LumoplayV6LightingControl_ART : public RenderPipeline
{
public:
    enum class LumoScreenGrabCameraMask
    {
        Everything,
        NoUI,
        NoUISkillFX,
        SceneOnly
    };
    enum class LumoScreenGrabSize
    {
        _4096x2304 = 0,
        _8192x4608 = 1,
        _iPhone8Plus = 11,
        _iPhoneXR = 12,
        _iPhoneXS = 13,
        _iPhoneXSMax = 14,
        _iPadPro10 = 15,
        _iPadPro11 = 16,
        _iPadPro13 = 17
    };

    LumoShadingDebugMode shadingDebugMode = LumoShadingDebugMode::OFF;
    bool debugModeToneMapping = false;
    LumoScreenGrabCameraMask lumoScreenGrabCameraMask = LumoScreenGrabCameraMask::Everything;
    LumoScreenGrabSize lumoScreenGrabSize = LumoScreenGrabSize::_4096x2304;

    /// The next frame goes into that PNG file, and not to the screen.
    void ExecuteScreenGrab(std::filesystem::path file) { grabFile = std::move(file); }
    /// The same answer on every device: artists see all there is.
    Engine::Json ApplyDeviceSpecificGraphicsConfig(const std::optional<std::vector<int>>&) override;
    /// Draws before the scene, into the same target: what the scene is put into.
    void SetARCamera(Engine::Camera* camera, bool on);
    void ToggleARCamera(bool on) { isArCameraOn = on; }

private:
    void OnStarted() override;
    FramePlan MakePlan() override;
    bool PrepareScene(const Engine::Held<Engine::RenderTexture>& target) override;
    void TakeGrab(Engine::RenderTexture& picture) override;
    void ApplyShadingDebugMode() const;

    std::filesystem::path grabFile;
    Engine::Ref<Engine::Camera> arCamera;
    bool isArCameraOn = false;
};

} // namespace TavRender
