#pragma once

#include "engine/core/Convert.h"

namespace TavNotification
{

/// The name under which an event carries a T. All of them stand in EventKeys.h.
template <class T> struct EventKey
{
    std::string_view name;
};

/// Values of any type by name, in the order in which they were set.
class EventData : public Engine::Object
{
public:
    /// Nothing when the poster has set no such value.
    template <class T> std::optional<T> Get(EventKey<T> key) const
    {
        const Engine::Value* value = Find(key.name);
        return value != nullptr && !value->IsNothing() ? std::optional<T>(Engine::FromValue<T>(*value))
                                                       : std::nullopt;
    }

    // For the scripts, which name keys by text.
    Engine::Value GetValue(std::string_view key) const;
    void SetValue(std::string_view key, Engine::Value value);
    bool Has(std::string_view key) const { return Find(key) != nullptr; }
    void Remove(std::string_view key);
    void Clear() { entries.clear(); }
    int GetCount() const { return static_cast<int>(entries.size()); }
    /// By those of another event, or by a script's table.
    void Replace(const Engine::Value& data);

private:
    const Engine::Value* Find(std::string_view key) const;

    std::vector<std::pair<std::string, Engine::Value>> entries; // a handful: a walk beats a map
};

/// What a posted event tells its handlers. It belongs to the poster, who may clear it and post it again.
///
///     NotificationCenter::GetInstance().Announce(Events::ACTOR_IS_BIRTH,
///                                                TavEventArgs().Set(EventKeys::ActorId, actor.ActorId));
class TavEventArgs : public Engine::Object
{
public:
    template <class T> TavEventArgs& Set(EventKey<T> key, const std::type_identity_t<T>& value)
    {
        Data.SetValue(key.name, Engine::ToValue(value));
        return *this;
    }

    EventData Data;
};

} // namespace TavNotification
