#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"
#include "engine/widgets/PointerTarget.h"

namespace Engine
{
class Label;
class Sprite;
} // namespace Engine

namespace TavGamePlay
{
class Actor;
}

namespace TavNotification
{
class TavEventArgs;
}

namespace Client
{

/// One fighter of the team: his name and health, and a second way to choose him for a skill.
class MemberButton : public Engine::Component, public Engine::PointerTarget
{
public:
    Engine::Link<Engine::Sprite> BgIcon;
    Engine::Link<Engine::Sprite> HpIcon;
    Engine::Link<Engine::Sprite> Cover;
    Engine::Link<Engine::Label> NameLabel;
    Engine::Link<Engine::Label> TeamNumber;

    /// Null: nobody, and nothing to see.
    void InitData(TavGamePlay::Actor* newActor);
    void RefreshState();
    void OnClick() override;
    bool IsOf(const TavGamePlay::Actor& fighter) const { return actor == &fighter; }

private:
    void OnEnabled() override;
    void OnFrame() override { ShowHealth(); }
    void OnActorIsDead(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void OnActorIsBirth(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    bool IsMine(const TavNotification::TavEventArgs& arguments) const;
    void ShowHealth() const;

    Engine::Ref<TavGamePlay::Actor> actor;
};

} // namespace Client
