/*
 * Measures the cost of talking to the game server: requests that are answered, notices that are
 * not, bare socket writes of the same length, and world frames with or without an idle connection.
 * Connected runs server and client in one process, and its constructor returns once the connect
 * callback has come. Callbacks add to a count under a mutex, while the measuring thread sleeps in
 * Wait() until enough have arrived. Requests compared with plain writes show what the session adds
 * to the sockets.
 */
#include "client/base/DoOnMainThread.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/SecurityAgent.h"
#include "client/net/session/SessionClient.h"
#include "engine/core/Log.h"
#include "engine/scene/Node.h"
#include "engine/scene/World.h"
#include "tests/support/Folders.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/server/GameServer.h"

#include <arpa/inet.h>
#include <benchmark/benchmark.h>
#include <condition_variable>
#include <sys/socket.h>
#include <unistd.h>

namespace
{

using namespace Client;
using Engine::Json;

constexpr const char* Phrase = "Sample_phrase_16";
constexpr int Batch = 1000; // requests under way at once

/// A client and its server, over the loopback.
struct Connected
{
    Connected()
    {
        Engine::Log::SwitchOn(false);
        TavSecurity::SecurityAgent::Initialize(Phrase);
        client.initClient(server.GetAddress(), 3010);
        client.connect([this](const Json&) { Count(); });
        // The connect callback counts as one; waiting for it here also leaves the count at 0 for
        // the first batch.
        Wait(1);
    }
    void Count()
    {
        const std::lock_guard lock(mutex);
        ++count;
        counted.notify_one();
    }
    // Sleeps until `wanted` callbacks have been counted, including those that came before the
    // call, and then starts from 0 again. This works as long as a batch is awaited in full before
    // the next is sent.
    void Wait(int wanted)
    {
        std::unique_lock lock(mutex);
        counted.wait(lock, [&] { return count >= wanted; });
        count = 0;
    }

    // Declared before the server, which takes its path. Destruction runs the other way: the client
    // goes before the server, and the server before the folder.
    Testing::TemporaryFolder folder;
    Tools::GameServer server{
        {.folder = folder.GetPath(), .content = Testing::SourceFolder() / "content", .passPhrase = Phrase}};
    SessionClient client;
    std::mutex mutex;
    std::condition_variable counted;
    int count = 0;
};

Json MakeBody()
{
    return Json::Object({{"missionId", 10001}, {"starLevel", 7}, {"reviveCount", 0}, {"transId", 1}});
}

/// Asked, enciphered, answered by the server, deciphered.
void SessionRequests(benchmark::State& state)
{
    Connected connected;
    const Json body = MakeBody();
    for (auto _ : state)
    {
        for (int i = 0; i < Batch; ++i)
        {
            connected.client.request("connector.battleHandler.endMissionBattle", body,
                                     [&connected](const Json&) { connected.Count(); });
        }
        connected.Wait(Batch);
    }
    state.SetItemsProcessed(state.iterations() * Batch);
}
// Wall time, since the measuring thread sleeps in Wait() and its own CPU time would miss the work
// done on others.
BENCHMARK(SessionRequests)->Unit(benchmark::kMillisecond)->UseRealTime();

/// Only the client's side of it: a notice is not answered.
void SessionNotices(benchmark::State& state)
{
    Connected connected;
    const Json body = MakeBody();
    for (auto _ : state)
    {
        connected.client.notify("connector.battleHandler.endMissionBattle", body);
    }
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(SessionNotices);

/// The same bytes, written to a peer that echoes them.
void PlainWrites(benchmark::State& state)
{
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    // The port stays 0, so the system picks a free one; getsockname() writes it back into `place`
    // for connect() below.
    sockaddr_in place = {.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof(place);
    auto* generic = reinterpret_cast<sockaddr*>(&place);
    if (bind(listener, generic, size) != 0 || listen(listener, 1) != 0 ||
        getsockname(listener, generic, &size) != 0)
    {
        state.SkipWithError("no socket");
        return;
    }
    std::thread echo(
        [listener]
        {
            const int peer = accept(listener, nullptr, nullptr);
            std::array<char, 65'536> chunk;
            for (ssize_t got = 0; (got = recv(peer, chunk.data(), chunk.size(), 0)) > 0;)
            {
                (void)send(peer, chunk.data(), static_cast<size_t>(got), MSG_NOSIGNAL);
            }
            close(peer);
        });
    const int client = socket(AF_INET, SOCK_STREAM, 0);
    (void)connect(client, generic, size);
    // Header, flag, id, route and the enciphered body.
    const std::string message(
        4 + 1 + 2 + 41 + TavSecurity::SecurityAgent::EncryptString(MakeBody().Write()).size(), 'x');
    std::array<char, 65'536> chunk;
    for (auto _ : state)
    {
        for (int i = 0; i < Batch; ++i)
        {
            (void)send(client, message.data(), message.size(), MSG_NOSIGNAL);
        }
        // TCP keeps no message borders, so the echo is counted in bytes until the whole batch is
        // back: messages of 200 bytes make 200,000.
        for (size_t got = 0; got < message.size() * Batch;)
        {
            got += static_cast<size_t>(std::max<ssize_t>(recv(client, chunk.data(), chunk.size(), 0), 0));
        }
    }
    state.SetItemsProcessed(state.iterations() * Batch);
    // Makes recv() in the echo thread return 0, which ends its loop and lets join() return.
    shutdown(client, SHUT_RDWR);
    close(client);
    echo.join();
    close(listener);
}
BENCHMARK(PlainWrites)->Unit(benchmark::kMillisecond)->UseRealTime();

/// A frame of a world with nothing in it but an idle connection; the argument 0 leaves that out too.
void IdleFrame(benchmark::State& state)
{
    Engine::World world;
    // Stays empty for the argument 0. Declared after the world, so the connection ends before it.
    std::optional<Connected> connected;
    if (state.range(0) != 0)
    {
        connected.emplace();
        Engine::Node& node = Engine::Node::Create("daemon");
        node.Add<DoOnMainThread>();
        node.Add<NetWorkConnection>();
    }
    for (auto _ : state)
    {
        world.Step(0.001f);
    }
}
BENCHMARK(IdleFrame)->Arg(0)->Arg(1);

} // namespace
