#pragma once

#include "client/records/BattleTypes.h"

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
    void Enter(BattleStates newState) { state = newState; }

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
    /// Another battle begins, or the same once more.
    void Restart()
    {
        ++number;
        mode = {};
    }

private:
    BattleStates state{};
    int number = 0;
};

} // namespace TavGamePlay
