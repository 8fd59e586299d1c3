/*
 * Implements a JSON value as a small handle: null, numbers and bools lie in the handle itself,
 * while texts, objects, arrays and the empty value lie in a Node that handles share and count. A
 * write to a container through one handle is therefore seen through the others, and Clone makes a
 * separate tree. Parse feeds the reader's events to JsonBuilder, which stacks finished values and
 * folds them into a container when it ends. Objects with equal names share one Names until
 * OwnNames copies it for a writer. WriteTo walks the tree back into text, and the end describes
 * the type to scripts.
 */
#include "engine/core/Json.h"
#include "engine/core/Describe.h"
#include "engine/core/Numbers.h"
#include "engine/core/Text.h"

#include <atomic>
#include <charconv>
#include <random>
#include <rapidjson/error/en.h>
#include <rapidjson/prettywriter.h>
#include <rapidjson/reader.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

namespace Engine
{

namespace
{

/// Of names. Whoever sends them may know this program, but not the number by which each step multiplies: he
/// can't choose thousands that a table takes for one.
class NameHash
{
public:
    // May be called for several names in a row to hash a whole list. Each name ends in a block of
    // its own, even when its length is a multiple of seven, so that the borders between names
    // count too.
    void Add(std::string_view name)
    {
        constexpr size_t step = 7; // letters, read as four and four
        for (; name.size() >= step; name.remove_prefix(step))
        {
            uint32_t first = 0;
            uint32_t last = 0;
            std::memcpy(&first, name.data(), sizeof(first));
            std::memcpy(&last, name.data() + step - sizeof(last), sizeof(last));
            // The two reads overlap in the fourth letter. With the lowest byte first in memory,
            // the shift by 8 drops that repeated letter, and the seven letters fill 56 bits, which
            // stay below the prime.
            Add(uint64_t{last >> 8} << 32 | first);
        }
        // "ab" becomes 0x16162 and an empty rest becomes 1.
        uint64_t letters = 1; // before the rest, or zeros there would not count
        for (const char letter : name)
        {
            letters = letters << 8 | static_cast<uint8_t>(letter);
        }
        Add(letters);
    }
    size_t Get() const { return value; }

private:
    static constexpr int Bits = 61;
    static constexpr uint64_t Prime = (uint64_t{1} << Bits) - 1;

    // Drawn anew in each run of the program, so a hash must not be stored or compared with one
    // from elsewhere.
    static uint64_t MakeSecret()
    {
        std::random_device random;
        return (uint64_t{random()} << 32 | random()) % Prime;
    }
    /// A polynomial modulo the prime.
    void Add(uint64_t letters)
    {
        static const uint64_t secret = MakeSecret();
        __extension__ using Product = unsigned __int128;
        // The sum stays well within 64 bits, but the product needs more, hence the 128.
        const Product product = Product{value + letters} * secret;
        // 2^61 is 1 modulo the prime, so the bits above 61 can be added to those below instead of
        // dividing. The same with 3 bits and the prime 7: 45 is 5 * 8 + 5, which gives 10, then 1
        // * 8 + 2, which gives 3, and 45 % 7 is 3. The result may still be the prime itself in
        // place of 0.
        const uint64_t sum = static_cast<uint64_t>(product & Prime) + static_cast<uint64_t>(product >> Bits);
        value = (sum & Prime) + (sum >> Bits);
    }

    uint64_t value = 1;
};

} // namespace

/// Of an object, in order. From some size on, a table says at which place a key may stand. Objects of one
/// text with the same names share them; who writes another takes a copy.
struct Json::Names
{
    std::vector<std::string> keys;
    std::vector<uint32_t> table; // places, counted from 1; 0 is free

    // With fewer names than this the table stays empty and Find compares one after the other.
    static constexpr size_t TabledSize = 16;

    std::optional<size_t> Find(std::string_view key) const
    {
        if (!table.empty())
        {
            // FindSlot stops at the name or at a free slot, so a single look at the slot decides.
            const uint32_t place = table[FindSlot(key)];
            return place == 0 ? std::nullopt : std::optional<size_t>(place - 1);
        }
        const auto found = std::find(keys.begin(), keys.end(), key);
        return found == keys.end() ? std::nullopt : std::optional<size_t>(found - keys.begin());
    }

    // The name must not be there yet: it is appended without a check, and the table would lead to
    // just one of the two.
    void Add(std::string_view key)
    {
        keys.emplace_back(key);
        // Keeps the table at most half full, which FindSlot needs to come to an end. Below
        // TabledSize the table is empty, so this calls MakeTable each time, which then does next
        // to nothing.
        if (keys.size() * 2 > table.size())
        {
            MakeTable();
        }
        else
        {
            table[FindSlot(key)] = static_cast<uint32_t>(keys.size());
        }
    }

