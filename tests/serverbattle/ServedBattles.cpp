/*
 * Drives server-run battles from a test and reads back what they logged. Enter brings the client
 * to its home scene, after which Lua scripts start and leave battles, while Tell hands server
 * messages straight to the UDP client's handler. GetTrace picks the numeric lines out of the log,
 * and GetNumbers turns them into integers.
 */
#include "tests/serverbattle/ServedBattles.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "client/ui/panels/TemplatePanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"
#include "tests/support/StepUntil.h"

namespace Testing
{

using Client::Services;

namespace
{

void RunScript(const std::string& script)
{
    const auto compile = Client::CoreBindLua::GetInstance().Find("loadstring").GetFunction();
    // The first call only compiles the text into a function; the second runs it, without
    // arguments.
    compile->Call(std::array{Engine::ToValue(script)}).AsFunction()->Call({});
}

} // namespace

void ServedBattles::Enter()
{
    Start();
    LogIn();
    server.SetBattleSpeed(4);
    ASSERT_TRUE(StepFor(20, IsAtHome));
}

void ServedBattles::Begin(int level)
{
    RunScript(Engine::Concat("require('ui.Battle').Start(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(", level,
                       "))"));
}

void ServedBattles::Leave()
{
    RunScript("require('ui.Battle').Leave()");
}

bool ServedBattles::IsAtHome()
{
    const auto* const curtain = Client::UIManager::GetUI(Client::PanelName::LoadingScenePanel);
    // A loading panel that doesn't exist counts as closed, so null passes.
    return Engine::Scenes::GetActiveName() == "MainScene" &&
           Services::battleManager->CurrentBattleType == TavGamePlay::BattleTypes::None &&
           (curtain == nullptr || !curtain->GetNode().IsActive());
}

Client::ServerBattleManager& ServedBattles::Battle()
{
    return *Services::serverBattleManager;
}

TavGamePlay::ServerActor* ServedBattles::Find(int id)
{
    // The cast yields null for an actor of another type, so callers must check the result.
    return dynamic_cast<TavGamePlay::ServerActor*>(Services::battleManager->GetActorByActorId(id));
}

bool ServedBattles::StepFor(double seconds, const std::function<bool()>& isSo)
{
    return Testing::StepUntil([this] { Step(); }, isSo, seconds);
}

void ServedBattles::Tell(const std::string& message)
{
    using Link = Client::ServerBattleUDPClient;
    // Parsing happens outside the guard, so only the handling of the message is covered by it.
    const Engine::Json json = Engine::Json::Parse(message).value();
    Engine::Guard("message", [&]
                  { Link::GetInstance().Handle(static_cast<Link::BattleAction>(json["act"].AsInt()), json); });
    Step(3);
}

std::vector<std::string> ServedBattles::GetTrace() const
{
    std::vector<std::string> trace;
    for (const std::string& line : log)
    {
        const size_t mark = line.find(": ");
        // The first space must directly follow the colon, so the label is one word: "hit: 12"
        // passes, "big hit: 12" doesn't.
        if (mark != std::string::npos && line.find(' ') == mark + 1 && Engine::ParseInt(line.substr(mark + 2)))
        {
            trace.push_back(line);
        }
    }
    return trace;
}

std::vector<int> ServedBattles::GetNumbers(const std::vector<std::string>& trace)
{
    std::vector<int> numbers;
    for (const std::string& line : trace)
    {
        // Relies on GetTrace's filter, since value() needs a number that parsed.
        numbers.push_back(Engine::ParseInt(line.substr(line.find(": ") + 2)).value());
    }
    return numbers;
}

} // namespace Testing
