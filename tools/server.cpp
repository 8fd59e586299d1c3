/*
 * Runs a game server out of a data folder, or joins the one that already has it, and starts a
 * client if the command line names one. main turns the leading options into GameServer options and
 * hands the rest to Run as the client's command. Run blocks the signals before it makes the
 * server, asks ServerFolder whose the folder is, and then waits in WaitForEnd, where signals are
 * taken one at a time by sigwait, without any handler. With a client, its exit code becomes the
 * program's own.
 */
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "engine/io/JsonFile.h"
#include "tools/server/GameServer.h"
#include "tools/server/OwnAddresses.h"
#include "tools/server/ServerFolder.h"

#include <csignal>
#include <cstdio>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace
{

using Engine::Json;
using Tools::OwnAddresses;

constexpr const char* Usage =
    "usage: server [--data DIR] [--content DIR] [--address ADDRESS] [CLIENT ARGUMENTS...]\n"
    "A game server, on the loopback if it is given no address. With a client it starts that, tells it the "
    "way by\n--settings, and ends with the last client: one that is started while another server has the "
    "folder joins\nthat one.\n"
    "  --data DIR         accounts, and files for the client to fetch (data/server)\n"
    "  --content DIR      the content's sources (content)\n"
    "  --updates DIR      packed content that clients shall have (out/content)\n"
    "  --delivered DIR    packed content that they were installed with (out/content)\n"
    "  --address ADDRESS  by which others reach this machine, or its name (a free one of 127.*)\n"
    "Tell it what to do wrong: curl -kE DIR/client.pem https://ADDRESS:3001/tell "
    "-d '{\"faults\": {\"delay\": 3}}'\n";

// Blocked signals stay pending until sigwait or sigtimedwait takes them. Threads inherit the mask,
// so this has to run before the server is made: a thread with SIGTERM unblocked would let it end
// the process on the spot.
sigset_t BlockSignals()
{
    sigset_t signals;
    sigemptyset(&signals);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP, SIGCHLD})
    {
        sigaddset(&signals, signal);
    }
    pthread_sigmask(SIG_BLOCK, &signals, nullptr); // for the threads to come, too
    return signals;
}

/// The client ends when this program does, however that comes about.
pid_t Start(const std::vector<std::string>& command, const sigset_t& signals)
{
    std::vector<char*> arguments;
    for (const std::string& argument : command)
    {
        arguments.push_back(const_cast<char*>(argument.c_str()));
    }
    // execvp finds the end of the list by this null. The pointers lead into the strings of
    // command, which must stay as they are until then.
    arguments.push_back(nullptr);
    const pid_t child = fork();
    if (child == 0)
    {
        // This setting outlives execvp, and so does the signal mask. A client with SIGTERM still
        // blocked would not end by it, hence the next call.
        prctl(PR_SET_PDEATHSIG, SIGTERM);
        pthread_sigmask(SIG_UNBLOCK, &signals, nullptr);
        execvp(arguments[0], arguments.data());
        dprintf(STDERR_FILENO, "server: cannot start %s: %s\n", arguments[0], strerror(errno));
        // Reached only if execvp failed. _exit leaves out the exit handlers and buffers copied
        // from the parent; 127 is what a shell gives for a command it cannot find.
        _exit(127);
    }
    return child;
}

/// Runs a server of our own in the folder, which others can join.
std::unique_ptr<Tools::GameServer> OpenServer(const Tools::GameServer::Options& options,
                                              Tools::ServerFolder& folder)
{
    auto server = std::make_unique<Tools::GameServer>(options);
    // Settings of the content, with the way to this server.
    Json settings = Json::Parse(Engine::Files::Read(options.content / "settings.json").value_or("{}"))
                        .value_or(Json::Object());
    settings.Set("server", server->GetClientSettings());
    settings.Set("publisher", server->GetPublisherSettings());
    // If the folder cannot be opened with these settings, the server made above goes with its
    // pointer, and Run ends with 1.
    return folder.Open(settings) ? std::move(server) : nullptr;
}

/// By which clients find the server that has the folder.
std::string ReadHost(const Tools::ServerFolder& folder)
{
    const std::string host = Engine::ReadJson(folder.GetSettingsFile())["server"]["gateway"].ToText();
    // An IPv6 host stands in brackets there: "[::1]" has 5 characters, and the 3 from the second
    // on are "::1".
    return host.starts_with('[') ? host.substr(1, host.size() - 2) : host;
}

struct Ending
{
    int code = 0;         // of the client
    bool isAsked = false; // to end all, by whoever stops this program
};

/// A client of 0 is none: then somebody has to ask.
Ending WaitForEnd(pid_t client, const sigset_t& signals)
{
    for (Ending ending;;)
    {
        int signal = 0;
        sigwait(&signals, &signal);
        int status = 0;
        // Tried after every signal, not just SIGCHLD, and without blocking. A client that was
        // ended by a signal gives 128 and its number, as in a shell: SIGTERM is 15, which makes
        // 143.
        if (client > 0 && waitpid(client, &status, WNOHANG) == client)
        {
            ending.code = WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
            return ending;
        }
        if (signal != SIGCHLD && client == 0)
        {
            return ending;
        }
        if (signal == SIGTERM) // an interrupt from the terminal reaches the client by itself
        {
            // The loop goes on until the client has really ended. By then isAsked tells Run not to
            // wait for other players.
            ending.isAsked = true;
            kill(client, SIGTERM);
        }
    }
}

