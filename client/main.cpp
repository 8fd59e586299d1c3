#include "client/base/Settings.h"
#include "client/startup/Options.h"
#include "engine/core/Background.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Time.h"
#include "engine/scene/World.h"

#include <cstdio>
#include <fstream>
#include <sstream>
#include <thread>

namespace
{

using namespace Client;
using namespace Engine;

std::optional<std::string> ReadScene(const std::filesystem::path& content, const std::string& name)
{
    std::ifstream stream(content / "scenes" / (name + ".json"), std::ios::binary);
    if (!stream)
    {
        return std::nullopt;
    }
    std::stringstream text;
    text << stream.rdbuf();
    return text.str();
}

/// Sleeps what is left of the frame that the game asks for.
void Pace(double frameStart)
{
    const int rate = Time::targetFrameRate > 0 ? Time::targetFrameRate : 60;
    const double left =
        std::max(Time::verticalSyncCount, 1) * 1.0 / std::max(rate, 1) - (Clock::Elapsed() - frameStart);
    if (left > 0)
    {
        std::this_thread::sleep_for(std::chrono::duration<double>(left));
    }
}

int Run(const Options& options)
{
    if (options.frameTime)
    {
        Clock::Hold(Clock::Wall());
    }
    if (options.seed)
    {
        Random::Seed(*options.seed);
    }
    World world;
    Scenes::SetSource([content = options.content](const std::string& name)
                      { return ReadScene(content, name); });
    Scenes::Load("Startup");

    double lastStart = Clock::Elapsed();
    while (!World::IsQuitting() && (!options.frames || Time::GetFrame() < *options.frames))
    {
        if (options.frameTime)
        {
            // Results must arrive on the same frame in every run.
            Background::Settle();
            Clock::Advance(*options.frameTime);
            world.Step(*options.frameTime);
            continue;
        }
        const double start = Clock::Elapsed();
        // After a long halt the game goes on where it was, not seconds later.
        world.Step(static_cast<float>(std::min(start - lastStart, 1.0 / 3)));
        lastStart = start;
        Pace(start);
    }
    std::printf("%d frames, %.2f s of game time, scene %s\n", Time::GetFrame(), Time::Now(),
                Scenes::GetActiveName().c_str());
    return World::GetExitCode();
}

} // namespace

int main(int argc, char** argv)
{
    if (argc == 2 && std::string_view(argv[1]) == "--help")
    {
        std::printf("%s", Options::Usage());
        return 0;
    }
    std::string error;
    const auto options =
        Options::Parse(std::span(argv + 1, static_cast<size_t>(std::max(argc - 1, 0))), error);
    if (!options)
    {
        std::fprintf(stderr, "%s\n%s", error.c_str(), Options::Usage());
        return 2;
    }
    if (!Settings::Load(options->settings))
    {
        return 1;
    }
    Log::KeepOn(Settings::GetBool("log"));
    return Run(*options);
}
