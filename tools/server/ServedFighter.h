#pragma once

#include "client/heroes/AttributeArray.h"
#include "client/records/BuffEnums.h"
#include "tools/server/SkillTables.h"

namespace TavGamePlay
{
struct Hindrance;
}

namespace Tools
{

/// One skill in the hands of its fighter.
struct ServedSkill : SkillTables::Skill
{
    int64_t full = 0; // by then all charges are there, in milliseconds of the fight
    int uses = 0;     // each ends what is left of the one before it

    int64_t GetFirstPause(float shorter) const;
    int64_t GetPause(float shorter) const;
    /// When there is one.
    int64_t GetReady(float shorter) const { return full - (charges - 1) * GetPause(shorter); }
    void Begin(int now, float shorter);
    void Spend(int now, float shorter);
};

/// A buff that lies on a fighter, or does something to him once.
struct ServedBuff
{
    struct Done // of a row, until it is undone
    {
        int times = 0;
        float value = 0;
    };

    int number = 0; // nobody else has it
    int id = 0;
    int caster = 0;
    int skill = 0;
    int level = 1; // of the skill
    int layers = 1;
    int targets = 1; // who share it
    std::vector<Done> rows = {};
};

/// One who takes part in a fight that the server decides. The values go by the rules of Client::Hero.
struct ServedFighter
{
    using Attribute = Client::HeroAttributes;

    int id = 0;
    int item = 0;
    int level = 1;
    int uid = 0;
    int camp = 1;
    int monster = 0;
    bool isAutomatic = false;
    float x = 0;
    float z = 0;
    float radius = 0; // the room that he takes
    std::vector<int> talents = {};
    Client::AttributeArray start = {};
    Client::AttributeArray bonus = {}; // by his buffs
    Client::AttributeArray aura = {};  // by whoever of his side gives it
    float interval = 0;                // seconds between his attacks
    float hp = 0;
    float shield = 0;
    int shieldType = 0;
    std::vector<ServedSkill> skills = {};
    std::vector<ServedBuff> buffs = {};
    std::map<Client::BuffEffectType, int> states = {};

    int free = 0;           // until then he does something, or nothing
    bool hasToRest = false; // after it
    int target = 0;
    int cast = 0;        // how many there have been
    int casting = 0;     // the skill of the last one
    int brokenOff = 0;   // all casts up to this one
    int interrupted = 0; // so often

    struct Way
    {
        float x = 0;
        float z = 0;
        int opponent = 0;
        int told = 0; // when clients heard of it
    };
    std::optional<Way> way = {}; // while he walks

    float GetBattleValue(Attribute attribute) const;
    float GetAttackDamage() const { return GetBattleValue(Attribute::AttackDamage); }
    float GetAbilityPower() const { return GetBattleValue(Attribute::AbilityPower); }
    float GetMaxHP() const { return std::round(GetBattleValue(Attribute::MaxHp)); }
    float GetHP() const { return hp; }
    float GetHPShare() const { return hp / std::max(GetMaxHP(), 1.0f); }
    /// The share by which his skills are ready sooner.
    float GetHaste() const { return GetBattleValue(Attribute::ChangeSkillCdPercent); }
    /// Seconds that he rests after an attack.
    float GetRest() const;

    bool IsLiving() const { return hp > 0; }
    bool Is(Client::BuffEffectType state) const { return states.contains(state); }
    bool CanAttack() const;
    bool CanCast() const;
    bool CanMove() const;

    /// His usual attack; null for whom has none.
    const ServedSkill* GetAttack() const;
    ServedSkill* GetAttack() { return const_cast<ServedSkill*>(std::as_const(*this).GetAttack()); }
    ServedSkill* FindSkill(int skill);
    ServedBuff* FindBuff(int number);

private:
    bool IsKeptFrom(bool TavGamePlay::Hindrance::*what) const;
};

} // namespace Tools
