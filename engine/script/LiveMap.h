#pragma once

#include "engine/core/Value.h"

namespace Engine
{

/// A map of an object or of a class, as scripts see it: they change it where it stands.
class LiveMap
{
public:
    LiveMap(Value owner, void* map, const Type& type) : owner(std::move(owner)), map(map), type(&type) {}
    /// A new map that belongs to the script.
    LiveMap(std::shared_ptr<void> map, const Type& type);

    int Count() const;
    Value Copy() const;
    /// Nothing for a missing key.
    Value Get(const Value& key) const;
    /// Nothing removes the entry.
    void Set(const Value& key, const Value& item);
    bool Has(const Value& key) const;
    bool Remove(const Value& key);
    void Clear();
    Value::List Keys() const;
    Value::List Values() const;

private:
    void* Place() const;

    Value owner;
    void* map;
    const Type* type;
};

} // namespace Engine
