/*
 * Follows the player's data from the path syntax up to what scripts read of it. Server replies go
 * in as Json, through InitGameData on entry and the Update methods later. They are kept under
 * paths joined by double ampersands, they feed the registry of heroes and items, and changes are
 * announced by event numbers. The fixture's events list holds these numbers in order, and a test
 * clears it where only later calls count. Results are read back by path, from the registry and the
 * player, or through Lua.
 */
#include "client/config/BinLoader.h"
#include "client/playerdata/KeyPath.h"
#include "client/records/ActivityRecords.h"
#include "engine/io/Files.h"
#include "tests/playerdata/PlayerDataTest.h"
#include "tests/support/Folders.h"
#include "tests/support/Scripts.h"
#include "tests/support/Tables.h"

using namespace Client;
using testing::ElementsAre;
using Testing::PlayerDataTest;

TEST(KeyPath, SplitsAtDoubleAmpersands)
{
    const std::string middle(126, 'x');
    // A single ampersand belongs to the name. An empty name counts at the front or when the text
    // is empty, but not at the end. In the last name the space nearest the end is dropped and
    // earlier ones stay: "a b c" becomes "a bc", while "a c" keeps its space when another name
    // follows.
    const std::pair<std::string, std::vector<std::string>> cases[] = {
        {"a", {"a"}},          {"", {""}},
        {"a&&b", {"a", "b"}},  {"a&b&&c&", {"a&b", "c&"}},
        {"&&b", {"", "b"}},    {"a&&b&&", {"a", "b"}},
        {"a&&b ", {"a", "b"}}, {"a b", {"ab"}},
        {"a b c", {"a bc"}},   {"a c&&bb", {"a c", "bb"}},
    };
    for (const auto& [text, names] : cases)
    {
        const KeyPath path(text);
        std::vector<std::string> found;
        for (size_t i = 0; i < path.Count(); ++i)
        {
            found.emplace_back(path[i]);
        }
        EXPECT_EQ(found, names) << '"' << text << '"';
    }
    std::string deep = "a";
    for (int i = 1; i < 15; ++i)
    {
        deep += "&&a";
    }
    // Fifteen names are the limit, and a sixteenth throws instead of being cut off.
    EXPECT_EQ(KeyPath(deep).Count(), 15u);
    EXPECT_THROW(KeyPath(deep + "&&a"), std::out_of_range);
    std::string umlauts; // of two bytes each
    for (int i = 0; i < 128; ++i)
    {
        umlauts += "ä";
    }
    // The length limit counts characters, not bytes: 128 umlauts take 256 bytes and still fit, and
    // one more character of either kind of text is too much.
    for (const std::string& longest : {std::string(128, 'x'), umlauts})
    {
        EXPECT_EQ(KeyPath(longest)[0], longest);
        EXPECT_THROW(KeyPath(longest + "x"), std::out_of_range);
    }
}

TEST_F(PlayerDataTest, AWriteMakesItsWayAndKeepsTheValueItself)
{
    // Reading a path that isn't there gives null and doesn't throw.
    EXPECT_TRUE(data.GetUserDataByKey("a&&b&&c").IsNull());
    Json value = Json::Object({{"x", 1}});
    data.UpdateUserDataByKey("a&&b&&c", value);
    // The stored value and this one are the same object, so a change made here after the write
    // shows up in the data.
    value.Set("x", 2);
    EXPECT_EQ(data.GetUserDataByKey("a&&b&&c&&x").AsInt(), 2);
    // A number can't hold further keys. Both the write and the read throw, unlike a path that is
    // merely missing.
    EXPECT_THROW(data.UpdateUserDataByKey("a&&b&&c&&x&&y", 1), Engine::JsonError);
    EXPECT_THROW((void)data.GetUserDataByKey("a&&b&&c&&x&&y"), Engine::JsonError);
    // A stored null gives way to an object as soon as something is written beneath it.
    data.UpdateUserDataByKey("n", nullptr);
    data.UpdateUserDataByKey("n&&y&&z", 1); // who had no alliance joins one
    EXPECT_EQ(data.GetUserDataByKey("n").Write(), R"({"y":{"z":1}})");
}

