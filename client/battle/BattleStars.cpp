/*
 * Turns the level's star rules into states and moves these on as the fight reports events. Begin
 * makes one state for each rule, in the level's order; Count then advances those of the rule that
 * is named, and tells the battle when a star may look different. CheckTime feeds the clock into
 * the same path as a single event, and GetLevel packs the result into bits.
 */
#include "client/battle/BattleStars.h"
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/battle/BattleNews.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"

namespace TavGamePlay
{

using Client::Services;
using Rules = Client::BattleStarRuleTypes;

namespace
{

/// Whether the star changed.
bool CheckBossHp(BattleStarLevelState& star, const Actor* boss)
{
    if (boss == nullptr || !boss->Hero)
    {
        return false;
    }
    const float left = boss->Hero->GetHPShare() * 100;
    // The old share is compared before it is lost, so only a crossing counts as a change. With a
    // TotalCount of 30, going from 45 to 25 earns the star, and healing back to 45 takes it away
    // again.
    const bool wasBelow = std::exchange(star.Progress, left) <= star.TotalCount;
    star.IsCompleted = left <= star.TotalCount;
    return star.IsCompleted != wasBelow;
}

} // namespace

void BattleStars::Begin()
{
    const auto& rules = Client::BattleTerms::Of(battle).GetLevel().StarRules;
    if (rules.empty())
    {
        return;
    }
    std::vector<BattleStarLevelState> stars;
    for (const int id : rules)
    {
        using Records = Client::StaticConfigManager;
        const auto rule = Records::GetInstance().Find(&Records::GetBattleStarRuleItemByItemID, id);
        if (!rule)
        {
            stars.emplace_back(); // nobody earns it, and the others keep their places
            continue;
        }
        // A star that is a limit starts as earned and can only be lost by its events.
        BattleStarLevelState star{
            .RuleType = rule->Type, .TotalCount = rule->RuleValue, .IsCompleted = IsLimit(rule->Type)};
        if (rule->Type == Rules::Time_Limited)
        {
            // RuleValue is a time here and goes to neededTime. One event, sent by CheckTime, is
            // then enough to decide the star.
            star.TotalCount = 1;
            neededTime = rule->RuleValue;
        }
        else if (rule->Type == Rules::Boss_HP_Limited)
        {
            star.Progress = 100;
        }
        stars.push_back(star);
    }
    states = std::move(stars);
}

void BattleStars::Restart()
{
    neededTime = 0;
    score = 100;
}

void BattleStars::CheckTime(float left)
{
    if (neededTime > 0 && left < neededTime)
    {
        // Cleared first, so that the time is counted once and not at each later check.
        neededTime = 0;
        Count(Rules::Time_Limited);
    }
}

void BattleStars::Count(Rules rule)
{
    bool hasChanged = false;
    for (BattleStarLevelState& star : states)
    {
        if (star.RuleType != rule)
        {
            continue;
        }
        if (rule == Rules::Boss_HP_Limited)
        {
            // Health is read anew instead of being counted, so this star can change in both
            // directions.
            hasChanged |= CheckBossHp(star, BossCircle::Of(battle).boss.Get());
        }
        else if (rule == Rules::MissionComplete || ++star.Progress >= star.TotalCount)
        {
            star.IsCompleted = !IsLimit(rule);
            hasChanged = true;
        }
    }
    if (hasChanged)
    {
        Tell(battle, News::StarsChanged{});
    }
}

int BattleStars::GetLevel(bool ignoreResult) const
{
    if (!ignoreResult && Services::clientBattleManager->GetBattleStatus() == BattleStatus::Lose)
    {
        return 0;
    }
    int level = 0;
    for (size_t i = 0; i < states.size(); ++i)
    {
        // The place in the list is the bit: with the first and third star earned the level is 1 +
        // 4 = 5.
        level |= states[i].IsCompleted ? 1 << i : 0;
    }
    return level;
}

void BattleStars::SubtractScore(float value)
{
    score -= value;
    if (score <= 0)
    {
        Services::clientBattleManager->Lose();
    }
}

} // namespace TavGamePlay
