#include "engine/widgets/TrueTypeFont.h"
#include "engine/core/Describe.h"
#include "engine/scene/AssetSource.h"
#include "engine/widgets/FontFace.h"
#include "engine/widgets/GlyphAtlas.h"
#include "engine/widgets/Letters.h"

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
    bool isLeftward;
};

enum class Direction
{
    Neutral,
    Rightward,
    Leftward
};

Direction GetDirection(hb_script_t script, char32_t letter)
{
    if (script == HB_SCRIPT_COMMON || script == HB_SCRIPT_INHERITED)
    {
        return letter >= '0' && letter <= '9' ? Direction::Rightward : Direction::Neutral;
    }
    return hb_script_get_horizontal_direction(script) == HB_DIRECTION_RTL ? Direction::Leftward
                                                                          : Direction::Rightward;
}

void AddSources(const std::vector<std::string>& paths, auto& sources)
{
    for (const std::string& path : paths)
    {
        sources.push_back({path, nullptr});
    }
}

/// Orders runs as they stand on the screen: the line goes the way of its first letter that has one, and what
/// goes the other way is turned round within it.
void Arrange(std::vector<Run>& runs, bool isLineLeftward)
{
    if (isLineLeftward)
    {
        std::reverse(runs.begin(), runs.end());
    }
    for (auto from = runs.begin(); from != runs.end();)
    {
        const auto isWithLine = [&](const Run& run) { return run.isLeftward == isLineLeftward; };
        from = std::find_if_not(from, runs.end(), isWithLine);
        const auto to = std::find_if(from, runs.end(), isWithLine);
        std::reverse(from, to);
        from = to;
    }
}

void ShapeRun(FontFace& face, const Run& run, std::string_view text, float size,
              std::vector<Font::Glyph>& glyphs)
{
    static hb_buffer_t* const buffer = hb_buffer_create();
    hb_buffer_clear_contents(buffer);
    hb_buffer_set_cluster_level(buffer, HB_BUFFER_CLUSTER_LEVEL_MONOTONE_CHARACTERS);
    hb_buffer_add_utf8(buffer, text.data(), static_cast<int>(text.size()), static_cast<unsigned>(run.begin),
                       static_cast<int>(run.end - run.begin));
    hb_buffer_set_direction(buffer, run.isLeftward ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer, run.script == HB_SCRIPT_COMMON ? HB_SCRIPT_LATIN : run.script);
    hb_buffer_set_language(buffer, HB_LANGUAGE_INVALID);
    hb_shape(face.GetShaper(), buffer, nullptr, 0);
    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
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
    auto& faces = isBold && !bold.empty() ? bold : normal;
    for (Source& source : faces)
    {
        if (!source.face && !source.path.empty())
        {
            source.face = AssetSource::Find<FontFace>(source.path);
            if (!source.face)
            {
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
    runs.clear();
    hb_unicode_funcs_t* letters = hb_unicode_funcs_get_default();
    auto lineDirection = Direction::Neutral;
    for (size_t place = begin; place < end;)
    {
        const size_t start = place;
        const char32_t letter = NextLetter(text, place);
        const hb_script_t script =
            letter < 128 && !IsAsciiLetter(letter) ? HB_SCRIPT_COMMON : hb_unicode_script(letters, letter);
        const Direction direction = GetDirection(script, letter);
        const bool hasScript = script != HB_SCRIPT_COMMON && script != HB_SCRIPT_INHERITED;
        lineDirection = lineDirection == Direction::Neutral ? direction : lineDirection;
        Run* last = runs.empty() ? nullptr : &runs.back();
        // Signs between letters stay with those before them where that face has them.
        const bool fits =
            last != nullptr && faces[static_cast<size_t>(last->face)].face &&
            (hasScript || direction == Direction::Neutral ||
             last->isLeftward == (direction == Direction::Leftward)) &&
            (!hasScript || last->script == HB_SCRIPT_COMMON || last->script == script) &&
            (direction == Direction::Neutral || last->isLeftward == (direction == Direction::Leftward)) &&
            FindFace(letter, faces) == last->face;
        if (fits)
        {
            last->end = place;
            last->script = hasScript ? script : last->script;
            continue;
        }
        const bool isLeftward = direction == Direction::Leftward ||
                                (direction == Direction::Neutral && last != nullptr && last->isLeftward);
        runs.push_back({start, place, FindFace(letter, faces), script, isLeftward});
    }
    Arrange(runs, lineDirection == Direction::Leftward);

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
    const int pixels = std::max(static_cast<int>(std::lround(size * pixelsPerUnit)), 1);
    if (!GlyphAtlas::Find(*face, glyph.id, pixels, style, quad))
    {
        return false;
    }
    const float scale = size / static_cast<float>(pixels);
    quad.sides = {quad.sides.x * scale, quad.sides.y * scale, quad.sides.width * scale,
                  quad.sides.height * scale};
    return true;
}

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
