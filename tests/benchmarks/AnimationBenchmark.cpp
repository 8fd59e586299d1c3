/*
 * Measures how long a world with 60 animated characters takes for one step of 0.02 s. Assets are
 * read from the source tree's content folder through a loader set for this run, and one template
 * is instantiated 60 times. The timed loop then moves the clock and the world together.
 */
#include "engine/animation/Animator.h"
#include "engine/core/Clock.h"
#include "engine/io/Files.h"
#include "engine/scene/AssetReader.h"
#include "engine/scene/AssetSource.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "tests/support/Folders.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace
{

/// 60 running knights, posed but not drawn.
void AnimationFrame(benchmark::State& state)
{
    AssetSource::Set(
        [](const std::string& path, const Class& wanted) -> std::shared_ptr<Asset>
        {
            const auto bytes = Files::Read(Testing::SourceFolder() / "content" / path);
            return bytes ? AssetReader::Read(wanted, path, *bytes) : nullptr;
        });
    {
        Clock::Hold(0);
        World world;
        const auto model = AssetSource::Find<Template>("templates/Models/Knight.prefab");
        for (int i = 0; i < 60; ++i)
        {
            auto& animator = *model->Instantiate().Get<Animator>();
            animator.Play("Run");
            animator.SetFloat("Speed", 1);
        }
        for (auto _ : state)
        {
            Clock::Advance(0.02);
            world.Step(0.02f);
        }
    }
    // The block above has ended the world by now, so it never steps without its asset source.
    AssetSource::Set(nullptr);
}
BENCHMARK(AnimationFrame)->Unit(benchmark::kMicrosecond);

} // namespace
