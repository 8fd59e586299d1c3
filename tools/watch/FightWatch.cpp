/*
 * Watches running fights and prints a line for what breaks a rule. Events between frames note who
 * has begun a skill or died; OnLateFrame then checks the fighters and panels against that. It also
 * counts nodes, handlers and routines in quiet moments, to find what a fight has left behind.
 * Findings go through Tell, which prints a kind once per fight. The first frame with a new battle
 * number clears what belongs to the fight before, so nothing of it is held against the next.
 */
#include "engine/core/Precompiled.h" // not as it is precompiled: private members are open here

#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/assets/PoolManager.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/UpdateSimulator.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/Fighters.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/playerdata/BattleAttributeManager.h"
#include "client/records/MapLevelItem.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/Routines.h"
#include "engine/scene/Scenes.h"
#include "tools/watch/FighterRules.h"
#include "tools/watch/FightWatch.h"
#include "tools/watch/PanelRules.h"

namespace Tools
{

using Client::Services;
using TavGamePlay::BattleStates;
namespace EventKeys = TavNotification::EventKeys;

namespace
{

std::set<std::string> told; // in this fight
int level = 0;              // the last one

// Adds a node and all below it to `things`, by name. Idle nodes and panels are left out together
// with their children.
void Count(const Engine::Node& node, const std::set<const Engine::Node*>& idle,
           std::map<std::string, int>& things)
{
    std::string name = node.GetName();
    if (idle.contains(&node) || name.ends_with("Panel") || name == "BattleMainUI") // panels are kept
    {
        return;
    }
    // Copies often differ only by a number: "Hit12" and "Hit7" both count as "node Hit".
    std::erase_if(name, [](char letter) { return letter >= '0' && letter <= '9'; });
    // Adds 1, or 0 if no letters are left. The children of such a node are still counted.
    things["node " + name] += !name.empty(); // those of digits show numbers
    for (size_t i = 0; i < node.GetChildCount(); ++i)
    {
        Count(*node.GetChild(i), idle, things);
    }
}

} // namespace

/// What hits have shown over a fighter since the last frame, and his health then.
struct FightWatch::Numbers : Engine::Object
{
    void Hear(const TavGamePlay::ActorNews& news)
    {
        const auto* const hit =
            std::get_if<TavGamePlay::News::Damaged>(&static_cast<const TavGamePlay::AnyNews&>(news));
        // Other news gives a null `hit` and adds nothing. Negative damage counts as 0, or it would
        // take away from what other hits have shown.
        shown += hit != nullptr ? std::max(hit->damage, 0.0f) : 0;
        hits += hit != nullptr;
    }
    // Whose numbers these are. An id can pass to another actor, and CheckNumbers then has to start
    // afresh.
    const TavGamePlay::Actor* actor = nullptr;
    float shown = 0;
    int hits = 0;
    float health = 0;
    float most = 0;
};

// Both stand here because Numbers is complete only in this file, and deleting one through its
// unique_ptr needs the complete type.
FightWatch::FightWatch() = default;
FightWatch::~FightWatch() = default;

// The kind alone is the key: if a second fighter breaks the same rule in the same fight, nothing
// more is printed. The fields are parted by tabs: level, time on the battle's clock, kind, words.
void FightWatch::Tell(const std::string& kind, const std::string& words)
{
    if (told.insert(kind).second)
    {
        std::printf("VIOLATION\t%d\t%.2f\t%s\t%s\n", level, Services::battle->GetClock().used, kind.c_str(),
                    words.c_str());
    }
}

void FightWatch::OnEnabled()
{
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.AddWhileOn<&FightWatch::OnSkillReady>(TavNotification::Events::SKILL_IS_READY, *this);
    bus.AddWhileOn<&FightWatch::OnSkillUsed>(TavNotification::Events::SKILL_IS_CD, *this);
    bus.AddWhileOn<&FightWatch::OnTap>(TavNotification::Events::SKILL_RELEASED, *this);
    bus.AddWhileOn<&FightWatch::OnDeath>(TavNotification::Events::ACTOR_IS_DEAD, *this);
    bus.AddWhileOn<&FightWatch::OnBirth>(TavNotification::Events::ACTOR_IS_BIRTH, *this);
}

void FightWatch::OnBirth(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    // Whoever is born again may die again without being told.
    dead.erase(arguments->Data.Get(EventKeys::ActorId).value_or(0));
}

void FightWatch::OnDeath(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    const int id = arguments->Data.Get(EventKeys::ActorId).value_or(0);
    if (!dead.insert(id).second)
    {
        Tell("a death is told twice", "fighter " + std::to_string(id));
    }
}

/// A normal attack needs no time to be ready again, and can be ended in the step that it begins in.
void FightWatch::OnSkillReady(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    const int id = arguments->Data.Get(EventKeys::ActorId).value_or(0);
    const TavGamePlay::Actor* actor = Services::battle->fighters.Find(id);
    // The fighter may be gone by the time the event comes, hence the test. Only his normal attack
    // counts as begun here; for other skills OnSkillUsed notes it.
    const auto job = actor != nullptr ? actor->GetActorSkillManager()->GetJobSkill() : nullptr;
    if (job && job->InstanceID == arguments->Data.Get(EventKeys::SkillId))
    {
        begun.insert(id);
    }
}

void FightWatch::OnSkillUsed(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    begun.insert(arguments->Data.Get(EventKeys::ActorId).value_or(0));
}

void FightWatch::OnTap(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    PanelRules::OnTap(arguments->Data.Get(EventKeys::SkillId).value_or(0));
}

void FightWatch::OnLateFrame()
{
    const auto& battle = *Services::battle;
    if (battle.type == TavGamePlay::BattleTypes::None)
    {
        CheckHome();
        return;
    }
    // A frame in battle starts the count of quiet frames at home anew.
    home = 0;
    // Stores the new number and compares the old one, so the block runs once per fight.
    // `afterFight` and `atHome` are not cleared, because they are compared across fights.
    if (std::exchange(battleNumber, battle.phase.GetNumber()) != battle.phase.GetNumber())
    {
        told.clear();
        dead.clear();
        numbers.clear();
        FighterRules::Forget();
        PanelRules::Forget();
        level = battle.GetLevel().ItemID;
    }
    CheckFighters();
    PanelRules::Check();
    CheckReplay();
}

void FightWatch::CheckFighters()
{
    for (const auto& [id, actor] : Services::battle->fighters.all)
    {
        // Someone who still lacks his hero or buffs is passed over in this frame.
        if (actor && actor->Hero && actor->GetBuffManager() != nullptr)
        {
            FighterRules::Check(*actor, begun.contains(id));
            CheckNumbers(*actor);
        }
    }
    // Cleared only after the last fighter, so a mark lasts for one check.
    begun.clear();
}

/// Nobody loses health without a number; what is too much for him counts for nothing.
void FightWatch::CheckNumbers(TavGamePlay::Actor& actor)
{
    auto& own = numbers[actor.ActorId];
    const float health = actor.Hero->GetHP();
    const float most = actor.Hero->GetMaxHP();
    // There is no earlier health to compare with yet, so the first frame only stores it and begins
    // to listen for hits.
    if (!own || own->actor != &actor)
    {
        own = std::make_unique<Numbers>();
        own->actor = &actor;
        actor.onNews.Add<&Numbers::Hear>(*own);
    }
    else if (own->most == most && !actor.IsDead())
    {
        const float lost = own->health - health;
        const float rounded = 0.5f * static_cast<float>(own->hits); // health is whole after each hit
        // With 5000 as the most and 3 hits it is 1 + 5 + 1.5 = 7.5. A loss of 120 with 110 shown
        // is told, as it is above 117.5; with 113 shown it passes. Healing in the same frame makes
        // `lost` smaller and so cannot set this off.
        const float tolerance = 1 + most * 0.001f + rounded;
        if (lost > own->shown + tolerance)
        {
            Tell("health is lost without its number", "fighter " + std::to_string(actor.ActorId) + ": " +
                                                          std::to_string(lost) + ", shown " +
                                                          std::to_string(own->shown));
        }
    }
    // Done in skipped frames too, so the next comparison covers one frame only.
    own->shown = 0;
    own->hits = 0;
    own->health = health;
    own->most = most;
}

/// Some seconds after its end the second fight has as much in use as the first had.
void FightWatch::CheckReplay()
{
    constexpr int calm = 380;
    // Counts frames in a row without a battle state. The tests below ask for exactly `calm`, so
    // they act once in a quiet stretch, when what ends late has had time to go.
    quiet = Services::battle->phase.GetState() == BattleStates::None ? quiet + 1 : 0;
    if (quiet == calm && !Services::battle->phase.isReplay)
    {
        afterFight = CountThings();
    }
    else if (quiet == calm)
    {
        TellWhatIsMore(afterFight, CountThings(), "left for the replay");
    }
}

/// Between two fights everything is as after the one before.
void FightWatch::CheckHome()
{
    constexpr int calm = 38;
    // Another scene, or a battleNumber below 0, sets the count back to 0.
    home = battleNumber >= 0 && Engine::Scenes::GetActiveName() == "MainScene" ? home + 1 : 0;
    if (home == calm)
    {
        Things now = CountThings();
        std::erase_if(now, [](const auto& thing) { return thing.first.starts_with("node"); }); // it has news
        // The first stay has nothing to compare with and is only stored.
        if (atHome)
        {
            TellWhatIsMore(*atHome, now, "left after a fight");
        }
        // The next stay is compared with this one, not with the first. Counts of 10, 12 and 12 are
        // told once, after the second.
        atHome = now;
    }
}

FightWatch::Things FightWatch::CountThings()
{
    Things things;
    // Nodes waiting in a pool are kept for use again and are not left over, so Count must know
    // them.
    std::set<const Engine::Node*> idle;
    for (const auto& [name, nodes] : Client::PoolManager::GetInstance().GetTemplatePools())
    {
        idle.insert(nodes.begin(), nodes.end());
    }
    for (const Engine::Node* node : Engine::Node::Roots())
    {
        Count(*node, idle, things);
    }
    for (auto& [name, event] : TavNotification::Events::EventTable())
    {
        things["handler of " + std::string(name)] = static_cast<int>(event.Own().size());
    }
    things["update"] = static_cast<int>(Client::UpdateSimulator::OnUpdate().Own().size());
    things["routine"] = static_cast<int>(Engine::Routines::All().size());
    const auto& bonuses = Client::BattleAttributeManager::GetInstance();
    for (size_t i = 0; i < bonuses.PlayerTeamAttributes.size(); ++i)
    {
        // Adds 1 for an attribute that is not 0 in either team, so a bonus left in place raises
        // the count whatever its size.
        things["team attribute"] +=
            bonuses.PlayerTeamAttributes[i] != 0 || bonuses.EnemyTeamAttributes[i] != 0;
    }
    return things;
}

// Tells only what has grown; what is fewer or gone is passed over, and what was not there before
// counts as 0. All of it goes into one message, such as "update: 5 for 3; ", since Tell would drop
// a second one of the same kind.
void FightWatch::TellWhatIsMore(const Things& before, const Things& now, const char* kind)
{
    std::ostringstream more;
    for (const auto& [thing, count] : now)
    {
        const int earlier = before.contains(thing) ? before.at(thing) : 0;
        if (count > earlier)
        {
            more << thing << ": " << count << " for " << earlier << "; ";
        }
    }
    if (!more.str().empty())
    {
        Tell(kind, more.str());
    }
}

} // namespace Tools

DESCRIBE(Tools::FightWatch, Engine::Component) {}
