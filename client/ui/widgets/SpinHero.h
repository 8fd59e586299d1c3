#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"
#include "engine/widgets/PointerTarget.h"

namespace TavGamePlay
{
class SkillBehaviour;
}

namespace Client
{

/// On a hero's model in a panel: he shows what he can do, and a finger turns him. Scripts say who he is.
class SpinHero : public Engine::Component, public Engine::PointerTarget
{
public:
    int CurrHeroId = 0;     // his character
    int CurrShowHeroId = 0; // whom the panel shows now: others load, and wait
    float Speed = 1;
    Engine::Link<Engine::Node> Stage; // turns with him
    std::string ShowTypeKey;          // under which the player has chosen to see him stand at once
    std::string PanelName;            // what he loads goes with it

    /// Out of sight until he performs.
    void InitData();
    void PlayShowAction();
    void StopSkillAttack();
    void OnDrag(Engine::Vector2 delta) override;

private:
    void OnDisabled() override { StopSkillAttack(); }
    void OnDestroyed() override;

    bool IsSkipped() const;
    void Perform();

    Engine::Ref<TavGamePlay::SkillBehaviour> showAction;
    bool isLoadedAsset = false;
};

} // namespace Client
