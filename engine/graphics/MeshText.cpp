/*
 * Reads a mesh in one pass from front to back: a pointer moves through the text while numbers are
 * appended to flat lists of doubles. Small readers for a letter, a series, a text and a number
 * build on one another, and the first slip comes back as false through them to MeshText::Read.
 * That then gives the same text to the JSON parser to learn what to report. Get and At find the
 * numbers again by name and index.
 */
#include "engine/graphics/MeshText.h"
#include "engine/core/Json.h"
#include "engine/core/Numbers.h"

namespace Engine
{

namespace
{

/// A mesh is nearly all numbers, with few digits each: these are read here, and not one by one through a
/// reader of any JSON, which took three times as long.
class Reader
{
public:
    Reader(std::string_view text, MeshText& mesh) : at(text.data()), end(at + text.size()), mesh(mesh) {}

    bool Read()
    {
        if (std::string_view(at, end).starts_with("\xEF\xBB\xBF"))
        {
            at += 3;
        }
        const bool isMesh = ReadObject(
            [this](const std::string& name) {
                // A name other than "bones" becomes a list, known or not, and one that comes twice
                // goes on filling the same list.
                return name == "bones" ? ReadEach([this] { return ReadBone(); }) : ReadList(mesh.lists[name]);
            });
        SkipSpace();
        return isMesh && at == end;
    }

private:
    void SkipSpace()
    {
        while (at != end && (*at == ' ' || *at == '\n' || *at == '\r' || *at == '\t'))
        {
            ++at;
        }
    }
    bool IsNext(char letter)
    {
        SkipSpace();
        return at != end && *at == letter;
    }
    bool Take(char letter)
    {
        const bool isThere = IsNext(letter);
        at += isThere ? 1 : 0;
        return isThere;
    }

    // The opening bracket is taken already. After a comma another item must follow, so [1,] fails
    // at the bracket where a number should be.
    template <class Read> bool ReadSeries(char close, const Read& read)
    {
        if (Take(close))
        {
            return true;
        }
        do
        {
            if (!read())
            {
                return false;
            }
        } while (Take(','));
        return Take(close);
    }
    template <class Read> bool ReadEach(const Read& read) { return Take('[') && ReadSeries(']', read); }
    template <class Read> bool ReadObject(const Read& read)
    {
        return Take('{') && ReadSeries('}',
                                       [&]
                                       {
                                           std::string name;
                                           return ReadText(name) && Take(':') && read(name);
                                       });
    }

    bool ReadText(std::string& text)
    {
        if (!IsNext('"'))
        {
            return false;
        }
        const char* const begin = at++;
        while (at != end && *at != '"')
        {
            // An escaped character is skipped with its backslash, so \" doesn't end the text.
            // Json::Parse then gets the piece with both quotes and resolves the escapes.
            at += *at == '\\' && at + 1 != end ? 2 : 1;
        }
        const auto value = at != end ? Json::Parse({begin, ++at}) : std::nullopt;
        text = value ? value->ToText() : "";
        return value.has_value();
    }

    bool ReadBone()
    {
        mesh.bones.emplace_back();
        const bool isBone = ReadObject(
            [this](const std::string& name)
            {
                return name == "position"   ? ReadNumbers(mesh.positions)
                       : name == "rotation" ? ReadNumbers(mesh.rotations)
                                            : name == "name" && ReadText(mesh.bones.back());
            });
        // Also cuts what is too much, so bone i has its numbers from i * 3 on, whatever the bones
        // before it said.
        mesh.positions.resize(mesh.bones.size() * 3); // what isn't said is 0
        mesh.rotations.resize(mesh.bones.size() * 3);
        return isBone;
    }

    /// Before many of them, for that many: to grow again and again costs as much as to read them.
    void MakeRoom(std::vector<double>& numbers) const
    {
        constexpr size_t letters = 4; // that one takes at the least, nearly always
        // Without a bracket ahead, find gives the largest size_t, and the check against the rest
        // of the text turns that down. Room is made only for more than twice the capacity, or many
        // short lists would each move all the numbers for a few more.
        const size_t wanted = numbers.size() + std::string_view(at, end).find(']') / letters;
        if (wanted > numbers.capacity() * 2 && wanted < static_cast<size_t>(end - at))
        {
            numbers.reserve(wanted);
        }
    }

