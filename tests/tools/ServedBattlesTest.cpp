/*
 * Tries the battles that the server runs itself, without any network. Some tests send requests to
 * ServedBattles as several players, others advance a bare ServedFight and read its records.
 * MeetingPlayers catches what is pushed in told and invited and keeps delayed work in later, so
 * that a test decides with PassTime when it falls due. MeetingArchers reduces the teams to one
 * kind of hero. AlliancesGiant plays a battle against a boss to its end before the test begins, so
 * that its tests can look at the pay.
 */
#include "tools/server/ServedBattles.h"
#include "engine/core/Clock.h"
#include "engine/io/Files.h"
#include "tests/support/PackedContent.h"
#include "tests/support/TemporaryFolder.h"

namespace
{

using Engine::Json;

/// Some players in the game of one server, without their clients.
class MeetingPlayers : public testing::Test
{
protected:
    MeetingPlayers() { battles.address = "127.0.0.1"; }

    Json Ask(int player, const char* route, int level = 0, const Json& invitation = nullptr)
    {
        // The moment is that of the tap. A test that leaves tapped alone sends the same order
        // again, one that raises it taps anew.
        const Json body =
            Json::Object({{"missionId", level}, {"camp", 1}, {"invitation", invitation}, {"moment", tapped}});
        const auto reply = battles.Answer(std::string("connector.") + route, accounts.Get(player), body);
        EXPECT_EQ(reply.value()["code"], Json(200));
        return (*reply)["data"];
    }
    void PassTime()
    {
        // The list is emptied first, so that work which makes a new appointment neither disturbs
        // this loop nor runs in it. The delay that was asked for is ignored.
        for (const auto& work : std::exchange(later, {}))
        {
            work();
        }
    }
    std::vector<int> GetOthers(int player)
    {
        std::vector<int> uids;
        // Looking up a player who has been told nothing leaves an empty entry for him. Checks that
        // told is empty therefore have to come before this call.
        for (const Json& other : told[player]["players"].Items())
        {
            uids.push_back(other["uid"].AsInt());
        }
        std::erase(uids, player);
        return uids;
    }

