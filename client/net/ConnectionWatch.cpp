/*
 * Watches the link to the game server and asks the player what to do when it fails. Each frame
 * OnFrame looks for late answers, repeats a question that vanished unanswered, and holds the
 * battle's clock while the player is cut off. OnPause stops the watching in the background and
 * mends the link on return. Before the Lua side has started a plain retry box is shown, afterwards
 * the panel for lost connections.
 */
#include "client/net/ConnectionWatch.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/BattleClock.h"
#include "client/config/DescriptionFormatter.h"
#include "client/net/GameEntry.h"
#include "client/net/GameLink.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/RequestQueue.h"
#include "client/net/session/SessionClient.h"
#include "client/net/StartUpRoad.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/script/CoreBindLua.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/scene/Time.h"

namespace Client
{

using TavNotification::Events;
using TavNotification::NotificationCenter;

namespace
{

constexpr const char* LostQuestion = "ReConnectNetWorkPanel";

} // namespace

bool ConnectionWatch::IsOnLoginScene()
{
    return TavDaemon::AsyncLoadSceneManager::GetInstance().CurrentAsyncLoadScene == "LoginScene";
}

void ConnectionWatch::OnFrame()
{
    if (connection.GetQueue().IsLate() || connection.GetEntry().IsLate())
    {
        RequestTimeOut();
    }
    // Remembers the link that last was in the game; ShowLostConnection compares it with the
    // present one.
    entered = connection.IsInGame ? connection.GetLink().GetNumber() : entered;
    KeepAsking();
    // Nobody can lead one behind the question, nor while its answer is carried out.
    HoldFight(UIManager::IsTipPanelOpen(LostQuestion) ||
              (connection.GetLink().GetClient() != nullptr && !connection.IsInGame));
}

void ConnectionWatch::OnPause(bool isPaused)
{
    GameLink& link = connection.GetLink();
    // Noted even without a client, because KeepAsking must stay silent in the background.
    isInBackground = isPaused;
    if (link.GetClient() == nullptr)
    {
        return;
    }
    auto& bus = NotificationCenter::GetInstance();
    if (isPaused)
    {
        backgroundStart = Engine::Time::Real();
        bus.Announce(Events::GAME_ENTER_BACKGROUND);
        link.Watch(false); // what ends there is mended on the way back
        return;
    }
    // Set before the events go out, so that their listeners can read how long the game was away.
    connection.GameInBackendDuration = static_cast<float>(Engine::Time::Real() - backgroundStart);
    bus.Announce(Events::GAME_ENTER_FOREGROUND);
    bus.Announce(Events::LUA_EVENT_GAME_ENTER_FOREGROUND, NotificationCenter::Array());
    link.Watch(true);
    if (link.IsConnected())
    {
        Services::serverBattleManager->BattleResumeEnterForeground();
    }
    else
    {
        connection.ReConnectNetWork();
    }
}

void ConnectionWatch::StopWaiting()
{
    connection.GetEntry().GiveUp();
    connection.GetQueue().GiveUp();
}

void ConnectionWatch::ShowLostConnection()
{
    StopWaiting();
    const SessionClient* const client = connection.GetLink().GetClient();
    // Once set here it stays set, so later questions give the same reason even when the client is
    // gone.
    isReplaced |= client != nullptr && client->IsReplaced();
    const bool wasIn = !IsOnLoginScene() && entered == connection.GetLink().GetNumber();
    const bool isOther = client != nullptr && client->GetTransporter().IsDistrusted();
    // The first that applies wins: replaced, then other settings, then lost, then no answer. If
    // link 3 was in the game and the present one is 4, wasIn is false and the player reads that
    // nobody answered.
    const char* const reason = isReplaced ? "request_error_401"
                               : isOther  ? "notice_otherSettings"
                               : wasIn    ? "notice_lost"
                                          : "notice_noAnswer";
    HoldFight(true); // silences what is heard: the question comes after it
    UIManager::ShowTipPanel(LostQuestion, {Engine::ToValue(reason)});
}

void ConnectionWatch::RequestTimeOut()
{
    connection.GetQueue().isRequesting = false;
    if (CoreBindLua::GetInstance().IsLuaStartupSuccess)
    {
        ShowLostConnection();
        return;
    }
    StopWaiting();
    const auto& texts = DescriptionFormatter::GetInstance();
    UIManager::Ask({.text = texts.DescFormat("ui_reconnect_network"),
                    .confirm =
                        [self = Engine::Ref(this)]
                    {
                        if (self)
                        {
                            self->connection.GetRoad().SwitchNetWork();
                        }
                    },
                    .confirmLabel = texts.DescFormat("ui_button_retry"),
                    .hasOneButton = true});
}

/// The player has left the log-in behind, and neither is in the game nor on his way there; or he waits for an
/// answer that was given up.
bool ConnectionWatch::IsStranded() const
{
    // While an entry is under way nothing is asked. Otherwise being outside the game is enough,
    // and inside it the queue must be stuck.
    const RequestQueue& queue = connection.GetQueue();
    return connection.GetLink().GetClient() != nullptr && !IsOnLoginScene() &&
           CoreBindLua::GetInstance().IsLuaStartupSuccess && !connection.GetEntry().IsOnTheWay() &&
           !queue.IsEntering() && (!connection.IsInGame || queue.IsStuck());
}

/// A change of scene or the back key takes the question off the screen, but answers nothing.
void ConnectionWatch::KeepAsking()
{
    constexpr double pause = 1; // seconds, should the panel not come
    // The time is unscaled, so a slowed or halted game does not delay the question. Asked at 10.0
    // and taken away at 10.2, it returns at 11.0.
    if (!isInBackground && IsStranded() && !UIManager::IsTipPanelOpen(LostQuestion) &&
        Engine::Time::UnscaledNow() >= nextQuestion)
    {
        nextQuestion = Engine::Time::UnscaledNow() + pause;
        ShowLostConnection();
    }
}

void ConnectionWatch::HoldFight(bool isAway)
{
    const bool isHeld = isAway && Services::battle && Services::battle->GetClock().IsRunning();
    // Called every frame: the new hold is taken before the old one is replaced, so the clock does
    // not slip between the two. Without a running battle, or once the player is back, null drops
    // the hold.
    heldFight = isHeld ? Services::battle->GetClock().Hold() : nullptr;
}

} // namespace Client
