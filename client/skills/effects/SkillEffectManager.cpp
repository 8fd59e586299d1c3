/*
 * Keeps the effects that one fighter has cast and moves them on each frame. SendSkillBuff picks a
 * row of effect ids from a skill, HandleEffectItems starts each in an object from the pool,
 * OnFrame updates them and RemoveStopped stores those that have ended. Messages can stop effects
 * even in the middle of OnFrame, so the list is walked by index and is not shortened during that
 * walk. Auras can also go in and out without a running effect, through InsertAuraSkill, as sums
 * held by the caster's skill manager.
 */
#include "client/skills/effects/SkillEffectManager.h"
#include "client/actors/Actor.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/Fighters.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/skills/effects/SingleSkillEffect.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

namespace TavGamePlay
{

using Client::BattleSide;
using Client::Services;
using Client::StaticConfigManager;
using TavNotification::Events;
namespace EventKeys = TavNotification::EventKeys;

namespace
{

constexpr int EnemiesOfCaster = 1;

// One pool for the effects of all managers, so an effect must have left its manager's list, or
// never joined it, once it is stored here.
Client::ObjectPool<SingleSkillEffect> pool(15, Client::BattlePool::Wanted::OnDevice);

/// The team itself, not as the caster sees it.
BattleSide SkillEffectSide(BattleSide caster, int targetSide)
{
    // For a caster on the player's side, 1 gives Enemy and any other number Player; for a caster
    // on the enemy's side, 1 gives Player and any other number Enemy.
    return (caster == BattleSide::Player) == (targetSide == EnemiesOfCaster) ? BattleSide::Enemy
                                                                             : BattleSide::Player;
}

const Client::Skill::Rows* FindRows(const Client::Skill& skill, SkillEffectiveTimeTypes time)
{
    switch (time)
    {
    case SkillEffectiveTimeTypes::Common:
        return &skill.CommonEffect;
    case SkillEffectiveTimeTypes::Warhead_Disappear:
        return &skill.WarheadDisEffect;
    case SkillEffectiveTimeTypes::StartPerformingSkill:
        return &skill.StartEffect;
    default:
        return nullptr;
    }
}

/// An effect may start itself again after its delay: on one target a sound chain, on several it multiplies
/// until nothing else moves. So many at once are far more than a fight needs.
bool HasRoom(const Battle& battle, int effectId)
{
    constexpr size_t maxRunning = 500;
    static int toldIn = -1; // battle
    // Counted over all fighters of the battle, since effects that set each other off may belong to
    // different casters. Stopped ones count until they are removed.
    size_t running = 0;
    for (const auto& [id, fighter] : Fighters::Of(battle).all)
    {
        const SkillEffectManager* manager = fighter ? fighter->GetSkillEffectManager() : nullptr;
        running += manager != nullptr ? manager->CountRunning() : 0;
    }
    const int number = BattlePhase::Of(battle).GetNumber();
    // The exchange runs only when the limit is reached and remembers the battle's number, so the
    // log gets one warning for a battle and not one for each dropped effect.
    if (running >= maxRunning && std::exchange(toldIn, number) != number)
    {
        Engine::Log::Warning(Engine::Concat("skill effects multiply without end; from effect ", effectId,
                                            " on they are dropped"));
    }
    return running < maxRunning;
}

} // namespace

void SkillEffectManager::OnCreated()
{
    // Used unchecked everywhere below, so this component needs an Actor beside it.
    actor = Get<Actor>();
}

void SkillEffectManager::OnEnabled()
{
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.AddWhileOn<&SkillEffectManager::OnClear>(Events::BATTLE_MODE_QUIT, *this);
    bus.AddWhileOn<&SkillEffectManager::OnClear>(Events::CLEAR_ALL_BATTLE_EFFECT, *this);
    bus.AddWhileOn<&SkillEffectManager::OnRemoveSkillEffect>(Events::REMOVE_SKILL_EFFECT, *this);
    bus.AddWhileOn<&SkillEffectManager::OnCheckIsInEffectRange>(Events::CHECK_IS_IN_EFFECT_RANGE, *this);
    // A fighter that has just appeared is checked like one that has moved, as it may stand in a
    // zone from the start.
    bus.AddWhileOn<&SkillEffectManager::OnCheckIsInEffectRange>(Events::ACTOR_IS_BIRTH, *this);
}

void SkillEffectManager::SendSkillBuff(Client::Skill* skill, Actor* lockedTarget, int explosionFlag,
                                       Engine::Node* warHead, SkillEffectiveTimeTypes time, int attackCount)
{
    const auto* rows = skill != nullptr ? FindRows(*skill, time) : nullptr;
    if (!Client::BattleTerms::Of(actor->GetBattle()).IsClientBattle() || lockedTarget == nullptr ||
        rows == nullptr || rows->empty())
    {
        return;
    }
    // A negative flag falls back to the first row too. With two rows, 1 takes the second, while 2
    // and -1 take the first.
    const bool isThere = explosionFlag >= 0 && static_cast<size_t>(explosionFlag) < rows->size();
    // Copied, because the effects started from it may change the skill's own rows while the ids
    // are still being read.
    const std::vector<int> row =
        (*rows)[isThere ? static_cast<size_t>(explosionFlag) : 0]; // a buff may change it
    HandleEffectItems(row, *lockedTarget, skill, warHead, Engine::Vector3(0), attackCount);
}

void SkillEffectManager::HandleEffectItems(const std::vector<int>& effects, Actor& lockedTarget,
                                           Client::Skill* skill, Engine::Node* warHead,
                                           Engine::Vector3 position, int attackCount)
{
    for (const int id : effects)
    {
        const auto item =
            StaticConfigManager::GetInstance().Find(&StaticConfigManager::GetSkillEffectItemByItemID, id);
        // Asked for each id, because the effects started just before have already used up room.
        // Ids without a record are skipped and the rest still start.
        if (!item || !HasRoom(actor->GetBattle(), id))
        {
            continue;
        }
        const std::shared_ptr<SingleSkillEffect> effect = pool.Take();
        // StartWork may already send buffs, and these may start further effects here. The effect
        // joins the list only when that has gone well; otherwise it goes straight back to the
        // pool. One that has already ended still joins and is removed later.
        const bool isStarted = Engine::Guard(
            "skill effect",
            [&] { effect->StartWork(*actor, item, lockedTarget, skill, warHead, position, attackCount); });
        if (isStarted)
        {
            running.push_back(effect);
        }
        else
        {
            pool.Store(effect);
        }
    }
}

void SkillEffectManager::OnFrame()
{
    // While this is set RemoveStopped does nothing, so a message that clears effects during an
    // update cannot shift the entries under the loop.
    isWalking = true;
    for (size_t i = 0; i < running.size(); ++i) // some may join meanwhile
    {
        // A copy of the pointer, not a reference: an effect that joins may move the whole list in
        // memory. Those that join are reached by this same loop.
        const auto effect = running[i];
        if (!effect->IsStop() && !Engine::Guard("skill effect", [&] { effect->Update(); }))
        {
            // A failed update ends only this effect; the others still get their turn.
            effect->StopWork();
        }
    }
    isWalking = false;
    RemoveStopped();
}

void SkillEffectManager::RemoveStopped()
{
    if (isWalking)
    {
        return;
    }
    // erase_if asks about each entry exactly once, so each ended effect is stored once, and the
    // rest keep their order.
    std::erase_if(running,
                  [](const auto& effect)
                  {
                      if (effect->IsStop())
                      {
                          pool.Store(effect);
                      }
                      return effect->IsStop();
                  });
}

void SkillEffectManager::OnClear(Engine::Object*, Arguments*)
{
    for (size_t i = 0; i < running.size(); ++i)
    {
        const auto effect = running[i];
        // Stopped without the closing effect that DoDestroyJob would play; the particle goes
        // straight back to its pool. Effects that had stopped before are cleared of theirs too.
        effect->StopWork();
        effect->ClearParticle();
    }
    RemoveStopped();
}

void SkillEffectManager::OnRemoveSkillEffect(Engine::Object*, Arguments* arguments)
{
    // Each manager hears this message, so one for another fighter, or without an id, is ignored.
    if (arguments->Data.Get(EventKeys::ActorId) != actor->ActorId)
    {
        return;
    }
    const auto id = arguments->Data.Get(EventKeys::EffectId);
    const bool isNeedEffect = arguments->Data.Get(EventKeys::IsNeedEffect).value_or(false);
    for (size_t i = 0; i < running.size(); ++i)
    {
        const auto effect = running[i];
        // Ends all running effects with this id, not just the first. They stay in the list until
        // the next OnFrame removes them.
        if (!effect->IsStop() && effect->GetItem().ItemID == id)
        {
            effect->OnRemoved(isNeedEffect);
        }
    }
}

void SkillEffectManager::OnCheckIsInEffectRange(Engine::Object*, Arguments* arguments)
{
    Actor* checked = nullptr;
    for (size_t i = 0; i < running.size(); ++i)
    {
        const auto effect = running[i];
        if (effect->IsStop() || !effect->GetItem().IsCheckEffectByActorMove)
        {
            continue;
        }
        // Looked up only once a running zone is found, and then once for all zones, so managers
        // without a zone spend nothing on the search.
        if (checked == nullptr)
        {
            checked =
                Fighters::Of(actor->GetBattle()).Find(arguments->Data.Get(EventKeys::ActorId).value_or(0));
        }
        if (checked == nullptr)
        {
            return;
        }
        effect->CheckIsInEffectRange(*checked);
    }
}

// Auras: rows name an attribute, its value and its growth, whatever their type.

void SkillEffectManager::HandleAuraSkillEffect(int buffId, int targetSide, int level, bool isAdd)
{
    const auto buff =
        StaticConfigManager::GetInstance().Find(&StaticConfigManager::GetBuffItemByItemID, buffId);
    if (!buff)
    {
        return;
    }
    const BattleSide team = SkillEffectSide(actor->Side, targetSide);
    for (const auto& row : buff->Effects)
    {
        // Rows with fewer than three numbers lack an attribute or a value and are left out.
        if (row.size() < 3)
        {
            continue;
        }
        // Level 1 gets the bare value. With a value of 10 and a growth of 2, level 3 gives 10 + 2
        // * 2 = 14. Taking it out adds -14, so it has to be done with the same level and side, or
        // a rest stays in the sums.
        const float growth =
            row.size() > 3 ? (static_cast<float>(level) - 1) * static_cast<float>(row[3]) : 0;
        const float value = static_cast<float>(row[2]) + growth;
        actor->GetActorSkillManager()->AddAuraAttribute(team, Engine::ToInt(row[1]), isAdd ? value : -value);
    }
}

void SkillEffectManager::InsertAuraSkill(const Client::Skill& skill, bool isAdd)
{
    if (skill.Item->ReleaseType != Client::SkillReleaseTypes::AuraSkill || skill.CommonEffect.empty())
    {
        return;
    }
    // Only the first row counts for an aura.
    for (const int id : skill.CommonEffect[0])
    {
        const auto effect =
            StaticConfigManager::GetInstance().Find(&StaticConfigManager::GetSkillEffectItemByItemID, id);
        if (!effect)
        {
            continue;
        }
        // All three lists go in at once, without delay or ticks, and come out the same way.
        for (const auto* buffs : {&effect->StartBuffs, &effect->EffectBuffs, &effect->EndBuffs})
        {
            for (const int buff : *buffs)
            {
                HandleAuraSkillEffect(buff, effect->TargetSide, skill.Level, isAdd);
            }
        }
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::SkillEffectManager, Engine::Component) {}
