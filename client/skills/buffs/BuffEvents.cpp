/*
 * Brings what happens in the battle to the buffs it concerns. Four events have one shared handler
 * each, PassOn, which looks through `managers` for those of the named fighter; for the other
 * events each manager registers itself, in Listen or OnEnabled. CheckBuffByTriggerCondition and
 * InterruptBuffsByType post such shared events for their own fighter, so their work is done in
 * OnBuffTriggered and OnBuffInterrupt. The handlers choose buffs by a condition and leave the walk
 * over them to ForEachBuff.
 */
#include "client/actors/Actor.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/Fighters.h"
#include "client/heroes/BattleTerms.h"
#include "client/records/SkillRecords.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/SingleBuff.h"

/// What the buffs of one fighter hear of the battle. Everybody posts for a fighter's id, or for a buff's key;
/// its manager passes on what is meant for its own buffs.
namespace TavGamePlay
{

using Client::InterruptBuffType;
using Client::Services;
using Client::SkillTriggerCondition;
using TavNotification::EventHandler;
using TavNotification::Events;
using TavNotification::NotificationCenter;
using TavNotification::TavEventArgs;
namespace EventKeys = TavNotification::EventKeys;

namespace
{

// Shared by all fighters. A link whose manager is gone stays until the next Listen clears it out,
// so PassOn tests each one before use.
std::vector<Engine::Link<BuffManager>> managers;

// Only the first number, the type, is compared: {301, 2} and {301, 5} match. An empty row matches
// nothing.
bool HaveRowsOfOneType(const BuffManager::Row& row, const std::vector<BuffManager::Row>& others)
{
    return std::any_of(others.begin(), others.end(),
                       [&](const auto& other)
                       { return !row.empty() && !other.empty() && other[0] == row[0]; });
}

} // namespace

template <void (BuffManager::*Handler)(Engine::Object*, TavEventArgs*)>
void BuffManager::PassOn(Engine::Object* sender, TavEventArgs* arguments)
{
    // An event without an actor id equals no fighter's id and so reaches nobody.
    const auto id = arguments->Data.Get(EventKeys::ActorId);
    std::vector<Engine::Link<BuffManager>> meant; // they may bring others into the fight
    std::ranges::copy_if(managers, std::back_inserter(meant),
                         [id](const auto& manager)
                         { return manager && !manager->buffs.empty() && id == manager->actor->ActorId; });
    for (const auto& manager : meant)
    {
        // Tested again, because the handler of an earlier one may have removed this manager since
        // the list was made.
        if (manager)
        {
            ((*manager).*Handler)(sender, arguments);
        }
    }
}

/// For as long as it lives, since buffs go on while their carrier is hidden.
void BuffManager::Listen()
{
    auto& bus = NotificationCenter::GetInstance();
    // The list is never left empty after this, since the clearing below is followed at once by
    // adding the new manager. So the four shared handlers are registered once; a second time would
    // run each event twice on the same buffs.
    if (managers.empty()) // the first ever
    {
        bus.AddEventHandler(Events::BUFF_TRIGGERED_BY_CONDITION,
                            EventHandler::To<&BuffManager::PassOn<&BuffManager::OnBuffTriggered>>());
        bus.AddEventHandler(Events::BUFF_INTERRUPT_BY_TYPE,
                            EventHandler::To<&BuffManager::PassOn<&BuffManager::OnBuffInterrupt>>());
        bus.AddEventHandler(Events::EXTEND_BUFF_TIME,
                            EventHandler::To<&BuffManager::PassOn<&BuffManager::OnExtendBuffTime>>());
        bus.AddEventHandler(Events::DEVOUR_EFFET,
                            EventHandler::To<&BuffManager::PassOn<&BuffManager::OnDevourEffect>>());
    }
    std::erase_if(managers, [](const auto& manager) { return !manager; });
    managers.emplace_back(*this);
    // These two cannot go through PassOn, which picks the fighter that the event names. A link
    // names the fighter it comes from and is meant for the others, and a deletion goes by the
    // buff's key and skill.
    bus.AddEventHandler(Events::ON_LINK_BUFF_EFFECT, EventHandler::ToPart<&BuffManager::OnLinkEffect>(*this));
    bus.AddEventHandler(Events::DELETE_BUFF, EventHandler::ToPart<&BuffManager::OnDeleteBuff>(*this));
}

void BuffManager::OnEnabled()
{
    // Every manager hears of every death and birth, not just the one of the fighter concerned,
    // since buffs may wait for the death of a friend or an enemy.
    auto& bus = NotificationCenter::GetInstance();
    bus.AddWhileOn<&BuffManager::OnActorIsDead>(Events::ACTOR_IS_DEAD, *this);
    bus.AddWhileOn<&BuffManager::OnActorIsBirth>(Events::ACTOR_IS_BIRTH, *this);
    bus.AddWhileOn<&BuffManager::OnClearActorDebuff>(Events::CLEAR_ACTOR_DEBUFF, *this);
}

void BuffManager::CheckBuffByTriggerCondition(SkillTriggerCondition condition)
{
    NotificationCenter::GetInstance().Announce(
        Events::BUFF_TRIGGERED_BY_CONDITION,
        TavEventArgs().Set(EventKeys::ActorId, actor->ActorId).Set(EventKeys::TriggerCondition, condition));
}

void BuffManager::InterruptBuffsByType(InterruptBuffType type, int casterId, int buffKey,
                                       const std::vector<Row>* effects)
{
    TavEventArgs arguments;
    arguments.Set(EventKeys::ActorId, actor->ActorId)
        .Set(EventKeys::CasterId, casterId)
        .Set(EventKeys::InterruptType, type)
        .Set(EventKeys::BuffKey, buffKey);
    // Left out when there are none; an interruption by the same type then finds nothing to compare
    // and stops no buff.
    if (effects != nullptr)
    {
        arguments.Set(EventKeys::Effects, *effects);
    }
    NotificationCenter::GetInstance().Announce(Events::BUFF_INTERRUPT_BY_TYPE, arguments);
}

void BuffManager::OnBuffTriggered(Engine::Object*, TavEventArgs* arguments)
{
    const auto condition = arguments->Data.Get(EventKeys::TriggerCondition);
    ForEachBuff([&](const SingleBuff& buff) { return buff.Item->TriggerCondition == condition; },
                [](SingleBuff& buff) { buff.HandleTriggeredBuff(); });
}

void BuffManager::OnBuffInterrupt(Engine::Object*, TavEventArgs* arguments)
{
    const auto type = arguments->Data.Get(EventKeys::InterruptType);
    const auto isInterrupted = [&](const SingleBuff& buff)
    {
        // The buff's own record decides first: a type that it does not list cannot stop it,
        // whatever else the event says.
        const auto& conditions = buff.Item->InterruptConditions;
        if (std::find(conditions.begin(), conditions.end(), type) == conditions.end())
        {
            return false;
        }
        if (type == InterruptBuffType::Interrupt_By_Caster_Dead)
        {
            // A buff whose attacker is no longer there is not stopped by this.
            return buff.Attacker && arguments->Data.Get(EventKeys::CasterId) == buff.Attacker->ActorId;
        }
        if (type == InterruptBuffType::Interrupt_By_SameType)
        {
            const auto others = arguments->Data.Get(EventKeys::Effects);
            const auto& own = buff.Item->Effects;
            // The buff with the event's own key is left out, or a new buff would stop itself, as
            // its rows match their own types. One common type among the rows is enough for the
            // others.
            return others && arguments->Data.Get(EventKeys::BuffKey) != buff.BuffKey &&
                   std::any_of(own.begin(), own.end(),
                               [&](const Row& row) { return HaveRowsOfOneType(row, *others); });
        }
        return true;
    };
    ForEachBuff(isInterrupted, [](SingleBuff& buff) { buff.StopWork(); });
}

void BuffManager::OnLinkEffect(Engine::Object*, TavEventArgs* arguments)
{
    const auto from = arguments->Data.Get(EventKeys::ActorId);
    const auto key = arguments->Data.Get(EventKeys::BuffKey);
    // The fighter that the event comes from takes no damage from its own link.
    if (buffs.empty() || from == actor->ActorId)
    {
        return;
    }
    ForEachBuff([&](const SingleBuff& buff) { return buff.BuffKey == key; },
                [&](SingleBuff& buff)
                {
                    float damage = arguments->Data.Get(EventKeys::Damage).value_or(0);
                    actor->GetDamage(damage, buff.Attacker.Get(), DamageResultTypes::Normal,
                                     Client::BuffEffectType::None);
                    Actor* other = Fighters::Of(actor->GetBattle()).Find(from.value_or(0));
                    // Looked at after the damage, which may have killed the carrier and ended the
                    // buff. The other end can be missing as well, and then there is nothing to
                    // draw the link to.
                    if (buff.IsLive() && other != nullptr)
                    {
                        buff.GetShow().PlayLinkEffect(*other);
                    }
                });
}

void BuffManager::OnExtendBuffTime(Engine::Object*, TavEventArgs* arguments)
{
    // What the event leaves out counts as 0, both the tag and the time.
    const int tag = arguments->Data.Get(EventKeys::ExtendType).value_or(0);
    const float time = arguments->Data.Get(EventKeys::Time).value_or(0);
    ForEachBuff([tag](const SingleBuff& buff) { return buff.HasTag(tag); },
                [time](SingleBuff& buff) { buff.ExtendTime(time); });
}

void BuffManager::OnDevourEffect(Engine::Object*, TavEventArgs* arguments)
{
    const int tag = arguments->Data.Get(EventKeys::BuffType).value_or(0);
    ForEachBuff([tag](const SingleBuff& buff) { return buff.HasTag(tag); },
                [](SingleBuff& buff) { buff.ImmediateAllEffect(); });
}

void BuffManager::OnDeleteBuff(Engine::Object*, TavEventArgs* arguments)
{
    const auto key = arguments->Data.Get(EventKeys::BuffKey);
    const auto skill = arguments->Data.Get(EventKeys::SkillId);
    // Key and skill must both match, so a buff with the same key from another skill goes on.
    ForEachBuff([&](const SingleBuff& buff) { return buff.BuffKey == key && buff.GetSkillId() == skill; },
                [](SingleBuff& buff) { buff.StopWork(); });
}

void BuffManager::OnActorIsDead(Engine::Object*, TavEventArgs* arguments)
{
    const auto& battle = actor->GetBattle();
    const int id = arguments->Data.Get(EventKeys::ActorId).value_or(0);
    // With no battle type set nobody is looked up, and the death passes without effect here.
    const Actor* dead =
        Client::BattleTerms::Of(battle).type != BattleTypes::None ? Fighters::Of(battle).Find(id) : nullptr;
    if (dead == nullptr)
    {
        return;
    }
    // The fighter itself is asked about first, because it is on its own side too and would
    // otherwise count as a dead friend.
    CheckBuffByTriggerCondition(dead == actor ? SkillTriggerCondition::Trigger_By_After_MySelfDead
                                : dead->Side == actor->Side ? SkillTriggerCondition::Trigger_By_PlayerDead
                                                            : SkillTriggerCondition::Trigger_By_EnemyDead);
    // Each manager posts this for its own fighter with the dead one as caster, which is how buffs
    // that the dead left on others come to an end.
    InterruptBuffsByType(InterruptBuffType::Interrupt_By_Caster_Dead, id);
    if (dead == actor)
    {
        // Last of the three, so that buffs waiting for their carrier's own death are still there
        // when the trigger above goes out.
        ClearAllBuffs();
    }
    AttributeChangeByHeroDieOrBirth(dead);
}

void BuffManager::OnActorIsBirth(Engine::Object*, TavEventArgs* arguments)
{
    const int id = arguments->Data.Get(EventKeys::ActorId).value_or(0);
    AttributeChangeByHeroDieOrBirth(Fighters::Of(actor->GetBattle()).Find(id));
}

/// The fight is won.
void BuffManager::OnClearActorDebuff(Engine::Object*, TavEventArgs*)
{
    // Only rows recorded as Debuff stop; the others run on after the victory.
    ForEachBuff([](const SingleBuff& buff) { return buff.Item->Bod == Debuff; },
                [](SingleBuff& buff) { buff.StopWork(); });
}

} // namespace TavGamePlay
