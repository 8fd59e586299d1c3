#include "client/hud/SectionCount.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BossCircle.h"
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
    label = panel.BattleInfoContainer->FindChild("sectionLabel")->Get<UIRichLabel>();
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

void SectionCount::Show()
{
    const bool hasBoss = bool(TavGamePlay::BossCircle::Of(panel.GetBattle()).boss);
    const bool isEndless = panel.GetTerms().Is(BattleModules::PVE_ENDLESS_CHALLENGE);
    panel.BattleInfoContainer->SetActive(!hasBoss || isEndless);
    if (hasBoss && isEndless) // the boss has his own clock
    {
        panel.BattleInfoContainer->FindChild("leftTimeLabel")->Get<Engine::Label>()->SetAlpha(0);
        Engine::Node& node = label->GetNode();
        node.SetLocalPosition({node.GetLocalPosition().x, 0, node.GetLocalPosition().z});
    }
}

} // namespace Client
