/*
 * Gathers what the operating system and the open graphics device report into one record, and
 * answers from its bit masks which formats can be drawn into or blended. Get builds the record on
 * first use, and again whenever the display's generation has changed, so values copied from it may
 * be out of date after a reopening. A record given to Replace goes before it, and then nothing is
 * asked. The device's part needs an open display; without one those fields keep their defaults.
 */
#include "engine/graphics/DeviceInfo.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/graphics/Display.h"

#include <fstream>

#include <GLES3/gl32.h>
#include <sys/utsname.h>
#include <unistd.h>

namespace Engine
{

namespace
{

std::optional<DeviceInfo> replacement;

constexpr uint32_t Bit(RenderTexture::Format format)
{
    // The format's number is its bit, 3 giving 8, so a mask has room for the numbers 0 to 31.
    return 1u << static_cast<uint32_t>(format);
}

std::string ReadFirstLine(const char* file)
{
    // Stays empty when the file can't be read, which AskMachine takes as no answer.
    std::string line;
    std::ifstream stream(file);
    std::getline(stream, line);
    return line;
}

void AskDevice(DeviceInfo& info)
{
    using Format = RenderTexture::Format;
    const auto text = [](GLenum what)
    {
        // Null when the query fails, and a string can't be made from null.
        const auto* name = reinterpret_cast<const char*>(glGetString(what));
        return std::string(name != nullptr ? name : "");
    };
    info.gpuName = text(GL_RENDERER);
    info.api = DeviceInfo::Api::OpenGlEs3;
    GLint largest = 0;
    glGetIntegerv(GL_MAX_RENDERBUFFER_SIZE, &largest);
    // A failed query leaves 0 there, and the default stands.
    info.largestTarget = std::max(info.largestTarget, largest);
    // Spaces at both ends let the first and last names match as whole words too; a name that only
    // begins a longer one doesn't.
    const std::string extensions = " " + text(GL_EXTENSIONS) + " ";
    const auto has = [&extensions](std::string_view name)
    { return extensions.find(Concat(" ", name, " ")) != std::string::npos; };
    const bool hasFloats =
        has("GL_EXT_color_buffer_float") || text(GL_VERSION).find("ES 3.2") != std::string::npos;
    const bool hasHalfs = hasFloats || has("GL_EXT_color_buffer_half_float");
    info.canFetchFramebuffer =
        has("GL_EXT_shader_framebuffer_fetch") || has("GL_ARM_shader_framebuffer_fetch");
    // With half floats alone this has ARGBHalf and RHalf, but not RGB111110Float.
    info.blendableFormats = Bit(Format::ARGB32) | Bit(Format::R8) |
                            (hasHalfs ? Bit(Format::ARGBHalf) | Bit(Format::RHalf) : 0) |
                            (hasFloats ? Bit(Format::RGB111110Float) : 0);
    info.targetFormats = info.blendableFormats | Bit(Format::Depth) | Bit(Format::Shadowmap);
}

DeviceInfo AskMachine()
{
    DeviceInfo info;
    utsname system{};
    uname(&system);
    info.operatingSystem = Concat(system.sysname, " ", system.release);
    info.deviceName = system.nodename;
    info.deviceModel = ReadFirstLine("/sys/devices/virtual/dmi/id/product_name");
    info.deviceModel = info.deviceModel.empty() ? system.machine : info.deviceModel;
    // Widened before multiplying: 4194304 pages of 4096 bytes are 2^34 bytes, too many for 32
    // bits, and come out as 16384 MB.
    info.systemMemory =
        static_cast<int>(static_cast<int64_t>(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGE_SIZE) / (1 << 20));
    info.graphicsMemory = info.systemMemory / 4; // shared: what phones report
    if (Display::IsOpen())
    {
        AskDevice(info);
    }
    return info;
}

} // namespace

bool DeviceInfo::CanDrawInto(RenderTexture::Format format) const
{
    return (targetFormats & Bit(format)) != 0;
}

bool DeviceInfo::CanBlend(RenderTexture::Format format) const
{
    return (blendableFormats & Bit(format)) != 0;
}

const DeviceInfo& DeviceInfo::Get()
{
    static std::optional<DeviceInfo> machine;
    static uint32_t device = 0;
    if (replacement)
    {
        return *replacement;
    }
    const uint32_t now = Display::GetGeneration();
    // The exchange notes the new generation in the same step. Closing counts as a change as well:
    // the generation is 0 then, and the record is built without a device.
    if (std::exchange(device, now) != now || !machine)
    {
        machine = AskMachine();
    }
    return *machine;
}

void DeviceInfo::Replace(std::optional<DeviceInfo> record)
{
    // An empty one lets the machine's own record through again.
    replacement = std::move(record);
}

} // namespace Engine

DESCRIBE(Engine::DeviceInfo)
{
    Enum<Self::Api>("Api", {{"None", Self::Api::None}, {"OpenGlEs3", Self::Api::OpenGlEs3}});
    Static("Get", &Self::Get);
    Field("gpuName", &Self::gpuName);
    Field("api", &Self::api);
    Field("deviceName", &Self::deviceName);
    Field("deviceModel", &Self::deviceModel);
    Field("operatingSystem", &Self::operatingSystem);
    Field("systemMemory", &Self::systemMemory);
    Field("graphicsMemory", &Self::graphicsMemory);
}
