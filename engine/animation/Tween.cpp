/*
 * Runs a progress value between 0 and 1 with the frames and hands it, bent by the easing method
 * and then by the curve, to the derived class's Show. OnFrame waits out the delay, steps the
 * progress and treats its end according to the style; only Once comes to Finish, which runs the
 * listeners. Direction and progress belong together: whoever resets must set the direction first,
 * since it decides which end is the beginning.
 */
#include "engine/animation/Tween.h"
#include "engine/core/Describe.h"
#include "engine/scene/Time.h"

namespace Engine
{

namespace
{

/// Falls onto 1 and bounces there three times, each a parabola.
float Bounce(float part)
{
    // With this factor the first arc, which starts at 0, reaches exactly 1 at 1 / 2.75, and each
    // later arc starts and ends at 1. The second: 7.5625 * (0.5 / 2.75)^2 + 0.75 = 0.25 + 0.75.
    constexpr float strength = 7.5625f; // 2.75 squared
    struct Arc
    {
        float end, middle, height;
    };
    for (const Arc& arc : {Arc{1 / 2.75f, 0, 0}, Arc{2 / 2.75f, 1.5f / 2.75f, 0.75f},
                           Arc{2.5f / 2.75f, 2.25f / 2.75f, 0.9375f}})
    {
        if (part < arc.end)
        {
            return strength * (part - arc.middle) * (part - arc.middle) + arc.height;
        }
    }
    return strength * (part - 2.625f / 2.75f) * (part - 2.625f / 2.75f) + 0.984375f;
}

} // namespace

float Tween::Bend(float part) const
{
    switch (method)
    {
    case Method::Linear:
        break;
    case Method::EaseIn:
        part = 1 - std::sin(0.5f * Pi * (1 - part));
        break;
    case Method::EaseOut:
        part = std::sin(0.5f * Pi * part);
        break;
    case Method::EaseInOut:
        // Slow at both ends: a quarter of the time gives 0.25 - 1 / (2 * Pi), about 0.09, and half
        // gives 0.5.
        part = part - std::sin(part * 2 * Pi) / (2 * Pi);
        break;
    case Method::BounceIn:
        part = 1 - Bounce(1 - part);
        break;
    case Method::BounceOut:
        part = Bounce(part);
        break;
    }
    return curve.Evaluate(part);
}

void Tween::Sample(float part)
{
    // Clamped before bending, not after, so a curve may still overshoot. The progress stays as it
    // was.
    Show(Bend(Clamp01(part)));
}

void Tween::Restart(float length)
{
    style = Style::Once;
    delay = 0;
    duration = length;
    isForward = true;
    // A tween that is used again must not call the listeners of its former run.
    onFinished.Clear();
    ResetToBeginning();
    if (length <= 0)
    {
        progress = 1;
        Sample(1);
        isPlaying = false;
        SetEnabled(false);
        return;
    }
    isPlaying = true;
    SetEnabled(true);
}

void Tween::Play(bool forward)
{
    isForward = forward;
    isPlaying = true;
    SetEnabled(true);
}

void Tween::Replay()
{
    // First the direction, as the reset picks the end by it.
    Play(true);
    ResetToBeginning();
}

void Tween::Toggle()
{
    // At 0 there is nothing to go back to, so it goes forward whatever the last direction was.
    Play(progress > 0 ? !isForward : true);
}

void Tween::ResetToBeginning()
{
    waited = 0;
    progress = isForward ? 0.0f : 1.0f;
    Sample(progress);
}

void Tween::OnEnabled()
{
    if (restartsWhenOn)
    {
        isForward = true;
        ResetToBeginning();
        isPlaying = true;
    }
}

void Tween::OnFrame()
{
    if (!isPlaying)
    {
        return;
    }
    float time = isScaled ? Time::Delta() : Time::UnscaledDelta();
    if (waited < delay)
    {
        waited += time;
        if (waited < delay)
        {
            return;
        }
        // Only what exceeds the delay counts: 0.4 waited of 0.5 and a frame of 0.2 leave 0.1 to
        // play.
        time = waited - delay;
    }
    const float step = duration > 0 ? time / duration : 1;
    progress += isForward ? step : -step;
    const bool isOver = isForward ? progress >= 1 : progress <= 0;
    if (style == Style::Loop)
    {
        // Wraps both ways and keeps the excess: 1.2 becomes 0.2, and -0.2 becomes 0.8.
        progress -= std::floor(progress);
    }
    else if (style == Style::PingPong && isOver)
    {
        // Reflects the excess: 1.2 becomes 0.8 on the way back, -0.2 becomes 0.2. The limits hold
        // for a frame longer than the whole way.
        progress = isForward ? std::max(2 - progress, 0.0f) : std::min(-progress, 1.0f);
        isForward = !isForward;
    }
    else if (style == Style::Once && isOver)
    {
        progress = isForward ? 1.0f : 0.0f;
        // The exact end is shown before the listeners run, so they find the node there.
        Sample(progress);
        Finish();
        return;
    }
    Sample(progress);
}

void Tween::Finish()
{
    isPlaying = false;
    // One that restarts with its node stays enabled, and OnFrame returns early until then.
    if (!restartsWhenOn)
    {
        SetEnabled(false); // before the calls: they may start it again
    }
    onFinished.Run("tween finished");
}

} // namespace Engine

DESCRIBE(Engine::Tween, Engine::Component)
{
    Enum<Self::Method>("Method", {{"Linear", Self::Method::Linear},
                                  {"EaseIn", Self::Method::EaseIn},
                                  {"EaseOut", Self::Method::EaseOut},
                                  {"EaseInOut", Self::Method::EaseInOut},
                                  {"BounceIn", Self::Method::BounceIn},
                                  {"BounceOut", Self::Method::BounceOut}});
    Enum<Self::Style>(
        "Style",
        {{"Once", Self::Style::Once}, {"Loop", Self::Style::Loop}, {"PingPong", Self::Style::PingPong}});
    Field("method", &Self::method);
    Field("style", &Self::style);
    Field("curve", &Self::curve);
    Field("delay", &Self::delay);
    Field("duration", &Self::duration);
    Field("isScaled", &Self::isScaled);
    Field("restartsWhenOn", &Self::restartsWhenOn);
    Field("group", &Self::group);
    Field("onFinished", &Self::onFinished);
    Property("progress", &Self::GetProgress, &Self::SetProgress);
    Method("Play", &Self::Play);
    Method("PlayForward", &Self::PlayForward);
    Method("PlayReverse", &Self::PlayReverse);
    Method("Toggle", &Self::Toggle);
    Method("ResetToBeginning", &Self::ResetToBeginning);
    Method(
        "SetOnFinished", +[](Self& self, Engine::Delegate<void()> call) { self.onFinished.Set(call); });
    Method(
        "AddOnFinished", +[](Self& self, Engine::Delegate<void()> call) { self.onFinished.Add(call); });
}
