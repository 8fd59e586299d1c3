#pragma once

#include "client/actors/body/CirclePlace.h"
#include "client/base/TavEventArgs.h"

namespace TavGamePlay
{

class Actor;

/// A fighter on his way round a boss: he walks or slides after the marker of his place.
class CircleWalk : public CirclePlace
{
public:
    explicit CircleWalk(Actor& actor) : actor(actor) {}

    float direction = 0; // above 0 it is clockwise

    void Begin(float newDirection);
    void BeginSliding(float newDirection);
    void Halt();
    /// The marker stands where he belongs while the team's centre is there.
    void TakePlace(Engine::Vector3 centre);

    // Each step, as far as he is on his way.
    void MoveMarker();
    /// His place goes on without him.
    void StayBehind();
    void Walk();
    void Slide();
    void WaitAfterHalt();

    /// Areas look whether he has come in or gone out.
    void TellAreas();
    /// To be called each step: ten times a second.
    void TellAreasInTime();

private:
    void PlaceMarker(Engine::Vector3 place);
    /// Whoever has stayed behind runs after the others.
    Engine::Vector3 FindNextPlace() const;

    Actor& actor;
    TavNotification::TavEventArgs arguments; // of what areas are told
};

} // namespace TavGamePlay
