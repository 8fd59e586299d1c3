#pragma once

#include "engine/core/Text.h"

#include <charconv>

namespace Engine
{

/// Tells a handler what stands in a JSON text. It takes a third of a packaged reader's time, which messages
/// of the server are worth. Texts are decoded where they stand: the whole is spent, and what is told lasts as
/// long as it.
///
/// A handler has Null(), Bool(), Text(), Key() and Leave…(count) for a container's end. Number() and Enter(),
/// a container's beginning, may refuse.
template <class Handler> class JsonReader
{
public:
    JsonReader(std::string& text, Handler& handler)
        : begin(text.data()), end(begin + text.size()), next(begin), handler(handler)
    {
    }

    /// False for what is no JSON.
    bool Read()
    {
        SkipBlanks();
        if (next == end)
        {
            return Fail("There is nothing in it.");
        }
        if (!ReadValue())
        {
            return false;
        }
        SkipBlanks();
        return next == end || Fail("There is more behind its end.");
    }

    const char* GetProblem() const { return problem; }
    size_t GetPosition() const { return static_cast<size_t>(next - begin); }

private:
    // What looks ahead stops at the 0 behind the text.
    void SkipBlanks()
    {
        while (*next == ' ' || *next == '\n' || *next == '\r' || *next == '\t')
        {
            ++next;
        }
    }
    bool Take(char wanted)
    {
        SkipBlanks();
        const bool isThere = *next == wanted;
        next += isThere;
        return isThere;
    }
    bool Fail(const char* reason)
    {
        problem = reason;
        return false;
    }

    bool ReadValue()
    {
        SkipBlanks();
        switch (*next)
        {
        case '{':
            return ReadObject();
        case '[':
            return ReadArray();
        case '"':
        {
            std::string_view text;
            if (!ReadText(text))
            {
                return false;
            }
            handler.Text(text);
            return true;
        }
        case 't':
            return ReadWord("true", [this] { handler.Bool(true); });
        case 'f':
            return ReadWord("false", [this] { handler.Bool(false); });
        case 'n':
            return ReadWord("null", [this] { handler.Null(); });
        default:
            return ReadNumber();
        }
    }

    bool ReadObject()
    {
        if (!handler.Enter())
        {
            return Fail("It lies too deep.");
        }
        ++next;
        size_t count = 0;
        if (!Take('}'))
        {
            do
            {
                SkipBlanks();
                std::string_view name;
                if (*next != '"')
                {
                    return Fail("A member's name is missing.");
                }
                if (!ReadText(name))
                {
                    return false;
                }
                handler.Key(name);
                if (!Take(':'))
                {
                    return Fail("A colon is missing behind a member's name.");
                }
                if (!ReadValue())
                {
                    return false;
                }
                ++count;
            } while (Take(','));
            if (!Take('}'))
            {
                return Fail("A comma or } is missing behind a member.");
            }
        }
        handler.LeaveObject(count);
        return true;
    }

    bool ReadArray()
    {
        if (!handler.Enter())
        {
            return Fail("It lies too deep.");
        }
        ++next;
        size_t count = 0;
        if (!Take(']'))
        {
            do
            {
                if (!ReadValue())
                {
                    return false;
                }
                ++count;
            } while (Take(','));
            if (!Take(']'))
            {
                return Fail("A comma or ] is missing behind an item.");
            }
        }
        handler.LeaveArray(count);
        return true;
    }

    template <class Tell> bool ReadWord(std::string_view word, Tell&& tell)
    {
        if (!std::string_view(next, end).starts_with(word))
        {
            return Fail("This is no value.");
        }
        next += word.size();
        tell();
        return true;
    }

    bool SkipDigits()
    {
        const char* const first = next;
        while (*next >= '0' && *next <= '9')
        {
            ++next;
        }
        return next != first;
    }
    bool ReadNumber()
    {
        const char* const first = next;
        next += *next == '-';
        if (*next == '0')
        {
            ++next;
        }
        else if (!SkipDigits())
        {
            return Fail("This is no value.");
        }
        bool isWhole = true;
        if (*next == '.')
        {
            isWhole = false;
            ++next;
            if (!SkipDigits())
            {
                return Fail("A number has no digit behind its point.");
            }
        }
        if (*next == 'e' || *next == 'E')
        {
            isWhole = false;
            ++next;
            next += *next == '+' || *next == '-';
            if (!SkipDigits())
            {
                return Fail("A number has no digit in its exponent.");
            }
        }
        return handler.Number({first, next}, isWhole) || Fail("A number is too large.");
    }

    bool ReadText(std::string_view& text)
    {
        const char* const first = ++next;
        while (static_cast<unsigned char>(*next) >= ' ' && *next != '"' && *next != '\\')
        {
            ++next;
        }
        char* to = next; // from the first escape on, they move together
        while (*next != '"')
        {
            if (*next == '\\')
            {
                if (!ReadEscape(to))
                {
                    return false;
                }
            }
            else if (static_cast<unsigned char>(*next) < ' ')
            {
                return Fail("A text's closing quotation mark is missing.");
            }
            else
            {
                *to++ = *next++;
            }
        }
        text = {first, to};
        ++next;
        return true;
    }

    bool ReadEscape(char*& to)
    {
        constexpr std::string_view marks = "\"\\/bfnrt";
        constexpr std::string_view meanings = "\"\\/\b\f\n\r\t";
        if (const size_t known = marks.find(next[1]); known != std::string_view::npos)
        {
            *to++ = meanings[known];
            next += 2;
            return true;
        }
        std::u16string units;
        const auto isHigh = [](char16_t unit) { return unit >= 0xD800 && unit < 0xDC00; };
        do // one beyond the first 65,536 letters takes two
        {
            uint16_t unit = 0;
            const char* const digits = next + 2;
            if (end - next < 6 || next[0] != '\\' || next[1] != 'u' ||
                std::from_chars(digits, digits + 4, unit, 16).ptr != digits + 4 ||
                (!units.empty() && (unit & 0xFC00) != 0xDC00))
            {
                return Fail("A text has an escape that there is not.");
            }
            units += static_cast<char16_t>(unit);
            next += 6;
        } while (units.size() == 1 && isHigh(units[0]));
        const std::string bytes = ToUtf8(units);
        to = std::copy(bytes.begin(), bytes.end(), to);
        return true;
    }

    char* begin;
    char* end;
    char* next;
    Handler& handler;
    const char* problem = "";
};

} // namespace Engine
