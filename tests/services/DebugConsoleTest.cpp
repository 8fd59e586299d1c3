/*
 * Runs the on-screen debug console from its packed template and reads its labels back as plain
 * text. The fixture builds an interface, puts the console under it and steps once; the window
 * itself is made only when something asks for it or an error is logged. Log lines and values given
 * before that are kept and shown later. Clicks go through simulated touches, so they also depend
 * on layout, layers and which button is active.
 */
#include "client/assets/BuiltInContent.h"
#include "client/base/LayersID.h"
#include "client/services/console/DDConfigBuilder.h"
#include "client/services/console/DeviceDebug.h"
#include "client/services/console/States.h"
#include "client/services/console/UseDebugger.h"
#include "engine/device/Application.h"
#include "engine/graphics/Display.h"
#include "engine/input/Input.h"
#include "engine/io/Resources.h"
#include "engine/scene/Template.h"
#include "engine/widgets/Font.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/InterfaceRoot.h"
#include "engine/widgets/Label.h"
#include "tests/support/PackedContent.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/TemporaryFolder.h"

#include <thread>

namespace
{

using namespace Engine;
using namespace DeviceRuntimeDebug;
using testing::ElementsAre;

/// The console of the packed sample content, under an interface, with a working folder of its own.
class DebugConsole : public Testing::SteppedWorld
{
protected:
    DebugConsole()
    {
        Application::builtInFolder = Testing::SampleContent().folder;
        EXPECT_TRUE(Client::BuiltInContent::Open());
        // The console's settings file is written without a path, so the working folder decides
        // where it lands. formerFolder was filled before this body ran and still holds the old
        // one.
        std::filesystem::current_path(folder.GetPath());

        // The root stays inactive until both components are on it, so that they start together.
        Node& root = Node::Create("interface", nullptr, false);
        root.Add<InterfaceRoot>();
        root.Add<InterfaceCamera>();
        root.SetActive(true);
        const auto source = std::dynamic_pointer_cast<Template>(Resources::Load("UI/Debugger"));
        console = source->Instantiate(&root).Get<DeviceDebug>();
        Step();
    }
    // The body runs before the members are destroyed, so the process has left the temporary folder
    // by the time that is removed.
    ~DebugConsole() override
    {
        std::filesystem::current_path(formerFolder);
        Font::SetDefault(nullptr);
        Client::BuiltInContent::Close();
        Application::builtInFolder = "content";
    }

    // Looks below the console and gives null where the path is not there, which is how a test sees
    // that no window has been made yet.
    Node* Find(const std::string& path) const { return console->GetNode().FindChild(path); }

    /// The texts of that tab, in the order in which they came.
    std::vector<std::string> GetTexts(const std::string& tab) const
    {
        std::vector<std::string> texts;
        for (const Label* label : Find("Window/" + tab)->GetAllInChildren<Label>(true))
        {
            texts.push_back(label->GetText());
        }
        return texts;
    }

    // Touches the centre of the node as a finger would. World height runs from -1 to 1 and both
    // axes are scaled by the screen's height: at 800 by 600, the place (0.5, -0.5) becomes ((300 +
    // 800) / 2, (-300 + 600) / 2), or (550, 150). Press and release each get a step of their own
    // so that both are seen.
    void Click(const Node& node)
    {
        // Two units of the world are as high as the screen.
        const Vector2 screen(Display::GetWidth(), Display::GetHeight());
        const Vector2 place = (Vector2(node.GetPosition()) * screen.y + screen) * 0.5f;
        Input::PressTouch(0, place);
        Step();
        Input::ReleaseTouch(0, place);
        Step();
    }