    /// Numbers, or lists of them.
    bool ReadList(MeshText::List& list)
    {
        MakeRoom(list.numbers);
        const auto endOne = [&list]
        {
            // [[0, 1, 2], [3, 4]] gives the numbers 0 to 4 and the ends 3 and 5. Plain numbers
            // leave no end.
            list.ends.push_back(list.numbers.size());
            return true;
        };
        return ReadEach(
            [&] { return IsNext('[') ? ReadNumbers(list.numbers) && endOne() : ReadNumber(list.numbers); });
    }
    bool ReadNumbers(std::vector<double>& numbers)
    {
        MakeRoom(numbers);
        return ReadEach([&] { return ReadNumber(numbers); });
    }

    // Digits on both sides of the point are gathered into one integer: -12.5 becomes 125 with one
    // decimal, so 125 / 10, then negated. With over 15 digits or an exponent, ParseDouble reads
    // the piece again from its beginning, so it doesn't matter if the integer has wrapped by then.
    bool ReadNumber(std::vector<double>& numbers)
    {
        SkipSpace();
        const char* const begin = at;
        const bool isNegative = at != end && *at == '-';
        at += isNegative ? 1 : 0;
        uint64_t digits = 0;
        const auto readDigits = [&]
        {
            const char* const first = at;
            for (; at != end && *at >= '0' && *at <= '9'; ++at)
            {
                digits = digits * 10 + static_cast<uint64_t>(*at - '0');
            }
            return at - first;
        };
        const bool isZero = at != end && *at == '0';
        const auto whole = readDigits();
        const bool hasPoint = at != end && *at == '.';
        at += hasPoint ? 1 : 0;
        const auto decimals = hasPoint ? readDigits() : 0;
        // As in JSON, 007, .5 and 5. are no numbers.
        if (whole == 0 || (isZero && whole > 1) || (hasPoint && decimals == 0))
        {
            return false;
        }
        if (whole + decimals <= 15 && (at == end || (*at != 'e' && *at != 'E')))
        {
            // Both are exact, so the quotient is the nearest there is.
            static constexpr double powers[] = {1e0, 1e1, 1e2,  1e3,  1e4,  1e5,  1e6,  1e7,
                                                1e8, 1e9, 1e10, 1e11, 1e12, 1e13, 1e14, 1e15};
            const double value = static_cast<double>(digits) / powers[decimals];
            numbers.push_back(isNegative ? -value : value);
            return true;
        }
        while (at != end &&
               (*at == '+' || *at == '-' || *at == 'e' || *at == 'E' || (*at >= '0' && *at <= '9')))
        {
            ++at;
        }
        const auto value = ParseDouble({begin, at});
        numbers.push_back(value.value_or(0));
        return value.has_value();
    }

    const char* at;
    const char* const end;
    MeshText& mesh;
};

} // namespace

// The index must be below the size of ends, which isn't checked. With the ends 3 and 5, list 1 is
// the two numbers from 3 on. The span looks into numbers and is good until those change.
std::span<const double> MeshText::List::At(size_t index) const
{
    const size_t begin = index == 0 ? 0 : ends[index - 1];
    return std::span(numbers).subspan(begin, ends[index] - begin);
}

std::optional<MeshText> MeshText::Read(std::string_view text, std::string& error)
{
    MeshText mesh;
    if (Reader(text, mesh).Read())
    {
        return mesh;
    }
    error.clear();
    if (Json::Parse(text, &error)) // which tells where a slip is
    {
        error = "a mesh has lists of numbers, and bones with a name, a position and a rotation";
    }
    return std::nullopt;
}

// A missing name gives an empty list that all callers share, so it looks the same as a list that
// is there but empty.
const MeshText::List& MeshText::Get(std::string_view name) const
{
    static const List none;
    const auto found = lists.find(name);
    return found != lists.end() ? found->second : none;
}

} // namespace Engine
