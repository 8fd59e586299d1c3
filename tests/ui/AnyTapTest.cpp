/*
 * Plays through the client's menus against a test server, by taps on what a finger could reach at
 * that moment. A random walk looks for targets, taps one that has had few taps, and compares
 * pictures of the open panels from before and after to see whether anything came of it. After each
 * step the panels must form a sound combination, and at the end the back key must lead home. A
 * second test taps two targets in the same frame. The pictures are maps from a node's path to a
 * text, so nodes are told apart by their names and not by their addresses.
 */
#include "client/base/Services.h"
#include "client/records/FunctionRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/render/pipeline/RenderPipeline.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "engine/graphics/Display.h"
#include "engine/input/Input.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/KeyFocus.h"
#include "engine/widgets/Toggle.h"
#include "engine/widgets/TouchBox.h"
#include "engine/widgets/Widget.h"
#include "tests/battle/LevelSession.h"
#include "tests/courses/ScreenWatch.h"
#include "tools/server/Accounts.h"

#include <random>
#include <regex>

namespace
{

using Client::Services;
using Client::UIManager;
using Engine::Concat;
using Engine::Node;
using Engine::Vector2;

/// Taps that rightly do nothing, by path and words.
const std::regex vainTaps("HeroInfoPanelNew/Pane/Way./Frame "                // nothing may be missing there
                          "|HeroInfoPanelNew/(Raise|Skills|Growth|Account) " // the page may be open
                          "|/DarkArea .*, ");                                // its words may be there
/// What ends the walk, leads into a fight, or is gone before a finger is there.
const std::regex leftOut("LogOut|Repair|Fight|Floating");

/// Menus, as somebody meets them who taps on whatever there is.
class AnyTap : public Testing::LevelSession
{
protected:
    using Faces = std::map<std::string, std::string>; // what is seen, by its path
    struct Target
    {
        std::string name; // its path and its words, without their numbers
        Vector2 place;
        int taps; // that it has had
    };

    /// Whose name begins with "Ariane" has all heroes.
    void Create(const std::string& name, int progress, int level, int money)
    {
        // This writes to the accounts in the server's own folder, beside the running server; hence
        // the restart once all is saved. Save gets account and not mission or player, so the
        // changes count only because copies of a Json refer to the same data.
        Tools::Accounts accounts(serverOptions.folder / "accounts", serverOptions.content);
        const auto account = accounts.LogIn(name);
        Engine::Json mission = account.data["game"]["user_mission"];
        mission.Set("progress", progress);
        mission.Set("finishBattleCount", 1);
        Engine::Json player = account.data["game"]["player_info"];
        player.Set("level", level);
        player.Set("coin", money * 10);
        player.Set("diamond", money);
        accounts.Save(account);
        RestartServer();
    }
    void ComeHome(const std::string& name)
    {
        LogIn(name);
        ASSERT_TRUE(StepFor(60, IsAtHome));
        Step(150); // the greeting of a new day comes late
        GoHome();
    }

    /// By the way that any screen of his leads to a fight: the map is first seen when that ends.
    void FightAndLeave()
    {
        Begin(10001);
        ASSERT_TRUE(StepFor(60, IsFighting));
        Leave();
        ASSERT_TRUE(StepFor(60, IsAtHome));
        GoHome();
    }

    /// Until the server has answered and what was opened has come.
    void Rest()
    {
        // The frames come first because a tap may not have led to a request yet: the condition
        // below could then hold at once, before anything has begun.
        Step(25);
        EXPECT_TRUE(StepUntil([] { return !IsWaiting() && UIManager::state.requests.empty(); }));
    }
    // The header is kept apart from the dictionary and is entered here under a name of its own.
    // Panels that are null or inactive are left out. The map sorts by name, so the lists and
    // pictures made from it don't depend on the order of opening.
    static std::map<std::string, const Node*> FindOpenPanels()
    {
        std::map<std::string, const Node*> open;
        const auto add = [&](const std::string& name, const Node* panel)
        {
            if (panel != nullptr && panel->IsActive())
            {
                open[name] = panel;
            }
        };
        add("MainScenePanel", UIManager::state.header.Get());
        for (const auto& [name, panel] : UIManager::state.InstantiatedPanelDic)
        {
            add(name, panel.Get());
        }
        return open;
    }
    // Each name gets a blank before it, so the header alone gives " MainScenePanel". Comparisons
    // with this text have to keep that blank.
    static std::string ListOpenPanels()
    {
        std::string names;
        for (const auto& [name, panel] : FindOpenPanels())
        {
            names += name != "TextTipsPanel" ? " " + name : ""; // that goes by itself
        }
        return names;
    }
    static bool IsHome() { return ListOpenPanels() == " MainScenePanel"; }
    /// By the back key alone.
    void GoHome()
    {
        Rest();
        // The limit turns a panel that won't close into a failed expectation below instead of an
        // endless loop.
        for (int i = 0; i < 12 && !IsHome(); ++i)
        {
            UIManager::ClosePanelByDevice();
            Rest();
        }
        // IsHome overlooks this panel but Look doesn't, so it is closed here lest it show up in a
        // later comparison.
        UIManager::CloseTipPanel("TextTipsPanel");
        Step(20);
        EXPECT_TRUE(IsHome()) << ListOpenPanels();
    }

