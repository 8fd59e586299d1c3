#include "client/publisher/SDKTest.h"
#include "client/publisher/analytics/OrvaniAnalytics.h"
#include "client/publisher/sdk/Languages.h"
#include "client/publisher/sdk/OpenPage.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/sdk/RatingPrompt.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/wire/Preferences.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/Application.h"
#include "engine/graphics/Display.h"
#include "engine/io/Files.h"
#include "engine/widgets/Gui.h"

namespace GameOrvani
{

namespace
{

constexpr std::array langArray{"zh-TW", "zh-CN", "en", "ja"};
constexpr const char* LanguageKey = "MyTestLang";
constexpr float Delay = 2;

} // namespace

void SDKTest::OnStarted()
{
    GetNode().KeepAcrossScenes();
    const auto file = Engine::Application::builtInFolder / "OrvaniSDK" / "BuildDate.txt";
    Engine::Log::Info("update buildDate: " + file.string());
    buildDate = std::filesystem::exists(file) ? Engine::Files::Read(file).value_or("") : "";
    CallLater(Delay, [this] { Init(); });
}

void SDKTest::Init()
{
    OrvaniSDK& sdk = OrvaniSDK::Instance();
    sdk.OnAnyThingFailed.Set<&SDKTest::receiveMsg>(*this);
    sdk.GetLanguages().OnChangeLanguage.Add<&SDKTest::OnLanguage>(*this);
    sdk.GetLanguages().OnResourceLanguage.Add<&SDKTest::OnTexts>(*this);
    sdk.OnServiceCancel = [self = Engine::Ref(this)]
    {
        if (self)
        {
            self->recevMsg = "ServiceCancel";
        }
    };
    lang_index = std::clamp(Preferences::ReadInt(LanguageKey), 0, static_cast<int>(langArray.size()) - 1);
    isTokenAwaited = true;
    sdk.Init("sdktest", 1, false, langArray.at(static_cast<size_t>(lang_index)));
}

void SDKTest::ReInit()
{
    SDKData::Forget();
    OrvaniSDK::Instance().GetNode().Destroy();
    CallLater(Delay, [this] { Init(); });
}

void SDKTest::NextLanguage()
{
    lang_index = (lang_index + 1) % static_cast<int>(langArray.size());
    Preferences::Write(LanguageKey, lang_index);
    OrvaniSDK::Instance().GetLanguages().SetLanguage(langArray.at(static_cast<size_t>(lang_index)), true);
}

std::string SDKTest::InsertFormat(std::string text)
{
    constexpr size_t width = 50;
    for (size_t i = width; i < text.size(); i += width + 1)
    {
        text.insert(i, 1, '\n');
    }
    return text;
}

void SDKTest::OnLogin(const Account::Texts& data)
{
    const std::string text = Account::DescribeLogin(data);
    OrvaniSDK::log(text);
    recevMsg = InsertFormat(text);
    CallLater(Delay, [] { OrvaniAnalytics::LoginWithServerId("1234", 0); });
}

void SDKTest::OnGui()
{
    if (!OrvaniSDK::Exists() || !OrvaniSDK::Instance().IsInit() || OrvaniSDK::Instance().GetPage().IsOpen())
    {
        return;
    }
    OrvaniSDK& sdk = OrvaniSDK::Instance();
    const bool isPublishers = SDKData::Get().Setting.USE_MR_LANGUAGE;
    if (isPublishers && SDKData::Get().GetUserSelectLanguage().empty())
    {
        return;
    }
    if (std::exchange(isTokenAwaited, false)) // there was nobody to ask before
    {
        sdk.SetFCMTokenCallBack([this](const std::string& token) { recevMsg = "FCM token : " + token; });
    }
    const Engine::Color white{1, 1, 1, 1};
    const float width = static_cast<float>(Engine::Display::GetWidth()) - 10;
    Engine::Gui::Label({5, 5, width, 50}, Engine::Concat("SDK ver:", SDKData::Version, " at ", buildDate),
                       {45, white});
    const auto isPressed = [&white](float x, float y, const std::string& caption) {
        return Engine::Gui::Button({x, y, 300, 120}, caption, {30, white});
    };
    if (isPressed(200, 100, "Login"))
    {
        sdk.GetAccount().startLogin(decltype(Account::OnLoginSuccess)::Handler::To<&SDKTest::OnLogin>(*this));
    }
    if (isPressed(200, 240, "Show Menu"))
    {
        sdk.ShowFloatingMenu(true);
    }
    if (isPressed(200, 520, "Etc API"))
    {
        OrvaniAnalytics::CreateRole();
        OrvaniAnalytics::FinishTutorial("battle training");
        OrvaniAnalytics::RankUp(0, 1);
        OrvaniAnalytics::GameProgress(ProgressionStatus::COMPLETE, "test", "", "");
    }
    if (isPressed(600, 100, "Custom Event"))
    {
        OrvaniAnalytics::CustomEvent("createGroup", 1);
    }
    if (isPressed(600, 380, "Logout"))
    {
        Account::logout();
    }
    if (isPressed(600, 520, "Test Rating"))
    {
        sdk.GetRating().AskRating();
    }
    if (!isPublishers &&
        isPressed(600, 660, Engine::Concat("Language: ", langArray.at(static_cast<size_t>(lang_index)))))
    {
        NextLanguage();
    }
    isPressed(1000, 100, "Reserve");
    if (!recevMsg.empty())
    {
        Engine::Gui::Label({5, 55, width, 400}, recevMsg, {30, white});
    }
    if (isPressed(600, 240, "ReInit")) // last: nothing of the layer is left then
    {
        ReInit();
    }
}

} // namespace GameOrvani

DESCRIBE(GameOrvani::SDKTest, Engine::Component) {}
