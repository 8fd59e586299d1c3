/*
 * Casts the skills of heroes in a duel run by ServedFight and again in a battle on the device, and
 * compares the two outcomes. CastOnServer comes first, since it leaves in `places` and `aims`
 * where everybody stood and who was aimed at, and CastOnDevice sets up the same scene from them.
 * Both count by the server's numbers for the fighters, which makes their outcomes comparable. The
 * other tests run ServedFight alone, with stars, talents, missing rows, rows of their own or teams
 * without heroes.
 */
#include "client/actors/mind/ClientActor.h"
#include "client/base/Numbers.h"
#include "client/heroes/Hero.h"
#include "client/records/SkillRecords.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/SingleBuff.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "tests/support/Battlefield.h"
#include "tools/server/Accounts.h"
#include "tools/server/ServedFight.h"

namespace
{

using Client::HeroAttributes;
using Engine::Json;
using Tools::ServedFight;
using Tools::SkillTables;

// CastOnDevice puts this one in everybody's place; what matters for the cast, the attributes, is
// written over it.
constexpr int Bandit = 1000201;
constexpr int Own = 7; // a uid
// The server's number for the first hero of the first team. His friend is 11, and the device takes
// numbers from 20 on for enemies.
constexpr int Caster = 10;
constexpr int Watched = 9; // seconds

/// What one cast does, by whom it does it to: what their health loses and wins, and how long each buff stays.
struct Outcome
{
    // A loss is positive and a gain negative. The order of the hits does not count, but two equal
    // hits are two entries.
    std::map<int, std::multiset<int>> amounts;
    std::map<std::pair<int, int>, float> buffs; // by fighter and buff, in seconds
    float shield = 0;

    bool operator==(const Outcome& other) const
    {
        // Amounts and the shield have to agree exactly, only durations have leeway: 3.0 s and 3.1
        // s are equal, 3.0 s and 3.2 s are not.
        constexpr float tolerance = 0.15f; // of a server's steps
        return amounts == other.amounts && shield == other.shield &&
               std::ranges::equal(buffs, other.buffs,
                                  [](const auto& a, const auto& b) {
                                      // Both maps are sorted by fighter and buff, so entries meet
                                      // in pairs; a buff that one side lacks makes them unequal.
                                      return a.first == b.first && std::abs(a.second - b.second) < tolerance;
                                  });
    }
    // GoogleTest finds this by its name and prints both outcomes with it when the comparison
    // fails.
    friend void PrintTo(const Outcome& outcome, std::ostream* to)
    {
        for (const auto& [fighter, all] : outcome.amounts)
        {
            *to << "\n  " << fighter << ": " << testing::PrintToString(all);
        }
        for (const auto& [buff, seconds] : outcome.buffs)
        {
            *to << "\n  " << buff.first << " has buff " << buff.second << " for " << seconds << " s";
        }
        *to << "\n  shield " << outcome.shield;
    }
};

/// Skills of heroes, cast in a duel that the server decides and again on the device, where everybody stands
/// in the same place and nobody else does anything.
class ServedSkills : public Testing::Battlefield
{
protected:
    /// Alike for all, without chances; but only one has any power.
    static Client::AttributeArray GetAttributes(bool isCaster)
    {
        // What is not named below stays zero.
        Client::AttributeArray values{};
        At(values, HeroAttributes::AttackDamage) = isCaster ? 300 : 0;
        At(values, HeroAttributes::AbilityPower) = isCaster ? 200 : 0;
        At(values, HeroAttributes::ArmorClass) = 50;
        At(values, HeroAttributes::SpellResist) = 25;
        // So much that the losses of one watch do not end a fighter, which would cut the outcome
        // short.
        At(values, HeroAttributes::MaxHp) = 1'000'000;
        At(values, HeroAttributes::HitChancePercent) = 1;
        At(values, HeroAttributes::CriticalEffectPercent) = 1.5f;
        return values;
    }
    static Json MakeHero(int id, bool isCaster = false)
    {
        // The attributes go by their place in the list, in the order of HeroAttributes, so none
        // may be left out.
        Json attributes = Json::Array();
        for (const float value : GetAttributes(isCaster))
        {
            attributes.Append(double(value));
        }
        return Json::Object({{"heroId", id}, {"level", 1}, {"attrs", attributes}});
    }
    Json Find(const char* table, const Json& id) const { return accounts.FindRow(table, id); }

