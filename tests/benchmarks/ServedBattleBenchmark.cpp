#include "client/base/Services.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Time.h"
#include "tests/serverbattle/ServedSession.h"

#include <benchmark/benchmark.h>

namespace
{

/// The stone giant, two teams of heroes, and nobody who says more than the benchmark does.
class Giants : public Testing::ServedSession
{
public:
    Giants()
    {
        Enter();
        Engine::Log::KeepOn(false);
        Begin(Giant);
        StepFor(60, IsFighting);
        Client::ServerBattleUDPClient::GetInstance().DisConnect();
        Step(100);
    }
    /// Blows against the giant, so many at each of some moments.
    void Hear(int moments, int records)
    {
        using Engine::Json;
        Json report = Json::Object();
        for (int moment = 0; moment < moments; ++moment)
        {
            Json list = Json::Array();
            for (int i = 0; i < records; ++i)
            {
                list.Append(Json::Array({++number, 15, 1, 10.0, 20'000.0, 10 + i % 3}));
            }
            report.Set(Engine::ToText(moment), list);
        }
        Client::ServerBattleUDPClient::GetInstance().Handle(
            Client::ServerBattleUDPClient::BattleAction::BattleReport, Json::Object({{"report", report}}));
    }
    using ServedSession::Step;

private:
    void TestBody() override {}
    int number = 100'000;
};

void ServedRecords(benchmark::State& state)
{
    constexpr int batch = 200;
    Giants fight;
    for (auto _ : state)
    {
        fight.Hear(1, batch);
        state.PauseTiming();
        fight.Step(2);
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations() * batch);
}
BENCHMARK(ServedRecords)->Unit(benchmark::kMicrosecond);

/// With four moments of five records in each frame, as when catching up, or with one.
void ServedFrame(benchmark::State& state)
{
    Giants fight;
    const auto scale = static_cast<int>(state.range(0));
    Engine::Time::SetScale(static_cast<float>(scale));
    for (auto _ : state)
    {
        fight.Hear(scale, 5);
        fight.Step();
    }
    Engine::Time::SetScale(1);
}
BENCHMARK(ServedFrame)->Arg(1)->Arg(4)->Unit(benchmark::kMicrosecond);

} // namespace
