/*
 * Holds a fighter against a list of rules and reports breaches through FightWatch::Tell. Check
 * begins a new Past when he is new, dies or rises, sums the effect rows of his buffs into Rows,
 * and passes both to small functions that compare them with the counters, attributes and shields
 * the game keeps itself. Rules about time, such as idleness or a cool-down that stands still,
 * count frames or seconds in Past, so they rely on one call per fighter and frame. The entries in
 * pasts stay until Forget empties them.
 */
#include "engine/core/Precompiled.h" // not as it is precompiled: private members are open here

#include "client/actors/ActorShow.h"
#include "client/actors/body/ForcedMotion.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/mind/ClientActor.h"
#include "client/actors/special/StratagemActor.h"
#include "client/actors/special/ThiefActor.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BossCircle.h"
#include "client/battle/Fighters.h"
#include "client/config/GlobalSetting.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/records/SkillRecords.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/SingleBuff.h"
#include "engine/animation/Animator.h"
#include "engine/input/Input.h"
#include "engine/scene/Node.h"
#include "tools/watch/FighterRules.h"
#include "tools/watch/FightWatch.h"

namespace Tools
{

using namespace TavGamePlay;
using Client::Services;
using Client::SkillReleaseTypes;
using Type = Client::BuffEffectType;
using Busy = Actor::InCheckPointBattleState;

namespace
{

// Turns seconds into frames for the counts in Past: 0.3 s are 15 frames, 2 s are 100, 12 s are
// 600. With another rate these limits would mean other times.
constexpr int FrameRate = 50; // the driver's

/// What earlier frames have shown of a fighter.
struct Past
{
    Actor::States life{};
    float dyingSince = 0;
    float idleSince = 0;
    Engine::Vector3 idleAt;
    float rest = 0; // of the running interval between two attacks
    float standsSince = 0;
    Engine::Vector3 standsAt;
    int framesWithoutHealth = 0;
    bool hasLastingAttributes = false;
    std::map<int, double> greatest;    // of each attribute: adding and taking again is as exact as that
    std::map<int, int> framesStanding; // of the cool-down, by skill
    std::map<int, int> framesReady;    // by skill
};

std::map<int, Past> pasts; // by fighter

// Writes the values with spaces between them after the fighter's id, then the ItemIDs of the buffs
// he holds: Report("rage", actor, 120) gives "fighter 7: 120; buffs 31 32". It reads the buff
// manager without a test, so whoever is checked must have one.
template <class... Values> void Report(const std::string& kind, const Actor& actor, const Values&... values)
{
    std::ostringstream text;
    text << "fighter " << actor.ActorId << ':';
    ((text << ' ' << values), ...);
    text << "; buffs";
    for (const auto& [key, buff] : actor.GetBuffManager()->GetAllBuffs())
    {
        text << ' ' << buff->Item->ItemID;
    }
    FightWatch::Tell(kind, text.str());
}

/// What a row holds back while it lasts.
struct Hold
{
    Type type;
    bool attack, move, cast;
};
// CheckStates multiplies the flags by the number of running rows of a type. One Stun and two
// Silence rows make 1 for attack, 1 for move and 3 for cast. A type that starts to hold fighters
// back needs an entry here, or its counter will seem too high.
constexpr Hold Holds[] = {
    {Type::Stun, true, true, true},      {Type::Sheep, true, true, true},
    {Type::Sleep, true, true, true},     {Type::StrikeToFly, true, true, true},
    {Type::SoarInAir, true, true, true}, {Type::ForceStun, true, true, true},
    {Type::Freeze, true, true, true},    {Type::Immobile, true, true, true},
    {Type::Petrify, true, true, true},   {Type::Wind, true, true, true},
    {Type::Blind, true, false, false},   {Type::Disarm, true, false, false},
    {Type::Fetter, true, true, false},   {Type::Silence, false, false, true},
    {Type::Charm, false, false, true},
};

/// What the rows that last now add up to.
struct Rows
{
    std::map<Type, int> counts;
    std::map<int, double> attributes;
    double reboundPart = 0, reboundValue = 0, transferred = 0;
    int filtersActive = 0, filtersPassive = 0;

