#include "client/publisher/standin/Caption.h"
#include "engine/core/Rounding.h"
#include "engine/graphics/Texture2D.h"
#include "engine/widgets/Font.h"

namespace GameOrvani
{

using Engine::Font;
using Engine::ToInt;

namespace
{

/// Towards a grey value, by a share of 0 to 255.
void Blend(Engine::Images::Pixels& picture, int x, int y, int grey, int share)
{
    if (x < 0 || x >= picture.width || y < 0 || y >= picture.height)
    {
        return;
    }
    const size_t first =
        (static_cast<size_t>(y) * static_cast<size_t>(picture.width) + static_cast<size_t>(x)) * 4;
    for (size_t channel = first; channel < first + 3; ++channel)
    {
        const int old = picture.bytes[channel];
        picture.bytes[channel] = static_cast<uint8_t>(old + (grey - old) * share / 255);
    }
}

} // namespace

void Caption::Write(Engine::Images::Pixels& picture, std::string_view text)
{
    const float size = std::max(static_cast<float>(picture.height) / 16, 12.0f);
    const int band = ToInt(size * 2);
    for (int y = 0; y < band; ++y)
    {
        for (int x = 0; x < picture.width; ++x)
        {
            constexpr int mostly = 190;
            Blend(picture, x, y, 0, mostly);
        }
    }
    Font& font = *Font::GetDefault();
    std::vector<Font::Glyph> glyphs;
    font.Shape(text, 0, text.size(), size, Engine::FontStyle::Normal, glyphs);
    float pen = 0;
    std::ranges::for_each(glyphs, [&pen](const Font::Glyph& glyph) { pen += glyph.advance; });
    pen = (static_cast<float>(picture.width) - pen) / 2;
    for (const Font::Glyph& glyph : glyphs)
    {
        Font::Quad quad;
        if (font.FindQuad(glyph, size, Engine::FontStyle::Normal, 1, quad))
        {
            const auto* letters = dynamic_cast<const Engine::Texture2D*>(font.GetTexture()); // it may grow
            const int left = ToInt(quad.uvs.x * static_cast<float>(letters->GetWidth()));
            const int low = ToInt(quad.uvs.y * static_cast<float>(letters->GetHeight()));
            for (int y = 0; y < ToInt(quad.sides.height); ++y)
            {
                for (int x = 0; x < ToInt(quad.sides.width); ++x)
                {
                    const size_t ink =
                        static_cast<size_t>(low + y) * static_cast<size_t>(letters->GetWidth()) +
                        static_cast<size_t>(left + x);
                    Blend(picture, ToInt(pen + glyph.offset.x + quad.sides.x) + x,
                          ToInt(size * 0.7f + glyph.offset.y + quad.sides.y) + y, 255,
                          letters->GetPixels().at(ink));
                }
            }
        }
        pen += glyph.advance;
    }
}

} // namespace GameOrvani
