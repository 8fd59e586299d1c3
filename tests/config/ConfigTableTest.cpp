#include "client/config/ConfigTable.h"

#include <gtest/gtest.h>

using Client::ConfigTable;

TEST(ConfigTable, KnowsEveryTableAndColumnOfTheFiles)
{
    size_t columns = 0;
    size_t forScripts = 0;
    std::set<int32_t> metaIds;
    for (const ConfigTable& table : ConfigTable::All())
    {
        columns += table.GetColumns().size();
        forScripts += table.IsForScripts() ? 1 : 0;
        for (const auto& column : table.GetColumns())
        {
            metaIds.insert(column.metaId);
        }
    }
    EXPECT_EQ(ConfigTable::All().size(), 180u);
    EXPECT_EQ(columns, 1375u);
    EXPECT_EQ(metaIds.size(), 1375u);
    EXPECT_EQ(forScripts, 74u);

    const ConfigTable& skills = ConfigTable::Get("skill_base");
    EXPECT_EQ(skills.GetColumn("id").metaId, 600001);
    EXPECT_EQ(skills.GetColumn("releaseCount").metaId, 601222);
    EXPECT_EQ(ConfigTable::Get("team_2p_instance").GetScriptName(), "Team2pInstance");
    EXPECT_THROW(skills.GetColumn("coolDown"), Client::TableError);
}
