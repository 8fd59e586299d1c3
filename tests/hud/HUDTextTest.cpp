/*
 * Checks the numbers that float up from fighters: which are visible, how their labels are reused,
 * and where they are placed. The fixture adds a number, runs a frame and reads the labels under
 * its node. The tests about placing also need an open display and a panel node in
 * Services::scenePanels. Both are shared by the whole program, so these tests clear them again at
 * their end.
 */
#include "client/hud/HUDText.h"
#include "client/base/Services.h"
#include "engine/graphics/Display.h"
#include "tests/support/SteppedWorld.h"

namespace HUDTextTest
{

using namespace Engine;

class HUDNumbers : public Testing::SteppedWorld
{
protected:
    // The frame after Add matters, because the labels are read as they are after an update.
    void Show(const std::string& number)
    {
        texts.Add(number, {1, 1, 1, 1});
        Step();
    }
    /// From the oldest to the newest, as they lie over each other.
    std::vector<std::string> GetSeen() const
    {
        // The map sorts by depth, which gives the order of age. Two labels of equal depth would
        // merge into one entry, so the lists below also show that depths differ.
        std::map<int, std::string> seen;
        for (const Label* label : place.GetAllInChildren<Label>())
        {
            // A label that waits to be used again still exists as a child, so it is left out by
            // being off, shrunk to nothing or transparent.
            if (label->IsOn() && label->GetNode().GetScale().x > 0 && label->GetFinalAlpha() > 0)
            {
                seen[label->GetDepth()] = label->GetText();
            }
        }
        std::vector<std::string> list;
        for (const auto& [depth, text] : seen)
        {
            list.push_back(text);
        }
        return list;
    }

    // Must stay above texts, which is created on this node during initialisation.
    Node& place = Node::Create("numbers");
    Client::HUDText& texts = place.Add<Client::HUDText>();
};

TEST_F(HUDNumbers, AreSeenForAWhileAndTheirLabelsServeAgain)
{
    using List = std::vector<std::string>;
    Show("12");
    EXPECT_EQ(GetSeen(), List{"12"});
    Show("12"); // the same blow, told twice
    EXPECT_EQ(GetSeen(), List{"12"});
    Show("7");
    Show("340");
    Show("5");
    // The 12 has gone although its time was not up: the newer three have pushed it out.
    EXPECT_EQ(GetSeen(), (List{"7", "340", "5"}));
    Step(200);
    EXPECT_EQ(GetSeen(), List());

    const size_t labels = place.GetChildCount();
    Show("81");
    Show("9");
    EXPECT_EQ(GetSeen(), (List{"81", "9"}));
    // Two more numbers added no child, so they took labels that had finished.
    EXPECT_EQ(place.GetChildCount(), labels);
}

/// Three fighters in one spot, each hit by three blows within a moment.
TEST_F(HUDNumbers, StandApartFromThoseOfOthers)
{
    ASSERT_TRUE(Display::OpenHeadless(64, 36)); // where nobody sees them they needn't
    Node& panels = Node::Create("panels");
    Client::Services::scenePanels = &panels;
    std::vector<Client::HUDText*> fighters;
    for (int i = 0; i < 3; ++i)
    {
        fighters.push_back(&Node::Create("fighter", &panels).Add<Client::HUDText>());
        // 20 units apart is closer than the numbers are wide, so they would cover each other if
        // nothing moved them.
        fighters.back()->GetNode().SetLocalPosition({i * 20.0f, 0, 0});
        fighters.back()->Evasion = 130;
        fighters.back()->Space = 0;
    }
    // Counts the pairs of visible labels whose boxes overlap. Boxes that merely touch do not
    // count, as the comparisons are strict.
    const auto countCovered = [&]
    {
        std::vector<Rect> boxes;
        for (const Label* label : panels.GetAllInChildren<Label>())
        {
            if (label->IsOn())
            {
                const Vector3 middle = label->GetNode().GetPosition();
                const Vector2 size =
                    Vector2(label->GetWidth(), label->GetHeight()) * label->GetNode().GetScale().x;
                boxes.push_back({middle.x - size.x / 2, middle.y - size.y / 2, size.x, size.y});
            }
        }
        // Without this, labels that had vanished early would make the count of 0 meaningless.
        EXPECT_EQ(boxes.size(), 9u);
        int covered = 0;
        for (size_t i = 0; i < boxes.size(); ++i)
        {
            for (size_t k = 0; k < i; ++k)
            {
                const Rect &a = boxes[i], &b = boxes[k];
                covered += a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height &&
                           b.y < a.y + a.height;
            }
        }
        return covered;
    };
    for (int blow = 1; blow <= 3; ++blow)
    {
        for (size_t i = 0; i < fighters.size(); ++i)
        {
            // Gives 100, 101, 102, then 200 and so on. No number repeats, so none is dropped as a
            // blow told twice.
            fighters[i]->Add(std::to_string(blow * 100 + static_cast<int>(i)), {1, 1, 1, 1});
        }
        Step(3);
    }
    Step(15);
    EXPECT_EQ(countCovered(), 0);
    // Checked again later, since the labels go on moving after they have found a free place.
    Step(20);
    EXPECT_EQ(countCovered(), 0);
    Client::Services::scenePanels = nullptr;
    Display::Close();
}

/// They are hidden while the player chooses a target, and the fight goes on.
TEST_F(HUDNumbers, OfABlowThatFallsWhileTheyAreHiddenAreInTheirPlaceAfterwards)
{
    ASSERT_TRUE(Display::OpenHeadless(64, 36));
    Client::Services::scenePanels = &Node::Create("panels");
    place.SetParent(Client::Services::scenePanels.Get());
    // At scale 0 the label has no size or place on the screen to measure, yet the number must not
    // be pushed aside because of it.
    place.SetLocalScale(Vector3(0));
    texts.Evasion = 130;
    Show("12");
    place.SetLocalScale(Vector3(1));
    Step();
    ASSERT_EQ(GetSeen(), std::vector<std::string>{"12"});
    EXPECT_EQ(place.GetInChildren<Label>()->GetNode().GetPosition().x, 0);
    Client::Services::scenePanels = nullptr;
    Display::Close();
}

} // namespace HUDTextTest
