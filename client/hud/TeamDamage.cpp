/*
 * Shows the team's total damage in battles against a world boss. Configure hides the container and
 * finds the label, so it must precede Refresh; Show activates the container for that kind of
 * battle only.
 */
#include "client/hud/TeamDamage.h"
#include "client/config/DescriptionFormatter.h"
#include "client/heroes/BattleTerms.h"
#include "client/hud/BattleMainUI.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"

namespace Client
{

void TeamDamage::Configure()
{
    Engine::Node& container = *panel.WorldBossContainer;
    container.SetActive(false);
    number = container.FindChild("Damage")->Get<Engine::Label>();
    container.FindChild("DamageDesc")
        ->Get<Engine::Label>()
        ->SetText(DescriptionFormatter::GetInstance().DescFormat("ui_battleUI_totalDamage"));
}

void TeamDamage::Show() const
{
    panel.WorldBossContainer->SetActive(panel.GetTerms().Is(TavGamePlay::BattleModules::PVE_World_Boss));
}

void TeamDamage::Refresh() const
{
    // The container's own state serves as the flag: in other battles it stays inactive, and no
    // text is made.
    if (panel.WorldBossContainer->IsActive())
    {
        number->SetText(Engine::ToText(panel.GetTerms().GetTeamDamage()));
    }
}

} // namespace Client
