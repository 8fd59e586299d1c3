#include "client/publisher/sdk/FanPage.h"
#include "client/base/Settings.h"
#include "client/publisher/phone/SDKFloatingMenu.h"
#include "client/publisher/phone/SDKShare.h"
#include "client/publisher/phone/SDKSystemInfo.h"
#include "client/publisher/sdk/OpenPage.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/sdk/WebMessage.h"
#include "client/publisher/wire/AES.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/net/Url.h"

namespace GameOrvani
{

using Engine::Concat;
using Engine::Log;
using LoginResult = SocialNetwork::LoginResult;

namespace
{

constexpr std::array OptionNames{"FANS_COUNT", "SHARE", "INVITE", "TWITTER"};
const std::vector<std::string> ReadPermissions{"public_profile", "email"};

} // namespace

// Log-in by the social network

void FanPage::FBLogin(const std::string& appId, std::function<void(const LoginResult*)> then)
{
    SocialNetwork& network = Outside<SocialNetwork>::Get();
    if (network.IsLoggedIn() && network.GetAppId() == appId)
    {
        then(nullptr);
        return;
    }
    if (network.IsLoggedIn())
    {
        network.LogOut();
    }
    network.SwitchAppId(appId);
    const auto done = [self = Engine::Ref(this), then = std::move(then)](const LoginResult& result)
    {
        if (self)
        {
            then(&result);
        }
    };
    network.LogIn(ReadPermissions, done);
}

void FanPage::LogIn()
{
    FBLogin(SDKData::Get().GetFB(FBData::MR_APP_ID),
            [this](const LoginResult* login) { AuthCallback(login); });
}

void FanPage::AuthCallback(const LoginResult* result)
{
    const SocialNetwork& network = Outside<SocialNetwork>::Get();
    if (result != nullptr && !result->error.empty())
    {
        OrvaniSDK::log("fb AuthCallback error " + result->error);
    }
    if (result != nullptr && !network.IsLoggedIn())
    {
        OrvaniSDK::log("User cancelled login");
        sdk.GetMenu().ReturnAfterWebview();
        return;
    }
    const std::string user = result != nullptr ? result->userId : network.GetUserId();
    fbEmail = user == fbUserId ? fbEmail : "";
    fbUserId = user;
    OrvaniSDK::log("fb token/userId get");
    QueryEmail(true);
}

void FanPage::QueryEmail(bool a_bNeed)
{
    needLoginAfterQueryEmail = a_bNeed;
    const auto done = [self = Engine::Ref(this)](const std::string& raw)
    {
        if (self)
        {
            self->HandleQueryEmail(raw);
        }
    };
    Outside<SocialNetwork>::Get().Query("/me/?fields=email", done);
}

void FanPage::HandleQueryEmail(const std::string& raw)
{
    const Json reply = Json::Parse(raw).value_or(nullptr);
    if (reply.Has("email"))
    {
        fbEmail = reply["email"].ToText();
    }
    if (needLoginAfterQueryEmail)
    {
        // The page wants the address escaped twice.
        sdk.GetPage().open(MRP::FBLOGIN, true, true,
                           {{"fb_id", fbUserId}, {"email", Engine::Url::Escape(fbEmail)}}, false);
    }
}

// The fan page

void FanPage::OpenFBCommunity(int sid, FbCommOption a_option)
{
    OrvaniSDK::log("Call OpenFBCommunity");
    serverIdForFB = sid;
    requestOption = a_option;
    FBLogin(SDKData::Get().GetFB(FBData::GAME_APP_ID),
            [this](const LoginResult* result) { AfterFBCommunityLogin(result); });
}

void FanPage::AfterFBCommunityLogin(const LoginResult* result)
{
    if (result != nullptr)
    {
        Log::Info(
            Concat("loginResult : ", uint64_t(result->raw.size()), " bytes")); // it holds the access token
    }
    Log::Info("Call OpenFBCommunity After Login");
    SocialNetwork& network = Outside<SocialNetwork>::Get();
    if (!network.IsLoggedIn() || network.GetAppId() != SDKData::Get().GetFB(FBData::GAME_APP_ID))
    {
        OrvaniSDK::log("User does not FBLogin2, may cancel");
        sdk.GetMenu().ReturnAfterWebview();
        return;
    }
    QueryEmail(false);
    const auto done = [self = Engine::Ref(this)](const std::string& raw)
    {
        const Json likes = Json::Parse(raw).value_or(nullptr)["data"];
        if (!self)
        {
            return;
        }
        if (likes.IsArray())
        {
            OrvaniSDK::log(Concat("likeResult count: ", uint64_t(likes.Size())));
        }
        self->SendFansCount();
    };
    network.Query("/me/likes/" + SDKData::Get().GetFB(FBData::FANS_ID), done);
}

void FanPage::SendFansCount()
{
    Json packet = MakeCommunityPacket(static_cast<int>(requestOption));
    packet.Set("email", Engine::Url::Escape(fbEmail));
    requestFBCommunity(packet, FbCommOption::FANS_COUNT);
}

Engine::Json FanPage::MakeCommunityPacket(int pageIndex) const
{
    const SDKData& data = SDKData::Get();
    return Json::Object({{"sid", serverIdForFB},
                         {"uid", data.UserId},
                         {"rid", data.RoleId},
                         {"isLike", isLikeForFB},
                         {"isTwitter", isFollowTwitter},
                         {"email", nullptr},
                         {"language", data.GetUserSelectLanguage()},
                         {"pageIndex", pageIndex}});
}

void FanPage::requestFBCommunity(const Json& packet, FbCommOption option)
{
    const OrvaniSetting& setting = SDKData::Get().Setting;
    Engine::Guard("a page's packet",
                  [&]
                  {
                      sdk.GetPage().open(
                          MRP::FB_COMMUNITY, true, true,
                          {{"option", OptionNames.at(static_cast<size_t>(option))},
                           {"data", AES::EncryptRJ(setting.AES_KEY, setting.AES_IV, packet.Write())},
                           {"version", SDKData::Version}},
                          false);
                  });
}

void FanPage::OnMessage(const WebMessage& message)
{
    const std::string result = message.Get("result");
    if (result == "GotoLike" || result == "GotoTwitter")
    {
        sdk.OnCloseWindow.CallEach("page closed");
        result == "GotoLike" ? PostLikeAction() : PostTwitterAction();
    }
    else if (result == "GotoShare" || result == "OtherShare")
    {
        const auto parts = Engine::Split(message.Get("message"), '|');
        if (parts.size() <= 3)
        {
            OrvaniSDK::log(Concat("FB ", result, " error, msg not enough"));
        }
        const auto done = [this](bool isShared) { UpdateFBCommShare(isShared); };
        result == "GotoShare" ? sdk.GetShare().directFBShare("", parts, done)
                              : sdk.GetShare().prepare(parts, done);
    }
    else if (result == "GotoInvite")
    {
        const auto done =
            [self = Engine::Ref(this)](const std::optional<std::vector<std::string>>& recipients)
        {
            if (self)
            {
                self->UpdateFBCommInvite(recipients);
            }
        };
        Outside<SocialNetwork>::Get().Invite("Welcome", done);
    }
    else if (const auto server = Engine::ParseInt(SDKData::Get().ServerId))
    {
        static const std::map<std::string, FbCommOption> options{{"OpenFans", FbCommOption::FANS_COUNT},
                                                                 {"OpenShare", FbCommOption::SHARE},
                                                                 {"OpenTwitter", FbCommOption::TWITTER}};
        if (const auto option = options.find(result); option != options.end())
        {
            OpenFBCommunity(*server, option->second);
        }
    }
}

void FanPage::OnReturn()
{
    if (std::exchange(bOnFansPage, false))
    {
        Log::Info("reload FBComm");
        isLikeForFB = true;
        AfterFBCommunityLogin(nullptr);
    }
    if (std::exchange(bOnTwitter, false))
    {
        Log::Info("reload FBComm");
        isFollowTwitter = true;
        UpdateFBCommTwitter(true);
    }
}

void FanPage::PostLikeAction()
{
    bOnFansPage = true;
    const std::string page = SDKData::Get().GetFB(FBData::FANS_ID);
    const bool hasApp = SDKSystemInfo::IsAppInstalled("com.facebook.katana", "fbauth2://");
    OrvaniSDK::OpenURL(hasApp ? "fb://page/" + page : Client::Settings::GetText("publisher.fanPage") + page,
                       {"fb", "https"});
}

void FanPage::PostTwitterAction()
{
    bOnTwitter = true;
    const std::string name = SDKData::Get().GetFB(FBData::TWITTER_ID);
    const bool hasApp = SDKSystemInfo::IsAppInstalled("com.twitter.android", "twitter://");
    OrvaniSDK::OpenURL(hasApp ? "twitter://user?screen_name=" + name
                              : Client::Settings::GetText("publisher.twitter") + "/" + name,
                       {"twitter", "https"});
}

void FanPage::UpdateFBCommShare(bool a_bSuccess)
{
    OrvaniSDK::log("Call UpdateFBCommShare");
    OrvaniSDK::log(Concat("shareResult : ", a_bSuccess));
    if (a_bSuccess)
    {
        requestFBCommunity(MakeCommunityPacket(1), FbCommOption::SHARE);
    }
}

void FanPage::UpdateFBCommInvite(const std::optional<std::vector<std::string>>& recipients)
{
    OrvaniSDK::log("Call UpdateFBCommInvite");
    if (recipients)
    {
        Json packet = MakeCommunityPacket(2);
        packet.Remove("isTwitter");
        Json invited = Json::Array();
        std::ranges::for_each(*recipients, [&invited](const std::string& id) { invited.Append(id); });
        packet.Set("inviteList", invited);
        requestFBCommunity(packet, FbCommOption::INVITE);
    }
}

void FanPage::UpdateFBCommTwitter(bool a_bSuccess)
{
    OrvaniSDK::log("Call UpdateFBCommTwitter");
    OrvaniSDK::log(Concat("twitterResult : ", a_bSuccess));
    if (a_bSuccess)
    {
        requestFBCommunity(MakeCommunityPacket(3), FbCommOption::TWITTER);
    }
}

} // namespace GameOrvani
