#pragma once

namespace Engine
{

/// The halved pictures of the texture that is bound. The device makes them, but for a driver whose fences
/// have to be held: it would draw each as a scene of its own, and nobody can hold the fences within one call.
class Mipmaps
{
public:
    /// One picture for each face, RGBA or a single channel, as they are on the device.
    static void Make(uint32_t kind, int width, int height, std::span<const std::vector<uint8_t>> faces,
                     bool isBlueFirst = false);
};

} // namespace Engine
