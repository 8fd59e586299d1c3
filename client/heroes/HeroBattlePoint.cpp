/*
 * Turns an attribute array into one strength number and previews that number for a changed hero.
 * CalculateBattlePoint is the formula; most previews swap one member for the length of a scope,
 * refill FutureAttributes through RefreshFutureAttributes and leave the result for
 * GetFutureBattlePoint. They all share FutureAttributes and isCalculateNextStar, so a preview must
 * be read before the next one overwrites it.
 */
#include "client/config/GlobalSetting.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/records/HeroRecords.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Restore.h"
#include "engine/core/Rounding.h"

namespace Client
{

using Engine::Restore;

int Hero::CalculateBattlePoint(const AttributeArray& values, bool isNextStar) const
{
    // A chance of 1 or more would divide by nothing, and a negative base has no root.
    const auto divisor = [](float value) { return std::max(value, 0.001f); };
    const auto a = [&values](int index) { return values[static_cast<size_t>(index)]; };
    const auto& settings = TavAux::GlobalSetting::GetInstance();
    const float k = settings.BattlePointAdjustMod;
    const auto& m = settings.BattlePointAttrMod;

    // With a(17) = 0.2 and a(19) = 2 the middle factor is (2 - 1) * 0.2 + 1 = 1.2; with a(17) = 0
    // it is 1.
    const float offence = (a(1) + a(2)) / divisor(JobSkillActionDuration + Item->AttackInterval) *
                          (a(20) + 1) * ((a(19) - 1) * a(17) + 1) * a(13) * ((a(23) + 1) + a(24));
    const float defence = a(5) * ((a(3) + a(4)) * 0.5f * settings.ArmorClassMod1 + 1) / divisor(1 - a(14)) *
                              (a(25) + 1) / divisor(1 - a(21)) +
                          a(16) * a(15);
    const float strength = std::pow(std::max(offence, 0.0f), k) * std::pow(std::max(defence, 0.0f), k) +
                           a(22) * m[0] + a(31) * m[1] + (a(26) + a(27)) * m[2] + (a(28) + a(29)) * m[3] +
                           a(18) * m[4];
    float skillSum = 0;
    for (const auto& [id, skill] : Skills)
    {
        if (isNextStar ? skill->IsUnlockByNextStarLeve() : skill->IsUnlock())
        {
            skillSum += skill->GetBattlePoint();
        }
    }
    return Engine::RoundToInt(strength + talentBattlePoint + skillSum);
}

int Hero::GetBattlePoint() const
{
    // For the player's own hero the stored number counts, whatever Attributes holds now.
    return isMyHero ? battlePoint : CalculateBattlePoint(Attributes, false);
}

int Hero::GetFutureBattlePoint() const
{
    return CalculateBattlePoint(FutureAttributes, isCalculateNextStar);
}

int Hero::GetBaseBattlePoint()
{
    // While isMyHero is false, GetPanelTeamAttribute gives 0, which keeps the team's share out of
    // the refresh.
    const Restore withoutTeam(isMyHero, false);
    RefreshFutureAttributes();
    return GetFutureBattlePoint();
}

int Hero::GetHolyStoneBattlePoint()
{
    {
        const Restore withoutStones(needHolyStoneAttr, false);
        RefreshFutureAttributes();
    }
    // What the stones are worth is the difference: 5200 with them and 4700 without give 500. The
    // subtraction is done in 64 bits so that it cannot overflow.
    return Engine::Saturate<int>(int64_t(GetBattlePoint()) - GetFutureBattlePoint());
}

int Hero::GetBattlePointForAlliance()
{
    float attack = 0;
    float health = 0;
    const auto formation = DataCenterManager::GetInstance().GetUserDataByKey("user_formation&&d1&&heros");
    for (const auto& id : formation.Items())
    {
        const auto hero = InstanceDataManager::GetInstance().GetHeroByInstanceID(id.AsInt());
        if (!hero)
        {
            throw std::out_of_range(
                Engine::Concat("the formation names hero ", id.AsInt(), ", whom nobody has"));
        }
        // Dividing by the member's own factor undoes its weighting: 300 at a factor of 1.5 counts
        // as 200, of which a hero with a factor of 0.5 gets 100. A factor of 0 adds nothing and
        // must not divide.
        if (const float mod = hero->GetTeamAttributesMod(1); mod != 0)
        {
            attack += hero->GetAttackDamage() / mod;
        }
        if (const float mod = hero->GetTeamAttributesMod(2); mod != 0)
        {
            attack += hero->GetAbilityPower() / mod;
        }
        if (const float mod = hero->GetTeamAttributesMod(5); mod != 0)
        {
            health += hero->GetMaxHP() / mod * GetTeamAttributesMod(5);
        }
    }
    // The refresh comes before the additions, since it fills the array anew.
    RefreshFutureAttributes();
    FutureAttributes[1] += attack * GetTeamAttributesMod(1);
    FutureAttributes[2] += attack * GetTeamAttributesMod(2);
    FutureAttributes[5] += health;
    return GetFutureBattlePoint();
}

void Hero::CalculateNextLevelAttributes(int currentLevel)
{
    const Restore atLevel(Level, currentLevel);
    RefreshFutureAttributes();
}

void Hero::CalculateNextStarAttributes(int starItemId)
{
    const Restore atStar(Item, StaticConfigManager::GetInstance().GetHeroItemByItemID(starItemId));
    RefreshFutureAttributes();
    // Set last, because RefreshFutureAttributes clears the flag.
    isCalculateNextStar = true;
}

void Hero::CalculateNextQualityAttributes(int qualityId)
{
    const auto step = StaticConfigManager::GetInstance().GetHeroUpgradeItemByItemID(qualityId);
    // CalculateQualityAttributes writes to the hero's real layer, so that layer is put back when
    // the scope ends.
    const Restore atQuality(QualityAttributes, AttributeArray());
    CalculateQualityAttributes(*step);
    RefreshFutureAttributes();
}

} // namespace Client
