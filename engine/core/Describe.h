/*
 * Turns pointers to C++ members and functions into one uniform form that scripts and content reach
 * through values. A DESCRIBE block registers a Source of function pointers while statics are
 * initialized, and its body becomes Fill, which runs when FillClass is called with a Class. Field,
 * Method, Event and their like wrap what they are given in a Thunk, which joins a plain function
 * with the pointer it is to use, and append it to that Class. When a thunk runs, it casts the
 * object back from void*, converts the arguments, makes the call and converts the result.
 */
#pragma once

#include "engine/core/Class.h"

// A class that content or scripts can reach is described once, beside its source, after its namespace closes:
//
//     DESCRIBE(TavGamePlay::Actor, Engine::Component)
//     {
//         // Content sets it, clones copy it, scripts use it.
//         Field("ActorID", &Self::ActorID);
//         // The same, through a getter and a setter.
//         Stored("Text", &Self::GetText, &Self::SetText);
//         // Scripts only; without a setter it is read-only.
//         Property("HP", &Self::GetHp, &Self::SetHp);
//         Method("Play", &Self::Play);
//         // One line per overload; add const where it is.
//         Method<std::string(int)>("Name", &Self::Name);
//         Method("Twice", +[](Self& a, int n) { return a.ActorID * n; });
//         Static("Distance", &Self::Distance);
//         // An Engine::Event that scripts subscribe to.
//         Event("onDeath", &Self::onDeath);
//         // Made by scripts, held by shared_ptr.
//         Constructor<int, std::string>();
//         Enum<Self::States>("States", {{"StandBy", Self::States::StandBy}});
//         Constant("Count", 37);
//     }
//
// Static functions of both operands named "__add", "__sub", "__mul", "__div", "__unm", "__lt" or "__le", and
// the methods "__len" and "__tostring", are the scripts' operators.
//
// DESCRIBED; in a class opens its private members to its description.
#define DESCRIBED template <class> friend struct ::Engine::Describer

// Two steps, because ## pastes its operands as they are written: the extra call lets __COUNTER__
// become a number first, so that described and 7 give described7.
#define ENGINE_JOIN_(a, b) a##b
#define ENGINE_JOIN(a, b) ENGINE_JOIN_(a, b)

