/*
 * Keeps one process-wide table of class descriptions and answers lookups by C++ type, full name or
 * short name. Registering stores little more than the source and the name; the list getters run
 * the source's fill function on first use. A fill may register further enumerations, so a lookup
 * that misses fills everything once through All() and tries again. Member and function searches
 * climb from a class to its bases through GetBase().
 */
#include "engine/core/Class.h"
#include "engine/core/Text.h"

#include <cxxabi.h>

namespace Engine
{

namespace
{

/// Registered before main, from then on only read, but for enumerations that an outer class brings when it is
/// filled.
struct Registry
{
    std::unordered_map<std::type_index, Class*> byType;
    // Owns the descriptions; the other tables hold plain pointers, which stay valid as the vector
    // grows because a description has its own allocation.
    std::vector<std::unique_ptr<Class>> inOrder;
    std::unordered_map<std::string, const Class*> byName;
    std::unordered_map<std::string, std::vector<const Class*>> byShortName;
    bool isAllFilled = false;
};

Registry& GetRegistry()
{
    // Made on the first call, so static registrations work in whatever order they run, and not
    // destroyed, so pointers to descriptions hold until exit.
    static auto& registry = *new Registry();
    return registry;
}

std::string ReadableName(const std::type_info& type)
{
    int status = 0;
    // abi::__cxa_demangle allocates with malloc, hence std::free; null on failure leaves the
    // mangled name.
    const std::unique_ptr<char, void (*)(void*)> name(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, &status), std::free);
    return name ? name.get() : type.name();
}

Class* Register(std::unique_ptr<Class> made, const std::type_info* type)
{
    Registry& registry = GetRegistry();
    Class* description = made.get();
    // A repeated type throws before anything is stored; a null type skips this table, so such a
    // class is found by name only.
    if (type != nullptr && !registry.byType.emplace(*type, description).second)
    {
        throw std::logic_error("two descriptions of " + ReadableName(*type));
    }
    registry.inOrder.push_back(std::move(made));
    registry.byName.emplace(description->GetName(), description);
    registry.byShortName[std::string(description->GetShortName())].push_back(description);
    return description;
}

} // namespace

const Class* FindClass(const std::type_info& type)
{
    return Class::Find(type);
}

void ThrowMissingObject(const std::type_info& type)
{
    const Class* known = Class::Find(type);
    throw ConversionError((known != nullptr ? known->GetName() : "a " + ReadableName(type)) +
                          " is wanted, there is none (or it is gone)");
}

Class::Registration::Registration(const Source& source)
{
    Register(std::unique_ptr<Class>(new Class(source)), source.type);
}

// "Game::Pool<Game::Shot>" becomes "Game.Pool<Game.Shot>" and is then cut to "Game.Pool"; without
// the cut the short name would be "Shot>".
Class::Class(const Source& source) : source(source), name(Replace(source.name, "::", "."))
{
    name.resize(std::min(name.size(), name.find('<'))); // the one instance of a template goes by its name
}

const Class& Class::Add(std::string name, std::vector<Member> members, std::vector<Callable> functions)
{
    std::unique_ptr<Class> made(new Class({name.c_str(), nullptr, nullptr, nullptr, nullptr, nullptr}));
    made->source.name = nullptr; // the text ends here; the copy in `name` stays
    made->members = std::move(members);
    made->functions = std::move(functions);
    return *Register(std::move(made), nullptr);
}

const Class* Class::Find(std::string_view name)
{
    Registry& registry = GetRegistry();
    for (int attempt = 0;; ++attempt)
    {
        if (const auto found = registry.byName.find(std::string(name)); found != registry.byName.end())
        {
            return found->second;
        }
        const auto found = registry.byShortName.find(std::string(name));
        // A short name shared by two classes counts as not found: with "A.Door" and "B.Door",
        // "Door" gives null.
        if (found != registry.byShortName.end() && found->second.size() == 1)
        {
            return found->second.front();
        }
        if (registry.isAllFilled || attempt > 0)
        {
            return nullptr;
        }
        All(); // it may be an enumeration inside a class that nobody has asked for yet
    }
}

