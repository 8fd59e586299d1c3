#pragma once

#include "client/heroes/SkillValues.h"
#include "client/skills/Ticks.h"
#include "engine/core/Json.h"

namespace Client
{
enum class BuffEffectRangeType;
enum class SkillReleaseTypes;
} // namespace Client

namespace Tools
{

/// Skills as the content's tables tell them, with whom their effects reach and what their buffs do. All that
/// a skill can set off is read with it, so that a fight asks no table later. What a table lacks costs only
/// itself.
class SkillTables
{
public:
    using Json = Engine::Json;
    /// A row of a table; null where there is none.
    using FindRow = std::function<Json(const std::string& table, const Json& id)>;
    using Row = std::vector<double>;
    using Ints = std::vector<int>;
    using Ticks = TavGamePlay::Ticks;

    struct Condition
    {
        int side = 0;
        int rule = 0;
        int count = 0;
        int type = 0;
        double value = 0;
    };
    struct Conditions
    {
        bool areAllNeeded = false;
        std::vector<Condition> list; // none: they hold
    };
    struct Buff
    {
        std::vector<Row> rows;
        int side = 0; // who can get it, seen from its caster
        int kind = 0; // 1 for his good, 2 not
        Ticks ticks;  // without a duration it only does something once
        int layers = 0;
        Row chance;
        Ints endings; // what ends it early
        bool canBeDispelled = false;
        Conditions conditions;
    };
    struct Effect
    {
        int side = 0;
        int rule = 0;
        int count = 0;
        int point = 0; // on what its shape lies
        Client::BuffEffectRangeType shape{};
        std::vector<float> size;
        Ticks ticks;
        Ints startBuffs;
        Ints tickBuffs;
        Ints endBuffs;
        int most = 0; // so many times it works; 0: always
        float delay = 0;
        bool isShown = false; // something lies on the ground

        Ints GetBuffs() const;
    };
    struct Skill : Client::SkillValues
    {
        int id = 0;
        int level = 1;
        Client::SkillReleaseTypes type{};
        int side = 0;
        Ints rules; // the first that finds somebody counts
        float range = 0;
        int priority = 0;
        float hitPoint = 0; // seconds from the end of its song to the first hit
        int charges = 1;
        int interruptions = 0; // so many end it; 0: none
        Conditions conditions;
        bool isTriggered = false; // by something that happens
        bool looksAgain = false;  // for targets, before each wave
        float dashRange = -1;     // of one that goes from target to target; below 0: it doesn't
    };

    explicit SkillTables(FindRow findRow) : findRow(std::move(findRow)) {}

    /// A hero's, as he has learned them, with what his talents and friends make of them.
    std::vector<Skill> ReadHero(const Json& hero);
    /// Nothing for one that the tables don't know.
    std::optional<Skill> Read(int id, int level);

    /// Of what has been read; null for all else.
    const Effect* FindEffect(int id) const { return Find(effects, id); }
    const Buff* FindBuff(int id) const { return Find(buffs, id); }

private:
    template <class T> static const T* Find(const std::map<int, T>& all, int id)
    {
        const auto found = all.find(id);
        return found != all.end() ? &found->second : nullptr;
    }
    std::optional<Skill> ReadSkill(int id, int level) const;
    void ReadEffects(const Skill& skill);
    void ReadEffect(int id);
    void ReadBuff(int id);
    Conditions ReadConditions(const Json& cell) const;

    FindRow findRow;
    std::map<int, Effect> effects;
    std::map<int, Buff> buffs;
};

} // namespace Tools
