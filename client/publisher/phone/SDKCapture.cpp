#include "client/publisher/phone/SDKCapture.h"
#include "client/publisher/phone/OrvaniSDKPlugin.h"
#include "client/publisher/phone/SDKPermission.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/wire/GameOrvaniString.h"
#include "client/publisher/wire/Util.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/AndroidBridge.h"

namespace GameOrvani
{

using Engine::ToValue;

void SDKCapture::OnCreated()
{
    OrvaniSDKPlugin::CallProxy("initCaptureObject", {ToValue(GetNode().GetName())});
}

void SDKCapture::SetUp(SDKPermission& a_permission)
{
    permission = a_permission;
}

void SDKCapture::CaptureScreen(std::function<void(bool)> a_onResult)
{
    Finish(false); // an earlier one that was never answered
    onResult = std::move(a_onResult);
    permission->AskPermission(GameOrvaniString::Permission_Storage,
                              GameOrvaniString::GetLang(GameOrvaniString::Capture_Access),
                              GameOrvaniString::GetLang(GameOrvaniString::Capture_Access_Cancel), true,
                              [this](PermissionResult result) {
                                  result == PermissionResult::GRANTED || result == PermissionResult::ALLOW
                                      ? Capture()
                                      : Finish(false);
                              });
}

void SDKCapture::Capture()
{
    std::string name = "game";
    Engine::Guard("the program's name",
                  [&name] { name = Engine::AndroidBridge::Get().Call("getPackageName", {}).AsText(); });
    const std::string file = Engine::Concat(name, "/", Util::getTimeStampSeconds());
    if (!OrvaniSDKPlugin::CallProxy("startScreenShot", {ToValue(file), ToValue(SDKData::Get().UserName)}))
    {
        Finish(false);
    }
}

void SDKCapture::OnCaptureResult(const std::string& res)
{
    Engine::Log::Info("OnCaptureResult: " + res);
    Finish(Engine::ToLower(res) == "true");
}

void SDKCapture::Finish(bool isCaptured)
{
    if (const auto answered = std::exchange(onResult, {}))
    {
        answered(isCaptured);
    }
}

} // namespace GameOrvani

DESCRIBE(GameOrvani::SDKCapture, Engine::Component)
{
    Method("OnCaptureResult", &Self::OnCaptureResult);
}
