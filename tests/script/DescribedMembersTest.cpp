/*
 * Writes changed values into settable members of the described classes, on live objects, and
 * checks that they hold what they got and leave unrelated members as they were, but for a short
 * list of exceptions. A second test fills components and checks that their clones read the same.
 * MakeOther derives a new value from a member's type and old value, Write tries up to three of
 * them, and AreAlike judges what Read gives back. The specimens are shared by a whole test, so the
 * first test restores a member before it goes on to the next.
 */
#include "engine/core/Json.h"
#include "engine/core/Math.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "tests/script/Specimens.h"
#include "tests/support/BuffField.h"

namespace
{

using namespace Engine;
using Kind = Type::Kind;
using Member = Class::Member;

// Relies on the order of Kind, in which the numeric kinds lie between Int and Double; AreAlike
// relies on it, too, when it takes kinds up to Long as whole.
bool IsNumber(const Value& value)
{
    return value.GetKind() >= Kind::Int && value.GetKind() <= Kind::Double;
}

// MakeOther does not alter the elements of lists and maps of these, but changes how many there
// are.
bool IsReference(const Type& type)
{
    return type.kind == Kind::Object || type.kind == Kind::Shared;
}

/// But for what a turn loses on its way through angles.
bool AreAlike(const Value& a, const Value& b)
{
    // The kinds may differ, as MakeOther gives a Long for an Int member and a Double for a Float
    // one.
    if (IsNumber(a) && IsNumber(b))
    {
        const bool areWhole = a.GetKind() <= Kind::Long && b.GetKind() <= Kind::Long;
        // Whole numbers must match exactly. Others may differ by a ten-thousandth of the first
        // one, and by 0.0001 where that is below 1: 360 allows 0.036, and 0.5 allows 0.0001.
        const double most = areWhole ? 0 : 1e-4 * std::max(1.0, std::abs(a.AsDouble()));
        return std::abs(a.AsDouble() - b.AsDouble()) <= most;
    }
    if (a.GetKind() == Kind::Copy && b.GetKind() == Kind::Copy && a.GetClass() == b.GetClass() &&
        a.GetClass() != nullptr)
    {
        // Going member by member lets the tolerance for numbers reach into structs, which == at
        // the end would not. Members that are not stored are left out.
        return std::ranges::all_of(a.GetClass()->GetMembers(),
                                   [&](const Member& member)
                                   {
                                       return !member.isStored ||
                                              AreAlike(member.get(a.AsInstance(a.GetClass())),
                                                       member.get(b.AsInstance(b.GetClass())));
                                   });
    }
    if (a.GetKind() == Kind::List && b.GetKind() == Kind::List)
    {
        // Lists of different lengths are never alike.
        return std::ranges::equal(a.AsList(), b.AsList(), &AreAlike);
    }
    if (a.GetKind() == Kind::Function || b.GetKind() == Kind::Function)
    {
        return a.IsNothing() == b.IsNothing(); // each time it is another object
    }
    return a == b;
}

/// Objects in the middle of a fight on a field, whose members are written one by one.
class DescribedMembers : public Testing::BuffField
{
protected:
    DescribedMembers() { failsForErrors = false; }

