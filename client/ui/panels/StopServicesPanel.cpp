/*
 * Shows the server's notice with a single button that logs the player out. The click is bound once
 * on creation, the texts are set at each showing, and a click counts only if the guard begun there
 * lets it through.
 */
#include "client/ui/panels/StopServicesPanel.h"
#include "client/base/Services.h"
#include "client/config/DescriptionFormatter.h"
#include "client/net/NetWorkConnection.h"
#include "client/script/CoreBindLua.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"

namespace Client
{

void StopServicesPanel::OnCreated()
{
    Engine::EventListener::Get(*_button).onClick.Add<&StopServicesPanel::ClickButton>(*this);
}

void StopServicesPanel::OnShowCompleted(const Values& parameters)
{
    // Read first, so the notice is at hand before anything on the panel changes.
    const auto notice = Need<std::string>(parameters, 0, "the server's notice");
    TemplatePanel::OnShowCompleted(parameters);
    Guard();
    const auto& texts = DescriptionFormatter::GetInstance();
    _title->SetText(texts.DescFormat("ui_version_check_stopServices"));
    _buttonDesc->SetText(texts.DescFormat("ui_button_ok"));
    _desc->SetText(notice);
}

void StopServicesPanel::ClickButton(Engine::Node&)
{
    if (!IsMeant())
    {
        return;
    }
    // Set before the logout is sent, so the mark is already there for whatever the logout sets
    // off.
    CoreBindLua::GetInstance().NeedDisposeLuaState = true; // with the next change of scene
    Services::netWorkConnection->GetNode().Send("LogoutGame");
    GetNode().SetActive(false);
}

} // namespace Client

DESCRIBE(Client::StopServicesPanel, TavGameUI::TemplatePanel)
{
    Field("_title", &Self::_title);
    Field("_buttonDesc", &Self::_buttonDesc);
    Field("_button", &Self::_button);
    Field("_desc", &Self::_desc);
}
