#pragma once

#include "client/actors/Actor.h"

namespace Client
{
class StratagemWayPointsBehaviour;
}

namespace TavGamePlay
{

/// Whom the team escorts: walks the level's path from point to point, and casts its skills on the way.
class StratagemActor : public Actor
{
public:
    void BirthStratagemPlayer(Client::BattleSide side, int actorId, std::shared_ptr<Client::Hero> hero,
                              Callback callBack);
    /// Starts to walk after three seconds.
    void WaitForMove();
    void PauseMove();
    void ResumeMove();
    void StartCheckPointBattle() override;

    float GetThroughtDistance() const;
    float GetTotalDistance() const { return totalDistance; }

protected:
    void OnEnabled() override;

private:
    void OnFrame() override;
    void StartMove();
    float GetLegLength(size_t index) const; // that ends at that point
    void AnyOneIsDead(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    Engine::Ref<Client::StratagemWayPointsBehaviour> path;
    int currentIndex = -1; // of the point that it walks to
    bool isMoveEnd = false;
    bool isCheckedBattle = false;
    float totalDistance = 0;
};

} // namespace TavGamePlay
