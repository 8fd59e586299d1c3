/*
 * Builds the interface's maps out of bare nodes and drives their scripts with clicks and counted
 * steps. LevelMaps covers the screens that open a level: a recorder notes which panels are shown
 * or closed, and a click is judged by its notes. SecretMap covers a marker that walks between
 * numbered points, nodes that uncover one another along lines, and a guard who goes round a ring.
 * Where a test relies on a component that starts by itself, it takes a Step before it looks. The
 * last test checks the ring's mesh alone.
 */
#include "client/base/Services.h"
#include "client/battle/ClientBattleManager.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/ui/maps/ChapterLevelBehaviour.h"
#include "client/ui/maps/CircleMeshCreator.h"
#include "client/ui/maps/LevelMapUI.h"
#include "client/ui/maps/MapManager.h"
#include "client/ui/maps/SecretMapPoints.h"
#include "client/ui/maps/SecretNodeBehaviour.h"
#include "client/ui/maps/SecretPatrolBehaviour.h"
#include "client/ui/maps/SecretPointMove.h"
#include "client/ui/panels/UIManager.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"
#include "tests/support/InterfaceParts.h"
#include "tests/support/PackedContent.h"
#include "tests/support/PanelNotes.h"
#include "tests/support/Tables.h"

namespace MapsTest
{

using namespace Client;
using namespace Engine;
using namespace TavAux;
using testing::ElementsAre;
using testing::IsEmpty;

// Runs the node's click handlers directly, without a touch or a camera, so the node needs no place
// on the screen.
void Click(Node& node)
{
    EventListener::Get(node).OnClick();
}

// Provides what a click on a level asks for: a panel table with both screens, a battle manager
// that holds the chosen level, and the recorder.
class LevelMaps : public Testing::PackedContent
{
protected:
    LevelMaps()
    {
        Testing::LoadTables(
            {{"panel", R"([{"id": "LevelMap", "path": "A"}, {"id": "MapLevelInfoPanel", "path": "B"}])"}});
        Node& battle = Node::Create("battle", nullptr, false);
        Services::clientBattleManager = battle.Add<TavGamePlay::ClientBattleManager>();
        panels.AddScriptPanel("MapLevelInfoPanel");
    }
    // The body runs before the members are destroyed, so the nodes go while panels still exists.
    // Left to the base class, the world would outlive it.
    ~LevelMaps() override { world.reset(); }

