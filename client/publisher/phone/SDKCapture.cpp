#include "client/publisher/phone/SDKCapture.h"
#include "client/publisher/phone/OrvaniSDKPlugin.h"
#include "client/publisher/phone/SDKPermission.h"
#include "client/publisher/phone/TextStamp.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/wire/GameOrvaniString.h"
#include "client/publisher/wire/Util.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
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

Engine::Routine SDKCapture::CaptureText(std::string mFileName)
{
    co_await Engine::EndOfFrame();
    constexpr int side = 1024;
    constexpr int room = 280; // for the name, at the right
    constexpr int height = 615;
    constexpr float size = 51; // half of what leaves room for ten lines
    const std::string& name = SDKData::Get().UserName;
    const int width = std::min(Engine::CeilToInt(TextStamp::Measure(name, size)), side);
    const int left = side - 1 - width - std::clamp((room - width) / 2, 0, side);
    Engine::Log::Info(Engine::Concat("XY: ", left, " ", height));
    Engine::Images::Pixels picture{.width = side, .height = side};
    picture.bytes.resize(size_t(side) * side * 4);
    TextStamp::Write(picture, name, static_cast<float>(left), height, size);
    OnCaptureResult(Engine::Images::WritePng(mFileName, picture) ? "true" : "false");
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
    Method(
        "CaptureText",
        +[](Self& self, const std::string& file) { self.StartRoutine(self.CaptureText(file)); });
}
