#include "tools/server/Publisher.h"
#include "client/publisher/wire/AES.h"
#include "engine/core/Text.h"
#include "engine/io/Digest.h"

#include <random>

namespace Tools
{

using Engine::Concat;
using Engine::Json;
using Engine::Url;

namespace
{

std::string MakeUp(size_t length)
{
    std::random_device random;
    std::string made;
    while (made.size() < length)
    {
        made += "abcdefghijklmnopqrstuvwxyzABCDEF"[random() % 32];
    }
    return made;
}

std::string Get(const Url::Fields& form, std::string_view name)
{
    const auto found = std::ranges::find_if(form, [name](const auto& field) { return field.first == name; });
    return found != form.end() ? found->second : "";
}

std::string Escape(std::string_view text)
{
    return Engine::Replace(Engine::Replace(Engine::Replace(text, "&", "&amp;"), "<", "&lt;"), "\"", "&quot;");
}

std::string Page(const std::string& title, const std::string& body)
{
    return Concat("<!DOCTYPE html><html><head><meta charset=\"utf-8\"><title>", title,
                  "</title></head><body><h1>", title, "</h1>", body, "</body></html>");
}

std::string LinkTo(const std::string& message, const std::string& text)
{
    return Concat("<p><a href=\"orvani://", Engine::Replace(message, "&", "&amp;"), "\">", text, "</a></p>");
}

std::string Message(const std::string& path, const Url::Fields& values)
{
    return Concat(path, "?", Url::WriteForm(values));
}

Json Texts(const std::string& language)
{
    const bool isChinese = language.starts_with("zh");
    const auto say = [isChinese](const char* english, const char* chinese)
    { return Json(isChinese ? chinese : english); };
    return Json::Object(
        {{"MobileSDK.Client.Ok", say("OK", "确定")},
         {"MobileSDK.Client.Cancel", say("Cancel", "取消")},
         {"MobileSDK.Client.ConnectFail", say("The account service does not answer.", "账号服务没有响应。")},
         {"MobileSDK.Client.FindNewVer",
          say("There is a newer version. Get it now?", "有新版本，现在获取吗？")},
         {"MobileSDK.Client.RatingGuide", say("Do you like the game?", "你喜欢这个游戏吗？")},
         {"MobileSDK.Client.GoRating", say("Rate it", "去评分")},
         {"MobileSDK.Client.CommentGuide", say("Tell us what we can do better?", "告诉我们哪里可以更好？")},
         {"MobileSDK.Client.GoComment", say("Write", "写意见")},
         {"MobileSDK.Client.NoThanks", say("No, thanks", "不用了")},
         {"MobileSDK.Client.Android.permission_capture_access",
          say("We keep a picture of your new account in your gallery. For that the game needs your leave.",
              "我们会把新账号的图片存入相册，需要你的许可。")},
         {"MobileSDK.Client.Android.permission_capture_access_cancel",
          say("Without the picture a lost account can't be found again. Ask once more?",
              "没有图片就无法找回账号。再问一次吗？")}});
}

Json Switch(bool isOn)
{
    return isOn ? "true" : "false";
}

Json MakePromotion()
{
    const Json on = Json::Object({{"enable", Switch(true)}});
    return Json::Object(
        {{"Shares", Json::Object({{"AppPackageName", "sample.game"}, {"AppleID", "1"}})},
         {"Facebook", Json::Object({{"AppID", "5001"},
                                    {"AppKey", "key"},
                                    {"FansID", "5002"},
                                    {"TwitterID", "sample_game"},
                                    {"enableAnalytic", Switch(true)}})},
         {"AppsFlyer", Json::Object({{"enable", Switch(true)}, {"AppsFlyerKey", "key"}, {"GCMKey", "key"}})},
         {"GameAnalytics",
          Json::Object({{"enable", Switch(true)}, {"GameKey", "key"}, {"SecretKey", "secret"}})},
         {"GoogleAnalytics", Json::Object({{"enable", Switch(true)}, {"TrackingCode", "UA-1"}})},
         {"AdWords", Json::Object({{"enable", Switch(true)},
                                   {"trackingID", "77"},
                                   {"Install", "install"},
                                   {"First", "first"},
                                   {"New", "new"},
                                   {"InApp", "inapp"}})},
         {"Mirabay", on.Clone()},
         {"Firebase", on.Clone()},
         {"EngineAnalytics", on.Clone()},
         {"UpdateNotify", Json::Object({{"GoogleVersion", "1.0"},
                                        {"OfficialApkVersion", "1.0"},
                                        {"GooglePackageName", "sample.game"},
                                        {"OfficialApkUrl", "https://game.example/client.apk"}})},
         {"FloatingMenu", on.Clone()},
         {"Banner", on.Clone()}});
}

std::string WriteReply(const Json& message)
{
    return Json::Object({{"result", "0"}, {"message", message}}).Write();
}

std::string LoginPage(std::string_view problem = {})
{
    return Page(
        "Log in",
        Concat("<p>", problem, problem.empty() ? "" : "</p><p>",
               "Any name will do: a new one begins the game. Ariane has come far.</p>"
               "<form method=\"post\" action=\"/MobileLogin.shtml\">"
               "<input name=\"name\" placeholder=\"Your name\"><input type=\"submit\" value=\"Log in\">"
               "</form>",
               LinkTo("Login?result=E014", "With a social network"),
               LinkTo(Message("Login", {{"result", "ONECREATE"}, {"user_name", "Guest"}}), "As a guest")));
}

std::string ServicePage(const Json& packet)
{
    // What new players ask.
    constexpr std::pair<const char*, const char*> answers[] = {
        {"Fights",
         "Heroes walk and strike by themselves. Their skills, at the lower right, are yours: one "
         "that stuns stops "
         "an enemy who gathers strength. Round a boss, hold and drag to lead the team off red ground."},
        {"Stronger heroes", "Draughts, shards and iron are won in fights, and used on a hero's own screen. "
                            "Gems call new heroes: "
                            "levels pay them the first time, and so do the chests on the map."},
        {"Lost?",
         "Each hero who falls can be brought back, for a Token of Return or for gems. Trials pay, too."}};
    std::string text;
    for (const auto& [title, answer] : answers)
    {
        text += Concat("<h2>", title, "</h2><p>", answer, "</p>");
    }
    return Page("Help", Concat(text, "<p>Player ", Escape(packet["rid"].ToText()), " on server ",
                               Escape(packet["sid"].ToText()), ", how can we help?</p>",
                               LinkTo("Open?message=mailto&result=help@game.example", "Write to us"),
                               LinkTo("NotifySize?result=0&message=80,70", "A smaller page"),
                               "<p><a href=\"/selectLanguageV8.shtml\">Language of these pages</a></p>",
                               LinkTo("Service?result=E017", "Back to the game")));
}

std::string FanPage(const Json& packet, const std::string& host)
{
    const std::string share =
        Concat(host, "/game*", host, "/news|Ash on the Water|Play with me!*Come along!|", host, "/share.png*",
               host, "/share.png");
    return Page("Fan page",
                Concat("<p>Players of the game meet here.</p>",
                       packet["isLike"] == Json(true) ? "<p>Thank you for liking us!</p>" : "",
                       LinkTo("FbComm?result=GotoLike", "Like us"),
                       LinkTo(Message("FbComm", {{"result", "OtherShare"}, {"message", share}}), "Share"),
                       LinkTo(Message("FbComm", {{"result", "GotoShare"}, {"message", share}}),
                              "Share on the network"),
                       LinkTo("FbComm?result=GotoInvite", "Invite friends"),
                       LinkTo("FbComm?result=E017", "Back to the game")));
}

} // namespace

Publisher::Publisher(const Json& former)
{
    const auto get = [&former](const char* name, size_t length)
    {
        const std::string known = former[name].ToText();
        return known.size() == length ? known : MakeUp(length);
    };
    aesKey = get("AES_KEY", 32);
    aesVector = get("AES_IV", 16);
    md5Key = get("MD5_KEY", 16);
}

Json Publisher::GetClientSettings() const
{
    return Json::Object({{"login", origin},
                         {"testLogin", origin},
                         {"data", origin},
                         {"conversions", origin},
                         {"AES_KEY", aesKey},
                         {"AES_IV", aesVector},
                         {"MD5_KEY", md5Key},
                         {"appId", "6001"},
                         {"testAppId", "6002"},
                         {"googleTrackingId", "UA-0"},
                         {"fanGroup", "5003"},
                         {"fanGroupPage", "https://network.example/groups/"},
                         {"fanPage", "https://network.example/"},
                         {"twitter", "https://messages.example"}});
}

std::optional<HttpServer::Reply> Publisher::Answer(const HttpServer::Request& request)
{
    const size_t question = std::min(request.path.find('?'), request.path.size());
    const std::string path = request.path.substr(0, question);
    const std::string text = request.method == "POST"
                                 ? request.body
                                 : request.path.substr(std::min(question + 1, request.path.size()));
    const Fields form = Url::ReadForm(text);
    const std::lock_guard lock(mutex);
    Json packet;
    std::optional<std::string> body;
    try
    {
        body = AnswerPath(path, form, packet);
    }
    catch (const std::exception& error)
    {
        return HttpServer::Reply{.status = 403, .body = error.what()};
    }
    if (!body)
    {
        return std::nullopt;
    }
    constexpr size_t memory = 1000;
    if (heard.size() == memory)
    {
        heard.erase(heard.begin());
    }
    heard.push_back({path, text, form, packet});
    if (const auto fixed = replies.find(path); fixed != replies.end())
    {
        return HttpServer::Reply{.body = fixed->second};
    }
    if (body->starts_with("orvani://")) // back into the game
    {
        return HttpServer::Reply{.status = 302, .headers = Concat("Location: ", *body, "\r\n")};
    }
    return HttpServer::Reply{.body = *body, .headers = "Content-Type: text/html; charset=utf-8\r\n"};
}

std::optional<std::string> Publisher::AnswerPath(const std::string& path, const Fields& form, Json& packet)
{
    const auto get = [&form](std::string_view name) { return Get(form, name); };
    const auto expect = [&get](const std::string& signedText)
    {
        if (get("hash") != Engine::Md5(signedText))
        {
            throw std::invalid_argument("this is not signed");
        }
    };
    const std::string endpoint = Concat(get("gamecode"), get("ostype"), get("time"), md5Key);
    const std::string record =
        Concat(get("gamecode"), get("uid"), get("ostype"), get("time"), get("version"));

    if (path == "/CheckEnv")
    {
        expect(Concat(get("gamecode"), get("platform"), get("time"), get("version")));
        return WriteReply(0);
    }
    if (path == "/m_get_promo_info.shtml")
    {
        expect(endpoint);
        return WriteReply(MakePromotion());
    }
    if (path == "/getSDKBanner.shtml")
    {
        expect(endpoint);
        return WriteReply(Json::Object({{"text", ""}, {"button", "Go on"}})); // no news: nothing opens
    }
    if (path == "/getFtMenu.shtml")
    {
        expect(endpoint);
        const auto entry = [](const char* name, const std::string& target) {
            return Json::Object({{"name", name}, {"target", target}});
        };
        return WriteReply(Json::Object(
            {{"entries",
              Json::Array({entry("Help", origin + "/sdkServiceV8.shtml"), entry("Fan page", "FB")})}}));
    }
    if (path == "/checkLanguage.shtml")
    {
        expect(endpoint);
        return WriteReply(get("language").starts_with("zh") ? get("language") : "en");
    }
    if (path == "/resourceLanguage.shtml")
    {
        expect(endpoint);
        return WriteReply(Json::Object({{"version", "1"}, {"map", Texts(get("language"))}}));
    }
    if (path == "/InstallRec" || path == "/LoginServerRec" || path == "/CustomRec")
    {
        expect(record);
        return WriteReply("");
    }
    if (path == "/share.png")
    {
        return picture;
    }
    if (path.starts_with("/pagead/conversion/"))
    {
        return "";
    }
    if (path == "/MobileStartV8.shtml")
    {
        return LoginPage();
    }
    if (path == "/MobileLogin.shtml")
    {
        const std::string name(Engine::Trim(get("name")));
        return name.empty()                ? LoginPage("Please write your name first.")
               : name.size() > LongestName ? LoginPage("This name is too long.")
                                           : LogIn(name);
    }
    if (path == "/MobileLoginFBV8.shtml")
    {
        return LogIn("Friend " + get("fb_id"));
    }
    if (path == "/MobileOneKeyCaptureV8.shtml")
    {
        const std::string guest = Concat("Guest ", std::random_device()() % 100'000'000);
        // In a field, whose text the client keeps for the next log-in.
        return Page("Your account", Concat("<p>Log in with this name, and you are back.</p>"
                                           "<form method=\"post\" action=\"/MobileLogin.shtml\">"
                                           "<input name=\"name\" value=\"",
                                           guest, "\"><input type=\"submit\" value=\"Play\"></form>"));
    }
    if (path == "/selectLanguageV8.shtml")
    {
        return Page("Language", Concat("<p>For these pages. The game keeps its own language.</p>",
                                       LinkTo("SelectLanguage?result=en", "English"),
                                       LinkTo("SelectLanguage?result=zh-CN", "中文")));
    }
    if (path == "/sdkServiceV8.shtml")
    {
        packet = Decipher(Url::Unescape(get("data"))); // it comes escaped twice
        return ServicePage(packet);
    }
    if (path == "/fbCommStartV8.shtml")
    {
        packet = Decipher(get("data"));
        return FanPage(packet, origin.substr(origin.find("//") + 2));
    }
    return std::nullopt;
}

std::string Publisher::LogIn(const std::string& name)
{
    const std::string userId = Engine::Md5(name).substr(0, 12);
    accounts[userId] = {name, MakeUp(24)};
    return "orvani://" + Message("Login", {{"result", "0"},
                                           {"user_id", userId},
                                           {"message", accounts[userId].token},
                                           {"user_name", name}});
}

Json Publisher::Decipher(const std::string& data) const
{
    std::string text = GameOrvani::AES::DecryptRJ(aesKey, aesVector, data);
    text.resize(std::min(text.find('\0'), text.size()));
    const auto packet = Json::Parse(text);
    if (!packet)
    {
        throw std::invalid_argument("this packet can't be read");
    }
    return *packet;
}

std::optional<std::string> Publisher::FindName(const std::string& userId, const std::string& token) const
{
    const std::lock_guard lock(mutex);
    const auto found = accounts.find(userId);
    return found != accounts.end() && found->second.token == token ? std::optional(found->second.name)
                                                                   : std::nullopt;
}

std::vector<Publisher::Heard> Publisher::TakeHeard()
{
    const std::lock_guard lock(mutex);
    return std::exchange(heard, {});
}

void Publisher::SetReply(const std::string& path, const std::string& body)
{
    const std::lock_guard lock(mutex);
    body.empty() ? void(replies.erase(path)) : void(replies[path] = body);
}

} // namespace Tools
