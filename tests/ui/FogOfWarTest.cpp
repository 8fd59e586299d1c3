/*
 * Checks the fog of war on two levels. The FogComputation tests let Field turn rows of text into
 * resistance cells, run one look and turn the result back into text, with no scene and no manager.
 * The Fog tests build a FogOfWarManager over a map of 64 x 32 cells, place revealers and blockers
 * in the world, step frames and read the cells of faction 0. Much of what they touch is static in
 * FogOfWar, so the fixture resets it before and after each test, and the order of calls within a
 * test matters.
 */
#include "client/ui/maps/fog/FogOfWar.h"
#include "client/ui/maps/fog/FogOfWarController.h"
#include "client/ui/maps/fog/FogOfWarManager.h"
#include "client/ui/maps/fog/FogUnits.h"
#include "engine/core/Background.h"
#include "engine/device/Application.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/Texture2D.h"
#include "engine/physics/BoxCollider.h"
#include "engine/widgets/Sprite.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/StepUntil.h"
#include "tests/support/TemporaryFolder.h"

namespace FogOfWarTest
{

using namespace Client;
using namespace Engine;
using Lumoplay_FogOfWar::FogOfWarController;

/// A field of 15 x 15 cells as text, the upper row first: "#" is a wall.
class Field
{
public:
    // Text runs downwards while y grows upwards, so row 0 of 15 becomes y = 14 and a wall at
    // column 3 of it lands at index 3 + 14 * 15. The first row gives the width, so the rows must
    // be equally long and there must be at least one.
    explicit Field(const std::vector<std::string>& rows = std::vector<std::string>(15, std::string(15, ' ')))
    {
        turn.width = static_cast<int>(rows[0].size());
        turn.height = static_cast<int>(rows.size());
        resistance.assign(rows.size() * rows[0].size(), {0, 0, 0, 1});
        for (size_t row = 0; row < rows.size(); ++row)
        {
            for (size_t x = 0; x < rows[row].size(); ++x)
            {
                resistance[x + (rows.size() - 1 - row) * rows[0].size()].r = rows[row][x] == '#' ? 1 : 0;
            }
        }
    }
    /// "o": seen from the cell.
    std::vector<std::string> Look(int x, int y, float range, float upVision = 0)
    {
        // The computation gets a copy made at this moment, so changes made through At count from
        // the next look on. The cells it writes to start empty, so that nothing seen in an earlier
        // look is left in the answer.
        turn.resistance = std::make_shared<FogCells>(resistance);
        FogCells cells(resistance.size(), {0, 0, 0, 0});
        turn.LookAround(cells, {x, y, range, upVision});
        std::vector<std::string> rows(static_cast<size_t>(turn.height));
        for (size_t i = 0; i < cells.size(); ++i)
        {
            // Undoes the flip of the constructor: i / width is y, and y = 0 goes to the last row.
            // Cells come in rising x, so appending keeps the columns in order.
            rows[rows.size() - 1 - i / static_cast<size_t>(turn.width)] += cells[i].r == 1 ? 'o' : '.';
        }
        return rows;
    }
    // A reference into the vector without a check of the range. x must stay below the width, or
    // the neighbouring row is changed instead.
    Color& At(int x, int y) { return resistance[static_cast<size_t>(x + y * turn.width)]; }

