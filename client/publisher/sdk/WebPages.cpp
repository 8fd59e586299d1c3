/*
 * Opens the publisher's web pages and acts on what they say. `open` adds the parameters and hands
 * the request to the shared WebView, whose listener, set in SetUpWebView, brings the pages'
 * messages to OnReceivedMessage. There the message is parsed, the page showing is checked and a
 * handler is picked by the message's path. A log-in begins in startLogin, has its page opened by
 * loginAfterBanner and ends with the OnLoginSuccess handlers. SDKData holds the player and the
 * settings these steps share.
 */
#include "client/publisher/analytics/OrvaniAnalytics.h"
#include "client/publisher/phone/SDKCapture.h"
#include "client/publisher/phone/SDKFloatingMenu.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/sdk/WebMessage.h"
#include "client/publisher/wire/AES.h"
#include "client/publisher/wire/GameOrvaniResultCode.h"
#include "client/publisher/wire/Util.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/graphics/Display.h"
#include "engine/net/Url.h"

namespace GameOrvani
{

using Engine::Concat;
using Engine::Log;
using Result = GameOrvani_RESULT;

namespace
{

constexpr const char* PlatformName = "lumoplay"; // what pages know the game's engine by

bool Says(const WebMessage& message, Result result)
{
    return GameOrvaniResultCode::Is(message.Get("result"), result);
}

} // namespace

void OrvaniSDK::SetUpWebView()
{
    WebView& view = Outside<WebView>::Get();
    // Wraps a method so that it runs only while this object lives; a call that comes from the view
    // after that does nothing.
    const auto callEach = [this](auto method)
    {
        return [self = Engine::Ref(this), method](auto&&... arguments)
        {
            if (self)
            {
                (self.Get()->*method)(arguments...);
            }
        };
    };
    view.listener = {.loaded = callEach(&OrvaniSDK::OnLoadComplete),
                     .message = callEach(&OrvaniSDK::OnReceivedMessage),
                     .scriptEnded = callEach(&OrvaniSDK::OnReceivedMessage),
                     .mayClose = [this] { return OnWebViewShouldCloseDefault(); },
                     .getInsets = [this](int width, int height)
                     { return InsetsForScreenOreitationDefault(width, height); }};
    view.SetBackButton(false);
    view.SetUserAgent("Chrome/60.0.3497.105 Mobile");
}

// Pages are opened

void OrvaniSDK::open(MRP protocol, bool viewNeedChanged, bool needParams, Texts httpParams, bool isGet)
{
    // The list is taken by value because the game's code is added to it here. Callers of the other
    // overload have to bring their own GameID.
    httpParams.emplace_back("GameID", SDKData::Get().GameCode);
    // The address gets its "?" here, since the pairs that `open` builds all begin with "&".
    open(SDKData::Get().GetURL(protocol) + "?t=1", viewNeedChanged, needParams, httpParams, isGet);
}

void OrvaniSDK::open(const std::string& url, bool viewNeedChanged, bool needParams, const Texts& httpParams,
                     bool isGet)
{
    std::string pairs;
    if (needParams)
    {
        // Only the values are escaped, so the keys must be plain names. With needParams false
        // nothing is added, neither these pairs nor the language and the screen's size.
        for (const auto& [key, value] : httpParams)
        {
            pairs += Concat("&", key, "=", Engine::Url::EscapeData(value));
        }
        pairs +=
            Concat("&request_locale=", SDKData::Get().GetUserSelectLanguage_b(), "&platform=", PlatformName,
                   "&width=", Engine::Display::GetWidth(), "&height=", Engine::Display::GetHeight());
    }
    WebView& view = Outside<WebView>::Get();
    // Once a page has needed the view this stays set, even if a later page doesn't need it, until
    // CloseWindow clears it.
    viewChanged |= viewNeedChanged;
    if (isGet)
    {
        view.Load(url + pairs);
    }
    else
    {
        Log::Info(Concat("Post String: ", url, ", ", uint64_t(pairs.size()), " bytes")); // it holds secrets
        view.Post(url, pairs);
    }
    if (viewNeedChanged)
    {
        view.Show();
    }
}

// The view is hidden and not destroyed, so the next `open` loads into the same one.
void OrvaniSDK::CloseWindow()
{
    Outside<WebView>::Get().Hide();
    viewChanged = false;
}

void OrvaniSDK::innerServiceWithServerId(const std::string& sid, const std::string& targetUrl)
{
    log("call  customerService");
    // The packet carries the server as a number, so an id that can't be read as one opens no page.
    const auto server = Engine::ParseInt(sid);
    if (!server)
    {
        return;
    }
    const SDKData& data = SDKData::Get();
    const Json packet = Json::Object({{"gamecode", data.GameCode},
                                      {"sid", *server},
                                      {"uid", data.UserId},
                                      {"rid", data.RoleId},
                                      {"ip", "127.0.0.1"},
                                      {"time", Util::getTimeStampSeconds()},
                                      {"version", SDKData::Version}});
    Engine::Guard("a page's packet",
                  [&]
                  {
                      const std::string secret =
                          AES::EncryptRJ(data.Setting.AES_KEY, data.Setting.AES_IV, packet.Write());
                      // The page wants it escaped twice.
                      open(targetUrl + "?t=1", true, true,
                           {{"data", Engine::Url::EscapeData(secret)}, {"GameID", data.GameCode}}, false);
                  });
}

// The log-in

void OrvaniSDK::startLogin(const decltype(OnLoginSuccess)::Handler& onLoginSuccess)
{
    if (!isSetUp)
    {
        return;
    }
    // The handlers of an earlier call go first, or they would hear of this log-in too. The default
    // one is put back each time, because it stores the player's id and name.
    OnLoginSuccess.Clear();
    OnLoginSuccess.Add<&OrvaniSDK::OnLoginSuccessDefault>(*this);
    if (onLoginSuccess)
    {
        OnLoginSuccess.Add(onLoginSuccess);
    }
    AfterGetPermission();
}

// Clears the way for the log-in: a menu that is showing is put away and marked to come back after
// the page. The log-in page isn't opened here but in loginAfterBanner.
void OrvaniSDK::AfterGetPermission()
{
    Log::Info("After Get Permission");
    SDKFloatingMenu& menu = *_sdkFloatingMenu;
    menu.SetUserNotHide();
    if (menu.bIsShow)
    {
        menu.ToggleMenu(false);
        menu.bShowMenuAfterWebview = true;
    }
    menu.ShowBannerBeforeLogin();
}

void OrvaniSDK::loginAfterBanner()
{
    log("call  startLogin");
    log("game object'name is" + GetNode().GetName());
    log(Concat("version is", SDKData::Version));
    open(MRP::LOGIN, true, true, {{"deviceID", ""}, {"version", SDKData::Version}}, false);
}

std::string OrvaniSDK::DescribeLogin(const Texts& login)
{
    std::string text = "login success:";
    for (const auto& [key, value] : login)
    {
        // The token is known by its key, an e-mail address by its "@" under whatever key it
        // stands. A log-in with userId 7 and a token reads "login success:userId=7 ".
        const bool isSecret = key == "loginToken" || value.find('@') != std::string::npos;
        text += isSecret ? "" : Concat(key, "=", value, " ");
    }
    return text;
}

void OrvaniSDK::OnLoginSuccessDefault(const Texts& login)
{
    SDKData& data = SDKData::Get();
    for (const auto& [key, value] : login)
    {
        if (key == "userId")
        {
            // This has to be compared before UserId is overwritten, as only the old id tells
            // whether the player has changed.
            fbEmail = value == data.UserId ? fbEmail : ""; // another player's
            data.UserId = value;
        }
        else if (key == "userName")
        {
            data.UserName = value;
        }
    }
    OrvaniAnalytics::MRLoginFinish();
    SocialNetwork& network = Outside<SocialNetwork>::Get();
    const std::string game = data.GetFB(FBData::GAME_APP_ID);
    // OnLoginMessage logs in to the network with MR_APP_ID. A session under an id other than the
    // game's is ended before the switch, while one that is already the game's is kept.
    if (network.IsLoggedIn() && network.GetAppId() != game)
    {
        network.LogOut();
    }
    network.SwitchAppId(game);
    HandleUpdateNotify();
}

// Pages speak

void OrvaniSDK::OnLoadComplete(bool ok, const std::string& error)
{
    // A page that loaded needs nothing done, and a failure that nobody listens for isn't logged
    // either.
    if (!ok && !OnAnyThingFailed.IsEmpty())
    {
        Log::Warning("Load Fail: " + error);
        OnAnyThingFailed.CallEach("page not loaded", error);
    }
}

bool OrvaniSDK::OnWebViewShouldCloseDefault()
{
    CloseView();
    return false; // it is only hidden
}

// The listeners hear of the close first, and then the menu is told that the page is gone.
void OrvaniSDK::CloseView()
{
    OnCloseWindow.CallEach("page closed");
    _sdkFloatingMenu->ReturnAfterWebview();
}

// Unlike CloseView this doesn't tell the OnCloseWindow listeners, so both callers do that
// beforehand.
void OrvaniSDK::GiveUp()
{
    _sdkFloatingMenu->ReturnAfterWebview();
    if (OnServiceCancel)
    {
        OnServiceCancel();
    }
}

void OrvaniSDK::OnReceivedMessage(const std::string& url)
{
    const WebMessage message = WebMessage::Parse(url);
    if (Says(message, Result::CANCEL)) // from any page, or the player would be locked in
    {
        OnCloseWindow.CallEach("page closed");
        GiveUp();
        return;
    }
    // The address is asked of the view and not read from the message, since a page can write what
    // it likes into its message.
    const std::string page = Outside<WebView>::Get().GetAddress();
    if (!SDKData::Get().IsPublisherURL(page))
    {
        Log::Error("a page that is not the publisher's wants something: " + Engine::Url::GetOrigin(page));
        return;
    }
    static const std::map<std::string, void (OrvaniSDK::*)(const WebMessage&)> handlers{
        {"Login", &OrvaniSDK::OnLoginMessage},
        {"Service", &OrvaniSDK::OnServiceMessage},
        {"FbComm", &OrvaniSDK::OnFbCommMessage},
        {"Open", &OrvaniSDK::OnOpenMessage},
        {"SelectLanguage", &OrvaniSDK::OnSelectLanguageMessage},
        {"NotifySize", &OrvaniSDK::OnNotifySizeMessage}};
    // The path must match exactly, case included; Parse has already dropped a slash at its end. A
    // known path without a result is passed over silently.
    const auto handler = handlers.find(message.path);
    if (handler == handlers.end())
    {
        Log::Error("OrvaniSDK: protocol error " + message.path);
    }
    else if (message.Has("result"))
    {
        (this->*handler->second)(message);
    }
}

void OrvaniSDK::OnLoginMessage(const WebMessage& message)
{
    // The id and the token, which comes as "message", must both be there. A missing name is handed
    // on as empty text.
    if (Says(message, Result::SUCCESS) && message.Has("user_id") && message.Has("message"))
    {
        OnLoginSuccess.CallEach("log-in", {{"userId", message.Get("user_id")},
                                           {"loginToken", message.Get("message")},
                                           {"userName", message.Get("user_name")}});
        CloseView();
    }
    else if (Says(message, Result::FB_LOGIN))
    {
        FBLogin(SDKData::Get().GetFB(FBData::MR_APP_ID),
                [this](const SocialNetwork::LoginResult* login) { AuthCallback(login); });
        // The menu isn't brought back yet, because the log-in goes on in AuthCallback.
        OnCloseWindow.CallEach("page closed");
    }
    else if (message.Get("result") == "ONECREATE")
    {
        CaptureNewAccount(message);
    }
}

/// The player has no other proof of it than the picture.
void OrvaniSDK::CaptureNewAccount(const WebMessage& message)
{
    // The listeners hear of the close before the capture starts, so a failed capture needs no more
    // than GiveUp.
    OnCloseWindow.CallEach("page closed");
    SDKData::Get().UserName = message.Get("user_name");
    _sdkCapture->CaptureScreen(
        [this](bool isCaptured)
        {
            if (isCaptured)
            {
                open(MRP::ONEKEY_CAPTURE, true, true, {{"deviceID", ""}, {"version", SDKData::Version}},
                     false);
            }
            else
            {
                GiveUp();
            }
        });
}

void OrvaniSDK::OnServiceMessage(const WebMessage& message)
{
    // Other results are ignored and leave the page open.
    if (Says(message, Result::PARAM_NOT_ENOUGH))
    {
        log("customerService has error  E001");
        CloseView();
    }
}

void OrvaniSDK::OnOpenMessage(const WebMessage& message)
{
    // The page sends the address in two pieces: "message" is the scheme and "result" is what
    // follows "://". Since the rest travels as the result, OnReceivedMessage finds the result it
    // insists on.
    const std::string rest = message.Get("result");
    log(Concat("url:", Engine::Url::GetOrigin(Concat(message.Get("message"), "://", rest))));
    OpenURL(Concat(message.Get("message"), "://", rest),
            {"http", "https", "mailto", "market", "fb", "twitter"});
    CloseView();
}

void OrvaniSDK::OnNotifySizeMessage(const WebMessage& message)
{
    // The text is "width,height" in per cent of the screen, such as "80,60". An unreadable number
    // or a missing height leaves the old size as it was, and "0,150" is stored as 1 by 100.
    const auto parts = Engine::Split(message.Get("message"), ',');
    const auto width = Engine::ParseInt(parts[0]);
    const auto height = parts.size() >= 2 ? Engine::ParseInt(parts[1]) : std::nullopt;
    if (Says(message, Result::SUCCESS) && width && height)
    {
        currentWebviewSize = {std::clamp(*width, 1, 100), std::clamp(*height, 1, 100)};
        Log::Info(Concat("webview size change: ", *width, " , ", *height));
        // The new size has to be stored by now, as the insets are worked out from it.
        Outside<WebView>::Get().Arrange();
    }
}

WebView::Insets OrvaniSDK::InsetsForScreenOreitationDefault(int width, int height) const
{
    // What the page leaves free is halved between opposite sides: a height of 80 on a screen of
    // 1000 gives 20 * 1000 / 200 = 100 above and 100 below. Multiplying before dividing keeps
    // whole-number division from losing the share. Sizes from 1 to 100 keep the insets from going
    // negative.
    const int top = (100 - Engine::ToInt(currentWebviewSize.y)) * height / 200;
    const int left = (100 - Engine::ToInt(currentWebviewSize.x)) * width / 200;
    return {top, left, top, left};
}

} // namespace GameOrvani
