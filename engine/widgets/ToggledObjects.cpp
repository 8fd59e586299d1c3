/*
 * Ties the active state of two lists of nodes to a toggle: OnCreated adds Follow to the toggle's
 * calls and runs it once itself, since a value set while content was read ran no calls.
 */
#include "engine/widgets/ToggledObjects.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Toggle.h"

namespace Engine
{

void ToggledObjects::OnCreated()
{
    if (auto* toggle = Get<Toggle>())
    {
        toggle->onChange.Add<&ToggledObjects::Follow>(*this);
        Follow();
    }
}

void ToggledObjects::Follow()
{
    const auto* toggle = Get<Toggle>();
    const bool isOn = toggle != nullptr && toggle->GetValue();
    const auto show = [](const std::vector<Link<Node>>& nodes, bool active)
    {
        for (const Link<Node>& node : nodes)
        {
            if (node)
            {
                node->SetActive(active);
            }
        }
    };
    // A node in both lists ends up as the second call leaves it.
    show(shownWhenOn, isOn);
    show(shownWhenOff, !isOn);
}

} // namespace Engine

DESCRIBE(Engine::ToggledObjects, Engine::Component)
{
    Field("shownWhenOn", &Self::shownWhenOn);
    Field("shownWhenOff", &Self::shownWhenOff);
}
