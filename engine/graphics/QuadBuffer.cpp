/*
 * Gathers quads in main memory, four corners each, and hands them to GL only when they are drawn.
 * Filling, clearing or changing them just sets isChanged; Draw then uploads the corners once,
 * however many ranges are drawn afterwards. The GL objects are made in Draw as well, and made
 * again when the display's generation differs from the one they were made in.
 */
#include "engine/graphics/QuadBuffer.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/SoftwareDriver.h"

#include <GLES3/gl32.h>

namespace Engine
{

QuadBuffer::~QuadBuffer()
{
    // After a change of generation these numbers could belong to other objects, so they are
    // deleted only in the generation that made them.
    if (array != 0 && device == Display::GetGeneration())
    {
        glDeleteVertexArrays(1, &array);
        glDeleteBuffers(static_cast<GLsizei>(buffers.size()), buffers.data());
    }
}

uint32_t QuadBuffer::Pack(const Color& color)
{
    // Adding 0.5 rounds instead of cutting off: 0.5 becomes 127.5 + 0.5 = 128.
    const auto part = [](float value, int shift)
    { return static_cast<uint32_t>(Clamp01(value) * 255 + 0.5f) << shift; };
    return part(color.r, 0) | part(color.g, 8) | part(color.b, 16) | part(color.a, 24);
}

void QuadBuffer::Clear()
{
    corners.clear();
    isChanged = true;
}

QuadBuffer::Corner* QuadBuffer::Add(size_t quads)
{
    const size_t start = corners.size();
    corners.resize(start + quads * 4);
    isChanged = true;
    // Growing the vector may move it, which is why earlier pointers end here.
    return corners.data() + start;
}

std::span<QuadBuffer::Corner> QuadBuffer::Change()
{
    isChanged = true;
    return corners;
}

void QuadBuffer::Draw(size_t first, size_t count)
{
    // Keeps the range inside what exists: of 10 quads, first 8 and count 5 leave 2. Testing first
    // beforehand keeps the unsigned subtraction from wrapping around.
    count = first < GetCount() ? std::min(count, GetCount() - first) : 0;
    if (count == 0 || !Graphics::PrepareDraw(static_cast<int>(count * 2)))
    {
        return;
    }
    if (device != Display::GetGeneration())
    {
        device = Display::GetGeneration();
        glGenVertexArrays(1, &array);
        glGenBuffers(static_cast<GLsizei>(buffers.size()), buffers.data());
        glBindVertexArray(array);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
        const auto attribute = [](GLuint place, GLint size, GLenum type, GLboolean isShare, size_t offset)
        {
            glEnableVertexAttribArray(place);
            glVertexAttribPointer(place, size, type, isShare, sizeof(Corner),
                                  reinterpret_cast<const void*>(offset));
        };
        attribute(0, 3, GL_FLOAT, GL_FALSE, offsetof(Corner, position));
        attribute(2, 2, GL_FLOAT, GL_FALSE, offsetof(Corner, uv));
        attribute(3, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Corner, color));
        // The new buffers are empty, so both uploads below must run.
        capacity = 0;
        isChanged = true;
    }
    glBindVertexArray(array);
    if (std::exchange(isChanged, false))
    {
        glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(corners.size() * sizeof(Corner)),
                     corners.data(), GL_STREAM_DRAW);
    }
    // Indices depend only on a quad's number, so they are rebuilt only for more quads than before.
    // Quad 1 gets 4, 5, 6 and 4, 6, 7.
    if (capacity < GetCount())
    {
        capacity = std::max(GetCount(), capacity * 2);
        std::vector<uint32_t> indices;
        indices.reserve(capacity * 6);
        for (uint32_t corner = 0; corner < capacity * 4; corner += 4)
        {
            for (const uint32_t step : {0, 1, 2, 0, 2, 3})
            {
                indices.push_back(corner + step);
            }
        }
        // The vertex array remembers this binding, so it has to be bound already.
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indices.size() * sizeof(uint32_t)),
                     indices.data(), GL_STATIC_DRAW);
    }
    // Place 1 has no array and takes this constant for each corner. The vertex array doesn't store
    // it, so each draw sets it.
    glVertexAttrib3f(1, 0, 0, -1);
    const size_t most = SoftwareDriver::IsUsed() ? SoftwareDriver::MostQuads : count;
    for (size_t done = 0; done < count; done += most)
    {
        // The last argument is an offset in bytes: starting at quad 2 gives 2 * 6 * 4 = 48.
        glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(std::min(most, count - done) * 6), GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>((first + done) * 6 * sizeof(uint32_t)));
    }
    glBindVertexArray(0);
}

} // namespace Engine
