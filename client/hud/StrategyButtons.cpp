/*
 * Offers the choice between a team that moves together and one that spreads out, with a wait
 * before each choice. Show starts the wait, Advance fills it frame by frame, and Choose works only
 * once it is full, then empties it again. Configure must run first, as it looks up the nodes that
 * the others use.
 */
#include "client/hud/StrategyButtons.h"
#include "client/actors/ActorEnums.h"
#include "client/battle/CirclingTeam.h"
#include "client/hud/BattleMainUI.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

namespace
{

constexpr float RegroupTime = 2;

} // namespace

void StrategyButtons::Configure()
{
    const Engine::Node& container = panel.StrategyBtnContainer->GetNode();
    Hide();
    together = container.FindChild("togetherBtn");
    separate = container.FindChild("separateBtn");
    cover = container.FindChild("cover")->Get<Engine::Sprite>();
    together->SetActive(true); // each fight begins with the team apart
    separate->SetActive(false);
    time = 0;
    isReady = isShown = false;
}

void StrategyButtons::Show()
{
    isShown = true;
    panel.StrategyBtnContainer->SetAlpha(1);
}

void StrategyButtons::Hide() const
{
    // Leaves isShown as it is, so a wait under way goes on filling unseen.
    panel.StrategyBtnContainer->SetAlpha(0);
}

void StrategyButtons::Advance(float seconds)
{
    if (isShown && !isReady)
    {
        time = std::min(time + seconds, RegroupTime);
        // The cover shrinks as time passes: after 0.5 of the 2 seconds it still fills 0.75.
        cover->SetFillAmount(1 - time / RegroupTime);
        isReady = time >= RegroupTime;
    }
}

void StrategyButtons::Choose(bool isTogether)
{
    using TavGamePlay::StrategyMovingModes;
    if (!isReady)
    {
        return;
    }
    isReady = false;
    time = 0;
    cover->SetFillAmount(1);
    // Only the button for the other choice stays: after Choose(true) that is the one to separate.
    together->SetActive(!isTogether);
    separate->SetActive(isTogether);
    TavGamePlay::CirclingTeam::Of(panel.GetBattle())
        .Regroup(isTogether ? StrategyMovingModes::Together : StrategyMovingModes::Separation);
}

} // namespace Client
