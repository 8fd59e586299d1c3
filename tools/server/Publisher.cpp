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

// There are 32 letters to choose from, a power of two, so the remainder favours none of them.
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

// The first field of that name counts. A missing one reads just like an empty one.
std::string Get(const Url::Fields& form, std::string_view name)
{
    const auto found = std::ranges::find_if(form, [name](const auto& field) { return field.first == name; });
    return found != form.end() ? found->second : "";
}

// The ampersand has to go first: otherwise the "&lt;" made from "<" would become "&amp;lt;".
// Single quotes stay as they are, so an attribute that takes the result needs double ones.
std::string Escape(std::string_view text)
{
    return Engine::Replace(Engine::Replace(Engine::Replace(text, "&", "&amp;"), "<", "&lt;"), "\"", "&quot;");
}

// Both texts go in as they are: whatever comes from a request must have been through Escape()
// before.
std::string Page(const std::string& title, const std::string& body)
{
    return Concat("<!DOCTYPE html><html><head><meta charset=\"utf-8\"><title>", title,
                  "</title></head><body><h1>", title, "</h1>", body, "</body></html>");
}

// Only the ampersand is escaped here, so `message` must not contain a double quote, which would
// end the attribute.
std::string LinkTo(const std::string& message, const std::string& text)
{
    return Concat("<p><a href=\"orvani://", Engine::Replace(message, "&", "&amp;"), "\">", text, "</a></p>");
}

std::string Message(const std::string& path, const Url::Fields& values)
{
    return Concat(path, "?", Url::WriteForm(values));
}

/// In the player's language, as far as these pages know it.
class Speaker
{
public:
    // "zh" and "zh-CN" are both Chinese; anything else, an empty text too, is answered in English.
    explicit Speaker(std::string_view language) : isChinese(language.starts_with("zh")) {}

    const char* operator()(const char* english, const char* chinese) const
    {
        return isChinese ? chinese : english;
    }

private:
    bool isChinese;
};

Json Texts(const std::string& language)
{
    const Speaker say(language);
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
          say("A guest's name is made up for him. We keep a picture of it on this device, in the game's "
              "folder \"Pictures\", and need your leave for that. A name of your own needs none.",
              "游客的名字由游戏生成。我们会把它的图片存在本设备上，在游戏的 Pictures "
              "文件夹里，需要你的许可。自己取的名字则不需要。")},
         {"MobileSDK.Client.Android.permission_capture_access_cancel",
          say("Without the picture nobody goes on as a guest: his name can't be found again. A name of your "
              "own "
              "needs none: go back and write one. Ask once more?",
              "没有图片就无法以游客身份继续，因为名字无法找回。自己取的名字不需要图片：返回并输入即可。再问一"
              "次吗？")}});
}

// As words in a text, not as JSON's own true and false.
Json Switch(bool isOn)
{
    return isOn ? "true" : "false";
}

