/*
 * Reckons when a skill's charges are ready, and what a fighter's values and states let him do. All
 * charges rest on one time, full: Begin sets it, Spend pushes it on, and GetReady counts back from
 * it. Battle values are summed anew from start, bonus and aura at each call, so a change to one of
 * those shows at once.
 */
#include "tools/server/ServedFighter.h"
#include "client/records/SkillEnums.h"
#include "client/skills/buffs/BuffEffect.h"
#include "engine/core/Rounding.h"

namespace Tools
{

int64_t ServedSkill::GetFirstPause(float shorter) const
{
    return Engine::ToInt(SkillInitCD * (1 - shorter) * 1000);
}

int64_t ServedSkill::GetPause(float shorter) const
{
    return Engine::ToInt(SkillCD * (1 - shorter) * 1000);
}

void ServedSkill::Begin(int now, float shorter)
{
    // With 2 charges, a first pause of 3000 and a pause of 8000, full is 11000 for now 0, and
    // GetReady gives 3000.
    full = now + GetFirstPause(shorter) + (charges - 1) * GetPause(shorter);
}

/// An artifact's is there once.
void ServedSkill::Spend(int now, float shorter)
{
    constexpr int64_t forGood = 3'600'000;
    // A full that has passed counts as now, so that a long wait earns no charges beyond the limit.
    full = std::max<int64_t>(full, now) +
           (type == Client::SkillReleaseTypes::ArtifactSkill ? forGood : GetPause(shorter));
}

float ServedFighter::GetBattleValue(Attribute attribute) const
{
    constexpr int growing = 5; // the attributes 1 to 5, with their percent bonuses behind them
    const float added = At(bonus, attribute) + At(aura, attribute);
    if (attribute < Attribute::AttackDamage || attribute > Attribute::MaxHp)
    {
        return At(start, attribute) + added;
    }
    const auto percent = static_cast<Attribute>(static_cast<int>(attribute) + growing);
    // Percent bonuses raise the start value alone: 100 with 0.2 and 0.1 in percent and 15 added
    // gives 145.
    return At(start, attribute) * (1 + At(bonus, percent) + At(aura, percent)) + added;
}

float ServedFighter::GetRest() const
{
    constexpr float slowest = 0.01f;
    const ServedSkill* const attack = GetAttack();
    const float length = attack != nullptr ? attack->ActionDuration : 0;
    // The floor keeps the division below from a speed of zero or less.
    const float speed = std::max(1 + GetBattleValue(Attribute::AttackIntervalPercent), slowest);
    // Length 0.5, interval 1.5 and speed 1.25 give 2 / 1.25 - 0.5 = 1.1 seconds; speed 5 would
    // give -0.1, so there is no rest.
    return std::max((length + interval) / speed - length, 0.0f);
}

bool ServedFighter::CanAttack() const
{
    return !IsKeptFrom(&TavGamePlay::Hindrance::attacks);
}

bool ServedFighter::CanCast() const
{
    return !IsKeptFrom(&TavGamePlay::Hindrance::casts);
}

bool ServedFighter::CanMove() const
{
    return !IsKeptFrom(&TavGamePlay::Hindrance::moves);
}

bool ServedFighter::IsKeptFrom(bool TavGamePlay::Hindrance::*what) const
{
    // One hindering state is enough; the numbers kept with the states don't matter here.
    return std::ranges::any_of(states, [what](const auto& state)
                               { return TavGamePlay::GetHindrance(state.first).*what; });
}

const ServedSkill* ServedFighter::GetAttack() const
{
    const auto found =
        std::ranges::find(skills, Client::SkillReleaseTypes::JobSkill, &SkillTables::Skill::type);
    return found != skills.end() ? &*found : nullptr;
}

ServedSkill* ServedFighter::FindSkill(int skill)
{
    const auto found = std::ranges::find(skills, skill, &SkillTables::Skill::id);
    // This points into skills, so it holds only until that vector grows or shrinks.
    return found != skills.end() ? &*found : nullptr;
}

ServedBuff* ServedFighter::FindBuff(int number)
{
    const auto found = std::ranges::find(buffs, number, &ServedBuff::number);
    return found != buffs.end() ? &*found : nullptr;
}

} // namespace Tools
