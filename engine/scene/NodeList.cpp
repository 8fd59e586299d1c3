/*
 * Keeps each node's place equal to its index, gaps included, so that Take() finds it without a
 * search; only CloseGaps() shifts nodes, and it numbers them anew.
 */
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
