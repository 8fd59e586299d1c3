/*
 * Tests the controls of the interface through simulated fingers, mouse, wheel and keys. Input is
 * given in units of the interface, turned into screen places by parts.ToScreen, and takes effect
 * as frames are stepped. Touches go to the topmost widget, which passes them to the components and
 * listeners of its node, or to the gestures of the scene if there is none. SkillKey counts what
 * reaches it, and the shared ear node counts what was bound to it by hand. Lists, text fields,
 * toggles, bars and anchors are checked by their resulting places and values.
 */
#include "engine/core/Describe.h"
#include "engine/input/Clipboard.h"
#include "engine/input/Gestures.h"
#include "engine/input/Input.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/DragScrollView.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Panel.h"
#include "engine/widgets/PopupList.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/ScrollBar.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/Slider.h"
#include "engine/widgets/TextInput.h"
#include "engine/widgets/TextList.h"
#include "engine/widgets/Toggle.h"
#include "engine/widgets/TouchBox.h"
#include "engine/widgets/Typewriter.h"
#include "tests/support/InterfaceParts.h"
#include "tests/support/SteppedWorld.h"

namespace ControlsTest
{

using namespace Engine;

/// A component of the game: it hears clicks through a method of that name.
struct SkillKey : Component
{
    // clicks and drops are filled by the methods that DESCRIBE names at the end, without any
    // subscription. heard rises only through methods bound to an event by a test.
    int clicks = 0;
    int drops = 0;
    int heard = 0;
    void OnClick() { ++clicks; }
    void OnDrop(Node&) { ++drops; }
    void Hear() { ++heard; }
    void HearNode(Node&) { ++heard; }
    void HearDrag(Node&, Vector2) { ++heard; }
    void HearTap(int, Vector2) { ++heard; }
    // Switches its own node on, so it has to be called while that node is hidden.
    void Show(int, Vector2) { GetNode().SetActive(true); }
};

// Gives each test a world with an interface root and helpers for one finger. Each helper steps
// frames itself, so the number of calls also decides how much time passes between two touches.
class Controls : public Testing::SteppedWorld
{
protected:
    // Press and release come in different frames, so a tap takes two frames. Tests of quick taps
    // count on that.
    void Tap(Vector2 place)
    {
        Input::PressTouch(0, parts.ToScreen(place));
        Step();
        Input::ReleaseTouch(0, parts.ToScreen(place));
        Step();
    }
    void Drag(Vector2 from, Vector2 to, int frames = 5)
    {
        Input::PressTouch(0, parts.ToScreen(from));
        // Moves in equal parts: from 0 to 100 in 5 frames the finger is at 20, 40, 60, 80 and 100.
        for (int i = 1; i <= frames; ++i)
        {
            Step();
            Input::MoveTouch(0, parts.ToScreen(glm::mix(from, to, static_cast<float>(i) / frames)));
        }
        // Without the rest a list would keep the speed of the finger and glide on after it.
        Step(8); // the finger rests before it lets go
        Input::ReleaseTouch(0, parts.ToScreen(to));
        Step();
    }

    /// Ten buttons, of which a view shows two and a half.
    ScrollView& AddList()
    {
        Node& node = parts.AddNode("list", {0, 0});
        auto& panel = node.Add<Panel>();
        panel.SetClipping(true);
        panel.SetClipRegion({0, 0, 200, 100});
        auto& view = node.Add<ScrollView>();
        for (int i = 0; i < 10; ++i)
        {
            // The buttons are 40 high and stand 40 apart, so the content is 400 high in a view of
            // 100. Each passes its drags on to the view through DragScrollView.
            parts.AddTouchable("button", {0, -40.0f * i}, 200, 40, &node).GetNode().Add<DragScrollView>();
        }
        Step(2);
        return view;
    }

