/*
 * Runs a damage or healing row of a buff as one hit from attacker to carrier. A DamageRow serves a
 * single Resolve: buffs may adjust the formula, then miss, critical and block are rolled, the
 * value is calculated and answered, others take their parts, and the carrier gets what is left.
 * Healing goes the same way as a negative value, which is why many steps test the sign. The order
 * matters, because triggers on the way may change what later steps read.
 */
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/base/Numbers.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattleReport.h"
#include "client/battle/Fighters.h"
#include "client/config/GlobalSetting.h"
#include "client/heroes/AttributeCalculation.h"
#include "client/heroes/Hero.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/DamageFormula.h"
#include "client/skills/buffs/SingleBuff.h"
#include "engine/core/Rounding.h"
#include "engine/scene/Node.h"

/// The rows that hurt and heal: one hit from its dice to the health that it costs, with all that answers it.
namespace TavGamePlay
{

using Client::AttributeCalculation;
using Client::BuffEffectType;
using Client::InterruptBuffType;
using Client::Services;
using Client::SkillReleaseTypes;
using Client::SkillTriggerCondition;
using School = DamageKind::School;

namespace
{

// A rebound percentage no larger than this, in either direction, counts as none.
constexpr float Nothing = 0.000001f;

// Columns after those of the value.
constexpr size_t IsSharedColumn = 5;
constexpr size_t HealsCasterColumn = 7;
constexpr size_t ExtraAttackColumn = 8;
constexpr size_t GrowthColumn = 9;
constexpr size_t GrowthLimitColumn = 10;

float Column(const EffectRow& row, size_t column)
{
    return static_cast<float>(Client::ValueAt(row, column));
}

/// What the summoned deal counts for who has summoned them.
AttributeCalculation::Fighter CountAs(const Actor& actor, bool isAttacker)
{
    // A summoned attacker counts under the id of its owner, if that owner has a hero. The two
    // flags still come from the actor's own tag, and the one who is hit is not replaced.
    const Actor& counted =
        isAttacker && actor.IsSummoned() && actor.Owner && actor.Owner->Hero ? *actor.Owner : actor;
    const std::string& tag = actor.GetNode().GetTag();
    return {counted.Hero->Item ? counted.Hero->Item->ItemCID : 0, tag == Client::Tags::Player,
            tag == Client::Tags::Npc || tag == Client::Tags::Hostage};
}

class DamageRow
{
public:
    DamageRow(SingleBuff& buff, const EffectRow& row, int index)
        : buff(buff), row(row), index(index), kind(DamageKind::Find(GetRowType(row))), carrier(*buff.Carrier),
          attacker(*buff.Attacker), carrierBuffs(*carrier.GetBuffManager()),
          attackerBuffs(attacker.GetBuffManager())
    {
    }

    void Resolve()
    {
        // These calls come before Calculate reads the buff's formula, so what they change in it
        // counts for this hit.
        if (attackerBuffs != nullptr)
        {
            attackerBuffs->TargetGetDamageToChangeAttr(carrier, buff);
        }
        for (const int tag : buff.Item->EffectType)
        {
            carrierBuffs.CheckChangeFormulaAttr(tag, buff);
        }
        // Kept as calculated for the report, while the value goes on and shrinks in Redirect.
        const float reported = Calculate();
        float value = reported;
        if (result == DamageResultTypes::Miss)
        {
            Trigger(SkillTriggerCondition::Trigger_By_Miss);
        }
        else
        {
            // Answered before Redirect, so the caster's healing is measured by the whole hit and
            // not by what the carrier keeps of it.
            AnswerHit(value);
        }
        Redirect(value);
        // Redirect can leave a fraction: of 101 with a share of 0.5 the other takes 51, and the
        // remaining 50.5 becomes 51 here. A heal is whole already and passes unchanged.
        value = std::ceil(value);
        if (value >= 0 && result != DamageResultTypes::Miss)
        {
            Trigger(SkillTriggerCondition::Trigger_By_After_GetDamage);
            if (kind.school == School::Physical || kind.school == School::Spell)
            {
                Trigger(kind.school == School::Physical ? SkillTriggerCondition::Trigger_By_GetDamage_Physical
                                                        : SkillTriggerCondition::Trigger_By_GetDamage_Spell);
            }
        }
        // Must stay before TakeOver, so that the report holds the health from before the hit, and
        // before the formula is emptied, since the report lists its modifiers.
        if (result != DamageResultTypes::Miss && !carrier.IsDead())
        {
            HandleHPVerification(reported);
        }
        // The modifiers are for one hit. They are dropped before TakeOver, so that whatever its
        // triggers set off does not find them.
        buff.GetFormula() = {};
        TakeOver(value);
    }

private:
    void Trigger(SkillTriggerCondition condition) { carrierBuffs.CheckBuffByTriggerCondition(condition); }

