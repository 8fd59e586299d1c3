#include "client/actors/Actor.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/FightSettings.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/SkillButton.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Input.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/Label.h"
#include "tests/courses/FightWatch.h"
#include "tests/courses/ScreenWatch.h"
#include "tests/support/StartedGame.h"

namespace
{

using Client::Services;
using Engine::Input;
using Testing::Course;
using Testing::ScreenWatch;

/// Fights of the tests' own content, from one seed, with a player who always does the same.
class Courses : public Testing::StartedGame
{
protected:
    /// What he does in a certain second, and how the course tells it.
    struct Deed
    {
        double time;
        std::string words;
        std::function<void()> act;
    };

    void Play(const std::string& name, int level, int seconds, std::vector<Deed> deeds = {},
              bool isAutomatic = false)
    {
        Start("tests/courses/content");
        Run("require('ui.Login').Enter('Ann')");
        ASSERT_TRUE(StepUntil([] { return Engine::Scenes::GetActiveName() == "MainScene"; }));
        Step(100);
        Services::battleManager->Seed = 7;
        Run(Engine::Concat(
            "require('ui.Battle').Start(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(", level,
            "))"));
        struct Curtain : Engine::Object
        {
            void Rise(Engine::Object*, TavNotification::TavEventArgs*) { isUp = true; }
            bool isUp = false;
        } curtain;
        TavNotification::NotificationCenter::GetInstance().AddEventHandler<&Curtain::Rise>(
            TavNotification::Events::CLOSE_LOADING_PANEL, curtain);
        for (int i = 0; i < 1000 && !curtain.isUp; ++i)
        {
            Step();
        }
        ASSERT_TRUE(curtain.isUp);
        Course course;
        Testing::FightWatch fight(course);
        ScreenWatch screen(course);
        for (int frame = 0; frame <= seconds * 50; ++frame)
        {
            const std::string time = Course::Round(frame * 0.02, 2);
            for (const Deed& deed : deeds)
            {
                if (std::lround(deed.time * 50) == frame)
                {
                    if (!deed.words.empty())
                    {
                        course.Tell("The player", time, deed.words, "");
                    }
                    deed.act();
                }
            }
            if (isAutomatic)
            {
                Services::battleManager->GetSettings().mode = TavGamePlay::OperationModes::Automatic;
            }
            const bool isMoment = frame % 150 == 0;
            fight.Look(time, isMoment);
            if (frame % ScreenWatch::Interval == 0)
            {
                screen.Look(time, isMoment);
            }
            Step();
        }
        course.Compare(name);
    }

    static Deed TapSkill(double time, int skillId)
    {
        return {time, Engine::Concat("taps the skill ", skillId),
                [skillId]
                {
                    const auto* const button = Client::BattleMainUI::current->GetSkillButtonById(skillId);
                    ASSERT_NE(button, nullptr) << skillId;
                    TapAt(Engine::InterfaceCamera::ToScreen(button->GetNode(), {0, 0}));
                }};
    }
    /// Wherever that stands on the screen.
    static Deed TapWord(double time, const std::string& word)
    {
        return {time, Engine::Concat("taps \"", word, "\""),
                [word]
                {
                    const auto labels = Engine::Node::FindComponents<Engine::Label>();
                    const auto found = std::ranges::find(labels, word, &Engine::Label::GetText);
                    ASSERT_NE(found, labels.end()) << word;
                    TapAt(Engine::InterfaceCamera::ToScreen((*found)->GetNode(), {0, 0}));
                }};
    }
    static Deed TapFighter(double time, int actorId)
    {
        return {time, Engine::Concat("taps fighter ", actorId),
                [actorId]
                {
                    const auto* const actor = Services::battle->fighters.Find(actorId);
                    ASSERT_NE(actor, nullptr) << actorId;
                    const Engine::Vector3 chest =
                        actor->GetNode().GetPosition() + Engine::Vector3(0, 1.2f, 0);
                    const Engine::Vector3 place = Services::mainCameraComponent->WorldToScreen(chest);
                    TapAt({place.x, place.y});
                }};
    }
    static void TapAt(Engine::Vector2 place)
    {
        Input::PressTouch(0, place);
        Input::ReleaseTouch(0, place);
    }
    /// A finger that goes to the side and stays there for a while.
    static void Drag(std::vector<Deed>& deeds, double time, float way, double seconds)
    {
        deeds.push_back({time, Engine::Concat("drags by ", way, " for ", seconds, " s"), [] {
                             Input::PressTouch(2, {300, 180});
                         }});
        for (int i = 1; i <= 10; ++i)
        {
            deeds.push_back({time + i * 0.02, "", [i, way] {
                                 Input::MoveTouch(2, {300 + way * static_cast<float>(i) / 10, 180});
                             }});
        }
        deeds.push_back({time + seconds, "lets go", [way] { Input::ReleaseTouch(2, {300 + way, 180}); }});
    }
};

TEST_F(Courses, Story)
{
    Play("Story", 10002, 66, {}, true);
}

TEST_F(Courses, Plots)
{
    Play("Plots", 10003, 50, {}, true);
}

TEST_F(Courses, Escort)
{
    Play("Escort", 10005, 50, {}, true);
}

TEST_F(Courses, Boss)
{
    std::vector<Deed> deeds{
        TapSkill(14, 1002),  TapSkill(14.2, 2002), TapSkill(14.4, 4002),
        TapSkill(15, 5002),  TapSkill(15.5, 5002), // sets it off
        TapSkill(16, 3002),  TapFighter(16.5, 1),  TapSkill(25, 5003),
        TapFighter(25.5, 6), TapSkill(27, 4003), // hers, who has fallen: she gets up again
        TapWord(28, "OK")};
    Drag(deeds, 17, -120, 2);
    Drag(deeds, 20, 120, 6);
    Play("Boss", 20501, 60, deeds);
}

TEST_F(Courses, Race)
{
    Play("Race", 21201, 50, {}, true);
}

TEST_F(Courses, HeroesAgainstHeroes)
{
    Play("HeroesAgainstHeroes", 20302, 25, {}, true);
}

TEST_F(Courses, Lesson)
{
    Play("Lesson", 20901, 40, {}, true);
}

TEST_F(Courses, Hostages)
{
    Play("Hostages", 10004, 40,
         {TapWord(9, "Auto"), TapWord(22, "x1"), TapWord(23, "x2"), TapWord(25, "Auto")});
}

TEST_F(Courses, Stair)
{
    Play("Stair", 20601, 30, {}, true);
}

} // namespace
