/*
 * Keeps the battle's state and a sum of the seconds spent in StoryMode, by which delayed calls are
 * put off.
 */
#include "client/battle/BattlePhase.h"
#include "engine/scene/Component.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

void BattlePhase::Enter(BattleStates newState)
{
    // Read before state and enteredAt change, because the sum depends on both.
    const double before = GetStoryTime();
    stories += newState == BattleStates::StoryMode && state != newState ? 1 : 0;
    state = newState;
    storyTime = before;
    enteredAt = Engine::Time::Now();
}

double BattlePhase::GetStoryTime() const
{
    return storyTime + (state == BattleStates::StoryMode ? Engine::Time::Now() - enteredAt : 0);
}

void BattlePhase::CallLater(Engine::Component& owner, float delay, std::function<void()> function,
                            std::string_view name) const
{
    owner.StartRoutine(CallAfter(delay, std::move(function)), name);
}

// Each round waits for as long as stories took during the round before: a delay of 5 with 3
// seconds of story inside waits 3 more, then calls if no story was told in those 3.
Engine::Routine BattlePhase::CallAfter(double delay, std::function<void()> function) const
{
    constexpr double nothing = 1e-5;
    double toldBefore = GetStoryTime();
    do
    {
        co_await Engine::WaitSeconds(delay);
        const double told = GetStoryTime();
        delay = told - std::exchange(toldBefore, told);
    } while (delay > nothing || state == BattleStates::StoryMode); // it may have begun in this very frame
    function();
}

} // namespace TavGamePlay
