#include "tests/support/SteppedWorld.h"
#include "engine/core/Background.h"

namespace Testing
{

void SteppedWorld::Step(int frames, float frameTime)
{
    for (int i = 0; i < frames; ++i)
    {
        Settle();
        Engine::Clock::Advance(frameTime);
        world->Step(frameTime);
    }
}

void SteppedWorld::Settle()
{
    Engine::Background::Settle();
}

void SteppedWorld::LoadScene(const std::string& text)
{
    scenes["test"] = text;
    Engine::Scenes::Load("test");
    Step();
}

bool SteppedWorld::HasLogged(std::string_view part) const
{
    const std::lock_guard lock(mutex);
    return std::any_of(log.begin(), log.end(),
                       [part](const std::string& line) { return line.find(part) != std::string::npos; });
}

} // namespace Testing
