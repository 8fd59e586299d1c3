#pragma once

#include "engine/core/Event.h"
#include "engine/widgets/PointerTarget.h"
#include "engine/widgets/ProgressBar.h"

namespace Engine
{

/// A bar that the player sets.
class Slider : public ProgressBar, public PointerTarget
{
public:
    /// The finger let go.
    Event<> onDragFinished{Listeners::WhileAlive};

    void OnPress(bool isPressed) override;
    void OnDrag(Vector2 delta) override;

protected:
    /// The value where the finger is.
    virtual void Follow(Vector2 screenPoint);
    float GetShare(Vector2 screenPoint) const;
};

} // namespace Engine
