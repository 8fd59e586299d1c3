#pragma once

#include "client/skills/warheads/WarHead.h"

namespace TavGamePlay
{

/// Flies straight on for so far and hits along its way, ten times a second.
class WarHeadBaseOnDistance : public WarHead
{
public:
    void Launch() override;
    void DestoryObj() override { End(); }
    void ChangeBulletTarget(const std::vector<int>& actorIds) override;

private:
    void StartFlight() override;
    void OnFrame() override;

    bool isLaunched = false;
    float timer = 0;
    float moveTime = 0;
    float totalTime = 0;
};

} // namespace TavGamePlay
