/*
 * Connects the game's panels with services of the Android phone. Requests go out through
 * AndroidBridge by method name, and the callback methods here turn results into tips and panels
 * through UIManager. Longer work runs in routines: one measures the round trip to the gateway and
 * leaves it in PingValue, one saves and copies a screenshot, one counts presses of the back key.
 * Init has to supply the gateway's address before the ping routine has a place to reach. The
 * tables at the end make the methods callable by name.
 */
#include "client/ui/DeviceStatusMonitor.h"
#include "client/base/DiskManager.h"
#include "client/config/DescriptionFormatter.h"
#include "client/config/GlobalSetting.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/device/AndroidBridge.h"
#include "engine/device/Application.h"
#include "engine/device/Echo.h"
#include "engine/graphics/Display.h"
#include "engine/io/Files.h"
#include "engine/scene/Node.h"
#include "engine/scene/World.h"

namespace TavAux
{

using Client::UIManager;
using Engine::AndroidBridge;
using Engine::Log;

// The gateway's address, the ping handle and the count of back presses live in this object, so it
// has to survive a change of scene.
void DeviceStatusMonitor::OnCreated()
{
    GetNode().KeepAcrossScenes();
}

// The running measurement stops first, so the old gateway is not measured while the new name is
// being resolved. Pinging starts again only when the address arrives.
void DeviceStatusMonitor::Init(const std::string& gatewayHost)
{
    DisablePingSingal();
    Engine::Echo::Resolve(gatewayHost,
                          [self = Engine::Ref(this)](const std::string& address)
                          {
                              // The answer may come after the monitor is gone; then it is dropped.
                              if (self)
                              {
                                  self->gateway = address;
                                  self->EnablePingSingal();
                              }
                          });
}

// Stops before it starts, so that two calls in a row leave one routine. Otherwise the first would
// run on with no handle left to stop it by.
void DeviceStatusMonitor::EnablePingSingal()
{
    DisablePingSingal();
    ping = StartRoutine(Ping());
}

// Init gets here before any routine was started, and Ping may have ended by itself, so the handle
// need not belong to a running routine. PingValue keeps its last value.
void DeviceStatusMonitor::DisablePingSingal()
{
    StopRoutine(ping);
}

// Each round sends one echo, waits for it, stores its time and rests for five seconds. The address
// is read anew in every round.
Engine::Routine DeviceStatusMonitor::Ping()
{
    constexpr int patience = 20;
    for (;;)
    {
        auto echo = std::make_unique<Engine::Echo>(gateway);
        for (int requests = 0; !echo->IsDone(); ++requests)
        {
            co_await Engine::WaitSeconds(0.1);
            // The count starts at 0 and first exceeds 20 at 21, in the 22nd pass: about 2.2
            // seconds of waiting plus the frames in between. A slower answer ends the routine, and
            // PingValue keeps the last time measured.
            if (requests > patience)
            {
                co_return; // until somebody switches it on again
            }
            co_await Engine::NextFrame();
        }
        PingValue = echo->GetTime();
        // The finished echo is released before the pause instead of being held through it.
        echo.reset();
        co_await Engine::WaitSeconds(5);
    }
}

void DeviceStatusMonitor::ScreenShot()
{
    Log::Info("StartScreenShot");
    AndroidBridge::Get().Call("StartScreenShot", {});
}

void DeviceStatusMonitor::DoCaptureScreenshotJob(const std::string& path)
{
    StartRoutine(CaptureScreen(path));
}

// The path is taken by value: the routine goes on after its caller has returned, when a reference
// to the caller's string could dangle.
Engine::Routine DeviceStatusMonitor::CaptureScreen(std::string path)
{
    co_await Engine::EndOfFrame();
    const std::filesystem::path picture = Engine::Application::persistentFolder / SCREENSHOT_NAME;
    if (!Engine::Display::SavePicture(picture))
    {
        co_return;
    }
    // Copied, not renamed: the gallery may lie on another disk.
    if (Engine::Files::Copy(picture, path))
    {
        // Reached only when the copy has worked. After a failed copy the picture stays in the
        // persistent folder and no success tip appears.
        Engine::Files::Delete(picture);
        OnScreenShotCallBack({});
    }
}

bool DeviceStatusMonitor::IsFileExistByPath(const std::string& path) const
{
    return Client::DiskManager::IsFileExists(path);
}

// CaptureScreen calls this itself with an empty message. The text is ignored: being called at all
// means success.
void DeviceStatusMonitor::OnScreenShotCallBack(const std::string&)
{
    UIManager::ShowTextTip(
        Client::DescriptionFormatter::GetInstance().DescFormat("register_panel_screenshot_success"));
    UIManager::CloseTipPanel("RegisterAccountPanel");
}

void DeviceStatusMonitor::ARScreenShot()
{
    ARScreenShotCallBack();
}

void DeviceStatusMonitor::ARScreenShotCallBack()
{
    UIManager::ShowUIPanel("ARPanel");
}

void DeviceStatusMonitor::TakePhoto()
{
    AndroidBridge::Get().CallWith("StartTakePhoto", Engine::Application::persistentFolder.string());
}

void DeviceStatusMonitor::TakePhotoCallBack(const std::string& result)
{
    Log::Info(result);
    UIManager::ShowUIPanel("ChangeIconPanel", true, {Engine::ToValue(result)});
}

void DeviceStatusMonitor::NotificationSend(int id, const std::string& title, const std::string& contex,
                                           int delay)
{
    Log::Info("OnNotificationSend !!!");
    // Seconds become milliseconds, 60 becoming 60000. A delay of 3000000 would give 3000000000,
    // more than a 32-bit int holds, so the product is made in 64 bits and only then brought back
    // to int.
    AndroidBridge::Get().CallWith("onNotificationShowDelay", id, title, contex,
                                  Engine::Saturate<int>(int64_t(delay) * 1000));
}

void DeviceStatusMonitor::NotificationClear()
{
    AndroidBridge::Get().Call("onNotificationClear", {});
}

// The first press starts the watcher; presses during its wait only raise the count that it reads
// at the end.
void DeviceStatusMonitor::OnAndroidDeviceBackCall()
{
    ++backPresses;
    if (!isBackKeyWatched)
    {
        StartRoutine(WatchBackKey());
    }
}

Engine::Routine DeviceStatusMonitor::WatchBackKey()
{
    isBackKeyWatched = true;
    Log::Info("GetKeyDown KeyCode.Escape  Back");
    // The first press acts at once, without waiting for a second, so a double press has also been
    // through this call.
    UIManager::ClosePanelByDevice();
    co_await Engine::WaitRealSeconds(0.3); // a paused game can be left too
    Log::Info(Engine::Concat("GetKeyDown KeyCode.Escape  ShowB TouchCount:", backPresses));
    isBackKeyWatched = false;
    // One press leaves 1 and nothing more happens; two leave 2, and the exit follows. The exchange
    // also sets the count to 0, so the next press begins a new series.
    if (std::exchange(backPresses, 0) > 1)
    {
        Log::Info("GetKeyDown KeyCode.Escape  Exit");
        UIManager::ExitGameByDevice();
    }
}

void DeviceStatusMonitor::OnAndroidDeviceBackButtonStateSet()
{
    AndroidBridge::Get().CallWith("OnCustomBackStateSet",
                                  GlobalSetting::GetValueByName("AndroidDeviceBackButtonOpen"));
}

void DeviceStatusMonitor::ShowAndroidPermissionSettingPanel(const std::string& permission)
{
    const auto parts = Engine::Split(permission, '.'); // "android.permission.CAMERA"
    // The example has three parts and gives "CAMERA"; a bare "CAMERA" has one part and gives
    // itself. The result is the key of the text to show.
    const std::string& key = parts.size() > 2 ? parts[2] : parts.back();
    UIManager::Ask({.text = Client::DescriptionFormatter::GetInstance().DescFormat(key),
                    .confirm = [] { AndroidBridge::Get().Call("ShowPermissionSettingPanel", {}); }});
}

// Only the Android key is used; the two unnamed parameters are accepted and ignored.
void DeviceStatusMonitor::JoinQQZoneOneTouch(const std::string&, const std::string&,
                                             const std::string& androidGroupKey)
{
    if (!AndroidBridge::Get().CallWith("JoinQQGroup", androidGroupKey).AsBool())
    {
        UIManager::ShowTextTip("Join Failed!");
    }
}

void DeviceStatusMonitor::SetAndroidOBBDirectoryPath(const std::string& path)
{
    Client::DiskManager::OBBDIRECTORY_PATH = path;
}

void DeviceStatusMonitor::OnAppReStart()
{
    Engine::World::Quit();
    AndroidBridge::Get().Call("OnApplicationReStart", {});
}

void GWebManager::openBuildInUrl(const std::string& url)
{
    AndroidBridge::Get().CallStatic("com.lumoplay.gwebviewlib.GWebManager", "openUrl",
                                    {AndroidBridge::Get().GetActivity(), Engine::ToValue(url)});
}

void GWebManager::openBuildInUrlWithParam(const std::string& url, const std::string& args)
{
    AndroidBridge::Get().CallStatic(
        "com.lumoplay.gwebviewlib.GWebManager", "openUrl",
        {AndroidBridge::Get().GetActivity(), Engine::ToValue(url), Engine::ToValue(args)});
}

} // namespace TavAux

