/*
 * Sums up the bonuses that each side brings into a battle. CalculateBattleTeamAttributes picks the
 * rule of the battle's mode, which adds to the shared team arrays, and then saves both arrays in
 * atStart for a replay. Because the rules add, the sums must be cleared by ClearBattleData before
 * a new battle. CalculateMapLevelAttributes compares the team's battle points with the level's,
 * and CalculateNPCAttributeBonus derives its numbers from heroes that already have their starting
 * attributes.
 */
#include "client/base/Services.h"
#include "client/config/GlobalSetting.h"
#include "client/heroes/BattleTerms.h"
#include "client/playerdata/BattleAttributeManager.h"
#include "client/playerdata/ForEachOwned.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/playerdata/Player.h"
#include "client/records/BattleTypes.h"
#include "client/records/BonusRecords.h"
#include "client/records/ChallengeRecords.h"
#include "client/records/HeroRecords.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/RecordFields.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Rounding.h"

// What one side of a battle gets: computed when the battle is prepared, before its heroes are made.

namespace Client
{

using Engine::Json;
using TavAux::GlobalSetting;
using TavGamePlay::BattleModules;

namespace
{

// An attribute that this build doesn't know costs the fight its bonus, and nothing else.
constexpr auto where = "bonus of a battle";

void Raise(AttributeArray& side, float attribute, float by)
{
    // Only the attribute's lookup and the addition are guarded. Callers read their rows before the
    // call, so a row that is too short throws outside the guard.
    Engine::Guard(where, [&] { side[AttributeIndex(attribute)] += by; });
}

template <class Bonus> void RaiseAll(AttributeArray& side, const Bonus& bonus)
{
    Engine::Guard(where, [&] { AddAttributes(side, bonus); });
}

/// An empty record where nothing was chosen, or an id that this build doesn't know: the fight goes on without
/// what it would give.
template <class T> T FindOrEmpty(std::shared_ptr<const T> (StaticConfigManager::*get)(int), const Json& id)
{
    const auto found = StaticConfigManager::GetInstance().FindChosen(get, id.AsInt());
    return found ? *found : T();
}

float Median(float a, float b, float c)
{
    // Serves as a clamp that doesn't care which bound is larger or in what order the three come:
    // 5, 1 and 3 give 3.
    const auto [low, high] = std::minmax(a, b);
    return high < c ? high : std::max(low, c);
}

} // namespace

void BattleAttributeManager::ClearBattleData(bool isPlayAgain)
{
    // A replay gets back the arrays as they were after the mode's bonuses, so adding those again
    // would count them twice. The enemy skills and map level percentages are left standing.
    if (isPlayAgain)
    {
        PlayerTeamAttributes = atStart.player;
        EnemyTeamAttributes = atStart.enemy;
    }
    else
    {
        EnemyTeamSkills.clear();
        PlayerTeamAttributes = {};
        EnemyTeamAttributes = {};
        MapLevelDebuffAttackPercent = 0;
        MapLevelDebuffHpPercent = 0;
        MapLevelEnemyDebuffAttackPercent = 0;
        MapLevelEnemyDebuffAbilityPercent = 0;
        MapLevelEnemyDebuffHpPercent = 0;
    }
}

void BattleAttributeManager::CalculateBattleTeamAttributes()
{
    const auto& battle = BattleTerms::Get();
    // At most one rule runs, and this test comes before those for single modes. A battle that
    // matches none keeps its arrays unchanged.
    if (battle.KeepsFighters())
    {
        CalculateCrusadeTeamAttributes();
    }
    else if (battle.Is(BattleModules::PVE_Training))
    {
        AddAttributes(PlayerTeamAttributes, TrainingTeamAttributes);
    }
    else if (battle.Is(BattleModules::PVE_BIG_SECRET))
    {
        CalculateSecretTeamAttributes();
    }
    else if (battle.Is(BattleModules::PVE_UltimateChallenge))
    {
        CalculateRaceBattleTeamAttributes();
    }
    else if (battle.Is(BattleModules::PVE_World_Boss))
    {
        CalculateWorldBossTeamAttributes();
    }
    // Taken last, so that the copy includes the mode's bonuses.
    atStart = {PlayerTeamAttributes, EnemyTeamAttributes};
}

void BattleAttributeManager::CalculateCrusadeTeamAttributes()
{
    const auto addMagic = [this](const std::string& id, const Json& level)
    {
        const auto magic =
            StaticConfigManager::GetInstance().GetCrusadeMagicItemByItemId(Engine::ParseInt(id).value_or(-1));
        // Level 1 gives the plain amount, and each further level adds the row's fourth number, if
        // it has one. The row {1, attribute, 10, 2} at level 3 gives the player's side 10 + 2 * 2
        // = 14; a first number other than 1 means the enemy's.
        const float growth = static_cast<float>(level.AsInt()) - 1;
        for (const auto& row : magic->Effect)
        {
            AttributeArray& side = Engine::ToInt(row.at(0)) == 1 ? PlayerTeamAttributes : EnemyTeamAttributes;
            Raise(side, row.at(1), row.at(2) + growth * (row.size() > 3 ? row[3] : 0));
        }
    };
    ForEachOwned("crusadeData&&buffs", addMagic);
    // Added for each battle that comes here, while the floor's bonuses below belong to
    // PVE_Crusade_Hero alone.
    MapLevelDebuffHpPercent += GlobalSetting::GetValueByName("crusadePlayerMaxHpBonus");
    if (!BattleTerms::Get().Is(BattleModules::PVE_Crusade_Hero))
    {
        return;
    }
    const auto floor =
        FindOrEmpty(&StaticConfigManager::GetCrusadeFloorItemByItemId, GetOwned("crusadeData&&currLevel"));
    // These go into percentages of their own and not into EnemyTeamAttributes, so atStart doesn't
    // hold them. Attributes other than the three are passed over.
    for (const auto& [key, value] : floor.Bonus)
    {
        switch (static_cast<HeroAttributes>(Engine::ParseInt(key).value_or(0)))
        {
        case HeroAttributes::AttackDamagePercent:
            MapLevelEnemyDebuffAttackPercent += value;
            break;
        case HeroAttributes::AbilityPowerPercent:
            MapLevelEnemyDebuffAbilityPercent += value;
            break;
        case HeroAttributes::MaxHPPercent:
            MapLevelEnemyDebuffHpPercent += value;
            break;
        default:
            break;
        }
    }
}

void BattleAttributeManager::CalculateSecretTeamAttributes()
{
    constexpr int everywhere = 501;
    // Two auras add up: the normal one of floor record 1, and the one that applies whatever that
    // record says.
    DoSecretAttributesJob(FindOrEmpty(&StaticConfigManager::GetSecretFloorItemByItemId, 1).NormalAuraId);
    DoSecretAttributesJob(everywhere);
}

void BattleAttributeManager::DoSecretAttributesJob(int auraId)
{
    if (auraId == 0)
    {
        return;
    }
    const auto aura = FindOrEmpty(&StaticConfigManager::GetDifficultyAuraItemByItemId, auraId);
    for (const auto& row : aura.Effect)
    {
        // The type decides how a row is read. For type 1 it is an attribute and an amount for the
        // enemy. For type 2 it is a list of skill ids: {11, 12} with EffectTargetType 3 appends
        // both to the skills under 3. Appending twice would list them twice.
        if (aura.Type == 1)
        {
            Raise(EnemyTeamAttributes, row.at(0), row.at(1));
        }
        else if (aura.Type == 2)
        {
            std::ranges::transform(row, std::back_inserter(GetOrAdd(EnemyTeamSkills, aura.EffectTargetType)),
                                   [](float id) { return Engine::ToInt(id); });
        }
    }
}

float BattleAttributeManager::GetTimingSpeed()
{
    constexpr int slowsTheClock = 1;
    const bool isRace = BattleTerms::Get().Is(BattleModules::PVE_UltimateChallenge);
    // The buff is looked up only in a race. Its Type has one value, so a buff that halves the
    // speed here raises no attributes in CalculateRaceBattleTeamAttributes.
    return isRace && FindOrEmpty(&StaticConfigManager::GetRaceBuffItemByItemID,
                                 GetOwned("RaceChallengeData&&buff"))
                             .Type == slowsTheClock
               ? 0.5f
               : 1;
}

void BattleAttributeManager::CalculateRaceBattleTeamAttributes()
{
    constexpr int raisesAttributes = 3;
    const auto buff =
        FindOrEmpty(&StaticConfigManager::GetRaceBuffItemByItemID, GetOwned("RaceChallengeData&&buff"));
    if (buff.Type == raisesAttributes)
    {
        RaiseAll(PlayerTeamAttributes, buff.Attr);
    }
    const auto mission = FindOrEmpty(&StaticConfigManager::GetRaceExtraAttrItemByItemID,
                                     GetOwned("RaceChallengeData&&mission"));
    // The mission strengthens the enemy whatever buff the player chose.
    RaiseAll(EnemyTeamAttributes, mission.Attrs);
}

void BattleAttributeManager::CalculateWorldBossTeamAttributes()
{
    constexpr int worldBossRow = 5;
    const auto& heroes = InstanceDataManager::GetInstance().AllHeros;
    for (const Json& id : GetOwned("WorldBossData&&recommendHeros").Items())
    {
        const auto recommended = FindOrEmpty(&StaticConfigManager::GetRecommendHeroItemByItemID, id);
        // It is enough that the hero is in AllHeros; whether he is in the team plays no part.
        if (FindKey(heroes, recommended.CID) == nullptr)
        {
            continue;
        }
        for (const auto& row : recommended.Effects)
        {
            // A row's first number says which kind of battle it is for: {5, attribute, 20} adds
            // 20, {4, attribute, 20} nothing.
            if (row.at(0) == worldBossRow)
            {
                Raise(PlayerTeamAttributes, row.at(1), row.at(2));
            }
        }
    }
}

void BattleAttributeManager::CalculateMapLevelAttributes()
{
    const auto& battle = BattleTerms::Get();
    const auto& p = battle.GetLevel().BattlePointParameters;
    float team = 0;
    if (Services::player)
    {
        for (const int id : Services::player->PlayerTeamIds)
        {
            const auto hero = InstanceDataManager::GetInstance().GetHeroByInstanceID(id);
            team += hero ? static_cast<float>(hero->GetBattlePoint()) : 0;
        }
    }
    // An empty team has to leave here, since the ratio below divides by its points.
    if (p.size() < 2 || team == 0)
    {
        return;
    }
    // This mode sets both percentages to 0, dropping what was added before, where the others add
    // to them.
    if (battle.Is(BattleModules::PVE_ProfessionChallenge))
    {
        MapLevelDebuffAttackPercent = 0;
        MapLevelDebuffHpPercent = 0;
        return;
    }
    if (p.size() < 11)
    {
        return; // the level does not say enough to compare with
    }
    // The team's points are held between two multiples of the level's p[0]. With p[0] = 1000, p[9]
    // = 0.5 and p[10] = 2, a team of 3000 counts as 2000 in the curve, but the ratio still divides
    // by 3000.
    const float held = Median(team, p[0] * p[9], p[0] * p[10]);
    // At held = p[0] the exponent is 0. With p[0] = team = 1000, p[1] = p[2] = 1 and p[4] = 0.5
    // the ratio is 0.5 + 1 / 2 = 1, which changes nothing if p[5] and p[6] allow it.
    const float ratio = p[0] * (p[4] + p[1] / (p[2] + std::exp(p[3] * (held - p[0]) / held))) / team;
    const float base = Median(ratio, p[5], p[6]);
    const float parts = (p[7] + p[8]) * GlobalSetting::GetValueByName("battlePointAdjustMod");
    if (parts == 0)
    {
        return; // to the power of infinity: the team could lose all its strength
    }
    // Splits one factor into two by weight, as gains rounded to three decimals. With base 1.21,
    // equal weights and a modifier of 1, each share is 1.21 to the power 0.5, less 1: 0.1, and 1.1
    // * 1.1 is 1.21 again.
    const auto share = [base, parts](float part)
    { return Engine::RoundHalfEven((std::pow(base, part / parts) - 1) * 1000) / 1000; };
    const float attack = share(p[7]);
    const float health = share(p[8]);
    // Both or neither: a negative base, for one, has no fractional power, and then neither
    // percentage moves.
    if (std::isfinite(attack) && std::isfinite(health))
    {
        MapLevelDebuffAttackPercent += attack;
        MapLevelDebuffHpPercent += health;
    }
}

void BattleAttributeManager::CalculateNPCAttributeBonus(
    const std::vector<std::shared_ptr<Hero>>& playerHeroes)
{
    NPCAttributesBonus = {};
    for (const auto& player : playerHeroes)
    {
        Hero* const hero = Engine::Need(player.get()); // a script's list may have gaps
        const auto mod = [hero](HeroAttributes attribute)
        {
            // A modifier of 0 stands for none and becomes 1, since the results are divisors.
            const float value = hero->GetTeamAttributesMod(static_cast<int>(attribute));
            return value != 0 ? value : 1;
        };
        const auto type = hero->CharacterItem->DamageType;
        const auto power = type == HeroDamageTypes::Spell      ? HeroAttributes::AbilityPower
                           : type == HeroDamageTypes::Physical ? HeroAttributes::AttackDamage
                                                               : HeroAttributes::None;
        // Dividing takes the team's modifier out again: 1200 with a modifier of 1.2 counts as
        // 1000.
        const float strength = At(hero->BattleStartAttributes, power) / mod(power);
        NPCAttributesBonus[0] += strength;
        NPCAttributesBonus[1] += strength;
        NPCAttributesBonus[2] +=
            At(hero->BattleStartAttributes, HeroAttributes::MaxHp) / mod(HeroAttributes::MaxHp);
    }
    const float ratio = BattleTerms::Get().GetLevel().NPCAttributeRatio;
    for (float& bonus : NPCAttributesBonus)
    {
        // Rounding comes after the sum, so it happens once: two heroes of 104 at a ratio of 0.1
        // give 21, not 10 + 10.
        bonus = Engine::RoundHalfEven(ratio * bonus);
    }
}

} // namespace Client
