/*
 * Carries C++ values into a Value and back. ToValue, FromValue and TypeOf pick a Conversion
 * specialisation at compile time, whose To packs, From unpacks and GetType describes; containers,
 * optionals and functions come back to these three for what they hold. Lists and maps also supply
 * a table of functions that work on the container in place. Objects are referred to, other structs
 * are copied. Described functions and native callbacks unpack their parameters through Argument.
 */
#pragma once

#include "engine/core/Asset.h"
#include "engine/core/Value.h"

namespace Engine
{

const Class* FindClass(const std::type_info& type);
[[noreturn]] void ThrowMissingObject(const std::type_info& type);

/// The description of T, or null when it has none.
template <class T> const Class* FindClass()
{
    // Looked up once per T and kept, null included: a T asked for before it is registered stays
    // without a description here.
    static const Class* const found = FindClass(typeid(T));
    return found;
}

/// How one C++ type goes into a Value and comes out again. Add a specialisation for a new kind of container,
/// never for a class of the game: those are described.
template <class T> struct Conversion;

template <class T> const Type& TypeOf()
{
    // One Type per T for the whole run, so list and map types can point at those of their items: a
    // vector<vector<int>> points at vector<int>, and that at int.
    static const Type type = Conversion<T>::GetType();
    return type;
}

template <class T> Value ToValue(const T& value)
{
    return Conversion<std::remove_cv_t<T>>::To(value);
}
// Not a template, so it wins for a literal such as "door", for which the template would deduce
// char[5] and find no Conversion.
inline Value ToValue(const char* text)
{
    return Value::OfText(text);
}

// T has to be named by the caller. For string_view and const char* the result points into the
// value, which must outlive it.
template <class T> T FromValue(const Value& value)
{
    return Conversion<std::remove_cv_t<T>>::From(value);
}

namespace Detail
{

template <class T>
concept Scalar = std::is_arithmetic_v<T>;
template <class T>
concept ObjectClass = std::is_class_v<T> && std::is_base_of_v<Object, T>;

template <class T> constexpr Type::Kind ScalarKind()
{
    if constexpr (std::is_same_v<T, bool>)
    {
        return Type::Kind::Bool;
    }
    else if constexpr (std::is_same_v<T, float>)
    {
        return Type::Kind::Float;
    }
    else if constexpr (std::is_floating_point_v<T>)
    {
        return Type::Kind::Double;
    }
    else
    {
        // uint32_t has four bytes but does not fit an int: 4000000000 would turn negative, so it
        // travels as a Long. Smaller integers, char included, go as Int.
        return sizeof(T) > 4 || std::is_same_v<T, uint32_t> ? Type::Kind::Long : Type::Kind::Int;
    }
}

} // namespace Detail

template <Detail::Scalar T> struct Conversion<T>
{
    static Type GetType() { return {Detail::ScalarKind<T>()}; }
    static Value To(T value)
    {
        constexpr auto kind = Detail::ScalarKind<T>();
        if constexpr (kind == Type::Kind::Bool)
        {
            return Value::OfBool(value);
        }
        else if constexpr (kind == Type::Kind::Float)
        {
            return Value::OfFloat(value);
        }
        else if constexpr (kind == Type::Kind::Double)
        {
            return Value::OfDouble(value);
        }
        else if constexpr (kind == Type::Kind::Long)
        {
            // A uint64_t above the int64_t range turns negative here; the cast in From gives the
            // same number back.
            return Value::OfLong(static_cast<int64_t>(value));
        }
        else
        {
            return Value::OfInt(value);
        }
    }
    static T From(const Value& value)
    {
        constexpr auto kind = Detail::ScalarKind<T>();
        if constexpr (kind == Type::Kind::Bool)
        {
            return value.AsBool();
        }
        else if constexpr (kind == Type::Kind::Float)
        {
            return value.AsFloat();
        }
        else if constexpr (kind == Type::Kind::Double)
        {
            return value.AsDouble();
        }
        else if constexpr (kind == Type::Kind::Long)
        {
            return static_cast<T>(value.AsLong());
        }
        else
        {
            // Narrower types keep the low bits: as a uint8_t, 300 comes out as 44.
            return static_cast<T>(value.AsInt());
        }
    }
};

template <class T>
requires std::is_enum_v<T>
struct Conversion<T>
{
    // Holds the address of FindClass, not its answer, so a Type can be built before the class is
    // registered.
    static Type GetType() { return {Type::Kind::Int, &FindClass<T>}; }
    static Value To(T value) { return Value::OfInt(static_cast<int32_t>(value), FindClass<T>()); }
    static T From(const Value& value) { return static_cast<T>(value.AsInt()); }
};

template <> struct Conversion<std::string>
{
    static Type GetType() { return {Type::Kind::Text}; }
    static Value To(const std::string& value) { return Value::OfText(value); }
    static std::string From(const Value& value) { return value.AsText(); }
};

/// The view lives as long as the value: for parameters only.
template <> struct Conversion<std::string_view>
{
    static Type GetType() { return {Type::Kind::Text}; }
    static Value To(std::string_view value) { return Value::OfText(std::string(value)); }
    static std::string_view From(const Value& value) { return value.AsText(); }
};

template <> struct Conversion<const char*>
{
    static Type GetType() { return {Type::Kind::Text}; }
    static Value To(const char* value) { return Value::OfText(value); }
    static const char* From(const Value& value) { return value.AsText().c_str(); }
};

template <> struct Conversion<std::filesystem::path>
{
    static Type GetType() { return {Type::Kind::Text}; }
    static Value To(const std::filesystem::path& value) { return Value::OfText(value.string()); }
    static std::filesystem::path From(const Value& value) { return value.AsText(); }
};

template <> struct Conversion<Json>
{
    static Type GetType() { return {Type::Kind::Json}; }
    static Value To(const Json& value);
    static Json From(const Value& value);
};

template <> struct Conversion<Value>
{
    static Type GetType() { return {Type::Kind::Any}; }
    static Value To(const Value& value) { return value; }
    static Value From(const Value& value) { return value; }
};

// A full specialisation, chosen over the one for T* below, whose To demands an Object.
template <> struct Conversion<const Class*>
{
    static Type GetType() { return {Type::Kind::Class}; }
    static Value To(const Class* value) { return Value::OfClass(value); }
    static const Class* From(const Value& value)
    {
        if (value.GetKind() != Type::Kind::Class && !value.IsNothing())
        {
            throw ConversionError("a class is wanted, not " + value.Describe());
        }
        return value.GetClass();
    }
};

template <class T> struct Conversion<T*>
{
    static Type GetType() { return {Type::Kind::Object, &FindClass<std::remove_const_t<T>>}; }
    static Value To(T* value)
    {
        // Checked in To only, so a pointer to a plain struct can still be taken out of a value, as
        // a parameter, just not put into one.
        static_assert(std::is_base_of_v<Object, T>,
                      "a plain pointer could dangle: pass an Object or a shared_ptr");
        return Value::OfObject(const_cast<std::remove_const_t<T>*>(value),
                               FindClass<std::remove_const_t<T>>());
    }
    static T* From(const Value& value)
    {
        return static_cast<T*>(value.AsInstance(FindClass<std::remove_const_t<T>>()));
    }
};

// GetType is inherited from T*, so a T*, a Ref<T> and a Link<T> have the same Type; only packing
// and unpacking differ.
template <class T> struct Conversion<Ref<T>> : Conversion<T*>
{
    static Value To(const Ref<T>& value) { return Conversion<T*>::To(value.Get()); }
    static Ref<T> From(const Value& value) { return Conversion<T*>::From(value); }
};

template <class T> struct Conversion<Link<T>> : Conversion<T*>
{
    static Value To(const Link<T>& value) { return Conversion<T*>::To(value.Get()); }
    static Link<T> From(const Value& value) { return Conversion<T*>::From(value); }
};

template <class T> struct Conversion<std::shared_ptr<T>>
{
    using Plain = std::remove_const_t<T>;
    static Type GetType() { return {Type::Kind::Shared, &FindClass<Plain>}; }
    static Value To(const std::shared_ptr<T>& value)
    {
        if (!value)
        {
            return {};
        }
        const Class* type = nullptr;
        // With a virtual function in T, typeid gives the class the object really has: a
        // shared_ptr<Shape> that holds a Circle goes in as Circle. If that class has no
        // description, the one of Plain is used.
        if constexpr (std::is_polymorphic_v<T>)
        {
            const T& instance = *value;
            type = FindClass(typeid(instance));
        }
        Object* life = nullptr;
        if constexpr (std::is_base_of_v<Object, Plain>)
        {
            life = const_cast<Plain*>(value.get());
        }
        return Value::OfShared(std::const_pointer_cast<Plain>(value),
                               type != nullptr ? type : FindClass<Plain>(), life);
    }
    static std::shared_ptr<T> From(const Value& value)
    {
        // static_pointer_cast shares ownership with what AsShared gives, so the result keeps the
        // instance alive by itself.
        return std::static_pointer_cast<T>(value.AsShared(FindClass<Plain>()));
    }
};

template <class T> struct Conversion<Held<T>> : Conversion<std::shared_ptr<T>>
{
    static Value To(const Held<T>& value) { return Conversion<std::shared_ptr<T>>::To(value.Share()); }
    static Held<T> From(const Value& value) { return Conversion<std::shared_ptr<T>>::From(value); }
};

template <class T> struct Conversion<std::optional<T>>
{
    static Type GetType() { return TypeOf<T>(); }
    static Value To(const std::optional<T>& value) { return value ? ToValue(*value) : Value(); }
    static std::optional<T> From(const Value& value)
    {
        // Tested first, as T's own From may throw on an empty value: the one for a plain struct
        // does.
        return value.IsNothing() ? std::nullopt : std::optional<T>(FromValue<T>(value));
    }
};

namespace Detail
{

// One table per container type, filled by position: size, whole copy, get, set, insert, erase,
// then four that only maps have. The lambdas capture nothing and so turn into plain function
// pointers. Nothing here checks an index: it must be below size(), or for the insert at most
// size().
template <class Container, class Item> const ContainerAccess* AccessList()
{
    static constexpr ContainerAccess access{
        [](const void* list) { return static_cast<const Container*>(list)->size(); },
        [](const void* list) { return ToValue(*static_cast<const Container*>(list)); },
        [](const void* list, size_t index)
        { return ToValue<Item>((*static_cast<const Container*>(list))[index]); },
        [](void* list, size_t index, const Value& item)
        { (*static_cast<Container*>(list))[index] = FromValue<Item>(item); },
        [](void* list, size_t index, const Value& item)
        {
            auto& items = *static_cast<Container*>(list);
            // std::array has no erase, so for it this branch is dropped at compile time and the
            // call throws instead.
            if constexpr (requires { items.erase(items.begin()); })
            {
                items.insert(items.begin() + static_cast<ptrdiff_t>(index), FromValue<Item>(item));
            }
            else
            {
                throw ConversionError("this list keeps its length");
            }
        },
        [](void* list, size_t index)
        {
            auto& items = *static_cast<Container*>(list);
            if constexpr (requires { items.erase(items.begin()); })
            {
                items.erase(items.begin() + static_cast<ptrdiff_t>(index));
            }
            else
            {
                throw ConversionError("this list keeps its length");
            }
        },
        nullptr,
        nullptr,
        nullptr,
        nullptr};
    return &access;
}

/// Where a key stands. A list of pairs is a map that keeps its order.
template <class Container, class Key> auto FindEntry(Container& entries, const Key& key)
{
    // Maps bring their own find. A vector of pairs has none and is searched from the front, so of
    // equal keys the first counts.
    if constexpr (requires { entries.find(key); })
    {
        return entries.find(key);
    }
    else
    {
        return std::ranges::find_if(entries, [&key](const auto& entry) { return entry.first == key; });
    }
}

template <class Container, class Key, class Item> const ContainerAccess* AccessMap()
{
    static constexpr ContainerAccess access{
        [](const void* map) { return static_cast<const Container*>(map)->size(); },
        [](const void* map) { return ToValue(*static_cast<const Container*>(map)); },
        nullptr,
        nullptr,
        nullptr,
        nullptr,
        [](const void* map, const Value& key)
        {
            const auto& entries = *static_cast<const Container*>(map);
            const auto found = FindEntry(entries, FromValue<Key>(key));
            // An absent key gives an empty value, as may a key that stands for one; the next
            // function tells them apart.
            return found != entries.end() ? ToValue<Item>(found->second) : Value();
        },
        [](const void* map, const Value& key)
        {
            const auto& entries = *static_cast<const Container*>(map);
            return FindEntry(entries, FromValue<Key>(key)) != entries.end();
        },
        [](void* map, const Value& key, const Value& item)
        {
            auto& entries = *static_cast<Container*>(map);
            const auto found = FindEntry(entries, FromValue<Key>(key));
            if (found != entries.end())
            {
                found->second = FromValue<Item>(item);
            }
            else
            {
                // An insert with a position is what vectors and maps share. A vector gets the new
                // entry at its end, so order is kept; for std::map and std::unordered_map the
                // position is only a hint.
                entries.insert(entries.end(), {FromValue<Key>(key), FromValue<Item>(item)});
            }
        },
        [](void* map, const Value& key)
        {
            auto& entries = *static_cast<Container*>(map);
            const auto found = FindEntry(entries, FromValue<Key>(key));
            const bool isThere = found != entries.end();
            if (isThere)
            {
                entries.erase(found);
            }
            return isThere;
        }};
    return &access;
}

template <class Container, class Item> struct ListConversion
{
    static Type GetType()
    {
        const ContainerAccess* access = nullptr;
        // A std::set cannot be indexed: its Type carries no access table, and it goes in and out
        // as a whole.
        if constexpr (requires(Container & items) { items[0]; })
        {
            access = AccessList<Container, Item>();
        }
        return {Type::Kind::List, nullptr, &TypeOf<Item>(), nullptr, access};
    }
    static Value To(const Container& values)
    {
        Value::List items;
        items.reserve(values.size());
        for (const auto& value : values)
        {
            items.push_back(ToValue<Item>(value));
        }
        return Value::OfList(std::move(items));
    }
    static Container From(const Value& value)
    {
        Container values;
        // The container decides how items go in: a vector takes push_back, a set insert, an array
        // assignment by index. A set drops repeats, so [1, 1, 2] becomes {1, 2}.
        if constexpr (requires { values.push_back(std::declval<Item>()); })
        {
            for (const Value& item : value.AsList())
            {
                values.push_back(FromValue<Item>(item));
            }
        }
        else if constexpr (requires { values.insert(std::declval<Item>()); })
        {
            for (const Value& item : value.AsList())
            {
                values.insert(FromValue<Item>(item));
            }
        }
        else // a fixed size: it must fit exactly
        {
            const auto& items = value.AsList();
            // An array has its length before it is filled: for std::array<float, 3> a list of 2
            // throws. Equal sizes also mean that each element is written below, none left
            // uninitialised.
            if (items.size() != values.size())
            {
                throw ConversionError("a list of " + std::to_string(values.size()) +
                                      " items is wanted, not of " + std::to_string(items.size()));
            }
            for (size_t i = 0; i < items.size(); ++i)
            {
                values[i] = FromValue<Item>(items[i]);
            }
        }
        return values;
    }
};

template <class Container, class Key, class Item> struct MapConversion
{
    static Type GetType()
    {
        return {Type::Kind::Map, nullptr, &TypeOf<Item>(), &TypeOf<Key>(), AccessMap<Container, Key, Item>()};
    }
    static Value To(const Container& values)
    {
        // Entries are appended in the order of the walk, so a vector of pairs keeps its order; a
        // std::map comes out sorted by key, a std::unordered_map in no set order.
        Value::Map entries;
        entries.reserve(values.size());
        for (const auto& [key, value] : values)
        {
            entries.emplace_back(ToValue<Key>(key), ToValue<Item>(value));
        }
        return Value::OfMap(std::move(entries));
    }
    static Container From(const Value& value)
    {
        Container values;
        for (const auto& [key, item] : value.AsMap())
        {
            // With a key given twice, a std::map or std::unordered_map keeps the first entry,
            // since insert does not overwrite; a vector of pairs keeps both.
            values.insert(values.end(), {FromValue<Key>(key), FromValue<Item>(item)});
        }
        return values;
    }
};

} // namespace Detail

template <class T> struct Conversion<std::vector<T>> : Detail::ListConversion<std::vector<T>, T>
{
};
template <class T, size_t N> struct Conversion<std::array<T, N>> : Detail::ListConversion<std::array<T, N>, T>
{
};
template <class T> struct Conversion<std::set<T>> : Detail::ListConversion<std::set<T>, T>
{
};
// More specialised than vector<T>, so the compiler picks this one, and a vector of pairs is a Map,
// not a List.
template <class K, class T>
struct Conversion<std::vector<std::pair<K, T>>> : Detail::MapConversion<std::vector<std::pair<K, T>>, K, T>
{
};
template <class K, class T> struct Conversion<std::map<K, T>> : Detail::MapConversion<std::map<K, T>, K, T>
{
};
template <class K, class T>
struct Conversion<std::unordered_map<K, T>> : Detail::MapConversion<std::unordered_map<K, T>, K, T>
{
};

/// A parameter of a described function: holds what came out of the value while the call runs.
template <class P> struct Argument
{
    using Plain = std::remove_cvref_t<P>;
    // Holds the converted value itself, so a function that takes a non-const reference to a struct
    // changes this copy, not the caller's.
    Plain value;
    explicit Argument(const Value& from) : value(FromValue<Plain>(from)) {}
    operator Plain&() { return value; }
};
// For Actor& or const Actor&: an Object is not copied, so the pointer is unpacked and the function
// gets the object itself.
template <class P>
requires(std::is_reference_v<P>&& Detail::ObjectClass<std::remove_cvref_t<P>>) struct Argument<P>
{
    using Plain = std::remove_cvref_t<P>;
    Plain* value;
    explicit Argument(const Value& from) : value(FromValue<Plain*>(from))
    {
        // A reference cannot be null, so a missing object ends here, before the function runs.
        if (value == nullptr)
        {
            ThrowMissingObject(typeid(Plain));
        }
    }
    operator Plain&() { return *value; }
};

template <class Signature> struct NativeFunction;
template <class Result, class... Arguments> struct NativeFunction<Result(Arguments...)> : Function
{
    std::function<Result(Arguments...)> function;

    explicit NativeFunction(std::function<Result(Arguments...)> function) : function(std::move(function)) {}
    Value Call(std::span<const Value> values, const Type*) override
    {
        return Call(values, std::index_sequence_for<Arguments...>());
    }
    // Missing values are replaced by an empty one and surplus ones ignored: a function of two
    // parameters called with one value gets an empty value converted for its second.
    template <size_t... I> Value Call(std::span<const Value> values, std::index_sequence<I...>)
    {
        static const Value nothing{};
        if constexpr (std::is_void_v<Result>)
        {
            // The Argument temporaries live until the whole call is over, so references into them
            // hold while the function runs.
            function(Argument<Arguments>(I < values.size() ? values[I] : nothing)...);
            return {};
        }
        else
        {
            // The result is packed in the same expression, while the arguments still live, so a
            // function may return a reference to one of them.
            return ToValue(function(Argument<Arguments>(I < values.size() ? values[I] : nothing)...));
        }
    }
};

template <class Result, class... Arguments> struct Conversion<std::function<Result(Arguments...)>>
{
    using Callable = std::function<Result(Arguments...)>;
    static Type GetType() { return {Type::Kind::Function}; }
    static Value To(const Callable& value)
    {
        return value ? Value::OfFunction(std::make_shared<NativeFunction<Result(Arguments...)>>(value))
                     : Value();
    }
    static Callable From(const Value& value)
    {
        auto function = value.AsFunction();
        if (!function)
        {
            return {};
        }
        // Captures the shared function, so the std::function keeps it alive. A C++ function that
        // went in through To comes out wrapped: a call packs its arguments and NativeFunction
        // unpacks them again.
        return [function](Arguments... arguments) -> Result
        {
            const std::array<Value, sizeof...(Arguments)> values{ToValue(arguments)...};
            if constexpr (std::is_void_v<Result>)
            {
                function->Call(values);
            }
            else
            {
                return FromValue<Result>(function->Call(values, &TypeOf<Result>()));
            }
        };
    }
};

/// Everything else: a plain struct, passed as a copy.
template <class T>
requires(std::is_class_v<T> && !Detail::ObjectClass<T>) struct Conversion<T>
{
    // Strings, containers and pointers have specialisations of their own, which win over this one,
    // so what arrives here is a struct without one.
    static Type GetType() { return {Type::Kind::Copy, &FindClass<T>}; }
    static Value To(const T& value) { return Value::OfCopy(std::make_shared<T>(value), FindClass<T>()); }
    static T From(const Value& value)
    {
        const void* instance = value.AsInstance(FindClass<T>());
        if (instance == nullptr)
        {
            ThrowMissingObject(typeid(T));
        }
        return *static_cast<const T*>(instance);
    }
};

/// An Object returned or passed by reference is referred to, not copied.
template <Detail::ObjectClass T> struct Conversion<T>
{
    // Shares the Type of T*. There is no From: an Object parameter is taken by pointer or, through
    // Argument, by reference.
    static Type GetType() { return Conversion<T*>::GetType(); }
    static Value To(const T& value) { return Conversion<const T*>::To(&value); }
};

} // namespace Engine
