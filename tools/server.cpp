#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "tools/server/GameServer.h"

#include <csignal>
#include <cstdio>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

namespace
{

using Engine::Json;

constexpr const char* Usage =
    "usage: server [--data DIR] [--content DIR] [--address ADDRESS] [CLIENT ARGUMENTS...]\n"
    "A game server on the loopback. With a client it starts that, tells it the way by --settings, and ends "
    "with it.\n"
    "  --data DIR         accounts, and files for the client to fetch (data/server)\n"
    "  --content DIR      the content's sources (content)\n"
    "  --updates DIR      packed content that clients shall have (out/content)\n"
    "  --delivered DIR    packed content that they were installed with (out/content)\n"
    "  --address ADDRESS  the first free one from 127.0.0.2 on\n"
    "Tell it what to do wrong: curl -k https://ADDRESS:3001/tell -d '{\"faults\": {\"delay\": 3}}'\n";

sigset_t BlockSignals()
{
    sigset_t signals;
    sigemptyset(&signals);
    for (const int signal : {SIGINT, SIGTERM, SIGCHLD})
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
    arguments.push_back(nullptr);
    const pid_t child = fork();
    if (child == 0)
    {
        prctl(PR_SET_PDEATHSIG, SIGTERM);
        pthread_sigmask(SIG_UNBLOCK, &signals, nullptr);
        execvp(arguments[0], arguments.data());
        _exit(127);
    }
    return child;
}

int Run(const Tools::GameServer::Options& options, std::vector<std::string> command)
{
    const sigset_t signals = BlockSignals();
    Tools::GameServer server(options);
    // Settings of the content, with the way to this server.
    Json settings = Json::Parse(Engine::Files::Read(options.content / "settings.json").value_or("{}"))
                        .value_or(Json::Object());
    settings.Set("server", server.GetClientSettings());
    settings.Set("publisher", server.GetPublisherSettings());
    const std::filesystem::path file = std::filesystem::absolute(options.folder / "settings.json");
    if (!Engine::Files::Write(file, settings.Write(true)))
    {
        return 1;
    }
    std::filesystem::permissions(file, std::filesystem::perms(0600)); // it lets its reader log in
    pid_t client = 0;
    if (!command.empty())
    {
        command.insert(command.begin() + 1, {"--settings", file.string()});
        client = Start(command, signals);
    }
    else
    {
        std::printf("game server on %s; clients find it with --settings %s\n", server.GetAddress().c_str(),
                    file.c_str());
    }
    for (;;)
    {
        int signal = 0;
        sigwait(&signals, &signal);
        int status = 0;
        if (client > 0 && waitpid(client, &status, WNOHANG) == client)
        {
            return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
        }
        if (signal != SIGCHLD && client == 0)
        {
            return 0;
        }
        if (signal == SIGTERM) // an interrupt from the terminal reaches the client by itself
        {
            kill(client, SIGTERM);
        }
    }
}

} // namespace

int main(int argc, char** argv)
{
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ); // where it is, programs want to read at once
    Tools::GameServer::Options options{.folder = "data/server",
                                       .content = "content",
                                       .updates = "out/content",
                                       .delivered = "out/content"};
    int i = 1;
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
        return Run(options, std::vector<std::string>(argv + i, argv + argc));
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "server: %s\n", error.what());
        return 1;
    }
}
