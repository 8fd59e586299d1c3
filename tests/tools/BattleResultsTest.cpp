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

/// The server pays who has won its own battle, whether or not he is there to ask.
TEST(BattleResults, PayATrialOnceAndSayWhatItWas)
{
    const Testing::TemporaryFolder folder;
    Tools::Accounts accounts(folder.GetPath(), Testing::SampleContent().source);
    const Json game = accounts.Get(accounts.LogIn("Ann").uid).data["game"];
    const auto ask = [&]
    {
        const Json body = Json::Object({{"missionId", 40001}});
        const auto reply =
            Tools::BattleResults(accounts).Take("connector.missionHandler.endTrial", game, body);
        return std::pair((*reply)["data"]["items"].Size(), (*reply)["player_info"]["coin"]);
    };
    const int before = game["player_info"]["coin"].AsInt();
    EXPECT_GT(Tools::BattleResults(accounts).PayWinner(game, 40001).Size(), 0u);
    const Json after = game["player_info"]["coin"];
    EXPECT_GT(after.AsInt(), before);
    const auto [count, coins] = ask();
    EXPECT_GT(count, 0u);
    EXPECT_EQ(coins, after);
    EXPECT_EQ(ask().first, 0u);
    EXPECT_EQ(Tools::BattleResults(accounts).PayWinner(game, 40001).Size(), 0u);
    EXPECT_EQ(game["player_info"]["coin"], after);
}

} // namespace