// The quoted names are what callers by name depend on, odd spellings included. A C++ method can be
// renamed freely, its string cannot.
DESCRIBE(TavAux::DeviceStatusMonitor, Engine::Component)
{
    // The lambda hands out the instance's address, and the plus sign turns it into a plain
    // function pointer.
    StaticProperty(
        "Instance", +[] { return &Self::GetInstance(); });
    Field("PingValue", &Self::PingValue);
    Method("Init", &Self::Init);
    Method("EnablePingSingal", &Self::EnablePingSingal);
    Method("DisablePingSingal", &Self::DisablePingSingal);
    Method("ScreenShot", &Self::ScreenShot);
    Method("DoCaptureScreenshotJob", &Self::DoCaptureScreenshotJob);
    Method("IsFileExistByPath", &Self::IsFileExistByPath);
    Method("OnScreenShotCallBack", &Self::OnScreenShotCallBack);
    Method("ARScreenShot", &Self::ARScreenShot);
    Method("ARScreenShotCallBack", &Self::ARScreenShotCallBack);
    Method("TakePhoto", &Self::TakePhoto);
    Method("TakePhotoCallBack", &Self::TakePhotoCallBack);
    Method("NotificationSend", &Self::NotificationSend);
    Method("NotificationClear", &Self::NotificationClear);
    Method("OnAndroidDeviceBackCall", &Self::OnAndroidDeviceBackCall);
    Method("OnAndroidDeviceBackButtonStateSet", &Self::OnAndroidDeviceBackButtonStateSet);
    Method("ShowAndroidPermissionSettingPanel", &Self::ShowAndroidPermissionSettingPanel);
    Method("JoinQQZoneOneTouch", &Self::JoinQQZoneOneTouch);
    Method("OnAppReStart", &Self::OnAppReStart);
    Method("SetAndroidOBBDirectoryPath", &Self::SetAndroidOBBDirectoryPath);
}

DESCRIBE(TavAux::GWebManager)
{
    Static("openBuildInUrl", &Self::openBuildInUrl);
    Static("openBuildInUrlWithParam", &Self::openBuildInUrlWithParam);
}
