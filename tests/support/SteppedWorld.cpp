/*
 * Runs a test's world in frames of a given length: background work ends first, then the held clock
 * and the world move on by the same time. The constructor's notice fills the log, perhaps from
 * other threads, so the lists are read here under the mutex. Whether an error was expected is
 * judged in the destructor, once the test has named its parts.
 */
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
    // A later text replaces the former one under this name.
    scenes["test"] = text;
    Engine::Scenes::Load("test");
    Step();
}

bool SteppedWorld::HasLogged(std::string_view part) const
{
    const std::lock_guard lock(mutex);
    const bool isThere =
        std::ranges::any_of(log, [part](const auto& line) { return line.find(part) != line.npos; });
    if (isThere)
    {
        expectedErrors.emplace(part);
    }
    return isThere;
}

void SteppedWorld::ExpectErrors(std::initializer_list<std::string_view> parts) const
{
    const std::lock_guard lock(mutex);
    expectedErrors.insert(parts.begin(), parts.end());
}

void SteppedWorld::FailForErrors() const
{
    const std::lock_guard lock(mutex);
    for (const std::string& error : errors)
    {
        const bool isExpected = std::ranges::any_of(expectedErrors, [&error](const std::string& part)
                                                    { return error.find(part) != error.npos; });
        EXPECT_TRUE(isExpected) << "The game logged an error: " << error;
    }
}

} // namespace Testing
