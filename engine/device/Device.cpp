/*
 * Asks the machine for its identity, memory, vibration, network, battery and keyboard, mostly
 * through Linux and SDL calls. The methods are independent of each other, and where the machine
 * can't answer they give a plain default such as None, -1 or 0 instead of failing. Only the
 * keyboard's height goes through AndroidBridge. The identity and the vibration motor are looked up
 * once and kept for the run.
 */
#include "engine/device/Device.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/device/AndroidBridge.h"
#include "engine/device/Application.h"
#include "engine/graphics/Display.h"
#include "engine/input/Input.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"

#include <ifaddrs.h>
#include <malloc.h>
#include <net/if.h>
#include <random>
#include <SDL.h>

namespace Engine
{

namespace
{

/// The machine's own, or one that is made up once and kept.
std::string FindMachineId()
{
    // A missing file and one with only blanks both count as no id. Trim also removes the line end,
    // which would otherwise change the digest.
    const std::string machine(Trim(Files::Read("/etc/machine-id").value_or("")));
    if (!machine.empty())
    {
        return machine;
    }
    const auto file = Application::persistentFolder / "device-id";
    auto kept = Files::Read(file);
    // An empty file counts as none, or all machines with one would share an id.
    if (!kept || kept->empty())
    {
        std::random_device chance;
        kept = Concat(chance(), "-", chance(), "-", chance(), "-", chance());
        (void)Files::Write(file, *kept);
    }
    return *kept;
}

} // namespace

std::string Device::GetUniqueId()
{
    // Worked out at the first call only, so persistentFolder must be set before that.
    static const std::string id =
        Md5("client:" + FindMachineId()); // the machine's own is nobody else's business
    return id;
}

void Device::KeepNoLargeBlocks()
{
#ifdef __GLIBC__
    // Blocks from 1 MiB get a mapping of their own, which goes back to the system when freed.
    // Setting the value also stops glibc from raising it by itself.
    mallopt(M_MMAP_THRESHOLD, 1 << 20);
    // The heap shrinks only when more than 8 MiB lie free at its end.
    mallopt(M_TRIM_THRESHOLD, 1 << 23); // the heap's end comes and goes with less: each time costs a little
#endif
}

void Device::GiveBackMemory()
{
#ifdef __GLIBC__
    malloc_trim(0);
#endif
}

void Device::Vibrate()
{
    if (SDL_InitSubSystem(SDL_INIT_HAPTIC) != 0)
    {
        return;
    }
    // Opened at the first call that gets here and then kept. If there was no motor then, later
    // calls do nothing.
    static SDL_Haptic* const motor = SDL_NumHaptics() > 0 ? SDL_HapticOpen(0) : nullptr;
    if (motor != nullptr && SDL_HapticRumbleInit(motor) == 0)
    {
        SDL_HapticRumblePlay(motor, 0.7f, 400);
    }
}

void Device::KeepAwake(bool awake)
{
    // Without SDL's video part the request is dropped, not kept for later.
    if (SDL_WasInit(SDL_INIT_VIDEO) != 0)
    {
        if (awake)
        {
            SDL_DisableScreenSaver();
        }
        else
        {
            SDL_EnableScreenSaver();
        }
    }
}

Device::Reachability Device::GetReachability()
{
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0)
    {
        return Reachability::None;
    }
    const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> owner(all, &freeifaddrs);
    Reachability found = Reachability::None;
    for (const ifaddrs* card = all; card != nullptr; card = card->ifa_next)
    {
        // The loopback card is always there and says nothing about a network.
        const bool isUp = (card->ifa_flags & IFF_RUNNING) != 0 && (card->ifa_flags & IFF_LOOPBACK) == 0;
        const bool hasAddress = card->ifa_addr != nullptr && (card->ifa_addr->sa_family == AF_INET ||
                                                              card->ifa_addr->sa_family == AF_INET6);
        if (isUp && hasAddress)
        {
            const std::string_view name = card->ifa_name;
            const bool isCarrier =
                name.starts_with("wwan") || name.starts_with("ppp") || name.starts_with("rmnet");
            // Relies on the order None, Carrier, LocalNetwork in the enum: with wwan0 and wlan0
            // both up the result is LocalNetwork, whichever comes first.
            found = std::max(found, isCarrier ? Reachability::Carrier : Reachability::LocalNetwork);
        }
    }
    return found;
}

float Device::GetBatteryLevel()
{
    // Stays -1 if SDL knows no percentage. Otherwise 55 becomes 0.55.
    int percent = -1;
    SDL_GetPowerInfo(nullptr, &percent);
    return percent < 0 ? -1 : static_cast<float>(percent) / 100;
}

int Device::GetKeyboardHeight()
{
    // Where no text is awaited no keyboard is up: the other side is asked only while one may be.
    const Value height = Input::IsTextWanted() ? AndroidBridge::Get().Call("getKeyboardHeight", {}) : Value();
    // An answer of nothing counts as 0, and 3000 on a display 1920 high becomes 1920.
    return height.IsNothing() ? 0 : std::clamp(height.AsInt(), 0, Display::GetHeight());
}

} // namespace Engine

DESCRIBE(Engine::Device)
{
    Enum<Self::Reachability>("Reachability", {{"None", Self::Reachability::None},
                                              {"Carrier", Self::Reachability::Carrier},
                                              {"LocalNetwork", Self::Reachability::LocalNetwork}});
    StaticProperty("uniqueId", &Self::GetUniqueId);
    StaticProperty("reachability", &Self::GetReachability);
    StaticProperty("batteryLevel", &Self::GetBatteryLevel);
    StaticProperty("keyboardHeight", &Self::GetKeyboardHeight);
    Static("Vibrate", &Self::Vibrate);
    Static("KeepAwake", &Self::KeepAwake);
}
