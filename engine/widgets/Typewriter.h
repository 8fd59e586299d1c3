#pragma once

#include "engine/scene/Call.h"
#include "engine/scene/Component.h"

namespace Engine
{

/// Reveals the text of the label on its node letter by letter. The label keeps the size of the whole text.
class Typewriter : public Component
{
public:
    float charactersPerSecond = 20;
    Calls onFinished;

    bool IsRevealing() const { return isRevealing; }
    /// From the first letter of what the label shows now.
    void ResetToBeginning();
    /// All of it, at once.
    void Finish();

private:
    void OnEnabled() override;
    void OnFrame() override;

    std::vector<int> places; // of the letters in the text
    float shown = 0;
    bool isRevealing = false;
};

} // namespace Engine
