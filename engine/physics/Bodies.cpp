#include "engine/physics/Bodies.h"
#include "engine/physics/CharacterController.h"
#include "engine/scene/Node.h"

namespace Engine
{

namespace
{

std::vector<Bodies::Body> bodies;
uint32_t lastSerial = 0;

} // namespace

void Bodies::Body::Follow()
{
    const uint32_t version = collider->GetNode().GetPlaceVersion();
    if (version != placeVersion)
    {
        placeVersion = version;
        shape = collider->GetShape();
        bounds = GetBounds(shape);
        isObstacle = !collider->isTrigger && !isController &&
                     collider->GetNode().GetInParents<CharacterController>() == nullptr;
    }
}

void Bodies::Add(Collider& collider)
{
    bodies.push_back({&collider, ++lastSerial, dynamic_cast<CharacterController*>(&collider) != nullptr});
}

void Bodies::Remove(Collider& collider)
{
    std::erase_if(bodies, [&collider](const Body& body) { return body.collider == &collider; });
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

void Bodies::Measure()
{
    for (Body& body : bodies)
    {
        body.placeVersion = 0; // sizes may have changed on a node that stands still
        body.Follow();
    }
}

} // namespace Engine