    FogComputation turn;
    FogCells resistance;
};

TEST(FogComputation, SeesACircleOnOpenGround)
{
    Field field;
    const auto seen = field.Look(7, 7, 6);
    for (int y = 0; y < 15; ++y)
    {
        for (int x = 0; x < 15; ++x)
        {
            // The rim belongs to the circle: (13, 7) gives 36 and is seen, (12, 11) gives 25 + 16
            // = 41 and is not.
            const bool isNear = (x - 7) * (x - 7) + (y - 7) * (y - 7) <= 36;
            EXPECT_EQ(seen[static_cast<size_t>(14 - y)][static_cast<size_t>(x)], isNear ? 'o' : '.')
                << x << " " << y;
        }
    }
    // One step beyond each of the four edges. Nothing may be marked from there, not even by
    // wrapping round: (-1, 7) would be index 104, which is the cell (14, 6).
    for (const auto& [x, y] : {std::pair(-1, 7), {15, 7}, {7, -1}, {7, 15}})
    {
        EXPECT_THAT(field.Look(x, y, 6), testing::Each(std::string(15, '.')));
    }
}

TEST(FogComputation, AWallHidesWhatLiesBehindItAndOnlyThat)
{
    // The wall stands at y = 5, two cells above the viewer at (4, 3), who is in the sixth row of
    // the text. The rows behind it are dark in a widening wedge, three cells next to the wall and
    // seven at the upper edge.
    Field field({"         ", "         ", "         ", "   ###   ", "         ", "         ", "         ",
                 "         ", "         "});
    const std::vector<std::string> hidden{"o.......o", "oo.....oo", "ooo...ooo", "ooo...ooo", "ooooooooo",
                                          "ooooooooo", "ooooooooo", "ooooooooo", "ooooooooo"};
    EXPECT_EQ(field.Look(4, 3, 20), hidden);
    // Changes only whether the blocking cells themselves are marked. What lies behind them stays
    // as dark as before, which the next row of the text shows.
    field.turn.showsBlockers = true;
    EXPECT_EQ(field.Look(4, 3, 20)[3], "ooooooooo"); // the wall itself
    EXPECT_EQ(field.Look(4, 3, 20)[2], "ooo...ooo");

    // The rock is one cell to the left and two up. Its shadow keeps that slope: the cell at (-2,
    // +4) from the viewer is dark, then (-3, +5) and (-2, +5), while the row right behind the rock
    // is still seen.
    Field rock({"         ", "         ", "         ", "   #     ", "         ", "         ", "         ",
                "         ", "         "});
    const std::vector<std::string> shadow{"o..oooooo", "oo.oooooo", "ooooooooo", "ooo.ooooo", "ooooooooo",
                                          "ooooooooo", "ooooooooo", "ooooooooo", "ooooooooo"};
    EXPECT_EQ(rock.Look(4, 3, 20), shadow) << "a single rock";
}

TEST(FogComputation, HeightsAndZonesBlockTheSight)
{
    struct Case
    {
        Color start, cell;
        float upVision;
        bool isBlocked;
    };
    // In a cell r is a wall, g a height, b a blocker and a a zone. Height 2 is hidden from height
    // 0 with an upward sight of 1, but not with 2, and looking down is free. From zone 3 one sees
    // into zone 3 and into zone 1, but not into zone 2.
    for (const Case& given : {Case{{0, 0, 0, 1}, {0, 2, 0, 1}, 1, true},
                              {{0, 0, 0, 1}, {0, 2, 0, 1}, 2, false},
                              {{0, 2, 0, 1}, {0, 0, 0, 1}, 0, false},
                              {{0, 0, 0, 3}, {0, 0, 0, 1}, 0, false},
                              {{0, 0, 0, 3}, {0, 0, 0, 2}, 0, true},
                              {{0, 0, 0, 3}, {0, 0, 0, 3}, 0, false},
                              {{0, 0, 0, 1}, {0, 0, 1, 1}, 0, true}})
    {
        Field field;
        field.At(7, 7) = given.start;
        field.At(7, 8) = given.cell;
        EXPECT_EQ(field.Look(7, 7, 5, given.upVision)[14 - 8][7] == '.', given.isBlocked);
    }
}

TEST(FogComputation, WhatWasSeenStaysClear)
{
    // In a cell r is the state, 1 for seen now and 0.5 for seen before, and g is how far the mist
    // has lifted. At 0.1 seconds a frame the speeds 5 and 2 close 0.5 and 0.2 of the gap between g
    // and 1.
    FogComputation turn{.width = 3, .height = 1, .frameTime = 0.1f, .layers = {}};
    const auto cells = std::make_shared<FogCells>(3, Color{0, 0, 0, 0});
    turn.layers = {{cells, {{0, 0, 1, 0}}}};
    turn.Run(5, 2);
    EXPECT_EQ((*cells)[0], (Color{1, 1, 0, 0})); // where he stands
    // Fading comes before looking, so a cell that is seen for the first time still has g = 0. Only
    // the cell of the viewer is clear at once.
    EXPECT_EQ((*cells)[1], (Color{1, 0, 0, 0}));
    turn.Run(5, 2);
    EXPECT_EQ((*cells)[1], (Color{1, 0.5f, 0, 0}));
    turn.layers[0].looks.clear();
    turn.Run(5, 2);
    // The cell was still at state 1 when the run began, so g rises by half of the gap, from 0.5 to
    // 0.75, and only then is the cell a memory. The next run uses the slower speed: 0.75 + 0.2 *
    // 0.25 = 0.8.
    EXPECT_EQ((*cells)[1], (Color{0.5f, 0.75f, 0, 0}));
    turn.Run(5, 2);
    EXPECT_FLOAT_EQ((*cells)[1].g, 0.8f);
    EXPECT_EQ((*cells)[2], (Color{0, 0, 0, 0}));
}

class Fog : public Testing::SteppedWorld
{
protected:
    // The static state is emptied before the manager exists. Its node is made inactive and
    // switched on last, so that the size and the alignment are set before it starts.
    Fog()
    {
        Application::persistentFolder = folder.GetPath();
        FogOfWar::Factions.clear();
        FogOfWar::SetResistenceMapData({});
        FogOfWar::RevealFaction = 0;
        FogOfWar::mapCurrentWorldPos = Vector3(0);
        Node& root = Node::Create("camera_ui");
        root.SetLocalScale(Vector3(0.5f));
        Node& node = Node::Create("FogOfWarManager", nullptr, false);
        manager = &node.Add<FogOfWarManager>();
        manager->fogAlignment = FogAlignment::Vertical;
        manager->LevelWidth = 64;
        manager->LevelHeight = 32;
        node.SetActive(true);
    }
    ~Fog() override
    {
        // The world goes first, while the factions that its nodes may still be registered with are
        // there. The folder is destroyed only after this body, so the path is set back here.
        world.reset();
        FogOfWar::Factions.clear();
        Application::persistentFolder = "data";
    }
    /// The middle of a cell in the world: the map hangs below its place, to the right.
    static Vector3 PlaceOf(int x, int y)
    {
        // The factor 0.5 is the scale of "camera_ui". Cell (10, 20) lies at x = 10.5 / 64 *
        // 2221.5, about 364.5, and y = (20.5 / 32 - 1) * 1250, about -449.2. The half puts the
        // point into the middle, away from the edges where rounding could choose a neighbour.
        return {(static_cast<float>(x) + 0.5f) / 64 * 4443 * 0.5f,
                ((static_cast<float>(y) + 0.5f) / 32 - 1) * 2500 * 0.5f, 0};
    }
    /// Computed, and taken over.
    void Turn()
    {
        for (int i = 0; i < 3; ++i) // in the first frame it learns of those who see
        {
            Step();
            Background::Settle();
        }
    }
    static const Color& GetCell(int x, int y)
    {
        // Needs faction 0 and its map, so InitializeMaps or InitFogOfWarMap must have run.
        return FogOfWar::Factions[0]->FogOfWarMapData[static_cast<size_t>(x + y * 64)];
    }
    static float GetState(int x, int y) { return GetCell(x, y).r; }
    /// How far the mist has lifted there for the eye.
    static float GetShown(int x, int y) { return GetCell(x, y).g; }

