#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Camera;
}

namespace TavRender
{

enum class CameraID
{
    Main,
    Aux1,
    Aux2,
    UI
};

enum class CameraClearOperations
{
    None,
    Depth,
    SkyBox,
    SolidColor
};

enum class AuxCameraTransformType
{
    Default, // stands where the main camera stands
    Custom
};

/// The four cameras that outlive every scene. An unknown number stands for the main one.
class RenderControlPanel : public Engine::Component
{
public:
    /// Null when the first scene has no such camera.
    Engine::Node* GetCameraObject(CameraID id) const { return Get(id).node.Get(); }
    Engine::Camera* GetCamera(CameraID id) const { return Get(id).camera.Get(); }
    void EnableCameraObject(CameraID id) { SwitchCameraObject(id, true); }
    void DisableCameraObject(CameraID id) { SwitchCameraObject(id, false); }
    void CameraSettingCopy(CameraID to, CameraID from);
    void SetCameraCullingMask(CameraID id, int layers);
    void SetCameraClearOperation(CameraID id, CameraClearOperations operation);
    void EnableHDR(CameraID id) { SwitchHdr(id, true); }
    void DisableHDR(CameraID id) { SwitchHdr(id, false); }
    float GetCameraDepth(CameraID id) const;
    void SetCameraDepth(CameraID id, float depth);
    /// The auxiliary cameras are off, and set up for the layers that are kept for them.
    void Reset();

    AuxCameraTransformType AuxCamera1TransformType = AuxCameraTransformType::Default;
    AuxCameraTransformType AuxCamera2TransformType = AuxCameraTransformType::Default;

private:
    struct Entry
    {
        Engine::Ref<Engine::Node> node;
        Engine::Ref<Engine::Camera> camera;
    };

    void OnCreated() override;
    void OnStarted() override;
    void OnLateFrame() override;

    const Entry& Get(CameraID id) const;
    void SwitchCameraObject(CameraID id, bool on);
    void SwitchHdr(CameraID id, bool on);

    std::array<Entry, 4> cameras;
};

} // namespace TavRender
