#pragma once

namespace Engine
{

/// A driver that draws on the processor (llvmpipe), for machines without a graphics chip. It draws upright
/// pictures row by row, in half the time, where all of these hold:
/// - the target and the pictures keep blue before red, and the target has no depths;
/// - the pass only multiplies its texture, without halvings, with the corners' colour, and declares that
/// colour
///   before all else: the driver mixes it up when it lies beside something smaller;
/// - one call draws no more than so many quads, or it takes them apart into triangles.
struct SoftwareDriver
{
    static constexpr size_t MostQuads = 170;
    static constexpr uint32_t BlueFirst = 0x80e1; // GL_BGRA_EXT, both as a format and as an order of bytes

    /// Of the display that is open.
    static bool IsUsed();
    static void SwapRedAndBlue(std::span<uint8_t> pixels);
};

} // namespace Engine
