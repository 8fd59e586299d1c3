/*
 * Checks that no two columns of the known tables share a metaId, and that columns and tables are
 * found by name.
 */
#include "client/config/ConfigTable.h"

#include <gtest/gtest.h>

using Client::ConfigTable;

TEST(ConfigTable, TellsColumnsApartAsTheFilesDo)
{
    size_t columns = 0;
    std::set<int32_t> metaIds;
    for (const ConfigTable& table : ConfigTable::All())
    {
        columns += table.GetColumns().size();
        for (const auto& column : table.GetColumns())
        {
            metaIds.insert(column.metaId);
        }
    }
    // The set drops duplicates, so the sizes are equal only while all ids differ.
    EXPECT_EQ(metaIds.size(), columns); // the files tell columns apart by them

    const ConfigTable& skills = ConfigTable::Get("skill_base");
    EXPECT_EQ(skills.GetColumn("id").metaId, 600001);
    EXPECT_EQ(skills.GetColumn("releaseCount").metaId, 601222);
    EXPECT_EQ(ConfigTable::Get("team_2p_instance").GetScriptName(), "Team2pInstance");
    // An unknown column throws.
    EXPECT_THROW(skills.GetColumn("coolDown"), Client::TableError);
}
