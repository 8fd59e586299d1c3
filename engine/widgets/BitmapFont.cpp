/*
 * Sets text in pictures taken from an atlas. Prepare runs once, on first use, and builds a list of
 * symbols sorted by text. Shape matches the text against that list and stores the index of each
 * symbol as the glyph's id; FindQuad turns the id back into a rectangle and texture coordinates.
 * The ids hold because the list doesn't change after Prepare.
 */
#include "engine/widgets/BitmapFont.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/AssetSource.h"
#include "engine/widgets/Letters.h"

namespace Engine
{

// The size is kept at 1 or more because Shape and FindQuad divide by it.
BitmapFont::BitmapFont(std::string atlasPath, float size, float spacing,
                       std::vector<std::pair<std::string, std::string>> symbols)
    : atlasPath(std::move(atlasPath)), names(std::move(symbols)), ownSize(std::max(size, 1.0f)),
      spacing(spacing)
{
}

BitmapFont::BitmapFont(Held<Atlas> atlas, float size, float spacing)
    : atlas(std::move(atlas)), ownSize(std::max(size, 1.0f)), spacing(spacing)
{
}

void BitmapFont::Prepare() const
{
    // Marked as done before the work, so an atlas that isn't found isn't looked for again; the
    // list of symbols then stays empty.
    if (std::exchange(isPrepared, true))
    {
        return;
    }
    if (!atlas && !atlasPath.empty())
    {
        atlas = AssetSource::Find<Atlas>(atlasPath);
    }
    if (!atlas)
    {
        return;
    }
    auto wanted = names;
    if (wanted.empty())
    {
        for (const std::string& name : atlas->GetNames())
        {
            wanted.emplace_back(name, name);
        }
    }
    for (const auto& [text, name] : wanted)
    {
        // An empty text has to stay out: Shape reads the first letter of every symbol it tries and
        // moves on by the symbol's length, which would be 0.
        if (const auto* picture = atlas->Find(name); picture != nullptr && !text.empty())
        {
            symbols.push_back({text, picture->pixels});
        }
    }
    std::sort(symbols.begin(), symbols.end(),
              [](const Symbol& a, const Symbol& b) { return a.text < b.text; });
}

void BitmapFont::Shape(std::string_view text, size_t begin, size_t end, float size, FontStyle,
                       std::vector<Glyph>& glyphs)
{
    Prepare();
    const float scale = size / ownSize;
    for (size_t place = begin; place < end;)
    {
        // Of the symbols that the text goes on with, the longest sorts last, and all sort up to the text.
        const std::string_view rest = text.substr(place, end - place);
        // With the symbols "a", "ab" and "b", the rest "ac" finds "b" as the first that sorts
        // after it. Going back, "ab" doesn't fit and "a" does. The walk ends at the first symbol
        // that begins with another byte, as none before it can fit.
        auto found = std::upper_bound(symbols.begin(), symbols.end(), rest,
                                      [](std::string_view wanted, const Symbol& symbol)
                                      { return wanted < symbol.text; });
        const Symbol* longest = nullptr;
        while (longest == nullptr && found != symbols.begin() && (--found)->text[0] == rest[0])
        {
            longest = rest.starts_with(found->text) ? &*found : nullptr;
        }
        if (longest != nullptr)
        {
            // A picture 20 wide with spacing 2, in a font of size 40, moves the text on by 11 at
            // size 20.
            glyphs.push_back({static_cast<uint32_t>(longest - symbols.data()), 0, place,
                              (longest->pixels.width + spacing) * scale});
            place += longest->text.size();
            continue;
        }
        const size_t start = place;
        // A space that no symbol covers is a quarter of the size wide. Its id lies beyond the
        // list, so FindQuad returns false and nothing is drawn for it.
        if (NextLetter(text, place) == ' ')
        {
            glyphs.push_back({~0u, 0, start, size / 4});
        }
    }
}

bool BitmapFont::FindQuad(const Glyph& glyph, float size, FontStyle, float, Quad& quad)
{
    // This also runs Prepare, so the symbols are there before the id is checked against them.
    const Texture* texture = GetTexture();
    if (glyph.id >= symbols.size() || texture == nullptr)
    {
        return false;
    }
    const Rect& pixels = symbols[glyph.id].pixels;
    const float scale = size / ownSize;
    const Vector2 whole(texture->GetWidth(), texture->GetHeight());
    // In the middle of the line, whatever its height.
    quad.sides = {0, (ownSize - pixels.height) / 2 * scale, pixels.width * scale, pixels.height * scale};
    // Pixels count from the top but v from the bottom, hence 1 minus the lower edge: y 0 and
    // height 64 in a texture 256 high give 0.75.
    quad.uvs = {pixels.x / whole.x, 1 - (pixels.y + pixels.height) / whole.y, pixels.width / whole.x,
                pixels.height / whole.y};
    return true;
}

float BitmapFont::GetBaseline(float size) const
{
    return size;
}

Texture* BitmapFont::GetTexture() const
{
    Prepare();
    return atlas ? atlas->GetTexture() : nullptr;
}

} // namespace Engine

DESCRIBE(Engine::BitmapFont, Engine::Font) {}
