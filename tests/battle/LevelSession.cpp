/*
 * Drives the game from login through a level and home again, for the tests that derive from it.
 * Levels are started and left through the same scripts that the interface uses, and StepFor then
 * moves the game on until a condition holds. Play builds on StepFor: it turns on automatic
 * fighting and, unless the fight is to be fair, fells the enemies until one of the given panels is
 * shown. Enter has to come before Begin.
 */
#include "tests/battle/LevelSession.h"
#include "client/actors/Actor.h"
#include "client/assets/PoolManager.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/FightSettings.h"
#include "client/records/RecordFields.h"
#include "client/records/SkillRecords.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/story/StoryCommandManager.h"
#include "client/ui/panels/TemplatePanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "tests/support/StepUntil.h"

namespace Testing
{

using Client::Services;
using TavGamePlay::BattleStates;

void LevelSession::Enter()
{
    Start();
    LogIn();
    ASSERT_TRUE(StepUntil([] { return Engine::Scenes::GetActiveName() == "MainScene"; }));
    // The scene has its name before the curtain is gone, so being at home is waited for
    // separately.
    ASSERT_TRUE(StepFor(10, IsAtHome));
}

void LevelSession::Begin(int level, TavGamePlay::BattleModules module)
{
    Run("require('ui.Tales').isWanted = true"); // also of levels that the account has won
    BeginAgain(level, module);
}

void LevelSession::BeginAgain(int level, TavGamePlay::BattleModules module)
{
    // The module is left out of the call unless one was asked for; the script then gets the level
    // alone.
    const std::string other =
        module == TavGamePlay::BattleModules::None ? "" : Engine::Concat(", ", static_cast<int>(module));
    Run(Engine::Concat(
        "require('ui.Battle').Start(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(", level, ")",
        other, ")"));
}

void LevelSession::Leave()
{
    Run("require('ui.Battle').Leave()");
}

bool LevelSession::IsAtHome()
{
    // There may be no curtain yet, which counts as one that is not in the way.
    const auto* const curtain = Client::UIManager::GetUI(Client::PanelName::LoadingScenePanel);
    return Engine::Scenes::GetActiveName() == "MainScene" &&
           (curtain == nullptr || !curtain->GetNode().IsActive());
}

bool LevelSession::IsFighting()
{
    return Services::battleManager->phase.GetState() == BattleStates::CheckPointBattle;
}

// A second is 50 steps, so 60 seconds allow 3000. The condition is asked several times for a step
// and once more at the end, so one that also acts, as Play's does, must bear being repeated.
bool LevelSession::StepFor(float seconds, const std::function<bool()>& isSo)
{
    const auto& story = Client::StoryCommandManager::Instance;
    const auto step = [&]
    {
        // The story is skipped before the step and after the condition was asked, so a test can
        // still wait for a story to begin.
        if (story && story->IsPlaying)
        {
            story->StorySkip(story->GetNode());
        }
        Step();
    };
    for (int left = static_cast<int>(seconds * 50); left > 0 && !isSo(); --left)
    {
        step();
        // Where the server lets the player wait, that counts for nothing.
        Testing::StepUntil(step, [&] { return isSo() || !IsWaiting(); });
    }
    return isSo();
}

bool LevelSession::Play(const std::vector<std::string>& panels, bool isFair)
{
    const auto fight = [&]
    {
        auto& battle = *Services::clientBattleManager;
        Services::battleManager->GetSettings().mode = TavGamePlay::OperationModes::Automatic;
        // A copy is walked through, because a death may change the section's own list.
        for (const auto& enemy : TavGamePlay::ActorList(battle.GetCurrentSectionEnemies()))
        {
            if (IsFighting() && !isFair && IsLiving(enemy) &&
                enemy->GetState() == TavGamePlay::Actor::States::InCheckPointBattle)
            {
                enemy->SetActorToDead();
            }
        }
        return std::ranges::any_of(panels, IsShown);
    };
    return StepFor(400, fight);
}

// The list is taken by value, so that the deaths may change the one it came from.
void LevelSession::Fell(TavGamePlay::ActorList team)
{
    for (const auto& actor : team)
    {
        actor->SetActorToDead();
    }
}

void LevelSession::EmptyPools()
{
    for (const auto& [name, nodes] : Client::PoolManager::GetInstance().GetTemplatePools())
    {
        for (Engine::Node* node : nodes)
        {
            if (node != nullptr) // not destroyed yet
            {
                node->Destroy();
            }
        }
    }
}

void LevelSession::Give(TavGamePlay::Actor& carrier, TavGamePlay::Actor& by, std::vector<double> row)
{
    const auto buff = std::make_shared<Client::BuffItem>();
    buff->ItemID = 1;
    buff->Effects = {std::move(row)};
    buff->Chance = {1, 0, 0, 0};
    // The chance of 1 in the first column and a level of 1 go together with the single row of
    // effects.
    carrier.GetBuffManager()->HandleBuffEffect(Client::SkillEffectTypes::None, buff, by, nullptr, 1,
                                               carrier.GetNode().GetPosition(), 0);
}

Engine::Json LevelSession::TakeResult(const std::string& route)
{
    Engine::Json body;
    for (const auto& request : server.TakeRequests())
    {
        // The last match wins, and null is left if there was none. The dot makes the name a whole
        // one: "battleEnd" doesn't match a route that ends with ".generalbattleEnd".
        body = request.route.ends_with("." + route) ? request.body : body;
    }
    return body;
}

} // namespace Testing
