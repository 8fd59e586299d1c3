#pragma once

#include "client/records/BattleTypes.h"
#include "engine/core/Json.h"
#include "engine/core/Value.h"

namespace TavGamePlay
{

class BattleManager;
class ClientBattleManager;

/// The end of one attempt at a level: tells the server how it went, by the route of the battle's module,
/// writes the reply into the player's data, and opens the module's panel. A result that the server does not
/// take can be sent again.
class ResultSender
{
public:
    using Json = Engine::Json;
    using Values = Engine::Value::List;

    ResultSender(ClientBattleManager& client, BattleManager& battle);

    /// The first end counts; nothing that happens later changes it.
    void End(BattleStatus endStatus, bool byEscape);
    bool HasEnded() const { return hasEnded; }
    /// Asks the scripts again whether the end that they have held back may come.
    void GoOn();

private:
    struct Route
    {
        BattleModules module;
        const char* name;                              // none: nothing is sent
        void (ResultSender::*fill)(Json& body);        // behind the report
        Json (ResultSender::*merge)(const Json& data); // gives what the panel is shown
        bool hasReport = true;
    };
    static const Route& FindRoute(BattleModules module);

    struct EndPanel
    {
        BattleModules module;
        const char* name;      // none: no panel
        bool isForWinnersOnly; // others see the defeat
        Values (ResultSender::*getParameters)() const;
    };
    static const EndPanel& FindPanel(BattleModules module);

    void Send();
    void Request(const Route& route, const Json& body);
    void OnReply(const Route& route, const Json& body, bool ok, const Json& data);
    void Complete(Json result);
    void ShowEndBattlePanel();
    float GetBossDeathDuration() const;

    bool IsWon() const { return status == BattleStatus::Win; }
    int GetResult() const { return IsWon() ? 1 : 2; }
    int GetMilliseconds() const;

    // What the bodies hold.
    void TakeStars(bool ignoreResult = false);
    void AddLevel(Json& body);
    void FillMission(Json& body);
    void FillCrusade(Json& body);
    void FillTraining(Json& body);
    void FillResources(Json& body);
    void FillSecret(Json& body);
    void FillEndless(Json& body);
    void FillUltimateChallenge(Json& body);
    void FillProfession(Json& body);
    void FillGuide(Json& body);
    void FillWorldBoss(Json& body);
    void FillUltimateTraining(Json& body);
    void FillRaceChallenge(Json& body);
    void FillHolyTemple(Json& body);
    void FillArena(Json& body);

    // What the replies change.
    void RaiseHeroes(const Json& data) const;
    void CountAttacks(const Json& data) const;
    void PostMissionComplete() const;
    Json PassOn(const Json& data) { return data; }
    Json Drop(const Json&) { return {}; }
    Json MergeMission(const Json& data);
    Json MergeBossChallenge(const Json& data);
    Json MergeCrusade(const Json& data);
    Json MergeTraining(const Json& data);
    Json MergeResources(const Json& data);
    Json MergeUltimateChallenge(const Json& data);
    Json MergeProfession(const Json& data);
    Json MergeHolyTemple(const Json& data);
    Json MergeArena(const Json& data);

    // What the panels show.
    Values ShowNothing() const { return {}; }
    Values ShowReply() const;
    Values ShowReplyAndStars() const;
    Values ShowResources() const;
    Values ShowWhetherNotLost() const;
    Values ShowWhetherWon() const;
    Values ShowProfession() const;
    Values ShowAllStars() const;
    Values ShowWorldBoss() const;
    Values ShowUltimateTraining() const;

    ClientBattleManager& client;
    BattleManager& battle;
    bool hasEnded = false;
    bool isHeldBack = false; // by scripts that still guide the player
    BattleStatus status{};
    bool isEscape = false;
    int starLevel = 0; // a bit for each star
    Json reply;
};

} // namespace TavGamePlay
