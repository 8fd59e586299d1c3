#include "tools/server/ServedFight.h"
#include "client/base/Numbers.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

#include <numbers>

namespace Tools
{

using Client::IntOf;
using Engine::Json;

namespace
{

constexpr int Boss = 1;
constexpr int Soul = 90; // and on, by team
constexpr int TeamSize = 5;
constexpr int StepTime = 100;       // milliseconds
constexpr int Duration = 180'000;   // after that nobody has won; an alliance's boss has time until the night
constexpr float CentreRadius = 7;   // about the boss, as clients have it
constexpr float TurnSpeed = 0.5f;   // degrees a physics step, as a finger turns a team
constexpr int PhysicsSteps = 5;     // in one of ours
constexpr int QuakeEffect = 205040; // an area that fills before it strikes
constexpr int QuakeTime = 2500;
constexpr int QuakeBuff = 205020;

/// Kinds of what buffs do.
enum Effects
{
    Harm = 101,
    LastHarm = 106,
    Heal = 107,
    HealAll = 108,
    Attribute = 600,
    Stun = 301,
    LastBond = 321,
    Shield = 501
};

/// Types of records.
enum Types
{
    Birth = 1,
    Dead,
    Move,
    Release,
    BuffAdd,
    BuffEffect,
    BuffDelete,
    AroundMove = 9,
    TeamCentre = 11,
    DefaultTarget = 13,
    ShowArea = 17,
    HideArea,
    StopMove = 21,
    StopAttack,
    ControlArea,
    ShieldValue,
    Gauge = 27,
    Immune,
    Complete = 98,
    End
};

Json Point(float x, float z)
{
    return Json::Array({double(x), double(z)});
}

float ToRadians(float degrees)
{
    return degrees * std::numbers::pi_v<float> / 180;
}

} // namespace

ServedFight::ServedFight(const std::vector<Team>& teams, int bossMonster, FindRow find)
    : findRow(std::move(find)), hasBoss(bossMonster != 0),
      isOpen(std::ranges::any_of(teams, [](const Team& team) { return team.heroes.Size() == 0; }))
{
    if (hasBoss)
    {
        AddBoss(bossMonster);
    }
    for (size_t i = 0; i < teams.size(); ++i)
    {
        AddTeam(teams[i], static_cast<int>(i));
        numbers[teams[i].uid] = static_cast<int>(i);
    }
    for (size_t i = 0; i < fighters.size() && !hasBoss; ++i)
    {
        // They walk up to each other first.
        Fighter& fighter = fighters[i];
        const float side = fighter.camp == 1 ? -1.0f : 1.0f;
        const bool isNear = findRow("skill_base", fighter.skills[0].id)["attackRange"].AsNumber() < 3;
        const float goal = side * (isNear ? 0.8f : 4.5f);
        const float seconds = std::abs(fighter.x - goal) / 4;
        fighter.free = Engine::ToInt(seconds * 1000) + StepTime;
        Later(StepTime,
              [id = fighter.id, goal, seconds](ServedFight& fight)
              {
                  Fighter& one = *fight.Find(id);
                  fight.Record({Move, id, Point(one.x, one.z), Point(goal, one.z), double(seconds)});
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

void ServedFight::AddBoss(int monster)
{
    const Json row = findRow("map_monster", monster);
    // Each player has one hero there, who takes every blow, else a whole team.
    const float health = isOpen ? 8'000 : 30'000;
    Fighter boss{.id = Boss,
                 .item = IntOf(row["avatarId"]),
                 .level = IntOf(row["level"]),
                 .camp = 2,
                 .monster = monster,
                 .most = health,
                 .hp = health,
                 .strength = isOpen ? 80.0f : 240.0f,
                 .free = 2000};
    for (const Json& skill : row["skills"].Items())
    {
        boss.skills.push_back(ReadSkill(skill.At(0).AsInt()));
        boss.skills.back().full = 9000 * static_cast<int>(boss.skills.size());
    }
    fighters.push_back(boss);
}

/// The numbers of its fighters begin with 10 for the first team, with 20 for the second.
void ServedFight::AddTeam(const Team& team, int number)
{
    constexpr float between = 14;                                    // degrees
    constexpr std::array<float, 5> angles = {180, 280, 80, 340, 30}; // about the boss
    const float angle = angles[static_cast<size_t>(number) % angles.size()];
    const auto heroes = team.heroes.Items();
    for (int i = 0; i < std::min(static_cast<int>(heroes.size()), TeamSize); ++i)
    {
        const Json& hero = heroes[static_cast<size_t>(i)];
        const Json character = findRow("hero_base", hero["heroId"])["cid"];
        Fighter fighter{.id = 10 * (number + 1) + i,
                        .item = hero["heroId"].AsInt(),
                        .level = hero["level"].AsInt(),
                        .uid = team.uid,
                        .camp = team.camp,
                        .isAutomatic = team.isAutomatic,
                        .free = 1000 + 250 * i};
        fighter.most = fighter.hp = static_cast<float>(hero["attrs"].At(5).AsNumber());
        fighter.strength =
            static_cast<float>(std::max(hero["attrs"].At(1).AsNumber(), hero["attrs"].At(2).AsNumber()));
        for (const Json& skill : findRow("hero_character", character)["skills"].Items())
        {
            constexpr int passive = 6;
            if (findRow("skill_base", skill)["releaseType"] != Json(passive))
            {
                fighter.skills.push_back(ReadSkill(skill.AsInt()));
            }
        }
        if (hasBoss)
        {
            const double range = findRow("skill_base", fighter.skills.at(0).id)["attackRange"].AsNumber();
            const float radius = 1.6f + static_cast<float>(std::min(range, 6.0));
            const float turn = ToRadians(angle + between * (static_cast<float>(i) - 2));
            fighter.x = radius * std::sin(turn);
            fighter.z = radius * std::cos(turn);
        }
        else
        {
            fighter.x = team.camp == 1 ? -9.0f : 9.0f;
            fighter.z = 2.2f * (static_cast<float>(i) - static_cast<float>(heroes.size() - 1) / 2);
        }
        fighters.push_back(fighter);
    }
    Fighter soul{.id = Soul + number,
                 .item = -1,
                 .uid = team.uid,
                 .camp = team.camp,
                 .most = 1,
                 .hp = 1,
                 .strength = 200};
    for (const int skill : team.skills)
    {
        soul.skills.push_back(ReadSkill(skill));
    }
    souls.push_back(soul);
    if (hasBoss)
    {
        centres.push_back({.uid = team.uid, .isAutomatic = team.isAutomatic, .angle = angle});
    }
}

ServedFight::Skill ServedFight::ReadSkill(int id) const
{
    constexpr int rest = 900; // between one attack and the next
    const Json row = findRow("skill_base", id);
    Skill skill{.id = id, .isHelp = IntOf(row["targetSide"]) == 2};
    skill.hit = Engine::ToInt(row["hitPoints"].At(0).AsNumber() * 1000);
    skill.length = Engine::ToInt(row["actionDuration"].AsNumber() * 1000) + rest;
    skill.pause = IntOf(row["cdTime"]) * 1000;
    skill.charges = std::max(IntOf(row["releaseCount"]), 1);
    const Json effect = findRow("skill_effect", row["commonEffect"].At(0).At(0));
    for (const char* list : {"startBuffs", "effectBuffs"})
    {
        for (const Json& buff : effect[list].Items())
        {
            const Json does = findRow("buff_base", buff)["effects"].At(0);
            skill.effects.push_back({buff.AsInt(), IntOf(does.At(0)),
                                     static_cast<float>(does.At(1).AsNumber()),
                                     static_cast<float>(does.At(2).AsNumber())});
        }
    }
    return skill;
}

// What clients are told.

void ServedFight::Record(std::initializer_list<Json> values)
{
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
    for (const Skill& skill : fighter.skills)
    {
        Json row = Json::Array({skill.id});
        if (skill.GetReady() > now)
        {
            row.Append(skill.GetReady() - now);
        }
        skills.Append(row);
    }
    Json buffs = Json::Array();
    for (const auto& [bond, end] : bonds)
    {
        if (bond.first == fighter.id)
        {
            buffs.Append(Json::Array({bond.second, fighter.id, 1}));
        }
    }
    return Json::Array({++lastRecord, Birth, fighter.id, fighter.item, fighter.level,
                        Point(fighter.x, fighter.z), double(fighter.most), double(fighter.hp), skills, buffs,
                        fighter.uid, 0, Json::Array(), Json::Array(), fighter.camp, 4.0, fighter.monster});
}

std::pair<float, float> ServedFight::GetPlace(const Centre& centre)
{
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
    if (places.Size() > 0)
    {
        beginning.Append(Json::Array({++lastRecord, TeamCentre, places}));
    }
    return Json::Object({{"0", beginning}, {"1", Json::Array({Json::Array({++lastRecord, Complete})})}});
}

Json ServedFight::DescribeEnd()
{
    return Json::Object({{Engine::ToText(now), Json::Array({Json::Array({++lastRecord, End, winner})})}});
}

// The fight.

ServedFight::Fighter* ServedFight::Find(int id)
{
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
        const float distance =
            other.id == fighter.target ? -1 : std::hypot(other.x - fighter.x, other.z - fighter.z);
        if (other.camp != fighter.camp && other.hp > 0 && (nearest == nullptr || distance < least))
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
    return std::ranges::find(fighters, uid, &Fighter::uid) != fighters.end();
}

void ServedFight::Later(int milliseconds, Happening happening)
{
    due.emplace(now + milliseconds, std::move(happening));
}

Json ServedFight::Advance(int time)
{
    Json report = Json::Object();
    while (winner == 0 && now + StepTime <= time)
    {
        now += StepTime;
        Step();
        if (records.Size() > 0)
        {
            report.Set(Engine::ToText(now), std::exchange(records, Json::Array()));
        }
    }
    return report;
}

void ServedFight::Step()
{
    while (!due.empty() && due.begin()->first <= now)
    {
        due.extract(due.begin()).mapped()(*this);
    }
    for (Fighter& fighter : fighters)
    {
        if (fighter.hp > 0 && now >= fighter.free)
        {
            Act(fighter);
        }
    }
    if (hasBoss)
    {
        TurnCentres();
        Quake();
    }
    winner = !IsAnybodyLeft(2) ? 1 : !IsAnybodyLeft(1) && !isOpen ? 2 : now >= Duration && !isOpen ? 3 : 0;
    if (winner != 0)
    {
        Record({End, winner});
    }
}

void ServedFight::Act(Fighter& fighter)
{
    Fighter* const opponent = FindOpponent(fighter);
    if (opponent == nullptr)
    {
        return;
    }
    if (fighter.target != opponent->id)
    {
        fighter.target = opponent->id;
        Record({DefaultTarget, fighter.id, opponent->id});
    }
    Skill* chosen = &fighter.skills[0];
    for (Skill& skill : fighter.skills)
    {
        const bool isReady = skill.pause > 0 && now >= std::max(skill.GetReady(), 4000);
        chosen = isReady && (fighter.isAutomatic || fighter.id == Boss) ? &skill : chosen;
    }
    Use(fighter, *chosen, chosen->isHelp ? fighter : *opponent);
}

void ServedFight::Use(Fighter& fighter, Skill& skill, Fighter& target)
{
    Record({Release, fighter.id, skill.id, Json::Array({target.id}), 0});
    fighter.free = now + skill.length;
    skill.full = std::clamp(skill.full, now, now + (skill.charges - 1) * skill.pause) + skill.pause;
    for (const Effect& effect : skill.effects)
    {
        Later(skill.hit, [from = fighter.id, effect, to = target.id](ServedFight& fight)
              { fight.Strike(from, effect, to); });
    }
    if (fighter.id == Boss)
    {
        Record({Gauge, Boss, now / StepTime % 100});
    }
}

void ServedFight::Strike(int from, const Effect& effect, int to)
{
    constexpr int stunned = 2000;
    constexpr int lasting = 5000;
    const Fighter* const attacker = Find(from);
    Fighter* const target = Find(to);
    if (attacker == nullptr || attacker->hp <= 0 || target == nullptr || target->hp <= 0)
    {
        return;
    }
    const auto [buff, kind, power, more] = effect;
    if (kind >= Harm && kind <= LastHarm)
    {
        Hurt(from, buff, to, kind, attacker->strength * power + more);
    }
    else if (kind == Heal || kind == HealAll)
    {
        for (Fighter& fighter : fighters)
        {
            if (fighter.camp == attacker->camp && fighter.hp > 0 && (kind == HealAll || fighter.id == to))
            {
                Hurt(from, buff, fighter.id, kind, -attacker->strength * power - more);
            }
        }
    }
    else if (kind == Shield)
    {
        target->shield = 300;
        Bind(from, buff, to, lasting);
        Record({ShieldValue, to, 0.0, double(target->shield), from, 1});
    }
    else if (kind >= Stun && kind <= LastBond && to == Boss)
    {
        Record({Immune, to});
    }
    else if (kind >= Stun && kind <= LastBond)
    {
        Record({StopAttack, to});
        target->free = std::max(target->free, now + stunned);
        Bind(from, buff, to, stunned);
    }
    else if (kind == Attribute)
    {
        Bind(from, buff, to, lasting);
    }
}

/// Less than 0 heals.
void ServedFight::Hurt(int from, int buff, int to, int kind, float damage)
{
    constexpr int hit = 1;
    Fighter& target = *Find(to);
    if (damage > 0 && target.shield > 0)
    {
        const float taken = std::min(target.shield, damage);
        target.shield -= taken;
        damage -= taken;
        Record({ShieldValue, to, double(taken), double(target.shield), from, 1});
    }
    target.hp = std::clamp(target.hp - damage, 0.0f, target.most);
    Record({BuffEffect, to, buff, from, 0,
            Json::Array({Json::Array({kind, hit, double(damage), double(target.hp)})})});
    if (target.hp <= 0)
    {
        Fall(target);
    }
}

void ServedFight::Fall(Fighter& fighter)
{
    fighter.hp = 0;
    std::erase_if(bonds, [id = fighter.id](const auto& bond) { return bond.first.first == id; });
    Record({Dead, fighter.id});
}

void ServedFight::Bind(int from, int buff, int to, int milliseconds)
{
    if (!bonds.contains({to, buff}))
    {
        Record({BuffAdd, to, buff, from, 1, 1});
    }
    const int end = now + milliseconds;
    bonds[{to, buff}] = end;
    const auto loosen = [=](ServedFight& fight)
    {
        const auto found = fight.bonds.find({to, buff});
        if (found != fight.bonds.end() && found->second == end)
        {
            fight.bonds.erase(found);
            fight.Record({BuffDelete, to, buff, from});
        }
    };
    Later(milliseconds, loosen);
}

// About the boss.

void ServedFight::Turn(int uid, int direction)
{
    if (Centre* centre = FindCentre(uid))
    {
        centre->direction = std::clamp(direction, -1, 1);
        centre->lastTold = -1;
    }
}

void ServedFight::TurnCentres()
{
    constexpr int often = 500; // so often clients hear where a team is
    for (Centre& centre : centres)
    {
        const float angle = static_cast<float>(centre.direction) * TurnSpeed * PhysicsSteps;
        centre.angle += angle;
        const float sine = std::sin(ToRadians(angle));
        const float cosine = std::cos(ToRadians(angle));
        for (Fighter& fighter : fighters) // whoever comes in now finds them there
        {
            if (fighter.uid == centre.uid && centre.direction != 0)
            {
                std::tie(fighter.x, fighter.z) =
                    std::pair(fighter.x * cosine + fighter.z * sine, fighter.z * cosine - fighter.x * sine);
            }
        }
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
        const Centre& centre = centres[static_cast<size_t>(now / pause) % centres.size()];
        const auto [x, z] = GetPlace(centre);
        area = Area{++lastArea, x, z, now + QuakeTime};
        Record({ShowArea, area->id, QuakeEffect, Point(x, z), skill, Boss});
        Record({ControlArea, area->id, 1, QuakeEffect, 0});
        if (centre.isAutomatic)
        {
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
        return std::hypot(x - area->x, z - area->z) < radius;
    };
    const bool isDue = now >= area->end;
    if (std::ranges::none_of(centres, isInside))
    {
        const int share = 100 - (area->end - now) * 100 / QuakeTime;
        Record({ControlArea, area->id, -1, QuakeEffect, share});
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
                    Hurt(Boss, QuakeBuff, fighters[i].id, Harm + 1, 500);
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
    if (fighter == nullptr || fighter->uid != uid || fighter->hp <= 0 || winner != 0)
    {
        return;
    }
    const auto skill = std::ranges::find(fighter->skills, skillId, &Skill::id);
    Fighter* const wanted = Find(targetId);
    Fighter* const target = wanted != nullptr                                 ? wanted
                            : skill != fighter->skills.end() && skill->isHelp ? fighter
                                                                              : FindOpponent(*fighter);
    if (skill != fighter->skills.end() && now >= skill->GetReady() && target != nullptr && target->hp > 0)
    {
        Use(*fighter, *skill, *target);
    }
}

void ServedFight::Aim(int uid, int targetId)
{
    const Fighter* const target = Find(targetId);
    for (Fighter& fighter : fighters)
    {
        const bool isMeant = fighter.uid == uid && fighter.hp > 0 && fighter.target != targetId;
        if (isMeant && target != nullptr && target->hp > 0 && target->camp != fighter.camp)
        {
            fighter.target = targetId;
            Record({DefaultTarget, fighter.id, targetId});
        }
    }
}

void ServedFight::Revive(int uid, int id)
{
    constexpr int untilHeStands = 1500;
    Fighter* const fighter = Find(id);
    if (fighter != nullptr && fighter->uid == uid && fighter->hp <= 0 && winner == 0)
    {
        fighter->hp = fighter->most;
        fighter->free = now + untilHeStands;
        records.Append(DescribeFighter(*fighter));
    }
}

void ServedFight::Join(const Team& team)
{
    const auto isOwn = [&team](const Fighter& fighter) { return fighter.uid == team.uid; };
    const bool isNew = std::ranges::none_of(souls, isOwn);
    Remove(team.uid);
    AddTeam(team, numbers.try_emplace(team.uid, static_cast<int>(numbers.size())).first->second);
    Json places = Json::Array({Json::Array({team.uid, DescribeCentre(centres.back())})});
    Record({TeamCentre, places});
    if (isNew)
    {
        records.Append(DescribeFighter(souls.back()));
    }
    for (Fighter& fighter : fighters)
    {
        if (isOwn(fighter))
        {
            fighter.free += now;
            records.Append(DescribeFighter(fighter));
        }
    }
}

void ServedFight::Leave(int uid)
{
    for (Fighter& fighter : fighters)
    {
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
        Remove(uid);
    }
}

void ServedFight::Remove(int uid)
{
    const auto isOwn = [uid](const auto& one) { return one.uid == uid; };
    std::erase_if(fighters, isOwn);
    std::erase_if(souls, isOwn);
    std::erase_if(centres, isOwn);
}

} // namespace Tools
