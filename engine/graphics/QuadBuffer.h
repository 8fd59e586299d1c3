#pragma once

namespace Engine
{

/// Many quads in one buffer that is refilled when they change: widgets, letters, particles. Memory is kept.
///
///     quads.Clear();
///     QuadBuffer::Corner* corners = quads.Add(count);   // four a quad: around it, clockwise
///     …
///     Graphics::SelectPass(material, 0);
///     quads.Draw(first, count);                          // as often as there are textures or clips
class QuadBuffer
{
public:
    struct Corner
    {
        Vector3 position;
        Vector2 uv;
        uint32_t color = 0xffffffff; // see Pack()
    };

    QuadBuffer() = default;
    QuadBuffer(const QuadBuffer&) = delete;
    QuadBuffer& operator=(const QuadBuffer&) = delete;
    ~QuadBuffer();

    static uint32_t Pack(const Color& color);

    void Clear();
    /// Valid until the next call.
    Corner* Add(size_t quads = 1);
    size_t GetCount() const { return corners.size() / 4; }
    /// To change quads in place; call it again after each frame in which they change.
    std::span<Corner> Change();

    /// With the pass selected last.
    void Draw(size_t first, size_t count);
    void Draw() { Draw(0, GetCount()); }

private:
    std::vector<Corner> corners;
    size_t capacity = 0; // of the device's buffer, in quads
    bool isChanged = true;
    uint32_t array = 0;
    std::array<uint32_t, 2> buffers{};
    uint32_t device = 0;
};

} // namespace Engine
