#pragma once

#include "client/records/BuffEnums.h"

namespace TavGamePlay
{

class SingleBuff;

/// A row of a buff's record: its type, then that type's own numbers.
using EffectRow = std::vector<double>;

/// What one row of a running buff has really done. The end undoes this and nothing else.
struct AppliedRow
{
    int times = 0;    // since it was last undone; counted by the buff
    double value = 0; // free for the function: what it has added, say
    bool isReported = false;
};

/// One kind of effect row. The rows of this table stand beside their functions, in the file of their family.
///
/// `apply` runs with each application; `times` counts it already. One that finds nothing to do sets it back,
/// and nothing is reported or undone. One that fails half way counts as done: `undo` must stand that. `undo`
/// runs once, however often the row was applied, and reads in `times` how often that was. The carrier is
/// there in both, the attacker in `apply`. Both may end, re-apply or kill anything, their own buff and its
/// carrier included.
struct BuffEffect
{
    using Apply = void (*)(SingleBuff& buff, const EffectRow& row, int index, AppliedRow& applied);
    /// What becomes of it in a battle that a server decides.
    enum class Served
    {
        No,       // the server alone knows of it
        WhenTold, // it happens when the server says so, with its numbers
        WithBuff  // it is there as long as its buff
    };

    Client::BuffEffectType type{};
    const char* name = "";
    size_t columns = 1;    // the fewest a row has, with the type; shorter ones are logged and passed over
    Apply apply = nullptr; // none: the kind only counts or reports
    Apply undo = nullptr;  // lasting kinds
    bool isAnewEachTick = false; // a lasting kind that looks at the fight again, so an extension brings more
    Served served = Served::No;

    Client::BuffTypes GetFamily() const;
    /// Undone at the end: everything but direct and special rows.
    bool IsLasting() const;

    /// Null for a number that is none of them.
    static const BuffEffect* Find(Client::BuffEffectType type);
    static std::span<const BuffEffect> GetAll();
};

constexpr BuffEffect WhenTold(BuffEffect effect)
{
    effect.served = BuffEffect::Served::WhenTold;
    return effect;
}
constexpr BuffEffect WithBuff(BuffEffect effect)
{
    effect.served = BuffEffect::Served::WithBuff;
    return effect;
}

/// By the hundreds of the type.
Client::BuffTypes GetBuffFamily(Client::BuffEffectType type);
Client::BuffEffectType GetRowType(const EffectRow& row);

/// What a state keeps its carrier from; nothing for all other rows.
struct Hindrance
{
    bool attacks = false;
    bool moves = false;
    bool casts = false;
};
Hindrance GetHindrance(Client::BuffEffectType type); // AbnormalEffects.cpp

// The parts of the table.
std::span<const BuffEffect> GetDamageEffects();    // DamageEffects.cpp: 101 to 108
std::span<const BuffEffect> GetDirectEffects();    // DirectEffects.cpp: from 109
std::span<const BuffEffect> GetAbnormalEffects();  // AbnormalEffects.cpp: 301 to 403
std::span<const BuffEffect> GetShieldEffects();    // ShieldEffects.cpp: timing rows that shield and redirect
std::span<const BuffEffect> GetTimingEffects();    // TimingEffects.cpp: all other timing rows
std::span<const BuffEffect> GetAttributeEffects(); // AttributeEffects.cpp: 600
std::span<const BuffEffect> GetSpecialEffects();   // SpecialEffects.cpp: 701 to 714

} // namespace TavGamePlay
