/*
 * Gives the game one scene object that starts the publisher's layer and hands out its parts. An
 * Init() with a flag fills SDKData, compares the call with USE_MR_LANGUAGE, and reaches SetUp()
 * only if the two agree; the forms with a version get that flag from the environment check first.
 * SetUp() adds the phone components to the node and then starts the start-up requests. The parts
 * held by unique_ptr exist from construction on, but the phone components are null until SetUp(),
 * apart from alert and permission, which an earlier AskPermission() adds.
 */
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/analytics/OrvaniAnalytics.h"
#include "client/publisher/phone/LogPlugin.h"
#include "client/publisher/phone/SDKAlertMessage.h"
#include "client/publisher/phone/SDKCapture.h"
#include "client/publisher/phone/SDKFloatingMenu.h"
#include "client/publisher/phone/SDKPermission.h"
#include "client/publisher/phone/SDKProgressDialog.h"
#include "client/publisher/phone/SDKPushNotification.h"
#include "client/publisher/phone/SDKShare.h"
#include "client/publisher/sdk/Account.h"
#include "client/publisher/sdk/FanPage.h"
#include "client/publisher/sdk/Languages.h"
#include "client/publisher/sdk/OpenPage.h"
#include "client/publisher/sdk/RatingPrompt.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/sdk/StartUpRequests.h"
#include "client/publisher/wire/OrvaniNetwork.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/AndroidBridge.h"
#include "engine/net/Url.h"

