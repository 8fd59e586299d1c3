#pragma once

#include "engine/graphics/Texture.h"

namespace Engine
{

/// A target that cameras and passes draw into and that shaders can sample. Colours are kept as written: no
/// conversion between linear and display colours anywhere.
class RenderTexture : public Texture
{
public:
    enum class Format
    {
        ARGB32,
        ARGBHalf,
        RGB111110Float,
        R8,
        RHalf,
        Depth,    // depth only, read as a number
        Shadowmap // depth only, read as a comparison
    };

    /// `depthBits` is 0, 16 or 24; 24 brings a stencil.
    RenderTexture(int width, int height, int depthBits = 24, Format format = Format::ARGB32);
    ~RenderTexture() override;

    Format GetFormat() const { return format; }
    int GetDepthBits() const { return depthBits; }
    /// For one with colours. New depths hold nothing yet.
    void SetDepthBits(int value);
    bool HasColor() const { return format != Format::Depth && format != Format::Shadowmap; }

    /// Drops its memory on the device; it comes back empty when it is next used.
    void Release();

    /// The pool of temporaries: for targets that live within a frame. Filter bilinear, edges clamped, content
    /// undefined.
    static Held<RenderTexture> Take(int width, int height, int depthBits = 0, Format format = Format::ARGB32,
                                    Filter filter = Filter::Bilinear);
    static void GiveBack(const Held<RenderTexture>& texture);
    /// Taken and not given back yet.
    static int CountTaken();

    /// Drops what has not been taken for some frames. Once a frame.
    static void TidyPool();

    // What it holds, from the bottom row up; empty without an open display. Slow: for pictures and tests.
    std::vector<uint8_t> ReadBytes(); // RGBA
    /// 0..1, or beyond for the formats that hold more; depths in r.
    std::vector<Color> Read();

    /// From now on it is drawn into.
    void MakeCurrent();

private:
    void Upload() override;
    void AttachDepths();

    Format format;
    int depthBits;
    uint32_t frame = 0;     // GL names: of the two together,
    uint32_t depthName = 0; // of the depth where it can't be sampled
    int unusedFrames = 0;   // in the pool
    bool isTaken = false;
};

} // namespace Engine
