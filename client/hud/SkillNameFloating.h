#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Label;
class Picture;
class Widget;
} // namespace Engine

namespace TavNotification
{
class TavEventArgs;
}

namespace Client
{

/// The name of a skill over whoever performs it, in the colour of its profession.
class SkillNameFloating : public Engine::Component
{
public:
    Engine::Link<Engine::Widget> Widget;
    Engine::Link<Engine::Label> NameLabel;
    Engine::Link<Engine::Picture> SkillTexture;

    void StartShow(const std::string& name, int job, const std::string& icon, Engine::Node& target,
                   float seconds);

private:
    void OnEnabled() override;
    void OnShowBattleUI(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
    void OnHideBattleUI(Engine::Object* sender, TavNotification::TavEventArgs* arguments);
};

} // namespace Client