Json MakePromotion()
{
    // Cloned for each section that has nothing but this switch.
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

// The frame round the JSON answers. The message may be a number, a text or a whole object:
// WriteReply(0) has "0" as its result and the number 0 as its message.
std::string WriteReply(const Json& message)
{
    return Json::Object({{"result", "0"}, {"message", message}}).Write();
}

/// A guest's name is made up for the page that offers it, as the client takes a picture of it before the next
/// one shows it. This cookie has its number.
constexpr std::string_view GuestCookie = "guest=";

int MakeUpGuest()
{
    // Eight digits at most, so the number fits an int and never turns negative.
    return static_cast<int>(std::random_device()() % 100'000'000);
}

// From "a=1; guest=42" it gets 42: the header is split at the semicolons and each part trimmed.
// Without the cookie, or when its number can't be read, the guest gets a new one. The header's
// name is looked up in lower case.
int FindGuest(const HttpServer::Request& request)
{
    const auto header = request.headers.find("cookie");
    for (const std::string& pair : Engine::Split(header != request.headers.end() ? header->second : "", ';'))
    {
        const std::string_view cookie = Engine::Trim(pair);
        if (cookie.starts_with(GuestCookie))
        {
            return Engine::ParseInt(cookie.substr(GuestCookie.size())).value_or(MakeUpGuest());
        }
    }
    return MakeUpGuest();
}

// The log-in link and the page for the picture both spell the name through here. If they differed,
// the guest would keep a picture of a name that isn't his.
std::string NameGuest(int guest)
{
    return Concat("Guest ", guest);
}

// The hidden field carries the language on, since Answer() reads the fields of a POST from its
// body alone. `problem` isn't escaped, so it must be one of our own texts. When it's empty, no
// empty paragraph is left on the page.
std::string LoginPage(const std::string& language, int guest, std::string_view problem = {})
{
    const Speaker say(language);
    return Page(say("Log in", "登录"),
                Concat("<p>", problem, problem.empty() ? "" : "</p><p>",
                       say("Any name will do. If it begins with Ariane, you have come far already.",
                           "任何名字都可以。如果以 Ariane 开头，你就已经走了很远。"),
                       "</p><form method=\"post\" action=\"/MobileLogin.shtml\">"
                       "<input type=\"hidden\" name=\"request_locale\" value=\"",
                       Escape(language), "\"><input name=\"name\" placeholder=\"",
                       say("Your name", "你的名字"), "\"><input type=\"submit\" value=\"",
                       say("Log in", "登录"), "\"></form>",
                       LinkTo("Login?result=E014", say("With a social network", "使用社交账号")),
                       LinkTo(Message("Login", {{"result", "ONECREATE"}, {"user_name", NameGuest(guest)}}),
                              say("As a guest", "游客登录"))));
}

std::string ServicePage(const std::string& language, const Json& packet)
{
    const Speaker say(language);
    // What new players ask.
    const std::pair<const char*, const char*> answers[] = {
        {say("Fights", "战斗"), say("Heroes walk and strike by themselves. Their skills, at the lower right, "
                                    "are yours: one that stuns "
                                    "stops an enemy who gathers strength. Round a boss, hold and drag to "
                                    "lead the team off red ground.",
                                    "英雄会自己行走和攻击。右下角的技能由你使用：眩晕技能可以打断正在蓄力的敌"
                                    "人。面对首领时，按住并拖动，"
                                    "带队伍离开红色地面。")},
        {say("Stronger heroes", "更强的英雄"),
         say("Draughts, shards and iron are won in fights, and used on a hero's own screen. Gems call new "
             "heroes: levels and the chests on the map pay them once, the Dust Cart every day.",
             "药水、碎片和铁在战斗中获得，在英雄自己的界面使用。宝石可以召唤新英雄：首次通关和地图上的宝箱各"
             "给一次，星尘车每天都给。")},
        {say("Lost?", "失败了？"),
         say("On the map, and in a few trials, a fallen hero can be brought back, for a Token of Return or "
             "for gems. Trials pay, too.",
             "在地图上的关卡和少数试炼中，倒下的英雄可以用归来信物或宝石复活。试炼也有奖励。")}};
    std::string text;
    for (const auto& [title, answer] : answers)
    {
        text += Concat("<h2>", title, "</h2><p>", answer, "</p>");
    }
    // The two ids come out of the client's packet, so they are escaped; the answers above are our
    // own texts and go in as they are.
    return Page(
        say("Help", "帮助"),
        Concat(text, "<p>", say("Player ", "玩家 "), Escape(packet["rid"].ToText()),
               say(" on server ", "，服务器 "), Escape(packet["sid"].ToText()),
               say(", how can we help?", "，需要什么帮助？"), "</p>",
               LinkTo("Open?message=mailto&result=help@game.example", say("Write to us", "写信给我们")),
               LinkTo("NotifySize?result=0&message=80,70",
                      say("A smaller page, until the game is started again", "缩小页面（到下次启动为止）")),
               "<p><a href=\"/selectLanguageV8.shtml?request_locale=", Escape(language), "\">",
               say("Language of these pages", "这些页面的语言"), "</a></p>",
               LinkTo("Service?result=E017", say("Back to the game", "返回游戏"))));
}

std::string FanPage(const std::string& language, const Json& packet, const std::string& host)
{
    const Speaker say(language);
    // One string with its parts divided by "|", and by "*" where a part has two variants. With the
    // host "h" it begins "h/game*h/news|Ash on the Water|". The links below send it as a single
    // form value.
    const std::string share = Concat(host, "/game*", host, "/news|Ash on the Water|",
                                     say("Play with me!*Come along!", "一起来玩！*来吧！"), "|", host,
                                     "/share.png*", host, "/share.png");
    const std::string thanks = Concat("<p>", say("Thank you for liking us!", "谢谢你的赞！"), "</p>");
    return Page(say("Fan page", "粉丝页"),
                Concat("<p>", say("Players of the game meet here.", "玩家们在这里相聚。"), "</p>",
                       packet["isLike"] == Json(true) ? thanks : "",
                       LinkTo("FbComm?result=GotoLike", say("Like us", "点赞")),
                       LinkTo(Message("FbComm", {{"result", "OtherShare"}, {"message", share}}),
                              say("Share", "分享")),
                       LinkTo(Message("FbComm", {{"result", "GotoShare"}, {"message", share}}),
                              say("Share on the network", "在社交网络上分享")),
                       LinkTo("FbComm?result=GotoInvite", say("Invite friends", "邀请朋友")),
                       LinkTo("FbComm?result=E017", say("Back to the game", "返回游戏"))));
}

} // namespace

