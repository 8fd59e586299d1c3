#pragma once

#include "engine/widgets/Font.h"

namespace Engine
{

/// A text cut into lines of glyphs. Colours are marked up as "[RRGGBB]" or "[RRGGBBAA]", and "[-]" goes back
/// to the one before. Sizes are units of the interface, y grows downwards from the first line's top.
class TextLayout
{
public:
    struct Style
    {
        Font* font = nullptr;
        float size = 16;
        FontStyle fontStyle = FontStyle::Normal;
        float spacingX = 0; // after each letter
        float spacingY = 0; // between lines
        float width = 0;    // lines are broken there; 0: only at line breaks
        float height = 0;   // high letters move their lines apart as far as this lasts; 0: any
        int maxLines = 0;   // what follows is left out; 0: any number
        bool hasMarkup = true;
    };
    struct Line
    {
        size_t begin = 0; // in the text without markup
        size_t end = 0;
        float width = 0;
        size_t firstGlyph = 0;
        size_t endOfGlyphs = 0;
    };
    struct Place
    {
        Vector2 position; // left edge of a letter, middle of its line
        size_t index;     // in the text as it was given, in bytes
    };

    /// Keeps its memory from one text to the next.
    void Arrange(std::string_view text, const Style& style);

    Vector2 GetSize() const { return size; }
    bool IsCutOff() const { return isCutOff; }
    /// A word had no room in a line of its own.
    bool HasBrokenWord() const { return hasBrokenWord; }
    const std::vector<Line>& GetLines() const { return lines; }
    const std::vector<Font::Glyph>& GetGlyphs() const { return glyphs; }
    float GetLineTop(size_t line) const { return static_cast<float>(line) * pitch; }
    /// White where none is marked. `index` is a glyph's.
    uint32_t GetColor(size_t index) const;
    /// A glyph's place in the text as it was given.
    size_t ToSource(size_t index) const;
    /// Of every letter and of the text's end, in the order of the text. Lines start at 0.
    void FindPlaces(std::vector<Place>& places) const;

private:
    struct Change // of colour
    {
        size_t index;
        uint32_t color;
    };
    struct Gap // markup that was left out before this place
    {
        size_t index;
        size_t skipped;
    };

    void ReadMarkup(std::string_view text, bool hasMarkup);
    void Measure(size_t begin, size_t end, const Style& style);
    void FindBreaks(size_t begin, size_t end);
    void BreakLines(size_t begin, size_t end, const Style& style);
    void AddLine(size_t begin, size_t end, const Style& style);
    void SpreadLines(const Style& style);

    std::string plain;
    std::vector<Change> colors;
    std::vector<uint32_t> openColors;
    std::vector<Gap> gaps;
    std::vector<float> advances; // of each letter, at its first byte
    std::vector<uint32_t> letters;
    std::vector<char> breaks; // whether a line may end, after each letter
    std::vector<Line> lines;
    std::vector<Font::Glyph> glyphs;
    Vector2 size{0};
    float pitch = 16;
    float fontSize = 16;
    float spacing = 0;
    bool isCutOff = false;
    bool hasBrokenWord = false;
};

} // namespace Engine
