/*
 * Turns reflected values into short text without addresses. Describe first asks GetNumbers whether
 * the value is numeric and picks by kind only when it isn't. Lists and maps go on to WriteItems,
 * which calls Describe for the entries it keeps, so nested containers recurse. GetNumbers reads
 * the members of a struct through TryRead, and IsReference builds on GetNumbers to tell plain
 * number structs from the rest.
 */
#include "tests/courses/ValueWords.h"
#include "engine/core/Asset.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "tests/courses/Tally.h"

namespace Testing
{

using namespace Engine;
using Member = Class::Member;
using Numbers = std::vector<double>;

Value TryRead(const Member& member, void* self)
{
    // A getter that throws a std::exception yields an empty Value, so one unreadable member
    // doesn't end the whole description.
    try
    {
        return member.get(self);
    }
    catch (const std::exception&) // not now
    {
        return {};
    }
}

bool IsReference(const Value& value)
{
    // A copied struct counts as a reference only when GetNumbers finds nothing in it; a struct of
    // plain numbers is a value.
    return value.GetKind() == Type::Kind::Object || value.GetKind() == Type::Kind::Shared ||
           value.GetKind() == Type::Kind::Function ||
           (value.GetKind() == Type::Kind::Copy && GetNumbers(value).empty());
}

Numbers GetNumbers(const Value& value)
{
    const Class* const type = value.GetClass();
    // Relies on the order of Type::Kind from Int to Double. An Int that has a class is an enum and
    // is left out, so that Describe can write its name.
    if (value.GetKind() >= Type::Kind::Int && value.GetKind() <= Type::Kind::Double && type == nullptr)
    {
        return {value.AsDouble()};
    }
    Numbers numbers;
    if (value.GetKind() == Type::Kind::Copy && type != nullptr)
    {
        for (const Member& member : type->GetMembers())
        {
            const Numbers part =
                member.isStored ? GetNumbers(TryRead(member, value.AsInstance(type))) : Numbers();
            // Each stored member must give exactly one number, or the whole struct gives none:
            // three plain numbers give three, but a member that itself holds three empties the
            // result.
            if (member.isStored && part.size() != 1)
            {
                return {};
            }
            numbers.insert(numbers.end(), part.begin(), part.end());
        }
    }
    return numbers;
}

namespace
{

/// The sum of a long row of numbers; else one by one.
std::string WriteItems(const Value::Map& items, bool hasKeys)
{
    constexpr size_t most = 6;
    std::vector<std::string> texts;
    Numbers sums;
    int numberCount = 0;
    for (const auto& [key, item] : items)
    {
        const Numbers numbers = GetNumbers(item);
        // Entries made up of zeros alone are dropped: {0, 0} goes, {0, 3} stays.
        if (!numbers.empty() && std::ranges::count(numbers, 0) == std::ssize(numbers))
        {
            continue;
        }
        numberCount += numbers.empty() ? 0 : 1;
        sums.resize(std::max(sums.size(), numbers.size()));
        // Adds place by place, so {1, 2} and {3, 4} give {4, 6}. The resize before it pads with
        // zeros, and transform stops at the shorter row.
        std::ranges::transform(numbers, sums, sums.begin(), std::plus());
        texts.push_back((hasKeys ? Describe(key) + ": " : "") + Describe(item));
    }
    // Also covers an empty container, which must not reach items.front() below.
    if (texts.empty())
    {
        return "none";
    }
    if (IsReference(items.front().second))
    {
        return Concat("(", items.size(), ")");
    }
    if (texts.size() > most)
    {
        return numberCount > 0 ? Concat("(", numberCount, " numbers, together ", Tally::Write(sums), ")")
                               : Concat("(", texts.size(), ")");
    }
    // Sorted as text, so the order of the entries in the container doesn't show.
    std::ranges::sort(texts);
    std::string all;
    for (const std::string& text : texts)
    {
        all += (all.empty() ? "" : "; ") + text;
    }
    return "(" + all + ")";
}

std::string Shorten(const std::string& text)
{
    constexpr size_t most = 60;
    return text.size() <= most ? Replace(text, "\n", " / ") : Concat("(", text.size(), " letters)");
}

} // namespace

std::string Describe(const Value& value)
{
    if (const Numbers numbers = GetNumbers(value); !numbers.empty())
    {
        return Tally::Write(numbers);
    }
    const Class* const type = value.GetClass();
    switch (value.GetKind())
    {
    case Type::Kind::Bool:
        return value.AsBool() ? "yes" : "no";
    case Type::Kind::Int:
    {
        // A plain Int was already written as a number above, so type is set here. A value without
        // an enumerator is written as its number.
        const auto& names = type->GetEnumerators();
        const auto found = std::ranges::find(names, value.AsInt(), &std::pair<std::string, int>::second);
        return found != names.end() ? found->first : ToText(value.AsInt());
    }
    case Type::Kind::Text:
        return value.AsText().empty() ? "none" : "\"" + Shorten(value.AsText()) + "\"";
    case Type::Kind::Json:
        return Shorten(value.AsJson().Write());
    case Type::Kind::List:
    {
        // Empty keys give a list the shape of a map, so WriteItems serves both.
        Value::Map items;
        std::ranges::transform(value.AsList(), std::back_inserter(items),
                               [](const Value& item) { return std::pair(Value(), item); });
        return WriteItems(items, false);
    }
    case Type::Kind::Map:
        return WriteItems(value.AsMap(), true);
    case Type::Kind::Object:
    case Type::Kind::Shared:
    case Type::Kind::Copy:
        if (const auto* const node = dynamic_cast<const Node*>(value.GetLife()))
        {
            return node->GetName();
        }
        if (const auto* const component = dynamic_cast<const Component*>(value.GetLife()))
        {
            return component->GetNode().GetName();
        }
        if (const auto* const asset = dynamic_cast<const Asset*>(value.GetLife()))
        {
            return asset->GetName();
        }
        return type != nullptr ? std::string(type->GetShortName()) : "something";
    case Type::Kind::Function:
        return "a function";
    case Type::Kind::Class:
        return type->GetName();
    default:
        return "none";
    }
}

} // namespace Testing
