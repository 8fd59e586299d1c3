#pragma once

#include "engine/core/Ref.h"

namespace Client
{

class NetWorkConnection;
class SessionClient;
enum class NetWorkState;

/// The player's connection to the game server. Only the newest counts: what earlier ones still have to say
/// about themselves is passed over.
class GameLink : public Engine::Object
{
public:
    explicit GameLink(NetWorkConnection& owner);
    ~GameLink() override;

    /// False when there is nowhere to go. Else `handshaken` runs once the server has answered, or can't be
    /// reached.
    [[nodiscard]] bool Open(const std::string& host, int port, std::function<void()> handshaken);
    void Disconnect();
    /// Nobody waits for it any more.
    void End();
    /// And one that is still being opened brings nobody into the game.
    void Leave();

    SessionClient* GetClient() const { return client.get(); } // null before the first log-in
    int GetNumber() const { return number; }
    bool IsConnected() const;
    /// A long answer is arriving, however slowly.
    bool IsReceiving() const;

    /// Whether the player hears of its end.
    void Watch(bool isWatched);
    std::function<void()> onLost;
    /// How it stands: of an end the player hears.
    void Tell(NetWorkState state);

private:
    static void Tell(const Engine::Ref<GameLink>& self, int number, NetWorkState state);

    NetWorkConnection& owner;
    std::shared_ptr<SessionClient> client;
    int number = 0;
};

} // namespace Client
