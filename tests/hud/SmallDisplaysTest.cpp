/*
 * Checks four small displays by building their nodes by hand, feeding them and reading back
 * labels, places and sprite names. Buff icons and chat bubbles are called directly, without
 * running a frame. The boss's timer needs the battle to run, as it counts down while Fight passes
 * the time. The result screen is filled from a real hero and from the records, so its expected
 * numbers are taken from there too.
 */
#include "client/actors/mind/ClientActor.h"
#include "client/base/Services.h"
#include "client/heroes/Hero.h"
#include "client/hud/BossSkillsTimer.h"
#include "client/hud/BuffIconSlots.h"
#include "client/hud/ChatBubble.h"
#include "client/hud/EndBattleHeroInfo.h"
#include "client/records/HeroRecords.h"
#include "client/records/StaticConfigManager.h"
#include "engine/scene/Node.h"
#include "engine/widgets/ColorTween.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Picture.h"
#include "engine/widgets/ProgressBar.h"
#include "engine/widgets/Sprite.h"
#include "tests/support/Battlefield.h"
#include "tests/support/InterfaceParts.h"

#include <gmock/gmock.h>

namespace
{

using Client::BuffIconSlots;
using Engine::Node;
using testing::ElementsAre;

class SmallDisplays : public Testing::Battlefield
{
};

/// A place that somebody leaves is the next one's.
TEST_F(SmallDisplays, BuffsShareTheirPlacesInTheOrderOfTheirComing)
{
    Node& grid = Node::Create("grid");
    for (int i = 0; i < 3; ++i)
    {
        // The slots look up the children Picture and Count, so both must exist before Init.
        Node& place = Node::Create("place", &grid);
        Node::Create("Picture", &place).Add<Engine::Picture>();
        Node::Create("Count", &place).Add<Engine::Label>();
    }
    const auto read = [&grid] // counts by the names that the grid goes by
    {
        // The map sorts by node name, as the grid does. Reading the children in their own order
        // would miss a place that was renamed to move it.
        std::map<std::string, std::string> shown;
        for (const Node* place : grid.GetChildren())
        {
            if (place->IsActive())
            {
                shown[place->GetName()] = place->FindChild("Count")->Get<Engine::Label>()->GetText();
            }
        }
        std::vector<std::string> counts;
        for (const auto& [name, count] : shown)
        {
            counts.push_back(count);
        }
        return counts;
    };
    const std::string icon = "Png/Buffs/Stun.png";
    BuffIconSlots slots;
    slots.Init(grid, BuffIconSlots::Order::OldestFirst);
    for (const int key : {1, 2, 3, 4}) // the fourth finds no place
    {
        // The key doubles as the count, which lets the labels tell which buff sits where.
        slots.Show(key, icon, key);
    }
    EXPECT_THAT(read(), ElementsAre("1", "2", "3"));
    slots.Remove(2);
    // Takes the place that 2 left but stands last, because order follows arrival. Buff 4 was not
    // kept waiting, or it would have come first.
    slots.Show(5, icon, 5);
    // A key already shown keeps its position and just gets the new count.
    slots.Show(1, icon, 7); // more layers
    EXPECT_THAT(read(), ElementsAre("7", "3", "5"));
    slots.Clear();
    EXPECT_THAT(read(), ElementsAre());
    // The same grid can be set up again after Clear, here with the order turned round.
    slots.Init(grid, BuffIconSlots::Order::NewestFirst);
    slots.Show(1, icon, 1);
    slots.Show(2, icon, 2);
    EXPECT_THAT(read(), ElementsAre("2", "1"));
}

/// Whoever speaks may stand at the edge of the screen, or beyond it.
TEST_F(SmallDisplays, ABubbleIsReadWholeWhereverItsSpeakerStands)
{
    Testing::InterfaceParts parts; // from -240 to 240, and from -135 to 135
    Client::Services::uiRoot = parts.root.Get<Engine::InterfaceRoot>();
    Client::Services::uiCamera = parts.AddNode("camera", {0, 0});
    // The main camera stands somewhere else, so a result that depended on it would not match the
    // places below.
    Client::Services::mainCamera = parts.AddNode("elsewhere", {99, 99});
    auto& background = parts.AddSprite("bubble", {0, 0}, 100, 40);
    const Client::ChatBubble bubble{&background.GetNode(), &background};
    using Engine::Vector3;
    // Half of the bubble's 100 by 40 must fit inside the edges: x stops at 240 - 50 = 190 and y at
    // 135 - 20 = 115. The second speaker is beyond two edges at once, and the third is left where
    // it stands.
    for (const auto& [speaker, shown] : {std::pair(Vector3(230, -20, 0), Vector3(190, -20, 0)),
                                         {Vector3(-400, 130, 0), Vector3(-190, 115, 0)},
                                         {Vector3(10, -20, 0), Vector3(10, -20, 0)}})
    {
        background.GetNode().SetLocalPosition(speaker);
        bubble.KeepInScreen();
        EXPECT_LT(glm::distance(background.GetNode().GetLocalPosition(), shown), 0.1f) << speaker.x;
    }
}

TEST_F(SmallDisplays, ABossesNextSkillSlidesAlongItsBarToTheEnd)
{
    Node& bar = Node::Create("bar");
    bar.Add<Engine::Sprite>().SetSize(220, 20);
    Node& node = Node::Create("timer", &bar);
    node.Add<Engine::Sprite>().SetSize(20, 20);
    Node& picture = Node::Create("Texture", &node);
    picture.Add<Engine::Picture>();
    const auto& blinking = picture.Add<Engine::ColorTween>();
    const auto& label = Node::Create("Label", &node).Add<Engine::Label>();
    auto& timer = node.Add<Client::BossSkillsTimer>();
    // Icon and time are set before the first frame, in which the timer starts to use them.
    timer.Icon = "Png/Buffs/Stun.png";
    timer.UseTime = 20;
    Step();
    EXPECT_FLOAT_EQ(timer.GetPlace(10), 110); // the middle
    // The middle of the icon, 20 wide, travels the 220 - 20 = 200 units that keep it within the
    // bar. 5 of 20 seconds give 10 + 200 * 5 / 20 = 60, and 0 gives 10, where its edge meets the
    // bar's.
    EXPECT_FLOAT_EQ(timer.GetPlace(5), 60);
    EXPECT_FLOAT_EQ(timer.GetPlace(0), 10);
    for (int i = 0; i < 2; ++i)
    {
        // 15 of 20 seconds leave 5 and no blinking. After 3 more it blinks with 2 left, and the
        // last 3 go past the end, where the timer hides its own node.
        Fight(15);
        EXPECT_EQ(label.GetText(), "5");
        EXPECT_FALSE(blinking.IsEnabled());
        Fight(3);
        EXPECT_TRUE(blinking.IsEnabled());
        Fight(3);
        EXPECT_FALSE(node.IsActive());
        node.SetActive(true); // he has cast it
        // Activating the node does not restart the time by itself. The second round shows that
        // blinking and label begin afresh too.
        timer.ResetData();
    }
}

TEST_F(SmallDisplays, AResultNamesHeroesOfAnyGradeAndPrizesThatThisBuildLacks)
{
    // Looking up the unknown prize at the end logs this error, which would otherwise count against
    // the test. It must be announced beforehand.
    ExpectErrors({"no id 999999"});
    auto& hero = Node::Create("hero").Add<Client::EndBattleHeroInfo>();
    hero.QualityBg = &Node::Create("frame").Add<Engine::Sprite>();
    hero.HeroIcon = &Node::Create("icon").Add<Engine::Picture>();
    hero.XpBar = &Node::Create("bar").Add<Engine::ProgressBar>();
    hero.LevelLabel = &Node::Create("level").Add<Engine::Label>();
    hero.ExpLabel = &Node::Create("experience").Add<Engine::Label>();
    Client::Hero& knight = *Add(1000201, Side::Player, {0, 0, 0}).Hero;
    // Grade 14 has no frame of its own and gets the orange one, like grade 5.
    for (const auto& [quality, frame] : {std::pair(0, "white"), {2, "green"}, {5, "orange"}, {14, "orange"}})
    {
        knight.Quality = quality;
        hero.InitInfo(knight, 70);
        EXPECT_EQ(hero.QualityBg->GetSpriteName(), frame) << quality;
        EXPECT_EQ(hero.ExpLabel->GetText(), "EXP+70");
    }
    knight.Level = 3;
    const int needed = Client::StaticConfigManager::GetInstance().GetHeroLevelItemByItemID(3)->XpValue.at(0);
    // Half of what level 3 needs should fill half the bar. The tolerance covers the half point
    // lost when needed is odd.
    knight.XP = needed / 2;
    hero.InitInfo(knight, 70);
    EXPECT_EQ(hero.LevelLabel->GetText(), "3");
    EXPECT_NEAR(hero.XpBar->GetValue(), 0.5f, 0.01f);
    auto& prize = Node::Create("prize").Add<Client::EndBattleItemInfo>();
    prize.CountLabel = &Node::Create("count").Add<Engine::Label>();
    prize.InitInfo(999999, 3);
    // The count is still written, although nothing is known about the item.
    EXPECT_EQ(prize.CountLabel->GetText(), "3");
}

} // namespace
