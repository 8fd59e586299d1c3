#include "client/ui/DeviceStatusMonitor.h"
#include "client/base/Settings.h"
#include "client/services/CheckPingSignal.h"
#include "client/services/LMCrashReportController.h"
#include "client/ui/panels/UIManager.h"
#include "client/ui/tuning/UUIDShowing.h"
#include "engine/device/AndroidStandIn.h"
#include "engine/device/Application.h"
#include "engine/device/Device.h"
#include "engine/graphics/Display.h"
#include "engine/input/Input.h"
#include "engine/io/Files.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"
#include "tests/support/PanelNotes.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/Tables.h"
#include "tests/support/TemporaryFolder.h"

using namespace Client;
using TavAux::DeviceStatusMonitor;
using testing::ElementsAre;

namespace
{

class DeviceStatusMonitorTest : public Testing::SteppedWorld
{
protected:
    DeviceStatusMonitorTest()
    {
        // TakePhoto hands this folder to the phone, so a test knows which path to expect.
        Engine::Application::persistentFolder = folder.GetPath();
        // A panel has to be listed here and also be added to the notes below. The value 1 of the
        // setting is what the phone is later told as "a float 1".
        Testing::LoadTables({{"panel", R"([{"id": "TextTipsPanel"}, {"id": "RegisterAccountPanel"}])"},
                             {"global_setting", R"([{"id": "AndroidDeviceBackButtonOpen", "value": 1}])"}});
        Testing::LoadTexts(*Engine::Json::Parse(
            R"({"ExitGame_DoubleBackClick": "Leave?", "register_panel_screenshot_success": "Saved."})"));
        panels.AddScriptPanel("TextTipsPanel");
        panels.AddScriptPanel("RegisterAccountPanel");
        panels.AddCodePanel("ConfirmCancelPanel");
    }

    static Engine::AndroidStandIn& Phone()
    {
        return dynamic_cast<Engine::AndroidStandIn&>(Engine::AndroidBridge::Get());
    }

