/*
 * Judges entered text by its UTF-16 units, one by one, without keeping anything between calls.
 */
#include "client/base/IllegalCharacterFilter.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"

namespace Client
{

bool IllegalCharacterFilter::CheckIsLegal(std::string_view text)
{
    constexpr std::u16string_view punctuation = u"`~!@#$^&*()=|{}':;,[].<>/?"
                                                u"\uFF01\uFFE5\uFF08\uFF09\u2014\u2018\uFF1B\uFF1A"
                                                u"\u201D\u201C\u3002\uFF0C\u3001\uFF1F";
    // One unit outside the list is enough: "a!!" is legal, while "!?" and an empty text are not.
    return Engine::ToUtf16(text).find_first_not_of(punctuation) != std::u16string::npos;
}

bool IllegalCharacterFilter::ContainsEmoji(std::string_view text)
{
    const auto isPlain = [](char16_t unit)
    {
        // Characters beyond U+FFFF take two units from D800 to DFFF, the gap between these ranges.
        // U+1F600 becomes D83D DE00 and is found.
        return unit == 0 || unit == 9 || unit == 10 || unit == 13 || (unit >= 0x20 && unit <= 0xD7FF) ||
               (unit >= 0xE000 && unit <= 0xFFFD);
    };
    const std::u16string units = Engine::ToUtf16(text);
    return !std::all_of(units.begin(), units.end(), isPlain);
}

} // namespace Client

DESCRIBE(Client::IllegalCharacterFilter)
{
    Static("CheckIsLegal", &Self::CheckIsLegal);
}
