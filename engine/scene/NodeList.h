#pragma once

namespace Engine
{

class Node;

/// Nodes in order, which it owns. Who leaves makes a gap, and the next who looks closes it: thousands may
/// leave one by one without moving the others each time.
class NodeList
{
public:
    NodeList();
    NodeList(NodeList&&) noexcept;
    ~NodeList();

    const std::vector<std::unique_ptr<Node>>& All() const
    {
        if (hasGaps)
        {
            CloseGaps();
        }
        return nodes;
    }

    void Add(std::unique_ptr<Node> node);
    std::unique_ptr<Node> Take(const Node& node);

private:
    void CloseGaps() const;

    mutable std::vector<std::unique_ptr<Node>> nodes;
    mutable bool hasGaps = false;
};

} // namespace Engine