    void Remove(size_t place)
    {
        keys.erase(keys.begin() + static_cast<ptrdiff_t>(place));
        // The places of the names behind it have moved down by one, so the numbers in the table
        // are stale.
        MakeTable();
    }

private:
    /// Where it stands in the table, or would.
    size_t FindSlot(std::string_view key) const
    {
        NameHash hash;
        hash.Add(key);
        // Needs a table with at least one free slot, or the search for an unknown name would go
        // round forever.
        size_t slot = hash.Get() % table.size();
        while (table[slot] != 0 && keys[table[slot] - 1] != key)
        {
            slot = (slot + 1) % table.size();
        }
        return slot;
    }

    void MakeTable()
    {
        table.clear();
        if (keys.size() >= TabledSize)
        {
            // Sized by capacity, so the table lasts until the vector itself must grow: with a
            // capacity of 32 it has 65 slots, and the 32nd name needs 64 of them at most.
            table.resize(keys.capacity() * 2 + 1);
            for (size_t i = 0; i < keys.size(); ++i)
            {
                table[FindSlot(keys[i])] = static_cast<uint32_t>(i + 1);
            }
        }
    }
};

/// What an object or array holds, in order. One that is read from a text has its items right behind its node,
/// in one piece of memory with it, until they need more.
struct Json::List
{
    List() = default;
    // The names are shared and the items copied as handles. Size is set last, because Reserve
    // moves as many items as it says, and there are none here yet.
    List(const List& other) : names(other.names)
    {
        Reserve(other.size);
        std::uninitialized_copy_n(other.items, other.size, items);
        size = other.size;
    }
    // Moves the items into the memory behind the node. room stays 0, which marks that memory as
    // not this list's to free. The values in taken are left empty for their owner to destroy.
    List(Json* behind, std::span<Json> taken, std::shared_ptr<Names> names)
        : names(std::move(names)), items(behind), size(static_cast<uint32_t>(taken.size()))
    {
        std::uninitialized_move(taken.begin(), taken.end(), items);
    }
    // The parameter is a copy with room of its own, so items behind another node are not taken
    // over. The old items leave with it and are destroyed there.
    List& operator=(List other) noexcept
    {
        std::swap(names, other.names);
        std::swap(items, other.items);
        std::swap(size, other.size);
        std::swap(room, other.room);
        return *this;
    }
    ~List()
    {
        std::destroy_n(items, size);
        FreeRoom();
    }

    // Gives writable items even from a const list; whether writing is allowed is up to the caller.
    std::span<Json> GetAll() const { return {items, size}; }
    void Reserve(size_t count)
    {
        // Both count: items behind the node have a size but no room, and a list with room may not
        // be full.
        if (count > std::max(size, room))
        {
            Json* const more = std::allocator<Json>().allocate(count);
            // The old places are not destroyed, which relies on a Json that was moved from holding
            // no node. Where the items stood behind the node, FreeRoom frees nothing and that
            // memory lies idle until the node goes.
            std::uninitialized_move_n(items, size, more);
            FreeRoom();
            items = more;
            room = static_cast<uint32_t>(count);
        }
    }
    void Insert(size_t index, Json value)
    {
        if (size >= room)
        {
            // Three items behind a node have no room, so the first insertion moves them to a block
            // of 6.
            Reserve(std::max<size_t>(4, size_t(size) * 2));
        }
        new (items + size++) Json(std::move(value));
        // Built at the end and turned into place: x at 1 in [a, b, c] goes from [a, b, c, x] to
        // [a, x, b, c]. index may be at most the old size.
        std::rotate(items + index, items + size - 1, items + size);
    }
    void RemoveAt(size_t index)
    {
        // The reverse: the item is turned to the end and destroyed there, and the others keep
        // their order.
        std::rotate(items + index, items + index + 1, items + size);
        std::destroy_at(items + --size);
    }

    std::optional<size_t> Find(std::string_view key) const { return names ? names->Find(key) : std::nullopt; }
    /// To write to.
    Names& OwnNames()
    {
        // Names that others share must not change under them, so a writer gets a copy. Each change
        // to the keys has to come through here.
        if (!names || names.use_count() > 1)
        {
            names = names ? std::make_shared<Names>(*names) : std::make_shared<Names>();
        }
        // Another thread that has just let go of them has read them before.
        std::atomic_thread_fence(std::memory_order_acquire);
        return *names;
    }

    std::shared_ptr<Names> names; // of an object that has members

private:
    void FreeRoom()
    {
        if (room > 0)
        {
            std::allocator<Json>().deallocate(items, room);
        }
    }