    Testing::InterfaceParts parts;
    // Has no widget, so no touch can reach it by itself.
    SkillKey& ear = Node::Create("ear").Add<SkillKey>();
};

TEST_F(Controls, WhatFollowsTheFingerCanBeDropped)
{
    auto& icon = parts.AddTouchable("icon", {0, 0}, 40, 40);
    auto& bag = parts.AddTouchable("bag", {200, 0}, 100, 100).GetNode().Add<SkillKey>();
    const auto drag = [&](bool losesFocus)
    {
        icon.GetNode().SetLocalPosition({0, 0, 0});
        // The icon lies above all and stays under the finger, so the drop has to look past what is
        // being dragged to find the bag.
        icon.SetDepth(9);
        Input::PressTouch(0, parts.ToScreen({0, 0}));
        Step();
        Input::MoveTouch(0, parts.ToScreen({200, 0}));
        Step();
        // The test moves the icon itself, as a component that follows the finger would do.
        icon.GetNode().SetLocalPosition({200, 0, 0});
        if (losesFocus)
        {
            // Ends the touch without a release, as when the game loses the focus. The icon is over
            // the bag then, but nothing may be dropped.
            Input::Cancel();
        }
        else
        {
            Input::ReleaseTouch(0, parts.ToScreen({200, 0}));
        }
        Step();
    };
    auto& key = icon.GetNode().Add<SkillKey>();
    drag(true);
    EXPECT_EQ(bag.drops, 0);
    drag(false);
    EXPECT_EQ(bag.drops, 1);
    EXPECT_EQ(key.clicks, 0); // it has been put somewhere, not tapped

    // A finger that slips still taps, but for whoever follows it.
    const auto slip = [&]
    {
        icon.GetNode().SetLocalPosition({0, 0, 0});
        // The finger moves 16 units and stays on the icon, which reaches from -20 to 20. That is a
        // tap as long as nobody listens for drags. With onDrag bound the same movement is a drag,
        // so heard rises and clicks does not.
        Input::PressTouch(0, parts.ToScreen({-8, 0}));
        Step();
        Input::ReleaseTouch(0, parts.ToScreen({8, 0}));
        Step();
    };
    slip();
    EXPECT_EQ(key.clicks, 1);
    EventListener::Get(icon.GetNode()).onDrag.Add<&SkillKey::HearDrag>(ear);
    slip();
    EXPECT_EQ(ear.heard, 1);
    EXPECT_EQ(key.clicks, 1);
}

TEST_F(Controls, TheTopmostWidgetGetsTheTouchAndTheSceneNone)
{
    auto& low = parts.AddTouchable("button", {0, 0}, 100, 50);
    auto& lowKey = low.GetNode().Add<SkillKey>();
    // The low button reaches from -50 to 50 and this one from -20 to 80. So 30 lies on both and
    // -45 on the low one only.
    auto& high = parts.AddTouchable("panel", {30, 0}, 100, 50);
    high.SetDepth(5);
    auto& highKey = high.GetNode().Add<SkillKey>();
    // Hears only taps that no widget has taken.
    Gestures::Tap().Add<&SkillKey::HearTap>(ear);
    Tap({30, 0});
    EXPECT_EQ(highKey.clicks, 1);
    EXPECT_EQ(lowKey.clicks, 0);
    Tap({-45, 0});
    EXPECT_EQ(lowKey.clicks, 1);
    EXPECT_EQ(ear.heard, 0);
    Tap({0, 100});
    EXPECT_EQ(ear.heard, 1);
    for (const Vector2& place : {Vector2(-45, 0), Vector2(0, 100)}) // two fingers, on a slow machine
    {
        // Press and release come without a frame between them, and the second touch with the same
        // finger follows at once. Each must still be judged at its own place: one goes to the
        // button, one to the scene.
        Input::PressTouch(0, parts.ToScreen(place));
        Input::ReleaseTouch(0, parts.ToScreen(place));
    }
    Step();
    EXPECT_EQ(lowKey.clicks, 2);
    EXPECT_EQ(ear.heard, 2);

    // One that has faded away is not in the way, and one on a higher panel is above all.
    high.SetAlpha(0);
    Tap({30, 0});
    EXPECT_EQ(lowKey.clicks, 3);
    EXPECT_TRUE(InterfaceCamera::IsOverWidget(parts.ToScreen({0, 0})));
    Node& dialog = parts.AddNode("dialog", {0, 0});
    // The depth of the panel counts before that of the widget, so the widget at -10 is above the
    // button with its 0 or more.
    dialog.Add<Panel>().SetDepth(1);
    parts.AddTouchable("panel", {0, 0}, 400, 200, &dialog).SetDepth(-10);
    Tap({0, 0});
    EXPECT_EQ(lowKey.clicks, 3);
}

TEST_F(Controls, ADoubleClickPressesNothingThatTheFirstClickHasBroughtUpOrLeftBare)
{
    // Shop and buy share one place with buy on top, and other stands 150 to the side. A click on
    // shop opens buy, and a click on buy closes it again.
    const auto add = [this](const char* name, Vector2 place, int depth) -> SkillKey&
    {
        auto& widget = parts.AddTouchable(name, place, 100, 50);
        widget.SetDepth(depth);
        return widget.GetNode().Add<SkillKey>();
    };
    auto& shop = add("shop", {0, 0}, 1);
    auto& buy = add("buy", {0, 0}, 9);
    auto& other = add("other", {150, 0}, 1);
    Gestures::Tap().Add<&SkillKey::HearTap>(ear);
    // The listeners refer to these functions and to the widgets above, which all live until the
    // end of the test.
    const std::function<void(Node&)> open = [&](Node&) { buy.GetNode().SetActive(true); };
    const std::function<void(Node&)> close = [&](Node&) { buy.GetNode().SetActive(false); };
    EventListener::Get(shop.GetNode()).onClick.Set(Delegate<void(Node&)>(ToValue(open).AsFunction()));
    EventListener::Get(buy.GetNode()).onClick.Set(Delegate<void(Node&)>(ToValue(close).AsFunction()));
    // Called directly to begin with buy hidden. The argument is not used.
    close(shop.GetNode());

    // The first tap opens buy, and the next 14 hit it within a few frames each. None may count,
    // also not when the finger wanders by up to 4 units.
    for (int i = 0; i < 15; ++i)
    {
        Tap({static_cast<float>(i % 5), 0});
    }
    EXPECT_EQ(buy.clicks, 0);
    Tap({150, 0});
    EXPECT_EQ(other.clicks, 1) << "that was meant for what stands elsewhere";
    Tap({150, 0});
    EXPECT_EQ(other.clicks, 2) << "so was that";
    // The taps at 150 have ended the series at this place, so this one counts and closes buy. The
    // next one comes at once, hits the shop that was below, and is dropped.
    Tap({0, 0});
    EXPECT_EQ(buy.clicks, 1);
    Tap({0, 0});
    EXPECT_EQ(shop.clicks, 1) << "it lay below";
    // Twenty frames without a tap are enough for the shop to count as seen.
    Step(20);
    Tap({0, 0});
    EXPECT_EQ(shop.clicks, 2) << "he has seen it by now";

    shop.GetNode().SetActive(false);
    Step(20);
    Tap({0, 0});
    // With the shop hidden, closing buy leaves the bare scene. The second tap of a pair may not
    // reach that either, so heard stays at 0.
    EXPECT_EQ(buy.clicks, 2);
    Tap({0, 0});
    EXPECT_EQ(ear.heard, 0) << "the scene lay below";

    close(shop.GetNode());
    shop.GetNode().SetActive(true);
    Step(20);
    Tap({0, 0});
    // One single long frame. Much time has gone by, but buy has hardly been drawn, so time alone
    // may not decide.
    Step(1, 0.6f); // it takes long to open
    Tap({0, 0});
    EXPECT_EQ(buy.clicks, 2) << "nobody has seen it yet";
    // The 15 quick taps above went on for 30 frames and none got through. These come ten frames
    // apart, and exactly one of the four has to press buy.
    for (int i = 0; i < 4; ++i)
    {
        Step(10);
        Tap({0, 0});
    }
    EXPECT_EQ(buy.clicks, 3) << "whoever goes on means it, however fast he is";

    // As a tap on a hero does.
    shop.GetNode().SetActive(false);
    buy.GetNode().SetActive(false);
    // Bound to the release of a finger in the scene, so the node that hears it is hidden at the
    // time and shows itself.
    Gestures::FingerUp().Add<&SkillKey::Show>(buy);
    Step(60);
    Tap({0, 0});
    Tap({0, 0});
    EXPECT_EQ(buy.clicks, 3) << "the scene has brought it up";
    // After this long pause the tap is a new one and not the second of a pair.
    Step(60);
    Tap({0, 0});
    EXPECT_EQ(buy.clicks, 4);

    const int before = other.clicks;
    // 195 and 105 hit the button and 205 and 95 miss it, which makes two clicks. A miss right
    // before may not hold the next tap back, since nothing has appeared or gone.
    for (const float miss : {205, 195, 95, 105}) // its edges are at 100 and 200
    {
        Tap({miss, 0});
    }
    EXPECT_EQ(other.clicks, before + 2) << "it stood there all the time";
}

/// However quick he is: each window has its way back at the same place.
TEST_F(Controls, WhoeverGoesBackTwiceLeavesTwoWindows)
{
    const std::function<void(Node&)> close = [](Node& button) { button.SetActive(false); };
    for (int depth = 1; depth <= 3; ++depth)
    {
        // Three buttons of the same name at the same place, one above the other, and each hides
        // only itself. Here a second quick tap does count, unlike with buy and shop.
        auto& back = parts.AddTouchable("Back", {0, 0}, 100, 50);
        back.SetDepth(depth);
        back.GetNode().Add<SkillKey>();
        EventListener::Get(back.GetNode()).onClick.Set(Delegate<void(Node&)>(ToValue(close).AsFunction()));
    }
    Tap({0, 0});
    Tap({0, 0});
    // Two taps have closed the windows of depth 3 and 2, so the last still stands. The third tap
    // leaves nothing.
    EXPECT_TRUE(InterfaceCamera::IsOverWidget(parts.ToScreen({0, 0})));
    Tap({0, 0});
    EXPECT_FALSE(InterfaceCamera::IsOverWidget(parts.ToScreen({0, 0})));

    // Here too name and place are the same, yet the second tap must be dropped: a number as a name
    // doesn't make two entries the same.
    auto& first = parts.AddTouchable("3", {0, 0}, 100, 50);
    auto& other = parts.AddTouchable("3", {0, 0}, 100, 50); // of another list
    auto& key = other.GetNode().Add<SkillKey>();
    first.SetDepth(9);
    EventListener::Get(first.GetNode()).onClick.Set(Delegate<void(Node&)>(ToValue(close).AsFunction()));
    Step(60);
    Tap({0, 0});
    Tap({0, 0});
    EXPECT_EQ(key.clicks, 0);
}

TEST_F(Controls, ListenersAreReplacedOrAddedAndAClickCanBeCancelled)
{
    auto& button = parts.AddTouchable("button", {0, 0}, 100, 50);
    auto& listener = EventListener::Get(button.GetNode());
    // Asking twice gives the same listener, so code in different places binds to one and the same
    // event.
    EXPECT_EQ(&listener, &EventListener::Get(button.GetNode()));
    // Set puts its function in place of what was there, so two calls are heard once. The Add below
    // brings a second one, and the next tap raises heard from 1 to 3.
    listener.onClick.Set<&SkillKey::HearNode>(ear);
    listener.onClick.Set<&SkillKey::HearNode>(ear);
    Tap({0, 0});
    EXPECT_EQ(ear.heard, 1);
    listener.onClick.Add<&SkillKey::HearNode>(ear);
    Tap({0, 0});
    EXPECT_EQ(ear.heard, 3);
    // The release at 200 is outside the button, which ends at 50.
    Drag({0, 0}, {200, 0}); // let go elsewhere
    EXPECT_EQ(ear.heard, 3);
    // Now the release at 30 is still on the button, but the finger has been dragging a list, so no
    // click may follow.
    button.GetNode().Add<DragScrollView>();
    Drag({0, 0}, {30, 0});
    EXPECT_EQ(ear.heard, 3);
}

TEST_F(Controls, APooledButtonStillTellsItsOwnPartsWhenItIsTakenAgain)
{
    auto& button = parts.AddTouchable("button", {0, 0}, 100, 50);
    auto& key = button.GetNode().Add<SkillKey>();
    // The listener and its target are on the same node, so this binding has to survive the pool.
    // The one to the tap of the scene below reaches out of the node and has to end with Retire.
    EventListener::Get(button.GetNode()).onClick.Set<&SkillKey::HearNode>(key);
    Gestures::Tap().Add<&SkillKey::HearTap>(key);
    // The order of a pool: Retire before hiding, a frame in between, then Renew before showing
    // again.
    button.GetNode().Retire();
    button.GetNode().SetActive(false);
    Step();
    button.GetNode().Renew();
    button.GetNode().SetActive(true);
    Tap({0, 0});
    EXPECT_EQ(key.heard, 1);
    Tap({0, 100}); // what it asked of others has ended
    EXPECT_EQ(key.heard, 1);
}

TEST_F(Controls, PooledWidgetsAreAsPaleAndStandWhereTheirParentSays)
{
    auto& board = parts.AddSprite("panel", {0, 0}, 200, 100);
    board.SetAlpha(0.5f);
    auto& badge = parts.AddSprite("star", {0, 0}, 20, 20, &board.GetNode());
    // An anchor is a node, a share of its width and a distance: 4 units to the right of the
    // board's left edge.
    badge.leftAnchor = {board.GetNode(), 0, 4};
    const auto& still = parts.AddSprite("star", {0, 0}, 20, 20, &board.GetNode());
    // The second round comes after the board has been retired and renewed, and with another width.
    // Alpha must still be 0.5 and not have been applied again or lost.
    for (const int width : {200, 300})
    {
        board.SetWidth(width);
        Step();
        EXPECT_EQ(badge.GetFinalAlpha(), 0.5f) << width;
        EXPECT_EQ(still.GetFinalAlpha(), 0.5f) << width;
        // The badge is 20 wide, so its middle is 4 + 10 right of the edge: -86 for a width of 200
        // and -136 for 300.
        EXPECT_EQ(badge.GetNode().GetLocalPosition().x, 14 - static_cast<float>(width) / 2);
        board.GetNode().Retire();
        board.GetNode().SetActive(false);
        Step();
        board.GetNode().Renew();
        board.GetNode().SetActive(true);
    }
}

TEST_F(Controls, AButtonsTintLeavesItsAlphaAlone)
{
    auto& sprite = parts.AddTouchable("button", {0, 0}, 100, 50);
    sprite.SetColor({1, 0.5f, 0, 1});
    sprite.GetNode().Add<Button>();
    Input::PressTouch(0, parts.ToScreen({0, 0}));
    Step(10);
    // Pressing multiplies the colour by 0.75: 1 becomes 0.75 and 0.5 becomes 0.375. Alpha stays at
    // 1.
    EXPECT_EQ(sprite.GetColor(), (Color{0.75f, 0.375f, 0, 1}));
    // Faded while it is pressed. The release has to bring back the colour from before but not the
    // alpha of then.
    sprite.SetAlpha(0);
    Input::ReleaseTouch(0, parts.ToScreen({0, 0}));
    Step(10);
    EXPECT_EQ(sprite.GetColor(), (Color{1, 0.5f, 0, 0}));
}

TEST_F(Controls, TogglesNotifyOnlyOfChangesAndExcludeEachOther)
{
    auto& first = parts.AddTouchable("inset", {-50, 0}, 40, 40).GetNode().Add<Toggle>();
    auto& second = parts.AddTouchable("inset", {50, 0}, 40, 40).GetNode().Add<Toggle>();
    auto& other = parts.AddTouchable("inset", {0, 50}, 40, 40).GetNode().Add<Toggle>();
    first.group = second.group = 7;
    other.group = 8;
    // Being on in group 8 must not show in group 7, which has none yet.
    other.SetValue(true);
    EXPECT_EQ(Toggle::FindActive(7), nullptr);
    first.SetValue(true);
    first.onChange.Add<&SkillKey::Hear>(ear);
    // The toggle is on already, so setting it once more is no change and nothing is heard.
    first.SetValue(true);
    EXPECT_EQ(ear.heard, 0);
    // Turning the second on turns the first off, and that is the one change that ear hears.
    Tap({50, 0});
    EXPECT_FALSE(first.GetValue());
    EXPECT_EQ(Toggle::FindActive(7), &second);
    EXPECT_EQ(Toggle::FindActive(8), &other);
    EXPECT_EQ(ear.heard, 1);
    Tap({50, 0});
    EXPECT_TRUE(second.GetValue()); // one of them stays on
}

TEST_F(Controls, ASliderFollowsTheFingerAndTellsWhenItLetsGo)
{
    auto& track = parts.AddTouchable("track", {0, 0}, 200, 30);
    auto& slider = track.GetNode().Add<Slider>();
    slider.foreground = track;
    slider.onDragFinished.Add<&SkillKey::Hear>(ear);
    // The track reaches from -100 to 100, so a finger at 50 gives 150/200 = 0.75, and the tap at
    // -50 below gives 0.25.
    Drag({-50, 0}, {50, 0});
    EXPECT_NEAR(slider.GetValue(), 0.75f, 0.01f);
    EXPECT_EQ(ear.heard, 1);
    Tap({-50, 0});
    EXPECT_NEAR(slider.GetValue(), 0.25f, 0.01f) << "a tap is enough";
    // Values are kept within 0 to 1.
    slider.SetValue(1.1f);
    EXPECT_EQ(slider.GetValue(), 1);
    slider.SetAlpha(0.3f);
    EXPECT_FLOAT_EQ(track.GetAlpha(), 0.3f);
}

TEST_F(Controls, ABarGrowsFromItsOwnEndWithItsThumbThere)
{
    using Direction = ProgressBar::Direction;
    struct Case
    {
        Direction direction;
        Rect shown;
        Vector2 thumb;
    };
    // For a value of 0.25 on a track of 200 by 40: from the left the thumb is at -100 + 50 = -50,
    // from the bottom at -20 + 10 = -10, and the other two mirror that. The shown part is counted
    // from the lower left corner, so a bar from the top starts at 0.75.
    for (const Case& each : {Case{Direction::LeftToRight, {0, 0, 0.25f, 1}, {-50, 0}},
                             {Direction::RightToLeft, {0.75f, 0, 0.25f, 1}, {50, 0}},
                             {Direction::BottomToTop, {0, 0, 1, 0.25f}, {0, -10}},
                             {Direction::TopToBottom, {0, 0.75f, 1, 0.25f}, {0, 10}}})
    {
        auto& track = parts.AddSprite("track", {0, 0}, 200, 40);
        auto& bar = track.GetNode().Add<ProgressBar>();
        Node& thumb = parts.AddNode("thumb", {0, 0});
        bar.foreground = track;
        bar.thumb = thumb;
        bar.direction = each.direction;
        // The larger value comes first, so the bar and its thumb have to go back too and not only
        // grow.
        for (const float value : {0.75f, 0.25f})
        {
            bar.SetValue(value);
        }
        EXPECT_EQ(track.GetShownPart(), each.shown) << static_cast<int>(each.direction);
        EXPECT_LT(glm::distance(Vector2(parts.root.ToLocal(thumb.GetPosition())), each.thumb), 0.1f)
            << static_cast<int>(each.direction);
    }
}

TEST_F(Controls, AListOfChoicesOpensChoosesAndCloses)
{
    auto& field = parts.AddTouchable("inset", {0, 100}, 200, 40);
    auto& choice = field.GetNode().Add<PopupList>();
    choice.items = {"Low", "Middle", "High"};
    choice.fontSize = 17;
    choice.atlas = parts.atlas;
    choice.label = parts.AddNode("text", {0, 0}, &field.GetNode()).Add<Label>();
    choice.onChange.Add<&SkillKey::Hear>(ear);
    constexpr int layer = 9;
    // Set before the list is opened. The lines are made only on opening, so they must take the
    // layer from the field.
    field.GetNode().SetLayerOfAll(layer);
    Step();
    const auto choose = [&](const char* item)
    {
        Tap({0, 100});
        ASSERT_TRUE(choice.IsOpen()) << item;
        // The open list is a child named "list", and each line in it has the name of its item.
        const Node* const line = field.GetNode().FindChild("list")->FindChild(item);
        EXPECT_EQ(line->GetLayer(), layer) << "or another camera draws it";
        for (const Label* text : field.GetNode().FindChild("list")->GetAllInChildren<Label>(true))
        {
            EXPECT_EQ(text->GetFontSize(), choice.fontSize);
        }
        Tap(Vector2(parts.root.ToLocal(line->GetPosition())));
        EXPECT_FALSE(choice.IsOpen()) << item;
        EXPECT_EQ(choice.GetValue(), item);
        EXPECT_EQ(choice.label->GetText(), item);
    };
    // The second "Low" changes nothing, so only two of the three choices are heard.
    choose("High");
    choose("Low");
    choose("Low");
    EXPECT_EQ(ear.heard, 2);
    // A tap closes the list without a choice, whether it hits the field itself at 100 or nothing
    // at -120.
    for (const float height : {100.0f, -120.0f}) // the field again, and elsewhere
    {
        Tap({0, 100});
        EXPECT_TRUE(choice.IsOpen());
        Tap({0, height});
        EXPECT_FALSE(choice.IsOpen()) << height;
    }
    Tap({0, 100});
    // The list is open at this moment. Hiding the field has to close it, or it would still be open
    // when the field comes back.
    field.GetNode().SetActive(false);
    field.GetNode().SetActive(true);
    EXPECT_FALSE(choice.IsOpen()) << "of a screen that comes back";
    EXPECT_EQ(choice.GetValue(), "Low");
}

TEST_F(Controls, AGridSortsNumbersByValueAndSkipsHiddenChildren)
{
    auto& grid = parts.AddNode("grid", {0, 0}).Add<Grid>();
    grid.sorting = Grid::Sorting::Alphabetic;
    grid.cellWidth = 10;
    grid.cellHeight = 20;
    grid.maxPerLine = 2;
    // Sorted as text 10 would come before 2 and 9. By value it is last, and as the hidden 1 takes
    // no cell and a line holds two, it starts the second row at -20.
    for (const char* name : {"10", "9", "1", "2"})
    {
        parts.AddNode(name, {0, 0}, &grid.GetNode());
    }
    grid.GetNode().FindChild("1")->SetActive(false);
    // Only asks for the new order, which is made in the next frame.
    grid.repositionNow = true;
    Step();
    EXPECT_EQ(grid.GetNode().FindChild("2")->GetLocalPosition(), Vector3(0, 0, 0));
    EXPECT_EQ(grid.GetNode().FindChild("9")->GetLocalPosition(), Vector3(10, 0, 0));
    EXPECT_EQ(grid.GetNode().FindChild("10")->GetLocalPosition(), Vector3(0, -20, 0));
}

TEST_F(Controls, AGridKeepsTheOrderInWhichItsItemsStand)
{
    using Sorting = Grid::Sorting;
    // With a at (9, 5), b at (1, 2) and c at (4, 8) the order by x is b, c, a and from the top
    // down c, a, b. The custom rule puts the larger name first, and without sorting the order of
    // the children stays.
    for (const auto& [sorting, wanted] : {std::pair(Sorting::None, "abc"),
                                          {Sorting::Horizontal, "bca"},
                                          {Sorting::Vertical, "cab"},
                                          {Sorting::Custom, "cba"}})
    {
        auto& grid = parts.AddNode("grid", {0, 0}).Add<Grid>();
        grid.sorting = sorting;
        grid.cellWidth = 10;
        grid.isBefore = [](const Node& one, const Node& other) { return one.GetName() > other.GetName(); };
        parts.AddNode("a", {9, 5}, &grid.GetNode());
        parts.AddNode("b", {1, 2}, &grid.GetNode());
        parts.AddNode("c", {4, 8}, &grid.GetNode());
        grid.repositionNow = true;
        Step();
        std::string order(3, ' ');
        for (const Node* const item : grid.GetNode().GetChildren())
        {
            // The cells are 10 wide and all in one row, so x/10 is the column of the item.
            order.at(static_cast<size_t>(item->GetLocalPosition().x / 10)) = item->GetName()[0];
        }
        EXPECT_EQ(order, wanted);
    }
}

TEST_F(Controls, OfTwoPanelsTheOneShownLaterIsTouched)
{
    std::vector<Node*> screens;
    // The first screen holds the higher widget. The second must win all the same, since panels of
    // equal depth are ordered by when they were shown, before their widgets are compared.
    for (const int depth : {9, 1}) // of what they hold
    {
        Node& screen = parts.AddNode("screen", {0, 0});
        screen.Add<Panel>();
        parts.AddTouchable("button", {0, 0}, 100, 50, &screen).SetDepth(depth);
        screens.push_back(&screen);
        Step();
    }
    const auto findTouched = [this] { return InterfaceCamera::FindTopmost(parts.ToScreen({0, 0})); };
    EXPECT_EQ(findTouched(), screens[1]->GetChild(0));
    // Hiding and showing counts as being shown anew and brings the first screen to the top.
    screens[0]->SetActive(false);
    screens[0]->SetActive(true);
    Step();
    EXPECT_EQ(findTouched(), screens[0]->GetChild(0));
}

TEST_F(Controls, AScrollViewIsDraggedSpringsBackAndResets)
{
    auto& view = AddList();
    Node& node = view.GetNode();
    const auto getTop = [&] { return parts.root.ToLocal(node.GetChild(0)->GetPosition()).y; };
    // The view ends at 50, and half a button is 20.
    EXPECT_NEAR(getTop(), 30, 0.1f); // its upper edge at that of the view
    view.onDragStarted.Add<&SkillKey::Hear>(ear);
    Drag({0, 0}, {0, 45});
    EXPECT_EQ(ear.heard, 1);
    Step(100);
    // Dragging by 45 moves the first button from 30 to about 75. The margin allows for the way the
    // finger goes before the drag begins.
    EXPECT_NEAR(getTop(), 75, 8);
    // A button is at this place but above the edge of the view at 50, and what is clipped cannot
    // be touched.
    EXPECT_EQ(InterfaceCamera::FindTopmost(parts.ToScreen({0, 60})), nullptr); // cut off
    view.ResetPosition();
    EXPECT_NEAR(getTop(), 30, 0.1f);
    // The list is at its start, so pulling it down goes past the end and it must come back by
    // itself.
    Drag({0, 0}, {0, -45});
    Step(100);
    EXPECT_NEAR(getTop(), 30, 0.6f);
    // Positions run from 0 to 1 over what doesn't fit: 400 of content less 100 of view makes 300
    // units.
    view.SetPosition({0, 1});
    EXPECT_NEAR(getTop(), 30 + 300, 0.1f);
    EXPECT_NEAR(view.GetPosition().y, 1, 0.01f);

    // The item under the finger may go away before the finger does, and a list may be scaled.
    view.ResetPosition();
    node.SetLocalScale(Vector3(0.5f));
    Step();
    const float start = getTop();
    Input::PressTouch(0, parts.ToScreen({0, 10}));
    Step();
    Node* const item = InterfaceCamera::GetHovered();
    Input::MoveTouch(0, parts.ToScreen({0, -35}));
    Step();
    EXPECT_LT(getTop(), start - 10);
    // The item that received the press goes away during the drag. The release must still reach the
    // view, or it would stay pulled out and never spring back.
    item->Destroy();
    Input::ReleaseTouch(0, parts.ToScreen({0, -35}));
    Step(100);
    EXPECT_NEAR(getTop(), start, 0.6f);
}

TEST_F(Controls, AScrollBarShowsWhereItsListIsAndLeadsIt)
{
    // Made hidden, so that the view already has its bar when it is first switched on.
    Node& node = Node::Create("list", &parts.root, false);
    auto& panel = node.Add<Panel>();
    panel.SetClipping(true);
    panel.SetClipRegion({0, 0, 200, 100});
    auto& view = node.Add<ScrollView>();
    auto& track = parts.AddTouchable("track", {200, 0}, 20, 100);
    auto& bar = track.GetNode().Add<ScrollBar>();
    bar.foreground = track;
    bar.direction = ProgressBar::Direction::TopToBottom;
    view.verticalBar = bar;
    for (int i = 0; i < 10; ++i)
    {
        parts.AddTouchable("button", {0, -40.0f * i}, 200, 40, &node).GetNode().Add<DragScrollView>();
    }
    node.SetActive(true);
    Step(2);
    // The shown part is counted from below, so for this bar the start of the list is 0.75 and its
    // end 0. The length is 100/400 = 0.25.
    const auto expectPart = [&](float start) // of 400 units 100 are seen
    {
        EXPECT_NEAR(track.GetShownPart().y, start, 0.01f);
        EXPECT_NEAR(track.GetShownPart().height, 0.25f, 0.01f);
    };
    expectPart(0.75f);
    view.SetPosition({0, 1});
    expectPart(0);
    // From the end the list goes back by 60 of its 400 units, which is 0.15.
    Drag({0, 0}, {0, -60});
    expectPart(0.15f);
    // The bar is 100 high, so 60 units are 0.6 of the list and take the bar from 0.15 to 0.75, the
    // start.
    Drag({200, 0}, {200, 60}); // the bar itself
    EXPECT_NEAR(view.GetPosition().y, 0, 0.01f);
    expectPart(0.75f);
}

TEST_F(Controls, AWheelTurnsTheListUnderThePointerToItsEnds)
{
    auto& view = AddList();
    const auto turn = [&](Vector2 pointer, float amount)
    {
        Input::SetScheme(Input::Scheme::Mouse);
        Input::MovePointer(parts.ToScreen(pointer));
        // The pointer needs a frame to find what lies under it before the wheel turns.
        Step();
        Input::TurnWheel(amount);
        Step(2);
        return view.GetPosition().y;
    };
    // The view reaches from -100 to 100 and from -50 to 50, so this pointer is outside it.
    EXPECT_NEAR(turn({200, 100}, -1), 0, 0.01f) << "beside it";
    const float once = turn({0, 0}, -1);
    EXPECT_GT(once, 0.02f);
    // Each turn moves the list by the same amount. The large turns below stop at the ends 1 and 0.
    EXPECT_NEAR(turn({0, 0}, -1), 2 * once, 0.01f);
    EXPECT_NEAR(turn({0, 0}, -100), 1, 0.01f);
    EXPECT_NEAR(turn({0, 0}, 100), 0, 0.01f);
}

/// It comes back in its own time, and a finger holds it on the way, each time.
TEST_F(Controls, AScrollViewThatSpringsBackCanBeCaught)
{
    Node& node = parts.AddNode("list", {0, 0});
    // Scaled, so that a way back measured in the wrong units would show.
    node.SetLocalScale(Vector3(2));
    auto& panel = node.Add<Panel>();
    panel.SetClipping(true);
    panel.SetClipRegion({0, 0, 200, 100});
    node.Add<ScrollView>();
    for (int i = 0; i < 10; ++i)
    {
        parts.AddTouchable("button", {0, -40.0f * i}, 200, 40, &node).GetNode().Add<DragScrollView>();
    }
    Step(2);
    const auto getTop = [&] { return parts.root.ToLocal(node.GetChild(0)->GetPosition()).y; };
    const float start = getTop();
    const auto hold = [&](bool isHeld)
    {
        const Vector2 place = parts.ToScreen({0, 0});
        // Only presses or lets go at one place without moving, which has to be enough to stop the
        // list.
        isHeld ? Input::PressTouch(0, place) : Input::ReleaseTouch(0, place);
        Step();
    };
    // The second round shows that catching the list once leaves nothing behind that keeps it from
    // springing back or being caught again.
    for (int time = 0; time < 2; ++time)
    {
        Drag({0, 0}, {0, -90});
        Step(2);
        const float pulled = getTop();
        // Two frames after the release the list is still more than 10 units out, and three frames
        // later it has moved back by more than 1. So it neither jumps nor hangs.
        EXPECT_LT(pulled, start - 10) << "it doesn't jump";
        Step(3);
        EXPECT_GT(getTop(), pulled + 1);
        hold(true);
        const float caught = getTop();
        Step(10);
        EXPECT_FLOAT_EQ(getTop(), caught);
        hold(false);
        Step(100);
        EXPECT_NEAR(getTop(), start, 1);
    }
}

/// With a box of its own below all that it holds.
TEST_F(Controls, AScrollViewIsPulledWhereNothingStands)
{
    Node& node = parts.AddNode("list", {0, 0});
    auto& panel = node.Add<Panel>();
    panel.SetClipping(true);
    panel.SetClipRegion({0, 0, 200, 100});
    node.Add<ScrollView>();
    // The list's own node gets the touch box and the drag. The buttons have no DragScrollView
    // here, so only the box can start the drag.
    node.Add<TouchBox>();
    node.Add<DragScrollView>();
    for (int i = 0; i < 10; ++i)
    {
        // The buttons are 40 high and 60 apart, which leaves gaps of 20. The first fills 10 to 50
        // of the view and the gap -10 to 10.
        parts.AddTouchable("button", {0, -60.0f * i}, 200, 40, &node);
    }
    Step(2);
    const auto find = [&](float y) { return InterfaceCamera::FindTopmost(parts.ToScreen({0, y})); };
    EXPECT_EQ(find(30), node.GetChild(0));
    EXPECT_EQ(find(0), &node); // between the first two
    // The drag begins in the gap and moves the list by one entry, so the second button is where
    // the first was and a gap is at 0 again.
    Drag({0, 0}, {0, 60});
    Step(100);
    EXPECT_EQ(find(30), node.GetChild(1));
    EXPECT_EQ(find(0), &node);
    EXPECT_EQ(find(-60), nullptr); // below the view
}

TEST_F(Controls, ATextFieldTakesWhatIsWritten)
{
    auto& field = parts.AddTouchable("inset", {0, 0}, 200, 40);
    auto& input = field.GetNode().Add<TextInput>();
    auto& label = parts.AddNode("text", {0, 0}, &field.GetNode()).Add<Label>();
    input.label = label;
    input.characterLimit = 4;
    input.savedAs = "name";
    std::string saved;
    // The saving function is shared by all text fields, so it is put back at the end.
    const auto keeper = TextInput::save;
    TextInput::save = [&](const std::string& name, const std::string& value) { saved = name + value; };
    // Must not turn up later in the field that is selected next.
    Input::TypeText("x"); // nobody listens
    Tap({0, 0});
    EXPECT_TRUE(input.IsSelected());
    EXPECT_TRUE(Input::IsTextWanted());
    std::set<float> lights; // of the cursor
    for (int i = 0; i < 60; ++i)
    {
        Step();
        lights.insert(label.GetNode().FindChild("caret")->Get<Label>()->GetAlpha());
    }
    // The cursor is either on or off. Over 60 frames both must have been seen and nothing between.
    EXPECT_EQ(lights, (std::set{0.0f, 1.0f}));
    Input::TypeText("a\u00e9");
    Input::PressKey(KeyCode::LeftArrow);
    Input::TypeText("bcdef");
    Step();
    EXPECT_EQ(input.GetValue(), "abc\u00e9");
    EXPECT_EQ(label.GetText(), "abc\u00e9");
    Input::ReleaseKey(KeyCode::LeftArrow);
    Input::PressKey(KeyCode::Home);
    Input::PressKey(KeyCode::Backspace); // before the first letter, and behind the last, there is none
    Input::ReleaseKey(KeyCode::Backspace);
    Input::PressKey(KeyCode::End);
    Input::PressKey(KeyCode::RightArrow);
    Input::PressKey(KeyCode::Delete);
    // The only one of these keys that changes something. The cursor is at the end, so both bytes
    // of the last letter go.
    Input::PressKey(KeyCode::Backspace);
    Step();
    EXPECT_EQ(input.GetValue(), "abc");
    // Nothing is saved while the field is still being written in. That happens when the tap beside
    // it ends the selection.
    EXPECT_EQ(saved, "");
    Tap({0, 100});
    EXPECT_FALSE(input.IsSelected());
    EXPECT_EQ(saved, "nameabc");
    // The limit holds for typing only. A longer value set by code is kept whole, but nothing can
    // be added to it.
    input.SetValue("abcdef"); // longer than what may be written
    Tap({0, 0});
    Input::PressKey(KeyCode::End);
    Step();
    Input::TypeText("g");
    Step();
    EXPECT_EQ(input.GetValue(), "abcdef");
    // Hiding a selected field also has to give up the selection and the wish for a keyboard.
    field.GetNode().SetActive(false);
    EXPECT_FALSE(Input::IsTextWanted());
    EXPECT_EQ(InterfaceCamera::GetSelected(), nullptr);
    TextInput::save = keeper;
}

TEST_F(Controls, ATextFieldIsSentWithEitherReturnKey)
{
    auto& field = parts.AddTouchable("inset", {0, 0}, 200, 40);
    auto& input = field.GetNode().Add<TextInput>();
    auto& key = field.GetNode().Add<SkillKey>();
    EventListener::Get(field.GetNode()).onSubmit.Add<&SkillKey::HearNode>(key);
    const std::pair<KeyCode, int> cases[] = {
        {KeyCode::Return, 1}, {KeyCode::Space, 0}, {KeyCode::KeypadEnter, 1}, {KeyCode::Escape, 0}};
    for (const auto& [code, sent] : cases)
    {
        // Selected anew in each round, as a key may have ended the selection. The tap at 100 ends
        // it for certain.
        Tap({0, 0});
        ASSERT_TRUE(input.IsSelected());
        key.heard = 0;
        Input::PressKey(code);
        Step();
        Input::ReleaseKey(code);
        Step();
        EXPECT_EQ(key.heard, sent) << static_cast<int>(code);
        Tap({0, 100});
    }
}

TEST_F(Controls, ATextFieldCopiesCutsAndReplacesWhatIsSelected)
{
    // No label is assigned, so the field uses the one on its own node.
    auto& input = parts.AddTouchable("inset", {0, 0}, 200, 40).GetNode().Add<TextInput>();
    input.GetNode().Add<Label>();
    input.characterLimit = 6;
    input.SetValue("abcd");
    Step();
    // The cursor is placed behind the last letter, which the first press below counts on.
    input.SetSelected(true);
    const auto press = [this](KeyCode key, KeyCode with)
    {
        // The other key goes down first and up last. As all events come in one frame, a shortcut
        // must be judged by what was held at its moment and not at the end of the frame.
        Input::PressKey(with); // all of it may come within a frame
        Input::PressKey(key);
        Input::ReleaseKey(key);
        Input::ReleaseKey(with);
        Step();
    };
    // Selects the "d", which is then cut and pasted twice: "abcd" becomes "abc" and then "abcdd".
    press(KeyCode::LeftArrow, KeyCode::LeftShift);
    press(KeyCode::X, KeyCode::LeftControl);
    EXPECT_EQ(input.GetValue(), "abc");
    press(KeyCode::V, KeyCode::LeftControl);
    press(KeyCode::V, KeyCode::RightControl);
    EXPECT_EQ(input.GetValue(), "abcdd");
    press(KeyCode::A, KeyCode::LeftControl);
    press(KeyCode::C, KeyCode::LeftControl);
    Input::TypeText("x"); // in place of all
    Step();
    EXPECT_EQ(input.GetValue(), "x");
    // "x" and the five copied letters are exactly the 6 that the field may hold.
    press(KeyCode::V, KeyCode::LeftControl);
    EXPECT_EQ(input.GetValue(), "xabcdd");

    Clipboard::SetText("before");
    input.inputType = TextInput::InputType::Password;
    // The content of a password field can be selected but must not reach the clipboard.
    press(KeyCode::A, KeyCode::LeftControl);
    press(KeyCode::C, KeyCode::LeftControl);
    EXPECT_EQ(Clipboard::GetText(), "before");
}

TEST_F(Controls, KeysGoFromControlToControlAndPressThem)
{
    const auto add = [this](Vector2 place) -> SkillKey&
    {
        Node& node = parts.AddTouchable("button", place, 100, 40).GetNode();
        node.Add<Button>();
        return node.Add<SkillKey>();
    };
    // Created against the order in which they are to be reached. Keys go by place, from left to
    // right and then down.
    SkillKey& last = add({0, -100});
    SkillKey& right = add({200, 0});
    SkillKey& left = add({0, 0});
    SkillKey& covered = add({-200, 0});
    // Lies over the covered button and is larger, so Tab has to pass that one over.
    parts.AddTouchable("panel", {-200, 0}, 120, 60).SetDepth(9);
    std::string marked; // by the pointer
    const std::function<void(Node&, bool)> mark = [&marked](Node& node, bool isOver)
    { marked = isOver ? node.GetName() : ""; };
    EventListener::Get(right.GetNode()).onHover.Set(Delegate<void(Node&, bool)>(ToValue(mark).AsFunction()));
    Input::SetScheme(Input::Scheme::Mouse); // as the window tells it
    Input::MovePointer(parts.ToScreen({200, 0}));
    Step();
    EXPECT_EQ(marked, "button");
    const auto press = [this](KeyCode key)
    {
        Input::PressKey(key);
        Step();
        Input::ReleaseKey(key);
        Step();
    };
    // After the last button Tab starts again at the first. Return presses the selected one each
    // time, so left gets two clicks and the others one each.
    for (SkillKey* const each : {&left, &right, &last, &left})
    {
        press(KeyCode::Tab);
        EXPECT_EQ(InterfaceCamera::GetSelected(), &each->GetNode());
        press(KeyCode::Return);
    }
    EXPECT_EQ(left.clicks, 2);
    EXPECT_EQ(right.clicks + last.clicks, 2);
    EXPECT_EQ(marked, "");                       // the mouse lies where it lay, and is out of play
    // Being selected is not enough: Return looks again whether the button can be reached.
    InterfaceCamera::Select(&covered.GetNode()); // before something came over it
    press(KeyCode::Return);
    EXPECT_EQ(covered.clicks, 0);
    InterfaceCamera::Select(nullptr); // by a tap beside everything
    press(KeyCode::Return);
    // With nothing selected the first Return only selects a button and the second presses it.
    EXPECT_EQ(left.clicks, 2); // it shows first what it would press
    press(KeyCode::Return);
    EXPECT_EQ(left.clicks, 3);
    Node& dialog = parts.AddTouchable("dialog", {0, 0}, 300, 200).GetNode();
    InterfaceCamera::Select(&dialog);
    dialog.SetActive(false);
    // The selected dialog is hidden, which is like having no selection: again one Return to show
    // and one to press.
    press(KeyCode::Return);
    press(KeyCode::Return);
    EXPECT_EQ(left.clicks, 4);
    // A default button is pressed at the first Return when nothing that can be reached is
    // selected.
    last.GetNode().Get<Button>()->isDefault = true;
    for (Node* const unreachable : {static_cast<Node*>(nullptr), &covered.GetNode()})
    {
        const int before = last.clicks;
        InterfaceCamera::Select(unreachable);
        press(KeyCode::Return);
        EXPECT_EQ(last.clicks, before + 1);
    }
}

TEST_F(Controls, KeysGoOnFromTheLastPlaceAlsoWhenThatIsGone)
{
    // All buttons have the same name, so the tests compare nodes. The parent is given for those
    // that belong to the window.
    const auto add = [this](Vector2 place, int depth, Node* parent = nullptr) -> Node&
    {
        auto& widget = parts.AddTouchable("button", place, 100, 40, parent);
        widget.SetDepth(depth);
        widget.GetNode().Add<Button>();
        widget.GetNode().Add<SkillKey>();
        return widget.GetNode();
    };
    Node& first = add({0, 100}, 1);
    Node& second = add({0, 0}, 1);
    Node& third = add({0, -100}, 1);
    const auto press = [this](KeyCode key, KeyCode with = KeyCode::None)
    {
        // The held key goes down before the other and up after it. None stands for no such key.
        Input::PressKey(with);
        Input::PressKey(key);
        Step();
        Input::ReleaseKey(key);
        Input::ReleaseKey(with);
        Step();
        return InterfaceCamera::GetSelected();
    };
    press(KeyCode::Tab);
    EXPECT_EQ(press(KeyCode::Tab), &second);

    // A window opens and closes again, twice: Return shows first where it is.
    for (const int opened : {1, 2})
    {
        // Covers all three buttons, and its own two are one step higher at 9.
        auto& window = parts.AddTouchable("window", {0, 0}, 600, 400);
        window.SetDepth(8);
        Node& top = add({0, 60}, 9, &window.GetNode());
        Node& low = add({0, -60}, 9, &window.GetNode());
        EXPECT_EQ(press(KeyCode::Tab), &top) << "what lies below the window is no place in it";
        EXPECT_EQ(press(KeyCode::Tab), &low);
        // The first window is only hidden, the second is destroyed with the selected button in it.
        // The place from before it opened must be found again in both cases.
        opened == 1 ? window.GetNode().SetActive(false) : window.GetNode().Destroy();
        EXPECT_EQ(press(KeyCode::Return), &second);
        // The first Return has only gone back to the button, so the count is still that of the
        // round before.
        EXPECT_EQ(second.Get<SkillKey>()->clicks, opened - 1);
        press(KeyCode::Return);
        EXPECT_EQ(second.Get<SkillKey>()->clicks, opened);
    }

    // It stays where it is, and does nothing any more.
    for (const auto& [with, next] :
         {std::pair(KeyCode::None, &third), {KeyCode::LeftShift, &first}, {KeyCode::RightShift, &first}})
    {
        InterfaceCamera::Select(&second);
        // The selected button can no longer be touched, but its place still counts: Tab goes on to
        // the one below it, and with either shift key to the one above.
        second.Get<TouchBox>()->SetEnabled(false);
        EXPECT_EQ(press(KeyCode::Tab, with), next);
        second.Get<TouchBox>()->SetEnabled(true);
    }
}

TEST_F(Controls, ArrowsTurnAListSoThatKeysReachItsLastEntry)
{
    auto& view = AddList();
    Node& last = *view.GetNode().GetChild(9);
    // Only the last entry is a button that keys can select, and it is far below the view at first.
    last.Add<Button>();
    auto& input = parts.AddTouchable("inset", {300, -100}, 100, 40).GetNode().Add<TextInput>();
    input.GetNode().Add<Label>();
    const auto press = [&](KeyCode key)
    {
        Input::PressKey(key);
        Input::ReleaseKey(key);
        Step();
        return view.GetPosition().y;
    };
    // The last entry is clipped, so the text field is the only control that Tab can reach.
    press(KeyCode::Tab);
    ASSERT_TRUE(input.IsSelected());
    EXPECT_EQ(press(KeyCode::DownArrow), 0) << "a text field's keys are its own";
    press(KeyCode::Escape);
    EXPECT_GT(press(KeyCode::DownArrow), 0);
    EXPECT_EQ(press(KeyCode::UpArrow), 0);
    // The dialog has no list of its own. It covers this one, so the arrows may not turn what lies
    // behind.
    auto& dialog = parts.AddTouchable("dialog", {0, 0}, 300, 300);
    dialog.SetDepth(9);
    EXPECT_EQ(press(KeyCode::DownArrow), 0) << "something lies over it";
    dialog.GetNode().SetActive(false);
    // Nine steps bring the list to its end, where the last entry is inside the view and Tab finds
    // it.
    for (int i = 0; i < 9; ++i)
    {
        press(KeyCode::DownArrow);
    }
    press(KeyCode::Tab);
    EXPECT_EQ(InterfaceCamera::GetSelected(), &last);

    // Of two lists it is the one whose entry is selected.
    auto& other = AddList();
    // Moved aside, so that neither list covers the other and only the selection decides between
    // them.
    other.GetNode().SetLocalPosition({-300, 0, 0});
    const float before = view.GetPosition().y;
    InterfaceCamera::Select(other.GetNode().GetChild(0));
    // The lambda returns the position of the first list, which has to stay while the other one
    // moves.
    EXPECT_EQ(press(KeyCode::DownArrow), before);
    EXPECT_GT(other.GetPosition().y, 0);

    // One that is seen whole has no use for them.
    for (int i = 2; i < 10; ++i)
    {
        // Two entries of 40 remain in a view of 100, so there is nothing to turn and the arrows go
        // to the first list although the selection is in this one.
        other.GetNode().GetChild(i)->SetActive(false);
    }
    other.ResetPosition();
    press(KeyCode::UpArrow);
    EXPECT_LT(view.GetPosition().y, before);
    view.GetNode().SetActive(false);
    auto& said = parts.AddTouchable("said", {0, 0}, 200, 60).GetNode();
    said.Add<Label>().SetSize(200, 60);
    auto& lines = said.Add<TextList>();
    // More lines than a label 60 high can show, so there is something to scroll to. One press goes
    // back by one line.
    for (int i = 0; i < 9; ++i)
    {
        lines.AddText("line");
    }
    Step();
    press(KeyCode::UpArrow);
    EXPECT_EQ(lines.GetScroll(), 1);
}

TEST_F(Controls, ATextFieldShowsWhatIsBeingComposedAndNothingBeyondItsEnd)
{
    Node& field = parts.AddNode("field", {0, 0});
    auto& label = field.Add<Label>();
    label.SetOverflow(Label::Overflow::ClampContent);
    label.SetSize(180, 30);
    auto& input = field.Add<TextInput>();
    Step(2);
    input.SetSelected(true);
    Input::TypeText("ab");
    // Text that is still being composed is drawn behind the value but is not part of it. What is
    // typed next takes its place.
    Input::ComposeText("ni");
    Step();
    EXPECT_EQ(label.GetText(), "abni");
    EXPECT_EQ(input.GetValue(), "ab");
    Input::TypeText("\u4f60");
    Step();
    EXPECT_EQ(label.GetText(), "ab\u4f60");
    const int line = label.GetHeight();
    input.SetValue("ab\ncd"); // kept by an earlier version
    // A line break in the value may not make the field higher than one line.
    EXPECT_EQ(label.GetHeight(), line);
    // The label shows only what fits into 180 units, while the value keeps all 20000 letters. That
    // has to hold with and without the selection.
    input.SetValue(std::string(20000, 'm')); // all at once, or it would take minutes
    EXPECT_LE(label.GetWidth(), 180);
    input.SetSelected(false);
    EXPECT_LE(label.GetWidth(), 180);
    EXPECT_EQ(input.GetValue().size(), 20000u);

    // A label beside the field that has no size of its own keeps to the field's.
    auto& wide = parts.AddTouchable("inset", {0, 100}, 200, 40);
    auto& free = Node::Create("text", &wide.GetNode()).Add<Label>();
    // Hidden while the label is assigned, so that the field finds it when it is first switched on.
    wide.GetNode().SetActive(false);
    auto& other = wide.GetNode().Add<TextInput>();
    other.label = &free;
    wide.GetNode().SetActive(true);
    other.SetValue(std::string(80, 'm'));
    EXPECT_LE(free.GetWidth(), 200);
}

TEST_F(Controls, ATextFieldThatGoesAwayLeavesNoKeyboardAndKeepsItsText)
{
    auto& field = parts.AddTouchable("inset", {0, 0}, 200, 40);
    field.GetNode().Add<Label>();
    auto& input = field.GetNode().Add<TextInput>();
    input.savedAs = "name";
    std::string saved;
    const auto keeper = TextInput::save;
    TextInput::save = [&](const std::string&, const std::string& value) { saved = value; };
    Tap({0, 0});
    Input::TypeText("abc");
    Step();
    // The field is hidden while it is being written in. That must count as leaving it, so the text
    // is saved and the keyboard goes.
    field.GetNode().SetActive(false);
    EXPECT_FALSE(input.IsSelected());
    EXPECT_FALSE(Input::IsTextWanted());
    EXPECT_EQ(saved, "abc");
    TextInput::save = keeper;
}

TEST_F(Controls, ATextFieldKeepsItsLabelsColourWhateverIsSetBeforeItIsShown)
{
    // Made hidden, so both values are set before the field has had its first frame. The hint
    // colour shown for an empty value must not be taken for the label's own.
    Node& node = Node::Create("field", &parts.root, false);
    auto& label = node.Add<Label>();
    label.SetColor({1, 0, 0, 1});
    auto& input = node.Add<TextInput>();
    input.SetValue("abc");
    input.SetValue("");
    node.SetActive(true);
    Step();
    // An empty field is drawn in the hint colour, and the next value brings back the red.
    EXPECT_EQ(label.GetColor(), input.hintColor);
    input.SetValue("abc");
    EXPECT_EQ(label.GetColor(), (Color{1, 0, 0, 1}));
}

TEST_F(Controls, ATypewriterRevealsItsTextInTheSizeOfTheWhole)
{
    auto& label = parts.AddNode("story", {0, 0}).Add<Label>();
    // Colour marks are no letters. The 16 that remain take 1.6 seconds at 10 in a second, so the
    // text is still running after 50 frames and done after 100.
    label.SetText("[ff0000]Once[-] upon a time");
    const int width = label.GetWidth();
    auto& writer = label.GetNode().Add<Typewriter>();
    writer.onFinished.Add<&SkillKey::Hear>(ear);
    writer.charactersPerSecond = 10;
    Step(50);
    EXPECT_TRUE(writer.IsRevealing());
    // The label has its full width from the start, so nothing around it moves while the text
    // appears.
    EXPECT_EQ(label.GetWidth(), width);
    Step(50);
    EXPECT_FALSE(writer.IsRevealing());
    EXPECT_EQ(ear.heard, 1);
    writer.ResetToBeginning();
    // Ending it early counts as finished too, so the event is heard a second time.
    writer.Finish();
    EXPECT_EQ(ear.heard, 2);
}

TEST_F(Controls, AnchorsHoldEdgesOnAnyScreen)
{
    auto& early = parts.AddSprite("star", {0, 0}, 20, 20); // its turn comes before that of what it hangs on
    auto& bar = parts.AddSprite("panel", {0, 0}, 10, 30);
    // Hangs on the right edge of the bar, which gets its own place only in the same frame. What
    // others hang on has to be worked out first, whatever the order of creation.
    early.leftAnchor = {bar.GetNode(), 1, -24};
    // With both sides held the bar changes its width. With only the top held it keeps its height
    // of 30 and moves.
    bar.leftAnchor = {parts.root, 0, 20};
    bar.rightAnchor = {parts.root, 1, -20};
    bar.topAnchor = {parts.root, 1, -5};
    auto& badge = parts.AddSprite("star", {0, 0}, 20, 20);
    badge.leftAnchor = {bar.GetNode(), 0, 4};
    badge.bottomAnchor = {bar.GetNode(), 0, 5};
    Step();
    // The root is 480 wide, and 20 are left free on each side.
    EXPECT_EQ(bar.GetWidth(), 440);
    EXPECT_EQ(bar.GetHeight(), 30);
    // The top of the root is at 135. Less the 5 and half the height of 30 that gives 115.
    EXPECT_EQ(bar.GetNode().GetLocalPosition(), Vector3(0, 115, 0));
    // Left edge -220 + 4 and lower edge 100 + 5, each with half of the 20 units of the star added.
    EXPECT_EQ(badge.GetNode().GetLocalPosition(), Vector3(-220 + 14, 100 + 15, 0));
    EXPECT_EQ(early.GetNode().GetLocalPosition(), Vector3(220 - 14, 0, 0));
}

} // namespace ControlsTest

// Makes the two methods known by name, which is how clicks and drops find them without a listener.
// The others are left out, as they are bound directly.
DESCRIBE(ControlsTest::SkillKey, Engine::Component)
{
    Method("OnClick", &Self::OnClick);
    Method("OnDrop", &Self::OnDrop);
}
