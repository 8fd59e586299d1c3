/*
 * Joins the started game with a server in the same process that is moved on step by step. The
 * constructor builds the server and gives the client its settings; Start then finds the connection
 * and wraps the functions that tell the scripts of events, so that each call lands in notes.
 * Settle carries messages between the two sides, so a test just steps frames and asks for a state.
 * Start has to come before LogIn and LogOut, as connection is null until then.
 */
#include "tests/net/GameSession.h"
#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/net/GameEntry.h"
#include "client/net/NetWorkConnection.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/startup/Daemon.h"
#include "client/story/StoryCommandManager.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/PanelLoadingCircle.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Clock.h"
#include "engine/core/Text.h"
#include "engine/io/JsonFile.h"
#include "engine/net/NetworkThread.h"
#include "engine/widgets/EventListener.h"
#include "tests/support/Folders.h"
#include "tools/server/ServerClock.h"
#include "tools/server/Settle.h"

namespace Testing
{

using Client::CoreBindLua;
using Client::UIManager;
using Engine::Json;
using Engine::Value;

// The options need serverFolder and the server needs the options, so these members have to stay in
// that order in the class. Without updates, delivered is empty too; with them it is the plain
// sample, without the additions.
GameSession::GameSession(const std::filesystem::path& updates, const std::string& additions)
    : additions(additions), serverOptions{.folder = serverFolder.GetPath(),
                                          .content = SampleContent(additions).source,
                                          .updates = updates,
                                          .delivered = updates.empty() ? updates : SampleContent().folder,
                                          .passPhrase = "Sample_phrase_16",
                                          .isStepped = true,
                                          .isRemembering = true},
      server(serverOptions)
{
    constexpr double noon = 1'700'049'600; // some of the game's days end in the evening
    // Without a held clock the outcome would depend on the hour at which the tests run.
    Engine::Clock::Hold(noon);
    Client::Settings::Use(Engine::Json::Object({{"server", server.GetClientSettings()}}));
}

GameSession::~GameSession()
{
    // Members are destroyed before the base class, so the world would otherwise outlive the server
    // it talks to.
    world.reset(); // before the server
}

void GameSession::End()
{
    // The world goes before the scripts are shut down, as its parts may still call them while they
    // are destroyed. The new one is there for the next Start.
    world.reset();
    CoreBindLua::Shutdown();
    world = std::make_unique<Engine::World>();
}

void GameSession::RestartServer()
{
    // Built anew in the same place, so references to server stay good. serverFolder isn't renewed,
    // so the next server works in the same folder.
    std::destroy_at(&server);
    std::construct_at(&server, serverOptions);
}

void GameSession::Start()
{
    StartedGame::Start(additions);
    connection = Client::Services::netWorkConnection.Get();
    const auto note = [this](const char* kind, const CoreBindLua::Function& scripts)
    {
        const std::function call = [this, kind, scripts](int event, std::optional<Value::List> values)
        {
            const Value list =
                values ? Value::OfList(*values) : Value(); // which scripts tell from an empty one
            Value::List told = values.value_or(Value::List());
            // Only this copy gets descriptions in place of objects; the scripts receive the
            // original values.
            for (Value& value : told)
            {
                value =
                    value.GetKind() == Engine::Type::Kind::Object ? Engine::ToValue(value.Describe()) : value;
            }
            // Noted before the scripts run, so an event that they raise in turn stands after the
            // one that caused it. A missing list is written as null, as in "data 2 null".
            notes.push_back(Engine::Concat(kind, " ", event, " ",
                                           values ? Value::OfList(told).AsJson().Write() : "null"));
            scripts(event, list);
        };
        return CoreBindLua::Function(kind, Engine::ToValue(call).AsFunction());
    };
    // The wrapper holds its own copy of the former function, so overwriting the member neither
    // loses it nor makes the wrapper call itself.
    CoreBindLua::GetInstance().DistributeCSEventsFunc =
        note("event", CoreBindLua::GetInstance().DistributeCSEventsFunc);
    CoreBindLua::GetInstance().DistributeIGBEventsFunc =
        note("data", CoreBindLua::GetInstance().DistributeIGBEventsFunc);
}

void GameSession::LogIn(const std::string& name)
{
    connection->GetEntry().InitPlarformInfo("api/enter_game_debug", name, 0);
    // A failed ASSERT leaves only this method; the test that called it goes on.
    ASSERT_TRUE(StepUntil([this] { return connection->IsInGame; }));
}

void GameSession::LogOut()
{
    connection->LogoutGame();
    ASSERT_TRUE(StepUntil([] { return IsShown("LoginPanel"); }));
}

void GameSession::ChangeAccount(const std::string& account, const std::map<std::string, std::string>& changes)
{
    const Json game = Engine::ReadJson(SampleContent(additions).source / "server" / account);
    // Set before the changes, so a test can still put another value there.
    game["player_info"].Set("energyCTS", Tools::ServerClock::Stamp());
    for (const auto& [path, value] : changes)
    {
        // Copies of a Json share their content, so what is set at the end of the walk changes game
        // itself. The path "a/2/b" goes to a, takes entry 2 if a is an array, and sets b there.
        Json part = game;
        const std::vector<std::string> names = Engine::Split(path, '/');
        for (size_t i = 0; i + 1 < names.size(); ++i)
        {
            const Json next = part.IsArray()
                                  ? part.At(static_cast<size_t>(Engine::ParseInt(names[i]).value()))
                                  : part[names[i]];
            part = next;
        }
        // Values are JSON texts, so a string needs quotes of its own: "5" sets a number, "\"5\"" a
        // text.
        part.Set(names.back(), Json::Parse(value).value());
    }
    // The answer is made once, so its ts stays that of this call even if the entry comes much
    // later.
    server.SetReply("connector.playerHandler.enterGame",
                    Json::Object({{"code", 200}, {"ts", Tools::ServerClock::Stamp()}, {"data", game}}));
}

bool GameSession::StepUntilNoted(const std::string& part)
{
    return StepUntil(
        [&]
        {
            // Searches all that notes holds, so an older note ends the wait at once. Clear the
            // list first to wait for a new one.
            return std::ranges::any_of(notes, [&](const std::string& note)
                                       { return note.find(part) != std::string::npos; });
        });
}

bool GameSession::StepUntilShown(const std::string& panel)
{
    return StepUntil(
        [&panel]
        {
            auto& story = *Client::StoryCommandManager::Instance;
            if (story.IsPlaying)
            {
                story.StorySkip(story.GetNode());
            }
            return IsShown(panel);
        });
}

void GameSession::Press(const std::string& panel, const char* button)
{
    Run("EachFrame.now = EachFrame.now + 1"); // he has seen it: a panel that comes by itself is deaf at first
    // The click is called directly and not sent as a touch, so nothing that lies over the button
    // gets in its way.
    Engine::EventListener::Get(*UIManager::state.InstantiatedPanelDic.at(panel)->FindChild(button)).OnClick();
}

void GameSession::Confirm()
{
    Engine::Clock::Advance(0.5); // he has read it: a question that comes by itself is deaf at first, too
    dynamic_cast<Client::ConfirmCancelPanel&>(*UIManager::GetUI(Client::PanelName::ConfirmCancelPanel))
        .OnConfirmClicked();
}

std::vector<std::string> GameSession::TakeRoutes()
{
    std::vector<std::string> routes;
    for (const auto& request : server.TakeRequests())
    {
        // "connector.playerHandler.enterGame" becomes "enterGame". A route without a dot stays
        // whole, as npos + 1 is 0.
        routes.push_back(request.route.substr(request.route.rfind('.') + 1));
    }
    return routes;
}

bool GameSession::IsWaiting()
{
    const auto& screens = UIManager::Instance;
    return screens && screens->PanelLoadingCircle && screens->PanelLoadingCircle->GetNode().IsActive();
}

void GameSession::Settle()
{
    constexpr int seldom = 10; // to wait for other threads costs more than most frames
    const auto& link = Client::Services::netWorkConnection;
    const bool isPlaying = link && link->IsInGame && !IsWaiting();
    const int ways = isPlaying ? 1 : 3; // one piece of news may lead to the next
    // In quiet play the count grows, and only every tenth frame settles: 1 to 9 pass, 10 does it.
    // Waiting, a battle or being out of the game sets it to 0, which is divisible by ten as well,
    // so then each frame settles.
    calmFrames = isPlaying && !server.HasBattles() ? calmFrames + 1 : 0;
    for (int i = 0; i < ways && calmFrames % seldom == 0; ++i)
    {
        // What the client sent has to arrive before the server goes on, and the answers have to
        // arrive after it, so there is a wait on either side.
        Tools::Settle(Engine::NetworkThread::GetContext());
        server.GoOn();
        Tools::Settle(Engine::NetworkThread::GetContext());
    }
    StartedGame::Settle();
}

Engine::Json GameSession::Read(std::string_view path)
{
    return Client::DataCenterManager::GetInstance().GetUserDataByKey(path);
}

} // namespace Testing