// A former key is kept only if it has exactly the right length: one of 31 letters for AES_KEY
// gives way to a new one of 32. Clients that hold the former settings can thus go on after a
// restart. Without such settings all three keys are new.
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

// Has the keys under the names that the constructor looks for, so these settings can be handed to
// it as `former`. SetOrigin() must come first, or the addresses are empty.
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
    // Without a question mark find() gives npos, which is cut down to the length of the path.
    // "/CheckEnv?time=5" is divided at 9 into "/CheckEnv" and "time=5". For "/CheckEnv" alone the
    // start of the query would be 10, past the end, where substr() throws; the second std::min
    // makes it 9, and the query is empty.
    const size_t question = std::min(request.path.find('?'), request.path.size());
    const std::string path = request.path.substr(0, question);
    const std::string text = request.method == "POST"
                                 ? request.body
                                 : request.path.substr(std::min(question + 1, request.path.size()));
    const Fields form = Url::ReadForm(text);
    // Held until the reply is complete. AnswerPath() and LogIn() rely on it and must not lock
    // again, nor call FindName(), which does: this kind of mutex can't be taken twice by one
    // thread.
    const std::lock_guard lock(mutex);
    Json packet;
    int guest = FindGuest(request);
    std::optional<std::string> body;
    // A wrong signature, a packet that can't be read and a name that is too long all arrive here
    // as exceptions. The client gets the reason with a 403, and the request isn't recorded.
    try
    {
        body = AnswerPath(path, form, packet, guest);
    }
    catch (const std::exception& error)
    {
        return HttpServer::Reply{.status = 403, .body = error.what()};
    }
    // Before the recording and the set replies, so SetReply() has no effect on a path that
    // AnswerPath() doesn't know.
    if (!body)
    {
        return std::nullopt;
    }
    constexpr size_t memory = 1000;
    constexpr size_t longest = 64 * 1024; // of what is kept
    // The oldest makes room. At most one is added per request, so the size can't jump past the
    // limit.
    if (heard.size() == memory)
    {
        heard.erase(heard.begin());
    }
    if (isRemembering && text.size() <= longest)
    {
        heard.push_back({path, text, form, packet});
    }
    // Only now, after AnswerPath() has run: the signature was checked and a log-in has taken place
    // even when the answer is replaced. Such a reply has no cookie.
    if (const auto fixed = replies.find(path); fixed != replies.end())
    {
        return HttpServer::Reply{.body = fixed->second};
    }
    // LogIn() returns such an address by itself, while pages have it only inside their links, so
    // the beginning tells the two apart.
    if (body->starts_with("orvani://")) // back into the game
    {
        return HttpServer::Reply{.status = 302, .headers = Concat("Location: ", *body, "\r\n")};
    }
    // The number that AnswerPath() left in `guest` goes out as the cookie, and the client's next
    // request brings it back to FindGuest().
    return HttpServer::Reply{.body = *body,
                             .headers = Concat("Content-Type: text/html; charset=utf-8\r\nSet-Cookie: ",
                                               GuestCookie, guest, "\r\n")};
}

