#include "engine/core/Json.h"

#include <benchmark/benchmark.h>
#include <malloc.h>
#include <rapidjson/document.h>

namespace
{

/// A player's heroes, as the server sends them, or a list of numbers.
std::string MakeText(bool hasHeroes)
{
    std::string text = "[";
    for (int i = 1; i <= 1000; ++i)
    {
        const std::string number = std::to_string(i);
        text += i > 1 ? "," : "";
        text += hasHeroes ? R"({"id":)" + number + R"(,"name":"Hero )" + number +
                                R"(","level":30,"exp":12345,"star":4,"power":1234.5,"locked":false,)"
                                R"("equips":[101,102,103,104],"skills":{"1001":{"id":1001,"level":3}}})"
                          : number + ",0.5," + number + "000";
    }
    return text + "]";
}

template <class Parse> void Read(benchmark::State& state, bool hasHeroes, Parse parse)
{
    const std::string text = MakeText(hasHeroes);
    const size_t before = mallinfo2().uordblks;
    {
        const auto tree = parse(text);
        state.counters["bytes for each of the text"] =
            static_cast<double>(mallinfo2().uordblks - before) / static_cast<double>(text.size());
    }
    for (auto _ : state)
    {
        benchmark::DoNotOptimize(parse(text));
    }
}

void ReadJson(benchmark::State& state, bool hasHeroes)
{
    Read(state, hasHeroes, [](const std::string& text) { return Engine::Json::Parse(text); });
}

/// What the least would be: its values can't be shared or kept.
void ReadWithRapidJson(benchmark::State& state, bool hasHeroes)
{
    Read(state, hasHeroes,
         [](const std::string& text)
         {
             rapidjson::Document document;
             document.Parse(text.data(), text.size());
             return document;
         });
}

BENCHMARK_CAPTURE(ReadJson, Heroes, true)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ReadWithRapidJson, Heroes, true)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ReadJson, Numbers, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ReadWithRapidJson, Numbers, false)->Unit(benchmark::kMicrosecond);

} // namespace
