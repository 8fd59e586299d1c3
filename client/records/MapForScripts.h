#pragma once

#include "engine/core/Convert.h"

namespace Client
{

/// What scripts get for a record's map: it keeps the order of the table's cell, which a table of Lua's would
/// lose, and cannot be changed.
Engine::Value MapForScripts(std::shared_ptr<void> map, const Engine::Type& type);
[[noreturn]] void RefuseChange();

template <class Key, class Item> Engine::Value MapForScripts(const std::vector<std::pair<Key, Item>>& map)
{
    using namespace Engine;
    using Map = std::vector<std::pair<Key, Item>>;
    static constexpr ContainerAccess access{
        [](const void* self) { return static_cast<const Map*>(self)->size(); },
        [](const void* self) { return ToValue(*static_cast<const Map*>(self)); },
        nullptr,
        nullptr,
        nullptr,
        nullptr,
        [](const void* self, const Value& key)
        {
            for (const auto& [known, item] : *static_cast<const Map*>(self))
            {
                if (known == FromValue<Key>(key))
                {
                    return ToValue(item);
                }
            }
            return Value();
        },
        [](const void* self, const Value& key) { return !access.find(self, key).IsNothing(); },
        [](void*, const Value&, const Value&) { RefuseChange(); },
        [](void*, const Value&) -> bool { RefuseChange(); }};
    static const Type type{Type::Kind::Map, nullptr, &TypeOf<Item>(), &TypeOf<Key>(), &access};
    return MapForScripts(std::make_shared<Map>(map), type);
}

} // namespace Client