    // In an object, item i belongs to names->keys[i], so both must be changed together.
    Json* items = nullptr;
    uint32_t size = 0;
    uint32_t room = 0; // none of its own while they stand behind the node
};

// What handles share. The kind follows from the index in the variant, so a change of content
// changes the kind for all of its handles at once.
struct Json::Node
{
    /// In the order of the kinds.
    using Content = std::variant<std::monostate, List, List, std::string>;
    static constexpr size_t ObjectIndex = 1;
    static constexpr size_t ArrayIndex = 2;

    template <class... Arguments>
    explicit Node(Arguments&&... arguments) : content(std::forward<Arguments>(arguments)...)
    {
    }
    /// A container of those that are taken, which stand behind it.
    template <size_t Index> static Json Make(std::span<Json> taken, std::shared_ptr<Names> names = {})
    {
        // One block for the node and its items. The items begin right after the node, which works
        // as long as a Json needs no stricter alignment than a Node.
        void* const memory = ::operator new(sizeof(Node) + taken.size_bytes());
        auto* const behind = reinterpret_cast<Json*>(static_cast<Node*>(memory) + 1);
        return Json(new (memory) Node(std::in_place_index<Index>, behind, taken, std::move(names)));
    }
    static void operator delete(void* memory) { ::operator delete(memory); } // it may be larger than a node

    // The variant starts with the empty value and Kind with null, hence the 1: an object has index
    // 1 and kind 2.
    Kind GetKind() const { return static_cast<Kind>(content.index() + 1); }

