/*
 * Fills the smaller levels of the bound texture down to a single pixel. Either the device does it
 * in one call, or, where SceneFences wants fences held, the levels are halved here, one from
 * another, and uploaded face by face.
 */
#include "engine/graphics/Mipmaps.h"
#include "engine/graphics/SceneFences.h"
#include "engine/graphics/SoftwareDriver.h"

#include <GLES3/gl32.h>

namespace Engine
{

namespace
{

struct Picture
{
    size_t width;
    size_t height;
    std::vector<uint8_t> bytes;
};

/// Each pixel is the middle of four, or of two where the picture is as thin as one.
Picture Halve(const Picture& from, size_t channels)
{
    Picture to{std::max<size_t>(from.width / 2, 1), std::max<size_t>(from.height / 2, 1), {}};
    to.bytes.resize(to.width * to.height * channels);
    // Where the picture is one pixel thin the step is 0, so the same pixels count twice and
    // dividing by 4 still holds. Of an odd width or height the last column or row is left out: 5
    // becomes 2.
    const size_t right = from.width > 1 ? channels : 0;
    const size_t up = from.height > 1 ? from.width * channels : 0;
    uint8_t* pixel = to.bytes.data();
    for (size_t y = 0; y < to.height; ++y)
    {
        const uint8_t* corner = from.bytes.data() + y * 2 * up;
        for (size_t x = 0; x < to.width; ++x, corner += 2 * right)
        {
            for (size_t i = 0; i < channels; ++i)
            {
                // Adding 2 rounds to the nearest: a sum of 7 gives 2, not 1.
                const int sum = corner[i] + corner[right + i] + corner[up + i] + corner[up + right + i];
                *pixel++ = static_cast<uint8_t>((sum + 2) / 4);
            }
        }
    }
    return to;
}

void MakeHere(uint32_t face, Picture picture, bool isBlueFirst)
{
    const size_t channels = picture.bytes.size() / (picture.width * picture.height);
    const GLenum kind = channels != 4 ? GL_RED : isBlueFirst ? SoftwareDriver::BlueFirst : GL_RGBA;
    const GLint kept = channels != 4 ? GL_R8 : isBlueFirst ? SoftwareDriver::BlueFirst : GL_RGBA8;
    // A picture of 8 by 2 gets the levels 4 by 1, 2 by 1 and 1 by 1.
    for (GLint level = 1; picture.width > 1 || picture.height > 1; ++level)
    {
        picture = Halve(picture, channels);
        glTexImage2D(face, level, kept, static_cast<GLsizei>(picture.width),
                     static_cast<GLsizei>(picture.height), 0, kind, GL_UNSIGNED_BYTE, picture.bytes.data());
    }
}

} // namespace

void Mipmaps::Make(uint32_t kind, int width, int height, std::span<const std::vector<uint8_t>> faces,
                   bool isBlueFirst)
{
    glTexParameteri(kind, GL_TEXTURE_BASE_LEVEL, 0); // or it would start from a smaller one
    if (!SceneFences::AreToBeHeld())
    {
        glGenerateMipmap(kind);
        return;
    }
    for (size_t i = 0; i < faces.size(); ++i)
    {
        // GL numbers the faces of a cube in a row, so they must come as +X, -X, +Y, -Y, +Z, -Z.
        const uint32_t face =
            kind == GL_TEXTURE_CUBE_MAP ? GL_TEXTURE_CUBE_MAP_POSITIVE_X + static_cast<uint32_t>(i) : kind;
        MakeHere(face, {static_cast<size_t>(width), static_cast<size_t>(height), faces[i]}, isBlueFirst);
    }
}

} // namespace Engine
