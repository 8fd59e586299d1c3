#pragma once

namespace Engine
{

/// A driver that draws on the processor (llvmpipe), for machines without a graphics chip. It draws upright
/// pictures row by row, in half the time, where target and pictures keep blue before red, the target has no
/// depths, and the pass only multiplies its texture, without halvings, with the corners' colour. A call with
/// more quads than this is taken apart into triangles.
struct SoftwareDriver
{
    static constexpr size_t MostQuads = 170;
    static constexpr uint32_t BlueFirst = 0x80e1; // GL_BGRA_EXT, both as a format and as an order of bytes

    /// Of the display that is open.
    static bool IsUsed();
    static void SwapRedAndBlue(std::span<uint8_t> pixels);
    /// It packs what goes from corners to pixels, and row by row it then mixes up a colour that shares its
    /// place with something smaller: nothing would be seen. What is smaller than a colour gets places of its
    /// own.
    static std::string KeepColorsWhole(std::string shader);
};

} // namespace Engine