    /// By the caster's hand, without any answer.
    void Hurt(Actor& actor, float value)
    {
        // Goes to GetDamage directly instead of through another DamageRow, so a share or rebound
        // is not shared or rebounded again by the steps here.
        actor.GetDamage(value, &attacker, DamageResultTypes::Normal, kind.type);
    }

    float Calculate()
    {
        const Client::Hero& own = *attacker.Hero;
        const Client::Hero& other = *carrier.Hero;
        const auto& formula = buff.GetFormula();
        // Settled first: a miss returns 0 and so rolls no critical or block, wakes none of their
        // triggers and adds nothing to the statistics.
        if (AttributeCalculation::IsMiss(own.GetHitChance() + formula[SingleBuff::Damage_HitChance],
                                         other.GetDodgeChance(), kind.type))
        {
            result = DamageResultTypes::Miss;
            return 0;
        }
        Hit hit;
        const bool isCritical = AttributeCalculation::IsCritical(
            own.GetCriticalChance() + formula[SingleBuff::Critical_Chance], other.GetResistCriticalChance());
        if (isCritical)
        {
            // Read before the triggers below run. Without a critical the factor stays at 1.
            hit.critical = own.GetCriticalEffect() + formula[SingleBuff::Critical_Effect];
            result = DamageResultTypes::Critical;
            if (attackerBuffs != nullptr)
            {
                attackerBuffs->CheckBuffByTriggerCondition(
                    SkillTriggerCondition::Trigger_By_Attacker_Critical_Damage);
                attackerBuffs->InterruptBuffsByType(InterruptBuffType::Interrupt_By_Critical_Damage);
            }
            Trigger(SkillTriggerCondition::Trigger_By_Target_Critical_Damage);
        }
        // Growth needs both columns; a shorter row keeps the factor 1.
        if (row.size() > GrowthLimitColumn)
        {
            hit.growth = CalculateGrowth(Column(row, GrowthColumn), Column(row, GrowthLimitColumn),
                                         buff.GetContext().attackCount);
        }
        hit.value = AttributeCalculation::GetBuffEffectValueByType(
            buff.GetSkillLevel(), row, attacker.Hero.get(), carrier.Hero.get(), 1);
        // Must come before the count of targets is read: a row that is not marked as shared counts
        // one target, and its hit is not divided.
        if (Column(row, IsSharedColumn) != 1)
        {
            buff.SetTargetsCount(1);
        }
        // Only a physical hit that is not critical can be blocked, so a block never replaces a
        // critical in the result.
        if (kind.school == School::Physical && !isCritical &&
            AttributeCalculation::IsBlocked(other.GetBlockChance()))
        {
            result = DamageResultTypes::Block;
            hit.blocked = other.GetBlockDamage();
            Trigger(SkillTriggerCondition::Trigger_By_Block);
            carrier.Tell(News::Blocked{hit.blocked});
        }
        hit.layers = buff.GetLayerCount();
        hit.targets = buff.GetContext().targetsCount;
        // Both heroes and the formula are read only now, so changes made by the critical and block
        // triggers above count for this hit.
        FillFrom(hit, own, other);
        const float value = CalculateHit(kind, hit);
        // Counts the whole hit, before Redirect gives parts of it to others.
        AttributeCalculation::StatisticsDamage(CountAs(attacker, true), CountAs(carrier, false), value);
        return value;
    }

