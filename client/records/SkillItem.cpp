/*
 * Finishes a skill after its columns have been read. Complete() first spreads the rows of
 * SpecialArgs over members that have no column of their own, where the first row picks the meaning
 * of the others. It then walks from the skill to its effects and from those to their buffs,
 * through the getters of StaticConfigManager, and gathers the templates, summoned monsters and
 * sounds to load. An effect or buff that can't be read is passed over, while a row too short for
 * its type throws out of Complete().
 */
#include "client/records/SkillItem.h"

#include "client/records/SkillRecords.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Rounding.h"

namespace Client
{

using Engine::ToInt;

Record::Ints SkillItem::HintsOf(const IntRows& hints)
{
    Ints firsts;
    for (const Ints& hint : hints)
    {
        firsts.push_back(hint.at(0));
    }
    return firsts;
}

// The last row flagged with 1 wins: {{1, 0}, {3, 1}} gives Stun, and no flagged row gives None.
// at(1) has checked the row's length before hint[0] is taken.
SkillOperationHint SkillItem::BossHintOf(const IntRows& hints)
{
    auto shown = SkillOperationHint::None;
    for (const Ints& hint : hints)
    {
        if (hint.at(1) == 1)
        {
            shown = static_cast<SkillOperationHint>(hint[0]);
        }
    }
    return shown;
}

void SkillItem::Complete(RecordSource&)
{
    ReadSpecialArgs();
    CollectSkillResources();
}

void SkillItem::ReadSpecialArgs()
{
    // Set ahead of the early return, so that a skill without special arguments has it too; only
    // ReadBulletPlacement() may clear it.
    IsUseBirthRadius = true;
    if (SpecialArgs.empty())
    {
        return;
    }
    const auto value = [this](size_t row) { return SpecialArgs.at(row).at(0); };
    SpecialType = static_cast<SkillSpecialArgTypes>(ToInt(value(0)));
    switch (SpecialType)
    {
    case SkillSpecialArgTypes::Rotation:
        NeedSelfRotation = true;
        RotateSpeed = value(1);
        RotateDuration = value(2);
        RotateType = static_cast<RotationTypes>(ToInt(value(3)));
        if (EffectInterval != 0)
        {
            // Replaces the number from the effectCount column: a duration of 6 at an interval of
            // 0.5 makes 12. An interval of 0 can't be divided by and leaves the column's number.
            EffectCount = Engine::RoundToInt(RotateDuration / EffectInterval);
        }
        break;
    case SkillSpecialArgTypes::BulletPosInfo:
        ReadBulletPlacement();
        break;
    case SkillSpecialArgTypes::LimitBulletCount:
        IsBulletCountLimit = ToInt(value(1)) == 1;
        break;
    case SkillSpecialArgTypes::GamblerBossDice:
        NeedFixedBulletPos = true;
        BulletCount = ToInt(value(2)) == 1 ? 6 : 1;
        break;
    case SkillSpecialArgTypes::Shuttle:
        IsShuttle = true;
        FindNextTargetRange = value(1);
        MoveToTargetDuration = value(2);
        break;
    default:
        break;
    }
}

void SkillItem::ReadBulletPlacement()
{
    const size_t rows = SpecialArgs.size();
    const auto range = [this](size_t row, float& from, float& to)
    {
        // at(row) throws for a missing row, so rows 1 to 3 are required, and the optional ones
        // need a test of the row count first.
        from = SpecialArgs.at(row).at(0);
        to = SpecialArgs[row].at(1);
    };
    const auto number = [this](size_t row) { return ToInt(SpecialArgs[row].at(0)); };

    NeedFixedBulletPos = true;
    range(1, MinBirthAngle, MaxBirthAngle);
    range(2, MinRadius, MaxRadius);
    range(3, DirectMinDegree, DirectMaxDegree);
    if (rows > 4)
    {
        range(4, NextExplosionMinDegree, NextExplosionMaxDegree);
    }
    if (rows > 5)
    {
        range(5, NextBulletMinDegree, NextBulletMaxDegree);
    }
    BulletCount = rows > 6 ? number(6) : 1;
    // Stays true when the row is missing, and only a 0 turns it off, while the next flag needs a 1
    // to turn on.
    NeedDependLastBullet = rows <= 7 || number(7) != 0;
    NeedDependAttackerRotation = rows > 8 && number(8) == 1;
    IsUseBirthRadius = rows <= 9;
    // Up to nine rows there is no offset range of its own, and row 2, the birth radius, serves
    // again. From ten rows on, row 9 gives it.
    range(IsUseBirthRadius ? 2 : 9, MinOffsetRadius, MaxOffsetRadius);
    if (rows > 10)
    {
        range(10, NextExplosionMinRadius, NextExplosionMaxRadius);
    }
    if (rows > 11)
    {
        range(11, NextBulletMinRadius, NextBulletMaxRadius);
    }
}

void SkillItem::CollectSkillResources()
{
    for (const IntRows* effects : {&CommonEffect, &WarheadDisEffect})
    {
        for (const Ints& explosion : *effects)
        {
            for (const int id : explosion)
            {
                ArrageEffectItemResources(id);
            }
        }
    }
}

void SkillItem::ArrageEffectItemResources(int id)
{
    const auto effect =
        StaticConfigManager::GetInstance().Find(&StaticConfigManager::GetSkillEffectItemByItemID, id);
    if (!effect) // the skill does all the rest
    {
        return;
    }
    if (!effect->ParticleURL.empty())
    {
        ResourcesURL.push_back(effect->ParticleURL);
    }
    for (const Ints* buffs : {&effect->StartBuffs, &effect->EffectBuffs, &effect->EndBuffs})
    {
        for (const int buff : *buffs)
        {
            ArrangeBuffItemResources(buff);
        }
    }
}

void SkillItem::ArrangeBuffItemResources(int id)
{
    const auto buff = StaticConfigManager::GetInstance().Find(&StaticConfigManager::GetBuffItemByItemID, id);
    if (!buff)
    {
        return;
    }
    for (const TextRows* particles : {&buff->ParticleURL1, &buff->ParticleURL2, &buff->ParticleURL3})
    {
        for (const Texts& particle : *particles)
        {
            ResourcesURL.push_back(particle.at(0));
        }
    }
    for (const std::vector<double>& effect : buff->Effects)
    {
        const auto type = static_cast<BuffEffectType>(effect.empty() ? 0 : ToInt(effect[0]));
        if (type == BuffEffectType::Summon_Actor || type == BuffEffectType::Summon_Trap)
        {
            // Counts rows of effects: two rows that summon 12 give the pair 12 and 2.
            ++GetOrAdd(SummonInfo, ToInt(effect.at(1)));
        }
    }
    for (const int audio : {buff->Audio1, buff->Audio2, buff->Audio3})
    {
        // 0 stands for no sound, and a sound already listed is not added again; ResourcesURL, by
        // contrast, keeps repeats.
        if (audio != 0 && std::find(AudioIds.begin(), AudioIds.end(), audio) == AudioIds.end())
        {
            AudioIds.push_back(audio);
        }
    }
}

} // namespace Client

DESCRIBE_ENUM(Client::SkillReleaseTypes, None, JobSkill, SmallSkill, BigSkill, PassiveSkill, BuffSkill,
              AuraSkill, ArtifactSkill, ImmediatePassiveSkill, BattleSkill)
DESCRIBE_ENUM(Client::SkillPosType, JobSkill, BigSkill, SmallSkill, PassiveSkill1, PassiveSkill2,
              PassiveSkill3, PassiveSkill4, PassiveSkill5, PassiveSkill6)
