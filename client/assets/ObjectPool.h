#pragma once

#include "client/assets/BattlePool.h"
#include "engine/core/Object.h"
#include "engine/scene/Time.h"

namespace Client
{

/// Base of the plain objects that pools keep: skill effects, buffs.
class PooledObject : public Engine::Object
{
private:
    template <class T> friend class ObjectPool;

    int parkedIn = -1; // the frame; below 0: it is in use
};

/// Objects of one class that are used again instead of made again:
///
///     ObjectPool<SingleBuff> buffs(15, BattlePool::Wanted::OnDevice);
///     std::shared_ptr<SingleBuff> buff = buffs.Take();   …   buffs.Store(buff);
///
/// With Store() every Ref to the object reads null. It can be taken again from the next frame on, since this
/// frame may still be walking over it. Storing it twice does nothing.
template <class T> class ObjectPool final : public BattlePool
{
public:
    using BattlePool::BattlePool;

    std::shared_ptr<T> Take()
    {
        if (idle.empty() || Parked(*idle.front()).parkedIn == Engine::Time::GetFrame())
        {
            return std::make_shared<T>();
        }
        std::shared_ptr<T> object = std::move(idle.front());
        idle.erase(idle.begin());
        Parked(*object).parkedIn = -1;
        return object;
    }
    void Store(const std::shared_ptr<T>& object)
    {
        if (object && Parked(*object).parkedIn < 0)
        {
            Parked(*object).EndUse();
            Parked(*object).parkedIn = Engine::Time::GetFrame();
            idle.push_back(object);
        }
    }
    size_t CountIdle() const { return idle.size(); }

    void Preload(size_t count) override
    {
        Clear();
        for (size_t i = 0; i < count; ++i)
        {
            idle.push_back(std::make_shared<T>());
            Parked(*idle.back()).parkedIn = Engine::Time::GetFrame() - 1;
        }
    }
    void Clear() override { idle.clear(); }

private:
    static PooledObject& Parked(T& object) { return object; }

    std::vector<std::shared_ptr<T>> idle; // the one that waits longest first
};

/// Lists and other values that keep their memory between uses. They are moved in and out, so nobody can give
/// one back twice.
template <class T> class ValuePool final : public BattlePool
{
public:
    /// `room` is what a new list has place for. `reset` makes a value like new; none: clear().
    explicit ValuePool(size_t preload = 0, size_t room = 0, void (*reset)(T&) = nullptr)
        : BattlePool(preload), room(room), reset(reset)
    {
    }

    T Take()
    {
        if (idle.empty())
        {
            return Make();
        }
        T value = std::move(idle.back());
        idle.pop_back();
        return value;
    }
    void Store(T&& value)
    {
        Reset(value);
        idle.push_back(std::move(value));
    }
    size_t CountIdle() const { return idle.size(); }

    void Preload(size_t count) override
    {
        Clear();
        for (size_t i = 0; i < count; ++i)
        {
            idle.push_back(Make());
        }
    }
    void Clear() override { idle.clear(); }

private:
    T Make()
    {
        T value{};
        if constexpr (requires { value.reserve(room); })
        {
            value.reserve(room);
        }
        if (reset != nullptr)
        {
            reset(value);
        }
        return value;
    }
    void Reset(T& value)
    {
        if (reset != nullptr)
        {
            reset(value);
        }
        else if constexpr (requires { value.clear(); })
        {
            value.clear();
        }
    }

    std::vector<T> idle;
    size_t room;
    void (*reset)(T&);
};

} // namespace Client