    /// Of that type, and unlike `old`; the `attempt`s differ, as some members take only a part of them.
    Value MakeOther(const Type& type, const Value& old, int attempt) const
    {
        // A type without a class has no getClass to call, so wanted may be null below.
        const Class* const wanted = type.getClass != nullptr ? type.getClass() : nullptr;
        const auto place = static_cast<size_t>(attempt);
        switch (type.kind)
        {
        case Kind::Bool:
            return Value::OfBool(old.IsNothing() || !old.AsBool());
        case Kind::Int:
        case Kind::Long:
            if (wanted != nullptr && !wanted->GetEnumerators().empty())
            {
                const auto& names = wanted->GetEnumerators();
                // Attempts take the first, second and third name in turn, beginning again where
                // there are fewer. If one gives the old value, Write goes on to the next.
                return Value::OfInt(names[place % names.size()].second, wanted);
            }
            // An old 5 gives 6, 4 and 22. The arrays here and below have three entries, so Write
            // must not make more attempts than that.
            return Value::OfLong((old.IsNothing() ? 0 : old.AsLong()) + std::array{1, -1, 17}[place]);
        case Kind::Float:
        case Kind::Double:
        {
            const double number = old.IsNothing() ? 0 : old.AsDouble();
            // An old 1 gives 1.25, 0 and 18. A member that is kept between 0 and 1 refuses the
            // first but can hold the second.
            return Value::OfDouble(std::array{number + 0.25, std::floor(number / 2), number + 17}[place]);
        }
        case Kind::Text:
            return Value::OfText((old.IsNothing() ? "" : old.AsText()) + "x");
        case Kind::Json:
            // Wrapping the old value makes the new one differ whatever the old one was.
            return Value::OfJson(Json::Object({{"before", old.AsJson()}}));
        case Kind::List:
        {
            Value::List items = old.AsList();
            if (!items.empty() && IsReference(*type.element))
            {
                // Three items become two at the first attempt, three with an empty last one at the
                // second, and four at the third.
                items.pop_back();
                items.resize(items.size() + place); // where their number is fixed
                return Value::OfList(items);
            }
            if (items.empty())
            {
                // An empty list gets one element, made as if its old value were nothing.
                items.emplace_back();
            }
            items[0] = MakeOther(*type.element, items[0], attempt);
            return Value::OfList(items);
        }
        case Kind::Map:
        {
            Value::Map entries = old.AsMap();
            if (!entries.empty() && IsReference(*type.element))
            {
                entries.pop_back();
                return Value::OfMap(entries);
            }
            if (entries.empty())
            {
                // The key is made from nothing as well: a whole-number key is 1 at the first
                // attempt.
                entries.emplace_back(MakeOther(*type.key, {}, attempt), Value());
            }
            entries[0].second = MakeOther(*type.element, entries[0].second, attempt);
            return Value::OfMap(entries);
        }
        case Kind::Copy:
            return MakeOtherStruct(wanted, old, attempt);
        case Kind::Object:
        case Kind::Shared:
        {
            const Value other = specimens.Find(wanted);
            // When the member already refers to the specimen, nothing is left to offer, and Write
            // passes over it.
            return other == old ? Value() : other;
        }
        case Kind::Function:
            // A function that is set has no other value here either, so only empty ones are
            // written.
            return old.IsNothing() ? ToValue(std::function<void()>([] {})) : Value();
        case Kind::Class:
            return Value::OfClass(FindClass<Node>());
        default:
            return {};
        }
    }
    Value MakeOtherStruct(const Class* wanted, const Value& old, int attempt) const
    {
        if (wanted == FindClass<Quaternion>())
        {
            // Changing the four numbers of a rotation one by one would not leave a unit
            // quaternion, so it is made from angles, of which the second differs by attempt.
            return ToValue(FromEuler({10, 20 + attempt, 30}));
        }
        const auto made = wanted != nullptr ? wanted->CreateShared() : nullptr;
        // Without an instance to fill there is no other value, and Write leaves the member alone.
        if (!made)
        {
            return {};
        }
        for (const Member& member : wanted->GetMembers())
        {
            if (member.isStored && member.set)
            {
                // All stored members change at once, each from its value in the old struct, or
                // from that of the new instance when there is no old one. A setter that throws
                // here ends the whole attempt in Write.
                const Value before = member.get(old.IsNothing() ? made.get() : old.AsInstance(wanted));
                member.set(made.get(), std::array{MakeOther(*member.type, before, attempt)});
            }
        }
        return Value::OfCopy(made, wanted);
    }

