#pragma once

#include "client/records/BuffEnums.h"
#include "client/records/SkillEnums.h"
#include "client/skills/buffs/BuffCounters.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Client
{
class Skill;
struct BuffItem;
} // namespace Client

namespace TavNotification
{
class TavEventArgs;
}

namespace TavGamePlay
{

class Actor;
class SingleBuff;

/// What rows of running buffs have left with their carrier for the damage that it deals and takes.
struct DamageReactions
{
    using Row = std::vector<double>;

    int averageLinkBuffKey = -1;
    std::vector<std::pair<int, Row>> implicationLinks; // by buff key
    std::vector<int> reboundBuffKeys;
    std::vector<int> extraAttackBuffKeys;
    std::vector<Row> changeAllDamageAttrs;
    std::vector<std::pair<int, Row>> changeFormulaAttrs; // by buff key, which may come several times

    friend bool operator==(const DamageReactions&, const DamageReactions&) = default;
};

/// The buffs on one fighter, one for each caster and buff id. It decides which come in, and is what all
/// others ask about the fighter's state. Sources: BuffManager, BuffEvents (the bus), BuffReactions (damage).
class BuffManager : public Engine::Component
{
public:
    using Buffs = std::vector<std::pair<int, std::shared_ptr<SingleBuff>>>; // by key, in the order of arrival
    using Row = DamageReactions::Row;

    /// Hands a buff over; it may be turned away. `targetsCount`: how many the sending effect reached.
    void HandleBuffEffect(Client::SkillEffectTypes school,
                          const std::shared_ptr<const Client::BuffItem>& buff, Actor& attacker,
                          Client::Skill* skill, int targetsCount, Engine::Vector3 warHeadPos,
                          int attackCount);
    /// The same pair has the same key throughout a battle, and no other pair has it.
    int GenerateBuffKey(int casterActorId, int buffId) const;
    /// It changes while buffs act: whoever does more than look takes a copy.
    const Buffs& GetAllBuffs() const { return buffs; }
    SingleBuff* FindBuff(int key) const;
    SingleBuff* FindBuffById(int buffId) const; // the first, whoever cast it
    bool CheckHaveBuffType(int buffType) const;

    bool CanNotAttack() const { return counters.CanNotAttack_Counter > 0; }
    bool CanNotMove() const { return counters.CanNotMove_Counter > 0; }
    bool CanNotCast() const { return counters.CanNotCast_Counter > 0; }
    bool IsFreeze() const { return counters.Freeze_Counter > 0; }
    bool IsInvincible() const { return counters.Invincible_Counter > 0; }
    bool ImmuneAllEffect() const { return counters.Immune_All_Effect_Counter > 0; }
    bool NotDie() const { return counters.NotDie_Counter > 0; }
    bool IsCharmed() const { return counters.BeCharmed_Counter > 0; }
    bool IsMovingToTarget() const { return counters.Moving_To_Target_Pos_Counter > 0; }
    bool IsMovingAroundTarget() const { return counters.Moving_Around_Target_Counter > 0; }
    /// How many rows of that kind hold now.
    int CountAbnormalState(Client::BuffEffectType type) const
    {
        return AbnormalBuffs.Count(static_cast<int>(type));
    }
    bool IsSkillEffectImmuned(Client::SkillEffectTypes school) const;
    /// Of a buff of that class (1 buff, 2 debuff); the fighter shows it.
    bool IsInvincibleEffective(int bod) const;
    BuffCounters& GetCounters() { return counters; }
    const BuffCounters& GetCounters() const { return counters; }
    IdCounts CanImmuneBuffs;   // effect types
    IdCounts CanImmuneBuffIds; // buffs
    IdCounts AbnormalBuffs;    // effect types that hold now
    IdCounts LockedEffects;    // skill effects that only look for who is locked, as this fighter is

    /// `count` above 0: only the first; Bod is 1 for buffs, 2 for debuffs.
    void DispelBuff(int bod, int count);
    /// By the buff ids in a row, from its second number on.
    void DispelSomeBuffs(const Row& row);
    /// None comes in meanwhile.
    void ClearAllBuffs();
    /// The fight around it begins, or is left.
    void StartCheckPointBattle();
    void OnBattleModeQuit();

