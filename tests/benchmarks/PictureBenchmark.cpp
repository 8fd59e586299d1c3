/*
 * Times frames of a forest scene with twelve skinned fighters at two sizes, for several quality
 * settings and with single effects switched. Battle() sets up the cameras, loads the scene, places
 * the fighters and registers their planar shadows. It then applies the tier, calls `change` and
 * plays 30 frames before it starts to measure. The settings go through the static calls of Agent,
 * made after the camera that carries this component is active.
 */
#include "client/render/pipeline/LumoplayL6RenderMasterControl.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "engine/core/Clock.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/SkinnedMeshRenderer.h"
#include "engine/scene/AssetSource.h"
#include "engine/scene/Node.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "tests/benchmarks/Allocations.h"
#include "tests/support/Folders.h"
#include "tools/look/SourceContent.h"

#include <benchmark/benchmark.h>

using namespace Engine;
using Agent = TavRender::LumoplayRenderMasterControlAgent;
using TavRender::LumoGraphicsQualityTiers;

namespace
{

/// Twelve fighters in the woods, as a battle's camera sees them, in one tier. `change` leaves a pass out:
/// what it costs is the difference.
void Battle(benchmark::State& state, int tier, void (*change)())
{
    const Tools::SourceContent content(Testing::SourceFolder() / "content");
    Clock::Hold(0);
    auto world = std::make_unique<World>();
    if (!Display::OpenHeadless(static_cast<int>(state.range(0)), static_cast<int>(state.range(1))))
    {
        state.SkipWithError("no graphics device");
        return;
    }
    Node::Create("Camera", &Node::Create("camera_ui")).Add<Camera>().cullingMask = 1 << 8;
    // Created inactive, and switched on once its tag and components are in place.
    Node& eye = Node::Create("camera_main", nullptr, false);
    eye.SetTag("MainCamera");
    eye.SetPosition({0, 9, 4});
    eye.SetEuler({32, 0, 0});
    eye.Add<Camera>();
    eye.Add<TavRender::LumoplayL6RenderMasterControl>();
    eye.Add<Agent>();
    eye.SetActive(true);
    // Both cameras are made before Scenes::Load() and have to outlast it.
    eye.KeepAcrossScenes();
    Node::Find("camera_ui")->KeepAcrossScenes();
    Scenes::Load("BattleForest");
    world->Step(0.02f);
    for (int i = 0; i < 12; ++i)
    {
        // The kinds take turns, which makes four of each.
        const std::string name = i % 3 == 0 ? "Golem" : i % 3 == 1 ? "Wolf" : "Knight";
        const auto source = AssetSource::Find<Template>("templates/Models/" + name + ".prefab");
        Node& fighter = source->Instantiate();
        // Three rows of four, centred on x = 0: x is -3.3, -1.1, 1.1 or 3.3, and z is 14, 16.5 or
        // 19. The division i / 4 is one of whole numbers, so fighters 4 to 7 share a row.
        fighter.SetPosition(
            {static_cast<float>(i % 4) * 2.2f - 3.3f, 0, 14 + static_cast<float>(i / 4) * 2.5f});
        for (auto* renderer : fighter.GetAllInChildren<SkinnedMeshRenderer>())
        {
            Agent::AddPlanarShadowCaster(*renderer, &fighter, false, 0.6f, 1);
        }
    }
    Agent::ToggleSceneContentRendering(true);
    // A negative tier stands for safe mode, with Tier2 set beneath it; 0 and above are cast to the
    // enum as they are.
    Agent::ToggleGraphicsPipelineSafeMode(tier < 0);
    Agent::SetGraphicsQuality(tier < 0 ? LumoGraphicsQualityTiers::Tier2
                                       : static_cast<LumoGraphicsQualityTiers>(tier));
    Agent::SetPlanarShadowMode(TavRender::PlanarShadowMode::Auto);
    // Comes after the settings above, or they could undo what it switches.
    change();
    const auto step = [&world]
    {
        Clock::Advance(1.0f / 60);
        world->Step(1.0f / 60);
        Graphics::Finish();
    };
    for (int i = 0; i < 30; ++i)
    {
        step();
    }
    const Testing::Allocations allocations;
    for (auto _ : state)
    {
        step();
    }
    const auto frames = static_cast<double>(state.iterations());
    state.counters["allocations"] = static_cast<double>(allocations.Count()) / frames;
    state.counters["fps"] = benchmark::Counter(frames, benchmark::Counter::kIsRate);
    state.counters["draws"] = Graphics::GetCounters().drawCalls;
    world.reset();
    Display::Close();
}

void Sizes(benchmark::internal::Benchmark* each)
{
    each->Args({1280, 720})
        ->Args({2560, 1440})
        ->Unit(benchmark::kMillisecond)
        ->UseRealTime()
        ->MeasureProcessCPUTime();
}

// For the runs that change nothing, as Battle() calls `change` without a check for null.
void Keep() {}
BENCHMARK_CAPTURE(Battle, SafeMode, -1, &Keep)->Apply(&Sizes);
// The number is the enum's value, which is one more than the digit in the names that follow: Tier0
// passes 1.
BENCHMARK_CAPTURE(Battle, TierBest, 0, &Keep)->Apply(&Sizes);
BENCHMARK_CAPTURE(Battle, Tier0, 1, &Keep)->Apply(&Sizes);
BENCHMARK_CAPTURE(Battle, Tier1, 2, &Keep)->Apply(&Sizes);
BENCHMARK_CAPTURE(Battle, Tier2, 3, &Keep)->Apply(&Sizes);
// To be read against Tier0, which has the same tier with nothing changed. These lambdas capture
// nothing, since a plain function pointer is wanted.
BENCHMARK_CAPTURE(Battle, Tier0WithoutBloom, 1, [] { Agent::ToggleBloomEffect(false); })->Apply(&Sizes);
BENCHMARK_CAPTURE(Battle, Tier0WithMirror, 1,
                  [] { Agent::TogglePlanarReflection(true, true, true, false, 4, 0, 0); })
    ->Apply(&Sizes);
BENCHMARK_CAPTURE(Battle, Tier0WithoutShadows, 1,
                  [] { Agent::SetPlanarShadowMode(TavRender::PlanarShadowMode::Off); })
    ->Apply(&Sizes);
BENCHMARK_CAPTURE(Battle, Tier0WithoutDepthMap, 1, [] { Agent::GetMaster()->settings.wantsDepthMap = false; })
    ->Apply(&Sizes);
BENCHMARK_CAPTURE(Battle, Tier0Blurred, 1, [] { Agent::BlurMainCamera(true); })->Apply(&Sizes);
BENCHMARK_CAPTURE(Battle, Tier0SceneHidden, 1, [] { Agent::ToggleSceneContentRendering(false); })
    ->Apply(&Sizes);

} // namespace
