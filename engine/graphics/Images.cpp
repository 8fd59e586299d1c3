#include "engine/graphics/Images.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

#include <stb_image.h>
#include <stb_image_write.h>

namespace Engine
{

namespace
{

constexpr int LargestSide = 16384;

} // namespace

std::optional<Images::Pixels> Images::Read(const std::string& name, std::string_view file)
{
    const auto* bytes = reinterpret_cast<const stbi_uc*>(file.data());
    const int size = static_cast<int>(std::min<size_t>(file.size(), std::numeric_limits<int>::max()));
    Pixels pixels;
    int channels = 0;
    // The size first: a few bytes of a broken file may ask for gigabytes.
    if (!stbi_info_from_memory(bytes, size, &pixels.width, &pixels.height, &channels) ||
        pixels.width > LargestSide || pixels.height > LargestSide)
    {
        Log::Error(Concat(name, ": no picture that can be shown"));
        return std::nullopt;
    }
    const std::unique_ptr<stbi_uc, void (*)(void*)> decoded(
        stbi_load_from_memory(bytes, size, &pixels.width, &pixels.height, &channels, 4), &stbi_image_free);
    if (!decoded)
    {
        Log::Error(Concat(name, ": broken picture: ", stbi_failure_reason()));
        return std::nullopt;
    }
    const size_t row = static_cast<size_t>(pixels.width) * 4;
    pixels.bytes.resize(row * static_cast<size_t>(pixels.height));
    for (int y = 0; y < pixels.height; ++y)
    {
        std::memcpy(pixels.bytes.data() + row * static_cast<size_t>(pixels.height - 1 - y),
                    decoded.get() + row * static_cast<size_t>(y), row);
    }
    return pixels;
}

bool Images::WritePng(const std::filesystem::path& file, const Pixels& pixels)
{
    std::error_code ignored;
    std::filesystem::create_directories(file.parent_path(), ignored);
    const int row = pixels.width * 4;
    // A negative stride from the top row on turns it round.
    const uint8_t* top =
        pixels.bytes.data() + static_cast<size_t>(row) * static_cast<size_t>(pixels.height - 1);
    if (!stbi_write_png(file.c_str(), pixels.width, pixels.height, 4, top, -row))
    {
        Log::Error(Concat("The picture ", file.string(), " can't be written"));
        return false;
    }
    return true;
}

} // namespace Engine
