/*
 * Runs the program's frames in a fixed order. Static objects of other sources enter their
 * functions in `systems` and in the list of starts; the constructor calls the starts, and Step
 * calls each system at its turn, between the hooks of components and the routines. The destructor
 * takes the scene down and lets the next world be made.
 */
#include "engine/scene/World.h"
#include "engine/core/Background.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/scene/Graveyard.h"
#include "engine/scene/Hooks.h"
#include "engine/scene/Node.h"
#include "engine/scene/Routines.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/StepMotion.h"
#include "engine/scene/Ticks.h"
#include "engine/scene/Time.h"

#include <cassert>

namespace Engine
{

namespace
{

struct Registered
{
    const char* name = nullptr;
    void (*run)(float) = nullptr;
};

// Initialised at compile time, so that a static object in another source can register whichever
// source comes first. GetStarts keeps its vector in a local static for the same reason.
constinit std::array<Registered, static_cast<size_t>(World::Turn::Count)> systems{};

std::vector<void (*)()>& GetStarts()
{
    static std::vector<void (*)()> starts;
    return starts;
}

void Run(World::Turn turn, float frameTime)
{
    const auto& [name, run] = systems[static_cast<size_t>(turn)];
    Guard(name, [run = run, frameTime] { run(frameTime); });
}

bool exists = false;
bool isQuitting = false;
int exitCode = 0;

} // namespace

World::System::System(Turn turn, const char* name, void (*run)(float))
{
    assert(systems[static_cast<size_t>(turn)].run == nullptr);
    systems[static_cast<size_t>(turn)] = {name, run};
}

World::Start::Start(void (*forget)())
{
    GetStarts().push_back(forget);
}

World::World()
{
    if (std::exchange(exists, true))
    {
        throw std::logic_error("there is one world at a time");
    }
    isQuitting = false;
    exitCode = 0;
    Time::Reset();
    Scenes::Reset();
    for (void (*forget)() : GetStarts())
    {
        forget();
    }
}

World::~World()
{
    Background::Clear();
    const auto roots = Node::Roots();
    for (size_t i = roots.size(); i-- > 0;) // whoever came later may need what was there before him
    {
        roots[i]->Destroy();
    }
    Routines::Clear();
    Ticks::Clear();
    Graveyard::Clear();
    for (Node* root : Node::Roots())
    {
        root->Release(); // made by a hook on the way out: the next world must not find it
    }
    // Hooks that ran during the destruction above may have begun new work.
    Background::Clear();
    Scenes::Reset();
    exists = false;
}

void World::Step(float frameTime, bool isSeen)
{
    Time::Advance(frameTime);
    const float delta = Time::Delta();

    Background::Deliver();
    Guard("scene change", [] { Scenes::Apply(); });
    Run(Turn::Input, delta);
    Run(Turn::WidgetInput, delta);
    Run(Turn::Gestures, delta);
    Run(Turn::ScenePress, delta);
    Graveyard::DestroyDue();

    Ticks::RunStarts();
    // Runs as often as steps are due. With nothing left over, a frame of 0.05 at scale 1 takes two
    // steps of 0.02; the 0.01 that remains makes GetStepShare 0.5 below.
    while (Time::TakeFixedStep())
    {
        StepMotion::BeginStep();
        // Whoever the step before brought in starts ahead of this step's hooks.
        Ticks::RunStarts();
        Ticks::Run(Ticks::Fixed);
        Run(Turn::Physics, Time::FixedDelta);
        StepMotion::EndStep();
    }
    Ticks::RunStarts();
    Ticks::Run(Ticks::Frame);
    Routines::Run(false);
    Run(Turn::Animation, delta);
    Run(Turn::BackKey, delta);
    StepMotion::Show(Time::GetStepShare());
    Ticks::Run(Ticks::Late);
    Run(Turn::Widgets, delta);
    if (isSeen)
    {
        Run(Turn::Cameras, delta);
        Run(Turn::ImmediateWidgets, delta);
    }
    StepMotion::PutBack();
    if (isSeen)
    {
        Routines::Run(true);
    }
    Run(Turn::Audio, delta);
    Graveyard::Free();
}

void World::Quit(int code)
{
    // The first code stands. The flag is set before the hooks run, so a Quit from one of them does
    // not raise them again.
    if (!std::exchange(isQuitting, true))
    {
        exitCode = code;
        Hooks::RaiseQuit();
    }
}

bool World::IsQuitting()
{
    return isQuitting;
}

int World::GetExitCode()
{
    return exitCode;
}

} // namespace Engine

DESCRIBE(Engine::World)
{
    Static(
        "Quit", +[](int exitCode) { Self::Quit(exitCode); });
}
