/*
 * Times whole frames of a loaded scene, drawn without a window at the size given by the arguments.
 * Each step moves the held clock and the world by 1/60 s and waits for the graphics to finish. A
 * warm-up of 240 such steps, or 4 s, comes first; frame rate, draw calls, triangles and
 * allocations are reported at the end.
 */
#include "engine/core/Clock.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Graphics.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/World.h"
#include "tests/benchmarks/Allocations.h"
#include "tests/support/Folders.h"
#include "tools/look/SourceContent.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace
{

/// Whole frames of a scene from the sample content: models, their clips, particles, a sky.
void SceneFrame(benchmark::State& state, const char* scene)
{
    const Tools::SourceContent content(Testing::SourceFolder() / "content");
    Clock::Hold(0);
    auto world = std::make_unique<World>();
    if (!Display::OpenHeadless(static_cast<int>(state.range(0)), static_cast<int>(state.range(1))))
    {
        state.SkipWithError("no graphics device");
        return;
    }
    Scenes::Load(scene);
    const auto step = [&world]
    {
        Clock::Advance(1.0f / 60);
        world->Step(1.0f / 60);
        Graphics::Finish();
    };
    for (int i = 0; i < 240; ++i) // until the particles are as many as they get
    {
        step();
    }
    const Testing::Allocations allocations;
    for (auto _ : state)
    {
        step();
    }
    // Read before the counters are filled in, since adding them allocates as well.
    const auto allocated = static_cast<double>(allocations.Count());
    const auto frames = static_cast<double>(state.iterations());
    state.counters["fps"] = benchmark::Counter(frames, benchmark::Counter::kIsRate);
    state.counters["draws"] = Graphics::GetCounters().drawCalls;
    state.counters["triangles"] = Graphics::GetCounters().triangles;
    state.counters["allocations"] = allocated / frames;
    // The world has to go while the display is still open.
    world.reset();
    Display::Close();
}

BENCHMARK_CAPTURE(SceneFrame, Campsite, "Campsite")
    ->Args({1280, 720})
    ->Args({2340, 1080})
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

} // namespace