    /// What it was set to; nothing when there is no other value, or none that it takes here.
    Value Write(const Member& member, void* self, const Value& old) const
    {
        // Keeps the last value that was set without an exception, even if the member did not hold
        // it. The caller can then report the member instead of taking it for one that was never
        // written.
        Value written;
        constexpr int attempts = 3;
        for (int attempt = 0; attempt < attempts; ++attempt)
        {
            try
            {
                const Value other = MakeOther(*member.type, old, attempt);
                // Setting the same value again would prove nothing, and nothing counts as no
                // value.
                if (AreAlike(other, old) || other.IsNothing())
                {
                    continue;
                }
                member.set(self, std::array{other});
                written = other;
                // A setter may clamp or ignore a value without throwing, so only reading it back
                // tells whether another attempt is needed.
                if (AreAlike(Read(member, self), other))
                {
                    break;
                }
            }
            catch (const std::exception&) // a script would hear of it
            {
            }
        }
        return written;
    }
    static Value Read(const Member& member, void* self)
    {
        try
        {
            return member.get(self);
        }
        catch (const std::exception&) // not now
        {
            // A getter that throws both before and after a write thus counts as unchanged.
            return {};
        }
    }
    static void Restore(const Member& member, void* self, const Value& old)
    {
        try
        {
            member.set(self, std::array{old});
        }
        catch (const std::exception&) // it was empty, and can't be so again
        {
        }
    }
    static Component* AddTo(Node& node, const Class& type)
    {
        // Goes through the described one-argument function, with the class as its argument. The
        // result is null if what comes back is no Component.
        const Class::Callable* const add = FindClass<Node>()->FindFunctions("AddComponent", 1).at(0);
        return dynamic_cast<Component*>(add->thunk(&node, std::array{Value::OfClass(&type)}).AsObject());
    }

