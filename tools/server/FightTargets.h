#pragma once

#include "client/skills/effects/EffectRange.h"
#include "tools/server/ServedFighter.h"

#include <random>

namespace Tools
{

/// Chance in one fight, which repeats from its seed.
class FightChance
{
public:
    explicit FightChance(uint32_t seed) : random(seed) {}

    /// Up to 1, both ends included.
    float Value() { return std::uniform_real_distribution<float>(0, 1)(random); }
    bool Draw(float chance) { return Value() <= chance && chance > 0; }
    size_t Pick(size_t count) { return random() % count; }

private:
    std::minstd_rand random;
};

/// What a cast is aimed at: a fighter, or a place.
struct FightTarget
{
    int fighter = 0;
    float x = 0;
    float z = 0;
    int uid = 0; // the player whose team is there
};

/// Whom a fighter finds, by the rules that the device has for its own fights.
class FightTargets
{
public:
    using Fighter = ServedFighter;
    using Found = std::vector<Fighter*>;

    FightTargets(std::vector<Fighter>& all, FightChance& chance) : all(all), chance(chance) {}

    /// `rule` is a number of the tables; a range below 0 is none, and a count of 0 means all.
    Found Find(Fighter& self, int rule, int side, float range, int count);
    /// Whom a skill effect reaches now. Without a shape it is only who was aimed at.
    Found FindReached(const SkillTables::Effect& effect, Fighter& caster, const FightTarget& aim);
    bool Hold(const SkillTables::Conditions& conditions, Fighter& searcher, float range);
    static bool IsInRange(const Fighter& from, const Fighter& to, float range);

private:
    Found GetCamp(const Fighter& self, int side, float range) const;
    void Pick(Found& found, const Fighter& self, int rule, int count);
    int Count(const SkillTables::Condition& condition, const Fighter& searcher, const Found& found) const;

    std::vector<Fighter>& all;
    FightChance& chance;
};

} // namespace Tools
