#include "engine/core/Json.h"
#include "engine/core/Describe.h"
#include "engine/core/Numbers.h"
#include "engine/core/Text.h"

#include <rapidjson/error/en.h>
#include <rapidjson/prettywriter.h>
#include <rapidjson/reader.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

namespace Engine
{

struct Json::Node
{
    Kind kind = Kind::Empty;
    union
    {
        int64_t whole = 0;
        double real;
    };
    std::string text;
    std::vector<Json> items;                         // of arrays and objects
    std::vector<std::string> keys;                   // of objects, beside the items
    std::unordered_map<std::string, size_t> indices; // of objects with many members

    static constexpr size_t IndexedSize = 16;

    explicit Node(Kind kind) : kind(kind) {}

    std::optional<size_t> Find(std::string_view key) const
    {
        if (!indices.empty())
        {
            const auto found = indices.find(std::string(key));
            return found == indices.end() ? std::nullopt : std::optional(found->second);
        }
        const auto found = std::find(keys.begin(), keys.end(), key);
        return found == keys.end() ? std::nullopt : std::optional<size_t>(found - keys.begin());
    }

    void Add(std::string key, Json value)
    {
        keys.push_back(std::move(key));
        items.push_back(std::move(value));
        if (keys.size() == IndexedSize)
        {
            Reindex();
        }
        else if (keys.size() > IndexedSize)
        {
            indices.emplace(keys.back(), keys.size() - 1);
        }
    }

    void Reindex()
    {
        indices.clear();
        if (keys.size() >= IndexedSize)
        {
            for (size_t i = 0; i < keys.size(); ++i)
            {
                indices.emplace(keys[i], i);
            }
        }
    }
};

namespace
{

const char* NameOf(Json::Kind kind)
{
    constexpr const char* names[] = {"null",   "empty",  "an object", "an array", "a text",
                                     "an int", "a long", "a double",  "a bool"};
    return names[static_cast<int>(kind)];
}

[[noreturn]] void Refuse(const char* wanted, Json::Kind kind)
{
    throw JsonError(Concat("JSON: ", wanted, " is wanted, the value is ", NameOf(kind)));
}

constexpr int MaxDepth = 512; // what walks a tree calls itself

void CheckDepth(int depth)
{
    if (depth > MaxDepth)
    {
        throw JsonError("JSON: a value lies too deep, or inside itself");
    }
}

/// Builds our tree from the reader's events.
class TreeBuilder : public rapidjson::BaseReaderHandler<rapidjson::UTF8<>, TreeBuilder>
{
public:
    bool Null() { return Put(Json()); }
    bool Bool(bool value) { return Put(Json(value)); }
    /// The reader's own numbers are wrong, or worse, at the ends of their range.
    bool RawNumber(const char* text, rapidjson::SizeType length, bool)
    {
        const std::string_view number(text, length);
        if (number.find_first_of(".eE") == std::string_view::npos)
        {
            if (const auto whole = ParseLong(number))
            {
                return Put(std::in_range<int32_t>(*whole) ? Json(int32_t(*whole)) : Json(*whole));
            }
        }
        const auto real = ParseDouble(number);
        return real && Put(Json(*real));
    }
    bool String(const char* text, rapidjson::SizeType length, bool)
    {
        return Put(Json(std::string(text, length)));
    }
    bool StartObject() { return Open(Json::Object()); }
    bool StartArray() { return Open(Json::Array()); }
    bool Key(const char* text, rapidjson::SizeType length, bool)
    {
        keys.emplace_back(text, length);
        return true;
    }
    bool EndObject(rapidjson::SizeType) { return Close(); }
    bool EndArray(rapidjson::SizeType) { return Close(); }

    Json root;

private:
    bool Put(Json value)
    {
        if (open.empty())
        {
            root = std::move(value);
        }
        else if (open.back().IsObject())
        {
            open.back().Set(keys.back(), std::move(value));
            keys.pop_back();
        }
        else
        {
            open.back().Append(std::move(value));
        }
        return true;
    }
    bool Open(Json container)
    {
        Put(container);
        open.push_back(std::move(container));
        return std::cmp_less_equal(open.size(), MaxDepth);
    }
    bool Close()
    {
        open.pop_back();
        return true;
    }

