/*
 * Owns destroyed nodes and components until they are freed, and remembers those that are to be
 * destroyed later. The delayed ones are not owned, so each is checked before use: it may have gone
 * by another way.
 */
#include "engine/scene/Graveyard.h"
#include "engine/scene/Time.h"

namespace Engine
{

namespace
{

struct Doomed
{
    double due;
    Ref<Node> node;
    Ref<Component> component;
};

std::vector<std::unique_ptr<Node>> nodes;
std::vector<std::unique_ptr<Component>> components;
std::vector<Doomed> doomed;

} // namespace

void Graveyard::Bury(std::unique_ptr<Node> node)
{
    nodes.push_back(std::move(node));
}

void Graveyard::Bury(std::unique_ptr<Component> component)
{
    components.push_back(std::move(component));
}

void Graveyard::DestroyLater(Node& node, float delay)
{
    doomed.push_back({Time::Now() + delay, &node, nullptr});
}

void Graveyard::DestroyLater(Component& component, float delay)
{
    doomed.push_back({Time::Now() + delay, nullptr, &component});
}

void Graveyard::DestroyDue()
{
    // Collected before any is destroyed, since the hooks that Destroy() runs may call
    // DestroyLater() and change `doomed`.
    std::vector<Doomed> due;
    std::erase_if(doomed,
                  [&due](const Doomed& one)
                  {
                      // The small slack lets one go now that is due a hair later: at 2.0, one due
                      // at 2.000005 goes.
                      const bool isDue = one.due <= Time::Now() + 1e-5;
                      if (isDue)
                      {
                          due.push_back(one);
                      }
                      return isDue;
                  });
    for (const Doomed& one : due)
    {
        if (one.node)
        {
            one.node->Destroy();
        }
        if (one.component)
        {
            one.component->Destroy();
        }
    }
}

void Graveyard::Free()
{
    // Moved out first: a destructor may destroy more, which then waits for the next frame.
    const auto oldNodes = std::exchange(nodes, {});
    // Both lists are freed at the closing brace, the last declared first: single components before
    // nodes.
    const auto oldComponents = std::exchange(components, {});
}

void Graveyard::Clear()
{
    doomed.clear();
    // Repeated because destructors may bury more while a round is being freed.
    while (!nodes.empty() || !components.empty())
    {
        Free();
    }
}

} // namespace Engine
