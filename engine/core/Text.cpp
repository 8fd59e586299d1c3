/*
 * Converts text between UTF-8 and UTF-16 and offers small helpers for splitting, trimming,
 * replacing and ASCII case. Next decodes one code point and shortens the caller's view, so ToUtf16
 * and Utf16Length simply loop until the view is empty. ToUtf8 goes the other way, joining
 * surrogate pairs itself and encoding through Append. Malformed input never fails: it turns into
 * U+FFFD and decoding goes on.
 */
#include "engine/core/Text.h"

namespace Engine
{

namespace
{

constexpr char32_t Broken = 0xFFFD;

/// Takes one code point off the front.
char32_t Next(std::string_view& text)
{
    const auto byte = [&text](size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char first = byte(0);
    // Bytes that can start no sequence (0x80 to 0xC1, and above 0xF4) also land on 4 here; the
    // range check below turns them away.
    size_t length = first < 0x80                    ? 1
                    : first >= 0xC2 && first < 0xE0 ? 2
                    : first >= 0xE0 && first < 0xF0 ? 3
                                                    : 4;
    // The mask keeps the payload bits of the lead byte: for length 3 it is 0x0F, so 0xE2
    // contributes 2.
    char32_t code = length == 1 ? first : first & (0x7F >> length);
    if ((length == 4 && (first < 0xF0 || first > 0xF4)) || length > text.size())
    {
        text.remove_prefix(1);
        return Broken;
    }
    for (size_t i = 1; i < length; ++i)
    {
        if ((byte(i) & 0xC0) != 0x80)
        {
            // Drops only the bytes before the offending one, since that may start a character
            // itself: E2 82 41 reads as U+FFFD and then A.
            text.remove_prefix(i);
            return Broken;
        }
        code = (code << 6) | (byte(i) & 0x3F);
    }
    text.remove_prefix(length);
    // Two-byte overlong forms need no test, as the leads 0xC0 and 0xC1 were already refused.
    const bool overlong = (length == 3 && code < 0x800) || (length == 4 && code < 0x10000);
    return overlong || code > 0x10FFFF || (code >= 0xD800 && code < 0xE000) ? Broken : code;
}

void Append(std::string& text, char32_t code)
{
    if (code < 0x80)
    {
        text += static_cast<char>(code);
    }
    else if (code < 0x800)
    {
        text += static_cast<char>(0xC0 | (code >> 6));
        text += static_cast<char>(0x80 | (code & 0x3F));
    }
    else if (code < 0x10000)
    {
        text += static_cast<char>(0xE0 | (code >> 12));
        text += static_cast<char>(0x80 | ((code >> 6) & 0x3F));
        text += static_cast<char>(0x80 | (code & 0x3F));
    }
    else
    {
        text += static_cast<char>(0xF0 | (code >> 18));
        text += static_cast<char>(0x80 | ((code >> 12) & 0x3F));
        text += static_cast<char>(0x80 | ((code >> 6) & 0x3F));
        text += static_cast<char>(0x80 | (code & 0x3F));
    }
}

/// The next eight, when all of them are plain.
bool CopyPlain(const char* from, char16_t* to)
{
    // All eight units are written even when the answer is false. The caller then leaves its end
    // where it was, so they get overwritten or cut off. The mask tests the top bit of every byte
    // at once.
    std::array<uint8_t, 8> next;
    std::memcpy(next.data(), from, next.size());
    std::copy(next.begin(), next.end(), to);
    return (std::bit_cast<uint64_t>(next) & 0x8080808080808080) == 0;
}

} // namespace

std::u16string ToUtf16(std::string_view utf8)
{
    std::u16string text(utf8.size(), 0); // it never needs more
    char16_t* end = text.data();
    while (!utf8.empty())
    {
        size_t plain = 0; // letters of one byte, which mostly follow each other
        for (; plain + 8 <= utf8.size() && CopyPlain(utf8.data() + plain, end); plain += 8)
        {
            end += 8;
        }
        for (; plain < utf8.size() && static_cast<unsigned char>(utf8[plain]) < 0x80; ++plain)
        {
            *end++ = static_cast<char16_t>(utf8[plain]);
        }
        utf8.remove_prefix(plain);
        // Zero can only mean the end of the text here: a real NUL is below 0x80 and was copied by
        // the loop above.
        const char32_t code = utf8.empty() ? 0 : Next(utf8);
        // Beyond 16 bits a surrogate pair is needed: U+1F600 less 0x10000 is 0xF600, which gives
        // D83D and DE00.
        if (code >= 0x10000)
        {
            *end++ = static_cast<char16_t>(0xD800 + ((code - 0x10000) >> 10));
            *end++ = static_cast<char16_t>(0xDC00 + ((code - 0x10000) & 0x3FF));
        }
        else if (code != 0)
        {
            *end++ = static_cast<char16_t>(code);
        }
    }
    text.resize(static_cast<size_t>(end - text.data()));
    return text;
}

std::string ToUtf8(std::u16string_view utf16)
{
    std::string text;
    text.reserve(utf16.size());
    for (size_t i = 0; i < utf16.size(); ++i)
    {
        const char32_t unit = utf16[i];
        const bool isHigh = unit >= 0xD800 && unit < 0xDC00;
        if (isHigh && i + 1 < utf16.size() && utf16[i + 1] >= 0xDC00 && utf16[i + 1] < 0xE000)
        {
            ++i;
            Append(text, 0x10000 + ((unit - 0xD800) << 10) + (utf16[i] - 0xDC00));
        }
        else
        {
            // A surrogate that reaches this point has no partner and can't be encoded.
            Append(text, unit >= 0xD800 && unit < 0xE000 ? Broken : unit);
        }
    }
    return text;
}

size_t Utf16Length(std::string_view utf8)
{
    size_t length = 0;
    while (!utf8.empty())
    {
        length += Next(utf8) < 0x10000 ? 1 : 2;
    }
    return length;
}

std::vector<std::string> Split(std::string_view text, char separator)
{
    std::vector<std::string> parts;
    for (size_t start = 0;;)
    {
        const size_t end = text.find(separator, start);
        // For the last part end is npos, and substr cuts the huge count to what remains. Empty
        // parts are kept: "a,,b" gives three, and an empty text gives one.
        parts.emplace_back(text.substr(start, end - start));
        if (end == std::string_view::npos)
        {
            return parts;
        }
        start = end + 1;
    }
}

std::string_view Trim(std::string_view text)
{
    constexpr std::string_view white = " \t\r\n\f\v";
    const size_t start = text.find_first_not_of(white);
    return start == std::string_view::npos ? std::string_view()
                                           : text.substr(start, text.find_last_not_of(white) - start + 1);
}

std::string Replace(std::string_view text, std::string_view what, std::string_view with)
{
    std::string result;
    for (size_t start = 0;;)
    {
        // An empty pattern would be found at every position without advancing, so it counts as not
        // found. The search resumes behind each match and never looks at inserted text: replacing
        // "aa" by "b" in "aaa" gives "ba".
        const size_t found = what.empty() ? std::string_view::npos : text.find(what, start);
        result += text.substr(start, found - start);
        if (found == std::string_view::npos)
        {
            return result;
        }
        result += with;
        start = found + what.size();
    }
}

std::string ToLower(std::string_view text)
{
    std::string result(text);
    // Bytes from 0x80 up pass unchanged, so multi-byte characters stay intact and the length stays
    // the same.
    std::transform(result.begin(), result.end(), result.begin(),
                   [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; });
    return result;
}

std::string ToUpper(std::string_view text)
{
    std::string result(text);
    std::transform(result.begin(), result.end(), result.begin(),
                   [](char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c; });
    return result;
}

} // namespace Engine
