#pragma once

#include "client/actors/mind/ClientActor.h"

namespace TavGamePlay
{

/// A creature or a trap that a skill calls into a battle of the device. It follows its owner, fights, and
/// ends with its time, its owner or the battle, as its character says.
class SummonActor : public ClientActor
{
public:
    /// `seconds`: 0 for no limit; who has one cannot be aimed at.
    void Birth(Actor& owner, int heroItemId, int actorId, float seconds, TavGamePlay::ActorType type,
               bool isHideHp, int skillLevel, bool isOppositeSide);

    void StartPatrolling(int pathIndex, int posIndex, std::function<void()> callBack,
                         int wayPointIndex) override;
    void StartAroundTarget(float direction) override;
    void OnActorBirth() override;
    void HandleActorDeadVerification() override;

protected:
    void OnEnabled() override;
    void CheckActorState() override;
    Engine::Node* FindWalkGoal() override;
    void GoToBattlePosition() override;
    void OnBattleWin(Engine::Object* sender, TavNotification::TavEventArgs* arguments) override;
    void OnBattleEnd(Engine::Object* sender, TavNotification::TavEventArgs* arguments) override;

private:
    void OnModelReady();
    void ReadyToBattle();
    void OnOwnerIsDead(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    static constexpr auto survival = "survival";

    bool hasHiddenBar = false;
    bool isFollowing = false;
    bool isReady = false;
};

} // namespace TavGamePlay
