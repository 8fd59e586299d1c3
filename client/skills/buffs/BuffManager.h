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

/// The buffs on one fighter, one for each caster and buff id. It decides which come in, and is what all
/// others ask about the fighter's state.
class BuffManager : public Engine::Component
{
public:
    using Buffs = std::vector<std::pair<int, std::shared_ptr<SingleBuff>>>; // by key, in the order of arrival

    /// Hands a buff over; it may be turned away. `targetsCount`: how many the sending effect reached.
    void HandleBuffEffect(Client::SkillEffectTypes school,
                          const std::shared_ptr<const Client::BuffItem>& buff, Actor& attacker,
                          Client::Skill* skill, int targetsCount, Engine::Vector3 warHeadPos,
                          int attackCount);
    /// The same pair has the same key throughout a battle, and no other pair has it.
    static int GenerateBuffKey(int casterActorId, int buffId);
    const Buffs& GetAllBuffs() const { return buffs; }
    SingleBuff* FindBuff(int key) const;
    SingleBuff* FindBuffById(int buffId) const; // the first, whoever cast it
    bool CheckHaveBuffType(int buffType) const;

    bool CanNotAttack() const { return counters.CanNotAttack_Counter > 0; }
    bool CanNotMove() const { return counters.CanNotMove_Counter > 0; }
    bool CanNotCast() const { return counters.CanNotCast_Counter > 0; }
    bool IsFreeze() const { return counters.Freeze_Counter > 0; }
    bool NotDie() const { return counters.NotDie_Counter > 0; }
    bool IsCharmed() const { return counters.BeCharmed_Counter > 0; }
    bool IsMovingToTarget() const { return counters.Moving_To_Target_Pos_Counter > 0; }
    bool IsMovingAroundTarget() const { return counters.Moving_Around_Target_Counter > 0; }
    /// How many rows of that kind hold now.
    int CountAbnormalState(Client::BuffEffectType type) const;
    bool IsSkillEffectImmuned(Client::SkillEffectTypes school) const;
    BuffCounters& GetCounters() { return counters; }
    const BuffCounters& GetCounters() const { return counters; }

    /// `count` above 0: only the first; Bod is 1 for buffs, 2 for debuffs.
    void DispelBuff(int bod, int count);
    void ClearAllBuffs();
    /// The fight around it begins, or is left.
    void StartCheckPointBattle();
    void OnBattleModeQuit();

    /// Tells the buffs on it that something happened to their carrier.
    void CheckBuffByTriggerCondition(Client::SkillTriggerCondition condition);
    void InterruptBuffsByType(Client::InterruptBuffType type, int casterId = -1, int buffKey = 0,
                              const std::vector<std::vector<double>>* effects = nullptr);

protected:
    void OnCreated() override;
    void OnEnabled() override;

    /// The server's buffs end by its reports.
    virtual void OnActorIsDead(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    Actor* actor = nullptr;

private:
    Buffs buffs;
    BuffCounters counters;
};

} // namespace TavGamePlay
