/*
 * Walks the object graph from the live components and the classes' statics, and tallies member
 * values that differ from those of a fresh instance of the same class. The constructor does the
 * whole walk: Visit decides what is queued, and Read takes one queued object at a time and hands
 * its member values back to Visit, so the search runs breadth first. Meet keeps one Kind per class
 * name, with its count, the members to read and their usual values. Tell turns only these tallies
 * into lines, so it shows the state as it was at construction.
 */
#include "tests/courses/DescribedState.h"
#include "engine/core/Asset.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "tests/courses/StageState.h"
#include "tests/courses/ValueWords.h"

namespace Testing
{

using namespace Engine;
using Member = Class::Member;

namespace
{

/// Whose members are left out, and why.
struct Exception
{
    const char* name; // "Class.member", or "Class." for all
    const char* reason;
};
constexpr Exception unread[]{
    {"Engine.Renderer.material", "whoever reads it gets a copy"},
    {"Engine.Renderer.sharedMaterials", "the first says enough"},
    {"Engine.Component.gameObject", "names of nodes say little"},
    {"Engine.Widget.panel", "how many see each panel's corner of the tree"},
    {"Client.Skill.ItemIDToString", "the same as its number"},
    {"Client.Skill.InstanceID", "the same as its number"},
    {"Client.BattleAttributeManager.NPCAttributesBonus", "of the last fight, until the next"},
    {"TavGamePlay.BattleManager.DiamondBeforeBattle", "of the last account, until a fight"},
    {"Engine.Time.", "counts for the whole process"},
    {"Engine.Application.", "the machine's"},
    {"Client.DiskManager.", "another folder each time"},
    {"Client.NetWorkConnection.", "from the settings file"},
    {"Client.UpdateManager.", "another folder each time"},
    {"TavAux.DeviceStatusMonitor.PingValue", "by the real clock"},
    {"TavAux.GlobalConstants.", "they are constant"},
    {"BindingTest.", "the tests' own"},
};

// The owner is the class that declares the member, so an entry for a base class also holds for
// objects of derived ones. The dot that ends a whole-class entry keeps "Engine.Time." from
// matching a class named "Engine.TimeLine".
bool IsRead(const Class& owner, const Member& member)
{
    const std::string name = owner.GetName() + "." + member.name;
    const auto isMeant = [&name](const Exception& one)
    { return std::string_view(one.name).ends_with('.') ? name.starts_with(one.name) : name == one.name; };
    return !member.name.starts_with('_') && // another name for the same
           std::ranges::none_of(unread, isMeant);
}

/// Assets, records and what templates are made of stand there as they were written. So do the fields of a
/// stage's lights and walls, of a layout, and of effects; what becomes of them is told by other means.
bool IsContent(const Class& type)
{
    constexpr std::string_view parts =
        " Anchor AttackEvent AudioSource BoxCollider Button Call CameraTriggerBehaviour CapsuleCollider "
        "Configs "
        "Curve EnemyLocations Grid HUDText Light LiveMap LongRangeSkill PlotEvent PreloadTemplateData "
        "SceneRenderParams SceneSettings SectionInfo ShortRangeSkill SkillEvent SkillTimePoint Table Toggle "
        "TouchBox ";
    // The spaces put around the name make the search match whole words: " Skill " is not found,
    // though " SkillEvent " is. Each piece of the literal above must therefore end with a space,
    // or two names would run together.
    const std::string_view name = type.GetShortName();
    return type.IsA(FindClass<Asset>()) || name.ends_with("IndexMapper") ||
           (name.ends_with("Item") && name != "InventoryItem") ||
           parts.find(Concat(" ", name, " ")) != parts.npos;
}

/// Whose fields come from content, and only what it makes of them says something.
bool HasContentFields(const Class& type)
{
    const std::string_view name = type.GetShortName();
    return name == "ParticleSystem" || name.ends_with("Tween") || name == "UIRichLabel";
}

const Node* GetNode(const Value& value)
{
    const auto* const component = dynamic_cast<const Component*>(value.GetLife());
    return component != nullptr ? &component->GetNode() : dynamic_cast<const Node*>(value.GetLife());
}

/// A template's parts know each other, and whatever has no place of its own is where it is used.
bool IsWiring(const Value& object, const Value& value)
{
    const Node* const node = GetNode(object);
    const Node* const other = GetNode(value);
    // A target without a node passes at once. One with a node passes only inside the object's own
    // node, so an object that has no node fails here when it refers to one.
    return IsReference(value) && (other == nullptr || (node != nullptr && other->IsInside(*node)));
}

void Note(Tally& tally, const Value& value)
{
    if (const std::vector<double> numbers = GetNumbers(value); !numbers.empty())
    {
        tally.Add(numbers);
    }
    else
    {
        tally.Add(Describe(value));
    }
}

/// "Client" of "Client.Hero".
std::string SubjectOf(const std::string& name)
{
    return name.substr(0, name.find('.'));
}

bool IsEmpty(const Value& value)
{
    if (value.GetKind() == Type::Kind::Bool)
    {
        return !value.AsBool();
    }
    const std::vector<double> numbers = GetNumbers(value);
    // Numbers are empty only if all are zero: 0, 0, 0 is, but 0, 1, 0 is not.
    return numbers.empty() ? value.IsNothing() || Describe(value) == "none"
                           : std::ranges::count(numbers, 0) == std::ssize(numbers);
}

} // namespace

DescribedState::DescribedState() : shelf(&Node::Create("shelf", nullptr, false))
{
    for (Component* component : Node::FindComponents<Component>())
    {
        Visit(ToValue(component));
    }
    VisitStatics();
    while (!waiting.empty())
    {
        // Moved out before the pop destroys it; Read may append more to the same queue.
        const Value object = std::move(waiting.front());
        waiting.pop_front();
        Read(object);
    }
    shelf->Destroy();
}

void DescribedState::VisitStatics()
{
    for (const Class* type : Class::All())
    {
        if (IsContent(*type))
        {
            continue;
        }
        for (const Class::Callable* function : type->FindFunctions("GetInstance", 0))
        {
            Visit(function->thunk(nullptr));
        }
        for (const Member& member : type->GetMembers())
        {
            // A static's value is only followed to the objects behind it; it is not tallied, and
            // Meet leaves statics out.
            if (member.isStatic && IsRead(*type, member)) // itself it may be what another test has left
            {
                Visit(TryRead(member, nullptr));
            }
        }
    }
}

void DescribedState::Visit(const Value& value)
{
    const Class* const type = value.GetClass();
    if (const Node* const node = GetNode(value);
        node != nullptr && (node->GetName() == "Ping" || node->GetName() == "Signal"))
    {
        return; // they show what the real clock says of the link
    }
    switch (value.GetKind())
    {
    case Type::Kind::List:
        std::ranges::for_each(value.AsList(), [this](const Value& item) { Visit(item); });
        return;
    case Type::Kind::Map:
        // Only the values of a map are followed, not its keys.
        std::ranges::for_each(value.AsMap(), [this](const auto& entry) { Visit(entry.second); });
        return;
    case Type::Kind::Copy:
        // A copy has no identity to remember, so it is queued and counted wherever it turns up.
        // One that reads as numbers is left to the tally of the member that holds it.
        if (type != nullptr && !IsContent(*type) && GetNumbers(value).empty())
        {
            waiting.push_back(value);
        }
        return;
    case Type::Kind::Object:
    case Type::Kind::Shared:
    {
        const bool isThere =
            GetNode(value) == nullptr ||
            (dynamic_cast<const Component*>(value.GetLife()) != nullptr && IsOnStage(*GetNode(value)));
        // The insertion comes last, so that only what is really queued is marked as met. It also
        // ends the walk where objects refer to each other in a circle.
        if (type != nullptr && !IsContent(*type) && isThere && met.insert(value.AsInstance(type)).second)
        {
            waiting.push_back(value);
        }
        return;
    }
    default:
        return;
    }
}

// Counts the object and, at the first of its class, settles which members are read and what is
// usual for them. Later objects reuse that list, so the first one met decides whether there is a
// fresh instance to compare with.
DescribedState::Kind& DescribedState::Meet(const Value& object)
{
    const Class& type = *object.GetClass();
    const auto [place, isNew] = kinds.try_emplace(type.GetName());
    Kind& kind = place->second;
    ++kind.count;
    if (!isNew)
    {
        return kind;
    }
    const Node* const node = GetNode(object);
    Value other;
    if (node == nullptr)
    {
        other = Value::OfShared(type.CreateShared(), &type);
    }
    else if (type.IsObject() && (node->GetParent() != nullptr || !node->IsKept())) // no second service
    {
        other = ToValue(shelf->Add(type));
    }
    for (const Class* owner = &type; owner != nullptr; owner = owner->GetBase())
    {
        for (const Member& member : owner->GetMembers())
        {
            if (!member.isStatic && IsRead(*owner, member) && !(member.isStored && HasContentFields(type)))
            {
                // Only stored members are compared with the fresh instance. Computed ones, and all
                // those of a class without such an instance, count as usual when empty or wiring.
                const bool hasUsual = member.isStored && !other.IsNothing();
                kind.read.push_back({owner, &member, hasUsual,
                                     hasUsual ? TryRead(member, other.AsInstance(owner)) : Value()});
            }
        }
    }
    return kind;
}

void DescribedState::Read(const Value& object)
{
    // The reference stays good through the loop because Visit only queues objects and never adds a
    // kind.
    Kind& kind = Meet(object);
    for (const auto& [owner, member, hasUsual, usual] : kind.read)
    {
        const Value value = TryRead(*member, object.AsInstance(owner));
        Visit(value);
        // "enabled" comes first because its usual value is true: by the last test, false would
        // pass as empty and a switched-off component would go unmentioned. With a fresh instance,
        // references are followed but never tallied.
        const bool isUsual = member->name == "enabled" ? value.AsBool()
                             : hasUsual                ? IsReference(value) || value == usual
                                                       : IsEmpty(value) || IsWiring(object, value);
        if (!isUsual)
        {
            // Keyed by the member's name alone, so a base and a derived member of the same name
            // share one tally.
            Note(kind.members[member->name], value);
        }
    }
}

void DescribedState::Tell(StateLines& lines) const
{
    std::map<int, std::string> counts;
    for (const auto& [name, kind] : kinds)
    {
        std::string& names = counts[kind.count];
        names += (names.empty() ? "" : ", ") + name.substr(name.rfind('.') + 1);
        for (const auto& [member, tally] : kind.members)
        {
            // "Client.Hero" with a member "level" goes under "Client" as "Hero.level".
            lines[SubjectOf(name)][name.substr(name.find('.') + 1) + "." + member] = tally.Write();
        }
    }
    for (const auto& [count, names] : counts)
    {
        // Pads counts to three characters, so 7, 42 and 100 line up and also sort as text in
        // numeric order; from 1000 on this no longer holds.
        lines["How many there are"][Concat(count < 10 ? "  " : count < 100 ? " " : "", count)] = names;
    }
}

} // namespace Testing
