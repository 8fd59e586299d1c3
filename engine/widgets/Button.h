#pragma once

#include "engine/scene/Call.h"
#include "engine/widgets/ButtonColor.h"

namespace Engine
{

/// A tinted widget with calls for its clicks. Switched off, it is grey and can't be clicked.
class Button : public ButtonColor
{
public:
    Calls onClick;
    bool isDefault = false; // Return presses it where nothing else is selected

    void OnClick() override { onClick.Run("button clicked"); }
};

} // namespace Engine
