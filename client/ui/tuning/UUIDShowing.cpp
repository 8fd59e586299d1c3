/*
 * Collects digits and shows the device's identifier once they equal the configured code. Button 1
 * also compares after adding its digit, while 2 and 3 only add theirs, so a code that ends in one
 * of those needs a separate call of ShowUUID.
 */
#include "client/ui/tuning/UUIDShowing.h"
#include "client/base/Settings.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Describe.h"
#include "engine/device/Device.h"

namespace Client
{

void UUIDShowing::OnClickButton1()
{
    entered += "1";
    ShowUUID();
}

void UUIDShowing::ShowUUID()
{
    const std::string code = Settings::GetText("accessCode");
    // The whole entry must match, so a wrong digit stays in the way until the fourth button clears
    // it.
    if (!code.empty() && entered == code)
    {
        entered.clear();
        UIManager::Ask({.text = "UUID: \n" + Engine::Device::GetUniqueId(), .hasOneButton = true});
    }
}

} // namespace Client

DESCRIBE(Client::UUIDShowing, Engine::Component)
{
    Method("OnClickButton1", &Self::OnClickButton1);
    Method("OnClickButton2", &Self::OnClickButton2);
    Method("OnClickButton3", &Self::OnClickButton3);
    Method("OnClickButton4", &Self::OnClickButton4);
    Method("ShowUUID", &Self::ShowUUID);
}
