/*
 * Leads the player through up to two yes/no questions: a yes to the first opens the store, a no
 * brings the second, whose yes opens the customer service page. A visible menu is hidden first,
 * and bShowMenuAfterRating carries that across both questions until the last answer takes it.
 */
#include "client/publisher/sdk/RatingPrompt.h"
#include "client/publisher/phone/SDKAlertMessage.h"
#include "client/publisher/phone/SDKFloatingMenu.h"
#include "client/publisher/phone/SDKShare.h"
#include "client/publisher/sdk/OpenPage.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/wire/GameOrvaniString.h"

namespace GameOrvani
{

namespace
{

std::string Say(const char* key)
{
    return GameOrvaniString::GetLang(key);
}

} // namespace

void RatingPrompt::AskRating()
{
    // The flag is set only if the menu was showing, so a hidden one isn't opened at the end.
    if (sdk.GetMenu().bIsShow)
    {
        sdk.GetMenu().ToggleMenu(false);
        bShowMenuAfterRating = true;
    }
    const auto answered = [this](bool isYes)
    {
        if (!isYes)
        {
            // The second question uses the same alert, so it waits until the first one's answer
            // has been handled.
            sdk.CallLater(0, [this] { AskComment(); });
            return;
        }
        OrvaniSDK::OpenURL("market://details?id=" + sdk.GetShare().GooglePlayId, {"market"});
        if (std::exchange(bShowMenuAfterRating, false))
        {
            sdk.GetMenu().ToggleMenu(true);
        }
    };
    sdk.GetAlert().ShowMessageYESNO(Say(GameOrvaniString::LANG_RatingGuide),
                                    Say(GameOrvaniString::LANG_GoRating),
                                    Say(GameOrvaniString::LANG_NoThanks), answered);
}

void RatingPrompt::AskComment()
{
    const auto answered = [this](bool isYes)
    {
        const bool wasShown = std::exchange(bShowMenuAfterRating, false);
        if (isYes)
        {
            // The page now decides when the menu returns; |= keeps a wish that was already noted
            // there.
            sdk.GetMenu().bShowMenuAfterWebview |= wasShown;
            sdk.GetPage().innerServiceWithServerId(SDKData::Get().ServerId,
                                                   SDKData::Get().GetURL(MRP::CUSTOMER_SERVICE));
            // With no page open, none will close and bring the menu back.
            if (!sdk.GetPage().IsOpen()) // nobody plays yet, and the page wants to know who
            {
                sdk.GetMenu().ReturnAfterWebview();
            }
        }
        else if (wasShown)
        {
            sdk.GetMenu().ToggleMenu(true);
        }
    };
    sdk.GetAlert().ShowMessageYESNO(Say(GameOrvaniString::LANG_CommentGuide),
                                    Say(GameOrvaniString::LANG_GoComment),
                                    Say(GameOrvaniString::LANG_NoThanks), answered);
}

} // namespace GameOrvani
