#pragma once

#include "client/publisher/outside/SocialNetwork.h"
#include "client/publisher/outside/WebView.h"
#include "engine/core/Event.h"
#include "engine/core/Json.h"
#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace GameOrvani
{

class SDKAlertMessage;
class SDKCapture;
class SDKFloatingMenu;
class SDKPermission;
class SDKProgressDialog;
class SDKPushNotification;
class SDKShare;
struct WebMessage;
enum class MRP;

/// Why the fan page is opened.
enum class FbCommOption
{
    FANS_COUNT,
    SHARE,
    INVITE,
    TWITTER
};

/// The publisher's layer as the game sees it: accounts, pages, menu, languages. One object carries it and its
/// parts through all scenes.
///
/// Sources go by theme: StartUpRequests, WebPages, FanPage, LanguageAndRating.
class OrvaniSDK : public Engine::Component
{
public:
    using Texts = std::vector<std::pair<std::string, std::string>>; // in order
    using Json = Engine::Json;

    static constexpr const char* ObjectName = "OrvaniSDK";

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

    bool IsInit() const { return isInit; }
    bool isViewChanged() const { return viewChanged; }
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

    // Pages.
    void open(MRP protocol, bool viewNeedChanged, bool needParams, Texts httpParams, bool isGet);
    void open(const std::string& url, bool viewNeedChanged, bool needParams, const Texts& httpParams,
              bool isGet);
    void CloseWindow();
    void innerServiceWithServerId(const std::string& sid, const std::string& targetUrl);
    void OpenFBCommunity(int sid, FbCommOption a_option);
    void ShowFloatingMenu(bool isShow);

    // Languages and opinions.
    void SetLanguage(const std::string& a_lang, bool needCallback);
    void ShowLanguageSelect();
    void AskRating();
    void AskComment();

    /// Opens an address outside of the game, if it is of one of those schemes.
    static bool OpenURL(const std::string& url, std::initializer_list<std::string_view> schemes);

private:
    void OnCreated() override;
    void OnDestroyed() override;
    void OnApplicationPause(bool isPaused) override;

    void Refuse(const std::string& reason);
    void SetUp();
    void SetUpAlertAndPermission();
    void SetUpWebView();
    void GooglePlayLogin();

    // What is asked at the start. Each is a routine of one request.
    Engine::Routine CheckEnv(std::string gameCode, int version, std::function<void(bool)> answered);
    Engine::Routine GetPromoteInfoFromServer();
    Engine::Routine GetBannerAndMenuAndLangRes();
    /// What the floating menu or the banner shows; the name is for the log.
    Engine::Routine GetMenuPart(const char* name, MRP endpoint,
                                void (SDKFloatingMenu::*setUp)(const std::string&));
    Engine::Routine GetLanguageInfoFromServer(bool needCallback);
    Engine::Routine GetLanguageResourceFromServer(bool needCallback);
    void UsePromoteInfo(const Json& info);
    void DelayOnOnResourceLanguage();
    void HandleUpdateNotify();

    // What pages say.
    void OnLoadComplete(bool ok, const std::string& error);
    void OnReceivedMessage(const std::string& url);
    bool OnWebViewShouldCloseDefault();
    WebView::Insets InsetsForScreenOreitationDefault(int width, int height) const;
    void CloseView();
    /// Nothing comes of what the player began with a page.
    void GiveUp();
    void OnLoginMessage(const WebMessage& message);
    void OnServiceMessage(const WebMessage& message);
    void OnFbCommMessage(const WebMessage& message);
    void OnOpenMessage(const WebMessage& message);
    void OnSelectLanguageMessage(const WebMessage& message);
    void OnNotifySizeMessage(const WebMessage& message);
    void CaptureNewAccount(const WebMessage& message);
    void OnLoginSuccessDefault(const Texts& data);

    // The social network.
    /// As that application, if the player isn't. `then` gets nothing if he was already.
    void FBLogin(const std::string& appId, std::function<void(const SocialNetwork::LoginResult*)> then);
    void AuthCallback(const SocialNetwork::LoginResult* result);
    void QueryEmail(bool a_bNeed);
    void HandleQueryEmail(const std::string& raw);
    void AfterFBCommunityLogin(const SocialNetwork::LoginResult* result);
    void SendFansCount();
    void requestFBCommunity(const Json& packet, FbCommOption option);
    Json MakeCommunityPacket(int pageIndex) const;
    void PostLikeAction();
    void PostTwitterAction();
    void UpdateFBCommShare(bool a_bSuccess);
    void UpdateFBCommInvite(const std::optional<std::vector<std::string>>& recipients);
    void UpdateFBCommTwitter(bool a_bSuccess);

    static inline Engine::Ref<OrvaniSDK> _instance;

    bool isSetUp = false;
    bool isInit = false;
    bool viewChanged = false;
    bool menuEnable = false;
    bool bannerEnable = false;
    bool needInfoAfterChangeLanguage = false;
    Engine::Vector2 currentWebviewSize{100, 100}; // percent of the screen

    Engine::Ref<SDKFloatingMenu> _sdkFloatingMenu;
    Engine::Ref<SDKAlertMessage> _sdkAlertMessage;
    Engine::Ref<SDKPermission> _sdkPermission;
    Engine::Ref<SDKCapture> _sdkCapture;
    Engine::Ref<SDKShare> _sdkShare;
    Engine::Ref<SDKPushNotification> _sdkPush;
    Engine::Ref<SDKProgressDialog> _sdkProgressDialog;

    int serverIdForFB = 0;
    FbCommOption requestOption = FbCommOption::FANS_COUNT;
    bool isLikeForFB = false;
    bool bOnFansPage = false;
    bool isFollowTwitter = false;
    bool bOnTwitter = false;
    bool needLoginAfterQueryEmail = false;
    std::string fbEmail;
    std::string fbUserId;
};

} // namespace GameOrvani