    // Enters a node and its children under their paths. A node that is inactive or unseen ends its
    // branch, so its children are not entered either. Siblings of the same name share a path,
    // which is why their texts are appended and not assigned.
    static void Collect(const Node& node, const std::string& path, Faces& faces)
    {
        const std::string face = Testing::GetFace(node);
        const std::string& name = node.GetName();
        if (!node.IsActive() || face == "unseen" || name == "Ping" || name == "Status") // of the machine
        {
            return;
        }
        const Engine::Vector3 place = node.GetLocalPosition();
        // Places are rounded to steps of four units, so that tiny movements make no difference:
        // 101 gives 25 and so does 99, while 103 gives 26. The alpha below is rounded to tenths in
        // the same spirit: 0.98 gives 10, 0.93 gives 9.
        faces[path] += Concat(face, " at ", std::lround(place.x / 4), " ", std::lround(place.y / 4));
        if (const auto* const widget = node.Get<Engine::Widget>())
        {
            faces[path] += Concat(" ", std::lround(widget->GetColor().a * 10));
        }
        if (const auto* const toggle = node.Get<Engine::Toggle>())
        {
            faces[path] += toggle->GetValue() ? " on" : " off";
        }
        for (const Node* const child : node.GetChildren())
        {
            Collect(*child, path + "/" + child->GetName(), faces);
        }
    }
    /// On the screen, and who stands in the village.
    static Faces Look()
    {
        Faces faces;
        for (const auto& [name, panel] : FindOpenPanels())
        {
            Collect(*panel, name, faces);
        }
        // Only the names of those who are active count here, not their places, so somebody who
        // moves about in the village changes nothing.
        for (const Node* const node : Services::mainScene->GetChildren())
        {
            faces["village"] += node->IsActive() ? node->GetName() + " " : "";
        }
        return faces;
    }
    /// The paths of what differs.
    static std::set<std::string> Compare(const Faces& one, const Faces& other)
    {
        std::vector<Faces::value_type> different;
        // The algorithm needs sorted ranges, which maps are. It compares path and text together,
        // so a path whose text has changed comes out twice, once from each side; the set below
        // makes one of it.
        std::ranges::set_symmetric_difference(one, other, std::back_inserter(different));
        std::set<std::string> paths;
        std::ranges::transform(different, std::inserter(paths, paths.end()), &Faces::value_type::first);
        return paths;
    }
    /// There is either the village with its buttons, or heroes who stand in it, or a screen that covers it.
    static bool IsSound()
    {
        // Each of the three named panels counts as one place, and all screens together count as
        // one more. The header with a full-screen panel over it gives 1 + 1 and fails; two
        // full-screen panels without any of the three give 0 + 1 and pass. The named panels must
        // therefore not be recorded as screens themselves. Where nothing covers the village, it
        // also has to be active and rendered.
        int places = 0;
        bool hasScreen = false;
        bool isCovered = false;
        for (const auto& [name, panel] : FindOpenPanels())
        {
            const auto record = Client::StaticConfigManager::GetInstance().GetPanelItemByName(name);
            places += name == "MainScenePanel" || name == "HeroDisplayPanel" || name == "HeroInfoPanelNew";
            hasScreen |= record->IsFullScreen || !record->ScenePath.empty();
            isCovered |= record->IsFullScreen;
        }
        const auto& settings = TavRender::LumoplayRenderMasterControlAgent::GetMaster()->settings;
        const bool isVillageSeen = Services::mainScene->IsActive() && settings.shouldRenderSceneContent;
        return !ListOpenPanels().empty() && places + hasScreen <= 1 && (isCovered || isVillageSeen);
    }

