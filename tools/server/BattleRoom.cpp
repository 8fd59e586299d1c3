#include "tools/server/BattleRoom.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/io/Digest.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

namespace Tools
{

using Engine::Json;
using Client::ServerBattleUDPClient;
using Action = ServerBattleUDPClient::BattleAction;

namespace
{

constexpr int BeforeTheFight = 4000; // milliseconds, for the count-down

} // namespace

BattleRoom::BattleRoom(Options wanted, ServedFight decided)
    : options(std::move(wanted)), fight(std::move(decided)), faults(options.faults)
{
    std::random_device device;
    secretCode = Engine::ToHex(std::to_string(device()));
    socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    place.sin_family = AF_INET;
    inet_pton(AF_INET, options.address.c_str(), &place.sin_addr);
    socklen_t size = sizeof(place);
    auto* const generic = reinterpret_cast<sockaddr*>(&place);
    if (bind(socket, generic, size) != 0 || getsockname(socket, generic, &size) != 0)
    {
        close(socket);
        throw std::system_error(errno, std::generic_category(), "battle room");
    }
    const timeval patience{0, 20'000};
    setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof(patience));
    if (options.isUnderWay)
    {
        start = Clock::now();
    }
    thread = std::thread([this] { Run(); });
}

BattleRoom::~BattleRoom()
{
    isEnding = true;
    thread.join();
    close(socket);
}

void BattleRoom::AddPlace(const Json& message) const
{
    Json(message).Set("host", options.address);
    Json(message).Set("port", static_cast<int>(ntohs(place.sin_port)));
    Json(message).Set("secretCode", secretCode);
}

void BattleRoom::SetFaults(const Faults& wanted)
{
    const std::lock_guard lock(mutex);
    faults = wanted;
}

void BattleRoom::Join(const ServedFight::Team& team)
{
    const std::lock_guard lock(mutex);
    fight.Join(team);
}

int BattleRoom::GetTime() const
{
    const double seconds = std::chrono::duration<double>(Clock::now() - start.value()).count();
    return static_cast<int>(std::max(seconds * options.speed * 1000, 0.0));
}

void BattleRoom::Run()
{
    constexpr auto patience = std::chrono::seconds(1);
    while (!isEnding)
    {
        const auto received = Receive();
        const std::lock_guard lock(mutex);
        const auto take = [this](const Datagram& datagram) { Take(datagram); };
        Engine::Guard("battle room",
                      [&]
                      {
                          received ? PassOn(*received, coming, take) : void();
                          Flush(coming, take);
                          GoOn();
                          Flush(going, [this](const Datagram& datagram) { Write(datagram); });
                      });
        if (stream.GetAwaited() != 0 && Clock::now() - lastSent > patience)
        {
            Send(stream.Repeat());
        }
    }
}

// Datagrams.

template <class Deliver>
void BattleRoom::PassOn(const Datagram& datagram, Waiting& waiting, const Deliver& deliver)
{
    constexpr int latest = 300; // milliseconds
    const auto chance = [this] { return std::uniform_real_distribution<double>(0, 1)(random); };
    if (chance() < faults.datagramLossChance)
    {
        return;
    }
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
        deliver(waiting.extract(waiting.begin()).mapped());
    }
}

std::optional<BattleRoom::Datagram> BattleRoom::Receive() const
{
    std::array<char, 65'536> bytes;
    Datagram datagram;
    socklen_t size = sizeof(datagram.link);
    const ssize_t got =
        recvfrom(socket, bytes.data(), bytes.size(), 0, reinterpret_cast<sockaddr*>(&datagram.link), &size);
    datagram.bytes.assign(bytes.data(), static_cast<size_t>(std::max<ssize_t>(got, 0)));
    return got > 0 ? std::optional(datagram) : std::nullopt;
}

void BattleRoom::Take(const Datagram& datagram)
{
    if (datagram.link.sin_port != client.sin_port && !Open(datagram))
    {
        return;
    }
    const auto delivery = stream.Unpack(datagram.bytes);
    for (const std::string& text : delivery.texts)
    {
        Hear(Json::Parse(text).value());
    }
    if (!delivery.texts.empty() || delivery.isRepeated)
    {
        Send(stream.Confirm());
    }
}

