/*
 * Draws letters on demand into one shared texture and remembers where each lies. Find looks a
 * letter up by face, glyph, size, style and outline; if it is new, Draw renders it with FreeType,
 * reserves room in the sheet and copies the pixels there. When the sheet is full it starts again
 * empty, in a new texture, and the version rises. Quads found before that are then void, so
 * callers must compare the version and ask again.
 */
#include "engine/widgets/GlyphAtlas.h"
#include "engine/graphics/Texture2D.h"
#include "engine/widgets/FontFace.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H

namespace Engine
{

namespace
{

struct Key
{
    int face;
    uint32_t glyph;
    uint16_t pixels;
    uint16_t style;
    GlyphAtlas::Outline outline;
    friend bool operator==(const Key&, const Key&) = default;
};
struct KeyHash
{
    size_t operator()(const Key& key) const
    {
        // The style fills the lowest two bits, the pixels start at bit 2, the glyph at 16, the
        // face at 40: 32 pixels in bold give 128 and 1. Where large values overlap, the comparison
        // of keys still tells them apart.
        const uint64_t value = (uint64_t(uint32_t(key.face)) << 40) ^ (uint64_t(key.glyph) << 16) ^
                               (uint64_t(key.pixels) << 2) ^ key.style;
        const GlyphAtlas::Outline& outline = key.outline;
        const uint64_t around =
            uint64_t(outline.opacity) << 24 | outline.x << 16 | outline.y << 8 | outline.up;
        return std::hash<uint64_t>()((value ^ around * 0xff51afd7ed558ccdu) * 0x9e3779b97f4a7c15u);
    }
};

struct Entry
{
    Rect pixels;    // in the texture, y from the bottom
    Vector2 origin; // its lower left, seen from the pen, in pixels
    // False for blanks and for glyphs that can't be drawn; they are kept too, so that they aren't
    // tried again.
    bool hasInk = false;
};

/// Rows of letters, each row as high as its highest.
struct Sheet
{
    Held<Texture2D> texture;
    int size = 1024;
    // Starts at 1, which leaves an empty edge at the texture's border.
    int x = 1;
    int y = 1;
    int rowHeight = 0;
    uint32_t version = 1;
    std::unordered_map<Key, Entry, KeyHash> entries;
    std::vector<uint8_t> bytes; // of the letter being added

    // The entries must go with the texture, as their places belong to it. This holds even if the
    // size stays the same.
    void Reset(int newSize)
    {
        size = newSize;
        x = y = 1;
        rowHeight = 0;
        entries.clear();
        ++version;
        texture = MakeAsset<Texture2D>("letters", size, size, Texture2D::Format::Alpha);
        texture->SetWrap(Texture::Wrap::Clamp);
    }

