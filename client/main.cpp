#include "client/assets/AssetLoader.h"
#include "client/assets/BuiltInContent.h"
#include "client/base/Settings.h"
#include "client/script/CoreBindLua.h"
#include "client/services/LMCrashReportController.h"
#include "client/startup/DataFolder.h"
#include "client/startup/Film.h"
#include "client/startup/GameWindow.h"
#include "client/startup/LongFrames.h"
#include "client/startup/Options.h"
#include "client/update/MoveJournal.h"
#include "engine/audio/AudioOutput.h"
#include "engine/audio/WaveFile.h"
#include "engine/core/Background.h"
#include "engine/core/Clock.h"
#include "engine/core/Guard.h"
#include "engine/core/LogErrors.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/device/StopSignals.h"
#include "engine/graphics/Display.h"
#include "engine/net/HostAddress.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Time.h"
#include "engine/scene/World.h"

#include <cstdio>
#include <SDL.h>
#include <thread>

namespace
{

using namespace Client;
using namespace Engine;

/// Without a window a picture must be asked for: what nobody sees is not drawn.
bool OpenDisplay(const Options& options)
{
    Display::SetSize(options.width, options.height);
    return options.isWindow          ? GameWindow::Open(options.width, options.height, !options.isSizeChosen)
           : options.picture.empty() ? true
                                     : Display::OpenHeadless(options.width, options.height);
}

/// Sleeps what is left of the frame that the game asks for.
void Pace(double frameStart)
{
    const int rate = Time::targetFrameRate > 0 ? Time::targetFrameRate : 60;
    const double left = std::max(Time::verticalSyncCount, 1) * 1.0 / rate - (Clock::Elapsed() - frameStart);
    if (left > 0)
    {
        std::this_thread::sleep_for(std::chrono::duration<double>(left));
    }
}

/// Sound goes to the speakers where a player sits before them, else with the frames, to whoever wants it.
/// False when it was asked for and cannot be written.
bool OpenSound(const Options& options, std::optional<WaveWriter>& file)
{
    if (options.sound.empty())
    {
        if (options.isWindow && !options.frameTime)
        {
            AudioOutput::OpenSpeakers();
        }
        return true;
    }
    file.emplace(options.sound, AudioOutput::Channels, AudioOutput::Frequency);
    AudioOutput::SetTaker([&file](std::span<const int16_t> samples) { file->Write(samples); });
    return file->IsOpen() && AudioOutput::Open(); // from the first frame on, silent or not
}

/// On standard error: the log may be off.
int CannotWrite(const std::filesystem::path& file)
{
    std::fprintf(stderr, "%s cannot be written\n", file.c_str());
    return 1;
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
    std::optional<WaveWriter> sound;
    if (!OpenSound(options, sound))
    {
        return CannotWrite(options.sound);
    }
    World world;
    Scenes::Load("Startup");

    const Film film(options);
    double lastStart = Clock::Elapsed();
    int frame = 0; // as they are seen: a long one is several to the game
    while (!World::IsQuitting() && !StopSignals::Arrived() && (!options.frames || frame < *options.frames))
    {
        GameWindow::Read();
        if (GameWindow::IsAway())
        {
            SDL_WaitEventTimeout(nullptr, 200); // milliseconds: a signal may come, too
            lastStart = Clock::Elapsed();
            continue;
        }
        film.BeforeFrame(++frame);
        const double start = Clock::Elapsed();
        if (options.frameTime)
        {
            // Results must arrive on the same frame in every run.
            Background::Settle();
            Clock::Advance(*options.frameTime);
            world.Step(*options.frameTime);
        }
        else
        {
            // After a long halt the game goes on where it was, not seconds later.
            LongFrames::Step(world, static_cast<float>(std::min(start - lastStart, 1.0 / 3)));
        }
        lastStart = start;
        Display::Present();
        if (!film.AfterFrame(frame))
        {
            return CannotWrite(options.picture);
        }
        if (!options.frameTime)
        {
            Pace(start);
        }
    }
    const bool isFilmed = film.End();
    World::Quit(); // also after the last of so many frames: whoever has to end something hears of it
    CoreBindLua::Shutdown();
    AudioOutput::SetTaker(nullptr);
    std::printf("%d frames, %.2f s of game time, scene %s\n", frame, Time::Now(),
                Scenes::GetActiveName().c_str());
    if (isFilmed && !options.picture.empty())
    {
        std::printf("the last frame is in %s\n", options.picture.c_str());
    }
    return isFilmed ? World::GetExitCode() : CannotWrite(options.picture);
}

} // namespace

int main(int argc, char** argv)
{
    // What scripts print is read by other programs while this one runs.
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);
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
    HostHere() = options->here;
    Log::KeepOn(Settings::GetBool("log"));
    LogErrors::AlwaysPrint();
    Log::SwitchOn(false); // else what comes before the first scene would be told in full
    StopSignals::Take();
    Device::KeepNoLargeBlocks();
    Application::builtInFolder = options->content;
    if (!DataFolder::Open(std::filesystem::absolute(options->data)) || !BuiltInContent::Open() ||
        !OpenDisplay(*options))
    {
        return 1;
    }
    if (!MoveJournal::Resume())
    {
        Log::Warning("the update panel tries that again, before the game starts");
    }
    const auto openWorkspace = []
    {
        BuiltInContent::InstallWorkspace();
        AssetLoader::Initialize();
    };
    Guard("the workspace", openWorkspace); // without room for it, the start asks the player to make some
    LMCrashReportController::InitWithAppId("");
    LMCrashReportController::EnableExceptionHandler();
    const int exitCode = Run(*options);
    BuiltInContent::Close();
    return exitCode;
}
