#pragma once

#include "client/actors/mind/ClientActor.h"

namespace Client
{
class ThiefWayPointsBehaviour;
}

namespace TavGamePlay
{

/// An enemy that runs through a fight along a path of its own, and gets away at its end unless it is stopped
/// or turns to fight.
class ThiefActor : public ClientActor
{
public:
    enum class ThiefAttackType
    {
        CanNotAttack,
        GetDamageAttack,       // once it is hurt
        ReachEndPositionAttack // at the end of its path
    };

    /// `parameters` are those of the level: number 3 the path, number 5 how it fights.
    void BirthThiefPlayer(Client::BattleSide side, int actorId, std::shared_ptr<Client::Hero> hero,
                          const std::vector<int>& parameters, bool needBirthParticleFX, Callback callBack);
    void StartMove();

    void GetDamage(float& damage, Actor* attacker, DamageResultTypes result,
                   Client::BuffEffectType effect) override;
    void AddAbnormalState(const std::string& actionName) override;
    void RemoveAbnormalState() override;

protected:
    void OnEnabled() override;
    bool TakesOrders() const override { return !isRunning; }

private:
    void Run();
    void OnPointReached();
    void TurnToFight();
    void OnReachEndPos();
    void OnDead(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    bool IsRunning() const { return isRunning && !IsDead(); }

    Engine::Ref<Client::ThiefWayPointsBehaviour> path;
    size_t currentIndex = 0;
    ThiefAttackType attackType = ThiefAttackType::GetDamageAttack;
    bool isRunning = false;
};

} // namespace TavGamePlay
