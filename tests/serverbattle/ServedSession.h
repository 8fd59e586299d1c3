#pragma once

#include "client/base/Services.h"
#include "client/serverbattle/ServerActor.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "tests/battle/LevelSession.h"
#include "tests/support/HeldNetworkClock.h"

namespace Testing
{

/// Battles that the development server decides, from the village and back.
class ServedSession : public LevelSession
{
protected:
    using LevelSession::LevelSession;

    // Levels.
    static constexpr int Giant = 40001;
    static constexpr int Duel = 40002;
    static constexpr int AlliancesGiant = 40003;
    static constexpr int Replay = 40004;

    static bool IsAtHome();
    static bool IsFighting() { return Battle().IsBattleStart; }
    static Client::ServerBattleManager& Battle() { return *Client::Services::serverBattleManager; }
    static TavGamePlay::ServerActor* Find(int id);
    /// What gets lost on the way is said again by the game's time too, however fast that goes.
    void Settle() override;
    /// For the server. The game is asleep, as in the background.
    void PassTime(double seconds);
    /// How long a duel is fought: each goes the same way. This one is over then, and the player at home.
    double TimeADuel();
    /// As if the battle server had said it.
    void Tell(const std::string& message);
    /// Every record that was executed: "ActorMove: 17", …
    std::vector<std::string> GetTrace() const;
    static std::vector<int> GetNumbers(const std::vector<std::string>& trace);

private:
    const HeldNetworkClock networkClock;
    double lastTime = Engine::Clock::Elapsed();
};

} // namespace Testing
