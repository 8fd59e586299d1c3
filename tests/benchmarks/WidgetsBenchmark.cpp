/*
 * Measures the time, allocations and draw calls of a frame, for screens of many widgets and for
 * the scene Gallery. Screen builds the widgets and changes them, while Draw warms up a World with
 * them and then times its steps; the three Widgets benchmarks differ in whether texts change and
 * whether a display is open. Draw calls are read before the display is closed.
 */
#include "engine/graphics/Camera.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Graphics.h"
#include "engine/scene/AssetSource.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/World.h"
#include "engine/widgets/InterfaceRoot.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"
#include "tests/benchmarks/Allocations.h"
#include "tests/support/Folders.h"
#include "tools/look/SourceContent.h"

#include <benchmark/benchmark.h>

namespace
{

using namespace Engine;

/// Slots of a plate and two texts, as many as make up the given number of widgets.
class Screen
{
public:
    explicit Screen(int widgets)
    {
        root.Add<InterfaceRoot>();
        auto& camera = Node::Create("camera", &root).Add<Camera>();
        camera.isOrthographic = true;
        camera.orthographicSize = 1;
        camera.nearClipPlane = -10;
        camera.farClipPlane = 10;
        camera.clear = Camera::Clear::SolidColor;
        // Set active once the camera has its settings; the slots below are then added to a tree
        // that is already active.
        root.SetActive(true);
        const auto atlas = AssetSource::Find<Atlas>("pictures/ui/Shapes.atlas");
        const auto numbers = AssetSource::Find<Font>("fonts/Numbers.font");
        // A slot counts as three widgets, a plate and two labels, and the division rounds down:
        // 100 gives 33 slots with 99 widgets.
        for (int i = 0; i < widgets / 3; ++i)
        {
            Node& slot = Node::Create("slot", &root);
            // Twenty slots to a row and ten rows to a layer, each further layer 20 lower and so
            // overlapping the one before. Slot 245 lies in column 5, row 2, layer 1: x is -900 +
            // 475 = -425 and y is 480 - 210 - 20 = 250.
            slot.SetLocalPosition({-900 + i % 20 * 95, 480 - i / 20 % 10 * 105 - i / 200 * 20, 0});
            plates.push_back(&slot.Add<Sprite>());
            plates.back()->SetAtlas(atlas);
            plates.back()->SetSpriteName("slot");
            plates.back()->SetType(Sprite::Type::Sliced);
            plates.back()->SetSize(90, 90);
            // The order matters to Change: labels with an even index have no font set, those with
            // an odd one use Numbers.
            for (const bool isNumber : {false, true})
            {
                Node& node = Node::Create("text", &slot);
                node.SetLocalPosition({0, isNumber ? -20 : 20, 0});
                auto& label = node.Add<Label>();
                label.SetDepth(isNumber ? 2 : 1);
                label.SetFont(isNumber ? numbers : nullptr);
                label.SetFontSize(26);
                labels.push_back(&label);
            }
        }
    }

    void Change(int frame)
    {
        for (size_t i = 0; i < labels.size(); ++i)
        {
            // The two last digits are shown, the units first. In frame 3, label 4 has 21 + 4 = 25
            // and shows "52"; label 5 has 26 and shows "r6y2".
            const int value = (frame * 7 + static_cast<int>(i)) % 1000;
            char text[16];
            std::snprintf(text, sizeof(text), i % 2 != 0 ? "r%dy%d" : "%d%d", value % 10, value / 10 % 10);
            labels[i]->SetText(text);
        }
        for (size_t i = 0; i < plates.size(); ++i)
        {
            // Runs from 0.5 to 0.99, shifted by one step from plate to plate: frame 30 and plate
            // 25 give 55 % 50 = 5, so 0.55.
            plates[i]->SetAlpha(0.5f + static_cast<float>((frame + static_cast<int>(i)) % 50) / 100);
        }
    }

private:
    Node& root = Node::Create("interface", nullptr, false);
    std::vector<Sprite*> plates;
    std::vector<Label*> labels;
};

void Draw(benchmark::State& state, bool isChanging, bool isDrawn)
{
    const Tools::SourceContent content(Testing::SourceFolder() / "content");
    if (isDrawn && !Display::OpenHeadless(1280, 720))
    {
        state.SkipWithError("no display");
        return;
    }
    World world;
    Screen screen(static_cast<int>(state.range(0)));
    int frame = 0;
    const auto step = [&]
    {
        // A still screen gets its texts in frame 0 and keeps them.
        if (isChanging || frame == 0)
        {
            screen.Change(frame);
        }
        ++frame;
        world.Step(0.02f);
        Graphics::Finish(); // or frames are counted that nobody paints
    };
    for (int i = 0; i < 1000; ++i) // every text has been seen once
    {
        if (isChanging)
        {
            screen.Change(i);
        }
        // 102 of the 1000 passes step the world. As 7 and 100 share no factor, frames 0 to 99
        // already take each label through all hundred pairs of digits.
        if (i % 10 == 0 || i < 3)
        {
            step();
        }
    }
    // Made after the warm-up, so that what is allocated once at the start does not count.
    const Testing::Allocations allocations;
    for (auto _ : state)
    {
        step();
    }
    // kAvgIterations divides the total by the number of iterations, as Gallery does by hand.
    state.counters["allocations"] =
        benchmark::Counter(static_cast<double>(allocations.Count()), benchmark::Counter::kAvgIterations);
    state.counters["draw calls"] = Graphics::GetLastCounters().drawCalls;
    if (isDrawn)
    {
        Display::Close();
    }
}

void WidgetsStill(benchmark::State& state)
{
    Draw(state, false, true);
}
void WidgetsChanging(benchmark::State& state)
{
    Draw(state, true, true);
}
void WidgetsChangingWithoutDisplay(benchmark::State& state)
{
    Draw(state, true, false);
}
/// With its three fighters in the light.
void Gallery(benchmark::State& state)
{
    const Tools::SourceContent content(Testing::SourceFolder() / "content");
    if (!Display::OpenHeadless(1280, 720))
    {
        state.SkipWithError("no display");
        return;
    }
    World world;
    Scenes::Load("Gallery");
    // A hundred steps of 0.02 let the scene run for 2 units of its time before anything is
    // measured.
    for (int i = 0; i < 100; ++i)
    {
        world.Step(0.02f);
    }
    const Testing::Allocations allocations;
    for (auto _ : state)
    {
        world.Step(0.02f);
        Graphics::Finish();
    }
    state.counters["allocations"] =
        static_cast<double>(allocations.Count()) / static_cast<double>(state.iterations());
    // kIsRate divides by the time taken, which is real time here, so this gives frames per second.
    state.counters["frames"] =
        benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
    state.counters["draw calls"] = Graphics::GetLastCounters().drawCalls;
    Display::Close();
}

BENCHMARK(Gallery)->Unit(benchmark::kMillisecond)->UseRealTime();
void Numbers(benchmark::internal::Benchmark* benchmark)
{
    // The arguments are numbers of widgets. CPU time is taken over the whole process, so work on
    // other threads is included.
    benchmark->Arg(100)->Arg(800)->Arg(2000)->Unit(benchmark::kMicrosecond)->MeasureProcessCPUTime();
}

BENCHMARK(WidgetsStill)->Apply(Numbers);
BENCHMARK(WidgetsChanging)->Apply(Numbers);
BENCHMARK(WidgetsChangingWithoutDisplay)->Apply(Numbers);

} // namespace
