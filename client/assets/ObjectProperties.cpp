/*
 * Puts a pooled object to rest and wakes it again by switching its components and layer instead of
 * destroying it. Init must come first and run once: it sorts the components into lists and notes
 * the layer, and the other methods work from these. SetObjectPoolLayer parks the object, and
 * SetOriginalLayer brings it back. Entries are tested before use, as a component may be gone by
 * then.
 */
#include "client/assets/ObjectProperties.h"
#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/core/Describe.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/TrailRenderer.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace Client
{

using namespace Engine;

namespace
{

/// Of the game, not of the engine; but tweens begin anew when they go on.
bool IsBehaviour(const Component& component)
{
    // A class that is not registered has no name to test and counts as the game's.
    const Class* type = FindClass(typeid(component));
    return type == nullptr || !type->GetName().starts_with("Engine.") ||
           dynamic_cast<const Tween*>(&component) != nullptr;
}

template <class List> void SwitchAll(const List& components, bool enabled)
{
    for (const auto& component : components)
    {
        if (component)
        {
            component->SetEnabled(enabled);
        }
    }
}

} // namespace

void ObjectProperties::Init(std::string newKey)
{
    key = std::move(newKey);
    originalLayer = GetNode().GetLayer();
    // The order of the tests matters: animators, particle systems and trails are listed even when
    // disabled, while colliders and behaviours must be enabled at this moment. Entries are
    // appended, so a second call would list them twice.
    for (Component* component : GetNode().GetAllInChildren<Component>())
    {
        if (auto* animator = dynamic_cast<Animator*>(component))
        {
            // Notes the state to return to on waking; 0 stands in when there is no controller and
            // is not played then.
            animators.emplace_back(*animator,
                                   animator->HasController() ? animator->GetCurrentState().fullPathHash : 0);
        }
        else if (auto* particle = dynamic_cast<ParticleSystem*>(component))
        {
            particles.emplace_back(*particle);
        }
        else if (auto* trail = dynamic_cast<TrailRenderer*>(component))
        {
            trailRenderers.emplace_back(*trail);
        }
        else if (!component->IsEnabled() || component == this)
        {
            continue; // what its maker left off stays off
        }
        else if (dynamic_cast<Collider*>(component) != nullptr)
        {
            colliders.emplace_back(*component);
        }
        else if (IsBehaviour(*component))
        {
            behaviours.emplace_back(*component);
        }
    }
}

void ObjectProperties::ChangeLayers(Node& node, int layer)
{
    // Only the top node is compared; if it has the layer already, the children are not looked at.
    if (node.GetLayer() == layer)
    {
        return;
    }
    // A lambda cannot name itself, so it is handed to itself as an argument in order to recurse.
    const auto change = [layer](const auto& self, Node& part) -> void
    {
        part.SetLayer(layer);
        for (size_t i = 0; i < part.GetChildCount(); ++i)
        {
            // An inactive child keeps its layer, and so does everything below it.
            if (Node* child = part.GetChild(i); child->IsActiveSelf())
            {
                self(self, *child);
            }
        }
    };
    change(change, node);
}

void ObjectProperties::SetObjectPoolLayer(int layer, bool enabled)
{
    ChangeLayers(GetNode(), layer);
    SwitchAll(behaviours, enabled);
    for (const auto& [animator, state] : animators)
    {
        if (animator)
        {
            animator->SetEnabled(enabled);
        }
    }
    SwitchAll(colliders, enabled);
    for (const auto& particle : particles)
    {
        if (particle)
        {
            // Particles are stopped whatever `enabled` says.
            particle->Stop(false, true); // no camera draws that layer
        }
    }
    for (const auto& trail : trailRenderers)
    {
        if (trail && !enabled)
        {
            // Clears the trail while it is still on; the switching follows after the loop.
            trail->Clear();
        }
    }
    SwitchAll(trailRenderers, enabled);
}

void ObjectProperties::SetOriginalLayer()
{
    ChangeLayers(GetNode(), originalLayer);
    SwitchAll(behaviours, true);
    for (const auto& particle : particles)
    {
        if (particle)
        {
            particle->Simulate(Time::Delta(), false);
            particle->Play(false);
        }
    }
    for (const auto& [animator, state] : animators)
    {
        if (animator)
        {
            animator->SetEnabled(true);
            // The animator is switched on before it plays. The controller is asked for again,
            // because without one the noted state means nothing.
            if (animator->HasController())
            {
                animator->Play(state, 0, 0);
            }
        }
    }
    SwitchAll(colliders, true);
    SwitchAll(trailRenderers, true);
    for (const auto& trail : trailRenderers)
    {
        if (trail)
        {
            // Cleared after switching on, so the object starts without its old trail.
            trail->Clear();
        }
    }
}

void ObjectProperties::StopRoutines()
{
    // Reaches only the behaviours that Init listed; routines of components that were disabled then
    // go on.
    for (const auto& behaviour : behaviours)
    {
        if (behaviour)
        {
            behaviour->StopAllRoutines();
        }
    }
}

} // namespace Client

DESCRIBE(Client::ObjectProperties, Engine::Component) {}
