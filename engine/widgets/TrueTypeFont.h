#pragma once

#include "engine/widgets/GlyphAtlas.h"

namespace Engine
{

class FontFace;

/// Letters from outlines, in any language: joined, stacked and ordered as its script wants it.
class TrueTypeFont : public Font
{
public:
    TrueTypeFont() = default;
    explicit TrueTypeFont(Held<FontFace> face) { normal.push_back({{}, std::move(face)}); }
    /// The files are looked for when they are first needed.
    TrueTypeFont(const std::vector<std::string>& faces, const std::vector<std::string>& boldFaces);

    void Shape(std::string_view text, size_t begin, size_t end, float size, FontStyle style,
               std::vector<Glyph>& glyphs) override;
    bool FindQuad(const Glyph& glyph, float size, FontStyle style, float pixelsPerUnit, Quad& quad) override;
    bool FindOutline(const Glyph& glyph, float size, FontStyle style, float pixelsPerUnit,
                     const Outline& outline, Quad& quad) override;
    float GetBaseline(float size) const override;
    Texture* GetTexture() const override;

private:
    struct Source
    {
        std::string path;
        Held<FontFace> face;
    };
    /// A bold text comes from bold files where there are any; else the outlines are thickened.
    const std::vector<Source>& GetFaces(FontStyle style) const;
    bool Find(const Glyph& glyph, float size, FontStyle style, float pixelsPerUnit,
              const GlyphAtlas::Outline& outline, Quad& quad);
    int FindFace(char32_t letter, const std::vector<Source>& faces) const;

    mutable std::vector<Source> normal;
    mutable std::vector<Source> bold;
};

} // namespace Engine
