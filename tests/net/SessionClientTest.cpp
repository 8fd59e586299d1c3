/*
 * Runs a SessionClient against a GameServer in the same process and checks what the game hears of
 * connecting, answers, pushes, lost lines and slow name lookups. Answers and pushes are queued for
 * the main thread and noted while the world steps, so tests wait with StepUntilNoted before they
 * look. Where a HeldNetworkClock is in place, a test passes the network's time itself. The
 * process's getaddrinfo is replaced here: it can hold up one lookup, and it gives one name two
 * addresses. Both are steered by globals that have to be set before the lookup begins.
 */
#include "client/net/session/SessionClient.h"
#include "client/base/DoOnMainThread.h"
#include "client/base/NotificationCenter.h"
#include "client/net/SecurityAgent.h"
#include "engine/core/Background.h"
#include "engine/core/Text.h"
#include "engine/device/Echo.h"
#include "engine/net/Credentials.h"
#include "engine/net/Http.h"
#include "engine/net/NetworkThread.h"
#include "engine/net/UdpConnection.h"
#include "tests/support/HeldNetworkClock.h"
#include "tests/support/PackedContent.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/StepUntil.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/server/GameServer.h"
#include "tools/server/Settle.h"

#include <arpa/inet.h>
#include <asio/ip/tcp.hpp>
#include <asio/ip/udp.hpp>
#include <asio/use_future.hpp>
#include <dlfcn.h>
#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

namespace
{

/// Who looks up a name waits as long as a test wants him to.
struct HeldLookup
{
    std::promise<void> begun, end;
    // Long enough that a test's own signal ends the wait. A shorter one turns a test that would
    // hang into one that fails.
    std::chrono::seconds patience = std::chrono::hours(1);
    std::promise<bool> isLetGo; // or his own patience has ended
};
std::atomic<HeldLookup*> heldLookup = nullptr;

/// A name with these addresses, one after the other.
constexpr const char* HostOfTwo = "two.invalid";
// Read on whichever thread looks up the name, so a test fills it before it asks.
std::array<std::string, 2> addressesOfTwo;

} // namespace

/// In place of the system's own.
extern "C" int getaddrinfo(const char* host, const char* service, const addrinfo* wanted, addrinfo** found)
{
    // The exchange hands the hold to one lookup only; those after it pass straight through. The
    // held one first tells that it has begun, then blocks its thread until the test lets go or the
    // patience ends.
    if (HeldLookup* const held = heldLookup.exchange(nullptr))
    {
        held->begun.set_value();
        held->isLetGo.set_value(held->end.get_future().wait_for(held->patience) == std::future_status::ready);
    }
    // This definition hides the system's function of the same name, so the next one in the search
    // order has to be asked for.
    static const auto look = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (host == nullptr || std::string_view(host) != HostOfTwo)
    {
        return look(host, service, wanted, found);
    }
    addrinfo* second = nullptr;
    look(addressesOfTwo[1].c_str(), service, wanted, &second);
    // The second address is hung behind the first, so a caller who walks the list tries them in
    // this order.
    const int problem = look(addressesOfTwo[0].c_str(), service, wanted, found);
    (*found)->ai_next = second;
    return problem;
}

namespace
{

using namespace Client;
using namespace std::chrono_literals;
using Engine::Json;
using TavNotification::Events;
using TavNotification::NotificationCenter;

constexpr const char* Phrase = "Sample_phrase_16";

class Session : public Testing::SteppedWorld
{
protected:
    Session()
    {
        TavSecurity::SecurityAgent::Initialize(Phrase);
        Engine::Node::Create("daemon").Add<DoOnMainThread>();
        // The server is a member and already stands when this body runs, so its certificates can
        // be handed to the client here.
        const Json settings = server.GetClientSettings();
        Engine::Credentials::Use({settings["certificates"].AsText(), settings["clientCertificate"].AsText()});
    }
    ~Session() override
    {
        Engine::Credentials::Use({});
        // The client is declared before the notes, the mutex and the states, and would outlive
        // them if left to the members' own order. Its callbacks write to all three, so it goes
        // first, and the calls still queued for the main thread are cleared after it.
        client.reset();
        DoOnMainThread::ClearThread();
    }

