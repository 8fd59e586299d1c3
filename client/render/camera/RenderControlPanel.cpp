/*
 * Finds four cameras by name and keeps them in a table indexed by CameraID, through which scripts
 * switch them and change their settings. OnCreated fills the table, OnStarted brings the cameras
 * to their first state through Reset, and OnLateFrame then carries the main camera's pose over to
 * the auxiliary ones. The methods pass over an entry that is null, so callers needn't ask first
 * whether a camera exists.
 */
#include "client/render/camera/RenderControlPanel.h"
#include "client/base/LayersID.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Node.h"

namespace TavRender
{

using Clear = Engine::CameraSettings::Clear;
using Client::LayersMask;

void RenderControlPanel::OnCreated()
{
    // In the order of CameraID, because the index here is the one Get() uses. The second string
    // names the child that holds the camera; empty means the node itself.
    constexpr std::array<std::pair<const char*, const char*>, 4> places = {
        {{"camera_main", ""}, {"camera_aux1", ""}, {"camera_aux2", ""}, {"camera_ui", "Camera"}}};
    for (size_t i = 0; i < cameras.size(); ++i)
    {
        const auto& [name, inside] = places[i];
        if (Engine::Node* const node = Engine::Node::Find(name))
        {
            const Engine::Node* const holder = *inside != '\0' ? node->FindChild(inside) : node;
            // The node is kept even if no camera is found on it: it can still be switched on and
            // off, while changes of settings do nothing.
            cameras[i] = {node, holder != nullptr ? holder->Get<Engine::Camera>() : nullptr};
        }
    }
}

void RenderControlPanel::OnStarted()
{
    Reset();
}

void RenderControlPanel::Reset()
{
    EnableCameraObject(CameraID::Main);
    EnableCameraObject(CameraID::UI);
    for (const CameraID id : {CameraID::Aux1, CameraID::Aux2})
    {
        DisableCameraObject(id);
        // Copied before the mask and the clear operation are set below, so that those have the
        // last word over what the copy brings along.
        CameraSettingCopy(id, CameraID::Main);
    }
    SetCameraCullingMask(CameraID::Aux1, static_cast<int>(LayersMask::AuxCamera1));
    SetCameraCullingMask(CameraID::Aux2, static_cast<int>(LayersMask::AuxCamera2));
    SetCameraClearOperation(CameraID::Aux1, CameraClearOperations::None);
}

void RenderControlPanel::OnLateFrame()
{
    const Engine::Node* const main = GetCameraObject(CameraID::Main);
    for (const auto& [id, type] : {std::pair(CameraID::Aux1, AuxCamera1TransformType),
                                   std::pair(CameraID::Aux2, AuxCamera2TransformType)})
    {
        Engine::Node* const node = GetCameraObject(id);
        // A camera set to Custom keeps the pose others give it, and one that is off is skipped.
        // Only position and rotation are taken over here, no other settings.
        if (main != nullptr && node != nullptr && node->IsActive() && type == AuxCameraTransformType::Default)
        {
            node->SetPosition(main->GetPosition());
            node->SetRotation(main->GetRotation());
        }
    }
}

const RenderControlPanel::Entry& RenderControlPanel::Get(CameraID id) const
{
    const auto index = static_cast<size_t>(id);
    // Scripts may pass any number. A negative one turns into a huge index, so both -1 and 7 end at
    // entry 0, the main camera.
    return cameras[index < cameras.size() ? index : 0];
}

void RenderControlPanel::SwitchCameraObject(CameraID id, bool on)
{
    if (Engine::Node* const node = GetCameraObject(id))
    {
        // Switches the whole node: for the UI camera that is "camera_ui" with everything below it,
        // not just the child that holds the camera.
        node->SetActive(on);
    }
}

void RenderControlPanel::CameraSettingCopy(CameraID to, CameraID from)
{
    Engine::Camera* const copy = GetCamera(to);
    const Engine::Camera* const original = GetCamera(from);
    if (copy != nullptr && original != nullptr)
    {
        copy->CopyFrom(*original);
    }
}

void RenderControlPanel::SetCameraCullingMask(CameraID id, int layers)
{
    if (Engine::Camera* const camera = GetCamera(id))
    {
        camera->cullingMask = layers;
    }
}

void RenderControlPanel::SetCameraClearOperation(CameraID id, CameraClearOperations operation)
{
    // Indexed by CameraClearOperations, so both orders must stay the same: 1 gives Depth, while 4
    // is out of range and falls back to Skybox.
    constexpr std::array ways = {Clear::Nothing, Clear::Depth, Clear::Skybox, Clear::SolidColor};
    const auto index = static_cast<size_t>(operation);
    if (Engine::Camera* const camera = GetCamera(id))
    {
        camera->clear = index < ways.size() ? ways[index] : Clear::Skybox;
    }
}

void RenderControlPanel::SwitchHdr(CameraID id, bool on)
{
    if (Engine::Camera* const camera = GetCamera(id))
    {
        camera->allowsHdr = on;
    }
}

float RenderControlPanel::GetCameraDepth(CameraID id) const
{
    const Engine::Camera* const camera = GetCamera(id);
    // A missing camera gives 0 as well, which can't be told from a real depth of 0.
    return camera != nullptr ? camera->depth : 0;
}

void RenderControlPanel::SetCameraDepth(CameraID id, float depth)
{
    if (Engine::Camera* const camera = GetCamera(id))
    {
        camera->depth = depth;
    }
}

} // namespace TavRender

DESCRIBE(TavRender::RenderControlPanel, Engine::Component)
{
    Field("AuxCamera1TransformType", &Self::AuxCamera1TransformType);
    Field("AuxCamera2TransformType", &Self::AuxCamera2TransformType);
    Method("GetCameraObject", &Self::GetCameraObject);
    Method("GetCamera", &Self::GetCamera);
    Method("EnableCameraObject", &Self::EnableCameraObject);
    Method("DisableCameraObject", &Self::DisableCameraObject);
    Method("CameraSettingCopy", &Self::CameraSettingCopy);
    Method("SetCameraCullingMask", &Self::SetCameraCullingMask);
    Method("SetCameraClearOperation", &Self::SetCameraClearOperation);
    Method("EnableHDR", &Self::EnableHDR);
    Method("DisableHDR", &Self::DisableHDR);
    Method("GetCameraDepth", &Self::GetCameraDepth);
    Method("SetCameraDepth", &Self::SetCameraDepth);
    Method("Reset", &Self::Reset);
}

DESCRIBE_ENUM(TavRender::AuxCameraTransformType, Default, Custom)
