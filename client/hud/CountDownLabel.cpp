/*
 * Counts down in one label, or in two that split the seconds from their fraction. StartCountDown
 * sets the state and draws at once, and OnFrame goes on from there. RefreshText does the rest: it
 * writes the text, picks what is visible and stops the count at zero.
 */
#include "client/hud/CountDownLabel.h"
#include "client/base/Numbers.h"
#include "client/hud/HudTime.h"
#include "engine/core/Describe.h"
#include "engine/core/Numbers.h"
#include "engine/core/Rounding.h"
#include "engine/scene/Time.h"
#include "engine/widgets/Label.h"

namespace Client
{

namespace
{

void SetAlpha(const Engine::Link<Engine::Label>& label, bool isShown)
{
    if (label)
    {
        label->SetAlpha(isShown ? 1.0f : 0.0f);
    }
}

} // namespace

void CountDownLabel::StartCountDown(float duration, CountDownType type, bool showingInLast)
{
    leftTime = duration;
    showType = type;
    showsLastSecond = showingInLast;
    // This has to be set before RefreshText, which clears it again when the duration is 0 or less.
    isCounting = true;
    ShowTimeLabel();
    RefreshText();
}

void CountDownLabel::StopCountDown()
{
    isCounting = false;
    HideTimeLabel();
}

std::string CountDownLabel::FormatSeconds(float left)
{
    // Rounding down keeps 0.96 at "0.9", where rounding to the nearest tenth would bring back
    // "1.0". Negative time reads as "0.0".
    return left >= 1 ? Engine::ToText(Engine::ToInt(left))
                     : Engine::ToFixedText(std::floor(std::max(left, 0.0f) * 10) / 10, 1);
}

void CountDownLabel::OnFrame()
{
    if (isCounting && !HudTime::IsStoryPlaying())
    {
        // The text is drawn before time is taken off, so the first frame still shows the full
        // duration, and zero is noticed by the next refresh.
        RefreshText();
        leftTime -= Engine::Time::Delta();
    }
}

void CountDownLabel::RefreshText()
{
    leftTime = std::max(leftTime, 0.0f);
    if (showType == CountDownType::ShowSecondsType && LeftTimeLabel)
    {
        LeftTimeLabel->SetText(FormatSeconds(leftTime));
    }
    else if (showType == CountDownType::ShowMilliSecondsType && LeftLabel && RightLabel)
    {
        const std::string text = Engine::ToFixedText(Numbers::FormatFloat(leftTime, 2), 2);
        // "12.34" becomes "12" and ".34". The text must contain a point, as substr would throw
        // without one.
        const size_t point = text.find('.');
        LeftLabel->SetText(text.substr(0, point));
        RightLabel->SetText(text.substr(point));
    }
    if (showsLastSecond)
    {
        // This choice is made before the check for zero, so that the hiding in StopCountDown has
        // the last word.
        if (leftTime > 1)
        {
            HideTimeLabel();
        }
        else
        {
            ShowTimeLabel();
        }
    }
    if (leftTime <= 0)
    {
        StopCountDown();
    }
}

void CountDownLabel::ShowTimeLabel() const
{
    // With None no label is touched, and they stay as they were.
    if (showType != CountDownType::None)
    {
        const bool isSplit = showType == CountDownType::ShowMilliSecondsType;
        SetAlpha(LeftLabel, isSplit);
        SetAlpha(RightLabel, isSplit);
        SetAlpha(LeftTimeLabel, !isSplit);
    }
}

void CountDownLabel::HideTimeLabel() const
{
    SetAlpha(LeftLabel, false);
    SetAlpha(RightLabel, false);
    SetAlpha(LeftTimeLabel, false);
}

} // namespace Client

DESCRIBE(Client::CountDownLabel, Engine::Component)
{
    Field("LeftLabel", &Self::LeftLabel);
    Field("RightLabel", &Self::RightLabel);
    Field("LeftTimeLabel", &Self::LeftTimeLabel);
}
