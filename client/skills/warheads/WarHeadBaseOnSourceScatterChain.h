#pragma once

#include "client/skills/warheads/WarHeadBaseOnSourceChain.h"

namespace TavGamePlay
{

/// Links that all begin at the caster, each with an explosion at its target.
class WarHeadBaseOnSourceScatterChain : public WarHeadBaseOnSourceChain
{
private:
    Engine::Vector3 GetStart(size_t) override { return GetLaunchPlace(); }
    Actor* GetSource() override { return owner.Get(); }
    bool CanGrow() const override;
    void FitSegments() override;
    void Draw() override;

    std::vector<Engine::Ref<Engine::Node>> explosions;
};

} // namespace TavGamePlay
