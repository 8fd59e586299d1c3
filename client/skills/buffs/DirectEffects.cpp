/*
 * Carries out effect rows that act once, one function for each sort of action, and ties them to
 * their kinds in the table that GetDirectEffects() hands out. A function gets the buff, its row,
 * the row's place in the buff and the record of the application; it works on the carrier, its Hero
 * or the BuffManager, and in a few cases on the attacker. The numbers of a row are read from index
 * 1 on. No entry has a function that undoes it, so the buff's end takes nothing back here. Some
 * rows end other buffs or kill the carrier, so state can change under a function while it runs.
 */
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/RowActions.h"
#include "client/skills/buffs/SingleBuff.h"
#include "client/skills/performing/SkillConditionChecker.h"
#include "engine/core/Rounding.h"

/// Rows that do something once, with each application, and leave nothing to undo. Those that hurt and heal
/// are in DamageEffects.
namespace TavGamePlay
{

using Client::BuffEffectType;
using Client::Services;
using Client::Skill;
using Engine::ToInt;
using TavNotification::Events;
using TavNotification::NotificationCenter;
using TavNotification::TavEventArgs;
namespace EventKeys = TavNotification::EventKeys;

namespace
{

using Row = const EffectRow&;

// Does nothing while the carrier has no current skill. The template flag picks the forced or the
// plain way to interrupt, so that one body serves two kinds in the table.
template <bool byForce> void InterruptSkill(SingleBuff& buff, Row, int, AppliedRow&)
{
    if (buff.Carrier->CurrentSkill)
    {
        buff.Carrier->CurrentSkill->AddInterruptCount(-1);
        if (byForce)
        {
            buff.Carrier->GetSkillInterruptedForce();
        }
        else
        {
            buff.Carrier->GetSkillInterrupted();
        }
    }
}

/// Class 1 are buffs, 2 debuffs; count 0 means all.
template <int bod, int count> void Dispel(SingleBuff& buff, Row, int, AppliedRow&)
{
    buff.Manager->DispelBuff(bod, count);
}

void DispelSome(SingleBuff& buff, Row row, int, AppliedRow&)
{
    buff.Manager->DispelSomeBuffs(row);
}

/// What the carrier's own last normal hit has cost somebody.
void StealLife(SingleBuff& buff, Row, int, AppliedRow&)
{
    // The exchange leaves 0 behind, so one hit pays once: a second application before the next hit
    // finds nothing to steal. The minus turns a stored 50 into damage of -50.
    float damage = -std::exchange(buff.Carrier->Hero->JobSkillRealDamage, 0.0f);
    buff.Carrier->GetDamage(damage, buff.Attacker.Get(), DamageResultTypes::Normal,
                            BuffEffectType::Life_Steal);
}

void ResetNormalAttack(SingleBuff& buff, Row, int, AppliedRow&)
{
    buff.Carrier->SetActorResetNormalAttack();
}

// A negative number drains the gauge; ChangeRage() keeps the result within its limits.
void ChangeGauge(SingleBuff& buff, Row row, int, AppliedRow&)
{
    ChangeRage(*buff.Carrier->Hero, static_cast<float>(row[1]));
}

// Overwrites the count instead of adding to it. An id that the hero doesn't have is passed over.
void SetCastCount(SingleBuff& buff, Row row, int, AppliedRow&)
{
    if (const auto skill = buff.Carrier->Hero->GetSkillByID(ToInt(row[1])))
    {
        skill->CastCount = ToInt(row[2]);
    }
}

void ResetSkills(SingleBuff& buff, Row row, int, AppliedRow&)
{
    // The numbers from index 1 on are skill ids. Each is looked for in both lists, so an id that
    // stands in both readies two entries.
    for (size_t i = 1; i < row.size(); ++i)
    {
        for (const auto* skills : {&buff.Carrier->Hero->Skills, &buff.Carrier->Hero->ExtraSkills})
        {
            if (const auto* skill = Client::FindKey(*skills, ToInt(row[i])))
            {
                (*skill)->SetSkillToReady();
            }
        }
    }
}

void ChangeStage(SingleBuff& buff, Row row, int, AppliedRow&)
{
    buff.Carrier->SetAvatarStage(ToInt(row[1]));
}

void Taunt(SingleBuff& buff, Row, int, AppliedRow&)
{
    buff.Carrier->TurnAgainst(buff.Attacker.Get());
}

/// For every damage row that the carrier deals from now on.
void ChangeAllDamage(SingleBuff& buff, Row row, int, AppliedRow&)
{
    // The level goes on a copy, as the row itself is const and belongs to the buff's record. It
    // comes last: a row of four numbers at level 3 is registered as five, with the 3 at index 4.
    EffectRow registered = row;
    registered.push_back(buff.GetSkillLevel());
    buff.Manager->AddChangeAllDamageAttrEffectCount(registered);
}

/// For the damage rows behind it.
void ChangeCurrentDamage(SingleBuff& buff, Row row, int, AppliedRow&)
{
    // The numbers from index 4 on are conditions between attacker and carrier. Each one that holds
    // makes the change once more: with two of them met, the attribute in row[1] is changed twice.
    for (size_t i = 4; i < row.size(); ++i)
    {
        if (SkillConditionChecker::IsBuffEffectReady(ToInt(row[i]), *buff.Attacker, *buff.Carrier))
        {
            buff.ChangeFormulaAttr(ToInt(row[1]), row[2], row[3], buff.GetSkillLevel(), 1);
        }
    }
}

// Rows of this sort are not reported unless they ask for it. The report goes first, so that it
// stands ahead of whatever the drop sets off.
void Drop(SingleBuff& buff, Row, int index, AppliedRow&)
{
    buff.Report(index, true);
    buff.Carrier->SetActorDrop();
}

// Here too the report comes before the act, ahead of whatever the death brings about.
void Kill(SingleBuff& buff, Row, int index, AppliedRow&)
{
    buff.Report(index, true);
    buff.Carrier->SetActorToDead();
}

void SetHpShare(SingleBuff& buff, Row row, int index, AppliedRow&)
{
    Client::Hero& hero = *buff.Carrier->Hero;
    // A share of the health held now, not of the maximum: 0.5 with 200 left gives 100.
    hero.SetHP(static_cast<float>(row[1]) * hero.GetHP());
    // A carrier that may not die is kept at 1, which also keeps it out of the death check below.
    if (hero.GetHP() <= 0 && buff.Manager->NotDie())
    {
        hero.SetHP(1);
    }
    buff.Report(index, true);
    buff.Carrier->Tell(News::HealthChanged{});
    // Comes last, so that the report and the news of the new health are out before a death is
    // dealt with.
    if (hero.GetHP() <= 0)
    {
        buff.Carrier->CheckActorDeadState();
    }
}

void FlyToPanel(SingleBuff& buff, Row row, int, AppliedRow&)
{
    // One piece of news for each number, all with the same position from the buff's context.
    for (size_t i = 1; i < row.size(); ++i)
    {
        buff.Carrier->Tell(News::Dropped{ToInt(row[i]), buff.GetContext().warHeadPos});
    }
}

// Grows the data of the attacker's hero, not the carrier's. The growth adds up over applications:
// 5 and then 5 again make 10.
void GrowClickDamage(SingleBuff& buff, Row row, int, AppliedRow&)
{
    if (buff.Attacker->Hero)
    {
        buff.Attacker->Hero->ClickShieldData.DamageGrow += static_cast<float>(row[1]);
    }
}

// The common part of the two cooldown rows below: `isMeant` chooses the skills, while row[1] and
// row[2] are passed on to each chosen one.
void ChangeCoolDowns(const SingleBuff& buff, Row row,
                     const std::function<bool(int id, const Skill&)>& isMeant)
{
    const auto skills = buff.Carrier->GetActorSkillManager()->GetAllSkills(); // a ready one may change them
    for (const auto& [id, skill] : skills)
    {
        // Skills that are ready are left out before the choice is asked, so `isMeant` sees only
        // those still cooling down.
        if (!skill->IsReady && isMeant(id, *skill))
        {
            skill->ChangeSkillLeftCD(ToInt(row[1]), static_cast<float>(row[2]));
        }
    }
}

/// All, or those that the row names.
void ChangeSkillCD(SingleBuff& buff, Row row, int, AppliedRow&)
{
    ChangeCoolDowns(buff, row,
                    [&](int id, const Skill&) {
                        // A row of three numbers names no skill and so means all. With {kind, 1,
                        // 2, 101, 102} only the skills 101 and 102 are changed. Rows hold doubles,
                        // hence the cast of the id.
                        return row.size() < 4 ||
                               std::find(row.begin() + 3, row.end(), static_cast<double>(id)) != row.end();
                    });
}

void ChangeSkillCDByType(SingleBuff& buff, Row row, int, AppliedRow&)
{
    // Here row[3] is a release type instead of an id, so one number covers all cooling skills of
    // that type.
    ChangeCoolDowns(buff, row,
                    [&](int, const Skill& skill)
                    { return static_cast<int>(skill.Item->ReleaseType) == ToInt(row[3]); });
}

void RemoveSkillEffect(SingleBuff& buff, Row row, int, AppliedRow&)
{
    // Outside a client battle nothing is announced. The third number may be missing: {kind, 7}
    // sets IsNeedEffect to false, {kind, 7, 1} sets it to true.
    if (Client::BattleTerms::Of(buff.Carrier->GetBattle()).IsClientBattle())
    {
        NotificationCenter::GetInstance().Announce(
            Events::REMOVE_SKILL_EFFECT,
            TavEventArgs()
                .Set(EventKeys::ActorId, buff.Carrier->ActorId)
                .Set(EventKeys::EffectId, ToInt(row[1]))
                .Set(EventKeys::IsNeedEffect, row.size() > 2 && ToInt(row[2]) == 1));
    }
}

void ClearEnergyBalls(SingleBuff& buff, Row, int, AppliedRow&)
{
    buff.Carrier->Tell(News::EnergyBallsLost{});
}

void ShowEnergyBalls(SingleBuff& buff, Row row, int, AppliedRow&)
{
    buff.Carrier->Tell(News::EnergyBallsWanted{ToInt(row[1])});
}

void Devour(SingleBuff& buff, Row row, int, AppliedRow&)
{
    NotificationCenter::GetInstance().Announce(Events::DEVOUR_EFFET,
                                               TavEventArgs()
                                                   .Set(EventKeys::ActorId, buff.Carrier->ActorId)
                                                   .Set(EventKeys::BuffType, ToInt(row[1])));
}

/// Ends those that have no more layers than that. False when the carrier has none of them.
bool CutLayers(const SingleBuff& cutter, int buffId, int layers)
{
    // Sorted into two lists before anything is changed, because StopWork() takes a buff out of the
    // manager and a change of layers runs rows again; either could alter the collection during the
    // walk. The shared pointers keep the buffs alive until both loops are through.
    std::vector<std::shared_ptr<SingleBuff>> cut;
    std::vector<std::shared_ptr<SingleBuff>> ended;
    for (const auto& [key, buff] : cutter.Manager->GetAllBuffs())
    {
        // With 3 layers and a cut of 2, one is left and the buff goes on; with 2 layers none would
        // be left, so it ends. AddBuffLayer() alone couldn't do that, since it never goes below
        // one layer.
        if (buff->Item->ItemID == buffId)
        {
            (buff->GetLayerCount() - layers < 1 ? ended : cut).push_back(buff);
        }
    }
    // A buff that an earlier turn of these loops has ended does no harm here: AddBuffLayer() and
    // StopWork() both return at once when it is no longer live.
    for (const auto& buff : cut)
    {
        buff->AddBuffLayer(-layers);
    }
    for (const auto& buff : ended)
    {
        buff->StopWork();
    }
    return !cut.empty() || !ended.empty();
}

// Ignores the answer of CutLayers(): without a buff of that id, nothing happens.
void CutDownLayer(SingleBuff& buff, Row row, int, AppliedRow&)
{
    CutLayers(buff, ToInt(row[1]), ToInt(row[2]));
}

// Brings in the second buff only when there was none of the first to cut. A cut that ends the
// first still counts as a cut, so the second comes with the next application at the earliest.
void CutDownLayerOrAdd(SingleBuff& buff, Row row, int, AppliedRow&)
{
    if (!CutLayers(buff, ToInt(row[1]), 1))
    {
        const auto& context = buff.GetContext();
        const auto added = Client::StaticConfigManager::GetInstance().Find(
            &Client::StaticConfigManager::GetBuffItemByItemID, ToInt(row[2]));
        // An id without a record adds nothing. Otherwise the new buff comes from the same
        // attacker, with the skill, target count and position of this buff's own context.
        if (added)
        {
            buff.Manager->HandleBuffEffect(context.school, added, *buff.Attacker, context.skill.Get(),
                                           context.targetsCount, context.warHeadPos, 0);
        }
    }
}

} // namespace

std::span<const BuffEffect> GetDirectEffects()
{
    // The number after the name is the least length of a row, its kind included, that the function
    // can read: Change_Skill_CD has 3, because row[2] is the last it reads without asking for the
    // size. The table is static because the returned span merely points at it.
    static constexpr BuffEffect effects[]{
        WhenTold({BuffEffectType::SkillInterrupt, "SkillInterrupt", 1, InterruptSkill<false>}),
        {BuffEffectType::Dispel_One_Buff, "Dispel_One_Buff", 1, Dispel<1, 1>},
        {BuffEffectType::Dispel_All_Buff, "Dispel_All_Buff", 1, Dispel<1, 0>},
        {BuffEffectType::Dispel_One_DeBuff, "Dispel_One_DeBuff", 1, Dispel<2, 1>},
        {BuffEffectType::Dispel_All_DeBuff, "Dispel_All_DeBuff", 1, Dispel<2, 0>},
        {BuffEffectType::Life_Steal, "Life_Steal", 1, StealLife},
        {BuffEffectType::Reset_Normal_Attack, "Reset_Normal_Attack", 1, ResetNormalAttack},
        WhenTold({BuffEffectType::Effect_Hero_CKL, "Effect_Hero_CKL", 2, ChangeGauge}),
        {BuffEffectType::Effect_Skill_CasteCount, "Effect_Skill_CasteCount", 3, SetCastCount},
        WhenTold({BuffEffectType::Reset_Skill_CD, "Reset_Skill_CD", 1, ResetSkills}),
        WhenTold({BuffEffectType::Change_Hero_Stage, "Change_Hero_Stage", 2, ChangeStage}),
        {BuffEffectType::BeTaunt, "BeTaunt", 1, Taunt},
        {BuffEffectType::Dispel_Some_Buffs, "Dispel_Some_Buffs", 1, DispelSome},
        {BuffEffectType::Change_All_Damage_Attr, "Change_All_Damage_Attr", 4, ChangeAllDamage},
        {BuffEffectType::Change_Current_Damage_Attr, "Change_Current_Damage_Attr", 4, ChangeCurrentDamage},
        WhenTold({BuffEffectType::Actor_Drop, "Actor_Drop", 1, Drop}),
        WhenTold({BuffEffectType::ItemFlyToUI, "ItemFlyToUI", 1, FlyToPanel}),
        {BuffEffectType::Click_Damage_Grow, "Click_Damage_Grow", 2, GrowClickDamage},
        WhenTold({BuffEffectType::Change_Skill_CD, "Change_Skill_CD", 3, ChangeSkillCD}),
        WhenTold(
            {BuffEffectType::Change_Skill_CD_By_Type, "Change_Skill_CD_By_Type", 4, ChangeSkillCDByType}),
        WhenTold({BuffEffectType::Actor_To_Dead, "Actor_To_Dead", 1, Kill}),
        WhenTold({BuffEffectType::Actor_Init_Hp_Percent, "Actor_Init_Hp_Percent", 2, SetHpShare}),
        WhenTold({BuffEffectType::Remove_Skill_Effect, "Remove_Skill_Effect", 2, RemoveSkillEffect}),
        WhenTold({BuffEffectType::Clear_Energy_Ball, "Clear_Energy_Ball", 1, ClearEnergyBalls}),
        WhenTold({BuffEffectType::Show_Energy_Ball, "Show_Energy_Ball", 2, ShowEnergyBalls}),
        WhenTold({BuffEffectType::SkillInterrupt_Force, "SkillInterrupt_Force", 1, InterruptSkill<true>}),
        {BuffEffectType::Devour, "Devour", 2, Devour},
        {BuffEffectType::CutDownBuffLayer, "CutDownBuffLayer", 3, CutDownLayer},
        {BuffEffectType::CutDownBuffLayerAndAddBuff, "CutDownBuffLayerAndAddBuff", 3, CutDownLayerOrAdd},
    };
    return effects;
}

} // namespace TavGamePlay