    // The root yields an empty text, so its own name is missing and each path begins with a slash:
    // B in A beneath the root is "/A/B".
    static std::string PathOf(const Node& node)
    {
        const Node* const parent = node.GetParent();
        return parent != nullptr ? Concat(PathOf(*parent), "/", node.GetName()) : "";
    }
    /// Whatever a finger reaches and hears a tap.
    std::vector<Target> FindTargets()
    {
        // Shares of the box's width and height, tried in this order. The centre has to stay first,
        // because the check for keys below takes the first entry for it.
        constexpr std::array shares{Vector2(0.5f, 0.5f), Vector2(0.2f, 0.5f), Vector2(0.8f, 0.5f),
                                    Vector2(0.5f, 0.15f), Vector2(0.5f, 0.85f)};
        const Vector2 edge(Engine::Display::GetWidth() - 2, Engine::Display::GetHeight() - 2);
        std::vector<Target> targets;
        for (const Engine::TouchBox* const box : Engine::TouchBox::GetAll())
        {
            const Node& node = box->GetNode();
            const auto* const listener = node.Get<Engine::EventListener>();
            const bool hears = (listener != nullptr && !listener->onClick.IsEmpty()) ||
                               node.Get<Engine::Button>() != nullptr;
            const Engine::Rect sides = box->GetSides();
            const auto toScreen = [&](const Vector2& share)
            {
                return Vector2(Engine::InterfaceCamera::ToScreen(
                    node, {sides.x + sides.width * share.x, sides.y + sides.height * share.y}));
            };
            // A place counts if it keeps two pixels from each border of the display, for clamping
            // must leave it as it is, and if this very node is the topmost there. A box that is
            // partly covered can still be tapped at one of its other shares.
            const auto isReached = [&](const Vector2& place)
            {
                return place == glm::clamp(place, Vector2(2), edge) &&
                       Engine::InterfaceCamera::FindTopmost(place) == &node;
            };
            // The projection is applied only for the test; what is found is the share, so it is
            // turned into a screen position again for the target.
            const auto share = std::ranges::find_if(shares, isReached, toScreen);
            const std::string path = PathOf(node);
            // Asked only of nodes whose centre is free, so one that merely shows an edge from
            // under another panel need not be open to the keys.
            if (hears && share == shares.begin())
            {
                EXPECT_TRUE(Engine::KeyFocus::IsControl(node) || node.GetName() == "Veil")
                    << path << " can't be reached by keys";
            }
            if (hears && share != shares.end() && !std::regex_search(path, leftOut))
            {
                std::string words = Testing::GetWords(node);
                // Without the digits, a button whose words show a price or a counter keeps its
                // name when the number changes, and with it its count of taps. Otherwise it would
                // seem new and be chosen again and again.
                std::erase_if(words, [](char letter) { return letter >= '0' && letter <= '9'; });
                const std::string name = Concat(path, " ", words);
                targets.push_back({name, toScreen(*share), taps[name]});
            }
        }
        return targets;
    }
    /// By a finger for each, at the same time.
    void Tap(const std::vector<Target>& targets)
    {
        // All fingers are pressed before the one step and released after it, so the presses fall
        // into the same frame. No step follows the release; that is left to the caller, who can
        // thus choose how soon something else happens.
        for (size_t finger = 0; finger < targets.size(); ++finger)
        {
            ++taps[targets[finger].name];
            Engine::Input::PressTouch(static_cast<int>(finger), targets[finger].place);
        }
        Step();
        for (size_t finger = 0; finger < targets.size(); ++finger)
        {
            Engine::Input::ReleaseTouch(static_cast<int>(finger), targets[finger].place);
        }
    }
    /// Something changes on the screen that didn't move before, or the server is asked.
    bool IsAnswered(const Target& target)
    {
        // Two pictures nine frames apart show what moves by itself. Changes in those paths prove
        // nothing about the tap, and requests from before it are thrown away for the same reason.
        const Faces first = Look();
        Step(9);
        const Faces before = Look();
        const std::set<std::string> moving = Compare(first, before);
        server.TakeRequests();
        Tap({target});
        // Looks after 1, 3, 7, 15, 30 and 50 frames in all, since a short effect may be over by
        // the last of them. If {a} was moving and {a, b} now differs, b is the answer; if only a
        // differs, the wait goes on.
        for (const int frames : {1, 2, 4, 8, 15, 20})
        {
            Step(frames);
            if (!std::ranges::includes(moving, Compare(before, Look())))
            {
                return true;
            }
        }
        return !server.TakeRequests().empty();
    }
    /// Mostly to what has had the fewest taps.
    void Walk(int steps)
    {
        // Keeps the last eight steps, for the messages of failed checks.
        std::deque<std::string> way;
        const auto note = [&way](const std::string& step)
        {
            way.push_back(step);
            if (way.size() > 8)
            {
                way.pop_front();
            }
        };
        for (; steps > 0; --steps)
        {
            UIManager::CloseTipPanel("TextTipsPanel");
            Step(3);
            std::vector<Target> targets = FindTargets();
            // min_element takes the first of equals, so the shuffle is what decides between
            // targets with the same number of taps.
            std::ranges::shuffle(targets, dice);
            const auto target = std::ranges::min_element(targets, {}, &Target::taps);
            // Of ten moods, 0 taps and goes back at once, 1 only goes back, and 2 to 9 tap and
            // wait for an answer. Without targets going back is all that remains, so target is
            // dereferenced only where there is one.
            const auto mood = dice() % 10;
            const bool isInHurry = mood == 0;
            const bool goesBack = mood <= 1 || targets.empty();
            if (target != targets.end() && (!goesBack || isInHurry))
            {
                note(target->name);
            }
            if (!goesBack)
            {
                ASSERT_TRUE(IsAnswered(*target) || std::regex_search(target->name, vainTaps))
                    << "nothing comes of the last of these: " << testing::PrintToString(way);
            }
            else
            {
                if (isInHurry && target != targets.end())
                {
                    Tap({*target});
                    // Between 0 and 5 frames pass, so the back key comes at varying moments while
                    // the tap is still taking effect.
                    Step(static_cast<int>(dice() % 6));
                }
                note("back");
                UIManager::ClosePanelByDevice();
            }
            Rest();
            ASSERT_TRUE(IsAtHome()) << testing::PrintToString(way);
            ASSERT_TRUE(IsSound()) << "open:" << ListOpenPanels() << ", after "
                                   << testing::PrintToString(way);
        }
    }

