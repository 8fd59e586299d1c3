/*
 * Recognizes the llvmpipe driver and adapts shader texts and pixel bytes to it.
 */
#include "engine/graphics/SoftwareDriver.h"
#include "engine/graphics/Display.h"

#include <GLES3/gl32.h>

namespace Engine
{

bool SoftwareDriver::IsUsed()
{
    static uint32_t device = 0;
    static bool isUsed = false;
    // The driver is asked for its name only when the display's generation differs from that of the
    // last call; otherwise the earlier answer stands.
    if (std::exchange(device, Display::GetGeneration()) != Display::GetGeneration())
    {
        const auto* const name = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
        isUsed = name != nullptr && std::string_view(name).find("llvmpipe") != std::string_view::npos;
    }
    return isUsed;
}

std::string SoftwareDriver::KeepColorsWhole(std::string shader)
{
    constexpr std::string_view word = "varying ";
    constexpr std::string_view apart = "centroid "; // the same place, as nothing is sampled more than once
    size_t place = IsUsed() ? shader.find(word) : std::string::npos;
    while (place != std::string::npos)
    {
        const std::string_view rest = std::string_view(shader).substr(place);
        // Looks at one declaration, up to its semicolon: "varying vec2 uv;" becomes "centroid
        // varying vec2 uv;", while one with a vec4 stays.
        if (rest.substr(0, rest.find(';')).find("vec4") == std::string_view::npos)
        {
            shader.insert(place, apart);
            // Steps back onto the same word after the insertion; without it the search would find
            // that word again, without end.
            place += apart.size();
        }
        place = shader.find(word, place + word.size());
    }
    return shader;
}

void SoftwareDriver::SwapRedAndBlue(std::span<uint8_t> pixels)
{
    // An incomplete pixel at the end is left alone.
    for (size_t i = 0; i + 3 < pixels.size(); i += 4)
    {
        std::swap(pixels[i], pixels[i + 2]);
    }
}

} // namespace Engine
