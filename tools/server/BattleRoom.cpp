#include "tools/server/BattleRoom.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/io/Digest.h"

#include <arpa/inet.h>
#include <random>
#include <sys/socket.h>
#include <unistd.h>

namespace Tools
{

using Engine::Json;
using Action = Client::ServerBattleUDPClient::BattleAction;
using std::chrono::steady_clock;

namespace
{

constexpr int Boss = 1;
constexpr int Soul = 20;
constexpr int BeforeTheFight = 4000; // milliseconds, for the count-down

Json Act(Action action)
{
    return Json::Object({{"act", static_cast<int>(action)}});
}

} // namespace

BattleRoom::BattleRoom(const std::string& address, int player, const Json& owned, std::function<void()> whenEnded)
    : uid(player), heroes(owned.Clone()), ended(std::move(whenEnded))
{
    std::random_device random;
    secretCode = Engine::ToHex(std::to_string(random()));
    socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    sockaddr_in place = {.sin_family = AF_INET};
    inet_pton(AF_INET, address.c_str(), &place.sin_addr);
    socklen_t size = sizeof(place);
    auto* const generic = reinterpret_cast<sockaddr*>(&place);
    if (bind(socket, generic, size) != 0 || getsockname(socket, generic, &size) != 0)
    {
        close(socket);
        throw std::system_error(errno, std::generic_category(), "battle room");
    }
    port = ntohs(place.sin_port);
    const timeval patience{0, 20'000};
    setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof(patience));
    thread = std::thread([this] { Run(); });
}

BattleRoom::~BattleRoom()
{
    isEnding = true;
    thread.join();
    close(socket);
}

void BattleRoom::Run()
{
    while (!isEnding)
    {
        Engine::Guard("battle room",
                      [this]
                      {
                          Receive();
                          Advance();
                      });
        if (stream.GetAwaited() != 0 && steady_clock::now() - lastSent > std::chrono::seconds(1))
        {
            SendDatagram(stream.Repeat());
        }
    }
}

void BattleRoom::SendDatagram(const std::string& datagram)
{
    lastSent = steady_clock::now();
    sendto(socket, datagram.data(), datagram.size(), 0, reinterpret_cast<sockaddr*>(&peer), sizeof(peer));
}

void BattleRoom::Say(const Json& message)
{
    SendDatagram(stream.Pack(message.Write()));
}

void BattleRoom::Receive()
{
    std::array<char, 65'536> datagram;
    sockaddr_in from = {};
    socklen_t size = sizeof(from);
    const ssize_t got =
        recvfrom(socket, datagram.data(), datagram.size(), 0, reinterpret_cast<sockaddr*>(&from), &size);
    if (got <= 0)
    {
        return;
    }
    if (from.sin_port != peer.sin_port) // another link, which begins anew
    {
        peer = from;
        stream = {};
    }
    const auto delivery = stream.Unpack({datagram.data(), static_cast<size_t>(got)});
    for (const std::string& text : delivery.texts)
    {
        Hear(Json::Parse(text).value());
    }
    if (!delivery.texts.empty() || delivery.isRepeated)
    {
        SendDatagram(stream.Confirm());
    }
}

void BattleRoom::Hear(const Json& message)
{
    constexpr int loaded = 100;
    const auto action = static_cast<Action>(message["act"].AsInt());
    if (action == Action::StartupConnect)
    {
        const bool isSigned =
            message["sig"] == Json(Client::ServerBattleUDPClient::Sign(uid, Id, secretCode)) && message["uid"] == Json(uid);
        Json answer = Act(Action::StartupConnect);
        answer.Set("res", isSigned ? 0 : 3);
        answer.Set("areaStage", isFighting ? 2 : 1);
        answer.Set("startPlayTime", time);
        Say(answer);
        isSigned ? Welcome() : void();
    }
    else if (action == Action::LoadingProgress && message["progress"].AsInt() >= loaded && !isFighting)
    {
        isFighting = true;
        start = steady_clock::now() + std::chrono::milliseconds(BeforeTheFight);
        Say(Act(Action::CountDown));
    }
    else if (action == Action::CastSkill && time > 0 && !isOver)
    {
        for (Fighter& fighter : fighters)
        {
            if (fighter.id == message["cid"].AsInt() && fighter.hp > 0)
            {
                Hit(fighter, fighters[0], message["skillId"].AsInt(), fighter.damage * 4);
            }
        }
    }
}

/// Everybody as he is now.
void BattleRoom::Welcome()
{
    constexpr float radius = 7;
    const bool isFirst = fighters.empty();
    if (isFirst)
    {
        fighters.push_back({Boss, 24'000, 260, 20501, 205010, 2000});
    }
    Json births = Json::Array();
    const auto birth = [&](int id, int item, int level, float x, float z, float most, float hp, const Json& skills,
                           int owner, int camp, int enemy)
    {
        births.Append(Json::Array({++lastRecord, 1, id, item, level, Json::Array({double(x), double(z)}), double(most),
                                   double(hp), skills, Json::Array(), owner, 0, Json::Array(), Json::Array(), camp, 4.0,
                                   enemy}));
    };
    birth(Boss, 10501, 6, 0, 0, 24'000, fighters[0].hp,
          Json::Array({Json::Array({20501}), Json::Array({20502}), Json::Array({20503})}), 0, 2, 1000308);
    constexpr size_t most = 5;
    const auto owned = heroes.Items();
    for (size_t i = 0; i < std::min(owned.size(), most); ++i)
    {
        const Json& hero = owned[i];
        const int id = Boss + 1 + static_cast<int>(i);
        const int character = hero["cid"].AsInt();
        const auto hp = static_cast<float>(hero["attrs"].At(5).AsNumber());
        const float damage = static_cast<float>(std::max(hero["attrs"].At(1).AsNumber(), hero["attrs"].At(2).AsNumber()));
        if (isFirst)
        {
            fighters.push_back({id, hp, damage, character * 1000 + 1, character * 10'000 + 10,
                                1200 + static_cast<int>(i) * 250});
        }
        Json skills = Json::Array();
        for (const int number : {1, 2, 3})
        {
            skills.Append(Json::Array({character * 1000 + number}));
        }
        const float angle = (static_cast<float>(i) - 2) * 0.3f;
        birth(id, hero["heroId"].AsInt(), hero["level"].AsInt(), std::sin(angle) * radius, -std::cos(angle) * radius, hp,
              fighters[i + 1].hp, skills, uid, 1, 0);
    }
    birth(Soul, -1, 1, 0, -radius, 1, 1, Json::Array(), uid, 1, 0);
    births.Append(Json::Array({++lastRecord, 11,
                               Json::Array({Json::Array({uid, Json::Array({0.0, double(-radius)})})})}));
    Json answer = Act(Action::PrepareInitialData);
    answer.Set("report", Json::Object({{"0", births}, {"1", Json::Array({Json::Array({++lastRecord, 98})})}}));
    Say(answer);
}

void BattleRoom::Record(std::initializer_list<Json> values)
{
    Json record = Json::Array({++lastRecord});
    for (const Json& value : values)
    {
        record.Append(value);
    }
    records.Append(record);
}

void BattleRoom::Hit(Fighter& from, Fighter& to, int skill, float damage)
{
    to.hp = std::max(to.hp - damage, 0.0f);
    Record({4, from.id, skill, Json::Array({to.id}), 0});
    Record({6, to.id, from.buff, from.id, 0,
            Json::Array({Json::Array({101, 1, double(damage), double(to.hp)})})});
    if (to.hp <= 0)
    {
        Record({2, to.id});
    }
}

void BattleRoom::Advance()
{
    constexpr auto untilReward = std::chrono::seconds(6);
    if (!isFighting || isOver || steady_clock::now() < start)
    {
        return;
    }
    time = static_cast<int>(
        std::chrono::duration_cast<std::chrono::milliseconds>(steady_clock::now() - start).count());
    for (size_t i = 0; i < fighters.size(); ++i)
    {
        Fighter& fighter = fighters[i];
        if (fighter.hp <= 0 || time < fighter.next || fighters[0].hp <= 0)
        {
            continue;
        }
        fighter.next += i == 0 ? 2500 : 1600;
        const auto victim = std::ranges::find_if(fighters.begin() + 1, fighters.end(),
                                                 [](const Fighter& one) { return one.hp > 0; });
        if (i > 0 || victim != fighters.end())
        {
            Hit(fighter, i > 0 ? fighters[0] : *victim, fighter.skill, fighter.damage);
        }
    }
    const bool isWon = fighters[0].hp <= 0;
    isOver = isWon || std::ranges::all_of(fighters.begin() + 1, fighters.end(),
                                          [](const Fighter& one) { return one.hp <= 0; });
    if (isOver)
    {
        Record({99, isWon ? 1 : 2});
    }
    if (records.Size() > 0)
    {
        Json report = Act(Action::BattleReport);
        report.Set("report", Json::Object({{Engine::ToText(time), std::exchange(records, Json::Array())}}));
        Say(report);
    }
    if (isOver)
    {
        const auto due = steady_clock::now() + untilReward;
        while (!isEnding && steady_clock::now() < due)
        {
            Receive();
        }
        isEnding ? void() : ended();
    }
}

} // namespace Tools
