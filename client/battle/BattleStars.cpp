#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/Hero.h"
#include "client/hud/BattleMainUI.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"

namespace TavGamePlay
{

using Client::Services;
using Rules = Client::BattleStarRuleTypes;

namespace
{

/// Earned until too much has happened.
bool IsLimit(Rules rule)
{
    return rule >= Rules::Time_Limited && rule <= Rules::Thief_Escape_Count_Limited;
}

/// Whether the star changed.
bool CheckBossHp(BattleStarLevelState& star, const Actor* boss)
{
    if (boss == nullptr || !boss->Hero)
    {
        return false;
    }
    const float left = boss->Hero->GetHP() / boss->Hero->GetMaxHP() * 100;
    const bool wasBelow = std::exchange(star.Progress, left) <= star.TotalCount;
    star.IsCompleted = left <= star.TotalCount;
    return star.IsCompleted != wasBelow;
}

} // namespace

void BattleManager::InitBattleStarLevel()
{
    const auto& rules = GetLevel().StarRules;
    if (rules.empty())
    {
        return;
    }
    std::vector<BattleStarLevelState> stars;
    for (const int id : rules)
    {
        const auto rule = Client::StaticConfigManager::GetInstance().GetBattleStarRuleItemByItemID(id);
        BattleStarLevelState star{
            .RuleType = rule->Type, .TotalCount = rule->RuleValue, .IsCompleted = IsLimit(rule->Type)};
        if (rule->Type == Rules::Time_Limited)
        {
            star.TotalCount = 1;
            running.starRuleLeftTime = rule->RuleValue;
        }
        else if (rule->Type == Rules::Boss_HP_Limited)
        {
            star.Progress = 100;
        }
        stars.push_back(star);
    }
    CurrentBattleStar = std::move(stars);
}

void BattleManager::RefreshBattleStarByRuleType(Rules ruleType)
{
    bool hasChanged = false;
    for (BattleStarLevelState& star : CurrentBattleStar)
    {
        if (star.RuleType != ruleType)
        {
            continue;
        }
        if (ruleType == Rules::Boss_HP_Limited)
        {
            hasChanged |= CheckBossHp(star, CurrentBossActor.Get());
        }
        else if (ruleType == Rules::MissionComplete)
        {
            star.IsCompleted = hasChanged = true;
        }
        else if (++star.Progress >= star.TotalCount)
        {
            star.IsCompleted = false;
            hasChanged = true;
        }
    }
    Client::BattleMainUI* const ui = hasChanged ? GetBattleUI() : nullptr;
    if (ui != nullptr)
    {
        ui->RefreshBattleStar();
    }
}

int BattleManager::GetBattleStarLevel(bool ignoreResult) const
{
    if (!ignoreResult && Services::clientBattleManager->GetBattleStatus() == BattleStatus::Lose)
    {
        return 0;
    }
    int level = 0;
    for (size_t i = 0; i < CurrentBattleStar.size(); ++i)
    {
        level |= CurrentBattleStar[i].IsCompleted ? 1 << i : 0;
    }
    return level;
}

void BattleManager::SubtractBattleSurvivalScore(float score)
{
    running.survivalScore -= score;
    if (running.survivalScore <= 0)
    {
        Services::clientBattleManager->SetCurrentBattleStatus(BattleStatus::Lose);
        Services::clientBattleManager->MissionAccomplished(false);
    }
}

} // namespace TavGamePlay
