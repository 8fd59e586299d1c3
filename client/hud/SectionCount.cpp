/*
 * Writes the wave or the round into a label of the battle panel and decides whether it is seen
 * beside the clock. Configure has to run first, as it finds the label that Refresh and Show use
 * unchecked. Show may be called again as bosses come and go, since it sets visibility, alpha and
 * position anew each time.
 */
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

/// A boss has a clock of his own; the round of a challenge without end stands in its place.
void SectionCount::Show()
{
    const bool hasBoss = bool(TavGamePlay::BossCircle::Of(panel.GetBattle()).boss);
    const bool isEndless = panel.GetTerms().Is(BattleModules::PVE_ENDLESS_CHALLENGE);
    const bool isAlone = hasBoss && isEndless;
    // Without a boss the container shows with the time. With one it is hidden, except in an
    // endless challenge, where the round alone stays, at y 0 with the time faded out.
    panel.BattleInfoContainer->SetActive(!hasBoss || isEndless);
    panel.BattleInfoContainer->FindChild("leftTimeLabel")->Get<Engine::Label>()->SetAlpha(isAlone ? 0 : 1);
    Engine::Node& node = label->GetNode();
    node.SetLocalPosition({node.GetLocalPosition().x, isAlone ? 0 : height, node.GetLocalPosition().z});
}

} // namespace Client
