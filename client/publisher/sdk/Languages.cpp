#include "client/publisher/sdk/Languages.h"
#include "client/publisher/phone/OrvaniSDKPlugin.h"
#include "client/publisher/phone/SDKFloatingMenu.h"
#include "client/publisher/sdk/InfoRequest.h"
#include "client/publisher/sdk/OpenPage.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/sdk/StartUpRequests.h"
#include "client/publisher/wire/GameOrvaniString.h"
#include "client/publisher/wire/Preferences.h"
#include "client/publisher/wire/Signature.h"
#include "engine/core/Log.h"
#include "engine/net/Http.h"

namespace GameOrvani
{

using Engine::Json;
using Engine::Log;

void Languages::SetLanguage(const std::string& a_lang, bool needCallback)
{
    SDKData& data = SDKData::Get();
    if (a_lang.empty())
    {
        Log::Warning("set language null or empty");
        return;
    }
    if (data.Setting.USE_MR_LANGUAGE)
    {
        Log::Warning("you can not set language if IsMRLanguage");
        return;
    }
    // What the player has chosen for the publisher's pages holds until the game speaks another language.
    const bool isSettled = Preferences::ReadText(GameOrvaniString::MR_GAME_LANGUAGE) == a_lang &&
                           !data.GetUserSelectLanguage().empty();
    if (std::exchange(data.Language, a_lang) != a_lang && !isSettled)
    {
        Check(needCallback);
    }
}

void Languages::ShowLanguageSelect()
{
    sdk.GetPage().open(MRP::SELECT_LANGUAGE, true, true,
                       {{"version", SDKData::Version}, {"gamecode", SDKData::Get().GameCode}}, false);
}

void Languages::Choose(const std::string& code)
{
    SDKData::Get().SetUserSelectLanguage(code);
    // Nobody proposes another one at the next start, also if this time no proposal came.
    Preferences::Write(GameOrvaniString::MR_GAME_LANGUAGE, SDKData::Get().Language);
    if (std::exchange(needInfoAfterChangeLanguage, false))
    {
        startUp.GoOn();
    }
    else
    {
        FetchTexts(true);
        sdk.GetMenu().ReturnAfterWebview();
    }
    OnChangeLanguage.CallEach("language chosen", SDKData::Get().GetUserSelectLanguage());
    sdk.OnCloseWindow.CallEach("page closed");
}

Engine::RoutineHandle Languages::Check(bool needCallback)
{
    return sdk.StartRoutine(GetLanguageInfoFromServer(needCallback));
}

Engine::RoutineHandle Languages::FetchTexts(bool needCallback)
{
    return sdk.StartRoutine(GetLanguageResourceFromServer(needCallback));
}

Engine::Routine Languages::GetLanguageInfoFromServer(bool needCallback)
{
    constexpr const char* fallback = "zh-TW";
    const bool isPublishers = SDKData::Get().Setting.USE_MR_LANGUAGE;
    const std::string language = isPublishers ? SDKData::Get().SystemLanguage : SDKData::Get().Language;
    const Signature::Fields own{{"language", language}};
    const InfoRequest request("GetLanguageInfoFromServer", MRP::CHECK_LANGUAGE, own);
    co_await request.GetOperation();
    const auto text = request.Take();
    if (!text)
    {
        co_return;
    }
    const Json reply = request.Decode(*text, false);
    SDKData& data = SDKData::Get();
    if (isPublishers || language == data.Language) // else the answer about a later one may be here already
    {
        const bool isKnown = reply["result"] == Json("0");
        data.SetUserSelectLanguage(isKnown ? reply["message"].ToText() : fallback);
        if (isKnown) // else the next start asks again
        {
            Preferences::Write(GameOrvaniString::MR_GAME_LANGUAGE, data.Language);
        }
    }
    request.NoteSuccess();
    if (isPublishers)
    {
        needInfoAfterChangeLanguage = true;
        ShowLanguageSelect();
    }
    else if (data.GetLanguageResVer().empty() || data.GetLanguageResVer() == "0")
    {
        FetchTexts(needCallback);
    }
    OrvaniSDK::log("GetLanguageInfoFromServer end");
}

Engine::Routine Languages::GetLanguageResourceFromServer(bool needCallback)
{
    const std::string language = SDKData::Get().GetUserSelectLanguage();
    const Signature::Fields own{{"language", language}, {"resver", SDKData::Get().GetLanguageResVer()}};
    const InfoRequest request("GetLanguageResourceFromServer", MRP::RESOURCE_LANGUAGE, own);
    co_await request.GetOperation();
    const auto text = request.Take();
    // Of a language that the player has left meanwhile nothing stays.
    if (text && language == SDKData::Get().GetUserSelectLanguage())
    {
        const Json reply = request.Decode(*text, true);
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
        request.NoteSuccess();
        OrvaniSDK::log("GetLanguageResourceFromServer end");
    }
    if (needCallback)
    {
        constexpr float delay = 2;
        sdk.CallLater(delay, [this] { OnResourceLanguage.CallEach("texts of the publisher"); });
    }
}

} // namespace GameOrvani
