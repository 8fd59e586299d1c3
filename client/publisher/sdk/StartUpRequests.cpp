#include "client/publisher/sdk/StartUpRequests.h"
#include "client/publisher/analytics/OrvaniAnalytics.h"
#include "client/publisher/outside/SocialNetwork.h"
#include "client/publisher/phone/OrvaniSDKPlugin.h"
#include "client/publisher/phone/SDKAlertMessage.h"
#include "client/publisher/phone/SDKFloatingMenu.h"
#include "client/publisher/phone/SDKShare.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/wire/GameOrvaniString.h"
#include "client/publisher/wire/Preferences.h"
#include "client/publisher/wire/Signature.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/net/Http.h"
#include "engine/scene/Time.h"

namespace GameOrvani
{

using Engine::Concat;
using Engine::Json;
using Engine::Log;

namespace
{

using Operation = std::shared_ptr<Engine::HttpOperation>;

void TellFailure()
{
    OrvaniSDKPlugin::toast(GameOrvaniString::GetLang(GameOrvaniString::Connect_Fail));
}

Operation Ask(const char* name, MRP endpoint, const Signature::Fields& own)
{
    OrvaniSDK::log(Concat(name, " begin"));
    return Engine::Http::Send({.url = SDKData::Get().GetURL(endpoint),
                               .method = "POST",
                               .body = Engine::Url::WriteForm(Signature::SignEndpoint(own))});
}

/// Nothing, and the player knows, when there was no answer.
std::optional<std::string> Take(const char* name, const Engine::HttpOperation& operation)
{
    const Engine::HttpReply& reply = operation.GetReply();
    if (reply.IsOk())
    {
        return reply.body;
    }
    OrvaniSDK::log(Concat(name, "failed,because networking met error,detail is", reply.Describe()));
    TellFailure();
    return std::nullopt;
}

/// Null, and the player knows, for a reply that isn't what was asked for.
Json Decode(const char* name, const std::string& text, bool hasObject)
{
    std::string error = "it is no such record";
    const Json reply = Json::Parse(text, &error).value_or(nullptr);
    if (reply.IsObject() && (!hasObject || reply["message"].IsObject()))
    {
        return reply;
    }
    OrvaniSDK::log(Concat(name, " failed,exception=", error));
    OrvaniSDK::log(Concat(name, " failed,res.message=", reply["message"].ToText()));
    TellFailure();
    return nullptr;
}

void TellSuccess(const char* name)
{
    OrvaniSDK::log(Concat(name, " return json data success,return "));
}

} // namespace

void StartUpRequests::Start()
{
    sdk.StartRoutine(GetPromoteInfoFromServer());
}

void StartUpRequests::AskLanguage(bool needCallback)
{
    sdk.StartRoutine(GetLanguageInfoFromServer(needCallback));
}

bool StartUpRequests::OnLanguageChosen()
{
    const bool isAwaited = std::exchange(needInfoAfterChangeLanguage, false);
    sdk.StartRoutine(isAwaited ? GetBannerAndMenuAndLangRes() : GetLanguageResourceFromServer(true));
    return !isAwaited;
}

Engine::Routine StartUpRequests::CheckEnv(std::string gameCode, int version,
                                          std::function<void(bool)> answered)
{
    OrvaniSDK::log("CheckEnv begin");
    const std::string form = Engine::Url::WriteForm(Signature::SignCheckEnv(gameCode, version));
    Engine::HttpRequest request{.url = SDKData::GetCheckEnvURL(), .method = "POST", .body = form};
    const Operation operation = Engine::Http::Send(std::move(request));
    co_await operation;
    const Engine::HttpReply& answer = operation->GetReply();
    std::string error;
    const Json reply = answer.IsOk() ? Json::Parse(answer.body, &error).value_or(nullptr) : nullptr;
    if (reply["result"] == Json("0") && reply["message"].IsNumber())
    {
        answered(reply["message"].AsNumber() == 1);
        co_return;
    }
    OrvaniSDK::log(!answer.IsOk() ? "CheckEnv success,but return an error,detail is: " + answer.Describe()
                   : !reply.IsObject() ? "CheckEnv success,but Json To Object error: " + error
                                       : "CheckEnv success,but result = " + reply["result"].ToText());
    TellFailure();
    answered(false);
}

Engine::Routine StartUpRequests::GetPromoteInfoFromServer()
{
    constexpr const char* name = "GetPromoteInfoFromServer";
    const Operation operation = Ask(name, MRP::GET_PROMOTE_INFO, {});
    co_await operation;
    const auto text = Take(name, *operation);
    if (!text)
    {
        co_return;
    }
    TellSuccess(name);
    const Json reply = Decode(name, *text, true);
    if (reply.IsNull())
    {
        co_return;
    }
    UsePromoteInfo(reply["message"]);
    if (SDKData::Get().Setting.USE_MR_LANGUAGE && SDKData::Get().GetUserSelectLanguage().empty())
    {
        const Engine::RoutineHandle check = sdk.StartRoutine(GetLanguageInfoFromServer(false));
        co_await check;
        isOver = true;
        co_return;
    }
    sdk.StartRoutine(GetBannerAndMenuAndLangRes());
}

void StartUpRequests::UsePromoteInfo(const Json& info)
{
    const auto isOn = [&info](const char* section, const char* flag = "enable")
    { return info[section][flag] == Json("true"); };
    OrvaniSDK::log(Concat("social network: ", isOn("Facebook", "enableAnalytic"),
                          ", Google Analytics: ", isOn("GoogleAnalytics"),
                          ", GameAnalytics: ", isOn("GameAnalytics"), ", AppsFlyer: ", isOn("AppsFlyer")));
    SDKData& data = SDKData::Get();
    const Json social = info["Facebook"];
    data.SetFB(FBData::GAME_APP_ID, social["AppID"].ToText());
    data.SetFB(FBData::FANS_ID, social["FansID"].ToText());
    data.SetFB(FBData::TWITTER_ID, social["TwitterID"].ToText());

    // Time stands still behind what the network shows, and goes on as it was.
    const auto shown = [former = std::optional<float>()](bool isGameShown) mutable
    {
        if (!isGameShown && !former)
        {
            former = Engine::Time::GetScale();
            Engine::Time::SetScale(0);
        }
        else if (isGameShown && former)
        {
            Engine::Time::SetScale(*std::exchange(former, std::nullopt));
        }
    };
    Outside<SocialNetwork>::Get().Init({.appId = data.GetFB(FBData::GAME_APP_ID)}, shown);
    sdk.GetShare().Initialize(info);
    if (const Json newest = info["UpdateNotify"]; newest.IsObject())
    {
        Log::Info("has UpdateNotify");
        data.SetNotify(NotifyData::GOOLGE_VERSION, newest["GoogleVersion"].ToText());
        data.SetNotify(NotifyData::APK_VERSION, newest["OfficialApkVersion"].ToText());
        data.SetNotify(NotifyData::GOOGLE_PACKAGE_NAME, newest["GooglePackageName"].ToText());
        data.SetNotify(NotifyData::APK_URL, newest["OfficialApkUrl"].ToText());
    }
    OrvaniAnalytics::Initialize(info);
    menuEnable = isOn("FloatingMenu");
    bannerEnable = isOn("Banner");
}

Engine::Routine StartUpRequests::GetBannerAndMenuAndLangRes()
{
    if (menuEnable)
    {
        const Engine::RoutineHandle menu = sdk.StartRoutine(
            GetMenuPart("GetMenuInfoFromServer", MRP::GET_MENU_INFO, &SDKFloatingMenu::SetUpMenu));
        co_await menu;
    }
    if (bannerEnable)
    {
        const Engine::RoutineHandle banner = sdk.StartRoutine(
            GetMenuPart("GetBannerInfoFromServer", MRP::GET_BANNER_INFO, &SDKFloatingMenu::SetUpBanner));
        co_await banner;
    }
    const Engine::RoutineHandle texts = sdk.StartRoutine(GetLanguageResourceFromServer(true));
    co_await texts;
    isOver = true;
}

Engine::Routine StartUpRequests::GetMenuPart(const char* name, MRP endpoint,
                                             void (SDKFloatingMenu::*setUp)(const std::string&))
{
    const Signature::Fields own{{"language", SDKData::Get().GetUserSelectLanguage()}};
    const Operation operation = Ask(name, endpoint, own);
    co_await operation;
    if (const auto text = Take(name, *operation))
    {
        TellSuccess(name);
        (sdk.GetMenu().*setUp)(*text);
    }
}

Engine::Routine StartUpRequests::GetLanguageInfoFromServer(bool needCallback)
{
    constexpr const char* name = "GetLanguageInfoFromServer";
    constexpr const char* fallback = "zh-TW";
    const bool isPublishers = SDKData::Get().Setting.USE_MR_LANGUAGE;
    const std::string language = isPublishers ? SDKData::Get().SystemLanguage : SDKData::Get().Language;
    const Signature::Fields own{{"language", language}};
    const Operation operation = Ask(name, MRP::CHECK_LANGUAGE, own);
    co_await operation;
    const auto text = Take(name, *operation);
    if (!text)
    {
        co_return;
    }
    const Json reply = Decode(name, *text, false);
    SDKData& data = SDKData::Get();
    if (isPublishers || language == data.Language) // else the answer about a later one may be here already
    {
        data.SetUserSelectLanguage(reply["result"] == Json("0") ? reply["message"].ToText() : fallback);
    }
    TellSuccess(name);
    if (isPublishers)
    {
        needInfoAfterChangeLanguage = true;
        sdk.ShowLanguageSelect();
    }
    else if (data.GetLanguageResVer().empty() || data.GetLanguageResVer() == "0")
    {
        sdk.StartRoutine(GetLanguageResourceFromServer(needCallback));
    }
    OrvaniSDK::log(Concat(name, " end"));
}

Engine::Routine StartUpRequests::GetLanguageResourceFromServer(bool needCallback)
{
    constexpr const char* name = "GetLanguageResourceFromServer";
    const std::string language = SDKData::Get().GetUserSelectLanguage();
    const Signature::Fields own{{"language", language}, {"resver", SDKData::Get().GetLanguageResVer()}};
    const Operation operation = Ask(name, MRP::RESOURCE_LANGUAGE, own);
    co_await operation;
    const auto text = Take(name, *operation);
    // Of a language that the player has left meanwhile nothing stays.
    if (text && language == SDKData::Get().GetUserSelectLanguage())
    {
        const Json reply = Decode(name, *text, true);
        const Json texts = reply["message"];
        const std::string version = texts["version"].ToText();
        if (reply["result"] == Json("0") && texts["map"].IsObject() &&
            version != SDKData::Get().GetLanguageResVer())
        {
            GameOrvaniString::SetLang(texts["map"]);
            // The texts first: a version without them would never be asked for again.
            Preferences::Write(GameOrvaniString::MR_LANGUAGE_MAP, texts["map"].Write());
            SDKData::Get().SetLanguageResVer(version);
            OrvaniSDKPlugin::CallProxy("setLang", {Engine::ToValue(*text)});
        }
        TellSuccess(name);
        OrvaniSDK::log(Concat(name, " end"));
    }
    if (needCallback)
    {
        constexpr float delay = 2;
        sdk.CallLater(delay, [this] { sdk.OnResourceLanguage.CallEach("texts of the publisher"); });
    }
}

void StartUpRequests::HandleUpdateNotify()
{
    const SDKData& data = SDKData::Get();
    const std::string newest =
        data.GetNotify(data.IsThird ? NotifyData::APK_VERSION : NotifyData::GOOLGE_VERSION);
    const auto version = Engine::ParseDouble(newest);
    if (!version || Engine::ParseDouble(data.Setting.packageVersion).value_or(0) >= *version)
    {
        return;
    }
    const auto answered = [](bool isYes)
    {
        const SDKData& known = SDKData::Get();
        if (isYes)
        {
            OrvaniSDK::OpenURL(known.IsThird ? known.GetNotify(NotifyData::APK_URL)
                                             : "market://details?id=" +
                                                   known.GetNotify(NotifyData::GOOGLE_PACKAGE_NAME),
                               {"http", "https", "market"});
        }
    };
    sdk.GetAlert().ShowMessageYESNO(GameOrvaniString::GetLang(GameOrvaniString::LANG_FindNewVer), "YES", "NO",
                                    answered);
}

} // namespace GameOrvani
