#include "client/net/VersionAnswer.h"
#include "client/script/LuaBinder.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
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

/// The first line of the file: "1.0.1 knows 7041 names". The number tells when two have added some at the
/// same time, each for the same version.
struct Edition
{
    std::string version; // the first that knows all of them
    size_t names = 0;
};

size_t Count(const Names& names)
{
    size_t count = names.size();
    for (const auto& [type, members] : names)
    {
        count += members.size();
    }
    return count;
}

std::pair<Edition, Names> ReadDelivered()
{
    std::istringstream text(Engine::Files::Read(FilePath()).value_or(""));
    Edition edition;
    Names names;
    std::string line;
    text >> edition.version >> line >> edition.names;
    std::getline(text, line);
    while (std::getline(text, line))
    {
        std::istringstream words(line);
        std::string type;
        words >> type;
        names[type].insert(std::istream_iterator<std::string>(words), {});
    }
    return {edition, names};
}

std::string NextVersion()
{
    std::vector<int> numbers = Client::VersionAnswer::ParseClientVersion(Engine::Application::version);
    ++numbers.back();
    std::string next;
    for (const int number : numbers)
    {
        next += (next.empty() ? "" : ".") + Engine::ToText(number);
    }
    return next;
}

void Write(const Edition& edition, const Names& names)
{
    std::string text = Engine::Concat(edition.version, " knows ", edition.names, " names\n");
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
/// With RECORD set, as tools/record_courses does it, the list learns the names that are new. Those want a new
/// version of the program: older ones are then told, instead of failing in scripts that use such a name.
TEST(DeliveredNames, AreStillThere)
{
    const auto classes = FindNamed();
    auto [edition, delivered] = ReadDelivered();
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
        const size_t count = Count(delivered);
        Write(count == edition.names ? edition : Edition{NextVersion(), count}, delivered);
        return;
    }
    EXPECT_TRUE(Client::VersionAnswer{.leastClient = edition.version}.IsNewEnough())
        << "content can name what older programs lack: write " << edition.version
        << " into engine/device/Application.h";
    EXPECT_EQ(Count(before), edition.names)
        << "names have been added: tools/record_courses AreStillThere gives them a version";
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
