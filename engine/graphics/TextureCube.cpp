/*
 * Cuts one wide picture into the six faces of a cube map and gives them to OpenGL. FromImage,
 * registered here for .cube.png, decodes and checks the picture and copies its rows into `faces`;
 * Upload sends those to the device and then has the smaller levels made. The pixels stay in memory
 * afterwards, so Upload can run again.
 */
#include "engine/graphics/TextureCube.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/graphics/Images.h"
#include "engine/graphics/Mipmaps.h"
#include "engine/scene/AssetReader.h"

#include <GLES3/gl32.h>

namespace Engine
{

namespace
{

const AssetReader cubeReader(typeid(TextureCube),
                             [](const std::string& name, std::string_view bytes) -> std::shared_ptr<Asset>
                             { return TextureCube::FromImage(name, bytes); },
                             {".cube.png"});

} // namespace

TextureCube::TextureCube(int size)
{
    width = height = std::max(size, 1);
    hasMipmaps = true;
    filter = Filter::Trilinear;
    // Resizing fills with zeros: each face starts as transparent black, 16 bytes for a size of 2.
    for (auto& face : faces)
    {
        face.resize(static_cast<size_t>(width) * static_cast<size_t>(width) * 4);
    }
}

std::shared_ptr<TextureCube> TextureCube::FromImage(const std::string& name, std::string_view bytes)
{
    const auto image = Images::Read(name, bytes);
    if (!image)
    {
        return nullptr;
    }
    if (image->width != image->height * 6)
    {
        Log::Error(
            Concat(name, ": six faces side by side are wanted, not ", image->width, " x ", image->height));
        return nullptr;
    }
    auto texture = std::make_shared<TextureCube>(image->height);
    texture->SetName(name);
    const size_t row = static_cast<size_t>(image->height) * 4;
    for (size_t face = 0; face < 6; ++face)
    {
        // Cube maps count rows from the top.
        for (size_t y = 0; y < static_cast<size_t>(image->height); ++y)
        {
            // A strip row holds one row of each face in turn. With a height of 2 a row has 8
            // bytes: face 2 in strip row 1 is read from byte 64 and written to byte 0 of its face.
            std::memcpy(texture->faces[face].data() + row * (static_cast<size_t>(image->height) - 1 - y),
                        image->bytes.data() + row * (6 * y + face), row);
        }
    }
    return texture;
}

void TextureCube::Upload()
{
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    for (size_t face = 0; face < faces.size(); ++face)
    {
        // The six targets are consecutive numbers in the strip's order, +x to -z. The call fills
        // the cube map that is bound, so one must be bound before Upload.
        glTexImage2D(GL_TEXTURE_CUBE_MAP_POSITIVE_X + static_cast<GLenum>(face), 0, GL_RGBA8, width, height,
                     0, GL_RGBA, GL_UNSIGNED_BYTE, faces[face].data());
    }
    Mipmaps::Make(GL_TEXTURE_CUBE_MAP, width, height, faces);
    MarkSamplingChanged();
}

uint32_t TextureCube::GetKind() const
{
    return GL_TEXTURE_CUBE_MAP;
}

} // namespace Engine

DESCRIBE(Engine::TextureCube, Engine::Texture) {}
