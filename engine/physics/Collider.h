#pragma once

#include "engine/physics/Shape.h"
#include "engine/scene/Component.h"

namespace Engine
{

/// A body for contacts, rays and walking characters. It follows its node, wherever that is put.
///
/// Solid colliders stop walking characters and rays. Triggers stop nothing: once a physics step, the
/// components on the nodes of a trigger and of a collider that overlaps it, another trigger too, get
/// OnTriggerEnter, then OnTriggerStay on every further step, and OnTriggerExit when they have parted. One
/// that is switched off or destroyed makes no contact and gets no exit; switched on again, it enters anew.
class Collider : public Component
{
public:
    bool isTrigger = false;
    /// Part of the scenery: its fields stay as they are while it is on. Two static colliders make no contact
    /// with each other, so a trigger volume is not entered by the floor it stands on.
    bool isStatic = false;

    virtual Shape GetShape() const = 0;
    /// The fields that the shape is made of beside its node's place: cheap to compare.
    using Measures = std::array<float, 6>;
    virtual Measures GetMeasures() const = 0;

private:
    void OnEnabled() final;
    void OnDisabled() final;
};

} // namespace Engine
