/*
 * Feeds the game numbered battle records, written by hand, and checks what each kind does to
 * actors, teams, skills, buffs and health. EnterField begins a real battle on the test server and
 * then cuts off its datagrams, so that nothing but the test moves the field. Do gives a record its
 * number, wraps it in a message and hands it to Tell; the checks then read the actors directly or
 * ask through scripts. Records act on what earlier ones left, so their order within a test
 * matters.
 */
#include "client/assets/PoolManager.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BossCircle.h"
#include "client/battle/Fighters.h"
#include "client/battle/Revivals.h"
#include "client/heroes/Hero.h"
#include "client/playerdata/Player.h"
#include "client/records/StaticConfigManager.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "client/serverbattle/ServerBuffManager.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "engine/animation/Animator.h"
#include "engine/core/Text.h"
#include "tests/serverbattle/ServedSession.h"
#include "tests/support/Scripts.h"
#include "tests/support/Tables.h"

namespace
{

using namespace Client;
using Engine::Vector3;
using State = TavGamePlay::Actor::InCheckPointBattleState;

/// A battle whose server has fallen silent: what happens now is told by the test.
class RecordsOnTheField : public Testing::ServedSession
{
protected:
    void EnterField()
    {
        Enter();
        Begin(Giant);
        // The battle has to be running first, since its actors and their numbers, such as 10 for a
        // hero and 20 for an enemy, come from the server.
        ASSERT_TRUE(StepFor(30, IsFighting));
        SilenceServer();
        for (const auto& [id, actor] : Services::battle->fighters.all)
        {
            // Heroes grow as they land. One who is still small would be caught halfway by the
            // records that follow.
            const bool hasLanded = actor->Avatar && actor->Avatar->GetLocalScale().x > 0.5f;
            EXPECT_TRUE(hasLanded || actor->ActorType != TavGamePlay::ActorType::Actor) << id;
        }
        uid = Services::player->UID;
    }
    void SilenceServer()
    {
        ServerBattleUDPClient::GetInstance().DisConnect();
        // Records that had already come in are played out in these frames, before the test tells
        // its own.
        Step(60);
    }
    /// A record without its number.
    void Do(const std::string& record)
    {
        // The first call sends number 100001, and no two calls share one.
        Tell(Engine::Concat(R"({"act": 4, "report": {"0": [[)", ++number, ", ", record, "]]}}"));
    }
    // A single std::string goes to the overload above, which ends the chain. A literal comes here
    // first and is joined into a string.
    template <class... Parts> void Do(const Parts&... parts) { Do(Engine::Concat(parts...)); }
    static Vector3 PlaceOf(int id) { return Find(id)->GetNode().GetPosition(); }
    // Measures on the ground only; the height is left out.
    static bool IsNear(int id, float x, float z, float distance = 0.15f)
    {
        return std::hypot(PlaceOf(id).x - x, PlaceOf(id).z - z) < distance;
    }

    /// Who falls on his way lies there.
    void FallOnTheWay(int id)
    {
        // He is sent from -5 to -1 and falls after ten frames. His place has to lie between the
        // two, so he neither jumped back nor arrived, and a hundred frames later he may not have
        // slid on.
        Do("3, ", id, ", [0, -5], [0, -1], 2");
        Step(10);
        Do("2, ", id);
        ASSERT_TRUE(Find(id)->IsDead());
        const Vector3 place = PlaceOf(id);
        EXPECT_GT(place.z, -4.9f);
        EXPECT_LT(place.z, -1.1f);
        Step(100);
        EXPECT_LT(glm::distance(PlaceOf(id), place), 0.05f);
    }