    [[no_unique_address]] Content content; // it leaves room for the handles
    // Starts at 1 for the handle that takes over the new node; Hold is for further ones.
    std::atomic<uint32_t> handles = 1;
};

namespace
{

const char* NameOf(Json::Kind kind)
{
    // Indexed by the number of the kind, so the order must follow the enumeration.
    constexpr const char* names[] = {"null",   "empty",  "an object", "an array", "a text",
                                     "an int", "a long", "a double",  "a bool"};
    return names[static_cast<int>(kind)];
}

/// The last name that had no value: most likely the one that somebody misses next.
class MissingName
{
public:
    void Set(std::string_view name)
    {
        // Copied, since the caller's text may be gone when the error is written, and cut after 40
        // bytes to do without an allocation.
        size = std::min(name.size(), text.size());
        std::copy_n(name.data(), size, text.data());
    }
    std::string_view Get() const { return {text.data(), size}; }

private:
    std::array<char, 40> text;
    size_t size = 0;
};
// One for each thread, so that threads don't mix up their names or need a lock.
thread_local MissingName missing;

[[noreturn]] void Refuse(const char* wanted, Json::Kind kind)
{
    std::string reason = Concat("JSON: ", wanted, " is wanted, the value is ", NameOf(kind));
    // Reading "hp" as an int from an object without it gives: JSON: an int is wanted, the value is
    // null (the last name without one was "hp"). The name is a hint, as the null may come from
    // elsewhere.
    if (kind == Json::Kind::Null && !missing.Get().empty())
    {
        reason += Concat(" (the last name without one was \"", missing.Get(), "\")");
    }
    throw JsonError(reason);
}

constexpr int MaxDepth = 512; // what walks a tree calls itself

// The root has depth 0, so 512 passes and 513 throws. This also stops a walk through an array that
// was appended to itself, which is possible because containers are shared.
void CheckDepth(int depth)
{
    if (depth > MaxDepth)
    {
        throw JsonError("JSON: a value lies too deep, or inside itself");
    }
}

template <class Writer> void WriteTo(Writer& writer, const Json& json, int depth = 0)
{
    CheckDepth(depth);
    switch (json.GetKind())
    {
    case Json::Kind::Null:
    // JSON knows no empty value, so it is written as null and does not come back as empty.
    case Json::Kind::Empty:
        writer.Null();
        break;
    case Json::Kind::Object:
        writer.StartObject();
        for (size_t i = 0; i < json.Size(); ++i)
        {
            const std::string& key = json.KeyAt(i);
            // The length goes along, so a zero byte in a name or text does not end it.
            writer.Key(key.data(), static_cast<rapidjson::SizeType>(key.size()));
            WriteTo(writer, json.At(i), depth + 1);
        }
        writer.EndObject();
        break;
    case Json::Kind::Array:
        writer.StartArray();
        for (size_t i = 0; i < json.Size(); ++i)
        {
            WriteTo(writer, json.At(i), depth + 1);
        }
        writer.EndArray();
        break;
    case Json::Kind::Text:
        writer.String(json.AsText().data(), static_cast<rapidjson::SizeType>(json.AsText().size()));
        break;
    case Json::Kind::Int:
        writer.Int(json.AsInt());
        break;
    case Json::Kind::Long:
        writer.Int64(json.AsLong());
        break;
    case Json::Kind::Double:
        // Infinity and NaN have no JSON form.
        if (std::isfinite(json.AsDouble()))
        {
            writer.Double(json.AsDouble());
        }
        else
        {
            writer.Null();
        }
        break;
    case Json::Kind::Bool:
        writer.Bool(json.AsBool());
        break;
    }
}

} // namespace

/// Half a letter (\ude00 alone) would be no text for anybody who reads it.
struct JsonLetters : rapidjson::UTF8<>
{
    template <class Stream> static void Encode(Stream& stream, unsigned letter)
    {
        constexpr unsigned replacement = 0xFFFD;
        const bool isHalf = letter >= 0xD800 && letter < 0xE000;
        UTF8::Encode(stream, isHalf ? replacement : letter);
    }
};

/// Builds our tree from the reader's events. Texts stay where they are until it has ended.
class JsonBuilder : public rapidjson::BaseReaderHandler<rapidjson::UTF8<>, JsonBuilder>
{
public:
    bool Null() { return Put(Json()); }
    bool Bool(bool value) { return Put(Json(value)); }
    /// The reader's own numbers are wrong, or worse, at the ends of their range.
    bool RawNumber(const char* text, rapidjson::SizeType length, bool)
    {
        int64_t whole = 0;
        const auto [end, failure] = std::from_chars(text, text + length, whole);
        // Whole numbers must use up all of the text. 12 becomes an int and 3000000000 a long; 1.5
        // stops at the point, and a number too large for 64 bits fails, so both are read as
        // doubles.
        if (failure == std::errc() && end == text + length)
        {
            return Put(std::in_range<int32_t>(whole) ? Json(int32_t(whole)) : Json(whole));
        }
        const auto real = ParseDouble({text, length});
        // Returning false makes the reader stop with an error.
        return real && Put(Json(*real));
    }
    bool String(const char* text, rapidjson::SizeType length, bool)
    {
        return Put(Json(new Json::Node(std::in_place_type<std::string>, text, length)));
    }
    // Refusing here keeps depth within lastOfDepth, which has MaxDepth + 1 places.
    bool StartObject() { return ++depth <= MaxDepth; }
    bool StartArray() { return ++depth <= MaxDepth; }
    bool Key(const char* text, rapidjson::SizeType length, bool)
    {
        // Just a view into the text being parsed; Names makes strings of it when an object ends.
        keys.emplace_back(text, length);
        return true;
    }
    bool EndObject(rapidjson::SizeType count)
    {
        // The members of the object that ends are the topmost on both stacks, because containers
        // inside it have been folded into one value already.
        const std::span<const std::string_view> names = std::span(keys).last(count);
        const std::span<Json> items = std::span(values).last(count);
        Json object;
        if (auto shared = FindNames(names))
        {
            object = Json::Node::Make<Json::Node::ObjectIndex>(items, std::move(shared));
        }
        else // a name stands there twice: the last value counts
        {
            object = Json::Object();
            for (size_t i = 0; i < count; ++i)
            {
                // {"a":1,"b":2,"a":3} becomes a = 3, b = 2: a keeps its first place and takes the
                // last value.
                object.Set(names[i], items[i]);
            }
        }
        // Not before this point, as names is a view into keys.
        keys.resize(keys.size() - count);
        return Close(std::move(object), count);
    }
    bool EndArray(rapidjson::SizeType count)
    {
        return Close(Json::Node::Make<Json::Node::ArrayIndex>(std::span(values).last(count)), count);
    }

    // After a parse without errors the root is the one value left.
    Json Take() { return std::move(values.at(0)); }

private:
    bool Put(Json value)
    {
        values.push_back(std::move(value));
        return true;
    }
    bool Close(Json container, size_t count)
    {
        // After FindNames, which still needs the depth of the container that ends.
        --depth;
        // The children leave the stack and the container takes their place. For [1,[2,3]] the
        // stack goes from 1, 2, 3 to 1, [2,3] and then to the whole.
        values.erase(values.end() - static_cast<ptrdiff_t>(count), values.end());
        return Put(std::move(container));
    }
    /// Those of an earlier object, or new ones. Null when one stands there twice.
    std::shared_ptr<Json::Names> FindNames(std::span<const std::string_view> names)
    {
        // In an array of like objects this finds the names by one comparison, without hashing.
        std::shared_ptr<Json::Names>& last = lastOfDepth[static_cast<size_t>(depth)];
        if (!last || !std::ranges::equal(last->keys, names))
        {
            last = FindList(names);
        }
        return last;
    }
    std::shared_ptr<Json::Names> FindList(std::span<const std::string_view> names)
    {
        NameHash hash;
        for (const std::string_view name : names)
        {
            hash.Add(name);
        }
        std::shared_ptr<Json::Names>& known = lists[hash.Get()];
        // Different lists may have the same hash, so the names are compared too. If they differ,
        // the newer list replaces the older one here, while objects that use the older keep it.
        if (known && std::ranges::equal(known->keys, names))
        {
            return known;
        }
        auto made = std::make_shared<Json::Names>();
        // The exact capacity spares rebuilding the table. With 20 names it is made once, at the
        // 16th, with 41 slots, and 20 * 2 = 40 still fits.
        made->keys.reserve(names.size());
        for (const std::string_view name : names)
        {
            if (made->Find(name))
            {
                // Nothing is stored for such a list, so each object with a repeated name goes the
                // slow way in EndObject.
                return nullptr;
            }
            made->Add(name);
        }
        known = made;
        return made;
    }