    // The fixed seed makes a failed walk repeatable as long as the menus offer the same targets.
    std::mt19937 dice{1};
    // Lasts for a whole test, so in the first one the counts pass from player to player and draw
    // the later ones to what the earlier did not reach.
    std::map<std::string, int> taps; // by the target's name
};

TEST_F(AnyTap, DoesSomethingAndThereIsAWayHome)
{
    struct Player
    {
        const char* name;
        int progress, level, money;
    };
    Start();
    for (const auto& [name, progress, level, money] :
         {Player{"Ben", 10001, 1, 100}, {"Ariane the Poor", 10009, 15, 0}, {"Ariane", 10016, 40, 9000}})
    {
        SCOPED_TRACE(name);
        Create(name, progress, level, money);
        ComeHome(name);
        // A failed ASSERT in a helper only leaves that helper; this macro ends the test as well.
        ASSERT_NO_FATAL_FAILURE(FightAndLeave());
        ASSERT_NO_FATAL_FAILURE(Walk(100));
        GoHome();
        // Both pictures are taken after the same way home, so a difference means that the client
        // showed something other than what a fresh log-in brings.
        const Faces played = Look();
        LogOut();
        ComeHome(name);
        EXPECT_THAT(Compare(played, Look()), testing::IsEmpty()) << "it looks otherwise after a new log-in";
        LogOut();
    }
}

TEST_F(AnyTap, WithTwoFingersOnTheMapLeavesAWayHome)
{
    Start();
    Create("Ariane", 10003, 15, 100);
    ComeHome("Ariane");
    const auto open = [this]
    {
        UIManager::ShowUIPanel("LevelMapPanel", false);
        Rest();
        UIManager::CloseTipPanel("TextTipsPanel");
        Step(20);
    };
    open();
    // The targets are gathered once and their places used for all rounds. This works because open
    // brings the map up anew each time, closes the tip and lets 20 frames pass.
    const std::vector<Target> targets = FindTargets();
    // A target's name is its path, a blank and its words, so the blank at the end makes the path
    // end here: "/home " doesn't match "/homestead ".
    for (const char* const way : {"/home ", "/Close_Button "})
    {
        const auto out = std::ranges::find_if(targets, [way](const Target& each)
                                              { return each.name.find(way) != std::string::npos; });
        ASSERT_NE(out, targets.end());
        // The way out is itself among the targets, so one round puts both fingers on the same
        // place.
        for (const Target& other : targets)
        {
            open();
            EXPECT_EQ(ListOpenPanels(), " LevelMapPanel") << "he has left its list";
            Tap({other, *out});
            Rest();
            EXPECT_TRUE(IsSound()) << other.name << way << "open:" << ListOpenPanels();
            GoHome();
            // The expectations above don't stop the loop, so this ends it at the first pair that
            // fails, before its state can spoil the next.
            ASSERT_FALSE(HasFailure()) << other.name << way;
        }
    }
}

} // namespace
