#pragma once

#include "engine/core/Math.h"
#include "engine/core/Ref.h"

namespace Engine
{
class Node;
class Template;
} // namespace Engine

namespace TavGamePlay
{

/// The pooled pieces that a chain is drawn with, in order.
class WarheadSegments
{
public:
    size_t GetCount() const { return pieces.size(); }
    void Add(const Engine::Template* source, bool canBeRenderer);
    /// Nothing for one that has been given back.
    void Draw(size_t index, Engine::Vector3 from, Engine::Vector3 to) const;
    /// Its place in the order stays.
    void GiveBack(size_t index);
    /// Those from there on.
    void Cut(size_t count);
    static void Draw(const Engine::Node& piece, Engine::Vector3 from, Engine::Vector3 to);
    static void Hide(const Engine::Node& piece);

private:
    std::vector<Engine::Ref<Engine::Node>> pieces;
};

} // namespace TavGamePlay
