#include "engine/scene/World.h"
#include "engine/core/Background.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/scene/Graveyard.h"
#include "engine/scene/Hooks.h"
#include "engine/scene/Node.h"
#include "engine/scene/Routines.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Ticks.h"
#include "engine/scene/Time.h"

namespace Engine
{

namespace
{

struct Turns
{
    const char* name;
    void (*run)(float);
};

std::array<std::vector<Turns>, 7>& GetSystems()
{
    static std::array<std::vector<Turns>, 7> systems;
    return systems;
}

void RunSystems(World::Turn turn, float frameTime)
{
    for (const auto& [name, run] : GetSystems()[static_cast<size_t>(turn)])
    {
        Guard(name, [run = run, frameTime] { run(frameTime); });
    }
}

bool exists = false;
bool isQuitting = false;
int exitCode = 0;

} // namespace

World::System::System(Turn turn, const char* name, void (*run)(float))
{
    // By name: the order must not depend on how the program was linked.
    auto& systems = GetSystems()[static_cast<size_t>(turn)];
    const auto place =
        std::find_if(systems.begin(), systems.end(),
                     [name](const Turns& other) { return std::string_view(other.name) > name; });
    systems.insert(place, {name, run});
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
    RunSystems(Turn::Start, 0);
}

World::~World()
{
    Background::Clear();
    for (Node* root : Node::Roots())
    {
        root->Destroy();
    }
    Routines::Clear();
    Ticks::Clear();
    Graveyard::Clear();
    for (Node* root : Node::Roots())
    {
        root->Release(); // made by a hook on the way out: the next world must not find it
    }
    Background::Clear();
    Scenes::Reset();
    exists = false;
}

void World::Step(float frameTime)
{
    Time::Advance(frameTime);
    const float delta = Time::Delta();

    Background::Deliver();
    Guard("scene change", [] { Scenes::Apply(); });
    RunSystems(Turn::Input, delta);
    Graveyard::DestroyDue();

    Ticks::RunStarts();
    while (Time::TakeFixedStep())
    {
        Ticks::RunStarts();
        Ticks::Run(Ticks::Fixed);
        RunSystems(Turn::FixedStep, Time::FixedDelta);
    }
    Ticks::RunStarts();
    Ticks::Run(Ticks::Frame);
    Routines::Run(false);
    RunSystems(Turn::Animation, delta);
    Ticks::Run(Ticks::Late);
    RunSystems(Turn::Late, delta);
    RunSystems(Turn::Draw, delta);
    Routines::Run(true);
    RunSystems(Turn::End, delta);
    Graveyard::Free();
}

void World::Quit(int code)
{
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
