/*
 * Compares the time and memory that Engine::Json and RapidJSON take to parse generated texts.
 * Read() does the measuring for either parser, which it gets as a callable that returns the parsed
 * tree. It weighs one tree on the heap first and then times the parsing over and over.
 */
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
        // Without heroes each turn adds three numbers: 7 gives 7,0.5,7000, so whole numbers and
        // fractions are mixed.
        text += hasHeroes ? R"({"id":)" + number + R"(,"name":"Hero )" + number +
                                R"(","level":30,"exp":12345,"star":4,"power":1234.5,"locked":false,)"
                                R"("equips":[101,102,103,104],"skills":{"1001":{"id":1001,"level":3}}})"
                          : number + ",0.5," + number + "000";
    }
    return text + "]";
}

/// As files of texts are: one object, with a name for each.
std::string MakeNames()
{
    std::string text = "{";
    for (int i = 1; i <= 5000; ++i)
    {
        // Gives "hero_1", "panel_button_2", "hero_3" and so on; the number keeps the names from
        // repeating.
        text += (i > 1 ? ",\"" : "\"") + std::string(i % 2 == 0 ? "panel_button_" : "hero_") +
                std::to_string(i) + "\":\"text\"";
    }
    return text + "}";
}

template <class Parse> void Read(benchmark::State& state, const std::string& text, Parse parse)
{
    // Heap bytes in use before the tree exists. The growth divided by the text's length is
    // reported: a tree of 300 kB from a text of 100 kB gives 3.
    const size_t before = mallinfo2().uordblks;
    {
        const auto tree = parse(text);
        state.counters["bytes for each of the text"] =
            static_cast<double>(mallinfo2().uordblks - before) / static_cast<double>(text.size());
    }
    for (auto _ : state)
    {
        // The tree is a temporary, so the time includes destroying it.
        benchmark::DoNotOptimize(parse(text));
    }
}

void ReadJson(benchmark::State& state, const std::string& text)
{
    Read(state, text, [](const std::string& read) { return Engine::Json::Parse(read); });
}

/// What the least would be: its values can't be shared or kept.
void ReadWithRapidJson(benchmark::State& state, const std::string& text)
{
    Read(state, text,
         [](const std::string& read)
         {
             rapidjson::Document document;
             document.Parse(read.data(), read.size());
             return document;
         });
}

BENCHMARK_CAPTURE(ReadJson, Heroes, MakeText(true))->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ReadWithRapidJson, Heroes, MakeText(true))->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ReadJson, Numbers, MakeText(false))->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ReadWithRapidJson, Numbers, MakeText(false))->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(ReadJson, Names, MakeNames())->Unit(benchmark::kMicrosecond);

} // namespace
