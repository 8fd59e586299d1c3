/*
 * Lists the level's star rules on the panel and lights the stars that are earned. Configure
 * collects the sprites in the order of the rules, and Refresh pairs them by index with the states
 * that the battle keeps. Show and Hide change only the container's alpha; they do not activate it.
 */
#include "client/hud/StarGoals.h"
#include "client/battle/BattleStars.h"
#include "client/heroes/BattleTerms.h"
#include "client/hud/BattleMainUI.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

void StarGoals::Configure()
{
    const auto& rules = panel.GetTerms().GetLevel().StarRules;
    Engine::Node& container = panel.StarRuleContainer->GetNode();
    container.SetActive(false);
    stars.clear();
    for (size_t i = 0; i < rules.size(); ++i)
    {
        // Nodes are numbered from 1: the rule at index 0 belongs to "star1" and "rule1".
        Engine::Node* star = container.FindChild(Engine::Concat("star", i + 1));
        Engine::Node* text = container.FindChild(Engine::Concat("rule", i + 1));
        const auto rule = StaticConfigManager::GetInstance().Find(
            &StaticConfigManager::GetBattleStarRuleItemByItemID, rules[i]);
        if (star != nullptr && text != nullptr)
        {
            // A rule without a config entry still gets its place in the list, though its star is
            // hidden and its text empty; Refresh relies on the positions.
            stars.emplace_back(star->Get<Engine::Sprite>());
            star->SetActive(rule != nullptr);
            text->Get<Engine::Label>()->SetText(rule ? rule->Desc : "");
        }
    }
    Refresh();
}

void StarGoals::Refresh()
{
    const auto& states = TavGamePlay::BattleStars::Of(panel.GetBattle()).states;
    // Either list may be the shorter one, so only the pairs that exist are touched.
    for (size_t i = 0; i < std::min(states.size(), stars.size()); ++i)
    {
        stars[i]->SetSpriteName(states[i].IsCompleted ? "star_on" : "star_off");
    }
}

void StarGoals::Show()
{
    panel.StarRuleContainer->SetAlpha(1);
}

void StarGoals::Hide()
{
    panel.StarRuleContainer->SetAlpha(0);
}

} // namespace Client