    explicit Rows(const BuffManager& manager)
    {
        for (const auto& [key, buff] : manager.GetAllBuffs())
        {
            // The two lists run in parallel, the i-th entry of applied belonging to the i-th
            // effect row; the smaller size keeps the index inside both.
            for (size_t i = 0; i < std::min(buff->applied.size(), buff->Item->Effects.size()); ++i)
            {
                if (buff->applied[i].times > 0)
                {
                    Add(buff->Item->Effects[i], buff->applied[i].times, buff->applied[i].value);
                }
            }
            // These changes are kept apart from the rows but end up in the same attributes, so
            // without them CheckAttributes would find a difference.
            for (const auto& changes : buff->changesByHeroNum)
            {
                for (const auto& [attribute, value] : changes)
                {
                    attributes[static_cast<int>(attribute)] += value;
                }
            }
        }
    }
    int Count(Type type) const { return counts.contains(type) ? counts.at(type) : 0; }

private:
    // The first number of a row is its type, the second says which attribute or which kind is
    // meant. A row too short for its type makes at() throw.
    void Add(const std::vector<double>& row, int times, double value)
    {
        const auto type = static_cast<Type>(row.at(0));
        counts[type] += times;
        switch (type)
        {
        case Type::Change_Atrributes:
            attributes[static_cast<int>(row.at(1))] += value;
            break;
        case Type::Damage_Rebounce:
            (row.at(1) == 1 ? reboundPart : reboundValue) += value;
            break;
        // The row's own number is taken here, not the value kept when it was applied.
        case Type::Damage_Transfer:
            transferred += row.at(1);
            break;
        case Type::Filter_Skill_By_Type:
            (row.at(1) == 1 ? filtersActive : filtersPassive) += times;
            break;
        default:
            break;
        }
    }
};

/// States and counters are what the lasting rows make them: none too few, none left behind.
void CheckStates(const Actor& actor, const BuffManager& manager, const Rows& rows)
{
    int attack = 0, move = 0, cast = 0;
    for (const Hold& hold : Holds)
    {
        const int count = rows.Count(hold.type);
        attack += hold.attack * count;
        move += hold.move * count;
        cast += hold.cast * count;
    }
    const int frozen = rows.Count(Type::Freeze) + rows.Count(Type::Immobile) + rows.Count(Type::Petrify);
    const BuffCounters& counters = manager.GetCounters();
    // Name, what the game has counted, what the rows call for. Wind stands behind several entries
    // at once: the three holds, both immunities and the spinning. The last entry is a flag, so it
    // is held against cast > 0 and not against the sum.
    const std::tuple<const char*, int, int> pairs[] = {
        {"held from attacks", counters.CanNotAttack_Counter, attack},
        {"held from moving", counters.CanNotMove_Counter, move},
        {"held from skills", counters.CanNotCast_Counter, cast},
        {"frozen", counters.Freeze_Counter, frozen},
        {"invincible", counters.Invincible_Counter, rows.Count(Type::Invincible)},
        {"undying", counters.NotDie_Counter, rows.Count(Type::NotDie)},
        {"charmed", counters.BeCharmed_Counter, rows.Count(Type::Charm)},
        {"immune to effects", counters.Immune_All_Effect_Counter, rows.Count(Type::Wind)},
        {"immune to buffs", counters.Immune_All_Buff_Counter, rows.Count(Type::Wind)},
        {"active skills filtered", counters.Filter_Initiative_Skill_Counter, rows.filtersActive},
        {"passive skills filtered", counters.Filter_Passivity_Skill_Counter, rows.filtersPassive},
        {"circling", counters.Moving_Around_Target_Counter, rows.Count(Type::NPC_Move_Buff)},
        {"spinning", actor.forcedMotion->sources, rows.Count(Type::Wind)},
        {"silence shown", actor.CanNotCastSkill, cast > 0},
    };
    for (const auto& [name, is, wanted] : pairs)
    {
        if (is != wanted)
        {
            Report(std::string("state: ") + name, actor, is, "by the running buffs", wanted);
        }
    }
    // With no buff held these four lists must be empty. While one is held, entries in them may be
    // its own, so nothing is said.
    if (manager.GetAllBuffs().empty() &&
        !(manager.LockedEffects.IsEmpty() && manager.AbnormalBuffs.IsEmpty() &&
          manager.CanImmuneBuffs.IsEmpty() && manager.CanImmuneBuffIds.IsEmpty()))
    {
        Report("state: left behind", actor, "a state or an immunity without a buff");
    }
}

// The index in BattleAttributes is the attribute's number in the rows. An attribute that no row
// changes is expected at 0.
void CheckAttributes(const Actor& actor, const Rows& rows, Past& past)
{
    const auto& attributes = actor.Hero->BattleAttributes;
    past.hasLastingAttributes |= rows.Count(Type::Change_Attributes_By_HP) > 0; // these stay, as they should
    for (int i = 0; i < static_cast<int>(attributes.size()); ++i)
    {
        const double is = attributes[i];
        const double wanted = rows.attributes.contains(i) ? rows.attributes.at(i) : 0;
        double& greatest = past.greatest[i];
        // The margin grows with the greatest amount seen so far: with 20000 it is 0.001 + 0.2 =
        // 0.201, with 0 just 0.001.
        greatest = std::max({greatest, std::abs(is), std::abs(wanted)});
        // The comparison is negated so that a NaN, for which <= is false, is reported too.
        if (!past.hasLastingAttributes && !(std::abs(is - wanted) <= 1e-3 + 1e-5 * greatest))
        {
            Report("attribute", actor, "number", i, "is changed by", is, "by the running buffs", wanted);
        }
    }
}

/// What rows leave with their carrier goes with them.
void CheckRemains(const Actor& actor, const BuffManager& manager, const Rows& rows)
{
    const auto& hero = *actor.Hero;
    const auto& reactions = manager.GetReactions();
    const std::tuple<const char*, bool, Type> remains[] = {
        {"shield", hero.ShieldData.ShieldValue != 0, Type::Shield},
        {"counting shield", hero.CountShieldData.ShieldValue != 0, Type::Shield_For_Count},
        {"clicked shield", hero.ClickShieldData.ShieldValue != 0, Type::Shield_For_Click},
        {"button of a clicked shield", static_cast<bool>(actor.show->clickButton), Type::Shield_For_Click},
        {"healing shield", hero.ShieldSuckCureData.ShieldValue != 0, Type::Shield_For_Suck_Cure},
        {"shared damage", hero.DamageShare.PercentValue != 0, Type::Damage_Share},
        {"damage link", !reactions.implicationLinks.empty(), Type::ImplicationDamageLink},
        {"average damage link", reactions.averageLinkBuffKey != -1, Type::AverageDamageLink},
        {"rebounding buff", !reactions.reboundBuffKeys.empty(), Type::ReboundBuff},
        {"buff of attacks", !reactions.extraAttackBuffKeys.empty(), Type::ExtraAttackBuff},
        {"changed formula", !reactions.changeFormulaAttrs.empty(), Type::Change_Formula_Attr_By_Buff_Type},
    };
    for (const auto& [name, isThere, type] : remains)
    {
        // One way only: a row may run on after its shield is used up, but nothing may be there
        // without its row.
        if (isThere && rows.Count(type) == 0)
        {
            Report(std::string("left behind: ") + name, actor, "no running buff gives it");
        }
    }
    if (std::abs(hero.DamageRebouncePercent - rows.reboundPart) > 1e-3 ||
        std::abs(hero.DamageRebounceValue - rows.reboundValue) > 1e-2 ||
        std::abs(hero.DamageTransferPercent - rows.transferred) > 1e-3)
    {
        Report("rebounding or transferred damage", actor, "is not what the running buffs give");
    }
}

void CheckBuffs(const Actor& actor, const BuffManager& manager)
{
    for (const auto& [key, buff] : manager.GetAllBuffs())
    {
        if (!buff->IsLive())
        {
            Report("a buff that has ended is still held", actor, buff->Item->ItemID);
        }
        // A MaxLayers of 0 or less counts as 1, so such a buff must have exactly one layer.
        if (buff->GetLayerCount() < 1 || buff->GetLayerCount() > std::max(buff->Item->MaxLayers, 1))
        {
            Report("layers of a buff", actor, buff->Item->ItemID, "has", buff->GetLayerCount());
        }
    }
}

void CheckHealth(const Actor& actor, Past& past)
{
    auto& hero = *actor.Hero;
    const float most = hero.GetMaxHP();
    const bool hasNewMost = hero.oldMaxHP != most; // the health follows on the next frame
    // Up to half a point over the maximum is let through: of 1000, 1000.4 passes and 1001 is
    // reported. In a frame where the maximum has changed the upper limit is left out.
    if (!std::isfinite(hero.hp) || !std::isfinite(most) || hero.hp < 0 ||
        (!hasNewMost && hero.hp > std::max(most, 0.0F) + 0.5F))
    {
        Report("health", actor, hero.hp, "of", most);
    }
    // Counts frames in a row; a single frame with health, or with a maximum of 0, starts it over.
    past.framesWithoutHealth =
        !actor.IsDead() && hero.GetHP() <= 0 && most > 0 ? past.framesWithoutHealth + 1 : 0;
    // More than 15 frames, so the blow that empties his health has time to become his death.
    if (past.framesWithoutHealth > 0.3 * FrameRate)
    {
        Report("alive without health", actor, hero.hp, "of", most);
    }
    if (hero.CKLValue < 0 ||
        hero.CKLValue > std::max(TavAux::GlobalSetting::GetValueByName("MaxCKLValue"), 0.0F))
    {
        Report("rage", actor, hero.CKLValue);
    }
}

void CheckDead(const Actor& actor, float dyingFor)
{
    if (actor.battleState != Busy::None || actor.CurrentSkillBehaviour)
    {
        Report("the dead act", actor, "state", static_cast<int>(actor.battleState));
    }
    if (dyingFor > 20)
    {
        Report("dies without an end", actor, "for", dyingFor, "s");
    }
}

void CheckSkills(const Actor& actor, const BuffManager& manager, bool isFighting, Past& past)
{
    const bool isFree = !manager.CanNotCast() && !manager.CanNotAttack();
    for (const auto& [id, skill] : actor.GetActorSkillManager()->GetAllSkills())
    {
        const auto type = skill->Item->ReleaseType;
        const bool hasCoolDown = type != SkillReleaseTypes::None && type != SkillReleaseTypes::JobSkill &&
                                 type != SkillReleaseTypes::AuraSkill;
        if (skill->ReleaseCount < 0 || skill->ReleaseCount > skill->Item->ReleaseCount)
        {
            Report("charges of a skill", actor, id, "has", skill->ReleaseCount);
        }
        if (!(skill->LeftCD >= 0))
        {
            Report("cool-down", actor, "skill", id, "has", skill->LeftCD, "s left");
        }
        int& standing = past.framesStanding[id];
        // Not ready and not ticking means that nothing brings the cool-down forward. The report
        // comes with the 101st such frame in a row.
        standing = isFighting && hasCoolDown && !skill->IsReady && !skill->isTicking ? standing + 1 : 0;
        if (standing > 2 * FrameRate)
        {
            Report("a cool-down stands still", actor, "skill", id, "has", skill->LeftCD, "s left");
        }
        // A running skill of the same or higher priority holds this one back, so waiting is right
        // then.
        const bool isOutdone = actor.IsTurnedOn(Busy::SkillAttacking) && actor.CurrentSkill &&
                               actor.CurrentSkill->Item->Priority >= skill->Item->Priority;
        const bool canPerform = skill->Item->SkillAction.empty() ||
                                actor.GetActorSkillManager()->GetSkillBehaviours(id) != nullptr;
        const bool isWaiting =
            isFighting && isFree && canPerform && !isOutdone && skill->IsReady && !skill->isTicking;
        int& ready = past.framesReady[id];
        // Just this release type is expected to cast by itself. 600 frames of waiting are borne,
        // the next is reported.
        ready = type == SkillReleaseTypes::ImmediatePassiveSkill && isWaiting ? ready + 1 : 0;
        if (ready > 12 * FrameRate)
        {
            Report("a skill that casts itself waits", actor, "skill", id);
        }
    }
}

// An excuse moves idleSince to now, so the time measured is one unbroken stretch in which he could
// have attacked and did not.
void CheckIdleness(const Actor& actor, const BuffManager& manager, bool isFighting, bool hasBegun, float now,
                   Past& past)
{
    const auto& foes = Services::battle->fighters.GetCamp(actor.Side, Client::BattleSide::Enemy);
    const bool hasFoe =
        std::ranges::any_of(foes, [](const auto& foe) { return IsLiving(foe) && foe->life.canBeAttack; });
    const bool canAttack = isFighting && hasFoe && !manager.CanNotAttack() &&
                           actor.ActorType != ActorType::Trap && actor.ActorType != ActorType::None &&
                           actor.GetActorSkillManager()->GetJobSkill();
    const float interval = actor.Hero->GetAttackInterval();
    const auto place = actor.GetNode().GetPosition();
    // idleAt is renewed with idleSince and not in between, so slow steps add up: ten of 0.11 in
    // one direction pass 1 and count as getting on.
    const bool getsOn = glm::distance(place, past.idleAt) > 1; // on the way to somebody
    // Hits that stun for an instant, or pull him, make him begin his rest anew.
    const bool isShaken = actor.intervalTime < past.rest && past.rest < interval - 0.05f;
    // Kept after isShaken has used the earlier value. With an interval of 1.5, a fall from 0.8 to
    // 0 is a broken rest, while a fall from 1.48 is a rest that came to its end, as 1.48 is not
    // below 1.45.
    past.rest = actor.intervalTime;
    // While a finger leads the team, most strike no blow, also where it is led against a wall.
    const bool isLed = actor.IsTurnedOn(Busy::MovingAroundTarget) && Engine::Input::GetTouchCount() > 0;
    const auto* const walker = dynamic_cast<const ClientActor*>(&actor); // a team's soul is none
    const bool isPushed = walker != nullptr && walker->push.has_value();
    if (!canAttack || interval > 3 || actor.Hero->GetMoveSpeed() <= 0 || getsOn || isPushed || isShaken ||
        isLed || hasBegun || actor.IsTurnedOn(Busy::NormalAttacking | Busy::SkillAttacking))
    {
        // With an interval of 1.5 the report comes after 9.5 s without an excuse. Intervals over 3
        // never get there, as they count as an excuse themselves.
        past.idleSince = now;
        past.idleAt = place;
    }
    else if (now - past.idleSince > 8 + interval)
    {
        const auto* target = actor.GetDefaultAttackTarget();
        Report("idle", actor, "state", static_cast<int>(actor.battleState), "at", place.x, place.z, "target",
               target != nullptr ? target->ActorId : 0, "at",
               target != nullptr ? target->GetNode().GetPosition().x : 0,
               target != nullptr ? target->GetNode().GetPosition().z : 0);
    }
}

/// His legs go with him.
void CheckLegs(const Actor& actor, const BuffManager& manager, bool isFighting, float now, Past& past)
{
    // The Speed given to the animator is compared with the real way: legs that run while the node
    // stays within 0.01 of standsAt for over 5 s are reported. Held, attacking and casting
    // fighters are excused.
    const auto* animator = actor.ActorAnimator();
    const bool runs = isFighting && animator != nullptr && animator->GetFloat("Speed") > 0;
    const auto place = actor.GetNode().GetPosition();
    if (!runs || manager.CanNotMove() || glm::distance(place, past.standsAt) > 0.01f ||
        actor.IsTurnedOn(Busy::NormalAttacking | Busy::SkillAttacking))
    {
        past.standsSince = now;
        past.standsAt = place;
    }
    else if (now - past.standsSince > 5) // a finger may hold him against a wall for some time
    {
        Report("runs on the spot", actor, "state", static_cast<int>(actor.battleState));
    }
}

void CheckPlace(const Actor& actor, bool isFighting)
{
    const auto place = actor.GetNode().GetPosition();
    const auto* team = Services::battle->circle.Centre.Get();
    // Measured from the battle circle's centre; without one it is 0 and the range below holds by
    // itself.
    const float height = team != nullptr ? place.y - team->GetPosition().y : 0;
    // A NaN or an infinity in one coordinate makes the sum non-finite, so one test does for three.
    if (!std::isfinite(place.x + place.y + place.z) || (isFighting && (height < -1 || height > 8)))
    {
        Report("place", actor, place.x, place.y, place.z);
    }
}

} // namespace

void FighterRules::Forget()
{
    pasts.clear();
}

void FighterRules::Check(const Actor& actor, bool hasBegun)
{
    const float now = Services::battle->GetClock().used;
    // Must be asked before the next line, whose operator[] creates the entry.
    const bool isNew = !pasts.contains(actor.ActorId);
    Past& past = pasts[actor.ActorId];
    const auto life = actor.GetState();
    // A first sight, a step across the line between living and dead in either direction, or the
    // start of dying begins a new Past.
    if (isNew || actor.IsDead() != (past.life == Actor::States::Dying || past.life == Actor::States::Dead) ||
        (life == Actor::States::Dying && past.life != life))
    {
        // Fields not named here return to their defaults, so the frame counts, the greatest
        // amounts and the lasting attributes are forgotten as well.
        past = {.life = life, .dyingSince = now, .idleSince = now, .standsSince = now};
    }
    past.life = life;
    CheckHealth(actor, past);
    const bool isWalker = dynamic_cast<const StratagemActor*>(&actor) != nullptr;
    if (dynamic_cast<const ThiefActor*>(&actor) != nullptr || (isWalker && actor.IsDead()))
    {
        return; // who only goes his way has no use for the orders that his skills ask for
    }
    const BuffManager& manager = *actor.GetBuffManager();
    if (life != Actor::States::None)
    {
        const Rows rows(manager);
        CheckBuffs(actor, manager);
        CheckStates(actor, manager, rows);
        CheckAttributes(actor, rows, past);
        CheckRemains(actor, manager, rows);
    }
    if (actor.IsDead())
    {
        // dyingSince was set when dying began; once he is past that state 0 is passed, and the
        // limit of 20 s can't be reached.
        CheckDead(actor, life == Actor::States::Dying ? now - past.dyingSince : 0);
        return;
    }
    const bool isFighting = life == Actor::States::InCheckPointBattle && !isWalker &&
                            Services::battle->phase.GetState() == BattleStates::CheckPointBattle;
    // These are called outside a fight too, with isFighting false, because that is what sets their
    // counts and times back.
    CheckSkills(actor, manager, isFighting, past);
    CheckIdleness(actor, manager, isFighting, hasBegun, now, past);
    CheckLegs(actor, manager, isFighting, now, past);
    CheckPlace(actor, isFighting);
}

} // namespace Tools
