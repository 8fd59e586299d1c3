/*
 * Turns a marked-up string into measured lines of glyphs. Arrange drives it: ReadMarkup strips the
 * tags into `plain` and notes colour changes and left-out bytes, BreakLines takes one paragraph at
 * a time, and SpreadLines may move the lines apart at the end. Indexes in lines and glyphs count
 * bytes of `plain`; GetColor takes them as they are, and ToSource leads back to the given text.
 * The getters and FindPlaces read what the latest Arrange left.
 */
#include "engine/widgets/TextLayout.h"
#include "engine/widgets/Letters.h"

#include <charconv>
#include <linebreak.h>

namespace Engine
{

namespace
{

constexpr uint32_t white = 0xffffffff;

/// The length of the markup that starts here, 0 for none. Colours are packed as corners have them.
size_t ReadTag(std::string_view text, size_t place, uint32_t& color, bool& isEnd)
{
    const std::string_view rest = text.substr(place);
    isEnd = rest.starts_with("[-]");
    if (isEnd)
    {
        return 3;
    }
    // The bracket has to stand right after the digits and all of them have to parse, so "[12]" and
    // "[FF00GG]" stay ordinary text.
    for (const size_t digits : {size_t(6), size_t(8)})
    {
        uint32_t value = 0;
        if (rest.size() >= digits + 2 && rest[digits + 1] == ']')
        {
            const auto [end, error] = std::from_chars(rest.data() + 1, rest.data() + 1 + digits, value, 16);
            if (error == std::errc() && end == rest.data() + 1 + digits)
            {
                value = digits == 6 ? value << 8 | 0xff : value;
                // Turns the bytes round, red lowest and alpha highest: "[FF8000]" is 0xFF8000FF
                // after the line above and 0xFF0080FF here.
                color = value >> 24 | (value >> 8 & 0xff00) | (value << 8 & 0xff0000) | value << 24;
                return digits + 2;
            }
        }
    }
    return 0;
}

/// A blank or two at a line's end take no room there. More are room that somebody keeps, for a picture within
/// the text: they take it as letters do.
bool IsKeptBlank(std::string_view text, size_t place)
{
    if (text[place] != ' ')
    {
        return false;
    }
    size_t begin = place;
    size_t end = place + 1;
    while (begin > 0 && text[begin - 1] == ' ' && end - begin < 3)
    {
        --begin;
    }
    while (end < text.size() && text[end] == ' ' && end - begin < 3)
    {
        ++end;
    }
    return end - begin >= 3;
}

/// Those of Asia, from Arabic on, reach from one line to the next.
bool HasHighLetter(std::string_view text)
{
    constexpr std::pair<char32_t, char32_t> scripts[] = {
        {0x600, 0x109f},  {0x1100, 0x11ff}, {0x1780, 0x17ff},  {0x2e80, 0xd7ff},
        {0xf900, 0xfaff}, {0xff00, 0xffef}, {0x20000, 0x3ffff}};
    for (size_t place = 0; place < text.size();)
    {
        const char32_t letter = NextLetter(text, place);
        if (std::ranges::any_of(scripts, [letter](const auto& script)
                                { return letter >= script.first && letter <= script.second; }))
        {
            return true;
        }
    }
    return false;
}

} // namespace

void TextLayout::ReadMarkup(std::string_view text, bool hasMarkup)
{
    plain.clear();
    colors.clear();
    gaps.clear();
    openColors.clear();
    size_t skipped = 0;
    for (size_t place = 0; place < text.size();)
    {
        uint32_t color = 0;
        bool isEnd = false;
        const size_t length = hasMarkup && text[place] == '[' ? ReadTag(text, place, color, isEnd) : 0;
        if (length == 0)
        {
            plain += text[place++];
            continue;
        }
        if (!isEnd)
        {
            openColors.push_back(color);
        }
        else if (!openColors.empty())
        {
            openColors.pop_back();
        }
        // Tags in a row give several changes for one index, of which GetColor finds the last. A
        // "[-]" with nothing open records white.
        colors.push_back({plain.size(), openColors.empty() ? white : openColors.back()});
        place += length;
        skipped += length;
        // `skipped` is the sum of all markup so far, not this tag's length, so ToSource needs just
        // one entry.
        gaps.push_back({plain.size(), skipped});
    }
}

uint32_t TextLayout::GetColor(size_t index) const
{
    const auto next =
        std::upper_bound(colors.begin(), colors.end(), index,
                         [](size_t wanted, const Change& change) { return wanted < change.index; });
    return next == colors.begin() ? white : std::prev(next)->color;
}

size_t TextLayout::ToSource(size_t index) const
{
    // The last gap at or before the index applies. "[FF0000]ab[-]c" leaves "abc" with the gaps {0,
    // 8} and {2, 11}: index 2 gives 13, where the c stands.
    const auto next = std::upper_bound(gaps.begin(), gaps.end(), index,
                                       [](size_t wanted, const Gap& gap) { return wanted < gap.index; });
    return next == gaps.begin() ? index : index + std::prev(next)->skipped;
}

void TextLayout::Arrange(std::string_view text, const Style& style)
{
    lines.clear();
    glyphs.clear();
    size = Vector2(0);
    isCutOff = hasBrokenWord = false;
    fontSize = style.size;
    spacing = style.spacingX;
    pitch = style.size + style.spacingY;
    ReadMarkup(text, style.hasMarkup);
    if (style.font == nullptr || plain.empty() || style.size <= 0)
    {
        return;
    }
    // `begin` may equal the size, so a text that ends with a line break gets an empty last line.
    for (size_t begin = 0; begin <= plain.size() && !isCutOff;)
    {
        const size_t end = std::min(plain.find('\n', begin), plain.size());
        BreakLines(begin, end, style);
        begin = end + 1;
    }
    for (const Line& line : lines)
    {
        size.x = std::max(size.x, line.width);
    }
    size.y = static_cast<float>(lines.size()) * pitch - style.spacingY;
    SpreadLines(style);
}

/// Lines of letters that fill their whole height would nearly touch.
void TextLayout::SpreadLines(const Style& style)
{
    constexpr float share = 0.25f; // of the size
    const float gaps = static_cast<float>(lines.size()) - 1;
    if (gaps < 1 || !HasHighLetter(plain))
    {
        return;
    }
    // Spacing that is there already counts towards the share. Three lines of size 16 without
    // spacing are 48 high and want 4 more each; in a height of 52 they get (52 - 48) / 2 = 2. A
    // text that is too high already gives a negative number, which becomes 0 below.
    float more = style.size * share - style.spacingY;
    if (style.height > 0)
    {
        more = std::min(more, (style.height - size.y) / gaps);
    }
    more = std::max(more, 0.0f);
    pitch += more;
    size.y += more * gaps;
}

// Leaves the glyphs at the end of `glyphs`, for BreakLines to keep or drop. `advances` has an
// entry for each byte: a letter's width is at its first, the others stay 0. Glyphs without an
// advance get no spacing of their own.
void TextLayout::Measure(size_t begin, size_t end, const Style& style)
{
    const size_t first = glyphs.size();
    style.font->Shape(plain, begin, end, style.size, style.fontStyle, glyphs);
    advances.assign(end - begin, 0);
    for (size_t i = first; i < glyphs.size(); ++i)
    {
        advances[glyphs[i].index - begin] += glyphs[i].advance + (glyphs[i].advance > 0 ? style.spacingX : 0);
    }
}

void TextLayout::FindBreaks(size_t begin, size_t end)
{
    // The search for breaks ends the program at two kinds of letters that it doesn't know what to do with: it
    // gets others that behave as they do.
    constexpr char32_t endMark = 0xffff;
    constexpr char32_t ideograph = 0x4e00;
    constexpr char32_t accent = 0x301;
    letters.clear();
    bool isHalfFlag = false;
    for (size_t place = begin; place < end;)
    {
        const char32_t letter = NextLetter(plain, place);
        const bool isFlag = letter >= 0x1f1e6 && letter <= 0x1f1ff; // two of them make one
        // The first half of a flag passes as an ideograph and the second as an accent on it, so no
        // line ends between them. A third half starts a new flag.
        letters.push_back(isFlag ? (isHalfFlag ? accent : ideograph) : letter == endMark ? 0xfffd : letter);
        isHalfFlag = isFlag && !isHalfFlag;
    }
    static const bool isReady = (init_linebreak(), true);
    breaks.assign(letters.size(), isReady ? LINEBREAK_NOBREAK : 0);
    set_linebreaks_utf32(letters.data(), letters.size(), "", breaks.data());
}

void TextLayout::BreakLines(size_t begin, size_t end, const Style& style)
{
    const size_t firstGlyph = glyphs.size();
    Measure(begin, end, style);
    float width = 0;
    for (const float advance : advances)
    {
        width += advance;
    }
    width -= advances.empty() ? 0 : style.spacingX;
    if (style.width <= 0 || width <= style.width)
    {
        if (style.maxLines > 0 && lines.size() >= static_cast<size_t>(style.maxLines))
        {
            glyphs.resize(firstGlyph);
            isCutOff = true;
            return;
        }
        lines.push_back({begin, end, std::max(width, 0.0f), firstGlyph, glyphs.size()});
        return;
    }

    // AddLine shapes each line anew, as the forms and the order of letters may depend on where the
    // line ends.
    glyphs.resize(firstGlyph);
    FindBreaks(begin, end);
    size_t lineBegin = begin;
    size_t lastBreak = begin; // the line may end here
    float lineWidth = 0;
    float widthAtBreak = 0;
    size_t number = 0;
    // `number` counts letters, as `breaks` does, and `place` counts bytes, as `advances` does.
    // With a width of 50 and letters of 10, "aaa bbb" has lastBreak 4 and widthAtBreak 40 after
    // the blank. The second b would make 60, so the first line is 0 to 4 and lineWidth falls from
    // 50 to 10.
    for (size_t place = begin; place < end && !isCutOff; ++number)
    {
        const size_t start = place;
        const char32_t letter = letters[number];
        NextLetter(plain, place);
        const float advance = advances[start - begin];
        const bool isKept = IsKeptBlank(plain, start);
        if (isKept)
        {
            lastBreak = start;
            widthAtBreak = lineWidth;
        }
        // A blank that isn't kept may stick out past the edge. `start > lineBegin` leaves a line
        // at least one letter, even one wider than the line.
        if ((letter != ' ' || isKept) && start > lineBegin &&
            lineWidth + advance - style.spacingX > style.width)
        {
            // A word that is longer than the line is broken where it has to be.
            const bool hasBreak = lastBreak > lineBegin;
            const size_t breakAt = hasBreak ? lastBreak : start;
            hasBrokenWord |= !hasBreak;
            AddLine(lineBegin, breakAt, style);
            lineWidth -= hasBreak ? widthAtBreak : lineWidth;
            lineBegin = lastBreak = breakAt;
        }
        lineWidth += advance;
        if (letter == ' ' || breaks[number] == LINEBREAK_ALLOWBREAK)
        {
            lastBreak = place;
            widthAtBreak = lineWidth;
        }
    }
    if (!isCutOff)
    {
        AddLine(lineBegin, end, style);
    }
}

void TextLayout::AddLine(size_t begin, size_t end, const Style& style)
{
    if (style.maxLines > 0 && lines.size() >= static_cast<size_t>(style.maxLines))
    {
        isCutOff = true;
        return;
    }
    size_t visibleEnd = end;
    // Blanks are left out of the shaping and the width only: the line's `end` still has them, so
    // the next line begins where this one ends.
    while (visibleEnd > begin && plain[visibleEnd - 1] == ' ' && !IsKeptBlank(plain, visibleEnd - 1))
    {
        --visibleEnd;
    }
    const size_t firstGlyph = glyphs.size();
    style.font->Shape(plain, begin, visibleEnd, style.size, style.fontStyle, glyphs);
    float width = 0;
    for (size_t i = firstGlyph; i < glyphs.size(); ++i)
    {
        width += glyphs[i].advance + (glyphs[i].advance > 0 ? style.spacingX : 0);
    }
    lines.push_back({begin, end, std::max(width - style.spacingX, 0.0f), firstGlyph, glyphs.size()});
}

void TextLayout::FindPlaces(std::vector<Place>& places) const
{
    places.clear();
    std::vector<float> widths;
    for (size_t i = 0; i < lines.size(); ++i)
    {
        const Line& line = lines[i];
        // As if every script went to the right: "roughly" is enough for those who ask.
        widths.assign(line.end - line.begin, 0);
        for (size_t g = line.firstGlyph; g < line.endOfGlyphs; ++g)
        {
            widths[glyphs[g].index - line.begin] += glyphs[g].advance + (glyphs[g].advance > 0 ? spacing : 0);
        }
        float x = 0;
        const float y = GetLineTop(i) + fontSize / 2;
        for (size_t place = line.begin; place < line.end;)
        {
            places.push_back({Vector2(x, y), ToSource(place)});
            const size_t start = place;
            NextLetter(plain, place);
            x += widths[start - line.begin];
        }
        // A line broken for its width needs no place at its end: the next line begins at the same
        // index and gives it.
        if (line.end == plain.size() || plain[line.end] == '\n')
        {
            places.push_back({Vector2(x, y), ToSource(line.end)});
        }
    }
}

} // namespace Engine
