#pragma once

#include "client/records/SkillEnums.h"
#include "client/skills/warheads/WarHead.h"

namespace TavGamePlay
{

/// Hits at a set moment, and then spins, or circles round its target, until its time is over.
class WarHeadBaseOnRotation : public WarHead
{
public:
    void Launch() override;
    void DestoryObj() override { End(); }

private:
    void StartTurning();
    float GetDirected(float speed, Client::RotationTypes type, int serverValue) const;
    void OnFixedStep() override;

    bool isSpinning = false;
    bool isCircling = false;
    float spin = 0; // degrees a step, like the next
    float angular = 0;
    float bearing = 0; // from the target
    float radius = 0;
};

} // namespace TavGamePlay
