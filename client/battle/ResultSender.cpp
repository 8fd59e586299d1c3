/*
 * Takes a fight from its first end to the panel that closes it. End fixes the status and collects
 * the report, Send then picks the module's route, Request and OnReply deal with the server and
 * merge its answer, and Complete waits a little before ShowEndBattlePanel opens the panel. Two
 * static tables, one of routes and one of panels, tie a module to the methods called on the way.
 * The member reply serves twice: it carries the report up to Send and the merged answer from
 * Complete on. A refused result goes round between Request and OnReply until it is accepted or the
 * player gives up.
 */
#include "client/battle/ResultSender.h"
#include "client/actors/Actor.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattleNews.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BattleReport.h"
#include "client/battle/BattleStars.h"
#include "client/battle/BossCircle.h"
#include "client/battle/CirclingTeam.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/WaveDirector.h"
#include "client/config/DescriptionFormatter.h"
#include "client/heroes/Hero.h"
#include "client/net/NetWorkConnection.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/Player.h"
#include "client/records/HeroRecords.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/script/CoreBindLua.h"
#include "client/services/Audio.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/GuardOutside.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

/// The road from the end of a fight to its panel. The bodies are in ResultBodies.cpp, what replies change in
/// ResultReplies.cpp.
namespace TavGamePlay
{

using Client::Services;
using Client::UIManager;
using Engine::ToValue;

namespace
{

/// What the question says after a refusal, as it lies over the panel that tells the reason.
std::string FindReason(const Engine::Json& refusal)
{
    constexpr int told = 1012; // to players: the key of a text, or the words themselves
    const auto& texts = Client::DescriptionFormatter::GetInstance();
    // Only code 1012 carries something for players. If the data are the key of a text, that text
    // is shown; if no text belongs to them, they are shown as they stand; the common error text
    // comes last.
    const std::string said = refusal["code"] == Engine::Json(told) ? refusal["data"].ToText() : "";
    const std::string own = texts.DescFormat(said);
    return !own.empty() ? own : !said.empty() ? said : texts.DescFormat("request_error_common");
}

} // namespace

ResultSender::ResultSender(ClientBattleManager& client, BattleManager& battle)
    : client(client), battle(battle)
{
}

// The table is static, so the reference outlives the call, and callbacks that wait for the server
// can hold on to it. A module without a row gets the last one, which therefore has to stay at the
// end.
const ResultSender::Route& ResultSender::FindRoute(BattleModules module)
{
    using enum BattleModules;
    using R = ResultSender;
    static constexpr const char* resources = "connector.resourcesMissionHandler.endResourceBattle";
    static constexpr const char* crusade = "connector.crusadeHandler.endAttackMonster";
    // A row holds the module, the request, the method that fills the body, the one that merges the
    // answer, and whether the report goes along. Rows without a request have null methods; Send
    // returns before it would call them.
    static const Route routes[] = {
        {PVE_Crusade_Monster, crusade, &R::FillCrusade, &R::MergeCrusade, false},
        {PVE_Crusade_Hero, crusade, &R::FillCrusade, &R::MergeCrusade, false},
        {PVE_Training, "connector.trainingHandler.battleEnd", &R::FillTraining, &R::MergeTraining},
        {PVE_Resources_Coin, resources, &R::FillResources, &R::MergeResources},
        {PVE_Resources_EXP, resources, &R::FillResources, &R::MergeResources},
        {PVE_Resources_Talent, resources, &R::FillResources, &R::MergeResources},
        {PVE_Resources_Dust, resources, &R::FillResources, &R::MergeResources},
        {PVE_BIG_SECRET, "connector.secretMissionHandler.battleEnd", &R::FillSecret, &R::Drop},
        {PVE_ENDLESS_CHALLENGE, "connector.battleHandler.endEndlessBattle", &R::FillEndless, &R::Drop},
        {PVE_BOSS_CHALLENGE, "connector.battleHandler.endBossBattle", &R::FillMission,
         &R::MergeBossChallenge},
        {PVE_UltimateChallenge, "connector.battleHandler.endRaceBattle", &R::FillUltimateChallenge,
         &R::MergeUltimateChallenge},
        {PVE_ProfessionChallenge, "connector.battleHandler.endProfessionBattle", &R::FillProfession,
         &R::MergeProfession},
        {PVE_Teach, nullptr, nullptr, nullptr},
        {PVE_Guide, "connector.playerHandler.saveClientData", &R::FillGuide, &R::Drop, false},
        {PVE_World_Boss, "connector.battleHandler.endAttckWordBoss", &R::FillWorldBoss, &R::PassOn},
        {PVE_UltimateTraining, "connector.battleHandler.endUltimateBattle", &R::FillUltimateTraining,
         &R::PassOn},
        {PVE_RaceChallenge, "connector.raceChallengeHandler.endRaceChallengeBattle", &R::FillRaceChallenge,
         &R::PassOn},
        {PVE_Holy_Temple, "connector.battleHandler.endHolyTempleMission", &R::FillHolyTemple,
         &R::MergeHolyTemple},
        {PVP_Simulator, nullptr, nullptr, nullptr},
        {PVE_Arena, "connector.arena2Handler.endArenaBattle", &R::FillArena, &R::MergeArena},
        // Every other one; the last.
        {None, "connector.battleHandler.endMissionBattle", &R::FillMission, &R::MergeMission}};
    const auto found = std::ranges::find(routes, module, &Route::module);
    return found != std::end(routes) ? *found : *std::prev(std::end(routes));
}

const ResultSender::EndPanel& ResultSender::FindPanel(BattleModules module)
{
    using enum BattleModules;
    using R = ResultSender;
    static constexpr const char* resources = "MapResourcesBattleEndPanel";
    // A row holds the module, its panel, whether a loss shows the defeat panel instead, and the
    // method that builds the values. PVE_BOSS_CHALLENGE and PVE_Holy_Temple have a route but no
    // row here, so the last row serves them.
    static const EndPanel panels[] = {
        {PVE_Crusade_Monster, "CrusadeBattleEndPanel", true, &R::ShowNothing},
        {PVE_Crusade_Hero, "CrusadeBattleEndPanel", true, &R::ShowNothing},
        {PVE_Training, "GeneralBattleVictoryPanel", true, &R::ShowNothing},
        {PVE_Resources_Coin, resources, false, &R::ShowResources},
        {PVE_Resources_EXP, resources, false, &R::ShowResources},
        {PVE_Resources_Talent, resources, false, &R::ShowResources},
        {PVE_Resources_Dust, resources, false, &R::ShowResources},
        {PVE_BIG_SECRET, "SecretMissionBattleEndPanel", false, &R::ShowWhetherNotLost},
        {PVE_ENDLESS_CHALLENGE, "EndlessChallengeEnd", false, &R::ShowWhetherWon},
        {MPVE_ALLIANCEBOSS, nullptr, false, &R::ShowNothing},
        {PVE_UltimateChallenge, "UltimateChallengeWinPanel", true, &R::ShowReply},
        {PVE_ProfessionChallenge, "ProfessionChallengeEndPanel", true, &R::ShowProfession},
        {PVE_Teach, "TeacherEndBattle", true, &R::ShowNothing},
        {PVE_Guide, "BattleVictoryPanel", false, &R::ShowAllStars},
        {PVE_World_Boss, "WorldBossBattleEndPanel", false, &R::ShowWorldBoss},
        {PVE_UltimateTraining, "UltimateEndBattlePanel", false, &R::ShowUltimateTraining},
        {PVE_RaceChallenge, "RaceChallengeBattleEndPanel", false, &R::ShowReply},
        {PVE_Arena, "ArenaVictoryPanel", false, &R::ShowReply},
        // Every other one; the last.
        {None, "BattleVictoryPanel", true, &R::ShowReplyAndStars}};
    const auto found = std::ranges::find(panels, module, &EndPanel::module);
    return found != std::end(panels) ? *found : *std::prev(std::end(panels));
}

void ResultSender::End(BattleStatus endStatus, bool byEscape)
{
    // Sets the flag and tests its old value in one step, so that a second end, even one set off by
    // the calls below, returns at once and leaves status and report alone.
    if (std::exchange(hasEnded, true))
    {
        return;
    }
    status = endStatus;
    isEscape = byEscape;
    client.GetCirclingTeam().IsMoving = false;
    battle.phase.Enter(BattleStates::None);
    battle.GetClock().Stop();
    TavNotification::NotificationCenter::GetInstance().Announce(TavNotification::Events::BATTLE_IS_END);
    // Counted here, before the delayed Send, so that the star for completing the level is in when
    // TakeStars runs.
    if (IsWon())
    {
        battle.GetClock().SlowDown({});
        battle.GetStars().Count(Client::BattleStarRuleTypes::MissionComplete);
    }
    client.GetWaves().Stop();
    reply = client.GetReport().End();
    // The last death is counted only once this call is over.
    client.CallLater(0, [this] { Send(); });
    Tell(battle, News::BattleDecided{});
}

// Does nothing unless a result is waiting. Send asks the scripts anew and may hold the result back
// again, so this can be called repeatedly.
void ResultSender::GoOn()
{
    if (isHeldBack)
    {
        Send();
    }
}

void ResultSender::Send()
{
    // Empties reply, so that the report is not shown as an answer where none follows. A guide
    // result that was held back passes here twice and finds no report the second time, but its
    // route does not send one.
    const Json report = std::exchange(reply, {});
    const Route& route = FindRoute(battle.module);
    // Comes before the branches, so that it also runs for results that are not sent.
    TakeStars();
    // The simulator goes straight to its panel, without the wait and the story that Complete adds.
    if (battle.Is(BattleModules::PVP_Simulator))
    {
        ShowEndBattlePanel();
        return;
    }
    // Modules without a request and trainings that were not won have nothing to send, but still
    // reach their panel through Complete, with an empty result.
    if (route.name == nullptr || (battle.Is(BattleModules::PVE_Training) && !IsWon()))
    {
        Complete({});
        return;
    }
    // Only the guide can be held back. The flag is set anew on each pass, so once the scripts
    // agree, a later GoOn does not send the result again.
    isHeldBack =
        battle.Is(BattleModules::PVE_Guide) && !Client::CoreBindLua::GetInstance().CheckEndBattleGuide();
    if (isHeldBack)
    {
        return;
    }
    Json body = Json::Object();
    if (route.hasReport)
    {
        body.Set("battleReport", report);
    }
    (this->*route.fill)(body);
    Request(route, body);
}

void ResultSender::Request(const Route& route, const Json& body)
{
    const auto& connection = Services::netWorkConnection;
    // The empty object counts as an accepted answer, so the merge still records what the client
    // knows by itself and the panel follows.
    if (!connection || !Client::Settings::HasServer())
    {
        OnReply(route, body, true, Json::Object()); // nobody keeps score of a game without a server
        return;
    }
    // The body goes along with the callback, so that a retry can send it again without filling a
    // new one.
    const auto answered = [this, &route, body](bool ok, const Json& data) { OnReply(route, body, ok, data); };
    connection->Request(route.name, body, battle.phase.InThisBattle(answered));
}

void ResultSender::OnReply(const Route& route, const Json& body, bool ok, const Json& data)
{
    if (ok)
    {
        // Declared outside the guarded call: if the merge breaks off, this stays empty and
        // Complete goes on with it.
        Json shown;
        // The fight is over and its panel must come, whatever the server has left out.
        Engine::GuardOutside(route.name, [&] { shown = (this->*route.merge)(data); });
        Complete(shown);
        return;
    }
    // The connection has said what is wrong, below the question: that goes with it.
    const auto closeError = [] { UIManager::CloseTipPanel("RequestErrorPanel"); };
    // Goes back to Request only, so that nothing done in End or Send is repeated.
    const auto again = [this, &route, body, closeError]
    {
        closeError();
        Request(route, body);
    };
    // Giving up ends the battle without an end panel. No merge has run by then, so this result has
    // changed nothing in the stored data.
    const auto home = [this, closeError]
    {
        closeError();
        battle.EndBattle();
    };
    const auto& texts = Client::DescriptionFormatter::GetInstance();
    UIManager::Ask({.text = FindReason(data),
                    .confirm = battle.phase.InThisBattle(again),
                    .cancel = battle.phase.InThisBattle(home),
                    .confirmLabel = texts.DescFormat("ui_button_retry"),
                    .comesUnasked = true});
}

// Gives 0 where there is no boss or its record is missing; the shortest wait in Complete then
// applies.
float ResultSender::GetBossDeathDuration() const
{
    const auto& boss = battle.circle.boss;
    return boss && boss->Hero && boss->Hero->CharacterItem ? boss->Hero->CharacterItem->DeathDuration : 0;
}

void ResultSender::Complete(Json result)
{
    constexpr float shortest = 2;
    // Stored before the wait, because the panel's values are read from reply only when it opens.
    reply = std::move(result);
    const auto show = [this]
    {
        const auto showPanel = [this] { ShowEndBattlePanel(); };
        // The story is tried only after a win. If ExcuteStoryLine returns true, opening the panel
        // is left to the callback it was given; otherwise the panel opens at once.
        if (!IsWon() || !client.ExcuteStoryLine("battle_end", showPanel))
        {
            showPanel();
        }
    };
    // A boss that takes 3.5 seconds to die delays the panel by 3.5, one that takes 1.2 by the
    // minimum of 2. An escape is not delayed.
    client.CallLater(isEscape ? 0 : std::max(shortest, GetBossDeathDuration()), show);
}

void ResultSender::ShowEndBattlePanel()
{
    TavRender::LumoplayRenderMasterControlAgent::BlurMainCamera(true);
    if (Services::audio)
    {
        Services::audio->StopBgMusic();
    }
    const EndPanel& panel = FindPanel(battle.module);
    // The method pointer stands for the four resource modules, as no other row uses ShowResources.
    // A new row with it would also get their treatment of escapes.
    const bool isResource = panel.getParameters == &ResultSender::ShowResources;
    // Leaving one of these early shows the defeat panel, although their rows do not reserve the
    // panel for winners.
    const bool isLeft = isEscape && (isResource || battle.Is(BattleModules::PVE_World_Boss));
    // Tests for Lose and not for a missing win, so an end that is neither opens the module's own
    // panel even where losers would not see it.
    const bool isDefeat = isLeft || (panel.isForWinnersOnly && status == BattleStatus::Lose);
    if (panel.name != nullptr)
    {
        const auto show = [&]
        {
            UIManager::ShowUIPanel(isDefeat ? "BattleDefeatPanel" : panel.name, true,
                                   isDefeat ? Values() : (this->*panel.getParameters)());
        };
        // If the panel fails to open, the player would be left in a finished fight, so the battle
        // is ended and no level-up panel follows.
        if (!Engine::Guard(panel.name, show))
        {
            battle.EndBattle();
            return;
        }
    }
    // Comes after the end panel, and also for a module that has none. It has a guard of its own,
    // so that a failure here does not end the battle.
    if (Client::DataCenterManager::GetInstance().IsPlayerLevelUp && !isLeft)
    {
        Engine::Guard("PlayerLevelUpPanel", [] { UIManager::ShowTipPanel("PlayerLevelUpPanel"); });
    }
}

int ResultSender::GetMilliseconds() const
{
    // The clock counts in seconds: 12.5 gives 12500.
    return Engine::ToInt(battle.GetClock().used * 1000);
}

// What the panels show.

ResultSender::Values ResultSender::ShowReply() const
{
    // The values reach the panel as a plain list, so their order carries the meaning, here and in
    // the methods below.
    return {ToValue(reply)};
}

ResultSender::Values ResultSender::ShowReplyAndStars() const
{
    return {ToValue(reply), ToValue(starLevel)};
}

ResultSender::Values ResultSender::ShowResources() const
{
    // The middle value is a text such as 3/10, the enemies dead out of the total.
    return {ToValue(reply), ToValue(Engine::Concat(client.EnemyDeathCount(), "/", client.EnemyTotalCount())),
            ToValue(starLevel)};
}

// Unlike ShowWhetherWon, this is also true for an end that is neither won nor lost.
ResultSender::Values ResultSender::ShowWhetherNotLost() const
{
    return {ToValue(status != BattleStatus::Lose)};
}

ResultSender::Values ResultSender::ShowWhetherWon() const
{
    return {ToValue(IsWon())};
}

ResultSender::Values ResultSender::ShowProfession() const
{
    return {ToValue(reply), ToValue(GetMilliseconds()), ToValue(client.CurrentLevelId)};
}

// Fills the same two places as ShowReplyAndStars, since both serve BattleVictoryPanel: the reply
// stays empty, and the mask is full however the guide fight went.
ResultSender::Values ResultSender::ShowAllStars() const
{
    return {Engine::Value(), ToValue(7)};
}

ResultSender::Values ResultSender::ShowWorldBoss() const
{
    // The time is in whole seconds here, while the profession and ultimate training panels get
    // milliseconds.
    return {ToValue(reply), ToValue(battle.GetTeamDamage()), ToValue(Engine::ToInt(battle.GetClock().used))};
}

ResultSender::Values ResultSender::ShowUltimateTraining() const
{
    return {ToValue(starLevel), ToValue(GetMilliseconds()), ToValue(reply)};
}

} // namespace TavGamePlay
