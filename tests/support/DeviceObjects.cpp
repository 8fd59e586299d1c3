/*
 * Counts the objects of the current graphics context by asking, for a range of names and each
 * kind, whether the name belongs to such an object. It needs an open context.
 */
#include "tests/support/DeviceObjects.h"
#include "engine/core/Text.h"

#include <GLES3/gl32.h>

namespace Testing
{

std::string CountOnDevice()
{
    constexpr std::pair<const char*, GLboolean (*)(GLuint)> kinds[] = {
        {"textures", &glIsTexture}, {"frames", &glIsFramebuffer},  {"depths", &glIsRenderbuffer},
        {"buffers", &glIsBuffer},   {"layouts", &glIsVertexArray}, {"programs", &glIsProgram},
        {"shaders", &glIsShader},   {"samplers", &glIsSampler},    {"queries", &glIsQuery}};
    constexpr GLuint most = 10'000; // names begin with 1, and are used again
    std::string text;
    for (const auto& [kind, isOne] : kinds)
    {
        int count = 0;
        for (GLuint name = 1; name < most; ++name)
        {
            // A name that was generated but not yet bound is no texture or buffer to the device,
            // so it is not counted.
            count += isOne(name) == GL_TRUE ? 1 : 0;
        }
        text += Engine::Concat(text.empty() ? "" : ", ", kind, " ", count);
    }
    return text;
}

} // namespace Testing
