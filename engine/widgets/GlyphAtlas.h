#pragma once

#include "engine/widgets/Font.h"

namespace Engine
{

class FontFace;

/// The letters that are on the screen, drawn from their outlines at the size that they are seen at. All fonts
/// share it, so that labels are drawn together.
class GlyphAtlas
{
public:
    static constexpr int Largest = 512;

    /// In pixels; without opacity it is the letter itself.
    struct Outline
    {
        uint8_t x = 0; // to the corners
        uint8_t y = 0;
        uint8_t right = 0; // to the sides, if any
        uint8_t up = 0;
        uint8_t opacity = 0;
        friend bool operator==(const Outline&, const Outline&) = default;
    };

    /// `pixels` is the size of the text on the screen, up to the largest. False for a glyph without any ink.
    static bool Find(FontFace& face, uint32_t glyph, int pixels, FontStyle style, const Outline& outline,
                     Font::Quad& quad);
    static Texture* GetTexture();
    /// Changes when letters have moved: whoever keeps quads asks for them again.
    static uint32_t GetVersion();
};

} // namespace Engine
