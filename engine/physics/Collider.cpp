/*
 * Enters a collider in Bodies while it is enabled, so that contacts, rays and walks, which go
 * through Bodies::All(), meet it.
 */
#include "engine/physics/Collider.h"
#include "engine/core/Describe.h"
#include "engine/physics/Bodies.h"

namespace Engine
{

void Collider::OnEnabled()
{
    Bodies::Add(*this);
}

void Collider::OnDisabled()
{
    Bodies::Remove(*this);
}

} // namespace Engine

DESCRIBE(Engine::Collider, Engine::Component)
{
    Field("isTrigger", &Self::isTrigger);
    Field("isStatic", &Self::isStatic);
}
