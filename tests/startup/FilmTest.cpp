/*
 * Runs a Film around stepped frames and checks which frames the cameras draw and which picture
 * files remain. Shoot is the common path: BeforeFrame switches drawing on or off, Step runs the
 * frame, AfterFrame may write a numbered picture and End writes the last one. The drawing switch
 * is static in Camera and so outlives both a Film and a test.
 */
#include "client/startup/Film.h"
#include "client/startup/Options.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Display.h"
#include "engine/io/Files.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Gui.h"
#include "tests/support/DrawnWorld.h"
#include "tests/support/TemporaryFolder.h"

namespace
{

using Engine::Camera;

class FilmTest : public Testing::DrawnWorld
{
protected:
    ~FilmTest() override { Camera::SetDrawingFrames(true); }

    /// The frames that are drawn, and the pictures of them.
    std::pair<std::string, std::vector<std::string>> Shoot(const Client::Options& options, int frames)
    {
        // A new Film for each call, but the same folder: files of an earlier call would be listed
        // again in names.
        const Client::Film film(options);
        std::string drawn;
        for (int frame = 1; frame <= frames; ++frame)
        {
            film.BeforeFrame(frame);
            drawn += Camera::IsDrawingFrames() ? '+' : '-';
            Step();
            EXPECT_TRUE(film.AfterFrame(frame));
        }
        EXPECT_TRUE(film.End());
        std::vector<std::string> names;
        for (const auto& file : Engine::Files::FilesIn(folder.GetPath()))
        {
            names.push_back(file.filename());
        }
        return {drawn, names};
    }

    Testing::TemporaryFolder folder;
};

TEST_F(FilmTest, OnlyWhatIsSeenIsDrawn)
{
    using testing::ElementsAre;
    Client::Options options{.frames = 8};
    EXPECT_THAT(Shoot(options, 8), testing::Pair("-----+++", ElementsAre())) << "for whoever asks at the end";
    // Three frames up to a picture are drawn: 3 to 5, then 8 to 10. Frames 11 and 12 are not, yet
    // End still leaves shot.png.
    options = {.picture = folder / "shot.png", .every = 5};
    EXPECT_THAT(Shoot(options, 12),
                testing::Pair("--+++--+++--", ElementsAre("shot-000005.png", "shot-000010.png", "shot.png")));
    options.isWindow = true;
    EXPECT_EQ(Shoot(options, 4).first, "++++");
    options.picture = folder / "no/such/file/shot.png";
    std::filesystem::create_directories(folder / "no");
    // A file stands where the path needs a folder, so both calls have to report failure.
    EXPECT_TRUE(Engine::Files::Write(folder / "no/such", "a file"));
    EXPECT_FALSE(Client::Film(options).End());
    EXPECT_FALSE(Client::Film(options).AfterFrame(5));
}

class Button : public Engine::Component
{
    void OnGui() override { Engine::Gui::Button({0, 0, 40, 40}, ""); }
};

/// Whoever ends a run before its last frame, by hand or from a script, gets the same picture.
TEST_F(FilmTest, TheLastPictureHasWhatLiesOverTheCameras)
{
    Engine::Node::Create("over all").Add<Button>();
    const Client::Options options{.picture = folder / "shot.png"};
    EXPECT_EQ(Shoot(options, 2).first, "--");
    const Engine::Color undrawn = PixelAt(20, 160);
    EXPECT_GT(undrawn.r, 0.2f);
    Camera::SetDrawingFrames(true);
    Step();
    EXPECT_EQ(PixelAt(20, 160).r, undrawn.r);
}

} // namespace
