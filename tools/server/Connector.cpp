/*
 * Serves game clients over TCP on one thread that runs an asio context. Bytes that come in are
 * gathered into packages, decrypted and handed to an answer function, and its replies go back
 * encrypted through a queue for each connection. State holds what the connections share, and it
 * belongs to that thread: most public methods only post work to it. Faults can lose, damage, cut,
 * delay or slow down what is sent. Stop() closes the connections on that thread and then joins it.
 */
#include "tools/server/Connector.h"
#include "client/net/session/MessageProtocol.h"
#include "client/net/session/PackageProtocol.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/net/NetworkClock.h"
#include "engine/net/SecretSocket.h"
#include "tools/server/Door.h"
#include "tools/server/Listeners.h"
#include "tools/server/ReadOrder.h"
#include "tools/server/ServerClock.h"
#include "tools/server/Settle.h"

#include <asio/basic_waitable_timer.hpp>
#include <asio/io_context.hpp>
#include <asio/posix/stream_descriptor.hpp>
#include <asio/post.hpp>
#include <asio/write.hpp>
#include <atomic>
#include <fcntl.h>
#include <random>

namespace Tools
{

using asio::ip::tcp;
using Client::MessageProtocol;
using Client::MessageType;
using Client::PackageProtocol;
using Client::PackageType;
using Engine::Json;
using Timer = asio::basic_waitable_timer<ServerClock, ServerClock>;

namespace
{

// Two routes go by number, the rest by name: both ways must work.
const Json Dictionary = Json::Object({{"connector.playerHandler.afterEnterGame", 1}, {"onChat", 0x0102}});

// In bytes. The first two are for a package that isn't whole yet: any number of friends may begin one.
constexpr size_t LongestPackage = 8 * 1024 * 1024;
constexpr size_t LongestGreeting = 64 * 1024;      // of whoever isn't in the game yet
// Measured on what is queued in outgoing; the piece being written isn't counted.
constexpr size_t LongestUnread = 16 * 1024 * 1024; // that waits for a client to take it

} // namespace

// Shared by the connector and its connections. The order of the members matters: the context comes
// before the descriptor and timer that need it, and the listeners before the signal that is copied
// from them.
struct Connector::State
{
    asio::io_context context{1};
    Listeners listeners;
    // The descriptor closes what it is given, so it gets a duplicate and the listeners keep their
    // own.
    asio::posix::stream_descriptor signal{context, fcntl(listeners.GetSignal(), F_DUPFD_CLOEXEC, 0)};
    Timer pause{context}; // of accepting
    TavSecurity::BodyCipher cipher;
    Answer answer;
    // Not owned. Null means that connections enter at once, without a TLS greeting.
    Door* door = nullptr;
    Faults faults;
    int heartbeat = 0;
    // Only those who have entered, by number. Whoever is still in his greeting is kept alive by
    // his pending handlers alone.
    std::map<int, std::shared_ptr<Connection>> connections;
    // The size of the map once more, so that other threads can read it without touching the map.
    std::atomic<int> count = 0;
    int lastNumber = 0;
    std::minstd_rand random{1};
    std::vector<std::function<void()>> held; // answers

    // With 0.25, about one call in four is true. A chance of 0 draws no number, so a fault that is
    // off doesn't shift the random sequence for the others.
    bool Happens(double chance)
    {
        return chance > 0 && std::uniform_real_distribution<>(0, 1)(random) < chance;
    }
    void LetIn(int come);
    void Accept();
    /// On its thread; some may end meanwhile.
    template <class Action> void ForAll(Action action)
    {
        // Posted even when called on this thread, so the action runs after the current handler.
        // What an answer function pushes thus follows its own reply, unless that is held or
        // delayed.
        asio::post(context,
                   [this, action = std::move(action)]
                   {
                       // Goes through a copy, as Close() erases from the map. The copy also keeps
                       // each connection alive until its turn is over.
                       for (const auto& [number, connection] : std::map(connections))
                       {
                           action(number, *connection);
                       }
                   });
    }
};

/// Ends when neither side has anything to do any more.
class Connector::Connection : public std::enable_shared_from_this<Connection>
{
public:
    Connection(State& server, tcp::socket opened, int number)
        : server(server), socket(std::move(opened)), beat(server.context), pause(server.context),
          number(number)
    {
    }