    std::vector<Json> open;
    std::vector<std::string> keys;
};

template <class Writer> void WriteTo(Writer& writer, const Json& json, int depth = 0)
{
    CheckDepth(depth);
    switch (json.GetKind())
    {
    case Json::Kind::Null:
    case Json::Kind::Empty:
        writer.Null();
        break;
    case Json::Kind::Object:
        writer.StartObject();
        for (size_t i = 0; i < json.Size(); ++i)
        {
            const std::string& key = json.KeyAt(i);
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
        std::isfinite(json.AsDouble()) ? writer.Double(json.AsDouble()) : writer.Null();
        break;
    case Json::Kind::Bool:
        writer.Bool(json.AsBool());
        break;
    }
}

} // namespace

Json::Json(bool value) : node(std::make_shared<Node>(Kind::Bool))
{
    node->whole = value;
}

Json::Json(int32_t value) : node(std::make_shared<Node>(Kind::Int))
{
    node->whole = value;
}

Json::Json(int64_t value) : node(std::make_shared<Node>(Kind::Long))
{
    node->whole = value;
}

Json::Json(double value) : node(std::make_shared<Node>(Kind::Double))
{
    node->real = value;
}

Json::Json(std::string value) : node(std::make_shared<Node>(Kind::Text))
{
    node->text = std::move(value);
}

Json::Json(std::string_view value) : Json(std::string(value)) {}

Json::Json(const char* value) : Json(std::string(value)) {}

Json Json::Empty()
{
    return Json(std::make_shared<Node>(Kind::Empty));
}

Json Json::Object()
{
    return Json(std::make_shared<Node>(Kind::Object));
}

Json Json::Array()
{
    return Json(std::make_shared<Node>(Kind::Array));
}

Json Json::Object(std::initializer_list<std::pair<std::string_view, Json>> members)
{
    Json object = Object();
    for (const auto& [key, value] : members)
    {
        object.Set(key, value);
    }
    return object;
}

Json Json::Array(std::initializer_list<Json> items)
{
    Json array = Array();
    array.node->items = items;
    return array;
}

std::optional<Json> Json::Parse(std::string_view text, std::string* error)
{
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
    if (text.starts_with(byteOrderMark))
    {
        text.remove_prefix(byteOrderMark.size());
    }
    rapidjson::MemoryStream stream(text.data(), text.size());
    rapidjson::Reader reader;
    TreeBuilder builder;
    const auto result = reader.Parse<rapidjson::kParseNumbersAsStringsFlag>(stream, builder);
    if (result.IsError())
    {
        if (error != nullptr)
        {
            *error = Concat(rapidjson::GetParseError_En(result.Code()), " (at byte ",
                            uint64_t(result.Offset()), ")");
        }
        return std::nullopt;
    }
    return builder.root;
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
    return node ? node->kind : Kind::Null;
}

bool Json::AsBool() const
{
    if (!IsBool())
    {
        Refuse("a bool", GetKind());
    }
    return node->whole != 0;
}

int32_t Json::AsInt() const
{
    if (!IsInt())
    {
        Refuse("an int", GetKind());
    }
    return static_cast<int32_t>(node->whole);
}

int64_t Json::AsLong() const
{
    if (!IsLong() && !IsInt())
    {
        Refuse("a long", GetKind());
    }
    return node->whole;
}

double Json::AsDouble() const
{
    if (!IsDouble())
    {
        Refuse("a double", GetKind());
    }
    return node->real;
}

const std::string& Json::AsText() const
{
    if (!IsText())
    {
        Refuse("a text", GetKind());
    }
    return node->text;
}

double Json::AsNumber(double otherwise) const
{
    switch (GetKind())
    {
    case Kind::Int:
    case Kind::Long:
        return static_cast<double>(node->whole);
    case Kind::Double:
        return node->real;
    case Kind::Text:
        return ParseDouble(node->text).value_or(otherwise);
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
        return node->text;
    case Kind::Int:
    case Kind::Long:
        return Engine::ToText(node->whole);
    case Kind::Double:
        return Engine::ToText(node->real);
    case Kind::Bool:
        return Engine::ToText(node->whole != 0);
    default:
        return Write();
    }
}

size_t Json::Size() const
{
    return node ? node->items.size() : 0;
}

bool Json::Has(std::string_view key) const
{
    return IsObject() && node->Find(key).has_value();
}

Json Json::operator[](std::string_view key) const
{
    if (!IsObject())
    {
        return {};
    }
    const auto found = node->Find(key);
    return found ? node->items[*found] : Json();
}

Json Json::At(size_t index) const
{
    return index < Size() ? node->items[index] : Json();
}

const std::string& Json::KeyAt(size_t index) const
{
    if (!IsObject() || index >= node->keys.size())
    {
        Refuse("an object with that many members", GetKind());
    }
    return node->keys[index];
}

void Json::Set(std::string_view key, Json value)
{
    if (GetKind() == Kind::Empty)
    {
        node->kind = Kind::Object;
    }
    if (!IsObject())
    {
        Refuse("an object to write to", GetKind());
    }
    if (const auto found = node->Find(key))
    {
        node->items[*found] = std::move(value);
        return;
    }
    node->Add(std::string(key), std::move(value));
}

void Json::SetAt(size_t index, Json value)
{
    if (index >= Size())
    {
        Refuse("a container with that many items", GetKind());
    }
    node->items[index] = std::move(value);
}

void Json::Append(Json value)
{
    Insert(Size(), std::move(value));
}

void Json::Insert(size_t index, Json value)
{
    if (GetKind() == Kind::Empty)
    {
        node->kind = Kind::Array;
    }
    if (!IsArray() || index > Size())
    {
        Refuse("an array to write to", GetKind());
    }
    node->items.insert(node->items.begin() + static_cast<ptrdiff_t>(index), std::move(value));
}

bool Json::Remove(std::string_view key)
{
    const auto found = IsObject() ? node->Find(key) : std::nullopt;
    return found && RemoveAt(*found);
}

bool Json::RemoveAt(size_t index)
{
    if (index >= Size())
    {
        return false;
    }
    node->items.erase(node->items.begin() + static_cast<ptrdiff_t>(index));
    if (IsObject())
    {
        node->keys.erase(node->keys.begin() + static_cast<ptrdiff_t>(index));
        node->Reindex();
    }
    return true;
}

void Json::Clear()
{
    if (node)
    {
        node->items.clear();
        node->keys.clear();
        node->indices.clear();
    }
}

void Json::Assign(const Json& other)
{
    if (!node)
    {
        Refuse("a value to write to", GetKind());
    }
    if (!IsSame(other))
    {
        *node = other.node ? Node(*other.node) : Node(Kind::Empty);
    }
}

Json Json::Clone() const
{
    const std::function<Json(const Json&, int)> copyOf = [&copyOf](const Json& from, int depth)
    {
        CheckDepth(depth);
        Json copy = from.node ? Json(std::make_shared<Node>(*from.node)) : Json();
        for (size_t i = 0; i < copy.Size(); ++i)
        {
            copy.node->items[i] = copyOf(copy.node->items[i], depth + 1);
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
    case Json::Kind::Object:
        for (size_t i = 0; i < a.Size(); ++i)
        {
            if (!b.Has(a.KeyAt(i)) || !AreEqual(a.At(i), b[a.KeyAt(i)], depth + 1))
            {
                return false;
            }
        }
        return true;
    default:
        return true;
    }
}

} // namespace

bool operator==(const Json& a, const Json& b)
{
    return AreEqual(a, b, 0);
}

std::vector<std::pair<std::string, Json>> Json::Members() const
{
    std::vector<std::pair<std::string, Json>> members;
    members.reserve(Size());
    for (size_t i = 0; i < Size(); ++i)
    {
        members.emplace_back(IsObject() ? node->keys[i] : std::string(), node->items[i]);
    }
    return members;
}

std::vector<Json> Json::Items() const
{
    return node ? node->items : std::vector<Json>();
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
        const int64_t position = key.GetKind() == Engine::Type::Kind::Text ? 0 : key.AsLong();
        return position > 0 ? json.At(static_cast<size_t>(position) - 1) : Json();
    }
    return json[key.AsJson().ToText()];
}

void SetItem(Json& json, const Value& key, const Json& value)
{
    const bool isNumber = key.GetKind() != Engine::Type::Kind::Text;
    if (!json.IsArray() && !(isNumber && json.GetKind() == Json::Kind::Empty))
    {
        json.Set(key.AsJson().ToText(), value);
        return;
    }
    const int64_t position = isNumber ? key.AsLong() : 0;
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
    Method(
        "__len", +[](Self& self) { return static_cast<int>(self.Size()); });
    Property(
        "Count", +[](Self& self) { return static_cast<int>(self.Size()); });
    Property("IsArray", &Self::IsArray);
    Property("IsObject", &Self::IsObject);
    // The member of that name, even where a method has the same.
    Method("Get", &GetItem);
    Method("Has", &Self::Has);
    Method(
        "Add", +[](Self& self, const Self& value) { self.Append(value); });
    Method<bool(std::string_view)>("Remove", &Self::Remove);
    Method("Clear", &Self::Clear);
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
    Method(
        "ToJson", +[](Self& self) { return self.Write(); });
    Method(
        "__tostring", +[](Self& self) { return self.Write(); });
}
