/*
 * Keeps what running buffs have registered for damage and acts on it when damage is dealt or
 * taken. The add and remove methods fill the shared DamageReactions, mostly by buff key. The link
 * methods announce damage on the bus for linked fighters, SendBuffs hands further buffs to the
 * other fighter's manager, and the last two methods add to the formula of the buff that is passed
 * in. Since announcing and sending can end buffs, those loops run on copies.
 */
#include "client/actors/Actor.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/Fighters.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/SingleBuff.h"
#include "client/skills/performing/SkillConditionChecker.h"
#include "engine/core/Rounding.h"

/// What buffs have registered with their carrier, and what it does when damage is dealt or taken.
namespace TavGamePlay
{

using Client::BuffEffectType;
using Client::Services;
namespace EventKeys = TavNotification::EventKeys;

namespace
{

// A buff that registers several times is still listed once, so it sends its buffs once per blow,
// and one removal takes it out for good.
void AddOnce(std::vector<int>& keys, int key)
{
    if (std::find(keys.begin(), keys.end(), key) == keys.end())
    {
        keys.push_back(key);
    }
}

template <class Rows> void RemoveKey(Rows& rows, int key)
{
    std::erase_if(rows, [key](const auto& one) { return one.first == key; });
}

void PostLinkEffect(int actorId, int buffKey, float damage)
{
    TavNotification::NotificationCenter::GetInstance().Announce(TavNotification::Events::ON_LINK_BUFF_EFFECT,
                                                                TavNotification::TavEventArgs()
                                                                    .Set(EventKeys::ActorId, actorId)
                                                                    .Set(EventKeys::BuffKey, buffKey)
                                                                    .Set(EventKeys::Damage, damage));
}

} // namespace

void BuffManager::AddImplicationDamageLinkBuffData(int buffKey, const Row& row)
{
    // The first row for a key stays; a later one with the same key is ignored.
    if (Client::FindKey(reactions.implicationLinks, buffKey) == nullptr)
    {
        reactions.implicationLinks.emplace_back(buffKey, row);
    }
}

void BuffManager::RemoveImplicationDamageLinkBuffData(int buffKey)
{
    RemoveKey(reactions.implicationLinks, buffKey);
}

void BuffManager::AddReboundBuffKey(int buffKey)
{
    AddOnce(reactions.reboundBuffKeys, buffKey);
}

void BuffManager::RemoveReboundBuffKey(int buffKey)
{
    std::erase(reactions.reboundBuffKeys, buffKey);
}

void BuffManager::AddAttackBuffKey(int buffKey)
{
    AddOnce(reactions.extraAttackBuffKeys, buffKey);
}

void BuffManager::RemoveAttackBuffKey(int buffKey)
{
    std::erase(reactions.extraAttackBuffKeys, buffKey);
}

void BuffManager::AddChangeAllDamageAttrEffectCount(const Row& row)
{
    // Equal rows may stand here several times and each of them counts, as there is no key to tell
    // them apart.
    reactions.changeAllDamageAttrs.push_back(row);
}

void BuffManager::RemoveChangeAllDamageAttrEffectCount(const Row& row)
{
    auto& rows = reactions.changeAllDamageAttrs;
    // Takes out one equal row only. If two buffs registered the same numbers, the other's row
    // stays in force.
    if (const auto found = std::find(rows.begin(), rows.end(), row); found != rows.end())
    {
        rows.erase(found);
    }
}

void BuffManager::AddChangeFormulaAttrByBuffType(int buffKey, const Row& row)
{
    reactions.changeFormulaAttrs.emplace_back(buffKey, row);
}

// Drops each row of that key at once, however many the buff has added.
void BuffManager::RemoveChangeFormulaAttrByBuffType(int buffKey)
{
    RemoveKey(reactions.changeFormulaAttrs, buffKey);
}

void BuffManager::NotifyAverageDamageLinkedActorsGetDamage(float& damage)
{
    const int key = reactions.averageLinkBuffKey;
    // Without a link, or with nobody counted under the key, the damage stays whole and nothing is
    // announced, which also rules out a division by zero.
    const int linked = key != -1 ? Fighters::Of(actor->GetBattle()).links.Count(key) : 0;
    if (linked > 0)
    {
        // With 90 damage and 3 linked, the holder keeps 30, and 30 is what the event carries.
        damage /= static_cast<float>(linked);
        PostLinkEffect(actor->ActorId, key, damage);
    }
}

void BuffManager::NotifyImplicationLinkedActorsGetDamage(float damage)
{
    const auto links = reactions.implicationLinks; // the damage may end some of them
    for (const auto& [key, row] : links)
    {
        // An earlier announcement may have removed this link. The copy still holds its row, so the
        // live list is asked before each one.
        if (Client::FindKey(reactions.implicationLinks, key) != nullptr)
        {
            // The second number is the share passed on: 0.3 of 200 damage announces 60.
            PostLinkEffect(actor->ActorId, key, static_cast<float>(row.at(1)) * damage);
        }
    }
}

void BuffManager::GetDamageReboundBuffToAttacker(Actor& attacker)
{
    SendBuffs(reactions.reboundBuffKeys, BuffEffectType::ReboundBuff, attacker);
}

void BuffManager::SendExtraAttackBuffToTarget(Actor& target)
{
    SendBuffs(reactions.extraAttackBuffKeys, BuffEffectType::ExtraAttackBuff, target);
}

/// `keys` is a copy: what is sent may end buffs of this fighter.
void BuffManager::SendBuffs(std::vector<int> keys, BuffEffectType kind, Actor& target)
{
    for (const int key : keys)
    {
        const SingleBuff* buff = FindBuff(key);
        // A key whose buff has ended in the meantime is skipped.
        if (buff == nullptr || target.GetBuffManager() == nullptr)
        {
            continue;
        }
        // Item and context are copied, since sending may end the buff they come from while its
        // rows are still being walked.
        const auto item = buff->Item;
        const auto context = buff->GetContext();
        for (const Row& row : item->Effects)
        {
            // Rows of another kind fail the condition at once. A row {type, 501, 502} of the
            // wanted kind sends buffs 501 and 502.
            for (size_t i = 1; i < row.size() && GetRowType(row) == kind; ++i)
            {
                const auto sent = Client::StaticConfigManager::GetInstance().Find(
                    &Client::StaticConfigManager::GetBuffItemByItemID, Engine::ToInt(row[i]));
                if (sent)
                {
                    // This fighter counts as the caster, not the one who cast the buff that holds
                    // the row, so chance and key go by this fighter.
                    target.GetBuffManager()->HandleBuffEffect(context.school, sent, *actor,
                                                              context.skill.Get(), 1, Engine::Vector3(0), 0);
                }
            }
        }
    }
}

/// Rows: type, attribute, value, growth, conditions, level. Each condition that holds counts once.
void BuffManager::TargetGetDamageToChangeAttr(Actor& target, SingleBuff& buff)
{
    for (const Row& row : reactions.changeAllDamageAttrs)
    {
        // The size is tested first, as size() - 1 would wrap round for an empty row. In {type, 3,
        // 10, 2, c1, c2, 3} the conditions are c1 and c2 and the last 3 is the level. Each one
        // that holds adds 10 + 2 * 2 = 14 to attribute 3, so both add 28.
        for (size_t i = 4; row.size() >= 6 && i < row.size() - 1; ++i)
        {
            if (SkillConditionChecker::IsBuffEffectReady(Engine::ToInt(row[i]), *actor, target))
            {
                buff.ChangeFormulaAttr(Engine::ToInt(row[1]), row[2], row[3], Engine::ToInt(row.back()), 1);
            }
        }
    }
}

/// Rows: type, tag, attribute, value, growth, level, layers.
void BuffManager::CheckChangeFormulaAttr(int buffType, SingleBuff& buff)
{
    for (const auto& [key, row] : reactions.changeFormulaAttrs)
    {
        if (row.size() >= 7 && Engine::ToInt(row[1]) == buffType)
        {
            // A row {type, 4, 2, 10, 1, 3, 2} asked for tag 4 adds 2 * (10 + 2 * 1) = 24 to
            // attribute 2.
            buff.ChangeFormulaAttr(Engine::ToInt(row[2]), row[3], row[4], Engine::ToInt(row[5]),
                                   Engine::ToInt(row[6]));
        }
    }
}

} // namespace TavGamePlay
