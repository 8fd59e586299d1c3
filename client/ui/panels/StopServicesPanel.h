#pragma once

#include "client/ui/panels/TemplatePanel.h"

namespace Engine
{
class Label;
}

namespace Client
{

/// The server is closed: whoever has read the notice is logged out.
class StopServicesPanel : public TavGameUI::TemplatePanel
{
public:
    Engine::Link<Engine::Label> _title;
    Engine::Link<Engine::Label> _buttonDesc;
    Engine::Link<Engine::Node> _button;
    Engine::Link<Engine::Label> _desc;

    void OnShowCompleted(const Values& parameters) override;

private:
    void OnCreated() override;
    void ClickButton(Engine::Node& button);
};

} // namespace Client