    // Of the containers that have not ended, one behind the other.
    std::vector<Json> values;
    std::vector<std::string_view> keys;
    std::unordered_map<size_t, std::shared_ptr<Json::Names>> lists; // by the hash of all their names
    std::array<std::shared_ptr<Json::Names>, MaxDepth + 1>
        lastOfDepth; // most objects are like the one before
    int depth = 0;
};

Json::Json(std::string value) : Json(new Node(std::move(value))) {}

Json::Json(std::string_view value) : Json(std::string(value)) {}

// The pointer must not be null.
Json::Json(const char* value) : Json(std::string(value)) {}

void Json::Hold() const noexcept
{
    // Relaxed is enough: whoever copies a handle has one already, so the node can't go meanwhile.
    node->handles.fetch_add(1, std::memory_order_relaxed);
}

void Json::LetGo() noexcept
{
    // The last handle must see what other threads wrote before they let go, hence acquire and
    // release. Deleting the node lets go of its items in turn, one level after the other.
    if (node->handles.fetch_sub(1, std::memory_order_acq_rel) == 1)
    {
        delete node;
    }
}

Json Json::Empty()
{
    // Unlike null it has a node, so the first Set or Append can make an object or array of it that
    // other handles see as well.
    return Json(new Node());
}

Json Json::Object()
{
    return Json(new Node(std::in_place_index<Node::ObjectIndex>));
}

Json Json::Array()
{
    return Json(new Node(std::in_place_index<Node::ArrayIndex>));
}

Json Json::Object(std::initializer_list<std::pair<std::string_view, Json>> members)
{
    Json object = Object();
    for (const auto& [key, value] : members)
    {
        // Set replaces a name that is given twice, so the last value counts.
        object.Set(key, value);
    }
    return object;
}

Json Json::Array(std::initializer_list<Json> items)
{
    Json array = Array();
    array.Reserve(items.size());
    for (const Json& item : items)
    {
        array.Append(item);
    }
    return array;
}

std::optional<Json> Json::Parse(std::string_view text, std::string* error)
{
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
    if (text.starts_with(byteOrderMark))
    {
        text.remove_prefix(byteOrderMark.size());
    }
    // The reader writes into this copy, and the zero at the end of a std::string is where it
    // stops.
    std::string own(text); // texts are decoded where they stand
    rapidjson::InsituStringStream stream(own.data());
    rapidjson::GenericReader<JsonLetters, JsonLetters> reader;
    JsonBuilder builder;
    rapidjson::ParseResult result =
        reader.Parse<rapidjson::kParseNumbersAsStringsFlag | rapidjson::kParseInsituFlag>(stream, builder);
    // The reader takes a zero byte for the end of the text, so without this check whatever follows
    // one would be ignored.
    if (!result.IsError() && stream.Tell() < text.size())
    {
        result.Set(rapidjson::kParseErrorDocumentRootNotSingular, stream.Tell()); // more behind a 0
    }
    if (result.IsError())
    {
        if (error != nullptr)
        {
            // Taken from the caller's text, because decoding has overwritten parts of the copy.
            std::string_view before = text.substr(0, result.Offset());
            std::string what = rapidjson::GetParseError_En(result.Code());
            const size_t last = before.find_last_not_of(" \t\r\n");
            const std::string_view next = text.substr(before.size(), 1);
            // For [1,] the reader fails at the bracket. The comma before it is the cause, so
            // before shrinks to [1 and the report says byte 3.
            if (last != std::string_view::npos && before[last] == ',' && (next == "]" || next == "}"))
            {
                what = "A comma with nothing behind it."; // the commonest slip, told where it is
                before = before.substr(0, last);
            }
            // Lines and bytes count from 1. Where no line break comes before, rfind gives npos,
            // and npos + 1 wraps to 0, the start of the text.
            const auto lines = static_cast<uint64_t>(std::ranges::count(before, '\n'));
            *error = Concat(what, " (line ", lines + 1, ", byte ",
                            uint64_t(before.size() - (before.rfind('\n') + 1) + 1), ")");
        }
        return std::nullopt;
    }
    return builder.Take();
}

std::string Json::Write(bool indented) const
{
    rapidjson::StringBuffer buffer;
    if (indented)
    {
        rapidjson::PrettyWriter writer(buffer);
        writer.SetIndent(' ', 4);
        WriteTo(writer, *this);
    }
    else
    {
        rapidjson::Writer writer(buffer);
        WriteTo(writer, *this);
    }
    return {buffer.GetString(), buffer.GetSize()};
}

Json::Kind Json::GetKind() const
{
    return IsShared() ? node->GetKind() : kind;
}

bool Json::AsBool() const
{
    if (!IsBool())
    {
        Refuse("a bool", GetKind());
    }
    return whole != 0;
}

int32_t Json::AsInt() const
{
    // Strict: a long is refused even when its value would fit, and so is a double.
    if (!IsInt())
    {
        Refuse("an int", GetKind());
    }
    return static_cast<int32_t>(whole);
}

int64_t Json::AsLong() const
{
    // An int is accepted, since each one fits into a long.
    if (!IsLong() && !IsInt())
    {
        Refuse("a long", GetKind());
    }
    return whole;
}

double Json::AsDouble() const
{
    // Refuses whole numbers, so 1 and 1.0 in a text are not the same here; AsNumber takes both.
    if (!IsDouble())
    {
        Refuse("a double", GetKind());
    }
    return real;
}

const std::string& Json::AsText() const
{
    if (!IsText())
    {
        Refuse("a text", GetKind());
    }
    // Refers into the node and holds until that is changed or its last handle goes.
    return std::get<std::string>(node->content);
}

// The lenient way: numbers of each kind and texts such as "12.5" count. The rest, and texts that
// are no number, give otherwise.
double Json::AsNumber(double otherwise) const
{
    switch (GetKind())
    {
    case Kind::Int:
    case Kind::Long:
        // A double holds whole numbers exactly up to 2^53, so a larger long may be rounded.
        return static_cast<double>(AsLong());
    case Kind::Double:
        return AsDouble();
    case Kind::Text:
        return ParseDouble(AsText()).value_or(otherwise);
    default:
        return otherwise;
    }
}

std::string Json::ToText() const
{
    switch (GetKind())
    {
    case Kind::Null:
    case Kind::Empty:
        return {};
    case Kind::Text:
        return AsText();
    case Kind::Int:
    case Kind::Long:
        // The namespace is needed, as the method's own name hides the function.
        return Engine::ToText(AsLong());
    case Kind::Double:
        return Engine::ToText(AsDouble());
    case Kind::Bool:
        return Engine::ToText(AsBool());
    default:
        return Write();
    }
}

// Null for whatever is neither an object nor an array. The list is writable although the method is
// const, because const protects the handle and not what it shares.
Json::List* Json::FindList() const
{
    if (!IsShared())
    {
        return nullptr;
    }
    List* const object = std::get_if<Node::ObjectIndex>(&node->content);
    return object != nullptr ? object : std::get_if<Node::ArrayIndex>(&node->content);
}

size_t Json::Size() const
{
    const List* list = FindList();
    return list != nullptr ? list->GetAll().size() : 0;
}

bool Json::Has(std::string_view key) const
{
    const List* list = FindList();
    return list != nullptr && list->Find(key).has_value();
}

Json Json::operator[](std::string_view key) const
{
    const List* list = FindList();
    const auto found = list != nullptr ? list->Find(key) : std::nullopt;
    if (!found)
    {
        // Remembered for Refuse, in case the null is then read as something else.
        missing.Set(key);
        return {};
    }
    // A handle to the same node where the value has one: calling Set on a returned object changes
    // this tree.
    return list->GetAll()[*found];
}

Json Json::At(size_t index) const
{
    // Past the end is null and not an error, unlike in KeyAt and SetAt.
    return index < Size() ? FindList()->GetAll()[index] : Json();
}

const std::string& Json::KeyAt(size_t index) const
{
    if (!IsObject() || index >= Size())
    {
        // Also keeps names from being read in an array, which has none.
        Refuse("an object with that many members", GetKind());
    }
    return FindList()->names->keys[index];
}

void Json::Reserve(size_t count)
{
    if (List* list = FindList())
    {
        list->Reserve(count);
    }
    if (IsObject())
    {
        // The room for names counts too, since the table takes its size from their capacity.
        FindList()->OwnNames().keys.reserve(count);
    }
}

void Json::Set(std::string_view key, Json value)
{
    // The node changes in place, so handles taken while it was empty see the object. Null has no
    // node and is refused below.
    if (GetKind() == Kind::Empty)
    {
        node->content.emplace<Node::ObjectIndex>();
    }
    if (!IsObject())
    {
        Refuse("an object to write to", GetKind());
    }
    List& list = *FindList();
    if (const auto found = list.Find(key))
    {
        // A known name keeps its place in the order and the names stay shared.
        list.GetAll()[*found] = std::move(value);
        return;
    }
    list.OwnNames().Add(key);
    // Size counts the items, not the names, so it is still the old end here and the new item gets
    // the same place as its name.
    list.Insert(Size(), std::move(value));
}

void Json::SetAt(size_t index, Json value)
{
    // Works on objects too, where it leaves the name as it is.
    if (index >= Size())
    {
        Refuse("a container with that many items", GetKind());
    }
    FindList()->GetAll()[index] = std::move(value);
}

void Json::Append(Json value)
{
    Insert(Size(), std::move(value));
}

void Json::Insert(size_t index, Json value)
{
    if (GetKind() == Kind::Empty)
    {
        node->content.emplace<Node::ArrayIndex>();
    }
    // An index equal to the size is allowed and appends.
    if (!IsArray() || index > Size())
    {
        Refuse("an array to write to", GetKind());
    }
    FindList()->Insert(index, std::move(value));
}

bool Json::Remove(std::string_view key)
{
    const List* list = FindList();
    const auto found = list != nullptr ? list->Find(key) : std::nullopt;
    return found && RemoveAt(*found);
}

bool Json::RemoveAt(size_t index)
{
    if (index >= Size())
    {
        return false;
    }
    if (IsObject())
    {
        // Name and item leave from the same index. Other objects that shared the names keep
        // theirs.
        FindList()->OwnNames().Remove(index);
    }
    FindList()->RemoveAt(index);
    return true;
}

void Json::Clear()
{
    // The kind stays: a cleared object is an object without members and does not become empty.
    // Texts and numbers are left as they are.
    if (List* list = FindList())
    {
        *list = {};
    }
}

// Replaces what this value's node holds, so that all its handles see the new content; an ordinary
// assignment would turn just one handle to another node. Items are taken over as handles, not
// cloned. Null makes the value empty.
void Json::Assign(const Json& other)
{
    if (!IsShared() || !(other.IsShared() || other.IsNull()))
    {
        Refuse("a value that is shared", IsShared() ? other.GetKind() : GetKind());
    }
    if (!IsSame(other))
    {
        node->content = other.IsShared() ? other.node->content : Node::Content();
    }
}

Json Json::Clone() const
{
    const std::function<Json(const Json&, int)> copyOf = [&copyOf](const Json& from, int depth)
    {
        CheckDepth(depth);
        // The new node begins with handles to the old items, which the loop then replaces by
        // copies. Values without a node are copied with the handle. Names may stay shared, since a
        // writer copies them.
        Json copy = from.IsShared() ? Json(new Node(from.node->content)) : from;
        if (const List* list = copy.FindList())
        {
            for (Json& item : list->GetAll())
            {
                item = copyOf(item, depth + 1);
            }
        }
        return copy;
    };
    return copyOf(*this, 0);
}

namespace
{

bool AreEqual(const Json& a, const Json& b, int depth)
{
    CheckDepth(depth);
    if (a.IsSame(b))
    {
        return true;
    }
    if (a.IsNumber() && b.IsNumber())
    {
        // 1 and 1.0 are equal. Two whole numbers are compared as such, because 9007199254740993
        // and 9007199254740992 would be the same double.
        return a.IsDouble() || b.IsDouble() ? a.AsNumber() == b.AsNumber() : a.AsLong() == b.AsLong();
    }
    if (a.GetKind() != b.GetKind() || a.Size() != b.Size())
    {
        return false;
    }
    switch (a.GetKind())
    {
    case Json::Kind::Text:
        return a.AsText() == b.AsText();
    case Json::Kind::Bool:
        return a.AsBool() == b.AsBool();
    case Json::Kind::Array:
        for (size_t i = 0; i < a.Size(); ++i)
        {
            if (!AreEqual(a.At(i), b.At(i), depth + 1))
            {
                return false;
            }
        }
        return true;
    // The order of members doesn't matter. Names are unique and the sizes equal, so it is enough
    // to find each member of a in b.
    case Json::Kind::Object:
        for (size_t i = 0; i < a.Size(); ++i)
        {
            // Has comes first because a missing name reads as null: {"a":null} would otherwise
            // equal {"b":null}.
            if (!b.Has(a.KeyAt(i)) || !AreEqual(a.At(i), b[a.KeyAt(i)], depth + 1))
            {
                return false;
            }
        }
        return true;
    default:
        // Null and empty hold nothing more to compare.
        return true;
    }
}

} // namespace

bool operator==(const Json& a, const Json& b)
{
    return AreEqual(a, b, 0);
}

// A list of its own, so the value may be changed while somebody goes through it. The items of an
// array come with empty names.
std::vector<std::pair<std::string, Json>> Json::Members() const
{
    std::vector<std::pair<std::string, Json>> members;
    members.reserve(Size());
    for (size_t i = 0; i < Size(); ++i)
    {
        members.emplace_back(IsObject() ? KeyAt(i) : std::string(), At(i));
    }
    return members;
}

std::vector<Json> Json::Items() const
{
    const auto items = FindList() != nullptr ? FindList()->GetAll() : std::span<Json>();
    return {items.begin(), items.end()};
}

} // namespace Engine

