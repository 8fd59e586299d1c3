/*
 * Translates between Lua values and binary texts as a format string directs. Pack, Unpack and Size
 * each walk the format with a Format object, handing it their current position in the data so that
 * it can work out the padding before the next item. Whole numbers and floats alike travel as 64
 * raw bits, which Append and Extract put in byte order. Errors are thrown as C++ exceptions, and
 * Enter wraps the three functions in Serve so that scripts see them as Lua errors.
 */
#include "engine/core/Text.h"
#include "engine/script/ScriptContext.h"

#include <bit>

// The module "struct": packs values into binary texts and back.
//
//     < > =        little, big, native byte order            b B          1 byte, signed or not
//     !n           align to at most n                        h H          2 bytes
//     x            one byte of padding                       l L T        8 bytes
//     s            a text that ends with a zero byte         i I (iN IN)  4 bytes, or N from 1 to 8
//     cN           N bytes; c0 as many as the value before   f d          float, double

namespace Engine
{

namespace
{

using Unsigned = uint64_t;

// A cursor over the format text. Byte order and alignment hold from where they stand until they
// are changed, so IsLittle speaks for the item that Next gave last and must be asked before the
// next one is fetched.
class Format
{
public:
    explicit Format(std::string_view text) : text(text) {}

    struct Item
    {
        char kind;
        // 0 for "s" and "c0", whose length only the value or the data can tell.
        size_t size;
        size_t padding = 0; // before it
    };

    /// The next item that takes room, at `position` in the data.
    std::optional<Item> Next(size_t position)
    {
        while (place < text.size())
        {
            const char kind = text[place++];
            switch (kind)
            {
            case ' ':
                continue;
            case '<':
            case '=':
                isLittle = true;
                continue;
            case '>':
                isLittle = false;
                continue;
            case '!':
                // A bare "!" means 8. "!4" passes the test below, as 4 & 3 is 0; "!6" fails, as 6
                // & 5 is 4, and "!0" is refused by itself.
                alignment = Number(8);
                if (alignment == 0 || (alignment & (alignment - 1)) != 0)
                {
                    throw std::runtime_error("struct: an alignment is a power of 2");
                }
                continue;
            default:
                return Read(kind, position);
            }
        }
        return std::nullopt;
    }
    bool IsLittle() const { return isLittle; }

private:
    size_t Number(size_t otherwise)
    {
        size_t number = 0;
        const size_t start = place;
        while (place < text.size() && text[place] >= '0' && text[place] <= '9')
        {
            number = number * 10 + static_cast<size_t>(text[place++] - '0');
            // Tested after each digit, so the number can't overflow however many digits follow.
            if (number > 0x7fffffff)
            {
                throw std::runtime_error("struct: a size is too big");
            }
        }
        return place > start ? number : otherwise;
    }

    Item Read(char kind, size_t position)
    {
        size_t size = 1;
        switch (kind)
        {
        case 'x':
        case 'b':
        case 'B':
            return {kind, 1};
        case 's':
            return {kind, 0};
        case 'c':
            return {kind, Number(1)};
        case 'h':
        case 'H':
            size = 2;
            break;
        case 'l':
        case 'L':
        case 'T':
        case 'd':
            size = 8;
            break;
        case 'f':
            size = 4;
            break;
        case 'i':
        case 'I':
            size = Number(4);
            if (size < 1 || size > 8)
            {
                throw std::runtime_error("struct: a whole number has 1 to 8 bytes");
            }
            break;
        default:
            throw std::runtime_error(Concat("struct: there is no format ", std::string(1, kind)));
        }
        // An item is aligned to its own size or to the limit, whichever is smaller. After "!8", an
        // "i" at position 5 has step 4 and gets (4 - 1) % 4 = 3 bytes of padding; at position 8 it
        // gets (4 - 0) % 4 = 0. Sizes such as 3 give a step that is no power of 2 and are not
        // aligned, nor is anything while the limit is 1.
        const size_t step = std::min(size, alignment);
        const bool isAligned = step > 1 && (step & (step - 1)) == 0;
        return {kind, size, isAligned ? (step - position % step) % step : 0};
    }

