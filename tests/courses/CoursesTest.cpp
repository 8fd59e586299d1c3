/*
 * Plays fights and menus of the game frame by frame, with the player's deeds set for certain
 * seconds, and compares what was told with kept text. Enter brings the game home and fixes the
 * seed; Begin starts a level and waits for the curtain; Follow does the deeds, lets the watches
 * look and steps on, at 50 frames a second. The fixture's fields choose what is looked at, so a
 * test sets them before the call that reads them. In the later fixture the client decides nothing:
 * a served fight or written records are handed to it as messages.
 */
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/assets/AssetLoader.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattleReport.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/FightSettings.h"
#include "client/config/BinLoader.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/SkillButton.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/Player.h"
#include "client/records/LevelRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/serverbattle/ServerBattleManager.h"
#include "client/serverbattle/ServerBattleUDPClient.h"
#include "client/services/Audio.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/effects/SkillEffectManager.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Display.h"
#include "engine/input/Input.h"
#include "engine/io/Files.h"
#include "engine/widgets/InterfaceCamera.h"
#include "tests/courses/EventWatch.h"
#include "tests/courses/FightWatch.h"
#include "tests/courses/MotionWatch.h"
#include "tests/courses/ScreenParts.h"
#include "tests/courses/ScreenWatch.h"
#include "tests/courses/SoundWatch.h"
#include "tests/courses/StateWatch.h"
#include "tests/support/StartedGame.h"
#include "tools/server/ServedFight.h"

namespace
{

using Client::Services;
using Client::StaticConfigManager;
using Engine::Input;
using TavGamePlay::Actor;
using Testing::Course;
using Testing::ScreenWatch;

constexpr int Uid = 1001; // the player, where a server decides

/// Fights of the tests' own content, from one seed, with a player who always does the same.
class Courses : public Testing::StartedGame
{
protected:
    /// What he does in a certain second, and how the course tells it.
    struct Deed
    {
        // Seconds since Follow began, not since the level was started. Follow rounds it to a frame
        // of 0.02 s, so 14.1 is done in frame 705; a time behind the last frame is never reached.
        double time;
        // Left empty where the deed is to be done but not told, as for the single steps of a drag.
        std::string words;
        // Called when its second has come, long after the deed was made. What it needs of the
        // fight has to be looked up inside, and what it captures by reference has to outlive
        // Follow.
        std::function<void()> act;
    };

    // The way into a session: starts the game, logs in and waits until home is the active scene.
    // It comes before any Begin, once for each test; fights that follow in the same test go on
    // from the same session and the seed set here.
    void Enter()
    {
        Start(Course::Content);
        Run("require('ui.Login').Enter('Ann')");
        ASSERT_TRUE(StepUntil([] { return Engine::Scenes::GetActiveName() == "MainScene"; }));
        for (const int track : {1002, 1005}) // a first fight has its music as soon as any other
        {
            // Nothing is done with the track when it comes, so the callback is empty. What counts
            // is that it is asked for here, before a fight wants it.
            Client::AssetLoader::DoLoadAssetAsyncJob(
                StaticConfigManager::GetInstance().GetAudioItemByItemID(track)->Path, [](const auto&) {},
                Client::AssetUnloadMode::Resident, false);
        }
        // Two seconds for home to come to rest before it is looked at or left.
        Step(100);
        // `moments` has to be filled before Enter for this look to happen. Menus fills it later,
        // so there no look at home comes before its moments.
        if (!moments.empty())
        {
            states.Look(); // of a fight is told what isn't so at home
        }
        // Chance has to fall the same way in every run, or no kept text would fit. It is set after
        // the steps at home and before the first fight.
        Services::battleManager->Seed = 7;
        // The login has filled in the account by now, so these values replace what it brought:
        // level 1 and no progress in the missions.
        if (isBeginner)
        {
            auto& data = Client::DataCenterManager::GetInstance();
            data.UpdateUserDataByKey("player_info&&level", 1);
            data.UpdateUserDataByKey("user_mission&&progress", 0);
            data.UpdateUserDataByKey("extra_data&&clientData", nullptr);
        }
    }
    // Steps until the game says that its loading panel closes. It listens only from here on, so it
    // has to follow the start of a fight with no Step between them, or the event might have passed
    // already.
    void AwaitCurtain()
    {
        // A listener for this one event; the flag is all that it keeps.
        struct Curtain : Engine::Object
        {
            void Rise(Engine::Object*, TavNotification::TavEventArgs*) { isUp = true; }
            bool isUp = false;
        } curtain;
        TavNotification::NotificationCenter::GetInstance().AddEventHandler<&Curtain::Rise>(
            TavNotification::Events::CLOSE_LOADING_PANEL, curtain);
        // Gives up after 1000 frames, which are 20 s, so a fight that doesn't load fails the test
        // instead of hanging it.
        for (int i = 0; i < 1000 && !curtain.isUp; ++i)
        {
            Step();
        }
        ASSERT_TRUE(curtain.isUp);
    }
    // A whole course in one call, in a new session. Second 0 of the deeds is the first frame after
    // the curtain has risen. Tests that need something between these three steps, or several
    // fights in one session, call them on their own.
    void Play(const std::string& name, int level, int seconds, const std::vector<Deed>& deeds = {},
              bool isAutomatic = false)
    {
        Enter();
        Begin(level);
        Follow(
            name, seconds, deeds, isAutomatic ? BeAutomatic : [](int) {});
    }
    // Follow calls it in each frame rather than once, so whatever sets another mode is overruled
    // in the next frame. It doesn't need the time that it gets.
    static void BeAutomatic(int)
    {
        Services::battleManager->GetSettings().mode = TavGamePlay::OperationModes::Automatic;
    }
    // Starts a level from home by the script that the menus have for it; the number becomes part
    // of the script's text. On return the curtain is up, and no frame has been recorded yet.
    void Begin(int level)
    {
        // The account has won some levels, and the stories are told to who wants them again.
        Run(Engine::Concat(
            "require('ui.Tales').isWanted = true; "
            "require('ui.Battle').Start(StaticConfigManager.GetInstance():GetMapLevelItemByItemID(",
            level, "))"));
        AwaitCurtain();
    }
    /// Is in the middle of one, and goes home.
    void Abandon(int level, int seconds)
    {
        Begin(level);
        // Steps without a watch or a Course: nothing of this fight is told, and it is here only
        // for what it might leave behind.
        Step(seconds * 50);
        Run("require('ui.Battle').Leave()");
        // The next fight is started from home, so it has to be the active scene again; then two
        // more seconds pass.
        ASSERT_TRUE(StepUntil([] { return Engine::Scenes::GetActiveName() == "MainScene"; }));
        Step(100);
    }
    /// `eachFrame` gets the milliseconds since the beginning.
    void Follow(const std::string& name, int seconds, const std::vector<Deed>& deeds,
                const std::function<void(int)>& eachFrame)
    {
        // Stands before the watches that are given it, so that they are destroyed first and it is
        // still there while they are.
        Course course;
        // The lambda below reads it by reference: a line of the log gets the time of the frame in
        // which it is written.
        std::string time = "0";
        // The number is needed to take the notice back. The lambda refers to locals of this
        // method, so it mustn't be called once they are gone.
        const int notice = Engine::Log::OnLine(
            [&](const Engine::Log::Line& line)
            {
                // All but plain information goes into the course, and is also passed on as
                // expected, so the kept text settles which complaints belong to a fight.
                if (line.severity != Engine::Log::Severity::Info)
                {
                    course.Tell("Complaints", time, line.message, "");
                    ExpectErrors({line.message});
                }
                else if (constexpr std::string_view sending = "send msg: "; line.message.starts_with(sending))
                {
                    // Cuts off the ten characters of the prefix, so that what was sent stands
                    // there alone: "send msg: {...}" is told as "{...}".
                    course.Tell("What the battle's server hears", time, line.message.substr(sending.size()),
                                "");
                }
            });
        Testing::EventWatch events(course);
        Testing::FightWatch fight(course);
        ScreenWatch screen(course);
        screen.isClose = closeFrom > 0;
        Testing::MotionWatch motion(course);
        // It is looked at in LookClosely alone, so a course without `closeFrom` has nothing under
        // this subject.
        motion.Begin("Words that float");
        motion.watched = Testing::MotionWatch::Subject::Words;
        // Both ends are played: 50 s are the frames 0 to 2500, thus 2501 steps.
        for (int frame = 0; frame <= seconds * 50; ++frame)
        {
            // Set before anything else happens in the frame, so that what a deed sets off at once
            // already has the right time. Frame 705 gives "14.1".
            time = events.now = Course::Round(frame * 0.02, 2);
            for (const Deed& deed : deeds)
            {
                // Times are often sums such as 7.9 + 0.18, which binary fractions don't meet
                // exactly; rounding finds frame 404 all the same. Each deed is compared in each
                // frame, so their order in the list matters only for those of one frame.
                if (std::lround(deed.time * 50) == frame)
                {
                    if (!deed.words.empty())
                    {
                        course.Tell("The player", time, deed.words, "");
                    }
                    // Comes before the looks of this frame, which therefore show what it changes
                    // at once; what the game makes of a touch is seen only after the next Step.
                    deed.act();
                }
            }
            // After the deeds, so that a served fight that was given an order in this frame has it
            // before it is asked to go on.
            eachFrame(frame * 20);
            // The key has to be met exactly, so only multiples of 20 ms are ever found: 15'500 is
            // frame 775.
            if (const auto moment = moments.find(frame * 20); moment != moments.end())
            {
                // Compared on the spot and under a name of its own, apart from the text of the
                // course.
                states.Compare(moment->second);
            }
            // Happens once, in the frame in which the close look begins: 7.7 is frame 385. The
            // panel of the fight has to be there by then.
            if (hasParts && frame == std::lround(closeFrom * 50))
            {
                for (const auto& [part, line] :
                     Testing::ScreenParts().Describe(Client::BattleMainUI::current->GetNode()))
                {
                    // The part is given as who and its description as what, so parts that are
                    // described alike share a line.
                    course.Tell("What stands on the screen", time, part, line);
                }
            }
            // Takes the place of all the looks below, also in the frames before `closeFrom`, in
            // which nothing is looked at. What the player does and what the log says is still
            // told. It needs a Step of its own because `continue` leaves out the one at the end.
            if (closeFrom > 0)
            {
                LookClosely(frame, time, screen, motion);
                Step();
                continue;
            }
            // With 150 frames this is every third second, beginning with frame 0.
            const bool isMoment = frame % momentFrames == 0;
            fight.Look(time, isMoment);
            // The screen hears of a moment only when both counts fall on the same frame, so
            // `momentFrames` should be a multiple of this interval.
            if (frame % ScreenWatch::Interval == 0)
            {
                screen.Look(time, isMoment);
            }
            // Stands last, so frame 0 shows the fight as the curtain left it, before anything
            // moves.
            Step();
        }
        // From here on what the log says belongs to no course; the lambda must be gone before
        // `course` and `time` are.
        Engine::Log::RemoveNotice(notice);
        if (isReported)
        {
            // Asked for only after the last frame, since the report is ended by it.
            for (const Engine::Json& record : Services::clientBattleManager->GetReport().End().Items())
            {
                // The second item of a record is its time in milliseconds: 12340 is told at
                // "12.34". The record itself is told whole, with its time in it.
                course.Tell("What the server checks", Course::Round(record.At(1).AsNumber() / 1000, 2),
                            record.Write(), "");
            }
        }
        // Comes when all has been told, since subjects are compared as wholes and not line by line
        // while the fight goes on.
        course.Compare(name);
    }

