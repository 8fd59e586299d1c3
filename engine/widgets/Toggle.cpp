/*
 * Keeps a value that is on or off, shows it by the checkmark's alpha and runs calls when it
 * changes. OnClick goes through SetValue, which asks `validate` and turns off the rest of the
 * group; Apply makes the change itself. The toggles of a group find each other through a shared
 * list of those that are enabled.
 */
#include "engine/widgets/Toggle.h"
#include "engine/core/Describe.h"
#include "engine/widgets/Area.h"

namespace Engine
{

namespace
{

// Enabled ones, whatever their value, so FindActive has to check that too.
std::vector<Toggle*> toggles; // that are on

} // namespace

Toggle* Toggle::FindActive(int group)
{
    const auto found =
        std::find_if(toggles.begin(), toggles.end(),
                     [group](const Toggle* toggle) { return toggle->group == group && toggle->value; });
    return found != toggles.end() ? *found : nullptr;
}

void Toggle::SetValue(bool newValue)
{
    if (newValue == value || (validate && !validate(newValue)))
    {
        return;
    }
    if (newValue && group != 0)
    {
        // Walks a copy, since the calls that Apply runs may enable or disable toggles and so
        // change the list. The others' `validate` isn't asked.
        for (Toggle* other : std::vector<Toggle*>(toggles))
        {
            if (other != this && other->group == group)
            {
                other->Apply(false);
            }
        }
    }
    Apply(newValue);
}

void Toggle::Apply(bool newValue)
{
    if (std::exchange(value, newValue) != newValue)
    {
        ShowValue();
        if (isReady) // content that is being read changes nothing
        {
            onChange.Run("toggle changed");
        }
    }
}

void Toggle::ShowValue()
{
    if (checkmark)
    {
        checkmark->SetAlpha(value ? 1.0f : 0.0f);
    }
}

void Toggle::OnClick()
{
    // In a group, a click on the one that is on does nothing unless `mayAllBeOff` is set.
    if (!value || group == 0 || mayAllBeOff)
    {
        SetValue(!value);
    }
}

void Toggle::OnCreated()
{
    isReady = true;
    // A toggle that kept its default never got to ShowValue through Apply.
    ShowValue();
}

void Toggle::OnEnabled()
{
    toggles.push_back(this);
}

void Toggle::OnDisabled()
{
    std::erase(toggles, this);
}

} // namespace Engine

DESCRIBE(Engine::Toggle, Engine::Component)
{
    Stored("value", &Self::GetValue, &Self::SetValue);
    Field("group", &Self::group);
    Field("mayAllBeOff", &Self::mayAllBeOff);
    Field("checkmark", &Self::checkmark);
    Field("onChange", &Self::onChange);
    Method(
        "SetOnChange", +[](Self& self, Engine::Delegate<void()> call) { self.onChange.Set(call); });
    Method(
        "AddOnChange", +[](Self& self, Engine::Delegate<void()> call) { self.onChange.Add(call); });
    Static("FindActive", &Self::FindActive);
}
