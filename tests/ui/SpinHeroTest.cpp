/*
 * Checks when a SpinHero becomes active and how a drag turns it. PerformsAs sets the hero's own id
 * and the id the panel shows, plays the show action, steps once and reports whether the node is
 * active. The outcome also depends on a flag in temporary disk data, stored under ShowTypeKey.
 */
#include "client/ui/widgets/SpinHero.h"
#include "client/base/DiskManager.h"
#include "client/records/StaticConfigManager.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "tests/support/PackedContent.h"
#include "tests/support/Tables.h"

namespace
{

using namespace Client;
using Engine::Node;

/// Number 1 has a performance that cannot be found, number 2 has none.
class SpinningHero : public Testing::PackedContent
{
protected:
    SpinningHero()
    {
        Pack();
        Testing::LoadTables(
            {{"hero_character", R"([{"id": 1, "showActionPath": "Skills/Gone.prefab"}, {"id": 2}])"}});
        StaticConfigManager::GetInstance().InitConfigData();
        hero.PanelName = "HeroDisplayPanel";
        hero.ShowTypeKey = "standsAtOnce";
        hero.InitData();
    }
    ~SpinningHero() override
    {
        // The asset list and the disk data outlive the fixture, so both are cleared for the next
        // test.
        UIManager::state.UIDynamicAssets.erase("HeroDisplayPanel");
        DiskManager::WriteTempDataToDisk("0", {});
    }

    bool PerformsAs(int character, int shown)
    {
        hero.InitData();
        hero.CurrHeroId = character;
        hero.CurrShowHeroId = shown;
        hero.PlayShowAction();
        Step();
        return hero.GetNode().IsActive();
    }

    SpinHero& hero = Node::Create("hero").Add<SpinHero>();
};

TEST_F(SpinningHero, OnlyWhomThePanelShowsComesToPerform)
{
    EXPECT_FALSE(PerformsAs(2, 2));
    EXPECT_FALSE(PerformsAs(1, 2)); // loads, and waits
    // A performance that cannot be found does not keep the hero hidden once the ids match.
    EXPECT_TRUE(PerformsAs(1, 1));
    EXPECT_EQ(UIManager::state.UIDynamicAssets["HeroDisplayPanel"].size(), 1u); // however often he comes

    DiskManager::WriteTempDataToDisk("0", Engine::Json::Object({{"standsAtOnce", true}}));
    // With the flag set, hero 2 appears although he has no performance.
    EXPECT_TRUE(PerformsAs(2, 2));
}

TEST_F(SpinningHero, AFingerTurnsHimAndHisStage)
{
    Node& stage = Node::Create("stage");
    hero.Stage = &stage;
    hero.OnDrag({10, 4});
    for (const Node* node : {&hero.GetNode(), &stage})
    {
        const Engine::Vector3 forward = node->GetLocalRotation() * Engine::Vector3(0, 0, 1);
        // A drag of 10 sideways turns both nodes by -5 degrees, half a degree per unit, so
        // forward.x is about -0.087. The vertical 4 has no effect, which is why forward.y stays
        // exactly 0.
        EXPECT_NEAR(forward.x, std::sin(-5 * Engine::Radians), 1e-5f);
        EXPECT_EQ(forward.y, 0);
    }
}

} // namespace
