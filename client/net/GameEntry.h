#pragma once

#include "engine/core/Json.h"
#include "engine/scene/Routine.h"

namespace Client
{

class NetWorkConnection;

/// The player's way into the game: the log-in, a connection, the account, the home scene. After a lost
/// connection he goes it again, and stays where he is.
class GameEntry : public Engine::Object
{
public:
    using Json = Engine::Json;
    using Callback = std::function<void(bool ok, Json data)>;

    explicit GameEntry(NetWorkConnection& connection) : connection(connection) {}

    /// Asks the gateway who the player is, once the log-in scene is ready for him. Only the newest log-in
    /// counts, and none after a log-out.
    void RequestLogIn(const std::string& route, const std::string& body, const Callback& callback,
                      int urlType);
    /// From a log-out until the log-in panel opens again nobody comes in.
    void Close();
    void Open();
    /// Without a publisher: for developers, with the token that the settings hold.
    void InitPlarformInfo(const std::string& requestURL, const std::string& userID, int uid);
    void EnterGameDebugCallBack(bool ok, const Json& data);
    /// Opens a new connection to the player's connector and enters the game. Again, it refreshes the player's
    /// data and leaves the scene alone.
    void InitSessionClient(bool isAgain);
    void EnterGame(bool isAgain);
    void HandleEnterGameCallBack(bool ok, const Json& data);
    void WaitForLoadGuideScene();
    Engine::Routine WaitForLoadMainScene();
    void AfterEnterGame(bool isAgain);

    /// The server has taken its time with the handshake.
    bool IsLate() const;
    void GiveUp();
    /// No request of his is under way, and yet he is.
    bool IsOnTheWay() const;

    bool isRelogin = false;

private:
    void OnHandshake();
    void ReportEntry();
    /// Runs for the answer to what the present connection was asked, if there is no newer one by then.
    Callback OfThisConnection(Callback answered);

    NetWorkConnection& connection;
    bool isClosed = false;
    std::function<void()> early; // the log-in of whoever came meanwhile
    double handshakeStart = 0;   // 0: none is waited for
    std::string sceneOfEntry;    // where the player has logged in
    int comingHome = 0;          // the connection whose player sees the home scene next
};

} // namespace Client
