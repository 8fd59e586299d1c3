#include "client/records/ActivityRecords.h"

#include "engine/core/Rounding.h"

namespace Client
{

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
