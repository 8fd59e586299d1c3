/*
 * Keeps a texture's GL name and sampling state in step with the display that is open. Setters
 * touch no GL state; they set flags that the next Bind acts on, first by making a name if the
 * display is another, then by Upload, then by ApplySampling. Derived classes supply the pixels
 * through Upload and the target through GetKind. The change count is shared by all textures.
 */
#include "engine/graphics/Texture.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/RenderSettings.h"
#include "engine/graphics/SoftwareDriver.h"
#include "engine/scene/Time.h"

#include <GLES3/gl32.h>

namespace Engine
{

Texture::~Texture()
{
    DropName();
}

void Texture::SetFilter(Filter value)
{
    isSamplingChanged |= filter != value;
    filter = value;
    // The count grows even when the value is the same, while the sampling is applied again only
    // for a different one.
    ++changeCount;
}

void Texture::SetWrap(Wrap value)
{
    isSamplingChanged |= wrap != value;
    wrap = value;
    ++changeCount;
}

void Texture::SetMostHalvings(int value)
{
    isSamplingChanged |= mostHalvings != value;
    mostHalvings = value;
    ++changeCount;
}

void Texture::Bind(int unit, bool withHalvings)
{
    usedAt = Time::UnscaledNow();
    glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(unit));
    // A name belongs to the display generation it was made in. For another one a new name is made,
    // and both pixels and sampling have to be sent again.
    if (device != Display::GetGeneration())
    {
        glGenTextures(1, &name);
        device = Display::GetGeneration();
        isChanged = true;
        isSamplingChanged = true;
    }
    // Upload and ApplySampling work on the bound texture, so binding comes first.
    glBindTexture(GetKind(), name);
    if (std::exchange(isChanged, false))
    {
        Upload();
    }
    // This follows Upload, which may itself mark the sampling as changed. Without mipmaps the wish
    // for halvings makes no difference.
    isSamplingChanged |= std::exchange(isHalved, withHalvings) != withHalvings && hasMipmaps;
    if (std::exchange(isSamplingChanged, false) || limit != RenderSettings::GetTextureLimit())
    {
        ApplySampling();
    }
}

uint32_t Texture::GetKind() const
{
    return GL_TEXTURE_2D;
}

void Texture::MarkChanged()
{
    isChanged = true;
    ++changeCount;
}

void Texture::DropName()
{
    // In another generation the same number could belong to a different texture, so it is only
    // forgotten there.
    if (name != 0 && device == Display::GetGeneration())
    {
        glDeleteTextures(1, &name);
        ++changeCount;
    }
    name = 0;
    device = 0;
}

void Texture::ApplySampling()
{
    const GLenum kind = GetKind();
    const bool isPoint = filter == Filter::Point;
    // A mipmap filter on a texture without its smaller levels would leave it incomplete for GL, so
    // such a texture gets a plain filter.
    const GLint far = !hasMipmaps || !isHalved     ? (isPoint ? GL_NEAREST : GL_LINEAR)
                      : isPoint                    ? GL_NEAREST_MIPMAP_NEAREST
                      : filter == Filter::Bilinear ? GL_LINEAR_MIPMAP_NEAREST
                                                   : GL_LINEAR_MIPMAP_LINEAR;
    // Cube maps are clamped whatever the wrap says, which avoids seams from the opposite edge.
    const GLint edge = wrap == Wrap::Clamp || kind == GL_TEXTURE_CUBE_MAP ? GL_CLAMP_TO_EDGE : GL_REPEAT;
    glTexParameteri(kind, GL_TEXTURE_MAG_FILTER, isPoint ? GL_NEAREST : GL_LINEAR);
    glTexParameteri(kind, GL_TEXTURE_MIN_FILTER, far);
    glTexParameteri(kind, GL_TEXTURE_WRAP_S, edge);
    glTexParameteri(kind, GL_TEXTURE_WRAP_T, edge);
    limit = RenderSettings::GetTextureLimit();
    if (hasMipmaps)
    {
        // The last level that exists: 256 x 64 gives 8.
        const int smallest = static_cast<int>(std::log2(std::max(width, height)));
        // Row by row the software driver reads the largest, whatever it is told, as if it were the smaller
        // one.
        const bool isWhole = mostHalvings < noLimit || (!isHalved && SoftwareDriver::IsUsed());
        // The limit skips the largest levels: with 1, a texture of 256 x 64 starts at 128 x 32. It
        // stops at the smallest level, so that one is left to sample.
        glTexParameteri(kind, GL_TEXTURE_BASE_LEVEL, isWhole ? 0 : std::min(limit, smallest));
        glTexParameteri(kind, GL_TEXTURE_MAX_LEVEL, mostHalvings);
    }
}

} // namespace Engine

DESCRIBE_ENUM(Engine::Texture::Filter, Point, Bilinear, Trilinear)
DESCRIBE_ENUM(Engine::Texture::Wrap, Repeat, Clamp)

DESCRIBE(Engine::Texture, Engine::Asset)
{
    Property("width", &Self::GetWidth);
    Property("height", &Self::GetHeight);
    Property("filterMode", &Self::GetFilter, &Self::SetFilter);
    Property("wrapMode", &Self::GetWrap, &Self::SetWrap);
}