/// A new link takes the place of the one before it when it begins with the player's signature.
bool BattleRoom::Open(const Datagram& datagram)
{
    const auto first = Client::DatagramStream().Unpack(datagram.bytes).texts;
    const auto message = first.empty() ? std::nullopt : Json::Parse(first[0]);
    if (formerLinks.contains(datagram.link.sin_port) || !message || !IsSigned(*message))
    {
        return false;
    }
    formerLinks.insert(client.sin_port);
    client = datagram.link;
    stream = {};
    return true;
}

bool BattleRoom::IsSigned(const Json& message) const
{
    return message["act"] == Json(static_cast<int>(Action::StartupConnect)) && message["uid"] == Json(options.uid) &&
           message["sig"] == Json(ServerBattleUDPClient::Sign(options.uid, Id, secretCode));
}

void BattleRoom::Send(const std::string& datagram)
{
    lastSent = Clock::now();
    PassOn({datagram, client}, going, [this](const Datagram& passed) { Write(passed); });
}

void BattleRoom::Write(const Datagram& datagram) const
{
    sendto(socket, datagram.bytes.data(), datagram.bytes.size(), 0, reinterpret_cast<const sockaddr*>(&datagram.link),
           sizeof(datagram.link));
}

// Messages.

void BattleRoom::Say(int action, std::initializer_list<std::pair<std::string_view, Json>> members)
{
    Json message = Json::Object({{"act", action}});
    for (const auto& [name, value] : members)
    {
        message.Set(name, value);
    }
    Send(stream.Pack(message.Write()));
}

void BattleRoom::Hear(const Json& message)
{
    enum Stages
    {
        Loading = 1,
        Fighting
    };
    constexpr int loaded = 100;
    switch (static_cast<Action>(message["act"].AsInt()))
    {
    case Action::StartupConnect:
        Say(static_cast<int>(Action::StartupConnect),
            {{"res", 0}, {"areaStage", start ? Fighting : Loading}, {"startPlayTime", fight.GetTime()}});
        Say(static_cast<int>(Action::PrepareInitialData), {{"report", fight.Describe()}});
        break;
    case Action::LoadingProgress:
        Say(static_cast<int>(Action::LoadingProgress),
            {{"uid", options.uid}, {"progress", message["progress"]}});
        if (message["progress"].AsInt() >= loaded && !start)
        {
            start = Clock::now() + std::chrono::milliseconds(static_cast<int>(BeforeTheFight / options.speed));
            Say(static_cast<int>(Action::CountDown));
        }
        break;
    case Action::MoveAround:
        fight.Turn(options.uid, message["direction"].AsInt());
        break;
    case Action::CastSkill:
        fight.Cast(message["cid"].AsInt(), message["skillId"].AsInt(), message["targetId"].AsInt());
        break;
    case Action::ClickActor:
        fight.Aim(options.uid, message["cid"].AsInt());
        break;
    case Action::ReviveActor:
        fight.Revive(message["cid"].AsInt());
        break;
    case Action::AllianceBossMsg:
        Say(static_cast<int>(Action::AllianceBossMsg), {{"uid", options.uid}, {"type", message["type"]}});
        break;
    default:
        break;
    }
}

void BattleRoom::GoOn()
{
    constexpr double untilReward = 6; // seconds: the field's last picture has its time
    constexpr std::chrono::seconds patience{10};
    if (!start)
    {
        return;
    }
    const Json report = fight.Advance(GetTime());
    if (report.Size() > 0)
    {
        Say(static_cast<int>(Action::BattleReport), {{"report", report}});
    }
    if (fight.GetWinner() != 0 && !isOver)
    {
        isOver = true;
        over = Clock::now();
    }
    // Whoever hears of his reward first sees nothing more of the fight.
    if (over && (stream.GetAwaited() == 0 || Clock::now() >= *over + patience))
    {
        over.reset();
        reward = Clock::now() + std::chrono::milliseconds(static_cast<int>(untilReward * 1000 / options.speed));
    }
    if (reward && Clock::now() >= *reward && options.ended)
    {
        reward.reset();
        options.ended(fight.GetWinner());
    }
}

} // namespace Tools
