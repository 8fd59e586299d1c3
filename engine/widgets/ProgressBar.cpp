/*
 * Keeps a share from 0 to 1 and shows it through the foreground and the thumb. SetValue clamps and
 * rounds what it is given; once OnCreated has run, a real change is drawn by ShowValue and then
 * told through onChange. Derived bars replace ShowValue and keep the rest of that path.
 */
#include "engine/widgets/ProgressBar.h"
#include "engine/core/Describe.h"
#include "engine/widgets/Sprite.h"

namespace Engine
{

void ProgressBar::SetValue(float newValue)
{
    // NaN becomes 0 first: it equals nothing, not even itself, so it would pass for a change each
    // time.
    newValue = Clamp01(std::isnan(newValue) ? 0 : newValue);
    if (steps > 1)
    {
        // `steps` counts the values, both ends included: with 5 of them, 0.6 becomes round(2.4) /
        // 4 = 0.5.
        newValue = std::round(newValue * static_cast<float>(steps - 1)) / static_cast<float>(steps - 1);
    }
    // The value is stored even before the bar is ready; OnCreated then draws it without running
    // onChange.
    if (std::exchange(value, newValue) != newValue && isReady) // not while content is being read
    {
        ShowValue();
        onChange.Run("bar changed");
    }
}

float ProgressBar::GetAlpha() const
{
    return foreground ? foreground->GetAlpha() : background ? background->GetAlpha() : 1;
}

void ProgressBar::SetAlpha(float alpha)
{
    for (Widget* widget : {foreground.Get(), background.Get()})
    {
        if (widget != nullptr)
        {
            widget->SetAlpha(alpha);
        }
    }
}

const Widget* ProgressBar::GetTrack() const
{
    return foreground ? foreground.Get() : background.Get();
}

void ProgressBar::ShowValue()
{
    // A filled sprite grows along its own fill direction; `direction` then matters only for the
    // thumb.
    if (auto* sprite = dynamic_cast<Sprite*>(foreground.Get());
        sprite != nullptr && sprite->GetType() == Sprite::Type::Filled)
    {
        sprite->SetFillAmount(value);
    }
    else if (foreground)
    {
        // An inverted bar keeps its far end fixed: a value of 0.3 shows the part from 0.7 to 1.
        const float start = IsInverted() ? 1 - value : 0;
        foreground->SetShownPart(IsHorizontal() ? Rect{start, 0, value, 1} : Rect{0, start, 1, value});
    }
    const Widget* track = GetTrack();
    if (thumb && track != nullptr)
    {
        const Rect sides = track->GetSides();
        // The thumb goes by the whole track, not by the shown part. On an inverted track from -50
        // to 50, a value of 0.3 puts it at -50 + 100 * 0.7 = 20.
        const float share = IsInverted() ? 1 - value : value;
        const Vector2 place = IsHorizontal()
                                  ? Vector2(sides.x + sides.width * share, sides.y + sides.height / 2)
                                  : Vector2(sides.x + sides.width / 2, sides.y + sides.height * share);
        thumb->SetPosition(track->GetNode().ToWorld({place, 0}));
    }
}

void ProgressBar::OnCreated()
{
    isReady = true;
    ShowValue();
}

} // namespace Engine

DESCRIBE(Engine::ProgressBar, Engine::Component)
{
    Enum<Self::Direction>("Direction", {{"LeftToRight", Self::Direction::LeftToRight},
                                        {"RightToLeft", Self::Direction::RightToLeft},
                                        {"BottomToTop", Self::Direction::BottomToTop},
                                        {"TopToBottom", Self::Direction::TopToBottom}});
    Field("foreground", &Self::foreground);
    Field("background", &Self::background);
    Field("thumb", &Self::thumb);
    Field("direction", &Self::direction);
    Field("steps", &Self::steps);
    Stored("value", &Self::GetValue, &Self::SetValue);
    Property("alpha", &Self::GetAlpha, &Self::SetAlpha);
    Field("onChange", &Self::onChange);
    Method(
        "SetOnChange", +[](Self& self, Engine::Delegate<void()> call) { self.onChange.Set(call); });
    Method(
        "AddOnChange", +[](Self& self, Engine::Delegate<void()> call) { self.onChange.Add(call); });
}
