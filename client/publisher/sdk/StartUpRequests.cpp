/*
 * Runs the publisher's start-up requests as routines on the SDK object, one after another. The
 * promotion info comes first, because its reply sets the social network up and decides whether
 * menu and banner are fetched at all. After it comes either the language check or GoOn() with
 * menu, banner and texts, and both ways end by setting isOver. CheckEnv() stands apart: it runs
 * before the set-up and only finds the test flag. HandleUpdateNotify() works on the versions that
 * UsePromoteInfo() stored.
 */
#include "client/publisher/sdk/StartUpRequests.h"
#include "client/publisher/analytics/OrvaniAnalytics.h"
#include "client/publisher/outside/SocialNetwork.h"
#include "client/publisher/phone/SDKAlertMessage.h"
#include "client/publisher/phone/SDKFloatingMenu.h"
#include "client/publisher/phone/SDKShare.h"
#include "client/publisher/sdk/InfoRequest.h"
#include "client/publisher/sdk/Languages.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/wire/GameOrvaniString.h"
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

void StartUpRequests::Start()
{
    sdk.StartRoutine(GetPromoteInfoFromServer());
}

void StartUpRequests::GoOn()
{
    sdk.StartRoutine(GetBannerAndMenuAndLangRes());
}

// The parameters are taken by value because the routine goes on after its caller has returned,
// when references could point to nothing.
Engine::Routine StartUpRequests::CheckEnv(std::string gameCode, int version,
                                          std::function<void(bool)> answered)
{
    OrvaniSDK::log("CheckEnv begin");
    const std::string form = Engine::Url::WriteForm(Signature::SignCheckEnv(gameCode, version));
    Engine::HttpRequest request{.url = SDKData::GetCheckEnvURL(), .method = "POST", .body = form};
    const auto operation = Engine::Http::Send(std::move(request));
    co_await operation;
    // A reference into the operation, which therefore stays in a local until the end.
    const Engine::HttpReply& answer = operation->GetReply();
    std::string error;
    // A failed request and an unreadable body both leave null here and so fall through to the
    // failure below.
    const Json reply = answer.IsOk() ? Json::Parse(answer.body, &error).value_or(nullptr) : nullptr;
    if (reply["result"] == Json("0") && reply["message"].IsNumber())
    {
        // Expects "result" as text and "message" as a number: "0" with 1 means test, "0" with any
        // other number means not.
        answered(reply["message"].AsNumber() == 1);
        co_return;
    }
    OrvaniSDK::log(!answer.IsOk() ? "CheckEnv success,but return an error,detail is: " + answer.Describe()
                   : !reply.IsObject() ? "CheckEnv success,but Json To Object error: " + error
                                       : "CheckEnv success,but result = " + reply["result"].ToText());
    InfoRequest::TellFailure();
    // The caller gets an answer after a failure too, so a waiting Init() goes on, without the test
    // servers.
    answered(false);
}

Engine::Routine StartUpRequests::GetPromoteInfoFromServer()
{
    const InfoRequest request("GetPromoteInfoFromServer", MRP::GET_PROMOTE_INFO, {});
    co_await request.GetOperation();
    const auto text = request.Take();
    if (!text)
    {
        co_return;
    }
    request.NoteSuccess();
    const Json reply = request.Decode(*text, true);
    if (reply.IsNull())
    {
        co_return;
    }
    UsePromoteInfo(reply["message"]);
    // Under the publisher's language a player without a stored choice goes to the language check
    // first. Everyone else goes straight on to menu, banner and texts.
    if (SDKData::Get().Setting.USE_MR_LANGUAGE && SDKData::Get().GetUserSelectLanguage().empty())
    {
        const Engine::RoutineHandle check = sdk.GetLanguages().Check(false);
        co_await check;
        isOver = true;
        co_return;
    }
    GoOn();
}