    Testing::PanelNotes panels;
};

// A button finds its level by the number in its name, used as an index into Scenes: Level_1 gives
// Scenes[1], which is 1002.
TEST_F(LevelMaps, ALevelsButtonOpensItAndTheMapCloses)
{
    Node& map = panels.AddScriptPanel("LevelMap");
    auto& panel = map.Add<LevelMapUI>();
    panel.MainScene = map;
    Node& group = Node::Create("group", &Node::Create("Grid", &Node::Create("Map_Panel", &map)));
    auto& levels = group.Add<GameLevelsBehaviour>();
    levels.Scenes = {1001, 1002};
    for (const char* name : {"Level_0", "Level_1", "Level_2", "Level_-1", "Level", "Level_x"})
    {
        levels.LevelBtns.emplace_back(Node::Create(name, &group));
    }
    UIManager::ShowUIPanel(PanelName::LevelMap);
    Step();
    EXPECT_EQ(levels.MainSceneRoot, &map);
    levels.Init(); // twice
    // Drops the note that LevelMap was shown, so that the counting starts here.
    panels.Take();
    // Starts at Level_2, which lies behind the two Scenes; -1 lies before them, and the last two
    // names hold no number. They are logged and open nothing.
    for (size_t i = 2; i < levels.LevelBtns.size(); ++i)
    {
        Click(*levels.LevelBtns[i]);
        EXPECT_TRUE(HasLogged("the button " + levels.LevelBtns[i]->GetName() + " has no level"));
    }
    EXPECT_THAT(panels.Take(), IsEmpty());
    Click(*levels.LevelBtns[1]);
    Step();
    EXPECT_EQ(Services::clientBattleManager->CurrentLevelId, 1002);
    // Exactly one pair in this order: had the repeated Init added a second handler, there would be
    // more notes.
    EXPECT_THAT(panels.Take(), ElementsAre("close LevelMap", "show MapLevelInfoPanel [1002]"));
    EXPECT_FALSE(map.IsActive());
}

// An empty place among the Nodes is passed over, and a second Init doesn't add a second handler:
// one click leaves one note.
TEST_F(LevelMaps, ANodeOfAChapterOpensItsLevel)
{
    auto& chapter = Node::Create("chapter").Add<ChapterLevelBehaviour>();
    auto& level = Node::Create("node").Add<ChapterNodeBehaviour>();
    level.SceneId = 10004;
    chapter.Nodes = {level, nullptr};
    chapter.Init();
    chapter.Init();
    Click(level.GetNode());
    EXPECT_THAT(panels.Take(), ElementsAre("show MapLevelInfoPanel [10004]"));
}

TEST_F(LevelMaps, ACountryOfTheWorldShowsItsButtonOnce)
{
    Node& world = Node::Create("world");
    Node& country = Node::Create("country", &world);
    Node& details = Node::Create("details", &country, false);
    Node& button = Node::Create("go", &details);
    button.Add<Button>();
    Node& close = Node::Create("CloseMap Sprite", &world);
    auto& manager = Node::Create("manager").Add<MapManager>();
    manager.WorldMap = world;
    Step();
    manager.ShowWorldMap();
    EXPECT_TRUE(EventListener::Get(close).onClick.IsEmpty());
    Click(country);
    // The second click leaves the details open; the country isn't a switch.
    Click(country);
    EXPECT_TRUE(details.IsActive());
    auto& onClick = EventListener::Get(button).onClick;
    EXPECT_FALSE(onClick.IsEmpty());
    EXPECT_EQ(EventListener::Get(country).onClick.IsEmpty(), false);
    manager.CloseWorldMap();
    EXPECT_FALSE(world.IsActive());
}

class SecretMap : public Testing::SteppedWorld
{
protected:
    SecretMap()
    {
        // The way numbers 0, 1 and 2 lead to these places in this order. The marker starts at (0,
        // 0), where the third one lies.
        for (const Vector3& place : {Vector3(500, 0, 90), Vector3(500, 1000, 0), Vector3(0, 0, 0)})
        {
            auto& point = Node::Create("point", &map).Add<SecretMissionMapPointBehaviour>();
            point.GetNode().SetLocalPosition(place);
            manager.PointList.emplace_back(point);
        }
        manager.RefreshId();
        marker.PointManager = manager;
    }
    // Leaves out the depth, which is 90 at the first point.
    Vector2 GetPlace() const { return Vector2(marker.GetNode().GetLocalPosition()); }

