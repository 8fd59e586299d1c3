#pragma once

#include "client/ui/panels/TemplatePanel.h"
#include "engine/core/Ref.h"

namespace Engine
{
class Sprite;
class Widget;
} // namespace Engine

namespace Client
{

/// "3, 2, 1, go" before a battle between players.
class CountDownPanel : public TavGameUI::TemplatePanel
{
public:
    Engine::Link<Engine::Sprite> NumberSprite;
    Engine::Link<Engine::Widget> ReadyGoTexture;

    void OnShowCompleted(const Values& parameters) override;

private:
    Engine::Routine Count();
};

} // namespace Client
