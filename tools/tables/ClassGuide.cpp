/*
 * Prints what the engine's class descriptions tell about a class, as a guide for writing templates
 * and scripts. PrintClass first goes from the class up through its bases and lists the stored
 * members, with Describe telling what to write for each. It then asks FindForScripts whether
 * scripts have a name for the class itself; only if so does it go up the bases again, where
 * PrintForScripts adds the other members, the events and the functions. Their types come from
 * DescribeForScripts, which prefers class names to written forms.
 */
#include "tools/tables/ClassGuide.h"
#include "client/script/LuaBinder.h"
#include "engine/core/Asset.h"
#include "engine/core/Class.h"
#include "engine/core/Text.h"

#include <cstdio>

namespace Tools
{

using namespace Engine;

namespace
{

std::string ListNames(const Class& type)
{
    std::string names;
    for (const auto& [name, number] : type.GetEnumerators())
    {
        names += (names.empty() ? "" : ", ") + name;
    }
    return names;
}

// Tells how a value is written, not its C++ type. Lists and maps call it again for their element,
// which must not be null: a list of lists of floats becomes "list: list: number".
std::string Describe(const Type& type)
{
    const Class* const of = type.getClass != nullptr ? type.getClass() : nullptr;
    const std::string name = of != nullptr ? of->GetName() : "";
    switch (type.kind)
    {
    case Type::Kind::Bool:
        return "true or false";
    case Type::Kind::Int:
        // An enumeration is an Int whose class has enumerators; without them it is a plain whole
        // number.
        return of != nullptr && !of->GetEnumerators().empty() ? "one of " + ListNames(*of) : "whole number";
    case Type::Kind::Long:
        return "whole number";
    case Type::Kind::Float:
    case Type::Kind::Double:
        return "number";
    case Type::Kind::Text:
        return "text";
    case Type::Kind::List:
        return "list: " + Describe(*type.element);
    case Type::Kind::Map:
        return "{key: " + Describe(*type.element) + "}";
    case Type::Kind::Object:
        return "path of a node" + (of != nullptr && name != "Engine.Node" ? " with " + name : "");
    case Type::Kind::Shared:
        // Only assets are given by a path; any other shared object is told by its class name
        // alone.
        return of != nullptr && of->IsA(FindClass<Asset>()) ? "path of a file: " + name : name;
    case Type::Kind::Copy:
        return name == "Engine.Vector2"   ? "[x, y]"
               : name == "Engine.Vector3" ? "[x, y, z]"
               : name == "Engine.Color"   ? "[red, green, blue, alpha], each from 0 to 1"
                                          : "{fields of " + name + "}";
    default:
        return "any value";
    }
}

/// What a script gets or gives.
std::string DescribeForScripts(const Type* type)
{
    const Class* const of = type != nullptr && type->getClass != nullptr ? type->getClass() : nullptr;
    // Empty text means no value, and PrintForScripts then leaves out the arrow after a function.
    if (type == nullptr || type->kind == Type::Kind::Nothing)
    {
        return "";
    }
    // The class comes before Describe, so an enumeration appears here under its name and not as a
    // list of its enumerators.
    return type->kind == Type::Kind::List       ? "list of " + DescribeForScripts(type->element)
           : type->kind == Type::Kind::Map      ? "map of " + DescribeForScripts(type->element)
           : type->kind == Type::Kind::Function ? "function"
           : of != nullptr                      ? of->GetName()
                                                : Describe(*type);
}

void PrintForScripts(const Class& type)
{
    for (const Class::Member& member : type.GetMembers())
    {
        // Members that are stored and not static are left out, as PrintClass has listed them
        // already.
        if (!member.isStored || member.isStatic)
        {
            std::printf("  %-24s %s\n", ((member.isStatic ? "." : "") + member.name).c_str(),
                        DescribeForScripts(member.type).c_str());
        }
    }
    for (const Class::EventMember& event : type.GetEvents())
    {
        std::printf("  %-24s event\n", ((event.isStatic ? "." : "") + event.name).c_str());
    }
    for (const Class::Callable& function : type.GetFunctions())
    {
        std::string arguments;
        for (const Type* parameter : function.parameters)
        {
            arguments += (arguments.empty() ? "" : ", ") + DescribeForScripts(parameter);
        }
        const std::string result = DescribeForScripts(function.result);
        // The marks follow Lua: a colon passes the object along, a dot calls without one.
        std::printf("  %s%s(%s)%s\n", function.isStatic ? "." : ":", function.name.c_str(), arguments.c_str(),
                    (result.empty() ? "" : " → " + result).c_str());
    }
}

} // namespace

const Class* FindForScripts(const Class& type)
{
    const auto names = Client::LuaBinder::GetClasses();
    const Class* found = &type;
    // The class itself is tried first. Past the last base found is null, which ends the loop and
    // is the answer.
    while (found != nullptr && std::ranges::find(names, found, &Client::LuaBinder::Name::type) == names.end())
    {
        found = found->GetBase();
    }
    return found;
}

bool PrintClass(const std::string& name)
{
    const Class* const type = Class::Find(name);
    if (type == nullptr)
    {
        return false;
    }
    std::printf("\n%s\n", type->GetName().c_str());
    for (const Class* one = type; one != nullptr; one = one->GetBase())
    {
        for (const Class::Member& member : one->GetMembers())
        {
            if (member.isStored && !member.isStatic)
            {
                std::printf("  %-24s %s\n", member.name.c_str(), Describe(*member.type).c_str());
            }
        }
    }
    // A name for a base isn't enough: scripts see the object as that base, so the lists below
    // would promise too much. The result is still true, since the class exists.
    if (const Class* const known = FindForScripts(*type); known != type)
    {
        std::printf("\nscripts have no name for it%s\n",
                    known != nullptr ? (": to them it is " + known->GetName()).c_str() : "");
        return true;
    }
    std::printf("\nscripts also have\n");
    for (const Class* one = type; one != nullptr; one = one->GetBase())
    {
        PrintForScripts(*one);
    }
    return true;
}

} // namespace Tools
