/*
 * Turns a map with item ids as text keys into rows of id and count, in the same order: "301" with
 * 5 becomes {301, 5}.
 */
#include "client/records/RewardRecords.h"

namespace Client
{

Record::IntRows AllianceBossRewardItem::RowsOf(const IntMap& items)
{
    IntRows rows;
    for (const auto& [key, count] : items)
    {
        const auto item = Engine::ParseInt(key);
        if (!item)
        {
            throw TableError(Engine::Concat("\"", key, "\" is no item id"));
        }
        rows.push_back({*item, count});
    }
    return rows;
}

} // namespace Client
