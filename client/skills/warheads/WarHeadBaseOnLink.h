#pragma once

#include "client/skills/warheads/WarHead.h"

namespace TavGamePlay
{

/// A beam from its caster to one target, for as long as both live and the skill goes on.
class WarHeadBaseOnLink : public WarHead
{
public:
    void Launch() override;

private:
    void StartFlight() override {}
    void ShowExplosion(Engine::Vector3) override {} // it shows while the beam holds
    bool EndsWithSkill() const override { return true; }
    void CleanUp() override;
    void OnFrame() override;

    Engine::Routine SendWaves(int count, float interval);
    void Stretch();

    Engine::Ref<Engine::Node> hitEffect;
};

} // namespace TavGamePlay
