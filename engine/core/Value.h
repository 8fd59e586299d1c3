#pragma once

#include "engine/core/Ref.h"

namespace Engine
{

class Class;
class Function;
class Json;
class Value;

/// How scripts read and change a list or a map where it stands. Positions are checked by the caller.
struct ContainerAccess
{
    size_t (*size)(const void* container);
    Value (*copy)(const void* container);
    // Of a list.
    Value (*get)(const void* container, size_t index);
    void (*set)(void* container, size_t index, const Value& item);
    void (*insert)(void* container, size_t index, const Value& item);
    void (*erase)(void* container, size_t index);
    // Of a map. A missing key reads as nothing.
    Value (*find)(const void* container, const Value& key);
    bool (*has)(const void* container, const Value& key);
    void (*put)(void* container, const Value& key, const Value& item);
    bool (*remove)(void* container, const Value& key);
};

/// What a described field, parameter or result takes.
struct Type
{
    enum class Kind : uint8_t
    {
        Nothing,
        Bool,
        Int, // also every enumeration
        Long,
        Float,
        Double,
        Text,
        Json,
        List,
        Map,
        Object, // referred to, never owned: nodes and components
        Shared, // kept alive by whoever has it: assets, data objects
        Copy,   // a plain struct, passed as a copy
        Function,
        Class,
        Any
    };

    Kind kind = Kind::Nothing;
    const Class* (*getClass)() = nullptr; // of an object, a struct or an enumeration; null when not described
    const Type* element = nullptr;        // of a list's items or a map's values
    const Type* key = nullptr;            // of a map
    const ContainerAccess* access = nullptr;
};

/// A value that does not have the wanted type; says both.
class ConversionError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

/// What carries data between class descriptions and their readers: content, clones and scripts.
class Value
{
public:
    using List = std::vector<Value>;
    using Map = std::vector<std::pair<Value, Value>>; // in order

    Value() = default;

    static Value OfBool(bool value) { return {Type::Kind::Bool, int64_t(value)}; }
    static Value OfInt(int32_t value, const Class* enumeration = nullptr)
    {
        return {Type::Kind::Int, int64_t(value), enumeration};
    }
    static Value OfLong(int64_t value) { return {Type::Kind::Long, value}; }
    static Value OfFloat(float value) { return {Type::Kind::Float, double(value)}; }
    static Value OfDouble(double value) { return {Type::Kind::Double, value}; }
    static Value OfText(std::string value);
    static Value OfJson(const Json& value);
    static Value OfList(List items);
    static Value OfMap(Map entries);
    /// Of the object's own class, or of the `declared` one where its own has no description.
    static Value OfObject(Object* object, const Class* declared = nullptr);
    /// `life` is the same object where it can end before its memory does (an asset that is unloaded).
    static Value OfShared(std::shared_ptr<void> object, const Class* type, Object* life = nullptr);
    static Value OfCopy(std::shared_ptr<void> copy, const Class* type);
    static Value OfFunction(std::shared_ptr<Function> function);
    static Value OfClass(const Class* type);

    Type::Kind GetKind() const { return kind; }
    bool IsNothing() const { return kind == Type::Kind::Nothing; }
    /// Of objects, structs, enumerations, and the class itself for a value that is one.
    const Class* GetClass() const { return type; }

    // Reads convert between numbers where nothing is lost but fractions; anything else throws
    // ConversionError.
    bool AsBool() const;
    int32_t AsInt() const { return kind == Type::Kind::Int ? static_cast<int32_t>(whole) : ConvertToInt(); }
    int64_t AsLong() const;
    float AsFloat() const;
    double AsDouble() const
    {
        return kind == Type::Kind::Float || kind == Type::Kind::Double ? real : ConvertToDouble();
    }
    const std::string& AsText() const;
    Json AsJson() const;
    const List& AsList() const;
    const Map& AsMap() const;
    std::shared_ptr<Function> AsFunction() const; // nothing gives none
    /// The instance behind an object, shared object or struct, checked to be a `wanted`. Null for nothing
    /// and for an object that is gone.
    void* AsInstance(const Class* wanted) const;
    std::shared_ptr<void> AsShared(const Class* wanted) const;
    Object* AsObject() const;
    /// The object, or the one that a shared object's life hangs on.
    Object* GetLife() const { return object.Get(); }
    /// An object that was there once and has been destroyed, returned to a pool or unloaded.
    bool IsGone() const;

    /// Equal numbers whatever their kind, equal texts, lists, maps, JSON values and structs; the same object.
    friend bool operator==(const Value& a, const Value& b);

    /// For messages: the kind, or the class's name.
    std::string Describe() const;

private:
    Value(Type::Kind kind, int64_t whole, const Class* type = nullptr) : kind(kind), whole(whole), type(type)
    {
    }
    Value(Type::Kind kind, double real) : kind(kind), real(real) {}
    void Expect(Type::Kind wanted) const;
    int32_t ConvertToInt() const;
    double ConvertToDouble() const;

    Type::Kind kind = Type::Kind::Nothing;
    union
    {
        int64_t whole = 0;
        double real;
    };
    const Class* type = nullptr;
    Ref<Object> object;
    std::shared_ptr<void> held;
};

/// A function as a value: a script's function, or one of ours handed to a script.
class Function
{
public:
    virtual ~Function() = default;
    /// `result` is what the caller takes: a script's table can stand for several kinds.
    virtual Value Call(std::span<const Value> arguments, const Type* result = nullptr) = 0;
    /// Its receiver or its script state is gone: callers skip it.
    virtual bool IsGone() const { return false; }
    /// The same function on the same receiver, so that a subscription can be taken back.
    virtual bool IsSame(const Function& other) const { return this == &other; }
};

} // namespace Engine