    /// As a battle server decides it, between the account's team and one like it or a boss.
    static Tools::ServedFight Decide(int boss)
    {
        const std::filesystem::path content = Testing::SampleContent(Course::Content).source;
        // Holds the path by value, and `find` below holds this in turn. `find` is given to the
        // fight that is returned, so it has to work after this method is over.
        const auto read = [content](const std::string& file)
        { return Engine::Json::Parse(*Engine::Files::Read(content / file)).value(); };
        const Engine::Json heroes = read("server/enterGame.json")["user_hero"];
        // Reads the table from its file at each call and goes through it from the top; the first
        // row with that id is the answer.
        const auto find = [read](const std::string& table, const Engine::Json& id)
        {
            for (const Engine::Json& row : read("tables/" + table + ".json").Items())
            {
                if (row["id"] == id)
                {
                    return row;
                }
            }
            // An id that no row has gives an empty value rather than a failure.
            return Engine::Json();
        };
        Engine::Json own = Engine::Json::Array();
        Engine::Json others = Engine::Json::Array();
        // The account's first five heroes are needed. Against a boss all five are on the player's
        // side; without one the first three stand against the other two.
        for (size_t i = 0; i < 5; ++i)
        {
            (i < 3 || boss != 0 ? own : others).Append(heroes.At(i));
        }
        // Against a boss the team waits for Turn and Cast, which a test calls as the player's
        // orders. Between two teams nobody gives orders, so both decide for themselves.
        std::vector<Tools::ServedFight::Team> teams{{.uid = Uid, .heroes = own, .isAutomatic = boss == 0}};
        if (boss == 0)
        {
            // Needs a uid and a camp of its own, so that the two teams are told apart.
            teams.push_back({.uid = Uid + 1, .camp = 2, .heroes = others, .isAutomatic = true});
        }
        return {teams, boss, find};
    }

    const Testing::Follower follower;
    int momentFrames = 150;  // between two looks at how everything stands
    bool isReported = false; // also tells what the server would read
    bool isBeginner = false; // who is shown more, and has less to choose
    /// Second from which on nothing but the screen is looked at, ten times a second, and words that float.
    double closeFrom = 0;
    bool hasParts = false; // tells all that stands there at that moment, and where
    /// Milliseconds at which all that lives is looked at, and the names of these moments.
    std::map<int, std::string> moments;
    // Belongs to the test and not to Follow, because the look at home is taken in Enter and
    // compared with what is seen later.
    Testing::StateWatch states;

    // Called from the first frame on, and does nothing until `closeFrom`. Movement is looked at in
    // each frame, what is written in the interface only at the screen's interval.
    void LookClosely(int frame, const std::string& time, ScreenWatch& screen,
                     Testing::MotionWatch& motion) const
    {
        if (frame >= closeFrom * 50)
        {
            motion.Look(time);
            if (frame % ScreenWatch::Interval == 0)
            {
                screen.LookAtInterface(time, true);
            }
        }
    }

    // The button is looked for when the deed is due: the list of deeds is made before there is a
    // fight or a panel. A skill without a button at that second fails the test and names the
    // skill.
    static Deed TapSkill(double time, int skillId)
    {
        return {time, Engine::Concat("taps the skill ", skillId),
                [skillId]
                {
                    const auto* const button = Client::BattleMainUI::current->skills.Find(skillId);
                    ASSERT_NE(button, nullptr) << skillId;
                    TapAt(Engine::InterfaceCamera::ToScreen(button->GetNode(), {0, 0}));
                }};
    }
    // The base class has to be named inside the lambda. This method has the same name and hides
    // the other, and it wants a time as well.
    static Deed TapWord(double time, const std::string& word)
    {
        return {time, Engine::Concat("taps \"", word, "\""), [word] { StartedGame::TapWord(word); }};
    }
    // Goes by the name of a node, where TapSkill goes by a number and TapWord by what can be read.
    // The node has to be there when the deed is due, not before.
    static Deed TapButton(double time, const std::string& name)
    {
        return {time, Engine::Concat("taps ", name),
                [name]
                {
                    const auto* const button = Engine::Node::Find(name);
                    ASSERT_NE(button, nullptr) << name;
                    TapAt(Engine::InterfaceCamera::ToScreen(*button, {0, 0}));
                }};
    }
    // Puts a buff of the table straight on a fighter through his buff manager. No skill has to be
    // cast for it, so a test can have it at any second.
    static void Take(Actor& actor, int buff)
    {
        actor.GetBuffManager()->HandleBuffEffect(
            {}, StaticConfigManager::GetInstance().GetBuffItemByItemID(buff), actor, nullptr, 1, {}, 0);
    }
    /// To the first of the team, or to another.
    static Deed GiveBuff(double time, int id, const std::string& words, int actorId = 1)
    {
        return {time, Engine::Concat("gets buff ", id, ": ", words),
                [id, actorId]
                {
                    // Looked for only now, so somebody who joins the fight later can be named as
                    // well; if he isn't there at that second, the test fails with his id.
                    Actor* const actor = Services::battle->fighters.Find(actorId);
                    ASSERT_NE(actor, nullptr) << actorId;
                    Take(*actor, id);
                }};
    }
    // Sends only the news that something was dropped, from where the fighter stands. What is shown
    // can so be seen without anything having been earned.
    static void Drop(Actor& actor, int kind)
    {
        actor.Tell(TavGamePlay::News::Dropped{kind, actor.GetNode().GetPosition()});
    }
    // Used with paths such as "LevelMapPanel/Chests/1", for places that have no word to tap.
    static Deed TapNode(double time, const std::string& name)
    {
        return {time, "taps " + name,
                [name]
                {
                    const auto* const node = Engine::Node::Find(name);
                    ASSERT_NE(node, nullptr) << name;
                    TapAt(Engine::InterfaceCamera::ToScreen(*node, {0, 0}));
                }};
    }
    // The key goes down and up within one frame, before the game steps, as the finger does in
    // TapAt.
    static Deed Back(double time)
    {
        return {time, "goes back",
                []
                {
                    Input::PressKey(Engine::KeyCode::Escape);
                    Input::ReleaseKey(Engine::KeyCode::Escape);
                }};
    }
    static Deed TapFighter(double time, int actorId)
    {
        return {time, Engine::Concat("taps fighter ", actorId),
                [actorId]
                {
                    const auto* const actor = Services::battle->fighters.Find(actorId);
                    ASSERT_NE(actor, nullptr) << actorId;
                    // A fighter's position is at his feet; a touch there could miss him, so the
                    // point is 1.2 higher.
                    const Engine::Vector3 chest =
                        actor->GetNode().GetPosition() + Engine::Vector3(0, 1.2f, 0);
                    // Worked out when the deed is due, because both the fighter and the camera
                    // move. Its depth isn't needed for a touch.
                    const Engine::Vector3 place = Services::mainCameraComponent->WorldToScreen(chest);
                    TapAt({place.x, place.y});
                }};
    }
    // Uses finger 0, while Drag uses finger 2. So a tap can fall into a drag without ending it: in
    // Boss a skill is chosen at 25 while a drag lasts from 20 to 26.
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
        // The finger takes ten frames for its way instead of leaping. With -120 it goes from 300
        // over 288 and 276 to 180, and is there after 0.2 s. These steps have no words: the course
        // tells the drag once.
        for (int i = 1; i <= 10; ++i)
        {
            deeds.push_back({time + i * 0.02, "", [i, way] {
                                 Input::MoveTouch(2, {300 + way * static_cast<float>(i) / 10, 180});
                             }});
        }
        // The time counts from the press, so `seconds` has to be more than the 0.2 of the way;
        // otherwise the finger would be lifted before it has arrived.
        deeds.push_back({time + seconds, "lets go", [way] { Input::ReleaseTouch(2, {300 + way, 180}); }});
    }
};

