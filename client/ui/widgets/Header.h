#pragma once

#include "engine/scene/Component.h"

namespace Engine
{
class Label;
class PositionTween;
class Widget;
} // namespace Engine

namespace Client
{

/// The bar on top of a screen: it slides in when the screen appears. A screen with a rule of its own gets an
/// icon beside its title, which tells the rule for a while.
class Header : public Engine::Component
{
public:
    Engine::Link<Engine::PositionTween> tween;

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

    void MakeDarkAreaIcon();
    void OnClickDarkAreaIcon(Engine::Node& icon);

    std::string darkAreaDesc;
    Engine::Ref<Engine::Node> darkAreaGroup;
    Engine::Ref<Engine::Label> darkAreaDescLabel;
    Engine::Ref<Engine::Widget> darkAreaBorder;
};

} // namespace Client
