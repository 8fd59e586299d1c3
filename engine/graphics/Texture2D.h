#pragma once

#include "engine/graphics/Images.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/AssetReader.h"

namespace Engine
{

/// A picture from pixels or from a PNG or JPEG file.
class Texture2D : public Texture
{
public:
    enum class Format
    {
        Rgba, // four bytes a pixel
        Alpha // one byte a pixel; shaders read white with that alpha
    };

    Texture2D() : Texture2D(4, 4) {}
    /// Transparent black.
    Texture2D(int width, int height, Format format = Format::Rgba, bool hasMipmaps = false);
    ~Texture2D() override;

    /// Null, with the reason logged, when the bytes are no picture.
    static Held<Texture2D> FromImage(const std::string& name, std::string_view bytes,
                                     bool hasMipmaps = false);
    /// Takes over the picture and its size; false, with the reason logged, when the bytes are none.
    bool LoadImage(std::string_view bytes);

    /// With the file's bytes, where they can be kept: the pixels stay only until the device has them.
    void Take(Images::Pixels&& image, const FileBytes& bytes = {});

    /// Rows from the bottom up.
    void SetPixels(std::span<const uint8_t> bytes);
    /// One rectangle of it: for atlases that fill up while the game runs.
    void SetPixels(int x, int y, int columns, int rows, std::span<const uint8_t> bytes);
    const std::vector<uint8_t>& GetPixels() const;
    /// They are in memory: asking for them reads no file.
    bool HasPixels() const { return !pixels.empty(); }
    Color GetPixel(int x, int y) const;

    /// Once a frame: large pictures that nobody has drawn for a while, the maps of a closed screen, are left
    /// in their files until somebody does.
    static void TidyUnseen();

    static const Held<Texture2D>& White();
    static const Held<Texture2D>& Black();
    /// A normal map without bumps.
    static const Held<Texture2D>& Flat();

private:
    void Upload() override;
    void DropPixels() { std::vector<uint8_t>().swap(pixels); } // with their memory

    Format format = Format::Rgba;
    mutable std::vector<uint8_t> pixels; // none: as `source` has them
    FileBytes source;
    int firstChangedRow = 0;
    int endOfChangedRows = 0;
    uint32_t uploadedDevice = 0; // what the device has
    int uploadedWidth = 0;
    int uploadedHeight = 0;
};

} // namespace Engine