    Testing::TemporaryFolder folder;
    Testing::PanelNotes panels;
    // The phone finds its receiver by the node's name. Members are made before the constructor's
    // body runs, so the monitor exists before the folder, tables and texts are set and can't count
    // on them when it is added.
    DeviceStatusMonitor& monitor =
        Engine::Node::Create(Engine::AndroidBridge::ReceiverName).Add<DeviceStatusMonitor>();
};

TEST_F(DeviceStatusMonitorTest, APressOfTheBackKeyClosesAndTwoAskToQuit)
{
    const auto showTip = [] { UIManager::ShowTipPanel("TextTipsPanel", {Engine::ToValue("A tip")}); };
    showTip();
    Engine::Input::PressKey(Engine::KeyCode::Escape); // the phone calls the method by its name
    // Twenty-five steps are too long for a pair: the next press counts as a first one again and
    // only closes the tip. The third follows after ten steps, and those two together ask whether
    // to quit.
    Step(25);
    EXPECT_THAT(panels.Take(), ElementsAre(R"(show TextTipsPanel ["A tip"])", "close TextTipsPanel"));
    showTip();
    monitor.OnAndroidDeviceBackCall();
    Step(10);
    EXPECT_THAT(panels.Take(), ElementsAre(R"(show TextTipsPanel ["A tip"])", "close TextTipsPanel"));
    monitor.OnAndroidDeviceBackCall();
    Step(25);
    EXPECT_THAT(panels.Take(), ElementsAre("ConfirmCancelPanel Leave?  "));
}

TEST_F(DeviceStatusMonitorTest, ThePhoneIsCalledByItsOwnNamesAndTypes)
{
    // Java finds a method by its name and the exact types of its arguments, so an int sent as a
    // float would find nothing. The record therefore holds the types too. The first call also
    // shows a conversion: a delay of 5 s goes out as 5000 ms.
    const std::pair<std::function<void()>, std::string> calls[] = {
        {[&] { monitor.NotificationSend(7, "title", "text", 5); },
         "onNotificationShowDelay(an int 7, a text title, a text text, an int 5000)"},
        {[&] { monitor.NotificationClear(); }, "onNotificationClear()"},
        {[&] { monitor.ScreenShot(); }, "StartScreenShot()"},
        {[&] { monitor.TakePhoto(); }, "StartTakePhoto(a text " + folder.GetPath().string() + ")"},
        {[&] { monitor.OnAndroidDeviceBackButtonStateSet(); }, "OnCustomBackStateSet(a float 1)"},
        {[&] { monitor.JoinQQZoneOneTouch("1", "2", ""); }, "JoinQQGroup(a text )"}, // refused: a tip says so
        {[&] { TavAux::GWebManager::openBuildInUrl("url"); },
         "com.lumoplay.gwebviewlib.GWebManager.openUrl(android.app.Activity, a text url)"},
        {[&] { TavAux::GWebManager::openBuildInUrlWithParam("url", "args"); },
         "com.lumoplay.gwebviewlib.GWebManager.openUrl(android.app.Activity, a text url, a text args)"}};
    for (const auto& [call, recorded] : calls)
    {
        call();
        // The newest entry is compared, so a call that didn't reach the phone shows the entry of
        // the one before it and fails.
        EXPECT_EQ(Phone().GetCalls().back(), recorded);
    }
    EXPECT_THAT(panels.Take(), ElementsAre(R"(show TextTipsPanel ["Join Failed!"])"));
    TavAux::GWebManager::openBuildInUrl("market://details?id=a.game");
    EXPECT_FALSE(HasLogged("the settings name no application.storePage"))
        << "the game's own browser opens pages only";
}

TEST_F(DeviceStatusMonitorTest, ThePhonesAnswersOpenTheirPanels)
{
    Testing::LoadTables(
        {{"panel", R"([{"id": "ARPanel"}, {"id": "ChangeIconPanel"}, {"id": "ConfirmCancelPanel"}])"}});
    // The second key differs only in its case. Its "?" would appear if the permission's name were
    // put into small letters before the search.
    Testing::LoadTexts(*Engine::Json::Parse(R"({"CAMERA": "Take pictures?", "camera": "?"})"));
    panels.AddScriptPanel("ARPanel");
    panels.AddScriptPanel("ChangeIconPanel");
    monitor.ARScreenShot();
    Step();
    EXPECT_THAT(panels.Take(), ElementsAre("show ARPanel []"));
    monitor.TakePhotoCallBack("me.png");
    Step();
    EXPECT_THAT(panels.Take(), testing::Contains(R"(show ChangeIconPanel ["me.png"])"));
    // The long name and the short one have to find the same text, so what stands before the last
    // dot is cut off.
    for (const char* const permission : {"android.permission.CAMERA", "CAMERA"})
    {
        monitor.ShowAndroidPermissionSettingPanel(permission);
        Step();
        EXPECT_THAT(panels.Take(), testing::Contains(testing::HasSubstr("Take pictures?"))) << permission;
    }
}

TEST_F(DeviceStatusMonitorTest, AScreenshotReplacesAnOlderOneAndIsReportedOnce)
{
    // A picture of 64 by 36 pixels that needs no window; without an open display there is nothing
    // to capture.
    ASSERT_TRUE(Engine::Display::OpenHeadless(64, 36));
    // The test doesn't create the "gallery" folder, so the job has to.
    const auto target = folder / "gallery/shot.png";
    // The second round finds the first round's file in its way. It has to replace it and say so
    // once more, with a single tip.
    for (int i = 0; i < 2; ++i)
    {
        UIManager::ShowTipPanel("RegisterAccountPanel"); // it asks for the picture, and goes with it
        monitor.DoCaptureScreenshotJob(target.string());
        Step(2);
        EXPECT_TRUE(monitor.IsFileExistByPath(target.string()));
    }
    const char* const told = R"(show TextTipsPanel ["Saved."])";
    const char* const opened = "show RegisterAccountPanel []";
    const char* const closed = "close RegisterAccountPanel";
    EXPECT_THAT(panels.Take(), ElementsAre(opened, told, closed, opened, told, closed));
    Engine::Display::Close();
    monitor.DoCaptureScreenshotJob(target.string()); // nothing to see, nothing to say
    Step(2);
    EXPECT_THAT(panels.Take(), ElementsAre());
}

TEST_F(DeviceStatusMonitorTest, ThePingLoopKeepsTheLastAnswer)
{
    monitor.Init("127.0.0.1");
    // No real answer is negative, so -1 marks that none has come since.
    monitor.PingValue = -1;
    for (int i = 0; i < 50 && monitor.PingValue < 0; ++i)
    {
        Step(5);
    }
    // Zero is a good answer too: the machine asks itself and may take less than a millisecond.
    EXPECT_GE(monitor.PingValue, 0);
    monitor.PingValue = -1;
    Step(100);
    EXPECT_EQ(monitor.PingValue, -1); // rests for 5 s
    monitor.DisablePingSingal();
    // By now the rest would be over. A loop that still ran would have written over the -1.
    Step(300);
    EXPECT_EQ(monitor.PingValue, -1);
    // Names that end in ".invalid" are reserved and never resolve, so this fails on any network.
    monitor.Init("no.such.host.invalid");
    Step(2);
    EXPECT_TRUE(HasLogged("no address for no.such.host.invalid"));
}

TEST_F(DeviceStatusMonitorTest, TheSignalShowsTheTimeOfAnAnswer)
{
    Engine::Node& node = Engine::Node::Create("signal");
    auto& signal = node.Add<TavAux::CheckPingSignal>();
    signal.PingValue = node.Add<Engine::Label>();
    signal.Icon = node.Add<Engine::Sprite>();
    // The label and the icon are set before Init, since the loop it starts writes to them.
    signal.Init("127.0.0.1");
    Step(50);
    EXPECT_THAT(signal.PingValue->GetText(), testing::MatchesRegex("[0-9]+ms"));
    // An answer from the machine itself is quick enough for the best of the colours.
    EXPECT_EQ(signal.Icon->GetSpriteName(), "ping_green");
}

TEST_F(DeviceStatusMonitorTest, CrashReportsAreKeptWithWhoAndWhere)
{
    using Reporter = LMCrashReportController;
    Reporter::ConfigDefault("channel 5", "1.0", "1234", 0);
    Reporter::SetLogCallbackExtrasHandler([] { return Reporter::Notes{{"level", "10001"}}; });
    Reporter::EnableExceptionHandler();
    Reporter::ConfigAutoReportLogLevel(Reporter::Severity::LogError);
    // Of these fifty lines only the 25 errors reach the level set above, and of their reports no
    // more than 20 are kept.
    for (int i = 0; i < 25; ++i)
    {
        Engine::Log::Error("it broke");
        Engine::Log::Info("it goes on");
    }
    const auto getFiles = [] { return Engine::Files::FilesIn(Reporter::GetFolder()); };
    const auto files = getFiles();
    ASSERT_EQ(files.size(), 20u);
    // Whether anybody reads the log or not; and what comes all the time leaves room for the others.
    Engine::Log::KeepOn(false);
    // With the log switched off, an error must still become a report: the reporter may not depend
    // on the log's output.
    Engine::Log::SwitchOn(false);
    Engine::Log::Error("something else");
    for (int i = 0; i < 50; ++i)
    {
        // Fifty texts that differ only in their number, far more than the 20 places. If the oldest
        // report simply made way for each, "something else" would be gone after twenty of them.
        Engine::Log::Error(Engine::Concat("frame ", i, " broke"));
    }
    Engine::Log::SwitchOn(true);
    EXPECT_EQ(getFiles().size(), 20u);
    EXPECT_TRUE(std::ranges::any_of(
        getFiles(), [](const auto& file)
        { return Engine::Files::Read(file)->find("something else") != std::string::npos; }));
    // Raises the level again, so that errors logged by later tests leave no reports behind.
    Reporter::ConfigAutoReportLogLevel(Reporter::Severity::LogException);
    Reporter::SetLogCallbackExtrasHandler(nullptr);
    // This path was listed before the flood, so the check also needs one of the older reports to
    // have stayed.
    const auto report = Engine::Json::Parse(*Engine::Files::Read(files.back()));
    EXPECT_EQ((*report)["message"], Engine::Json("it broke"));
    EXPECT_EQ((*report)["user"], Engine::Json("1234"));
    // The value comes from the handler for extras, which was asked when the report was written; it
    // has been removed by now.
    EXPECT_EQ((*report)["level"], Engine::Json("10001"));
}

TEST_F(DeviceStatusMonitorTest, AReportTellsWhereThePlayerWas)
{
    using Reporter = LMCrashReportController;
    Reporter::ConfigDefault("river", "1.2", "77", 0);
    Reporter::SetScene(10001);
    // The later scene replaces the earlier one, and the report has to name 10002.
    Reporter::SetScene(10002);
    Reporter::ReportException(std::runtime_error("no water"), "at the well");
    const auto files = Engine::Files::FilesIn(Reporter::GetFolder());
    ASSERT_EQ(files.size(), 1u);
    const auto report = Engine::Json::Parse(*Engine::Files::Read(files.back()));
    // The exception's own text becomes the name, and the words given along with it become the
    // message.
    EXPECT_EQ((*report)["name"], Engine::Json("no water"));
    EXPECT_EQ((*report)["message"], Engine::Json("at the well"));
    EXPECT_EQ((*report)["channel"], Engine::Json("river"));
    EXPECT_EQ((*report)["version"], Engine::Json("1.2"));
    EXPECT_EQ((*report)["user"], Engine::Json("77"));
    EXPECT_EQ((*report)["scene"], Engine::Json("10002"));

    // Outside debug mode the reporter keeps its lines to itself, even those marked as errors.
    Reporter::PrintLog(Reporter::Severity::LogError, "unheard");
    Reporter::ConfigDebugMode(true);
    Reporter::DebugLog("well", "deep");
    Reporter::PrintLog(Reporter::Severity::LogError, "dry");
    Reporter::ConfigDebugMode(false);
    EXPECT_FALSE(HasLogged("unheard"));
    EXPECT_TRUE(HasLogged("well: deep"));
    EXPECT_TRUE(HasLogged("dry"));

    Reporter::ConfigAutoQuitApplication(true);
    EXPECT_TRUE(Reporter::AutoQuitApplicationAfterReport());
    // With quitting switched on, a report also ends the game. The switch goes back right after it,
    // because it would hold for the tests that follow.
    Reporter::ReportException("the end", "", "");
    Reporter::ConfigAutoQuitApplication(false);
    EXPECT_TRUE(Engine::World::IsQuitting());
}

TEST_F(DeviceStatusMonitorTest, WhoeverListensToTheLogHearsEachLineOnce)
{
    using Reporter = LMCrashReportController;
    struct Ear : Engine::Component
    {
        int heard = 0;
        // Adds 1 for the one line that counts and 0 for others, so what else is logged meanwhile
        // does no harm.
        void Hear(const std::string& line, const std::string&, int) { heard += line == "it snows"; }
    };
    std::vector<int> heard;
    auto& first = Engine::Node::Create("first").Add<Ear>();
    auto& second = Engine::Node::Create("second").Add<Ear>();
    // Makes a new callback at each call. Unregistering works with such a second one, so callbacks
    // have to be equal when object and method are the same.
    const auto callback = [](Ear& ear) { return Reporter::LogCallback::To<&Ear::Hear>(ear); };
    const auto say = [&]
    {
        Engine::Log::Info("it snows");
        heard.insert(heard.end(), {first.heard, second.heard});
    };
    Reporter::RegisterLogCallback(callback(first));
    say();
    Reporter::RegisterLogCallback(callback(second));
    say();
    Reporter::UnregisterLogCallback(callback(first));
    say();
    Reporter::UnregisterLogCallback(callback(second));
    // In pairs, first ear and second: 1 and 0 while only the first listens, 2 and 1 with both, 2
    // and 2 once the first has gone. A line delivered twice would show as a jump of two.
    EXPECT_THAT(heard, ElementsAre(1, 0, 2, 1, 2, 2));
}

TEST_F(DeviceStatusMonitorTest, OnlyTheWholeCodeShowsTheIdentifier)
{
    auto& hidden = Engine::Node::Create("hidden").Add<UUIDShowing>();
    // No code is set yet, so this press must show nothing, whatever is compared with it.
    hidden.OnClickButton1();
    Settings::Use(*Engine::Json::Parse(R"({"accessCode": "2131"})"));
    hidden.OnClickButton4();
    for (auto press :
         {&UUIDShowing::OnClickButton2, &UUIDShowing::OnClickButton1, &UUIDShowing::OnClickButton3})
    {
        (hidden.*press)();
    }
    // So far 1, 4, 2, 1 and 3 have been pressed. One more 1 makes the last four match the code, so
    // wrong presses before it do no harm.
    EXPECT_THAT(panels.Take(), ElementsAre());
    hidden.OnClickButton1();
    EXPECT_THAT(panels.Take(),
                ElementsAre("ConfirmCancelPanel UUID: \n" + Engine::Device::GetUniqueId() + "  "));
    // Takes the code away again, since the settings outlive this test.
    Settings::Use({});
}

} // namespace
