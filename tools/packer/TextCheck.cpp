/*
 * Holds the texts of each language against the English ones and logs what doesn't fit. CheckTexts
 * takes one folder at a time and looks at placeholders, then colour marks, then letters. A key
 * that English lacks is an error and ends the checks of that text, while those that only English
 * has share one warning for the language. FindMarkFault and IsBareKey log nothing and leave that
 * to their callers.
 */
#include "tools/packer/TextCheck.h"
#include "engine/core/Log.h"
#include "engine/core/Numbers.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "engine/widgets/Font.h"
#include "engine/widgets/Letters.h"
#include "tools/tables/ContentTables.h"

namespace Tools
{

using namespace Engine;

namespace
{

void CheckNumbers(const std::string& place, const std::string& own, const std::string& english)
{
    for (size_t at = own.find('{'); at != std::string::npos; at = own.find('{', at + 1))
    {
        // The braces stay on for the search in English, so that {1} isn't found in {11}. The order
        // is free: "{2} of {1}" fits "{1} of {2}".
        const std::string number = own.substr(at, own.find('}', at) - at + 1);
        const auto value = ParseInt(number.substr(1, number.size() - 2));
        if (!value || *value < 1 || !number.ends_with('}'))
        {
            Log::Error(Concat(place, " with ", number, ": its numbers count from {1}"));
        }
        else if (english.find(number) == std::string::npos)
        {
            Log::Error(Concat(place, " with ", number, ", which that of en_us lacks"));
        }
    }
}

/// A letter that no face has is left out on the screen. `known` are those that were asked for before.
void CheckLetters(const std::string& place, std::string_view text, Font* font,
                  std::set<std::string, std::less<>>& known)
{
    constexpr std::string_view replacement = "\xef\xbf\xbd"; // what damaged ones read as
    for (size_t at = 0; at < text.size();)
    {
        const size_t start = at;
        const char32_t read = NextLetter(text, at);
        const std::string_view letter = text.substr(start, at - start);
        // U+FFFD stands for damaged bytes, but a text may also hold that letter itself; only the
        // bytes tell the two apart.
        if (read == 0xfffd && letter != replacement)
        {
            Log::Error(place + " that is no UTF-8: save its file as such");
            return;
        }
        std::vector<Font::Glyph> glyphs;
        // ASCII letters, one byte long, aren't asked of the font. `known` lasts for a whole
        // language, so a missing letter is logged with the first text that has it and not again.
        // Without a font only the UTF-8 is checked.
        if (font != nullptr && letter.size() > 1 && known.emplace(letter).second)
        {
            font->Shape(letter, 0, letter.size(), 20, FontStyle::Normal, glyphs);
        }
        if (std::ranges::any_of(glyphs, [](const auto& glyph) { return glyph.id == 0; }))
        {
            Log::Error(Concat(place, " with ", letter, ", which no face of fonts/Main.font has"));
        }
    }
}

/// They are shown in English, which may be meant: no fault.
void TellOfMissing(const std::string& language, const Json& own, const Json& english)
{
    constexpr int most = 20; // a new language begins with a few
    std::string keys;
    int count = 0;
    for (const auto& [key, value] : english.Members())
    {
        // The count goes on past the limit: with 23 missing, 20 keys are named, and the warning
        // says 23 and ends in "…".
        if (!own.Has(key) && ++count <= most)
        {
            keys += " " + key;
        }
    }
    if (count > 0)
    {
        Log::Warning(Concat("texts/", language, " lacks ", count, " of the texts of en_us:", keys,
                            count > most ? " …" : ""));
    }
}

} // namespace

std::string FindMarkFault(std::string_view text)
{
    constexpr std::string_view end = "[-]";
    constexpr std::string_view digits = "0123456789abcdefABCDEF";
    constexpr size_t shortest = 5;
    // "[Added]" and "[10000 points]" are meant as they stand.
    const auto isWord = [](std::string_view run)
    {
        const bool isOneDigit = run.find_first_not_of(run[0]) == std::string_view::npos; // "ffffff"
        return !isOneDigit && (run.find_first_of("0123456789") == std::string_view::npos ||
                               run.find_first_not_of("0123456789") == std::string_view::npos);
    };
    int open = 0;
    for (size_t at = text.find('['); at != std::string_view::npos; at = text.find('[', at + 1))
    {
        // Digits that run to the end of the text give npos, which the size replaces: "[ff8800" has
        // last 7 and length 6, and substr(last) is empty.
        const size_t last = std::min(text.find_first_not_of(digits, at + 1), text.size());
        const size_t length = last - at - 1;
        if (text.substr(at).starts_with(end))
        {
            // In "[ff0000]A[-]B[-]" the count goes 1, 0, -1, so the second end is the fault. A
            // colour still open at the end of the text is none.
            if (--open < 0)
            {
                return "[-] ends a colour that none has begun";
            }
        }
        else if ((length == 6 || length == 8) && text.substr(last).starts_with(']'))
        {
            ++open;
        }
        else if (length >= shortest && !isWord(text.substr(at + 1, length)))
        {
            // "[ff880]" gets here with five mixed digits, as does "[ff8800" for want of its
            // bracket. "[ff00]" is too short to be taken for a colour.
            return Concat(text.substr(at, length + 1), " is no colour: [RRGGBB] or [RRGGBBAA]");
        }
    }
    return "";
}

bool IsBareKey(const std::string& text, const Json& texts)
{
    // The underscore is asked for so that a plain word which happens to be a key as well doesn't
    // count.
    return text.find('_') != std::string::npos && texts.Has(text);
}

/// English has all texts, so a key that another language has alone is a misspelt one, and so is a number.
void CheckTexts(const std::filesystem::path& texts, const Json& english, Font* font)
{
    for (const auto& folder : Files::FoldersIn(texts))
    {
        const Json all = ReadTexts(folder);
        std::set<std::string, std::less<>> letters;
        for (const auto& [key, value] : all.Members())
        {
            const std::string place = Concat("texts/", folder.filename().string(), " has the text ", key);
            const std::string& text = value.AsText();
            if (!english.Has(key))
            {
                Log::Error(place + ", which en_us lacks");
                continue;
            }
            CheckNumbers(place, text, english[key].ToText());
            if (const std::string fault = FindMarkFault(text); !fault.empty())
            {
                Log::Error(Concat(place, ": ", fault));
            }
            CheckLetters(place, text, font, letters);
        }
        TellOfMissing(folder.filename().string(), all, english);
    }
}

} // namespace Tools