    // Only a finished handshake leads to Enter(). Until then the connection isn't in the map, and
    // nothing is read or pushed.
    void Greet()
    {
        guest.emplace(*server.door, socket.GetSocket().native_handle());
        pause.expires_after(std::chrono::seconds(Door::Patience));
        pause.async_wait(
            [self = shared_from_this()](const std::error_code& error)
            {
                // Cancelling comes too late for a wait that has already run out and is queued, so
                // whoever has entered meanwhile is spared here.
                if (!error && !self->server.connections.contains(self->number))
                {
                    self->Close();
                }
            });
        socket.Greet(server.door->GetContext(), asio::ssl::stream_base::server,
                     [self = shared_from_this()](const std::error_code& error)
                     {
                         self->guest.reset();
                         self->pause.cancel();
                         error ? self->Close() : self->Enter();
                     });
    }

    /// From now on he hears what is said to everybody.
    void Enter()
    {
        // The patience may have run out while the good end of the handshake was already queued.
        if (!isClosed)
        {
            server.connections[number] = shared_from_this();
            server.count = static_cast<int>(server.connections.size());
            SetPlayer({});
            Read();
        }
    }

    // One read at a time: the next begins when the packages of this chunk are dealt with, so the
    // chunk can be used again. The pending handler holds the connection, and closing the socket
    // lets it go.
    void Read()
    {
        socket.async_read_some(asio::buffer(chunk),
                               [self = shared_from_this()](const std::error_code& error, size_t size)
                               {
                                   if (error || self->isClosed)
                                   {
                                       self->Close();
                                       return;
                                   }
                                   self->silentBeats = 0;
                                   Engine::Guard("game server",
                                                 [&]
                                                 {
                                                     self->packages.Feed({self->chunk.data(), size},
                                                                         [&](std::string_view package)
                                                                         { return self->Take(package); });
                                                 });
                                   // Depends on whether a player is known: 100,000 bytes of an
                                   // unfinished package end a stranger's connection, but not a
                                   // player's.
                                   const size_t longest = self->player ? LongestPackage : LongestGreeting;
                                   self->packages.GetBegun() > longest ? self->Close() : self->Read();
                               });
    }

    // Replies, pushes, kicks and heartbeats all pass here, so faults strike them alike. Bytes are
    // only queued; Write() sends them.
    void Send(PackageType type, std::string body = {})
    {
        const Faults& faults = server.faults;
        if (isClosed || faults.isSilent || server.Happens(faults.lossChance))
        {
            return;
        }
        // The body is spoiled before encode() frames it, so the client still finds the end of the
        // package and meets the damage inside.
        if (server.Happens(faults.damageChance))
        {
            for (char& byte : body)
            {
                byte = static_cast<char>(server.random());
            }
        }
        std::string bytes = PackageProtocol::encode(type, body);
        const bool isCut = server.Happens(faults.cutChance);
        // Of 11 bytes, 5 go out. The connection then closes once the queue is written.
        outgoing += isCut ? bytes.substr(0, bytes.size() / 2) : bytes;
        if (outgoing.size() > LongestUnread)
        {
            Close();
            return;
        }
        isEnding |= isCut;
        // With a batch of 3, two packages wait and the third calls Write() for them together. 0 or
        // 1 sends each at once. A cut package doesn't wait for others.
        if (isCut || ++gathered >= faults.batch)
        {
            gathered = 0;
            Write();
        }
    }

    // Without a uid he counts as a guest at the door again, if there is one; with a uid that place
    // is given up.
    void SetPlayer(std::optional<int> uid)
    {
        player = uid;
        guest.reset();
        if (!uid && server.door != nullptr)
        {
            guest.emplace(*server.door, socket.GetSocket().native_handle(), true);
        }
    }
    // No uid means everybody, even those without a player. A connection without a player matches
    // no uid.
    bool IsOf(std::optional<int> uid) const { return !uid || player == uid; }
    /// Counted by the beats, as this program may have stood still itself.
    bool IsHeard() const { return silentBeats < 4; }

    // The lowest bit of the flag tells how the route is written: "onChat" goes as the two bytes 1
    // and 2, high byte first, while a route outside the dictionary goes as a length byte and its
    // name. The body must already be encrypted.
    void Push(const std::string& route, const std::string& secret)
    {
        const Json code = Dictionary[route];
        const int flag = static_cast<int>(MessageType::MSG_PUSH) << 1 | (code ? 1 : 0);
        std::string message{static_cast<char>(flag)};
        message += code ? std::string{static_cast<char>(code.AsInt() >> 8), static_cast<char>(code.AsInt())}
                        : static_cast<char>(route.size()) + route;
        Send(PackageType::PKG_DATA, message + secret);
    }

