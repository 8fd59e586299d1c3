#include "client/base/Services.h"
#include "client/net/NetWorkConnection.h"
#include "client/services/Audio.h"
#include "client/ui/widgets/KeybroadViewAdapt.h"
#include "client/ui/widgets/TalentLineBehaviour.h"
#include "client/ui/widgets/TalentNodeBehaviour.h"
#include "client/ui/widgets/UIGeometryPool.h"
#include "client/ui/widgets/UIPlaySound.h"
#include "client/ui/widgets/WideScreen.h"
#include "engine/device/AndroidStandIn.h"
#include "engine/graphics/Display.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "tests/support/InterfaceParts.h"
#include "tests/support/SteppedWorld.h"

namespace WidgetsTest
{

using namespace Client;
using namespace Engine;
using namespace TavAux;

class SmallWidgets : public Testing::SteppedWorld
{
protected:
    Testing::InterfaceParts parts;
};

/// A start, two talents beside it, and one beyond the first of these.
class Talents : public SmallWidgets
{
protected:
    // Runs after the members below are ready. The lines are, in order, start to left, start to
    // right and left to far. Linking comes before ResetState, as neighbours are reached through
    // the lines.
    Talents()
    {
        start.NodeType = TalentNodeType::Start;
        for (const auto& [from, to] : {std::pair(0, 1), std::pair(0, 2), std::pair(1, 3)})
        {
            Sprite& sprite = parts.AddSprite("line1", {0, 0}, 1, 12, &tree);
            auto& line = sprite.GetNode().Add<TalentLineBehaviour>();
            line.Point1 = talents[static_cast<size_t>(from)]->GetNode();
            line.Point2 = talents[static_cast<size_t>(to)]->GetNode();
            line.Link();
            line.Link(); // once is enough
            lines.push_back(&line);
        }
        manager.ResetState();
    }

    // Builds the nodes inactive, with the children that the behaviour looks for, and activates
    // them last. The order start, left, right, far is what the indices in the constructor and the
    // references below count on.
    std::vector<TalentNodeBehaviour*> MakeTalents()
    {
        std::vector<TalentNodeBehaviour*> made;
        for (const auto& [name, place] : std::initializer_list<std::pair<const char*, Vector2>>{
                 {"start", {0, 0}}, {"left", {-30, 40}}, {"right", {30, 40}}, {"far", {-30, 90}}})
        {
            Node& node = parts.AddNode(name, place, &tree);
            node.SetActive(false);
            parts.AddNode("Mask", {0, 0}, &node);
            parts.AddNode("Active", {0, 0}, &node);
            parts.AddNode("Level", {0, 0}, &parts.AddNode("LevelPanel", {0, 0}, &node)).Add<Label>();
            parts.AddNode("Name", {0, 0}, &node);
            made.push_back(&node.Add<TalentNodeBehaviour>());
            node.SetActive(true);
            manager.NodeList.emplace_back(node);
        }
        return made;
    }

    // The text is the level and the maximum, as "1/2", after a prefix in brackets that changes
    // once the talent is full.
    static std::string GetLevelText(const TalentNodeBehaviour& talent)
    {
        return talent.GetNode().FindChild("LevelPanel/Level")->Get<Label>()->GetText();
    }
    std::vector<TalentNodeState> GetStates() const
    {
        return {start.NodeState, left.NodeState, right.NodeState, far.NodeState};
    }

