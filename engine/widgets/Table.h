#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Engine
{

/// Puts the children of its node side by side and line below line, each line and column as large as its
/// content.
class Table : public Component
{
public:
    int columns = 0; // 0: one line
    Vector2 padding{0};
    bool growsUp = false;
    bool hidesInactive = true;

    /// On the next frame.
    bool repositionNow = false;
    void Reposition();
    Event<> onReposition{Listeners::WhileAlive};

private:
    void OnStarted() override;
    void OnFrame() override;
};

} // namespace Engine
