/*
 * Leads the player through battles that the server decides and writes down what is shown on the
 * way: panels that come, change and go, and what the client asks the server for. Go() plays one
 * stage: it acts, steps until a condition holds, steps twenty frames more, and then tells changed
 * words and requests. Look() runs along with these steps and keeps its counts in open and its
 * words in told; both outlive a stage, so a panel that stays is not told anew. The test strings
 * the stages together and compares the course with its record at the end.
 */
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "engine/scene/Hooks.h"
#include "tests/courses/Course.h"
#include "tests/courses/ScreenWatch.h"
#include "tests/serverbattle/ServedSession.h"

#include <regex>

namespace
{

using Client::UIManager;
using Engine::Json;
using Testing::Course;

/// What the player is shown around and in a battle that the server decides, from the village and back. Its
/// blows have records of their own.
class CoursesOfServedFights : public Testing::ServedSession
{
protected:
    CoursesOfServedFights() : ServedSession({}, Course::Content) {}

    /// Panels that have come to stay, and those that have gone, in this order.
    void Look()
    {
        constexpr int enough = 10; // frames, until all is written there
        for (const auto& [name, panel] : UIManager::state.InstantiatedPanelDic)
        {
            // Describe() is not reached before the tenth frame, and try_emplace takes a name once,
            // so a panel is told a single time until it goes and told loses it.
            if (IsShown(name) && ++open[name] >= enough && told.try_emplace(name, Describe(name)).second)
            {
                course.Tell(stage, "+", name, told[name]);
            }
        }
        // A count starts anew after each gap: six frames, one without the panel, and it needs ten
        // more.
        std::erase_if(open, [](const auto& one) { return !IsShown(one.first); });
        // Goes through a copy, because the body erases from told.
        for (const auto& [name, words] : std::map(told))
        {
            if (!IsShown(name))
            {
                course.Tell(stage, "-", name, "");
                told.erase(name);
            }
        }
    }
    static std::string Describe(const std::string& name)
    {
        static const std::regex progress("[0-9]+ %");
        // Without words these two are still told as they come and go, but never as changed.
        return name == "BattleMainUI" || name == "LoadingScenePanel" // they have records of their own
                   ? ""
                   : std::regex_replace(Testing::GetWords(*UIManager::state.InstantiatedPanelDic[name]),
                                        progress, "# %");
    }
    void Go(const std::string& name, const std::function<void()>& act, const std::function<bool()>& isOver)
    {
        // A failed ASSERT leaves Go() but not the test, which still calls the stages that follow;
        // they end here at once.
        if (HasFatalFailure())
        {
            return;
        }
        stage = name;
        server.TakeRequests();
        notes.clear();
        act();
        const auto look = [&]
        {
            Look();
            return isOver();
        };
        ASSERT_TRUE(StepFor(90, look)) << name;
        // More than the ten frames Look() wants, so a panel that opens as the wait ends is still
        // told in this stage.
        for (int i = 0; i < 20; ++i)
        {
            Step();
            Look();
        }
        for (auto& [panel, words] : told)
        {
            // Puts the new words in place and compares them with the old: whatever changed on the
            // way, the stage tells the last state once.
            const std::string before = std::exchange(words, Describe(panel));
            if (words != before)
            {
                course.Tell(stage, "now", panel, words);
            }
        }
        static const std::regex ofFights("(battle|alliance|mission)Handler"); // others come from a long sleep
        for (const auto& request : server.TakeRequests())
        {
            if (std::regex_search(request.route, ofFights))
            {
                course.Tell(stage, "asks", request.route, WriteBody(request.body));
            }
        }
    }
    /// Without what is another one each time.
    static std::string WriteBody(const Json& body)
    {
        Json text = body.Clone();
        text.Remove("transId");
        for (const auto& [name, value] : body.Members())
        {
            // Times since 1970 are above this in seconds as in milliseconds, while a number such
            // as 10002 stays as it is.
            if (value.IsNumber() && value.AsNumber() > 1e9)
            {
                text.Set(name, "now");
            }
        }
        return text.Write();
    }
    /// All that is left of it, at once.
    void Sleep()
    {
        Engine::Hooks::RaisePause(true);
        PassTime(250);
        Engine::Hooks::RaisePause(false);
    }

