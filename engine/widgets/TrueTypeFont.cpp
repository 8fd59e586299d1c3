/*
 * Turns text into glyphs with FriBidi and HarfBuzz and finds their pictures in the glyph atlas.
 * Shape cuts the text into runs of one face, script and direction, Arrange puts these in screen
 * order, and ShapeRun appends the glyphs of each. A glyph keeps its face as an index into the list
 * that GetFaces gives for a style, so FindQuad and FindOutline need the style that Shape had.
 * Faces are loaded at first use, and later ones serve letters that those before them lack.
 */
#include "engine/widgets/TrueTypeFont.h"
#include "engine/core/Describe.h"
#include "engine/scene/AssetSource.h"
#include "engine/widgets/FontFace.h"
#include "engine/widgets/GlyphAtlas.h"
#include "engine/widgets/Letters.h"

#include <fribidi/fribidi.h>
#include <hb.h>

namespace Engine
{

namespace
{

/// Letters of one face, one script and one direction.
struct Run
{
    size_t begin;
    size_t end;
    int face;
    hb_script_t script;
    FriBidiLevel level; // odd: leftwards
};

/// How deep each letter's direction is nested in others: numbers and names within Arabic, and what they hold.
class Directions
{
public:
    // Levels are kept by letter, counted from `begin`, not by byte. Letters that go leftwards
    // start at 0x590 with Hebrew, so text below that skips the search and has level 0 throughout.
    void Find(std::string_view text, size_t begin, size_t end)
    {
        letters.clear();
        bool isPlain = true;
        for (size_t place = begin; place < end;)
        {
            letters.push_back(NextLetter(text, place));
            isPlain &= letters.back() < 0x590;
        }
        levels.assign(letters.size(), 0);
        if (isPlain)
        {
            return;
        }
        const auto count = static_cast<FriBidiStrIndex>(letters.size());
        types.resize(letters.size());
        brackets.resize(letters.size());
        fribidi_get_bidi_types(letters.data(), count, types.data());
        fribidi_get_bracket_types(letters.data(), count, types.data(), brackets.data());
        FriBidiParType line = FRIBIDI_PAR_ON; // the way of its first letter that has one
        if (fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), count, &line, levels.data()) ==
            0)
        {
            // If the search fails, the text is treated as going rightwards throughout.
            levels.assign(letters.size(), 0);
        }
    }
    FriBidiLevel operator[](size_t letter) const { return levels[letter]; }

private:
    std::vector<FriBidiChar> letters;
    std::vector<FriBidiCharType> types;
    std::vector<FriBidiBracketType> brackets;
    std::vector<FriBidiLevel> levels;
};

void AddSources(const std::vector<std::string>& paths, auto& sources)
{
    for (const std::string& path : paths)
    {
        sources.push_back({path, nullptr});
    }
}

/// Orders runs as they stand on the screen: from the deepest level on, each that goes leftwards is turned
/// round with all that it holds.
void Arrange(std::vector<Run>& runs)
{
    int deepest = 0;
    for (const Run& run : runs)
    {
        deepest = std::max<int>(deepest, run.level);
    }
    // With the levels 0 1 2 1 0 for runs A B C D E, level 2 turns C alone and level 1 turns B C D,
    // which leaves A D C B E.
    for (int level = deepest; level > 0; --level)
    {
        const auto isWithin = [level](const Run& run) { return run.level >= level; };
        for (auto from = std::ranges::find_if(runs, isWithin); from != runs.end();)
        {
            const auto to = std::find_if_not(from, runs.end(), isWithin);
            std::reverse(from, to);
            from = std::find_if(to, runs.end(), isWithin);
        }
    }
}

