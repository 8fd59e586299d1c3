#pragma once

#include "engine/core/Convert.h"
#include "engine/script/LiveList.h"
#include "engine/script/LiveMap.h"

/// Lists and maps that scripts make for themselves, with one type of content: `Collections.IntList()`.
namespace Collections
{

template <class Item> class List : public Engine::LiveList
{
public:
    List() : LiveList(std::make_shared<std::vector<Item>>(), Engine::TypeOf<std::vector<Item>>()) {}
};

template <class Key, class Item> class Map : public Engine::LiveMap
{
public:
    Map() : LiveMap(std::make_shared<std::map<Key, Item>>(), Engine::TypeOf<std::map<Key, Item>>()) {}
};

} // namespace Collections
