/*
 * Runs the displays that depend on the kind of battle: two formation buttons with a common waiting
 * time, the progress of an escort, the damage to a world boss and the quality of the connection.
 * ConfigSideDisplays has to run first, since it finds the nodes and resets most of the state the
 * refresh methods read. Each refresh method checks for itself whether its display applies and
 * otherwise leaves the widgets alone. The formation and escort displays gather time from call to
 * call, while damage and ping are read afresh.
 */
#include "client/actors/Actor.h"
#include "client/actors/special/StratagemActor.h"
#include "client/base/Services.h"
#include "client/battle/CirclingTeam.h"
#include "client/battle/ClientBattleManager.h"
#include "client/config/DescriptionFormatter.h"
#include "client/heroes/BattleTerms.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/HudColors.h"
#include "client/ui/DeviceStatusMonitor.h"
#include "engine/core/Numbers.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/Sprite.h"

/// What only some battles show: the team's formation, an escort, damage to a world boss, the connection.
namespace Client
{

using TavGamePlay::CirclingTeam;
using TavGamePlay::StrategyMovingModes;

namespace
{

// Seconds between two changes of formation; the cover empties over the same span.
constexpr float StrategyInterval = 2;

} // namespace

void BattleMainUI::ConfigSideDisplays()
{
    const Node& strategies = StrategyBtnContainer->GetNode();
    StrategyBtnContainer->SetAlpha(0);
    togetherButton = strategies.FindChild("togetherBtn");
    separationButton = strategies.FindChild("separateBtn");
    strategyCover = strategies.FindChild("cover")->Get<Engine::Sprite>();
    Engine::EventListener::Get(*togetherButton).onClick.Set<&BattleMainUI::OnTogetherButtonClicked>(*this);
    Engine::EventListener::Get(*separationButton)
        .onClick.Set<&BattleMainUI::OnSeparationButtonClicked>(*this);
    // The buttons don't start ready: even the first choice has to wait out the whole interval.
    strategyTime = 0;
    isStrategyReady = false;

    const bool hasEscort = Services::clientBattleManager->GetStratagemHeroesCount() > 0;
    // Without an escort both bars stay null, and RefreshEscortProgress takes a null escortProgress
    // as the sign to do nothing.
    const auto findBar = [&](const char* name)
    { return hasEscort ? StratagemProgressContainer->FindChild(name)->Get<Engine::ProgressBar>() : nullptr; };
    StratagemProgressContainer->SetActive(false);
    escortProgress = findBar("StratagemProgress");
    playerProgress = findBar("PlayerProgress");

    isWorldBoss = false;
    WorldBossContainer->SetActive(false);
    worldBossDamage = WorldBossContainer->FindChild("Damage")->Get<Engine::Label>();
    WorldBossContainer->FindChild("DamageDesc")
        ->Get<Engine::Label>()
        ->SetText(DescriptionFormatter::GetInstance().DescFormat("ui_battleUI_totalDamage"));

    energyBalls.Init(EnergyBallContainer.Get(), EnergyBallGrid.Get(), EnergyBallTip.Get());
    // The same test as in RefreshNetworkSignal, so the signal is updated just in those battles
    // where it is switched on here.
    const bool isShared = BattleTerms::Of(GetBattle()).type == TavGamePlay::BattleTypes::MPVE;
    NetworkSignal->GetNode().SetActive(isShared);
    NetworkPing->GetNode().SetActive(isShared);
    RefreshNetworkSignal();
}

void BattleMainUI::SwitchStrategy(bool isTogether)
{
    // A press during the wait is dropped, not kept for later. An accepted one starts the wait anew
    // and leaves only the button of the other formation active, so the next press can only switch
    // back.
    if (!isStrategyReady)
    {
        return;
    }
    isStrategyReady = false;
    strategyTime = 0;
    strategyCover->SetFillAmount(1);
    togetherButton->SetActive(!isTogether);
    separationButton->SetActive(isTogether);
    CirclingTeam::Of(GetBattle())
        .Regroup(isTogether ? StrategyMovingModes::Together : StrategyMovingModes::Separation);
}

void BattleMainUI::RefreshStrategyButtons(float seconds)
{
    if (areStrategiesShown && !isStrategyReady)
    {
        // Time counts only while the buttons are shown. After 0.5 of the 2 seconds the cover is at
        // 0.75; the minimum keeps a long frame from pushing the fill below 0.
        strategyTime = std::min(strategyTime + seconds, StrategyInterval);
        strategyCover->SetFillAmount(1 - strategyTime / StrategyInterval);
        isStrategyReady = strategyTime >= StrategyInterval;
    }
}

void BattleMainUI::RefreshEscortProgress()
{
    escortTime += Engine::Time::Delta();
    // Limits the work to about ten times a second. The time goes on gathering while there is
    // nothing to show, so an escort that appears later is usually drawn at the next call.
    if (!escortProgress || escortTime < 0.1f || Services::clientBattleManager->Stratagem.empty())
    {
        return;
    }
    escortTime = 0;
    const auto& client = *Services::clientBattleManager;
    // Only the first entry is followed. If it is another kind of actor the cast gives null and the
    // way becomes 0, and the test below then skips the bars and the division.
    const auto* escort = dynamic_cast<TavGamePlay::StratagemActor*>(client.Stratagem.front().Get());
    const float way = escort != nullptr ? escort->GetTotalDistance() : 0;
    if (way > 0)
    {
        const float gone = escort->GetThroughtDistance();
        escortProgress->SetValue(gone / way);
        // The player's distance is added to the escort's, so this bar is relative to the escort.
        // With a way of 200, 50 gone and 20 for the player, the bars stand at 0.25 and 0.35.
        playerProgress->SetValue((gone + client.GetPlayerThroughPathDistance()) / way);
    }
}

void BattleMainUI::RefreshWorldBossDamage() const
{
    if (isWorldBoss)
    {
        worldBossDamage->SetText(Engine::ToText(BattleTerms::Of(GetBattle()).GetTeamDamage()));
    }
}

void BattleMainUI::RefreshNetworkSignal() const
{
    if (BattleTerms::Of(GetBattle()).type != TavGamePlay::BattleTypes::MPVE)
    {
        return;
    }
    const auto* monitor = Engine::Node::FindComponent<TavAux::DeviceStatusMonitor>();
    // Without a monitor, or with a negative reading, the ping counts as 0 and shows as the best
    // connection.
    const int ping = monitor != nullptr ? std::max(monitor->PingValue, 0) : 0;
    // Up to 100 is the best step, 101 to 300 the middle one, and anything above that the worst.
    // The text follows the last limit too: 300 reads "300ms", but 301 already reads "500ms".
    NetworkSignal->SetSpriteName(ping > 300 ? PingName1 : ping > 100 ? PingName2 : PingName3);
    NetworkPing->SetColor(ping > 300 ? HudColors::Red : ping > 100 ? HudColors::Yellow : HudColors::Green);
    NetworkPing->SetText(Engine::Concat(ping > 300 ? 500 : ping, "ms"));
}

} // namespace Client
