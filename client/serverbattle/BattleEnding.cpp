#include "client/serverbattle/BattleEnding.h"
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BossCircle.h"
#include "client/battle/Fighters.h"
#include "client/heroes/Hero.h"
#include "client/net/NetWorkConnection.h"
#include "client/records/HeroRecords.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "client/services/Audio.h"
#include "client/ui/panels/PanelName.h"
#include "client/ui/panels/TemplatePanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Guard.h"
#include "engine/scene/Node.h"

namespace Client
{

using TavGamePlay::BattleModules;
using TavGamePlay::BattleTypes;

namespace
{

void HideHealth(const TavGamePlay::ActorList& team)
{
    for (const auto& actor : team)
    {
        if (actor)
        {
            actor->Tell(TavGamePlay::News::Speaking{"", false});
            actor->Tell(TavGamePlay::News::BarHidden{true});
        }
    }
}

bool IsOfAlliance()
{
    return Services::battleManager->CanBeJoined();
}

/// What the player has opened during the fight: it would lie over the panel that leads home, or under it.
void CloseHisPanels()
{
    constexpr const char* chat = "ChatPanel";
    constexpr const char* settings = "BattleSettingPanel";
    if (UIManager::IsScreenOpen(chat))
    {
        UIManager::CloseUIPanelByName(chat, true, false);
    }
    if (UIManager::IsTipPanelOpen(settings))
    {
        UIManager::CloseTipPanel(settings);
    }
}

} // namespace

void BattleEnding::Reset()
{
    now = {};
    ++battle;
}

/// Whatever goes on, the player has no part in it any more: nothing lies over the panel that ends the battle.
void BattleEnding::LeaveField()
{
    ServerBattleUDPClient::GetInstance().ExpectNothing();
    if (std::exchange(now.isOver, true))
    {
        return;
    }
    // It may be nobody's any more: the battle was to be loaded again.
    if (auto* const ui = UIManager::GetUI(PanelName::BattleMainUI))
    {
        ui->GetNode().SetActive(false);
    }
    const auto& fighters = Services::battleManager->fighters;
    HideHealth(fighters.players);
    HideHealth(fighters.allies);
    HideHealth(fighters.GetEnemies());
    // Dice and the like go, too.
    TavNotification::NotificationCenter::GetInstance().Announce(TavNotification::Events::BATTLE_IS_END);
    UIManager::CloseTipPanel("AllianceBossBattleUI");
    UIManager::CloseTipPanel("AllianceBossPlayerDeadPanel");
    UIManager::CloseTipPanel("TeamChatPanel");
    if (Services::battleManager->type != BattleTypes::None) // else he is at home, and hears of the last one
    {
        CloseHisPanels();
    }
    served.StopFight();
}

void BattleEnding::End(const Json& record)
{
    if (now.isOver || now.isTold)
    {
        return;
    }
    LeaveField();
    auto& fight = *Services::battleManager;
    if ((fight.type == BattleTypes::PVP || IsOfAlliance()) && record.At(2).IsInt())
    {
        now.result = static_cast<BattleResult>(record.At(2).AsInt());
    }
    if (now.isHurried)
    {
        ShowPanel();
    }
    else if (fight.type != BattleTypes::None)
    {
        const auto slowed = [this, self = Engine::Ref(&served), number = battle]
        {
            if (self && battle == number)
            {
                ReadyToShowPanel();
            }
        };
        fight.GetClock().SlowDown(slowed);
    }
    if (fight.type == BattleTypes::MPVE)
    {
        served.GetField().StopTeams();
    }
}

void BattleEnding::Hear(Word word)
{
    const BattleTypes type = Services::battleManager->type;
    const bool isFought = type == BattleTypes::MPVE || type == BattleTypes::RPVP;
    if (!isFought) // what is on the field has an end of its own
    {
        Engine::Guard("how a battle went", word);
    }
    else if (!now.isSeen && !now.isTold)
    {
        now.words.push_back(std::move(word));
    }
    else
    {
        Tell({std::move(word)});
    }
}

/// Each may forget all else of the battle.
void BattleEnding::Tell(const std::vector<Word>& words)
{
    for (const Word& word : words)
    {
        Engine::Guard("how a battle went", word);
        now.isTold = true;
    }
}

bool BattleEnding::IsWaitingForLastBlows() const
{
    return !now.words.empty() && !now.isOver &&
           TavDaemon::AsyncLoadSceneManager::GetInstance().CurrentProgress >= 1;
}

/// Then they come all at once, and what no record says the game server has said.
void BattleEnding::WaitForLastBlows(float seconds)
{
    constexpr float longestFrame = 1;   // beyond it the game was away
    constexpr float longestSilence = 3; // of a battle server that still has something to say
    if (!IsWaitingForLastBlows())
    {
        return;
    }
    now.patience -= std::min(seconds, longestFrame);
    const auto& link = ServerBattleUDPClient::GetInstance();
    ReportTimeLine& timeLine = served.GetTimeLine();
    const bool areThereMore = (link.HasLink() && link.GetSilence() < longestSilence) || !timeLine.IsEmpty();
    if (now.patience > 0 && areThereMore)
    {
        return;
    }
    const int number = battle;
    while (battle == number && !now.isOver && !timeLine.IsEmpty())
    {
        timeLine.AnalysisBattleReport(timeLine.GetFirstKey());
    }
    if (battle == number)
    {
        End(nullptr);
    }
}

void BattleEnding::ReadyToShowPanel()
{
    served.StartRoutine(WaitForPanel());
}

Engine::Routine BattleEnding::WaitForPanel()
{
    constexpr float shortest = 2;
    const auto& boss = Services::battleManager->circle.boss;
    const float death = boss && boss->Hero ? boss->Hero->CharacterItem->DeathDuration : 0;
    co_await Engine::WaitSeconds(std::max(death, shortest));
    if (IsOfAlliance())
    {
        Leave(false);
    }
    else
    {
        ShowPanel();
    }
}

void BattleEnding::ShowPanel()
{
    if (Services::audio)
    {
        Services::audio->StopBgMusic();
    }
    const bool isReplay = Services::battleManager->type == BattleTypes::PVP;
    if (IsOfAlliance() && !served.AllianceBossJoinBattleResult)
    {
        Services::battleManager->EndBattle(); // he has only looked on
    }
    else if (isReplay || IsOfAlliance())
    {
        const bool isWon = now.result == BattleResult::Attack_Win;
        const char* const victory = isReplay ? "ArenaVictoryPanel" : "AllianceBossBattleVictoryPanel";
        UIManager::ShowUIPanel(isWon ? victory : "BattleDefeatPanel");
    }
    now.isSeen = true;
    Tell(std::exchange(now.words, {}));
}

void BattleEnding::Leave(bool needRequest)
{
    ServerBattleUDPClient::GetInstance().Send(ServerBattleUDPClient::BattleAction::Disconnect);
    LeaveField();
    if (needRequest)
    {
        RequestToLeave();
    }
    else
    {
        ShowPanel();
    }
}

void BattleEnding::RequestToLeave()
{
    // Whatever the answer is: nobody stays in a battle that is over.
    const auto answered = [this, self = Engine::Ref(&served)](bool, const Json&)
    {
        if (self)
        {
            ShowPanel();
        }
    };
    Services::netWorkConnection->Request("connector.allianceHandler.leaveBossBattle",
                                         Json::Object({{"missionId", served.MissionId}}), answered);
}

} // namespace Client
