/*
 * Darkens a band across the picture's whole width and writes a centred line of text on it.
 */
#include "client/publisher/standin/Caption.h"
#include "client/publisher/phone/TextStamp.h"
#include "engine/core/Rounding.h"

namespace GameOrvani
{

void Caption::Write(Engine::Images::Pixels& picture, std::string_view text)
{
    // A height of 1600 gives letters of 100 on a band of 200; below 192 the size stays at 12.
    const float size = std::max(static_cast<float>(picture.height) / 16, 12.0f);
    const int band = Engine::ToInt(size * 2);
    for (int y = 0; y < band; ++y)
    {
        for (int x = 0; x < picture.width; ++x)
        {
            constexpr int mostly = 190;
            TextStamp::Blend(picture, x, y, 0, mostly);
        }
    }
    const float left = (static_cast<float>(picture.width) - TextStamp::Measure(text, size)) / 2;
    TextStamp::Write(picture, text, left, size * 0.7f, size);
}

} // namespace GameOrvani