    Course course;
    std::string stage;
    std::map<std::string, int> open; // for so many frames, by their names
    std::map<std::string, std::string> told;
};

TEST_F(CoursesOfServedFights, ServedFights)
{
    const auto hasEnded = [] { return IsShown("BattleVictoryPanel") || IsShown("BattleDefeatPanel"); };
    Enter();
    for (const auto& [level, name] : {std::pair(Giant, "A giant"), {Duel, "A duel"}})
    {
        Go(
            Engine::Concat(name, " is met"), [&] { Begin(level); }, IsFighting);
        Go(
            Engine::Concat(name, ": somebody speaks"),
            [this] {
                server.GetConnector().Push("onChat", Json::Object({{"text", "To the left!"}}));
            },
            [this] { return StepUntilNoted("To the left!"); });
        Go(
            Engine::Concat(name, ": the end"), [this] { Sleep(); }, hasEnded);
        if (level == Duel)
        {
            // hasEnded takes defeat as well, but this button lies on the victory panel, so the
            // stage needs a won duel.
            Go(
                "Once more", [] { Press("BattleVictoryPanel", "Again"); },
                [] { return IsShown("RankingBattleLoadingPanel"); });
            Go(
                "He leaves while it loads", [] { Press("RankingBattleLoadingPanel", "Close"); }, IsAtHome);
        }
        else
        {
            Go(
                Engine::Concat(name, " goes home"), [] { Leave(); }, IsAtHome);
        }
    }
    const char* const pay = "connector.missionHandler.endTrial";
    // Has to stand before the event is pushed, so that it is there whenever the client asks within
    // that stage.
    server.SetReply(pay, *Json::Parse(R"({"code": 200, "data": {"items": [{"itemId": 1, "count": 5}],
                                          "battles": [{"isWon": true}]}})"));
    const Json end = *Json::Parse(R"({"eventType": 6, "missionIds": [40001], "fallen": 0})");
    Go(
        "One ended without him", [&] { server.GetConnector().Push("onTeamMissionEvent", end); },
        [] { return IsShown("ConfirmCancelPanel"); });
    // Outside any stage: that the panel goes is told by the next one, and requests made until then
    // are dropped at its start.
    Confirm();
    server.SetReply(pay, nullptr);
    server.SetReply("connector.battleHandler.startTeamBattle",
                    *Json::Parse(R"({"code": 200, "data": {"isWaiting": true, "seconds": 15}})"));
    Go(
        "He waits for others", [] { Begin(Giant); }, [] { return IsShown("TextTipsPanel"); });
    Go(
        "He fights alone meanwhile", [] { Begin(10002); }, LevelSession::IsFighting);
    Go(
        "He goes home", [] { Run("require('ui.Battle').GiveUp()"); }, IsAtHome);
    Go(
        "The alliance's giant", [] { Begin(AlliancesGiant); }, IsFighting);
    Go(
        "He calls", [] { Press("AllianceBossBattleUI", "Calls/Call1"); },
        [this] { return StepUntilNoted("event 84"); });
    // No act of his own: the stage just steps until the panel comes.
    Go(
        "He falls", [] {}, [] { return IsShown("AllianceBossPlayerDeadPanel"); });
    Go(
        "He comes again", [] { Press("AllianceBossPlayerDeadPanel", "Leave"); }, IsFighting);
    Go(
        "He gives up", [] { Run("require('ui.Battle').GiveUp()"); }, IsAtHome);
    course.Compare("ServedFights");
}

} // namespace
