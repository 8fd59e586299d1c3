/*
 * Checks texts and buttons that are drawn anew by OnGui, by counting red pixels and clicks, and
 * compares the frame rate display with a stored picture. Places given to Gui count from the upper
 * left, but touches and the rows of a frame from the lower left.
 */
#include "engine/widgets/Gui.h"
#include "client/services/ShowFPS.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/input/Input.h"
#include "tests/support/Content.h"
#include "tests/support/DrawnWorld.h"

using namespace Engine;

namespace
{

class Overlay : public Component
{
public:
    int clicks = 0;

private:
    void OnGui() override
    {
        Gui::Label({10, 20, 100, 100}, "HHHH\nHH", {30, {1, 0, 0, 1}});
        Gui::Label({200, 20, 100, 45}, "HHHH\nHH", {30, {1, 0, 0, 1}}); // room for one line
        clicks += Gui::Button({200, 100, 100, 40}, "Press") ? 1 : 0;
    }
};

class GuiTest : public Testing::DrawnWorld
{
protected:
    /// How many pixels of that place are red.
    static int CountRed(const Rect& place)
    {
        const auto frame = Display::GetTarget()->ReadBytes();
        int count = 0;
        for (int x = 0; x < static_cast<int>(place.width); ++x)
        {
            for (int y = 0; y < static_cast<int>(place.height); ++y)
            {
                // Turns a row counted from above into one counted from below, for a display 180
                // pixels high: 0 becomes 179.
                const int row = 179 - static_cast<int>(place.y) - y;
                const size_t pixel = (row * Display::GetWidth() + static_cast<int>(place.x) + x) * 4;
                count += frame.at(pixel) > 127 && frame.at(pixel + 1) < 77 ? 1 : 0;
            }
        }
        return count;
    }

    void Touch(Vector2 from, Vector2 to)
    {
        Input::PressTouch(0, from);
        Step(2);
        Input::ReleaseTouch(0, to);
        Step(2);
    }

    Testing::Content content;
    Overlay& panel = Node::Create("panel").Add<Overlay>();
};

TEST_F(GuiTest, DrawsTextsInPixelsFromTheUpperLeft)
{
    Step();
    EXPECT_GT(CountRed({10, 20, 50, 30}), 100);
    EXPECT_GT(CountRed({60, 20, 50, 30}), 50);
    EXPECT_GT(CountRed({10, 50, 50, 30}), 100);
    // The second line has only two letters, so nothing stands under the last two of the first.
    EXPECT_EQ(CountRed({60, 50, 50, 30}), 0);
    EXPECT_GT(CountRed({200, 20, 50, 30}), 100);
    // A height of 45 holds one line, and the second is left out.
    EXPECT_EQ(CountRed({200, 53, 100, 30}), 0);
    EXPECT_EQ(CountRed({0, 0, 160, 20}), 0);
    panel.SetEnabled(false);
    Step();
    EXPECT_EQ(CountRed({0, 0, 160, 100}), 0);
}

TEST_F(GuiTest, AButtonIsClickedOnceByATouchThatStaysOnIt)
{
    // The button reaches from 100 to 140 from above, which is 40 to 80 from below: 60 is on it and
    // 120 is not.
    const Vector2 on(250, 60); // touches count from the lower left
    const Vector2 off(250, 120);
    Step();
    Touch(on, on);
    EXPECT_EQ(panel.clicks, 1);
    Touch(on, off);
    Touch(off, on);
    EXPECT_EQ(panel.clicks, 1);
}

/// Also the player's number, for whoever reports what he sees.
TEST(FrameRate, StandsOnTheScreenOfWhoeverAsksForIt)
{
    struct Shown : Testing::DrawnWorld
    {
        void TestBody() override
        {
            auto& rate = Node::Create("rate").Add<Client::ShowFPS>();
            rate.SetEnabled(false);
            rate.SetEnabled(true); // counts no picture twice
            Step(60);
            ExpectPicture("widgets", "frameRate");
        }
        Testing::Content content;
    };
    // Called directly, so the world exists only within this test, and SetUp and TearDown aren't
    // run.
    Shown().TestBody();
}

} // namespace
