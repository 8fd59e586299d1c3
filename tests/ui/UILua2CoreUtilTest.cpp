/*
 * Exercises UILua2CoreUtil on a small node tree, first with direct C++ calls and then through Lua
 * scripts. A lookup by path, or a pushed node, yields a number; that number and a component's
 * index then address what later calls read or change. The fixture builds a fresh tree and a fresh
 * utility for the tests, so numbering starts at 0 in them. Results are checked on the nodes
 * themselves, on values read back, or on the text of the exception thrown.
 */
#include "client/ui/UILua2CoreUtil.h"
#include "engine/core/Class.h"
#include "engine/input/Input.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Panel.h"
#include "engine/widgets/TextInput.h"
#include "engine/widgets/Toggle.h"
#include "tests/support/InterfaceParts.h"
#include "tests/support/Scripts.h"
#include "tests/support/SteppedWorld.h"

namespace UILua2CoreUtilTest
{

using namespace Engine;
using namespace UILuaToCoreUtility;

class Registry : public Testing::SteppedWorld
{
protected:
    // Gives two paths of different depth: "top/button", a touchable of 100 x 50, and "title", a
    // label directly under the panel.
    Registry()
    {
        Node& top = parts.AddNode("top", {0, 0}, &panel);
        parts.AddTouchable("button", {0, 0}, 100, 50, &top);
        parts.AddNode("title", {0, 0}, &panel).Add<Label>();
    }

