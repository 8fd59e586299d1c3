/*
 * Carries a cast through a chain of steps that may lie apart in time, so the later ones find the
 * fighters again by id. Use() pays for the skill and plans its waves, SendWave() starts effects,
 * and Begin() has Give() hand out their buffs at the start, on ticks and at the end. GiveBuff()
 * draws the chance, then applies the rows at once or lets Hold() keep them; ApplyRow() turns a row
 * into damage, a state, a value or a further effect, and EndBuff() takes back what lasts. The
 * steps share the queue of what is due, the records, whose order is what clients hear, and the
 * counters running and atOnce, which bound the work.
 */
#include "client/actors/ActorEnums.h"
#include "client/base/Numbers.h"
#include "client/heroes/RowValue.h"
#include "client/records/SkillEnums.h"
#include "client/skills/buffs/BuffEffect.h"
#include "client/skills/buffs/DamageFormula.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "tools/server/ServedFight.h"

/// What skills do: casts, their hits, the effects that these have, and the buffs that those give. The rules
/// are the device's (client/skills, client/actors/mind); clients are told what comes of it.
namespace Tools
{

using Client::BuffEffectType;
using Client::BuffTypes;
using Client::HeroAttributes;
using Client::InterruptBuffType;
using Client::SkillReleaseTypes;
using Client::ValueAt;
using Engine::Json;
using Engine::ToInt;
using TavGamePlay::BuffEffect;
using TavGamePlay::DamageKind;
using TavGamePlay::DamageResultTypes;
using Rule = TavGamePlay::FindAttackTargetTypes;

namespace
{

constexpr int Debuff = 2;

// The type stands in the first column. Hold() also uses this as a projection, to compare the rows
// of two buffs by type alone.
BuffEffectType TypeOf(const SkillTables::Row& row)
{
    return static_cast<BuffEffectType>(ToInt(ValueAt(row, 0)));
}

/// Rows that are too short, or of a kind that this build doesn't know, do nothing.
bool IsKnown(const SkillTables::Row& row)
{
    const BuffEffect* const effect = BuffEffect::Find(TypeOf(row));
    // ApplyRow() and ChangeValue() read columns such as row[6] without a check of their own, so
    // the length has to be settled here, before ApplyRows() passes a row on.
    return effect != nullptr && row.size() >= effect->columns;
}

BuffTypes FamilyOf(const SkillTables::Row& row)
{
    return TavGamePlay::GetBuffFamily(TypeOf(row));
}

// Healing counts as well, since the range runs up to AOE_Increase_HP; that is how heals reach
// Strike(). It rests on the order of the enum's values.
bool IsDamage(BuffEffectType type)
{
    return type >= BuffEffectType::Single_Physical_Damage && type <= BuffEffectType::AOE_Increase_HP;
}

} // namespace

// Casts.

/// What the fighter begins by himself while he does nothing else.
bool ServedFight::MayChoose(const Fighter& fighter, const ServedSkill& skill)
{
    switch (skill.type)
    {
    case SkillReleaseTypes::SmallSkill:
    case SkillReleaseTypes::BigSkill:
        // Heroes with a player behind them wait for him with these; passive skills below need no
        // such leave.
        return fighter.isAutomatic && fighter.CanCast();
    case SkillReleaseTypes::PassiveSkill:
    case SkillReleaseTypes::ImmediatePassiveSkill:
        return fighter.CanCast();
    default:
        return false;
    }
}

/// Some work whatever he does.
void ServedFight::UseByThemselves(Fighter& fighter)
{
    for (ServedSkill& skill : fighter.skills)
    {
        // Cheap checks come first, the search for aims last. A skill that finds nobody isn't used,
        // so its waiting time isn't spent and it is tried again at the next call.
        if (skill.type == SkillReleaseTypes::BuffSkill && !skill.isTriggered &&
            now >= skill.GetReady(fighter.GetHaste()) &&
            Targets().Hold(skill.conditions, fighter, skill.range))
        {
            const Aims aims = FindAims(fighter, skill);
            if (!aims.empty())
            {
                Use(fighter, skill, aims);
            }
        }
    }
}

// The rules stand in order of preference: the first one that finds anybody decides, and the rest
// are not asked. An empty result means that none did, and callers then do without the use.
ServedFight::Aims ServedFight::FindAims(Fighter& fighter, const Skill& skill)
{
    for (const int rule : skill.rules)
    {
        // This rule yields a place instead of fighters, so Targets() isn't asked for it. Without
        // an opponent there is no middle, and the next rule has its turn.
        if (static_cast<Rule>(rule) == Rule::All_Team_Formation_Center)
        {
            if (const auto middle = FindMiddle(fighter))
            {
                return {*middle};
            }
            continue;
        }
        Aims aims;
        for (const Fighter* const found :
             Targets().Find(fighter, rule, skill.side, skill.range, skill.TargetCount))
        {
            aims.push_back({.fighter = found->id});
        }
        if (!aims.empty())
        {
            return aims;
        }
    }
    return {};
}

/// Of the team that he fights.
std::optional<FightTarget> ServedFight::FindMiddle(const Fighter& fighter) const
{
    const auto opponent = std::ranges::find(fighters, fighter.target, &Fighter::id);
    if (opponent == fighters.end())
    {
        return std::nullopt;
    }
    // Against a boss the place bears the player whose team it is; in a duel it is 0, and
    // Describe() then leaves it out.
    FightTarget middle{.uid = hasBoss ? opponent->uid : 0};
    float count = 0;
    for (const Fighter& other : fighters)
    {
        if (other.uid == opponent->uid && other.camp == opponent->camp && other.IsLiving())
        {
            middle.x += other.x;
            middle.z += other.z;
            ++count;
        }
    }
    // Living members at x = 2 and x = 6 give 8 / 2 = 4. If none lives the count is 0, and the 1
    // keeps the division defined.
    middle.x /= std::max(count, 1.0f);
    middle.z /= std::max(count, 1.0f);
    return middle;
}

// An aim at a fighter is told as his id, say 12; a place as [x, z], or as [x, z, uid] when it
// belongs to a player's team.
Json ServedFight::Describe(const Aims& aims)
{
    Json told = Json::Array();
    for (const FightTarget& aim : aims)
    {
        told.Append(aim.fighter != 0 ? Json(aim.fighter)
                    : aim.uid != 0   ? Json::Array({double(aim.x), double(aim.z), aim.uid})
                                     : Json::Array({double(aim.x), double(aim.z)}));
    }
    return told;
}

// A BuffSkill runs beside whatever the fighter does: he doesn't stand still for it, it doesn't
// occupy him, and its cause keeps cast 0, so BreakOff() doesn't reach it. Other skills get the
// next cast number, by which their waves can be stopped later.
void ServedFight::Use(Fighter& fighter, ServedSkill& skill, const Aims& aims)
{
    if (skill.type != SkillReleaseTypes::BuffSkill)
    {
        Stand(fighter);
    }
    Record({Release, fighter.id, skill.id, Describe(aims), 0});
    // The number of this use is kept in the cause, so that SendWave() can tell when the same skill
    // has been used again in the meantime.
    Cause cause{.caster = fighter.id, .use = ++skill.uses, .level = skill.level, .skill = skill.id};
    if (skill.type != SkillReleaseTypes::JobSkill)
    {
        skill.Spend(now, fighter.GetHaste());
    }
    if (skill.type != SkillReleaseTypes::BuffSkill)
    {
        cause.cast = ++fighter.cast;
        fighter.casting = skill.id;
        fighter.interrupted = 0;
        fighter.free = now + ToMilliseconds(skill.ActionDuration);
        fighter.hasToRest = true;
    }
    if (fighter.id == Boss)
    {
        // The value comes from the clock alone: at 12300 ms it is 123 % 100 = 23.
        Record({Gauge, Boss, now / StepTime % 100});
    }
    // The waves come later and hold on to this copy, so they don't depend on where the fighter
    // keeps his skills.
    const auto used = std::make_shared<const Skill>(skill);
    for (const FightTarget& aim : aims)
    {
        for (const int effect : ValueAt(used->StartEffect, 0))
        {
            StartEffect(cause, effect, aim);
        }
    }
    // A skill without a count still strikes once. Three waves with an interval of 0.5 give a
    // duration of 1.5 seconds, one interval for each.
    const int waves = std::max(skill.EffectCount, 1);
    const SkillTables::Ticks beat{.rule = SkillTables::Ticks::AtStartOfInterval,
                                  .count = waves,
                                  .duration = static_cast<float>(waves) * skill.EffectInterval};
    // Aims and wave number are shared pointers because they have to outlive this call and carry
    // over from wave to wave: LookAgain() may replace the aims, and the next wave goes on from the
    // new ones.
    Tick(now + ToMilliseconds(skill.SingDuration + skill.hitPoint), beat,
         [cause, used, current = std::make_shared<Aims>(aims), wave = std::make_shared<int>(0)](
             ServedFight& fight) { return fight.SendWave(cause, used, *current, (*wave)++); });
}

/// False: there will be no other.
bool ServedFight::SendWave(const Cause& cause, const SkillRef& skill, Aims& aims, int wave)
{
    Fighter* const caster = Find(cause.caster);
    const ServedSkill* const own = caster != nullptr ? caster->FindSkill(skill->id) : nullptr;
    // Wave 0 is exempt, so a newer use cuts off only what is left of an older one.
    const bool isRest = wave > 0 && own != nullptr && own->uses != cause.use; // of an earlier use
    // brokenOff holds the last cast number that was stopped, so this cast and all before it end,
    // while a later one with a higher number goes on.
    const bool isBrokenOff = own == nullptr || (cause.cast != 0 && cause.cast <= caster->brokenOff);
    // The order matters: without a caster own is null too, so he isn't dereferenced. LookAgain()
    // stands last because it changes the aims and tells clients, which must not happen for a wave
    // that doesn't come.
    if (isRest || isBrokenOff || !caster->IsLiving() || !LookAgain(*caster, *skill, aims, wave))
    {
        return false;
    }
    for (const FightTarget& aim : aims)
    {
        for (const auto* hits : {&skill->CommonEffect, &skill->WarheadDisEffect})
        {
            // Waves beyond the lists fall back to the first: with two lists, waves 0, 1, 2 take
            // places 0, 1, 0.
            const size_t place = static_cast<size_t>(wave) < hits->size() ? static_cast<size_t>(wave) : 0;
            for (const int effect : ValueAt(*hits, place))
            {
                StartEffect(cause, effect, aim);
            }
        }
    }
    return true;
}

/// Some skills choose anew before each wave. Who dashes strikes twice where he comes to first.
bool ServedFight::LookAgain(Fighter& caster, const Skill& skill, Aims& aims, int wave)
{
    constexpr int second = 1;
    // A dash range below 0 means that the skill doesn't dash; 0 still counts as a dash.
    const bool isDash = skill.dashRange >= 0;
    if (!skill.looksAgain && !isDash)
    {
        return true;
    }
    if (skill.looksAgain)
    {
        aims = FindAims(caster, skill);
    }
    else if (Fighter* const current = aims.empty() ? nullptr : Find(aims[0].fighter))
    {
        auto near = Targets().Find(caster, static_cast<int>(Rule::AnyOne), skill.side, -1, 0);
        // The distance is measured from the one struck last, not from the caster, so a dash can
        // lead further away with each wave.
        std::erase_if(near,
                      [&](const Fighter* one) {
                          return one == current ||
                                 std::hypot(one->x - current->x, one->z - current->z) > skill.dashRange;
                      });
        // With A as the first aim and B near him, wave 0 goes to B, wave 1 stays with B, and wave
        // 2 may go on to A or another near B. Where nobody else is near he stays with the current
        // one while that one lives; otherwise the aims are empty and the dash is over.
        const bool goesOn = wave != second && !near.empty();
        aims = goesOn                ? Aims{{.fighter = near[0]->id}}
               : current->IsLiving() ? Aims{{.fighter = current->id}}
                                     : Aims();
    }
    Record({ChangeTargets, caster.id, skill.id, Describe(aims)});
    return !aims.empty();
}

// Stops an action that is still going on and frees the fighter at once. Called again, it finds
// hasToRest false and tells nothing, so several hindrances in a row lead to one record.
void ServedFight::BreakOff(Fighter& fighter)
{
    if (fighter.hasToRest && now < fighter.free)
    {
        Record({StopAttack, fighter.id});
        // SendWave() compares with this number; without it the waves already planned would still
        // strike.
        fighter.brokenOff = fighter.cast;
    }
    fighter.hasToRest = false;
    // The minimum keeps a time that has already passed from being moved forward to now.
    fighter.free = std::min(fighter.free, now);
}

/// Only what can be interrupted, and some of that only by several.
void ServedFight::Interrupt(Fighter& fighter, bool isForced)
{
    // With interruptions at 3 the third one breaks the skill off; at 0 it takes a forced one.
    // Use() sets the count back to 0 with each new cast.
    const auto isLast = [&](const ServedSkill& skill)
    { return isForced || (skill.interruptions > 0 && fighter.interrupted >= skill.interruptions); };
    ++fighter.interrupted;
    const ServedSkill* const skill = fighter.FindSkill(fighter.casting);
    if (skill != nullptr && isLast(*skill))
    {
        BreakOff(fighter);
    }
}

// Their effects.

void ServedFight::StartEffect(const Cause& cause, int id, FightTarget aim)
{
    // The limit counts effects that wait for their delay as well. What comes beyond it is dropped
    // without a record.
    constexpr int mostRunning = 500;
    const SkillTables::Effect* const effect = tables.FindEffect(id);
    if (effect == nullptr || Find(cause.caster) == nullptr || running >= mostRunning)
    {
        return;
    }
    // The place is taken before any delay, so an area that is shown lies where the target stood
    // when the effect started, even if he walks on.
    if (const Fighter* const target = Find(aim.fighter))
    {
        aim.x = target->x;
        aim.z = target->z;
    }
    // Begin() counts it down again when the effect ends. Every path from here has to get there, or
    // the places under the limit would run out.
    ++running;
    const auto run = std::make_shared<Run>(Run{cause, *effect, aim});
    if (effect->isShown)
    {
        Show(*run, id);
    }
    if (effect->delay > 0)
    {
        Later(ToMilliseconds(effect->delay), [run](ServedFight& fight) { fight.Begin(run); });
    }
    else
    {
        Begin(run);
    }
}

/// By a buff, which the effect may give again, to several: that multiplies without end. Casts always have
/// room beside it.
void ServedFight::SetOff(const Cause& cause, int effect, int target)
{
    // Far below the 500 of StartEffect(): effects set off by buffs stop at 100, which leaves the
    // remaining 400 to casts. Likewise they may use only the first half of MostAtOnce.
    constexpr int mostRunning = 100;
    // A millisecond later instead of at once, so that a buff whose effect gives the same buff
    // again doesn't call itself deeper and deeper. The limits are looked at when it is due, not
    // when it is planned.
    Later(1,
          [=](ServedFight& fight)
          {
              if (fight.running < mostRunning && fight.atOnce < MostAtOnce / 2)
              {
                  fight.StartEffect(cause, effect, {.fighter = target});
              }
              else if (!std::exchange(fight.isCut, true))
              {
                  Engine::Log::Warning(Engine::Concat("skill effects multiply without end; from effect ",
                                                      effect, " on they are dropped"));
              }
          });
}

void ServedFight::Begin(const std::shared_ptr<Run>& run)
{
    // The run is shared by all that is planned for it, so its count of hits and isOver hold for
    // ticks and end alike. An effect that is over gives no end buffs, as Give() returns early, but
    // its place in running is still freed.
    const auto end = [run](ServedFight& fight)
    {
        fight.Give(*run, run->effect.endBuffs, false);
        --fight.running;
    };
    Give(*run, run->effect.startBuffs, false);
    if (!run->effect.tickBuffs.empty())
    {
        constexpr int frame = 20; // milliseconds: on the device each has one at most, until the effect ends
        SkillTables::Ticks ticks = run->effect.ticks;
        // An effect of 0.1 seconds gets 1 + 100 / 20 = 6 ticks at most, however many its table
        // asks for.
        ticks.count = std::min(ticks.count, 1 + ToMilliseconds(ticks.duration) / frame);
        Tick(now, ticks,
             [run](ServedFight& fight)
             {
                 fight.Give(*run, run->effect.tickBuffs, true);
                 return !run->isOver;
             });
    }
    AtEnd(run->effect.ticks.duration, end);
}

/// What lies on the ground. A single blow has its time to be seen, and all else ends with the fight at the
/// latest.
void ServedFight::Show(const Run& run, int effect)
{
    constexpr int untilSeen = 2000;
    const int id = ++lastArea;
    Record({ShowArea, id, effect, Json::Array({double(run.aim.x), double(run.aim.z)}), run.cause.skill,
            run.cause.caster});
    const int lasting = ToMilliseconds(run.effect.ticks.duration);
    // The set holds just the areas that have a duration; a single blow is hidden by its timer
    // alone.
    if (lasting > 0)
    {
        lastingAreas.insert(id);
    }
    // The area is shown before the delay is over, so the delay counts on top. With a delay of 0.5
    // seconds a single blow is hidden after 500 + 2000 = 2500 ms, one that lasts 3 seconds after
    // 3500.
    Later(ToMilliseconds(run.effect.delay) + (lasting > 0 ? lasting : untilSeen),
          [id](ServedFight& fight)
          {
              fight.lastingAreas.erase(id);
              fight.Record({HideArea, id});
          });
}

void ServedFight::Give(Run& run, const std::vector<int>& given, bool isTick)
{
    Fighter* const caster = Find(run.cause.caster);
    if (caster == nullptr || given.empty() || run.isOver || atOnce >= MostAtOnce)
    {
        return;
    }
    // Found once for all buffs of this turn. The number reached goes with each buff, because
    // Strike() needs it where damage is shared among the targets.
    const auto reached = Targets().FindReached(run.effect, *caster, run.aim);
    for (Fighter* const target : reached)
    {
        for (const int buff : given)
        {
            GiveBuff(run.cause, buff, *target, static_cast<int>(reached.size()));
        }
        // Counted for each one reached, not for each tick. With most = 3 and two in reach, the
        // first tick counts 2 and the second ends after its first target, who still gets all
        // buffs. A most of 0 sets no limit.
        if (isTick && ++run.times >= run.effect.most && run.effect.most != 0)
        {
            run.isOver = true;
            return;
        }
    }
}

// Buffs.

/// For one more of them, or of their rows.
bool ServedFight::HasRoom()
{
    // A refused call counts too. Callers therefore ask last, after all other checks, so that what
    // does nothing anyway uses up no room.
    return ++atOnce <= MostAtOnce;
}

void ServedFight::GiveBuff(const Cause& cause, int id, Fighter& carrier, int targets)
{
    constexpr int forOthers = 1;
    constexpr int forOwn = 2;
    constexpr size_t numbers = 4; // of its chance
    const SkillTables::Buff* const buff = tables.FindBuff(id);
    const Fighter* const caster = Find(cause.caster);
    if (buff == nullptr || caster == nullptr || !carrier.IsLiving() || buff->chance.size() < numbers ||
        !HasRoom())
    {
        return;
    }
    // Side 1 needs a carrier from the other camp, side 2 one from the caster's own; with any other
    // value the buff is for both.
    const bool isMeant = (buff->side != forOthers && buff->side != forOwn) ||
                         (caster->camp == carrier.camp) == (buff->side == forOwn);
    if (!isMeant)
    {
        return;
    }
    // Comes before the chance is drawn, so an invincible carrier shows as immune even when the
    // buff would have failed by chance.
    if (buff->kind == Debuff && carrier.Is(BuffEffectType::Invincible))
    {
        Record({Immune, carrier.id});
        return;
    }
    const float hit = buff->chance[2] == 1 ? caster->GetBattleValue(HeroAttributes::BuffHitChancePercent) : 0;
    const float resisted =
        buff->chance[3] == 1 ? carrier.GetBattleValue(HeroAttributes::BuffResistChancePercent) : 0;
    // A base of 0.4 with 0.05 for each further level gives 0.5 at level 3; a hit bonus of 0.1
    // makes it 0.6. The third and fourth column decide whether the caster's bonus and the
    // carrier's resistance count.
    const double share = buff->chance[0] + (cause.level - 1) * buff->chance[1] + hit - resisted;
    if (!chance.Draw(static_cast<float>(share)))
    {
        return;
    }
    const ServedBuff given{
        .id = id, .caster = cause.caster, .skill = cause.skill, .level = cause.level, .targets = targets};
    // Without a duration the buff isn't kept with the carrier, and nothing has to be ended later.
    if (buff->ticks.duration > 0)
    {
        Hold(given, *buff, carrier);
    }
    else
    {
        ApplyRows(carrier, given);
    }
}

/// One more of the same begins it anew.
void ServedFight::Hold(ServedBuff given, const SkillTables::Buff& buff, Fighter& carrier)
{
    // The same buff from another caster is a different one, and both are held side by side.
    const auto isSame = [&](const ServedBuff& other)
    { return other.id == given.id && other.caster == given.caster; };
    const auto known = std::ranges::find_if(carrier.buffs, isSame);
    bool isNew = true;
    if (known != carrier.buffs.end())
    {
        // A buff without layers can't be renewed: the one he has runs on to its own end.
        if (buff.layers == 0)
        {
            return;
        }
        // With a limit of 3, a second layer becomes a third and clients are told. At 3 it stays 3:
        // the time begins anew, but neither the end nor the start is recorded, as nothing changes
        // to look at. All this is read from the old buff before EndBuff() removes it and leaves
        // the iterator invalid.
        given.layers = std::min(known->layers + 1, buff.layers);
        isNew = given.layers != known->layers;
        EndBuff(carrier, known->number, isNew);
    }
    // A fresh number even for a renewed buff. Ticks and end of the old one are still due, but look
    // for the old number and find nothing; with the same number they would end the new one too
    // early.
    given.number = ++lastBuff;
    // One entry for each row of the table, at the same index; ApplyRow() and EndBuff() rely on
    // that.
    given.rows.resize(buff.rows.size());
    // Has to come before the new buff joins the list, or it could match its own rows and end
    // itself.
    EndBuffs(carrier,
             [&](const ServedBuff& other)
             {
                 const auto& rows = tables.FindBuff(other.id)->rows;
                 return Ends(other, InterruptBuffType::Interrupt_By_SameType) &&
                        std::ranges::any_of(
                            rows, [&](const Row& row)
                            { return std::ranges::find(buff.rows, TypeOf(row), TypeOf) != buff.rows.end(); });
             });
    // Only if the first tick comes at once. Otherwise ApplyRow() breaks him off when that tick is
    // due.
    const bool isAtOnce = buff.ticks.count > 0 && buff.ticks.GetNextTime() <= 0;
    if (isAtOnce && std::ranges::any_of(buff.rows, [&](const Row& row) { return Stops(carrier, row); }))
    {
        BreakOff(carrier); // before he is seen in it
    }
    carrier.buffs.push_back(given);
    if (isNew)
    {
        Record({BuffAdd, carrier.id, given.id, given.caster, given.layers, given.level});
    }
    const auto goOn = [id = carrier.id, number = given.number](ServedFight& fight)
    {
        Fighter* const one = fight.Find(id);
        const ServedBuff* const held = one != nullptr ? one->FindBuff(number) : nullptr;
        if (held != nullptr)
        {
            // Works on a copy, because the rows may dispel this very buff or use up a shield that
            // ends it, and the element in the list would be gone while still in use.
            fight.ApplyRows(*one, ServedBuff(*held));
        }
        return held != nullptr;
    };
    Tick(now, buff.ticks, goOn);
    const bool holds = std::ranges::any_of(buff.rows, [](const Row& row)
                                           { return FamilyOf(row) == BuffTypes::AbnormalType; });
    const float tenacity = holds ? carrier.GetBattleValue(HeroAttributes::TenacityPercent) : 0;
    // Tenacity shortens the whole buff if one row is a hindrance: 4 seconds at 0.25 become 3. The
    // ticks are planned for the full duration, but after the end goOn finds no buff and stops
    // them.
    AtEnd(buff.ticks.duration * (1 - tenacity),
          [id = carrier.id, number = given.number](ServedFight& fight)
          {
              if (Fighter* const one = fight.Find(id))
              {
                  fight.EndBuff(*one, number);
              }
          });
}

void ServedFight::ApplyRows(Fighter& carrier, const ServedBuff& buff)
{
    const SkillTables::Buff& record = *tables.FindBuff(buff.id);
    // Asked anew at each tick. While the conditions don't hold the buff stays, and just does
    // nothing.
    if (!Targets().Hold(record.conditions, carrier, -1))
    {
        return;
    }
    // A row can kill the carrier; those after it must not work on the fallen.
    for (size_t i = 0; i < record.rows.size() && carrier.IsLiving(); ++i)
    {
        if (IsKnown(record.rows[i]) && HasRoom())
        {
            ApplyRow(carrier, buff, record.rows[i], i);
        }
    }
}

void ServedFight::ApplyRow(Fighter& carrier, const ServedBuff& buff, const Row& row, size_t place)
{
    const BuffEffectType type = TypeOf(row);
    const bool isForced = type == BuffEffectType::SkillInterrupt_Force;
    switch (FamilyOf(row))
    {
    case BuffTypes::DirectType:
        if (IsDamage(type))
        {
            Strike(carrier, buff, row);
        }
        else if (type == BuffEffectType::SkillInterrupt || isForced)
        {
            Record({BuffEffect, carrier.id, buff.id, buff.caster, 0,
                    Json::Array({Json::Array({static_cast<int>(type)})})});
            Interrupt(carrier, isForced);
        }
        else
        {
            Dispel(carrier, row);
        }
        return;
    case BuffTypes::SpecialType:
        if (type == BuffEffectType::TriggerNewEffect)
        {
            const bool isOwn = ToInt(ValueAt(row, 2)) == 1;
            // Cast stays 0, so breaking off the original skill doesn't stop what its buff sets
            // off. With 1 in the third column the carrier himself counts as the caster, and camps
            // and values go by him.
            const Cause cause{
                .caster = isOwn ? carrier.id : buff.caster, .level = buff.level, .skill = buff.skill};
            SetOff(cause, ToInt(row[1]), carrier.id);
        }
        return;
    default:
        break;
    }
    // All others last as long as their buff.
    ServedBuff* const held = carrier.FindBuff(buff.number);
    // Ends here for a buff that was applied without being held: nothing would ever take its
    // lasting rows back.
    if (held == nullptr || Find(buff.caster) == nullptr)
    {
        return;
    }
    ServedBuff::Done& done = held->rows[place];
    // EndBuff() skips rows whose count is 0 and takes a state back as often as it was given here.
    ++done.times;
    if (type == BuffEffectType::Shield)
    {
        // A new shield replaces the old one, they don't add up.
        carrier.shield = GetValue(carrier, buff, row);
        carrier.shieldType = ToInt(row[6]);
        Record({ShieldValue, carrier.id, 0.0, double(carrier.shield), buff.caster, carrier.shieldType});
    }
    else if (type == BuffEffectType::Change_Atrributes)
    {
        done.value = GetValue(carrier, buff, row);
        ChangeValue(carrier, buff, row, done.value);
    }
    else if (FamilyOf(row) == BuffTypes::AbnormalType || FamilyOf(row) == BuffTypes::GainType)
    {
        // States are counted, not just set, so that one buff's end doesn't free the carrier from
        // another that still holds him.
        ++carrier.states[type];
        if (Stops(carrier, row))
        {
            BreakOff(carrier);
        }
    }
}

// The value may depend on both sides, the level and the layers. Callers make sure beforehand that
// the caster is still found.
float ServedFight::GetValue(Fighter& carrier, const ServedBuff& buff, const Row& row)
{
    return Client::RowValue<Fighter>{buff.level, row, Find(buff.caster), &carrier, buff.layers}.Get();
}

/// Whether such a row ends what he is doing.
bool ServedFight::Stops(const Fighter& carrier, const Row& row)
{
    const ServedSkill* const attack = carrier.GetAttack();
    const bool isAttack = attack != nullptr && attack->id == carrier.casting;
    const auto hindrance = TavGamePlay::GetHindrance(TypeOf(row));
    // What forbids casting leaves an ordinary attack alone; what forbids attacking ends either.
    return hindrance.attacks || (hindrance.casts && !isAttack);
}

// A number that is no longer held is ignored, which is what lets timers of removed buffs run out
// without harm to others.
void ServedFight::EndBuff(Fighter& carrier, int number, bool isTold)
{
    const ServedBuff* const found = carrier.FindBuff(number);
    if (found == nullptr)
    {
        return;
    }
    // Copied first, since removing it from the list invalidates the pointer, and its rows are
    // needed to undo their work.
    const ServedBuff buff = *found;
    std::erase_if(carrier.buffs, [number](const ServedBuff& other) { return other.number == number; });
    const auto& rows = tables.FindBuff(buff.id)->rows;
    for (size_t i = 0; i < rows.size(); ++i)
    {
        const BuffEffectType type = TypeOf(rows[i]);
        const auto state = carrier.states.find(type);
        // Its tick hasn't come or the row was skipped, so there is nothing to take back.
        if (buff.rows[i].times == 0)
        {
            continue;
        }
        if (type == BuffEffectType::Shield)
        {
            carrier.shield = 0;
        }
        else if (type == BuffEffectType::Change_Atrributes)
        {
            ChangeValue(carrier, buff, rows[i], -buff.rows[i].value);
        }
        else if (state != carrier.states.end() && (state->second -= buff.rows[i].times) <= 0)
        {
            // A state given three times, twice by this buff, stays at 1 and goes on; at 0 the
            // entry is removed.
            carrier.states.erase(state);
        }
    }
    if (isTold)
    {
        Record({BuffDelete, carrier.id, buff.id, buff.caster});
    }
}

bool ServedFight::Ends(const ServedBuff& buff, InterruptBuffType reason) const
{
    const auto& endings = tables.FindBuff(buff.id)->endings;
    return std::ranges::find(endings, static_cast<int>(reason)) != endings.end();
}

void ServedFight::EndBuffs(Fighter& carrier, const std::function<bool(const ServedBuff&)>& isMeant)
{
    // Numbers are collected first, because EndBuff() removes elements from the list that is being
    // walked through. The question is put once for each buff in list order, and Dispel() builds on
    // that.
    std::vector<int> meant;
    for (const ServedBuff& buff : carrier.buffs)
    {
        if (isMeant(buff))
        {
            meant.push_back(buff.number);
        }
    }
    std::ranges::for_each(meant, [&](int number) { EndBuff(carrier, number); });
}

void ServedFight::Dispel(Fighter& carrier, const Row& row)
{
    const BuffEffectType type = TypeOf(row);
    if (type == BuffEffectType::Dispel_Some_Buffs)
    {
        // The columns after the type are the ids of the buffs to remove.
        EndBuffs(carrier, [&](const ServedBuff& buff)
                 { return std::ranges::find(row.begin() + 1, row.end(), buff.id) != row.end(); });
    }
    else if (type >= BuffEffectType::Dispel_One_Buff && type <= BuffEffectType::Dispel_All_DeBuff)
    {
        const bool isAll =
            type == BuffEffectType::Dispel_All_Buff || type == BuffEffectType::Dispel_All_DeBuff;
        // Another place that rests on the order of the enum: the types from Dispel_One_DeBuff on
        // are aimed at debuffs.
        const int kind = type >= BuffEffectType::Dispel_One_DeBuff ? Debuff : 1;
        bool isFirst = true;
        EndBuffs(carrier,
                 [&](const ServedBuff& buff)
                 {
                     const SkillTables::Buff& record = *tables.FindBuff(buff.id);
                     // The exchange comes last, so a buff that doesn't fit doesn't use up the
                     // single one. New buffs are added at the back, so the one that was begun
                     // first goes.
                     return record.canBeDispelled && record.kind == kind &&
                            (isAll || std::exchange(isFirst, false));
                 });
    }
}

// Values.

void ServedFight::ChangeValue(Fighter& fighter, const ServedBuff& buff, const Row& row, float change)
{
    // A negative number would become a huge index, so it is raised to 0; one beyond the array
    // changes nothing.
    const auto attribute = static_cast<size_t>(std::max(ToInt(row[1]), 0));
    if (attribute < fighter.bonus.size())
    {
        const float before = fighter.GetMaxHP();
        fighter.bonus[attribute] += change;
        KeepShare(fighter, before, buff.id, buff.caster);
    }
}

/// Of his health, when he can have more or less than before.
void ServedFight::KeepShare(Fighter& fighter, float before, int buff, int from)
{
    const float after = fighter.GetMaxHP();
    if (before == after || !fighter.IsLiving())
    {
        return;
    }
    // At 500 of 1000, a new maximum of 1200 gives 600. At least 1 is left, so losing a bonus can't
    // kill.
    fighter.hp = std::max(std::round(fighter.hp / std::max(before, 1.0f) * after), 1.0f);
    Record({BuffEffect, fighter.id, buff, from, 0,
            Json::Array({Json::Array({static_cast<int>(BuffEffectType::Change_Atrributes),
                                      static_cast<int>(HeroAttributes::MaxHp), double(after),
                                      double(fighter.hp)})})});
}

/// What the living give to their whole side, or take from the other.
void ServedFight::GiveAuras()
{
    // Built from nothing at each call, so what a fallen giver gave disappears without being taken
    // back. The entries match the fighters by index.
    std::vector<Client::AttributeArray> auras(fighters.size());
    int from = 0;
    int last = 0;
    const auto add = [&](const Fighter& giver, const SkillTables::Effect& effect, int level, const Row& row)
    {
        const auto attribute = static_cast<size_t>(std::max(ToInt(ValueAt(row, 1)), 0));
        const bool isOfOthers = effect.side == static_cast<int>(Client::BattleSide::Enemy);
        for (size_t i = 0; i < fighters.size() && attribute < auras[i].size(); ++i)
        {
            const bool isMeant = (fighters[i].camp == giver.camp) != isOfOthers;
            // With 50 and 10 in the columns, level 3 gives 50 + 2 * 10 = 70. Auras of several
            // givers add up.
            auras[i][attribute] +=
                isMeant ? static_cast<float>(ValueAt(row, 2) + (level - 1) * ValueAt(row, 3)) : 0;
        }
    };
    for (const Fighter& giver : fighters)
    {
        for (const ServedSkill& skill : giver.skills)
        {
            const bool gives = giver.IsLiving() && skill.type == SkillReleaseTypes::AuraSkill;
            for (const int id : gives ? ValueAt(skill.CommonEffect, 0) : std::vector<int>())
            {
                const SkillTables::Effect* const effect = tables.FindEffect(id);
                for (const int buff : effect != nullptr ? effect->GetBuffs() : std::vector<int>())
                {
                    const SkillTables::Buff* const record = tables.FindBuff(buff);
                    for (const Row& row : record != nullptr ? record->rows : std::vector<Row>())
                    {
                        add(giver, *effect, skill.level, row);
                        // Only the last giver and buff are remembered: KeepShare() names one
                        // source, though the change may come from several.
                        from = giver.id;
                        last = buff;
                    }
                }
            }
        }
    }
    // The sums are complete before anybody gets his, so no fighter's health is adjusted to a
    // half-finished total.
    for (size_t i = 0; i < fighters.size(); ++i)
    {
        const float before = fighters[i].GetMaxHP();
        fighters[i].aura = auras[i];
        KeepShare(fighters[i], before, last, from);
    }
}

// Health.

void ServedFight::Strike(Fighter& carrier, const ServedBuff& buff, const Row& row)
{
    using School = DamageKind::School;
    constexpr size_t isShared = 5;
    constexpr size_t healsCaster = 7;
    Fighter* const caster = Find(buff.caster);
    if (caster == nullptr)
    {
        return;
    }
    const BuffEffectType type = TypeOf(row);
    const DamageKind& kind = DamageKind::Find(type);
    // A hit chance of 0.95 against a dodge of 0.2 leaves 0.75; the clamp catches sums below 0 or
    // above 1.
    const auto draw = [&](HeroAttributes own, HeroAttributes others) {
        return chance.Draw(
            std::clamp(caster->GetBattleValue(own) - carrier.GetBattleValue(others), 0.0f, 1.0f));
    };
    // Happens before the hit is drawn, so a single blow ends such buffs even if it misses.
    if (kind.school != School::Heal && !kind.isReducedAsArea && type != BuffEffectType::AOE_Holy_Damage)
    {
        EndBuffs(carrier, [&](const ServedBuff& other)
                 { return Ends(other, InterruptBuffType::Interrupt_By_Single_Damage); });
    }
    // Heals can't miss, but may still be critical below.
    if (kind.school != School::Heal &&
        !draw(HeroAttributes::HitChancePercent, HeroAttributes::DodgeChancePercent))
    {
        Hurt(buff.caster, buff.id, carrier, type, 0, DamageResultTypes::Miss);
        return;
    }
    const bool isPhysical = kind.school == School::Physical;
    const bool isCritical =
        draw(HeroAttributes::CriticalChancePercent, HeroAttributes::ResistCriticalChancePercent);
    // A critical blow can't be blocked, and the chance isn't drawn then. The order and number of
    // draws decide how a fight from one seed goes, so moving a draw changes every later one.
    const bool isBlocked =
        isPhysical && !isCritical && chance.Draw(carrier.GetBattleValue(HeroAttributes::BlockChancePercent));
    TavGamePlay::Hit hit{.value = GetValue(carrier, buff, row),
                         .growth = kind.school != School::Heal ? GetWeight() : 1,
                         .layers = buff.layers,
                         .targets = ToInt(ValueAt(row, isShared)) == 1 ? buff.targets : 1,
                         .critical =
                             isCritical ? caster->GetBattleValue(HeroAttributes::CriticalEffectPercent) : 1,
                         .defenceFactor = isPhysical ? armourFactor : resistanceFactor,
                         .blocked = isBlocked ? carrier.GetBattleValue(HeroAttributes::BlockDamage) : 0};
    hit.Take(kind, *caster, carrier);
    const float damage = TavGamePlay::CalculateHit(kind, hit);
    // The caster heals by the calculated damage, before a shield or low health cuts it down: 101
    // at a share of 0.2 gives 20.2, rounded up to 21. Minus makes Hurt() add it.
    if (const auto share = static_cast<float>(ValueAt(row, healsCaster)); share > 0 && caster->IsLiving())
    {
        Hurt(buff.caster, buff.id, *caster, BuffEffectType::Single_Increase_HP, -std::ceil(damage * share));
    }
    Hurt(buff.caster, buff.id, carrier, type, damage,
         isCritical  ? DamageResultTypes::Critical
         : isBlocked ? DamageResultTypes::Block
                     : DamageResultTypes::Normal);
}

/// Two teams that heal and shield themselves well would never end it. So blows weigh more and more from the
/// middle of a duel on.
float ServedFight::GetWeight() const
{
    // For a duration of 180000 ms the growth starts at 90000 and doubles every 15000: 2 at 105000,
    // 4 at 120000, 64 at the end. StepTime as the least keeps a very short duration from dividing
    // by 0.
    const int start = duration / 2;
    const auto untilTwice = static_cast<float>(std::max(duration / 12, StepTime));
    return hasBoss ? 1 : std::exp2(static_cast<float>(std::max(now - start, 0)) / untilTwice);
}

/// Less than 0 heals.
void ServedFight::Hurt(int from, int buff, Fighter& target, BuffEffectType kind, float damage,
                       DamageResultTypes result)
{
    const float least = target.Is(BuffEffectType::NotDie) ? 1.0f : 0.0f;
    const float left = damage > 0 ? damage - Absorb(from, target, kind, damage) : damage;
    // With 30 health, a shield of 50 and damage of 70, 20 gets through and 10 is left. The upper
    // bound is raised to the lower one if need be, as std::clamp needs them in order.
    target.hp = std::clamp(target.hp - left, least, std::max(target.GetMaxHP(), least));
    Json rows = Json::Array();
    // The list stays empty when the shield took everything; a miss, with damage 0, is still told
    // with its result.
    if (damage == 0 || left != 0)
    {
        rows.Append(
            Json::Array({static_cast<int>(kind), static_cast<int>(result), double(left), double(target.hp)}));
    }
    Record({BuffEffect, target.id, buff, from, 0, rows});
    if (!target.IsLiving())
    {
        Fall(target);
    }
}

/// What his shield takes of it.
float ServedFight::Absorb(int from, Fighter& target, BuffEffectType kind, float damage)
{
    constexpr int againstSpells = 2;
    const bool isSpell =
        kind == BuffEffectType::Single_Spell_Damage || kind == BuffEffectType::AOE_Spell_Damage;
    // A shield of type 2 lets through whatever isn't a spell; the others take any kind.
    if (target.shield <= 0 || (target.shieldType == againstSpells && !isSpell))
    {
        return 0;
    }
    const float taken = std::min(target.shield, damage);
    target.shield -= taken;
    // Told before the buffs end, so clients see the shield reach 0 first and the buff go
    // afterwards.
    Record({ShieldValue, target.id, double(taken), double(target.shield), from, target.shieldType});
    if (target.shield <= 0)
    {
        EndBuffs(target, [&](const ServedBuff& other)
                 { return Ends(other, InterruptBuffType::Interrupt_By_Shield_Zero); });
    }
    return taken;
}

} // namespace Tools
