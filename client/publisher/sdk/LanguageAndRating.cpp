#include "client/publisher/phone/SDKAlertMessage.h"
#include "client/publisher/phone/SDKFloatingMenu.h"
#include "client/publisher/phone/SDKShare.h"
#include "client/publisher/sdk/OpenPage.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/sdk/StartUpRequests.h"
#include "client/publisher/wire/GameOrvaniString.h"
#include "client/publisher/wire/Preferences.h"
#include "engine/core/Log.h"

namespace GameOrvani
{

using Engine::Log;

namespace
{

std::string Say(const char* key)
{
    return GameOrvaniString::GetLang(key);
}

} // namespace

void OrvaniSDK::SetLanguage(const std::string& a_lang, bool needCallback)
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
    if (std::exchange(data.Language, a_lang) != a_lang)
    {
        Preferences::Write(GameOrvaniString::MR_GAME_LANGUAGE, a_lang);
        startUp->AskLanguage(needCallback);
    }
}

void OrvaniSDK::ShowLanguageSelect()
{
    page->open(MRP::SELECT_LANGUAGE, true, true,
               {{"version", SDKData::Version}, {"gamecode", SDKData::Get().GameCode}}, false);
}

void OrvaniSDK::OnLanguageChosen(const std::string& code)
{
    SDKData::Get().SetUserSelectLanguage(code);
    if (startUp->OnLanguageChosen())
    {
        _sdkFloatingMenu->ReturnAfterWebview();
    }
    OnChangeLanguage.CallEach("language chosen", SDKData::Get().GetUserSelectLanguage());
    OnCloseWindow.CallEach("page closed");
}

void OrvaniSDK::AskRating()
{
    if (_sdkFloatingMenu->bIsShow)
    {
        _sdkFloatingMenu->ToggleMenu(false);
        _sdkFloatingMenu->bShowMenuAfterRating = true;
    }
    const auto answered = [this](bool isYes)
    {
        if (!isYes)
        {
            CallLater(0, [this] { AskComment(); });
            return;
        }
        OpenURL("market://details?id=" + _sdkShare->GooglePlayId, {"market"});
        if (std::exchange(_sdkFloatingMenu->bShowMenuAfterRating, false))
        {
            _sdkFloatingMenu->ToggleMenu(true);
        }
    };
    _sdkAlertMessage->ShowMessageYESNO(Say(GameOrvaniString::LANG_RatingGuide),
                                       Say(GameOrvaniString::LANG_GoRating),
                                       Say(GameOrvaniString::LANG_NoThanks), answered);
}

void OrvaniSDK::AskComment()
{
    const auto answered = [this](bool isYes)
    {
        const bool wasShown = std::exchange(_sdkFloatingMenu->bShowMenuAfterRating, false);
        if (isYes)
        {
            _sdkFloatingMenu->bShowMenuAfterWebview |= wasShown;
            page->innerServiceWithServerId(SDKData::Get().ServerId,
                                           SDKData::Get().GetURL(MRP::CUSTOMER_SERVICE));
            if (!page->IsOpen()) // nobody plays yet, and the page wants to know who
            {
                _sdkFloatingMenu->ReturnAfterWebview();
            }
        }
        else if (wasShown)
        {
            _sdkFloatingMenu->ToggleMenu(true);
        }
    };
    _sdkAlertMessage->ShowMessageYESNO(Say(GameOrvaniString::LANG_CommentGuide),
                                       Say(GameOrvaniString::LANG_GoComment),
                                       Say(GameOrvaniString::LANG_NoThanks), answered);
}

} // namespace GameOrvani
