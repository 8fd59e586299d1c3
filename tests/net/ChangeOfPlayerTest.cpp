/*
 * Logs a player out at awkward moments and checks that the next one finds the same home screen as
 * after an undisturbed entry. The usual state is recorded once, after Ariane's first entry. Then
 * each case lets a player in, leads him to some place by a script, logs him out there and lets
 * Ariane in again. Panels on the screen and the number of scripts called each frame are compared,
 * so whatever the former player left among them shows as a difference. One session serves all
 * cases, one after the other.
 */
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/BattleTerms.h"
#include "client/net/NetWorkConnection.h"
#include "client/records/BattleTypes.h"
#include "client/story/StoryCommandManager.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/scene/Scenes.h"
#include "tests/net/GameSession.h"

namespace ChangeOfPlayerTest
{

using namespace Client;
using Engine::Concat;

/// One player leaves in the middle of something, and the next one comes at once.
class ChangeOfPlayer : public Testing::GameSession
{
protected:
    // Returns without waiting, so the caller has to step until the player has arrived. The name is
    // pasted between single quotes and must not contain one.
    static void Enter(const std::string& name) { Run(Concat("require('ui.Login').Enter('", name, "')")); }
    // All three have to agree, so that a connection that is up while the scene still changes
    // doesn't count as home.
    bool IsHome() const
    {
        const Engine::Node* const header = Engine::Node::Find("MainScenePanel");
        return connection->IsInGame && header != nullptr && header->IsActive() &&
               Engine::Scenes::GetActiveName() == "MainScene";
    }
    // Asking has an effect: a story in the way is skipped, so calling this at every step leads on
    // to the fight. A state later than Patrolling counts as well.
    static bool IsFighting()
    {
        auto& story = *StoryCommandManager::Instance;
        if (story.IsPlaying)
        {
            story.StorySkip(story.GetNode());
        }
        return BattleTerms::Get().type != TavGamePlay::BattleTypes::None &&
               Services::clientBattleManager->GetBattle().phase.GetState() >=
                   TavGamePlay::BattleStates::Patrolling;
    }
    // The outer parentheses make it the argument of whatever function name stands before it, as in
    // Start(...) for Fight and GoOn(...) for the next level.
    static std::string Level(int id)
    {
        return Concat("(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(", id, "))");
    }
    static std::string Fight(int level) { return "require('ui.Battle').Start" + Level(level); }
    /// What lies on the screen, and how many scripts follow the frames.
    static std::string See()
    {
        std::string seen;
        for (const auto& [name, panel] : UIManager::state.InstantiatedPanelDic)
        {
            seen += IsShown(name) ? name + ", " : "";
        }
        // The scripts leave the number in the user data, from where Read can fetch it.
        Run("DataCenterManager.GetInstance():UpdateUserDataByKey('followers', #EachFrame.calls)");
        return seen + Read("followers").Write();
    }
};

TEST_F(ChangeOfPlayer, LeavesNothingOfTheFormerOne)
{
    constexpr const char* beginner = "Nora";
    constexpr const char* master = "Ariane the Elder";
    struct Case
    {
        const char* place;
        const char* player;
        std::string begin;             // a script that leads there
        std::function<bool()> isThere; // then he logs out
    };
    // Only the pointer is kept, so the name has to outlive the case list, as a literal does.
    const auto isOpen = [](const char* panel) { return [panel] { return IsShown(panel); }; };
    // Orders the next fight in the same call that finds the first one running, so the log-out
    // follows right after that order.
    const auto goesOn = []
    {
        if (IsFighting())
        {
            Run("require('ui.Battle').GoOn" + Level(20311));
            return true;
        }
        return false;
    };
    // With an empty script the beginner's own way into the game leads to the place. The master is
    // led there from home.
    const std::vector<Case> cases{
        {"before his first fight", beginner, "", [this] { return connection->IsInGame; }},
        {"while a fight loads", beginner, "", isOpen("LoadingScenePanel")},
        {"in a story", beginner, "", [] { return StoryCommandManager::Instance->IsPlaying; }},
        {"in his first lesson", beginner, "", [] { return IsFighting() && IsShown("GuidePanel"); }},
        {"in a fight", master, Fight(10003), IsFighting},
        {"in a lesson", master, Fight(20901), IsFighting},
        {"in a tale", master, Fight(30001), isOpen("PlotScenePanel")},
        {"in a battle of the server", master, Fight(40001), [] { return BattleTerms::Get().IsShared(); }},
        {"on the way to the next fight", master, Fight(20301), goesOn},
        {"at a level's window", master, "UIManager.ShowUIPanel('MapLevelInfoPanel', true, {10003})",
         isOpen("MapLevelInfoPanel")},
        {"in the cave", master, "UIManager.ShowUIPanel('BigSecretMissionMapPanel', false, {})",
         isOpen("BigSecretMissionMapPanel")},
        {"at a question", master, "UIManager.ShowConfirCancelPanel({'Sure?', function() end})",
         isOpen("ConfirmCancelPanel")},
    };
    Start();
    Enter("Ariane");
    ASSERT_TRUE(StepUntil([this] { return IsHome(); }));
    // The same wait comes before both looks, so that what opens or ends by itself after an entry
    // has gone equally far.
    constexpr int moment = 60; // frames
    Step(moment);
    const std::string usual = See();
    for (const auto& [place, player, begin, isThere] : cases)
    {
        SCOPED_TRACE(place);
        LogOut();
        Enter(player);
        // The beginner isn't awaited at home: his cases are moments on the way, and waiting could
        // pass them by.
        ASSERT_TRUE(StepUntil([&, name = player] { return name == beginner || IsHome(); }));
        Run(begin);
        ASSERT_TRUE(StepUntil(isThere));
        // Not LogOut(), which steps until the log-in panel is shown: the next player has to enter
        // before another frame has run.
        connection->LogoutGame();
        Enter("Ariane");
        ASSERT_TRUE(StepUntil([this] { return IsHome(); }));
        Step(moment);
        EXPECT_EQ(See(), usual);
    }
}

} // namespace ChangeOfPlayerTest
