#pragma once

#include "client/assets/ObjectPool.h"
#include "client/records/SkillEnums.h"
#include "client/skills/buffs/BuffEffect.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"

namespace Client
{
class Skill;
struct BuffItem;
} // namespace Client

namespace TavGamePlay
{

class Actor;
class BuffManager;
class BuffShow;

/// One buff on one fighter, by one caster. It applies its rows at its start, in ticks, or when something that
/// it waits for happens, and undoes the lasting ones at its end.
class SingleBuff : public Client::PooledObject
{
public:
    /// What it was given with.
    struct Context
    {
        Client::SkillEffectTypes school{};
        Engine::Ref<Client::Skill> skill;
        int targetsCount = 1;
        Engine::Vector3 warHeadPos;
        int attackCount = 0;
    };
    /// Raised for one hit, by rows before it and by what the two fighters carry.
    struct Formula
    {
        float Critical_Chance = 0;
        float Critical_Effect = 0;
        float Damage_Bonus = 0;
        float Phy_Through = 0;
        float Spe_Through = 0;
        float Damage_HitChance = 0;
        float Cure_Bonus = 0;
    };

    SingleBuff() = default;
    virtual ~SingleBuff() = default;

    // Set by the manager before StartWork().
    std::shared_ptr<const Client::BuffItem> Item;
    int BuffKey = 0;
    Engine::Ref<BuffManager> Manager;
    Engine::Ref<Actor> Carrier;
    Engine::Ref<Actor> Attacker;

    void StartWork(const Context& given);
    /// A repeated application, or a cut: below 1 it ends.
    void ChangeLayerCount(const Context& given, int change);
    void StopWork();
    void Update();
    /// All ticks that are left, at once.
    void ImmediateAllEffect();

    bool IsLive() const { return isLive; }
    int GetLayerCount() const { return layerCount; }
    int GetSkillLevel() const;
    const Context& GetContext() const { return context; }
    float GetEffectDuration() const { return effectDuration; }
    Formula& GetFormula() { return formula; }
    BuffShow& GetShow();

protected:
    /// The server's buffs put handlers of their own in the place of some.
    virtual const BuffEffect* FindEffect(Client::BuffEffectType type) const { return BuffEffect::Find(type); }

    Context context;
    Formula formula;
    std::vector<AppliedRow> applied; // one for each row
    int layerCount = 0;
    float effectDuration = 0;
    bool isLive = false;
};

} // namespace TavGamePlay
