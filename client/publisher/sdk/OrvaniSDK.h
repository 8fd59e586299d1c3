#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace GameOrvani
{

class Account;
class FanPage;
class Languages;
class OpenPage;
class RatingPrompt;
class SDKAlertMessage;
class SDKCapture;
class SDKFloatingMenu;
class SDKPermission;
class SDKProgressDialog;
class SDKPushNotification;
class SDKShare;
class StartUpRequests;

/// The publisher's layer as the game sees it: accounts, pages, menu, languages. One object carries it and its
/// parts through all scenes.
class OrvaniSDK : public Engine::Component
{
public:
    static constexpr const char* ObjectName = "OrvaniSDK";

    OrvaniSDK();
    ~OrvaniSDK() override;

    /// Made by the first who asks.
    static OrvaniSDK& Instance();
    static bool Exists() { return bool(_instance); }

    // Set-up.
    /// With a language of the game's own; the other form leaves it to the publisher. Which of them may be
    /// called stands in the setting.
    void Init(const std::string& gameCode, bool test, bool a_bThird, const std::string& a_language);
    void Init(const std::string& gameCode, bool test, bool a_bThird);
    /// The same, with the environment check's answer for `test`.
    void Init(const std::string& gameCode, int version, bool a_bThird, const std::string& a_language);
    void Init(const std::string& gameCode, int version, bool a_bThird);
    void CheckTest(const std::string& gamecode, int version, std::function<void(bool)> resultCallback);

    bool IsSetUp() const { return isSetUp; }
    /// The publisher's servers have been asked.
    bool IsInit() const;
    static std::string GetUserID();
    static void log(const std::string& message);

    Engine::Event<const std::string&> OnAnyThingFailed;
    Engine::Event<> OnCloseWindow;
    std::function<void()> OnServiceCancel;
    /// Hears of the token for pushed notices, at once if it is here.
    void SetFCMTokenCallBack(std::function<void(const std::string&)> a_callback);
    void AskPermission(const std::string& permission, const std::string& a_msg1, const std::string& a_msg2,
                       const std::string& a_yes, const std::string& a_no, bool a_isImportant,
                       std::function<void(int)> a_delegate);

    void ShowFloatingMenu(bool isShow);

    Account& GetAccount() const { return *account; }
    Languages& GetLanguages() const { return *languages; }
    RatingPrompt& GetRating() const { return *rating; }
    OpenPage& GetPage() const { return *page; }
    FanPage& GetFanPage() const { return *fanPage; }
    // Of the phone. They are there once it is set up.
    SDKFloatingMenu& GetMenu() const;
    SDKAlertMessage& GetAlert() const;
    SDKCapture& GetCapture() const;
    SDKShare& GetShare() const;

    /// Opens an address outside of the game, if it is of one of those schemes.
    static bool OpenURL(const std::string& url, std::initializer_list<std::string_view> schemes);

private:
    void OnCreated() override;
    void OnDestroyed() override;
    void OnApplicationPause(bool isPaused) override;

    void Refuse(const std::string& reason);
    void SetUp();
    void SetUpAlertAndPermission();

    static inline Engine::Ref<OrvaniSDK> _instance;

    bool isSetUp = false;
    const std::unique_ptr<StartUpRequests> startUp;
    const std::unique_ptr<Account> account;
    const std::unique_ptr<Languages> languages;
    const std::unique_ptr<RatingPrompt> rating;
    const std::unique_ptr<OpenPage> page;
    const std::unique_ptr<FanPage> fanPage;

    Engine::Ref<SDKFloatingMenu> _sdkFloatingMenu;
    Engine::Ref<SDKAlertMessage> _sdkAlertMessage;
    Engine::Ref<SDKPermission> _sdkPermission;
    Engine::Ref<SDKCapture> _sdkCapture;
    Engine::Ref<SDKShare> _sdkShare;
    Engine::Ref<SDKPushNotification> _sdkPush;
    Engine::Ref<SDKProgressDialog> _sdkProgressDialog;
};

} // namespace GameOrvani
