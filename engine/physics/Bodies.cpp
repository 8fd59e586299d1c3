#include "engine/physics/Bodies.h"
#include "engine/physics/CharacterController.h"
#include "engine/scene/Node.h"

namespace Engine
{

namespace
{

std::vector<Bodies::Body> bodies;
uint32_t lastSerial = 0;

/// Another number when any node above it is another one: cheaper than to look through their components.
uint64_t FindLineage(const Node& node)
{
    uint64_t lineage = 0;
    for (const Node* above = node.GetParent(); above != nullptr; above = above->GetParent())
    {
        lineage = lineage * 1'000'003 + static_cast<uint64_t>(above->GetInstanceId());
    }
    return lineage;
}

} // namespace

void Bodies::Body::Follow()
{
    const uint32_t version = collider->GetNode().GetPlaceVersion();
    if (!collider->isStatic || version != placeVersion) // most stand still
    {
        Follow(version);
    }
}

void Bodies::Body::Follow(uint32_t version)
{
    const Collider::Measures now = collider->GetMeasures();
    if (version != placeVersion || now != measures)
    {
        const Node& node = collider->GetNode();
        const uint64_t newLineage = FindLineage(node);
        if (placeVersion == 0 || lineage != newLineage)
        {
            lineage = newLineage;
            isOfCharacter = isController || node.GetInParents<CharacterController>() != nullptr;
        }
        placeVersion = version;
        measures = now;
        shape = collider->GetShape();
        bounds = GetBounds(shape);
    }
}

void Bodies::Add(Collider& collider)
{
    const bool isController = QuickCast<CharacterController>(&collider) != nullptr;
    bodies.push_back({&collider, ++lastSerial, isController});
    if (isController)
    {
        LookForCharacters();
    }
}

void Bodies::Remove(Collider& collider)
{
    const auto body = std::find_if(bodies.begin(), bodies.end(),
                                   [&collider](const Body& one) { return one.collider == &collider; });
    const bool isController = body->isController;
    bodies.erase(body);
    if (isController)
    {
        LookForCharacters();
    }
}

/// What stands still may have become part of one, or be so no longer.
void Bodies::LookForCharacters()
{
    for (Body& body : bodies)
    {
        body.placeVersion = 0;
    }
}

std::vector<Bodies::Body>& Bodies::All()
{
    return bodies;
}

Collider* Bodies::Find(uint32_t serial)
{
    const auto found = std::lower_bound(bodies.begin(), bodies.end(), serial,
                                        [](const Body& body, uint32_t value) { return body.serial < value; });
    return found != bodies.end() && found->serial == serial ? found->collider : nullptr;
}

} // namespace Engine
