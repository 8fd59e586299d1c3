#pragma once

#include "engine/widgets/Slider.h"

namespace Engine
{

/// A bar whose foreground is as long as the part of the content that is in view.
class ScrollBar : public Slider
{
public:
    /// 0 to 1.
    float GetBarSize() const { return barSize; }
    void SetBarSize(float value);

protected:
    void ShowValue() override;
    void Follow(Vector2 screenPoint) override;

private:
    float barSize = 1;
};

} // namespace Engine
