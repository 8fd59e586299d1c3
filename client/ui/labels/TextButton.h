#pragma once

#include "engine/core/Delegate.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Label;
class Sprite;
} // namespace Engine

namespace TavGameUI
{

/// An underlined text at the left edge of its widget, which can be tapped.
class TextButton : public Engine::Component
{
public:
    using ClickHandler = Engine::Delegate<void()>;

    Engine::Link<Engine::Label> Buttonlabel;
    Engine::Link<Engine::Sprite> UnderLine;

    void SetLabel(std::string text, ClickHandler callBack);

private:
    void OnCreated() override;

    void OnLabelClicked(Engine::Node& label);

    ClickHandler clickHandler;
};

} // namespace TavGameUI