    Testing::TemporaryFolder folder;
    std::filesystem::path formerFolder = std::filesystem::current_path();
    DeviceDebug* console = nullptr;
};

TEST_F(DebugConsole, AnErrorOpensTheLogWithEarlierLinesFirst)
{
    Engine::Log::Info("one");
    Engine::Log::Warning("not shown");
    // The thread is joined before the step, so the order of the lines is fixed although one comes
    // from elsewhere.
    std::thread([] { Engine::Log::Info("two, from elsewhere"); }).join();
    Step();
    EXPECT_EQ(Find("Window"), nullptr);
    EXPECT_EQ(Find("Button_ShowWindow/Icon")->GetLayer(), static_cast<int>(Client::LayersID::WidgetUI));
    // No step follows before the checks: the error opens the window at once, with the log in
    // front, and the earlier lines are already in it.
    Engine::Log::Error("three");
    EXPECT_THAT(GetTexts("Content_Log"),
                ElementsAre("[FFFFFF]one", "[FFFFFF]two, from elsewhere", "[FF0000]three"));
    EXPECT_TRUE(Find("Window/Content_Log")->IsActive());
    EXPECT_FALSE(Find("Window/Content_Control")->IsActive());
    EXPECT_FALSE(Find("Button_ShowWindow")->IsActive());
    Step();

    Click(*Find("Window/Button_HideWindow"));
    EXPECT_FALSE(Find("Window")->IsActive());
    Engine::Log::Info("four");
    Step(20); // or that is a double click
    Click(*Find("Button_ShowWindow"));
    EXPECT_TRUE(Find("Window")->IsActive());
    EXPECT_FALSE(Find("Button_ShowWindow")->IsActive());
    // The line logged while the window was hidden is there as well.
    EXPECT_EQ(GetTexts("Content_Log").size(), 4u);
}

TEST_F(DebugConsole, KeepsTheLast64LinesWithTheNewestInView)
{
    // None of these lines has a label yet. Of 100 only the last 64 remain, so the first one shown
    // is 100 - 64 = 36.
    for (int i = 0; i < 100; ++i)
    {
        console->Log("early " + std::to_string(i));
    }
    console->ShowWindow();
    console->ShowLogContent();
    const auto lines = Find("Window/Content_Log")->GetAllInChildren<Label>();
    ASSERT_EQ(lines.size(), 64u);
    EXPECT_EQ(lines.front()->GetText(), "[FFFFFF]early 36");
    console->Log(std::string(400, 'm').append("\nend"));
    // The labels form a ring: a new line is written into the one with the oldest text and moved to
    // the bottom, so the list of labels stays the same while their order on screen changes.
    EXPECT_EQ(Find("Window/Content_Log")->GetAllInChildren<Label>(), lines);
    EXPECT_TRUE(lines.front()->GetText().ends_with("end"));
    // The 400 letters wrap over several rows and the break adds another, so rows of unequal height
    // must be stacked properly.
    EXPECT_GT(lines.front()->GetHeight(), 3 * lines.back()->GetHeight());
    EXPECT_LT(lines.front()->GetNode().GetPosition().y, lines.back()->GetNode().GetPosition().y);
    Step(2);
    EXPECT_TRUE(lines.front()->IsVisible());
    // The second label now holds the oldest line and lies at the top, out of view.
    EXPECT_FALSE(lines[1]->IsVisible());

    console->Log("one more"); // takes the place of the next oldest
    console->Log("and more");
    EXPECT_TRUE(lines[0]->GetText().ends_with("end"));
    EXPECT_EQ(lines[1]->GetText(), "[FFFFFF]one more");
    EXPECT_EQ(lines[2]->GetText(), "[FFFFFF]and more");
    // "early 37" and "early 38" have been overwritten, so the next label still has the line after
    // them.
    EXPECT_EQ(lines[3]->GetText(), "[FFFFFF]early 39");
}

TEST_F(DebugConsole, ASlotShowsItsFirstValueAndThenEachNewOne)
{
    console->SetInt(3, "lives", 7);
    // There is no window yet, and the second value for the same slot does not replace the first.
    console->SetInt(3, "lives", 8);
    console->SetString(16, "nowhere", "x");
    console->ShowWindow();
    EXPECT_THAT(GetTexts("Content_States"), ElementsAre("lives", "7"));
    // A slot holds one name with one value, so another name in slot 3 replaces the old pair
    // instead of adding to it.
    console->SetFloat(3, "share", 0.5f);
    EXPECT_THAT(GetTexts("Content_States"), ElementsAre("share", "0.5"));
    auto& states = *Find("Window/Content_States")->Get<States>();
    // The states answer whether the slot exists: 16 is refused and 3 accepted. The same call on
    // the console above was dropped silently.
    EXPECT_FALSE(states.SetString(16, "nowhere", "x"));
    EXPECT_TRUE(states.SetInt(3, "lives", 2));
    EXPECT_THAT(GetTexts("Content_States"), ElementsAre("lives", "2"));
    EXPECT_TRUE(states.SetFloat(3, "share", 0.25f));
    EXPECT_THAT(GetTexts("Content_States"), ElementsAre("share", "0.25"));
    Click(*Find("Window/Tab_States"));
    EXPECT_TRUE(Find("Window/Content_States")->IsActive());
}

/// The scene that shows the console off fills it step by step.
TEST_F(DebugConsole, IsFilledByItsOwnTrial)
{
    Node::Create("trial").Add<UseDebugger>();
    console->ShowWindow();
    Step(30);
    EXPECT_TRUE(GetTexts("Content_Log").empty()) << "nobody has asked for it";
    Input::PressKey(KeyCode::A);
    Step(50 * 13);
    EXPECT_THAT(GetTexts("Content_States"), ElementsAre("Coc", "1234556", "Blur", "0.5", "FOV", "43"));
    const auto lines = GetTexts("Content_Log");
    // The 40 lines are fewer than the 64 that are kept, so the first is still at index 0 and the
    // groups can be found by adding up their sizes: the single long line comes at 8 + 20 = 28.
    ASSERT_EQ(lines.size(), 8u + 20 + 1 + 10 + 1);
    // The length of a prefix such as "[FFFFFF]".
    constexpr size_t mark = 8; // of its colour
    EXPECT_EQ(lines[0].substr(mark), "1234567890 qwertyuiop asdfghjkl zxcvbnm ");
    EXPECT_EQ(lines[8].size(), mark + 80);
    EXPECT_EQ(lines[28].size(), mark + 250);
    EXPECT_EQ(lines.back().size(), mark + 10);
}

TEST_F(DebugConsole, HasAButtonForEachPassOfTheCurrentSection)
{
    const std::vector<std::string> names{"Blur", "Night", "3", "4", "5", "6", "7", "8", "Ninth", "Bloom"};
    Json config = Json::Object({{"CurrentSection", "b"}, {"Sections", Json::Array()}});
    config["Sections"].Append(DDConfigBuilder::BuildSection("a", {"DoF"}, 1));
    config["Sections"].Append(DDConfigBuilder::BuildSection("b", names, 10));
    // The file has to be there before the window is first shown, as the buttons are made from it
    // then. Section "a" is only there to be passed over.
    ASSERT_TRUE(DDConfigBuilder::WriteJson(config));
    console->ShowWindow();
    console->SetupWindow(); // again: the buttons are there once
    EXPECT_EQ(GetTexts("Content_Control"), names);
    Step();

    // Drops what was logged so far, so that only the clicks are compared.
    log.clear();
    for (const Node* button : Find("Window/Content_Control")->GetChildren())
    {
        Click(*button);
    }
    // Ten clicks are expected to give nine lines: Blur and Bloom log their own names, and Handle_1
    // to Handle_7 match the buttons from "Night" to "8", which leaves "Ninth" without a line.
    EXPECT_THAT(log, ElementsAre("Blur", "OnButtonClick_Handle_1", "OnButtonClick_Handle_2",
                                 "OnButtonClick_Handle_3", "OnButtonClick_Handle_4", "OnButtonClick_Handle_5",
                                 "OnButtonClick_Handle_6", "OnButtonClick_Handle_7", "Bloom"));
}

} // namespace
