#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/Widget.h"
#include "tests/courses/Course.h"
#include "tests/courses/ScreenWatch.h"
#include "tests/net/GameSession.h"

#include <regex>

namespace
{

using Client::UIManager;
using Engine::Concat;
using Engine::Node;
using Testing::Course;

/// All that stands on a screen at rest: words, pictures, what is pale, and what Return would press. What
/// numbers stand there is told by Courses.Menus.
class CoursesOfScreens : public Testing::GameSession
{
protected:
    CoursesOfScreens() : GameSession({}, Course::Content) {}

    static void Collect(const Node& node, std::vector<std::string>& faces)
    {
        // Whoever tunes the game leaves this alone.
        static const std::regex numbers("[0-9][0-9.]*");
        const std::string face = std::regex_replace(Testing::GetFace(node), numbers, "#");
        if (!face.empty() && face != "unseen")
        {
            const auto* const widget = node.Get<Engine::Widget>();
            const bool isPale = widget != nullptr && widget->GetColor().a < 0.9f;
            faces.push_back(face + (isPale ? " (pale)" : ""));
        }
        for (const Node* const child : node.GetChildren())
        {
            if (child->IsActive() && child->GetName() != "Status") // of the machine
            {
                Collect(*child, faces);
            }
        }
    }
    /// A line for each part; one that holds much has a line for each of its own.
    void Tell(const std::string& screen, const Node& node, const std::string& place)
    {
        constexpr size_t much = 12;
        for (const Node* const part : node.GetChildren())
        {
            std::vector<std::string> faces;
            if (part->IsActive() && part->GetName() != "Status")
            {
                Collect(*part, faces);
            }
            const std::string name = place + part->GetName();
            if (faces.size() > much)
            {
                Tell(screen, *part, name + "/");
            }
            else if (!faces.empty())
            {
                std::string line;
                for (const std::string& face : faces)
                {
                    line += Concat(line.empty() ? "" : ", ", face);
                }
                course.Tell(screen, "-", name, line);
            }
        }
    }
    void Look(const std::string& screen, const std::string& panel)
    {
        ASSERT_TRUE(StepUntil([&panel] { return IsShown(panel); })) << screen;
        Step(60);
        const Node& node = *UIManager::state.InstantiatedPanelDic[panel];
        Tell(screen, node, "");
        const Node* const chosen = Engine::InterfaceCamera::GetSelected();
        if (chosen != nullptr && chosen->IsInside(node))
        {
            course.Tell(screen, "-", "Return", chosen->GetName());
        }
    }

    Course course;
};

TEST_F(CoursesOfScreens, Screens)
{
    Start();
    Look("Log-in", "LoginPanel");
    LogIn();
    struct Case
    {
        const char* name;
        const char* panel;
        const char* parameters = "";
        const char* button = nullptr; // that the player presses there
    };
    const Case cases[]{
        {"The village", "MainScenePanel"},
        {"The map", "LevelMapPanel"},
        {"The chapter before", "LevelMapPanel", "", "Before"},
        {"A level", "MapLevelInfoPanel", "10002"},
        {"A replay", "MapLevelInfoPanel", "40004"},
        {"Heroes", "HeroDisplayPanel"},
        {"A hero", "HeroInfoPanelNew", "1"},
        {"His skills", "HeroInfoPanelNew", "1", "Skills"},
        {"His traits", "HeroInfoPanelNew", "1", "Growth"},
        {"What all share", "HeroInfoPanelNew", "1", "Account"},
        {"Recruit", "RecruitPanel"},
        {"The shop", "ShoppingMallPanel"},
        {"Where shards are", "ItemGetWayPanel", "1005"},
        {"Where iron is", "ItemGetWayPanel", "101"},
        {"The chat", "ChatPanel", "1, 2"},
        {"Energy", "BuyEnergyPanel"},
        {"A level risen", "PlayerLevelUpPanel"},
        {"Settings", "BattleSettingPanel"},
        {"The cave", "BigSecretMissionMapPanel"},
    };
    for (const Case& each : cases)
    {
        Run(Concat("UIManager.ShowUIPanel('", each.panel, "', true, {", each.parameters, "})"));
        if (each.button != nullptr)
        {
            ASSERT_TRUE(StepUntil([&each] { return IsShown(each.panel); })) << each.name;
            const Node& node = *UIManager::state.InstantiatedPanelDic[each.panel];
            Engine::EventListener::Get(*node.FindChild(each.button)).OnClick();
        }
        Look(each.name, each.panel);
    }
    course.Compare("Screens");
}

} // namespace
