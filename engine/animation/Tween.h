#pragma once

#include "engine/core/Curve.h"
#include "engine/scene/Call.h"
#include "engine/scene/Node.h"

namespace Engine
{

/// Moves one value of its node from one end to the other over time.
///
///     PositionTween::Begin(node, 0.5f, goal).AddOnFinished<&Header::OnArrived>(*this);
class Tween : public Component
{
public:
    enum class Method
    {
        Linear,
        EaseIn,
        EaseOut,
        EaseInOut,
        BounceIn,
        BounceOut
    };
    enum class Style
    {
        Once,
        Loop,
        PingPong
    };

    Method method = Method::Linear;
    Style style = Style::Once;
    Curve curve = Curve::Line(); // bends what the method gives
    float delay = 0;
    float duration = 1;
    /// Follows the battle's speed and stands still while the game is paused. Menus fade on real time.
    bool isScaled = false;
    /// Plays from the beginning whenever its node is switched on.
    bool restartsWhenOn = false;
    int group = 0; // several on one node, told apart by whoever plays them

    void PlayForward() { Play(true); }
    void PlayReverse() { Play(false); }
    void Play(bool forward);
    /// Forward, from the beginning.
    void Replay();
    /// Turns round, or starts again from where it ended.
    void Toggle();
    /// Shows the value at the start of the way it last went; the delay counts anew.
    void ResetToBeginning();
    /// Shows the value at this part of the way, 0 to 1, without playing.
    void Sample(float part);
    /// How much of the way is done, 0 to 1.
    float GetProgress() const { return progress; }
    void SetProgress(float value) { progress = Clamp01(value); }

    Calls onFinished;
    template <auto Finished, class Receiver> void SetOnFinished(Receiver& receiver)
    {
        onFinished.Set<Finished>(receiver);
    }
    template <auto Finished, class Receiver> void AddOnFinished(Receiver& receiver)
    {
        onFinished.Add<Finished>(receiver);
    }

protected:
    /// `part` may leave 0 to 1 where the curve does.
    virtual void Show(float part) = 0;

    /// The node's tween of that kind, or a new one, set up to play once from the beginning. A duration of
    /// zero or less shows the end at once.
    template <class T, class Value> static T& Start(Node& node, float duration, Value from, Value to)
    {
        T* tween = node.Get<T>();
        if (tween == nullptr)
        {
            tween = &node.Add<T>();
        }
        tween->from = from;
        tween->to = to;
        tween->Restart(duration);
        return *tween;
    }

private:
    void OnEnabled() override;
    void OnFrame() override;

    void Restart(float length);
    float Bend(float part) const;
    void Finish();

    float progress = 0;
    float waited = 0;
    bool isForward = true;
    bool isPlaying = true;
};

} // namespace Engine
