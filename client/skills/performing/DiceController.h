#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Sprite;
}

namespace TavNotification
{
class TavEventArgs;
}

namespace Client
{

/// A die that rolls over the battlefield for a gambler's skill. What it shows was decided before.
class DiceController : public Engine::Component
{
public:
    Engine::Link<Engine::Sprite> DicePips;
    Engine::Link<Engine::Node> DiceParticleFx;
    Engine::Link<Engine::Node> FakeDiceParticleFx; // may be missing

    /// `needFake`: another number first, then a second roll.
    void StartRollingDice(int pips, bool needFake);

    static std::string GetPicture(int pips);

private:
    void OnEnabled() override;
    void OnFightOver(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    Engine::Routine Roll(int pips, bool needFake);
    void ShowResult(int pips) const;
};

} // namespace Client
