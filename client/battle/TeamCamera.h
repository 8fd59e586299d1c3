#pragma once

#include "engine/core/Ref.h"

namespace Engine
{
class Node;
}

namespace TavGamePlay
{

class Actor;
class Battle;

/// Keeps the camera with the team: the level says how it hangs, the first hero who lives is followed.
/// Volumes of the level and stories take it over for as long as they need it.
class TeamCamera
{
public:
    explicit TeamCamera(const Battle& battle) : battle(battle) {}

    /// The level's opening view, whatever an earlier fight has left behind.
    void Begin();
    /// The view that is kept on that object.
    void Take(const char* settings);
    /// From where the camera is.
    void FollowFirstHero();
    void OnActorIsDead(const Actor& actor);
    void OnRevived(Actor& actor);
    void OnFixedStep();

private:
    Actor* FindFirstHero() const;
    void Follow(Actor& hero);

    const Battle& battle;
    Engine::Ref<Engine::Node> followed; // with an offset that is still to go
};

} // namespace TavGamePlay
