#include "tools/server/BattleResults.h"
#include "tests/support/PackedContent.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/server/Accounts.h"

namespace
{

using Engine::Json;

TEST(BattleResults, KeepTheFallenOfACrusadeUntilItBeginsAnew)
{
    const Testing::TemporaryFolder folder;
    Tools::Accounts accounts(folder.GetPath(), Testing::SampleContent().source);
    const Json game = Json::Object();
    const auto end = [&](const char* heroes)
    {
        const Json result =
            Json::Object({{"gridId", 1}, {"battleState", 1}, {"herosInfo", *Json::Parse(heroes)}});
        Tools::BattleResults(accounts).Take("connector.crusadeHandler.endAttackMonster", game, result);
        return game["crusadeData"]["herosInfo"].Write();
    };
    end(R"({"1":{"HP":0},"2":{"HP":40}})");
    EXPECT_EQ(end(R"({"2":{"HP":0}})"), R"({"1":{"HP":0},"2":{"HP":0}})");
    EXPECT_EQ(end(R"({"2":{"HP":90}})"), R"({"2":{"HP":90}})")
        << "who fights again was fresh, and so were all";
}

} // namespace
