/*
 * Drives the game through logins, panels and fights on a headless display, and checks it by a
 * written course, by pictures, and by states for the names in told. Go is the motor: it steps the
 * game frame by frame and lets stage look at a fixed beat. Do tells what the player does and then
 * runs the script for it. Photograph draws and compares what is then seen.
 */
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/RenderSettings.h"
#include "tests/courses/StageWatch.h"
#include "tests/courses/StateWatch.h"
#include "tests/support/DeviceObjects.h"
#include "tests/support/KeptPictures.h"
#include "tests/support/StartedGame.h"

namespace
{

using Testing::Course;

/// The way through the game: what each place leaves behind, and what it looks like.
class CoursesOfPlaces : public Testing::StartedGame, public Testing::KeptPictures
{
protected:
    CoursesOfPlaces()
    {
        EXPECT_TRUE(Engine::Display::OpenHeadless(480, 270));
        Engine::RenderSettings::Reset();
        Engine::Camera::SetDrawingFrames(false);
    }
    ~CoursesOfPlaces() override
    {
        // The base class would let go of the world only after this body, with the display closed
        // already; so it goes first here.
        world.reset();
        Engine::Camera::SetDrawingFrames(true);
        Engine::RenderSettings::Reset();
        Engine::Display::Close();
    }

    void Go(double seconds)
    {
        // Fifty frames make a second, so Go(0.16) takes 8 steps. The count runs on from call to
        // call, and with it the beat of a look at every fifth frame.
        for (const int end = frame + static_cast<int>(seconds * 50); frame < end; ++frame)
        {
            if (frame % 5 == 0)
            {
                stage.Look(Now());
            }
            Step();
        }
    }
    void Do(const std::string& words, const std::string& script)
    {
        course.Tell("The player", Now(), words, "");
        Run(script);
    }
    void Show(const std::string& panel)
    {
        Do("opens " + panel, "UIManager.ShowUIPanel('" + panel + "', true, {})");
    }
    void Fight(int level)
    {
        Client::Services::battleManager->Seed = 7;
        Do(Engine::Concat("goes to fight ", level),
           Engine::Concat(
               "require('ui.Tales').isWanted = true; "
               "require('ui.Battle').Start(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(",
               level, "))"));
    }
    void Draw()
    {
        Engine::Camera::SetDrawingFrames(true);
        Go(0.04);
        Engine::Camera::SetDrawingFrames(false);
    }
    void Photograph(const std::string& name)
    {
        // Two frames are drawn, and the game moves on by them: a picture added or dropped shifts
        // all later times in the course.
        Draw();
        constexpr double tolerance = 1; // effects differ a little from driver to driver
        ExpectPicture("courses", name, tolerance);
        if (told.contains(name))
        {
            states.CompareStage("Drawn" + name);
        }
    }

    Testing::StateWatch states;
    const std::set<std::string> told{"Home", "Fight", "Boss", "Village", "Field"};
    Course course;
    // Built from course, so it has to stand below it: members are made in the order of their
    // declaration.
    Testing::StageWatch stage{course};
    int frame = 0;

private:
    std::string Now() const { return Course::Round(frame * 0.02, 2); }
};

TEST_F(CoursesOfPlaces, Places)
{
    Start(Course::Content);
    Photograph("Login");
    Do("enters", "require('ui.Login').Enter('Ann')");
    Go(6);
    Photograph("Home");
    Show("HeroDisplayPanel");
    Go(1);
    Photograph("Heroes");
    TapWord("Odrun");
    Go(2);
    Photograph("Hero");
    Do("goes home", "UIManager.ClearPanelStack() UIManager.CloseUIPanel(true, false)");
    Go(2);
    Photograph("HomeAgain");
    Fight(10003);
    Go(0.16);
    Photograph("Loading");
    Go(14);
    Photograph("Fight");
    Do("leaves", "require('ui.Battle').Leave()");
    Go(6);
    Photograph("Map");
    Fight(20501);
    Go(20);
    Photograph("Boss");
    Do("leaves", "require('ui.Battle').Leave()");
    Go(6);
    // Compared before the rounds below, so that what they tell stays out of the record.
    course.Compare("Places");

    // Whatever belongs to a place goes with it, on the graphics device too.
    std::vector<std::string> held;
    for (int round = 0; round < 2; ++round)
    {
        Fight(10003);
        Go(5);
        Draw();
        Do("leaves", "require('ui.Battle').Leave()");
        Go(3);
        Draw();
        held.push_back(Testing::CountOnDevice());
    }
    // Round against round, not against the time before: what the first fight loads and keeps for
    // good is in both counts, and only what piles up with each visit makes them differ.
    EXPECT_EQ(held[0], held[1]);
}

/// The sample game itself, with its own people.
TEST_F(CoursesOfPlaces, People)
{
    Start();
    Do("enters", "require('ui.Login').Enter('Ariane')");
    Go(4);
    Photograph("Village");
    Fight(10001);
    Go(6);
    Photograph("Field");
}

} // namespace
