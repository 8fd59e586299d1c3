#pragma once

#include "client/net/PlayerIdentity.h"
#include "client/net/VersionAnswer.h"
#include "engine/scene/Component.h"

namespace Client
{

class ConnectionWatch;
class GameEntry;
class GameLink;
class RequestQueue;
class StartUpRoad;

/// The one way to the game server. Others ask it; the work is done by its parts, in the order of a player's
/// way: the version check, the log-in and into the game, then request after request.
class NetWorkConnection : public Engine::Component
{
public:
    using Json = Engine::Json;
    using Callback = std::function<void(bool ok, Json data)>;

    NetWorkConnection();
    ~NetWorkConnection() override;

    /// In its turn, see RequestQueue. The callback hears (true, "data") or (false, the whole reply).
    void Request(const std::string& route, const Json& data = {}, Callback action = {});
    /// At once, and without an answer.
    void Notify(const std::string& route, const Json& data = {});
    /// Into the game again, after a lost connection. Nothing that was asked for is lost.
    void ReConnectNetWork();
    /// Back to the log-in scene. Nobody waits for an answer any more.
    void LogoutGame();

    StartUpRoad& GetRoad() const { return *road; }
    GameEntry& GetEntry() const { return *entry; }
    GameLink& GetLink() const { return *link; }
    RequestQueue& GetQueue() const { return *queue; }
    ConnectionWatch& GetWatch() const { return *watch; }

    PlayerIdentity player;
    VersionAnswer version;
    /// From the end of each entry into the game to the start of the next.
    bool IsInGame = false;
    bool StaticConfigLoaded = false;
    float GameInBackendDuration = 0; // seconds of the last stay in the background

    /// Forms of the six addresses below, in their order; "{0}" stands for the gateway's host.
    static inline std::vector<std::string> NETWORK_URL{
        "https://{0}:3001/", "https://{0}:3001/get_configure/", "https://{0}:3001/get_locale/", "{0}",
        "https://{0}:3021/", "https://{0}:3001/get_avatar/"};
    static inline std::string HTTP_URL;
    static inline std::string CONFIG_URL;
    static inline std::string LOCALE_URL;
    static inline std::string GATE_WAY_URL; // the bare host
    static inline std::string HTTP_ACCOUNT_URL;
    static inline std::string AVATAR_URL;
    static void UseGateWay(const std::string& host);
    /// The settings' hosts. The game goes to the first one, "server.gateway"; testers' scripts may choose.
    static inline std::string GATE_WAY_URL_PUBLIC_TW, GATE_WAY_URL_DEBUG, GATE_WAY_URL_TEST,
        GATE_WAY_URL_VERSIONREVIEW, GATE_WAY_URL_PUBLIC_TEST, GATE_WAY_URL_PUBLIC_PREVIEW,
        GATE_WAY_URL_PUBLIC_TAPTAP;

private:
    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;
    void OnApplicationPause(bool isPaused) override;
    void OnApplicationQuit() override;

    const std::unique_ptr<GameLink> link;
    const std::unique_ptr<RequestQueue> queue;
    const std::unique_ptr<GameEntry> entry;
    const std::unique_ptr<StartUpRoad> road;
    const std::unique_ptr<ConnectionWatch> watch;
};

} // namespace Client
