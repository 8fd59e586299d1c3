/*
 * Drives the client through battles that a server decides and reads from the log what was
 * executed. Settle hands the game's time on to the network clock, and PassTime calls it after each
 * half second it adds. TimeADuel goes from home through a whole duel and back, and GetNumbers
 * works on the lines that GetTrace has picked.
 */
#include "tests/serverbattle/ServedSession.h"
#include "client/battle/BattleManager.h"
#include "client/battle/Fighters.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "engine/core/Clock.h"
#include "engine/core/Guard.h"
#include "engine/core/Text.h"

namespace Testing
{

using Client::Services;

bool ServedSession::IsAtHome()
{
    return LevelSession::IsAtHome() && Services::battleManager->type == TavGamePlay::BattleTypes::None;
}

TavGamePlay::ServerActor* ServedSession::Find(int id)
{
    return dynamic_cast<TavGamePlay::ServerActor*>(Services::battleManager->fighters.Find(id));
}

void ServedSession::Settle()
{
    constexpr double portion = 0.25; // as often as the battle's link looks whether it was heard
    // Only whole portions are handed on and the rest waits for the next call: after 0.6 s the
    // clock passes twice, and 0.1 s stays.
    for (const double now = Engine::Clock::Elapsed(); now - lastTime >= portion; lastTime += portion)
    {
        networkClock.Pass(std::chrono::milliseconds(250));
    }
    LevelSession::Settle();
}

void ServedSession::PassTime(double seconds)
{
    constexpr double step = 0.5;
    // Rounds up to whole steps: 1.2 s become three steps, 1.5 s.
    for (double passed = 0; passed < seconds; passed += step)
    {
        Engine::Clock::Advance(step);
        Settle();
    }
}

double ServedSession::TimeADuel()
{
    Begin(Duel);
    EXPECT_TRUE(StepFor(60, IsFighting));
    // The count starts with the fighting and stops with the ending, so loading and the result
    // panel are left out.
    const double start = Engine::Clock::Elapsed();
    EXPECT_TRUE(StepFor(90, [] { return Battle().GetEnding().IsOver(); }));
    const double seconds = Engine::Clock::Elapsed() - start;
    EXPECT_TRUE(StepFor(30, [] { return IsShown("BattleVictoryPanel") || IsShown("BattleDefeatPanel"); }));
    Leave();
    EXPECT_TRUE(StepFor(60, IsAtHome));
    return seconds;
}

void ServedSession::Tell(const std::string& message)
{
    using Link = Client::ServerBattleUDPClient;
    const Engine::Json json = Engine::Json::Parse(message).value();
    Engine::Guard(
        "message",
        [&] { Link::GetInstance().Handle(static_cast<Link::BattleAction>(json["act"].AsInt()), json); });
    Step(3);
}

std::vector<std::string> ServedSession::GetTrace() const
{
    std::vector<std::string> trace;
    for (const std::string& line : log)
    {
        const size_t mark = line.find(": ");
        // The first space must follow the colon, so a name with a space before it is no record,
        // nor is a line without a number behind.
        if (mark != std::string::npos && line.find(' ') == mark + 1 &&
            Engine::ParseInt(line.substr(mark + 2)))
        {
            trace.push_back(line);
        }
    }
    return trace;
}

std::vector<int> ServedSession::GetNumbers(const std::vector<std::string>& trace)
{
    std::vector<int> numbers;
    for (const std::string& line : trace)
    {
        // Needs lines as GetTrace returns them, as text without a number has no value here.
        numbers.push_back(Engine::ParseInt(line.substr(line.find(": ") + 2)).value());
    }
    return numbers;
}

} // namespace Testing
