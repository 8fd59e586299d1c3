/*
 * Gathers one object for each class it can, as a map from class to value. The constructor takes
 * components from the scenes first, then singletons and what fields hold, and makes an object only
 * for wanted classes that are still without one. Keep never replaces an entry, so this order
 * decides which object a class gets.
 */
#include "tests/script/Specimens.h"
#include "engine/scene/Node.h"

namespace Testing
{

using namespace Engine;
using Kind = Type::Kind;

Specimens::Specimens(const std::vector<const Class*>& types)
{
    for (Component* component : Node::FindComponents<Component>())
    {
        Keep(ToValue(component));
    }
    Node& shelf = Node::Create("shelf");
    Keep(ToValue(&shelf));
    const auto attempt = [](auto&& take)
    {
        try
        {
            take();
        }
        catch (const std::exception&) // it is not there, or not now
        {
        }
    };
    constexpr int depth = 3; // fields of fields
    // A round can read the fields of objects found in the rounds before, so each one reaches at
    // least a step deeper.
    for (int round = 0; round < depth; ++round)
    {
        for (const Class* type : Class::All())
        {
            for (const Class::Callable* function : type->FindFunctions("GetInstance", 0))
            {
                attempt([&] { Keep(function->thunk(nullptr)); });
            }
            attempt([&] { KeepFieldsOf(*type); });
        }
    }
    shelf.SetActive(false);
    const Class::Callable* const add = FindClass<Node>()->FindFunctions("AddComponent", 1).at(0);
    for (const Class* type : types)
    {
        if (objects.contains(type))
        {
            continue;
        }
        if (type->IsA(FindClass<Component>()))
        {
            attempt([&] { Keep(add->thunk(&shelf, std::array{Value::OfClass(type)})); });
        }
        else
        {
            attempt([&] { Keep(Value::OfShared(type->CreateShared(), type)); });
        }
    }
}

Value Specimens::Find(const Class* type) const
{
    const auto found = objects.find(type);
    return found != objects.end() ? found->second : Value();
}

void Specimens::Keep(const Value& value)
{
    // An object also stands for its base classes, as far as these have none yet.
    for (const Class* type = value.GetClass(); type != nullptr; type = type->GetBase())
    {
        objects.emplace(type, value);
    }
}

void Specimens::KeepFieldsOf(const Class& type)
{
    // Keep adds to the map while this iterator is in use, which std::map allows. A getter that
    // throws ends the round for this class, as the caller catches around the whole method.
    const auto self = objects.find(&type);
    for (const Class::Member& member : type.GetMembers())
    {
        if (member.isStatic || self != objects.end())
        {
            const Value value = member.get(member.isStatic ? nullptr : self->second.AsInstance(&type));
            // Of a list just the first item is looked at; an empty one gives nothing.
            const bool isList = value.GetKind() == Kind::List && !value.AsList().empty();
            const Value& item = isList ? value.AsList().front() : value;
            if (item.GetKind() == Kind::Object || item.GetKind() == Kind::Shared ||
                item.GetKind() == Kind::Copy)
            {
                Keep(item);
            }
        }
    }
}

} // namespace Testing