// Throws to refuse a request, and returns nothing for a path that it doesn't know. `packet` is
// filled only for the two pages that come with enciphered data.
std::optional<std::string> Publisher::AnswerPath(const std::string& path, const Fields& form, Json& packet,
                                                 int& guest)
{
    const auto get = [&form](std::string_view name) { return Get(form, name); };
    // The client must have joined the same fields in the same order before it took the MD5, as the
    // order changes the sum. A missing hash is an empty text and never matches.
    const auto expect = [&get](const std::string& signedText)
    {
        if (get("hash") != Engine::Md5(signedText))
        {
            throw std::invalid_argument("this is not signed");
        }
    };
    // Put together before the path is known. That does no harm, as fields that a request lacks are
    // simply empty.
    const std::string endpoint = Concat(get("gamecode"), get("ostype"), get("time"), md5Key);
    const std::string record =
        Concat(get("gamecode"), get("uid"), get("ostype"), get("time"), get("version"));
    // The pages' own field goes before the client's, so a language chosen for the pages holds
    // against that of the game.
    const std::string pageLanguage = get("request_locale");
    const std::string language = !pageLanguage.empty() ? pageLanguage : get("language");
    const Speaker say(language);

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
        return WriteReply(
            Json::Object({{"text", ""}, {"button", say("Go on", "继续")}})); // no news: nothing opens
    }
    if (path == "/getFtMenu.shtml")
    {
        expect(endpoint);
        const auto entry = [](const char* name, const std::string& target) {
            return Json::Object({{"name", name}, {"target", target}});
        };
        return WriteReply(
            Json::Object({{"entries", Json::Array({entry(say("Help", "帮助"), origin + "/sdkServiceV8.shtml"),
                                                   entry(say("Fan page", "粉丝页"), "FB")})}}));
    }
    if (path == "/checkLanguage.shtml")
    {
        expect(endpoint);
        // Any kind of Chinese goes back as it came, "zh-TW" for instance; all others become "en",
        // the only other language that there are texts in.
        return WriteReply(language.starts_with("zh") ? language : "en");
    }
    if (path == "/resourceLanguage.shtml")
    {
        expect(endpoint);
        // Another one whenever a text changes: clients keep those that they have.
        return WriteReply(Json::Object({{"version", "2"}, {"map", Texts(language)}}));
    }
    // The fields aren't used here. They reach TakeHeard() through the record that Answer() makes.
    if (path == "/InstallRec" || path == "/LoginServerRec" || path == "/CustomRec")
    {
        expect(record);
        return WriteReply("");
    }
    if (path == "/share.png")
    {
        return picture;
    }
    // Only the beginning is compared, so whatever follows it in the path gets the same empty
    // answer.
    if (path.starts_with("/pagead/conversion/"))
    {
        return "";
    }
    if (path == "/MobileStartV8.shtml")
    {
        // Not the number from the cookie: each time the page is opened it offers a new guest.
        // Answer() stores the number in the cookie, so that the page for the picture shows the
        // same name.
        guest = MakeUpGuest();
        return LoginPage(language, guest);
    }
    if (path == "/MobileLogin.shtml")
    {
        // Trimmed first, so a name of spaces alone counts as empty. A name that is empty or has
        // more than 96 bytes brings the log-in page back with a reason, and keeps the guest's
        // number, instead of the 403 that LogIn() would cause.
        const std::string name(Engine::Trim(get("name")));
        return name.empty()
                   ? LoginPage(language, guest, say("Please write your name first.", "请先输入名字。"))
               : name.size() > LongestName
                   ? LoginPage(language, guest, say("This name is too long.", "名字太长了。"))
                   : LogIn(name);
    }
    if (path == "/MobileLoginFBV8.shtml")
    {
        // An fb_id of 12 becomes "Friend 12". The prefix takes 7 of the 96 bytes, and a longer
        // name is refused by LogIn() itself.
        return LogIn("Friend " + get("fb_id"));
    }
    // Here the number from the cookie must stay as it is, since the log-in page has offered that
    // very name. The form sends it to the usual log-in, where the same name leads to the same user
    // id.
    if (path == "/MobileOneKeyCaptureV8.shtml")
    {
        // In a field, whose text the client keeps for the next log-in.
        return Page(
            say("Your account", "你的账号"),
            Concat("<p>", say("Log in with this name, and you are back.", "用这个名字登录就能回来。"),
                   "</p><form method=\"post\" action=\"/MobileLogin.shtml\"><input name=\"name\" value=\"",
                   NameGuest(guest), "\"><input type=\"submit\" value=\"", say("Play", "开始游戏"),
                   "\"></form>"));
    }
    if (path == "/selectLanguageV8.shtml")
    {
        return Page(say("Language", "语言"), Concat("<p>",
                                                    say("For these pages. The game keeps its own language.",
                                                        "只用于这些页面，游戏的语言不变。"),
                                                    "</p>", LinkTo("SelectLanguage?result=en", "English"),
                                                    LinkTo("SelectLanguage?result=zh-CN", "中文")));
    }
    if (path == "/sdkServiceV8.shtml")
    {
        packet = Decipher(Url::Unescape(get("data"))); // it comes escaped twice
        return ServicePage(language, packet);
    }
    if (path == "/fbCommStartV8.shtml")
    {
        // Escaped only once, unlike the data of the help page, and ReadForm() has undone that
        // already.
        packet = Decipher(get("data"));
        return FanPage(language, packet, origin.substr(origin.find("//") + 2));
    }
    return std::nullopt;
}

