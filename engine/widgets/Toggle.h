#pragma once

#include "engine/scene/Call.h"
#include "engine/scene/Component.h"
#include "engine/widgets/PointerTarget.h"

namespace Engine
{

class Area;

/// On or off, by a click. Of the toggles of one group at most one is on.
class Toggle : public Component, public PointerTarget
{
public:
    /// The calls run when the value changes, not when it is set to what it was.
    bool GetValue() const { return value; }
    void SetValue(bool newValue);

    int group = 0; // 0: on its own
    bool mayAllBeOff = false;
    Link<Area> checkmark; // faded in while it is on
    Calls onChange;
    Delegate<bool(bool)> validate; // may refuse a new value

    static Toggle* FindActive(int group);

    void OnClick() override;

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    void Apply(bool newValue);
    void ShowValue();

    bool value = false;
    bool isReady = false;
};

} // namespace Engine
