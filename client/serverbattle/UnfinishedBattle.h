#pragma once

namespace Client
{

/// A battle with others that goes on without the player, who has lost the connection or has left the game:
/// the server keeps his place in its room, and he is asked whether he returns.
class UnfinishedBattle
{
public:
    /// Whoever enters the game is told of his room (0: of none).
    void CheckLastBattleState(int roomId, bool isRelogin);
    void ReconnectBattle();
    void GiveUpBattle();
    /// Home, from under that loading panel.
    static void QuitLastBattle(const char* panel);

private:
    void EndIfRefused(bool ok);

    int room = 0;
};

} // namespace Client
