/*
 * Passes both calls straight to the plug-in by the name of its method. Nothing is remembered here:
 * a second show, or a dismissal without a show, is sent on like any other.
 */
#include "client/publisher/phone/SDKProgressDialog.h"
#include "client/publisher/phone/OrvaniSDKPlugin.h"
#include "engine/core/Describe.h"

namespace GameOrvani
{

void SDKProgressDialog::ShowProgressDialog(const std::string& titleId)
{
    OrvaniSDKPlugin::CallProxy("showProgressDialog", {Engine::ToValue(titleId)});
}

void SDKProgressDialog::DismissProgressDialog()
{
    OrvaniSDKPlugin::CallProxy("dismissProgressDialog");
}

} // namespace GameOrvani

DESCRIBE(GameOrvani::SDKProgressDialog, Engine::Component)
{
    Method("ShowProgressDialog", &Self::ShowProgressDialog);
    Method("DismissProgressDialog", &Self::DismissProgressDialog);
}
