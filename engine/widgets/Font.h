#pragma once

#include "engine/core/Asset.h"

namespace Engine
{

class Texture;

enum class FontStyle
{
    Normal,
    Bold,
    Italic,
    BoldAndItalic
};

/// Turns text into glyphs: outlines of true-type files, or pictures of an atlas. A file of one names either
///
///     { "faces": ["fonts/Sans.ttf", "fonts/Chinese.ttf"], "bold": ["fonts/SansBold.ttf"] }
///     { "atlas": "pictures/ui/Digits.atlas", "size": 48, "symbols": { "r1": "red1" } }
///
/// A letter comes from the first face that has it.
class Font : public Asset
{
public:
    struct Glyph
    {
        uint32_t id = 0;
        int face = 0;
        size_t index = 0; // of its letter in the text, in bytes
        float advance = 0;
        Vector2 offset{0};
    };
    /// Where a glyph is drawn, seen from its place on the baseline, and where it lies in the texture.
    struct Quad
    {
        Rect sides;
        Rect uvs;
    };
    /// Around a glyph lies the glyph itself, shifted to the corners by the distance, and if it is round also
    /// to the sides.
    struct Outline
    {
        Vector2 distance{0};
        bool isRound = false;
        float opacity = 1;
    };

    static std::shared_ptr<Font> Parse(const std::string& name, std::string_view text);
    /// For labels that name none: "fonts/Main.font", unless another was set.
    static Font* GetDefault();
    static void SetDefault(Held<Font> font);

    /// Adds the glyphs of a part of one line, in the order in which they stand from left to right.
    virtual void Shape(std::string_view text, size_t begin, size_t end, float size, FontStyle style,
                       std::vector<Glyph>& glyphs) = 0;
    /// False: it shows nothing, as a blank does.
    virtual bool FindQuad(const Glyph& glyph, float size, FontStyle style, float pixelsPerUnit,
                          Quad& quad) = 0;
    /// All of its outline as one picture; the glyph is drawn over it. Only letters have them, no pictures.
    virtual bool FindOutline(const Glyph&, float /*size*/, FontStyle, float /*pixelsPerUnit*/, const Outline&,
                             Quad&)
    {
        return false;
    }
    /// From the top of a line as high as the size.
    virtual float GetBaseline(float size) const = 0;
    virtual Texture* GetTexture() const = 0;
    /// Pictures keep their own colours.
    virtual bool IsColored() const { return false; }
};

} // namespace Engine
