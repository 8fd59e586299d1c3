/*
 * Drives two bars along one path, one for the escorted actor and one for the team. Configure finds
 * them and hides the container, Show reveals it if there is an escort, and Advance refreshes the
 * values at most ten times a second.
 */
#include "client/hud/EscortProgress.h"
#include "client/actors/special/StratagemActor.h"
#include "client/base/Services.h"
#include "client/battle/ClientBattleManager.h"
#include "client/hud/BattleMainUI.h"
#include "engine/scene/Node.h"
#include "engine/widgets/ProgressBar.h"

namespace Client
{

void EscortProgress::Configure()
{
    const bool hasEscort = Services::clientBattleManager->GetStratagemHeroesCount() > 0;
    const auto findBar = [&](const char* name)
    {
        // The bars are looked up only with an escort. Otherwise both links stay empty, and that is
        // how Show and Refresh know that there is none.
        return hasEscort ? panel.StratagemProgressContainer->FindChild(name)->Get<Engine::ProgressBar>()
                         : nullptr;
    };
    panel.StratagemProgressContainer->SetActive(false);
    escort = findBar("StratagemProgress");
    team = findBar("PlayerProgress");
}

void EscortProgress::Show()
{
    panel.StratagemProgressContainer->SetActive(static_cast<bool>(escort));
    Refresh();
}

void EscortProgress::Advance(float seconds)
{
    constexpr float interval = 0.1f;
    time += seconds;
    if (time >= interval)
    {
        time = 0;
        Refresh();
    }
}

void EscortProgress::Refresh()
{
    const auto& battle = *Services::clientBattleManager;
    if (!escort || battle.Stratagem.empty())
    {
        return;
    }
    const auto* walker = dynamic_cast<TavGamePlay::StratagemActor*>(battle.Stratagem.front().Get());
    const float way = walker != nullptr ? walker->GetTotalDistance() : 0;
    // A missing walker or a path without length leaves the bars alone and avoids a division by
    // zero. With a way of 200, 50 gone and a player distance of -10, they stand at 0.25 and 0.2.
    if (way > 0)
    {
        const float gone = walker->GetThroughtDistance();
        escort->SetValue(gone / way);
        team->SetValue((gone + battle.GetPlayerThroughPathDistance()) / way);
    }
}

} // namespace Client
