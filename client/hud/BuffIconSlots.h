#pragma once

#include "engine/core/Ref.h"

namespace Engine
{
class Node;
}

namespace Client
{

/// The icons of the buffs on one fighter, in the places that a grid of the template has for them. What finds
/// no free place isn't shown.
class BuffIconSlots
{
public:
    enum class Order
    {
        OldestFirst,
        NewestFirst
    };

    /// Every child of the grid is a place, with a picture and perhaps a label "Count".
    void Init(Engine::Node& newGrid, Order newOrder);
    /// A buff that has an icon keeps it; only its count changes.
    void Show(int key, const std::string& icon, int count = 0);
    void Remove(int key);
    void Clear();

private:
    struct Slot
    {
        int key;
        Engine::Node* node;
    };
    /// The grid goes by the names of its children.
    void Arrange();

    Engine::Link<Engine::Node> grid;
    Order order = Order::OldestFirst;
    std::vector<Slot> shown; // in the order in which they came
    std::vector<Engine::Node*> free;
};

} // namespace Client