void ShapeRun(FontFace& face, const Run& run, std::string_view text, float size,
              std::vector<Font::Glyph>& glyphs)
{
    static hb_buffer_t* const buffer = hb_buffer_create();
    hb_buffer_clear_contents(buffer);
    hb_buffer_set_cluster_level(buffer, HB_BUFFER_CLUSTER_LEVEL_MONOTONE_CHARACTERS);
    // The whole text is handed over with the run marked in it. So letters at the run's edges can
    // join by what stands beside them, and clusters come back as byte offsets in the whole text,
    // which TextLayout::Measure relies on.
    hb_buffer_add_utf8(buffer, text.data(), static_cast<int>(text.size()), static_cast<unsigned>(run.begin),
                       static_cast<int>(run.end - run.begin));
    // HarfBuzz gives the glyphs from left to right in either direction, so they can be appended as
    // they come.
    hb_buffer_set_direction(buffer, run.level % 2 != 0 ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    // A run of nothing but digits or signs has no script of its own and is shaped as Latin.
    hb_buffer_set_script(buffer, run.script == HB_SCRIPT_COMMON ? HB_SCRIPT_LATIN : run.script);
    hb_buffer_set_language(buffer, HB_LANGUAGE_INVALID);
    hb_shape(face.GetShaper(), buffer, nullptr, 0);
    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
    // With a design size of 1000, an advance of 500 becomes 8 at size 16.
    const float scale = size / face.GetDesignSize();
    for (unsigned i = 0; i < count; ++i)
    {
        glyphs.push_back({infos[i].codepoint, run.face, infos[i].cluster,
                          static_cast<float>(places[i].x_advance) * scale,
                          Vector2(places[i].x_offset, places[i].y_offset) * scale});
    }
}

} // namespace

TrueTypeFont::TrueTypeFont(const std::vector<std::string>& faces, const std::vector<std::string>& boldFaces)
{
    AddSources(faces, normal);
    AddSources(boldFaces, bold);
}

const std::vector<TrueTypeFont::Source>& TrueTypeFont::GetFaces(FontStyle style) const
{
    const bool isBold = style == FontStyle::Bold || style == FontStyle::BoldAndItalic;
    // Without bold faces the normal ones serve, and Find then passes the bold style on to the
    // atlas.
    auto& faces = isBold && !bold.empty() ? bold : normal;
    for (Source& source : faces)
    {
        if (!source.face && !source.path.empty())
        {
            source.face = AssetSource::Find<FontFace>(source.path);
            if (!source.face)
            {
                // The empty path keeps the face from being sought again. Its entry stays, so the
                // indexes of the other faces hold.
                source.path.clear(); // said once
            }
        }
    }
    return faces;
}

int TrueTypeFont::FindFace(char32_t letter, const std::vector<Source>& faces) const
{
    for (size_t i = 0; i < faces.size(); ++i)
    {
        if (faces[i].face && faces[i].face->Has(letter))
        {
            return static_cast<int>(i);
        }
    }
    // No face has the letter: the first one takes it and shows what it has for missing letters.
    return 0;
}

void TrueTypeFont::Shape(std::string_view text, size_t begin, size_t end, float size, FontStyle style,
                         std::vector<Glyph>& glyphs)
{
    const auto& faces = GetFaces(style);
    if (faces.empty() || begin >= end)
    {
        return;
    }
    static std::vector<Run> runs;
    static Directions directions;
    runs.clear();
    directions.Find(text, begin, end);
    hb_unicode_funcs_t* letters = hb_unicode_funcs_get_default();
    size_t number = 0;
    for (size_t place = begin; place < end; ++number)
    {
        const size_t start = place;
        const char32_t letter = NextLetter(text, place);
        const hb_script_t script =
            letter < 128 && !IsAsciiLetter(letter) ? HB_SCRIPT_COMMON : hb_unicode_script(letters, letter);
        const bool hasScript = script != HB_SCRIPT_COMMON && script != HB_SCRIPT_INHERITED;
        Run* last = runs.empty() ? nullptr : &runs.back();
        const bool isJoiner =
            letter == 0x200c || letter == 0x200d; // tells its neighbours how to meet: never apart
        const int face = isJoiner && last != nullptr ? last->face : FindFace(letter, faces);
        // Signs between letters stay with those before them where that face has them.
        if (last != nullptr && last->face == face && last->level == directions[number] &&
            (!hasScript || last->script == HB_SCRIPT_COMMON || last->script == script))
        {
            last->end = place;
            // A run that began with signs takes the script of the first letter that has one: in
            // "1a" the 1 opens a common run, and the a makes it Latin.
            last->script = hasScript ? script : last->script;
            continue;
        }
        runs.push_back({start, place, face, script, directions[number]});
    }
    // Only after the loop, which compares each letter with the run before it in the text, not on
    // the screen.
    Arrange(runs);

    for (const Run& run : runs)
    {
        if (FontFace* face = faces[static_cast<size_t>(run.face)].face.Get())
        {
            ShapeRun(*face, run, text, size, glyphs);
        }
    }
}