    static constexpr int Giant = 40001;
    static constexpr int Duel = 40002;
    static constexpr int MadeUp = 5;
    int tapped = Tools::ServerClock::Stamp();
    const Testing::TemporaryFolder folder;
    Tools::Accounts accounts{folder / "accounts", Testing::SampleContent().source};
    std::map<int, Json> told; // what came last, by player
    std::vector<std::function<void()>> later;
    const int ann = accounts.LogIn("Ann").uid;
    const int ben = accounts.LogIn("Ben").uid;
    const int cid = accounts.LogIn("Cid").uid;
    std::set<int> players{ann, ben, cid};
    std::map<int, Json> invited; // what came last
    // Comes last, since its callbacks use the members above. Messages for the route onTeamEvent go
    // to invited and all others to told, and a later one replaces the earlier one for the same
    // player.
    Tools::ServedBattles battles{
        accounts,
        {.push = [this](int uid, const std::string& route, const Json& message)
         { (route == "onTeamEvent" ? invited : told)[uid] = message; },
         .getPlayers = [this] { return players; },
         .later = [this](double, const std::function<void()>& work) { later.push_back(work); }}};
};

TEST_F(MeetingPlayers, FightWhoCameAndNobodyElse)
{
    Ask(ann, "battleHandler.startTeamBattle", Duel);
    Ask(cid, "battleHandler.startTeamBattle", Giant);
    EXPECT_TRUE(told.empty()); // others may come
    // Cid's question came after Ann's and has replaced it here, while Cid himself still has Ann's.
    EXPECT_EQ(invited[ben]["missionId"], Json(Giant));
    EXPECT_EQ(invited[cid]["roleName"], Json("Ann"));
    EXPECT_FALSE(invited.contains(ann)); // he waits himself
    // The second request carries the same moment as the first, so no further appointment may be
    // added.
    const size_t appointments = later.size();
    Ask(ann, "battleHandler.startTeamBattle", Duel); // an impatient finger
    EXPECT_EQ(later.size(), appointments);
    // This fills the duel and begins it without PassTime. Cid, whose last possible companions are
    // now taken, gets a made-up one in the same moment.
    Ask(ben, "battleHandler.startTeamBattle", Duel);
    EXPECT_THAT(GetOthers(ann), testing::ElementsAre(ben));
    EXPECT_THAT(GetOthers(ben), testing::ElementsAre(ann));
    EXPECT_NE(told[ann]["secretCode"], told[ben]["secretCode"]);
    EXPECT_NE(told[ben]["players"].At(0)["camp"], told[ben]["players"].At(1)["camp"]);
    EXPECT_THAT(GetOthers(cid), testing::ElementsAre(MadeUp)); // nobody is left who could come
    EXPECT_NE(battles.GetRoom(cid), battles.GetRoom(ann));

    // Who leaves leaves the others alone.
    Ask(ann, "battleHandler.leaveRoom");
    EXPECT_EQ(battles.GetRoom(ann), 0);
    EXPECT_EQ(Json(battles.GetRoom(ben)), told[ben]["areaId"]);
}

/// Nobody is beaten by a rival who has given up. Against a boss the others still need his heroes.
TEST_F(MeetingPlayers, HaveWonADuelOnceTheOtherLeavesIt)
{
    const auto find = [this](const std::string& table, const Json& id)
    { return accounts.FindRow(table, id); };
    const auto getTeam = [this](int player, int camp)
    {
        return Tools::ServedFight::Team{
            .uid = player, .camp = camp, .heroes = accounts.Get(player).data["game"]["user_hero"]};
    };
    const int giant = find("map_team", Giant)["enemyIds"].At(0).At(0).AsInt();
    // Without a boss the two stand in different camps, with one they stand side by side in camp 1.
    for (const int boss : {0, giant})
    {
        Tools::ServedFight fight({getTeam(ann, 1), getTeam(ben, boss == 0 ? 2 : 1)}, boss, find);
        fight.Advance(1000);
        // He leaves between two steps, and the fight draws its conclusion while it advances to
        // 1200. In the duel Ann's camp 1 has won then. Against the giant the result stays 0, which
        // means undecided.
        fight.Leave(ben);
        fight.Advance(1200);
        EXPECT_EQ(fight.GetWinner(), boss == 0 ? 1 : 0);
    }
}

/// Beside each other, for the price that the game names; never in a duel.
TEST_F(MeetingPlayers, GetUpAgainOnlyAgainstAGiant)
{
    constexpr int healthOf = 5;
    constexpr int fallen = 10; // the first of Ann's heroes
    const auto find = [this](const std::string& table, const Json& id)
    { return accounts.FindRow(table, id); };
    const Json heroes = accounts.LogIn("Ariane").data["game"]["user_hero"];
    // Without health from the start, so he has fallen before anybody strikes and the test needs no
    // fight to get there.
    heroes.At(0)["attrs"].SetAt(healthOf, 0);
    const int giant = find("map_team", Giant)["enemyIds"].At(0).At(0).AsInt();
    for (const int boss : {0, giant})
    {
        Tools::ServedFight fight(
            {{.uid = ann, .heroes = heroes}, {.uid = ben, .camp = boss == 0 ? 2 : 1, .heroes = heroes}}, boss,
            find);
        fight.Advance(1000);
        // Taken after his fall and compared again at the end: who gets up keeps his number and his
        // entry, and does not join the list a second time.
        const size_t before = fight.Describe()["0"].Size();
        fight.Revive(ann, fallen);
        // Records are listed under the end of their step, here the one from 1000 to 1100. A record
        // of type 1 for fighter 10 would be his return.
        const auto records = fight.Advance(1100)["1100"].Items();
        const auto isBirth = [](const Json& record)
        { return record.At(1) == Json(1) && record.At(2) == Json(fallen); };
        EXPECT_EQ(std::ranges::any_of(records, isBirth), boss != 0);
        EXPECT_EQ(fight.Describe()["0"].Size(), before);
    }
}

/// A report that doesn't fit into a datagram reaches nobody.
TEST_F(MeetingPlayers, HearOnceAStepWhomSomebodyAimsAt)
{
    const Json heroes = accounts.LogIn("Ariane").data["game"]["user_hero"];
    Tools::ServedFight duel({{.uid = ann, .heroes = heroes}, {.uid = ben, .camp = 2, .heroes = heroes}}, 0,
                            [this](const std::string& table, const Json& id)
                            { return accounts.FindRow(table, id); });
    duel.Advance(1000);
    // Fighters 20 and 21 are the first two of Ben's. The last round has i = 4999, which is odd, so
    // the aim that must remain is 21.
    for (int i = 0; i < 5000; ++i)
    {
        duel.Aim(ann, 20 + i % 2);
    }
    const std::string report = duel.Advance(1100).Write();
    // One record for the final aim and none of the 4999 before it. With one for each, at ten
    // characters or more, the report would have over 50,000.
    EXPECT_NE(report.find(",13,10,21]"), std::string::npos) << report;
    EXPECT_LT(report.size(), 5000u);
}

/// An archer, whom nobody kills.
class MeetingArchers : public MeetingPlayers
{
protected:
    static constexpr int skill = 4002; // two arrows, each by itself

    MeetingArchers()
    {
        constexpr int archer = 401;
        constexpr int health = 5;
        // Copies of a Json share their content, so the health can be set through a constant
        // reference. Heroes of other kinds are left out, because their blows and skills would get
        // mixed up with the records that the tests count.
        for (const Json& hero : accounts.LogIn("Ariane").data["game"]["user_hero"].Items())
        {
            if (hero["heroId"] == Json(archer))
            {
                hero["attrs"].SetAt(health, 1'000'000);
                heroes.Append(hero);
            }
        }
    }

