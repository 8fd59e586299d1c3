#pragma once

#include "engine/core/Convert.h"

namespace Client
{

/// What scripts get for a record's map: it keeps the order of the table's cell, which a table of Lua's would
/// lose, and cannot be changed.
Engine::Value MapForScripts(std::shared_ptr<void> map, const Engine::Type& type);
Engine::ContainerAccess ForReading(Engine::ContainerAccess access);

template <class Key, class Item> Engine::Value MapForScripts(const std::vector<std::pair<Key, Item>>& map)
{
    using Map = std::vector<std::pair<Key, Item>>;
    static const Engine::ContainerAccess access = ForReading(*Engine::TypeOf<Map>().access);
    static const Engine::Type type{Engine::Type::Kind::Map, nullptr, &Engine::TypeOf<Item>(),
                                   &Engine::TypeOf<Key>(), &access};
    return MapForScripts(std::make_shared<Map>(map), type);
}

} // namespace Client