    /// Lower left corner of room for so many pixels and an empty edge around them.
    Vector2 Reserve(int width, int height)
    {
        // A row that is full is closed above its highest letter: at x 1000, a width of 30 needs
        // 1031 of 1024, so after a row of height 40 at y 1 the next begins at 42.
        if (x + width + 1 > size)
        {
            x = 1;
            y += rowHeight + 1;
            rowHeight = 0;
        }
        if (y + height + 1 > size)
        {
            // Twice the size until it holds a screen full of Chinese; then it starts again with what is
            // still in use.
            Reset(std::min(size * 2, 4096));
        }
        const Vector2 place(x, y);
        x += width + 1;
        rowHeight = std::max(rowHeight, height);
        return place;
    }
};

Sheet& GetSheet()
{
    static Sheet sheet;
    if (!sheet.texture)
    {
        // The first use makes the texture, so the version is 2 when anyone first reads it.
        sheet.Reset(sheet.size);
    }
    return sheet;
}

/// The letter lies in the middle of the bytes, with room for its outline. Each shifted one covers what those
/// below it let through.
void Surround(std::vector<uint8_t>& bytes, int width, const GlyphAtlas::Outline& outline)
{
    std::vector<uint32_t> through(bytes.size(), 0xffff);
    const auto lay = [&](int x, int y)
    {
        const int shift = y * width + x;
        const auto count = static_cast<int>(bytes.size());
        // The bounds keep both places inside the bytes. A shift can't carry ink into the next row,
        // because Draw leaves an empty margin at least as wide.
        for (int from = std::max(0, -shift); from < count - std::max(0, shift); ++from)
        {
            uint32_t& light = through[static_cast<size_t>(from + shift)];
            const uint32_t cover = uint32_t(bytes[static_cast<size_t>(from)]) * outline.opacity;
            // Full cover leaves no light. A byte of 255 at opacity 128 covers 32640 and leaves
            // 32639 of 65535, which ends as 128. The largest product, 65535 times 65025, still
            // fits into 32 bits.
            light = light * (0xfe01 - cover) / 0xfe01; // 255 times 255
        }
    };
    for (const int side : {-1, 1})
    {
        // The four corners; an outline with a right or up distance adds the four sides.
        lay(side * outline.x, outline.y);
        lay(side * outline.x, -outline.y);
        if (outline.right > 0 || outline.up > 0)
        {
            lay(side * outline.right, 0);
            lay(0, side * outline.up);
        }
    }
    std::transform(through.begin(), through.end(), bytes.begin(),
                   [](uint32_t light) { return static_cast<uint8_t>(255 - (light + 128) / 257); });
}

// Gives an entry without ink if anything fails. The style has to change the outline before it is
// rendered, which is why bitmaps inside the font are not loaded.
Entry Draw(Sheet& sheet, FontFace& face, uint32_t glyph, int pixels, FontStyle style,
           const GlyphAtlas::Outline& outlined)
{
    FT_Face outlines = face.GetOutlines();
    FT_Set_Pixel_Sizes(outlines, 0, static_cast<FT_UInt>(pixels));
    if (FT_Load_Glyph(outlines, glyph, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP) != 0 ||
        outlines->glyph->format != FT_GLYPH_FORMAT_OUTLINE)
    {
        return {};
    }
    FT_Outline& outline = outlines->glyph->outline;
    if (style == FontStyle::Bold || style == FontStyle::BoldAndItalic)
    {
        // Outlines count in 64ths of a pixel, so this is a 24th of the size: 48 pixels give 128,
        // or two pixels.
        FT_Outline_Embolden(&outline, pixels * 64 / 24);
    }
    if (style == FontStyle::Italic || style == FontStyle::BoldAndItalic)
    {
        // In 16.16 fixed point: x moves right by a fifth of the height.
        FT_Matrix slant{0x10000, 0x10000 / 5, 0, 0x10000};
        FT_Outline_Transform(&outline, &slant);
    }
    if (FT_Render_Glyph(outlines->glyph, FT_RENDER_MODE_NORMAL) != 0)
    {
        return {};
    }
    const FT_Bitmap& bitmap = outlines->glyph->bitmap;
    const int right = std::max(outlined.x, outlined.right);
    const int up = std::max(outlined.y, outlined.up);
    // Room for the outline on both sides: 20 by 30 pixels with a distance of 2 become 24 by 34.
    const int width = static_cast<int>(bitmap.width) + 2 * right;
    const int height = static_cast<int>(bitmap.rows) + 2 * up;
    if (bitmap.width == 0 || bitmap.rows == 0 || width + 2 > 4096 || height + 2 > 4096)
    {
        return {};
    }
    // Comes after all checks that can fail, because it uses up room and may empty the sheet.
    const Vector2 place = sheet.Reserve(width, height);
    sheet.bytes.assign(static_cast<size_t>(width) * static_cast<size_t>(height), 0);
    for (int row = 0; row < static_cast<int>(bitmap.rows); ++row) // the bitmap's first row is its top
    {
        // The texture counts from the bottom: with a height of 34 and a margin of 2, the first of
        // 30 rows goes to row 31 and the last to row 2.
        std::copy_n(bitmap.buffer + row * bitmap.pitch, bitmap.width,
                    sheet.bytes.begin() + static_cast<ptrdiff_t>(height - up - 1 - row) * width + right);
    }
    if (outlined.opacity > 0)
    {
        Surround(sheet.bytes, width, outlined);
    }
    sheet.texture->SetPixels(static_cast<int>(place.x), static_cast<int>(place.y), width, height,
                             sheet.bytes);
    // The top is measured from the baseline: at 25, with 2 of margin and a height of 34, the lower
    // edge lies at -7.
    return {{place.x, place.y, static_cast<float>(width), static_cast<float>(height)},
            {static_cast<float>(outlines->glyph->bitmap_left - right),
             static_cast<float>(outlines->glyph->bitmap_top + up - height)},
            true};
}

} // namespace

bool GlyphAtlas::Find(FontFace& face, uint32_t glyph, int pixels, FontStyle style, const Outline& outline,
                      Font::Quad& quad)
{
    Sheet& sheet = GetSheet();
    // Limited before the key is made, so that all sizes beyond the limit share one entry.
    pixels = std::clamp(pixels, 1, Largest);
    const Key key{face.GetInstanceId(), glyph, static_cast<uint16_t>(pixels), static_cast<uint16_t>(style),
                  outline};
    auto found = sheet.entries.find(key);
    if (found == sheet.entries.end())
    {
        const Entry entry = Draw(sheet, face, glyph, pixels, style, outline); // may empty the sheet
        // Entered only after drawing, or a reset in Draw would remove it again. The sheet's size
        // is read later still, as it may have doubled.
        found = sheet.entries.emplace(key, entry).first;
    }
    const Entry& entry = found->second;
    if (!entry.hasInk)
    {
        return false;
    }
    // Half a pixel more on every side, so that the soft edge isn't cut off.
    const auto size = static_cast<float>(sheet.size);
    quad.sides = {entry.origin.x - 0.5f, entry.origin.y - 0.5f, entry.pixels.width + 1,
                  entry.pixels.height + 1};
    // As shares of the texture: a letter at 1 that is 24 wide begins at 0.5 and spans 25, each
    // divided by 1024.
    quad.uvs = {(entry.pixels.x - 0.5f) / size, (entry.pixels.y - 0.5f) / size,
                (entry.pixels.width + 1) / size, (entry.pixels.height + 1) / size};
    return true;
}

Texture* GlyphAtlas::GetTexture()
{
    return GetSheet().texture.Get();
}

uint32_t GlyphAtlas::GetVersion()
{
    return GetSheet().version;
}

} // namespace Engine
