/*
 * Packs data of many kinds into one tagged Value and reads it back with checks. Numbers lie in a
 * union, objects behind a Ref, and larger payloads behind the untyped pointer `held`, which copies
 * of a Value share. The kind is the only record of what `held` points to, so the factories must
 * set both together and the readers test the kind before they cast. A reader that meets an
 * unsuitable kind throws ConversionError, mostly by way of Expect.
 */
#include "engine/core/Value.h"
#include "engine/core/Class.h"
#include "engine/core/Json.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

namespace Engine
{

using Kind = Type::Kind;

Value Value::OfText(std::string value)
{
    Value result;
    result.kind = Kind::Text;
    result.held = std::make_shared<std::string>(std::move(value));
    return result;
}

Value Value::OfJson(const Json& value)
{
    Value result;
    result.kind = Kind::Json;
    result.held = std::make_shared<Json>(value);
    return result;
}

Value Value::OfList(List items)
{
    Value result;
    result.kind = Kind::List;
    result.held = std::make_shared<List>(std::move(items));
    return result;
}

Value Value::OfMap(Map entries)
{
    Value result;
    result.kind = Kind::Map;
    result.held = std::make_shared<Map>(std::move(entries));
    return result;
}

Value Value::OfObject(Object* object, const Class* declared)
{
    Value result;
    if (object == nullptr || !object->IsAlive())
    {
        return result;
    }
    result.kind = Kind::Object;
    result.object = object;
    // typeid looks at the actual object, so one passed through a base pointer still gets the
    // description of its most derived class, if there is one.
    const Class* own = FindClass(typeid(*object));
    result.type = own != nullptr ? own : declared;
    return result;
}

Value Value::OfShared(std::shared_ptr<void> object, const Class* type, Object* life)
{
    Value result;
    if (object)
    {
        result.kind = Kind::Shared;
        result.held = std::move(object);
        result.type = type;
        // `held` keeps the memory while this Ref tells whether the object still counts as there;
        // IsGone and AsInstance rely on it.
        result.object = life;
    }
    return result;
}

Value Value::OfCopy(std::shared_ptr<void> copy, const Class* type)
{
    Value result = OfShared(std::move(copy), type);
    result.kind = Kind::Copy;
    return result;
}

Value Value::OfFunction(std::shared_ptr<Function> function)
{
    Value result;
    if (function)
    {
        result.kind = Kind::Function;
        result.held = std::move(function);
    }
    return result;
}

Value Value::OfClass(const Class* type)
{
    Value result;
    result.kind = type != nullptr ? Kind::Class : Kind::Nothing;
    result.type = type;
    return result;
}

void Value::Expect(Kind wanted) const
{
    if (kind != wanted)
    {
        // Indexed by the number of the kind, so the order must follow Type::Kind. Describe has the
        // same table, and both must change together.
        constexpr const char* names[] = {"nothing",  "a bool",     "an int",    "a long",
                                         "a float",  "a double",   "a text",    "a JSON value",
                                         "a list",   "a map",      "an object", "an object",
                                         "a struct", "a function", "a class",   "a value"};
        throw ConversionError(Concat(names[static_cast<int>(wanted)], " is wanted, not ", Describe()));
    }
}

bool Value::AsBool() const
{
    if (kind == Kind::Json)
    {
        return AsJson().AsBool();
    }
    Expect(Kind::Bool);
    return whole != 0;
}

int32_t Value::ConvertToInt() const
{
    // Reals arrive here truncated and saturated to 64 bits, so 2.9 gives 2, while 3000000000 or
    // 1e30 throws instead of wrapping.
    const int64_t number = AsLong();
    const auto narrow = Narrow<int32_t>(number);
    if (!narrow)
    {
        throw ConversionError(Concat(number, " does not fit an int"));
    }
    return *narrow;
}

int64_t Value::AsLong() const
{
    switch (kind)
    {
    case Kind::Int:
    case Kind::Long:
        return whole;
    case Kind::Float:
    case Kind::Double:
        return ToLong(real);
    case Kind::Json:
        return AsJson().IsNumber() ? ToLong(AsJson().AsNumber()) : AsJson().AsLong();
    default:
        // Int was handled above, so this throws for whatever gets here; the return is never
        // reached.
        Expect(Kind::Int);
        return 0;
    }
}

float Value::AsFloat() const
{
    return static_cast<float>(AsDouble());
}

double Value::ConvertToDouble() const
{
    // Float and Double were already answered inline by AsDouble, so they need no case.
    switch (kind)
    {
    case Kind::Int:
    case Kind::Long:
        return static_cast<double>(whole);
    case Kind::Json:
        return AsJson().IsNumber() ? AsJson().AsNumber() : AsJson().AsDouble();
    default:
        Expect(Kind::Double);
        return 0;
    }
}

const std::string& Value::AsText() const
{
    if (kind == Kind::Json)
    {
        // Reads the stored Json directly: AsJson returns a copy, and a reference must not point
        // into a temporary.
        return static_cast<const Json*>(held.get())->AsText();
    }
    Expect(Kind::Text);
    return *static_cast<const std::string*>(held.get());
}

Json Value::AsJson() const
{
    switch (kind)
    {
    case Kind::Nothing:
        return {};
    case Kind::Bool:
        return AsBool();
    case Kind::Int:
        return AsInt();
    case Kind::Long:
        return whole;
    case Kind::Float:
    case Kind::Double:
        return real;
    case Kind::Text:
        return AsText();
    case Kind::List:
    {
        Json array = Json::Array();
        for (const Value& item : AsList())
        {
            array.Append(item.AsJson());
        }
        return array;
    }
    case Kind::Map:
    {
        Json object = Json::Object();
        for (const auto& [key, item] : AsMap())
        {
            // Keys in a JSON object are texts, so a key of another kind goes in as the text of its
            // JSON form.
            object.Set(key.kind == Kind::Text ? key.AsText() : key.AsJson().ToText(), item.AsJson());
        }
        return object;
    }
    default:
        // Objects, structs, functions and classes have no JSON form and throw here.
        Expect(Kind::Json);
        return *static_cast<const Json*>(held.get());
    }
}

const Value::List& Value::AsList() const
{
    // Nothing reads as an empty list. It is static because the caller receives a reference that
    // must outlive the call.
    static const List none;
    if (kind == Kind::Nothing)
    {
        return none;
    }
    Expect(Kind::List);
    return *static_cast<const List*>(held.get());
}

const Value::Map& Value::AsMap() const
{
    static const Map none;
    if (kind == Kind::Nothing)
    {
        return none;
    }
    Expect(Kind::Map);
    return *static_cast<const Map*>(held.get());
}

std::shared_ptr<Function> Value::AsFunction() const
{
    if (kind == Kind::Nothing)
    {
        return nullptr;
    }
    Expect(Kind::Function);
    return std::static_pointer_cast<Function>(held);
}

void* Value::AsInstance(const Class* wanted) const
{
    // With the very same class no inheritance check is needed. The null test keeps an undescribed
    // object from matching an undescribed request.
    if (kind == Kind::Object && type == wanted && wanted != nullptr)
    {
        return object.Get(); // nearly always
    }
    // Must come before the null test below: whoever wants the Json itself gets the stored one,
    // even if it holds a JSON null.
    if (kind == Kind::Json && wanted == FindClass<Json>())
    {
        return held.get();
    }
    if (kind == Kind::Nothing || (kind == Kind::Json && AsJson().IsNull()))
    {
        return nullptr;
    }
    if (kind != Kind::Object && kind != Kind::Shared && kind != Kind::Copy)
    {
        if (wanted != nullptr)
        {
            throw ConversionError(Concat(wanted->GetName(), " is wanted, not ", Describe()));
        }
        // The kind is not Object here, so this throws as well; it serves the case where no wanted
        // class can be named.
        Expect(Kind::Object);
    }
    // Base classes are accepted too. The class is checked before life, so a wrong class throws
    // even when the object is gone.
    if (wanted == nullptr || type == nullptr || !type->IsA(wanted))
    {
        throw ConversionError(Concat(wanted != nullptr ? wanted->GetName() : "an undescribed class",
                                     " is wanted, not ", Describe()));
    }
    // A shared object whose life has ended reads as null although `held` still keeps its memory.
    return kind == Kind::Object ? object.Get() : IsGone() ? nullptr : held.get();
}

std::shared_ptr<void> Value::AsShared(const Class* wanted) const
{
    void* instance = AsInstance(wanted);
    if (instance == nullptr)
    {
        return nullptr;
    }
    if (kind != Kind::Object)
    {
        return held;
    }
    // An Object value owns nothing, so ownership has to come from the object itself. Only an asset
    // that some shared_ptr already owns can give it; anything else throws.
    auto* asset = dynamic_cast<Asset*>(object.Get());
    auto owner = asset != nullptr ? asset->weak_from_this().lock() : nullptr;
    if (!owner)
    {
        throw ConversionError(Concat(Describe(), " cannot be kept, only referred to"));
    }
    // Shares the owner's count but points to the instance, so the asset stays in memory as long as
    // the result does.
    return {owner, instance};
}

Object* Value::AsObject() const
{
    // A shared object gives null here even if it has a life to watch; GetLife returns that one.
    return kind == Kind::Object ? object.Get() : nullptr;
}

bool Value::IsGone() const
{
    // A Ref that was never set is not gone, only one that was set and now reads null.
    return !object.IsUnset() && !object;
}

bool operator==(const Value& a, const Value& b)
{
    // Relies on Int, Long, Float and Double standing next to each other in Type::Kind.
    const auto isNumber = [](const Value& value)
    { return value.kind >= Kind::Int && value.kind <= Kind::Double; };
    if (isNumber(a) && isNumber(b))
    {
        // Whole numbers are compared as such, because a double can't tell neighbours beyond 2^53
        // apart. Mixed pairs go through double, so an int 2 equals a double 2.0.
        const bool areWhole = a.kind <= Kind::Long && b.kind <= Kind::Long;
        return areWhole ? a.whole == b.whole : a.AsDouble() == b.AsDouble();
    }
    if (a.kind == Kind::Json || b.kind == Kind::Json)
    {
        // The kinds up to Map are compared in their JSON form, so a text equals a JSON value with
        // the same text. Later kinds are unequal to JSON without a conversion being tried.
        const auto isPlain = [](const Value& value) { return value.kind <= Kind::Map; };
        return isPlain(a) && isPlain(b) && a.AsJson() == b.AsJson();
    }
    const auto isObject = [](const Value& value)
    { return value.kind == Kind::Object || value.kind == Kind::Shared; };
    if (isObject(a) && isObject(b))
    {
        // Each is asked for as its own class, which leaves a comparison of addresses. Object and
        // Shared can thus be equal to each other.
        return a.AsInstance(a.type) == b.AsInstance(b.type);
    }
    if (a.kind != b.kind)
    {
        return false;
    }
    switch (a.kind)
    {
    case Kind::Nothing:
        return true;
    case Kind::Bool:
        return a.whole == b.whole;
    case Kind::Text:
        return a.AsText() == b.AsText();
    case Kind::List:
        return a.AsList() == b.AsList();
    case Kind::Map:
        return a.AsMap() == b.AsMap();
    case Kind::Function:
        return a.AsFunction()->IsSame(*b.AsFunction());
    case Kind::Copy:
    {
        // Without a common description the members can't be compared, so only the very same copy
        // is equal.
        if (a.type != b.type || a.type == nullptr)
        {
            return a.held == b.held;
        }
        // Members that are not stored are left out, so they can't make two structs differ.
        const auto& members = a.type->GetMembers();
        return std::all_of(members.begin(), members.end(),
                           [&](const Class::Member& member) {
                               return !member.isStored ||
                                      member.get(a.held.get()) == member.get(b.held.get());
                           });
    }
    default:
        // Class values end up here: they are equal when they name the same description.
        return a.type == b.type;
    }
}

std::string Value::Describe() const
{
    constexpr const char* names[] = {
        "nothing", "a bool", "an int",    "a long",    "a float",  "a double",   "a text",  "a JSON value",
        "a list",  "a map",  "an object", "an object", "a struct", "a function", "a class", "a value"};
    // The class name goes first, so an enumeration's value is described by its enumeration rather
    // than as an int.
    return type != nullptr ? type->GetName() : names[static_cast<int>(kind)];
}

Value Conversion<Json>::To(const Json& value)
{
    return Value::OfJson(value);
}

Json Conversion<Json>::From(const Value& value)
{
    // Accepts whatever AsJson can convert, so plain numbers, texts, lists and maps do as well as a
    // JSON value.
    return value.AsJson();
}

} // namespace Engine