    /// Notes are made on the main thread, as the game does it.
    SessionClient::Callback Note(const std::string& name)
    {
        return [this, name](const Json& data) {
            // The data is copied into the queued call, because the reference may be gone by the
            // time a step runs it.
            DoOnMainThread::ExecuteOnMainThread([this, name, data]
                                                { notes.push_back(name + " " + data.Write()); });
        };
    }
    bool StepUntilNoted(size_t count)
    {
        return Testing::StepUntil([this] { Step(); }, [&] { return notes.size() >= count; });
    }
    void Connect(const std::string& host, int port)
    {
        client = std::make_unique<SessionClient>();
        // Noted directly, without the queue, so a disconnect() shows up in the notes before it
        // returns.
        client->disconnected = [this] { notes.push_back("disconnected"); };
        client->initClient(host, port);
        // The listener may be called away from the main thread, hence the lock. It is set before
        // connect, so that the first change is not missed.
        client->GetTransporter().SetStateListener(
            [this](NetWorkState state)
            {
                const std::lock_guard lock(mutex);
                states.push_back(static_cast<int>(state));
            });
        client->onCommon(Note("common"));
        client->on("onChat", Note("chat"));
        client->connect(Note("handshake"));
    }
    void Connect() { Connect(server.GetAddress(), 3010); }

