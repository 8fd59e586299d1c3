/*
 * Records about one fighter arrive here as parsed data, one method for a kind, from birth through
 * moves, casts and projectiles to death. The overrides put the same fighter behind the interface
 * of Actor, so code that knows only the base class can steer it as well. Birth data is kept whole
 * and can be read back, while movement keeps a target, a speed and a remaining time as state.
 */
#pragma once

#include "client/actors/Actor.h"
#include "client/serverbattle/ServerBattleData.h"

namespace Client
{
class ServerHero;
}

namespace TavGamePlay
{

class ServerBuffManager;

/// A fighter that a battle server moves: it shows what the records say, and asks for the casts of its player.
class ServerActor : public Actor
{
public:
    /// With the hero that he is from now on; without one he stands up again as whom he was.
    void Birth(const Client::ServerBattleData::ActorBirthData& data,
               std::shared_ptr<Client::ServerHero> hero);
    void SetActorDead();
    void StartMove(const Client::ServerBattleData::ActorMoveData& data);
    void StopMove(const Client::ServerBattleData::ActorStopMoveData& data);
    void StartSimpleMove(const Client::ServerBattleData::ActorSimpleMoveData& data);
    void ReleaseSkill(const Client::ServerBattleData::ActorReleaseSkillData& data);
    void ChangeCurrentSkillTargets(const Client::ServerBattleData::ChangeSkillTarget& data);
    void InstantiateBullets(const Client::ServerBattleData::BulletData& data);

    using Actor::GetDamage;
    using Actor::SetActorToTeleSport;
    // The using-declarations above keep the base's overloads visible: a method of the same name
    // declared here would otherwise hide them for calls made through a ServerActor.
    void GetDamage(float damage, float hp, const Actor* attacker, DamageResultTypes result);
    void GetShieldDamage(float damage, float hp, const Actor* attacker, int type);
    void UpdateSuckCureShieldData(float damage, float hp, const Actor* attacker);
    void SetActorToTeleSport(const std::vector<double>& row, const Actor* target);
    // Takes the place at which it halts; to halt a fighter where it stands, pass its present
    // position, as ServerBattleManager::StopAround does.
    void StopAroundTarget(float posX, float posZ);
    void StartAroundTargetBySpeed(float speed);
    void AdjustActorPosition();
    /// First cool-downs, or what the server has told of them.
    void StartUpSkills();

    int OwnerUID() const { return ownerUID; }
    const Client::ServerBattleData::ActorBirthData& GetBirthData() const { return birth; }
    Client::ServerHero* GetServerHero() const;
    ServerBuffManager* GetServerBuffs() const;

    void TurnOnBattleState(InCheckPointBattleState bits) override;
    void TurnOffBattleState(InCheckPointBattleState bits) override;
    // The sign, and with it the sense of turning, is kept: a direction of 1 becomes a speed of
    // 0.5, and -1 becomes -0.5.
    void StartAroundTarget(float direction) override { StartAroundTargetBySpeed(direction * 0.5f); }
    void StartSlideMoveAroundTarget(float direction) override;
    void ReleaseSkillToChoosedTarget(Actor& target) override;
    void StopSkillAttack() override;
    // Empty, so nothing that the base does on this call happens here; Birth is the entry that has
    // the record's data.
    void OnActorBirth() override {}
    void AddAbnormalState(const std::string& actionName) override;
    void GetSkillInterrupted() override;

protected:
    void Step() override;
    Look GetLook() const override;
    void RefreshPositionLocator() override;
    Engine::Vector3 GetRotateTargetPos() const override;
    void OnSkillRelease(Engine::Object* sender, TavNotification::TavEventArgs* arguments) override;

    void SetData(const Client::ServerBattleData::ActorBirthData& data);

private:
    using State = InCheckPointBattleState;
    void OnLoaded(bool isRevive);
    void ResetActorState();
    bool LockTargets(const Client::ServerBattleData::TargetList& targets);
    void ReleaseBySoul(int skillId);
    Engine::Routine EndMove(float seconds);
    Engine::Routine EndSkillAttack(float seconds);
    void SendReleaseSkillRequest(int skillId, int targetId) const;
    void PlaceLocator(Engine::Vector3 place);

    // Until a birth is stored this is the default record, with ids, health and camp all 0.
    Client::ServerBattleData::ActorBirthData birth;
    Engine::Vector3 targetPos{0};
    float walkSpeed = 0;
    float moveTimer = 0; // left of a timed move between players
    int ownerUID = 0;
};

} // namespace TavGamePlay
