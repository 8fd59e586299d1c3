/*
 * Measures taking 200 nodes from a pool and storing them again, in time and in allocations. The
 * first run finds a new pool, so its allocations are those of making the nodes; later runs can
 * take what was stored before. World steps lie between the runs, outside the timing.
 */
#include "client/assets/PoolManager.h"
#include "engine/core/Clock.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "tests/benchmarks/Allocations.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace
{

/// A battle's wave: 200 effects taken, shown for a frame and given back.
void TakeAndStore(benchmark::State& state)
{
    Clock::Hold(0);
    {
        World world;
        auto& pools = Node::Create("pools").Add<Client::PoolManager>();
        const auto smoke = Template::Parse("Smoke", R"({"name": "smoke", "layer": 13,
            "components": [{"type": "Engine.ParticleSystem"}, {"type": "Engine.SphereCollider", "isTrigger": true}],
            "children": [{"name": "trail", "components": [{"type": "Engine.TrailRenderer"}]}]})");
        std::vector<Node*> nodes;
        const auto run = [&]
        {
            for (int i = 0; i < 200; ++i)
            {
                nodes.push_back(&pools.InstantiateTemplate(*smoke, Vector3(1), Quaternion(1, 0, 0, 0)));
            }
            for (Node* node : nodes)
            {
                pools.Store(node);
            }
            // Keeps the vector's capacity, so the list itself allocates in the first run alone.
            nodes.clear();
        };
        const auto step = [&]
        {
            Clock::Advance(0.02);
            world.Step(0.02f);
        };
        const Testing::Allocations first;
        run();
        state.counters["allocations when made"] = static_cast<double>(first.Count()) / 200;
        step();
        run();
        size_t counted = 0;
        for (auto _ : state)
        {
            // Neither the step's time nor its allocations count: the timer stands still, and
            // `before` is made after it.
            state.PauseTiming();
            step();
            const Testing::Allocations before;
            state.ResumeTiming();
            run();
            counted += before.Count();
        }
        state.SetItemsProcessed(static_cast<int64_t>(state.iterations()) * 200);
        // kAvgIterations divides by the iterations as well, so the figure is for one node in one
        // run.
        state.counters["allocations when reused"] =
            benchmark::Counter(static_cast<double>(counted) / 200, benchmark::Counter::kAvgIterations);
    }
    Clock::Release();
}
BENCHMARK(TakeAndStore);

} // namespace