    // May be called repeatedly; only the first call does anything.
    void Close()
    {
        if (!isClosed)
        {
            isClosed = true;
            guest.reset();
            std::error_code ignored;
            socket.GetSocket().shutdown(tcp::socket::shutdown_both, ignored);
            socket.GetSocket().close(ignored);
            // The waiting handlers hold this connection, and would keep it in memory until their
            // time came.
            beat.cancel();
            pause.cancel();
            // This may drop the last pointer but the caller's, so whoever calls Close() must hold
            // one, as handlers, ForAll() and Stop() do.
            server.connections.erase(number);
            server.count = static_cast<int>(server.connections.size());
        }
    }

private:
    static constexpr int PiecesASecond = 20;

    // Only one write may be under way on a stream. What is queued meanwhile stays in outgoing
    // until WriteOn() comes back here.
    void Write()
    {
        if (isWriting || outgoing.empty() || isClosed)
        {
            return;
        }
        isWriting = true;
        const double speed = server.faults.speed;
        // At 1000 bytes a second a piece has 50 bytes. Rounding up keeps it from being empty: at
        // 30 it has 2 instead of 1.5.
        const size_t size = server.faults.isByteWise ? 1
                            : speed > 0              ? static_cast<size_t>(std::ceil(speed / PiecesASecond))
                                                     : outgoing.size();
        // asio only points at these bytes, so they need a place that stays unchanged until the
        // handler runs.
        writing = outgoing.substr(0, size);
        outgoing.erase(0, size);
        asio::async_write(socket, asio::buffer(writing),
                          [self = shared_from_this()](const std::error_code& error, size_t)
                          {
                              if (error || (self->isEnding && self->outgoing.empty()))
                              {
                                  self->Close();
                                  return;
                              }
                              self->WriteOn();
                          });
    }

    // isWriting stays true during the pause, so a Send() in between can't start the next piece
    // early.
    void WriteOn()
    {
        const auto write = [self = shared_from_this()](const std::error_code& = {})
        {
            self->isWriting = false;
            self->Write();
        };
        if (server.faults.speed <= 0)
        {
            write();
            return;
        }
        pause.expires_after(std::chrono::milliseconds(1000 / PiecesASecond));
        pause.async_wait(write);
    }

    /// What fails is no reason to hear it again with the next one.
    bool Take(std::string_view bytes)
    {
        Engine::Guard("game server", [&] { TakePackage(bytes); });
        return !isClosed;
    }

    // Other types, such as a client's heartbeat, need nothing here: Read() has already reset the
    // silent beats.
    void TakePackage(std::string_view bytes)
    {
        const Client::Package package = PackageProtocol::decode(bytes);
        if (package.type == PackageType::PKG_HANDSHAKE)
        {
            const Json greeting = Json::Parse(package.body).value_or(nullptr);
            // Another version gets 501 without a dictionary, but the connection stays open.
            const bool isKnown = greeting["sys"]["version"] == Json("0.3.0");
            const Json reply =
                isKnown ? Json::Object(
                              {{"code", 200},
                               {"sys", Json::Object({{"heartbeat", server.heartbeat}, {"dict", Dictionary}})},
                               {"user", Json::Object()}})
                        : Json::Object({{"code", 501}});
            Send(PackageType::PKG_HANDSHAKE, reply.Write());
        }
        else if (package.type == PackageType::PKG_HANDSHAKE_ACK && server.heartbeat > 0)
        {
            Beat();
        }
        else if (package.type == PackageType::PKG_DATA)
        {
            TakeMessage(package.body);
        }
    }

    // Each beat sets up the next. Calling it again while one is pending cancels that wait, so a
    // repeated acknowledgement doesn't double the beats.
    void Beat()
    {
        beat.expires_after(std::chrono::seconds(server.heartbeat));
        beat.async_wait(
            [self = shared_from_this()](const std::error_code& error)
            {
                if (!error && !self->isClosed)
                {
                    // Read() sets this back to 0. With a heartbeat of 5 seconds, IsHeard() turns
                    // false 15 to 20 seconds after the last bytes; nothing is closed for it.
                    ++self->silentBeats;
                    self->Send(PackageType::PKG_HEARTBEAT);
                    self->Beat();
                }
            });
    }

