#pragma once

#include "engine/graphics/RenderTexture.h"

namespace Engine
{

/// What the machine and its graphics device are and can do.
struct DeviceInfo
{
    enum class Api
    {
        None = 4, // no display is open
        OpenGlEs3 = 11
    };

    std::string gpuName;
    Api api = Api::None;
    std::string deviceName;
    std::string deviceModel;
    std::string operatingSystem;
    int systemMemory = 0;     // in MB
    int graphicsMemory = 0;   // in MB
    int largestTarget = 4096; // pixels on a side
    bool canFetchFramebuffer = false;
    uint32_t targetFormats = 0;    // a bit for each RenderTexture::Format
    uint32_t blendableFormats = 0; // the same

    bool CanDrawInto(RenderTexture::Format format) const;
    bool CanBlend(RenderTexture::Format format) const;

    static const DeviceInfo& Get();
    /// In place of what the machine says; nothing takes it back.
    static void Replace(std::optional<DeviceInfo> record);
};

} // namespace Engine