    void FillFrom(Hit& hit, const Client::Hero& own, const Client::Hero& other) const
    {
        const auto& formula = buff.GetFormula();
        const auto& settings = TavAux::GlobalSetting::GetInstance();
        const bool isPhysical = kind.school == School::Physical;
        const bool isHeal = kind.school == School::Heal;
        hit.Take(kind, own, other);
        hit.bonusModifier = formula[isHeal ? SingleBuff::Cure_Bonus : SingleBuff::Damage_Bonus];
        // Every school but the physical one takes the spell columns here, though CalculateHit
        // returns for holy hits and heals before it uses any defence.
        hit.throughModifier = formula[isPhysical ? SingleBuff::Phy_Through : SingleBuff::Spe_Through];
        hit.defenceFactor = isPhysical ? settings.ArmorClassMod1 : settings.SpellResistMod1;
    }

    void AnswerHit(float value)
    {
        // A negative value heals: a hit of 200 with a share of 0.25 gives the caster -50.
        if (const float share = Column(row, HealsCasterColumn); share > 0)
        {
            Hurt(attacker, -(value * share));
        }
        if (value > 0)
        {
            carrierBuffs.GetDamageReboundBuffToAttacker(attacker);
            if (row.size() > ExtraAttackColumn && Engine::ToInt(row[ExtraAttackColumn]) == 1 &&
                attackerBuffs != nullptr)
            {
                attackerBuffs->SendExtraAttackBuffToTarget(carrier);
            }
        }
    }

    /// What others take of it. Shares round up, so all together may take more than the hit.
    void Redirect(float& value)
    {
        const Client::Hero& hero = *carrier.Hero;
        // The two shares apply one after the other. Of 100 with a share of 0.25 and a transfer of
        // 0.5, the linked fighter takes 25, the attacker 38 of the remaining 75, and 37.5 stay.
        // The share leaves the hit even if its fighter is not found.
        if (const float share = hero.DamageShare.PercentValue; value >= 0 && share > 0)
        {
            if (Actor* other = Fighters::Of(carrier.GetBattle()).Find(hero.DamageShare.Attacker))
            {
                Hurt(*other, std::ceil(value * share));
            }
            value = value * (1 - share);
        }
        if (const float share = hero.DamageTransferPercent; value >= 0 && share > 0)
        {
            Hurt(attacker, std::ceil(value * share));
            value = value * (1 - share);
        }
        // A miss has the value 0 and would pass the sign test, so it is excluded by its result.
        // Rebounds are measured by what is left after both shares: 37.5 at 0.5 gives 19. The fixed
        // rebound comes on top.
        if (value >= 0 && result != DamageResultTypes::Miss)
        {
            carrierBuffs.NotifyAverageDamageLinkedActorsGetDamage(value);
            if (std::abs(hero.DamageRebouncePercent) > Nothing)
            {
                Hurt(attacker, std::ceil(value * hero.DamageRebouncePercent));
            }
            if (hero.DamageRebounceValue > 0)
            {
                Hurt(attacker, hero.DamageRebounceValue);
            }
        }
    }

    void TakeOver(float value)
    {
        // Asked before the health changes, and against the maximum: 350 of 1000 is 0.35 and
        // triggers. A maximum of 0 is kept out of the division, and a heal is negative and cannot
        // reach the limit.
        if (const float whole = carrier.Hero->GetMaxHP(); whole > 0 && value / whole >= 0.3f)
        {
            Trigger(SkillTriggerCondition::Trigger_By_GetDamage_Percent_30);
        }
        if (value > 0)
        {
            carrierBuffs.NotifyImplicationLinkedActorsGetDamage(value);
        }
        // A miss comes here too, with 0 and its own result, so the carrier still hears of it.
        carrier.GetDamage(value, &attacker, result, kind.type);
        const auto& skill = buff.GetContext().skill;
        // A buff may have no skill behind it; its release type is then None.
        const SkillReleaseTypes release = skill ? skill->Item->ReleaseType : SkillReleaseTypes::None;
        attacker.Hero->AnalysisTemporaryData(release, value);
        if (value < 0)
        {
            Trigger(SkillTriggerCondition::Trigger_By_Cure);
        }
        // Follows GetDamage so that buffs answering it see the new health. It also comes after a
        // miss or a heal.
        Trigger(SkillTriggerCondition::Trigger_By_After_HpChange);
        if (release == SkillReleaseTypes::JobSkill && attacker.Hero->JobSkillRealDamage > 0 &&
            attackerBuffs != nullptr)
        {
            attackerBuffs->CheckBuffByTriggerCondition(SkillTriggerCondition::Trigger_By_After_NormalAttack);
        }
    }

