/*
 * Keeps a list of values for each key and the keys in the order of their first Add(). Entries lie
 * in a vector that Find() searches from the front, so keys need neither a hash nor an ordering,
 * but a lookup takes longer the more keys there are. Reading or removing an absent key throws,
 * while Add() creates it.
 */
#pragma once

#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace Client
{

/// Several values a key; the keys stay in the order in which they came.
template <class Key, class Value> class ABMultimap
{
public:
    void Add(const Key& key, Value value)
    {
        auto found = Find(key);
        if (found == entries.end())
        {
            // The iterator must be taken anew, since insert() may move the whole vector.
            found = entries.insert(entries.end(), {key, {}});
        }
        found->second.push_back(std::move(value));
    }
    /// Throws std::out_of_range for a key that is not there.
    const std::vector<Value>& operator[](const Key& key) const
    {
        // Find() is not const because Add() and RemoveKey() change what it finds; it changes
        // nothing itself, so const methods can share it through the cast.
        const auto found = const_cast<ABMultimap*>(this)->Find(key);
        if (found == entries.end())
        {
            throw std::out_of_range(Engine::Concat("there is no key ", key));
        }
        return found->second;
    }
    bool ContainsKey(const Key& key) const
    {
        return const_cast<ABMultimap*>(this)->Find(key) != entries.end();
    }
    bool RemoveKey(const Key& key)
    {
        const auto found = Find(key);
        Engine::Log::Info(Engine::ToText(found != entries.end()));
        if (found == entries.end())
        {
            throw std::out_of_range(Engine::Concat("ABMultimap didn't contains a key named : ", key));
        }
        // Later keys move up one place: with a, b and c, removing a makes GetKeyAt(0) return b.
        entries.erase(found);
        return true;
    }
    /// The first key for 0 or less; an empty one past the last.
    Key GetKeyAt(int index) const
    {
        // Clamped before the cast, or -1 would become a huge place and give an empty key instead
        // of the first.
        const size_t place = static_cast<size_t>(std::max(index, 0));
        return place < entries.size() ? entries[place].first : Key();
    }
    std::vector<Key> Keys() const
    {
        std::vector<Key> keys;
        for (const auto& entry : entries)
        {
            keys.push_back(entry.first);
        }
        return keys;
    }
    int Count() const { return static_cast<int>(entries.size()); }
    void Clear() { entries.clear(); }
    void Print() const
    {
        for (const auto& [key, values] : entries)
        {
            for (size_t i = 0; i < values.size(); ++i)
            {
                Engine::Log::Info(
                    Engine::Concat("key : ", key, ", value No.", static_cast<uint64_t>(i), " : ", values[i]));
            }
        }
    }

private:
    using Entries = std::vector<std::pair<Key, std::vector<Value>>>;

    typename Entries::iterator Find(const Key& key)
    {
        return std::find_if(entries.begin(), entries.end(),
                            [&key](const auto& entry) { return entry.first == key; });
    }

    Entries entries;
};

} // namespace Client