    const Tools::ServedFight::FindRow find = [this](const std::string& table, const Json& id)
    { return accounts.FindRow(table, id); };
    Json heroes = Json::Array();
};

TEST_F(MeetingArchers, CastASkillAsOftenAsItHasCharges)
{
    // The table counts in seconds, the fight in milliseconds.
    const int pause = find("skill_base", skill)["cdTime"].AsInt() * 1000;
    // The numbers expected below hold for two charges.
    ASSERT_EQ(find("skill_base", skill)["releaseCount"], Json(2));
    Tools::ServedFight fight({{.uid = ann, .heroes = heroes}, {.uid = ben, .camp = 2, .heroes = heroes}}, 0,
                             find);
    const auto tapOften = [&](int time)
    {
        constexpr int cast = 4;
        fight.Advance(time);
        // Four taps in one moment are more than there are charges, so the number of casts tells
        // how many charges were ready.
        for (int i = 0; i < 4; ++i)
        {
            fight.Cast(ann, 10, skill, 0);
        }
        int casts = 0;
        for (const auto& [moment, records] : fight.Advance(time + 100).Members())
        {
            casts += static_cast<int>(std::ranges::count_if(
                records.Items(), [&](const Json& record)
                { return record.At(1).AsInt() == cast && record.At(3).AsInt() == skill; }));
        }
        return casts;
    };
    // By this time both charges would be ready if none had been used. A second earlier there is
    // one, and that one is spent.
    const int full = find("skill_base", skill)["initTime"].AsInt() * 1000 + pause;
    EXPECT_EQ(tapOften(full - 1000), 1); // the first is there sooner
    EXPECT_EQ(tapOften(full + pause), 2);
    // Both were spent a pause ago less one second, so nothing is ready yet. A second later one
    // charge is back and the other is not: they return one after the other.
    EXPECT_EQ(tapOften(full + 2 * pause - 1000), 0);
    EXPECT_EQ(tapOften(full + 2 * pause), 1); // each comes back by itself
}

/// Where the line has hung, all that was tapped meanwhile comes in one moment.
TEST_F(MeetingArchers, HitWithEachArrowWhomTheyHaveChosenBefore)
{
    constexpr int effect = 6;
    constexpr int arrow = 40020;
    // Ben gets the same archer twice, as fighters 20 and 21, so that there is a choice at all.
    const Json two = Json::Array({heroes.At(0), heroes.At(0)});
    const auto findOwn = [this](const std::string& table, const Json& id)
    {
        // The row belongs to the tables that others read as well, so the change is made to a
        // clone.
        Json row = find(table, id).Clone();
        if (table == "skill_base" && id == Json(skill))
        {
            row.Set("targetTypes", Json::Array({1})); // whom he attacks
        }
        return row;
    };
    Tools::ServedFight fight({{.uid = ann, .heroes = heroes}, {.uid = ben, .camp = 2, .heroes = two}}, 0,
                             findOwn);
    for (int time = 20'000; time <= 60'000; time += 20'000)
    {
        // Gives 21, 20 and 21 for the three rounds. An aim that lingered from the round before
        // would be noticed.
        const int chosen = 20 + time / 20'000 % 2;
        fight.Advance(time);
        // The aim and both casts fall between two calls of Advance, so the fight sees them in one
        // moment and has to apply the aim first.
        fight.Aim(ann, chosen);
        fight.Cast(ann, 10, skill, 0);
        fight.Cast(ann, 10, skill, 0);
        std::vector<int> hit;
        for (const auto& [moment, records] : fight.Advance(time + 2000).Members())
        {
            for (const Json& record : records.Items())
            {
                // A hit is a record of type 6 with the arrow's number in it, and the fighter in
                // front of that number is the one who was hit.
                if (record.At(1) == Json(effect) && record.At(3) == Json(arrow))
                {
                    hit.push_back(record.At(2).AsInt());
                }
            }
        }
        // Exactly two hits, so an arrow that is lost fails the test as much as one that goes
        // astray.
        EXPECT_EQ(hit, std::vector(2, chosen)) << time;
    }
}

/// Whoever asks for the duel has no advantage, and it can be told again.
TEST_F(MeetingPlayers, WinAsOftenAsTheirEquals)
{
    constexpr int fights = 60;
    constexpr int longest = 181'000;
    const Json heroes = accounts.LogIn("Ariane").data["game"]["user_hero"];
    const auto fight = [&](int seed)
    {
        // Both sides have the same heroes and play by themselves. They differ in their camp and
        // their place in the list, so a lasting advantage could come from nothing else.
        Tools::ServedFight duel(
            {{.uid = ann, .heroes = heroes, .isAutomatic = true},
             {.uid = ben, .camp = 2, .heroes = heroes, .isAutomatic = true}},
            0, [this](const std::string& table, const Json& id) { return accounts.FindRow(table, id); },
            static_cast<uint32_t>(seed));
        const std::string records = duel.Advance(longest).Write();
        return std::pair(duel.GetWinner(), records);
    };
    std::map<int, int> wins;
    for (int seed = 1; seed <= fights; ++seed)
    {
        ++wins[fight(seed).first];
    }
    // Each camp has to win more than 15 of the 60 fights. That is far below the 30 of a fair game,
    // so chance has room.
    EXPECT_GT(wins[1], fights / 4);
    EXPECT_GT(wins[2], fights / 4);
    // The same seed must give the same winner and the same records, to the letter.
    EXPECT_EQ(fight(1), fight(1));
}

/// Whose opponent has fallen goes to the next one before he strikes. Who comes in sees them there.
TEST_F(MeetingPlayers, WalkUpToWhomTheyStrike)
{
    // Numbers of the records that matter here. Release follows Move and is therefore 4.
    enum Records
    {
        Birth = 1,
        Move = 3,
        Release,
        StopMove = 21
    };
    constexpr int standing = 3000; // since the beginning
    constexpr int longest = 181'000;
    constexpr float step = 0.41f; // of a tenth of a second
    constexpr float edges = 1.11f;
    constexpr float room = 0.5f;
    constexpr int soul = -1; // of a team
    const Json heroes = accounts.LogIn("Ariane").data["game"]["user_hero"];
    const auto find = [this](const std::string& table, const Json& id)
    { return accounts.FindRow(table, id); };
    Tools::ServedFight duel({{.uid = ann, .heroes = heroes, .isAutomatic = true},
                             {.uid = ben, .camp = 2, .heroes = heroes, .isAutomatic = true}},
                            0, find);
    const auto read = [](const Json& point) {
        return Engine::Vector3{point.At(0).AsNumber(), 0, point.At(1).AsNumber()};
    };
    std::map<int, Engine::Vector3> places;
    std::set<int> living;
    std::set<int> walking;
    int walks = 0;
    duel.Advance(standing);
    for (int time = standing; time < longest && duel.GetWinner() == 0; time += 100)
    {
        // Describe gives the state at the beginning of the step, and the records of the following
        // Advance are measured against it. A fighter may be up to one step away from where he was
        // then.
        living.clear();
        for (const Json& record : duel.Describe()["0"].Items())
        {
            if (record.At(3) != Json(soul) && record.At(7).AsNumber() > 0)
            {
                living.insert(record.At(2).AsInt());
            }
            const Engine::Vector3 place = read(record.At(5));
            // For a fighter who is seen for the first time this stores his place and compares it
            // with itself. Later the old place is taken out, the new one put in, and the distance
            // between them must fit into a tenth of a second.
            const auto before = places.try_emplace(record.At(2).AsInt(), place).first;
            EXPECT_LT(glm::distance(std::exchange(before->second, place), place), step) << time;
        }
        for (const auto& [moment, records] : duel.Advance(time + 100).Members())
        {
            for (const Json& record : records.Items())
            {
                const int type = record.At(1).AsInt();
                const int fighter = record.At(2).AsInt();
                // Both kinds name the place where it happens, which has to fit the last known one.
                // The set then holds those who have set out and not yet stopped.
                if (type == Move || type == StopMove)
                {
                    EXPECT_LT(glm::distance(places[fighter], read(record.At(3))), step) << time;
                    walks += type == Move;
                    type == Move ? void(walking.insert(fighter)) : void(walking.erase(fighter));
                }
                // Other records give an empty Json here, and its releaseType equals no number, so
                // they are passed over.
                const Json skill = type == Release ? find("skill_base", record.At(3)) : Json();
                if (skill["releaseType"] == Json(1))
                {
                    const float distance = glm::distance(places[fighter], places[record.At(4).At(0).AsInt()]);
                    EXPECT_FALSE(walking.contains(fighter)) << time;
                    // Whoever walks may pass close by. Who stands needs half a unit between
                    // himself and the one who strikes.
                    const auto isInHisWay = [&](int other)
                    {
                        return other != fighter && !walking.contains(other) &&
                               glm::distance(places[fighter], places[other]) < room;
                    };
                    EXPECT_TRUE(std::ranges::none_of(living, isInHisWay)) << time;
                    // Striker and target may both have moved since the state was read, hence two
                    // steps. With the edges this allows the skill's range plus 1.93.
                    EXPECT_LT(distance, skill["attackRange"].AsNumber() + edges + 2 * step) << time;
                }
            }
        }
    }
    // Without a single walk the checks above would have had nothing to look at.
    EXPECT_GT(walks, 0);
    EXPECT_TRUE(walking.empty()); // nobody goes on when it is over
}

/// Two new players heal and shield themselves better than they strike.
TEST_F(MeetingPlayers, HaveAWinnerWhoeverTheyAre)
{
    constexpr int longest = 181'000;
    // What GetWinner returns for a draw. 1 and 2 are the camps.
    constexpr int nobody = 3;
    // Ann's account is new, so these are the heroes that a beginner has, unlike those of Ariane in
    // the other tests.
    const Json heroes = accounts.Get(ann).data["game"]["user_hero"];
    for (uint32_t seed = 1; seed <= 20; ++seed)
    {
        Tools::ServedFight duel(
            {{.uid = ann, .heroes = heroes, .isAutomatic = true},
             {.uid = ben, .camp = 2, .heroes = heroes, .isAutomatic = true}},
            0, [this](const std::string& table, const Json& id) { return accounts.FindRow(table, id); },
            seed);
        duel.Advance(longest);
        EXPECT_NE(duel.GetWinner(), nobody) << seed;
    }
}

TEST_F(MeetingPlayers, FightAsLongAsTheirLevelSays)
{
    constexpr int end = 99;
    // The copy shares its content with the table's row, so the battle that follows is bound to the
    // five seconds set here.
    Json(accounts.FindRow("map_base", Duel)).Set("battleDuration", 5);
    const auto records = Ask(ann, "battleHandler.getReplay", Duel)["report"].Members();
    // The members are named by their time in milliseconds, and the last one is the end of the
    // fight: at most 5000, with the record of type 99 as its final word.
    EXPECT_LE(Engine::ParseInt(records.back().first), 5000);
    EXPECT_EQ(records.back().second.Items().back().At(1), Json(end));
}

TEST_F(MeetingPlayers, DontMeetWhoHasClosedTheGame)
{
    Ask(ann, "battleHandler.startTeamBattle", Duel);
    // Ann's appointment still stands when Ben comes. As she is no longer among the players he
    // isn't put together with her, and Cid is asked in Ben's name.
    players.erase(ann);
    Ask(ben, "battleHandler.startTeamBattle", Duel);
    EXPECT_EQ(invited[cid]["roleName"], Json("Ben"));
    players.erase(ben);
    // Both appointments fall due with nobody left to fight, so no battle begins and the question
    // to Cid is taken back.
    PassTime();
    EXPECT_TRUE(told.empty());
    EXPECT_EQ(invited[cid]["seconds"], Json(0)); // and is not asked any more
}

TEST_F(MeetingPlayers, HearWhenItIsTooLateToCome)
{
    // Ann gives up: Ben's question is gone, and his answer begins nothing.
    Ask(ann, "battleHandler.startTeamBattle", Duel);
    const Json first = invited[ben]["invitation"];
    Ask(ann, "battleHandler.leaveRoom");
    // The withdrawal names the same invitation, so that a client can tell which question it has to
    // close.
    EXPECT_EQ(invited[ben]["invitation"], first);
    EXPECT_EQ(invited[ben]["seconds"], Json(0));
    EXPECT_EQ(Ask(ben, "battleHandler.startTeamBattle", Duel, first)["isTooLate"], Json(true));
    EXPECT_TRUE(told.empty());

    // Cid was faster.
    Ask(ann, "battleHandler.startTeamBattle", Duel);
    // A new wait has an invitation of its own, and an answer to the former one must not count for
    // it.
    const Json second = invited[ben]["invitation"];
    Ask(cid, "battleHandler.startTeamBattle", Duel, second);
    EXPECT_THAT(GetOthers(ann), testing::ElementsAre(cid));
    // Ben is told that the battle has begun, which is another message than the one for a wait that
    // was given up. His late answer gets the same word and puts him into no room.
    EXPECT_EQ(invited[ben]["hasBegun"], Json(true));
    EXPECT_EQ(Ask(ben, "battleHandler.startTeamBattle", Duel, second)["hasBegun"], Json(true));
    EXPECT_EQ(battles.GetRoom(ben), 0);

    // The answer to Cid was lost, and his client asks once more.
    const int room = battles.GetRoom(cid);
    // The clock is held so that it can be moved: the order is repeated 20 seconds later with its
    // old moment. Cid is already in the battle that it led to, so it is not too late for him.
    Engine::Clock::Hold(Engine::Clock::Wall());
    Engine::Clock::Advance(20);
    EXPECT_TRUE(Ask(cid, "battleHandler.startTeamBattle", Duel, second)["isTooLate"].IsNull());
    Engine::Clock::Release();
    EXPECT_EQ(battles.GetRoom(cid), room);
}

TEST_F(MeetingPlayers, WaitOnlyForWhoMayCome)
{
    Ask(ann, "battleHandler.startTeamBattle", Giant);
    const Json invitation = invited[ben]["invitation"];
    // A refusal alone begins nothing, since Cid may still come. When he does, nobody is left to
    // wait for, and the battle begins without PassTime.
    Ask(ben, "battleHandler.declineInvitation", 0, invitation); // he fights a battle of his device
    EXPECT_TRUE(told.empty());
    Ask(cid, "battleHandler.startTeamBattle", Giant, invitation);
    EXPECT_THAT(GetOthers(ann), testing::ElementsAre(cid));
    EXPECT_FALSE(told.contains(ben));
}

/// While he waits he sees his team, and can still change it.
TEST_F(MeetingPlayers, FightWithTheHeroesWhomTheyHaveChosenLast)
{
    // Gives the camp and the number of heroes that the player was told for himself, or two zeros
    // when he doesn't appear.
    const auto getHeroes = [this](int player)
    {
        for (const Json& one : told[player]["players"].Items())
        {
            if (one["uid"] == Json(player))
            {
                return std::pair(one["camp"].AsInt(), one["heros"].Size());
            }
        }
        return std::pair(0, size_t{0});
    };
    const int far = accounts.LogIn("Ariane").uid;
    players = {far, ben};
    Ask(far, "battleHandler.startTeamBattle", Duel);
    const Json team = accounts.Get(far).data["game"]["user_formation"]["d1"]["heros"];
    // With a single hero the change below could not be seen.
    ASSERT_GT(team.Size(), 1u);
    // Made while he is already waiting. One hero in the battle shows that the formation is read
    // when it begins and not when he asks.
    ASSERT_TRUE(accounts.SetFormation(accounts.Get(far),
                                      Json::Object({{"name", "d1"}, {"heros", Json::Array({team.At(1)})}})));
    Ask(ben, "battleHandler.startTeamBattle", Duel);
    EXPECT_EQ(getHeroes(far), std::pair(1, size_t{1}));
    EXPECT_EQ(getHeroes(ben).first, 2);
}

TEST_F(MeetingPlayers, DontWaitWhenTheyAreAlone)
{
    // Nobody else could come, so the battle begins within the request itself and PassTime isn't
    // needed.
    players = {ann};
    Ask(ann, "battleHandler.startTeamBattle", Giant);
    EXPECT_THAT(GetOthers(ann), testing::ElementsAre(MadeUp));
    EXPECT_GT(told[ann]["players"].At(1)["heros"].Size(), 0u); // he sees whom he meets
}

TEST_F(MeetingPlayers, StayInTheirBattleWhenTheirOrderIsSentAgain)
{
    players = {ann};
    const auto start = [this]
    {
        Ask(ann, "battleHandler.startTeamBattle", Giant);
        return battles.GetRoom(ann);
    };
    // Puts the clock on the moment of the tap, so that the distances between both are exact.
    Engine::Clock::Hold(tapped);
    const int first = start();
    // A tap one second after the first is taken for the same order. So is the old moment sent
    // again 20 seconds later. A tap that is 21 seconds younger than the first begins another
    // battle.
    ++tapped; // an impatient finger
    EXPECT_EQ(start(), first);
    Engine::Clock::Advance(20);
    EXPECT_EQ(start(), first); // the answer was lost
    tapped += 20;              // he has lost the battle, and wants another one
    const int second = start();
    EXPECT_NE(second, first);
    Ask(ann, "battleHandler.leaveRoom");
    // The moment is the same as for the second battle, but he has left that one, so there is
    // nothing to return to and a new one begins.
    EXPECT_NE(start(), second);
    Engine::Clock::Release();
}

/// The alliance's giant has fallen: who fought it to the end, who left, who was called to another fight
/// meanwhile, and who only looked on.
class AlliancesGiant : public MeetingPlayers
{
protected:
    AlliancesGiant()
    {
        Engine::Clock::Hold(tapped);
        // From here on the battle against the giant moves when Pass calls GoOn, and not by itself.
        battles.isStepped = true;
        players = {winner, closer, leaver, called, watcher};
        for (const int player : players)
        {
            Ask(player, "allianceHandler.enterBossBattle", Level);
        }
        // The leaver has sent a hero before he goes. That he gets nothing later is due to his
        // leaving, not to a lack of deeds.
        SendHero(leaver);
        Ask(leaver, "allianceHandler.leaveBossBattle");
        SendHero(called);
        SendHero(winner);
        Ask(winner, "allianceHandler.enterBossBattle", Level); // he was away, and sees only its end
        Ask(leaver, "battleHandler.startTeamBattle", Duel);
        // He answers the leaver's invitation and so gets into another room while his hero still
        // counts in the giant's battle.
        Ask(called, "battleHandler.startTeamBattle", Duel, invited[called]["invitation"]);
        EXPECT_THAT(GetOthers(leaver), testing::ElementsAre(called));
        EXPECT_EQ(Json(battles.GetRoom(called)), told[called]["areaId"]);
        Ask(called, "battleHandler.leaveRoom");
        Ask(called, "battleHandler.leaveRoom"); // the answer was lost
        EXPECT_EQ(battles.GetRoom(called), 0);
        // Forgets the duel, so that told holds nothing but news of the giant when a test begins.
        told.clear();
        // Goes on until no hero is accepted any more, which is the sign that the giant has fallen.
        // Twenty seconds of battle lie between two attempts.
        while (SendHero(closer)) // again and again
        {
            Pass(20);
        }
        // The fight is over, but nobody has been paid yet: all five still have the coins they
        // began with.
        EXPECT_THAT(GetCoins(), testing::Each(first));
    }
    ~AlliancesGiant() override { Engine::Clock::Release(); }

    /// False when there is nothing to fight any more.
    bool SendHero(int player)
    {
        const Tools::Accounts::Account account = accounts.Get(player);
        const Json hero = account.data["game"]["user_formation"]["d1"]["heros"].At(0);
        // Goes past Ask to read the success, which is 0 in the reply that ends the loop of the
        // constructor.
        const auto reply = battles.Answer("connector.allianceHandler.joinBossBattle", account,
                                          Json::Object({{"cid", hero}}));
        return reply.value()["data"]["success"] == Json(1);
    }
    void Pass(double seconds)
    {
        // The clock moves first, since GoOn has to catch up with the time that has passed.
        Engine::Clock::Advance(seconds);
        battles.GoOn();
    }
    /// As the client does that shows him the win.
    size_t AskForPay(int player)
    {
        const Json order = Json::Object({{"missionId", Level}});
        const Json reply =
            battles.Read("connector.missionHandler.endTrial", accounts.Get(player), order).value();
        const size_t count = reply["data"]["items"].Size();
        // The coins are part of the reply only when it lists items. Otherwise the field is absent
        // and reads as null.
        EXPECT_EQ(reply["player_info"]["coin"], count > 0 ? Json(paid) : Json()); // his purse learns of it
        return count;
    }
    std::vector<int> GetCoins()
    {
        std::vector<int> coins;
        // The expected lists in the tests rely on this order: the three who are paid come first,
        // then the two who get nothing.
        for (const int player : {winner, closer, called, leaver, watcher})
        {
            coins.push_back(accounts.Get(player).data["game"]["player_info"]["coin"].AsInt());
        }
        return coins;
    }

    static constexpr int Level = 40003;
    const int winner = accounts.LogIn("Ariane Win").uid;
    const int closer = accounts.LogIn("Ariane Close").uid; // ends the game right afterwards
    const int leaver = accounts.LogIn("Ariane Leave").uid;
    const int called = accounts.LogIn("Ariane Call").uid;
    const int watcher = accounts.LogIn("Ariane Watch").uid;
    // Reads the accounts of all five, so it has to stay below their numbers. They begin with the
    // same sum.
    const int first = GetCoins()[0];
    // The level's first prize in the table is the one in coins.
    const int paid = first + accounts.Read("trials.json")["40003"].At(0)["count"].AsInt();
};

TEST_F(AlliancesGiant, PaysWhoHasFoughtItOnceWhetherOrNotHeIsThere)
{
    // Asks at once and is paid by asking. The others say nothing and are paid when the time below
    // has passed.
    EXPECT_GT(AskForPay(winner), 0u);
    Pass(1);
    Pass(10);
    PassTime();
    EXPECT_THAT(GetCoins(), testing::ElementsAre(paid, paid, paid, first, first));
    // The winner has asked and knows. The leaver and the one who looked on have nothing to learn.
    EXPECT_THAT(told, testing::ElementsAre(testing::Key(closer), testing::Key(called))); // who hasn't asked
    EXPECT_EQ(told[closer]["fallen"], Json(Level)); // he may stand there, and see nothing
    // He enters a new battle at the same level. The news of his pay is still open and comes along,
    // but without the mark that the giant has fallen.
    Ask(closer, "allianceHandler.enterBossBattle", Level);
    EXPECT_EQ(told[closer]["missionIds"].Write(), "[40003]");
    EXPECT_NE(told[closer]["fallen"], Json(Level)) << "it would end his new fight";
    for (const int player : {closer, called})
    {
        // The first request hands out the list of what was already booked, the second finds
        // nothing. Neither adds coins, as the sums at the end show.
        EXPECT_GT(AskForPay(player), 0u); // he reads what it was
        EXPECT_EQ(AskForPay(player), 0u);
        told.clear();
        // Having read it, he must not be told again when he enters the game.
        battles.OnEntered(player, false);
        EXPECT_TRUE(told.empty()) << "he knows";
    }
    EXPECT_THAT(GetCoins(), testing::ElementsAre(paid, paid, paid, first, first));
}

TEST_F(AlliancesGiant, PaysBeforeTheServerEnds)
{
    Pass(1);
    Pass(10);
    // Closed while delayed work is still waiting. That work runs afterwards, and it must neither
    // be missed nor pay a second time.
    battles.Close();
    PassTime();
    EXPECT_THAT(GetCoins(), testing::ElementsAre(paid, paid, paid, first, first));
    EXPECT_GT(AskForPay(closer), 0u); // and he still hears what
}

/// There was no room for it on the disk.
TEST_F(AlliancesGiant, PaysLaterWhatCouldNotBeKeptAtOnce)
{
    // A plain file takes the folder's name, so no account can be written below it and booking the
    // pay throws.
    std::filesystem::remove_all(folder / "accounts");
    ASSERT_TRUE(Engine::Files::Write(folder / "accounts", "no folder"));
    EXPECT_ANY_THROW(AskForPay(winner));
    std::filesystem::remove(folder / "accounts");
    // The failed attempt must leave no trace in the account either, or the next one would pay
    // twice or not at all.
    EXPECT_EQ(GetCoins()[0], first);
    EXPECT_GT(AskForPay(winner), 0u);
    EXPECT_EQ(GetCoins()[0], paid);
}

/// Servers before this one kept the last result alone, and marked what had paid without a word.
TEST_F(MeetingPlayers, LoseNothingOfWhatAnOlderServerHasKept)
{
    const Tools::Accounts::Account account = accounts.Get(ann);
    // The account is given the state of an older server: marks for four levels, and one full
    // result, which belongs to 40001. Set works through a copy because copies share their content.
    Json(account.data["game"])
        .Set("trials", *Json::Parse(R"({"40001": 1, "40002": 2, "40003": 2, "20201": 2})"));
    Json(account.data).Set("battleResult", *Json::Parse(R"({"route": "onTeamMissionEvent", "message":
        {"eventType": 7, "isWon": false, "missionId": 40001, "items": [], "__cacheEvent": true}})"));
    accounts.Save(account);
    const int coins = account.data["game"]["player_info"]["coin"].AsInt();
    // Taking over must bear repetition: the second round finds its own work done and may not list
    // a level twice.
    for (int i = 0; i < 2; ++i)
    {
        battles.TakeOver(ann);
        battles.OnEntered(ann, i == 1);
    }
    // All three levels in the forties are reported, with or without a stored result. 20201 has a
    // mark like theirs and is left out.
    EXPECT_EQ(told[ann]["missionIds"].Write(), "[40001,40002,40003]");
    const auto read = [this](int level)
    {
        return battles
            .Read("connector.missionHandler.endTrial", accounts.Get(ann),
                  Json::Object({{"missionId", level}}))
            .value()["data"];
    };
    // For this level there was nothing but a mark, and the victory is concluded from it. The next
    // line gets its items from the table of prizes in the same way.
    EXPECT_EQ(read(Duel)["battles"].At(0)["isWon"], Json(true));
    EXPECT_EQ(read(40003)["items"].Write(), accounts.Read("trials.json")["40003"].Write());
    // Here the stored result counts, and it says that the battle was lost. Reading it uses it up,
    // so the second request finds no battle.
    EXPECT_EQ(read(Giant)["battles"].At(0)["isWon"], Json(false));
    EXPECT_EQ(read(Giant)["battles"].Size(), 0u);
    EXPECT_EQ(accounts.Get(ann).data["game"]["player_info"]["coin"], Json(coins)) << "that was paid before";
}

TEST_F(MeetingPlayers, AtTheLastLevelReadOfNoExperienceFromAnOlderServer)
{
    const Tools::Accounts::Account account = accounts.Get(ann);
    // Level 60 is the last one. Of the three stored items number 4 is left out of the reply, while
    // 1 and 5 stay with their counts.
    Json(account.data["game"]["player_info"]).Set("level", 60);
    Json(account.data).Set("battleResult", *Json::Parse(R"({"message": {"missionId": 40002, "isWon": true,
        "items": [{"itemId": 1, "count": 9}, {"itemId": 5, "count": 9}, {"itemId": 4, "count": 9}]}})"));
    accounts.Save(account);
    battles.TakeOver(ann);
    const Json body = Json::Object({{"missionId", Duel}});
    const Json reply = battles.Read("connector.missionHandler.endTrial", accounts.Get(ann), body).value();
    EXPECT_EQ(reply["data"]["items"].Write(), R"([{"itemId":1,"count":9},{"itemId":5,"count":9}])")
        << "his heroes still learn";
}

/// He asks for what he hasn't won.
TEST_F(MeetingPlayers, ArePaidForNoBattleThatTheServerKnowsNothingOf)
{
    const auto read = [this](const char* route, int level) {
        return battles.Read(route, accounts.Get(ann), Json::Object({{"missionId", level}}));
    };
    // The request is answered, but with an empty list, and it leaves no mark that could later pass
    // for a victory.
    EXPECT_EQ(read("connector.missionHandler.endTrial", Duel).value()["data"]["items"].Size(), 0u);
    EXPECT_FALSE(accounts.Get(ann).data["game"]["trials"].Has("40002"));
    // No reply at all means that Read doesn't deal with the request. That goes for this level as
    // well as for a route that has nothing to do with battles.
    EXPECT_FALSE(read("connector.missionHandler.endTrial", 20101)); // his device's
    EXPECT_FALSE(read("connector.shopHandler.buy", Duel));
}

} // namespace