    std::string_view text;
    size_t place = 0;
    size_t alignment = 1;
    bool isLittle = true;
};

void Append(std::string& data, Unsigned bits, size_t size, bool isLittle)
{
    for (size_t i = 0; i < size; ++i)
    {
        // For 0x0102 in 2 bytes, little order writes 02 and 01, big order 01 and 02. Bits above
        // the given size are dropped without an error.
        data += static_cast<char>(bits >> 8 * (isLittle ? i : size - 1 - i));
    }
}

Unsigned Extract(std::string_view data, bool isLittle)
{
    Unsigned bits = 0;
    for (size_t i = 0; i < data.size(); ++i)
    {
        // Goes from the highest byte to the lowest, which means from the back for little order: 02
        // 01 gives 0x02 read last and 0x01 first, so 0x0102.
        bits = bits << 8 | static_cast<uint8_t>(data[isLittle ? data.size() - 1 - i : i]);
    }
    return bits;
}

std::string_view CheckText(lua_State* lua, int index)
{
    size_t length = 0;
    const char* text = luaL_checklstring(lua, index, &length);
    return {text, length};
}

/// Whole numbers of Lua: what lies beyond 64 bits cannot be written.
Unsigned ToBits(double number)
{
    // Put as a negated range so that NaN, which fails both comparisons, is refused too.
    if (!(number >= -9223372036854775808.0 && number < 18446744073709551616.0))
    {
        throw std::runtime_error("struct: the number has more than 64 bits");
    }
    // A negative number goes through the signed type, because C++ leaves its direct conversion to
    // an unsigned one undefined; -1 becomes 64 set bits. Fractions are cut off.
    return number < 0 ? static_cast<Unsigned>(static_cast<int64_t>(number)) : static_cast<Unsigned>(number);
}

int Pack(lua_State* lua)
{
    Format format(CheckText(lua, 1));
    std::string data;
    int argument = 1;
    while (const auto item = format.Next(data.size()))
    {
        data.append(item->padding, '\0');
        if (item->kind == 'x')
        {
            data += '\0';
            continue;
        }
        // Argument 1 is the format, so the first value is argument 2. Padding by "x" has moved on
        // before this and uses up no argument.
        ++argument;
        if (item->kind == 's' || item->kind == 'c')
        {
            const std::string_view text = CheckText(lua, argument);
            // A longer text is cut to the size. For "s" and "c0" the size is 0, so the whole text
            // is written; "c0" doesn't store its length, which the script has to pack itself, as
            // in "Bc0".
            if (text.size() < item->size)
            {
                throw std::runtime_error("struct: the text is shorter than its format says");
            }
            data += item->size > 0 ? text.substr(0, item->size) : text;
            data.append(item->kind == 's' ? 1 : 0, '\0');
            continue;
        }
        const double number = luaL_checknumber(lua, argument);
        const Unsigned bits = item->kind == 'f'   ? std::bit_cast<uint32_t>(static_cast<float>(number))
                              : item->kind == 'd' ? std::bit_cast<Unsigned>(number)
                                                  : ToBits(number);
        Append(data, bits, item->size, format.IsLittle());
    }
    lua_pushlstring(lua, data.data(), data.size());
    return 1;
}

double ToNumber(const Format::Item& item, Unsigned bits)
{
    switch (item.kind)
    {
    case 'f':
        return std::bit_cast<float>(static_cast<uint32_t>(bits));
    case 'd':
        return std::bit_cast<double>(bits);
    case 'b':
    case 'h':
    case 'l':
    case 'i':
    {
        // Extends the sign: the value's top bit is moved to bit 63 and shifted back as a signed
        // number. For the byte 0xFF, 56 bits are unused and the result is -1, where "B" gives 255.
        const size_t unused = 64 - 8 * item.size;
        return static_cast<double>(static_cast<int64_t>(bits << unused) >> unused);
    }
    default:
        // A double holds whole numbers exactly up to 2^53; larger ones are rounded.
        return static_cast<double>(bits);
    }
}

/// struct.unpack(format, data[, first]): the values and the position behind them.
int Unpack(lua_State* lua)
{
    Format format(CheckText(lua, 1));
    const std::string_view data = CheckText(lua, 2);
    const double first = luaL_optnumber(lua, 3, 1);
    // One past the end is allowed, so that a script can go on from the position that an earlier
    // call returned, even when nothing is left.
    if (!(first >= 1 && first <= static_cast<double>(data.size()) + 1))
    {
        throw std::runtime_error("struct: the start lies outside the data");
    }
    size_t place = static_cast<size_t>(first) - 1;
    // Marks where the results begin, both to count them and to keep "c0" from taking one of the
    // arguments for its size.
    const int before = lua_gettop(lua);
    while (const auto item = format.Next(place))
    {
        // Room for this item's value and for the position that is pushed at the end.
        luaL_checkstack(lua, 2, "struct: too many values");
        size_t size = item->size;
        if (item->kind == 'c' && size == 0) // as long as the value before it says
        {
            const double length = lua_gettop(lua) > before ? lua_tonumber(lua, -1) : -1;
            if (!(length >= 0 && length <= static_cast<double>(data.size())))
            {
                throw std::runtime_error("struct: c0 needs a size before it");
            }
            size = static_cast<size_t>(length);
            // The size is used up and not returned: "Bc0" on the byte 3 followed by "abc" gives
            // "abc" and the position 5.
            lua_pop(lua, 1);
        }
        if (item->kind == 's')
        {
            const size_t end = data.find('\0', place);
            if (end == std::string_view::npos)
            {
                throw std::runtime_error("struct: a text has no end");
            }
            size = end - place;
        }
        // Compared by subtraction, in two steps: place is never beyond the end, so nothing wraps
        // below zero, and no sum can overflow.
        if (data.size() - place < item->padding || data.size() - place - item->padding < size)
        {
            throw std::runtime_error("struct: the data is too short");
        }
        place += item->padding;
        const std::string_view bytes = data.substr(place, size);
        // Steps over the zero byte that ends an "s", which is not part of the text returned.
        place += size + (item->kind == 's' ? 1 : 0);
        if (item->kind == 's' || item->kind == 'c')
        {
            lua_pushlstring(lua, bytes.data(), bytes.size());
        }
        else if (item->kind != 'x')
        {
            lua_pushnumber(lua, ToNumber(*item, Extract(bytes, format.IsLittle())));
        }
    }
    lua_pushnumber(lua, static_cast<double>(place + 1));
    return lua_gettop(lua) - before;
}

int Size(lua_State* lua)
{
    Format format(CheckText(lua, 1));
    size_t size = 0;
    while (const auto item = format.Next(size))
    {
        if (item->kind == 's' || (item->kind == 'c' && item->size == 0))
        {
            throw std::runtime_error("struct: this format has no fixed size");
        }
        // The running size serves as the position, so padding counts as it does in Pack: "!4bi"
        // takes 1 + 3 + 4 = 8 bytes.
        size += item->padding + item->size;
    }
    lua_pushnumber(lua, static_cast<double>(size));
    return 1;
}

// Takes the function as a template argument because Lua wants a plain function pointer, which
// can't carry a captured one.
template <int (*Function)(lua_State*)> int Enter(lua_State* lua)
{
    return Serve(ScriptContext::Of(lua), lua, [lua] { return Function(lua); });
}

} // namespace

int OpenStruct(lua_State* lua)
{
    const luaL_Reg functions[] = {
        {"pack", &Enter<&Pack>}, {"unpack", &Enter<&Unpack>}, {"size", &Enter<&Size>}, {nullptr, nullptr}};
    luaL_newlib(lua, functions);
    return 1;
}

} // namespace Engine