    Testing::TemporaryFolder folder;
    // The server works in the folder above, which is declared first and so outlasts it.
    Tools::GameServer server{
        {.folder = folder.GetPath(), .content = Testing::SampleContent().source, .passPhrase = Phrase}};
    std::unique_ptr<SessionClient> client;
    std::vector<std::string> notes;
    std::mutex mutex;
    std::vector<int> states;
};

TEST_F(Session, SaysHelloAsksAndListens)
{
    Connect();
    ASSERT_TRUE(StepUntilNoted(1));
    EXPECT_EQ(notes[0], "handshake {}");
    client->request("no.such.route", Json::Object({{"transId", 5}}), Note("answer"));
    ASSERT_TRUE(StepUntilNoted(2));
    EXPECT_EQ(notes[1], R"(answer {"code":401,"data":"not in the game","transId":5})");
    // A push without a listener does not reach the common one either: the next two notes both
    // belong to onChat, the common one first.
    server.GetConnector().Push("nobody.listens", Json::Object());
    server.GetConnector().Push("onChat", Json::Object({{"text", "hello"}})); // by number
    ASSERT_TRUE(StepUntilNoted(4));
    EXPECT_THAT(notes, testing::ElementsAre(testing::_, testing::_, R"(common {"text":"hello"})",
                                            R"(chat {"text":"hello"})"));
    client->disconnect();
    EXPECT_EQ(notes.back(), "disconnected"); // at once
    // A second call adds no note, so the count stays at five.
    client->disconnect();
    EXPECT_EQ(notes.size(), 5u);
    EXPECT_THAT(states, testing::ElementsAre(2, 3));
}

TEST_F(Session, WhoLeavesIsGoneForTheServerToo)
{
    Connect();
    ASSERT_TRUE(StepUntilNoted(1));
    EXPECT_EQ(server.GetConnector().CountConnections(), 1);
    // Unlike disconnect, this ends the connection without calling the client's own listener; the
    // server must still see it go.
    client->Dispose();
    ASSERT_FALSE(client->IsConnected());
    EXPECT_TRUE(Testing::StepUntil([this] { Step(); },
                                   [this] { return server.GetConnector().CountConnections() == 0; }));
    EXPECT_EQ(notes.size(), 1u); // he knows it himself
}

TEST_F(Session, ReadsWhatComesInAnyPieces)
{
    Connect();
    ASSERT_TRUE(StepUntilNoted(1));
    server.SetFaults({.isByteWise = true});
    client->request("first", Json::Object(), Note("first"));
    ASSERT_TRUE(StepUntilNoted(2));
    // The server keeps messages back until it has ten. Nothing new may be noted while they gather,
    // and then all of them arrive together.
    server.SetFaults({.batch = 10});
    for (int i = 0; i < 10; ++i)
    {
        EXPECT_EQ(notes.size(), 2u);
        server.GetConnector().Push("onChat", Json::Object({{"number", i}}));
        Step();
    }
    // Each push makes two notes, one common and one for chat: 2 + 10 * 2 = 22. The chat note of
    // push i stands at 3 + 2 * i, so the last is at 21.
    ASSERT_TRUE(StepUntilNoted(22));
    for (size_t i = 0; i < 10; ++i)
    {
        EXPECT_EQ(notes[3 + 2 * i], Engine::Concat("chat {\"number\":", int(i), "}"));
    }
}

TEST_F(Session, EveryEndOfALiveConnectionIsNoticedOnce)
{
    for (const char* order : {R"({"kick": true})", R"({"cut": true})"})
    {
        notes.clear();
        states.clear();
        Connect();
        ASSERT_TRUE(StepUntilNoted(1));
        server.Tell(Json::Parse(order).value());
        ASSERT_TRUE(StepUntilNoted(2)) << order;
        // A few more steps give a second "disconnected" the time to show itself.
        Step(3);
        EXPECT_THAT(notes, testing::ElementsAre("handshake {}", "disconnected")) << order;
        EXPECT_THAT(states, testing::ElementsAre(2, 3)) << order;
    }
}

TEST_F(Session, ASilentServerIsGivenUp)
{
    const Testing::HeldNetworkClock clock;
    server.GetConnector().SetHeartbeat(1);
    Connect();
    ASSERT_TRUE(StepUntilNoted(1));
    server.SetFaults({.isSilent = true});
    // With a heartbeat of one second, a silence of two is still borne, since the limit has to be
    // passed and not just reached. The third second goes beyond it.
    clock.Pass(1s);
    clock.Pass(1s);
    Step();
    EXPECT_EQ(notes.size(), 1u);
    clock.Pass(1s);
    ASSERT_TRUE(StepUntilNoted(2));
    EXPECT_EQ(notes.back(), "disconnected");
}

/// A long message on a slow line takes longer than three heartbeats.
TEST_F(Session, AServerThatIsStillSayingSomethingIsHeardOut)
{
    const Testing::HeldNetworkClock clock;
    server.GetConnector().SetHeartbeat(3);
    Connect();
    ASSERT_TRUE(StepUntilNoted(1));
    server.SetFaults({.speed = 1600});
    server.GetConnector().Push("onChat", Json::Object({{"text", std::string(40'000, 'x')}}));
    for (int part = 0; part < 3; ++part)
    {
        const auto& line = client->GetTransporter();
        // Each pass of 5 seconds stays below the 6 that two heartbeats allow, but the three
        // together make 15. The line survives only if what has arrived of the message counts as a
        // sign of life, so every round first waits until some of it is coming in.
        ASSERT_TRUE(Testing::StepUntil([this] { Step(); }, [&line] { return line.IsReceiving(); }));
        EXPECT_EQ(notes.size(), 1u);
        clock.Pass(5s);
    }
    // Lifts the limit on the speed, so that the rest need not crawl in.
    server.SetFaults({});
    ASSERT_TRUE(StepUntilNoted(2));
    EXPECT_TRUE(notes[1].starts_with("common {\"text\":\"xxx"));
}

TEST_F(Session, DamagedMessagesAreLostAndNothingElse)
{
    Connect();
    ASSERT_TRUE(StepUntilNoted(1));
    server.SetFaults({.damageChance = 1});
    client->request("lost", Json::Object(), Note("lost"));
    // The damage must have happened before the fault is taken away, or the first answer might
    // still arrive whole.
    ASSERT_TRUE(Testing::StepUntil([this] { Step(); }, [this] { return HasLogged("is passed over"); }));
    server.SetFaults({});
    client->request("answered", Json::Object(), Note("answered"));
    ASSERT_TRUE(StepUntilNoted(2));
    EXPECT_TRUE(notes[1].starts_with("answered"));
}

TEST_F(Session, AnAttemptEndsOnceWhateverBecomesOfIt)
{
    const struct
    {
        const char* host;
        int port;
        NetWorkState end;
    } cases[] = {{"", 3010, NetWorkState::ERROR},            // nobody to ask
                 {"127.0.0.1", 99'999, NetWorkState::ERROR}, // no port
                 {"127.0.0.1", 1, NetWorkState::ERROR},      // refused
                 {"127.0.0.256", 3010, NetWorkState::ERROR}, // a name, and nobody's
                 {"no-such-host.invalid", 1, NetWorkState::ERROR}};
    for (const auto& attempt : cases)
    {
        notes.clear();
        Connect(attempt.host, attempt.port);
        ASSERT_TRUE(StepUntilNoted(1)) << attempt.host;
        Step(3);
        // A failed attempt calls the handshake's callback with null, and "disconnected" is not
        // noted, as there was no connection to lose.
        EXPECT_THAT(notes, testing::ElementsAre("handshake null")) << attempt.host;
        EXPECT_EQ(client->GetTransporter().GetState(), attempt.end);
        // Neither a request nor a disconnect after the failure may call back.
        client->request("dropped", Json::Object(), Note("never"));
        client->disconnect();
        Step(3);
        EXPECT_EQ(notes.size(), 1u);
    }
}

/// The server would have a guest who never says anything.
TEST_F(Session, AServerWhoseNameIsFoundTooLateIsNotCalled)
{
    using asio::ip::tcp;
    asio::io_context context;
    tcp::acceptor listener(context, {asio::ip::address_v4::loopback(), 0});
    listener.non_blocking(true);
    std::vector<tcp::socket> guests;
    const Testing::HeldNetworkClock clock;
    for (const bool isLate : {false, true})
    {
        notes.clear();
        HeldLookup lookup;
        // Set before connecting, as the lookup starts on another thread.
        heldLookup = &lookup;
        Connect("127.1", listener.local_endpoint().port()); // no plain address
        lookup.begun.get_future().wait();
        if (isLate)
        {
            clock.Pass(Transporter::Patience);
            ASSERT_TRUE(StepUntilNoted(1));
            EXPECT_EQ(client->GetTransporter().GetState(), NetWorkState::TIMEOUT);
        }
        lookup.end.set_value();
        // When this later lookup is done, the held one is done too, and settling lets the network
        // thread act on its result. Only then does an empty queue at the listener mean that nobody
        // called.
        tcp::resolver next(Engine::NetworkThread::GetContext()); // names are looked up one after the other
        next.async_resolve("127.1", "1", asio::use_future).wait();
        Tools::Settle(Engine::NetworkThread::GetContext());
        std::error_code nobody;
        // The listener does not block, so accept reports an error when no one is there. That is
        // expected in the late round only; in the first one the client has to have called.
        guests.push_back(listener.accept(nobody));
        EXPECT_EQ(static_cast<bool>(nobody), isLate);
    }
}

TEST_F(Session, SilentStrangersKeepNobodyOut)
{
    using asio::ip::tcp;
    asio::io_context context;
    std::vector<tcp::socket> strangers;
    // The strangers are split evenly over the two ports, 150 on each, and stay connected without a
    // word while the client says hello. They are not counted as connections afterwards.
    for (int i = 0; i < 300; ++i)
    {
        const auto port = static_cast<uint16_t>(i % 2 == 0 ? 3010 : 3001);
        strangers.emplace_back(context).connect({asio::ip::make_address(server.GetAddress()), port});
    }
    Connect();
    ASSERT_TRUE(StepUntilNoted(1));
    EXPECT_EQ(notes[0], "handshake {}");
    EXPECT_EQ(server.GetConnector().CountConnections(), 1);
}

/// A listener whose queue is full takes no one.
class DeafListener
{
public:
    explicit DeafListener(const char* address, int port = 0)
    {
        sockaddr_in place = {.sin_family = AF_INET, .sin_port = htons(static_cast<uint16_t>(port))};
        inet_pton(AF_INET, address, &place.sin_addr);
        socklen_t size = sizeof(place);
        sockets.push_back(socket(AF_INET, SOCK_STREAM, 0));
        EXPECT_EQ(bind(sockets[0], reinterpret_cast<sockaddr*>(&place), size), 0);
        EXPECT_EQ(listen(sockets[0], 0), 0);
        // With port 0 the system picks one, and this reads back which, for the connects below and
        // for GetPort.
        getsockname(sockets[0], reinterpret_cast<sockaddr*>(&place), &size);
        // These take up the small queue, which nobody empties by accepting. They must not block,
        // since a connect that finds it full would wait here.
        for (int i = 0; i < 3; ++i)
        {
            sockets.push_back(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0));
            connect(sockets.back(), reinterpret_cast<sockaddr*>(&place), size);
        }
        this->port = ntohs(place.sin_port);
    }
    ~DeafListener() { std::ranges::for_each(sockets, &close); }
    int GetPort() const { return port; }

private:
    std::vector<int> sockets;
    int port = 0;
};

TEST_F(Session, ConnectingNeverHoldsUpAFrame)
{
    const DeafListener listener("127.0.0.1");
    const Testing::HeldNetworkClock clock; // a frame that waited for the connection would never end
    Connect("127.0.0.1", listener.GetPort());
    // The attempt has to be under way before time passes, or its patience would be counted from a
    // later moment.
    Tools::Settle(Engine::NetworkThread::GetContext());
    // One millisecond short of the limit nothing may be told; the last one brings the timeout.
    clock.Pass(Transporter::Patience - 1ms);
    Step(3);
    EXPECT_TRUE(notes.empty());
    clock.Pass(1ms);
    ASSERT_TRUE(StepUntilNoted(1));
    EXPECT_EQ(client->GetTransporter().GetState(), NetWorkState::TIMEOUT);
}

/// At many homes the first one leads nowhere.
TEST_F(Session, EachAddressOfANameIsTriedAndDatagramsGoWhereOneAnswers)
{
    Engine::Credentials::Use({}); // this one speaks in the open
    // The server's own address without its last number gives two neighbours, a deaf one on .0 and
    // an answering one on .1.
    const std::string net = server.GetAddress().substr(0, server.GetAddress().rfind('.'));
    addressesOfTwo = {net + ".0", net + ".1"};
    const DeafListener first(addressesOfTwo[0].c_str(), 3010);
    const Tools::Connector second(addressesOfTwo[1], 3010, TavSecurity::BodyCipher(Phrase),
                                  [](const auto&) { return Json(); });
    {
        const Testing::HeldNetworkClock clock;
        Connect(HostOfTwo, 3010);
        Tools::Settle(Engine::NetworkThread::GetContext()); // it asks for the name
        asio::ip::tcp::resolver next(Engine::NetworkThread::GetContext());
        next.async_resolve("127.1", "1", asio::use_future).wait(); // it comes after that one
        Tools::Settle(Engine::NetworkThread::GetContext());
        EXPECT_TRUE(notes.empty());
        // Half the patience is enough to give up the first address, which leaves the other half
        // for the second.
        clock.Pass(Transporter::Patience / 2);
        ASSERT_TRUE(StepUntilNoted(1));
        EXPECT_EQ(notes[0], "handshake {}");
    }
    using asio::ip::udp;
    asio::io_context context;
    udp::socket peer(context, {asio::ip::make_address(addressesOfTwo[1]), 0});
    Engine::UdpConnection datagrams;
    // Only the second address has a peer on this port. Had the datagram gone to the first, the
    // receive below would wait for good.
    datagrams.Open(HostOfTwo, peer.local_endpoint().port(), {[](bool) {}, [](std::string_view) {}});
    datagrams.Send("hello");
    std::array<char, 16> heard;
    EXPECT_EQ(peer.receive(asio::buffer(heard)), 5u);
}

/// The Wi-Fi is on, and no name server behind it answers.
TEST(Names, ThatNobodyFindsKeepNoWindowOpen)
{
    addressesOfTwo = {"127.0.0.1", "127.0.0.1"};
    const std::function<void()> asks[] = {
        [] { Engine::Http::Send({.url = Engine::Concat("http://", HostOfTwo)}); },
        [] { Engine::Echo::Resolve("127.2", [](const std::string&) {}); }}; // no plain address
    for (const auto& ask : asks)
    {
        // If Clear waited for the lookup, the 5 seconds would run out before the test lets go, and
        // the promise would hold false.
        HeldLookup lookup{.patience = 5s};
        heldLookup = &lookup;
        ask();
        lookup.begun.get_future().wait();
        Engine::Background::Clear(); // as a world's end does
        lookup.end.set_value();
        // Also keeps the lookup, which lives on this stack, in place until the held thread has
        // given its answer.
        EXPECT_TRUE(lookup.isLetGo.get_future().get());
    }
}

} // namespace
