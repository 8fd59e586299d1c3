#pragma once

#include "client/net/BattleLinkClient.h"
#include "engine/core/Json.h"

namespace Client
{

/// The client's end of the link to the battle server: opens one for each battle, signs in, and brings what
/// the server says to the main thread, in order. When the server cannot be reached, or hears nothing any
/// more, the player is told and brought home.
class ServerBattleUDPClient
{
public:
    using Json = Engine::Json;

    /// What a message is about: its member "act".
    enum class BattleAction
    {
        None,
        StartupConnect,
        LoadingProgress,
        CountDown,
        BattleReport,
        MoveAround,
        CastSkill,
        ClickActor,
        UpdateBossHP,
        AllianceBossMsg,
        ReviveActor,
        PrepareInitialData,
        Disconnect = 99
    };

    static ServerBattleUDPClient& GetInstance();

    /// In place of the link that is there.
    void CreatClient(int roomId, const std::string& host, int port, const std::string& secretCode,
                     int missionId);
    void DisConnect();
    /// The same, but what has come by now still counts: the battle may have ended with it.
    void HearOut();
    bool HasLink() const { return udpClient != nullptr; }
    /// {"act": …, …}; lost while there is no link.
    void Send(BattleAction action, std::initializer_list<std::pair<std::string_view, Json>> members = {});
    void Send(const Json& message);
    void SendLoadingProgress(int progress) { Send(BattleAction::LoadingProgress, {{"progress", progress}}); }
    /// Once a frame: whether the server still hears us, and in a fight, whether we hear it.
    void CheckSilence(float seconds, bool isFighting = false);
    /// In seconds, since the server has said anything. In a fight only.
    float GetSilence() const { return quiet; }
    /// The player learns that he has lost the battle, and does not stay in one that cannot go on.
    void GiveUp();
    /// The battle is over: whether the server hears the rest is of no importance.
    void ExpectNothing() { isOver = true; }

    /// What becomes of a message. The battle manager sets it.
    std::function<void(BattleAction action, const Json& message)> Handle = [](auto, auto&) {};

    /// The player's proof that the game server has sent him to that room.
    static std::string Sign(int uid, int roomId, const std::string& secretCode);

private:
    struct Body
    {
        int link;
        std::string text;
    };

    ServerBattleUDPClient();
    void HandleProtocolCallBack(int link, std::string text);
    void HandleBodies();
    void HandleBody(const std::string& text);

    std::unique_ptr<BattleLinkClient> udpClient;
    std::mutex mutex; // over what waits for the main thread
    std::vector<Body> buffers;
    size_t waitingSize = 0;
    int links = 0;     // counts them
    int awaited = 0;   // the text that the server has not confirmed
    float silence = 0; // since the server has confirmed anything
    int heard = 0;     // datagrams
    float quiet = 0;   // since the last one
    bool isOver = false;
};

} // namespace Client
