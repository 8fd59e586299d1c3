#pragma once

#include "client/base/ComponentBaseSingle.h"

namespace TavAux
{

/// The phone's own services: how fast the server answers, pictures of the screen, notifications, the back
/// key. The Android side calls some of its methods by name, on the object that AndroidBridge names.
class DeviceStatusMonitor : public Client::ComponentBaseSingle<DeviceStatusMonitor>
{
public:
    static constexpr const char* SCREENSHOT_NAME = "LumoplayScreenshot.png";

    /// Finds the gateway and measures the way to it from then on.
    void Init(const std::string& gatewayHost);
    void EnablePingSingal();
    void DisablePingSingal();
    int PingValue = 0; // milliseconds there and back; 0 until the first answer

    void ScreenShot();
    void DoCaptureScreenshotJob(const std::string& path);
    bool IsFileExistByPath(const std::string& path) const;
    void OnScreenShotCallBack(const std::string& message);
    void ARScreenShot();
    void ARScreenShotCallBack();
    void TakePhoto();
    void TakePhotoCallBack(const std::string& result);

    void NotificationSend(int id, const std::string& title, const std::string& contex, int delay); // seconds
    void NotificationClear();

    /// Once closes what is on top; twice within 0.3 s asks whether to leave the game.
    void OnAndroidDeviceBackCall();
    void OnAndroidDeviceBackButtonStateSet();
    void ShowAndroidPermissionSettingPanel(const std::string& permission);
    void JoinQQZoneOneTouch(const std::string& groupId, const std::string& iosGroupKey,
                            const std::string& androidGroupKey);
    void OnAppReStart();
    void SetAndroidOBBDirectoryPath(const std::string& path);

private:
    void OnCreated() override;

    Engine::Routine Ping();
    Engine::Routine CaptureScreen(std::string path);
    Engine::Routine WatchBackKey();

    std::string gateway;
    Engine::RoutineHandle ping;
    bool isBackKeyWatched = false;
    int backPresses = 0;
};

/// Web pages inside the game.
class GWebManager
{
public:
    static void openBuildInUrl(const std::string& url);
    static void openBuildInUrlWithParam(const std::string& url, const std::string& args);
};

} // namespace TavAux
