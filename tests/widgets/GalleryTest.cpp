/*
 * Loads the "Gallery" scene, compares it with a stored picture, and then works a toggle and a
 * slider by touch.
 */
#include "engine/input/Input.h"
#include "engine/widgets/Slider.h"
#include "engine/widgets/Toggle.h"
#include "tests/support/Content.h"
#include "tests/support/DrawnWorld.h"

namespace GalleryTest
{

using namespace Engine;

/// All widgets and a lit scene, as content holds them.
class Gallery : public Testing::DrawnWorld
{
protected:
    Gallery() : DrawnWorld(960, 540)
    {
        Scenes::Load("Gallery");
        Step(100); // the story is written
    }
    // Press, move and release each get a frame of their own, so that widgets meet them one after
    // another.
    void Touch(Vector2 from, Vector2 to)
    {
        Input::PressTouch(0, from);
        Step();
        Input::MoveTouch(0, to);
        Step();
        Input::ReleaseTouch(0, to);
        Step();
    }

    Testing::Content content;
};

TEST_F(Gallery, LooksAsItDidAndAnswersToFingers)
{
    EXPECT_THAT(log, testing::IsEmpty());
    ExpectPicture("widgets", "gallery");
    auto& effects = *Node::Find("controls/effects")->Get<Toggle>();
    auto& volume = *Node::Find("controls/volume")->Get<Slider>();
    EXPECT_FALSE(effects.GetValue());
    Touch({752, 372}, {752, 372});
    EXPECT_TRUE(effects.GetValue());
    // Drags the slider to the left; the value follows from where the finger ends.
    Touch({850, 343}, {780, 343});
    EXPECT_NEAR(volume.GetValue(), 0.25f, 0.05f);
}

} // namespace GalleryTest
