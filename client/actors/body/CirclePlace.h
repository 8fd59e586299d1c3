#pragma once

#include "engine/core/Math.h"

namespace TavGamePlay
{

/// A fighter's place on the way round a boss: he walks, or slides, after a marker that keeps its angle to the
/// team's centre and its distance from the boss. BossCircle turns that centre.
class CirclePlace
{
public:
    bool isOnTheWay = false;
    bool isSliding = false; // without a finger: he looks at the boss
    bool isAway = false;    // pushed from his place, or held while the others went on: he goes there
    float radius = 0;       // 0: nobody has given him a place

    /// As it is now, seen from the boss.
    void Remember(Engine::Vector3 boss, Engine::Vector3 centre, Engine::Vector3 marker);
    /// Where the marker belongs when the centre is there. Its height is the boss's.
    Engine::Vector3 GetPlace(Engine::Vector3 boss, Engine::Vector3 centre) const
    {
        return Turn(boss, centre, angle);
    }
    /// So many degrees on from a place, for those who go round by themselves.
    Engine::Vector3 Turn(Engine::Vector3 boss, Engine::Vector3 from, float degrees) const;

    void Stop();
    /// To be called each step after the stop: true once he has turned to his target for half a second.
    bool WaitAfterStop();
    /// To be called each step: true ten times a second, when areas look whether he has come in or gone out.
    bool CountToCheck();
    void OnChecked() { checkTime = 0; }

private:
    float angle = 0; // to the line from the boss to the team's centre
    float stopTime = 0;
    float checkTime = 0;
};

} // namespace TavGamePlay