bool TrueTypeFont::FindQuad(const Glyph& glyph, float size, FontStyle style, float pixelsPerUnit, Quad& quad)
{
    return Find(glyph, size, style, pixelsPerUnit, {}, quad);
}

bool TrueTypeFont::FindOutline(const Glyph& glyph, float size, FontStyle style, float pixelsPerUnit,
                               const Outline& outline, Quad& quad)
{
    // In whole pixels, or each letter's would be another.
    const auto reach = [&](float distance)
    {
        // A distance other than 0 gets at least one pixel: 0.2 at 2 pixels per unit is 0.4 and
        // becomes 1. The upper limit fits into a byte.
        const float pixels = std::abs(distance) * pixelsPerUnit;
        return static_cast<uint8_t>(pixels > 0 ? std::clamp(std::round(pixels), 1.0f, 100.0f) : 0);
    };
    const Vector2 distance = outline.distance;
    // Close to the square root of 2: for a distance of 5 both ways, x is 5 and right is 7, about
    // the length of the diagonal.
    constexpr float round = 1.4f;
    GlyphAtlas::Outline wanted{.x = reach(distance.x), .y = reach(distance.y)};
    wanted.right = outline.isRound ? reach(distance.x * round) : uint8_t(0);
    wanted.up = outline.isRound ? reach(distance.y * round) : uint8_t(0);
    wanted.opacity = static_cast<uint8_t>(std::lround(Clamp01(outline.opacity) * 255));
    // An outline with no opacity ends here, before the atlas is asked for a picture.
    return wanted.opacity > 0 && Find(glyph, size, style, pixelsPerUnit, wanted, quad);
}

bool TrueTypeFont::Find(const Glyph& glyph, float size, FontStyle style, float pixelsPerUnit,
                        const GlyphAtlas::Outline& outline, Quad& quad)
{
    const auto& faces = GetFaces(style);
    FontFace* face = static_cast<size_t>(glyph.face) < faces.size()
                         ? faces[static_cast<size_t>(glyph.face)].face.Get()
                         : nullptr;
    if (face == nullptr)
    {
        return false;
    }
    if (&faces == &bold) // bold by itself
    {
        style = style == FontStyle::Bold ? FontStyle::Normal : FontStyle::Italic;
    }
    const int pixels =
        std::clamp(static_cast<int>(std::lround(size * pixelsPerUnit)), 1, GlyphAtlas::Largest);
    if (!GlyphAtlas::Find(*face, glyph.id, pixels, style, outline, quad))
    {
        return false;
    }
    // The atlas gives sides in pixels. Size 16 at 1.5 pixels per unit asks for 24 pixels, and the
    // quad is scaled by 16 / 24. Where `pixels` was clamped, the same factor still brings the quad
    // to `size`.
    const float scale = size / static_cast<float>(pixels);
    quad.sides = {quad.sides.x * scale, quad.sides.y * scale, quad.sides.width * scale,
                  quad.sides.height * scale};
    return true;
}

// Measured from the line's top, with ascent and descent as shares of the size. For 0.9 and 0.3 at
// size 20 it is 20 * (0.5 + 0.3) = 16: letters reach from -2 to 22, and their middle is at 10,
// that of the line. Without a face, 0.8 of the size has to do.
float TrueTypeFont::GetBaseline(float size) const
{
    const auto& faces = GetFaces(FontStyle::Normal);
    const FontFace* face = faces.empty() ? nullptr : faces.front().face.Get();
    // Ascent and descent may be more than the size; letters stand in the middle of their line all the same.
    return face != nullptr ? size * (0.5f + (face->GetAscent() - face->GetDescent()) / 2) : size * 0.8f;
}

Texture* TrueTypeFont::GetTexture() const
{
    return GlyphAtlas::GetTexture();
}

} // namespace Engine

DESCRIBE(Engine::TrueTypeFont, Engine::Font) {}