    // Takes the message apart from the front: flag, id if an answer is wanted, route, encrypted
    // body. What is too short throws, and then there is no reply.
    void TakeMessage(std::string_view bytes)
    {
        const int flag = static_cast<uint8_t>(bytes.at(0));
        bytes.remove_prefix(1);
        Request request{.hasAnswer = flag >> 1 == 0, .connection = number};
        const uint32_t id = request.hasAnswer ? MessageProtocol::ReadVarint(bytes).value() : 0;
        if ((flag & 1) != 0)
        {
            const int code = static_cast<uint8_t>(bytes.at(0)) << 8 | static_cast<uint8_t>(bytes.at(1));
            bytes.remove_prefix(2);
            // An unknown number leaves the route as it was, and the answer function has to deal
            // with that.
            for (const auto& [route, value] : Dictionary.Members())
            {
                request.route = value.AsInt() == code ? route : request.route;
            }
        }
        else
        {
            const auto size = static_cast<uint8_t>(bytes.at(0));
            request.route = bytes.substr(1, size);
            bytes = bytes.substr(1 + size); // or throws: the message may be shorter than it says
        }
        // What can't be decrypted throws and gets no reply; what decrypts but can't be read as an
        // order gets code 400.
        const auto body = ReadOrder(server.cipher.Decrypt(bytes).value());
        request.body = body.value_or(nullptr);
        const Json reply =
            body ? server.answer(request) : Json::Object({{"code", 400}, {"data", "no order is like that"}});
        if (request.hasAnswer)
        {
            // A response carries no route: the id alone tells the client which request it belongs
            // to.
            const std::string message =
                std::string{static_cast<char>(static_cast<int>(MessageType::MSG_RESPONSE) << 1)} +
                MessageProtocol::WriteVarint(id) + server.cipher.Encrypt(reply.Write());
            SendLater(message);
        }
    }

    // Holding goes before delay. The chances of Send() are drawn when the message really goes, by
    // the faults of that moment.
    void SendLater(const std::string& message)
    {
        if (server.faults.isHolding)
        {
            server.held.emplace_back([self = shared_from_this(), message]
                                     { self->Send(PackageType::PKG_DATA, message); });
            return;
        }
        if (server.faults.delay <= 0)
        {
            Send(PackageType::PKG_DATA, message);
            return;
        }
        // Several answers may be waiting at once, so each has its own timer. The handler holds it,
        // since a destroyed timer would cancel its wait.
        const auto wait = std::make_shared<Timer>(server.context);
        wait->expires_after(std::chrono::milliseconds(static_cast<int64_t>(server.faults.delay * 1000)));
        wait->async_wait([self = shared_from_this(), wait, message](const std::error_code&)
                         { self->Send(PackageType::PKG_DATA, message); });
    }

