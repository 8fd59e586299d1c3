/*
 * Looks for a sound server by connecting to the sockets where one may listen, and stops at the
 * first that answers. PULSE_SERVER, when set, decides alone, and the usual places are then not
 * tried. Nothing is kept between calls, so each one asks anew.
 */
#include "engine/audio/SoundServer.h"
#include "engine/core/Text.h"

#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace Engine
{

namespace
{

std::string GetVariable(const char* name)
{
    const char* const value = std::getenv(name);
    return value != nullptr ? value : "";
}

/// A server that has crashed leaves its socket behind.
bool Answers(const std::filesystem::path& path)
{
    sockaddr_un place{};
    place.sun_family = AF_UNIX;
    const std::string name = path.string();
    // Room is kept for the zero that ends the path, which the empty braces above have put there.
    if (name.size() >= sizeof(place.sun_path))
    {
        return false;
    }
    name.copy(place.sun_path, name.size());
    const int link = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    const bool isHeard = connect(link, reinterpret_cast<const sockaddr*>(&place), sizeof(place)) == 0;
    close(link);
    return isHeard;
}

} // namespace

bool SoundServer::IsThere()
{
    const std::string told = GetVariable("PULSE_SERVER");
    if (!told.empty())
    {
        const size_t path = told.find('/');
        // With unix:/run/a the slash is at 5 and the text before it ends in unix:, so /run/a is
        // tried; tcp:host has no slash and counts as there, untried.
        const bool isHere =
            path == 0 || (path != std::string::npos && told.substr(0, path).ends_with("unix:"));
        return !isHere || Answers(told.substr(path));
    }
    const std::string own = GetVariable("XDG_RUNTIME_DIR");
    const std::filesystem::path running = !own.empty() ? own : Concat("/run/user/", getuid());
    std::vector<std::filesystem::path> places{"/run/pulse/native", running / "pulse/native",
                                              running / "pipewire-0"};
    if (const std::string folder = GetVariable("PULSE_RUNTIME_PATH"); !folder.empty())
    {
        places.push_back(std::filesystem::path(folder) / "native");
    }
    // Without such a folder the loop has no turns instead of throwing.
    std::error_code ignored;
    for (const auto& entry :
         std::filesystem::directory_iterator(GetVariable("HOME") + "/.config/pulse", ignored))
    {
        places.push_back(entry.path() / "native"); // where there is no folder for what runs
    }
    return std::ranges::any_of(places, &Answers);
}

} // namespace Engine