    SkillTables::FindRow GetFinder() const
    {
        // Holds on to this fixture, so a fight that uses the finder must not outlive the test.
        return [this](const std::string& table, const Json& id) { return accounts.FindRow(table, id); };
    }
    static ServedFight MakeDuel(const Json& hero, const SkillTables::FindRow& find)
    {
        constexpr int archer = 401;
        constexpr int knight = 101;
        const Json others = Json::Array({MakeHero(knight), MakeHero(knight), MakeHero(archer)});
        // The friend gets power as well, so that his usual attacks cost something for GetBlows to
        // see. CastOnServer keeps them out by looking at who caused a record.
        return {{{.uid = Own, .camp = 1, .heroes = Json::Array({hero, MakeHero(knight, true)})},
                 {.uid = Own + 1, .camp = 2, .heroes = others}},
                0,
                find};
    }
    /// His skills, as clients hear of them.
    std::set<int> GetSkills(const Json& hero) const
    {
        std::set<int> skills;
        // The births are there before the fight has advanced at all. The third place of each has
        // the fighter's number and the ninth his skills, each a list that begins with its id.
        for (const Json& record : MakeDuel(hero, GetFinder()).Describe()["0"].Items())
        {
            for (const Json& skill :
                 record.At(2) == Json(Caster) ? record.At(8).Items() : Json::Array().Items())
            {
                skills.insert(skill.At(0).AsInt());
            }
        }
        return skills;
    }
    /// What the usual attacks of his friend cost, beside him.
    std::set<int> GetBlows(const Json& hero) const
    {
        // The same kind of record as BuffEffect in CastOnServer.
        constexpr int effect = 6;
        constexpr int friendOfHis = 11;
        std::set<int> blows;
        ServedFight fight = MakeDuel(hero, GetFinder());
        for (const auto& [time, records] : fight.Advance(15'000).Members())
        {
            for (const Json& record : records.Items())
            {
                if (record.At(1) == Json(effect) && record.At(4) == Json(friendOfHis))
                {
                    // Equal blows fall together in the set, so a single element in the result
                    // means that each blow cost the same.
                    blows.insert(static_cast<int>(record.At(6).At(0).At(2).AsNumber()));
                }
            }
        }
        return blows;
    }

    /// When everybody is there and it is ready. Whom it was aimed at stands in `aims`.
    Outcome CastOnServer(int hero, int skill)
    {
        // The kind stands in the second place of a record. Those without a number count on from
        // Release: 5, 6 and 7.
        enum Records
        {
            Birth = 1,
            Release = 4,
            BuffAdd,
            BuffEffect,
            BuffDelete,
            ShieldValue = 24
        };
        constexpr int ready = 15'000;
        ServedFight fight = MakeDuel(MakeHero(hero, true), GetFinder());
        // What happened until now is dropped here, so that the records read below begin with the
        // cast.
        fight.Advance(ready);
        fight.Cast(Own, Caster, skill, 0);
        // Asked for only now, because the fighters have walked since the start and the device
        // needs the places from which the skill is cast.
        for (const Json& record : fight.Describe()["0"].Items())
        {
            if (record.At(1) == Json(Birth))
            {
                places[record.At(2).AsInt()] = {static_cast<float>(record.At(5).At(0).AsNumber()), 0,
                                                static_cast<float>(record.At(5).At(1).AsNumber())};
            }
        }
        Outcome outcome;
        // Stays empty if the skill is not released, rather than keeping the targets of the skill
        // before.
        aims.clear();
        std::map<std::pair<int, int>, int> begun;
        // The usual attack of the same hero ends in 1: for skill 3002 it is 3002 / 10 * 10 + 1 =
        // 3001.
        const Json attack = Find("skill_base", skill / 10 * 10 + 1);
        const Json blow = Find("skill_effect", attack["commonEffect"].At(0).At(0))["startBuffs"].At(0);
        // He goes on with his usual attacks while the skill is watched, so the buff by which these
        // strike is left out, as is all that others cause.
        const auto isOfCast = [&](const Json& record)
        { return record.At(4) == Json(Caster) && record.At(3) != blow; };
        // Advance takes a time since the start of the fight, not a span: 15'000 + 9 * 1000 is
        // 24'000 ms. The records come grouped by their time, which is a text.
        for (const auto& [time, records] : fight.Advance(ready + Watched * 1000).Members())
        {
            const int now = Engine::ParseInt(time).value();
            std::map<int, int> sums; // the device shows what happens at once as one change
            for (const Json& record : records.Items())
            {
                const int type = record.At(1).AsInt();
                const int fighter = record.At(2).AsInt();
                const std::pair buff(fighter, Client::IntOf(record.At(3)));
                if (type == Release && record.At(3) == Json(skill))
                {
                    aims = record.At(4).Items();
                }
                else if (type == BuffAdd && isOfCast(record))
                {
                    // A buff that is added again starts anew, and its end is counted from the last
                    // time.
                    begun[buff] = now;
                }
                else if (type == BuffDelete && isOfCast(record))
                {
                    // Added at 15'100 and deleted at 18'100 it lasted 3 s. A buff that is still
                    // there when the watch ends gets no entry.
                    outcome.buffs[buff] = static_cast<float>(now - begun[buff]) / 1000;
                }
                else if (type == ShieldValue)
                {
                    // The highest value that was told is kept, to be compared with the device's
                    // MaxShieldValue.
                    outcome.shield = std::max(outcome.shield, static_cast<float>(record.At(4).AsNumber()));
                }
                else if (type == BuffEffect && isOfCast(record))
                {
                    for (const Json& row : record.At(6).Items())
                    {
                        sums[fighter] += static_cast<int>(row.At(2).AsNumber());
                    }
                }
            }
            for (const auto& [fighter, sum] : sums)
            {
                // One entry for each fighter and moment: rows of 120 and 30 at the same time count
                // as a single 150.
                outcome.amounts[fighter].insert(sum);
            }
        }
        return outcome;
    }

    Outcome CastOnDevice(int skill)
    {
        // Needs a CastOnServer just before, for `places` and `aims`. The fighters stay from one
        // skill to the next within a test, so whatever a cast may have changed for the comparison
        // is set again here.
        std::vector<Actor*> targets;
        for (auto& [id, place] : places)
        {
            // This also makes an entry for numbers from 90 on, for which no fighter is added.
            // Their pointer stays null, hence the checks further down.
            Actor*& actor = actors[id];
            if (id < 90 && actor == nullptr)
            {
                actor = &Add(Bandit, id < 20 ? Side::Player : Side::Enemy, place);
            }
            if (actor != nullptr)
            {
                actor->GetNode().SetPosition(place);
                actor->Hero->BattleStartAttributes = GetAttributes(id == Caster);
            }
        }
        for (const Json& aim : aims)
        {
            // Throws if the server aimed at a number that had no birth.
            targets.push_back(actors.at(aim.AsInt()));
        }
        Cast(*actors.at(Caster), skill, targets);
        for (const auto& [id, actor] : actors)
        {
            if (actor != nullptr)
            {
                // Half of the maximum leaves room both for losses and for healing.
                actor->Hero->SetHP(500'000); // there is something to heal
            }
        }
        Fight(0.02f);
        // The health set above may be noted as a change too, so what was noted up to the first
        // step is dropped. The shield may be left from the skill before.
        changes.clear();
        actors.at(Caster)->Hero->ShieldData = {};
        Outcome outcome;
        // 9 * 50 steps of 0.02 s are the same 9 s that the server's fight is watched.
        for (int step = 0; step < Watched * 50; ++step)
        {
            Fight(0.02f);
            for (const auto& [id, actor] : actors)
            {
                for (const auto& [key, buff] : actor != nullptr ? actor->GetBuffManager()->GetAllBuffs()
                                                                : TavGamePlay::BuffManager::Buffs())
                {
                    // The duration is the number of steps at which the buff was seen: 150 steps
                    // make 3 s.
                    outcome.buffs[{id, buff->Item->ItemID}] += 0.02f;
                }
            }
        }
        outcome.shield = actors.at(Caster)->Hero->ShieldData.MaxShieldValue;
        for (const Change& change : changes)
        {
            for (const auto& [id, actor] : actors)
            {
                // A change names the device's own id, which is turned back into the server's
                // number here.
                if (actor != nullptr && actor->ActorId == change.actorId)
                {
                    // The sign is turned because the server tells a loss as a positive number.
                    outcome.amounts[id].insert(static_cast<int>(-change.hp));
                }
            }
        }
        return outcome;
    }

    // Has to stand before `accounts`, which is built from its path and has to be gone before the
    // folder is.
    const Testing::TemporaryFolder kept;
    Tools::Accounts accounts{kept.GetPath(), Testing::SampleContent().source};
    std::map<int, Engine::Vector3> places; // by the server's numbers
    // By the server's numbers as well; null where the device has no fighter for one.
    std::map<int, Actor*> actors;
    std::vector<Json> aims;
};

TEST_F(ServedSkills, DoWhatTheyDoOnTheDevice)
{
    constexpr int small = 2;
    constexpr int big = 3;
    constexpr int heroes = 100; // all others are monsters
    int compared = 0;
    for (const Json& character : accounts.GetTable("hero_character").Items())
    {
        for (const Json& id :
             character["id"].AsInt() < heroes ? character["skills"].Items() : Json::Array().Items())
        {
            const Json skill = Find("skill_base", id);
            // The usual attacks and whatever else is not cast as a small or a big skill are passed
            // over.
            if (skill["releaseType"] != Json(small) && skill["releaseType"] != Json(big))
            {
                continue;
            }
            // The order matters: the second call uses what the first has stored.
            Outcome served = CastOnServer(character["initialId"].AsInt(), id.AsInt());
            Outcome own = CastOnDevice(id.AsInt());
            if (skill["specialArgs"].Size() > 0) // chance says whom he dashes to
            {
                // Who was hit may differ then, so all amounts are put together under the number 0
                // and only their values are compared. Buffs are still compared by fighter.
                for (Outcome* const outcome : {&served, &own})
                {
                    std::multiset<int> all;
                    // The exchange empties the map before the sum is stored in it, while the loop
                    // runs over the old content.
                    for (const auto& [fighter, amounts] : std::exchange(outcome->amounts, {}))
                    {
                        all.insert(amounts.begin(), amounts.end());
                    }
                    outcome->amounts[0] = all;
                }
            }
            EXPECT_EQ(served, own) << "skill " << id.AsInt();
            ++compared;
        }
    }
    // Without this the test would pass if the tables were empty or no skill had a fitting type.
    EXPECT_GE(compared, 14);
}

TEST_F(ServedSkills, GrowWithStarsAndTalents)
{
    constexpr int archer = 401; // whose second star gives everybody six percent
    // The caster has no power in this test. His friend's 300 attack against an armour of 50 costs
    // 200, and six percent more is 212.
    EXPECT_THAT(GetBlows(MakeHero(archer)), testing::ElementsAre(200));
    EXPECT_THAT(GetBlows(MakeHero(archer + 1)), testing::ElementsAre(212));

    Json frost = MakeHero(701);
    EXPECT_THAT(GetSkills(frost), testing::ElementsAre(7001, 7002, 7003));
    // With these two talents 7005 takes the place of 7002; the others stay.
    frost.Set("talents", Json::Object({{"71", 3}, {"72", 1}}));
    EXPECT_THAT(GetSkills(frost), testing::ElementsAre(7001, 7003, 7005));
}

/// A game of one's own may lack what its rows name.
TEST_F(ServedSkills, CostOnlyThemselvesWhereATableLacksThem)
{
    for (const char* lost : {"skill_base", "skill_effect", "buff_base", "skill_condition", "hero_character"})
    {
        // Each row of the lost table comes back as an empty Json, as if it were not there.
        const auto find = [&](const std::string& table, const Json& id)
        { return table == lost ? Json() : accounts.FindRow(table, id); };
        ServedFight fight = MakeDuel(MakeHero(301, true), find);
        fight.Advance(20'000);
        fight.Cast(Own, Caster, 3002, 0);
        fight.Advance(181'000);
        // The fight has to come to its end all the same, with the same result whichever table is
        // missing.
        EXPECT_EQ(fight.GetWinner(), 3) << lost;
    }
}

/// A skill of a game of one's own, which somebody casts as often as he can.
class OwnSkills : public ServedSkills
{
protected:
    // Takes one row for each table it names and casts until the fight has a winner, so a fight
    // without an end would hang here. The counts below add up over the whole fight.
    void Fight(const char* rows)
    {
        enum Records
        {
            Release = 4,
            BuffEffect = 6
        };
        constexpr int skill = 3002;
        constexpr int begin = 15'000;
        constexpr size_t longestMessage = 59'000; // to a client
        const Json own = Json::Parse(rows).value();
        const auto find = [&](const std::string& table, const Json& id)
        {
            // The given row answers for the ids 1 and 3002 of its table. Other ids, and tables
            // that are not given, come from the sample.
            const bool isOwn = own.Has(table) && (id == Json(1) || id == Json(skill));
            return isOwn ? own[table] : accounts.FindRow(table, id);
        };
        ServedFight fight = MakeDuel(MakeHero(301, true), find);
        fight.Advance(begin);
        for (int time = begin + ServedFight::StepTime; fight.GetWinner() == 0; time += ServedFight::StepTime)
        {
            // Asked for at each step, whether the skill is ready or not; `casts` counts only those
            // that were released.
            fight.Cast(Own, Caster, skill, 0);
            const Json report = fight.Advance(time);
            // Failing here leaves only this method; the test goes on with the counts so far.
            ASSERT_LT(report.Write().size(), longestMessage) << time;
            int hits = 0;
            for (const Json& record : report.At(0).Items())
            {
                casts += record.At(1) == Json(Release) && record.At(3) == Json(skill);
                // Effects of the given buff, which has the id 1, within a single step.
                hits += record.At(1) == Json(BuffEffect) && record.At(3) == Json(1);
                blows += record.At(1) == Json(BuffEffect) && record.At(4) == Json(Caster + 1);
            }
            mostHits = std::max(mostHits, hits);
        }
    }

    int casts = 0;
    int mostHits = 0; // at once
    int blows = 0;    // of his friend, meanwhile
};

/// It strikes everybody, and each blow does that again. It is to come once in a fight.
TEST_F(OwnSkills, GrowNoFurtherThanAFightCanBear)
{
    Fight(R"({
        "skill_base": {"releaseType": 2, "targetSide": 1, "targetTypes": [3], "targetCount": 1, "attackRange": 20,
                       "commonEffect": [[1]], "actionDuration": 0.5, "cdTime": 9999999},
        "skill_effect": {"targetSide": 1, "targetType": 3, "rangeType": 4, "startBuffs": [1]},
        "buff_base": {"effects": [[104, 0.001, 0, 0, 0], [705, 1]], "effectSide": 1, "bod": 2, "chance": [1, 0, 0, 0]}})");
    // Its cooldown is longer than the fight, so the many requests after the first release nothing.
    EXPECT_EQ(casts, 1);
    // The friend still gets to strike, so the growing effect has not brought the rest of the fight
    // to a halt.
    EXPECT_GT(blows, 50);
}

/// Both its waves and the ticks of its effect have no end of their own.
TEST_F(OwnSkills, EndWithTheNextCastAndWithTheTimeOfTheirEffects)
{
    constexpr int enemies = 3;
    Fight(R"({
        "skill_base": {"releaseType": 2, "targetSide": 1, "targetTypes": [3], "targetCount": 1, "attackRange": 20,
                       "commonEffect": [[1]], "actionDuration": 0.5, "effectCount": 1000000},
        "skill_effect": {"targetSide": 1, "targetType": 3, "rangeType": 4, "effectBuffs": [1], "effectTimer": 1,
                         "effectCount": 1000000},
        "buff_base": {"effects": [[104, 0.001, 0, 0, 0]], "effectSide": 1, "bod": 2, "chance": [1, 0, 0, 0]}})");
    EXPECT_GT(casts, 100);
    // Three enemies, each hit by at most two waves in one step, make 6.
    EXPECT_LE(mostHits, 2 * enemies); // the last wave of one cast, and the first of another
}

/// An empty formation may come from any client. Only where all come without heroes a fight waits for them.
TEST_F(ServedSkills, AreOfNoUseToATeamWithoutHeroes)
{
    for (const int empty : {1, 2})
    {
        std::vector<ServedFight::Team> teams{{.uid = Own, .camp = 1}, {.uid = Own + 1, .camp = 2}};
        // The other team gets the hero: with `empty` at 1 it is the second one.
        teams[empty == 1 ? 1 : 0].heroes = Json::Array({MakeHero(101)});
        ServedFight fight(teams, 0, GetFinder());
        fight.Leave(Own);
        fight.Advance(5000);
        // The player of the first camp has left, so the second wins, even in the round where it is
        // the one without heroes.
        EXPECT_EQ(fight.GetWinner(), 2) << empty;
    }
}

} // namespace
