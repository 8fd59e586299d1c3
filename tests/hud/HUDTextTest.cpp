#include "client/hud/HUDText.h"
#include "tests/support/SteppedWorld.h"

namespace HUDTextTest
{

using namespace Engine;

class HUDNumbers : public Testing::SteppedWorld
{
protected:
    void Show(const std::string& number)
    {
        texts.Add(number, {1, 1, 1, 1});
        Step();
    }
    /// From the oldest to the newest, as they lie over each other.
    std::vector<std::string> GetSeen() const
    {
        std::map<int, std::string> seen;
        for (const Label* label : place.GetAllInChildren<Label>())
        {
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
    EXPECT_EQ(GetSeen(), (List{"7", "340", "5"}));
    Step(200);
    EXPECT_EQ(GetSeen(), List());

    const size_t labels = place.GetChildCount();
    Show("81");
    Show("9");
    EXPECT_EQ(GetSeen(), (List{"81", "9"}));
    EXPECT_EQ(place.GetChildCount(), labels);
}

} // namespace HUDTextTest
