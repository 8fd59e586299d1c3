/*
 * Wraps a texture in a GL framebuffer so that it can be drawn into, sampled and read back. The GL
 * side is made in Upload, not in the constructor, and belongs to one generation of the display.
 * Formats with colour get their depths in a separate renderbuffer, while the depth formats attach
 * the texture itself. Code here that binds a framebuffer behind the back of Graphics calls
 * ForgetTarget afterwards. Temporaries go round through Take, GiveBack and TidyPool, and the pool
 * keeps them alive between uses.
 */
#include "engine/graphics/RenderTexture.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/SoftwareDriver.h"

#include <GLES3/gl32.h>

namespace Engine
{

namespace
{

constexpr int LastUnit = 15;   // where textures are made without disturbing what is bound
constexpr int IdleFrames = 30; // after which a temporary is dropped

// What glTexImage2D needs to know: how pixels are stored, then the channels and type in which they
// would be handed over.
struct Layout
{
    GLint internal;
    GLenum channels;
    GLenum type;
};

Layout GetLayout(RenderTexture::Format format)
{
    using Format = RenderTexture::Format;
    switch (format)
    {
    case Format::ARGBHalf:
        return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT};
    case Format::RGB111110Float:
        return {GL_R11F_G11F_B10F, GL_RGB, GL_HALF_FLOAT};
    case Format::R8:
        return {GL_R8, GL_RED, GL_UNSIGNED_BYTE};
    case Format::RHalf:
        return {GL_R16F, GL_RED, GL_HALF_FLOAT};
    // Both are stored alike; only the comparison set in Upload tells them apart.
    case Format::Depth:
    case Format::Shadowmap:
        return {GL_DEPTH_COMPONENT24, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT};
    case Format::ARGB32:
        break;
    }
    // The one format whose layout depends on the driver, which is why its case leaves the switch.
    return SoftwareDriver::IsUsed()
               ? Layout{SoftwareDriver::BlueFirst, SoftwareDriver::BlueFirst, GL_UNSIGNED_BYTE}
               : Layout{GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
}

std::vector<Held<RenderTexture>>& GetPool()
{
    static std::vector<Held<RenderTexture>> pool;
    return pool;
}

} // namespace

RenderTexture::RenderTexture(int newWidth, int newHeight, int depthBits, Format format)
    : format(format), depthBits(depthBits)
{
    // A size of 0 becomes 1 and 20000 becomes 16384, so width and height may differ from what was
    // asked for.
    width = std::clamp(newWidth, 1, 16384);
    height = std::clamp(newHeight, 1, 16384);
    wrap = Wrap::Clamp;
}

RenderTexture::~RenderTexture()
{
    Release();
}

void RenderTexture::Release()
{
    // A frame of 0 means there is nothing on the device. Names of an earlier generation are not
    // deleted, since the numbers may be in use for something else by now.
    if (frame != 0 && device == Display::GetGeneration())
    {
        glDeleteFramebuffers(1, &frame);
        glDeleteRenderbuffers(1, &depthName);
        if (Graphics::GetTarget() == this)
        {
            // GL falls back to framebuffer 0 when the bound one is deleted, so what Graphics
            // remembers would be wrong.
            Graphics::ForgetTarget();
        }
    }
    // Done for names of an earlier generation too, so that none of them is used again.
    frame = 0;
    depthName = 0;
    DropName();
}

// Works on the texture bound to GL_TEXTURE_2D, so this one's name must be bound before the call.
// The null pointer reserves memory without filling it.
void RenderTexture::Upload()
{
    const auto [internal, channels, type] = GetLayout(format);
    glTexImage2D(GL_TEXTURE_2D, 0, internal, width, height, 0, channels, type, nullptr);
    // Sampling then gives the result of a comparison instead of the depth: it passes where the
    // reference is less than or equal to what is stored.
    if (format == Format::Shadowmap)
    {
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    }
    glGenFramebuffers(1, &frame);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    // AttachDepths sets a name only if there are depth bits, so one from an earlier device would
    // otherwise remain.
    depthName = 0;
    if (!HasColor())
    {
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, name, 0);
        // There is no colour attachment here, so colours are neither written nor read.
        const GLenum none = GL_NONE;
        glDrawBuffers(1, &none);
        glReadBuffer(GL_NONE);
    }
    else
    {
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, name, 0);
        AttachDepths();
    }
    // A failure is only logged; the objects stay and the caller isn't told.
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
    {
        Log::Error(Concat("The graphics device can't draw into ", width, " x ", height, " of format ",
                          static_cast<int>(format)));
    }
    Graphics::ForgetTarget();
}

// Expects this texture's framebuffer to be bound. With 0 bits nothing is attached.
void RenderTexture::AttachDepths()
{
    if (depthBits > 0)
    {
        glGenRenderbuffers(1, &depthName);
        glBindRenderbuffer(GL_RENDERBUFFER, depthName);
        // Storage and attachment point must be chosen by the same test: 24 bits bring a stencil
        // and attach as both, 16 attach as depth only.
        glRenderbufferStorage(GL_RENDERBUFFER, depthBits > 16 ? GL_DEPTH24_STENCIL8 : GL_DEPTH_COMPONENT16,
                              width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER,
                                  depthBits > 16 ? GL_DEPTH_STENCIL_ATTACHMENT : GL_DEPTH_ATTACHMENT,
                                  GL_RENDERBUFFER, depthName);
    }
}

