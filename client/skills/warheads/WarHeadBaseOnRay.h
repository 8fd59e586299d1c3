#pragma once

#include "client/skills/warheads/WarHead.h"

namespace TavGamePlay
{

/// A straight ray that hits whoever is nearest in it, ten times a second. Buffs may turn it, and its caster
/// with it.
class WarHeadBaseOnRay : public WarHead
{
public:
    void Launch() override;
    void ChangeBulletTarget(const std::vector<int>& actorIds) override;

private:
    void StartFlight() override;
    bool EndsWithSkill() const override { return true; }
    void CleanUp() override;
    void OnFrame() override;

    void Check();
    void Strike(Actor* target);

    Engine::Ref<Engine::Node> hitEffect;
    Engine::Ref<Actor> serverTarget;
    bool isLaunched = false;
    float refreshTimer = 0;
};

} // namespace TavGamePlay
