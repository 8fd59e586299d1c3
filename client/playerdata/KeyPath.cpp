/*
 * Cuts a text at each "&&" into views, with a special rule for its last two characters.
 */
#include "client/playerdata/KeyPath.h"
#include "engine/core/Text.h"

namespace Client
{

KeyPath::KeyPath(std::string_view text)
{
    // The limit counts UTF-16 units, so they are only counted once the bytes exceed 128.
    if (text.size() > MaxLength && Engine::Utf16Length(text) > MaxLength)
    {
        throw std::out_of_range("a key path has at most 128 characters");
    }
    const auto isSeparator = [text](size_t i)
    { return i + 1 < text.size() && text[i] == '&' && text[i + 1] == '&'; };
    size_t start = 0;
    size_t i = 0;
    // Stopping two characters short leaves a closing separator to the code below: "a&&b" gives "a"
    // and "b", "a&&" only "a".
    while (i + 2 < text.size())
    {
        if (!isSeparator(i))
        {
            ++i;
            continue;
        }
        names[count - 1] = text.substr(start, i - start);
        i += 2;
        start = i;
        if (++count > names.size())
        {
            throw std::out_of_range("a key path has at most 15 names");
        }
    }
    // A separator at the very end adds nothing, and spaces among the last two characters do not count.
    std::string_view last = text.substr(start);
    if (isSeparator(i))
    {
        last.remove_suffix(2);
    }
    else
    {
        size_t length = 0;
        for (size_t place = start; place < text.size(); ++place)
        {
            // In "a b" the loop ended at i = 1, so the space goes and the name is "ab".
            if (text[place] != ' ' || place < i)
            {
                tail[length++] = text[place];
            }
        }
        last = length == last.size() ? last : std::string_view(tail.data(), length);
    }
    names[count - 1] = last;
}

} // namespace Client