TEST_F(PlayerDataTest, TheFirstEntryPostsEachRegisteredPathOnceAndLaterWritesTheirOwn)
{
    Json reply = Json::Object();
    reply.Set("user_hero", Json::Array({HeroData(1, 101)})); // before what its stones need
    reply.Set("player_info", Parse(R"({"level": 5, "coin": 10})"));
    // A table in short form: the first row names the columns, and each later row becomes a record
    // under its id, so the xp of 9 is found at "user_stone&&9&&xp". The tableDataKeys__ entry says
    // which parts of the reply come this way.
    reply.Set("user_stone", Parse(R"([["id", "xp"], [7, 1], [9, 2]])"));
    reply.Set("tableDataKeys__", Parse(R"(["user_stone"])"));
    data.InitGameData(reply);
    // The coins' own event and the hero's, then every path once; the second row of a path is left out.
    EXPECT_THAT(events, ElementsAre(6015, 6000, 6014, 1, 2, 4));
    EXPECT_EQ(data.GetUserDataByKey("user_stone&&9&&xp").AsInt(), 2);
    EXPECT_EQ(data.LastHolyStoneId, 9);

    events.clear();
    // After the entry just the events of this change are posted. The step from level 5 to 6 also
    // sets the level-up mark.
    data.UpdatePlayerInfo(Parse(R"({"level": 6, "diamond": 3})"));
    EXPECT_THAT(events, ElementsAre(1, 71));
    EXPECT_TRUE(data.IsPlayerLevelUp);
}

TEST_F(PlayerDataTest, AReentryListsEveryHeroAndAnotherAccountSeesNothingOfTheFirst)
{
    Json reply =
        Json::Object({{"user_hero", Json::Array({HeroData(1, 101), HeroData(2, 201)})},
                      {"functionList", Json::Array({3})},
                      {"user_msg", Parse(R"([{"type": 2, "createTime": 5, "params": {"isAttack": 1}}])")}});
    data.InitGameData(reply);
    // The same reply a second time must leave each hero in the list once.
    data.UpdateGameData(reply);
    EXPECT_THAT(player->AllHeros, ElementsAre(1, 2));
    // The report comes from the message in user_msg, since the reply has no arena_report of its
    // own.
    EXPECT_EQ(data.GetUserDataByKey("arena_report").At(0)["createTime"].AsInt(), 5);

    TavNotification::NotificationCenter::GetInstance().PostNotification(
        TavNotification::Events::LOG_OUT_GAME);
    // Set after the logout, so the 0 below must come from InitGameData and not from the logout
    // event.
    data.ArenaReportCount = 2;
    data.InitGameData(Parse(R"({"player_info": {"level": 1}})"));
    EXPECT_EQ(data.ArenaReportCount, 0);
    EXPECT_TRUE(player->AllHeros.empty());
    EXPECT_TRUE(registry.AllHeros.empty());
    EXPECT_TRUE(data.FunctionList.empty());
    EXPECT_TRUE(data.GetUserDataByKey("arena_report").IsNull());
    // Entering at level 1 is a start, not a rise in level.
    EXPECT_FALSE(data.IsPlayerLevelUp);
}

TEST_F(PlayerDataTest, HeroesComeChangeAndGo)
{
    Load();
    registry.UpdateHeroData(HeroData(1, 101));
    // Both heroes share the second number, 101, and stay apart by their cid.
    registry.UpdateHeroData(HeroData(2, 101));
    EXPECT_THAT(player->AllHeros, testing::ElementsAre(1, 2));
    // Copied as a number before the update, because the comparison needs the old value once the
    // hero has changed.
    const float before = registry.GetHeroByInstanceID(1)->Attributes[1];
    // This reply names only part of the hero. The 777 stands at index 1 of attrs, the attribute
    // compared below.
    registry.UpdateHeroData(Parse(R"({"cid": 1, "attrs": [0, 777], "battlePoint": 55})"));
    EXPECT_EQ(registry.GetHeroByInstanceID(1)->GetBattlePoint(), 55);
    EXPECT_NE(registry.GetHeroByInstanceID(1)->Attributes[1], before);
    registry.RemoveHero(Parse(R"({"cid": 1})"));
    EXPECT_THAT(player->AllHeros, testing::ElementsAre(2));
    EXPECT_EQ(registry.GetHeroByInstanceID(1), nullptr);
}