const Class* Class::Find(const std::type_info& type)
{
    // Scripts and events ask for the same few many times a frame; to look one up goes by its whole name.
    thread_local std::array<std::pair<const std::type_info*, const Class*>, 256> known{};
    // One slot per address: 0x1230 is 4656, divided by 16 gives 291, modulo 256 slot 35. Types
    // that share a slot push each other out and are looked up again.
    auto& [key, value] = known[reinterpret_cast<uintptr_t>(&type) / 16 % known.size()];
    if (key != &type || value == nullptr) // one that is missing may be registered later
    {
        Registry& registry = GetRegistry();
        auto found = registry.byType.find(type);
        if (found == registry.byType.end() && !registry.isAllFilled)
        {
            All();
            found = registry.byType.find(type);
        }
        key = &type;
        value = found == registry.byType.end() ? nullptr : found->second;
    }
    return value;
}

std::vector<const Class*> Class::All()
{
    Registry& registry = GetRegistry();
    // Set before the loop, so a lookup made during a fill does not start All() again.
    registry.isAllFilled = true;
    // Goes by index and reads size() anew each round, because a fill can append through
    // AddNested() and move the vector's storage.
    for (size_t i = 0; i < registry.inOrder.size(); ++i)
    {
        registry.inOrder[i]->Fill();
    }
    std::vector<const Class*> all;
    std::ranges::transform(registry.inOrder, std::back_inserter(all),
                           [](const auto& made) { return made.get(); });
    return all;
}

std::string_view Class::GetShortName() const
{
    // Without a dot rfind gives npos, and npos + 1 wraps to 0: the whole name.
    return std::string_view(name).substr(name.rfind('.') + 1);
}

const Class* Class::GetBase() const
{
    return source.getBase != nullptr ? source.getBase() : nullptr;
}

// True for the class itself; for null the walk runs past the last base and gives false.
bool Class::IsA(const Class* other) const
{
    const Class* self = this;
    while (self != nullptr && self != other)
    {
        self = self->GetBase();
    }
    return self != nullptr;
}

void Class::Fill() const
{
    if (!isFilled)
    {
        // Set first, so that a getter called during the fill returns what is there instead of
        // filling again.
        isFilled = true;
        if (source.fill != nullptr)
        {
            source.fill(const_cast<Class&>(*this));
        }
    }
}

// "State" in "Game.Door" becomes "Game.Door.State", complete at once, so its Fill() does nothing.
void Class::AddNested(const char* nestedName, const std::type_info& type,
                      std::vector<std::pair<std::string, int>> values)
{
    const std::string fullName = name + "." + nestedName;
    std::unique_ptr<Class> made(new Class({fullName.c_str(), &type, nullptr, nullptr, nullptr, nullptr}));
    made->source.name = nullptr; // the text ends here; the copy in `name` stays
    made->enumerators = std::move(values);
    made->isFilled = true;
    Register(std::move(made), &type);
}

const std::vector<Class::Member>& Class::GetMembers() const
{
    Fill();
    return members;
}

const std::vector<Class::Callable>& Class::GetFunctions() const
{
    Fill();
    return functions;
}

const std::vector<Class::EventMember>& Class::GetEvents() const
{
    Fill();
    return events;
}

const std::vector<std::pair<std::string, int>>& Class::GetEnumerators() const
{
    Fill();
    return enumerators;
}

const std::vector<std::pair<std::string, Value>>& Class::GetConstants() const
{
    Fill();
    return constants;
}

// The nearest class wins: a member hides one of the same name in a base.
const Class::Member* Class::FindMember(std::string_view wanted) const
{
    for (const Class* self = this; self != nullptr; self = self->GetBase())
    {
        for (const Member& member : self->GetMembers())
        {
            if (member.name == wanted)
            {
                return &member;
            }
        }
    }
    return nullptr;
}

// Own overloads come before those of the bases; a base's function with the same parameters is not
// dropped, so both are in the list.
std::vector<const Class::Callable*> Class::FindFunctions(std::string_view wanted, size_t arguments) const
{
    std::vector<const Callable*> found;
    for (const Class* self = this; self != nullptr; self = self->GetBase())
    {
        for (const Callable& function : self->GetFunctions())
        {
            if (function.name == wanted && function.parameters.size() == arguments)
            {
                found.push_back(&function);
            }
        }
    }
    return found;
}

std::optional<int> Class::FindEnumerator(std::string_view wanted) const
{
    for (const auto& [text, value] : GetEnumerators())
    {
        if (text == wanted)
        {
            return value;
        }
    }
    return std::nullopt;
}

} // namespace Engine
