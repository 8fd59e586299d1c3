#pragma once

namespace Engine
{

/// Picture files.
class Images
{
public:
    struct Pixels
    {
        int width = 0;
        int height = 0;
        std::vector<uint8_t> bytes; // RGBA, rows from the bottom up
        bool isOpaque = false;      // known of files: nothing shows through any of it
    };

    /// A few bytes of a broken or hostile file may ask for gigabytes.
    static constexpr size_t MostPixels = size_t(1) << 25;

    /// PNG or JPEG; nothing, with the reason logged, when it is neither or broken.
    static std::optional<Pixels> Read(const std::string& name, std::string_view file);
    /// Only how large it is, without its pixels: for whoever may never need them.
    static std::optional<Pixels> Measure(const std::string& name, std::string_view file);
    [[nodiscard]] static bool WritePng(const std::filesystem::path& file, const Pixels& pixels);
};

} // namespace Engine
