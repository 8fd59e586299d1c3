#pragma once

#include "client/records/BattleTypes.h"
#include "engine/scene/Routine.h"

namespace TavGamePlay
{

class Battle;

/// How far a battle has come.
class BattlePhase
{
public:
    static BattlePhase& Of(const Battle& battle);

    BattleModes mode{};    // side against side, or round a boss
    bool isReplay = false; // the same battle once more

    BattleStates GetState() const { return state; }
    void Enter(BattleStates newState);
    /// Which story is being told, or scene played, that the fight waits for. 0: none.
    int GetStory() const { return state == BattleStates::StoryMode ? stories : 0; }

    /// Another one after each reset: what was asked for in an earlier battle is of no use any more.
    int GetNumber() const { return number; }
    /// A callback that does nothing once the battle is another one. Not of an empty one: it would be called.
    template <class Function> auto InThisBattle(Function function) const
    {
        return [this, asked = number, function = std::move(function)](const auto&... arguments)
        {
            if (asked == number)
            {
                function(arguments...);
            }
        };
    }
    /// After seconds of the fight: those that pass in StoryMode don't count, so that a fight is the same
    /// whether the player reads or skips. Ends with the owner's other routines.
    void CallLater(Engine::Component& owner, float delay, std::function<void()> function,
                   std::string_view name = {}) const;

    /// Another battle begins, or the same once more.
    void Restart()
    {
        ++number;
        mode = {};
    }

private:
    double GetStoryTime() const; // in all battles
    Engine::Routine CallAfter(double delay, std::function<void()> function) const;

    BattleStates state{};
    double enteredAt = 0;
    double storyTime = 0; // before that
    int number = 0;
    int stories = 0; // in all battles
};

} // namespace TavGamePlay
