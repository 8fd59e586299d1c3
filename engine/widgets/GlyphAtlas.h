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

    /// `pixels` is the size of the text on the screen, up to the largest. False for a glyph without any ink.
    static bool Find(FontFace& face, uint32_t glyph, int pixels, FontStyle style, Font::Quad& quad);
    static Texture* GetTexture();
    /// Changes when letters have moved: whoever keeps quads asks for them again.
    static uint32_t GetVersion();
};

} // namespace Engine
