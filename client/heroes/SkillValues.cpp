/*
 * Applies one row of growth or of a buff to the numbers and effect ids of a skill, or undoes it.
 * Change reads the kind from index 2 of the row and the amount from index 3, which it multiplies
 * by the layers; for effect ids index 3 selects the list instead. Limit belongs after the last
 * Change, since sums may pass below 0 on the way.
 */
#include "client/heroes/SkillValues.h"
#include "client/base/Numbers.h"
#include "engine/core/Rounding.h"

namespace Client
{

namespace
{

enum Kind
{
    EffectIds = 1,
    CoolDown,
    FirstCoolDown,
    EffectCount,
    EffectInterval,
    TargetCount,
    ReplacedEffectId,
    ActionTime,
    SingTime,
    GuideTime
};

int IntAt(const std::vector<double>& row, size_t index)
{
    return Engine::ToInt(ValueAt(row, index));
}

void RemoveFirst(std::vector<int>& ids, int id)
{
    // Only the first match goes, so an equal id that another row has added stays.
    if (const auto found = std::ranges::find(ids, id); found != ids.end())
    {
        ids.erase(found);
    }
}

} // namespace

SkillValues::Rows* SkillValues::FindRows(int selector)
{
    return selector == 1   ? &StartEffect
           : selector == 2 ? &CommonEffect
           : selector == 3 ? &WarheadDisEffect
                           : nullptr;
}

void SkillValues::Change(const std::vector<double>& row, int layers)
{
    // Layers of 0 count as adding: an id still goes in, while amounts change by 0.
    const bool isAdd = layers >= 0;
    const float change = static_cast<float>(layers) * static_cast<float>(ValueAt(row, 3));
    // Multiplied in 64 bits and then cut to the range of int, so large layers cannot overflow.
    const int wholeChange = Engine::Saturate<int>(int64_t(layers) * IntAt(row, 3));
    Rows* rows = FindRows(IntAt(row, 3));
    switch (IntAt(row, 2))
    {
    case EffectIds:
    {
        if (rows == nullptr)
        {
            return;
        }
        const int id = IntAt(row, 4);
        // Hits may explode several times: there the row says which one it means, counted from 1.
        const size_t place = rows == &CommonEffect ? static_cast<size_t>(std::max(IntAt(row, 5), 1)) - 1 : 0;
        if (place < rows->size())
        {
            auto& ids = (*rows)[place];
            if (isAdd)
            {
                ids.insert(ids.begin(), id);
            }
            else
            {
                RemoveFirst(ids, id);
            }
        }
        else if (isAdd)
        {
            // A place past the end appends a single row, and taking back from such a place does
            // nothing.
            rows->push_back({id});
        }
        return;
    }
    case CoolDown:
        SkillCD += change;
        return;
    case FirstCoolDown:
        SkillInitCD += change;
        return;
    case Kind::EffectCount:
        EffectCount += wholeChange;
        return;
    case Kind::EffectInterval:
        EffectInterval += change;
        return;
    case Kind::TargetCount:
        TargetCount += wholeChange;
        return;
    case ReplacedEffectId:
        if (rows != nullptr)
        {
            // Taking back swaps the two ids: a row with 7 and 9 turns each 7 into 9, and later
            // each 9 into 7.
            const int before = IntAt(row, isAdd ? 4 : 5);
            const int after = IntAt(row, isAdd ? 5 : 4);
            for (auto& ids : *rows)
            {
                std::ranges::replace(ids, before, after);
            }
        }
        return;
    case SingTime:
        SingDuration += change;
        // Singing is part of the whole action, so both durations move together; guiding below
        // works alike.
        ActionDuration += change;
        return;
    case GuideTime:
        GuideDuration += change;
        ActionDuration += change;
        return;
    case ActionTime:
        ActionDuration += change;
        return;
    default:
        return;
    }
}

void SkillValues::Limit()
{
    // Cut only at the end: 4 with -5 and +3 gives 2, but a cut in between would give 3.
    SkillCD = std::max(SkillCD, 0.0f);
    SkillInitCD = std::max(SkillInitCD, 0.0f);
    EffectInterval = std::max(EffectInterval, 0.0f);
}

} // namespace Client