void RenderTexture::SetDepthBits(int value)
{
    // The new value is stored in any case. If there is no framebuffer on this device yet, that is
    // enough, as Upload reads it later.
    if (std::exchange(depthBits, value) != value && device == Display::GetGeneration() && frame != 0)
    {
        glBindFramebuffer(GL_FRAMEBUFFER, frame);
        glDeleteRenderbuffers(1, &depthName); // the frame, being bound, lets go of it
        depthName = 0;
        AttachDepths();
        Graphics::ForgetTarget();
    }
}

void RenderTexture::MakeCurrent()
{
    // The framebuffer's name counts only for the generation that made it, so the texture is bound
    // first and frame is read afterwards.
    if (device != Display::GetGeneration())
    {
        Bind(LastUnit);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
}

Held<RenderTexture> RenderTexture::Take(int width, int height, int depthBits, Format format, Filter filter)
{
    // Raised as in the constructor, so that a request for width 0 finds a pooled texture of width
    // 1.
    width = std::max(width, 1);
    height = std::max(height, 1);
    auto& pool = GetPool();
    Held<RenderTexture> taken;
    for (const Held<RenderTexture>& texture : pool)
    {
        // Filter and wrap are not compared, because they are set anew below for old and new
        // textures alike.
        if (!texture->isTaken && texture->width == width && texture->height == height &&
            texture->depthBits == depthBits && texture->format == format)
        {
            taken = texture;
            break;
        }
    }
    if (!taken)
    {
        taken = MakeAsset<RenderTexture>("temporary", width, height, depthBits, format);
        pool.push_back(taken);
    }
    taken->isTaken = true;
    taken->SetFilter(filter);
    taken->SetWrap(Wrap::Clamp);
    return taken;
}

void RenderTexture::GiveBack(const Held<RenderTexture>& texture)
{
    // Null is allowed: Read passes an empty copy when it needed none.
    if (texture)
    {
        texture->isTaken = false;
        texture->unusedFrames = 0;
    }
}

int RenderTexture::CountTaken()
{
    const auto& pool = GetPool();
    return static_cast<int>(
        std::count_if(pool.begin(), pool.end(), [](const auto& texture) { return texture->isTaken; }));
}

void RenderTexture::TidyPool()
{
    // Taken ones are not counted, thanks to the order of the test. One given back starts at 0,
    // reaches 30 on the 30th call and is dropped on the 31st.
    std::erase_if(GetPool(), [](const Held<RenderTexture>& texture)
                  { return !texture->isTaken && ++texture->unusedFrames > IdleFrames; });
}

std::vector<uint8_t> RenderTexture::ReadBytes()
{
    std::vector<uint8_t> bytes;
    if (!Display::IsOpen())
    {
        return bytes;
    }
    // Other formats take the way through Read and are cut to 0..1, so a half float of 3 ends as
    // 255.
    if (format != Format::ARGB32)
    {
        for (const Color& color : Read())
        {
            for (const float channel : {color.r, color.g, color.b, color.a})
            {
                bytes.push_back(static_cast<uint8_t>(Clamp01(channel) * 255 + 0.5f));
            }
        }
        return bytes;
    }
    bytes.resize(static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
    const Graphics::KeptTarget kept;
    Graphics::SetTarget(this);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, bytes.data());
    return bytes;
}

std::vector<Color> RenderTexture::Read()
{
    std::vector<Color> colors;
    if (!Display::IsOpen())
    {
        return colors;
    }
    if (format == Format::ARGB32 || format == Format::R8)
    {
        // The device gives bytes for these.
        colors.reserve(static_cast<size_t>(width) * static_cast<size_t>(height));
        std::vector<uint8_t> bytes(static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
        const Graphics::KeptTarget kept;
        Graphics::SetTarget(this);
        glPixelStorei(GL_PACK_ALIGNMENT, 1);
        glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, bytes.data());
        // R8 has only red; GL fills in 0 for green and blue and 255 for alpha.
        for (size_t i = 0; i < bytes.size(); i += 4)
        {
            colors.push_back({static_cast<float>(bytes[i]) / 255, static_cast<float>(bytes[i + 1]) / 255,
                              static_cast<float>(bytes[i + 2]) / 255,
                              static_cast<float>(bytes[i + 3]) / 255});
        }
        return colors;
    }
    const Graphics::KeptTarget kept;
    Held<RenderTexture> copy;
    if (!HasColor()) // depths can only be read by a shader
    {
        copy = Take(width, height, 0, Format::ARGBHalf);
        // The shared pointer to itself requires that a Held already owns this texture. The read
        // below relies on the copy being the target after the blit.
        Graphics::Blit(Held<Texture>(std::static_pointer_cast<Texture>(shared_from_this())), copy.Get());
    }
    else
    {
        Graphics::SetTarget(this);
    }
    colors.resize(static_cast<size_t>(width) * static_cast<size_t>(height));
    // Floats are not cut to 0..1 here, so values beyond 1 survive.
    glReadPixels(0, 0, width, height, GL_RGBA, GL_FLOAT, colors.data());
    GiveBack(copy);
    return colors;
}

} // namespace Engine

DESCRIBE_ENUM(Engine::RenderTexture::Format, ARGB32, ARGBHalf, RGB111110Float, R8, RHalf, Depth, Shadowmap)

DESCRIBE(Engine::RenderTexture, Engine::Texture)
{
    // Width, height and depth bits; the format can't be given here and is ARGB32 by default.
    Constructor<int, int, int>();
    Property("format", &Self::GetFormat);
    Property("depth", &Self::GetDepthBits);
    Method("Release", &Self::Release);
}
