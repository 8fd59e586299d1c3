/*
 * Runs one fight for several players over UDP, on a thread of its own or, when stepped, whenever
 * GoOn is called. Each round goes through Handle: it takes a datagram, lets the fight advance,
 * sends what is due and repeats what nobody has confirmed. Players get in with a signature made
 * from the secret that AddPlace hands out; from then on their link tells who they are. The mutex
 * guards players, fight and history, which the public methods share with the thread; the private
 * helpers count on its being held already.
 */
#include "tools/server/BattleRoom.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/io/Digest.h"
#include "tools/server/OwnAddresses.h"

#include <asio/ip/udp.hpp>
#include <unistd.h>

namespace Tools
{

using Client::ServerBattleUDPClient;
using Engine::Json;
using Action = ServerBattleUDPClient::BattleAction;

namespace
{

constexpr std::chrono::seconds BeforeTheFight{4}; // for the count-down
// Counted from the opening of the room, as is the absence below for a fight that never starts.
constexpr std::chrono::seconds LongestLoading{30};
constexpr std::chrono::seconds LongestAbsence{60};

constexpr int AllLoaded = 100; // the last progress

constexpr int FirstPort = 3040; // of those that a router passes on
constexpr int Ports = 60;

} // namespace

BattleRoom::BattleRoom(Options wanted, ServedFight decided)
    : options(std::move(wanted)), fight(std::move(decided)), faults(options.faults)
{
    // No lock is needed up to the start of the thread below, as nobody else knows the room yet.
    for (const int uid : options.players)
    {
        Admit(uid);
    }
    history = fight.Describe();
    history.Remove("1");
    Listen();
    // Twenty milliseconds. Receive has to give up now and then, or a silent network would stop the
    // fight and keep the thread from seeing isEnding.
    const timeval patience{0, 20'000};
    setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof(patience));
    if (options.isUnderWay)
    {
        // No loading and no count-down: its time runs from here on.
        start = Clock::now();
    }
    try
    {
        thread = options.isStepped ? std::thread() : std::thread([this] { Run(); });
    }
    catch (const std::system_error&) // the machine has no room for another one
    {
        // A constructor that throws gets no destructor call, so the socket has to be closed by
        // hand.
        close(socket);
        throw;
    }
}

BattleRoom::~BattleRoom()
{
    // In this order: the flag ends the loop after its current round, and only when the thread is
    // gone may the socket be closed, which it would otherwise still be reading. A stepped room has
    // no thread to wait for.
    isEnding = true;
    if (thread.joinable())
    {
        thread.join();
    }
    close(socket);
}

/// At a port that routers can be told of, as long as one of those is free.
void BattleRoom::Listen()
{
    using asio::ip::udp;
    const auto address = asio::ip::make_address(OwnAddresses::FindPlace(options.address));
    udp::endpoint place(address, 0);
    socket = ::socket(place.protocol().family(), SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const int yes = 1;
    // Each datagram then tells which of the machine's addresses it came to, and the answer can
    // leave from the same one.
    setsockopt(socket, IPPROTO_IPV6, IPV6_RECVPKTINFO, &yes, sizeof(yes));
    bool isBound = false;
    // Rooms start looking at different ports: number 125 tries 3045 first, goes on to 3099 and
    // then from 3040 to 3044. The last round, with i equal to Ports, asks for port 0, where the
    // system picks a free one.
    for (int i = 0; i <= Ports && !isBound; ++i)
    {
        place.port(static_cast<uint16_t>(i < Ports ? FirstPort + (options.id + i) % Ports : 0));
        isBound = bind(socket, place.data(), static_cast<socklen_t>(place.size())) == 0;
    }
    // Reads the port back, since after asking for 0 only the system knows which one it is.
    auto size = static_cast<socklen_t>(place.size());
    if (!isBound || getsockname(socket, place.data(), &size) != 0)
    {
        close(socket);
        throw std::system_error(errno, std::generic_category(), "battle room");
    }
    port = place.port();
}

void BattleRoom::Admit(int uid)
{
    std::random_device device;
    players.push_back({.uid = uid, .secretCode = Engine::ToHex(Engine::Concat(device(), device()))});
}

BattleRoom::Player* BattleRoom::Find(int uid)
{
    const auto found = std::ranges::find(players, uid, &Player::uid);
    return found != players.end() ? &*found : nullptr;
}

// The uid has to be one of the room's players. The message shares its contents with the caller's,
// who finds the three members in it afterwards.
void BattleRoom::AddPlace(int uid, const Json& message)
{
    const std::lock_guard lock(mutex);
    Json(message).Set("host", options.address);
    Json(message).Set("port", port);
    Json(message).Set("secretCode", Find(uid)->secretCode);
}

std::vector<int> BattleRoom::GetPlayers()
{
    const std::lock_guard lock(mutex);
    std::vector<int> uids;
    std::ranges::transform(players, std::back_inserter(uids), &Player::uid);
    return uids;
}

bool BattleRoom::IsForgotten()
{
    const std::lock_guard lock(mutex);
    // Without a link, or silent for a minute.
    const auto isAway = [](const Player& player)
    { return !player.link.IsOpen() || Clock::now() > player.lastHeard + LongestAbsence; };
    // Nobody got the fight started within a minute of opening.
    const bool isAbandoned = !start && Clock::now() > opened + LongestAbsence;
    // Over, with everybody's account paid and, where there is a callback for rewards, everybody
    // told. Even then the room stays until all are away, as somebody may still be watching the
    // end.
    const bool isDone =
        isOver && std::ranges::all_of(players, [this](const Player& player)
                                      { return player.isPaid && (player.isRewarded || !options.ended); });
    return players.empty() || ((isDone || isAbandoned) && std::ranges::all_of(players, isAway));
}

void BattleRoom::SetFaults(const Faults& wanted)
{
    const std::lock_guard lock(mutex);
    // Holds for datagrams from now on; those already held back still come at their time.
    faults = wanted;
}

void BattleRoom::Join(const ServedFight::Team& team)
{
    const std::lock_guard lock(mutex);
    // Somebody who is in the room already keeps his secret and his link; the fight gets the team
    // either way.
    if (Find(team.uid) == nullptr)
    {
        Admit(team.uid);
    }
    fight.Join(team);
}

void BattleRoom::Leave(int uid)
{
    const std::lock_guard lock(mutex);
    if (std::erase_if(players, [uid](const Player& player) { return player.uid == uid; }) > 0)
    {
        // Asked before the fight lets go of his fighters. Should he be admitted again later,
        // FindResult still knows from `veterans` that he took part.
        if (fight.HasFighters(uid))
        {
            veterans.insert(uid);
        }
        fight.Leave(uid);
    }
}

int BattleRoom::FindResult(int uid)
{
    const std::lock_guard lock(mutex);
    const Player* const player = Find(uid);
    // 0 stands for nothing to pay: the fight goes on, he is a stranger here, he has been paid, or
    // he never had fighters in it.
    const bool isWaiting = player != nullptr && isOver && !player->isPaid;
    return isWaiting && (fight.HasFighters(uid) || veterans.contains(uid)) ? fight.GetWinner() : 0;
}

void BattleRoom::SetPaid(int uid)
{
    const std::lock_guard lock(mutex);
    if (Player* const player = Find(uid))
    {
        player->isPaid = true;
    }
}

Json BattleRoom::GetRecords()
{
    const std::lock_guard lock(mutex);
    // A copy of its own, since the caller reads it without the lock while the fight may still add
    // to the history.
    return history.Clone();
}

int BattleRoom::GetTime() const
{
    // Needs a start. During the count-down that lies ahead, so the difference is negative and the
    // time stays at 0.
    const double seconds = std::chrono::duration<double>(Clock::now() - start.value()).count();
    return static_cast<int>(std::max(seconds * 1000, 0.0));
}

void BattleRoom::Run()
{
    while (!isEnding)
    {
        Handle(Receive());
    }
}

void BattleRoom::GoOn()
{
    while (const auto received = Receive(MSG_DONTWAIT))
    {
        Handle(received);
    }
    // Goes on as long as a round moves the fight's time. The -1 differs from any such time, so
    // there is at least one round, even when no datagram came; the first round that leaves the
    // time as it was is the last.
    for (int before = -1; std::exchange(before, fight.GetTime()) != fight.GetTime();)
    {
        Handle({});
    }
}

void BattleRoom::Handle(const std::optional<Datagram>& received)
{
    const std::lock_guard lock(mutex);
    const auto take = [this](const Datagram& datagram) { Take(datagram); };
    Engine::Guard("battle room",
                  [&]
                  {
                      // What has just come and what was held back are heard before the fight
                      // advances, so orders count for this step. Held back datagrams to the
                      // players follow last.
                      if (received)
                      {
                          PassOn(*received, coming, take);
                      }
                      Flush(coming, take);
                      Fight();
                      Flush(going, [this](const Datagram& datagram) { Write(datagram); });
                  });
    Repeat();
}

/// Until he has heard it. Who says nothing for very long isn't there.
void BattleRoom::Repeat()
{
    constexpr std::chrono::seconds patience{1};
    for (Player& player : players)
    {
        // Somebody who has confirmed everything needs no repetition, however long he is silent.
        if (!player.link.IsOpen() || player.stream.GetAwaited() == 0)
        {
            continue;
        }
        if (Clock::now() > player.lastHeard + LongestAbsence)
        {
            // The port is remembered so that a straggler from the old link can't open it again.
            player.formerLinks.insert(player.link.peer.sin6_port);
            player.link = {};
        }
        else if (Clock::now() - player.lastSent > patience)
        {
            Send(player, player.stream.Repeat());
        }
    }
}

// Datagrams.

template <class Deliver>
void BattleRoom::PassOn(const Datagram& datagram, Waiting& waiting, const Deliver& deliver)
{
    constexpr int latest = 300; // milliseconds
    const auto chance = [this] { return std::uniform_real_distribution<double>(0, 1)(random); };
    // With all chances at 0 none of these comparisons holds, and each datagram is delivered once
    // and at once.
    if (chance() < faults.datagramLossChance)
    {
        return;
    }
    // Each copy draws its own delay, so the second one may well arrive first.
    for (int copies = chance() < faults.datagramRepeatChance ? 2 : 1; copies > 0; --copies)
    {
        if (chance() < faults.datagramDelayChance)
        {
            const auto delay = std::chrono::milliseconds(static_cast<int>(chance() * latest));
            waiting.emplace(Clock::now() + delay, datagram);
        }
        else
        {
            deliver(datagram);
        }
    }
}

template <class Deliver> void BattleRoom::Flush(Waiting& waiting, const Deliver& deliver)
{
    while (!waiting.empty() && waiting.begin()->first <= Clock::now())
    {
        // Sorted by time, so the first entry is the one due next. It is taken out before it is
        // delivered and can't come twice.
        deliver(waiting.extract(waiting.begin()).mapped());
    }
}

std::optional<BattleRoom::Datagram> BattleRoom::Receive(int flags) const
{
    // More than a UDP datagram can carry, so none is cut off.
    std::array<char, 65'536> bytes;
    Datagram datagram;
    Link& link = datagram.link;
    iovec body{bytes.data(), bytes.size()};
    msghdr message = {&link.peer, sizeof(link.peer), &body, 1, link.own.data(), link.own.size(), 0};
    const ssize_t got = recvmsg(socket, &message, flags);
    // The control data is as long as the system says, not as the buffer; Write hands back just
    // that much.
    link.ownSize = message.msg_controllen;
    datagram.bytes.assign(bytes.data(), static_cast<size_t>(std::max<ssize_t>(got, 0)));
    // Running out of patience gives -1 and looks like an empty datagram: both are nothing.
    return got > 0 ? std::optional(datagram) : std::nullopt;
}

void BattleRoom::Take(const Datagram& datagram)
{
    const auto known =
        std::ranges::find_if(players, [&](const Player& one) { return one.link.IsSame(datagram.link); });
    Player* const player = known != players.end() ? &*known : Open(datagram);
    if (player == nullptr)
    {
        return;
    }
    player->lastHeard = Clock::now();
    const auto delivery = player->stream.Unpack(datagram.bytes);
    for (const std::string& text : delivery.texts)
    {
        // The fight goes on for the others, whatever he says.
        Engine::Guard("battle room", [&] { Hear(*player, Json::Parse(text).value()); });
    }
    // A repeated datagram is confirmed again, because the first confirmation may have been lost.
    // One that brings only a confirmation gets no answer, or both sides would go on confirming for
    // ever.
    if (!delivery.texts.empty() || delivery.isRepeated)
    {
        Send(*player, player->stream.Confirm());
    }
}

/// A new link takes the place of the one before it when it begins with the player's signature.
BattleRoom::Player* BattleRoom::Open(const Datagram& datagram)
{
    // Read with a stream of its own, only to see who it is. Take unpacks the same datagram again
    // with the player's new stream, which then delivers this message.
    const auto first = Client::DatagramStream().Unpack(datagram.bytes).texts;
    const auto message = first.empty() ? std::nullopt : Json::Parse(first[0]);
    const auto found =
        std::ranges::find_if(players, [&](const Player& one) { return message && IsSigned(one, *message); });
    // A late copy of an earlier greeting still has a valid signature; its port gives it away.
    if (found == players.end() || found->formerLinks.contains(datagram.link.peer.sin6_port))
    {
        return nullptr;
    }
    found->formerLinks.insert(found->link.peer.sin6_port);
    found->link = datagram.link;
    // Both sides count their datagrams afresh, and the greeting is answered in full once more.
    found->stream = {};
    found->isGreeted = false;
    fight.Turn(found->uid, 0); // the finger is gone with the old link
    return &*found;
}

bool BattleRoom::IsSigned(const Player& player, const Json& message) const
{
    return message["act"] == Json(static_cast<int>(Action::StartupConnect)) &&
           message["uid"] == Json(player.uid) &&
           message["sig"] == Json(ServerBattleUDPClient::Sign(player.uid, options.id, player.secretCode));
}

void BattleRoom::Send(Player& player, const std::string& datagram)
{
    // Repeat measures its patience from here.
    player.lastSent = Clock::now();
    PassOn({datagram, player.link}, going, [this](const Datagram& passed) { Write(passed); });
}

void BattleRoom::Write(const Datagram& datagram) const
{
    auto& [bytes, link] = const_cast<Datagram&>(datagram); // which is only read
    iovec body{bytes.data(), bytes.size()};
    const msghdr message = {&link.peer, sizeof(link.peer), &body, 1, link.own.data(), link.ownSize, 0};
    // The result doesn't matter: what gets lost on the way is sent again by Repeat until it is
    // confirmed.
    sendmsg(socket, &message, 0);
}

// Messages.

void BattleRoom::Say(Player& player, int action,
                     std::initializer_list<std::pair<std::string_view, Json>> members)
{
    if (!player.link.IsOpen()) // he hears how things stand when he comes
    {
        return;
    }
    Json message = Json::Object({{"act", action}});
    for (const auto& [name, value] : members)
    {
        message.Set(name, value);
    }
    Send(player, player.stream.Pack(message.Write()));
}

void BattleRoom::SayToAll(int action, std::initializer_list<std::pair<std::string_view, Json>> members)
{
    for (Player& player : players)
    {
        Say(player, action, members);
    }
}

void BattleRoom::Hear(Player& player, const Json& message)
{
    enum Stages
    {
        Loading = 1,
        Fighting
    };
    constexpr std::chrono::milliseconds betweenCalls{200};
    switch (static_cast<Action>(message["act"].AsInt()))
    {
    case Action::StartupConnect:
        // Answered once for each link; Open clears the mark for a new one.
        if (std::exchange(player.isGreeted, true))
        {
            break;
        }
        Say(player, static_cast<int>(Action::StartupConnect),
            {{"res", 0}, {"areaStage", start ? Fighting : Loading}, {"startPlayTime", fight.GetTime()}});
        // The whole state as it is now, so somebody who comes back needs none of the reports he
        // has missed.
        Say(player, static_cast<int>(Action::PrepareInitialData), {{"report", fight.Describe()}});
        for (const int other : options.others)
        {
            Say(player, static_cast<int>(Action::LoadingProgress), {{"uid", other}, {"progress", AllLoaded}});
        }
        if (isOver) // since he was let in
        {
            Say(player, static_cast<int>(Action::BattleReport), {{"report", fight.DescribeEnd()}});
            // He has the end still to watch on this link, so the wait for his reward starts over
            // and he is told again.
            player.reward.reset();
            player.isRewarded = false;
        }
        break;
    case Action::LoadingProgress:
        // Only progress upwards counts: 30 after 40 is ignored, and 250 is taken as 100. Thus
        // Begin never sees a player fall back.
        if (const int progress = std::min(message["progress"].AsInt(), AllLoaded); progress > player.progress)
        {
            player.progress = progress;
            SayToAll(static_cast<int>(Action::LoadingProgress),
                     {{"uid", player.uid}, {"progress", progress}});
        }
        break;
    case Action::MoveAround:
        // Orders are carried out for the player that the link belongs to, whatever uid the message
        // names.
        fight.Turn(player.uid, message["direction"].AsInt());
        break;
    case Action::CastSkill:
        fight.Cast(player.uid, message["cid"].AsInt(), message["skillId"].AsInt(),
                   message["targetId"].AsInt());
        break;
    case Action::ClickActor:
        fight.Aim(player.uid, message["cid"].AsInt());
        break;
    case Action::ReviveActor:
        fight.Revive(player.uid, message["cid"].AsInt());
        break;
    case Action::AllianceBossMsg:
        // Five calls a second at most; more are dropped, not put off.
        if (Clock::now() >= player.nextCall)
        {
            player.nextCall = Clock::now() + betweenCalls;
            SayToAll(static_cast<int>(Action::AllianceBossMsg),
                     {{"uid", player.uid}, {"type", message["type"].AsInt()}});
        }
        break;
    default:
        break;
    }
}

/// Once all have loaded; but nobody waits for ever for one who doesn't come.
void BattleRoom::Begin()
{
    const auto hasLoaded = [](const Player& player) { return player.progress >= AllLoaded; };
    const bool isAnybodyReady = std::ranges::any_of(players, hasLoaded);
    const bool areAllReady = std::ranges::all_of(players, hasLoaded);
    // With two players, one ready and one missing, the count-down comes 30 seconds after opening;
    // with both ready, at once. Without anybody ready, or without players, it doesn't come at all.
    if (isAnybodyReady && (areAllReady || Clock::now() > opened + LongestLoading))
    {
        start = Clock::now() + BeforeTheFight;
        SayToAll(static_cast<int>(Action::CountDown));
    }
}

void BattleRoom::Fight()
{
    if (!start)
    {
        Begin();
        return;
    }
    // What a slow machine has missed comes one by one: each fits into a message, and nobody waits for all.
    const Json report = fight.Advance(std::min(GetTime(), fight.GetTime() + ServedFight::StepTime));
    if (report.Size() > 0)
    {
        SayToAll(static_cast<int>(Action::BattleReport), {{"report", report}});
        for (const auto& [time, records] : report.Members())
        {
            if (!options.isUnderWay) // nobody replays one that goes on until the night
            {
                history.Set(time, records);
            }
        }
    }
    if (fight.GetWinner() != 0 && !isOver)
    {
        // Set once, so the callback runs once, while Handle still holds the mutex.
        isOver = true;
        over = Clock::now();
        if (options.decided)
        {
            options.decided();
        }
    }
    if (over && options.ended)
    {
        // Again in each round, since every player has his own time for this.
        std::ranges::for_each(players, [this](Player& player) { Reward(player); });
    }
}

/// Whoever hears of his reward first may see nothing more of the fight.
void BattleRoom::Reward(Player& player)
{
    constexpr std::chrono::seconds untilReward{6}; // the field's last picture has its time
    constexpr std::chrono::seconds patience{10};
    // The wait begins when he has confirmed all that was sent, or ten seconds after the end if he
    // doesn't. Somebody who confirms after 2 seconds hears of his reward at 8, one who never does
    // at 16.
    if (!player.reward && (player.stream.GetAwaited() == 0 || Clock::now() >= *over + patience))
    {
        player.reward = Clock::now() + untilReward;
    }
    if (player.reward && Clock::now() >= *player.reward && !std::exchange(player.isRewarded, true))
    {
        options.ended(player.uid, fight.GetWinner());
    }
}

} // namespace Tools
