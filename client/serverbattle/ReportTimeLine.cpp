/*
 * Keeps the records of a battle sorted by their moment and hands them to the execute callback once
 * the battle clock reaches them. Reports fill the pending map; each tick or synchronization moves
 * the clock and then plays at most the first moment that is due. Playing takes a moment out of the
 * map, so an empty map means that nothing is left to happen. The battle counter lives outside the
 * data that Reset clears, and running code compares it to notice that a record has ended its own
 * battle.
 */
#include "client/serverbattle/ReportTimeLine.h"
#include "client/serverbattle/ServerBattleData.h"
#include "engine/core/GuardOutside.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

namespace Client
{

void ReportTimeLine::ManagermentBattleReports(const Json& report)
{
    for (const auto& [name, records] : report.Members())
    {
        const auto key = Engine::ParseInt(name);
        if (!key || *key < 0 || !records.IsArray())
        {
            Engine::Log::Error(Engine::Concat("a battle report has no moment or no records at \"",
                                              std::string_view(name).substr(0, 50), "\""));
            continue;
        }
        auto& list = pending[*key];
        const auto added = records.Items();
        // A moment that is already waiting keeps its records, and the new ones run after them.
        list.insert(list.end(), added.begin(), added.end());
    }
}

void ReportTimeLine::ManagermentInitActorsReport(const Json& report)
{
    pending[0] = report["0"].Items();
}

const std::vector<Engine::Json>* ReportTimeLine::Find(int key) const
{
    const auto found = pending.find(key);
    return found != pending.end() ? &found->second : nullptr;
}

void ReportTimeLine::AnalysisBattleReport(int key)
{
    const auto found = pending.find(key);
    if (found == pending.end())
    {
        return;
    }
    const std::vector<Json> records = std::move(found->second);
    // The moment leaves the map before any record runs, so a record that adds to the same moment
    // starts a new list and does not disturb this loop.
    pending.erase(found);
    data.currentKey = key;
    const int now = battle;
    for (const Json& record : records)
    {
        if (now != battle)
        {
            // The record before called Reset, so the rest belongs to a battle that is over.
            return;
        }
        const auto run = [&]
        {
            const int id = record.At(0).AsInt();
            auto& handled = data.handled[key];
            // Only a catch-up skips numbers already handled at this moment, since the server may
            // tell them again. The number is noted before execute runs, so a record that fails
            // there counts as handled too.
            if (!data.isReconnecting || std::ranges::find(handled, id) == handled.end())
            {
                handled.push_back(id);
                execute(record, key);
            }
        };
        Engine::GuardOutside(Engine::Concat("battle report at ", key), run);
    }
}

void ReportTimeLine::ExcuteBattleEvents()
{
    // GetFirstKey reads the first entry of the map, so the test for an empty map has to come
    // first.
    if (!pending.empty() && static_cast<float>(GetFirstKey()) <= data.battleTime)
    {
        AnalysisBattleReport(GetFirstKey());
    }
}

int ReportTimeLine::ArrangementReportKey(int key)
{
    // While 1500 is waiting, the first call for it gives 1501 and the next 1502, because the
    // counter stays in sameReportKeys. A moment that is not waiting comes back unchanged.
    return pending.contains(key) ? ++data.sameReportKeys.try_emplace(key, key).first->second : key;
}

void ReportTimeLine::DeleteInvalidMoveEvents(int key, const Json& records)
{
    using enum ServerBattleData::BattleActionTypes;
    const auto is = [](const Json& record, auto type)
    { return record.At(1) == Json(static_cast<int>(type)); };
    // All who are stopped are gathered first, as the second pass needs the full list. It then
    // drops their moves and their earlier stops from this moment on, and leaves earlier moments
    // alone.
    std::vector<Json> stopped;
    for (const Json& record : records.Items())
    {
        if (is(record, ActorStopMove))
        {
            stopped.push_back(record.At(2));
        }
    }
    const auto isInvalid = [&](const Json& record)
    {
        return (is(record, ActorMove) || is(record, ActorStopMove)) &&
               std::ranges::find(stopped, record.At(2)) != stopped.end();
    };
    for (auto moment = pending.lower_bound(key); moment != pending.end(); ++moment)
    {
        std::erase_if(moment->second, isInvalid);
    }
}

bool ReportTimeLine::RefreshBattleTickTimer(float milliseconds)
{
    const int now = battle;
    data.battleTime += milliseconds;
    ExcuteBattleEvents();
    // After a Reset in the events above, data is that of the new battle and must not be charged
    // with this tick.
    if (now != battle || !data.isReconnecting)
    {
        return false;
    }
    data.leftTimeScaleDuration -= milliseconds;
    // With a duration of 300 and a buffer of 100, the catch-up ends after 400 milliseconds of
    // ticks, and not before the last waiting record has been played.
    return data.leftTimeScaleDuration + data.leftTimeScaleBuffer <= 0 && pending.empty();
}

void ReportTimeLine::Synchronize(float serverTime)
{
    constexpr float step = 100;    // so much of a lead
    constexpr int correction = 20; // is made up for by so much
    data.curServerTime = serverTime;
    if (data.isReconnecting)
    {
        return;
    }
    data.timeDValue += serverTime - data.battleTime;
    // Only whole steps are made up for: a lead of 300 gives 3 steps, which move the clock by 60
    // and take 300 off the lead. What is less than a step stays for the next call.
    const auto steps = static_cast<float>(Engine::ToInt(data.timeDValue * (1 / step)));
    data.battleTime += correction * steps;
    data.timeDValue -= step * steps;
    ExcuteBattleEvents();
}

void ReportTimeLine::StartCatchUp(float milliseconds, float buffer)
{
    data.isReconnecting = true;
    data.leftTimeScaleDuration = milliseconds;
    data.leftTimeScaleBuffer = buffer;
}

void ReportTimeLine::EndCatchUp()
{
    data.isReconnecting = false;
    // The clock jumps to the server's latest time, which Synchronize kept noting during the
    // catch-up without correcting anything.
    data.battleTime = data.curServerTime;
    data.leftTimeScaleDuration = data.leftTimeScaleBuffer = 0;
}

void ReportTimeLine::Reset()
{
    ++battle;
    pending.clear();
    data = {};
}

Engine::Json ReportTimeLine::GetReport() const
{
    Json report = Json::Object();
    for (const auto& [key, records] : pending)
    {
        Json list = Json::Array();
        for (const Json& record : records)
        {
            list.Append(record);
        }
        report.Set(Engine::ToText(key), list);
    }
    return report;
}

} // namespace Client
