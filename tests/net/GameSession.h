#pragma once

#include "client/script/CoreBindLua.h"
#include "tests/support/PackedContent.h"
#include "tools/server/GameServer.h"

namespace Client
{
class NetWorkConnection;
}

namespace Testing
{

/// The sample game, started as a player starts it, and a server of its own for it. What the scripts are told
/// and what a test does is noted in one list: "event 5 [{…}]", "data 2 [null]".
class GameSession : public PackedContent
{
protected:
    /// The server may have packed content that is newer than what the game was delivered with.
    explicit GameSession(const std::filesystem::path& updates = {});
    ~GameSession() override;

    /// To the log-in panel; then into the game.
    void Start();
    void LogIn(const std::string& name = "Ariane");
    bool StepUntil(const std::function<bool()>& isSo);
    bool StepUntilNoted(const std::string& part);
    /// The tip or dialog lies on the screen.
    static bool IsShown(const std::string& panel);
    /// Of somebody who skips every story before it.
    bool StepUntilShown(const std::string& panel);
    /// Presses the dialog's only button.
    static void Confirm();
    /// Routes that the server has heard, notices of the start left out.
    std::vector<std::string> TakeRoutes();
    static Engine::Json Read(std::string_view path);

    TemporaryFolder serverFolder;
    Tools::GameServer server;
    Client::NetWorkConnection* connection = nullptr;
    std::vector<std::string> notes;
};

} // namespace Testing
