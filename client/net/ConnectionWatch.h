#pragma once

#include "engine/core/Object.h"

namespace Client
{

class NetWorkConnection;

/// Sees to it that nobody is left waiting in a game that leads nowhere: a lost connection is the player's
/// question until it is mended, and one that has ended in the background is mended without a word.
class ConnectionWatch : public Engine::Object
{
public:
    explicit ConnectionWatch(NetWorkConnection& connection) : connection(connection) {}

    void OnFrame();
    void OnPause(bool isPaused);

    void ShowLostConnection();
    /// Somebody has logged in with the player's account elsewhere: until he does so himself, no way leads
    /// back.
    void SetReplaced(bool isSo) { isReplaced = isSo; }
    /// Gives up what is under way.
    void RequestTimeOut();
    void StopWaiting();

    static bool IsOnLoginScene();

private:
    bool IsStranded() const;
    void KeepAsking();
    void HoldFight(bool isAway);

    NetWorkConnection& connection;
    std::shared_ptr<void> heldFight;
    int entered = 0; // the connection by which he came into the game
    bool isReplaced = false;
    bool isInBackground = false;
    double backgroundStart = 0;
    double nextQuestion = 0;
};

} // namespace Client
