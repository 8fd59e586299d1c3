#include "client/script/LuaBinder.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "engine/scene/Component.h"
#include "tests/support/Folders.h"
#include "tools/packer/ScriptNameCheck.h"

#include <gtest/gtest.h>

namespace
{

using Engine::Class;
using Names = std::map<std::string, std::set<std::string>>; // by the class that content knows

std::filesystem::path FilePath()
{
    return Testing::SourceFolder() / "tests/script/DeliveredNames.txt";
}

Names ReadDelivered()
{
    Names names;
    for (const std::string& line : Engine::Split(Engine::Files::Read(FilePath()).value_or(""), '\n'))
    {
        std::istringstream words(line);
        std::string type;
        words >> type;
        if (!type.empty())
        {
            names[type].insert(std::istream_iterator<std::string>(words), {});
        }
    }
    return names;
}

void Write(const Names& names)
{
    std::string text;
    for (const auto& [type, members] : names)
    {
        text += type;
        for (const std::string& member : members)
        {
            text += " " + member;
        }
        text += "\n";
    }
    EXPECT_TRUE(Engine::Files::Write(FilePath(), text));
}

/// What scripts can name, and components with fields that templates fill.
std::map<std::string, const Class*> FindNamed()
{
    std::map<std::string, const Class*> classes;
    std::set<const Class*> known;
    for (const auto& name : Client::LuaBinder::GetClasses())
    {
        classes.emplace(name.scriptPath, name.type);
        known.insert(name.type);
    }
    for (const Class* type : Class::All())
    {
        const std::string& name = type->GetName();
        const bool isOfTests = name.find("Test") != std::string::npos || name.starts_with("Tools.");
        if (type->IsA(Engine::FindClass<Engine::Component>()) && !isOfTests && !known.contains(type) &&
            std::ranges::any_of(type->GetMembers(), &Class::Member::isStored))
        {
            classes.emplace(name, type);
        }
    }
    return classes;
}

/// Content comes from the server too, and may be older than the program: what it could name stays.
/// With RECORD set, as tools/record_courses does it, the list learns the names that are new.
TEST(DeliveredNames, AreStillThere)
{
    const auto classes = FindNamed();
    Names delivered = ReadDelivered();
    EXPECT_GT(delivered.size(), 100u);
    for (const auto& [type, members] : delivered)
    {
        const auto found = classes.find(type);
        if (found == classes.end() || found->second == nullptr)
        {
            ADD_FAILURE() << "scripts or templates may use the class " << type;
            continue;
        }
        for (const std::string& member : members)
        {
            EXPECT_TRUE(Tools::ScriptNameCheck::HasName(*found->second, member))
                << "scripts or templates may use " << type << "." << member;
        }
    }
    const Names before = delivered;
    for (const auto& [path, type] : classes)
    {
        if (type != nullptr)
        {
            delivered[path].merge(Tools::ScriptNameCheck::NamesOf(*type));
        }
    }
    if (std::getenv("RECORD") != nullptr)
    {
        Write(delivered);
        return;
    }
    for (const auto& [path, members] : delivered)
    {
        const auto old = before.find(path);
        const std::set<std::string> known = old != before.end() ? old->second : std::set<std::string>();
        std::vector<std::string> added;
        std::ranges::set_difference(members, known, std::back_inserter(added));
        EXPECT_TRUE(old != before.end() && added.empty())
            << path << " " << testing::PrintToString(added)
            << " can be named by content from now on: tools/record_courses AreStillThere promises it to that";
    }
}

} // namespace