    void HandleHPVerification(float value) const
    {
        BattleReport& report = BattleReport::Of(carrier.GetBattle());
        // Left before anything is gathered when no report is wanted.
        if (!report.IsOn())
        {
            return;
        }
        static std::vector<int> detail; // kept for its memory
        detail.clear();
        detail.push_back(Engine::ToInt(carrier.Hero->GetHP()));
        detail.push_back(Engine::ToInt(value));
        if (result == DamageResultTypes::Normal || result == DamageResultTypes::Critical ||
            result == DamageResultTypes::Block)
        {
            // 0 stands for a normal hit, 1 for a critical and 2 for a block. The list has no
            // names, so the order of all these entries is its only key.
            detail.push_back(result == DamageResultTypes::Critical ? 1
                             : result == DamageResultTypes::Block  ? 2
                                                                   : 0);
        }
        detail.push_back(buff.GetContext().targetsCount);
        for (const auto modifier : {SingleBuff::Critical_Effect, SingleBuff::Damage_Bonus,
                                    SingleBuff::Phy_Through, SingleBuff::Spe_Through, SingleBuff::Cure_Bonus})
        {
            // Fractions are reported as hundredths: 0.25 becomes 25.
            detail.push_back(Engine::ToInt(buff.GetFormula()[modifier] * 100));
        }
        report.Add(BattleReport::Kind::HP, carrier.ActorId, attacker.ActorId, buff.GetSkillId(),
                   buff.Item->ItemID, index, detail, buff.GetLayerCount());
    }

    SingleBuff& buff;
    const EffectRow& row;
    const int index;
    const DamageKind& kind;
    Actor& carrier;
    Actor& attacker;
    // Set from the carrier and the attacker above, so these two must stay declared after them. The
    // carrier has to have a manager; the attacker may have none, and each use of its pointer
    // checks for that.
    BuffManager& carrierBuffs;
    BuffManager* attackerBuffs;
    DamageResultTypes result = DamageResultTypes::Normal;
};

void HandleDamageEffect(SingleBuff& buff, const EffectRow& row, int index, AppliedRow&)
{
    // The calculation reads attributes of both heroes, so a row does nothing when either is
    // missing.
    if (buff.Carrier->Hero && buff.Attacker->Hero)
    {
        DamageRow(buff, row, index).Resolve();
    }
}

} // namespace

std::span<const BuffEffect> GetDamageEffects()
{
    // One handler serves all of them, and DamageKind::Find tells them apart by the type of the
    // row. A type added here needs an entry there too, or its first hit throws. The array is
    // static, so the returned span stays valid.
    static constexpr BuffEffect effects[]{
        WhenTold({BuffEffectType::Single_Physical_Damage, "Single_Physical_Damage", 5, HandleDamageEffect}),
        WhenTold({BuffEffectType::AOE_Physical_Damage, "AOE_Physical_Damage", 5, HandleDamageEffect}),
        WhenTold({BuffEffectType::Single_Spell_Damage, "Single_Spell_Damage", 5, HandleDamageEffect}),
        WhenTold({BuffEffectType::AOE_Spell_Damage, "AOE_Spell_Damage", 5, HandleDamageEffect}),
        WhenTold({BuffEffectType::Single_Holy_Damage, "Single_Holy_Damage", 5, HandleDamageEffect}),
        WhenTold({BuffEffectType::AOE_Holy_Damage, "AOE_Holy_Damage", 5, HandleDamageEffect}),
        WhenTold({BuffEffectType::Single_Increase_HP, "Single_Increase_HP", 5, HandleDamageEffect}),
        WhenTold({BuffEffectType::AOE_Increase_HP, "AOE_Increase_HP", 5, HandleDamageEffect}),
    };
    return effects;
}

} // namespace TavGamePlay
