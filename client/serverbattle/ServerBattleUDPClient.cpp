/*
 * Keeps one link to a battle server at a time and carries its messages between two threads.
 * Opening a link drops the one before it, and signing in waits until the connection stands. What
 * the server says is queued under a mutex on the network thread, then parsed and handed to Handle
 * on the main thread, provided that it came over the present link. A check once a frame gives the
 * battle up when the server has been silent for too long.
 */
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "client/base/DoOnMainThread.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/config/DescriptionFormatter.h"
#include "client/net/AsyncClient.h"
#include "client/net/MaskedText.h"
#include "client/playerdata/Player.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/Digest.h"

namespace Client
{

namespace
{

constexpr size_t MostWaiting = 8'000'000; // bytes; beyond that a server talks faster than anybody can listen
constexpr float LongestSilence = 30;      // seconds

} // namespace

ServerBattleUDPClient& ServerBattleUDPClient::GetInstance()
{
    static ServerBattleUDPClient instance;
    return instance;
}

ServerBattleUDPClient::ServerBattleUDPClient()
{
    // The hook belongs to AsyncClient as a class and not to one link, so it is set once; the
    // link's number tells later whose text it was.
    AsyncClient::HandleProtocolCallBack = [this](int link, std::string text)
    { HandleProtocolCallBack(link, std::move(text)); };
}

std::string ServerBattleUDPClient::Sign(int uid, int roomId, const std::string& secretCode)
{
    // The order and the separators are part of the proof: uid 7, room 12 and the secret "abc" give
    // the digest of "7::12::abc".
    return Engine::Md5(Engine::Concat(uid, "::", roomId, "::", secretCode));
}

void ServerBattleUDPClient::CreatClient(int roomId, const std::string& host, int port,
                                        const std::string& secretCode, int missionId)
{
    DisConnect();
    // Without this a new battle would stay deaf, as HandleBodies drops everything once
    // ExpectNothing was called.
    isOver = false;
    udpClient = std::make_unique<BattleLinkClient>();
    // The lambda keeps its own copy of the raised counter. If CreatClient runs again before the
    // answer comes, links has moved on and the late call does nothing.
    const auto started = [this, number = ++links, roomId, secretCode, missionId]
    {
        if (!udpClient || links != number) // of a battle that is over already
        {
            return;
        }
        if (!udpClient->IsConnected())
        {
            GiveUp();
            return;
        }
        const int uid = Player::GetOwnUid();
        Send(BattleAction::StartupConnect,
             {{"uid", uid}, {"id", roomId}, {"mid", missionId}, {"sig", Sign(uid, roomId, secretCode)}});
    };
    udpClient->InitClient(host, port, started);
}

void ServerBattleUDPClient::DisConnect()
{
    // The member is emptied before the link is closed, so whatever runs during disconnect()
    // already finds HasLink() false.
    if (const auto link = std::exchange(udpClient, nullptr))
    {
        link->disconnect();
    }
    awaited = heard = 0;
    silence = quiet = 0;
}

void ServerBattleUDPClient::HearOut()
{
    // Must come before DisConnect: without a link HandleBodies throws away what it finds.
    HandleBodies();
    DisConnect();
}

void ServerBattleUDPClient::Send(BattleAction action,
                                 std::initializer_list<std::pair<std::string_view, Json>> members)
{
    // LoadingProgress with a progress of 40 becomes {"act": 2, "progress": 40}.
    Json message = Json::Object({{"act", static_cast<int>(action)}});
    for (const auto& [name, value] : members)
    {
        message.Set(name, value);
    }
    Send(message);
}

void ServerBattleUDPClient::Send(const Json& message)
{
    if (udpClient)
    {
        if (Engine::Log::IsOn())
        {
            Engine::Log::Info("send msg: " + MaskedText(message));
        }
        Engine::Guard("battle link", [&] { udpClient->send(message); });
    }
}

void ServerBattleUDPClient::CheckSilence(float seconds, bool isFighting)
{
    if (udpClient && Services::battleManager && Services::battleManager->IsAlone())
    {
        DisConnect(); // he hasn't waited for that battle
    }
    if (!udpClient || isOver)
    {
        silence = quiet = 0;
        return;
    }
    // After a minute in the background only one second is added, so coming back doesn't reach the
    // limit at once.
    const float passed = std::min(seconds, 1.0f); // a long frame is a stay in the background
    const int now = udpClient->GetAwaited();
    // Silence grows only while something is unconfirmed and its amount stays the same. The
    // exchange stands first, so the new amount is remembered in either case.
    const bool isHeard = std::exchange(awaited, now) != now || now == 0;
    silence = isHeard ? 0 : silence + passed;
    const int datagrams = udpClient->CountHeard();
    const bool isTold = std::exchange(heard, datagrams) != datagrams;
    // Outside a fight the server may have nothing to say, so this clock stands at 0 there.
    quiet = isTold || !isFighting ? 0 : quiet + passed;
    if (std::max(silence, quiet) >= LongestSilence)
    {
        Engine::Log::Error("the battle server does not answer any more");
        GiveUp();
    }
}

/// Asked, as a tip would go with the battle's scene.
void ServerBattleUDPClient::GiveUp()
{
    DisConnect();
    if (UIManager::Instance)
    {
        UIManager::Ask({.text = DescriptionFormatter::GetInstance().DescFormat("reconnect_battle_lost"),
                        .confirm = [] {},
                        .hasOneButton = true,
                        .comesUnasked = true});
    }
    if (Services::battleManager && Services::battleManager->type != TavGamePlay::BattleTypes::None)
    {
        Services::battleManager->EndBattle();
    }
}

/// On the network thread.
void ServerBattleUDPClient::HandleProtocolCallBack(int link, std::string text)
{
    {
        // The lock ends with this block, before the main thread is called: HandleBodies takes the
        // same mutex, which cannot be locked twice by one thread.
        const std::lock_guard lock(mutex);
        waitingSize += text.size();
        buffers.push_back({link, std::move(text)});
        // The exchange lets the warning through once per flood, until HandleBodies clears the
        // flag. The text is queued all the same.
        if (waitingSize > MostWaiting && !AsyncClient::IsFlooded.exchange(true))
        {
            Engine::Log::Warning("the battle server says more than can be heard");
        }
    }
    DoOnMainThread::ExecuteOnMainThread([this] { HandleBodies(); });
}

void ServerBattleUDPClient::HandleBodies()
{
    std::vector<Body> bodies;
    {
        const std::lock_guard lock(mutex);
        // Taking the whole queue at once lets the handlers run without the lock. Of several calls
        // that were posted, the first takes everything and the others find it empty.
        bodies.swap(buffers);
        waitingSize = 0;
        AsyncClient::IsFlooded = false;
    }
    for (const Body& body : bodies)
    {
        // Asked anew for each body, since the one before may have ended the battle or replaced the
        // link.
        if (udpClient && !isOver && udpClient->GetNumber() == body.link) // else of a battle that is over
        {
            Engine::Guard("battle link", [&] { HandleBody(body.text); });
        }
    }
}

void ServerBattleUDPClient::HandleBody(const std::string& text)
{
    const auto message = Json::Parse(text);
    if (!message || !message->IsObject())
    {
        Engine::Log::Error("the battle server has sent no message: " + text.substr(0, 100));
        return;
    }
    if (Engine::Log::IsOn())
    {
        Engine::Log::Info("HandleProtocolCallBack:  " + MaskedText(*message));
    }
    Handle(static_cast<BattleAction>((*message)["act"].AsInt()), *message);
}

} // namespace Client
