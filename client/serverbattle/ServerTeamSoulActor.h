#pragma once

#include "client/serverbattle/ServerActor.h"

namespace TavGamePlay
{

/// Stands for a player's whole team where a server decides, and casts its skills.
class ServerTeamSoulActor : public ServerActor
{
public:
    void BirthSoul(const Client::ServerBattleData::ActorBirthData& data);
    void AwakenSoul(int teamUID);
    void SleepSoul() { isAwakened = false; }

    Engine::Node& GetActorPartByIndex(int index) const override;

protected:
    void Step() override;

private:
    bool IsOwn() const;
    Engine::Vector3 FindTeam() const;

    int playerUID = 0;
    bool isAwakened = false;
};

} // namespace TavGamePlay
