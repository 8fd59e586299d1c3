#pragma once

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/graphics/Display.h"
#include "engine/scene/Node.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Time.h"
#include "engine/scene/World.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace Testing
{

/// A test with a world whose time moves only by Step(), with scenes given as texts, and with the log's lines
/// kept.
class SteppedWorld : public testing::Test
{
protected:
    SteppedWorld()
    {
        Engine::Clock::Hold(1'700'000'000);
        Engine::Random::Seed(1);
        Engine::Display::SetSize(1280, 720); // others leave their own
        world = std::make_unique<Engine::World>();
        Engine::Scenes::SetSource(
            [this](const std::string& name)
            {
                const auto found = scenes.find(name);
                return found == scenes.end() ? Engine::Scenes::Reader()
                                             : [text = found->second] { return text; };
            });
        notice = Engine::Log::OnLine(
            [this](const Engine::Log::Line& line)
            {
                const std::lock_guard lock(mutex);
                log.push_back(line.message);
                if (line.severity >= Engine::Log::Severity::Error)
                {
                    errors.push_back(line.message);
                }
            });
    }
    ~SteppedWorld() override
    {
        world.reset();
        Engine::Log::RemoveNotice(notice);
        if (failsForErrors)
        {
            FailForErrors();
        }
        Engine::Clock::Release();
    }

    void Step(int frames = 1, float frameTime = 0.02f);
    void LoadScene(const std::string& text);
    /// An error that is asked for, and was there, is one that the test expects.
    bool HasLogged(std::string_view part) const;
    /// Those in which one of these stands, however often they come.
    void ExpectErrors(std::initializer_list<std::string_view> parts) const;
    /// Before each frame: all that other threads do for the world is done, so that none has to be waited for.
    virtual void Settle();

    std::unique_ptr<Engine::World> world;
    std::map<std::string, std::string> scenes;
    std::vector<std::string> log;
    /// Errors and exceptions in the log that the test doesn't expect.
    bool failsForErrors = false;

private:
    void FailForErrors() const;

    mutable std::mutex mutex; // other threads write lines too
    std::vector<std::string> errors;
    mutable std::set<std::string, std::less<>> expectedErrors;
    int notice = 0;
};

} // namespace Testing
