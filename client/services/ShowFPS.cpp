/*
 * Measures how fast pictures are finished and draws the result as text. OnFrame adds up the passed
 * time, the routine takes that sum at the end of each picture and counts it, and OnGui only prints
 * the values computed last.
 */
#include "client/services/ShowFPS.h"
#include "client/playerdata/Player.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/device/Device.h"
#include "engine/scene/Time.h"
#include "engine/widgets/Gui.h"

namespace Client
{

using namespace Engine;

namespace
{

const char* NameNetwork()
{
    switch (Device::GetReachability())
    {
    case Device::Reachability::Carrier:
        return "Moblie";
    case Device::Reachability::LocalNetwork:
        return "Wi-Fi";
    case Device::Reachability::None:
        break;
    }
    return "Off-Line";
}

} // namespace

void ShowFPS::OnEnabled()
{
    // The interval starts anew, so that the time spent switched off does not lower the first rate.
    lastInterval = Time::Real();
    frames = 0;
    StopAllRoutines(); // it may have been off without its node
    StartRoutine(CountPictures());
}

/// A frame of a fight may be several to the game.
Engine::Routine ShowFPS::CountPictures()
{
    for (;;)
    {
        co_await Engine::EndOfFrame();
        // Taking the sum also resets it: two game frames of 0.01 before one picture give a frame
        // time of 0.02.
        frameTime = std::exchange(passed, 0.0f);
        ++frames;
        const double now = Time::Real();
        if (now > lastInterval + updateInterval)
        {
            // Divides by the time that really passed, which is above 0.5 here and so not zero: 31
            // pictures in 0.52 seconds give about 59.6.
            fps = frames / (now - lastInterval);
            frames = 0;
            lastInterval = now;
        }
    }
}

void ShowFPS::OnGui()
{
    const int uid = Player::GetOwnUid();
    Gui::Label({0, 100, 200, 200}, "FPS:" + ToFixedText(fps, 2));
    Gui::Label({0, 130, 200, 200}, "Frame Time:" + ToFixedText(frameTime, 4));
    Gui::Label({0, 160, 200, 200}, Concat("UID:", uid));
    Gui::Label({0, 190, 200, 200}, Concat("Network Type:", NameNetwork()));
}

} // namespace Client

DESCRIBE(Client::ShowFPS, Engine::Component) {}
