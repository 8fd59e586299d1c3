/*
 * Holds a picture in memory, on the device, or only in its file, and moves it between them as
 * needed. Take accepts decoded pixels and remembers the file if there is one; Upload sends them on
 * and then drops the copy in memory if the file can give it again; GetPixels reads it back on
 * demand. Code that needs the bytes must therefore call GetPixels before touching them. Large
 * pictures with a file are also listed for TidyUnseen, which drops them from the device when they
 * have not been used for a while.
 */
#include "engine/graphics/Texture2D.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Mipmaps.h"
#include "engine/graphics/SoftwareDriver.h"
#include "engine/scene/AssetReader.h"
#include "engine/scene/Time.h"

#include <GLES3/gl32.h>

namespace Engine
{

namespace
{

// Reads the picture right away and returns a function that makes the texture from it.
AssetReader::Maker DecodePicture(const std::string& name, const FileBytes& bytes)
{
    // Where nothing is drawn, hardly anybody asks for pixels: they stay in the file until somebody does.
    auto image = bytes.file && !Display::IsOpen() ? Images::Measure(name, bytes) : Images::Read(name, bytes);
    if (!image)
    {
        // An empty maker stands for a picture that couldn't be read.
        return {};
    }
    // The shared pointer lets the function be copied. Its pixels are moved out when it is called,
    // so one maker serves for one texture.
    return [name, bytes, image = std::make_shared<Images::Pixels>(std::move(*image))]
    {
        // The size of 1 x 1 is only a start; Take puts in the real one.
        auto texture = MakeAsset<Texture2D>(name, 1, 1, Texture2D::Format::Rgba, true);
        texture->Take(std::move(*image), bytes);
        return texture.Share();
    };
}

const AssetReader textureReader(typeid(Texture2D), &DecodePicture, {".png", ".jpg", ".jpeg"});

/// Large ones that their files give again.
std::vector<Texture2D*>& GetLarge()
{
    static auto& textures = *new std::vector<Texture2D*>(); // outlives every texture
    return textures;
}

Held<Texture2D> MakePlain(const char* name, std::array<uint8_t, 4> color)
{
    auto texture = MakeAsset<Texture2D>(name, 1, 1);
    texture->SetPixels(color);
    return texture;
}

} // namespace

Texture2D::Texture2D(int newWidth, int newHeight, Format format, bool withMipmaps) : format(format)
{
    // Sizes of zero or less become 1, so there is always a pixel to upload.
    width = std::max(newWidth, 1);
    height = std::max(newHeight, 1);
    // Multiplied as size_t, since 65536 x 65536 would already overflow an int.
    if (static_cast<size_t>(width) * static_cast<size_t>(height) > Images::MostPixels)
    {
        throw std::invalid_argument(Concat("a texture of ", width, " x ", height, " is too large"));
    }
    hasMipmaps = withMipmaps;
    filter = withMipmaps ? Filter::Trilinear : Filter::Bilinear;
    // The new bytes are zero: transparent black, or an alpha of 0.
    pixels.resize(static_cast<size_t>(width) * static_cast<size_t>(height) *
                  (format == Format::Rgba ? 4 : 1));
}

Texture2D::~Texture2D()
{
    // The list holds bare pointers, so a texture has to leave it before it is gone.
    std::erase(GetLarge(), this);
}

// Textures stay in the list after they are dropped; the next Bind makes a new name and Upload
// reads the file again.
void Texture2D::TidyUnseen()
{
    constexpr double LongestWait = 5; // seconds
    for (Texture2D* texture : GetLarge())
    {
        if (Time::UnscaledNow() - texture->usedAt > LongestWait)
        {
            texture->DropPixels();
            texture->DropName();
            // The new name will belong to the same display generation as the old one. Without
            // this, Upload would believe that its storage exists and send at most some rows.
            texture->uploadedDevice = 0;
        }
    }
}

Held<Texture2D> Texture2D::FromImage(const std::string& name, std::string_view bytes, bool hasMipmaps)
{
    auto texture = MakeAsset<Texture2D>(name, 1, 1, Format::Rgba, hasMipmaps);
    return texture->LoadImage(bytes) ? texture : nullptr;
}

bool Texture2D::LoadImage(std::string_view bytes)
{
    auto image = Images::Read(GetName(), bytes);
    if (image)
    {
        Take(std::move(*image));
    }
    // When reading fails, the texture keeps what it had.
    return image.has_value();
}

void Texture2D::Take(Images::Pixels&& image, const FileBytes& bytes)
{
    constexpr int LargestToKeep = 1 << 19; // pixels: reading them again takes a few milliseconds
    // Leaving the list first keeps a texture that takes a second picture from being in it twice.
    std::erase(GetLarge(), this);
    source = bytes.file ? bytes : FileBytes();
    // The limit is 524288 pixels: 1024 x 512 just stays out of the list, 1024 x 1024 goes in.
    if (source.file && image.width * image.height > LargestToKeep)
    {
        GetLarge().push_back(this);
        usedAt = Time::UnscaledNow();
    }
    format = Format::Rgba;
    isOpaque = image.isOpaque;
    width = image.width;
    height = image.height;
    pixels = std::move(image.bytes);
    uploadedDevice = 0; // all anew: its format may be another
    MarkChanged();
}

const std::vector<uint8_t>& Texture2D::GetPixels() const
{
    // Empty means dropped or not read yet. If the file can't be read now, zeros of the full size
    // take its place, so that callers can still index by width and height.
    if (pixels.empty())
    {
        auto image = Images::Read(GetName(), source);
        isOpaque = image && image->isOpaque;
        pixels = image ? std::move(image->bytes)
                       : std::vector<uint8_t>(static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
    }
    return pixels;
}

void Texture2D::SetPixels(std::span<const uint8_t> bytes)
{
    SetPixels(0, 0, width, height, bytes);
}

void Texture2D::SetPixels(int x, int y, int columns, int rows, std::span<const uint8_t> bytes)
{
    const size_t unit = format == Format::Rgba ? 4 : 1;
    // Subtracting from the width, rather than adding to x, can't overflow, as x is known not to be
    // negative by then.
    if (x < 0 || y < 0 || columns <= 0 || rows <= 0 || columns > width - x || rows > height - y ||
        bytes.size() < static_cast<size_t>(columns) * static_cast<size_t>(rows) * unit)
    {
        throw std::out_of_range("pixels outside of the texture " + GetName());
    }
    // The pixels must be here before the source is forgotten, or those outside the changed part
    // would be lost.
    GetPixels();
    source = {}; // it isn't what the file shows any more
    isOpaque = false;
    // TidyUnseen would otherwise drop pixels that no file can give back.
    std::erase(GetLarge(), this);
    const size_t length = static_cast<size_t>(columns) * unit;
    for (int row = 0; row < rows; ++row)
    {
        // In an Rgba texture 8 wide, x = 2 and y = 3 start at byte (3 * 8 + 2) * 4 = 104.
        const size_t to =
            (static_cast<size_t>(y + row) * static_cast<size_t>(width) + static_cast<size_t>(x)) * unit;
        std::memcpy(pixels.data() + to, bytes.data() + static_cast<size_t>(row) * length, length);
    }
    // The changed rows are one range, empty when its start isn't below its end. Rows 2 to 3 and
    // then 10 to 11 make it 2 up to 12, with the untouched rows between them sent as well.
    const bool isFirst = firstChangedRow >= endOfChangedRows;
    firstChangedRow = isFirst ? y : std::min(firstChangedRow, y);
    endOfChangedRows = isFirst ? y + rows : std::max(endOfChangedRows, y + rows);
    MarkChanged();
}

Color Texture2D::GetPixel(int x, int y) const
{
    // Places outside are moved to the nearest edge.
    const size_t place = static_cast<size_t>(std::clamp(y, 0, height - 1)) * static_cast<size_t>(width) +
                         static_cast<size_t>(std::clamp(x, 0, width - 1));
    if (format == Format::Alpha)
    {
        // The bytes can be read directly here: Take, which sets the source, also makes the format
        // Rgba, so an Alpha texture has no file for which Upload would drop them.
        return {1, 1, 1, static_cast<float>(pixels[place]) / 255};
    }
    const uint8_t* pixel = GetPixels().data() + place * 4;
    return {static_cast<float>(pixel[0]) / 255, static_cast<float>(pixel[1]) / 255,
            static_cast<float>(pixel[2]) / 255, static_cast<float>(pixel[3]) / 255};
}

const Held<Texture2D>& Texture2D::White()
{
    static const Held<Texture2D> texture = MakePlain("white", {255, 255, 255, 255});
    return texture;
}

const Held<Texture2D>& Texture2D::Black()
{
    static const Held<Texture2D> texture = MakePlain("black", {0, 0, 0, 255});
    return texture;
}

const Held<Texture2D>& Texture2D::Flat()
{
    // Read as a normal map, with each channel doubled less 1, this is about (0.004, 0.004, 1):
    // straight out of the surface.
    static const Held<Texture2D> texture = MakePlain("flat", {128, 128, 255, 255});
    return texture;
}

void Texture2D::Upload()
{
    GetPixels();
    // The order depends on the format, the mipmaps and the driver. The swap happens in the stored
    // pixels themselves, so they are in the other order until the end of this method.
    const bool isBlueFirst = format == Format::Rgba && hasMipmaps && SoftwareDriver::IsUsed();
    if (isBlueFirst)
    {
        SoftwareDriver::SwapRedAndBlue(pixels);
    }
    const GLenum kind = format != Format::Rgba ? GL_RED : isBlueFirst ? SoftwareDriver::BlueFirst : GL_RGBA;
    const GLint internal = format != Format::Rgba ? GL_R8
                           : isBlueFirst          ? SoftwareDriver::BlueFirst
                                                  : GL_RGBA8;
    // GL expects rows padded to 4 bytes by default and would read a row of 5 alpha bytes as 8.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    // A new device or size needs new storage; otherwise the changed rows are enough.
    if (uploadedDevice != device || uploadedWidth != width || uploadedHeight != height)
    {
        glTexImage2D(GL_TEXTURE_2D, 0, internal, width, height, 0, kind, GL_UNSIGNED_BYTE, pixels.data());
        if (format == Format::Alpha)
        {
            // The single channel is sampled as white with that alpha, the same as GetPixel
            // returns.
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_R, GL_ONE);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_G, GL_ONE);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_B, GL_ONE);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
        }
        uploadedDevice = device;
        uploadedWidth = width;
        uploadedHeight = height;
    }
    else if (firstChangedRow < endOfChangedRows)
    {
        // Bytes in a row, whatever the format: 64 pixels take 256 in Rgba and 64 in Alpha.
        const size_t row = pixels.size() / static_cast<size_t>(height);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, firstChangedRow, width, endOfChangedRows - firstChangedRow, kind,
                        GL_UNSIGNED_BYTE, pixels.data() + row * static_cast<size_t>(firstChangedRow));
    }
    firstChangedRow = endOfChangedRows = 0;
    if (hasMipmaps)
    {
        // The smaller levels are made from the bytes in memory, still in the order just uploaded,
        // so this must come before they are dropped or swapped back.
        Mipmaps::Make(GL_TEXTURE_2D, width, height, {&pixels, 1}, isBlueFirst);
        // Bind looks at this mark after Upload and sets the levels in the same call.
        MarkSamplingChanged();
    }
    if (source.file)
    {
        // Swapped bytes needn't be put right here, since the next GetPixels reads them afresh.
        DropPixels(); // the device has them, and the file for whoever asks again
    }
    else if (isBlueFirst)
    {
        SoftwareDriver::SwapRedAndBlue(pixels); // others read them as they were
    }
}

} // namespace Engine

DESCRIBE(Engine::Texture2D, Engine::Texture)
{
    Constructor<int, int>();
    Method(
        "LoadImage", +[](Self& self, std::string_view bytes) { return self.LoadImage(bytes); });
    Method("GetPixel", &Self::GetPixel);
    StaticProperty(
        "whiteTexture", +[]() { return Self::White(); });
    StaticProperty(
        "blackTexture", +[]() { return Self::Black(); });
}
