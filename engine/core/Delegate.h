#pragma once

#include "engine/core/Convert.h"

namespace Engine
{

template <class Signature> class Delegate;

/// A receiver and a method, or a free function, or a function value. Comparable, so that a subscription can
/// be taken back; does nothing once its receiver is gone. Methods and free functions allocate nothing.
///
///     Delegate<void(int)>::To<&Hero::OnHit>(hero)        // Hero is an Object
template <class Result, class... Arguments> class Delegate<Result(Arguments...)>
{
public:
    Delegate() = default;
    Delegate(std::nullptr_t) {}
    explicit Delegate(std::shared_ptr<Function> function)
        : thunk(function ? &CallFunction : nullptr), function(std::move(function))
    {
    }

    template <auto Method, class Receiver> static Delegate To(Receiver& receiver)
    {
        static_assert(std::is_base_of_v<Object, Receiver>,
                      "a receiver must be an Object, or it could dangle");
        Delegate delegate;
        delegate.receiver = Holder(receiver, false);
        delegate.thunk = [](const Delegate& self, Arguments... arguments) -> Result {
            return (static_cast<Receiver*>(self.receiver.Get())->*Method)(
                std::forward<Arguments>(arguments)...);
        };
        return delegate;
    }

    /// The same, for a receiver that is still meant when it comes back from a pool: a part of the template
    /// that the caller belongs to.
    template <auto Method, class Receiver> static Delegate ToPart(Receiver& receiver)
    {
        Delegate delegate = To<Method>(receiver);
        delegate.receiver = Holder(receiver, true);
        return delegate;
    }

    template <auto FreeFunction> static Delegate To()
    {
        Delegate delegate;
        delegate.thunk = [](const Delegate&, Arguments... arguments) -> Result
        { return FreeFunction(std::forward<Arguments>(arguments)...); };
        return delegate;
    }

    explicit operator bool() const { return thunk != nullptr && !IsGone(); }
    bool IsGone() const
    {
        return function ? function->IsGone() : !receiver.IsUnset() && receiver.Get() == nullptr;
    }

    /// A delegate that is empty or whose receiver is gone gives a default result.
    Result operator()(Arguments... arguments) const
    {
        if (!*this)
        {
            return Result();
        }
        return thunk(*this, std::forward<Arguments>(arguments)...);
    }

    friend bool operator==(const Delegate& a, const Delegate& b)
    {
        if (a.function && b.function)
        {
            return a.function->IsSame(*b.function);
        }
        return !a.function && !b.function && a.thunk == b.thunk && a.receiver == b.receiver;
    }

    const std::shared_ptr<Function>& GetFunction() const { return function; }

private:
    class Holder : public Handle
    {
    public:
        Holder() = default;
        Holder(Object& object, bool outlivesPools)
            : Handle(outlivesPools ? ToLife(&object) : ToUse(&object)), outlivesPools(outlivesPools)
        {
        }
        Object* Get() const { return outlivesPools ? FindLife() : FindUse(); }
        friend bool operator==(const Holder&, const Holder&) = default;

    private:
        bool outlivesPools = false;
    };

    static Result CallFunction(const Delegate& self, Arguments... arguments)
    {
        const std::array<Value, sizeof...(Arguments)> values{ToValue(arguments)...};
        const auto callee = self.function; // it may be removed while it runs
        if constexpr (std::is_void_v<Result>)
        {
            callee->Call(values);
        }
        else
        {
            return FromValue<Result>(callee->Call(values, &TypeOf<Result>()));
        }
    }

    Holder receiver;
    Result (*thunk)(const Delegate&, Arguments...) = nullptr;
    std::shared_ptr<Function> function;
};

template <class Result, class... Arguments> struct Conversion<Delegate<Result(Arguments...)>>
{
    using Callable = Delegate<Result(Arguments...)>;
    static Type GetType() { return {Type::Kind::Function}; }
    static Value To(const Callable& value)
    {
        if (!value)
        {
            return {};
        }
        return value.GetFunction() ? Value::OfFunction(value.GetFunction())
                                   : ToValue(std::function<Result(Arguments...)>(value));
    }
    static Callable From(const Value& value) { return Callable(value.AsFunction()); }
};

} // namespace Engine