    // The order of these three matters: panel is made by parts, util is added to panel, and the
    // constructor's body already needs both.
    Testing::InterfaceParts parts;
    Node& panel = parts.AddNode("ShopPanel", {0, 0});
    UILua2CoreUtil& util = panel.Add<UILua2CoreUtil>();
};

// Returns the text of the std::exception that the call throws. A call that throws nothing gives
// "no error", so an expected "" further down means that something was thrown with an empty
// message.
template <class Call> std::string ErrorOf(Call&& call)
{
    try
    {
        call();
    }
    catch (const std::exception& error)
    {
        return error.what();
    }
    return "no error";
}

TEST_F(Registry, GivesNumbersInOrderAndDrivesControlsByThem)
{
    // Numbers follow the order of the paths: the button is 0 and the title is 1. The second
    // argument of the calls below is the component's index on that node.
    EXPECT_EQ(util.FindControls({"top/button", "title"}), (std::vector<int>{0, 1}));
    EXPECT_TRUE(util.IsContainStaticControl(1));
    util.SetLabelText(1, 0, "Shop");
    EXPECT_EQ(panel.FindChild("title")->Get<Label>()->GetText(), "Shop");
    EXPECT_GT(util.GetLabelWidth(1, 0), 0);
    util.SetLabelOverflow(1, 0, static_cast<int>(Label::Overflow::ClampContent));
    util.SetLabelWidth(1, 0, 123);
    EXPECT_EQ(util.GetLabelWidth(1, 0), 123);
    util.SetSpriteWidth(0, 0, 60);
    util.SetSpriteHeight(0, 0, 50);
    EXPECT_EQ(panel.Find("top/button")->Get<Sprite>()->GetWidth(), 60);
    EXPECT_EQ(panel.Find("top/button")->Get<Sprite>()->GetHeight(), 50);
    util.SetWidgetHeight(0, 0, 77);
    EXPECT_EQ(util.GetSpriteWidth(0, 0), 77);
    EXPECT_EQ(util.GetWidgetHeight(0, 0), 50);
    // A parent of -1 stands for the panel itself. The button is now found as "button" rather than
    // "top/button", while its number 0 stays good for the tween that follows.
    util.SetParent(0, -1);
    EXPECT_EQ(panel.FindChild("button")->GetParent(), &panel);
    util.PlayTweenPosition(0, 5, 10, 20, 0);
    Step(21);
    EXPECT_EQ(panel.FindChild("button")->GetLocalPosition(), Vector3(10, 20, 0));
}

TEST_F(Registry, FailuresNameTheirReasonAndChangeNothing)
{
    // "title" exists and comes first in the list, yet the failure on "nobody" uses up no number:
    // the title still gets 0 afterwards.
    EXPECT_EQ(ErrorOf(
                  [&] {
                      util.FindControls({"title", "nobody"});
                  }),
              "The object (ShopPanel) of this path does not exist.");
    EXPECT_EQ(util.FindControl("title", ControlState::Static), 0);
    // Only number 0 has been given, and as a static control. So 1 fails as static, and 0 fails
    // when it is looked up among the dynamic ones: the two kinds are kept apart.
    EXPECT_EQ(ErrorOf([&] { util.SetActive(1, true); }),
              "Static control : can not do this operation. (Is the control static?)");
    EXPECT_EQ(ErrorOf([&] { util.GetItem(0, ControlState::Dynamic); }),
              "Dynamic control : can not do this operation. (Is the control dynamic?)");
    EXPECT_EQ(ErrorOf([&] { util.SetSpriteName(0, 0, "star"); }), ""); // it is a label
    EXPECT_EQ(ErrorOf([&] { util.SetLabelText(0, 9, "x"); }), "");
}

TEST_F(Registry, ANumberOfADynamicControlIsNeverGivenTwice)
{
    EXPECT_EQ(util.FindControl("top/button", ControlState::Dynamic), 0);
    EXPECT_EQ(util.FindControl("title", ControlState::Dynamic), 1);
    // Removing a dynamic control also destroys its node. Its number stays used: after 0 and 1 the
    // next control gets 2, although 0 is free.
    util.RemoveDynamicControl(0);
    EXPECT_EQ(panel.FindChild("top/button"), nullptr);
    EXPECT_EQ(util.FindControl("top", ControlState::Dynamic), 2);
    // Clearing forgets the numbers but leaves the nodes alone, unlike the removal above.
    util.Clear(ControlState::Dynamic);
    EXPECT_NE(panel.FindChild("title"), nullptr);
}

TEST_F(Registry, ScriptsDriveAPanelThroughIt)
{
    Testing::Scripts scripts;
    scripts.Set("util", &util);
    // Lua counts list entries from 1, so ids[2] holds the title's number, which is 1.
    scripts.Run(R"(
        local states = UILuaToCoreUtility.ControlState
        ids = util:FindControls({'top/button', 'title'})
        util:SetLabelText(ids[2], 0, 'Shop')
        util:SetOnClickEvent(ids[1], function(button) clicked = button.name end)
        dynamic = util:FindControl('title', states.Dynamic)
    )");
    EXPECT_EQ(panel.FindChild("title")->Get<Label>()->GetText(), "Shop");
    Input::PressTouch(0, parts.ToScreen({0, 0}));
    Input::ReleaseTouch(0, parts.ToScreen({0, 0}));
    Step();
    EXPECT_EQ(scripts.Run("return clicked").AsText(), "button");
    EXPECT_THAT(scripts.ErrorOf("util:FindControl('nobody', 1)"),
                testing::HasSubstr("The object (ShopPanel) of this path does not exist."));
}

/// What is set through a number is read back through it.
TEST_F(Registry, ReachesEachKindOfControl)
{
    Node& field = parts.AddTouchable("inset", {0, 0}, 100, 50, &panel).GetNode();
    field.Add<Label>();
    field.Add<TextInput>();
    field.Add<Toggle>();
    field.Add<Panel>().SetClipRegion({0, 0, 70, 90});
    Testing::Scripts scripts;
    scripts.Set("util", &util);
    scripts.Set("field", &field);
    scripts.Set("panel", &panel);
    scripts.Set("box", field.Get<Toggle>());
    // Looks up a component's index on the node and hands it to the scripts, so the cases don't
    // depend on the order in which components were added.
    const auto setNumber = [&](const char* name, const Component* wanted)
    {
        const auto all = field.GetComponents();
        scripts.Set(name, static_cast<int>(std::ranges::find(all, wanted) - all.begin()));
    };
    setNumber("textinput", field.Get<TextInput>());
    setNumber("toggle", field.Get<Toggle>());
    setNumber("panel_", field.Get<Panel>());
    setNumber("sprite", field.Get<Sprite>());
    scripts.Run(R"(
        local states = UILuaToCoreUtility.ControlState
        id = util:PushControl(field)
        title = util:FindControls(panel, {'title'})[1]
    )");
    // The cases run in this order on the same nodes, so a change lasts into the next ones; the
    // node is switched on again before the rest. The 90 comes from the clip region above and the
    // 50 from the touchable's height.
    const std::pair<const char*, const char*> cases[]{
        {"util:SetName(id, 'other') return field.name", "other"},
        {"util:SetLocalPosition(id, 1, 2, 3) return tostring(field.localPosition)", "(1, 2, 3)"},
        {"util:SetScale(id, 2, 3, 4) return tostring(field.localScale)", "(2, 3, 4)"},
        {"util:SetActive(id, false) return tostring(field.activeSelf)", "false"},
        {"util:SetActive(id, true) return tostring(field.activeSelf)", "true"},
        {"util:SetTextInputValue(id, textinput, 'abc') return util:GetTextInputValue(id, "
         "textinput)",
         "abc"},
        {"return tostring(util:GetTextInputSelectState(id, textinput))", "false"},
        {"util:SetToggleState(id, toggle, true) return tostring(box.value)", "true"},
        {"return tostring(util:GetPanelHeight(id, panel_))", "90"},
        {"return tostring(util:GetSpriteHeight(id, sprite))", "50"},
        {"return tostring(util:GetLabelFontSize(title, "
         "0))",
         "24"},
        {"return tostring(util:GetLabelSpacingY(title, 0))", "0"},
        {"util:SetLabelText(title, 0, 'x') return tostring(util:GetLabelHeidth(title, 0))", "24"}};
    for (const auto& [script, answer] : cases)
    {
        EXPECT_EQ(scripts.Run(script).AsText(), answer) << script;
    }
}

} // namespace UILua2CoreUtilTest
