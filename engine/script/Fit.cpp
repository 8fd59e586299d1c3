/*
 * Converts a script's value to the type that a native field, list or map expects. Fit picks the
 * way by the kind of the value and then of the type, and the converters for lists, maps and
 * structs call Fit again for what they hold, so nested tables are converted level by level. JSON
 * has a recursion of its own, since its parts have no wanted type. A pair of kinds without a rule
 * passes through unchanged, while a table with a field that the struct lacks throws.
 */
#include "engine/script/Fit.h"
#include "engine/core/Class.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"

namespace Engine
{

using Kind = Type::Kind;

namespace
{

void SetField(const Class& type, const Class::Member& member, void* instance, const Value& value)
{
    // A static member belongs to no instance and one without a setter takes no value; both throw,
    // so that the script's value is not dropped in silence.
    if (!member.set || member.isStatic)
    {
        throw ConversionError(Concat(type.GetName(), ".", member.name, " cannot be set"));
    }
    // The setter gets a span over this local, which therefore has to live until the call returns.
    const Value fitting = Fit(value, *member.type);
    member.set(instance, std::span(&fitting, 1));
}

/// {x = 1, y = 2} or {1, 2}: the fields by name, or in their order.
Value ToStruct(const Value& value, const Type& wanted)
{
    // Without a class, or when the class makes no instance, the table goes back unconverted.
    const Class* type = wanted.getClass != nullptr ? wanted.getClass() : nullptr;
    const auto made = type != nullptr ? type->CreateShared() : nullptr;
    if (!made)
    {
        return value;
    }
    if (value.GetKind() == Kind::List)
    {
        const auto& items = value.AsList();
        const auto& members = type->GetMembers();
        if (items.size() > members.size())
        {
            throw ConversionError(
                Concat(type->GetName(), " has fewer than ", uint64_t(items.size()), " fields"));
        }
        // Positions follow GetMembers: {1, 2} sets members[0] and members[1]. A member that cannot
        // be set still takes up its position, and throws there.
        for (size_t i = 0; i < items.size(); ++i)
        {
            SetField(*type, members[i], made.get(), items[i]);
        }
    }
    else
    {
        for (const auto& [key, item] : value.AsMap())
        {
            // A key that is no text, such as true, finds no member and is reported like an unknown
            // name.
            const Class::Member* member =
                key.GetKind() == Kind::Text ? type->FindMember(key.AsText()) : nullptr;
            if (member == nullptr)
            {
                throw ConversionError(Concat(type->GetName(), " has no field ", key.AsJson().ToText()));
            }
            SetField(*type, *member, made.get(), item);
        }
    }
    return wanted.kind == Kind::Copy ? Value::OfCopy(made, type) : Value::OfShared(made, type);
}

Json ToJson(const Value& value)
{
    if (value.GetKind() == Kind::List && !value.AsList().empty())
    {
        Json array = Json::Array();
        for (const Value& item : value.AsList())
        {
            array.Append(ToJson(item));
        }
        return array;
    }
    if (value.GetKind() != Kind::List && value.GetKind() != Kind::Map)
    {
        return value.AsJson();
    }
    // An empty table is an object. Lua keeps no order of its own: the alphabet makes it repeatable.
    std::map<std::string, Json> members;
    // An empty list skips this and leaves the object empty.
    if (value.GetKind() == Kind::Map)
    {
        for (const auto& [key, item] : value.AsMap())
        {
            members[key.AsJson().ToText()] = ToJson(item);
        }
    }
    Json object = Json::Object();
    for (const auto& [key, item] : members)
    {
        object.Set(key, item);
    }
    return object;
}

Value ToList(const Value& value, const Type& wanted)
{
    Value::List items;
    if (value.GetKind() == Kind::List)
    {
        for (const Value& item : value.AsList())
        {
            items.push_back(Fit(item, *wanted.element));
        }
        return Value::OfList(std::move(items));
    }
    // A table with gaps or names too: what ipairs would walk through. Among values of any kind, such as a
    // panel's parameters, a gap is a value that was left out.
    constexpr int64_t most = 256; // one that is far off asks for no memory
    const bool fillsGaps = wanted.element->kind == Kind::Any;
    // Kept in order of position, since the loop below tells a gap from the next item only when
    // positions ascend.
    std::map<int64_t, const Value*> byPosition;
    for (const auto& [key, item] : value.AsMap())
    {
        if (key.GetKind() == Kind::Int && key.AsLong() > 0)
        {
            byPosition.emplace(key.AsLong(), &item);
        }
    }
    for (const auto& [position, item] : byPosition)
    {
        // Take positions 1 and 3. At 3 the list holds one item, so position 2 was due. For
        // elements of a definite kind the list ends there with one item; for Any it grows to two,
        // the second an empty value, and the third is appended.
        const bool isNext = position == static_cast<int64_t>(items.size()) + 1;
        if (!isNext && !fillsGaps)
        {
            break;
        }
        // The limit counts only at a gap: position 300 is fine right after 299 items, but throws
        // after 10.
        if (!isNext && position > most)
        {
            throw ConversionError(Concat("a list with gaps has at most ", most, " values, not ", position));
        }
        items.resize(static_cast<size_t>(position) - 1);
        items.push_back(Fit(*item, *wanted.element));
    }
    // With names only, or with no item at position 1 for a definite kind, nothing was gathered and
    // the table goes back as it came.
    return items.empty() ? value : Value::OfList(std::move(items));
}

Value ToMap(const Value& value, const Type& wanted)
{
    Value::Map entries;
    if (value.GetKind() == Kind::List) // a table without gaps: its positions are the keys
    {
        const auto& items = value.AsList();
        for (size_t i = 0; i < items.size(); ++i)
        {
            // Lua's positions start at 1, so the first two items get the keys 1 and 2, fitted to
            // the map's key type like any other key.
            entries.emplace_back(Fit(Value::OfLong(static_cast<int64_t>(i + 1)), *wanted.key),
                                 Fit(items[i], *wanted.element));
        }
        return Value::OfMap(std::move(entries));
    }
    for (const auto& [key, item] : value.AsMap())
    {
        entries.emplace_back(Fit(key, *wanted.key), Fit(item, *wanted.element));
    }
    return Value::OfMap(std::move(entries));
}

} // namespace

Value Fit(const Value& value, const Type& wanted)
{
    switch (value.GetKind())
    {
    case Kind::Int:
    case Kind::Long:
    case Kind::Double:
        return wanted.kind == Kind::Text ? Value::OfText(value.AsJson().ToText()) : value;
    case Kind::List:
    // Only tables go on to the second switch, so the converters can count on a list or a map.
    case Kind::Map:
        break;
    default:
        return value;
    }
    switch (wanted.kind)
    {
    case Kind::List:
        return wanted.element != nullptr ? ToList(value, wanted) : value;
    case Kind::Map:
        return wanted.element != nullptr ? ToMap(value, wanted) : value;
    case Kind::Json:
        return Value::OfJson(ToJson(value));
    case Kind::Copy:
    case Kind::Shared:
        return ToStruct(value, wanted);
    default:
        return value;
    }
}

} // namespace Engine
