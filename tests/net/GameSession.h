#pragma once

#include "tests/support/StartedGame.h"
#include "tools/server/GameServer.h"

namespace Client
{
class NetWorkConnection;
}

namespace Testing
{

/// The sample game and a server of its own for it. What the scripts are told
/// and what a test does is noted in one list: "event 5 [{…}]", "data 2 [null]".
class GameSession : public StartedGame
{
protected:
    /// The server may have packed content that is newer than what the game was delivered with.
    /// For `additions` see SampleContent.
    explicit GameSession(const std::filesystem::path& updates = {}, const std::string& additions = {});
    ~GameSession() override;

    /// To the log-in panel; then into the game.
    void Start();
    void LogIn(const std::string& name = "Ariane");
    void LogOut();
    /// What the server tells of whoever enters the game from now on: an account of the content, changed at
    /// these paths.
    void ChangeAccount(const std::string& account, const std::map<std::string, std::string>& changes);
    /// The program ends, and may start again.
    void End();
    void RestartServer();
    bool StepUntilNoted(const std::string& part);
    /// Of somebody who skips every story before it.
    bool StepUntilShown(const std::string& panel);
    /// A button of a panel, wherever it is on the screen.
    static void Press(const std::string& panel, const char* button);
    /// Presses the dialog's only button.
    static void Confirm();
    /// Routes that the server has heard, notices of the start left out.
    std::vector<std::string> TakeRoutes();
    static Engine::Json Read(std::string_view path);
    /// What the game has said to its server is heard and answered.
    void Settle() override;
    /// The player sees that he has to wait for the server.
    static bool IsWaiting();

    const std::string additions;
    TemporaryFolder serverFolder;
    const Tools::GameServer::Options serverOptions;
    Tools::GameServer server;
    Client::NetWorkConnection* connection = nullptr;
    std::vector<std::string> notes;

private:
    int calmFrames = 0;
};

} // namespace Testing