namespace
{

using Engine::Json;
using Engine::Value;

/// Scripts count positions from 1. In an object a number is a key like any other.
Json GetItem(Json& json, const Value& key)
{
    if (json.IsArray())
    {
        // A text as key finds nothing in an array: it becomes position 0, which gives null.
        const int64_t position = key.GetKind() == Engine::Type::Kind::Text ? 0 : key.AsLong();
        return position > 0 ? json.At(static_cast<size_t>(position) - 1) : Json();
    }
    // In an object the number 7 finds the member "7".
    return json[key.AsJson().ToText()];
}

void SetItem(Json& json, const Value& key, const Json& value)
{
    const bool isNumber = key.GetKind() != Engine::Type::Kind::Text;
    // The first key decides what an empty value becomes: a number makes an array, a text an
    // object. isNumber means no more than that the key is not a text.
    if (!json.IsArray() && !(isNumber && json.GetKind() == Json::Kind::Empty))
    {
        json.Set(key.AsJson().ToText(), value);
        return;
    }
    const int64_t position = isNumber ? key.AsLong() : 0;
    // The place right behind the last is allowed and appends. With two items, 3 appends and 4 is
    // refused, since an array has no gaps. A text as key becomes 0 and is refused too.
    if (position < 1 || position > static_cast<int64_t>(json.Size()) + 1)
    {
        throw Engine::JsonError("an array has no position " + key.AsJson().ToText());
    }
    if (position > static_cast<int64_t>(json.Size()))
    {
        json.Append(value);
        return;
    }
    json.SetAt(static_cast<size_t>(position) - 1, value);
}

/// As plain lists and maps, all the way down.
Value ToPlain(const Json& json, int depth = 0)
{
    Engine::CheckDepth(depth);
    if (json.IsArray())
    {
        Value::List items;
        for (const Json& item : json.Items())
        {
            items.push_back(ToPlain(item, depth + 1));
        }
        return Value::OfList(std::move(items));
    }
    if (json.IsObject())
    {
        Value::Map entries;
        for (const auto& [key, item] : json.Members())
        {
            entries.emplace_back(Value::OfText(key), ToPlain(item, depth + 1));
        }
        return Value::OfMap(std::move(entries));
    }
    // An empty value becomes an empty list, as it would otherwise be no table at all.
    return json.GetKind() == Json::Kind::Empty ? Value::OfList({}) : Value::OfJson(json);
}

} // namespace

