/*
 * Decides a fight in steps of fixed length and writes down, as numbered records, what clients have
 * to show. Advance moves the clock and calls Step as often as a whole step fits; Step walks, runs
 * what is due, lets fighters act, and last looks for a winner. What has a delay goes through Later
 * into one queue ordered by time, and finds its fighter again by number. Cast, Aim, Turn, Revive,
 * Join and Leave are meant for the time between steps, and what they record goes out with the next
 * one. Describe gives the present state to whoever comes in.
 */
#include "tools/server/ServedFight.h"
#include "client/base/Numbers.h"
#include "client/records/SkillEnums.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

#include <numbers>

namespace Tools
{

using Client::IntOf;
using Engine::Json;

namespace
{

// AddTeam leaves out heroes beyond this number, and FindPlace tries twice as many spots.
constexpr int TeamSize = 5;
constexpr float WalkSpeed = 4;      // metres a second
constexpr float CentreRadius = 7;   // about the boss, as clients have it
constexpr float TurnSpeed = 0.5f;   // degrees a physics step, as a finger turns a team
// With TurnSpeed this makes 2.5 degrees in one of our steps, so a full circle takes 144 of them.
constexpr int PhysicsSteps = 5;     // in one of ours
constexpr int QuakeEffect = 205040; // an area that fills before it strikes
constexpr int QuakeTime = 2500;
constexpr int QuakeBuff = 205020;

Json Point(float x, float z)
{
    return Json::Array({double(x), double(z)});
}

float ToRadians(float degrees)
{
    return degrees * std::numbers::pi_v<float> / 180;
}

/// What a monster is worth on its level, by the rules of Client::Hero.
Client::AttributeArray ReadAttributes(const Json& row, int level, const Json& bonus)
{
    using enum Client::HeroAttributes;
    // These have a second column, with "Grow" behind the name, and rise with the level.
    constexpr std::array<std::pair<Client::HeroAttributes, const char*>, 5> growing = {
        {{AttackDamage, "attackDamage"},
         {AbilityPower, "abilityPower"},
         {ArmorClass, "armorClass"},
         {SpellResist, "spellResist"},
         {MaxHp, "hp"}}};
    // These are the same on every level.
    constexpr std::array<std::pair<Client::HeroAttributes, const char*>, 9> others = {
        {{HitChancePercent, "hitChance"},
         {DodgeChancePercent, "dodgeChance"},
         {BlockChancePercent, "blockChance"},
         {BlockDamage, "blockDamage"},
         {CriticalChancePercent, "criticalChance"},
         {CriticalEffectPercent, "criticalEffect"},
         {Hatred, "hatred"},
         {TenacityPercent, "tenacity"},
         {MoveSpeed, "speed"}}};
    Client::AttributeArray values{};
    const double levels = level - 1;
    for (const auto& [attribute, column] : growing)
    {
        // Nothing is added on level 1. With a base of 100, a growth of 10 and an attrGrowMod of
        // 0.01, level 11 adds 10 * 10 * (0.01 * 10 + 1) = 110, which makes 210.
        const double grown = row[std::string(column) + "Grow"].AsNumber() * levels *
                             (row["attrGrowMod"].AsNumber() * levels + 1);
        At(values, attribute) = static_cast<float>(row[column].AsNumber() + grown);
    }
    for (const auto& [attribute, column] : others)
    {
        At(values, attribute) = static_cast<float>(row[column].AsNumber());
    }
    // The keys are attribute numbers written as text. The bonus comes on top of the grown value
    // and doesn't grow itself.
    for (const auto& [attribute, added] : bonus.Members())
    {
        const auto index = static_cast<size_t>(Engine::ParseInt(attribute).value_or(0));
        // A key that is no number, or lies outside the array, counts for attribute 0. A negative
        // one becomes a huge size_t and ends there, too.
        values[index < values.size() ? index : 0] += static_cast<float>(added.AsNumber());
    }
    return values;
}

} // namespace

// Without a boss (0) it is a duel. With one, it is open if no team brings heroes, which is also so
// for an empty list: then it has no time limit, the players' side can't lose, and heroes come in
// through Join.
ServedFight::ServedFight(const std::vector<Team>& teams, int bossMonster, FindRow find, uint32_t seed,
                         float seconds)
    : findRow(std::move(find)), tables(findRow), chance(seed), hasBoss(bossMonster != 0),
      isOpen(hasBoss && std::ranges::all_of(teams, [](const Team& team) { return team.heroes.Size() == 0; })),
      duration(ToMilliseconds(seconds))
{
    const auto getSetting = [this](const char* name)
    { return static_cast<float>(findRow("global_setting", name)["value"].AsNumber()); };
    armourFactor = getSetting("armorClassMod1");
    resistanceFactor = getSetting("spellResistMod1");
    if (hasBoss)
    {
        // The boss comes first in the list, before any team.
        AddBoss(bossMonster);
    }
    for (size_t i = 0; i < teams.size(); ++i)
    {
        AddTeam(teams[i], static_cast<int>(i));
        // Join looks here, so that a player who comes back gets the numbers and the place he had.
        numbers[teams[i].uid] = static_cast<int>(i);
    }
    // What the setup has recorded is dropped, as Describe tells the same state in full. WalkUp
    // comes after this and only plans its records for later.
    records = Json::Array(); // they are described when somebody comes
    if (!hasBoss)
    {
        WalkUp();
    }
}

/// Two teams, to each other.
void ServedFight::WalkUp()
{
    for (Fighter& fighter : fighters)
    {
        // The first camp stands on the negative side of x, the second on the positive.
        const float side = fighter.camp == 1 ? -1.0f : 1.0f;
        const ServedSkill* const attack = fighter.GetAttack();
        // Who strikes from less than 3 metres goes almost to the middle; others, also those
        // without an attack, stop at 4.5.
        const float goal = side * (attack != nullptr && attack->range < 3 ? 0.8f : 4.5f);
        const float seconds = std::abs(fighter.x - goal) / WalkSpeed;
        // He mustn't act before he has arrived. From 9 to 4.5 metres he walks 4.5 / 4 = 1.125
        // seconds, so he is free after 1125 ms and the one step by which he starts later.
        fighter.free = Engine::ToInt(seconds * 1000) + StepTime;
        // The work holds the number of the fighter, not a reference, since the list can move its
        // elements before the work is due.
        Later(StepTime,
              [id = fighter.id, goal, seconds](ServedFight& fight)
              {
                  Fighter& one = *fight.Find(id);
                  fight.Record({Move, id, Point(one.x, one.z), Point(goal, one.z), double(seconds)});
                  // For the fight he is there at once, while clients show him walking for the
                  // given seconds. That he isn't free until then keeps the two together.
                  one.x = goal;
              });
        Later(fighter.free,
              [id = fighter.id](ServedFight& fight)
              {
                  const Fighter& one = *fight.Find(id);
                  const Fighter* const other = fight.FindOpponent(one);
                  fight.Record({StopMove, id, Point(one.x, one.z), other != nullptr ? other->id : 0});
              });
    }
}

/// He is as strong as his row says, but lives longer, as many come. To an alliance's each sends one hero.
void ServedFight::AddBoss(int monster)
{
    const Json row = findRow("map_monster", monster);
    const Json hero = findRow("hero_base", row["avatarId"]);
    // He takes no turn in Act during the first two seconds.
    Fighter boss{.id = Boss,
                 .item = IntOf(row["avatarId"]),
                 .level = IntOf(row["level"]),
                 .camp = 2,
                 .monster = monster,
                 .isAutomatic = true,
                 .start = ReadAttributes(hero, IntOf(row["level"]), row["attributeBonus"]),
                 .interval = static_cast<float>(hero["attackInterval"].AsNumber()),
                 .free = 2000};
    // This replaces what the row and its bonus gave for health, so it has to stand behind
    // ReadAttributes and before hp is filled from it.
    At(boss.start, Client::HeroAttributes::MaxHp) = isOpen ? 8'000 : 30'000;
    boss.hp = boss.GetMaxHP();
    for (const Json& skill : row["skills"].Items())
    {
        // Each entry is a pair of number and level. A skill that the tables don't know is left
        // out.
        if (const auto known = tables.Read(IntOf(skill.At(0)), IntOf(skill.At(1))))
        {
            boss.skills.push_back({*known});
        }
    }
    // This needs the skills and the attributes, and must come before the fighter is copied into
    // the list.
    StartSkills(boss);
    fighters.push_back(boss);
}

void ServedFight::StartSkills(Fighter& fighter) const
{
    // The pauses count from now, not from the beginning of the fight, so whoever joins or gets up
    // later has to wait for his skills as well.
    for (ServedSkill& skill : fighter.skills)
    {
        skill.Begin(now, fighter.GetHaste());
    }
}

/// The numbers of its fighters begin with 10 for the first team, with 20 for the second.
void ServedFight::AddTeam(const Team& team, int number)
{
    constexpr float between = 14;                                    // degrees
    constexpr std::array<float, 5> angles = {180, 280, 80, 340, 30}; // about the boss
    // A sixth team would stand where the first does.
    const float angle = angles[static_cast<size_t>(number) % angles.size()];
    const auto heroes = team.heroes.Items();
    for (int i = 0; i < std::min(static_cast<int>(heroes.size()), TeamSize); ++i)
    {
        const Json& hero = heroes[static_cast<size_t>(i)];
        const Json row = findRow("hero_base", hero["heroId"]);
        // The third hero of the second team gets 10 * 2 + 2 = 22. The heroes are free one after
        // the other, from 1000 ms to 2000 ms, so that they don't all strike in the same step. This
        // counts from zero; Join adds the present time.
        Fighter fighter{
            .id = 10 * (number + 1) + i,
            .item = hero["heroId"].AsInt(),
            .level = hero["level"].AsInt(),
            .uid = team.uid,
            .camp = team.camp,
            .isAutomatic = team.isAutomatic,
            .radius = static_cast<float>(findRow("hero_character", row["cid"])["positionRadius"].AsNumber()),
            .interval = static_cast<float>(row["attackInterval"].AsNumber()),
            .free = 1000 + 250 * i};
        // A hero brings his finished values with him; unlike a monster's, they aren't worked out
        // from his level here.
        for (size_t value = 0; value < fighter.start.size(); ++value)
        {
            fighter.start[value] = static_cast<float>(hero["attrs"].At(value).AsNumber());
        }
        for (const auto& [talent, level] : hero["talents"].Members())
        {
            // A talent of level 0 isn't learnt, and clients don't hear of it.
            if (IntOf(level) > 0)
            {
                fighter.talents.push_back(Engine::ParseInt(talent).value_or(0));
            }
        }
        for (const Skill& skill : tables.ReadHero(hero))
        {
            fighter.skills.push_back({skill});
        }
        StartSkills(fighter);
        fighter.hp = fighter.GetMaxHP();
        if (hasBoss)
        {
            const ServedSkill* const attack = fighter.GetAttack();
            // He stands as far out as his attack reaches, but not beyond 7.6 metres: a range of 1
            // gives 2.6.
            const float radius = 1.6f + std::min(attack != nullptr ? attack->range : 0, 6.0f);
            // Five heroes stand at -28, -14, 0, 14 and 28 degrees from the middle of their team.
            const float turn = ToRadians(angle + between * (static_cast<float>(i) - 2));
            fighter.x = radius * std::sin(turn);
            fighter.z = radius * std::cos(turn);
        }
        else
        {
            fighter.x = team.camp == 1 ? -9.0f : 9.0f;
            // They stand 2.2 metres apart, evenly about the middle: three of them at -2.2, 0 and
            // 2.2.
            fighter.z = 2.2f * (static_cast<float>(i) - static_cast<float>(heroes.size() - 1) / 2);
        }
        fighters.push_back(fighter);
    }
    // This is called whenever the living on the field change: here, in Fall, in Revive and in
    // Remove.
    GiveAuras();
    // It takes the mean of heroes that are already in the list, so it has to come after the loop.
    AddSoul(team, number);
    if (hasBoss)
    {
        centres.push_back({.uid = team.uid, .isAutomatic = team.isAutomatic, .angle = angle});
    }
}

/// It has the skills of the whole team, and the mean power of its heroes.
void ServedFight::AddSoul(const Team& team, int number)
{
    // Souls have a list of their own. So nobody picks one as an opponent, and it doesn't keep a
    // side alive, but Find knows it, and through it Cast can use the team's skills.
    Fighter soul{.id = Soul + number, .item = -1, .uid = team.uid, .camp = team.camp, .hp = 1};
    At(soul.start, Client::HeroAttributes::MaxHp) = 1;
    At(soul.start, Client::HeroAttributes::HitChancePercent) = 1;
    float power = 0;
    float count = 0;
    for (const Fighter& fighter : fighters)
    {
        if (fighter.uid == team.uid)
        {
            // The greater of the two counts for each hero. One with 300 and 100 and one with 50
            // and 500 give (300 + 500) / 2 = 400, for both kinds of power.
            power += std::max(fighter.GetAttackDamage(), fighter.GetAbilityPower());
            ++count;
        }
    }
    // A team without heroes has a count of 0; the lower bound of 1 then gives a power of 0 instead
    // of a division by zero.
    At(soul.start, Client::HeroAttributes::AttackDamage) = power / std::max(count, 1.0f);
    At(soul.start, Client::HeroAttributes::AbilityPower) = power / std::max(count, 1.0f);
    for (const auto& [id, level] : team.skills)
    {
        if (const auto skill = tables.Read(id, level))
        {
            soul.skills.push_back({*skill});
        }
    }
    StartSkills(soul);
    souls.push_back(soul);
}

// What clients are told.

void ServedFight::Record(std::initializer_list<Json> values)
{
    // Every record begins with the next number of one count, which DescribeFighter, Describe and
    // DescribeEnd go on with, too. So no number comes twice in a fight.
    Json record = Json::Array({++lastRecord});
    for (const Json& value : values)
    {
        record.Append(value);
    }
    records.Append(record);
}

Json ServedFight::DescribeFighter(const Fighter& fighter)
{
    Json skills = Json::Array();
    for (const ServedSkill& skill : fighter.skills)
    {
        if (skill.type == Client::SkillReleaseTypes::AuraSkill)
        {
            continue;
        }
        Json row = Json::Array({skill.id});
        const float haste = fighter.GetHaste();
        // What is left of the pause, never below zero: ready at 9000, it is 1500 at 7500.
        const int left = Engine::Saturate<int>(std::max<int64_t>(skill.GetReady(haste) - now, 0));
        if (skill.SkillCD > 0 && left != skill.GetFirstPause(haste)) // clients know that one
        {
            row.Append(left);
        }
        skills.Append(row);
    }
    Json buffs = Json::Array();
    for (const ServedBuff& buff : fighter.buffs)
    {
        buffs.Append(Json::Array({buff.id, buff.caster, buff.layers}));
    }
    Json talents = Json::Array();
    for (const int talent : fighter.talents)
    {
        talents.Append(talent);
    }
    // Clients read these values by their place in the row, so the order mustn't change. As it
    // takes a record number, describing a fighter isn't free of effects.
    return Json::Array({++lastRecord, Birth, fighter.id, fighter.item, fighter.level,
                        Point(fighter.x, fighter.z), double(fighter.GetMaxHP()), double(fighter.hp), skills,
                        buffs, fighter.uid, 0, talents, Json::Array(), fighter.camp, double(WalkSpeed),
                        fighter.monster});
}

std::pair<float, float> ServedFight::GetPlace(const Centre& centre)
{
    // Angle 0 lies towards positive z and 90 degrees towards positive x, so 180 gives (0, -7).
    // AddTeam places heroes by the same rule, which keeps a team about its centre.
    const float turn = ToRadians(centre.angle);
    return {CentreRadius * std::sin(turn), CentreRadius * std::cos(turn)};
}

Json ServedFight::DescribeCentre(const Centre& centre) const
{
    const auto [x, z] = GetPlace(centre);
    return Point(x, z);
}

Json ServedFight::Describe()
{
    // It is built from the present state, not from old records, so it fits at any time of the
    // fight.
    Json beginning = Json::Array();
    for (const auto* list : {&fighters, &souls})
    {
        for (const Fighter& fighter : *list)
        {
            beginning.Append(DescribeFighter(fighter));
        }
    }
    Json places = Json::Array();
    for (const Centre& centre : centres)
    {
        places.Append(Json::Array({centre.uid, DescribeCentre(centre)}));
    }
    // In a duel there are no centres, and the record is left out.
    if (places.Size() > 0)
    {
        beginning.Append(Json::Array({++lastRecord, TeamCentre, places}));
    }
    // The state stands under time 0 and the sign that it is complete under 1, with a higher record
    // number than all before it.
    return Json::Object({{"0", beginning}, {"1", Json::Array({Json::Array({++lastRecord, Complete})})}});
}

Json ServedFight::DescribeEnd()
{
    // Once there is a winner Advance reports nothing more, so this tells the end again. The winner
    // is 1 or 2 for a camp, 3 if time ran out.
    return Json::Object({{Engine::ToText(now), Json::Array({Json::Array({++lastRecord, End, winner})})}});
}

// The fight.

ServedFight::Fighter* ServedFight::Find(int id)
{
    // Null for a number that nobody has. The pointer holds only until somebody is added or
    // removed, so what happens later must ask again.
    for (auto* list : {&fighters, &souls})
    {
        const auto found = std::ranges::find(*list, id, &Fighter::id);
        if (found != list->end())
        {
            return &*found;
        }
    }
    return nullptr;
}

ServedFight::Centre* ServedFight::FindCentre(int uid)
{
    // Null in a duel, where no team has a centre.
    const auto found = std::ranges::find(centres, uid, &Centre::uid);
    return found != centres.end() ? &*found : nullptr;
}

/// The one it has begun with, then the nearest.
ServedFight::Fighter* ServedFight::FindOpponent(const Fighter& fighter)
{
    Fighter* nearest = nullptr;
    float least = 0;
    for (Fighter& other : fighters)
    {
        // -1 is less than any distance, so the present target wins wherever he stands in the list,
        // as long as he lives and is of the other camp. Among equally near ones the first in the
        // list is taken.
        const float distance =
            other.id == fighter.target ? -1 : std::hypot(other.x - fighter.x, other.z - fighter.z);
        if (other.camp != fighter.camp && other.IsLiving() && (nearest == nullptr || distance < least))
        {
            nearest = &other;
            least = distance;
        }
    }
    return nearest;
}

bool ServedFight::IsAnybodyLeft(int camp) const
{
    return std::ranges::any_of(fighters,
                               [camp](const Fighter& one) { return one.camp == camp && one.hp > 0; });
}

bool ServedFight::HasFighters(int uid) const
{
    // Those who have fallen count as well; a soul alone doesn't.
    return std::ranges::find(fighters, uid, &Fighter::uid) != fighters.end();
}

/// No fight lasts a day: what is said to hold longer holds to its end.
int ServedFight::ToMilliseconds(float seconds)
{
    constexpr float longest = 24 * 3600;
    // It is clamped before it is multiplied: a day is 86,400,000 ms, which still fits an int.
    return Engine::RoundToInt(std::clamp(seconds, 0.0f, longest) * 1000);
}

void ServedFight::Later(int milliseconds, Happening happening)
{
    due.emplace(now + milliseconds, std::move(happening));
}

/// Behind all that is due at the same moment.
void ServedFight::AtEnd(float seconds, const Happening& happening)
{
    // With no time to wait it happens within this call, before the caller goes on.
    if (seconds <= 0)
    {
        happening(*this);
        return;
    }
    // When the time has come it is put into the queue once more, under the same moment. The loop
    // in Step still reaches it in that step, after what was already waiting there.
    Later(ToMilliseconds(seconds), [happening](ServedFight& fight) { fight.Later(0, happening); });
}

void ServedFight::Tick(int start, SkillTables::Ticks ticks,
                       const std::function<bool(ServedFight& fight)>& act)
{
    if (ticks.IsOver())
    {
        return;
    }
    // It counts from the start of the series and not from the last tick, so delays don't add up.
    const int next = start + ToMilliseconds(ticks.GetNextTime());
    // The first may come at once. Any other waits at least 1 ms, which puts it into a later step,
    // so ticks that are closer together than our steps can't all strike in one.
    const int wait = std::max(next - now, ticks.done > 0 ? 1 : 0); // one a step at most
    // Everything is copied in, since the work outlives this call. When act returns false the
    // series ends.
    const auto work = [=](ServedFight& fight)
    {
        if (act(fight))
        {
            SkillTables::Ticks others = ticks;
            ++others.done;
            fight.Tick(start, others, act);
        }
    };
    if (wait == 0)
    {
        work(*this);
    }
    else
    {
        Later(wait, work);
    }
}

Json ServedFight::Advance(int time)
{
    // The time is one on the fight's own clock, not a span. What is less than a whole step is left
    // for the next call: time for two and a half steps runs two. The report has an entry just for
    // steps in which something was recorded.
    Json report = Json::Object();
    while (winner == 0 && now + StepTime <= time)
    {
        now += StepTime;
        Step();
        atOnce = 0;
        if (records.Size() > 0)
        {
            report.Set(Engine::ToText(now), std::exchange(records, Json::Array()));
        }
    }
    return report;
}

/// Chance says which side is a moment faster, or one of two equal teams would always win.
void ServedFight::Step()
{
    for (const auto& [uid, target] : std::exchange(aims, {}))
    {
        TakeAim(uid, target);
    }
    // They walk before anything else measures a distance, so the whole step sees the same places.
    std::ranges::for_each(fighters, Walk);
    while (fallen == 0 && !due.empty() && due.begin()->first <= now)
    {
        // It is taken out of the queue before it runs, because it may put in new work itself. Once
        // a side has fallen, what is still due no longer happens.
        due.extract(due.begin()).mapped()(*this);
    }
    const int faster = chance.Draw(0.5f) ? 1 : 2;
    // The whole of one camp acts before the other. Each fighter is looked at again in his turn, as
    // one before him may have struck him down.
    for (const int camp : {faster, 3 - faster})
    {
        for (Fighter& fighter : fighters)
        {
            if (fighter.camp == camp && fighter.IsLiving() && fallen == 0)
            {
                UseByThemselves(fighter);
                Act(fighter);
            }
        }
    }
    if (hasBoss)
    {
        TurnCentres();
        Quake();
    }
    // What Fall has found stays: if both sides go down in one step, the one that went first has
    // lost.
    fallen = fallen != 0 ? fallen : !IsAnybodyLeft(2) ? 2 : !IsAnybodyLeft(1) && !isOpen ? 1 : 0;
    const bool isTimeUp = now >= duration && !isOpen;
    // 3 - fallen is the other camp: 1 for 2, and 2 for 1. A side that falls in the very last step
    // still counts before the time does.
    winner = fallen != 0 ? 3 - fallen : isTimeUp ? 3 : 0;
    if (winner != 0)
    {
        // Everything is brought to rest before the end is recorded, for after it Advance takes no
        // further step.
        std::ranges::for_each(fighters, [this](Fighter& fighter) { Stand(fighter); });
        std::ranges::for_each(lastingAreas, [this](int id) { Record({HideArea, id}); });
        Record({End, winner});
    }
}

void ServedFight::Act(Fighter& fighter)
{
    if (now < fighter.free || !fighter.CanAttack())
    {
        Stand(fighter);
        return;
    }
    // About a boss nobody walks to his opponent; there, teams are turned as a whole.
    if (!hasBoss && Approach(fighter))
    {
        return;
    }
    // This stands behind Approach, so who is still walking keeps his rest for later.
    if (std::exchange(fighter.hasToRest, false))
    {
        // The rest counts from when he became free, not from now. Free at 5000 with a rest of
        // 1200, he waits until 6200; if he has walked until 6300, he strikes at once.
        fighter.free += ToMilliseconds(fighter.GetRest());
        if (now < fighter.free)
        {
            return;
        }
    }
    const Fighter* const opponent = ChooseOpponent(fighter);
    if (opponent == nullptr)
    {
        return;
    }
    ServedSkill* chosen = nullptr;
    Aims aims;
    for (ServedSkill& skill : fighter.skills)
    {
        // A higher priority wins, and among equals the first in the list: of 2, 5 and 5 the second
        // is taken.
        const bool isFirst = chosen == nullptr || skill.priority > chosen->priority;
        if (isFirst && now >= skill.GetReady(fighter.GetHaste()) && MayChoose(fighter, skill) &&
            Targets().Hold(skill.conditions, fighter, skill.range))
        {
            const Aims found = FindAims(fighter, skill);
            // A skill that finds nobody to aim at doesn't push out one that was chosen before it.
            chosen = found.empty() ? chosen : &skill;
            aims = found.empty() ? aims : found;
        }
    }
    // With no skill ready he strikes his opponent with the plain attack.
    if (chosen == nullptr && fighter.GetAttack() != nullptr)
    {
        chosen = fighter.GetAttack();
        aims = {{.fighter = opponent->id}};
    }
    if (chosen != nullptr)
    {
        Use(fighter, *chosen, aims);
    }
}

ServedFight::Fighter* ServedFight::ChooseOpponent(Fighter& fighter)
{
    Fighter* const opponent = FindOpponent(fighter);
    // Clients hear of it only when the target changes, though this is asked in many steps.
    if (opponent != nullptr && fighter.target != opponent->id)
    {
        fighter.target = opponent->id;
        Record({DefaultTarget, fighter.id, opponent->id});
    }
    return opponent;
}

/// One step on his way.
void ServedFight::Walk(Fighter& fighter)
{
    constexpr float step = WalkSpeed * StepTime / 1000;
    if (fighter.way)
    {
        const float x = fighter.way->x - fighter.x;
        const float z = fighter.way->z - fighter.z;
        // He goes one step's length, or the whole rest if that is shorter. If a step were 0.5
        // metres, he would go a quarter of 2 metres, but all of 0.3. The lower bound also avoids a
        // division by zero once he has arrived.
        const float share = step / std::max(std::hypot(x, z), step);
        fighter.x += x * share;
        fighter.z += z * share;
    }
}

/// Nobody else stands there, or is about to.
bool ServedFight::HasRoom(const Fighter& fighter, float x, float z) const
{
    return std::ranges::none_of(fighters,
                                [&](const Fighter& other)
                                {
                                    // Who is walking counts where he is going, so two don't choose
                                    // the same spot.
                                    const float otherX = other.way ? other.way->x : other.x;
                                    const float otherZ = other.way ? other.way->z : other.z;
                                    return other.id != fighter.id && other.IsLiving() &&
                                           std::hypot(otherX - x, otherZ - z) < other.radius + fighter.radius;
                                });
}

/// The next one with room from which he reaches his opponent.
std::pair<float, float> ServedFight::FindPlace(const Fighter& fighter, const Fighter& opponent,
                                               float range) const
{
    constexpr int most = 2 * TeamSize;
    const float distance = range + fighter.radius + opponent.radius;
    const float straight = std::atan2(fighter.z - opponent.z, fighter.x - opponent.x);
    // Each try goes about one body's width further round the opponent, as an angle in radians.
    const float aside = 2.2f * fighter.radius / std::max(distance, 1.0f);
    for (int i = 0;; ++i)
    {
        // The tries go from side to side: 0, -1, 1, -2, 2 and so on, so the spot nearest to his
        // straight way is found first.
        const float angle = straight + aside * static_cast<float>(i % 2 == 0 ? i / 2 : -(i + 1) / 2);
        const float x = opponent.x + distance * std::cos(angle);
        const float z = opponent.z + distance * std::sin(angle);
        // After ten tries without room the next spot is taken as it is, which ends the loop.
        if (i == most || HasRoom(fighter, x, z))
        {
            return {x, z};
        }
    }
}

/// True: he isn't where he can strike his opponent.
bool ServedFight::Approach(Fighter& fighter)
{
    constexpr int often = 500; // so often clients hear where he is: others walk, too, or come in late
    const Fighter* const opponent = ChooseOpponent(fighter);
    const ServedSkill* const attack = fighter.GetAttack();
    // With nobody to strike, or nothing to strike with, there is nowhere to go.
    const bool isNear = opponent == nullptr || attack == nullptr ||
                        FightTargets::IsInRange(fighter, *opponent, attack->range);
    // Where there is no room at all he strikes from where he was led.
    const bool hasRoom = !fighter.way || HasRoom(fighter, fighter.x, fighter.z) ||
                         std::hypot(fighter.way->x - fighter.x, fighter.way->z - fighter.z) < 0.01f;
    const bool isThere = isNear && hasRoom;
    if (isThere || !fighter.CanMove())
    {
        Stand(fighter);
        // Who can't move but reaches his opponent may still strike from where he is.
        return !isNear;
    }
    // Between two reports he keeps to the way he has, even if his opponent moves; a new opponent
    // gives a new way at once.
    if (!fighter.way || fighter.way->opponent != opponent->id || now - fighter.way->told >= often)
    {
        const auto [x, z] = FindPlace(fighter, *opponent, attack->range);
        fighter.way = {x, z, opponent->id, now};
        Record({Move, fighter.id, Point(fighter.x, fighter.z), Point(x, z),
                double(std::hypot(x - fighter.x, z - fighter.z) / WalkSpeed)});
    }
    return true;
}

/// Where he has come to.
void ServedFight::Stand(Fighter& fighter)
{
    // Only one who was on his way is reported, so it may be called in every step.
    if (std::exchange(fighter.way, std::nullopt))
    {
        Record({StopMove, fighter.id, Point(fighter.x, fighter.z), fighter.target});
    }
}

void ServedFight::Fall(Fighter& fighter)
{
    // Clients hear where he stopped before they hear that he is dead.
    Stand(fighter);
    fighter.hp = 0;
    fighter.brokenOff = fighter.cast;
    fighter.hasToRest = false;
    fighter.buffs.clear();
    fighter.states.clear();
    fighter.bonus = {};
    fighter.shield = 0;
    Record({Dead, fighter.id});
    for (Fighter& other : fighters)
    {
        // What he has put on others ends with him only if it is of the kind that needs its caster.
        EndBuffs(other,
                 [&](const ServedBuff& buff) {
                     return buff.caster == fighter.id &&
                            Ends(buff, Client::InterruptBuffType::Interrupt_By_Caster_Dead);
                 });
    }
    GiveAuras();
    // In an open fight the players' heroes can come back, so their fall decides nothing.
    const bool comesAgain = isOpen && fighter.camp == 1;
    // His hp is already 0 here, so he doesn't count as left himself. Only the first side to fall
    // is kept.
    if (fallen == 0 && !comesAgain && !IsAnybodyLeft(fighter.camp))
    {
        fallen = fighter.camp;
    }
}

// About the boss.

void ServedFight::Turn(int uid, int direction)
{
    if (Centre* centre = FindCentre(uid))
    {
        centre->direction = std::clamp(direction, -1, 1);
        // A negative time makes TurnCentres tell clients of it in the next step, without waiting
        // for the half second.
        centre->lastTold = -1;
    }
}

void ServedFight::TurnCentres()
{
    constexpr int often = 500; // so often clients hear where a team is
    for (Centre& centre : centres)
    {
        // The direction is -1, 0 or 1, so this is -2.5, 0 or 2.5 degrees.
        const float angle = static_cast<float>(centre.direction) * TurnSpeed * PhysicsSteps;
        centre.angle += angle;
        const float sine = std::sin(ToRadians(angle));
        const float cosine = std::cos(ToRadians(angle));
        for (Fighter& fighter : fighters) // whoever comes in now finds them there
        {
            if (fighter.uid == centre.uid && centre.direction != 0)
            {
                // Both are worked out from the old place before either is stored. This turns the
                // same way as a growing angle in GetPlace, so heroes and centre stay together.
                std::tie(fighter.x, fighter.z) =
                    std::pair(fighter.x * cosine + fighter.z * sine, fighter.z * cosine - fighter.x * sine);
            }
        }
        // A change is told at once, and then every half second while the team turns; one that
        // stands still is silent.
        if (centre.lastTold < 0 || (centre.direction != 0 && now - centre.lastTold >= often))
        {
            centre.lastTold = now;
            Record({AroundMove, centre.uid, double(static_cast<float>(centre.direction) * TurnSpeed), 0,
                    DescribeCentre(centre)});
        }
    }
}

/// The ground under a team fills, and strikes those who stay. When all have left, it ebbs away.
void ServedFight::Quake()
{
    constexpr int pause = 12'000;
    constexpr float radius = 3.5f;
    constexpr int skill = 20502;
    constexpr int ebbTime = 800;
    const Fighter& boss = *Find(Boss);
    if (!area && now % pause == 0 && boss.hp > 0 && IsAnybodyLeft(1))
    {
        // The teams take turns: of three, the second is meant at 12 seconds, the third at 24, the
        // first at 36.
        const Centre& centre = centres[static_cast<size_t>(now / pause) % centres.size()];
        const auto [x, z] = GetPlace(centre);
        // The area stays where the team's centre is now and strikes 2.5 seconds later, which
        // leaves time to turn away.
        area = Area{++lastArea, x, z, now + QuakeTime};
        Record({ShowArea, area->id, QuakeEffect, Point(x, z), skill, Boss});
        Record({ControlArea, area->id, 1, QuakeEffect, 0});
        if (centre.isAutomatic)
        {
            // A team without a player's hand starts to turn after one second and stops two seconds
            // later.
            Later(1000, [uid = centre.uid](ServedFight& fight) { fight.Turn(uid, 1); });
            Later(3000, [uid = centre.uid](ServedFight& fight) { fight.Turn(uid, 0); });
        }
    }
    if (!area)
    {
        return;
    }
    const auto isInside = [&](const Centre& centre)
    {
        const auto [x, z] = GetPlace(centre);
        // A team counts by its centre, not by where each hero stands. On a circle of 7 metres it
        // is 3.3 metres away after 11 steps of turning and 3.6 after 12, so 12 steps bring it out.
        return std::hypot(x - area->x, z - area->z) < radius;
    };
    const bool isDue = now >= area->end;
    // This is asked before whether it is due, so leaving in the last step still helps. Any team
    // inside keeps it going, not just the one it was meant for.
    if (std::ranges::none_of(centres, isInside))
    {
        // How full it was, in percent: left with 1000 ms to go, 100 - 1000 * 100 / 2500 = 60.
        const int share = 100 - (area->end - now) * 100 / QuakeTime;
        Record({ControlArea, area->id, -1, QuakeEffect, share});
        // The number is copied, since the area itself is given up in the next line, long before
        // clients hide it.
        Later(ebbTime, [id = area->id](ServedFight& fight) { fight.Record({HideArea, id}); });
        area.reset();
    }
    else if (isDue)
    {
        Record({HideArea, area->id});
        for (const Centre& centre : centres)
        {
            for (size_t i = 0; i < fighters.size() && isInside(centre); ++i)
            {
                if (fighters[i].uid == centre.uid && fighters[i].hp > 0)
                {
                    Hurt(Boss, QuakeBuff, fighters[i], Client::BuffEffectType::AOE_Physical_Damage, 500);
                }
            }
        }
        area.reset();
    }
}

// What players want.

void ServedFight::Cast(int uid, int id, int skillId, int targetId)
{
    Fighter* const fighter = Find(id);
    ServedSkill* const skill = fighter != nullptr ? fighter->FindSkill(skillId) : nullptr;
    // Other kinds aren't for a player to start. Find also knows souls, so the skills of a team
    // come this way, too.
    const bool isPlayers = skill != nullptr && (skill->type == Client::SkillReleaseTypes::SmallSkill ||
                                                skill->type == Client::SkillReleaseTypes::BigSkill ||
                                                skill->type == Client::SkillReleaseTypes::ArtifactSkill);
    // A wish that can't be met is dropped without an answer: somebody else's fighter, one who is
    // down or held, a fight already decided, or a skill still pausing.
    if (!isPlayers || fighter->uid != uid || !fighter->IsLiving() || fallen != 0 || !fighter->CanCast() ||
        now < skill->GetReady(fighter->GetHaste()))
    {
        return;
    }
    // Whom he has tapped before is meant, also where both come in one step.
    if (const auto aim = aims.extract(uid))
    {
        TakeAim(uid, aim.mapped());
    }
    const Fighter* const wanted = Find(targetId);
    // The target he names comes first if it lives, then what the skill finds by itself, then the
    // usual opponent. If there is none of these, nothing happens and the skill isn't used up.
    Aims found =
        wanted != nullptr && wanted->IsLiving() ? Aims{{.fighter = wanted->id}} : FindAims(*fighter, *skill);
    if (const Fighter* const opponent = found.empty() ? FindOpponent(*fighter) : nullptr)
    {
        found = {{.fighter = opponent->id}};
    }
    if (!found.empty())
    {
        Use(*fighter, *skill, found);
    }
}

/// The last word of a step counts.
void ServedFight::Aim(int uid, int targetId)
{
    // It is only kept here; the next Step takes it up, or a Cast of the same player before that.
    aims[uid] = targetId;
}

void ServedFight::TakeAim(int uid, int targetId)
{
    // The target may have fallen or gone since it was tapped, so it is looked up only now.
    const Fighter* const target = Find(targetId);
    for (Fighter& fighter : fighters)
    {
        const bool isMeant = fighter.uid == uid && fighter.hp > 0 && fighter.target != targetId;
        if (isMeant && target != nullptr && target->hp > 0 && target->camp != fighter.camp)
        {
            // FindOpponent prefers this one from now on, as long as he lives.
            fighter.target = targetId;
            Record({DefaultTarget, fighter.id, targetId});
        }
    }
}

/// In a duel nobody gets up again.
void ServedFight::Revive(int uid, int id)
{
    constexpr int untilHeStands = 1500;
    Fighter* const fighter = Find(id);
    if (hasBoss && fighter != nullptr && fighter->uid == uid && fighter->hp <= 0 && winner == 0)
    {
        // With 1 he counts as living when the auras are given out. His full health is read only
        // after that, when they are in place.
        fighter->hp = 1;
        GiveAuras();
        fighter->hp = fighter->GetMaxHP();
        fighter->free = now + untilHeStands;
        StartSkills(*fighter);
        // Clients get him as if newly born, with all his values.
        records.Append(DescribeFighter(*fighter));
    }
}

void ServedFight::Join(const Team& team)
{
    const auto isOwn = [&team](const Fighter& fighter) { return fighter.uid == team.uid; };
    if (std::ranges::any_of(fighters,
                            [&](const Fighter& fighter) { return isOwn(fighter) && fighter.hp > 0; }))
    {
        return; // he has asked twice
    }
    // This has to be asked before Remove, which takes his soul away.
    const bool isNew = std::ranges::none_of(souls, isOwn);
    Remove(team.uid);
    // Who has been here keeps his number. A third player gets 2, so his heroes begin with 30 and
    // stand about 80 degrees.
    AddTeam(team, numbers.try_emplace(team.uid, static_cast<int>(numbers.size())).first->second);
    Json places = Json::Array({Json::Array({team.uid, DescribeCentre(centres.back())})});
    Record({TeamCentre, places});
    // Clients that already know the soul aren't told of it again.
    if (isNew)
    {
        records.Append(DescribeFighter(souls.back()));
    }
    for (Fighter& fighter : fighters)
    {
        if (isOwn(fighter))
        {
            // AddTeam counts from zero: joining at 60,000 ms, the first hero is free at 61,000.
            fighter.free += now;
            records.Append(DescribeFighter(fighter));
        }
    }
}

void ServedFight::Leave(int uid)
{
    for (Fighter& fighter : fighters)
    {
        // In a duel, or an open fight, his heroes fall when he goes, which can decide a duel. In
        // any other fight against a boss they stay and go on by themselves.
        if (fighter.uid == uid && (isOpen || !hasBoss) && fighter.hp > 0)
        {
            Fall(fighter);
        }
        fighter.isAutomatic |= fighter.uid == uid;
    }
    if (Centre* centre = FindCentre(uid))
    {
        centre->isAutomatic = true;
    }
    if (isOpen)
    {
        // Only after the loop, as it takes elements out of the list that the loop runs over.
        Remove(uid);
    }
}

void ServedFight::Remove(int uid)
{
    const auto isOwn = [uid](const auto& one) { return one.uid == uid; };
    // Pointers to fighters, souls and centres no longer hold after this. Nothing is recorded, and
    // his entry in numbers stays for when he comes back.
    std::erase_if(fighters, isOwn);
    std::erase_if(souls, isOwn);
    std::erase_if(centres, isOwn);
    GiveAuras();
}

} // namespace Tools
