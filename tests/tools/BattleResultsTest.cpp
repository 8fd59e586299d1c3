/*
 * Hands the ends of battles to Tools::BattleResults::Take as a client would report them, and
 * checks both the reply and what the account holds afterwards. The tests build Accounts over a
 * temporary folder, log a player in and pass Take a route, the player's game Json and the result.
 * Take writes into the very Json that it is given, so a test can read its changes there without
 * saving. Where the account must come back from Accounts, as after a new day or in a second
 * Accounts, the test saves it and gets it again.
 */
#include "tools/server/BattleResults.h"
#include "engine/core/Clock.h"
#include "engine/io/Files.h"
#include "tests/support/PackedContent.h"
#include "tests/support/TemporaryFolder.h"
#include "tools/server/Accounts.h"
#include "tools/server/DailyCounts.h"

namespace
{

using Engine::Json;

TEST(BattleResults, KeepTheFallenOfACrusadeUntilItBeginsAnewOrADayDoes)
{
    // Declared before the accounts, so that it is destroyed after them and their files have a
    // folder for as long as they live.
    const Testing::TemporaryFolder folder;
    Tools::Accounts accounts(folder.GetPath(), Testing::SampleContent().source);
    const Json game = accounts.Get(accounts.LogIn("Ann").uid).data["game"];
    game["player_info"].Set("level", 12);
    // Reports one battle that differs from the others only in the heroes' HP, and returns what the
    // crusade then keeps of them as text.
    const auto end = [&](const char* heroes)
    {
        const Json result =
            Json::Object({{"gridId", 1}, {"battleState", 1}, {"herosInfo", *Json::Parse(heroes)}});
        Tools::BattleResults(accounts).Take("connector.crusadeHandler.endAttackMonster", game, result);
        return game["crusadeData"]["herosInfo"].Write();
    };
    // The second report names hero 2 alone, and hero 1 stays at 0: reports are merged hero by
    // hero, not put in place of one another.
    end(R"({"1":{"HP":0},"2":{"HP":40}})");
    EXPECT_EQ(end(R"({"2":{"HP":0}})"), R"({"1":{"HP":0},"2":{"HP":0}})");
    // Hero 2 had fallen and now has 90, which cannot happen within one crusade. So the report
    // counts as the first of a new one, and the old entry of hero 1 goes too.
    EXPECT_EQ(end(R"({"2":{"HP":90}})"), R"({"2":{"HP":90}})")
        << "who fights again was fresh, and so were all";
    // With the stored day one behind, BeginDay finds that a new day has come, and the clock need
    // not be touched.
    game["today"].Set("day", game["today"]["day"].AsInt() - 1);
    Tools::DailyCounts::BeginDay(game);
    EXPECT_EQ(game["crusadeData"]["herosInfo"].Write(), "{}");
}

/// The best of them, until the trial pays again.
TEST(BattleResults, KeepTheStarsOfATrial)
{
    constexpr double monday = 1'704'110'400; // at noon
    // Held before the accounts exist, so that the login already falls on this day and the step of
    // 86'400 seconds below leads to the next noon.
    Engine::Clock::Hold(monday);
    const Testing::TemporaryFolder folder;
    const auto content = folder / "content";
    // A copy, because week.json is replaced in it and the sample content is shared with the other
    // tests.
    std::filesystem::copy(Testing::SampleContent().source, content, std::filesystem::copy_options::recursive);
    ASSERT_TRUE(Engine::Files::Write(content / "server/week.json", "[[], [20101]]"));
    Tools::Accounts accounts(folder / "accounts", content);
    const int uid = accounts.LogIn("Ann").uid;
    // Gets and saves the account around each battle, so that the stars must survive storing. It
    // returns the stars that the reply tells, which are the best so far and not always those just
    // reported.
    const auto win = [&](const char* route, int level, int stars)
    {
        const auto account = accounts.Get(uid);
        account.data["game"]["player_info"].Set("level", 20);
        const Json result = Json::Object({{"missionId", level}, {"starLevel", stars}});
        const auto reply = Tools::BattleResults(accounts).Take(std::string("connector.") + route,
                                                               account.data["game"], result);
        accounts.Save(account);
        return (*reply)["data"]["starLevel"];
    };
    // Gets the account anew each time. After the clock has moved nothing else is called before the
    // check, so Accounts::Get alone has to clear the stars of the day before.
    const auto getStars = [&] { return accounts.Get(uid).data["game"]["user_mission"]["starLevel"].Write(); };
    constexpr const char* ask = "missionHandler.endTrial";
    EXPECT_EQ(win(ask, 20101, 3), Json(3));
    EXPECT_EQ(win(ask, 20101, 1), Json(3));
    EXPECT_EQ(getStars(), R"({"20101":3})");
    Engine::Clock::Advance(86'400);
    EXPECT_EQ(getStars(), "{}") << "he can win them anew";
    // Stars are bits: 5 is two of them and 7 all three. So 7 takes the place of 5, and the 1 that
    // follows changes nothing.
    EXPECT_EQ(win(ask, 20101, 5), Json(5));
    EXPECT_EQ(win(ask, 20101, 7), Json(7));
    EXPECT_EQ(win(ask, 20101, 1), Json(7));

    // The same level ends by two routes here. The 3 that endBossBattle reports in between must not
    // lower the 7 that endTrial answers with afterwards.
    constexpr const char* fight = "battleHandler.endBossBattle";
    win(fight, 20501, 7);
    win(ask, 20501, 7);
    win(fight, 20501, 3);
    EXPECT_EQ(win(ask, 20501, 3), Json(7));
    // The clock is shared by the whole process, and later tests would otherwise go on at the held
    // time.
    Engine::Clock::Release();
}

/// Only the team learns all of it.
TEST(BattleResults, OfTrialsTeachHeroesAndLightAnArtifact)
{
    const Testing::TemporaryFolder folder;
    Tools::Accounts accounts(folder.GetPath() / "accounts", folder.GetPath());
    const auto source = Testing::SampleContent().source;
    // The accounts lie inside the content folder and are made first. With skip_existing, the copy
    // passes over files that are there already instead of failing on them.
    std::filesystem::copy(source, folder.GetPath(),
                          std::filesystem::copy_options::recursive |
                              std::filesystem::copy_options::skip_existing);
    // What the items do shows below: 5 gives experience, here 40, and 521 gives artifact 1 a star.
    // The second trial has only the 521, to raise an artifact that is lit already.
    ASSERT_TRUE(Engine::Files::Write(folder.GetPath() / "server/trials.json",
                                     R"({"30001": [{"itemId": 5, "count": 40}, {"itemId": 521, "count": 1}],
                                         "20101": [{"itemId": 521, "count": 1}]})"));
    const Json game = accounts.Get(accounts.LogIn("Ann").uid).data["game"];
    game["player_info"].Set("level", 20);
    // Hero 1 is the whole team, so he gets all 40 and each other hero in the reply half of it, 20.
    game["user_formation"]["d1"].Set("heros", Json::Array({1}));
    const auto win = [&](int level)
    {
        return *Tools::BattleResults(accounts).Take("connector.missionHandler.endTrial", game,
                                                    Json::Object({{"missionId", level}}));
    };
    const Json reply = win(30001);
    for (const Json& hero : reply["data"]["heros"].Items())
    {
        EXPECT_EQ(hero["xp"], Json(hero["cid"] == Json(1) ? 40 : 20));
    }
    EXPECT_EQ(reply["new_data"]["user_artifact"]["1"]["star"], Json(1));
    EXPECT_EQ(reply["new_data"]["extra_data"]["artifactFormation"].At(0), Json(1))
        << "the team takes it along";
    // One star from the first trial and one from this make 2.
    EXPECT_EQ(win(20101)["new_data"]["user_artifact"]["1"]["star"], Json(2));
}

/// A game that somebody has made before there was such a rule lets its players in, and they have won then.
TEST(BattleResults, CountWhereTheListShowsAllTrials)
{
    const Testing::TemporaryFolder folder;
    // The recursive copy below makes the last folder of its target, but not the parents of it.
    std::filesystem::create_directory(folder / "content");
    // Only these two parts are copied, so that the content lacks whatever else the sample has to
    // say about when a trial opens.
    for (const char* const part : {"server", "tables"})
    {
        std::filesystem::copy(Testing::SampleContent().source / part, folder / "content" / part,
                              std::filesystem::copy_options::recursive);
    }
    Tools::Accounts accounts(folder / "accounts", folder / "content");
    const Json game = accounts.Get(accounts.LogIn("Ann").uid).data["game"];
    // The level is left as a new account has it, which is 1. With the whole sample content 20601
    // opens at 12, as the cases of the next test have it, so the 200 comes from the absence of the
    // rule.
    const auto reply = Tools::BattleResults(accounts).Take("connector.missionHandler.endTrial", game,
                                                           Json::Object({{"missionId", 20601}}));
    EXPECT_EQ((*reply)["code"], Json(200));
}

/// As his list of trials tells him: by a level's own table, or by a setting for all of its kind.
TEST(BattleResults, OfTrialsThatAreNotOpenYetAreRefused)
{
    const Testing::TemporaryFolder folder;
    Tools::Accounts accounts(folder.GetPath(), Testing::SampleContent().source);
    // Each case is tried one level too early and then at its level: 20101 is refused at 3 and
    // taken at 4.
    const struct
    {
        const char* route;
        const char* result;
        int level; // of the player, from which on it is open
    } cases[] = {{"missionHandler.endTrial", R"({"missionId":20101})", 4},
                 {"missionHandler.endTrial", R"({"missionId":21101})", 7},
                 {"missionHandler.endTrial", R"({"missionId":21301})", 17},
                 {"missionHandler.endTrial", R"({"missionId":20601})", 12},
                 {"resourcesMissionHandler.endResourceBattle", R"({"missionId":20204,"starLevel":7})", 9},
                 {"arena2Handler.endArenaBattle", R"({"result":1})", 8},
                 {"secretMissionHandler.battleEnd", R"({"nodeId":2,"result":1})", 4}};
    for (const auto& each : cases)
    {
        // Nothing is saved in this test, so each case starts from the account as it was made, at
        // level 1.
        const Json game = accounts.Get(accounts.LogIn("Ann").uid).data["game"];
        const auto end = [&](int level)
        {
            game["player_info"].Set("level", level);
            const std::string route = std::string("connector.") + each.route;
            return *Tools::BattleResults(accounts).Take(route, game, *Json::Parse(each.result));
        };
        // Taken before the level is touched. Once that is set back to 1, a difference in the text
        // can only come from Take, which must leave no trace when it refuses.
        const std::string before = game.Write();
        const Json refused = end(each.level - 1);
        EXPECT_EQ(refused["data"], Json("refused_closed")) << each.result;
        game["player_info"].Set("level", 1);
        EXPECT_EQ(game.Write(), before) << each.result;
        EXPECT_EQ(end(each.level)["code"], Json(200)) << each.result;
    }
}

/// Whatever time a changed client tells.
TEST(BattleResults, OfARaceArePointsForBeingFast)
{
    const Testing::TemporaryFolder folder;
    Tools::Accounts accounts(folder.GetPath(), Testing::SampleContent().source);
    const Json game = accounts.Get(accounts.LogIn("Ariane").uid).data["game"];
    // Both ends of the range of int, where reckoning with the time before it is bounded would
    // overflow.
    constexpr int most = std::numeric_limits<int>::max();
    // The points agree with 1000 - 5 * time, kept between 100 and 1000: 179 seconds give 105,
    // while 300 would give -500 and are raised to 100. The first pair names its type so that the
    // others can be plain braces.
    for (const auto& [time, points] :
         {std::pair(20, 900), {179, 105}, {300, 100}, {most, 100}, {-most, 1000}})
    {
        const auto reply =
            Tools::BattleResults(accounts).Take("connector.raceChallengeHandler.endRaceChallengeBattle", game,
                                                Json::Object({{"result", 1}, {"useTime", time}}));
        EXPECT_EQ((*reply)["data"]["point"], Json(points)) << time;
    }
}

/// What the player finds again the next day, when he has won once and then lost.
TEST(BattleResults, AreInTheAccountTheNextDay)
{
    const Testing::TemporaryFolder folder;
    Tools::Accounts accounts(folder.GetPath(), Testing::SampleContent().source);
    const Json game = accounts.Get(accounts.LogIn("Ann").uid).data["game"];
    // Above the levels from which these battles are open, so that none is refused.
    game["player_info"].Set("level", 60);
    // The second result, a defeat, often looks better in some number, to show that it isn't taken:
    // 9 seconds don't replace the 33 of the victory, nor does a lost race of 5 seconds replace the
    // 900 points. Elsewhere both battles count: the damage is 500 + 70 = 570, and the arena's 1020
    // points fall to 1010 while topPoint stays.
    const struct
    {
        const char* route;
        const char* results[2];
        const char* part;
        const char* kept;
    } cases[] = {
        {"battleHandler.endProfessionBattle",
         {R"({"missionId":20801,"battleResult":1,"time":33})",
          R"({"missionId":20801,"battleResult":2,"time":9})"},
         "profession_mission",
         R"({"bestRecord":20801,"attackCount":1,"winRecord":{"20801":33}})"},
        {"battleHandler.endHolyTempleMission",
         {R"({"missionId":21301,"starLevel":7})", R"({"missionId":21301,"starLevel":1})"},
         "holy_temple",
         R"({"starLevel":{"21301":[7,0,0,0]}})"},
        {"battleHandler.endEndlessBattle",
         {R"({"missionId":20601,"battleResult":1})", R"({"missionId":20602,"battleResult":2})"},
         "endless_mission",
         R"({"currEndlessMission":20601})"},
        {"battleHandler.endBossBattle",
         {R"({"missionId":20501,"starLevel":3})", R"({"missionId":20501,"starLevel":0})"},
         "user_mission",
         R"({"bossProgress":20501})"},
        {"battleHandler.endAttckWordBoss",
         {R"({"damage":500})", R"({"damage":70})"},
         "world_boss",
         R"({"damage":570.0})"},
        {"arena2Handler.endArenaBattle",
         {R"({"result":1})", R"({"result":2})"},
         "user_arena2",
         R"({"point":1010,"topPoint":1020,"battleCount":2,"dailyPoint":3})"},
        {"raceChallengeHandler.endRaceChallengeBattle",
         {R"({"result":1,"useTime":20})", R"({"result":2,"useTime":5})"},
         "race_challenge",
         R"({"point":900})"},
    };
    for (const auto& each : cases)
    {
        for (const char* const result : each.results)
        {
            const std::string route = std::string("connector.") + each.route;
            const auto reply = Tools::BattleResults(accounts).Take(route, game, *Json::Parse(result));
            EXPECT_EQ((*reply)["code"], Json(200)) << result;
        }
        const Json kept = *Json::Parse(each.kept);
        // Only the members named in kept are compared, and as text, so a number must also be
        // written alike: 570.0 is not 570.
        for (const auto& [name, value] : kept.Members())
        {
            EXPECT_EQ(game[each.part][name].Write(), value.Write()) << each.route << " " << name;
        }
    }
}

TEST(BattleResults, WithFewerStarsTakeNothingBack)
{
    const Testing::TemporaryFolder folder;
    Tools::Accounts accounts(folder.GetPath(), Testing::SampleContent().source);
    const Json game = accounts.Get(accounts.LogIn("Ann").uid).data["game"];
    game["player_info"].Set("level", 60);
    const auto win = [&](const char* route, int level, int stars)
    {
        const Json result = Json::Object({{"missionId", level}, {"starLevel", stars}});
        return *Tools::BattleResults(accounts).Take(std::string("connector.") + route, game, result);
    };
    constexpr const char* cart = "resourcesMissionHandler.endResourceBattle";
    // Ends one battle and returns the stars kept for this kind of mission, with "by heart" added
    // once isKnown is there. The reply must tell the same stars as the account.
    const auto stars = [&](int level, int mask)
    {
        const Json reply = win(cart, level, mask);
        const Json kept = game["user_mission"]["resourcesMission"]["1"];
        EXPECT_EQ(reply["new_data"]["user_mission"]["resourcesMission"]["1"]["starLevel"], kept["starLevel"]);
        return kept["starLevel"].Write() + (kept.Has("isKnown") ? " by heart" : "");
    };
    // The 4 is a single star and loses to the two of 3, nor are they joined to make 7. Only a
    // battle with all three at once empties the list and sets isKnown, and from then on 20201 is
    // no longer listed, whatever its stars.
    EXPECT_EQ(stars(20201, 3), R"({"20201":3})");
    EXPECT_EQ(stars(20201, 4), R"({"20201":3})");
    EXPECT_EQ(stars(20201, 7), "{} by heart");
    EXPECT_EQ(stars(20201, 1), "{} by heart");
    EXPECT_EQ(stars(20201, 0), "{} by heart");
    // Being known covers the weaker mission only: 22211 gets its own entry, and isKnown stays
    // beside it.
    EXPECT_EQ(stars(22211, 1), R"({"22211":1} by heart)") << "stronger guards";

    // The entry put here has a record but neither stars nor isKnown, and the next battle still has
    // to end with isKnown set. The Json made around the member refers to the same value, so Set
    // changes the game itself.
    Json(game["user_mission"]["resourcesMission"]).Set("1", *Json::Parse(R"({"record": 20201, "count": 1})"));
    EXPECT_EQ(stars(22211, 1), R"({"22211":1} by heart)") << "in an account from before that was kept";

    // As bits 3 is two stars and 4 is one, though 4 is the larger number. Keeping the greater
    // would leave 4 and joining the bits 7; the 3 expected below needs the stars to be counted.
    for (const int mask : {3, 4}) // two stars, then one
    {
        win("battleHandler.endBossBattle", 20501, mask);
        win("battleHandler.endHolyTempleMission", 21301, mask);
    }
    EXPECT_EQ(game["user_mission"]["starLevel"]["20501"], Json(3));
    EXPECT_EQ(game["holy_temple"]["starLevel"]["21301"].At(0), Json(3));
}

TEST(BattleResults, KeepThePlacesOfTheCaveInTheOrderInWhichTheyWereWon)
{
    const Testing::TemporaryFolder folder;
    Tools::Accounts accounts(folder.GetPath(), Testing::SampleContent().source);
    const int uid = accounts.LogIn("Mira").uid;
    // Ends a battle at one place and returns the news that came of it, or an empty text if there
    // is none.
    const auto end = [&](int node, int result)
    {
        const auto account = accounts.Get(uid);
        // The first level at which this route is open.
        account.data["game"]["player_info"].Set("level", 4);
        // Kept in a variable, because the news has to be asked of the same object that took the
        // result.
        Tools::BattleResults results(accounts);
        results.Take("connector.secretMissionHandler.battleEnd", account.data["game"],
                     Json::Object({{"nodeId", node}, {"result", result}, {"dieNum", 0}}));
        accounts.Save(account);
        return results.GetNews().route.empty() ? "" : results.GetNews().message.Write();
    };
    EXPECT_EQ(end(7, 1), R"({"type":1,"nodeId":7,"state":1})");
    EXPECT_EQ(end(4, 2), "") << "lost";
    EXPECT_EQ(end(1, 1), "") << "nobody waits there";
    // The state is the place's number in the order of victories. Place 7 was first, and neither
    // the defeat at 4 nor the empty place 1 used up a number, so this is 2.
    EXPECT_EQ(end(2, 1), R"({"type":1,"nodeId":2,"state":2})");
    // Winning a place again repeats its old number and doesn't give it a third.
    EXPECT_EQ(end(7, 1), R"({"type":1,"nodeId":7,"state":1})") << "for practice";
    // A second Accounts over the same folder, which can know the order only from what was saved.
    Tools::Accounts later(folder.GetPath(), Testing::SampleContent().source);
    EXPECT_EQ(later.LogIn("Mira").data["game"]["iz_room_info"]["nodes"].Write(), R"({"7":1,"2":2})");
}

} // namespace