namespace GameOrvani
{

using Engine::AndroidBridge;
using Engine::Concat;
using Engine::Log;

// StartUpRequests has to be made first, because Account and Languages take a reference to it.
// Members are built in the order the class declares them, so that order must stay as it is.
OrvaniSDK::OrvaniSDK()
    : startUp(std::make_unique<StartUpRequests>(*this)), account(std::make_unique<Account>(*this, *startUp)),
      languages(std::make_unique<Languages>(*this, *startUp)), rating(std::make_unique<RatingPrompt>(*this)),
      page(std::make_unique<OpenPage>(*this)), fanPage(std::make_unique<FanPage>(*this))
{
}

// Defined here because the header only declares the types of the parts, and a unique_ptr needs the
// whole type to delete what it owns.
OrvaniSDK::~OrvaniSDK() = default;

OrvaniSDK& OrvaniSDK::Instance()
{
    if (!_instance)
    {
        _instance = Engine::Node::FindComponent<OrvaniSDK>();
    }
    if (!_instance)
    {
        // Nothing here assigns _instance: OnCreated() of the new component does, and the return
        // below relies on it.
        Engine::Node::Create(ObjectName).Add<OrvaniSDK>();
    }
    return *_instance;
}

void OrvaniSDK::OnCreated()
{
    // A second component, for instance from a scene loaded again, takes its whole node away and
    // leaves _instance with the first.
    if (_instance && _instance != this)
    {
        GetNode().Destroy();
        return;
    }
    _instance = this;
    GetNode().KeepAcrossScenes();
}

void OrvaniSDK::OnDestroyed()
{
    // A duplicate that OnCreated() threw out comes through here too; without the check it would
    // clear the instance that is still in use.
    if (_instance == this)
    {
        _instance = nullptr;
        Outside<WebView>::Get().listener = {};
    }
}

void OrvaniSDK::log(const std::string& message)
{
    LogPlugin::log(message);
}

std::string OrvaniSDK::GetUserID()
{
    return SDKData::Get().UserId;
}

void OrvaniSDK::Init(const std::string& gameCode, bool test, bool a_bThird, const std::string& a_language)
{
    // A refused call leaves isSetUp false, so the other form can still be called afterwards.
    // SDKData then keeps the code and flags of the first call, since its own Init() works only
    // once.
    if (isSetUp)
    {
        log("OrvaniSDK Already Init");
        return;
    }
    SDKData::Init(gameCode, test, a_bThird);
    if (SDKData::Get().Setting.USE_MR_LANGUAGE)
    {
        Refuse("Should not init languge with MRLanguage option");
        return;
    }
    languages->SetLanguage(a_language, false);
    SetUp();
}

void OrvaniSDK::Init(const std::string& gameCode, bool test, bool a_bThird)
{
    if (isSetUp)
    {
        log("OrvaniSDK Already Init");
        return;
    }
    SDKData::Init(gameCode, test, a_bThird);
    if (!SDKData::Get().Setting.USE_MR_LANGUAGE)
    {
        Refuse("Should init languge without MRLanguage option");
        return;
    }
    SetUp();
}

void OrvaniSDK::Init(const std::string& gameCode, int version, bool a_bThird, const std::string& a_language)
{
    // The texts are captured by value, because the answer arrives after this call has returned.
    // `test` is a bool and so picks the Init() with a flag; an int there would pick this form
    // again.
    CheckTest(gameCode, version,
              [this, gameCode, a_bThird, a_language](bool test)
              { Init(gameCode, test, a_bThird, a_language); });
}

void OrvaniSDK::Init(const std::string& gameCode, int version, bool a_bThird)
{
    CheckTest(gameCode, version, [this, gameCode, a_bThird](bool test) { Init(gameCode, test, a_bThird); });
}

void OrvaniSDK::CheckTest(const std::string& gamecode, int version, std::function<void(bool)> resultCallback)
{
    // Without a callback no request is sent at all.
    if (resultCallback)
    {
        StartRoutine(startUp->CheckEnv(gamecode, version, std::move(resultCallback)));
    }
}

void OrvaniSDK::Refuse(const std::string& reason)
{
    Log::Error(reason);
    OnAnyThingFailed.CallEach("SDK failure", reason);
}

void OrvaniSDK::SetUp()
{
    isSetUp = true;
    if (!SDKData::Get().IsThird)
    {
        Account::GooglePlayLogin();
    }
    page->SetUp();
    Engine::Node& node = GetNode();
    _sdkShare = node.Add<SDKShare>();
    _sdkFloatingMenu = node.Add<SDKFloatingMenu>();
    _sdkPush = node.Add<SDKPushNotification>();
    _sdkProgressDialog = node.Add<SDKProgressDialog>();
    SetUpAlertAndPermission();
    _sdkCapture = node.Add<SDKCapture>();
    // Capture works with the permission component, so SetUpAlertAndPermission() has to come before
    // it.
    _sdkCapture->SetUp(*_sdkPermission);
    node.Add<OrvaniNetwork>();
    OnCloseWindow.Add<&OpenPage::CloseWindow>(*page);
    // Comes last: the replies reach for the share, menu and alert components through getters that
    // dereference them, as UsePromoteInfo() does with GetShare().
    startUp->Start();
}

void OrvaniSDK::SetUpAlertAndPermission()
{
    // Both SetUp() and AskPermission() come here, in either order. The two components are added
    // together, so looking at one is enough to keep them from being added twice.
    if (!_sdkAlertMessage)
    {
        _sdkAlertMessage = GetNode().Add<SDKAlertMessage>();
        _sdkPermission = GetNode().Add<SDKPermission>();
        _sdkPermission->SetUp(*_sdkAlertMessage);
    }
}

void OrvaniSDK::SetFCMTokenCallBack(std::function<void(const std::string&)> a_callback)
{
    // A callback that comes before SetUp() is dropped, not kept for later; the caller has to set
    // it again.
    if (!_sdkPush)
    {
        Log::Info("Set Push Callback too early");
        return;
    }
    _sdkPush->SetCallback(std::move(a_callback));
}

void OrvaniSDK::AskPermission(const std::string& permission, const std::string& a_msg1,
                              const std::string& a_msg2, const std::string& a_yes, const std::string& a_no,
                              bool a_isImportant, std::function<void(int)> a_delegate)
{
    // Lets the game ask for a permission before any Init().
    SetUpAlertAndPermission();
    _sdkPermission->AskPermission(permission, a_msg1, a_msg2, a_yes, a_no, a_isImportant,
                                  [a_delegate = std::move(a_delegate)](PermissionResult result)
                                  {
                                      if (a_delegate)
                                      {
                                          a_delegate(static_cast<int>(result));
                                      }
                                  });
}

SDKFloatingMenu& OrvaniSDK::GetMenu() const
{
    return *_sdkFloatingMenu;
}

SDKAlertMessage& OrvaniSDK::GetAlert() const
{
    return *_sdkAlertMessage;
}

SDKCapture& OrvaniSDK::GetCapture() const
{
    return *_sdkCapture;
}

SDKShare& OrvaniSDK::GetShare() const
{
    return *_sdkShare;
}

bool OrvaniSDK::IsInit() const
{
    // Later than IsSetUp(): that one is true as soon as SetUp() begins, this one when the chain of
    // start-up requests has ended.
    return startUp->IsOver();
}

void OrvaniSDK::ShowFloatingMenu(bool isShow)
{
    if (_sdkFloatingMenu)
    {
        _sdkFloatingMenu->ToggleMenu(isShow);
    }
}

void OrvaniSDK::OnApplicationPause(bool isPaused)
{
    // Only the return to the game matters here, not the leaving of it.
    if (isPaused)
    {
        return;
    }
    fanPage->OnReturn();
    // The game can come back before Init(), when SDKData is still empty and IsThird says nothing
    // yet.
    if (SDKData::InstanceExist() && !SDKData::Get().IsThird)
    {
        log("GooglePlay login2");
        Account::GooglePlayLogin();
    }
    OrvaniAnalytics::GoBackToApp();
}

bool OrvaniSDK::OpenURL(const std::string& url, std::initializer_list<std::string_view> schemes)
{
    const std::string scheme = Engine::Url::GetScheme(url);
    if (std::ranges::find(schemes, scheme) == schemes.end())
    {
        Log::Error("an address that the game does not open: " + scheme);
        return false;
    }
    // Android throws from startActivity when no app takes the intent; the calls run inside Guard,
    // whose result is the answer.
    return Engine::Guard(
        "open an address",
        [&url]
        {
            auto& android = AndroidBridge::Get();
            const Engine::Value address =
                android.CallStatic("android.net.Uri", "parse", {Engine::ToValue(url)});
            android.Call("startActivity",
                         {android.Make("android.content.Intent",
                                       {Engine::Value::OfText("android.intent.action.VIEW"), address})});
        });
}

} // namespace GameOrvani

DESCRIBE(GameOrvani::OrvaniSDK, Engine::Component)
{
    // Reading this property goes through Instance(), so it makes the object if there is none yet.
    StaticProperty(
        "Instance", +[] { return &Self::Instance(); });
    Method(
        "ShowLanguageSelect", +[](Self& self) { self.GetLanguages().ShowLanguageSelect(); });
    Method(
        "AskRating", +[](Self& self) { self.GetRating().AskRating(); });
    Property("IsInit", &Self::IsInit);
}
