#include "client/hud/SectionCount.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/config/DescriptionFormatter.h"
#include "client/heroes/BattleTerms.h"
#include "client/hud/BattleMainUI.h"
#include "client/ui/labels/UIRichLabel.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"

namespace Client
{

using TavGamePlay::BattleModules;

void SectionCount::Configure()
{
    if (!label) // it may be shown again, and moved by then
    {
        label = panel.BattleInfoContainer->FindChild("sectionLabel")->Get<UIRichLabel>();
        height = label->GetNode().GetLocalPosition().y;
    }
    Refresh(1);
}

void SectionCount::Refresh(int section)
{
    const auto& texts = DescriptionFormatter::GetInstance();
    label->SetText(
        panel.GetTerms().Is(BattleModules::PVE_ENDLESS_CHALLENGE)
            ? texts.DescFormat("ui_battleMainUI_level", Services::battleManager->GetEndlessChallengeRound())
            : texts.DescFormat("ui_battleMainUI_wave", section,
                               Services::clientBattleManager->GetBattleSectionsCount()));
}

/// A boss has a clock of his own, and the player needs one from the first step on.
void SectionCount::Show()
{
    const bool isBossShown = panel.BossInfoContainer->IsActive();
    const bool isEndless = panel.GetTerms().Is(BattleModules::PVE_ENDLESS_CHALLENGE);
    panel.BattleInfoContainer->SetActive(!isBossShown || isEndless);
    panel.BattleInfoContainer->FindChild("leftTimeLabel")
        ->Get<Engine::Label>()
        ->SetAlpha(isBossShown ? 0 : 1);
    Engine::Node& node = label->GetNode();
    node.SetLocalPosition({node.GetLocalPosition().x, isBossShown ? 0 : height, node.GetLocalPosition().z});
}

} // namespace Client
