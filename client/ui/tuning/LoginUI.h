#pragma once

#include "client/ui/panels/TemplatePanel.h"

namespace Engine
{
class ProgressBar;
class TextInput;
} // namespace Engine

namespace Client
{

/// For developers: whoever opens it is logged in as somebody new at once, without a publisher. That takes
/// the log-in token of the settings.
class LoginUI : public TavGameUI::TemplatePanel
{
public:
    Engine::Link<Engine::TextInput> UIDInputFeild;
    Engine::Link<Engine::ProgressBar> ProgressBar;

    void OnLoginBtn();
    void SetValue(float value);

private:
    void OnStarted() override;
};

} // namespace Client
