#pragma once

#include "client/serverbattle/ServerActor.h"

namespace TavGamePlay
{

/// Stands for a player's whole team where a server decides: it casts the team's skills, and the local one turns
/// a finger's drag into the way round the boss.
class ServerTeamSoulActor : public ServerActor
{
public:
    void BirthSoul(const Client::ServerBattleData::ActorBirthData& data);
    void AwakenSoul(int teamUID);
    void SleepSoul() { _isAwakened = false; }
    /// Of the local player, and only round a boss.
    void AddFingerDragDelegate();
    void StopMoveAround();

    Engine::Node& GetActorPartByIndex(int index) const override;

    float Speed = 0; // of the team

protected:
    void OnDisabled() override;
    void Step() override;

private:
    bool IsOwn() const;
    Engine::Vector3 FindTeam() const;
    static bool CanMoveTeamInBattle();
    void RefreshSpeed();
    void EndDrag();
    void HandleOnDragBegin(int finger, Engine::Vector2 position, Engine::Vector2 start);
    void HandleOnDragMove(int finger, Engine::Vector2 position, Engine::Vector2 delta);
    void HandleOnDragEnd(int finger, Engine::Vector2 position);
    void HandleOnFingerDown(int finger, Engine::Vector2 position);
    void OnRefreshTeamMoveSpeed(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    int _teamUID = 0;
    bool _isAwakened = false;
    bool _isFingerDelegateAdded = false;
    std::optional<int> _dragFingerIndex;
    float _dragBeginPosition = 0;
    float _oldSpeed = 0;
    int _directionFlag = 0;
};

} // namespace TavGamePlay