DESCRIBE(Engine::Json)
{
    // A script's own value: it becomes an object or an array with the first write.
    Static(
        "new", +[] { return Self::Empty(); });
    // nil for a text that is no JSON.
    Static(
        "Parse", +[](const std::string& text) { return Self::Parse(text).value_or(Self()); });
    Indexer(&GetItem, &SetItem);
    // Free functions serve where the script's name or types differ from the method's; here size_t
    // becomes int.
    Method(
        "__len", +[](Self& self) { return static_cast<int>(self.Size()); });
    Property(
        "Count", +[](Self& self) { return static_cast<int>(self.Size()); });
    Property("IsArray", &Self::IsArray);
    Property("IsObject", &Self::IsObject);
    // The member of that name, even where a method has the same.
    Method("Get", &GetItem);
    Method("Has", &Self::Has);
    // Makes an array of an empty value, as Append does.
    Method(
        "Add", +[](Self& self, const Self& value) { self.Append(value); });
    Method<bool(std::string_view)>("Remove", &Self::Remove);
    Method("Clear", &Self::Clear);
    // In the order of the members. An array gives an empty text for each item.
    Method(
        "Keys",
        +[](Self& self)
        {
            std::vector<std::string> keys;
            for (const auto& [key, value] : self.Members())
            {
                keys.push_back(key);
            }
            return keys;
        });
    Method("Clone", &Self::Clone);
    Method(
        "ToTable", +[](Self& self) { return ToPlain(self); });
    // Without indentation, as Write has it by default here.
    Method(
        "ToJson", +[](Self& self) { return self.Write(); });
    Method(
        "__tostring", +[](Self& self) { return self.Write(); });
}