    State& server;
    Engine::SecretSocket socket;
    std::optional<Door::Guest> guest;                                            // until he is in
    asio::basic_waitable_timer<Engine::NetworkClock, Engine::NetworkClock> beat; // as the client's
    Timer pause;                                                                 // of a slow line
    const int number;
    std::array<char, 4096> chunk;
    Client::PackageStream packages;
    std::string outgoing;
    std::string writing;
    int gathered = 0;
    int silentBeats = 0; // since the client was heard
    std::optional<int> player;
    bool isWriting = false;
    bool isEnding = false;
    bool isClosed = false;
};

void Connector::State::LetIn(int come)
{
    // The socket owns the descriptor from here on, so returning early closes it: a refused client
    // sees his connection open and end.
    tcp::socket socket(context, tcp::v6(), come);
    if (faults.isRefusing)
    {
        return;
    }
    std::error_code ignored;
    socket.set_option(tcp::no_delay(true), ignored); // news go out right behind an answer
    const auto connection = std::make_shared<Connection>(*this, std::move(socket), ++lastNumber);
    door != nullptr ? connection->Greet() : connection->Enter();
}

// Waits until the signal is readable, lets in a limited number, pauses, and waits again. Closing
// the signal ends this round.
void Connector::State::Accept()
{
    const auto accept = [this](const std::error_code& closed)
    {
        constexpr int atOnce = 50; // those who have to go for them go before the next come
        int come = 0;
        for (int i = 0; i < atOnce && !closed && (come = listeners.Accept()) >= 0; ++i)
        {
            Engine::Guard("game server", [&] { LetIn(come); });
        }
        if (!closed)
        {
            // Even a pause of 0 goes through the context, which gives other handlers a turn. When
            // the listeners are full, 100 ms keep a signal that is still readable from spinning
            // the loop.
            pause.expires_after(std::chrono::milliseconds(listeners.IsFull() ? 100 : 0));
            pause.async_wait([this](const std::error_code& ended) { ended ? void() : Accept(); });
        }
    };
    signal.async_wait(asio::posix::stream_descriptor::wait_read, accept);
}

Connector::Connector(const std::string& address, int port, const TavSecurity::BodyCipher& cipher,
                     Answer answer, Door* door)
    : state(
          new State{.listeners{address, {port}}, .cipher = cipher, .answer = std::move(answer), .door = door})
{
    // Comes before the thread starts, so nothing else touches the state yet, and run() has work to
    // wait for.
    state->Accept();
    thread = std::thread(
        [this]
        {
            // An exception from a handler leaves run(), so it is entered again until the context
            // is stopped.
            while (!state->context.stopped())
            {
                Engine::Guard("game server", [this] { state->context.run(); });
            }
        });
}

Connector::~Connector()
{
    Stop();
}

// Must not be called on the connector's own thread, which can't join itself. A second call does
// nothing.
void Connector::Stop()
{
    if (!thread.joinable())
    {
        return;
    }
    asio::post(state->context,
               [this]
               {
                   state->signal.close();
                   while (!state->connections.empty())
                   {
                       // Close() erases the entry, so the loop takes the first one each time, and
                       // the copied pointer keeps it alive during the call.
                       std::shared_ptr(state->connections.begin()->second)->Close();
                   }
                   state->context.stop();
               });
    thread.join();
}

// Clients learn the number in their handshake. Beats already running take it up when they next set
// their timer.
void Connector::SetHeartbeat(int seconds)
{
    asio::post(state->context, [this, seconds] { state->heartbeat = seconds; });
}

void Connector::SetFaults(const Faults& faults)
{
    asio::post(state->context,
               [this, faults]
               {
                   state->faults = faults;
                   if (!faults.isHolding)
                   {
                       // The new faults are already in force for these answers, which go out in
                       // the order they were held.
                       for (const auto& answer : std::exchange(state->held, {}))
                       {
                           answer();
                       }
                   }
               });
}

// One connection for each player: if uid 7 is on connection 3 and now comes on 5, 3 is kicked and
// loses the uid, but isn't closed here.
void Connector::SetPlayer(int connection, int uid)
{
    state->ForAll(
        [connection, uid](int number, Connection& other)
        {
            if (number == connection)
            {
                other.SetPlayer(uid);
            }
            else if (other.IsOf(uid))
            {
                other.Send(PackageType::PKG_KICK);
                other.SetPlayer({});
            }
        });
}

void Connector::Push(const std::string& route, const Json& message, std::optional<int> player)
{
    // Encrypted once, before posting, and the same bytes go to each receiver. If nobody matches,
    // the message is dropped.
    state->ForAll(
        [route, player, secret = state->cipher.Encrypt(message.Write())](int, Connection& connection)
        {
            if (connection.IsOf(player))
            {
                connection.Push(route, secret);
            }
        });
}

// The work runs on the connector's thread; 1.5 seconds become 1500 ms. If the connector stops
// first, it doesn't run.
void Connector::Later(double seconds, std::function<void()> work)
{
    const auto wait = std::make_shared<Timer>(state->context);
    wait->expires_after(std::chrono::milliseconds(static_cast<int64_t>(seconds * 1000)));
    wait->async_wait(
        [wait, work = std::move(work)](const std::error_code& error)
        {
            if (!error)
            {
                work();
            }
        });
}

// Only tells the clients; the connections stay open and keep their players.
void Connector::Kick()
{
    state->ForAll([](int, Connection& connection) { connection.Send(PackageType::PKG_KICK); });
}

void Connector::Cut()
{
    state->ForAll([](int, Connection& connection) { connection.Close(); });
}

// Reads the map without posting, so it belongs on the connector's thread, for instance inside an
// answer.
bool Connector::IsThere(int number) const
{
    const auto found = state->connections.find(number);
    return found != state->connections.end() && found->second->IsHeard();
}

void Connector::Settle()
{
    Tools::Settle(state->context);
}

int Connector::CountConnections() const
{
    // Leaves out those who are still in their greeting.
    return state->count;
}

} // namespace Tools
