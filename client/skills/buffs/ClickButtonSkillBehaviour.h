#pragma once

#include "client/heroes/HeroParts.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Label;
class ProgressBar;
} // namespace Engine

namespace TavNotification
{
class TavEventArgs;
}

namespace TavGamePlay
{

class Actor;

/// The button over a boss whose shield breaks under the player's finger. Each tap hurts too, the last one
/// included.
class ClickButtonSkillBehaviour : public Engine::Component
{
public:
    Engine::Link<Engine::ProgressBar> ProgressBar; // what is left of the shield
    Engine::Link<Engine::Label> Words;             // what to do

    void Init(Actor& carrier, Actor* attacker);
    void OnClickButton();

private:
    void OnEnabled() override;
    void OnFightOver(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void RefreshShieldValue();
    void HandleDamage();
    void SetProgressBarValue();

    Engine::Ref<Actor> carrier;
    Engine::Ref<Actor> attacker;
    Client::ShieldDataForClick shieldData; // the button's own
    bool canClick = false;
};

} // namespace TavGamePlay
