#pragma once

#include "client/render/pipeline/RenderTypes.h"
#include "engine/core/Ref.h"

namespace Engine
{
class Light;
class Node;
} // namespace Engine

namespace TavRender
{

/// The lights that hang on the camera, below its child "CameraSpaceLightingSetups": for models in front of
/// the scene, and for models in the interface. While one rig is used, shaders read its values in place of the
/// scene's.
class LightRigs
{
public:
    struct LightingSetup
    {
        Engine::Ref<Engine::Light> primary;
        Engine::Ref<Engine::Light> secondary;
    };

    void FindBelow(const Engine::Node& camera);

    /// Nothing when one of the six lights is missing.
    void SetCameraSpaceLightProperties(const Engine::Color& osdPrimary, const Engine::Color& osdSecondary,
                                       const Engine::Color& uiPrimary, const Engine::Color& uiSecondary);

    /// Null when that one is not for the layer OSD.
    const LightingSetup* GetOsdSetup() const;
    bool IsUiLit() const { return flag == CameraSpaceLightingSetupFlags::UICamera && uiCamera.primary; }

    /// Shaders read these lights while it lives, and after it what they read before.
    class Override
    {
    public:
        /// `parameters`: strength of the first light, of the second, of indirect light, of its highlights.
        /// `fromCamera`: the lights turn with the rig's parent not at all, as the interface does not either.
        Override(const LightingSetup& setup, const Engine::Vector4& parameters, const Engine::Color& ambient,
                 bool fromCamera, LightsConfig configOfScene);
        Override(const Override&) = delete;
        ~Override();

    private:
        std::array<Engine::Vector4, 5> saved;
        LightsConfig configOfScene;
    };

    CameraSpaceLightingSetupFlags flag = CameraSpaceLightingSetupFlags::None;
    LightingSetup osdLeft;
    LightingSetup osdRight;
    LightingSetup uiCamera;
    Engine::Vector4 osdDynamicGIParams{0};
    Engine::Vector4 uiCameraDynamicGIParams{0};
    Engine::Color osdAndUIAmbientColor{0, 0, 0, 1};
};

} // namespace TavRender
