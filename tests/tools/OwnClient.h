/*
 * Gives tests a running game server and a client that they steer package by package. Line is one
 * TLS connection: Send and Order write to it, Await and Ask read until the wanted package or
 * answer turns up. OwnClient starts the server, logs a player into its accounts and opens two
 * lines with the clients' certificate. Neither line is in the game before Enter is called for it,
 * so a test decides which one comes first and which one replaces it.
 */
#pragma once

#include "client/net/SecurityAgent.h"
#include "client/net/session/MessageProtocol.h"
#include "client/net/session/PackageProtocol.h"
#include "engine/core/Clock.h"
#include "tests/support/PackedContent.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/server/GameServer.h"

#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/ssl.hpp>
#include <asio/write.hpp>

namespace Testing
{

/// A connection that its client may have given up: what it was to carry arrives all the same, whenever a test
/// wants it to.
class Line
{
public:
    // Expects a PEM text with both the certificate and its key. The stream takes these over from
    // the context when it is made, so it is put into its optional only after the context has been
    // filled.
    Line(const std::string& address, const std::string& own)
    {
        secret.use_certificate(asio::buffer(own), asio::ssl::context::pem);
        secret.use_private_key(asio::buffer(own), asio::ssl::context::pem);
        socket.emplace(context, secret);
        socket->next_layer().connect({asio::ip::make_address(address), 3010});
        socket->handshake(asio::ssl::stream_base::client);
    }

    void Send(Client::PackageType type, const std::string& body = {})
    {
        asio::write(*socket, asio::buffer(Client::PackageProtocol::encode(type, body)));
    }
    /// The body of the next one.
    std::string Await(Client::PackageType type)
    {
        // Packages of other types that come before the wanted one are dropped, while those behind
        // it stay in heard for the next call. A kick is noted on the way. When the server hangs
        // up, read_some throws and ends the wait.
        while (true)
        {
            while (!heard.empty())
            {
                // A copy, since pop_front destroys the original.
                const auto [next, body] = heard.front();
                heard.pop_front();
                isEnded |= next == Client::PackageType::PKG_KICK;
                if (next == type)
                {
                    return body;
                }
            }
            std::array<char, 4096> chunk;
            // What one read brings needn't be exactly one package, so the stream keeps the pieces
            // together and hands over what is complete.
            packages.Feed({chunk.data(), socket->read_some(asio::buffer(chunk))},
                          [this](std::string_view bytes)
                          {
                              const Client::Package package = Client::PackageProtocol::decode(bytes);
                              heard.emplace_back(package.type, package.body);
                              return true;
                          });
        }
    }
    /// Without a look at the answer.
    void Order(const std::string& route, const Engine::Json& body)
    {
        Send(Client::PackageType::PKG_DATA, messages.encode("connector." + route, ++lastId, body));
    }
    Engine::Json Ask(const std::string& route, const Engine::Json& body)
    {
        Order(route, body);
        while (true)
        {
            // Skips what the server sends unasked. The first response is taken whatever its id, so
            // an Ask that follows an Order may get the answer to that Order.
            const auto message = messages.decode(Await(Client::PackageType::PKG_DATA));
            if (message && message->type == Client::MessageType::MSG_RESPONSE)
            {
                return message->data;
            }
        }
    }

    bool isEnded = false; // the server has said that somebody else is in the game

private:
    // Members are destroyed from the last to the first, so the socket goes before the two contexts
    // that it uses.
    std::deque<std::pair<Client::PackageType, std::string>> heard;
    asio::io_context context;
    asio::ssl::context secret{asio::ssl::context::tls_client};
    std::optional<asio::ssl::stream<asio::ip::tcp::socket>> socket;
    Client::PackageStream packages;
    Client::MessageProtocol messages;
    uint32_t lastId = 0;
};

/// A server, and a player whose client says whatever a test wants.
class OwnClient : public testing::Test
{
protected:
    static constexpr const char* Phrase = "Sample_phrase_16";

    // Runs when the members below are already made, so the server is up before the clock is held.
    // The time is 19,676.5 days of 86,400 seconds: noon in UTC, which leaves a test twelve hours
    // before the day changes.
    OwnClient()
    {
        constexpr double noon = 1'700'049'600;
        Engine::Clock::Hold(noon);
        TavSecurity::SecurityAgent::Initialize(Phrase);
    }
    ~OwnClient() override { Engine::Clock::Release(); }

    int Enter(Line& line, bool isBack = true) const
    {
        // A client that is back sends 0 as relogin, a fresh log-in sends 1.
        const Engine::Json body = Engine::Json::Object(
            {{"uid", ann.uid}, {"token", ann.token}, {"assetsVer", 0}, {"relogin", isBack ? 0 : 1}});
        return line.Ask("playerHandler.enterGame", body)["code"].AsInt();
    }
    static int Buy(Line& line, const Engine::Json& numbers = Engine::Json::Object())
    {
        // Copies of a Json share their content, so Set on a temporary copy changes the order as
        // well. Clone keeps the caller's numbers out of this.
        const Engine::Json order = numbers.Clone();
        Engine::Json(order).Set("id", 4);
        return line.Ask("shopHandler.buy", order)["code"].AsInt();
    }
    int CountGems() { return server.GetGame("Ariane")["player_info"]["diamond"].AsInt(); }

    const TemporaryFolder folder;
    const std::filesystem::path content = SampleContent().source;
    // The player is logged in before the server starts on the same folder, and the lines come last
    // because they need its address and its certificate.
    const Tools::Accounts::Account ann = Tools::Accounts(folder / "accounts", content).LogIn("Ariane");
    const Tools::GameServer::Options options{
        .folder = folder.GetPath(), .content = content, .passPhrase = Phrase};
    Tools::GameServer server{options};
    const std::string certificate = server.GetClientSettings()["clientCertificate"].AsText();
    Line first{server.GetAddress(), certificate};
    Line second{server.GetAddress(), certificate};
};

} // namespace Testing
