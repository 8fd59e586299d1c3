#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Engine
{

/// Pulls its node towards a place, fast at first.
class SpringPosition : public Component
{
public:
    Vector3 target{0}; // in the parent's space
    float strength = 10;
    Event<> onFinished{Listeners::WhileAlive};

    static SpringPosition& Begin(Node& node, Vector3 target, float strength);

protected:
    virtual void MoveTo(Vector3 place);

private:
    void OnLateFrame() override;
};

} // namespace Engine
