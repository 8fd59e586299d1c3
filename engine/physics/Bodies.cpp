/*
 * Keeps the colliders that are on, each with a cached shape and bounds that Follow() renews when
 * the node or the measures have changed. The serials mirror the bodies index by index, so both
 * lists must change together. When a character controller comes or goes, all place versions are
 * reset, and each body finds out anew whether it belongs to one.
 */
#include "engine/physics/Bodies.h"
#include "engine/physics/CharacterController.h"
#include "engine/scene/Node.h"

namespace Engine
{

namespace
{

std::vector<Bodies::Body> bodies;
std::vector<uint32_t> serials; // theirs, close together: each contact looks for its two
uint32_t lastSerial = 0;

/// Another number when any node above it is another one: cheaper than to look through their components.
uint64_t FindLineage(const Node& node)
{
    uint64_t lineage = 0;
    for (const Node* above = node.GetParent(); above != nullptr; above = above->GetParent())
    {
        // Multiplying first makes the order of the ancestors count. An overflow just wraps, as the
        // type is unsigned.
        lineage = lineage * 1'000'003 + static_cast<uint64_t>(above->GetInstanceId());
    }
    return lineage;
}

} // namespace

void Bodies::Body::Follow()
{
    const uint32_t version = node->GetPlaceVersion();
    // For a static collider the version alone decides. The others have their measures compared
    // each time, as these can change while the node stays put.
    if (version != placeVersion || !(isScenery || collider->isStatic))
    {
        Follow(version);
    }
}

void Bodies::Body::Follow(uint32_t version)
{
    const Collider::Measures now = collider->GetMeasures();
    if (version != placeVersion || now != measures)
    {
        const uint64_t newLineage = FindLineage(*node);
        // Mere movement keeps the lineage and saves the search through the parents. The version is
        // stored after this test, which needs to see the 0.
        if (placeVersion == 0 || lineage != newLineage)
        {
            lineage = newLineage;
            isOfCharacter = isController || node->GetInParents<CharacterController>() != nullptr;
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
    bodies.push_back({&collider, &collider.GetNode(), ++lastSerial, isController});
    serials.push_back(lastSerial);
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
    // The index has to be worked out before the erase below makes the iterator invalid.
    serials.erase(serials.begin() + (body - bodies.begin()));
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
    // Serials are handed out in rising order and erasing keeps it, so the list is sorted.
    const auto found = std::lower_bound(serials.begin(), serials.end(), serial);
    return found != serials.end() && *found == serial
               ? bodies[static_cast<size_t>(found - serials.begin())].collider
               : nullptr;
}

} // namespace Engine