    // Members are built in the order of declaration: parts makes map, and map then carries manager
    // and marker. Another order would use them before they exist.
    Testing::InterfaceParts parts;
    Node& map = parts.AddNode("map", {0, 0});
    SecretMapPointManager& manager = map.Add<SecretMapPointManager>();
    SecretPointMove& marker = Node::Create("marker", &map).Add<SecretPointMove>();
};

TEST_F(SecretMap, TheMarkerWalksFromPointToPoint)
{
    marker.wayIndex = {0, 1};
    marker.StartMove = true;
    // The marker covers about 20 units a step: 13 steps bring it halfway to 500, and 27 to the
    // first point.
    Step(13);
    EXPECT_NEAR(GetPlace().x, 250, 40);
    Step(14);
    EXPECT_NEAR(GetPlace().x, 500, 1);
    marker.StartMove = true; // waits
    Step(25);
    EXPECT_NEAR(GetPlace().y, 500, 60);
    // The way may grow while the marker walks. About 500 units are left to the second point, then
    // sqrt(500² + 1000²), about 1118, back to (0, 0): some 81 of the 300 steps.
    marker.wayIndex.push_back(2);
    Step(300);
    EXPECT_LT(glm::length(GetPlace()), 1);
    EXPECT_FALSE(marker.StartMove);
}

// A number without a point ends the walk with a logged message, which says that the map doesn't
// contain this node Id. An empty way ends silently. The marker stays where it is in both cases.
TEST_F(SecretMap, ABadWayEndsTheWalk)
{
    for (const std::vector<int>& way : {std::vector<int>{}, {3}, {-1}})
    {
        marker.wayIndex = way;
        marker.StartMove = true;
        Step(2);
        EXPECT_EQ(GetPlace(), Vector2(0));
        EXPECT_EQ(HasLogged("地图上不包含此节点Id"), !way.empty());
    }
    marker.wayIndex = {1};
    marker.StartMove = true;
    Step(10);
    map.SetActive(false); // in the middle of its way
    Step(2);
    map.SetActive(true);
    // Hiding the map interrupts the walk, and a new StartMove has to bring the marker to its point
    // all the same. The whole way is about 1118 units, or 56 steps.
    marker.StartMove = true;
    Step(100);
    EXPECT_NEAR(GetPlace().y, 1000, 1);
}

TEST_F(SecretMap, PointsKeepTheirNumbersInOrder)
{
    manager.RemoveAtIndex(0);
    // Two points are left after the first removal, so -1 and 2 lie outside the list and remove
    // nothing.
    manager.RemoveAtIndex(-1);
    manager.RemoveAtIndex(2);
    ASSERT_EQ(manager.PointList.size(), 2u);
    EXPECT_EQ(manager.PointList[0]->Id, 1);
    EXPECT_EQ(manager.PointList[1]->Id, 2);
    EXPECT_EQ(manager.PointList[0]->GetTypeString(), "");
    using enum SecretMissionMapPointType;
    for (const auto& [type, name] : {std::pair(kBigPoint, "BigPoint"),
                                     {kWayPoint, "WayPoint"},
                                     {kMonster, "MonsterPoint"},
                                     {kItem, "ItemPoint"},
                                     {kBron, "BronPoint"},
                                     {kBoss, "BossPoint"}})
    {
        // The name follows Type at the time of the call; nothing has to be refreshed.
        manager.PointList[0]->Type = type;
        EXPECT_EQ(manager.PointList[0]->GetTypeString(), name);
    }
}

TEST_F(SecretMap, WaysAppearFromWhereSomebodyFought)
{
    std::vector<SecretNodeBehaviour*> nodes;
    SecretNodeManagerBehaviour& places = map.Add<SecretNodeManagerBehaviour>();
    for (const auto& [place, type] : {std::pair(Vector2(0, 0), SecretNodeTypes::StartPoint),
                                      {Vector2(30, 40), SecretNodeTypes::NormalMonster},
                                      {Vector2(90, 40), SecretNodeTypes::FinalBoss}})
    {
        Node& node = parts.AddSprite("normal", place, 10, 10, &map).GetNode();
        parts.AddNode("Label", {0, 0}, &node).Add<Label>().GetNode().SetActive(false);
        parts.AddNode("Name", {0, 0}, &node).SetActive(false);
        nodes.push_back(&node.Add<SecretNodeBehaviour>());
        nodes.back()->NodeType = type;
        nodes.back()->IsStartPoint = type == SecretNodeTypes::StartPoint;
        places.NodeList.emplace_back(node);
    }
    std::vector<Sprite*> lines;
    for (const size_t i : {0u, 1u})
    {
        lines.push_back(&parts.AddSprite("line_1", {0, 0}, 1, 5, &map));
        auto& line = lines.back()->GetNode().Add<SecretLineBehaviour>();
        line.Point1 = nodes[i]->GetNode();
        line.Point2 = nodes[i + 1]->GetNode();
        // Link stretches the sprite between its two points: from (0, 0) to (30, 40) that is
        // sqrt(900 + 1600) = 50.
        line.Link();
    }
    EXPECT_EQ(lines[0]->GetWidth(), 50);
    places.StartBattle();
    // Writes the chain as node, line, node, line, node: "+++--" means that the first two nodes and
    // the line between them are visible.
    const auto shown = [&]
    {
        std::string all;
        for (const Node* node : {&nodes[0]->GetNode(), &lines[0]->GetNode(), &nodes[1]->GetNode(),
                                 &lines[1]->GetNode(), &nodes[2]->GetNode()})
        {
            all += node->IsActive() ? '+' : '-';
        }
        return all;
    };
    EXPECT_EQ(shown(), "+----");
    nodes[0]->SetState_P1();
    EXPECT_EQ(shown(), "+++--");
    EXPECT_EQ(lines[0]->GetSpriteName(), "line_1");
    EXPECT_EQ(nodes[0]->GetNode().FindChild("Label")->Get<Label>()->GetText(), "0:01");
    // The middle node uncovers the rest of the chain, and the line that led to it changes its
    // picture.
    nodes[1]->SetState_P2();
    EXPECT_EQ(shown(), "+++++");
    EXPECT_EQ(lines[0]->GetSpriteName(), "line_2");
    nodes[2]->SetState_P1();
    EXPECT_TRUE(nodes[2]->IsDead);
    EXPECT_EQ(nodes[2]->NodeType, SecretNodeTypes::FinalBoss);
    EXPECT_EQ(nodes[2]->Get<Sprite>()->GetSpriteName(), "normal");
    EXPECT_EQ(nodes[1]->Get<Sprite>()->GetSpriteName(), "matePoint");

    places.StartBattle();
    // Types and pictures are as they were at first, but what was uncovered stays visible.
    places.ResetState();
    EXPECT_EQ(shown(), "+++++");
    EXPECT_EQ(nodes[0]->NodeType, SecretNodeTypes::StartPoint);
    EXPECT_EQ(nodes[1]->NodeType, SecretNodeTypes::NormalMonster);
    EXPECT_EQ(nodes[1]->Get<Sprite>()->GetSpriteName(), "normal");
    nodes[0]->ShowNextNode();
    EXPECT_EQ(lines[0]->GetSpriteName(), "line_1");

    const auto hasName = [](const SecretNodeBehaviour* node)
    { return node->GetNode().FindChild("Name")->IsActive(); };
    for (SecretNodeBehaviour* node : nodes)
    {
        node->SetNameDisplay(true);
    }
    EXPECT_TRUE(hasName(nodes[0]) && hasName(nodes[1]));
    EXPECT_FALSE(hasName(nodes[2])) << "whoever waits at the end has no name";
    nodes[1]->SetNameDisplay(false);
    EXPECT_FALSE(hasName(nodes[1]));

    lines[1]->Get<SecretLineBehaviour>()->Point1 = nodes[0]->GetNode(); // no longer at the middle
    // lines[1] now joins the first node and the last, so lines[0] alone touches the middle one.
    // The lists have to be built anew, not added to.
    places.RefreshLineReference();
    EXPECT_EQ(nodes[1]->ReferenceLines.size(), 1u);
    EXPECT_EQ(nodes[2]->ReferenceLines.size(), 1u);
}

TEST_F(SecretMap, APatrolGoesRoundOnItsRing)
{
    auto& patrol = map.Add<SecretPatrolBehaviour>();
    patrol.Route = Node::Create("route", &map);
    patrol.Route->SetLocalPosition({10, 20, 0});
    patrol.Patrol = Node::Create("guard", &map);
    const auto place = [&] { return Vector2(patrol.Patrol->GetLocalPosition()); };
    Step();
    // The way is an oval around (10, 20), 97.5 wide to each side: 10 + 97.5 = 107.5.
    EXPECT_EQ(place(), Vector2(107.5f, 20));
    // 150 steps of 0.1 seconds are 15 seconds, so a round takes a minute. Below the middle the
    // oval reaches 197.5: 20 - 197.5 = -177.5.
    Step(150, 0.1f); // a quarter, clockwise
    EXPECT_LT(glm::length(place() - Vector2(10, -177.5f)), 1);
    auto& ring = patrol.Route->Add<MeshRenderer>();
    // The mesh goes into the renderer on Route, which has to be there first. Its outer edge lies
    // at 100, 2.5 outside the line he walks on.
    patrol.CreateRoute();
    ASSERT_TRUE(ring.GetMesh());
    float farthest = 0;
    for (const Vector3& corner : ring.GetMesh()->GetVertices())
    {
        farthest = std::max(farthest, std::abs(corner.x));
    }
    EXPECT_NEAR(farthest, 100, 0.1f) << "as wide as his way";
    // Progress is a share of the round: half of it leads to the opposite side, 10 - 97.5 = -87.5.
    patrol.Progress = 0.5f;
    patrol.SetPatrolPos();
    EXPECT_LT(glm::length(place() - Vector2(-87.5f, 20)), 0.1f);
}

TEST(CircleMeshCreator, MakesARingOnceForEachShape)
{
    CircleMeshCreator creator;
    const auto ring = creator.CreateMesh(200, 100, 100, 360, 5);
    // 100 segments have 101 borders with two corners each, which makes 202. A segment is two
    // triangles, so there are 100 * 2 * 3 = 600 indices.
    EXPECT_EQ(ring->GetVertices().size(), 202u);
    EXPECT_EQ(ring->GetTriangles().size(), 600u);
    EXPECT_LT(Distance(ring->GetVertices()[0], {-100, 0, 0}), 0.01f);
    // A difference of 0.0005 still counts as the same shape and gives the same mesh back; another
    // angle gets its own.
    EXPECT_EQ(creator.CreateMesh(200.0005f, 100, 100, 360, 5), ring);
    EXPECT_NE(creator.CreateMesh(200, 100, 100, 180, 5), ring);
    // 0 segments are raised to one, whose two borders have 4 corners.
    EXPECT_EQ(creator.CreateMesh(200, 0, 100, 180, 5)->GetVertices().size(), 4u);
}

} // namespace MapsTest
