/*
 * Works out a hero's attributes in two layers. DoRefreshAttributesJob fills an array with panel
 * values, made from the record, level, quality and lasting bonuses, or from fixed race values.
 * GetBattleValue then takes BattleStartAttributes and puts buffs, the team's attributes and the
 * map level's ratios on top. The team's part is read through a pointer into BattleAttributeManager
 * that ConfirmTeamAttributes picks by side, so a change there shows in the next value asked for.
 */
#include "client/base/Numbers.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/playerdata/BattleAttributeManager.h"
#include "client/records/HeroRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Rounding.h"

namespace Client
{

namespace
{

constexpr auto FirstPercent = static_cast<int>(HeroAttributes::AttackDamagePercent);
constexpr int Growing = 5; // the attributes 1 to 5, and their percent bonuses 6 to 10

struct ValueSource
{
    // Null for an attribute that has no base in the record; GetPanelValue counts it as 0.
    float HeroItem::*base = nullptr;
    // Picks the order in which GetBattleValue adds its three parts. Float sums can differ in the
    // last digits when the order changes.
    bool isBonusFirst = false;
};

const ValueSource& SourceOf(HeroAttributes attribute)
{
    // Filled once, on the first call. The included list expands to one assignment per entry, and
    // attributes it doesn't name keep a null base.
    static const auto sources = []
    {
        std::array<ValueSource, std::tuple_size_v<AttributeArray>> all{};
#define HERO_VALUE(ATTRIBUTE, NAME, BASE, BONUS_FIRST)                                                       \
    all[static_cast<size_t>(HeroAttributes::ATTRIBUTE)] = {BASE, BONUS_FIRST};
#include "client/heroes/HeroValues.inc"
#undef HERO_VALUE
        return all;
    }();
    return sources.at(static_cast<size_t>(attribute));
}

bool IsGrowing(HeroAttributes attribute)
{
    // Relies on these five attributes standing next to each other in the enum.
    return attribute >= HeroAttributes::AttackDamage && attribute <= HeroAttributes::MaxHp;
}

bool IsPercentOfGrowing(HeroAttributes attribute)
{
    return static_cast<int>(attribute) >= FirstPercent &&
           static_cast<int>(attribute) < FirstPercent + Growing;
}

} // namespace

bool Hero::IsRaceChallenger() const
{
    return BattleTerms::Get().IsRace() && Side == BattleSide::Player;
}

float Hero::GetPanelValue(HeroAttributes attribute) const
{
    const int index = static_cast<int>(attribute);
    // Percent bonuses have no base and no quality part, and they leave here without the formatting
    // below.
    if (IsPercentOfGrowing(attribute))
    {
        return GetPanelExtraAttributesByType(index);
    }
    const auto& base = SourceOf(attribute).base;
    const float quality = At(QualityAttributes, attribute);
    float value = 0;
    if (!IsGrowing(attribute))
    {
        value = (base != nullptr ? (*Item).*base : 0) + (quality + GetPanelExtraAttributesByType(index));
    }
    else if (IsRaceChallenger())
    {
        // Attributes count from 1 and the array from 0. In a race this value stands in for record,
        // level, quality and bonuses, and RefreshHeroBaseAttr must have filled it before.
        value = raceBases[static_cast<size_t>(index) - 1];
    }
    else
    {
        const std::array grow{Item->AttackDamageGrow, Item->AbilityPowerGrow, Item->ArmorClassGrow,
                              Item->SpellResistGrow, Item->HPGrow};
        const float levels = static_cast<float>(Level) - 1;
        // Growth is slightly quadratic and is nothing at level 1. With base 100, growth 10,
        // AttrGrowMod 0.02, quality 5 and level 11, levels is 10, so this gives 100 + 10 * 10 *
        // 1.2 + 5 = 225.
        value = (*Item).*base +
                grow[static_cast<size_t>(index) - 1] * levels * (Item->AttrGrowMod * levels + 1) + quality;
        // The percent bonus scales base, growth and quality, but not the flat bonus: 225 with 10%
        // and a flat 20 becomes 225 + 22.5 + 20 = 267.5.
        value +=
            value * GetPanelExtraAttributesByType(index + Growing) + GetPanelExtraAttributesByType(index);
        // The second argument is the place in the level's list: attack, ability power, health.
        // Armor and spell resistance have none.
        switch (attribute)
        {
        case HeroAttributes::AttackDamage:
            value = HandleMapLevelAttrModEffect(value, 0);
            break;
        case HeroAttributes::AbilityPower:
            value = HandleMapLevelAttrModEffect(value, 1);
            break;
        case HeroAttributes::MaxHp:
            value = HandleMapLevelAttrModEffect(value, 2);
            break;
        default:
            break;
        }
    }
    const int format = StaticConfigManager::GetInstance().GetHeroAttributeItemByItemID(index)->Format;
    return Numbers::FormatAttributesValue(value, format);
}

float Hero::HandleMapLevelAttrModEffect(float totalValue, int index) const
{
    const auto& mod = BattleTerms::Get().GetLevel().MapLevelAttrMod;
    const auto place = static_cast<size_t>(index);
    // Only enemies are changed, and a list too short for this place leaves the value as it is. A
    // mod of 0.5 turns 200 into 300.
    return Side == BattleSide::Enemy && place < mod.size() ? totalValue * (1 + mod[place]) : totalValue;
}

float Hero::GetBattleValue(HeroAttributes attribute) const
{
    const float start = At(BattleStartAttributes, attribute);
    const float own = At(BattleAttributes, attribute);
    const float team = At(*teamAttributes, attribute);
    if (!IsGrowing(attribute))
    {
        return SourceOf(attribute).isBonusFirst ? own + team + start : start + own + team;
    }
    const float ratio = attribute == HeroAttributes::AttackDamage   ? levelMapAttackerRatio
                        : attribute == HeroAttributes::AbilityPower ? levelMapAbilityRatio
                        : attribute == HeroAttributes::MaxHp        ? levelMapHPRatio
                                                                    : 0;
    // The percent bonus of an attribute lies five places after it, as 6 does for 1.
    const auto percent = static_cast<HeroAttributes>(static_cast<int>(attribute) + Growing);
    const float base = start * (1 + ratio);
    // Percentages of hero and team are added together, not multiplied, and work on the base after
    // the map's ratio. With start 1000, ratio 0.2, percents 0.1 and 0.05 and flat 30 and 20, this
    // is 1200 + 180 + 50 = 1430.
    const float value =
        base + (base * (At(BattleAttributes, percent) + At(*teamAttributes, percent)) + own + team);
    // Health is kept whole; a half goes to the even neighbour, so 1000.5 becomes 1000.
    return attribute == HeroAttributes::MaxHp ? Engine::RoundHalfEven(value) : value;
}

float Hero::GetAttackRange() const
{
    return CharacterItem->AttackRange + At(BattleAttributes, HeroAttributes::AttackRange) +
           At(*teamAttributes, HeroAttributes::AttackRange);
}

float Hero::GetAttackInterval() const
{
    constexpr float slowest =
        0.01f; // speed that is gone altogether would mean no attack at all, or one each frame
    const float speed = std::max(1 + GetAttackIntervalPercent(), slowest);
    // Speed shortens the whole cycle, action included, and the action's own time is then taken
    // off. With action 0.5, interval 1.5 and speed 1.25 the wait is 2 / 1.25 - 0.5 = 1.1. At speed
    // 5 it would be negative, hence the floor of 0.
    return std::max((JobSkillActionDuration + Item->AttackInterval) / speed - JobSkillActionDuration, 0.0f);
}

void Hero::DoRefreshAttributesJob(AttributeArray& attrs)
{
    // Must come first: in a race GetPanelValue reads the values that this loads.
    RefreshHeroBaseAttr();
    attrs[0] = 0;
    for (size_t i = 1; i < attrs.size(); ++i)
    {
        const auto attribute = static_cast<HeroAttributes>(i);
        // This slot keeps what the caller had in it. GetAttackRange() builds the range from
        // CharacterItem instead.
        if (attribute != HeroAttributes::AttackRange)
        {
            attrs[i] = GetPanelValue(attribute);
        }
    }
}

void Hero::RefreshHeroBaseAttr()
{
    // Cleared in any case, so that a hero who is no longer in a race keeps none of its values.
    raceBases = {};
    if (IsRaceChallenger())
    {
        for (size_t i = 0; i < raceBases.size(); ++i)
        {
            // The record's keys count from "1", so "1" fills place 0. A missing one throws instead
            // of letting the hero fight with 0.
            const std::string key = Engine::ToText(static_cast<int>(i) + 1);
            const float* value = FindKey(Item->ChampionshipsAttr, key);
            if (value == nullptr)
            {
                throw std::out_of_range(Engine::Concat("hero ", ItemID, " has no race attribute ", key));
            }
            raceBases[i] = *value;
        }
    }
}

void Hero::ConfirmTeamAttributes()
{
    const auto& manager = BattleAttributeManager::GetInstance();
    if (Side == BattleSide::Player)
    {
        teamAttributes = &manager.PlayerTeamAttributes;
    }
    else if (Side == BattleSide::Enemy)
    {
        teamAttributes = &manager.EnemyTeamAttributes;
    }
}

void Hero::ConfigMapLevelDebuffAttributes()
{
    const auto& manager = BattleAttributeManager::GetInstance();
    // Tested before the side, so the player's own heroes get these ratios whatever side they are
    // on. A hero that fits neither case keeps the ratios it has.
    if (isMyHero)
    {
        levelMapAttackerRatio = manager.MapLevelDebuffAttackPercent;
        levelMapAbilityRatio = manager.MapLevelDebuffAttackPercent;
        levelMapHPRatio = manager.MapLevelDebuffHpPercent;
    }
    else if (Side == BattleSide::Enemy)
    {
        levelMapAttackerRatio = manager.MapLevelEnemyDebuffAttackPercent;
        levelMapAbilityRatio = manager.MapLevelEnemyDebuffAbilityPercent;
        levelMapHPRatio = manager.MapLevelEnemyDebuffHpPercent;
    }
}

} // namespace Client