void StartUpRequests::UsePromoteInfo(const Json& info)
{
    // This reply writes its flags as the text "true", unlike the setting resource, which uses a
    // JSON true.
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
        // Only the first hiding stores the scale; a second would otherwise store the 0 set here.
        // From 1.5, hiding stores 1.5 and sets 0, hiding again does nothing, and showing sets 1.5
        // and empties `former`. Showing without a hiding before it changes nothing.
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
    // Takes the app id that was stored from the same reply a few steps above.
    Outside<SocialNetwork>::Get().Init({.appId = data.GetFB(FBData::GAME_APP_ID)}, shown);
    sdk.GetShare().Initialize(info);
    // Without this section the stored versions stay empty, and HandleUpdateNotify() has no number
    // to compare.
    if (const Json newest = info["UpdateNotify"]; newest.IsObject())
    {
        Log::Info("has UpdateNotify");
        data.SetNotify(NotifyData::GOOLGE_VERSION, newest["GoogleVersion"].ToText());
        data.SetNotify(NotifyData::APK_VERSION, newest["OfficialApkVersion"].ToText());
        data.SetNotify(NotifyData::GOOGLE_PACKAGE_NAME, newest["GooglePackageName"].ToText());
        data.SetNotify(NotifyData::APK_URL, newest["OfficialApkUrl"].ToText());
    }
    OrvaniAnalytics::Initialize(info);
    // Both flags have to be set before GoOn(), whose routine reads them.
    menuEnable = isOn("FloatingMenu");
    bannerEnable = isOn("Banner");
}

Engine::Routine StartUpRequests::GetBannerAndMenuAndLangRes()
{
    if (menuEnable)
    {
        const Engine::RoutineHandle menu = sdk.StartRoutine(
            GetMenuPart("GetMenuInfoFromServer", MRP::GET_MENU_INFO, &SDKFloatingMenu::SetUpMenu));
        // Each wait holds back the next request. GetMenuPart() also ends normally when it got no
        // text, so a failed menu doesn't keep the banner or the texts from being fetched.
        co_await menu;
    }
    if (bannerEnable)
    {
        const Engine::RoutineHandle banner = sdk.StartRoutine(
            GetMenuPart("GetBannerInfoFromServer", MRP::GET_BANNER_INFO, &SDKFloatingMenu::SetUpBanner));
        co_await banner;
    }
    const Engine::RoutineHandle texts = sdk.GetLanguages().FetchTexts(true);
    co_await texts;
    isOver = true;
}

// One routine serves menu and banner; the member pointer names the menu's method that takes the
// raw reply. Without a reply that method isn't called.
Engine::Routine StartUpRequests::GetMenuPart(const char* name, MRP endpoint,
                                             void (SDKFloatingMenu::*setUp)(const std::string&))
{
    const Signature::Fields own{{"language", SDKData::Get().GetUserSelectLanguage()}};
    const InfoRequest request(name, endpoint, own);
    co_await request.GetOperation();
    if (const auto text = request.Take())
    {
        request.NoteSuccess();
        (sdk.GetMenu().*setUp)(*text);
    }
}

void StartUpRequests::HandleUpdateNotify()
{
    const SDKData& data = SDKData::Get();
    // A game sold outside the store is measured against the APK's version, the others against the
    // store's.
    const std::string newest =
        data.GetNotify(data.IsThird ? NotifyData::APK_VERSION : NotifyData::GOOLGE_VERSION);
    const auto version = Engine::ParseDouble(newest);
    // Versions are compared as decimal numbers: with "12" installed, "13" brings the question and
    // "12" doesn't. An unreadable newest version ends it here, while an unreadable installed one
    // counts as 0.
    if (!version || Engine::ParseDouble(data.Setting.packageVersion).value_or(0) >= *version)
    {
        return;
    }
    // Captures nothing and reads SDKData afresh, since the player may answer long after this
    // method has returned.
    const auto answered = [](bool isYes)
    {
        const SDKData& known = SDKData::Get();
        if (isYes)
        {
            // The APK's address comes from the promotion reply as it stands, so OpenURL() gets the
            // web schemes as well as the store's.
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
