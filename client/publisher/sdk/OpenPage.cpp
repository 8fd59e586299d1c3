#include "client/publisher/sdk/OpenPage.h"
#include "client/publisher/phone/SDKCapture.h"
#include "client/publisher/phone/SDKFloatingMenu.h"
#include "client/publisher/sdk/Account.h"
#include "client/publisher/sdk/FanPage.h"
#include "client/publisher/sdk/Languages.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/sdk/WebMessage.h"
#include "client/publisher/wire/AES.h"
#include "client/publisher/wire/GameOrvaniResultCode.h"
#include "client/publisher/wire/Util.h"
#include "engine/core/Guard.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/graphics/Display.h"
#include "engine/net/Url.h"

namespace GameOrvani
{

using Engine::Concat;
using Engine::Json;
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

void OpenPage::SetUp()
{
    WebView& view = Outside<WebView>::Get();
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
    view.listener = {.loaded = callEach(&OpenPage::OnLoadComplete),
                     .message = callEach(&OpenPage::OnReceivedMessage),
                     .scriptEnded = callEach(&OpenPage::OnReceivedMessage),
                     .mayClose = [this] { return OnWebViewShouldCloseDefault(); },
                     .getInsets = [this](int width, int height)
                     { return InsetsForScreenOreitationDefault(width, height); }};
    view.SetBackButton(false);
    view.SetUserAgent("Chrome/60.0.3497.105 Mobile");
}

// Pages are opened

void OpenPage::open(MRP protocol, bool viewNeedChanged, bool needParams, Texts httpParams, bool isGet)
{
    httpParams.emplace_back("GameID", SDKData::Get().GameCode);
    open(SDKData::Get().GetURL(protocol) + "?t=1", viewNeedChanged, needParams, httpParams, isGet);
}

void OpenPage::open(const std::string& url, bool viewNeedChanged, bool needParams, const Texts& httpParams,
                    bool isGet)
{
    std::string pairs;
    if (needParams)
    {
        for (const auto& [key, value] : httpParams)
        {
            pairs += Concat("&", key, "=", Engine::Url::EscapeData(value));
        }
        pairs +=
            Concat("&request_locale=", SDKData::Get().GetUserSelectLanguage_b(), "&platform=", PlatformName,
                   "&width=", Engine::Display::GetWidth(), "&height=", Engine::Display::GetHeight());
    }
    WebView& view = Outside<WebView>::Get();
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

void OpenPage::CloseWindow()
{
    Outside<WebView>::Get().Hide();
    viewChanged = false;
}

void OpenPage::innerServiceWithServerId(const std::string& sid, const std::string& targetUrl)
{
    OrvaniSDK::log("call  customerService");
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

// Pages speak

void OpenPage::OnLoadComplete(bool ok, const std::string& error)
{
    if (!ok && !sdk.OnAnyThingFailed.IsEmpty())
    {
        Log::Warning("Load Fail: " + error);
        sdk.OnAnyThingFailed.CallEach("page not loaded", error);
    }
}

bool OpenPage::OnWebViewShouldCloseDefault()
{
    CloseView();
    return false; // it is only hidden
}

void OpenPage::CloseView()
{
    sdk.OnCloseWindow.CallEach("page closed");
    sdk.GetMenu().ReturnAfterWebview();
}

void OpenPage::GiveUp()
{
    sdk.GetMenu().ReturnAfterWebview();
    if (sdk.OnServiceCancel)
    {
        sdk.OnServiceCancel();
    }
}

void OpenPage::OnReceivedMessage(const std::string& url)
{
    const WebMessage message = WebMessage::Parse(url);
    if (Says(message, Result::CANCEL)) // from any page, or the player would be locked in
    {
        sdk.OnCloseWindow.CallEach("page closed");
        GiveUp();
        return;
    }
    const std::string page = Outside<WebView>::Get().GetAddress();
    if (!SDKData::Get().IsPublisherURL(page))
    {
        Log::Error("a page that is not the publisher's wants something: " + Engine::Url::GetOrigin(page));
        return;
    }
    static const std::map<std::string, void (*)(OpenPage&, const WebMessage&)> handlers{
        {"Login", [](OpenPage& self, const WebMessage& said) { self.OnLoginMessage(said); }},
        {"Service", [](OpenPage& self, const WebMessage& said) { self.OnServiceMessage(said); }},
        {"FbComm", [](OpenPage& self, const WebMessage& said) { self.sdk.GetFanPage().OnMessage(said); }},
        {"Open", [](OpenPage& self, const WebMessage& said) { self.OnOpenMessage(said); }},
        {"SelectLanguage",
         [](OpenPage& self, const WebMessage& said) { self.sdk.GetLanguages().Choose(said.Get("result")); }},
        {"NotifySize", [](OpenPage& self, const WebMessage& said) { self.OnNotifySizeMessage(said); }}};
    const auto handler = handlers.find(message.path);
    if (handler == handlers.end())
    {
        Log::Error("OrvaniSDK: protocol error " + message.path);
    }
    else if (message.Has("result"))
    {
        handler->second(*this, message);
    }
}

void OpenPage::OnLoginMessage(const WebMessage& message)
{
    if (Says(message, Result::SUCCESS) && message.Has("user_id") && message.Has("message"))
    {
        sdk.GetAccount().OnLoginSuccess.CallEach("log-in", {{"userId", message.Get("user_id")},
                                                            {"loginToken", message.Get("message")},
                                                            {"userName", message.Get("user_name")}});
        CloseView();
    }
    else if (Says(message, Result::FB_LOGIN))
    {
        sdk.GetFanPage().LogIn();
        sdk.OnCloseWindow.CallEach("page closed");
    }
    else if (message.Get("result") == "ONECREATE")
    {
        CaptureNewAccount(message);
    }
}

/// The player has no other proof of it than the picture.
void OpenPage::CaptureNewAccount(const WebMessage& message)
{
    sdk.OnCloseWindow.CallEach("page closed");
    SDKData::Get().UserName = message.Get("user_name");
    sdk.GetCapture().CaptureScreen(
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

void OpenPage::OnServiceMessage(const WebMessage& message)
{
    if (Says(message, Result::PARAM_NOT_ENOUGH))
    {
        OrvaniSDK::log("customerService has error  E001");
        CloseView();
    }
}

void OpenPage::OnOpenMessage(const WebMessage& message)
{
    if (!message.Has("message"))
    {
        return;
    }
    const std::string rest = message.Get("result");
    OrvaniSDK::log(Concat("url:", Engine::Url::GetOrigin(Concat(message.Get("message"), "://", rest))));
    OrvaniSDK::OpenURL(Concat(message.Get("message"), "://", rest),
                       {"http", "https", "mailto", "market", "fb", "twitter"});
    CloseView();
}

void OpenPage::OnNotifySizeMessage(const WebMessage& message)
{
    const auto parts = Engine::Split(message.Get("message"), ',');
    const auto width = Engine::ParseInt(parts[0]);
    const auto height = parts.size() >= 2 ? Engine::ParseInt(parts[1]) : std::nullopt;
    if (Says(message, Result::SUCCESS) && width && height)
    {
        currentWebviewSize = {std::clamp(*width, 1, 100), std::clamp(*height, 1, 100)};
        Log::Info(Concat("webview size change: ", *width, " , ", *height));
        Outside<WebView>::Get().Arrange();
    }
}

WebView::Insets OpenPage::InsetsForScreenOreitationDefault(int width, int height) const
{
    const int top = (100 - Engine::ToInt(currentWebviewSize.y)) * height / 200;
    const int left = (100 - Engine::ToInt(currentWebviewSize.x)) * width / 200;
    return {top, left, top, left};
}

} // namespace GameOrvani
