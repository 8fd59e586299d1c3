#include "client/records/ActivityRecords.h"

#include "client/base/TimeManager.h"
#include "engine/core/Rounding.h"

namespace Client
{

int64_t ActivityGiftItem::TimeStampOf(const Text& date)
{
    return date.empty() ? 0 : TavGamePlay::TimeManager::DateConvertTimeStamp(date);
}

ActivityMonthCard::ValuesById ActivityMonthCard::PrivilegesOf(const FloatRows& rows)
{
    ValuesById values;
    for (const Floats& row : rows)
    {
        AddKey(values, Engine::ToInt(row.at(0)), row.at(1));
    }
    return values;
}

} // namespace Client
