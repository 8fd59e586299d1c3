/*
 * Follows one cast as a value between 0 and 1: it rises while the skill is sung and falls while it
 * is guided. Begin picks the first phase, Advance moves it on by the time passed and goes from
 * singing to guiding by itself, and PostOperationHint announces the skill's hint. The item is held
 * apart from the skill, so the hint can still be ended after the skill has gone.
 */
#include "client/hud/CastPhases.h"
#include "client/actors/Actor.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/heroes/Skill.h"
#include "client/hud/HudTime.h"
#include "client/records/SkillItem.h"

namespace Client
{

void CastPhases::Begin(const TavGamePlay::Actor& actor)
{
    mode = ProgressMode::None;
    actorId = actor.ActorId;
    skill = actor.CurrentSkill;
    item = skill ? skill->Item : nullptr;
    if (!item)
    {
        return;
    }
    if (item->SingDuration > 0)
    {
        mode = ProgressMode::SingMode;
        value = 0;
        duration = item->SingDuration;
    }
    else if (skill->GuideDuration > 0)
    {
        // A cast that starts with guiding also waits for the first hit point: 3 seconds of guiding
        // and a first hit at 0.5 make 3.5. After singing, Advance uses the guide time alone.
        StartOutput(skill->GuideDuration + (item->HitPoints.empty() ? 0 : item->HitPoints[0]));
    }
}

bool CastPhases::StartOutput(float seconds)
{
    // OutputMode is entered just with a positive duration, which Advance relies on when it divides
    // by it. The result tells Advance whether the cast goes on.
    mode = seconds > 0 ? ProgressMode::OutputMode : ProgressMode::None;
    value = seconds > 0 ? 1.0f : 0.0f;
    duration = seconds;
    return seconds > 0;
}

bool CastPhases::Advance(float seconds)
{
    if (mode == ProgressMode::None || HudTime::IsStoryPlaying())
    {
        return mode != ProgressMode::None;
    }
    if (!skill) // its fighter has gone
    {
        mode = ProgressMode::None;
        return false;
    }
    if (mode == ProgressMode::SingMode)
    {
        // A singing time of zero on the skill itself finishes the phase at once instead of
        // dividing by zero.
        value = skill->SingDuration > 0 ? value + seconds / skill->SingDuration : 1;
        return value < 1 || StartOutput(skill->GuideDuration);
    }
    // With a duration of 4, a step of 0.5 seconds takes off 0.125.
    value -= seconds / duration;
    if (value <= 0)
    {
        value = 0;
        mode = ProgressMode::None;
    }
    return mode != ProgressMode::None;
}

void CastPhases::PostOperationHint(bool isStart) const
{
    if (item && !item->OperationHint.empty())
    {
        TavNotification::TavEventArgs arguments;
        arguments.Set(TavNotification::EventKeys::Strategy, item->OperationHint)
            .Set(TavNotification::EventKeys::IsHintStart, isStart);
        TavNotification::NotificationCenter::GetInstance().Announce(
            TavNotification::Events::SKILLBUTTON_OPERATE_HINT, arguments);
    }
}

} // namespace Client
