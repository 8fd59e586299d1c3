#pragma once

#include "client/records/BuffEnums.h"

namespace TavGamePlay
{

class SingleBuff;

/// A row of a buff's record: its type, then that type's own numbers.
using EffectRow = std::vector<double>;

/// What one row of a running buff has really done, written by the function that did it. The end undoes this
/// and nothing else.
struct AppliedRow
{
    int times = 0;
    double value = 0;
    std::vector<std::pair<int, float>> attributes; // by index, where a row changes several or their amount
};

/// One kind of effect row. The kinds lie in one table, by their numbers, whose rows name functions that stand
/// side by side in the file of their family: DirectEffects, AbnormalEffects, TimingEffects, AttributeEffects,
/// SpecialEffects.
struct BuffEffect
{
    using Apply = void (*)(SingleBuff& buff, const EffectRow& row, int index, AppliedRow& applied);

    Client::BuffEffectType type{};
    const char* name = "";
    size_t columns = 1;    // the fewest a row has, with the type
    Apply apply = nullptr; // none: the kind only counts or reports
    Apply undo = nullptr;  // lasting kinds

    Client::BuffTypes GetFamily() const;

    /// Null for a number that is none of them.
    static const BuffEffect* Find(Client::BuffEffectType type);
    static std::span<const BuffEffect> GetAll();
};

/// By the hundreds of the type.
Client::BuffTypes GetBuffFamily(Client::BuffEffectType type);

} // namespace TavGamePlay