    Testing::TemporaryFolder folder;
    FogOfWarManager* manager = nullptr;
};

TEST_F(Fog, ClearsRoundTheRevealer)
{
    auto& hero = Node::Create("hero").Add<Lumoplay_FogOfWar::FogOfWarRevealer>(); // before there is a map
    hero.GetNode().SetPosition(PlaceOf(10, 20));
    hero.VisionRange = 4;
    FogOfWarController::InitSelf();
    Turn();
    FogOfWarController::InitFogOfWarMap();
    Turn();
    EXPECT_EQ(GetState(10, 20), 1);
    // A range of 4 from column 10 reaches column 14 and ends before 15.
    EXPECT_EQ(GetState(14, 20), 1);
    EXPECT_EQ(GetState(15, 20), 0);
    EXPECT_TRUE(FogOfWar::IsPositionRevealedByFaction(PlaceOf(12, 20), 0));
    EXPECT_FALSE(FogOfWar::IsPositionRevealedByFaction(PlaceOf(20, 20), 0));
    EXPECT_FALSE(FogOfWar::IsPositionRevealedByFaction(PlaceOf(70, 20), 0));
    // The state runs ahead of the picture: the cell counts as revealed, but its mist starts to
    // lift with the next computation.
    EXPECT_EQ(GetShown(12, 20), 0);
    Turn();
    EXPECT_GT(GetShown(12, 20), 0) << "little by little";
    EXPECT_EQ(GetShown(20, 20), 0);
    EXPECT_FALSE(FogOfWar::IsPositionRevealedByFaction({}, 3));
    EXPECT_TRUE(HasLogged("[FoW] Tested faction 3does not exist!"));
    hero.GetNode().SetPosition(PlaceOf(30, 5));
    Turn();
    EXPECT_EQ(GetState(10, 20), 0.5f);
    EXPECT_EQ(GetState(30, 5), 1);
    FogOfWarController::InitFogOfWarMap(); // with a computation on its way; he sees again
    Turn();
    // The new map remembers nothing, so the place he left is 0 and not 0.5. A result of the
    // computation begun for the old map must not get in.
    EXPECT_EQ(GetState(10, 20), 0);
    EXPECT_EQ(GetState(30, 5), 1);
    hero.GetNode().Destroy();
    EXPECT_TRUE(FogOfWar::GetRevealers(0).empty());
}

TEST_F(Fog, BlockersOutsideOfTheGridBlockNobody)
{
    // Without threading a single Step is enough to see the result, and Background::Settle isn't
    // needed.
    manager->UseThreading = false;
    manager->InitializeMaps();
    EXPECT_TRUE(HasLogged("Resistence map not assigned! Use Fog manually."));
    // Only (3.5, 2) lies on the grid and falls into cell (3, 2), index 131. Column 64 is one past
    // the last, and 1e20 doesn't fit into an int, so the range has to be checked before the
    // conversion.
    for (const Vector3& cell :
         {Vector3(-1, 0, 0), Vector3(3.5f, 2, 0), Vector3(64, 31, 0), Vector3(1e20f, 0, 0)})
    {
        Node& blocker = Node::Create("blocker");
        blocker.SetPosition(cell);
        FogOfWar::RegisterVisionBlocker(&blocker);
    }
    Step();
    const FogCells& cells = FogOfWar::GetResistenceMapData();
    EXPECT_EQ(std::ranges::count(cells, 1.0f, &Color::b), 1);
    EXPECT_EQ(cells[3 + 2 * 64].b, 1);
    for (Node* blocker = Node::Find("blocker"); blocker != nullptr; blocker = Node::Find("blocker"))
    {
        // Blockers are registered by their address, so each is taken out before its node is
        // destroyed.
        FogOfWar::UnRegisterVisionBlocker(blocker);
        blocker->Destroy();
    }
    Step();
    EXPECT_EQ(std::ranges::count(FogOfWar::GetResistenceMapData(), 1.0f, &Color::b), 0);
}

TEST_F(Fog, FactionsKnowTheirOwn)
{
    manager->FactionCount = 1;
    manager->InitializeMaps();
    const auto stranger = std::make_shared<Revealer>(Revealer{6, 1, 0, {}});
    FogOfWar::RegisterRevealer(stranger);
    EXPECT_TRUE(
        HasLogged("[FoW] Could not Register Revealer Faction <1> because this Faction does not exist!"));
    FogOfWar::UnRegisterRevealer(stranger);
    EXPECT_TRUE(HasLogged("[FoW] Could not unregister Revealer, becasue Faction 1 does not exist"));
    // Taking away the only faction is refused, and its texture stays usable.
    manager->RemoveFaction(0);
    EXPECT_EQ(FogOfWar::Factions.size(), 1u);
    EXPECT_EQ(FogOfWar::Factions[0]->BluredRenderTexture->GetWidth(), 64);
    // Counts for textures made from now on: 64 cells * 2 = 128.
    manager->UpSample = 2;
    manager->AddFaction();
    EXPECT_EQ(FogOfWar::Factions[1]->BluredRenderTexture->GetWidth(), 128);
    manager->ShowFaction(1);
    manager->ShowFaction(2);
    EXPECT_EQ(FogOfWar::RevealFaction, 1);
    // Steps without settling, so a computation may still be running when its faction is removed.
    // The faction shown falls back to 0.
    Step(3);
    manager->RemoveFaction(1); // while it is computed
    EXPECT_EQ(FogOfWar::RevealFaction, 0);
    Turn();

    // An enemy is seen only where the player's own look.
    auto& enemy = Node::Create("enemy", nullptr, false);
    auto& unit = enemy.Add<ExampleUnitSprites>();
    unit.Faction = 1;
    unit.Image = enemy.Add<Sprite>();
    enemy.SetPosition(PlaceOf(5, 5));
    enemy.SetActive(true);
    Turn();
    EXPECT_FALSE(unit.Image->IsEnabled());
    auto& scout = Node::Create("scout").Add<Lumoplay_FogOfWar::FogOfWarRevealer>();
    scout.GetNode().SetPosition(PlaceOf(6, 5));
    Turn();
    EXPECT_TRUE(unit.Image->IsEnabled());
}

/// As their own turns do it, one look at a time.
TEST_F(Fog, ScriptsLookAroundThemselves)
{
    manager->InitializeMaps();
    FogCells ground(64 * 32, {0, 0, 0, 1});
    ground[12 + 20 * 64].r = 1; // a rock to the right
    FogOfWar::SetResistenceMapData(ground);
    // FI names the faction whose buffer the direct calls write to. The helpers below read that
    // buffer and not FogOfWarMapData, because no manager takes the result over here.
    FogOfWar::FI = 0;
    const auto isSeen = [](int x, int y)
    { return FogOfWar::Factions[0]->FogOfWarMapDataBuffer->at(static_cast<size_t>(x + y * 64)).r == 1; };
    const auto forget = [] {
        std::ranges::fill(*FogOfWar::Factions[0]->FogOfWarMapDataBuffer, Color{0, 0, 0, 0});
    };

    const Vector3 place = PlaceOf(10, 20);
    FogOfWar::CalculateFOV(place.x, place.y, 4, 0);
    EXPECT_EQ(FogOfWar::StartX, 10);
    EXPECT_EQ(FogOfWar::StartY, 20);
    // Column 11 lies before the rock and is seen, 13 lies behind it, and 5 is one cell out of
    // range.
    EXPECT_TRUE(isSeen(10, 20) && isSeen(6, 20) && isSeen(10, 24) && isSeen(11, 20));
    EXPECT_FALSE(isSeen(13, 20) || isSeen(5, 20));
    forget();
    // CastLight goes on from the StartX and StartY that CalculateFOV left behind. It lights one
    // eighth of the circle, so of three cells, each 3 steps away in another direction, exactly one
    // is seen.
    FogOfWar::CastLight(1, 1, 0, 1, 0, 0, 1, 0, 0);
    EXPECT_EQ(isSeen(10, 23) + isSeen(10, 17) + isSeen(7, 20), 1) << "one of the eight parts around";
    EXPECT_THROW(FogOfWar::CastLight(0, 1, 0, 1, 0, 0, 1, 0, 0), std::invalid_argument);
    EXPECT_THROW(FogOfWar::CastLight(1, 1, 0, 2, 0, 0, 1, 0, 0), std::invalid_argument);
    forget();
    FogOfWar::StartX = 64;
    FogOfWar::CastLight(1, 1, 0, 1, 0, 0, 1, 0, 0);
    EXPECT_TRUE(std::ranges::none_of(*FogOfWar::Factions[0]->FogOfWarMapDataBuffer, &Color::r));
    FogOfWar::FI = 9;
    FogOfWar::CalculateFOV(10, 20, 4, 0);
    FogOfWar::FI = 0;
    EXPECT_FALSE(isSeen(10, 20)) << "nobody's";

    EXPECT_TRUE(FogOfWar::IsBlocked(12 + 20 * 64, 10 + 20 * 64, 0));
    // IsBlocked judges only the cell itself and not the way to it: column 13 is free although the
    // rock hides it.
    EXPECT_FALSE(FogOfWar::IsBlocked(13 + 20 * 64, 10 + 20 * 64, 0));
    FogOfWar::CalculateFOV(10, 20, 4, 0);
    FogOfWar::MainThreadDeltaTime = 0.1f;
    FogOfWar::ResetFog(5, 2);
    EXPECT_FALSE(isSeen(10, 20));
}

/// From above, by what stands there.
TEST_F(Fog, HeightsOfTheGroundAreMeasured)
{
    manager->LevelWidth = 6;
    manager->LevelHeight = 4;
    // Heights are stored as a part of this range. The rock is 2 high with its middle at 1, so its
    // top is at 2 and gives 2 / 8 = 0.25. It fills just cell (2, 3), index 20.
    manager->StartEndHeight = {0, 8};
    manager->Resistence = MakeAsset<Texture2D>("ground", 6, 4);
    manager->InitializeMaps();
    Node& rock = Node::Create("rock");
    rock.SetPosition({2.5f, 1, 3.5f});
    rock.Add<BoxCollider>().size = {1, 2, 1};
    Step();
    manager->AnalyzeTerrain();
    const FogCells& cells = FogOfWar::GetResistenceMapData();
    ASSERT_EQ(cells.size(), 24u);
    EXPECT_FLOAT_EQ(cells[2 + 3 * 6].g, 0.25f);
    EXPECT_EQ(std::ranges::count(cells, 0.0f, &Color::g), 23);
    const auto picture = manager->GetResistenceMap();
    // Four bytes a pixel, with green second: 0.25 * 255 = 63.75, rounded to 64.
    EXPECT_EQ(picture->GetPixels()[(2 + 3 * 6) * 4 + 1], 64);
}

TEST_F(Fog, MapsAreKeptAsPictures)
{
    manager->FactionCount = 2;
    manager->InitializeMaps();
    manager->LoadFogMaps("cave");
    EXPECT_TRUE(HasLogged("[FoW] Directory does not exist!"));
    FogCells known(64 * 32, {0, 0, 0, 0});
    known[70] = {0.5f, 1, 0, 0};
    FogOfWar::SetFogMapData(1, known);
    manager->SaveFogMaps("cave");
    manager->InitializeMaps();
    // Makes sure that the maps were really emptied, or the loading below would prove nothing.
    EXPECT_NE(FogOfWar::GetFogMapData(1), known);
    manager->LoadFogMaps("cave");
    // The comparison is exact: the state 0.5 has to come back as 0.5, where a plain byte would
    // give 128 / 255, about 0.502.
    EXPECT_EQ(FogOfWar::GetFogMapData(1), known);
    manager->SaveFogMaps("../outside");
    EXPECT_FALSE(std::filesystem::exists(folder / "outside.png"));
}

} // namespace FogOfWarTest