    int uid = 0;
    int number = 100'000;
};

TEST_F(RecordsOnTheField, MoveHeroesAndTeams)
{
    EnterField();
    Do("14, 10, [0, -5], [3, -5], 50");
    Step(5);
    EXPECT_TRUE(IsNear(10, 3, -5));
    // The last number is how long the way takes. He isn't there at once, but is after 25 frames;
    // with 0, below, he is there immediately.
    Do("3, 10, [0, -5], [2, -5], 0.4");
    EXPECT_FALSE(IsNear(10, 2, -5));
    Step(25);
    EXPECT_TRUE(IsNear(10, 2, -5));
    Do("3, 10, [0, -5], [2, -5], 0");
    EXPECT_TRUE(IsNear(10, 2, -5));
    Do("21, 10, [0, -6], 1");
    EXPECT_TRUE(IsNear(10, 0, -6));
    EXPECT_NEAR(Find(10)->GetNode().GetForward().z, 1, 0.01);
    Do("1, 60, 10101, 3, [0, -5], 500, 400, [[20101]], [], 0, 9, [], [], 1, 4, 0"); // summoned for nine
                                                                                    // seconds
    Do("26, 60, [3, -7]");
    EXPECT_TRUE(IsNear(60, 3, -7));

    Do("11, [[", uid, ", [0, -7]]]");
    EXPECT_FALSE(Battle().GetField().GetTeams().Find(uid)->IsMoving);
    const Vector3 before = PlaceOf(20);
    // A speed above 0 sends the whole team on its way, and its member 20 has to move along.
    Do("9, 5, 0.5, 0, [0, -7]");
    EXPECT_TRUE(Battle().GetField().GetTeams().Find(5)->IsMoving);
    Step(30);
    EXPECT_GT(glm::distance(before, PlaceOf(20)), 0.5);
    Testing::Scripts scripts;
    scripts.Set("battle", &Battle());
    scripts.Run("battle:StopAroundByTeamUID(5)");
    const Vector3 stopped = PlaceOf(20);
    Step(30);
    EXPECT_LT(glm::distance(stopped, PlaceOf(20)), 0.1);
    Do("9, ", uid, ", 0.5, 0, [0, -7]");
    EXPECT_TRUE(Battle().GetField().GetTeams().Find(uid)->IsMoving);
    // With a speed of 0 the team stands at the place given, and its members are brought there too.
    Do("9, ", uid, ", 0, 0, [7, 0]");
    EXPECT_FALSE(Battle().GetField().GetTeams().Find(uid)->IsMoving);
    EXPECT_NEAR(Battle().GetField().GetTeams().Find(uid)->Pos.x, 7, 0.01);
    EXPECT_GT(PlaceOf(13).x, 2);

    Do("9, 5, 0.5, 0, [0, -7]");
    // The first round runs an empty script and shows that the team really is moving. Only then
    // does standing still in the second prove anything.
    for (const bool isAsked : {false, true})
    {
        scripts.Run(isAsked ? "battle:AllActorsStopMoveAround()" : "");
        const Vector3 place = PlaceOf(20);
        Step(30);
        EXPECT_EQ(glm::distance(place, PlaceOf(20)) < 0.1, isAsked);
    }
    scripts.Set("uid", uid);
    // Questions that already contain "return" run as they are; the others get it put in front.
    // Answers are compared as JSON, so a text keeps its quotes. The rows share one state: the
    // speed and the movement of team 5 are set in one and read in the next.
    const std::pair<const char*, const char*> cases[] = {
        {"battle:GetCampByUid(uid)", "1"},
        {"battle:GetCampByUid(77)", "0"},
        {"battle:SetTeamLocatorMoveState(5, true, 2) return battle.AllianceMovingState[5].Speed", "2"},
        {"battle.AllianceMovingState[5].IsMoving", "true"},
        {"battle.AllActorsData[10].ActorId", "10"},
        {"battle.AllActorsData[20].OwnerUid", "5"},
        {"battle:ArrangementReportKey('77')", "\"77\""}, // as BattleReports names it
        // What scripts write stays there.
        {"return battle.AttackCamp:Find(function(one) return one.UID == uid end).Camp", "1"},
        {"battle.DefenseCamp:Add(battle.AttackCamp[1]) return #battle.DefenseCamp", "1"},
        {"battle.TeamNumberDic[7] = 3 return battle:GetTeamNumberByUID(7)", "3"},
        {"battle.NeedControlEffects[6] = 1 return battle.NeedControlEffects[6]", "1"},
        {"battle.Enemies:Clear() return #battle.Enemies", "0"},
    };
    for (const std::pair<std::string, std::string> one : cases)
    {
        const auto& [question, answer] = one;
        const bool isExpression = question.find("return") == std::string::npos;
        EXPECT_EQ(scripts.Run((isExpression ? "return " : "") + question).AsJson().Write(), answer)
            << question;
    }
}

TEST_F(RecordsOnTheField, AreFollowedWithoutACountDownWhenAScriptSaysSo)
{
    Enter();
    Begin(Duel);
    ASSERT_TRUE(StepFor(60, IsFighting));
    const auto isCounted = [] { return IsShown("CountDownPanel"); };
    // The duel's own count down has to be gone, or it would be taken for the script's.
    ASSERT_TRUE(StepFor(10, [&] { return !isCounted(); }));
    Testing::Scripts scripts;
    scripts.Set("battle", &Battle());
    scripts.Run("battle:StartBattleImmediate()");
    EXPECT_FALSE(StepFor(1, isCounted));
    scripts.Run("battle:StartBattleCountDown()");
    EXPECT_TRUE(StepFor(1, isCounted));
    SilenceServer();
    // The numbers of a duel's actors aren't fixed here, so the first of the player's own is taken.
    FallOnTheWay(Services::battleManager->fighters.players[0]->ActorId);
}

TEST_F(RecordsOnTheField, CastSkillsAndShowThem)
{
    EnterField();
    Do("13, 10, 20");
    EXPECT_EQ(Find(10)->GetDefaultAttackTarget(), Find(20));
    Do("4, 10, 1003, [1], 0");
    EXPECT_TRUE(Find(10)->IsTurnedOn(State::SkillAttacking));
    ASSERT_TRUE(Find(10)->CurrentSkill);
    EXPECT_EQ(Find(10)->CurrentSkill->ItemID, 1003);
    // More than ten seconds to wait show that the record has also begun the skill's cooldown.
    EXPECT_GT(Find(10)->CurrentSkill->CurrentCD, 10);
    Do("19, 10, 1003, [20]");
    EXPECT_EQ(Find(10)->GetLockedTargets()[0].Get(), Find(20));
    Do("22, 10");
    EXPECT_FALSE(Find(10)->IsTurnedOn(State::SkillAttacking));
    Testing::Scripts scripts;
    scripts.Set("hero", Find(10));
    // Compares inside the script, so that the vector passes through the script's side in both
    // directions.
    const auto turnsTo = [&](Vector3 place)
    {
        scripts.Set("place", place);
        return scripts.Run("return hero:GetRotateTargetPos() == place").AsBool();
    };
    // The third number of the target is a team's. He turns to where that team stands now, not to
    // the place written beside it; for an unknown team he turns to the origin.
    Do("4, 10, 1003, [[0, -5, 5]], 0"); // turns to a player's team
    EXPECT_TRUE(turnsTo(Battle().GetField().GetTeams().Find(5)->Pos));
    Do("4, 10, 1003, [[0, -5, 999999]], 0"); // and to one that nobody knows
    EXPECT_TRUE(turnsTo(Vector3(0)));
    Do("22, 10");

    // The soul of another team stands in its middle and casts for all of it.
    Do("1, 95, -1, 5, [0, 0], 1, 1, [[9001]], [], 77, 0, [], [], 1, 0, 0");
    Step(50);
    ASSERT_NE(Find(95), nullptr);
    Do("4, 95, 9001, [20], 0");
    ASSERT_TRUE(Find(95)->CurrentSkill);
    EXPECT_EQ(Find(95)->CurrentSkill->ItemID, 9001);

    Do("16, 13, 4001, [[[0, -5], [0, 1], 0, 0, 77]], 1, 1");
    const auto* const arrow = Engine::Node::FindComponent<TavGamePlay::AttackBehaviour>();
    ASSERT_NE(arrow, nullptr);
    EXPECT_TRUE(arrow->GetNode().IsActive());
    // An arrow that reports no one hit is over, and the field forgets it.
    Do("20, 13, 77, []");
    EXPECT_FALSE(Battle().GetField().GetBullets().contains(77));

    // One that leaps to and fro as often as it can, though the server would have gone on.
    Do("1, 61, 10301, 3, [4, -5], 500, 400, [[20301], [20302]], [], 0, 60, [], [], 2, 4, 0");
    Do("16, 61, 20302, [[[4, -5], [0, 1], 0, 0, 78]], 1, 10");
    ASSERT_TRUE(StepFor(3, [this] { return Battle().GetField().GetBullets().contains(78); }));
    // The reference turns false once the warhead is gone, which a bare pointer couldn't tell.
    const Engine::Ref<TavGamePlay::WarHead> leaping = Battle().GetField().GetBullets().at(78);
    // It has to be there before each of its three hits. After the third it ends by itself, without
    // a record that says so.
    for (const int next : {13, 10, 13})
    {
        Step(50);
        EXPECT_TRUE(leaping) << next;
        Do("20, 61, 78, [", next, "]");
    }
    EXPECT_TRUE(StepFor(3, [&] { return !leaping; }));

    // One that is over before it has been loaded.
    const auto countParked = [] { return PoolManager::GetInstance().CountIdle("Quake"); };
    // Both records come in one message, so the area ends while it is still loading. What has been
    // loaded then goes to the pool instead of staying on the field.
    Tell(R"({"act": 4, "report": {"0": [[7001, 17, 8, 205040, [-3, -3], 20502, 1], [7002, 18, 8]]}})");
    EXPECT_TRUE(StepFor(5, [&] { return countParked() == 1; }));
    // An area that fills, stands still and ebbs.
    const auto getFilled = []
    {
        const Engine::Node* const area = Engine::Node::Find("Quake");
        return area != nullptr && area->IsActive()
                   ? area->Get<Engine::Animator>()->GetCurrentState().normalizedTime
                   : -1;
    };
    Do("17, 5, 205040, [3, -3], 20502, 1");
    ASSERT_TRUE(StepFor(5, [&] { return getFilled() >= 0; }));
    Step(20);
    EXPECT_EQ(getFilled(), 0);
    // The third value is the direction: 1 fills, 0 holds and -1 ebbs. Filling starts from 50, so
    // it has to be beyond 0.6 after twenty frames.
    Do("23, 5, 1, 205040, 50");
    Step(20);
    const float filled = getFilled();
    EXPECT_GT(filled, 0.6);
    Do("23, 5, 0, 205040, 0");
    Step(20);
    // The record for holding carries a 0 as its state, and yet the area stays where it was.
    EXPECT_NEAR(getFilled(), filled, 0.05);
    Do("23, 5, -1, 205040, 60");
    Step(5);
    EXPECT_LT(getFilled(), 0.5);
    const Engine::Ref<Engine::Node> area = Engine::Node::Find("Quake");
    Do("18, 5");
    EXPECT_FALSE(area); // back in the pool
    // One that is driven before it comes.
    Do("23, 7, 1, 205040, 0");
    Do("17, 7, 205040, [3, -3], 20502, 1");
    ASSERT_TRUE(StepFor(5, [&] { return getFilled() > 0.1; }));
}

/// Each kind that lasts as long as its buff, begun and ended by the server.
TEST_F(RecordsOnTheField, EndBuffsWithAllThatTheyHaveDone)
{
    EnterField();
    // One buff is made of each row, with the numbers 900 to 904, so that a failure points to a
    // single effect.
    const char* const rows[] = {"[532, 1, 0.5, 0]", "[532, 2, 1, 0]", "[535, 1, 0.5]", "[301]", "[304]"};
    std::string table;
    for (size_t i = 0; i < std::size(rows); ++i)
    {
        table += Engine::Concat(i > 0 ? "," : "", R"({"id": )", 900 + i, R"(, "effects": [)", rows[i],
                                R"(], "chance": [1, 0, 0, 0], "buffDuration": 100})");
    }
    constexpr int shielding = 910;
    table += Engine::Concat(R"(, {"id": )", shielding, R"(, "effects": [[501, 0, 0, 0, 0, 0, 2, 1]],
                            "chance": [1, 0, 0, 0], "buffDuration": 100})");
    // The tables are replaced only after the battle has begun, and the records below are the first
    // to use them. InitConfigData has to follow, so that the game reads them anew.
    Testing::LoadTables({{"buff_base", "[" + table + "]"},
                         {"global_setting", R"([{"id": "energyRegenerationRate", "value": 300}])"}});
    Client::StaticConfigManager::GetInstance().InitConfigData();
    const auto& hero = *Find(10);
    // Writes the counters of the hero and of the team buffs as one line. Comparing lines catches
    // an effect that isn't taken back, whichever counter it uses.
    const auto describe = [&hero]
    {
        const auto& c = hero.GetBuffManager()->GetCounters();
        const auto& team = Services::battle->circle.TeamBuffs;
        return Engine::Concat(c.CanNotAttack_Counter, " ", c.CanNotMove_Counter, " ", c.CanNotCast_Counter,
                              " ", c.Freeze_Counter, " ", c.Invincible_Counter, " ",
                              c.Moving_Around_Target_Counter, " ", team[0], " ", team[1], " ", team[2], " ",
                              team[3]);
    };
    const std::string before = describe();
    for (size_t i = 0; i < std::size(rows); ++i)
    {
        Do("5, 10, ", 900 + i, ", 1, 1, 1");
        // Without this check an effect that does nothing at all would pass as well ended.
        EXPECT_NE(describe(), before) << rows[i];
        Do("7, 10, ", 900 + i, ", 1");
        EXPECT_EQ(describe(), before) << rows[i];
    }
    EXPECT_EQ(hero.MoveAroundBuffDirection, 0.5f); // as he was sent round last
    const auto& shield = hero.Hero->ShieldData;
    // The last two numbers of the effect are the shield's kind and the damage it stops, 2 and 1
    // here.
    Do("5, 10, ", shielding, ", 1, 1, 1");
    EXPECT_EQ(shield.ShieldType, 2);
    EXPECT_EQ(shield.DamageType, 1);
    Do("24, 10, 0, 200, 1, 2"); // what it holds is said apart
    EXPECT_EQ(shield.ShieldValue, 200);
    Do("7, 10, ", shielding, ", 1");
    EXPECT_EQ(shield.ShieldValue, 0);
}

