/*
 * Stores an event's details as pairs of key and value and opens them to scripts. Find() searches
 * the pairs one by one, and SetValue() overwrites a key that is there, so that none occurs twice.
 * A script that assigns `Data` goes through Replace(), which copies the contents into the existing
 * EventData.
 */
#include "client/base/TavEventArgs.h"
#include "engine/core/Describe.h"

namespace TavNotification
{

// The pointer holds only until `entries` changes.
const Engine::Value* EventData::Find(std::string_view key) const
{
    const auto found =
        std::find_if(entries.begin(), entries.end(), [key](const auto& entry) { return entry.first == key; });
    return found == entries.end() ? nullptr : &found->second;
}

Engine::Value EventData::GetValue(std::string_view key) const
{
    const Engine::Value* value = Find(key);
    // A missing key reads like one that holds an empty value; Find() tells them apart.
    return value == nullptr ? Engine::Value() : *value;
}

void EventData::SetValue(std::string_view key, Engine::Value value)
{
    if (const Engine::Value* old = Find(key))
    {
        *const_cast<Engine::Value*>(old) = std::move(value);
        return;
    }
    entries.reserve(4); // few events tell more
    entries.emplace_back(key, std::move(value));
}

void EventData::Replace(const Engine::Value& data)
{
    if (const auto* other = dynamic_cast<const EventData*>(data.AsObject()))
    {
        entries = std::vector(other->entries);
        return;
    }
    const bool isEmpty = data.GetKind() == Engine::Type::Kind::List && data.AsList().empty(); // {} is either
    // Taken out before Clear(), so that the old entries stay until the new ones are at hand.
    const Engine::Value::Map values = isEmpty ? Engine::Value::Map() : data.AsMap();
    Clear();
    for (const auto& [key, value] : values)
    {
        SetValue(key.AsText(), value);
    }
}

void EventData::Remove(std::string_view key)
{
    std::erase_if(entries, [key](const auto& entry) { return entry.first == key; });
}

} // namespace TavNotification

DESCRIBE(TavNotification::EventData, Engine::Object)
{
    Indexer(&Self::GetValue, &Self::SetValue);
    // Shares the indexer's setter, so a key that is there is overwritten and not refused.
    Method("Add", &Self::SetValue);
    Method("ContainsKey", &Self::Has);
    Method("Remove", &Self::Remove);
    Method("Clear", &Self::Clear);
    Property("Count", &Self::GetCount);
}

DESCRIBE(TavNotification::TavEventArgs, Engine::Object)
{
    Constructor<>();
    Property(
        "Data", +[](Self& self) -> const TavNotification::EventData& { return self.Data; },
        +[](Self& self, const Engine::Value& data) { self.Data.Replace(data); });
}
