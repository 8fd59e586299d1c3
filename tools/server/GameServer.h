#pragma once

#include "tools/server/Accounts.h"
#include "tools/server/Connector.h"
#include "tools/server/ContentUpdates.h"
#include "tools/server/Door.h"
#include "tools/server/HttpServer.h"
#include "tools/server/Pace.h"
#include "tools/server/Publisher.h"
#include "tools/server/ServedBattles.h"

namespace Tools
{

/// A game server of our own, for development and tests: the gateway over HTTPS, the game connection over TCP,
/// and the players' accounts in a folder. It runs on threads of its own until it is destroyed.
///
/// The gateway's ports are fixed, so each server takes a loopback address to itself, unless it is for others.
/// Started anew in its folder it is the same to its clients, who may have stayed: address, certificate, keys
/// and log-ins.
class GameServer
{
public:
    struct Options
    {
        std::filesystem::path folder;         // what it keeps
        std::filesystem::path content;        // the content sources
        std::filesystem::path updates = {};   // packed content that clients are to have; none: what they have
        std::filesystem::path delivered = {}; // packed content that they were installed with
        std::string address = {};             // or a name, for others; none: a free one of 127.*
        std::string passPhrase = {};          // none: the last one, or made up
        std::string token = {};               // that lets a client log in without a publisher; none: likewise
        bool isStepped = false;               // its battles go on only with GoOn()
        bool isRemembering = false; // what it hears, for TakeRequests() and the publisher's TakeHeard()
    };
    explicit GameServer(Options options);
    ~GameServer();

    const std::string& GetAddress() const { return address; }
    /// What a client must be told to get here, as members of its settings.
    Engine::Json GetClientSettings() const;
    /// The same for the publisher's accounts, whose pages it has too: the client's settings "publisher".
    Engine::Json GetPublisherSettings() const;
    Publisher& GetPublisher() { return publisher; }

    Connector& GetConnector() { return *connector; }
    void SetFaults(const Faults& faults);
    /// {"push": "onChat", "message": {…}}, {"kick": true}, {"cut": true} or {"faults": {"delay": 3}}; also as
    /// a POST to
    /// "/tell". What is not understood throws.
    void Tell(const Engine::Json& order);

    /// For every later request of this route, or of a page of the publisher ("/CheckEnv"), in place of its
    /// own answer; null gives that back.
    void SetReply(const std::string& route, const Engine::Json& reply);
    /// What came over the game connections since the last call, the entry into the game included.
    std::vector<Connector::Request> TakeRequests();
    /// Of the player's account; null when there is none.
    Engine::Json GetGame(const std::string& name);
    /// All that the game connections and battles have heard by now is handled. A test whose world has a clock
    /// of its own keeps step with the server by it.
    void GoOn();
    bool HasBattles();
    std::atomic<int> versionChecks = 0;
    std::atomic<int> filesFetched = 0;
    std::atomic<bool> isSDKTest = false; // clients shall use the publisher's test servers
    /// The least client version that the version check lets in.
    void SetClientVersion(const std::string& version);

private:
    HttpServer::Reply AnswerGateway(const HttpServer::Request& request);
    Engine::Json AnswerRoute(std::string_view route, const Engine::Json& body);
    HttpServer::Reply AnswerFile(const std::string& path);
    Engine::Json CheckVersion(const std::string& locale);
    Engine::Json LogIn(const Engine::Json& body);
    Engine::Json Enter(const std::string& name);
    Engine::Json Answer(const Connector::Request& request);
    Engine::Json AnswerPlayer(const Connector::Request& request);
    void TellDay(int connection, const Engine::Json& reply);
    Engine::Json CarryOut(const Connector::Request& order, const Accounts::Account& account);
    ServedBattles::Outside GetOutside();
    Engine::Json EnterGame(const Connector::Request& request);
    Engine::Json Say(const Accounts::Account& account, const Engine::Json& said);
    void Open(const std::string& wanted);
    void OpenAt(const std::string& place);
    std::string GetHost() const;
    bool IsSigned(const Engine::Json& body) const;

    Options options;
    const std::filesystem::path identity; // a file: what it has told its clients
    const Engine::Json former;            // the same of the last time
    TavSecurity::BodyCipher cipher;
    std::string address;
    ContentUpdates updates;
    Publisher publisher;

    std::mutex mutex; // over what follows: each part of the server has threads of its own
    Accounts accounts;
    Faults faults;
    std::string clientVersion = "1.0.0";
    std::map<int, int> players;  // uid by connection
    std::map<int, int> daysTold; // likewise: which day it is for that client
    Pace talk{std::chrono::seconds(1), 10};
    std::set<std::string> unanswered; // routes, of which the developer has read
    std::deque<Connector::Request> requests;
    std::map<std::string, std::string> replies; // JSON texts: each answer is changed on its way

    ServedBattles battles;

    std::unique_ptr<Door> door; // before both of these
    std::unique_ptr<Connector> connector;
    std::unique_ptr<HttpServer> gateway;
};

} // namespace Tools