TEST_F(RecordsOnTheField, ChangeHealthBuffsAndLife)
{
    // The unknown buff below writes this error. It is announced here, so that it doesn't fail the
    // test.
    ExpectErrors({"no id 999999"});
    EnterField();
    Hero& hero = *Find(10)->Hero;
    Do("15, 10, 100, 700, 1");
    EXPECT_EQ(hero.GetHP(), 700);
    Do("24, 10, 0, 200, 1, 1");
    EXPECT_EQ(hero.ShieldData.MaxShieldValue, 200);
    // The last number chooses the shield: 1 is the ordinary one, and 3, below, goes to
    // ShieldSuckCureData.
    Do("24, 10, 50, 150, 1, 1");
    EXPECT_EQ(hero.ShieldData.ShieldValue, 150);
    Do("24, 10, 0, 90, 1, 3");
    EXPECT_EQ(hero.ShieldSuckCureData.ShieldValue, 90);
    Do("27, 10, 33");
    EXPECT_EQ(hero.CKLValue, 33);
    Do("28, 10");

    const auto countBuffs = [] { return Find(10)->GetServerBuffs()->CountServerBuffs(); };
    const size_t before = countBuffs();
    Do("5, 10, 10031, 1, 1, 1");
    // The same buff from the same actor counts once, and one record is enough to end it.
    Do("5, 10, 10031, 1, 1, 1");
    EXPECT_EQ(countBuffs(), before + 1);
    EXPECT_TRUE(Find(10)->GetBuffManager()->CanNotMove());
    Do("7, 10, 10031, 1");
    EXPECT_EQ(countBuffs(), before);
    EXPECT_FALSE(Find(10)->GetBuffManager()->CanNotMove());

    const auto effect = [this](const char* row) { Do("6, 10, 10010, 1, 0, [", row, "]"); };
    // The health left is taken as told and not worked out: 700 less 50 would be 650, but the
    // record says 640.
    effect("[101, 1, 50, 640]");
    EXPECT_EQ(hero.GetHP(), 640);
    Do("5, 10, 999999, 1, 1, 1"); // of tables newer than ours
    // The buff is unknown, but the effect brings its own result and still counts.
    Do("6, 10, 999999, 1, 0, [[101, 1, 10, 630]]");
    EXPECT_EQ(hero.GetHP(), 630);
    Do("7, 10, 999999, 1");
    // Each kind gets a result of its own, from 6 × 102 = 612 to 6 × 108 = 648, so one that does
    // nothing would leave the number of the kind before.
    for (const int kind : {102, 103, 104, 105, 106, 107, 108})
    {
        effect(Engine::Concat("[", kind, ", 1, 50, ", 6 * kind, "]").c_str());
        EXPECT_EQ(hero.GetHP(), 6 * kind);
    }
    effect("[107, 1, 50, 690]");
    // The 2 in front of the effects means that he withstood them, so the 1 must not become his
    // health.
    Do("6, 10, 10010, 1, 2, [[101, 1, 50, 1]]"); // shrugged off
    EXPECT_EQ(hero.GetHP(), 690);
    effect("[110, 1, 50, 1]"); // means nothing here
    EXPECT_EQ(hero.GetHP(), 690);
    effect("[117, 44]");
    EXPECT_EQ(hero.CKLValue, 44);
    // The third number is the new maximum, 9000, and the fourth the health left, 8000.
    effect("[600, 5, 9000, 8000]");
    EXPECT_EQ(hero.GetBattleValue(HeroAttributes::MaxHp), 9000);
    EXPECT_EQ(hero.GetHP(), 8000);
    Do("4, 10, 1003, [1], 0");
    const auto skill = hero.GetSkillByItemId(1003);
    const float left = skill->LeftCD;
    // Times are in thousandths of a second, so 5000 takes five seconds off.
    effect("[119, 1003, 5000]");
    EXPECT_NEAR(skill->LeftCD, left - 5, 0.3);
    effect("[129, 1003, 1000]");
    effect("[130, 1003, -3000]");
    // Five seconds are off already, 129 takes one more and 130 with -3000 gives three back: 5 + 1
    // - 3 = 3. The tolerance covers the time that passes meanwhile.
    EXPECT_NEAR(skill->LeftCD, left - 3, 0.5);
    EXPECT_TRUE(Find(10)->IsTurnedOn(State::SkillAttacking));
    effect("[136]");
    EXPECT_FALSE(Find(10)->IsTurnedOn(State::SkillAttacking));
    const float health = hero.GetHP();
    // This one carries a share, not a result: half of what he has.
    effect("[132, 0.5]");
    EXPECT_EQ(hero.GetHP(), health / 2);
    effect("[128, 1]"); // means nothing here, nor does the next
    effect("[133, 205040]");
    effect("[135, 3]");
    effect("[134]");
    effect("[109]");
    effect("[120, 1]");
    effect("[127, 0, -5, 1]");
    effect("[709, 2010]");
    effect("[703, 1, -4]");
    EXPECT_TRUE(IsNear(10, 1, -4));
    effect("[711, 2, -4]");
    EXPECT_TRUE(IsNear(10, 2, -4));
    // Unlike the two before, this moves the whole team, so its place is checked and not the
    // hero's.
    effect("[712, 0, 7]");
    EXPECT_NEAR(Battle().GetField().GetTeams().Find(uid)->Pos.z, 7, 0.01);

    Do("6, 12, 10010, 1, 0, [[131]]");
    EXPECT_TRUE(Find(12)->IsDead());
    // Whoever is dead already can be told so again; the record has to pass without a complaint.
    Do("2, 12"); // once more
    Do("6, 14, 10010, 1, 0, [[126]]");
    FallOnTheWay(11);
    // The 500 is the most he can have and the 400 what he has. The 2 near the end puts him on the
    // enemy's side.
    Do("1, 50, 10501, 3, [3, 3], 500, 400, [[20501]], [], 0, 0, [], [], 2, 4, 0");
    ASSERT_NE(Find(50), nullptr);
    EXPECT_EQ(Find(50)->Side, BattleSide::Enemy);
    EXPECT_EQ(Find(50)->Hero->GetHP(), 400);
    const size_t team = Services::battleManager->fighters.players.size();
    // The number belongs to the hero who has just fallen, so he rises again and nobody is added:
    // the team keeps its size, and one revival is counted.
    Do("1, 11, 202, 3, [0, -5], 900, 900, [[2001], [2002]], [], ", uid, ", 0, [], [], 1, 4, 0");
    EXPECT_FALSE(Find(11)->IsDead());
    EXPECT_EQ(Services::battleManager->fighters.players.size(), team);
    EXPECT_EQ(Services::battleManager->GetRevivals().count, 1);
    // The battle's end comes last, since no fight goes on after it.
    Do("99, 1");
    EXPECT_FALSE(IsFighting());
    // A record that couldn't be followed leaves such a line in the log. This covers the records
    // above that have no check of their own.
    for (const std::string& line : log)
    {
        EXPECT_EQ(line.find("battle report at"), std::string::npos) << line;
    }
}

} // namespace
