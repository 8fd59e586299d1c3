#pragma once

#include "engine/core/Json.h"

namespace Client
{

/// What a battle server has told that is still to happen: records by the millisecond of the battle, and the
/// clock that they run by. One moment at most falls due with each call, so that a backlog never stops the
/// game.
class ReportTimeLine
{
public:
    using Json = Engine::Json;
    using Execute = std::function<void(const Json& record, int time)>;

    explicit ReportTimeLine(Execute execute) : execute(std::move(execute)) {}

    /// {"1500": [record, …], …}. What is no moment or no list is left out.
    void ManagermentBattleReports(const Json& report);
    /// Only the records of the beginning, in place of those that are there.
    void ManagermentInitActorsReport(const Json& report);
    /// Everything of that moment, now.
    void AnalysisBattleReport(int key);
    /// The first moment, if it is due.
    void ExcuteBattleEvents();

    /// For whoever puts reports together himself: the moment, or a free one right behind it.
    int ArrangementReportKey(int key);
    /// From that moment on, nobody whom one of these records stops has any move before him.
    void DeleteInvalidMoveEvents(int key, const Json& records);

    /// The battle goes on. True once a catch-up has nothing left to catch up with.
    bool RefreshBattleTickTimer(float milliseconds);
    /// The server's clock stood there. Ours follows it little by little.
    void Synchronize(float serverTime);
    void StartCatchUp(float milliseconds, float buffer);
    void EndCatchUp();
    /// A new battle.
    void Reset();

    bool IsEmpty() const { return pending.empty(); }
    size_t Count() const { return pending.size(); }
    int GetFirstKey() const { return pending.begin()->first; }
    int GetLastKey() const { return pending.rbegin()->first; }
    int CurrentAnalysisReportKey() const { return data.currentKey; }
    const std::vector<Json>* Find(int key) const;
    /// As the server tells them.
    Json GetReport() const;

    float GetBattleTime() const { return data.battleTime; }
    void SetBattleTime(float milliseconds) { data.battleTime = milliseconds; }
    float GetLeftTimeScaleDuration() const { return data.leftTimeScaleDuration; }
    bool IsReconnecting() const { return data.isReconnecting; }
    void SetReconnecting(bool isCatchingUp) { data.isReconnecting = isCatchingUp; }

private:
    /// Milliseconds, as the server counts them.
    struct Data
    {
        float battleTime = 0;
        float curServerTime = 0; // the latest that it has told
        float timeDValue = 0;    // by how much it leads, as far as that is not yet made up for
        float leftTimeScaleDuration = 0;
        float leftTimeScaleBuffer = 0;
        bool isReconnecting = false;
        int currentKey = 0;
        std::map<int, std::vector<int>> handled; // numbers of records, by moment
        std::map<int, int> sameReportKeys;       // the latest one that took the place of a moment
    };

    const Execute execute;
    std::map<int, std::vector<Json>> pending;
    Data data;
    int battle = 0; // counts them: a record may end its own
};

} // namespace Client
