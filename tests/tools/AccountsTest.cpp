/*
 * Tests the server's accounts together with what battles, shop, recruiting and hero growth do to
 * them. An account is a JSON file named by its uid, in a folder that belongs to one test; opening
 * the accounts again on that folder stands for a restart of the server. Copies of a Json share
 * their content, so a test can change an account through any handle, and needs Clone() for a value
 * that has to stay. Most tests log in, bend the data, save or write it, and then compare what the
 * next call makes of it.
 */
#include "tools/server/Accounts.h"
#include "engine/core/Clock.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "tests/support/PackedContent.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/server/BattleResults.h"
#include "tools/server/HeroGrowth.h"
#include "tools/server/Purse.h"

namespace
{

using Engine::Files;
using Engine::Json;
using Tools::Accounts;

class AccountsTest : public testing::Test
{
protected:
    // Gives a new object on the same folder with each call, so whatever a test finds again through
    // a second call has been through the files.
    Accounts Open() const { return {folder / "accounts", Testing::SampleContent().source}; }
    std::filesystem::path GetFile(int uid) const
    {
        return folder / "accounts" / (std::to_string(uid) + ".json");
    }

    // The framework makes a new fixture for each test, so no accounts are left over from another
    // one.
    const Testing::TemporaryFolder folder;
};

TEST_F(AccountsTest, AFileThatCannotBeReadStaysWhoseItIs)
{
    const int uid = Open().LogIn("Ariane").uid;
    // The added comma makes the whole text invalid JSON, while all of the account can still be
    // mended by hand.
    const std::string damaged = Files::Read(GetFile(uid)).value() + ",";
    ASSERT_TRUE(Files::Write(GetFile(uid), damaged));
    // The uid stays taken although nobody can be read from it. If it were given out again, Ben's
    // account would overwrite Ariane's.
    EXPECT_NE(Open().LogIn("Ben").uid, uid);
    EXPECT_EQ(Files::Read(GetFile(uid)), damaged);
}

/// Also after the server was started anew.
TEST_F(AccountsTest, LetInWhoWasLetInLast)
{
    // The second login replaces the first token. Each Find below asks a new object, so the token
    // has to come from the file. An empty token lets nobody in, even with the right uid.
    const std::string former = Open().LogIn("Ariane").token;
    const Accounts::Account account = Open().LogIn("Ariane");
    EXPECT_TRUE(Open().Find(account.uid, account.token));
    EXPECT_FALSE(Open().Find(account.uid, former));
    EXPECT_FALSE(Open().Find(account.uid, ""));
}

TEST_F(AccountsTest, NothingChangesThatCannotBeKept)
{
    Accounts accounts = Open();
    const int uid = accounts.LogIn("Ariane").uid;
    // Asks for the account anew each time, so it counts what the accounts hold and not what a
    // failed call did to its own argument.
    const auto countGems = [&] { return accounts.Get(uid).data["game"]["player_info"]["diamond"].AsInt(); };
    const int gems = countGems();
    std::filesystem::remove_all(folder / "accounts");
    // A plain file where the folder should be makes writing fail for any user, while taken
    // permissions wouldn't stop root.
    ASSERT_TRUE(Files::Write(folder / "accounts", "no folder"));
    EXPECT_ANY_THROW(accounts.Recruit(accounts.Get(uid)));
    EXPECT_EQ(countGems(), gems);
    // With the file out of the way the folder can be made again. The same call now takes gems,
    // which shows that it was the failed write that kept them before.
    std::filesystem::remove(folder / "accounts");
    accounts.Recruit(accounts.Get(uid));
    EXPECT_LT(countGems(), gems);
}

/// A client may make up one name after the other; who is known still comes in.
TEST_F(AccountsTest, AreNotMadeForEver)
{
    const int uid = Open().LogIn("Ben").uid;
    for (int i = 1; i < 1000; ++i)
    {
        // Together with Ben's own this makes 1000 account files. As links they take the space of
        // one, and the test needn't log in a thousand times.
        std::filesystem::create_hard_link(GetFile(uid), GetFile(uid + i));
    }
    Accounts accounts = Open();
    // The uid 0 says that no account was made. The limit holds for new names; Ben is found among
    // those that exist.
    EXPECT_EQ(accounts.LogIn("Cid").uid, 0);
    EXPECT_NE(accounts.LogIn("Ben").uid, 0);
}

/// Authors work on them while the server runs.
TEST_F(AccountsTest, TablesAreThoseOfNow)
{
    const auto shop = folder / "content/tables/shop_item.json";
    Accounts accounts(folder / "accounts", folder / "content");
    // The file's time is set by hand, 3, 2 and 1 seconds back, so each text is newer than the one
    // before it, however fast the test runs.
    const auto write = [&shop](const std::string& text, int age)
    {
        ASSERT_TRUE(Files::Write(shop, text));
        std::filesystem::last_write_time(shop, std::filesystem::file_time_type::clock::now() -
                                                   std::chrono::seconds(age));
    };
    // A table without a file gives a null row and no error.
    EXPECT_TRUE(accounts.FindRow("shop_item", 1).IsNull());
    write(R"([{"id": 1, "price": 5}])", 3);
    EXPECT_EQ(accounts.FindRow("shop_item", 1)["price"], Json(5));
    write(R"([{"id": 1, "price": 8)", 2); // half written
    // Text that can't be parsed doesn't replace the table: the price stays at 5 until a whole file
    // is there.
    EXPECT_EQ(accounts.FindRow("shop_item", 1)["price"], Json(5));
    write(R"([{"id": 1, "price": 8}])", 1);
    EXPECT_EQ(accounts.FindRow("shop_item", 1)["price"], Json(8));
}

TEST_F(AccountsTest, AnOldAccountMeetsWhomTheGameMakesUpNow)
{
    const Accounts::Account old = Open().LogIn("Ben");
    const Json arena = old.data["game"]["user_arena2"];
    // Without Clone() this would be another handle to the same rival, and the new name below would
    // change the expected value too.
    const Json rival = arena["enemy"].Clone();
    arena["enemy"].Set("name", "Somebody of old");
    // The temporary is a second, changeable handle to the constant `arena`, so the points land in
    // `old.data`. Other tests use the same form for constant values and loop variables.
    Json(arena).Set("point", 1020);
    // Written past the accounts, as a file from former days would lie there. The login then has to
    // replace the made-up rival and leave the points that the player has earned.
    ASSERT_TRUE(Files::Write(GetFile(old.uid), old.data.Write()));
    const Json now = Open().LogIn("Ben").data["game"]["user_arena2"];
    EXPECT_EQ(now["enemy"], rival);
    EXPECT_EQ(now["point"], Json(1020));
}

/// Their wounds stay for as long as they are the same.
TEST_F(AccountsTest, AnOldCrusadeMeetsItsRivalsOfNow)
{
    const auto getScene = [](const Accounts::Account& account)
    { return account.data["game"]["crusadeData"]["sceneInfo"]["2"]["data"]; };
    const Accounts::Account old = Open().LogIn("Ben");
    const Json wounds = *Json::Parse(R"({"0": {"HP": 5}})");
    // Taken before the wounds are set: it is the scene as it looks when nobody has fought in it
    // yet.
    const Json fresh = getScene(old).Clone();
    getScene(old).Set("enemyInfo", wounds);
    ASSERT_TRUE(Files::Write(GetFile(old.uid), old.data.Write()));
    EXPECT_EQ(getScene(Open().LogIn("Ben"))["enemyInfo"], wounds);

    // A hero of another level makes the stored rivals differ from those that the game makes up
    // now. The whole scene is then replaced, and the wounds go with it, as they belonged to
    // others.
    getScene(old)["player"]["user_hero"].At(0).Set("level", 3);
    ASSERT_TRUE(Files::Write(GetFile(old.uid), old.data.Write()));
    EXPECT_EQ(getScene(Open().LogIn("Ben")), fresh);
}

TEST_F(AccountsTest, WhoHasComeFarCanTryWhatIsNewAndKeepsAllElse)
{
    const Accounts::Account old = Open().LogIn("Ariane");
    const Json player = old.data["game"]["player_info"];
    // Set puts a new value into the player and doesn't touch this one, so it remains the level of
    // a fresh account through both rounds.
    const Json level = player["level"];
    // One level below the sample's and one above. If a fresh account had level 30, 12 would be
    // raised to 30 and 90 would stay. The coins stay at 77 in both cases.
    for (const int own : {12, 90})
    {
        Json(player).Set("level", own);
        Json(player).Set("coin", 77);
        ASSERT_TRUE(Files::Write(GetFile(old.uid), old.data.Write()));
        const Json now = Open().LogIn("Ariane").data["game"]["player_info"];
        EXPECT_EQ(now["level"], own < level.AsInt() ? level : Json(own));
        EXPECT_EQ(now["coin"], Json(77));
    }
}

/// Progress counts all levels with lower ids as won.
TEST_F(AccountsTest, ALevelThatIsOnNoMapWinsNoOther)
{
    // The table of levels is replaced below, so the test works on a copy of the sample content.
    std::filesystem::copy(Testing::SampleContent().source, folder / "content",
                          std::filesystem::copy_options::recursive);
    ASSERT_TRUE(
        Files::Write(folder / "content/tables/map_general.json", R"([{"id": 10001}, {"id": 10091}])"));
    Accounts accounts(folder / "accounts", folder / "content");
    const int uid = accounts.LogIn("Ben").uid;
    for (const int level : {10001, 10091})
    {
        // The second round wins 10091, which has a row but no place on a map. If progress went up
        // to it, all the levels between the two would count as won.
        accounts.EndMissionBattle(accounts.Get(uid),
                                  Json::Object({{"missionId", level}, {"starLevel", 7}, {"reviveCount", 0}}));
        EXPECT_EQ(accounts.Get(uid).data["game"]["user_mission"]["progress"], Json(10001));
    }
}

/// They were cut after 16 bytes, in the middle of a letter too.
TEST_F(AccountsTest, WhoseNameWasCutComesBackByTheWholeOne)
{
    for (const std::string name : {"Christopher Smithson", "一二三四五六七"})
    {
        // The first name is cut to "Christopher Smit". The letters of the second take three bytes
        // each, so 16 bytes are five letters and the first byte of the sixth.
        const Accounts::Account old = Open().LogIn(name.substr(0, 16));
        Json data = old.data;
        // Without this mark the account looks like one from the time when names were cut, and the
        // login may match it by its first 16 bytes.
        data.Remove("hasWholeName");
        ASSERT_TRUE(Files::Write(GetFile(old.uid), data.Write()));
        Accounts accounts = Open();
        const Accounts::Account found = accounts.LogIn(name);
        EXPECT_EQ(found.uid, old.uid);
        EXPECT_EQ(found.data["game"]["player_info"]["roleName"], Json(name));
        // This name differs in the 16th byte, so it isn't the cut one.
        EXPECT_NE(accounts.LogIn(name.substr(0, 15) + "!!").uid, old.uid);
        // This one does begin with the same 16 bytes. But the account has its whole name by now,
        // so a longer name no longer leads to it.
        EXPECT_NE(accounts.LogIn(name + "!").uid, old.uid);
        EXPECT_EQ(Open().LogIn(name).uid, old.uid);
    }
}

TEST_F(AccountsTest, EnergyComesByTheMinuteHoweverOftenItIsAskedFor)
{
    Accounts accounts = Open();
    const Accounts::Account account = accounts.LogIn("Ben");
    Json player = account.data["game"]["player_info"];
    const int pace = accounts.FindRow("global_setting", "energyRegenerationRate")["value"].AsInt();
    // Regeneration goes by real time here, not by a held clock. That is why the times below are
    // compared with room for a minute.
    const int now = static_cast<int>(std::time(nullptr));
    const auto ask = [&]
    {
        accounts.Regenerate(account);
        return player["energy"].AsInt();
    };
    player.Set("energy", 10);
    // Two and a half steps ago. With a pace of 300 seconds that is 750 seconds: two points of
    // energy, and 150 seconds that count towards the next.
    player.Set("energyCTS", now - 2 * pace - pace / 2);
    EXPECT_EQ(ask(), 12);
    EXPECT_EQ(ask(), 12);
    // The time moves on by whole steps and not to the present. Otherwise whoever asks often would
    // lose the begun step each time and never gain anything.
    EXPECT_EQ(player["energyCTS"], Json(now - pace / 2));
    player.Set("energyCTS", now + 24 * 3600); // the clock was ahead
    // A time in the future neither gives nor takes energy. It is set back to now, or the player
    // would wait a whole day for the next point.
    EXPECT_EQ(ask(), 12);
    EXPECT_NEAR(player["energyCTS"].AsInt(), now, 60);
    // So long ago that the steps would give far more than a player can hold: the energy ends at
    // the cap of his level.
    player.Set("energyCTS", 0);
    const int most = ask();
    EXPECT_EQ(most, accounts.FindRow("user_level", player["level"])["energyCap"].AsInt());
    EXPECT_NEAR(player["energyCTS"].AsInt(), now, 60);
}

TEST_F(AccountsTest, ANameIsTheSameInAnyCaseAndStaysAsItWasWritten)
{
    Accounts accounts = Open();
    // Letters beyond ASCII are among them, for which a comparison byte by byte, or tolower on
    // single bytes, wouldn't do.
    for (const auto& [name, again] :
         {std::pair("Mira", "mIRA"), {"Élodie", "éLODIE"}, {"Ярослав", "ярослав"}})
    {
        const int uid = accounts.LogIn(name).uid;
        const Accounts::Account back = accounts.LogIn(again);
        EXPECT_EQ(back.uid, uid);
        EXPECT_EQ(back.data["name"], Json(name));
        EXPECT_EQ(back.data["game"]["player_info"]["roleName"], Json(name));
    }
    // Who was there under both before the case was the same.
    Accounts::Account other = accounts.Get(accounts.LogIn("Ben").uid);
    // Logging in can't make a second account that differs just in case, so an existing one is
    // renamed. The exact spelling then goes first: "mira" leads to this one and "Mira" to the
    // first.
    other.data.Set("name", "mira");
    accounts.Save(other);
    EXPECT_EQ(accounts.LogIn("mira").uid, other.uid);
    EXPECT_NE(accounts.LogIn("Mira").uid, other.uid);
}

TEST_F(AccountsTest, ACartPaysForOneWinADay)
{
    Accounts accounts = Open();
    const int uid = accounts.LogIn("Ben").uid;
    // Fights once for the cart and gives the items of the reply as text. The account is fetched
    // and saved each time, so the next fight sees what this one left.
    const auto guard = [&](int stars)
    {
        const Accounts::Account account = accounts.Get(uid);
        account.data["game"]["player_info"].Set("level", 5);
        const Json result = Json::Object({{"missionId", 20201}, {"starLevel", stars}});
        const Json reply =
            Tools::BattleResults(accounts)
                .Take("connector.resourcesMissionHandler.endResourceBattle", account.data["game"], result)
                .value();
        accounts.Save(account);
        return reply["data"]["items"].Write();
    };
    Json reward = Json::Array();
    // The table has the reward as an object from item to count, the reply as a list of objects. It
    // is rebuilt here in the table's order, since the two are compared as text.
    for (const auto& [item, count] : accounts.FindRow("map_resources", 20201)["reward"].Members())
    {
        reward.Append(Json::Object({{"itemId", std::stoi(item)}, {"count", count}}));
    }
    const std::string paid = reward.Write();
    EXPECT_EQ(guard(0), "[]");
    EXPECT_EQ(guard(1), paid) << "a lost try costs nothing";
    EXPECT_EQ(guard(7), "[]");
    const Accounts::Account account = accounts.Get(uid);
    Json today = account.data["game"]["today"];
    // All three tries are counted, the lost one and the unpaid one too.
    EXPECT_EQ(account.data["game"]["user_mission"]["resourcesMission"]["1"]["count"], Json(3));
    // Moves the stored day back instead of the clock. The next Get finds that the day is over,
    // sets the count to 0, and the cart pays again.
    today.Set("day", today["day"].AsInt() - 1);
    accounts.Save(account);
    EXPECT_EQ(accounts.Get(uid).data["game"]["user_mission"]["resourcesMission"]["1"]["count"], Json(0));
    EXPECT_EQ(guard(7), paid);
}

TEST_F(AccountsTest, TheShopKeepsToWhatItsTableSays)
{
    const auto content = folder / "content";
    std::filesystem::create_directories(content);
    // Just the server's folder is copied, so the shop's table written below is the only table.
    // There is no user_level, and this is why the experience of ware 4 is of no use to the player.
    std::filesystem::copy(Testing::SampleContent().source / "server", content / "server",
                          std::filesystem::copy_options::recursive);
    // Each ware stands for one rule: a discount with a limit of two, a level that Ben hasn't
    // reached, no limit at all, and an item that can't be used.
    ASSERT_TRUE(Files::Write(content / "tables/shop_item.json", R"([
        {"id": 1, "itemId": 101, "count": 1, "currencyType": 1, "price": 5, "discount": 0.9, "countLimit": 2},
        {"id": 2, "itemId": 101, "count": 1, "currencyType": 1, "price": 5, "requireLevel": 2},
        {"id": 3, "itemId": 101, "count": 1, "currencyType": 1, "price": 5},
        {"id": 4, "itemId": 4, "count": 1, "currencyType": 1, "price": 5}])"));
    Accounts accounts(folder / "accounts", content);
    const int uid = accounts.LogIn("Ben").uid;
    // Returns the coins that were spent, so 0 means that the shop refused. The price shows this
    // without a look at the reply.
    const auto buy = [&](int ware)
    {
        const auto countCoins = [&] { return accounts.Get(uid).data["game"]["player_info"]["coin"].AsInt(); };
        const int coins = countCoins();
        accounts.Buy(accounts.Get(uid), Json::Object({{"id", ware}}));
        return coins - countCoins();
    };
    EXPECT_EQ(buy(1), 4) << "4.5 as the shop's panel rounds it, whose records have floats";
    EXPECT_EQ(buy(1), 4);
    EXPECT_EQ(buy(1), 0) << "sold out";
    EXPECT_EQ(buy(2), 0) << "only for others";
    EXPECT_EQ(buy(3) + buy(3) + buy(3), 15);
    EXPECT_EQ(buy(4), 0) << "experience, and no level waits for him";
    const Accounts::Account account = accounts.Get(uid);
    // The purchases that count against the limit belong to a day. With another day stored, the
    // limit of two starts again.
    account.data["game"]["today"].Set("day", 0);
    accounts.Save(account);
    EXPECT_EQ(buy(1), 4) << "a new day";
}

TEST_F(AccountsTest, ATrialPaysOnce)
{
    Accounts accounts = Open();
    const Json game = accounts.LogIn("Ben").data["game"];
    game["player_info"].Set("level", 20);
    // The account isn't saved between the calls: all of them work on the same `game`, which also
    // remembers the paid trial.
    const auto win = [&](int level)
    {
        const Json result = Json::Object({{"missionId", level}});
        return Tools::BattleResults(accounts).Take("connector.missionHandler.endTrial", game, result).value();
    };
    const int coins = game["player_info"]["coin"].AsInt();
    const Json paid = win(20201);
    EXPECT_GT(paid["data"]["items"].Size(), 0u);
    const int more = game["player_info"]["coin"].AsInt();
    // The first item of this trial is coins, so its count has to be the whole difference.
    EXPECT_EQ(more, coins + paid["data"]["items"].At(0)["count"].AsInt());
    EXPECT_EQ(paid["player_info"]["coin"], Json(more));
    // The trial is won already, and 10001 is an ordinary level that this request must not pay for.
    EXPECT_EQ(win(20201)["data"]["items"].Size() + win(10001)["data"]["items"].Size(), 0u);
    EXPECT_EQ(game["player_info"]["coin"], Json(more));
}

/// Also for who plays through midnight, and after the clock was set back.
TEST_F(AccountsTest, ATrialPaysAgainOnItsDayOfTheWeek)
{
    constexpr double day = 86'400;
    constexpr double monday = 1'704'110'400; // at noon
    Engine::Clock::Hold(monday);
    const auto content = folder / "content";
    std::filesystem::copy(Testing::SampleContent().source, content, std::filesystem::copy_options::recursive);
    // One list for each day, beginning with Monday: nothing on Monday, two trials on Tuesday, two
    // on Wednesday. The other days are missing, which counts as empty.
    ASSERT_TRUE(Files::Write(content / "server/week.json", "[[], [21401, 20401], [40001, 21401]]"));
    Accounts accounts(folder / "accounts", content);
    const int uid = accounts.LogIn("Ben").uid;
    const Accounts::Account account = accounts.Get(uid);
    account.data["game"]["player_info"].Set("level", 20);
    // Something explored, so that the test can see it vanish when the trial opens again.
    account.data["game"]["iz_room_info"].Set("nodes", Json::Object({{"2", 1}}));
    accounts.Save(account);
    const auto win = [&](int level)
    {
        const Accounts::Account now = accounts.Get(uid);
        const Json order = Json::Object({{"missionId", level}});
        const Json reply = Tools::BattleResults(accounts)
                               .Take("connector.missionHandler.endTrial", now.data["game"], order)
                               .value();
        accounts.Save(now);
        return reply["data"]["items"].Size() > 0;
    };
    const auto today = [&] { return accounts.Get(uid).data["game"]["today"]["again"].Write(); };
    // First wins pay on any day, so both do on a Monday whose list is empty. They are what Tuesday
    // can open again.
    EXPECT_TRUE(win(21401) && win(20401));
    EXPECT_FALSE(win(21401));
    Engine::Clock::Advance(day);
    EXPECT_EQ(today(), "[21401,20401]");
    EXPECT_EQ(accounts.Get(uid).data["game"]["iz_room_info"]["nodes"].Size(), 0u) << "he explores it anew";
    EXPECT_TRUE(win(21401));
    EXPECT_FALSE(win(21401));
    Engine::Clock::Advance(day);
    // Wednesday lists 40001 and 21401. Just what was won before can open again, so 40001 isn't
    // named.
    EXPECT_EQ(today(), "[21401]") << "the other one was never won";
    EXPECT_TRUE(win(21401));
    // Back to Tuesday, whose win was already paid. If days were merely compared for being
    // different, setting the clock back and forth would pay without end.
    Engine::Clock::Advance(-day);
    EXPECT_FALSE(win(21401)) << "that day was over";
    Engine::Clock::Advance(2 * day); // a day of which the list says nothing
    EXPECT_EQ(today(), "[]");

    // From Thursday, three days after the start, this leads to day 1003. As 1003 is 143 * 7 + 2,
    // it is a Wednesday, and the trial is on the list.
    Engine::Clock::Advance(1000 * day);
    EXPECT_TRUE(win(21401));
    // The last win now lies far in the future. It must not lock the trial until that date comes:
    // Monday and Tuesday still refuse, and Wednesday pays.
    Engine::Clock::Advance(-1003 * day); // the clock was wrong; it's Monday
    EXPECT_FALSE(win(21401));
    Engine::Clock::Advance(day);
    EXPECT_FALSE(win(21401));
    Engine::Clock::Advance(day);
    EXPECT_TRUE(win(21401)) << "he waits no longer for it";
    Engine::Clock::Release();
}

TEST_F(AccountsTest, WhoeverStayedAwayFindsAllOpenThatPaidAgainMeanwhile)
{
    constexpr double day = 86'400;
    constexpr double monday = 1'704'110'400; // at noon
    Engine::Clock::Hold(monday);
    const auto content = folder / "content";
    std::filesystem::copy(Testing::SampleContent().source, content, std::filesystem::copy_options::recursive);
    ASSERT_TRUE(
        Files::Write(content / "server/week.json", "[[20501], [], [21401], [21401], [], [20401], []]"));
    Accounts accounts(folder / "accounts", content);
    const Accounts::Account account = accounts.Get(accounts.LogIn("Ben").uid);
    // All four trials count as won on this Monday. 40001 is in none of the lists below, so it can
    // never open again.
    account.data["game"].Set("trials", *Json::Parse(R"({"21401": 1, "20401": 1, "20501": 1, "40001": 1})"));
    accounts.Save(account);
    // Returns what this day has opened, followed by the trials that are still closed as won.
    // Opening one moves it from the second part to the first.
    const auto comeBack = [&](int days)
    {
        Engine::Clock::Advance(days * day);
        const Accounts::Account now = accounts.Get(account.uid);
        accounts.Save(now);
        return now.data["game"]["today"]["again"].Write() + now.data["game"]["trials"].Write();
    };
    // Tuesday to Friday have passed. 21401 was listed on Wednesday and on Thursday but is named
    // once, though Friday's own list is empty. 20501 has to wait for the next Monday, and 20401
    // for Saturday.
    EXPECT_EQ(comeBack(4), R"([21401]{"20401":1,"20501":1,"40001":1})") << "on Friday";
    // Coming twice on a day changes nothing: the list isn't emptied by the second visit.
    EXPECT_EQ(comeBack(0), R"([21401]{"20401":1,"20501":1,"40001":1})");
    // Many weeks have passed, so all that the lists name is open. 21401 isn't mentioned, as it was
    // open already and not won since.
    EXPECT_EQ(comeBack(300), R"([20501,20401]{"40001":1})") << "that one never does";
    Engine::Clock::Release();
}

/// What a list says has come; whoever is about to reach the top still learns.
TEST_F(AccountsTest, NothingIsPaidThatCannotBeUsedAnyMore)
{
    const auto content = folder / "content";
    std::filesystem::copy(Testing::SampleContent().source, content, std::filesystem::copy_options::recursive);
    // Two trials get the same pay, since each pays once: one is won just below the top, the other
    // at it.
    const std::string pay =
        R"([{"itemId": 1, "count": 9}, {"itemId": 521, "count": 1}, {"itemId": 5, "count": 9}, {"itemId": 4, "count": 9}])";
    ASSERT_TRUE(Files::Write(content / "server/trials.json",
                             Engine::Concat(R"({"20301": )", pay, R"(, "20302": )", pay, "}")));
    Accounts accounts(folder / "accounts", content);
    const Accounts::Account account = accounts.LogIn("Ariane");
    const Json game = account.data["game"];
    // Gives the ids of the paid items in their order, each followed by a space, so that one
    // comparison shows what was left out.
    const auto readItems = [](const Json& reply)
    {
        std::string items;
        for (const Json& item : reply["data"]["items"].Items())
        {
            items += item["itemId"].ToText() + " ";
        }
        return items;
    };
    const auto win = [&](int level)
    {
        return readItems(
            Tools::BattleResults(accounts)
                .Take("connector.missionHandler.endTrial", game, Json::Object({{"missionId", level}}))
                .value());
    };
    // One step below the top in everything: the artifact lacks one star, the player one point of
    // experience, and the first hero one level.
    game["user_artifact"]["1"].Set("star", 19);
    game["player_info"].Set("level", 59);
    game["player_info"].Set("xp", accounts.FindRow("user_level", 59)["xp"].AsInt() - 1);
    for (const Json& hero : game["user_hero"].Items())
    {
        Json(hero).Set("level", 60);
    }
    // One hero who can still learn is enough for item 5 to be paid, though all the others are at
    // level 60.
    Json(game["user_hero"].At(0)).Set("level", 59);
    EXPECT_EQ(win(20302), "1 521 5 4 ");
    EXPECT_EQ(game["player_info"]["level"], Json(60));
    Json(game["user_hero"].At(0)).Set("level", 60);
    const Json experience = game["player_info"]["xp"];
    // Now artifact, player and heroes are all at the top, so just the coins are left of the same
    // pay.
    EXPECT_EQ(win(20301), "1 ");
    EXPECT_EQ(game["user_artifact"]["1"]["star"], Json(20));
    accounts.Save(account);
    const Json won = Json::Object({{"missionId", 10001}, {"starLevel", 7}, {"reviveCount", 0}});
    // An ordinary level keeps to the same rule: the items come, but the experience of a player at
    // the top stays where it was.
    EXPECT_EQ(readItems(accounts.EndMissionBattle(accounts.Get(account.uid), won)), "101 102 1 ");
    EXPECT_EQ(accounts.Get(account.uid).data["game"]["player_info"]["xp"], experience);
}

/// For gems: once they would bring nothing, none are taken.
TEST_F(AccountsTest, WhoeverIsCalledAgainBringsWhatStillLeadsToAStar)
{
    Accounts accounts = Open();
    const int uid = accounts.LogIn("Ariane").uid;
    const auto change = [&](const auto& what)
    {
        const Accounts::Account account = accounts.Get(uid);
        what(account.data["game"]);
        accounts.Save(account);
    };
    const auto call = [&] { return accounts.Recruit(accounts.Get(uid)); };
    change([](const Json& game) { game["player_info"].Set("diamond", 10'000); });
    // Calls until somebody comes who is there already. From then on a call can bring nothing but
    // shards.
    while (call()["data"]["isNew"].AsBool())
    {
    }
    constexpr int lacking = 3; // a star: 100 shards, of which he has some
    change(
        [](const Json& game)
        {
            for (const Json& hero : game["user_hero"].Items())
            {
                // A heroId is the number of the hero times 100 plus his stars: 304 is hero 3 with
                // four stars. All others get five and need no more shards, so the calls have to
                // bring those of hero 3.
                const int own = hero["heroId"].AsInt() / 100;
                Json(hero).Set("heroId", own * 100 + (own == lacking ? 4 : 5));
            }
            // The first row of the items names the columns, and the others hold the values.
            // Replacing the whole list also drops the shards that came during the calls above.
            Json(game).Set("user_item",
                           Json::Array({Json::Array({"itemId", "count"}), Json::Array({1003, 65})}));
        });
    for (int i = 0; i < 2; ++i)
    {
        EXPECT_EQ(call()["data"].Write(), R"({"character":3,"isNew":false,"pieces":10})");
    }
    const int gems = accounts.Get(uid).data["game"]["player_info"]["diamond"].AsInt();
    EXPECT_EQ(call()["data"], Json("refused_recruit")) << "the shards are there";
    EXPECT_EQ(accounts.Get(uid).data["game"]["player_info"]["diamond"], Json(gems));
}

/// A game of one's own may pay whatever it wants.
TEST_F(AccountsTest, ARichPlayerLosesNothingByMore)
{
    Accounts accounts = Open();
    const Json game = accounts.LogIn("Ann").data["game"];
    for (const int item : {1, 4, 101})
    {
        accounts.Give(game, item, 2'000'000'000, Json::Object());
        // Twice this is 4,000,000,000, more than the 2,147,483,647 that an int holds. The sum has
        // to stop at a limit: wrapped round, it would be negative and the player poor. Coins,
        // experience and items are tried in turn, as they are kept in different places.
        accounts.Give(game, item, 2'000'000'000, Json::Object());
    }
    EXPECT_GE(game["player_info"]["coin"].AsInt(), 2'000'000'000);
    EXPECT_GE(game["player_info"]["xp"].AsInt(), 0);
    EXPECT_GE(Tools::Purse(game, Json::Object()).Count(101), 2'000'000'000);
}

TEST_F(AccountsTest, ExperienceIsAnItemThatRaisesThePlayer)
{
    Accounts accounts = Open();
    const Json game = accounts.LogIn("Ben").data["game"];
    const Json player = game["player_info"];
    const auto need = [&](int level) { return accounts.FindRow("user_level", level)["xp"].AsInt(); };
    const int energy = player["energy"].AsInt();
    const Json reply = Json::Object();
    // Enough for two levels at once and 5 over. Ben starts on level 1 without experience, so he
    // ends on level 3 with 5.
    accounts.Give(game, 4, need(1) + need(2) + 5, reply);
    EXPECT_EQ(reply["player_info"]["level"], Json(3));
    EXPECT_EQ(player["xp"], Json(5));
    EXPECT_GT(player["energy"].AsInt(), energy);
    // Far more than all levels need. The rise ends at the last level that has a row, and the
    // experience stops at what that row asks for.
    accounts.Give(game, 4, 100'000'000, reply);
    EXPECT_TRUE(accounts.FindRow("user_level", player["level"]).IsObject())
        << "nobody rises above the last one";
    EXPECT_EQ(player["xp"], Json(need(player["level"].AsInt())));
}

TEST_F(AccountsTest, AStarChestOpensOnceForTheStarsOfItsChapter)
{
    Accounts accounts = Open();
    const Accounts::Account account = accounts.LogIn("Ben");
    const Json game = account.data["game"];
    const auto open = [&](int chapter, int chest)
    {
        const Json order = Json::Object({{"chapter", chapter}, {"chest", chest}});
        const Json answer = Tools::BattleResults(accounts)
                                .Take("connector.missionHandler.openStarChest", game, order)
                                .value();
        return answer["data"]["items"].Size();
    };
    const auto countGems = [&] { return game["player_info"]["diamond"].AsInt(); };
    const int gems = countGems();
    Json mission = game["user_mission"];
    // Progress alone gives 10001 its three stars, as it has no entry of its own. In starLevel each
    // bit is a star: 7 is all three, and 5, binary 101, is two.
    mission.Set("progress", 10002); // five stars: all of the first level, two of the second
    mission["starLevel"].Set("10002", 5);
    // None of these opens: the second chest wants more than five stars, the numbers 0 and 4 are no
    // chests to open, and the other chapters have no stars.
    EXPECT_EQ(open(1, 2) + open(1, 0) + open(1, 4) + open(2, 1) + open(9, 1), 0u);
    // Taking 1 from this number, as for an index, would overflow.
    EXPECT_EQ(open(1, std::numeric_limits<int>::min()), 0u);
    EXPECT_EQ(countGems(), gems);
    EXPECT_EQ(open(1, 1), 1u);
    EXPECT_EQ(open(1, 1), 0u);
    EXPECT_EQ(countGems(), gems + 50);
    // Without an entry the second level counts as fully won too. That makes six stars, enough for
    // the second chest.
    mission["starLevel"].Remove("10002");
    EXPECT_EQ(open(1, 2), 2u);
}

/// Tokens first, each time more of them; gems when they are used up.
TEST_F(AccountsTest, RevivalsArePaidForInADefeatToo)
{
    Accounts accounts = Open();
    const Accounts::Account account = accounts.LogIn("Ariane");
    const Json game = account.data["game"];
    const int gems = game["player_info"]["diamond"].AsInt();
    // Three tokens pay for two revivals, 1 + 2. None are left for the third, which therefore costs
    // gems.
    Json(game["user_item"]).Append(Json::Array({14, 3}));
    accounts.Save(account);
    const Json lost = Json::Object({{"missionId", 10001}, {"starLevel", 0}, {"reviveCount", 3}});
    const Json reply =
        accounts.EndMissionBattle(accounts.Get(account.uid), lost); // 1 and 2 tokens, then 40 gems
    // The count in the reply is what the player has left, not what was taken.
    EXPECT_EQ(reply["items"].Write(), R"([{"itemId":14,"count":0}])");
    EXPECT_EQ(reply["player_info"]["diamond"], Json(gems - 40));
    EXPECT_EQ(accounts.Get(account.uid).data["game"]["player_info"]["diamond"], Json(gems - 40));
}

TEST_F(AccountsTest, HeroesLearnInFightsAndKeepWhatIsTooMuch)
{
    Accounts accounts = Open();
    const int uid = accounts.LogIn("Nora").uid;
    const Json won = Json::Object({{"missionId", 10001}, {"starLevel", 7}, {"reviveCount", 0}});
    const int each = accounts.FindRow("map_general", 10001)["heroXP"].AsInt();
    const int need = accounts.FindRow("hero_level", 1)["xp"].At(0).AsInt();
    // One fight more than the division gives. With 100 needed and 30 for each fight that is 3 + 1
    // = 4: 120 in all, so the hero reaches level 2 and keeps 20.
    const int fights = need / each + 1;
    for (int i = 0; i < fights; ++i)
    {
        accounts.EndMissionBattle(accounts.Get(uid), won);
    }
    const Json hero = accounts.Get(uid).data["game"]["user_hero"].At(0);
    EXPECT_EQ(hero["level"], Json(2));
    EXPECT_EQ(hero["xp"], Json(fights * each - need));
}

TEST_F(AccountsTest, AFirstWinTellsAllThatItHasTaughtTheHeroes)
{
    Accounts accounts = Open();
    const Accounts::Account account = accounts.LogIn("Nora");
    // Makes 10011 the next level to be won, so that the first round of the loop is its first win.
    Json(account.data["game"]["user_mission"]).Set("progress", 10010);
    accounts.Save(account);
    const Json level = accounts.FindRow("map_general", 10011);
    const int each = level["heroXP"].AsInt();
    // The first win adds the experience that is item 5 of the first rewards. The second win of the
    // same level teaches just the usual amount.
    for (const int lessons : {each + level["firstRewards"]["5"].AsInt(), each})
    {
        const Json reply = accounts.EndMissionBattle(
            accounts.Get(account.uid),
            Json::Object({{"missionId", 10011}, {"starLevel", 7}, {"reviveCount", 0}}));
        EXPECT_EQ(reply["data"]["lessons"], Json(lessons));
    }
}

TEST_F(AccountsTest, WhoComesLateOrStaysAtHomeIsNotFarBehind)
{
    Accounts accounts = Open();
    const int uid = accounts.LogIn("Nora").uid;
    const Accounts::Account account = accounts.Get(uid);
    account.data["game"]["player_info"].Set("diamond", 1000);
    for (const Json& hero : account.data["game"]["user_hero"].Items())
    {
        Json(hero).Set("level", 9);
    }
    accounts.Save(account);
    accounts.Recruit(accounts.Get(uid));
    // The new hero is the third in the list, after the two that Nora has from the start.
    const auto newcomer = [&] { return accounts.Get(uid).data["game"]["user_hero"].At(2); };
    // With all the others on level 9, the new one joins one level below them and not on level 1.
    EXPECT_EQ(newcomer()["level"], Json(8));
    accounts.EndMissionBattle(accounts.Get(uid),
                              Json::Object({{"missionId", 10001}, {"starLevel", 7}, {"reviveCount", 0}}));
    // The newcomer wasn't in the fight and gets half, rounded down: 25 would give 12.
    EXPECT_EQ(newcomer()["xp"], Json(accounts.FindRow("map_general", 10001)["heroXP"].AsInt() / 2));
}

TEST_F(AccountsTest, HeroesRiseForWhatThePlayerHas)
{
    Accounts accounts = Open();
    const Accounts::Account account =
        accounts.LogIn("Ariane"); // 18 shards of the first hero, 24 iron, 9 wood
    const Json game = account.data["game"];
    const Json hero = game["user_hero"].At(0);
    const Json order = Json::Object({{"cid", 1}});
    const Tools::HeroGrowth growth(accounts);
    const auto raise = [&](const char* what)
    { return (*growth.Take(std::string("connector.heroHandler.") + what, game, order))["code"].AsInt(); };
    constexpr int refused = 1012;
    // With 18 shards the star is refused, and the hero stays as he was: 102 is hero 1 with two
    // stars.
    EXPECT_EQ(raise("raiseStar"), refused);
    EXPECT_EQ(hero["heroId"], Json(102));
    // Row 4 holds the shards of this hero, as row 0 has the names of the columns. The star costs
    // 40, so one of the 41 is left.
    game["user_item"].At(4).SetAt(1, 41);
    EXPECT_EQ(raise("raiseStar"), 200);
    EXPECT_EQ(hero["heroId"], Json(103));
    EXPECT_EQ(game["user_item"].At(4).At(1), Json(1));

    Json(hero).Set("level", 6);
    EXPECT_EQ(raise("raiseQuality"), 200);
    // The level is what is missing here, not the goods. A refusal takes nothing, so the coins and
    // items below are those after one star and one quality: 5 iron and 3 wood are gone.
    EXPECT_EQ(raise("raiseQuality"), refused); // from level 8 on
    EXPECT_EQ(hero["qualityId"], Json(2));
    EXPECT_EQ(game["player_info"]["coin"], Json(183'000));
    EXPECT_EQ(game["user_item"].Write(),
              R"([["itemId","count"],[101,19],[102,6],[201,3],[1001,1],[1002,6]])");
    // A request that isn't about growth gets no answer at all, which differs from a refusal with
    // its code.
    EXPECT_FALSE(growth.Take("connector.heroHandler.recruit", game, order));
}

} // namespace
