/*
 * Measures the device and writes what it finds into the report kept by the tiers, then lets the
 * tiers settle the graphics configuration. If they answer true, the pipeline leaves its safe mode;
 * in either case the caller gets the report. The device part is written first, so it is there
 * whatever the tiers answer.
 */
#include "client/render/pipeline/LumoplayL6RenderMasterControl.h"
#include "engine/core/Describe.h"
#include "engine/graphics/DeviceInfo.h"
#include "engine/graphics/Display.h"

namespace TavRender
{

using Engine::DeviceInfo;
using Engine::Display;
using Format = Engine::RenderTexture::Format;

Engine::Json LumoplayL6RenderMasterControl::ApplyDeviceSpecificGraphicsConfig(
    const std::optional<std::vector<int>>& overrideSettings)
{
    ReportDevice();
    // A false answer leaves the safe mode as it was, and the report is still returned.
    if (tiers.ApplyDeviceSpecificGraphicsConfig(overrideSettings, GetRatio()))
    {
        ToggleGraphicsPipelineSafeMode(false);
    }
    return tiers.gfxFeatureInfo;
}

void LumoplayL6RenderMasterControl::ReportDevice()
{
    const DeviceInfo& device = DeviceInfo::Get();
    Engine::Json& report = tiers.gfxFeatureInfo;
    report.Set("screenWidth", Display::GetWidth());
    report.Set("screenHeight", Display::GetHeight());
    // Height over width, so 1920 by 1080 gives 0.5625; the casts keep the fraction, which a
    // division of whole numbers would cut to 0.
    const float ratio = static_cast<float>(Display::GetHeight()) / static_cast<float>(Display::GetWidth());
    report.Set("fullScreenHWRatio", static_cast<double>(ratio));
    report.Set("systemGPUName", device.gpuName);
    // An API other than OpenGlEs3 is reported as "Null".
    report.Set("systemGraphicsAPIType", device.api == DeviceInfo::Api::OpenGlEs3 ? "OpenGLES3" : "Null");
    report.Set("deviceName", "Linux"); // its own name is the owner's business
    report.Set("deviceModel", device.deviceModel);
    report.Set("systemVersion", device.operatingSystem);
    report.Set("systemMemSize", device.systemMemory);
    report.Set("gfxMemSize", device.graphicsMemory);
    report.Set("supportsFramebufferFetch", device.canFetchFramebuffer);
    report.Set("supportsARGBHalf", device.CanDrawInto(Format::ARGBHalf));
    report.Set("supportsARGBHalfBlending", device.CanBlend(Format::ARGBHalf));
    report.Set("supportsRGB111110Float", device.CanDrawInto(Format::RGB111110Float));
    report.Set("supportsRGB111110FloatBlending", device.CanBlend(Format::RGB111110Float));
    report.Set("depthMapRTFormat", GetFeatures().depthMap.isSupportedByHardware ? "Depth" : "Unsupport");
    const Format shadows = GetFeatures().shadowFormat;
    // A format other than R8 and RHalf is reported as ARGB32.
    report.Set("shadowRTFormat", shadows == Format::R8      ? "R8"
                                 : shadows == Format::RHalf ? "RHalf"
                                                            : "ARGB32");
}

} // namespace TavRender

DESCRIBE(TavRender::LumoplayL6RenderMasterControl, Engine::Component) {}