void WaitForOthers(Tools::ServerFolder& folder, const sigset_t& signals)
{
    // Close is tried first, so with nobody left this ends at once and prints nothing. Otherwise it
    // is tried again about five times a second.
    for (bool isTold = false; !folder.Close(); isTold = true)
    {
        if (!isTold)
        {
            std::printf(
                "others are still in the game: their server ends with the last of them, or with Ctrl-C\n");
        }
        const timespec pause{.tv_sec = 0, .tv_nsec = 200'000'000};
        // Gives -1 when the pause is over. SIGHUP and SIGCHLD only cut the pause short.
        const int signal = sigtimedwait(&signals, nullptr, &pause);
        if (signal == SIGINT || signal == SIGTERM)
        {
            return;
        }
    }
}

int Run(const Tools::GameServer::Options& options, std::vector<std::string> command)
{
    if (!std::filesystem::is_directory(
            options.content)) // it would let friends in, and never give them a game
    {
        throw std::invalid_argument(Engine::Concat("there is no game in ", options.content.string(),
                                                   ": start this in the folder where ./run is"));
    }
    const sigset_t signals = BlockSignals();
    Tools::ServerFolder folder(options.folder);
    // Declared after the folder, so it is destroyed before it at every return. It stays null if
    // another server has the folder.
    std::unique_ptr<Tools::GameServer> server;
    if (folder.IsOurs() && !(server = OpenServer(options, folder)))
    {
        return 1;
    }
    const std::string host = ReadHost(folder);
    if (!server && !options.address.empty() && OwnAddresses::ReadHost(options.address) != host)
    {
        std::fprintf(stderr,
                     "The game runs here already, and nobody gets in by %s.\n"
                     "Close it first, then start this again.\n",
                     options.address.c_str());
        return 1;
    }
    if (server && OwnAddresses::IsForeign(host))
    {
        std::fprintf(stderr,
                     "%s is no address of this machine. Friends get in by it if it is your router's,\n"
                     "which has to pass the server's ports on (docs/connection.md names them).\n",
                     host.c_str());
    }
    const std::string settings = folder.GetSettingsFile().string();
    if (!server || command.empty())
    {
        const std::string state = server ? "game server on " + server->GetAddress()
                                         : "a game server runs in " + options.folder.string() + " already";
        std::printf("%s; clients find it with --settings %s\n", state.c_str(), settings.c_str());
    }
    if (command.empty())
    {
        return server ? WaitForEnd(0, signals).code : 1;
    }
    // Goes right behind the program's name, before the user's own arguments. With the insertion
    // below, the client is started as: client --here HOST --settings FILE ARGUMENTS.
    command.insert(command.begin() + 1, {"--settings", settings});
    if (!host.empty() && OwnAddresses::IsAny(OwnAddresses::FindPlace(host)))
    {
        command.insert(command.begin() + 1, {"--here", host}); // many routers lead nobody back inside
    }
    const Ending ending = WaitForEnd(Start(command, signals), signals);
    if (server && !ending.isAsked)
    {
        WaitForOthers(folder, signals);
    }
    return ending.code;
}

} // namespace

int main(int argc, char** argv)
{
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ); // where it is, programs want to read at once
    Tools::GameServer::Options options{
        .folder = "data/server", .content = "content", .updates = "out/content", .delivered = "out/content"};
    int i = 1;
    // Takes options in pairs up to the first word without "--", which is the client's program;
    // what follows is left to the client. An unknown option, or a last one without its value, also
    // stops the loop and is met by the check below, which prints the usage and gives 2.
    for (; i + 1 < argc && std::string_view(argv[i]).starts_with("--"); i += 2)
    {
        const std::string_view name = argv[i];
        const std::string value = argv[i + 1];
        if (name == "--data")
        {
            options.folder = value;
        }
        else if (name == "--content")
        {
            options.content = value;
        }
        else if (name == "--updates")
        {
            options.updates = value;
        }
        else if (name == "--delivered")
        {
            options.delivered = value;
        }
        else if (name == "--address")
        {
            options.address = value;
        }
        else
        {
            break;
        }
    }
    if (i < argc && std::string_view(argv[i]).starts_with("--"))
    {
        std::fprintf(stderr, "%s", Usage);
        return 2;
    }
    try
    {
        // A pair is taken only if both words are there, so i is at most argc, and then the command
        // is empty.
        return Run(options, std::vector<std::string>(argv + i, argv + argc));
    }
    catch (const std::system_error& error)
    {
        // A system_error is a std::exception too, so its handler has to come before the general
        // one.
        const bool isTaken = error.code() == std::errc::address_in_use;
        std::fprintf(stderr, "server: %s\n",
                     isTaken ? "another one on this machine has its ports: close that first" : error.what());
        return 1;
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "server: %s\n", error.what());
        return 1;
    }
}
