#pragma once

#include "engine/scene/Component.h"

namespace Engine
{

/// Top of an interface: scales its node so that the screen's height is so many units, whatever the screen.
/// Its camera looks along z and shows two units of the world from bottom to top. Where that draws into a part
/// of the display only, this part is the screen.
class InterfaceRoot : public Component
{
public:
    // The screen that content is laid out for.
    int manualWidth = 1920;
    int manualHeight = 1080;
    /// On a screen less wide than that the whole width still fits, and there are more units of height.
    bool fitsWidth = true;

    /// In pixels of the display, from the lower left.
    Rect GetScreen() const;
    int GetActiveHeight() const;
    /// Of the screen, in units.
    Vector2 GetSize() const;
    /// Units of the world for one unit of the interface.
    float GetScale() const { return 2.0f / static_cast<float>(GetActiveHeight()); }
    /// Pixels of the screen for one unit of the interface.
    float GetPixelsPerUnit() const;

    /// Follows the screen's size by itself; this brings it up to date at once.
    void UpdateScale();

    /// The one that is on, if any.
    static InterfaceRoot* Get();

private:
    int FindHeight(const Rect& screen) const;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
};

} // namespace Engine
