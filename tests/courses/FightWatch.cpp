/*
 * Turns a battle into lines of text for a Course, by two paths. News reaches Hear at once through
 * a fighter's Ear; other changes are found by Look, which compares a fighter with what its record
 * held at the last look. Both paths share subject and now, so news that comes between two looks
 * bears the time of the earlier one. Meet makes record and Ear, whether an actor is first noticed
 * by its news or in the battle's list. Begin sets a new heading and takes the present places as
 * those to compare with.
 */
#include "tests/courses/FightWatch.h"
#include "client/actors/ActorNews.h"
#include "client/actors/ComponentLocator.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BossCircle.h"
#include "client/battle/Fighters.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/records/SkillRecords.h"
#include "client/render/looks/LumoMaterialConsole.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/SingleBuff.h"
#include "engine/animation/Animator.h"
#include "engine/core/Text.h"

namespace Testing
{

using Client::Services;
using TavGamePlay::Actor;
namespace News = TavGamePlay::News;

namespace
{

std::string NameOf(Actor::States state)
{
    // Indexed by the enum's value, so the order here has to follow Actor::States; a state added
    // there needs its word at the same position.
    constexpr const char* names[] = {"gone",     "born",  "waiting", "walking",
                                     "fighting", "dying", "dead",    "posing"};
    return names[static_cast<int>(state)];
}

std::string NameOf(TavGamePlay::DamageResultTypes result)
{
    // The leading space lets Hear put the word right behind the number: "hit for 120" and "
    // critical" give "hit for 120 critical".
    constexpr const char* names[] = {"",          "",        " missed", " blocked",
                                     " critical", " immune", " immune", " immune"};
    return names[static_cast<int>(result)];
}

// The index is the value of a HeroAttributes. Position 0 is a filler, as the loops in LookAt and
// TellChanges start at 1; the 37 entries have to match the 37 numbers of a Fighter.
const char* const attributes[] = {"",
                                  "attack damage",
                                  "ability power",
                                  "armour",
                                  "resistance",
                                  "health",
                                  "attack damage %",
                                  "ability power %",
                                  "armour %",
                                  "resistance %",
                                  "health %",
                                  "physical reduction",
                                  "spell reduction",
                                  "hit chance",
                                  "dodge chance",
                                  "block chance",
                                  "block",
                                  "critical chance",
                                  "critical resistance",
                                  "critical effect",
                                  "attack interval %",
                                  "reduction",
                                  "area reduction",
                                  "damage %",
                                  "healing %",
                                  "being healed %",
                                  "physical piercing",
                                  "spell piercing",
                                  "physical life stealing",
                                  "spell life stealing",
                                  "hatred",
                                  "cool-down %",
                                  "tenacity",
                                  "range",
                                  "speed",
                                  "buff chance",
                                  "buff resistance"};

/// The colour or stuff that he is made of; nothing for his own.
std::string GetLook(const Actor& actor)
{
    constexpr const char* names[] = {"",
                                     "has a red rim",
                                     "has a green rim",
                                     "has a blue rim",
                                     "has a purple rim",
                                     "has an orange rim",
                                     "flashes red",
                                     "flashes green",
                                     "flashes blue",
                                     "flashes purple",
                                     "flashes orange",
                                     "is invisible",
                                     "is of stone",
                                     "is dark"};
    const auto* const locator = actor.Avatar ? actor.Avatar->Get<Client::ComponentLocator>() : nullptr;
    const auto* const console = locator != nullptr ? locator->bodyMaterialConsole.Get() : nullptr;
    if (console == nullptr)
    {
        return "";
    }
    const std::string look = names[static_cast<size_t>(console->GetPreset())];
    return !console->HasSoftSilhouette() ? look : look.empty() ? "glows" : look + ", glows";
}

/// Where his body is when that isn't where he stands.
std::string GetHeight(const Actor& actor)
{
    constexpr float anywhere = 100;
    // A local position, so zero means that the body is where he stands. A height of up to 0.05
    // either way is passed over. Whatever is returned ends in a comma and a space, ready for what
    // DescribePlace puts next, or is empty.
    const Engine::Vector3 body = actor.Avatar ? actor.Avatar->GetLocalPosition() : Engine::Vector3(0);
    return Engine::Length(body) > anywhere ? "out of sight, "
           : std::abs(body.y) > 0.05f      ? Engine::Concat("body at ", Course::Round(body.y), ", ")
                                           : "";
}

std::string GetHeld(const TavGamePlay::BuffManager& buffs)
{
    const auto& c = buffs.GetCounters();
    std::string text;
    // A count of 1 gives the bare words, a higher one its number too: 2 in Freeze_Counter becomes
    // ", frozen ×2". So a second hold on top of the first is told as well.
    const auto add = [&text](int count, const char* what)
    {
        text += count == 0   ? ""
                : count == 1 ? Engine::Concat(", ", what)
                             : Engine::Concat(", ", what, " ×", count);
    };
    add(c.CanNotAttack_Counter, "can't attack");
    add(c.CanNotMove_Counter, "can't move");
    add(c.CanNotCast_Counter, "can't cast");
    add(c.Freeze_Counter, "frozen");
    add(c.Invincible_Counter, "can't be hurt");
    add(c.ImmunePhysical_Counter, "immune to blows");
    add(c.ImmuneSpell_Counter, "immune to spells");
    add(c.Immune_All_Effect_Counter, "immune to effects");
    add(c.Immune_All_Buff_Counter, "immune to buffs");
    add(c.NotDie_Counter, "can't die");
    add(c.BeCharmed_Counter, "charmed");
    add(c.Filter_Passivity_Skill_Counter, "no passive skills");
    add(c.Filter_Initiative_Skill_Counter, "no chosen skills");
    add(c.Moving_To_Target_Pos_Counter, "led to a place");
    add(c.Moving_Around_Target_Counter, "led round its target");
    // Each piece begins with a comma and a space, so the first two characters go. The result is
    // never empty, which LookAt relies on.
    return text.empty() ? "free" : text.substr(2);
}

} // namespace

std::string NameOf(const Actor* actor)
{
    if (actor == nullptr)
    {
        return "nobody";
    }
    const auto& hero = actor->Hero;
    const std::string name = hero && hero->CharacterItem ? hero->CharacterItem->Name : "";
    return Engine::Concat(name.empty() ? "Team" : name, " ", actor->ActorId);
}

FightWatch::FightWatch(Course& course) : course(course)
{
    // OnFirstNews belongs to no single actor, so this one subscription also serves for fighters
    // that don't exist yet. The course is kept by reference and has to outlive the watch.
    Actor::OnFirstNews().Add<&FightWatch::Meet>(*this);
}

void FightWatch::Begin(const std::string& newSubject)
{
    subject = places = newSubject;
    now = "0";
    for (auto& [id, fighter] : fighters)
    {
        if (fighter.actor && fighter.actor->Hero)
        {
            // Taken down without being told, so that TellPlaces speaks of him only when this text
            // has changed. State, buffs and numbers are still compared with the last look.
            fighter.place = DescribePlace(*fighter.actor);
        }
    }
}

template <class... Parts> void FightWatch::Tell(const Actor& actor, const Parts&... parts)
{
    // An empty subject mutes events and news, but Look goes on updating the records, so changes
    // made meanwhile aren't told late.
    if (!subject.empty())
    {
        course.Tell(subject, now, NameOf(&actor), Engine::Concat(parts...));
    }
}

void FightWatch::Meet(Actor& actor)
{
    // The number alone isn't enough, as it may now belong to another actor. Look calls this for
    // the same fighters frame after frame: without this return their records would be emptied and
    // their changes told over and over.
    if (fighters.contains(actor.ActorId) && fighters[actor.ActorId].actor.Get() == &actor)
    {
        return;
    }
    // An empty record replaces whatever the number held. The next look tells his state, buffs and
    // look as far as they differ from the defaults, while held and numbers pass in silence the
    // first time.
    Fighter& fighter = fighters[actor.ActorId] = {};
    fighter.actor = &actor;
    // The handler is given the news alone; the Ear adds the actor it belongs to, so each actor
    // needs one of his own.
    fighter.ear = std::make_unique<Ear>(*this, actor);
    actor.onNews.Add<&Ear::Hear>(*fighter.ear);
}

void FightWatch::Look(const std::string& time, bool isMoment)
{
    now = time;
    // Comes before the looking, so that one who has sent no news yet is looked at in this same
    // frame. Actors without a hero can get into the map through their news alone.
    for (const auto& [id, actor] : Services::battle->fighters.all)
    {
        if (actor && actor->Hero)
        {
            Meet(*actor);
        }
    }
    for (auto& [id, fighter] : fighters)
    {
        // LookAt and what it calls use these three without asking again. Records of those who are
        // gone stay in the map and are passed over.
        if (fighter.actor && fighter.actor->Hero && fighter.actor->GetBuffManager() != nullptr)
        {
            LookAt(fighter);
        }
    }
    if (isMoment)
    {
        TellPlaces();
    }
}

void FightWatch::LookAt(Fighter& fighter)
{
    Actor& actor = *fighter.actor;
    // std::exchange stores the new value and hands back the old one, so a change is told once:
    // from waiting to walking it returns waiting and "walking" is told, and the next frame finds
    // both alike. The checks below work the same way.
    if (const auto state = actor.GetState(); std::exchange(fighter.state, state) != state)
    {
        Tell(actor, NameOf(state));
    }
    if (const bool canBe = actor.CanBeChoosed; std::exchange(fighter.isChoosable, canBe) != canBe)
    {
        Tell(actor, canBe ? "can be chosen" : "can't be chosen any more");
    }
    if (const bool has = !actor.PlanarShadowCasterIDs.empty(); std::exchange(fighter.hasShadow, has) != has)
    {
        Tell(actor, has ? "casts a shadow" : "has no shadow any more");
    }
    if (const std::string look = GetLook(actor), old = std::exchange(fighter.look, look); old != look)
    {
        Tell(actor, look.empty() ? "looks like himself" : look);
    }
    // Buffs come before what they do, so that a line about a buff stands above the holds and
    // numbers that change with it in the same frame.
    LookAtBuffs(fighter);
    const std::string held = GetHeld(*actor.GetBuffManager());
    // GetHeld never gives an empty text, so an empty old one means a first look, which isn't news.
    if (const std::string old = std::exchange(fighter.held, held); old != held && !old.empty())
    {
        Tell(actor, held);
    }
    std::array<float, 37> numbers{};
    for (size_t i = 1; i < numbers.size(); ++i)
    {
        numbers[i] = actor.Hero->GetBattleValue(static_cast<Client::HeroAttributes>(i));
    }
    // Compared exactly, while TellChanges compares rounded texts. Nothing is lost by that: a slow
    // drift is told in the frame in which its rounded text changes.
    if (fighter.numbers != numbers)
    {
        TellChanges(actor, fighter.numbers, numbers);
        fighter.numbers = numbers;
    }
}

/// What buffs and others do to his numbers. Those that he comes with are left out.
void FightWatch::TellChanges(const Actor& actor, const std::array<float, 37>& before,
                             const std::array<float, 37>& after)
{
    std::string text;
    // before[5] is his health, 0 in a fresh record. The loop then doesn't run at all, so the
    // numbers of a first look only become the ones to compare with.
    for (size_t i = 1; i < after.size() && before[5] > 0; ++i)
    {
        const std::string old = Course::Round(before[i], 2);
        const std::string now = Course::Round(after[i], 2);
        if (old != now)
        {
            text += Engine::Concat(text.empty() ? "" : ", ", attributes[i], " ", old, " → ", now);
        }
    }
    if (!text.empty())
    {
        Tell(actor, text);
    }
}

void FightWatch::LookAtBuffs(Fighter& fighter)
{
    Actor& actor = *fighter.actor;
    // Built anew and compared with the record both ways: a key in this map alone was gained, one
    // in the old map alone was lost. The record is replaced last, because both loops need the old
    // one.
    std::map<int, std::string> buffs;
    for (const auto& [key, buff] : actor.GetBuffManager()->GetAllBuffs())
    {
        // Number and layers make up the text that is compared, so going from "512" to "512 ×3"
        // tells "has buff 512 ×3".
        buffs[key] =
            Engine::Concat(buff->Item->ItemID,
                           buff->GetLayerCount() == 1 ? "" : Engine::Concat(" ×", buff->GetLayerCount()));
        const auto old = fighter.buffs.find(key);
        if (old == fighter.buffs.end())
        {
            Tell(actor, "gets buff ", buffs[key], " from ", NameOf(buff->Attacker.Get()), ", ",
                 Course::Round(buff->GetEffectDuration(), 2), " s");
        }
        else if (old->second != buffs[key])
        {
            Tell(actor, "has buff ", buffs[key]);
        }
    }
    for (const auto& [key, text] : fighter.buffs)
    {
        if (!buffs.contains(key))
        {
            Tell(actor, "loses buff ", text);
        }
    }
    fighter.buffs = std::move(buffs);
}

// The text serves as a key too: TellPlaces compares it whole, so what is rounded away here doesn't
// count as a change, and anything added is told when it changes. Callers have to make sure of the
// hero first.
std::string FightWatch::DescribePlace(const Actor& actor)
{
    const Engine::Vector3 place = actor.GetNode().GetPosition();
    const Engine::Animator* const animator = actor.ActorAnimator();
    const auto& hero = actor.Hero;
    // std::remainder brings the direction between -180 and 180, so 350 becomes -10. Each optional
    // piece carries its own comma, so leaving it out spoils nothing.
    return Engine::Concat(
        Course::Round(place.x), " ", Course::Round(place.z), ", ",
        Course::Round(std::remainder(actor.GetNode().GetEuler().y, 360), -1), "°, ",
        actor.Avatar && std::abs(actor.Avatar->GetLocalScale().y - 1) > 0.01f
            ? Engine::Concat("size ", Course::Round(actor.Avatar->GetLocalScale().y, 2), ", ")
            : "",
        place.y > 0.5f ? Engine::Concat(Course::Round(place.y), " high, ") : "", GetHeight(actor),
        animator != nullptr ? animator->GetCurrentState().name : "", ", ", Course::Round(hero->GetHP(), 0),
        " of ", Course::Round(hero->GetMaxHP(), 0),
        hero->CKLValue != 0 ? ", gauge " + Course::Round(hero->CKLValue) : "",
        hero->ShieldData.ShieldValue != 0 ? ", shield " + Course::Round(hero->ShieldData.ShieldValue, 0)
                                          : "");
}

void FightWatch::TellPlaces()
{
    for (auto& [id, fighter] : fighters)
    {
        if (!fighter.actor || !fighter.actor->Hero || fighter.actor->GetState() == Actor::States::Dead)
        {
            continue;
        }
        const std::string text = DescribePlace(*fighter.actor);
        if (std::exchange(fighter.place, text) != text)
        {
            // Goes to the course directly, because Tell would use subject, which is another
            // heading than places until the first Begin.
            course.Tell(places, now, NameOf(fighter.actor.Get()), text);
        }
    }
}

void FightWatch::Hear(const Actor& actor, const TavGamePlay::ActorNews& news)
{
    const auto say = [&](const auto&... parts) { Tell(actor, parts...); };
    const auto attacker = [](const Actor* other) { return Engine::Concat(" by ", NameOf(other)); };
    // A local struct can neither use the variables around it nor have member templates, so it is
    // given the two lambdas by reference. std::visit needs a match for each kind in AnyNews, so
    // one that isn't to be told still gets an empty operator.
    struct Listener
    {
        decltype(say)& tell;
        decltype(attacker)& by;
        void operator()(const News::Damaged& n) const
        {
            // The sign tells healing from harm: -50 gives "healed for 50 by Odrun 1", and 0 still
            // counts as a hit.
            tell(n.damage < 0 ? "healed for " : "hit for ", Course::Round(std::abs(n.damage), 0),
                 NameOf(n.result), by(n.attacker));
        }
        void operator()(const News::Absorbed& n) const
        {
            tell("has absorbed ", Course::Round(n.damage, 0), by(n.attacker));
        }
        void operator()(const News::Blocked& n) const { tell("has blocked ", Course::Round(n.damage, 0)); }
        void operator()(const News::Immune& n) const { tell("immune to ", n.effectType); }
        void operator()(const News::Interrupted&) const { tell("interrupted"); }
        void operator()(const News::BuffNamed& n) const { tell("shows the word ", n.name); }
        void operator()(const News::SkillNamed& n) const { tell("casts ", n.name); }
        void operator()(const News::SkillChanged& n) const { tell("has another skill for ", n.oldId); }
        void operator()(const News::Dropped& n) const { tell("drops ", n.kind); }
        void operator()(const News::EnergyBallsWanted& n) const { tell("has energy balls: ", n.places); }
        void operator()(const News::EnergyBallsLost&) const { tell("loses its energy balls"); }
        void operator()(const News::Introduced&) const { tell("introduced"); }
        void operator()(const News::Violent&) const { tell("violent"); }
        void operator()(const News::Speaking& n) const
        {
            if (!n.text.empty())
            {
                tell("says ", n.text);
            }
        }
        void operator()(const News::BarHidden& n) const
        {
            tell(n.isHidden ? "hides its bar" : "shows its bar");
        }
        void operator()(const News::NumbersHidden& n) const { tell("hides its numbers for ", n.seconds); }
        void operator()(const News::Unseen&) const { tell("has no bar"); }
        void operator()(const News::SkillSuffered& n) const { tell("suffers ", n.skillId); }
        void operator()(const News::SkillAwaited& n) const
        {
            tell("has to wait ", Course::Round(n.seconds, 2), " s for ", n.skill.Item->Name);
        }
        void operator()(const News::BuffIcon&) const {}  // seen in the interface
        // LookAt tells this from CanBeChoosed, and only when it changes.
        void operator()(const News::Choosable&) const {} // told whether or not that is new
        void operator()(const News::Dressed&) const {}
        void operator()(const News::NumbersWanted&) const {}
        void operator()(const News::NumbersEnded&) const {}
        void operator()(const News::BarWanted&) const {}
        void operator()(const News::BarEnded&) const {}
        void operator()(const News::HealthChanged&) const {}
        void operator()(const News::Casting&) const {}
    };
    std::visit(Listener{say, attacker}, static_cast<const TavGamePlay::AnyNews&>(news));
}

} // namespace Testing