// Needs the mutex, which Answer() holds. The result is an address that takes the client back into
// the game with its id and token.
std::string Publisher::LogIn(const std::string& name)
{
    constexpr size_t most = 10'000; // whoever logs in goes on into the game at once
    if (name.size() > LongestName)
    {
        throw std::invalid_argument("this name is too long");
    }
    // At 10,000 accounts all of them are forgotten, and their tokens with them. Whoever logs in
    // again gets his former id, as that depends on his name alone.
    if (accounts.size() >= most)
    {
        accounts.clear();
    }
    // The first 12 digits of the name's MD5. The same name has the same id at every log-in and
    // after a restart, with nothing stored on disk.
    const std::string userId = Engine::Md5(name).substr(0, 12);
    // Replaces the token of an earlier log-in, which FindName() no longer accepts from then on.
    accounts[userId] = {name, MakeUp(24)};
    return "orvani://" + Message("Login", {{"result", "0"},
                                           {"user_id", userId},
                                           {"message", accounts[userId].token},
                                           {"user_name", name}});
}

Json Publisher::Decipher(const std::string& data) const
{
    std::string text = GameOrvani::AES::DecryptRJ(aesKey, aesVector, data);
    // Zero bytes may fill up the last block, and the JSON ends before the first of them: 30 bytes
    // and two zeros are cut to 30. Without a zero the length stays as it is.
    text.resize(std::min(text.find('\0'), text.size()));
    const auto packet = Json::Parse(text);
    // A wrong key or damaged data usually shows here, as the result is no JSON. Answer() turns the
    // exception into a 403.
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
    // An unknown id and an outdated token give the same result, so the caller can't tell which of
    // them it was.
    return found != accounts.end() && found->second.token == token ? std::optional(found->second.name)
                                                                   : std::nullopt;
}

std::vector<Publisher::Heard> Publisher::TakeHeard()
{
    const std::lock_guard lock(mutex);
    // Taken and emptied under one lock, so a request that arrives meanwhile is neither lost nor
    // given out twice.
    return std::exchange(heard, {});
}

void Publisher::SetReply(const std::string& path, const std::string& body)
{
    const std::lock_guard lock(mutex);
    // An empty body can't be set as a reply, since it stands for taking one back. Doing so for a
    // path that has none changes nothing.
    if (body.empty())
    {
        replies.erase(path);
    }
    else
    {
        replies[path] = body;
    }
}

} // namespace Tools
