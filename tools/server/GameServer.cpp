/*
 * Serves the game's clients in two stages: web requests for files, version checks and logins, then
 * orders over a lasting connection. A login gives a uid and a token; entering the game checks them
 * and ties the connection to that player, and until then his orders are refused. One mutex guards
 * the players, the fixed replies and the faults, and answers hold it while they work on accounts
 * and battles. Pass phrase, login token and address are kept in the identity file, so that clients
 * still fit after a restart.
 */
#include "tools/server/GameServer.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/io/JsonFile.h"
#include "engine/net/HostAddress.h"
#include "tools/server/BattleResults.h"
#include "tools/server/DailyCounts.h"
#include "tools/server/HeroGrowth.h"
#include "tools/server/OwnAddresses.h"
#include "tools/server/ReadOrder.h"
#include "tools/server/Refusal.h"
#include "tools/server/RepeatedOrders.h"
#include "tools/server/ServerFolder.h"

#include <cstdio>
#include <random>

namespace Tools
{

using Engine::Json;

namespace
{

/// Such a client lacks the text, and whoever made the game may have none for it.
constexpr const char* TooOld =
    "Your game is too old for this server. Leave, get the new one, then start it again.";
constexpr const char* TooOldInChinese = "你的游戏版本太旧，连不上这个服务器。请先离开，换成新版本后再打开。";

// One web server listens on the gateway, account and publisher ports and answers alike on all
// three; the connector listens on its own.
constexpr int GatewayPort = 3001;
constexpr int AccountPort = 3021;
constexpr int ConnectorPort = 3010;
constexpr int PublisherPort = 3031;

/// Clients tell of themselves by these, and wait for nothing.
const std::set<std::string_view> notes{
    "connector.playerHandler.assetBundleMissing", "connector.playerHandler.commitDeviceInfo",
    "connector.playerHandler.customStatistic", "connector.playerHandler.hearDay",
    "connector.playerHandler.updateCacheEvent"};

/// What the server is told, was the last time, or makes up.
std::string Choose(const std::string& wanted, const Json& former)
{
    // A text kept from the last time wins over making up a new one, even if it is empty.
    if (!wanted.empty() || former.IsText())
    {
        return wanted.empty() ? former.AsText() : wanted;
    }
    // Each letter is one of 32, which is 5 bits, so the 16 letters carry 80.
    std::random_device random;
    std::string made;
    for (int i = 0; i < 16; ++i)
    {
        made += "abcdefghijklmnopqrstuvwxyzABCDEF"[random() % 32];
    }
    return made;
}

// Starts from the defaults and not from the faults in force, so whatever an order leaves out goes
// back to its default.
Faults ReadFaults(const Json& json)
{
    Faults faults;
    // The field's present value serves as the default, and the number is cast back to the field's
    // own type, so one lambda does for whole numbers and fractions.
    const auto number = [&](const char* name, auto& field)
    { field = static_cast<std::remove_reference_t<decltype(field)>>(json[name].AsNumber(double(field))); };
    const auto flag = [&](const char* name, bool& field)
    { field = json.Has(name) ? json[name].AsBool() : field; };
    number("delay", faults.delay);
    flag("isHolding", faults.isHolding);
    flag("isSilent", faults.isSilent);
    flag("isByteWise", faults.isByteWise);
    number("speed", faults.speed);
    number("batch", faults.batch);
    number("cutChance", faults.cutChance);
    number("damageChance", faults.damageChance);
    number("lossChance", faults.lossChance);
    flag("isRefusing", faults.isRefusing);
    number("codeOfReplies", faults.codeOfReplies);
    number("datagramLossChance", faults.datagramLossChance);
    number("datagramRepeatChance", faults.datagramRepeatChance);
    number("datagramDelayChance", faults.datagramDelayChance);
    number("fileCutChance", faults.fileCutChance);
    number("fileDamageChance", faults.fileDamageChance);
    number("fileSpeed", faults.fileSpeed);
    faults.redirect = json.Has("redirect") ? json["redirect"].AsText() : "";
    return faults;
}

} // namespace

// The pass phrase is settled within the initialiser of the cipher, which needs it at once, so
// `former` has to be read before. The battles get their functions to the outside while there is no
// connector yet; these look it up only when called, so nothing may call them before Open.
GameServer::GameServer(Options wanted)
    : options(std::move(wanted)), identity(options.folder / "identity.json"),
      former(Engine::ReadJson(identity)),
      cipher(options.passPhrase = Choose(options.passPhrase, former["server"]["passPhrase"])),
      updates(options.updates, options.delivered, options.folder / "updates"), publisher(former["publisher"]),
      accounts(options.folder / "accounts", options.content), battles(accounts, GetOutside())
{
    battles.isStepped = options.isStepped;
    publisher.isRemembering = options.isRemembering;
    options.token = Choose(options.token, former["server"]["loginToken"]);
    publisher.SetPicture(Engine::Files::Read(options.content / "pictures/ui/Landscape.png").value_or(""));
    Open(options.address);
    // This has to follow Open, for the settings hold the address and the certificates, and these
    // come with the door made there.
    const Json settings =
        Json::Object({{"server", GetClientSettings()}, {"publisher", GetPublisherSettings()}});
    if (settings != former)
    {
        (void)ServerFolder::WriteSecret(identity,
                                        settings.Write(true)); // else it is another one the next time
    }
}

/// All threads end before anything goes that one of them may still use.
GameServer::~GameServer()
{
    // The gateway goes first because its answers use all the rest. The connector is stopped but
    // not destroyed here, since the functions given to the battles still lead to it.
    gateway.reset();
    connector->Stop();
    battles.Close();
}

// The battles reach clients, players and timers only through these functions. The list of players
// is read without taking the mutex, so its caller must hold it.
ServedBattles::Outside GameServer::GetOutside()
{
    const auto later = [this](double seconds, const std::function<void()>& work)
    {
        // Delayed work starts outside any answer, so it takes the mutex itself before it touches
        // what answers share.
        const auto locked = [this, work]
        {
            const std::lock_guard lock(mutex);
            Engine::Guard("battles", work);
        };
        connector->Later(seconds, locked);
    };
    return {.push = [this](int uid, const std::string& route, const Json& message)
            { connector->Push(route, message, uid); },
            .getPlayers =
                [this]
            {
                std::set<int> uids;
                for (const auto& [connection, uid] : players)
                {
                    // An entry stays after its line has closed, until the player enters anew, so
                    // the connector is asked who is still there.
                    if (connector->IsThere(connection))
                    {
                        uids.insert(uid);
                    }
                }
                return uids;
            },
            .later = later};
}

// An address that was asked for is the only one tried, and failure there is final. Otherwise the
// address of the last time comes first, then those of the folder's own net, until one can be
// opened.
void GameServer::Open(const std::string& wanted)
{
    if (!wanted.empty())
    {
        const auto host = OwnAddresses::ReadHost(wanted);
        if (!host)
        {
            throw std::invalid_argument(
                Engine::Concat("others reach no machine by ", wanted, ": its own address or name does it"));
        }
        OpenAt(*host);
        return;
    }
    std::vector<std::string> places{former["server"]["gateway"].ToText()};
    if (!places[0].starts_with("127.") || !Engine::ReadAddress(places[0])) // it was for others, or is damaged
    {
        places.clear();
    }
    // Each folder has addresses of its own: else another server would soon have its place, clients, who know
    // pages by their address, would forget what their players wrote there, and what one server is told would
    // be heard by the next.
    constexpr size_t count = 253;
    // The path is made absolute so that a folder gets the same net however it was named. A hash of
    // 1000 gives 242 as the second number, 1 + 1000 % 253, and 3 as the third, 1000 / 253; the
    // last number then runs from 2 to 254.
    const size_t hash = std::hash<std::string>()(std::filesystem::absolute(options.folder).string());
    const std::string net = Engine::Concat("127.", 1 + hash % count, ".", hash / count % count, ".");
    for (size_t i = 0; i < count; ++i)
    {
        places.push_back(Engine::Concat(net, 2 + i));
    }
    for (const std::string& place : places)
    {
        try
        {
            OpenAt(place);
            return;
        }
        catch (const std::system_error&)
        {
            // A place that is taken only leads on to the next one; the error gets out when the
            // last has failed too. Errors of other kinds are not caught here and end the search at
            // once.
            if (&place == &places.back())
            {
                throw;
            }
        }
    }
}

void GameServer::OpenAt(const std::string& place)
{
    // First what the answers need: they come as soon as there is a gateway.
    address = battles.address = place;
    publisher.SetOrigin(Engine::Concat("https://", GetHost(), ":", PublisherPort));
    // The connector and the gateway get plain pointers to the door, so it is made before them and
    // must outlive them.
    door = std::make_unique<Door>(place, options.folder);
    connector = std::make_unique<Connector>(
        place, ConnectorPort, cipher, [this](const Connector::Request& request) { return Answer(request); },
        door.get());
    connector->SetHeartbeat(10);
    const auto answer = [this](const HttpServer::Request& request) { return AnswerGateway(request); };
    // The gateway comes last, because its answers name the publisher's origin, the certificates
    // and the connector.
    gateway = std::make_unique<HttpServer>(answer, door.get(), place,
                                           std::vector{GatewayPort, AccountPort, PublisherPort});
}

/// As addresses of pages have it.
std::string GameServer::GetHost() const
{
    // An address with colons needs brackets, or the port after it could not be told apart.
    return address.find(':') != std::string::npos ? "[" + address + "]" : address;
}

// These are written to the identity file under "server", and the next start reads gateway,
// passPhrase and loginToken back by the same names, so a name changed here must change there too.
Json GameServer::GetClientSettings() const
{
    return Json::Object({{"gateway", GetHost()},
                         {"certificates", door->GetCertificate()},
                         {"clientCertificate", door->GetClientCertificate()},
                         {"passPhrase", options.passPhrase},
                         {"loginToken", options.token}});
}

Json GameServer::GetPublisherSettings() const
{
    return publisher.GetClientSettings();
}

void GameServer::SetFaults(const Faults& wanted)
{
    // The faults are also kept here, since files, version checks and the code of replies look at
    // them directly.
    const std::lock_guard lock(mutex);
    faults = wanted;
    connector->SetFaults(wanted);
    battles.SetFaults(wanted);
}

void GameServer::SetClientVersion(const std::string& version)
{
    const std::lock_guard lock(mutex);
    clientVersion = version;
}

// Only the first key that is known gets carried out: an order with both "push" and "faults" just
// pushes. Faults and replies take the mutex on their own, so this must not be called with it held.
void GameServer::Tell(const Json& order)
{
    if (order.Has("push"))
    {
        connector->Push(order["push"].AsText(), order["message"]);
    }
    else if (order.Has("kick"))
    {
        connector->Kick();
    }
    else if (order.Has("cut"))
    {
        connector->Cut();
    }
    else if (order.Has("faults"))
    {
        SetFaults(ReadFaults(order["faults"]));
    }
    else if (order.Has("answer"))
    {
        SetReply(order["answer"].AsText(), order["with"]);
    }
    else
    {
        throw std::invalid_argument("the server is told something unknown");
    }
}

void GameServer::SetReply(const std::string& route, const Json& reply)
{
    // Null becomes an empty text, which takes a fixed reply away again.
    const std::string text = reply.IsNull() ? "" : reply.Write();
    // Routes with a leading slash are pages of the publisher, which keeps its own replies.
    if (route.starts_with('/'))
    {
        publisher.SetReply(route, text);
        return;
    }
    const std::lock_guard lock(mutex);
    if (text.empty())
    {
        replies.erase(route);
    }
    else
    {
        replies[route] = text;
    }
}

std::vector<Connector::Request> GameServer::TakeRequests()
{
    // Taking the requests also empties the list, so a second call returns only what has come
    // since.
    const std::lock_guard lock(mutex);
    std::vector<Connector::Request> taken(requests.begin(), requests.end());
    requests.clear();
    return taken;
}

// Reads the account files themselves, one after the other, so it shows what was last saved. An
// unknown name gives null.
Json GameServer::GetGame(const std::string& name)
{
    for (const auto& file : Engine::Files::FilesIn(options.folder / "accounts"))
    {
        const Json account = Engine::ReadJson(file);
        if (account["name"] == Json(name))
        {
            return account["game"];
        }
    }
    return nullptr;
}

void GameServer::GoOn()
{
    // Settle runs without the mutex, which the connector's answers take for themselves; only the
    // battles go on under it.
    connector->Settle();
    const std::lock_guard lock(mutex);
    battles.GoOn();
}

bool GameServer::HasBattles()
{
    const std::lock_guard lock(mutex);
    return !battles.IsEmpty();
}

// The gateway

HttpServer::Reply GameServer::AnswerGateway(const HttpServer::Request& request)
{
    // The publisher's pages come first, then files for whatever else is fetched by GET, then
    // orders to the server and encrypted routes. What cannot be decrypted or read makes value()
    // throw, and ends as status 400 like other errors.
    try
    {
        if (const auto page = publisher.Answer(request))
        {
            return *page;
        }
        // For a path of slashes alone the search finds nothing, and the minimum then gives the end
        // of the text: an empty path instead of an exception from substr.
        const std::string path =
            request.path.substr(std::min(request.path.find_first_not_of('/'), request.path.size()));
        if (request.method == "GET")
        {
            return AnswerFile(path);
        }
        if (path == "tell")
        {
            if (!request.isFromHere) // it is for developers, not for whoever plays here
            {
                return {.status = 403, .body = "only this machine tells its server"};
            }
            Tell(Json::Parse(request.body).value());
            return {};
        }
        const auto kind = request.headers.find("content-type");
        // Uploads come as plain form data and are passed on as one text, while other bodies must
        // be decrypted first. The answer is encrypted for both.
        const bool isUpload =
            kind != request.headers.end() && kind->second.starts_with("multipart/form-data");
        const Json body =
            isUpload ? Json(request.body) : ReadOrder(cipher.Decrypt(request.body).value()).value();
        return {.body = cipher.Encrypt(AnswerRoute(path, body).Write())};
    }
    catch (const std::exception& error)
    {
        return {.status = 400, .body = error.what()};
    }
}

/// What a test or a developer has put there, or what belongs to an update.
HttpServer::Reply GameServer::AnswerFile(const std::string& path)
{
    HttpServer::Reply reply;
    // What follows a question mark is cut off only for the folder of files; the updates get the
    // whole path.
    const auto file = Engine::Files::Inside(options.folder / "files", path.substr(0, path.find('?')));
    // A file put into the folder wins over one of an update with the same path. If neither has it,
    // a table made in memory may still answer.
    reply.file = file && std::filesystem::is_regular_file(*file) ? *file : updates.FindFile(path);
    if (reply.file.empty())
    {
        auto table = updates.ReadTable(path);
        if (!table)
        {
            return {.status = 404};
        }
        reply.body = std::move(*table);
    }
    ++filesFetched;
    // The lock covers the faults and also the random numbers, which all requests share.
    const std::lock_guard lock(mutex);
    static std::mt19937 random{std::random_device()()};
    const auto chance = [] { return std::uniform_real_distribution<double>(0, 1)(random); };
    reply.speed = faults.fileSpeed;
    // Draws go from 0 up to just below 1, so a chance of 0 does not strike and a chance of 1 does
    // for every file.
    reply.isCut = chance() < faults.fileCutChance;
    reply.cutAt = chance();
    reply.isDamaged = chance() < faults.fileDamageChance;
    reply.damagedAt = chance();
    return reply;
}

Json GameServer::AnswerRoute(std::string_view route, const Json& body)
{
    const std::lock_guard lock(mutex);
    // A fixed reply comes before the check of the signature, so it answers unsigned requests too.
    if (const auto fixed = replies.find(std::string(route)); fixed != replies.end())
    {
        return Json::Parse(fixed->second).value();
    }
    if (route == "api/init_game")
    {
        // Unsigned checks are counted as well.
        ++versionChecks;
        return IsSigned(body) ? CheckVersion(body["locale"].ToText())
                              : Json::Object({{"code", 403}, {"data", "signature"}});
    }
    if (route == "api/enter_game_debug")
    {
        return IsSigned(body) ? LogIn(body) : Json::Object({{"code", 403}, {"data", "signature"}});
    }
    if (route == "api/enter_game")
    {
        // The name comes from what the publisher knows of this user and token, not from the
        // client's word. A missing signature is still reported ahead of an unknown player.
        const auto name = publisher.FindName(body["userid"].ToText(), body["token"].ToText());
        return !IsSigned(body) ? Json::Object({{"code", 403}, {"data", "signature"}})
               : !name ? Json::Object({{"code", 403}, {"data", "the publisher does not know this player"}})
                       : Enter(*name);
    }
    if (route == "api/echo") // gives back what came, for tests of the way here
    {
        return Json::Object({{"code", 200}, {"data", body}});
    }
    return Json::Object({{"code", 404}, {"data", Engine::Concat("no route ", route)}});
}

bool GameServer::IsSigned(const Json& body) const
{
    // The digest covers channel, uuid, ts and the pass phrase, joined by double colons in this
    // order. The client has to build the very same text, so no part may move.
    const std::string text = Engine::Concat(body["channel"].ToText(), "::", body["uuid"].ToText(),
                                            "::", body["ts"].ToText(), "::", options.passPhrase);
    return body["sig"] == Json(Engine::Md5(text));
}

Json GameServer::CheckVersion(const std::string& locale)
{
    Json data = Json::Object();
    // A redirected client gets the new address and nothing else, neither versions nor lists.
    if (!faults.redirect.empty())
    {
        data.Set("redirect_url", faults.redirect);
        return Json::Object({{"code", 200}, {"data", data}});
    }
    data = Json::Object(
        {{"addon_list", Json::Array()},
         {"assets_list", Json::Array()},
         {"patch_url", Engine::Concat("https://", GetHost(), ":", GatewayPort, "/packages")},
         {"client_version", clientVersion},
         {"qq_group", Json::Object()},
         {"update_text", locale == "cn" ? TooOldInChinese : TooOld},
         {"update_pic_link", ""},
         {"client_url", ""},
         {"announcement", Json::Array()},
         {"locale_ver", ""},
         {"configure_version", "1"},
         {"configures", Json::Object()},
         {"configure_sizes", Json::Object()},
         {"time_zone", Json::Object({{"gmtOffset", Engine::ToText(ServerClock::Zone())}})},
         {"zones", Json::Array({Json::Object({{"_id", 1}, {"region", 1}, {"name", "Development"}})})},
         {"isSDKTest", isSDKTest.load()}});
    // The names of the files in this folder are the list of tests, so a new file shows at the next
    // check without a restart.
    Json tests = Json::Array();
    for (const auto& file : Engine::Files::FilesIn(options.folder / "files/packages/debug"))
    {
        tests.Append(file.filename().string());
    }
    data.Set("test_list", tests);
    updates.AddTo(data);
    return Json::Object({{"code", 200}, {"data", data}});
}

Json GameServer::LogIn(const Json& body)
{
    // All clients that log in this way share one token, and the userid they send becomes the name
    // of the account.
    if (body["token"] != Json(options.token) || body["userid"].ToText().empty())
    {
        return Json::Object({{"code", 403}, {"data", "this client may not log in"}});
    }
    return Enter(body["userid"].ToText());
}

Json GameServer::Enter(const std::string& name)
{
    // The length is counted in bytes, so letters outside ASCII use up more of it.
    if (name.size() > Publisher::LongestName)
    {
        return Refuse("refused_name");
    }
    const Accounts::Account account = accounts.LogIn(name);
    // A uid of 0 means that no account could be given.
    if (account.uid == 0)
    {
        return Refuse("refused_full");
    }
    // Host and port travel as separate fields, so the address goes without the brackets that
    // GetHost would add.
    return Json::Object(
        {{"code", 200},
         {"data",
          Json::Object({{"uid", account.uid},
                        {"authToken", account.token},
                        {"connector", Json::Object({{"host", address}, {"port", ConnectorPort}})}})}});
}

// The game connection

/// Whatever fails is answered, too: the client waits for it.
Json GameServer::Answer(const Connector::Request& request)
{
    constexpr size_t memory = 10'000;
    const std::lock_guard lock(mutex);
    if (options.isRemembering)
    {
        requests.push_back(request);
    }
    // Beyond 10,000 remembered requests the oldest goes for each new one.
    if (requests.size() > memory)
    {
        requests.pop_front();
    }
    // The reply starts out as a failure, so an order that breaks off halfway leaves this one to be
    // sent.
    Json reply = Json::Object({{"code", 500}, {"data", "the server has failed"}});
    const auto answer = [&]
    {
        reply = AnswerPlayer(request);
        TellDay(request.connection, reply);
    };
    Engine::Guard(request.route, answer);
    // The number is set last, so that failures carry it too and the client can tell which order
    // was answered.
    reply.Set("transId", request.body["transId"]);
    return reply;
}

/// Who plays through midnight learns from the next answer what the new day offers.
void GameServer::TellDay(int connection, const Json& reply)
{
    const auto player = players.find(connection);
    const int today = DailyCounts::Today();
    // The order of these tests matters: the day is marked as told only for a known player and a
    // successful reply, so a refused order leaves the news for the next answer.
    if (player == players.end() || reply["code"] != Json(200) ||
        std::exchange(daysTold[connection], today) == today)
    {
        return;
    }
    const Accounts::Account account = accounts.Get(player->second);
    accounts.Regenerate(account);
    accounts.Save(account); // the next answer tells of this energy, and the client counts on from there
    const Json game = account.data["game"];
    // News that the reply already has is kept, and the parts of the new day are set on top of it.
    Json news = reply["new_data"].IsObject() ? reply["new_data"] : Json::Object();
    for (const char* part : {"today", "trials", "user_mission", "iz_room_info", "crusadeData"})
    {
        news.Set(part, game[part]);
    }
    // This reaches the caller's answer only as long as copies of a Json share their contents.
    Json(reply).Set("new_data", news);
    Json(reply).Set("player_info", game["player_info"]); // then the home scene looks anew
}

Json GameServer::AnswerPlayer(const Connector::Request& request)
{
    const std::string& route = request.route;
    const Json success = 200;
    // The fixed reply is looked up first but used in two ways: entering the game weighs it against
    // the real entry, while other orders return it as it is once the player is known.
    const auto fixed = replies.find(route);
    const Json wanted = fixed != replies.end() ? Json::Parse(fixed->second).value() : Json();
    if (route == "connector.playerHandler.enterGame")
    {
        // A fixed refusal keeps the player out. A fixed success still runs the real entry, since
        // without it the connection would belong to nobody and later orders would get 401; it then
        // replaces the real answer only if that entry worked.
        const bool isRefused = wanted && wanted["code"] != success;
        const Json entered = isRefused ? wanted : EnterGame(request);
        return wanted && entered["code"] == success ? wanted : entered;
    }
    const auto player = players.find(request.connection);
    if (player == players.end())
    {
        return Json::Object({{"code", 401}, {"data", "not in the game"}});
    }
    if (wanted)
    {
        return wanted;
    }
    Accounts::Account account = accounts.Get(player->second);
    if (route == "connector.playerHandler.afterEnterGame")
    {
        const int room = battles.GetRoom(account.uid);
        if (room == 0) // he may still wait for how it went
        {
            battles.PayNow(account.uid);
            battles.TellEnd(account.uid);
        }
        return Json::Object({{"code", 200}, {"data", Json::Object({{"roomId", room}})}});
    }
    // Any code but 200 refuses what comes from here on. Entering, its follow-up and fixed replies
    // are past already, so a client can still get into the game while its orders fail.
    if (faults.codeOfReplies != success.AsInt())
    {
        return Json::Object({{"code", faults.codeOfReplies}, {"data", "refused on purpose"}});
    }
    if (route == "connector.playerHandler.updateCacheEvent")
    {
        battles.StopAwaiting(account.uid);
    }
    if (notes.contains(route))
    {
        return Json::Object({{"code", 200}});
    }
    // The battles are asked before the search for repeated orders, so what they answer here does
    // not pass through it.
    if (const auto served = battles.Answer(route, account, request.body))
    {
        return *served;
    }
    // An order sent again gets the answer of the first time, so nothing is bought or won twice.
    if (const auto known = RepeatedOrders::FindAnswer(account.data, request.body))
    {
        return *known;
    }
    // An order that expects no answer has number 0, for its sender has no reply to ask for again.
    account.order = request.hasAnswer ? RepeatedOrders::GetNumber(request.body) : 0;
    return CarryOut(request, account);
}

/// What is done once, however often it is sent.
Json GameServer::CarryOut(const Connector::Request& order, const Accounts::Account& account)
{
    const std::string& route = order.route;
    if (route == "connector.chatHandler.send")
    {
        return Say(account, order.body);
    }
    if (route == "connector.battleHandler.endMissionBattle")
    {
        return accounts.EndMissionBattle(account, order.body);
    }
    if (route == "connector.heroHandler.recruit")
    {
        return accounts.Recruit(account);
    }
    if (route == "connector.shopHandler.buy")
    {
        return accounts.Buy(account, order.body);
    }
    if (route == "connector.heroHandler.setFormation")
    {
        return Json::Object({{"code", accounts.SetFormation(account, order.body) ? 200 : 400}});
    }
    if (const auto raised = HeroGrowth(accounts).Take(route, account.data["game"], order.body))
    {
        // Only a raise that worked is saved; a refused one is answered and leaves the saved
        // account alone.
        if ((*raised)["code"] == Json(200))
        {
            accounts.Save(account, *raised);
        }
        return *raised;
    }
    if (const auto read = battles.Read(route, account, order.body))
    {
        return *read;
    }
    BattleResults results(accounts);
    if (const auto taken = results.Take(route, account.data["game"], order.body))
    {
        // The result is saved before the news goes out, so a client that reacts at once meets the
        // new state.
        accounts.Save(account, *taken);
        if (const auto& news = results.GetNews(); !news.route.empty())
        {
            connector->Push(news.route, news.message, account.uid);
        }
        return *taken;
    }
    constexpr size_t most = 100; // a client may make up others for ever, and what a terminal obeys
    // The cast to unsigned char is needed because isgraph is undefined for negative values.
    const bool isName = std::ranges::all_of(route, [](unsigned char c) { return std::isgraph(c) != 0; });
    // The set lets a route through once, so a client that repeats an unknown order fills no log.
    if (isName && unanswered.size() < most && unanswered.insert(route).second)
    {
        std::fprintf(stderr, "the game server answers no %s\n", route.c_str());
    }
    return Json::Object({{"code", 404}, {"data", "no route " + route}});
}

/// To everybody, in the channel of the zone.
Json GameServer::Say(const Accounts::Account& account, const Json& said)
{
    constexpr int zoneChannel = 2;
    constexpr size_t longest = 480; // bytes: 120 letters of any script
    const std::string text = said["text"].ToText();
    if (text.size() > longest)
    {
        return Refuse("refused_text");
    }
    if (text.empty())
    {
        return Json::Object({{"code", 400}, {"data", "nothing to say"}});
    }
    // This comes after the tests of the text, so one that is too long or empty does not count as
    // talk.
    if (!talk.Allows(account.uid))
    {
        return Refuse("refused_often");
    }
    const Json player = account.data["game"]["player_info"];
    const Json reply = Json::Object({{"code", 200}, {"data", Json::Object()}});
    // Nothing in the game changes here; the save hands over the reply, so that the order sent
    // again need not be said twice.
    accounts.Save(account, reply);
    connector->Push("onChat", Json::Object({{"channelType", zoneChannel},
                                            {"suid", account.uid},
                                            {"sname", player["roleName"]},
                                            {"avatar", player["avatar"]},
                                            {"text", text}}));
    return reply;
}

Json GameServer::EnterGame(const Connector::Request& request)
{
    const std::string token = request.body["token"].ToText();
    auto account = accounts.Find(request.body["uid"].AsInt(), token);
    // A higher connection number is a newer line: if the player is in on 7, a late entry from 5 is
    // refused instead of throwing him off.
    const auto isNewer = [&](const auto& entry)
    { return account && entry.second == account->uid && entry.first > request.connection; };
    if (!account || std::ranges::any_of(players, isNewer)) // he has come back before this got here
    {
        return Json::Object({{"code", 401}, {"data", "log in first"}});
    }
    const bool isBack = request.body["relogin"] == Json(0);
    // A player has one place at a time, so the battles learn of the new entry before they pay and
    // before his state is read.
    battles.TakeOver(account->uid);
    battles.PayNow(account->uid); // the game that he gets has all that he has won
    // Paying may have changed the saved account, so it is read again; saving the earlier copy
    // below would undo what he has won.
    account = accounts.Find(account->uid, token);
    updates.Hear(request.body["assetsVer"].AsInt());
    accounts.Regenerate(*account);
    // Whoever comes back may repeat orders whose answers got lost, so these are kept for him; a
    // fresh start drops them.
    if (!isBack)
    {
        RepeatedOrders::Forget(account->data);
    }
    accounts.Save(*account);
    // What still comes over a line that he has given up is late: he orders it again, or has changed his mind.
    std::erase_if(players, [&](const auto& entry) { return entry.second == account->uid; });
    // The older entries of this player are gone by now, so he has exactly one connection.
    players[request.connection] = account->uid;
    daysTold[request.connection] = DailyCounts::Today(); // with all the rest
    connector->SetPlayer(request.connection, account->uid);
    // This comes after the connection has its player, so that what the battles push to his uid can
    // find it.
    battles.OnEntered(account->uid, isBack);
    return Json::Object({{"code", 200}, {"ts", ServerClock::Stamp()}, {"data", account->data["game"]}});
}

} // namespace Tools