TEST_F(PlayerDataTest, LaterRepliesChangeWhatTheyNameOnly)
{
    // With no tasks stored this has to pass without throwing.
    data.UpdateTask(Parse(R"({"1": {"progress": 9}})")); // no tasks yet
    data.UpdateUserDataByKey("user_task", Parse(R"({"1": {"progress": 1, "state": 0}})"));
    // Task 1 keeps its state, which the reply doesn't mention. Task 5 isn't known and isn't added.
    data.UpdateTask(Parse(R"({"1": {"progress": 2}, "5": {"progress": 3}})"));
    EXPECT_EQ(data.GetUserDataByKey("user_task").Write(), R"({"1":{"progress":2,"state":0}})");

    // Unlike tasks, recipes are created when none are stored yet.
    data.UpdateRecipe(Parse(R"({"4": 1})"));
    EXPECT_EQ(data.GetUserDataByKey("user_recipe").Write(), R"({"4":1})");

    data.UpdateSuit(Parse(R"({"update": {"1": 1, "2": 2}})"));
    // One reply can remove and add together: 1 goes, 3 comes, and 2 stays because it isn't named.
    data.UpdateSuit(Parse(R"({"delete": {"1": 0}, "update": {"3": 3}})"));
    EXPECT_EQ(data.GetUserDataByKey("user_suit").Write(), R"({"2":2,"3":3})");
}

TEST_F(PlayerDataTest, TheInventoryHoldsWhatTheServerSays)
{
    Load({{"item_base", R"([{"id": 1001}, {"id": 1002}])"}});
    // A count of 0 makes no entry, so the lookup gives null.
    registry.AddInventoryItem(1001, 0);
    EXPECT_EQ(registry.GetInventoryByInstanceID(1001), nullptr);
    registry.AddInventoryItem(1001, 5);
    // The count replaces the old one: 5 and then 3 leaves 3, not 8.
    registry.AddInventoryItem(1001, 3);
    EXPECT_EQ(registry.GetInventoryCount(1001), 3);
    // Taking away the smallest int means adding 2147483648 to 3, which an int can't hold. The
    // count stops at the largest int, and taking just that away leaves nothing, so the entry goes
    // too.
    registry.DeleteInventoryItem(1001, std::numeric_limits<int>::min());
    EXPECT_EQ(registry.GetInventoryCount(1001), std::numeric_limits<int>::max());
    registry.DeleteInventoryItem(1001, std::numeric_limits<int>::max());
    EXPECT_EQ(registry.GetInventoryByInstanceID(1001), nullptr);
    // Item 77 isn't in item_base. Adding it throws and leaves no half-made entry behind.
    EXPECT_ANY_THROW(registry.AddInventoryItem(77, 1));
    EXPECT_EQ(registry.GetInventoryByInstanceID(77), nullptr);

    events.clear();
    // The unknown item comes first on purpose: its failure mustn't keep the 1002 after it from
    // being stored. The event comes once for the reply, not once per row.
    data.UpdateInventory(Parse(R"([{"itemId": 77, "count": 1}, {"itemId": 1002, "count": 8}])"));
    EXPECT_EQ(registry.GetInventoryCount(1002), 8) << "whatever stands before it";
    EXPECT_THAT(events, testing::ElementsAre(6002));
    data.UpdateInventory(nullptr);
    EXPECT_EQ(events.size(), 1u);
}

TEST_F(PlayerDataTest, ThePlayerHasAFormationCardsAndAnOrderOfHisHeroes)
{
    Load({{"month_card", R"([{"id": 1}, {"id": 2}, {"id": 3}])"}});
    data.UpdateUserDataByKey("user_formation", Parse(R"({"d1": {"heros": [1]}, "d2": {"heros": [2]}})"));
    EXPECT_EQ(player->GetCurrentFormationName(), "d1");
    // A name without a formation, the empty one included, falls back to the first, d1.
    for (const auto& [chosen, held] : {std::pair("d2", "d2"), {"d3", "d1"}, {"", "d1"}})
    {
        player->SetCurrentFormationName(chosen);
        EXPECT_EQ(player->GetCurrentFormationName(), held) << chosen;
    }

    // Card 2 is in the table but has no entry here, so it isn't listed either.
    data.UpdateUserDataByKey("user_activity&&158",
                             Parse(R"({"1": {"endTime": 1}, "3": {"endTime": 99999999999}})"));
    std::vector<int> cards;
    for (const auto& card : player->GetMonthCard())
    {
        cards.push_back(card->ItemID);
    }
    EXPECT_THAT(cards, ElementsAre(3)); // the first has run out

    player->AllHeros = {4, 1, 3, 2, 5};
    // Without OnSort the order stays as it is.
    player->SortAllHeros();
    EXPECT_THAT(player->AllHeros, ElementsAre(4, 1, 3, 2, 5));
    // A result below zero puts a first. Heroes that compare equal keep their order, so 4 stays
    // before 2, and 1, 3, 5 follow as they stood.
    player->OnSort = [](int a, int b) { return a % 2 - b % 2; }; // even ones first, as they stood
    player->SortAllHeros();
    EXPECT_THAT(player->AllHeros, ElementsAre(4, 2, 1, 3, 5));
}

