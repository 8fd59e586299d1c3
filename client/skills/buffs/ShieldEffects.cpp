/*
 * Puts protections on a buff's carrier and takes them off again, in pairs of functions that
 * GetShieldEffects() lists by row kind. Their state lies on the carrier's Hero, in its BuffManager
 * and, for links, first targets and locked effects, in objects of the whole battle. Shields are
 * written over and set to 0, while percentages, immunities and filters are added to and taken
 * from, so that several buffs can share them. An end therefore has to give back just what its
 * start took, from the same row, the buff's key or the amount kept in AppliedRow.
 */
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/actors/ActorShow.h"
#include "client/battle/ClientBattleData.h"
#include "client/battle/Fighters.h"
#include "client/heroes/AttributeCalculation.h"
#include "client/heroes/Hero.h"
#include "client/records/Record.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/SingleBuff.h"
#include "engine/core/Rounding.h"

/// Timing rows that stand between their carrier and what would hit it: shields, immunities, and whoever takes
/// the damage instead. Each kind of shield has one place on a hero, and any end clears it.
namespace TavGamePlay
{

using Client::BuffEffectType;
using Engine::ToInt;

namespace
{

using Row = const EffectRow&;

float GetShieldValue(const SingleBuff& buff, Row row)
{
    return Client::AttributeCalculation::GetBuffEffectValueByType(
        buff.GetSkillLevel(), row, buff.Attacker->Hero.get(), buff.Carrier->Hero.get(), 1);
}

// Replaces what was left of an earlier shield instead of adding to it: with 30 left and a new
// value of 100, the carrier has 100.
void AddShield(SingleBuff& buff, Row row, int, AppliedRow&)
{
    auto& shield = buff.Carrier->Hero->ShieldData;
    shield.ShieldValue = shield.MaxShieldValue = GetShieldValue(buff, row);
    shield.ShieldType = ToInt(row[6]);
    shield.DamageType = ToInt(row[7]);
    buff.Carrier->Tell(News::HealthChanged{});
}

/// Some burst: what is left of them hurts.
void EndShield(SingleBuff& buff, Row row, int, AppliedRow&)
{
    // The shield is emptied before the burst, so that its own damage doesn't meet it. A shield
    // with 40 left deals 40.
    float left = std::exchange(buff.Carrier->Hero->ShieldData.ShieldValue, 0.0f);
    // The ninth number may be missing, and then the shield ends quietly.
    if (row.size() > 8 && ToInt(row[8]) == 1)
    {
        buff.Carrier->GetDamage(left, buff.Attacker.Get(), DamageResultTypes::Normal, BuffEffectType::None);
    }
    buff.Carrier->Tell(News::HealthChanged{});
}

// Current and full count both start at row[1], so {kind, 3} gives 3 of 3. The buff's key is stored
// along with them.
void AddCountShield(SingleBuff& buff, Row row, int, AppliedRow&)
{
    buff.Carrier->Hero->CountShieldData = {ToInt(row[1]), ToInt(row[1]), buff.BuffKey};
}

// Clears the current count alone; the full count and the key stay until the next shield of this
// kind writes over them.
void EndCountShield(SingleBuff& buff, Row, int, AppliedRow&)
{
    buff.Carrier->Hero->CountShieldData.ShieldValue = 0;
}

void AddSuckCureShield(SingleBuff& buff, Row row, int, AppliedRow&)
{
    auto& shield = buff.Carrier->Hero->ShieldSuckCureData;
    shield.ShieldValue = shield.MaxShieldValue = GetShieldValue(buff, row);
    buff.Carrier->Tell(News::HealthChanged{});
}

void EndSuckCureShield(SingleBuff& buff, Row, int, AppliedRow&)
{
    buff.Carrier->Hero->ShieldSuckCureData.ShieldValue = 0;
}

// Sets single fields instead of the whole structure, because DamageGrow lies there too.
// GrowClickDamage() adds to it over time, and a full assignment would wipe that out.
void AddClickShield(SingleBuff& buff, Row row, int, AppliedRow&)
{
    auto& shield = buff.Carrier->Hero->ClickShieldData;
    shield.ShieldValue = shield.MaxShieldValue = ToInt(row[1]);
    shield.ClickDamage = static_cast<float>(row[2]);
    buff.Carrier->GetShow().ShowClickButton(buff.Attacker.Get());
}

// The button goes together with the shield, or the player could go on clicking at nothing.
void EndClickShield(SingleBuff& buff, Row, int, AppliedRow&)
{
    buff.Carrier->Hero->ClickShieldData.ShieldValue = 0;
    buff.Carrier->GetShow().RemoveClickButton();
}

/// For what holds or does not: further ticks of its buff have nothing to add.
bool IsFirst(AppliedRow& applied)
{
    // The present application is already counted, so the first one sees 1. Setting the count back
    // to 1 leaves the row on record as applied once, however often its buff ticks.
    const bool isFirst = applied.times == 1;
    applied.times = 1;
    return isFirst;
}

// The pointer to a member chooses which of the manager's registers is meant, so the same code
// serves immunity by two sorts of number. The ids go in with the first application alone, to match
// the single Remove() for each of them in EndImmunity().
template <IdCounts BuffManager::*ids> void AddImmunity(SingleBuff& buff, Row row, int, AppliedRow& applied)
{
    if (!IsFirst(applied))
    {
        return;
    }
    for (size_t i = 1; i < row.size(); ++i)
    {
        ((*buff.Manager).*ids).Add(ToInt(row[i]));
    }
}

template <IdCounts BuffManager::*ids> void EndImmunity(SingleBuff& buff, Row row, int, AppliedRow&)
{
    for (size_t i = 1; i < row.size(); ++i)
    {
        ((*buff.Manager).*ids).Remove(ToInt(row[i]));
    }
}

// Gives start and end the same counter for the same row. A number other than 1 or 2 gives null,
// and then neither of them changes a counter.
int* FindFilter(BuffManager& manager, Row row)
{
    constexpr int chosen = 1;
    constexpr int passive = 2;
    BuffCounters& counters = manager.GetCounters();
    switch (ToInt(row[1]))
    {
    case chosen:
        return &counters.Filter_Initiative_Skill_Counter;
    case passive:
        return &counters.Filter_Passivity_Skill_Counter;
    default:
        return nullptr;
    }
}

void FilterSkills(SingleBuff& buff, Row row, int, AppliedRow& applied)
{
    int* counter = FindFilter(*buff.Manager, row);
    // IsFirst() stands first in the condition because it also resets the count, which has to
    // happen even when the row names no known counter.
    if (IsFirst(applied) && counter != nullptr)
    {
        ++*counter;
    }
}

// Two buffs that filter the same sort count 2, and the end of one leaves 1, so the filter holds
// on. The counter stops at 0 and can't go negative.
void EndFilter(SingleBuff& buff, Row row, int, AppliedRow&)
{
    if (int* counter = FindFilter(*buff.Manager, row))
    {
        *counter = std::max(*counter - 1, 0);
    }
}

// Damage that goes elsewhere.

float& GetRebounce(const SingleBuff& buff, Row row)
{
    Client::Hero& hero = *buff.Carrier->Hero;
    // 1 stands for the percentage, other numbers for the fixed value. Both functions below come
    // through here, so an amount is taken from the field that it was added to.
    return ToInt(row[1]) == 1 ? hero.DamageRebouncePercent : hero.DamageRebounceValue;
}

// Keeps the amount in applied.value. EndRebounce() takes that off instead of working it out again,
// which could give another number if the skill's level has changed since.
void AddRebounce(SingleBuff& buff, Row row, int, AppliedRow& applied)
{
    applied.value = static_cast<float>(buff.AtSkillLevel(row));
    GetRebounce(buff, row) += static_cast<float>(applied.value);
}

void EndRebounce(SingleBuff& buff, Row row, int, AppliedRow& applied)
{
    GetRebounce(buff, row) -= static_cast<float>(applied.value);
}

// Transfers add up: rows with 0.3 and 0.2 make 0.5, and the end of the second leaves 0.3. The
// amount doesn't depend on the level, so the end can read it from the row again.
void AddTransfer(SingleBuff& buff, Row row, int, AppliedRow&)
{
    buff.Carrier->Hero->DamageTransferPercent += static_cast<float>(row[1]);
}

void EndTransfer(SingleBuff& buff, Row row, int, AppliedRow&)
{
    buff.Carrier->Hero->DamageTransferPercent -= static_cast<float>(row[1]);
}

// There is one share on a hero, so a new one replaces the old along with its actor. That actor is
// kept by id, not by reference.
void AddShare(SingleBuff& buff, Row row, int, AppliedRow&)
{
    buff.Carrier->Hero->DamageShare = {static_cast<float>(row[1]), buff.Attacker->ActorId};
}

// The actor's id stays behind, but with a percentage of 0.
void EndShare(SingleBuff& buff, Row, int, AppliedRow&)
{
    buff.Carrier->Hero->DamageShare.PercentValue = 0;
}

// Registered under the buff's key, so that the end finds the entry without its row.
void AddImplicationLink(SingleBuff& buff, Row row, int, AppliedRow&)
{
    buff.Manager->AddImplicationDamageLinkBuffData(buff.BuffKey, row);
}

void EndImplicationLink(SingleBuff& buff, Row, int, AppliedRow&)
{
    buff.Manager->RemoveImplicationDamageLinkBuffData(buff.BuffKey);
}

/// One place in the link, however many ticks the buff has.
void AddAverageLink(SingleBuff& buff, Row, int, AppliedRow& applied)
{
    if (applied.times == 1)
    {
        Fighters::Of(buff.Carrier->GetBattle()).links.Add(buff.BuffKey);
    }
    buff.Manager->SetAverageDamageLinkBuffKey(buff.BuffKey);
}

void EndAverageLink(SingleBuff& buff, Row, int, AppliedRow&)
{
    Fighters::Of(buff.Carrier->GetBattle()).links.Remove(buff.BuffKey);
    buff.Manager->RemoveAverageDamageLinkBuffKey();
}

// Serves any method of the manager that needs nothing but the buff's key. The table uses it for
// starts as well as ends.
template <void (BuffManager::*registry)(int)> void Register(SingleBuff& buff, Row, int, AppliedRow&)
{
    ((*buff.Manager).*registry)(buff.BuffKey);
}

void AddFormulaChange(SingleBuff& buff, Row row, int, AppliedRow&)
{
    // Level and layers are added to a copy, in this order: a row of five numbers at level 2 with 3
    // layers is registered as seven, ending in 2, 3. They are those of this moment; a change of
    // layers undoes the row and applies it again.
    EffectRow registered = row;
    registered.push_back(buff.GetSkillLevel());
    registered.push_back(buff.GetLayerCount());
    buff.Manager->AddChangeFormulaAttrByBuffType(buff.BuffKey, registered);
}

void AddPrecedence(SingleBuff& buff, Row, int, AppliedRow&)
{
    Fighters::Of(buff.Carrier->GetBattle()).AddFirstTarget(*buff.Carrier);
}

void EndPrecedence(SingleBuff& buff, Row, int, AppliedRow&)
{
    Fighters::Of(buff.Carrier->GetBattle()).RemoveFirstTarget(*buff.Carrier);
}

// Writes the lock down twice: by effect id in the carrier's manager, and as a list of locked
// actors for each effect in the battle's data. UnlockEffects() has to keep the two in step.
void LockEffects(SingleBuff& buff, Row row, int, AppliedRow& applied)
{
    const bool isFirst = IsFirst(applied);
    for (size_t i = 1; i < row.size() && isFirst; ++i)
    {
        buff.Manager->LockedEffects.Add(ToInt(row[i]));
        ActorList& locked = Client::GetOrAdd(
            ClientBattleData::Of(buff.Carrier->GetBattle()).LockedSkillEffectTargets, ToInt(row[i]));
        // A carrier stands in the list once, even when two buffs lock the same effect on it; the
        // manager's count tells how many do.
        if (std::find(locked.begin(), locked.end(), buff.Carrier) == locked.end())
        {
            locked.push_back(buff.Carrier);
        }
    }
}

void UnlockEffects(SingleBuff& buff, Row row, int, AppliedRow&)
{
    auto& targets = ClientBattleData::Of(buff.Carrier->GetBattle()).LockedSkillEffectTargets;
    for (size_t i = 1; i < row.size(); ++i)
    {
        // Removed before the count is asked for. If two buffs lock effect 7, the first end leaves
        // a count of 1 and the carrier stays listed; the second brings it to 0 and strikes the
        // carrier off.
        buff.Manager->LockedEffects.Remove(ToInt(row[i]));
        ActorList* locked = Client::FindKey(targets, ToInt(row[i]));
        if (locked != nullptr && buff.Manager->LockedEffects.Count(ToInt(row[i])) == 0) // else another buff's
        {
            std::erase(*locked, buff.Carrier);
        }
    }
    // Drops effects that have no locked actor left. It waits until the loop is done, as `locked`
    // points into this map.
    std::erase_if(targets, [](const auto& one) { return one.second.empty(); });
}

} // namespace

std::span<const BuffEffect> GetShieldEffects()
{
    // Each entry has the kind, its name, the least length of a row, the start and the end. Shield
    // asks for 8, since AddShield() reads up to row[7]; the burst flag behind it is looked at only
    // where the row is long enough.
    static constexpr BuffEffect effects[]{
        WithBuff({BuffEffectType::Shield, "Shield", 8, AddShield, EndShield}),
        {BuffEffectType::Shield_For_Count, "Shield_For_Count", 2, AddCountShield, EndCountShield},
        {BuffEffectType::ImmuneGivenBuffs, "ImmuneGivenBuffs", 1, AddImmunity<&BuffManager::CanImmuneBuffs>,
         EndImmunity<&BuffManager::CanImmuneBuffs>},
        {BuffEffectType::Damage_Rebounce, "Damage_Rebounce", 3, AddRebounce, EndRebounce},
        {BuffEffectType::Damage_Transfer, "Damage_Transfer", 2, AddTransfer, EndTransfer},
        {BuffEffectType::Damage_Share, "Damage_Share", 2, AddShare, EndShare},
        {BuffEffectType::Locked_SkillEffect_Target, "Locked_SkillEffect_Target", 1, LockEffects,
         UnlockEffects},
        {BuffEffectType::Shield_For_Click, "Shield_For_Click", 3, AddClickShield, EndClickShield},
        {BuffEffectType::ImplicationDamageLink, "ImplicationDamageLink", 2, AddImplicationLink,
         EndImplicationLink},
        {BuffEffectType::AverageDamageLink, "AverageDamageLink", 1, AddAverageLink, EndAverageLink},
        {BuffEffectType::ReboundBuff, "ReboundBuff", 1, Register<&BuffManager::AddReboundBuffKey>,
         Register<&BuffManager::RemoveReboundBuffKey>},
        {BuffEffectType::ExtraAttackBuff, "ExtraAttackBuff", 1, Register<&BuffManager::AddAttackBuffKey>,
         Register<&BuffManager::RemoveAttackBuffKey>},
        {BuffEffectType::Push_Precedence_Targets, "Push_Precedence_Targets", 1, AddPrecedence, EndPrecedence},
        {BuffEffectType::Filter_Skill_By_Type, "Filter_Skill_By_Type", 2, FilterSkills, EndFilter},
        {BuffEffectType::Change_Formula_Attr_By_Buff_Type, "Change_Formula_Attr_By_Buff_Type", 5,
         AddFormulaChange, Register<&BuffManager::RemoveChangeFormulaAttrByBuffType>},
        {BuffEffectType::Immune_Buff_By_Id, "Immune_Buff_By_Id", 1,
         AddImmunity<&BuffManager::CanImmuneBuffIds>, EndImmunity<&BuffManager::CanImmuneBuffIds>},
        {BuffEffectType::Shield_For_Suck_Cure, "Shield_For_Suck_Cure", 5, AddSuckCureShield,
         EndSuckCureShield},
    };
    return effects;
}

} // namespace TavGamePlay
