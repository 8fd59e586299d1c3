/*
 * Writes text straight into a picture's bytes. Measure and Write shape the line in the same way,
 * so the measured width is the one that gets written. Write finds each glyph in the font's texture
 * and hands its pixels one by one to Blend, which ignores those outside the picture; text over the
 * edge is simply cut.
 */
#include "client/publisher/phone/TextStamp.h"
#include "engine/core/Rounding.h"
#include "engine/graphics/Texture2D.h"
#include "engine/widgets/Font.h"

namespace GameOrvani
{

using Engine::Font;
using Engine::ToInt;

namespace
{

std::vector<Font::Glyph> ShapeLine(std::string_view text, float size)
{
    std::vector<Font::Glyph> glyphs;
    Font::GetDefault()->Shape(text, 0, text.size(), size, Engine::FontStyle::Normal, glyphs);
    return glyphs;
}

} // namespace

float TextStamp::Measure(std::string_view text, float size)
{
    float width = 0;
    std::ranges::for_each(ShapeLine(text, size),
                          [&width](const Font::Glyph& glyph) { width += glyph.advance; });
    return width;
}

void TextStamp::Blend(Engine::Images::Pixels& picture, int x, int y, int grey, int share)
{
    if (x < 0 || x >= picture.width || y < 0 || y >= picture.height)
    {
        return;
    }
    // Four bytes a pixel, alpha last: in a picture 10 wide, x 3 and y 2 begin at (2 * 10 + 3) * 4
    // = 92.
    const size_t first =
        (static_cast<size_t>(y) * static_cast<size_t>(picture.width) + static_cast<size_t>(x)) * 4;
    uint8_t& alpha = picture.bytes[first + 3];
    for (size_t channel = first; channel < first + 3; ++channel)
    {
        // An empty pixel takes the grey at once, so its hidden colour can't tint the letter's
        // edge. Otherwise it is mixed: 55 towards 255 by a share of 51 gives 55 + 200 * 51 / 255 =
        // 95.
        const int old = alpha > 0 ? picture.bytes[channel] : grey;
        picture.bytes[channel] = static_cast<uint8_t>(old + (grey - old) * share / 255);
    }
    // Raised but never lowered, so faint ink leaves an opaque picture opaque. It comes last
    // because the loop needs the old alpha.
    alpha = std::max(alpha, static_cast<uint8_t>(share));
}

void TextStamp::Write(Engine::Images::Pixels& picture, std::string_view text, float x, float y, float size)
{
    constexpr int white = 255;
    Font& font = *Font::GetDefault();
    for (const Font::Glyph& glyph : ShapeLine(text, size))
    {
        Font::Quad quad;
        if (font.FindQuad(glyph, size, Engine::FontStyle::Normal, 1, quad))
        {
            // Fetched after each FindQuad, so that the sizes below fit the texture that holds this
            // quad.
            const auto* letters = dynamic_cast<const Engine::Texture2D*>(font.GetTexture()); // it may grow
            const int left = ToInt(quad.uvs.x * static_cast<float>(letters->GetWidth()));
            const int low = ToInt(quad.uvs.y * static_cast<float>(letters->GetHeight()));
            for (int row = 0; row < ToInt(quad.sides.height); ++row)
            {
                for (int column = 0; column < ToInt(quad.sides.width); ++column)
                {
                    const size_t ink =
                        static_cast<size_t>(low + row) * static_cast<size_t>(letters->GetWidth()) +
                        static_cast<size_t>(left + column);
                    Blend(picture, ToInt(x + glyph.offset.x + quad.sides.x) + column,
                          ToInt(y + glyph.offset.y + quad.sides.y) + row, white,
                          letters->GetPixels().at(ink));
                }
            }
        }
        // Outside the test, so a glyph without a quad still takes up its room.
        x += glyph.advance;
    }
}

} // namespace GameOrvani
