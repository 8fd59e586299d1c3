#pragma once

#include "client/battle/ActorList.h"
#include "client/records/BattleTypes.h"
#include "tests/net/GameSession.h"

namespace Testing
{

/// Whole levels, from the village to the panel that ends them, with heroes who choose their skills
/// themselves.
class LevelSession : public GameSession
{
protected:
    using GameSession::GameSession;

    void Enter();
    /// As the list of levels does it.
    static void Begin(int level, TavGamePlay::BattleModules module = TavGamePlay::BattleModules::None);
    /// The same, without the story of a level that was won.
    static void BeginAgain(int level, TavGamePlay::BattleModules module = TavGamePlay::BattleModules::None);
    static void Leave();
    static bool IsAtHome();
    static bool IsFighting();

    /// Game time, as fast as it goes, but for what the server is asked meanwhile. Stories that come between
    /// are skipped.
    bool StepFor(float seconds, const std::function<bool()>& isSo);
    /// To the panel. Enemies who have begun to fight are felled, unless they are to defend themselves.
    bool Play(const std::vector<std::string>& panels, bool isFair = false);
    /// All of them, as by one blow.
    static void Fell(TavGamePlay::ActorList team);
    /// Whatever waits to be used again is gone.
    static void EmptyPools();
    /// A buff of that one row, which no table has.
    static void Give(TavGamePlay::Actor& carrier, TavGamePlay::Actor& by, std::vector<double> row);
    /// What the server was told last, by the end of its route.
    Engine::Json TakeResult(const std::string& route);
};

} // namespace Testing
