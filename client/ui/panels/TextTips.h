#pragma once

#include "engine/scene/Component.h"

namespace TavGameUI
{

/// A line of text that rises and fades, by the tweens of its node.
class TextTips : public Engine::Component
{
public:
    /// From the beginning, also while it plays.
    void PlayTextTips();
    void OnFinish();
};

} // namespace TavGameUI
