/*
 * Lets a script read and change a C++ map where it stands, through the type-erased operations that
 * the map's Type carries. Access to the map goes through Place, which refuses it once the owner is
 * gone, and keys and items are fitted to the map's own types on the way in. Keys, Values and Clear
 * work from a copy of the map. The block at the end binds the methods to the names that scripts
 * use.
 */
#include "engine/script/LiveMap.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/script/Fit.h"

namespace Engine
{

LiveMap::LiveMap(std::shared_ptr<void> map, const Type& type)
    : owner(Value::OfShared(map, nullptr)), map(map.get()), type(&type)
{
}

void* LiveMap::Place() const
{
    if (owner.IsGone())
    {
        throw ConversionError(Concat("the ", owner.Describe(), " that held this map has been destroyed"));
    }
    return map;
}

int LiveMap::Count() const
{
    return static_cast<int>(type->access->size(Place()));
}

Value LiveMap::Copy() const
{
    return type->access->copy(Place());
}

Value LiveMap::Get(const Value& key) const
{
    // Where numbers are the keys a name is one of the map's own: Count, Keys and what else it can do.
    const auto keys = type->key->kind;
    if (key.GetKind() == Type::Kind::Text && (keys == Type::Kind::Int || keys == Type::Kind::Long))
    {
        return {};
    }
    return type->access->find(Place(), Fit(key, *type->key));
}

void LiveMap::Set(const Value& key, const Value& item)
{
    if (item.IsNothing())
    {
        Remove(key);
        return;
    }
    type->access->put(Place(), Fit(key, *type->key), Fit(item, *type->element));
}

bool LiveMap::Has(const Value& key) const
{
    return type->access->has(Place(), Fit(key, *type->key));
}

bool LiveMap::Remove(const Value& key)
{
    return type->access->remove(Place(), Fit(key, *type->key));
}

void LiveMap::Clear()
{
    // Keys returns a list of its own, so removing entries does not disturb this loop.
    for (const Value& key : Keys())
    {
        Remove(key);
    }
}

Value::List LiveMap::Keys() const
{
    Value::List keys;
    // Kept in a local so that the copy lives as long as the loop that walks it.
    const Value all = Copy();
    for (const auto& [key, item] : all.AsMap())
    {
        keys.push_back(key);
    }
    return keys;
}

Value::List LiveMap::Values() const
{
    Value::List values;
    const Value all = Copy();
    for (const auto& [key, item] : all.AsMap())
    {
        values.push_back(item);
    }
    return values;
}

} // namespace Engine

DESCRIBE(Engine::LiveMap)
{
    Property("Count", &Self::Count);
    Method("__len", &Self::Count);
    Indexer(&Self::Get, &Self::Set);
    // Add is Set under another name, so adding nothing removes the key.
    Method("Add", &Self::Set);
    Method("Remove", &Self::Remove);
    Method("ContainsKey", &Self::Has);
    Method("Clear", &Self::Clear);
    Method("Keys", &Self::Keys);
    Method("Values", &Self::Values);
    Method("ToTable", &Self::Copy);
}
