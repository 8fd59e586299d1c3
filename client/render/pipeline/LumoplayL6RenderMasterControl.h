#pragma once

#include "client/render/pipeline/RenderPipeline.h"

namespace TavRender
{

/// The game's picture, on "camera_main". Others reach it through LumoplayRenderMasterControlAgent.
class LumoplayL6RenderMasterControl : public RenderPipeline
{
public:
    /// Ends the safe mode, unless the server sets the tiers by hand.
    Engine::Json ApplyDeviceSpecificGraphicsConfig(
        const std::optional<std::vector<int>>& overrideSettings) override;

private:
    void ReportDevice();
};

} // namespace TavRender
