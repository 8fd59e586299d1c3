#pragma once

namespace Engine
{

/// Reads the letter at a place of a UTF-8 text and goes past it. A byte that begins none reads as U+FFFD and
/// is passed alone, as the shaper counts too; so do letters that don't exist.
inline char32_t NextLetter(std::string_view text, size_t& place)
{
    const auto first = static_cast<unsigned char>(text[place++]);
    if (first < 0x80)
    {
        return first;
    }
    const size_t more = first >= 0xf0 && first < 0xf5   ? 3
                        : first >= 0xe0 && first < 0xf0 ? 2
                        : first >= 0xc2 && first < 0xe0 ? 1
                                                        : 0;
    if (more == 0 || text.size() - place < more)
    {
        return 0xfffd;
    }
    char32_t letter = first & (0x3fu >> more);
    for (size_t i = 0; i < more; ++i)
    {
        const auto next = static_cast<unsigned char>(text[place + i]);
        if ((next & 0xc0) != 0x80)
        {
            return 0xfffd;
        }
        letter = letter << 6 | (next & 0x3fu);
    }
    constexpr char32_t smallest[] = {0, 0x80, 0x800, 0x10000};
    if (letter < smallest[more] || letter > 0x10ffff || (letter >= 0xd800 && letter < 0xe000))
    {
        return 0xfffd;
    }
    place += more;
    return letter;
}

inline bool IsAsciiLetter(char32_t letter)
{
    return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z');
}

} // namespace Engine
