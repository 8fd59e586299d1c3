#pragma once

#include "engine/widgets/Atlas.h"
#include "engine/widgets/Font.h"

namespace Engine
{

/// Letters and whole words that are pictures of an atlas. A symbol may be several letters long; in a text the
/// longest that fits is taken, and letters that belong to none show nothing.
class BitmapFont : public Font
{
public:
    /// `size` is that of a text that shows the pictures in their own size. Without `symbols` every picture
    /// stands for its name.
    BitmapFont(std::string atlasPath, float size, float spacing,
               std::vector<std::pair<std::string, std::string>> symbols);
    BitmapFont(Held<Atlas> atlas, float size, float spacing = 0);

    void Shape(std::string_view text, size_t begin, size_t end, float size, FontStyle style,
               std::vector<Glyph>& glyphs) override;
    bool FindQuad(const Glyph& glyph, float size, FontStyle style, float pixelsPerUnit, Quad& quad) override;
    float GetBaseline(float size) const override;
    Texture* GetTexture() const override;
    bool IsColored() const override { return true; }

private:
    struct Symbol
    {
        std::string text;
        Rect pixels;
    };
    void Prepare() const;

    std::string atlasPath;
    mutable Held<Atlas> atlas;
    std::vector<std::pair<std::string, std::string>> names; // text and picture
    float ownSize;
    float spacing;
    mutable std::vector<Symbol> symbols; // by text
    mutable bool isPrepared = false;
};

} // namespace Engine
