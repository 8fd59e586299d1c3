#pragma once

namespace Engine
{

/// Reads the letter at a place of a UTF-8 text and goes past it. A broken sequence reads as U+FFFD.
inline char32_t NextLetter(std::string_view text, size_t& place)
{
    const auto first = static_cast<unsigned char>(text[place++]);
    if (first < 0x80)
    {
        return first;
    }
    const int more = first >= 0xf0 && first < 0xf8   ? 3
                     : first >= 0xe0 && first < 0xf0 ? 2
                     : first >= 0xc2 && first < 0xe0 ? 1
                                                     : 0;
    char32_t letter = more == 3 ? first & 0x07u : more == 2 ? first & 0x0fu : first & 0x1fu;
    for (int i = 0; i < more; ++i)
    {
        if (place >= text.size() || (static_cast<unsigned char>(text[place]) & 0xc0) != 0x80)
        {
            return 0xfffd;
        }
        letter = letter << 6 | (static_cast<unsigned char>(text[place++]) & 0x3fu);
    }
    return more == 0 ? 0xfffd : letter;
}

inline bool IsAsciiLetter(char32_t letter)
{
    return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z');
}

} // namespace Engine
