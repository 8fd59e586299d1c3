/*
 * Writes the stage down as short lines that can be compared later. TellStage() calls one teller
 * after the other; each gathers tallies by name, of nodes, controllers, classes or shader
 * properties, and Tell() puts them under its subject in the caller's lines. Things of one name
 * share a line, so that many nodes make few lines. Numbers reckoned from places are rounded first,
 * because the tallies count them by their text.
 */
#include "tests/courses/StageState.h"
#include "engine/animation/Animator.h"
#include "engine/core/Text.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/TrailRenderer.h"
#include "engine/physics/Bodies.h"
#include "engine/scene/Node.h"

namespace Testing
{

using namespace Engine;

namespace
{

using Numbers = std::vector<double>;
using Tallies = std::map<std::string, Tally>;

void Tell(StateLines& lines, const std::string& subject, const Tallies& tallies)
{
    for (const auto& [name, tally] : tallies)
    {
        lines[subject][name] = tally.Write();
    }
}

/// To the centimetre: what is reckoned from places in the world has no more.
Numbers Round(Numbers numbers)
{
    std::ranges::transform(numbers, numbers.begin(), [](double one) { return std::round(one * 100) / 100; });
    return numbers;
}

Numbers Join(Vector3 a, Vector3 b)
{
    return Round({a.x, a.y, a.z, b.x, b.y, b.z});
}

struct Places
{
    Tallies bones;  // by name: where they are from their model, and where they point
    Tallies others; // in the world

    void Add(const Node& node, const Node* model)
    {
        // What hangs below is left out too, as children are not visited after this.
        if (!IsOnStage(node))
        {
            return;
        }
        if (model != nullptr)
        {
            // The direction is the difference of two points in the model's space, so it does not
            // depend on where the model stands. A model at 10 0 0, neither turned nor scaled, with
            // a bone at 10 2 0 that looks along z gives 0 2 0 and 0 0 1.
            const Vector3 place = model->ToLocal(node.GetPosition());
            bones[node.GetName()].Add(
                Join(place, model->ToLocal(node.GetPosition() + node.GetForward()) - place));
        }
        else
        {
            // Outside of models a whole tree is summed up under the name of its topmost node.
            const Node* top = &node;
            while (top->GetParent() != nullptr)
            {
                top = top->GetParent();
            }
            others[top->GetName()].Add(Join(node.GetPosition(), node.GetForward()));
        }
        // The first node with an Animator on the way down is the model for everything below it,
        // and itself counts among the others; an Animator further down changes nothing.
        const Node* const below = model == nullptr && node.Get<Animator>() != nullptr ? &node : model;
        for (size_t i = 0; i < node.GetChildCount(); ++i)
        {
            Add(*node.GetChild(i), below);
        }
    }
};

void TellPlaces(StateLines& lines)
{
    std::vector<const Node*> tops;
    // Each root is noted once, however many components lie under it; otherwise its tree would be
    // counted several times.
    for (Component* component : Node::FindComponents<Component>())
    {
        const Node* const top = &component->GetNode().GetRoot();
        if (std::ranges::find(tops, top) == tops.end())
        {
            tops.push_back(top);
        }
    }
    Places places;
    for (const Node* top : tops)
    {
        places.Add(*top, nullptr);
    }
    Tell(lines, "Bones", places.bones);
    Tell(lines, "Places", places.others);
}

void TellBands(StateLines& lines)
{
    Tallies bands;
    const auto add = [&bands](const Component& one, const std::vector<Vector3>& points)
    {
        for (const Vector3& point : points)
        {
            bands[one.GetNode().GetName()].Add(Round({point.x, point.y, point.z}));
        }
    };
    for (TrailRenderer* trail : Node::FindComponents<TrailRenderer>())
    {
        add(*trail, trail->GetPlaces());
    }
    for (const LineRenderer* line : Node::FindComponents<LineRenderer>())
    {
        add(*line, line->GetPoints());
    }
    Tell(lines, "Points of trails and lines", bands);
}

void TellAnimators(StateLines& lines)
{
    Tallies states;
    for (const Animator* animator : Node::FindComponents<Animator>())
    {
        const auto state = animator->GetCurrentState();
        // Animators in the same state of one controller share a line.
        states[animator->GetController() ? animator->GetController()->GetName() + " " + state.name : "none"]
            .Add(Numbers{state.normalizedTime, animator->speed, animator->GetLayerWeight(1)});
    }
    Tell(lines, "Animators (how far, speed, weight of the second layer)", states);
}

void TellBodies(StateLines& lines)
{
    Tallies bodies;
    for (const Bodies::Body& body : Bodies::All())
    {
        const Bounds bounds = GetBounds(body.collider->GetShape());
        bodies[FindClass(typeid(*body.collider))->GetName()].Add(Join(bounds.min, bounds.max));
    }
    Tell(lines, "Bodies (from, to)", bodies);
}

void AddValues(const ShaderValues& values, Tallies& tallies)
{
    const auto isPlain = [](const std::string& texture) // what stands for none
    { return texture == "white" || texture == "black" || texture == "flat"; };
    // Ids are taken to be given without gaps from 1 on, so the first without a name ends the list.
    for (int id = 1; !PropertyId(id).GetName().empty(); ++id)
    {
        const auto* const entry = values.FindOwn(id);
        // A material that sets the white texture reads like one that sets none.
        const bool isNone = entry == nullptr || (entry->texture && isPlain(entry->texture->GetName()));
        if (!isNone)
        {
            Tally& tally = tallies[PropertyId(id).GetName()];
            const Vector4 v = entry->vector;
            entry->texture ? tally.Add(entry->texture->GetName()) : tally.Add(Numbers{v.x, v.y, v.z, v.w});
        }
    }
    for (const std::string& keyword : values.GetKeywords())
    {
        tallies["keywords"].Add(keyword);
    }
}

void TellShaderValues(StateLines& lines)
{
    std::set<const Material*> met;
    Tallies own;
    for (const Renderer* renderer : Renderer::All())
    {
        for (size_t part = 0; renderer->IsOn() && part < renderer->GetPartCount(); ++part)
        {
            // A material that several renderers share is counted once.
            if (const Material* const material = renderer->GetPartMaterial(part);
                material != nullptr && met.insert(material).second)
            {
                AddValues(*material, own);
            }
        }
    }
    Tell(lines, "Materials", own);
    Tallies shared;
    AddValues(Graphics::Globals(), shared);
    Tell(lines, "What all shaders read", shared);
}

} // namespace

bool IsOnStage(const Node& node)
{
    // Measured from the origin in any direction: 0 4000 4000 is about 5657 away and no longer
    // counts.
    constexpr float farAway = 5000;
    return node.IsActive() && Length(node.GetPosition()) < farAway;
}

void TellStage(StateLines& lines)
{
    TellPlaces(lines);
    TellBands(lines);
    TellAnimators(lines);
    TellBodies(lines);
    TellShaderValues(lines);
}

} // namespace Testing