    // The order of these members is needed: MakeTalents uses tree and manager, and the four
    // references point into what it returns.
    Node& tree = parts.AddNode("tree", {0, 0});
    TalentNodeManagerBehaviour& manager = tree.Add<TalentNodeManagerBehaviour>();
    std::vector<TalentNodeBehaviour*> talents = MakeTalents();
    TalentNodeBehaviour& start = *talents[0];
    TalentNodeBehaviour& left = *talents[1];
    TalentNodeBehaviour& right = *talents[2];
    TalentNodeBehaviour& far = *talents[3];
    std::vector<TalentLineBehaviour*> lines;
};

TEST_F(Talents, AFullOneOffersItsNeighboursAndABegunOneClosesTheOthers)
{
    using enum TalentNodeState;
    using States = std::vector<TalentNodeState>;
    // Only the start is open at first. Raising a locked talent, as tried with left below, leaves
    // its level at 0.
    EXPECT_EQ(GetStates(), (States{Active, Lock, Lock, Lock}));
    EXPECT_TRUE(start.GetNode().FindChild("Active")->IsActive());
    EXPECT_TRUE(left.GetNode().FindChild("Mask")->IsActive());
    EXPECT_FALSE(left.GetNode().FindChild("Name")->IsActive());
    left.UpLevel();
    EXPECT_EQ(left.CurrLevel, 0);

    // One level fills the start, which opens left and right and lights the lines to them. Far
    // stays locked, because its only neighbour, left, isn't full.
    start.UpLevel();
    EXPECT_EQ(GetStates(), (States{Full, Active, Active, Lock}));
    EXPECT_EQ(GetLevelText(start), "[17ff00]1/1");
    EXPECT_FALSE(start.GetNode().FindChild("Active")->IsActive());
    EXPECT_TRUE(lines[0]->IsLit());
    EXPECT_FALSE(lines[2]->IsLit());

    // With two levels, the first one makes left begun but not full: it is Unlock, and right
    // closes. The second fills it and opens far; the third changes nothing, so the level stays at
    // 2.
    left.MaxLevel = 2;
    left.UpLevel();
    EXPECT_EQ(GetStates(), (States{Full, Unlock, Disable, Lock}));
    EXPECT_EQ(GetLevelText(left), "[ffffff]1/2");
    left.UpLevel();
    left.UpLevel();
    EXPECT_EQ(left.CurrLevel, 2);
    EXPECT_EQ(GetStates(), (States{Full, Full, Disable, Active}));

    // From stored levels, node by node.
    manager.ResetState();
    // Levels are written directly, and CheckState then works out the states in the order of the
    // list. Left is at 1 of 2 and so Unlock, but right stays Active here: closing the others
    // belongs to UpLevel.
    start.CurrLevel = 1;
    left.CurrLevel = 1;
    for (TalentNodeBehaviour* talent : talents)
    {
        talent->CheckState();
    }
    EXPECT_EQ(GetStates(), (States{Full, Unlock, Active, Lock}));
}

TEST_F(Talents, LinesLieBetweenTheirEnds)
{
    // Two, although each line was linked twice in the constructor.
    EXPECT_EQ(start.ReferenceLines.size(), 2u);
    // From (0, 0) to (-30, 40) the length is 50, the middle is (-15, 20), and the angle from the x
    // axis is 126.87 degrees.
    EXPECT_EQ(lines[0]->Get<Sprite>()->GetWidth(), 50);
    EXPECT_EQ(lines[0]->GetNode().GetLocalPosition(), Vector3(-15, 20, 0));
    EXPECT_NEAR(lines[0]->GetNode().GetLocalEuler().z, 126.87f, 0.01f);
    // Changing an end doesn't tell the talents by itself; RefreshLineReference rebuilds their
    // lists, and the start is left with lines[0] alone.
    lines[1]->Point1 = far.GetNode(); // no longer at the start
    manager.RefreshLineReference();
    EXPECT_EQ(start.ReferenceLines.size(), 1u);
    // Takes the line out of the lists of its talents. The test still uses its node and ends below.
    lines[0]->Delete();
    EXPECT_TRUE(start.ReferenceLines.empty());
    auto& all = tree.Add<TalentLineManagerBehaviour>();
    all.LineList = {lines[0]->GetNode(), lines[1]->GetNode()};
    all.CheckReferencePoint();
    EXPECT_FALSE(HasLogged("Line Exception"));
    lines[1]->Point2 = nullptr;
    all.CheckReferencePoint();
    EXPECT_TRUE(HasLogged("Line Exception: (line1) Point1 or Point2 is null"));
    // Without both ends there is nothing to lie between, so Link reports the line by a message.
    lines[0]->Point2 = nullptr;
    lines[0]->Link();
    EXPECT_TRUE(HasLogged("Point1 or Point2 is same or null"));
}

TEST_F(SmallWidgets, GeometryIsUsedAgainAndNeverTwiceAtATime)
{
    UIGeometryPool pool(2, 32);
    UIGeometry& first = pool.Get();
    UIGeometry& second = pool.Get();
    first.verts.resize(32);
    // Three are now in use at once, and the third must not be one that is already out.
    EXPECT_EQ(&pool.Get() == &first, false);
    EXPECT_EQ(pool.GetCountAll(), 3);
    EXPECT_EQ(pool.GetCountInactive(), 0);
    pool.Release(first);
    pool.Release(second);
    // Second lies on top by now, so comparing with the top alone would miss this. The message
    // appears and the count of active ones stays 1, for the third.
    pool.Release(first); // not on top any more
    EXPECT_TRUE(HasLogged("already released"));
    EXPECT_EQ(pool.GetCountActive(), 1);
    // The last one released is the first handed out. The vertices are emptied on the way, but
    // their memory is kept, which is the point of using them again.
    EXPECT_EQ(&pool.Get(), &second);
    EXPECT_EQ(&pool.Get(), &first);
    EXPECT_TRUE(first.verts.empty());
    EXPECT_GE(first.verts.capacity(), 32u);
}

TEST_F(SmallWidgets, AWideScreenGetsBandsAndRoomBesideThem)
{
    // Type and FillTexture must be set before the node becomes active, as the band is laid out
    // then.
    const auto make = [&](SetUIPanelFill::FillType type)
    {
        Node& node = parts.AddNode("band", {0, 0});
        node.SetActive(false);
        node.Add<Widget>();
        auto& fill = node.Add<SetUIPanelFill>();
        fill.Type = type;
        fill.FillTexture = parts.AddNode("fill", {0, 0}, &node);
        node.SetActive(true);
        return &node;
    };
    parts.root.Get<InterfaceRoot>()->manualHeight = 1080;
    parts.root.Get<InterfaceRoot>()->manualWidth = 1920;
    Display::SetSize(2340, 1080);
    const Node* right = make(SetUIPanelFill::FillType::Right);
    // The display is 2340 wide at the interface's own height, so the edges lie at 1170 to either
    // side. The bands stand 88 inside them.
    EXPECT_EQ(right->GetLocalPosition(), Vector3(1170 - 88, 0, 0));
    EXPECT_EQ(right->Get<Widget>()->GetWidth(), 88);
    EXPECT_EQ(make(SetUIPanelFill::FillType::Left)->GetLocalPosition(), Vector3(88 - 1170, 0, 0));
    // This display has the shape the interface was set to, 1920 x 1080, so no band is needed and
    // its texture is switched off.
    Display::SetSize(1920, 1080);
    EXPECT_FALSE(make(SetUIPanelFill::FillType::Left)->GetChild(0)->IsActive());

    // Both anchors move inwards by 88, so the bar keeps its width of 90: 10 and 100 become 98 and
    // 188 on the left, -110 and -20 become -198 and -108 on the right.
    for (const auto& [type, left, rightEdge] :
         {std::tuple(AnchorOffsetController::OffsetType::Left, 98, 188),
          std::tuple(AnchorOffsetController::OffsetType::Right, -198, -108)})
    {
        const bool isLeft = type == AnchorOffsetController::OffsetType::Left;
        Node& node = parts.AddNode("bar", {0, 0});
        node.SetActive(false);
        auto& widget = node.Add<Widget>();
        widget.leftAnchor = {parts.root, isLeft ? 0.0f : 1.0f, isLeft ? 10 : -110};
        widget.rightAnchor = {parts.root, isLeft ? 0.0f : 1.0f, isLeft ? 100 : -20};
        node.Add<AnchorOffsetController>().Type = type;
        node.SetActive(true);
        EXPECT_EQ(widget.leftAnchor.absolute, left);
        EXPECT_EQ(widget.rightAnchor.absolute, rightEdge);
    }
}

TEST_F(SmallWidgets, AnInterfaceFillsAScreenOfAnyShape)
{
    const struct
    {
        bool fitsWidth;
        int width, height; // of the display
        Vector2 units;
        float pixelsPerUnit;
    } cases[] = {
        {true, 960, 540, {480, 270}, 2},    {true, 1080, 540, {540, 270}, 2},
        {true, 960, 720, {480, 360}, 2},    {false, 960, 540, {480, 270}, 2},
        {false, 1080, 540, {540, 270}, 2},  {false, 720, 540, {360, 270}, 2},
        {true, 240, 270, {480, 540}, 0.5f},
    };
    auto& root = *parts.root.Get<InterfaceRoot>();
    for (const auto& each : cases)
    {
        const std::string name = Concat(each.fitsWidth ? "fits " : "", each.width, " x ", each.height);
        Display::SetSize(each.width, each.height);
        root.fitsWidth = each.fitsWidth;
        // Called by hand, because no step runs between the change of the display and the checks.
        root.UpdateScale();
        EXPECT_EQ(root.GetSize(), each.units) << name;
        EXPECT_EQ(root.GetActiveHeight(), each.units.y) << name;
        EXPECT_FLOAT_EQ(root.GetPixelsPerUnit(), each.pixelsPerUnit) << name;
        // From bottom to top the camera shows two units of the world.
        EXPECT_NEAR(parts.root.ToWorld({0, each.units.y, 0}).y, 2, 1e-5f) << name;
    }
}

TEST_F(SmallWidgets, AScreenRisesAboveTheKeyboardThatCoversItsField)
{
    // 270 pixels are 1080 of the units that lifts are counted in.
    auto& phone = dynamic_cast<AndroidStandIn&>(AndroidBridge::Get());
    // The x of 5 shows that the lift changes only the height, and that the panel returns to its
    // own place rather than to zero.
    Node& panel = parts.AddNode("panel", {5, 0});
    Sprite& field = parts.AddTouchable("inset", {0, -75}, 200, 30, &panel);
    auto& label = parts.AddNode("text", {0, 0}, &field.GetNode()).Add<Label>();
    label.SetFontSize(20);
    auto& input = field.GetNode().Add<TextInput>();
    input.label = label;
    input.SetValue("x");
    KeybroadViewAdapt::Create(panel, input);
    Step();

    // At 50 pixels the keyboard stays below the field, which stands at 135 - 75 = 60, so nothing
    // moves.
    phone.keyboardHeight = 50; // the field stands 60 pixels high
    input.SetSelected(true);
    Step(2);
    EXPECT_EQ(panel.GetLocalPosition(), Vector3(5, 0, 0));
    phone.keyboardHeight = 100;
    Step(2);
    // One pixel is 1080 / 270 = 4 units: the keyboard's 100 pixels make 400, and the field's 60
    // make 240. With the 20 and 15 added the lift is 195.
    EXPECT_NEAR(panel.GetLocalPosition().y, 400 - 240 + 20 + 15, 0.01f);
    input.SetSelected(false);
    Step();
    EXPECT_EQ(panel.GetLocalPosition(), Vector3(5, 0, 0));
    phone.keyboardHeight = 0;
}

TEST_F(SmallWidgets, ASoundWaitsForTheTables)
{
    Node& services = Node::Create("services");
    auto& network = services.Add<NetWorkConnection>();
    Services::netWorkConnection = network;
    auto& sound = parts.AddNode("button", {0, 0}).Add<UIPlaySound>();
    EXPECT_EQ(sound.audioID, 0);
    // With audioID 0 both calls must return quietly, though no audio service has been set up here,
    // and no clip may be loaded.
    sound.OnClick(); // nothing to play, and nobody who would
    sound.OnHover(true);
    EXPECT_FALSE(sound.audioClip);
}

} // namespace WidgetsTest
