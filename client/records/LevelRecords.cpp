/*
 * Holds the conversions for level records whose columns cannot be taken as they stand.
 */
#include "client/records/LevelRecords.h"

#include "client/config/DescriptionFormatter.h"

namespace Client
{

Record::OrNone<std::string> MapEnemyItem::NoneForEmpty(const Text& text)
{
    if (text.empty())
    {
        return {};
    }
    return text;
}

MapEnemyItem::ConditionsByPlot MapEnemyItem::PlotsOf(const IntRows& plots)
{
    ConditionsByPlot conditions;
    for (const Ints& plot : plots)
    {
        if (!plot.empty())
        {
            // Row {7, 2, 3} gives plot 7 the conditions {2, 3}, and {7} gives it none. Empty rows
            // are skipped because they have no plot[0].
            AddKey(conditions, plot[0], Ints(plot.begin() + 1, plot.end()));
        }
    }
    return conditions;
}

void LevelParamItem::Complete(RecordSource& source)
{
    // Reads "recommendV0" to "recommendV12", so index i of RecommendData belongs to column i.
    for (int i = 0; i <= 12; ++i)
    {
        RecommendData.push_back(source.Read<Ints>("recommendV" + std::to_string(i)));
    }
}

void BattleStarRuleItem::Complete(RecordSource& source)
{
    Desc = DescriptionFormatter::GetInstance().DescFormat(source.GetTextKey("desc"), RuleValue);
}

} // namespace Client