TEST_F(PlayerDataTest, AScriptFindsActivitiesByTheirType)
{
    data.InitUserActivity(
        Parse(R"({"7": {"activityType": 2}, "8": {"activityType": 3}, "9": {"activityType": 2},
                                    "10": {}})"));
    Testing::Scripts scripts;
    // Type 0 finds nothing although activity 10 has no type, so a missing type isn't read as 0.
    // The script has to get nil when nothing matches: an empty table would be joined to "" and not
    // give "nothing".
    for (const auto& [type, names] : {std::pair(2, "7 9"), {3, "8"}, {0, "nothing"}, {4, "nothing"}})
    {
        scripts.Set("kind", type);
        EXPECT_EQ(scripts
                      .Run("local names = DataCenterManager.GetInstance():GetActivityListByType(kind) "
                           "return names and table.concat(names, ' ') or 'nothing'")
                      .AsText(),
                  names)
            << type;
    }
}

TEST_F(PlayerDataTest, AScriptReadsTheSampleAccount)
{
    // The tables come before the account, whose heroes and items refer to their rows.
    Testing::LoadSampleTables();
    data.InitGameData(
        Parse(*Engine::Files::Read(Testing::SourceFolder() / "tests/data/server/enterGame.json")));

    Testing::Scripts scripts;
    scripts.Set("player", player);
    EXPECT_EQ(
        scripts.Run("return player.Name .. ' ' .. player.Coin .. ' ' .. player.VipItem.ItemID").AsText(),
        "Ariane 184000 1");
    EXPECT_EQ(scripts.Run("return DataCenterManager.GetInstance():GetUserDataByKey('user_task&&2&&progress')")
                  .AsInt(),
              5);
    EXPECT_EQ(scripts.Run("return InstanceDataManager.GetInstance():GetInventoryCount(101)").AsInt(), 24);
    // What the server says of a hero is what the client makes of the same tables, all that the account gives
    // him included.
    const std::string check = scripts
                                  .Run(R"(
        local wrong = ''
        for _, cid in ipairs({1, 2, 3, 4, 5, 6}) do
            local hero = InstanceDataManager.GetInstance():GetHeroByInstanceID(cid)
            hero:RefreshFutureAttributes()
            if math.abs(hero.FutureBattlePoint - hero.BattlePoint) > 1 or hero.FutureAttributes[5] ~= hero.Attributes[5] then
                wrong = wrong .. cid .. ': ' .. hero.FutureBattlePoint .. ' not ' .. hero.BattlePoint .. ' '
            end
        end
        return wrong)")
                                  .AsText();
    EXPECT_EQ(check, "");

    // The hero's panel finds something to tell of each way to grow, and a level of what its kind gives to the
    // sides.
    std::map<std::string, std::string> sources;
    // Each script is kept under its file name without the extension, the part that follows "ui."
    // when one script requires another.
    for (const auto& file : Engine::Files::FilesIn(Testing::SourceFolder() / "content/scripts/ui"))
    {
        sources[file.stem().string()] = *Engine::Files::Read(file);
    }
    scripts.Set("sources", sources);
    // All files are put into package.preload first, so that they can require each other in any
    // order without a search path. The first three numbers count the rows that are there and have
    // a text, for hero 1, the account and hero 6. The other four are the lengths of the bonus
    // lists of the four levels.
    EXPECT_EQ(scripts
                  .Run(R"(
        for name in pairs(sources) do
            package.preload['ui.' .. name] = assert(loadstring(sources[name], name))
        end
        local growth, bonuses, told = require('ui.Growth'), require('ui.Bonuses'), {}
        local heroes, records = InstanceDataManager.GetInstance(), StaticConfigManager.GetInstance()
        for _, rows in ipairs({growth.OfHero(heroes:GetHeroByInstanceID(1)), growth.OfAccount(),
                               growth.OfHero(heroes:GetHeroByInstanceID(6))}) do
            local count = 0
            for _, row in ipairs(rows) do
                count = count + (row.isThere and row.text ~= '' and 1 or 0)
            end
            told[#told + 1] = count
        end
        for _, level in ipairs({20401, 20701, 21001, 10001}) do
            told[#told + 1] = #bonuses.Of(records:GetMapLevelItemByItemID(level))
        end
        return table.concat(told, ' '))")
                  .AsText(),
              "4 4 0 2 3 2 0");
}
