/*
 * Reads the compound cells of the skill tables: a condition cell splits into its operator and its
 * ids, and each row of an effect's specialArgs sets the members that its first number selects.
 * Rows with other numbers are ignored.
 */
#include "client/records/SkillRecords.h"

#include "engine/core/Rounding.h"

namespace Client
{

using Engine::ToInt;

LogicalOperators OperatorOf(const Record::IntRows& condition)
{
    return condition.empty() ? LogicalOperators::None : static_cast<LogicalOperators>(condition[0].at(0));
}

Record::Ints ConditionsOf(const Record::IntRows& condition)
{
    // One row is the operator alone. {{2}, {11, 12}} gives And from OperatorOf, and 11 and 12 from
    // here; rows between the first and the last are skipped.
    return condition.size() < 2 ? Record::Ints() : condition.back();
}

void SkillEffectItem::Complete(RecordSource& source)
{
    for (const Floats& row : source.Read<FloatRows>("specialArgs"))
    {
        switch (ToInt(row.at(0)))
        {
        case 1:
            CanEffectTimes = ToInt(row.at(1));
            break;
        case 2:
            DelayTime = row.at(1);
            break;
        case 3:
            CanChangeRangeValue = true;
            // Index 4 counts the kind in front; the same number is also the fourth of
            // ChangeRangeValueParams, which drops only the kind.
            StopChangeRangeType = ToInt(row.at(4));
            ChangeRangeValueParams = Floats(row.begin() + 1, row.end());
            break;
        case 4:
            IsProgressEffectType = true;
            ProgressForwardTime = row.at(1);
            ProgressReverseTime = row.at(2);
            ProgressMode = static_cast<ProgressEffectType>(ToInt(row.at(3)));
            if (ProgressMode == ProgressEffectType::BothSideCanInversion)
            {
                ProgressForwardTimeInversion = row.at(4);
                ProgressReverseTimeInversion = row.at(5);
            }
            break;
        case 6:
            IsCheckEffectByActorMove = true;
            break;
        default:
            break;
        }
    }
}

} // namespace Client
