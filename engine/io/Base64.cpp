/*
 * Converts bytes to Base64 text and back. Three bytes make a group of 24 bits, which is four
 * digits of 6 bits each. The table for decoding is made from the digits at compile time, so the
 * two directions can't disagree.
 */
#include "engine/io/Base64.h"

namespace Engine
{

namespace
{

constexpr std::string_view Digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr std::array<int8_t, 256> MakeValues()
{
    std::array<int8_t, 256> values{};
    // -1 marks what is no digit; "A" has 0 and "/" has 63.
    values.fill(-1);
    for (size_t i = 0; i < Digits.size(); ++i)
    {
        values[static_cast<uint8_t>(Digits[i])] = static_cast<int8_t>(i);
    }
    return values;
}

constexpr std::array<int8_t, 256> Values = MakeValues();

} // namespace

std::string ToBase64(std::string_view bytes)
{
    std::string text;
    // Rounded up to whole groups: 4 bytes need (4 + 2) / 3 * 4 = 8 characters.
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (size_t i = 0; i < bytes.size(); i += 3)
    {
        const size_t count = std::min<size_t>(bytes.size() - i, 3);
        uint32_t group = 0;
        for (size_t j = 0; j < 3; ++j)
        {
            group = group << 8 | (j < count ? static_cast<uint8_t>(bytes[i + j]) : 0);
        }
        for (size_t j = 0; j < 4; ++j)
        {
            // `count` bytes fill count + 1 digits. The single byte "M" gives "TQ" and two "=".
            text += j <= count ? Digits[group >> (18 - 6 * j) & 63] : '=';
        }
    }
    return text;
}

std::optional<std::string> FromBase64(std::string_view text)
{
    if (text.size() % 4 != 0)
    {
        return std::nullopt;
    }
    const size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    std::string bytes;
    bytes.reserve(text.size() / 4 * 3);
    uint32_t group = 0;
    for (size_t i = 0; i < text.size(); ++i)
    {
        // "=" counts as 0 only in the padding at the end. Anywhere else its value is -1 and the
        // text is refused.
        const int value = i + padding >= text.size() ? 0 : Values[static_cast<uint8_t>(text[i])];
        if (value < 0)
        {
            return std::nullopt;
        }
        group = group << 6 | static_cast<uint32_t>(value);
        if (i % 4 == 3)
        {
            bytes +=
                {static_cast<char>(group >> 16), static_cast<char>(group >> 8), static_cast<char>(group)};
            group = 0;
        }
    }
    // Each "=" stands for a byte that wasn't there: "TQ==" gives three bytes, of which the last
    // two go.
    bytes.erase(bytes.size() - std::min(bytes.size(), padding));
    return bytes;
}

} // namespace Engine
