#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace GameOrvani
{

class FanPage;
class OpenPage;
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
    using Texts = std::vector<std::pair<std::string, std::string>>; // in order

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

    /// The publisher's servers have been asked.
    bool IsInit() const;
    static std::string GetUserID();
    static void log(const std::string& message);

    Engine::Event<const Texts&> OnLoginSuccess;
    Engine::Event<const std::string&> OnAnyThingFailed;
    Engine::Event<const std::string&> OnChangeLanguage;
    Engine::Event<> OnResourceLanguage;
    Engine::Event<> OnCloseWindow;
    std::function<void()> OnServiceCancel;
    /// Hears of the token for pushed notices, at once if it is here.
    void SetFCMTokenCallBack(std::function<void(const std::string&)> a_callback);
    void AskPermission(const std::string& permission, const std::string& a_msg1, const std::string& a_msg2,
                       const std::string& a_yes, const std::string& a_no, bool a_isImportant,
                       std::function<void(int)> a_delegate);

    // Accounts.
    void startLogin(const decltype(OnLoginSuccess)::Handler& onLoginSuccess);
    void AfterGetPermission();
    void loginAfterBanner();
    void logout();
    /// He has left the game. Nobody shall reach anybody's service in his name.
    void ForgetPlayer();
    /// For a log: without the token and mail addresses.
    static std::string DescribeLogin(const Texts& login);

    void ShowFloatingMenu(bool isShow);

    // Languages and opinions.
    void SetLanguage(const std::string& a_lang, bool needCallback);
    void ShowLanguageSelect();
    void OnLanguageChosen(const std::string& code);
    void AskRating();
    void AskComment();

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
    void GooglePlayLogin();
    void OnLoginSuccessDefault(const Texts& data);

    static inline Engine::Ref<OrvaniSDK> _instance;

    bool isSetUp = false;
    const std::unique_ptr<StartUpRequests> startUp;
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