    // Filled after the constructor of BuffField has run. The same objects serve as owners of the
    // members that are written and as values for members that refer to objects.
    const Testing::Specimens specimens{Class::All()};
};

/// Names of one class that stand for the same, or follow from each other.
struct Relatives
{
    // The full name of the class; the row holds for classes derived from it, too.
    const char* owner;
    // Parted by single spaces, which AreRelated needs to tell whole names. Their order does not
    // matter.
    const char* names;
};
// Within a row, writing one name may change the others without a fault. Members that differ only
// by a leading underscore need no row.
constexpr Relatives relatives[] = {
    {"Client.UIRichLabel", "_localAlignment horizontal"},
    {"Client.UIRichLabel", "_localVAlignment vertical"},
    {"Client.UIRichLabel", "_colorTint color"},
    {"Client.UIRichLabel", "text _text width height"},
    {"TavGamePlay.Actor", "Hero PlayerAuraAttributes EnemyAuraAttributes"},
    {"TavGamePlay.BattleManager", "CurrentBoss CurrentBossActor"},
    {"Engine.ParticleSystem", "startLifetime lifetimes"},
    {"Engine.ParticleSystem", "startSpeed speeds"},
    {"Engine.ParticleSystem", "startSize sizes"},
    {"Engine.ParticleSystem", "startRotation rotations"},
    {"Engine.Label", "text width height"},
    {"Engine.Node", "position localPosition"},
    {"Engine.Node", "rotation localRotation eulerAngles localEulerAngles"},
    {"Engine.Widget.Bounds", "min max size center"},
    {"Engine.Widget", "color alpha"},
    {"Engine.ProgressBar", "foreground alpha"}, // that of its picture
    {"Engine.Renderer", "sharedMaterials sharedMaterial material"},
    {"Engine.LineRenderer", "positions positionCount"},
    {"Engine.Sprite", "type spriteType"},
};

bool AreRelated(const Class& type, const std::string& a, const std::string& b)
{
    // The added spaces make only whole names match: "size" is not found in "startSize sizes".
    const auto isNamed = [](const Relatives& row, const std::string& name)
    { return Concat(" ", row.names, " ").find(Concat(" ", name, " ")) != std::string::npos; };
    // A member is related to itself, so the change that was asked for is no fault.
    return a == b || "_" + a == b || a == "_" + b ||
           std::ranges::any_of(
               relatives, [&](const Relatives& row)
               { return type.IsA(Class::Find(row.owner)) && isNamed(row, a) && isNamed(row, b); });
}

TEST_F(DescribedMembers, HoldWhatIsWrittenAndLeaveEachOtherAlone)
{
    size_t written = 0;
    std::vector<std::string> faults;
    for (const Class* type : Class::All())
    {
        const Value object = specimens.Find(type);
        std::vector<std::pair<const Member*, void*>> members; // and whose they are
        // Inherited members are listed as well, after those of the class itself, so that a write
        // which disturbs a base is noticed.
        for (const Class* owner = type; owner != nullptr; owner = owner->GetBase())
        {
            for (const Member& member : owner->GetMembers())
            {
                // Without a specimen only static members can be tried; they take a null self.
                if (member.set && (member.isStatic || !object.IsNothing()))
                {
                    // Getters and setters expect a pointer to the class that describes them, so
                    // the object is taken as that owner and not as its own type.
                    members.emplace_back(&member, member.isStatic ? nullptr : object.AsInstance(owner));
                }
            }
        }
        const auto read = [&members]
        {
            Value::List values;
            for (const auto& [member, self] : members)
            {
                values.push_back(Read(*member, self));
            }
            return values;
        };
        for (size_t i = 0; i < members.size() && i < type->GetMembers().size(); ++i)
        {
            const auto& [member, self] = members[i];
            const std::string name = Concat(type->GetName(), ".", member->name);
            read(); // some make what they show
            const Value::List before = read();
            const Value other = Write(*member, self, before[i]);
            // Nothing was set, so there is nothing to compare or restore.
            if (other.IsNothing())
            {
                continue;
            }
            ++written;
            const Value::List after = read();
            // Checked apart from the loop below, which looks only for changes to other members.
            if (!AreAlike(after[i], other))
            {
                faults.push_back(name);
            }
            for (size_t k = 0; k < members.size(); ++k)
            {
                if (!AreAlike(after[k], before[k]) &&
                    !AreRelated(*type, member->name, members[k].first->name))
                {
                    faults.push_back(Concat(name, " changes ", members[k].first->name));
                }
            }
            // The next member, and later types that meet the same object, should start from the
            // old state.
            Restore(*member, self, before[i]);
        }
    }
    // The match is exact: a fault that is missing here fails the test, and so does an entry that
    // no longer occurs.
    const auto rightly = {
        "Client.Player.CurrentFormationName", // the account has none
        "Client.Hero.BattlePoint",            // is reckoned anew
        "Engine.Renderer.material",           // whoever reads it gets a copy for this renderer
        "Engine.ParticleSystem.material",     //
        "Engine.ScrollView.position",         // all of it is in sight
        "Engine.TextList.scroll",             //
        "Engine.TextInput.isSelected",        // it is off
        "Engine.Node.parent",                 // none is inside itself
    };
    EXPECT_THAT(faults, testing::UnorderedElementsAreArray(rightly));
    // Without a lower bound the test would pass if hardly any specimens were found and hardly
    // anything was written.
    EXPECT_GT(written, 2300u);
}

/// As each instance of a template is one.
TEST_F(DescribedMembers, AreTheSameInACopy)
{
    size_t compared = 0;
    std::vector<std::string> faults;
    for (const Class* type : Class::All())
    {
        Node& node = Node::Create("original", nullptr, false);
        // Types for which Find gives no object of exactly this class, such as only one of a
        // derived class, are passed over.
        Component* const original =
            type->IsA(FindClass<Component>()) && specimens.Find(type).GetClass() == type ? AddTo(node, *type)
                                                                                         : nullptr;
        if (original == nullptr)
        {
            node.Destroy();
            continue;
        }
        std::vector<std::pair<const Member*, const Class*>> members;
        for (const Class* owner = type; owner != nullptr; owner = owner->GetBase())
        {
            for (const Member& member : owner->GetMembers())
            {
                if (member.isStored && member.set)
                {
                    members.emplace_back(&member, owner);
                    void* const self = ToValue(original).AsInstance(owner);
                    // Nothing is restored here: the values should differ from those of a new
                    // component, or a member that Clone leaves out would look the same. What Write
                    // returns is not needed, as the copy is compared with what the original reads.
                    Write(member, self, Read(member, self));
                }
            }
        }
        Node& copy = node.Clone(nullptr, false);
        const Value other = ToValue(copy.Get(*type));
        for (const auto& [member, owner] : members)
        {
            // Read only now, since writing a later member may have changed an earlier one.
            const Value wanted = Read(*member, ToValue(original).AsInstance(owner));
            if (wanted.AsObject() == original)
            {
                continue; // the copy's is the copy
            }
            ++compared;
            if (!AreAlike(Read(*member, other.AsInstance(owner)), wanted))
            {
                faults.push_back(Concat(type->GetName(), ".", member->name));
            }
        }
        // Both go before the next type gets its own node.
        node.Destroy();
        copy.Destroy();
    }
    EXPECT_THAT(faults, testing::UnorderedElementsAre());
    EXPECT_GT(compared, 1000u);
}

} // namespace