TEST_F(Courses, Story)
{
    // A deed of second 0 rather than a line before Play, since it is Play that starts the game
    // with its services.
    const auto listen = [] { Services::audio->IsActorSilenced = false; }; // as in a language that has voices
    Play("Story", 10002, 66, {{0, "", listen}}, true);
}

// AfterOthers fights this level again and compares it with the same kept text. Level, length,
// deeds and mode have to be changed in both places.
TEST_F(Courses, Plots)
{
    moments = {{15'500, "Story"}};
    Play("Plots", 10003, 50, {}, true);
}

/// What brings others into a fight, and what moves, changes and decks those who are in it.
TEST_F(Courses, Gifts)
{
    // Follow adds the report once the last frame is over, under a subject of its own.
    isReported = true;
    // The third argument of GiveBuff names the fighter; without it the first of the team gets the
    // buff. The last two buffs go to the fighters 2 and 3.
    Play("Gifts", 20501, 24,
         {GiveBuff(12, 991'701, "somebody is summoned, twice"), GiveBuff(13, 991'706, "a trap, twice"),
          GiveBuff(14.1, 991'302, "another body"), GiveBuff(16.5, 991'303, "he flies"),
          GiveBuff(18.1, 991'711, "he stands elsewhere"), GiveBuff(20, 991'712, "all do"),
          GiveBuff(22.1, 991'704, "he is thrown back"), GiveBuff(22.6, 991'126, "he falls"),
          GiveBuff(23, 991'132, "half of somebody's health", 2), GiveBuff(23.3, 990'014, "she dies", 3)},
         true);
}

/// Nothing is left of the fights before it: one that is fought again, after others that were left in the
/// middle, goes like the first of a session.
TEST_F(Courses, AfterOthers)
{
    // Compare would write the texts of Plots and HeroesAgainstHeroes anew from this run. Then they
    // would agree with it whatever was left over from earlier fights, and the test would show
    // nothing.
    if (std::getenv("RECORD") != nullptr)
    {
        GTEST_SKIP() << "goes by the records of others";
    }
    // Only once for all five fights: Play would start a new session for each, and nothing could be
    // left over. The seed is set only here too, so a later fight must not depend on how often
    // chance was asked before it.
    Enter();
    Abandon(10003, 14);
    Abandon(21201, 14);
    Begin(10003);
    // Has to be what Play does for Plots: the same name, length and mode, and no deeds.
    Follow("Plots", 50, {}, BeAutomatic);
    Run("require('ui.Battle').Leave()");
    // The fight has been told by now; this only makes sure that the next one starts from home.
    ASSERT_TRUE(StepUntil([] { return Engine::Scenes::GetActiveName() == "MainScene"; }));
    Step(100);
    Abandon(20501, 20);
    Begin(20302);
    Follow("HeroesAgainstHeroes", 25, {}, BeAutomatic);
}

TEST_F(Courses, Escort)
{
    Play("Escort", 10005, 50, {}, true);
}

TEST_F(Courses, Boss)
{
    // A skill that wants a target takes two deeds: the skill, and then the fighter half a second
    // later, as with 3002 at 16 and fighter 1 at 16.5.
    std::vector<Deed> deeds{
        TapSkill(14, 1002),  TapSkill(14.2, 2002), TapSkill(14.4, 4002),
        TapSkill(15, 5002),  TapSkill(15.5, 5002), // sets it off
        TapSkill(16, 3002),  TapFighter(16.5, 1),  TapSkill(25, 5003),
        TapFighter(25.5, 6), TapSkill(27, 4003), // hers, who has fallen: she gets up again
        TapWord(28, "OK")};
    Drag(deeds, 17, -120, 2);
    Drag(deeds, 20, 120, 6);
    deeds.push_back(TapButton(31, "ArtifactSkillButton"));
    // Lasts from 41 to 46. The last heroes fall at 41.6 and the fight is begun again at 45, so the
    // finger is still down through both.
    Drag(deeds, 41, -120, 5); // goes on over the end
    deeds.push_back({41.6, "sees his last heroes fall",
                     []
                     {
                         // Goes through a copy of the list, so that it does no harm if a death
                         // takes somebody out of the original.
                         for (const auto& hero : TavGamePlay::ActorList(Services::battle->fighters.players))
                         {
                             hero->SetActorToDead();
                         }
                     }});
    // The same again, as far as it goes: nothing is left of the first time.
    deeds.push_back(TapWord(45, "Once more"));
    // The course's clock isn't set back when the fight begins again: 62 is 17 s after the tap on
    // "Once more".
    deeds.push_back(TapSkill(62, 1002));
    deeds.push_back(TapSkill(63, 3002));
    deeds.push_back(TapFighter(63.5, 2));
    deeds.push_back(GiveBuff(63.8, 991'532, "the team turns faster"));
    Drag(deeds, 64, -120, 4);
    // Falls into the second drag, which lasts from 20 to 26, so the team is looked at on its way
    // round.
    moments = {{22'000, "Boss"}};
    Play("Boss", 20501, 72, deeds);
}

/// Round a boss the team gathers and spreads again, while some are held, summoned or just choosing a target.
TEST_F(Courses, Circle)
{
    // The last deed here has no target chosen before it: 3002 is tapped at 28.5, and its owner,
    // fighter 3, falls at 29 while the choice is still open.
    std::vector<Deed> deeds{TapButton(15.5, "togetherBtn"),
                            GiveBuff(18.5, 991'701, "somebody is summoned, twice"),
                            TapButton(21, "separateBtn"),
                            GiveBuff(26.2, 991'303, "he flies"),
                            TapButton(26.5, "togetherBtn"),
                            TapSkill(28.5, 3002),
                            {29, "sees who has chosen the skill fall",
                             [] { Services::battle->fighters.Find(3)->SetActorToDead(); }}};
    // Added behind deeds that come later, which does no harm since Follow looks for the time of
    // each. At 21.4 the team is just spreading again after the tap at 21.
    deeds.push_back(
        {21.4, "finds red ground on the way",
         []
         {
             Actor& boss = *TavGamePlay::BossCircle::Of(*Services::battle).boss;
             constexpr int area = 990'304;
             boss.GetSkillEffectManager()->HandleEffectItems({area}, boss, nullptr, nullptr, {-5, 0, 73});
         }});
    // The shortest drag of all: the finger arrives at 12.4 and lets go at 12.6.
    Drag(deeds, 12.2, -120, 0.4); // over before all have taken their places
    Drag(deeds, 16.5, -120, 1.5);
    Drag(deeds, 22, 120, 1.5);
    Drag(deeds, 29.5, -120, 2);
    Play("Circle", 20501, 33, deeds);
}

/// Skills that cast themselves, on the way and in death; a wave that comes in a way that nobody knows; a
/// friend and a short cut.
TEST_F(Courses, Strangers)
{
    Play("Strangers", 10050, 50, {TapWord(3, "Skip")});
}

/// A boss who performs something before he is introduced, from out of sight or from a pose. Where a friend is
/// called he has a place of his own.
TEST_F(Courses, Entrance)
{
    Play("Entrance", 10052, 18);
}
TEST_F(Courses, Pose)
{
    Play("Pose", 10053, 18);
}

/// What covers the change of scenes: into a fight, and home from it.
TEST_F(Courses, Curtain)
{
    // No Begin here: it would wait behind the curtain, and the curtain is what is to be seen. The
    // fight is started by a deed instead, so that Follow steps through the change of scenes
    // itself.
    Enter();
    // The smallest value that does it. 0 would mean no close look at all; 0.02 begins with frame
    // 1.
    closeFrom = 0.02;
    Follow("Curtain", 8,
           {{0, "starts a fight",
             []
             {
                 Run("require('ui.Battle').Start(StaticConfigManager.GetInstance():GetMapLevelItemByItemID("
                     "20101))");
             }},
            {4, "leaves it", [] { Run("require('ui.Battle').Leave()"); }}},
           [](int) {});
}

/// Some steal and are held on their way; somebody fights with the skills of others, and runs into his enemy.
TEST_F(Courses, Thieves)
{
    // Half a second after the buff that has a thief fly, so he is looked at while it may still
    // last.
    moments = {{14'500, "Fight"}};
    // The fighters 12 and 13 are the thieves. Their deeds stand out of order in the list, which
    // makes no difference.
    Play("Thieves", 10051, 36,
         {GiveBuff(8.5, 990'013, "a wolf that stays"),
          GiveBuff(9.5, 990'010, "another skill, as ready as his own"),
          GiveBuff(10, 990'011, "the aura of somebody else"), GiveBuff(13, 10'031, "a thief is held", 12),
          GiveBuff(12, 990'012, "he charges"), GiveBuff(14, 991'303, "a thief flies", 13)},
         true);
}

/// All that fighters tell of themselves, one after the other while a fight is on.
TEST_F(Courses, Displays)
{
    namespace News = TavGamePlay::News;
    using TavGamePlay::DamageResultTypes;
    // A little before the first news at 7.9, so that the screen is seen once without them, and its
    // parts are told then.
    closeFrom = 7.7;
    hasParts = true;
    // Opened before the game starts and closed at the end of the test. It is as wide as 16 to 9.
    ASSERT_TRUE(Engine::Display::OpenHeadless(64, 36)); // what floats keeps to its place where it is seen
    // Static for two reasons: news of a picture holds a pointer to the text, which must stay valid
    // after the call, and lambdas without captures can use it.
    static const std::string icon = "Png/Buffs/Stun.png";
    static const std::string word = "Well done!";
    // Each entry gets one slot of time, in this order, and some undo what the one before has done.
    // A new one in the middle moves all that follow and changes their times in the kept text.
    const struct
    {
        const char* words;
        std::function<void(Actor&, Actor&)> tell; // by one of the team, with another
    } all[]{
        {"is hit",
         [](Actor& one, Actor& other) {
             one.Tell(News::Damaged{120, DamageResultTypes::Normal, &other});
         }},
        {"is hit hard",
         [](Actor& one, Actor& other) {
             one.Tell(News::Damaged{98, DamageResultTypes::Critical, &other});
         }},
        {"dodges",
         [](Actor& one, Actor& other) {
             one.Tell(News::Damaged{0, DamageResultTypes::Miss, &other});
         }},
        {"is healed",
         [](Actor& one, Actor& other) {
             // Healing is damage below zero: -50 gives back 50.
             one.Tell(News::Damaged{-50, DamageResultTypes::Normal, &other});
         }},
        {"absorbs",
         [](Actor& one, Actor& other) {
             one.Tell(News::Absorbed{31, &other});
         }},
        {"blocks", [](Actor& one, Actor&) { one.Tell(News::Blocked{7}); }},
        {"is immune to a spell", [](Actor& one, Actor&) { one.Tell(News::Immune{103}); }},
        {"shrugs a blow off",
         [](Actor& one, Actor& other) {
             one.Tell(News::Damaged{0, DamageResultTypes::Immune_Physical, &other});
         }},
        {"shrugs a spell off",
         [](Actor& one, Actor& other) {
             one.Tell(News::Damaged{0, DamageResultTypes::Immune_Spell, &other});
         }},
        {"is interrupted", [](Actor& one, Actor&) { one.Tell(News::Interrupted{}); }},
        {"has a buff with a name", [](Actor& one, Actor&) { one.Tell(News::BuffNamed{word}); }},
        {"has a buff with a picture",
         [](Actor& one, Actor&) {
             // The last number is how many layers the buff has.
             one.Tell(News::BuffIcon{5, 5, &icon, 2});
         }},
        {"has lost it",
         [](Actor& one, Actor&) {
             // The same buff without a picture: this is how one is taken away.
             one.Tell(News::BuffIcon{5, 5, nullptr, 0});
         }},
        {"names its skill",
         [](Actor& one, Actor&) {
             one.Tell(News::SkillNamed{word, icon});
         }},
        {"suffers one", [](Actor& one, Actor&) { one.Tell(News::SkillSuffered{3002}); }},
        {"drops something",
         [](Actor& one, Actor&) {
             one.Tell(News::Dropped{1, one.GetNode().GetPosition()});
         }},
        {"speaks",
         [](Actor& one, Actor&) {
             one.Tell(News::Speaking{word, true});
         }},
        {"speaks at length",
         [](Actor& one, Actor&)
         {
             one.Tell(News::Speaking{
                 "Whoever has walked so far with me has earned a word that is longer than one line", true});
         }},
        {"is silent",
         [](Actor& one, Actor&) {
             one.Tell(News::Speaking{"", false});
         }},
        {"can be chosen", [](Actor& one, Actor&) { one.Tell(News::Choosable{true}); }},
        {"can't be chosen", [](Actor& one, Actor&) { one.Tell(News::Choosable{false}); }},
        {"hides its bar", [](Actor& one, Actor&) { one.Tell(News::BarHidden{true}); }},
        {"shows its bar", [](Actor& one, Actor&) { one.Tell(News::BarHidden{false}); }},
        {"hides its numbers", [](Actor& one, Actor&) { one.Tell(News::NumbersHidden{0.3f}); }},
        {"waits for them", [](Actor&, Actor&) {}},
        {"waits for them", [](Actor&, Actor&) {}},
        {"is immune to a blow", [](Actor& one, Actor&) { one.Tell(News::Immune{101}); }},
        {"is immune to an interruption", [](Actor& one, Actor&) { one.Tell(News::Immune{109}); }},
        {"is immune to a stun", [](Actor& one, Actor&) { one.Tell(News::Immune{301}); }},
        {"is immune to anything else", [](Actor& one, Actor&) { one.Tell(News::Immune{-1}); }},
        {"is seen no more", [](Actor&, Actor& other) { other.Tell(News::Unseen{}); }},
    };
    std::vector<Deed> deeds;
    for (const auto& [words, tell] : all)
    {
        // The number of deeds so far gives the slot: the first is at 7.9, the second at 8.08. An
        // entry that tells nothing just lets its slot pass: the two after the hidden numbers put
        // the next news 0.54 s behind them. `tell` refers into `all`, which is there until Play
        // has returned.
        deeds.push_back({7.9 + static_cast<double>(deeds.size()) * 0.18, words,
                         [&tell]
                         {
                             // The first two of the team as it is at that moment, so both have to
                             // be in the fight still.
                             const auto& team = Services::battle->fighters.players;
                             tell(*team[0], *team[1]);
                         }});
    }
    Play("Displays", 10002, 15, deeds);
    // Undoes what was opened above, so that the tests after this one run without a display again.
    Engine::Display::Close();
}

/// The last seconds are counted, and then it is lost.
TEST_F(Courses, TimeIsUp)
{
    closeFrom = 7.9;
    Play("TimeIsUp", 10002, 16,
         {{8, "has only 3 s left",
           []
           {
               auto& clock = TavGamePlay::BattleClock::Of(*Services::battle);
               // Moves the clock on instead of playing through the whole time: with 3 s left at
               // second 8, time is up at about second 11, and the rest of the course shows the
               // loss.
               clock.used = clock.total - 3;
           }}});
}

/// What a boss tells, and what belongs to his fight alone: balls that fill up, things that fly to them, his
/// buffs and his next casts on the panel, and a button whose skill becomes another one.
TEST_F(Courses, BossDisplays)
{
    namespace News = TavGamePlay::News;
    closeFrom = 11.9;
    hasParts = true;
    // Static for the same reason as in Displays: the news points at these texts.
    static const std::string icons[]{"Png/Buffs/Stun.png", "Png/Buffs/Burn.png"};
    static const std::string words = "Well done!";
    const struct
    {
        const char* words;
        std::function<void(Actor&)> tell;
    } all[]{
        {"wants three balls", [](Actor& boss) { boss.Tell(News::EnergyBallsWanted{3}); }},
        {"drops one", [](Actor& boss) { Drop(boss, 1); }},
        {"drops another", [](Actor& boss) { Drop(boss, 1); }},
        {"drops the last", [](Actor& boss) { Drop(boss, 1); }},
        {"drops the first of the next three", [](Actor& boss) { Drop(boss, 1); }},
        {"drops luck", [](Actor& boss) { Drop(boss, 2); }},
        {"has a buff with a picture",
         [](Actor& boss) {
             boss.Tell(News::BuffIcon{5, 5, &icons[0], 1});
         }},
        {"has another",
         [](Actor& boss) {
             boss.Tell(News::BuffIcon{6, 6, &icons[1], 2});
         }},
        {"has two layers of the first",
         [](Actor& boss) {
             boss.Tell(News::BuffIcon{5, 5, &icons[0], 2});
         }},
        {"has lost it",
         [](Actor& boss) {
             boss.Tell(News::BuffIcon{5, 5, nullptr, 0});
         }},
        {"has to wait for a skill",
         [](Actor& boss) {
             boss.Tell(News::SkillAwaited{*boss.GetActorSkillManager()->GetSkills().at(1).second, 4});
         }},
        {"names it",
         [](Actor& boss) {
             boss.Tell(News::SkillNamed{words, icons[0]});
         }},
        {"suffers one", [](Actor& boss) { boss.Tell(News::SkillSuffered{3002}); }},
        {"is introduced", [](Actor& boss) { boss.Tell(News::Introduced{}); }},
        {"is violent", [](Actor& boss) { boss.Tell(News::Violent{}); }},
        {"wants no balls", [](Actor& boss) { boss.Tell(News::EnergyBallsLost{}); }},
        {"gets a skill that takes three interruptions", [](Actor& boss) { Take(boss, 991'011); }},
    };
    // Asked for anew by each deed. When the list is made there is no boss yet.
    const auto getBoss = []() -> Actor& { return *TavGamePlay::BossCircle::Of(*Services::battle).boss; };
    // What floats keeps to its place where it is seen.
    std::vector<Deed> deeds{GiveBuff(12, 991'010, "another skill, for a while"),
                            {11.8, "", [] { ASSERT_TRUE(Engine::Display::OpenHeadless(64, 36)); }}};
    for (const auto& [what, tell] : all)
    {
        // Two deeds are in the list already, so the first entry comes at 11.7 + 2 * 0.3 = 12.3 and
        // not at 11.7; the others follow every 0.3 s.
        deeds.push_back({11.7 + static_cast<double>(deeds.size()) * 0.3, what, [&] { tell(getBoss()); }});
    }
    // Three times, as many as the skill given by the last entry takes. That entry comes at 17.1,
    // which leaves the boss time to begin casting.
    for (const double time : {20.2, 20.6, 21.0}) // while he casts it
    {
        deeds.push_back({time, "is interrupted", [&] { Take(getBoss(), 991'012); }});
    }
    Play("BossDisplays", 20501, 22, deeds);
    Engine::Display::Close();
}

TEST_F(Courses, Race)
{
    Play("Race", 21201, 50, {}, true);
}

// AfterOthers plays it again against the same text, so both have to be changed together.
TEST_F(Courses, HeroesAgainstHeroes)
{
    Play("HeroesAgainstHeroes", 20302, 25, {}, true);
}

TEST_F(Courses, Lesson)
{
    // Read in Enter, so it has to be set before Play.
    isBeginner = true;
    moments = {{10'500, "Lesson"}};
    Play(
        "Lesson", 20901, 44,
        {TapSkill(10, 3002),
         TapFighter(11, 2),
         TapSkill(12, 1002),
         TapSkill(13, 2002),
         {17, "sees all fall", // and begins anew
          []
          {
              for (const auto& hero : TavGamePlay::ActorList(Services::battle->fighters.players))
              {
                  hero->SetActorToDead();
              }
          }},
         {40, "sees the last enemies fall behind the team", // which is no way on
          []
          {
              const auto& client = *Services::clientBattleManager;
              // Both lists are taken before the first fighter falls, so the enemies are those of
              // the wave that is on, even if the deaths change it. All fall within one frame.
              for (const auto& team : {Services::battle->fighters.players, client.GetCurrentSectionEnemies()})
              {
                  for (const auto& one : TavGamePlay::ActorList(team))
                  {
                      one->SetActorToDead();
                  }
              }
          }}});
}

/// Who has won nothing yet is shown how to use a skill, in the next wave too when the first is over before.
TEST_F(Courses, FirstFight)
{
    isBeginner = true;
    Enter();
    // The guide starts the fight here, not Begin, so the wait for the curtain has to follow on its
    // own.
    Run("InitGuide() StartFirstBattleGuide()");
    AwaitCurtain();
    std::vector<Deed> deeds{TapSkill(29.5, 1002), TapWord(55, "Go on")};
    // Touches at 2, 3.5 and so on to 12.5, then from 39.5 to 51.5. The pause between leaves the
    // skill at 29.5 to the player, with no other touch near it. The step of 1.5 is exact in
    // binary, so the sums don't drift.
    for (double time = 2; time < 52; time += 1.5)
    {
        if (time < 14 || time > 38)
        {
            deeds.push_back({time, "", [] { TapAt({10, 10}); }}); // reads on
        }
    }
    Follow("FirstFight", 61, deeds, [](int) {});
}

TEST_F(Courses, Hostages)
{
    // The mode isn't forced here as in other courses: BeAutomatic would set it again in each
    // frame, and the taps on "Auto" couldn't change anything.
    Play("Hostages", 10004, 40,
         {TapWord(9, "Auto"), TapWord(22, "x1"), TapWord(23, "x2"), TapWord(25, "Auto")});
}

TEST_F(Courses, Stair)
{
    Play("Stair", 20601, 45, {TapWord(21, "The next step")}, true);
}

TEST_F(Courses, LastNight)
{
    // Most touches may be anywhere; one puts out a lantern.
    const auto read = []
    {
        // Looked for at each touch, since a lantern may or may not be there. If it is, the touch
        // goes where the camera shows it; if not, to a fixed place.
        const auto* const lantern = Engine::Node::Find("LanternTouch");
        const Engine::Vector3 place =
            lantern != nullptr ? Services::mainCameraComponent->WorldToScreen(lantern->GetPosition())
                               : Engine::Vector3(10);
        TapAt({place.x, place.y});
    };
    std::vector<Deed> deeds;
    // Every second second from 3 to 47, thus 23 touches, none of which is told by the course.
    for (int second = 3; second < 48; second += 2)
    {
        deeds.push_back({static_cast<double>(second), "", read});
    }
    Play("LastNight", 30001, 48, deeds);
}

/// One that is over is only played back.
TEST_F(Courses, Replay)
{
    Enter();
    // The same uid that Decide gives to the first team, so that the player has a side in the
    // report.
    Services::player->UID = Uid;
    Tools::ServedFight fight = Decide(0);
    Engine::Json report = fight.Describe();
    report.Remove("1");
    // The whole fight is decided at once, up to 200 s, before any of it is seen. Its records are
    // put by their times into the object that describes the teams, so that the client gets one
    // report.
    for (const auto& [time, records] : fight.Advance(200'000).Members())
    {
        report.Set(time, records);
    }
    // Begin isn't used, so what kind of fight it is has to be set by hand before its scene is
    // loaded.
    Services::battleManager->type = TavGamePlay::BattleTypes::PVP;
    Services::battleManager->module = TavGamePlay::BattleModules::PVP_Normal;
    TavDaemon::AsyncLoadSceneManager::GetInstance().AsyncLoadScene(40004);
    Services::serverBattleManager->GetSides().AODFlag = 1;
    Services::serverBattleManager->GetLoading().RecieveReportData(report);
    // No Step lies between the loading above and this, so the curtain can't rise unheard.
    AwaitCurtain();
    Follow("Replay", 40, {}, [](int) {});
}

/// At home: what opens, what is written there, and how it comes and goes.
TEST_F(Courses, Menus)
{
    Enter();
    std::vector<Deed> deeds;
    // Stands for the Escape key in the list below, where all else is a word to tap or a path.
    constexpr const char* back = "";
    constexpr const char* nextPlace = "BigSecretMissionMapPanel/View/Map/Points/1";
    constexpr const char* chest = "LevelMapPanel/Chests/1";
    constexpr const char* shards = "HeroInfoPanelNew/Pane/Way1/Frame";
    constexpr const char* cross = "BattleSettingPanel/Close";
    constexpr const char* own = "Player/Avatar";
    // The list is a walk: each entry needs the panel that those before it have opened. Going back
    // once too little or too often leaves later words without anything to tap.
    for (const std::string word : {"Heroes",  "Odrun",   "Drink",       "Skills",       "Traits",
                                   "Shared",  back,      back,          "Shop",         "500",
                                   back,      "Recruit", "Call a hero", back,           "Settings",
                                   "Music",   back,      "Adventure",   "Chapel Steps", "Ash Field",
                                   back,      "Trials",  back,          "The Cave",     "?",
                                   nextPlace, back,      back,          chest,          back,
                                   "Heroes",  "Odrun",   shards,        "Shop",         back,
                                   back,      back,      "Settings",    cross,          own})
    {
        // The place in the list gives the time: 1, 2.5, 4 and so on, up to 59.5 for the last of
        // the forty.
        const double time = 1 + 1.5 * static_cast<double>(deeds.size());
        // A slash tells a path from a word, so no word with a slash in it can be tapped here.
        deeds.push_back(word == back                          ? Back(time)
                        : word.find('/') != std::string::npos ? TapNode(time, word)
                                                              : TapWord(time, word));
    }
    // Chosen between two taps: 0.5 is before the first, 3.9 is 1.4 s after "Odrun", and 36.2 is
    // 0.7 s after "The Cave". If the list changes before them, these times have to move as well.
    moments = {{500, "Home"}, {3'900, "Hero"}, {36'200, "Cave"}};
    Follow("Menus", 62, deeds, [](int) {});
}

/// What scripts can have fighters, the fight and its panel do, one thing after the other.
TEST_F(Courses, Scripted)
{
    // Makes a deed of each script, 0.3 s apart from 0.1 on, and the script is also what the course
    // tells. The names it may use are put before it each time, so they mean who is in the fight at
    // that moment and nothing is carried over.
    const auto order = [](std::initializer_list<const char*> scripts)
    {
        std::vector<Deed> deeds;
        for (const std::string script : scripts)
        {
            const double time = 0.1 + static_cast<double>(deeds.size()) * 0.3;
            deeds.push_back(
                {time, script,
                 [script]
                 {
                     // A script that fails is named in the failure, and the others still get their
                     // turn.
                     EXPECT_NO_THROW(
                         Run("local battle, client = TavDaemon.Daemon.BattleManager, "
                             "TavDaemon.Daemon.BattleManagerClient "
                             "local ui, team, foes = battle.BattleUI, battle.PlayerTeam, battle:EnemyTeam() "
                             "local one, other, foe = team[1], team[2], foes[1] " +
                             script))
                         << script;
                 }});
        }
        return deeds;
    };
    Enter();
    Begin(10002);
    // Eight seconds in, so that there are enemies when the first script asks for `foes[1]`.
    Step(400);
    // The same 0.3 s as between two scripts. They run in the frames 5, 20, 35 and everything is
    // looked at in 15, 30, 45, so each one has a look of its own ten frames later.
    momentFrames = 15;
    // Deeds go by frames and not by the time of the fight, so the script that resumes it comes in
    // its turn although the fight is paused.
    Follow("ScriptedFight", 18,
           order({"client:SetPlayerTeamStandBy() client:SetEnemyTeamStandBy()",
                  "one:GetDamage(100, foe, 0, 101)",
                  "one:ShowBeLockedHint('TavPrefabs/Effects/Heal.prefab', 1)",
                  "one:GetHeroStatusInfoBar():ShowBuffIcon(5, 'Png/Buffs/Stun.png', 0)",
                  "one:GetHeroStatusInfoBar():RemoveUsedIconTexture()",
                  "one:ChangeActorColor(12)",
                  "one:ResetActorColor()",
                  "one:ChangeAvatarScale(2)",
                  "one:ChangeAvatarScale(0.5)",
                  "one:SetAnimatorSpeed()",
                  "one:SetAnimatorSpeed()",
                  "one:Wind(1) one:SoarInAir(1)",
                  "one:Wind(-1) one:StopSoarFly()",
                  "one:SetActorBeatBackState(3)",
                  "one:SetActorToTeleSport(1, foe)",
                  "one:Move(one.gameObject.position + Vector3(2, 0, 0), function() print('there') end)",
                  "one:AddAbnormalState('BeStun')",
                  "one:RemoveAbnormalState()",
                  "one:ChangeActorToSheep(10101)",
                  "one:OnChangeSheepEnd()",
                  "one:PlaySkillEffect() one:ChangeParticlesLayer(9)",
                  "foe:DisplayCoinDropParticleFX()",
                  "foe:DisplayDeathParticleFX() foe:PlayDeathAudio()",
                  "one:SetActorDefaultTarget(foe) one:StartNormalAttack()",
                  "other:StopSkillAttack()",
                  "other:RemoveStatusInfoBar()",
                  "other:InitStatusInfoBar(function() end)",
                  "other:SetCanBeChoosedState(true, true)",
                  "other:SetCanBeChoosedState(false, true)",
                  "battle:DeleteAllActorsShadow()",
                  "battle:AddShadowToAllActors()",
                  "battle:MakeBattleSceneDark(true)",
                  "battle:MakeBattleSceneDark(false)",
                  "battle:ConfigAllianceRendererState(false)",
                  "battle:ConfigAllianceRendererState(true)",
                  "battle:PauseBattle()",
                  "battle:ResumeBattle()",
                  "client:AllActorsStartCheckPointBattle()",
                  "battle:ReadyToChooseSkillTarget(one, one.Hero:GetUsingSkillByItemId(1002))",
                  "one:ReleaseSkillToChoosedTarget(foe)",
                  "battle:EndChooseSkillTarget(nil)",
                  "ui:OnMusicButtonClicked()",
                  "ui:OnMusicButtonClicked()",
                  "ui:HideSkillInfoContainer()",
                  "ui:ShowSkillInfoContainer()",
                  "ui:HideStarRuleContainer()",
                  "ui:ShowStarRuleContainer()",
                  "ui:SetMaskState(true)",
                  "ui:SetMaskState(false)",
                  "ui:GetSkillButtonById(1002):DisableSkillButton()",
                  "ui:GetSkillButtonById(1002):SetSkillButtonToReady()",
                  "ui:ShowPlayerSkillBar(one)",
                  "ui:PlayNemesisIncomingEffect(function() print('over') end)",
                  "ui:PlayBattleStartEffect(function() print('over') end)",
                  "ui:OnChatButtonClicked(one.gameObject)",
                  "ui:OnSettingButtonClicked(one.gameObject)"}),
           [](int) {});
    Run("require('ui.Battle').Leave()");
    ASSERT_TRUE(StepUntil([] { return Engine::Scenes::GetActiveName() == "MainScene"; }));
    Step(100);
    Begin(20501);
    // 23 s, so that the team has reached the boss before scripts have it go round him.
    Step(1150);
    Follow("ScriptedBoss", 7,
           order({"client:MoveTeamInBattleModeB(1)", "client:StopMoveTeamInModeB()",
                  "ui:OnTogetherButtonClicked(one.gameObject)",
                  "ui:OnSeparationButtonClicked(one.gameObject)", "one:StartAroundTarget(1)",
                  "one:StopAroundTarget()", "one:StartSlideMoveAroundTarget(-1)", "one:StopAroundTarget()",
                  "battle:TransferSingle(2, 30, one.gameObject)", "ui:HideBossInfoContainer()",
                  "ui:ShowBossInfoContainer()", "ui:ShowBossSkillsTime('Png/Buffs/Stun.png', 3)",
                  "ui:ShowBuffIcon(5, 'Png/Buffs/Stun.png', 0, 0, 2)", "ui:RemoveUsedIconTexture()",
                  "ui:ConfigEnergyBallContainer(3)", "ui:AddEnergy()", "ui:AddEnergyShownCount(1)",
                  "ui:ClearEnergyBall()", "ui:OnBossInfoBtnClicked(one.gameObject)"}),
           [](int) {});
}

/// What functions answer that only scripts of others call, and what they change, in a fight round a boss.
TEST_F(Courses, Scripts)
{
    Enter();
    Begin(20501);
    Step(800);
    // Follow isn't used, and there is no Step from here on. All questions are asked at the same
    // standstill, so an answer changes only through the expressions before it.
    Course course;
    // Lua's own way to make a function of a text. Unlike Run it leaves something to call, whose
    // result can be written down.
    const auto compile = Client::CoreBindLua::GetInstance().Find("loadstring").GetFunction();
    const auto tell = [&](const char* subject, const std::vector<const char*>& expressions)
    {
        for (const std::string expression : expressions)
        {
            // "battle:IsPVPBattle()" gets a "return " before it; an expression that changes
            // something first brings its own and is left as it is. `round` keeps two places, 1.236
            // becoming 1.24, so that tiny differences in a sum don't show.
            const std::string script =
                "local battle, client = TavDaemon.Daemon.BattleManager, TavDaemon.Daemon.BattleManagerClient "
                "local boss, first, second = battle.CurrentBossActor, battle.PlayerTeam[1], "
                "battle.PlayerTeam[2] "
                "local skill = first.Hero:GetUsingSkillByItemId(1002) "
                "local function round(x) return math.floor(x * 100 + 0.5) / 100 end "
                "local function place(p) return { round(p.x), round(p.y), round(p.z) } end " +
                std::string(expression.find("return") == std::string::npos ? "return " : "") + expression;
            std::string answer;
            try
            {
                const auto chunk = compile->Call(std::array{Engine::ToValue(script)}).AsFunction();
                answer = chunk->Call({}).AsJson().Write();
            }
            catch (const std::exception& error)
            {
                // An error is an answer as well: its text is kept, and the questions after it are
                // still asked.
                answer = error.what();
            }
            // The expression stands where other courses have the time, so each line reads as a
            // question and its answer.
            course.Tell(subject, expression, answer, "");
        }
    };
    // The order matters, for many lines change what the next one asks for. `battle.CurrentBoss` is
    // set to nil and given back by the line after it, since `boss` is read from the battle for
    // each script.
    tell("The battle",
         {"battle:IsPVPBattle()",
          "battle.PlayerLevelAtBattleStart",
          "battle.PlayerExpAtBattleStart",
          "battle:AddAverageDamageLinkByKey(5) battle:AddAverageDamageLinkByKey(5) return "
          "battle:GetAverageDamageLinkActorsCountByBuffKey(5)",
          "battle:RemoveAverageDamageLinkByKey(5) return battle:GetAverageDamageLinkActorsCountByBuffKey(5)",
          "battle.CurrentBoss.name",
          "battle.CurrentBoss = nil return battle.CurrentBossActor",
          "battle.CurrentBoss = client:GetCurrentSectionEnemies()[1].gameObject return "
          "battle.CurrentBoss.name",
          "battle:IsBlockedByAirWall(0)",
          "battle:IsBlockedByAirWall(170)",
          "round(battle:GetClockwiseTeamMoveSpeed())",
          "round(battle:GetAnticlockwiseTeamMoveSpeed())",
          "round(battle:InitialMovepeed())",
          "battle:TeamDisturbDirection()",
          "battle.TeamBuffAffectAttributes[3] = 1 return battle:TeamDisturbDirection()",
          "battle.TeamBuffAffectAttributes[3] = 0 return battle:TeamDisturbDirection()",
          "battle.AroundAngle = battle.AroundAngle + 90 battle:CalculateCenterLocatorPos() return "
          "place(battle.TeamCenterLocator.position)",
          "battle:SetTimeScaleStateOnDisk(2) return battle.TimeScaleBattleOnDisk",
          "battle:SetAutoBattleStateOnDisk(true) return battle.AutoBattleOnDisk",
          "battle.AutoBattleOnDisk = false battle:GetBattleSettingFromDisk() return battle.AutoBattleOnDisk",
          "battle:SetBattleTimeScale(2) return battle.BattleTimeScale",
          "battle:ResetBattleTimeScale() return battle.BattleTimeScale",
          "battle:SetBattleDuration() return battle.BattleTotalDuration",
          "battle:ReadyToChooseSkillTarget(first, first.Hero:GetUsingSkillByItemId(1002)) return "
          "battle.IsChoosingTarget",
          "battle.SkillCaster.ActorId",
          "battle:RefreshSkillCandidates() battle:CheckClickArea() battle:EndChooseSkillTarget(nil) return "
          "battle.IsChoosingTarget",
          "battle:RefreshBattleStarByRuleType(2) return battle.CurrentBattleStar[2].Progress",
          "battle:InitBattleStarLevel() return battle.CurrentBattleStar[2].Progress",
          "#battle:GetBattleCampTargetsBySide(first.Side, first.Side)",
          "battle:DeleteTargetFromBattleCamp(first) return #battle:GetBattleCampTargetsBySide(first.Side, "
          "first.Side)",
          "battle:InsertTargetToBattleCamp(first) return #battle:GetBattleCampTargetsBySide(first.Side, "
          "first.Side)",
          "battle:StopBattleTiming() return battle.BattleUsedTime > 0"});
    // Values that are changed here are mostly asked for in the same line; where a line sets
    // something to false or true, its partner follows directly.
    tell("The device's part in it",
         {"client:IsPlayerTeamMember(first.gameObject)",
          "client:IsPlayerTeamMember(boss.gameObject)",
          "client:GetBattleStarCountByStarLevel(5)",
          "client:GetBattleStarState(5)",
          "client:CheckHPSatisfy()",
          "client:CheckEnemyDeadTask()",
          "client.CurrentState == TavGamePlay.BattleStates.CheckPointBattle",
          "client:NeedPVEVerify()",
          "client:GetDirection() == client.BattleDirection",
          "client:GetWayPointByIndex(999)",
          "client:CanMoveTeam()",
          "client:PlayerAliveAndCanMoveCount()",
          "client.IsMovingTeam = true return client.IsMovingTeam",
          "client.IsMovingTeam = false return client.IsMovingTeam",
          "client:HandleActorDeadVerification(77) client:HandleAttrVerification(1, 5, 2.5) return "
          "#client:EndReport() > 0",
          "client:CheckPVEVerifyState() client:HandleBattleEndTimeVerification() return "
          "#client:EndReport()",
          "client:GetEscapeThiefCount()",
          "client:AddEscapeThiefCount() return client:GetEscapeThiefCount()",
          "client:PlayerAliveCount()",
          "client:EnemyAliveCount()",
          "client:EnemyTotalCount()",
          "round(client:HostageHPpercent())"});
    // Where chance plays a part, only its bounds are asked for: of 200 places round x = 5 with a
    // radius of 2, the farthest has to lie above 6.5 and not beyond 7. The answer is thus true or
    // false and not a number.
    tell("Fighters and skills",
         {"first:GetActorPartByIndex(1).name",
          "first.IsInBattlePostion = false return first.IsInBattlePostion",
          "first.IsInBattlePostion = true return first.IsInBattlePostion",
          "first.InTeamFormation = false return first.InTeamFormation",
          "first.InTeamFormation = true return first.InTeamFormation", "skill:GetCurrentCD(10)",
          "skill.InterruptCount",
          "local way = boss.gameObject.position - first.gameObject.position return "
          "round(CtrlUtilities.DistanceForActors(first, boss) - math.sqrt(way.x ^ 2 + way.z ^ 2))",
          "CtrlUtilities.GetClipLength(first:ActorAnimator(), 'Idle') > 0",
          "CtrlUtilities.GetClipLength(first:ActorAnimator(), 'NoSuchClip')",
          "CtrlUtilities.GetStringLength('äöü')", "CtrlUtilities.GetGraphicsDeviceTypeKey(11)",
          "CtrlUtilities.GetGraphicsDeviceTypeKey(99)",
          "CtrlUtilities.StringToByteArray('ab') .. CtrlUtilities.ByteArrayToString('c')",
          "local data = Engine.Json.Parse('{\"a\": 1, \"b\": 2}') CtrlUtilities.RemoveJsonDataByKey(data, "
          "'a') return "
          "data",
          "local far = 0 for _ = 1, 200 do far = math.max(far, "
          "CtrlUtilities.GenerateRandomPositionInCircle(Vector3(5, 1, 0), 2).x) end return far > 6.5 and far "
          "<= 7"});
    // Stands last because it changes the state of all fighters and of the fight, on which the
    // questions above depend.
    tell("All of them at once",
         {"battle:SetAllActorsBattleState(0) return boss:IsDead()",
          "client:SetBattleState(TavGamePlay.BattleStates.StandBy) return client.CurrentState == "
          "TavGamePlay.BattleStates.StandBy"});
    course.Compare("Scripts");
}

/// The server's part of the conversation, without a link.
class ServedCourses : public Courses
{
protected:
    using Action = Client::ServerBattleUDPClient::BattleAction;
    using Json = Engine::Json;

    // Hands a message to the client as if it had come over the link. The number of the action goes
    // in as "act" and the members beside it: {"res": 0} becomes {"act": n, "res": 0}.
    static void Tell(Action action, const Json& members)
    {
        Json message = Json::Object({{"act", static_cast<int>(action)}});
        for (const auto& [key, value] : members.Members())
        {
            message.Set(key, value);
        }
        Client::ServerBattleUDPClient::GetInstance().Handle(action, message);
    }
    /// Until the count-down begins. The link has nobody at its other end; without it nothing is sent.
    Tools::ServedFight EnterFight(bool hasLink = false)
    {
        Enter();
        Services::player->UID = Uid;
        // The player's five heroes against a boss, decided outside the client. The client sees of
        // it only what is told by messages.
        Tools::ServedFight fight = Decide(2000701);
        auto& battle = *Services::serverBattleManager;
        battle.InitBattleData();
        // The player's uid and camp have to fit the team that Decide has made, or the report would
        // speak of somebody else.
        battle.CreatBattleUDPClient(Json::Object(
            {{"eventType", 1},
             {"areaId", 1},
             {"missionId", 40001},
             {"host", "127.0.0.1"},
             {"port", 9},
             {"secretCode", "secret"},
             {"players", Json::Array({Json::Object({{"uid", Uid}, {"camp", 1}, {"roleName", "Ann"}})})}}));
        // The client is made with its link in any case, since it has to be there to handle
        // messages; only then is the link cut.
        if (!hasLink)
        {
            Client::ServerBattleUDPClient::GetInstance().DisConnect();
        }
        // The messages have an order: the answer to the connection, then who fights, then the
        // count-down. Six seconds lie before the last one, in which the scene can load.
        Tell(Action::StartupConnect, Json::Object({{"res", 0}, {"areaStage", 1}, {"startPlayTime", 0}}));
        Tell(Action::PrepareInitialData, Json::Object({{"report", fight.Describe()}}));
        Step(300);
        // Nothing steps after this, so second 0 of the Follow that comes next is the beginning of
        // the count-down. GoOn relies on that.
        Tell(Action::CountDown, Json::Object());
        return fight;
    }
    /// The server tells what has happened, ten times a second.
    static void GoOn(Tools::ServedFight& fight, int time)
    {
        constexpr int countDown = 4000;
        // Silent for the first 4 s; afterwards every fifth frame counts, as a frame has 20 ms.
        if (time < countDown || time % 100 != 0)
        {
            return;
        }
        // The fight has its own clock, which begins when the count-down is over: at 4100 ms it is
        // asked to go on to 100. If nothing has happened, no message is sent.
        if (const Json report = fight.Advance(time - countDown); report.Size() > 0)
        {
            Tell(Action::BattleReport, Json::Object({{"report", report}}));
        }
    }
};

TEST_F(ServedCourses, ServedBoss)
{
    // Before EnterFight, since Enter looks at home only if there are moments.
    moments = {{13'500, "ServedBoss"}};
    Tools::ServedFight fight = EnterFight();
    // These orders go straight to the deciding fight. What comes of them reaches the client by the
    // next report, at the latest 0.1 s later.
    std::vector<Deed> deeds{
        {8, "turns", [&] { fight.Turn(Uid, 1); }},
        {11, "stops", [&] { fight.Turn(Uid, 0); }},
        {12, "casts 2002", [&] { fight.Cast(Uid, 11, 2002, 1); }},
        {13, "casts 3002", [&] { fight.Cast(Uid, 12, 3002, 10); }},
        TapSkill(14, 1002), // nobody answers
    };
    // The link is cut and the fight isn't told either, so this shows what the client does by
    // itself while nobody answers.
    Drag(deeds, 20, -120, 3);
    Follow("ServedBoss", 30, deeds, [&](int time) { GoOn(fight, time); });
}

/// What the player does there is only asked for.
TEST_F(ServedCourses, Orders)
{
    // Keeps the link, so that orders are really sent. Follow finds them in the log and tells them
    // as what the server hears.
    Tools::ServedFight fight = EnterFight(true);
    // None of these is passed on to `fight`. Its reports go on as if the player had done nothing,
    // so only the asking is seen.
    std::vector<Deed> deeds{TapSkill(8, 3002), TapFighter(8.5, 12), TapSkill(9.5, 1002)};
    Drag(deeds, 10, -120, 1);
    Drag(deeds, 12, 120, 1);
    Follow("Orders", 14, deeds, [&](int time) { GoOn(fight, time); });
}

/// Each kind of record that a battle server can send, and what becomes of it.
TEST_F(ServedCourses, ServedRecords)
{
    // The fight that it returns isn't kept: from here on the records below are all that the client
    // hears.
    EnterFight();
    const std::string own = Engine::ToText(Uid);
    std::vector<Deed> deeds;
    // Each record begins with a number of its own, higher than the last: 100001 is the first.
    int number = 100'000;
    // Records build on those before them. Fighter 60 has to be summoned before he is spoken of
    // again, and shot 77 is sent off before a later record names it. Moving or leaving out one can
    // make others mean nothing.
    for (const std::string& record : std::vector<std::string>{
             "14, 10, [0, -5], [3, -5], 500", // it walks
             "3, 10, [0, -5], [2, -5], 0.4",
             "21, 10, [0, -6], 1",
             "1, 60, 10101, 3, [0, -5], 500, 400, [[20101]], [], 0, 9, [], [], 1, 4, 0", // summoned
             "26, 60, [3, -7]",
             "11, [[" + own + ", [0, -7]]]", // a team
             "9, " + own + ", 0.5, 0, [0, -7]",
             "9, " + own + ", 0, 0, [7, 0]",
             "13, 10, 1", // it casts
             "4, 10, 1003, [1], 0",
             "19, 10, 1003, [1]",
             "22, 10",
             "16, 13, 4001, [[[0, -5], [0, 1], 0, 0, 77]], 1, 1", // a shot
             "20, 13, 77, []",
             "17, 5, 205040, [3, -3], 20502, 1", // an area that fills, waits and ebbs
             "23, 5, 1, 205040, 50",
             "23, 5, 0, 205040, 0",
             "23, 5, -1, 205040, 60",
             "18, 5",
             "15, 10, 100, 700, 1", // health, shields and the gauge
             "24, 10, 0, 200, 1, 1",
             "24, 10, 50, 150, 1, 1",
             "24, 10, 0, 90, 1, 3",
             "27, 10, 33",
             "28, 10",
             "5, 10, 10031, 1, 1, 1", // buffs
             "7, 10, 10031, 1",
             "6, 10, 10010, 1, 0, [[101, 1, 50, 640]]",
             "6, 10, 10010, 1, 0, [[107, 1, 50, 690]]",
             "6, 10, 10010, 1, 2, [[101, 1, 50, 1]]",
             "6, 10, 10010, 1, 0, [[117, 44]]",
             "6, 10, 10010, 1, 0, [[600, 5, 9000, 8000]]",
             "6, 10, 10010, 1, 0, [[119, 1003, 5000]]",
             "6, 10, 10010, 1, 0, [[130, 1003, -3000]]",
             "6, 10, 10010, 1, 0, [[132, 0.5]]",
             "6, 10, 10010, 1, 0, [[135, 3]]",
             "6, 10, 10010, 1, 0, [[703, 1, -4]]",
             "6, 10, 10010, 1, 0, [[712, 0, 7]]",
             "6, 12, 10010, 1, 0, [[131]]", // deaths and a revival
             "2, 11",
             "1, 50, 10501, 3, [3, 3], 500, 400, [[20501]], [], 0, 0, [], [], 2, 4, 0",
             "1, 11, 202, 3, [0, -5], 900, 900, [[2001], [2002]], [], " + own + ", 0, [], [], 1, 4, 0",
             "4, 90, 9001, [1], 0", // the skill of the whole team
             "4, 11, 2002, [[0, -2]], 0",
             "4, 10, 1003, [1], 0", // it is interrupted
             "6, 10, 10010, 1, 0, [[109]]",
             "6, 10, 10010, 1, 0, [[120, 1]]",
             "6, 10, 10010, 1, 0, [[127, 0, -5, 1]]",
             "6, 10, 10010, 1, 0, [[711, 2, -6]]",
             "1, 61, 10301, 3, [4, -5], 500, 400, [[20301], [20302]], [[991301, 1, 1]], 0, 9, [], [], 2, 4, "
             "0",
             "16, 61, 20302, [[[4, -5], [0, 1], 0, 0, 78]], 1, 10", // a shot that leaps
             "20, 61, 78, [11]",
             "20, 61, 78, [10]",
             "20, 61, 78, []",
             "9, " + own + ", 0.5, 0, [7, 0]", // one falls on the way round, and gets up beside it
             "2, 13",
             "1, 13, 401, 3, [0, -5], 900, 900, [[4001], [4002]], [], " + own + ", 0, [], [], 1, 4, 0",
             "1, 62, 10401, 3, [-4, -5], 500, 400, [[20401], [20402], [20403], [21004]], [], 0, 9, [], [], "
             "2, 4, 0",
             "16, 62, 20402, [[[-4, -5], [0, 1], 0, 0, 79]], 1, 10", // a chain
             "20, 62, 79, [62, 10, 11]",
             "20, 62, 79, []",
             "16, 62, 20403, [[[-4, -5], [0, 1], 1, -1, 80]], 1, 10", // blades that turn as the server says
             "4, 62, 21004, [10], 0",                                 // what a buff sets off
             "9, " + own + ", 0, 0, [0, 7]",
             "6, 11, 10010, 1, 0, [[126]]", // he falls
             "99, 1"})
    {
        // The first one becomes {"report": {"0": [[100001, 14, 10, [0, -5], [3, -5], 500]]}}: the
        // number, the kind of record and then what belongs to it.
        const std::string report = Engine::Concat(R"({"report": {"0": [[)", ++number, ", ", record, "]]}}");
        // The first comes at 6, two seconds after the count-down, and then one every 0.6 s, so
        // that each can be seen by itself.
        deeds.push_back({6 + static_cast<double>(deeds.size()) * 0.6, "hears " + record,
                         [report] { Tell(Action::BattleReport, *Json::Parse(report)); }});
    }
    Follow("ServedRecords", 48, deeds, [](int) {});
}

/// The boss falls while the team goes round him: nothing of the fight stays on the screen.
TEST_F(ServedCourses, ServedEnd)
{
    constexpr int end = 12;
    Tools::ServedFight fight = EnterFight();
    // Two records in one message: the fall of fighter 1, and the end of the fight right behind it.
    const auto fall = []
    {
        constexpr const char* report = R"({"report": {"0": [[100001, 2, 1], [100002, 99, 1]]}})";
        Tell(Action::BattleReport, *Json::Parse(report));
    };
    // The team is set going a second before, so it is on its way when the news comes.
    const std::vector<Deed> deeds{{11, "turns", [&] { fight.Turn(Uid, 1); }},
                                  {end, "hears that the boss has fallen", fall}};
    Follow("ServedEnd", end + 8, deeds,
           [&](int time)
           {
               // The deciding fight doesn't know that the boss was said to have fallen. Its
               // reports would go on telling of him, so they stop at that second.
               if (time < end * 1000)
               {
                   GoOn(fight, time);
               }
           });
}

/// Each kind of row that lasts as long as its buff, begun and ended by the server: rows from 991300 on.
TEST_F(ServedCourses, ServedBuffs)
{
    EnterFight();
    std::vector<Deed> deeds;
    int number = 100'000;
    // Takes the ids from the content itself, so a row that is added in this range is played
    // without a change here.
    for (const int id : Client::BinLoader::GetInstance().GetIdsOf("buff_base"))
    {
        if (id < 991'300 || id >= 991'700)
        {
            continue;
        }
        // Each row adds two deeds, so the next one begins 0.4 s later: 6, 6.4, 6.8. A buff is
        // there for 0.2 s and gone for 0.2 s before another comes, and no two overlap.
        const double time = 6 + static_cast<double>(deeds.size()) * 0.2;
        for (const int action : {5, 7}) // it comes and goes
        {
            // 5 begins the buff and 7 ends it; the rest of the record is the same for both:
            // [100001, 5, 10, 991300, 1, 1, 1] for an id of 991300. All of them go to fighter 10.
            const std::string report = Engine::Concat(R"({"report": {"0": [[)", ++number, ", ", action,
                                                      ", 10, ", id, ", 1, 1, 1]]}}");
            deeds.push_back({time + (action == 7 ? 0.2 : 0), "",
                             [report] { Tell(Action::BattleReport, *Json::Parse(report)); }});
        }
    }
    Follow("ServedBuffs", 6 + static_cast<int>(deeds.size()) / 5, deeds, [](int) {});
}

} // namespace
