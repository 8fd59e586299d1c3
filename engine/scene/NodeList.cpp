#include "engine/scene/NodeList.h"
#include "engine/scene/Node.h"

namespace Engine
{

NodeList::NodeList() = default;
NodeList::NodeList(NodeList&&) noexcept = default;
NodeList::~NodeList() = default;

void NodeList::Add(std::unique_ptr<Node> node)
{
    node->place = nodes.size();
    nodes.push_back(std::move(node));
}

std::unique_ptr<Node> NodeList::Take(const Node& node)
{
    hasGaps = true;
    return std::move(nodes[node.place]);
}

size_t NodeList::Find(const Node& node) const
{
    All();
    return node.place;
}

void NodeList::Move(const Node& node, int place)
{
    const auto from = nodes.begin() + static_cast<ptrdiff_t>(Find(node));
    const auto to = nodes.begin() + std::clamp<ptrdiff_t>(place, 0, static_cast<ptrdiff_t>(nodes.size()) - 1);
    if (from < to)
    {
        std::rotate(from, from + 1, to + 1);
    }
    else
    {
        std::rotate(to, from, from + 1);
    }
    CloseGaps();
}

void NodeList::CloseGaps() const
{
    hasGaps = false;
    std::erase(nodes, nullptr);
    for (size_t i = 0; i < nodes.size(); ++i)
    {
        nodes[i]->place = i;
    }
}

} // namespace Engine