// DESCRIBE(Class) or DESCRIBE(Class, Base): the base must be described too.
#define DESCRIBE(TYPE, ...)                                                                                  \
    template <> void Engine::Describer<TYPE>::Fill();                                                        \
    static const Engine::Class::Registration ENGINE_JOIN(described, __COUNTER__)(                            \
        Engine::Describer<TYPE>::template Register<__VA_ARGS__>(#TYPE));                                     \
    template <> void Engine::Describer<TYPE>::Fill()

// A macro for each of up to 64 names.
#define ENGINE_NOTHING ()
// The preprocessor does not expand a macro inside its own expansion, so a list is walked by
// scanning the text again and again. Each level nests four calls of the one below, which makes 4 *
// 4 * 4 = 64 calls of ENGINE_SCAN_1. A list that outlasts the scans leaves an ENGINE_AGAIN () in
// the text and does not compile.
#define ENGINE_SCAN(...) ENGINE_SCAN_3(ENGINE_SCAN_3(ENGINE_SCAN_3(ENGINE_SCAN_3(__VA_ARGS__))))
#define ENGINE_SCAN_3(...) ENGINE_SCAN_2(ENGINE_SCAN_2(ENGINE_SCAN_2(ENGINE_SCAN_2(__VA_ARGS__))))
#define ENGINE_SCAN_2(...) ENGINE_SCAN_1(ENGINE_SCAN_1(ENGINE_SCAN_1(ENGINE_SCAN_1(__VA_ARGS__))))
#define ENGINE_SCAN_1(...) __VA_ARGS__
#define ENGINE_EACH(MACRO, ...) __VA_OPT__(ENGINE_SCAN(ENGINE_NEXT(MACRO, __VA_ARGS__)))
// ENGINE_NOTHING keeps the parentheses away from ENGINE_AGAIN, so that this scan does not see a
// call. For (M, A, B) the text becomes M(A) ENGINE_AGAIN () (M, B), and the next scan makes
// ENGINE_NEXT (M, B) of it. __VA_OPT__ ends the walk after the last name.
#define ENGINE_NEXT(MACRO, NAME, ...) MACRO(NAME) __VA_OPT__(ENGINE_AGAIN ENGINE_NOTHING(MACRO, __VA_ARGS__))
#define ENGINE_AGAIN() ENGINE_NEXT
// The comma behind the last entry does no harm in a braced list.
#define ENGINE_NAMED(NAME) {#NAME, Self::NAME},
// Two names with the same value would give one case label twice, which does not compile; such an
// enumeration needs DESCRIBE_ENUM_AS.
#define ENGINE_CASE(NAME) case Self::NAME:

// An enumeration of its own, with all its names: DESCRIBE_ENUM(TavGamePlay::BattleTypes, None, PVE). One that
// is left out does not compile.
#define DESCRIBE_ENUM(TYPE, ...)                                                                             \
    DESCRIBE_ENUM_AS(TYPE, ENGINE_EACH(ENGINE_NAMED, __VA_ARGS__))                                           \
    [[maybe_unused]] static void ENGINE_JOIN(checkNames, __COUNTER__)(TYPE value)                            \
    {                                                                                                        \
        using Self = TYPE;                                                                                   \
        switch (value)                                                                                       \
        {                                                                                                    \
            ENGINE_EACH(ENGINE_CASE, __VA_ARGS__)                                                            \
            break;                                                                                           \
        }                                                                                                    \
    }

// Under other names than its own: DESCRIBE_ENUM_AS(Shadows, {"Disable", Self::Off})
#define DESCRIBE_ENUM_AS(TYPE, ...)                                                                          \
    template <> void Engine::Describer<TYPE>::Fill();                                                        \
    static const Engine::Class::Registration ENGINE_JOIN(described, __COUNTER__)(                            \
        Engine::Describer<TYPE>::template Register<>(#TYPE));                                                \
    template <> void Engine::Describer<TYPE>::Fill()                                                         \
    {                                                                                                        \
        Names({__VA_ARGS__});                                                                                \
    }

namespace Engine
{

// Declared only: a pointer to an event needs no more. The full class must be known where a
// description names an event, since Subscribe uses its Handler, Add and Remove.
template <class... Arguments> class Event;

// Lives as long as one Fill; what it finds out about T goes into the Class. The pointers it stores
// are those of T or of a base of T, and objects come back as void*, so each thunk must cast to T
// first.
template <class T> struct Describer
{
    using Self = T;
    template <class E> using EnumNames = std::initializer_list<std::pair<const char*, E>>;

    explicit Describer(Class& description) : description(description) {}

    /// The body of the DESCRIBE block.
    void Fill();

    // Gathers the name, the type and function pointers without running Fill, so nothing here
    // depends on other descriptions being there already.
    template <class... Base> static Class::Source Register(const char* name)
    {
        static_assert(sizeof...(Base) <= 1, "one base");
        Class::Source source{name, &typeid(T), nullptr, &FillClass, nullptr, nullptr};
        if constexpr (sizeof...(Base) == 1)
        {
            // A function to ask later, not its result: statics of different source files are made
            // in no fixed order, so the base may not be registered yet.
            source.getBase = &FindClass<Base...>;
            static_assert((std::is_base_of_v<Base, T> && ...));
        }
        // An Object is made with a bare new, and whoever calls create takes it over. A default
        // constructor that is private does not count, even in a class that is DESCRIBED, because
        // the trait looks from outside.
        if constexpr (std::is_base_of_v<Object, T> && std::is_default_constructible_v<T> &&
                      !std::is_abstract_v<T>)
        {
            source.create = +[]() -> Object* { return new T(); };
        }
        else if constexpr (std::is_class_v<T> && std::is_default_constructible_v<T> &&
                           !std::is_base_of_v<Object, T> && !std::is_abstract_v<T>)
        {
            // The shared_ptr<void> still destroys a T, since it keeps the deleter it was made
            // with. An enumeration or a class without a default constructor gets neither function.
            source.createShared = +[]() -> std::shared_ptr<void> { return std::make_shared<T>(); };
        }
        return source;
    }

    // Owner is deduced apart from T because &Self::field has the type of the class that declares
    // the field, which may be a base. The constraint shuts out pointers to methods, which would
    // match F Owner::* too.
    template <class F, class Owner>
    requires(std::is_base_of_v<Owner, T> && !std::is_function_v<F>) void Field(const char* name,
                                                                               F Owner::*field)
    {
        // A const field gets an empty setter and so is read-only.
        AddMember(name, true, &TypeOf<std::remove_cv_t<F>>(), Thunk::Of(&GetField<F, Owner>, field),
                  std::is_const_v<F> ? Thunk() : SetFieldThunk(field));
        // The member that was just appended. For a type that has an access, locate gives the
        // address of the field in the object itself. It captures nothing: the pointer to the field
        // comes out of the getter's thunk, which has it already.
        if (description.members.back().type->access != nullptr && !std::is_const_v<F>)
        {
            description.members.back().locate = [](const Thunk& get, void* self) -> void*
            {
                // An ordinary if guards this, so it is compiled for const fields too and would
                // fail there without the const_cast, although they are not given a locate.
                return const_cast<std::remove_cv_t<F>*>(
                    &(static_cast<Owner*>(static_cast<T*>(self))->*get.Target<F Owner::*>()));
            };
        }
    }

    /// A static field.
    template <class F>
    requires(!std::is_function_v<F>) void Static(const char* name, F* field)
    {
        // Like a field of an object, except that the target is a plain pointer and self is
        // ignored.
        AddStatic(name, &TypeOf<std::remove_cv_t<F>>(), Thunk::Of(&GetStaticField<F>, field),
                  SetStaticFieldThunk(field));
        if (description.members.back().type->access != nullptr && !std::is_const_v<F>)
        {
            description.members.back().locate = [](const Thunk& get, void*) -> void*
            { return const_cast<std::remove_cv_t<F>*>(get.Target<F*>()); };
        }
    }

    // Scripts don't read an event as a value; they get two thunks, one that adds a handler and one
    // that removes it. Both expect the handler's function as the first argument.
    template <class Owner, class... Arguments>
    void Event(const char* name, ::Engine::Event<Arguments...> Owner::*event)
    {
        using Member = ::Engine::Event<Arguments...> Owner::*;
        // One body for both directions. The unary plus makes a plain function pointer of the inner
        // lambda, which is possible because Adds is a template argument and not a capture.
        const auto change = []<bool Adds>()
        {
            return +[](const Thunk& thunk, void* self, std::span<const Value> arguments) -> Value
            {
                auto& list = static_cast<Owner*>(static_cast<T*>(self))->*thunk.Target<Member>();
                Subscribe<Adds>(list, arguments[0]);
                return {};
            };
        };
        description.events.push_back({name, false, Thunk::Of(change.template operator()<true>(), event),
                                      Thunk::Of(change.template operator()<false>(), event)});
    }
    /// A static event.
    template <class... Arguments> void Event(const char* name, ::Engine::Event<Arguments...>* event)
    {
        // The event is at a fixed address, so the thunk holds a pointer to it and needs no object.
        const auto change = []<bool Adds>()
        {
            return +[](const Thunk& thunk, void*, std::span<const Value> arguments) -> Value
            {
                Subscribe<Adds>(*thunk.Target<::Engine::Event<Arguments...>*>(), arguments[0]);
                return {};
            };
        };
        description.events.push_back({name, true, Thunk::Of(change.template operator()<true>(), event),
                                      Thunk::Of(change.template operator()<false>(), event)});
    }

    // Getter and setter may be methods or plain functions that take Self& first. Without a setter
    // the member is read-only. It differs from Stored in the stored flag alone.
    template <class Getter, class Setter = std::nullptr_t>
    void Property(const char* name, Getter getter, Setter setter = nullptr)
    {
        AddProperty(name, false, getter, setter);
    }
    template <class Getter, class Setter> void Stored(const char* name, Getter getter, Setter setter)
    {
        AddProperty(name, true, getter, setter);
    }
    // Both accessors must be plain functions without a Self&, since they go through Call. The
    // getter's result gives the type of the property.
    template <class Getter, class Setter = std::nullptr_t>
    void StaticProperty(const char* name, Getter getter, Setter setter = nullptr)
    {
        Thunk set;
        if constexpr (!std::is_null_pointer_v<Setter>)
        {
            set = Call(setter).thunk;
        }
        auto get = Call(getter);
        AddStatic(name, get.result, get.thunk, set);
    }

    // Signature is the whole function type, with const where the method has it. Naming it picks
    // one overload: with Method<int() const>, &Self::Name can only mean the const one without
    // parameters.
    template <class Signature, class Owner>
    requires std::is_function_v<Signature>
    void Method(const char* name, Signature Owner::*method)
    {
        description.functions.push_back(CallMethod(method).Named(name, false));
    }
    // For functions that act as methods. Deduction does not look through a lambda's conversion to
    // a pointer, so a lambda needs the plus in front. Own may be Self or const Self; the
    // constraint keeps out functions whose first parameter is something else.
    template <class Own, class Result, class... Arguments>
    requires std::is_same_v<std::remove_const_t<Own>, Self>
    void Method(const char* name, Result (*function)(Own&, Arguments...))
    {
        description.functions.push_back(CallExtension(function).Named(name, false));
    }
    // Chosen for functions, while the overload above takes pointers to data.
    template <class Result, class... Arguments>
    void Static(const char* name, Result (*function)(Arguments...))
    {
        description.functions.push_back(Call(function).Named(name, true));
    }
    /// Scripts make it with these arguments and hold it by shared_ptr.
    template <class... Arguments> void Constructor()
    {
        // Arguments arrive by value and are passed on as named variables, so the constructor of T
        // copies from them or binds to them. A parameter that can't be copied does not fit here.
        Static(
            "new", +[](Arguments... arguments) { return std::make_shared<T>(arguments...); });
    }
    /// obj[key]; without a setter it is read-only.
    template <class Getter, class Setter = std::nullptr_t>
    void Indexer(Getter getter, Setter setter = nullptr)
    {
        // The two accessors become ordinary methods under fixed names, with the key as first
        // argument and the new value as second.
        Method("get_Item", getter);
        if constexpr (!std::is_null_pointer_v<Setter>)
        {
            Method("set_Item", setter);
        }
    }
    template <class V> void Constant(const char* name, V value)
    {
        // Converted once, when the class is filled; later changes of the variable it came from
        // don't show.
        description.constants.emplace_back(name, ToValue(value));
    }
    template <class E> void Enum(const char* name, EnumNames<E> names)
    {
        std::vector<std::pair<std::string, int>> values;
        for (const auto& [text, value] : names)
        {
            // Enumerators are kept as int, so their values must fit into one.
            values.emplace_back(text, static_cast<int>(value));
        }
        description.AddNested(name, typeid(E), std::move(values));
    }
    // For a description whose T is itself the enumeration; Enum is for one that is nested in a
    // class.
    void Names(EnumNames<T> names) requires std::is_enum_v<T>
    {
        for (const auto& [text, value] : names)
        {
            description.enumerators.emplace_back(text, static_cast<int>(value));
        }
    }

private:
    // Gives Fill the form of a plain function, so that a Source can point to it without knowing T.
    static void FillClass(Class& description) { Describer(description).Fill(); }

    template <bool Adds, class Event> static void Subscribe(Event& event, const Value& function)
    {
        // Removing builds a second handler from the function and relies on Delegate's comparison,
        // which asks IsSame when both sides have a function. The two need not be the same object.
        typename Event::Handler handler(function.AsFunction());
        if constexpr (Adds)
        {
            event.Add(std::move(handler));
        }
        else
        {
            event.Remove(handler);
        }
    }

    template <class F, class Owner>
    static Value GetField(const Thunk& thunk, void* self, std::span<const Value>)
    {
        // const is stripped so that a const int converts in the same way as an int.
        return ToValue<std::remove_cv_t<F>>(
            static_cast<Owner*>(static_cast<T*>(self))->*thunk.Target<F Owner::*>());
    }
    template <class F, class Owner> static Thunk SetFieldThunk(F Owner::*field)
    {
        // Decided at compile time, since an assignment to a const field would not compile even if
        // it were never run.
        if constexpr (std::is_const_v<F>)
        {
            return {};
        }
        else
        {
            return Thunk::Of(
                +[](const Thunk& thunk, void* self, std::span<const Value> arguments) -> Value
                {
                    static_cast<Owner*>(static_cast<T*>(self))->*thunk.Target<F Owner::*>() =
                        FromValue<F>(arguments[0]);
                    return {};
                },
                field);
        }
    }
    template <class F> static Value GetStaticField(const Thunk& thunk, void*, std::span<const Value>)
    {
        return ToValue<std::remove_cv_t<F>>(*thunk.Target<F*>());
    }
    template <class F> static Thunk SetStaticFieldThunk(F* field)
    {
        if constexpr (std::is_const_v<F>)
        {
            return {};
        }
        else
        {
            // The type given to Target has to be the one of the pointer given to Of, here F*.
            return Thunk::Of(
                +[](const Thunk& thunk, void*, std::span<const Value> arguments) -> Value
                {
                    *thunk.Target<F*>() = FromValue<F>(arguments[0]);
                    return {};
                },
                field);
        }
    }

    // Takes the call as a function and not its result, since a void result can't be passed on. A
    // void call gives an empty Value.
    template <class Result, class Callee> static Value ResultOf(Callee&& call)
    {
        if constexpr (std::is_void_v<Result>)
        {
            call();
            return {};
        }
        else
        {
            // A reference such as const std::string& is converted by the type it refers to.
            return ToValue<std::remove_cvref_t<Result>>(call());
        }
    }
    // Joins a thunk with what callers must know of its types: the bare parameter types in order,
    // and the result. The object of a method is not among the parameters.
    template <class Result, class... Arguments> static Class::Callable Callable(Thunk thunk)
    {
        Class::Callable callable{thunk, nullptr, {&TypeOf<std::remove_cvref_t<Arguments>>()...}};
        if constexpr (std::is_void_v<Result>)
        {
            // Static, because the description keeps the pointer for as long as it exists.
            static const Type nothing;
            callable.result = &nothing;
        }
        else
        {
            callable.result = &TypeOf<std::remove_cvref_t<Result>>();
        }
        return callable;
    }

    // Method is the exact pointer type, const included, because Target asks for it by that type.
    template <class Owner, class Method, class Result, class... Arguments>
    static Class::Callable MemberCallable(Method method)
    {
        static_assert(std::is_base_of_v<Owner, T>);
        return Callable<Result, Arguments...>(Thunk::Of(
            +[](const Thunk& thunk, void* self, std::span<const Value> values) -> Value
            {
                // The index sequence pairs each parameter with the value at the same place: for
                // (int, bool) the call becomes method(Argument<int>(values[0]),
                // Argument<bool>(values[1])). The caller must have brought at least that many
                // values, as nothing here counts them.
                return [&]<size_t... I>(std::index_sequence<I...>)
                {
                    // First back to T, which is what the void* stands for, then up to Owner: a
                    // base may lie at another address within the object.
                    Owner* owner = static_cast<Owner*>(static_cast<T*>(self));
                    return ResultOf<Result>(
                        [&]() -> Result
                        { return (owner->*thunk.Target<Method>())(Argument<Arguments>(values[I])...); });
                }
                (std::index_sequence_for<Arguments...>());
            },
            method));
    }
    template <class Owner, class Result, class... Arguments>
    static Class::Callable CallMethod(Result (Owner::*method)(Arguments...))
    {
        return MemberCallable<Owner, decltype(method), Result, Arguments...>(method);
    }
    // const is a part of a method's type, so const methods need an overload of their own.
    template <class Owner, class Result, class... Arguments>
    static Class::Callable CallMethod(Result (Owner::*method)(Arguments...) const)
    {
        return MemberCallable<Owner, decltype(method), Result, Arguments...>(method);
    }
    // Own is left out of the recorded parameters: the object comes through self, and values[0]
    // belongs to the second parameter of the function.
    template <class Own, class Result, class... Arguments> // Self, const or not
    static Class::Callable CallExtension(Result (*function)(Own&, Arguments...))
    {
        return Callable<Result, Arguments...>(Thunk::Of(
            +[](const Thunk& thunk, void* self, std::span<const Value> values) -> Value
            {
                return [&]<size_t... I>(std::index_sequence<I...>)
                {
                    return ResultOf<Result>(
                        [&]() -> Result
                        {
                            return thunk.Target<Result (*)(Own&, Arguments...)>()(
                                *static_cast<T*>(self), Argument<Arguments>(values[I])...);
                        });
                }
                (std::index_sequence_for<Arguments...>());
            },
            function));
    }
    // For functions without an object: self is ignored and values[0] belongs to the first
    // parameter.
    template <class Result, class... Arguments> static Class::Callable Call(Result (*function)(Arguments...))
    {
        return Callable<Result, Arguments...>(Thunk::Of(
            +[](const Thunk& thunk, void*, std::span<const Value> values) -> Value
            {
                return [&]<size_t... I>(std::index_sequence<I...>)
                {
                    return ResultOf<Result>(
                        [&]() -> Result {
                            return thunk.Target<Result (*)(Arguments...)>()(
                                Argument<Arguments>(values[I])...);
                        });
                }
                (std::index_sequence_for<Arguments...>());
            },
            function));
    }

    template <class Accessor> static Class::Callable Access(Accessor accessor)
    {
        if constexpr (std::is_member_object_pointer_v<Accessor>)
        {
            // The condition is false whenever this branch is compiled. It depends on Accessor so
            // that the error appears just for pointers to fields.
            static_assert(!std::is_member_object_pointer_v<Accessor>, "use Field");
        }
        else if constexpr (std::is_member_pointer_v<Accessor>)
        {
            return CallMethod(accessor);
        }
        else
        {
            return CallExtension(accessor);
        }
    }
    template <class Getter, class Setter>
    void AddProperty(const char* name, bool stored, Getter getter, Setter setter)
    {
        // The getter's result is recorded as the type of the property. The setter's parameter type
        // is not kept, but its thunk converts to it.
        auto get = Access(getter);
        Thunk set;
        if constexpr (!std::is_null_pointer_v<Setter>)
        {
            set = Access(setter).thunk;
        }
        AddMember(name, stored, get.result, get.thunk, set);
    }
    void AddMember(const char* name, bool stored, const Type* type, Thunk get, Thunk set)
    {
        description.members.push_back({name, type, stored, false, get, set});
    }
    void AddStatic(const char* name, const Type* type, Thunk get, Thunk set)
    {
        // The two flags are stored and static; a static member is never a stored one.
        description.members.push_back({name, type, false, true, get, set});
    }

    Class& description;
};

} // namespace Engine
