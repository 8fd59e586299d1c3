/*
 * Shakes a node by adding up the random offsets of its running shakes and placing it at its rest
 * position plus that sum. Start adds a shake to the node's one shaker, late frames draw new
 * offsets and drop what has expired, and disabling puts the node back.
 */
#include "client/story/NodeShaker.h"
#include "engine/core/Describe.h"
#include "engine/scene/Time.h"

namespace Client
{

using Engine::Vector3;

void NodeShaker::Start(Engine::Node& node, Shake shake)
{
    auto* const there = node.Get<NodeShaker>();
    NodeShaker& shaker = there != nullptr ? *there : node.Add<NodeShaker>();
    const double now = Engine::Time::Now();
    shaker.shakes.push_back({std::move(shake), now, now});
}

void NodeShaker::OnLateFrame()
{
    const double now = Engine::Time::Now();
    // A callback that starts another shake here makes the list grow, so callbacks run only after
    // the loops over it are done.
    std::vector<std::function<void()>> ended;
    for (Running& shake : shakes)
    {
        if (now > shake.next)
        {
            shake.next = now + shake.interval;
            shake.offset = shake.draw();
        }
    }
    std::erase_if(shakes,
                  [&](Running& shake)
                  {
                      const bool isOver = now - shake.start > shake.duration;
                      if (isOver && shake.ended)
                      {
                          ended.push_back(std::move(shake.ended));
                      }
                      return isOver;
                  });
    Vector3 sum{0};
    for (const Running& shake : shakes)
    {
        sum += shake.offset;
    }
    Place(sum);
    for (const auto& end : ended)
    {
        end();
    }
}

void NodeShaker::OnDisabled()
{
    Place(Vector3(0));
}

void NodeShaker::Place(Vector3 newOffset)
{
    const Vector3 now = GetNode().GetPosition();
    // If place was 5.1 and the node now stands at 7, rest becomes 7 and the offset counts from
    // there.
    if (now != place) // moved by somebody else, who knows nothing of the offset
    {
        rest = now;
    }
    else if (newOffset == offset)
    {
        return;
    }
    offset = newOffset;
    GetNode().SetPosition(rest + offset);
    place = GetNode().GetPosition(); // read back: the node rounds it
}

} // namespace Client

DESCRIBE(Client::NodeShaker, Engine::Component) {}