    /// Tells the buffs on it that something happened to their carrier.
    void CheckBuffByTriggerCondition(Client::SkillTriggerCondition condition);
    void InterruptBuffsByType(Client::InterruptBuffType type, int casterId = -1, int buffKey = 0,
                              const std::vector<std::vector<double>>* effects = nullptr);

    // Damage. Rows are those of effects, with the numbers that the buff adds at their end.
    const DamageReactions& GetReactions() const { return reactions; }
    void SetAverageDamageLinkBuffKey(int buffKey) { reactions.averageLinkBuffKey = buffKey; }
    void RemoveAverageDamageLinkBuffKey() { reactions.averageLinkBuffKey = -1; }
    void AddImplicationDamageLinkBuffData(int buffKey, const Row& row);
    void RemoveImplicationDamageLinkBuffData(int buffKey);
    void AddReboundBuffKey(int buffKey);
    void RemoveReboundBuffKey(int buffKey);
    void AddAttackBuffKey(int buffKey);
    void RemoveAttackBuffKey(int buffKey);
    void AddChangeAllDamageAttrEffectCount(const Row& row);
    void RemoveChangeAllDamageAttrEffectCount(const Row& row);
    void AddChangeFormulaAttrByBuffType(int buffKey, const Row& row);
    void RemoveChangeFormulaAttrByBuffType(int buffKey);

    // Asked by the buffs that hurt.
    /// Leaves the holder's share in `damage`.
    void NotifyAverageDamageLinkedActorsGetDamage(float& damage);
    void NotifyImplicationLinkedActorsGetDamage(float damage);
    void GetDamageReboundBuffToAttacker(Actor& attacker);
    void SendExtraAttackBuffToTarget(Actor& target);
    void TargetGetDamageToChangeAttr(Actor& target, SingleBuff& buff);
    void CheckChangeFormulaAttr(int buffType, SingleBuff& buff);

protected:
    void OnCreated() override;
    void OnEnabled() override;

    /// The server's buffs end by its reports.
    virtual void OnActorIsDead(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    Actor* actor = nullptr;

private:
    static constexpr int Debuff = 2; // a buff's Bod

    friend class SingleBuff;
    using Arguments = TavNotification::TavEventArgs;

    bool IsBuffActiveByChance(const Client::BuffItem& buff, int level, const Actor& attacker) const;
    bool IsBuffImmuned(const Client::BuffItem& buff) const;
    bool IsBuffImmunedBySkill(const Client::Skill* skill) const;
    /// Acts on those that were wanted at the beginning, as far as they still run then.
    void ForEachBuff(const std::function<bool(const SingleBuff&)>& isWanted,
                     const std::function<void(SingleBuff&)>& act);
    void SendBuffs(std::vector<int> keys, Client::BuffEffectType kind, Actor& target);
    void TakeOut(int key)
    {
        std::erase_if(buffs, [key](const auto& one) { return one.first == key; });
    }
    void AttributeChangeByHeroDieOrBirth(const Actor* other);
    /// After a death or a birth, once.
    void CheckAttributeChangeByHeroDieOrBirth();

    // The bus.
    void Listen();
    /// To the fighter whose id it tells. If all heard such events, each blow would call everybody.
    template <void (BuffManager::*Handler)(Engine::Object*, Arguments*)>
    static void PassOn(Engine::Object* sender, Arguments* arguments);
    void OnActorIsBirth(Engine::Object* sender, Arguments* arguments);
    void OnClearActorDebuff(Engine::Object* sender, Arguments* arguments);
    void OnBuffTriggered(Engine::Object* sender, Arguments* arguments);
    void OnBuffInterrupt(Engine::Object* sender, Arguments* arguments);
    void OnLinkEffect(Engine::Object* sender, Arguments* arguments);
    void OnExtendBuffTime(Engine::Object* sender, Arguments* arguments);
    void OnDevourEffect(Engine::Object* sender, Arguments* arguments);
    void OnDeleteBuff(Engine::Object* sender, Arguments* arguments);

    Buffs buffs;
    BuffCounters counters;
    DamageReactions reactions;
    bool isClearing = false;
    bool isHeroNumberChanged = false;
    int applyingBuffKey = 0; // the outermost one; 0: none
};

} // namespace TavGamePlay
