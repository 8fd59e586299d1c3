/*
 * Starts the tweens of one group on a node when it is clicked, pressed or hovered over, and runs
 * onFinished once when all of them have ended. Play counts the tweens it starts, and CountDown
 * takes one off for each that ends.
 */
#include "engine/widgets/PlayTween.h"
#include "engine/animation/Tween.h"
#include "engine/core/Describe.h"

namespace Engine
{

void PlayTween::Play(bool forward)
{
    Node& node = target ? *target : GetNode();
    if (showsTarget)
    {
        node.SetActive(true);
    }
    playing = 1; // this call: without any tweens all have ended, too
    for (Tween* tween : node.GetAll<Tween>())
    {
        if (tween->group != group)
        {
            continue;
        }
        ++playing;
        // A tween may still have this listener from an earlier Play; twice in the list, it would
        // count down twice.
        tween->onFinished.Remove<&PlayTween::CountDown>(*this);
        tween->onFinished.Add<&PlayTween::CountDown>(*this, true);
        // Equal values play forward, so with playsForward off, a release or the pointer's leaving
        // does.
        tween->Play(forward == playsForward);
        if (resetsOnPlay)
        {
            tween->ResetToBeginning();
        }
    }
    // Takes off the call's own 1. Two tweens make 3, this leaves 2, and the last to end reaches 0;
    // without it a tween that ends within the loop could finish the whole too early.
    CountDown();
}

void PlayTween::CountDown()
{
    if (--playing == 0)
    {
        onFinished.Run("tweens finished");
    }
}

void PlayTween::OnClick()
{
    if (trigger == Trigger::OnClick)
    {
        Play(true);
    }
}

void PlayTween::OnPress(bool isPressed)
{
    if (trigger == Trigger::OnPress)
    {
        Play(isPressed);
    }
}

void PlayTween::OnHover(bool isOver)
{
    if (trigger == Trigger::OnHover)
    {
        Play(isOver);
    }
}

} // namespace Engine

DESCRIBE(Engine::PlayTween, Engine::Component)
{
    Enum<Self::Trigger>("Trigger", {{"OnClick", Self::Trigger::OnClick},
                                    {"OnPress", Self::Trigger::OnPress},
                                    {"OnHover", Self::Trigger::OnHover}});
    Field("target", &Self::target);
    Field("group", &Self::group);
    Field("trigger", &Self::trigger);
    Field("playsForward", &Self::playsForward);
    Field("resetsOnPlay", &Self::resetsOnPlay);
    Field("showsTarget", &Self::showsTarget);
    Field("onFinished", &Self::onFinished);
    Method("Play", &Self::Play);
}
