/*
 * Plays one level after another in a single session, each to a chosen end, and records what
 * follows: the requests to the server, the panel with its words and ways on, the sounds, and the
 * changes in the player's data. For each case the test takes stock, begins the level, bends the
 * fight towards its end, waits for the panel and writes its lines into one course. The player's
 * data lives on from case to case, so their order is part of the record.
 */
#include "client/actors/Actor.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/special/TeamSoulActor.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/Revivals.h"
#include "client/heroes/Hero.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/records/HeroRecords.h"
#include "client/ui/panels/PanelState.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "tests/battle/LevelSession.h"
#include "tests/courses/Course.h"
#include "tests/courses/PlayerState.h"
#include "tests/courses/ScreenWatch.h"
#include "tests/courses/SoundWatch.h"

namespace
{

using Engine::Json;
using TavGamePlay::BattleModules;
using Testing::Course;

/// Fights with a server that hears how they went.
class CoursesOfResults : public Testing::LevelSession
{
protected:
    CoursesOfResults() : LevelSession({}, Course::Content) {}

    void Settle() override
    {
        // What sounds keeps here is what the test takes twice in each case: once to throw away the
        // noise of the fight, and once to tell what the end of it sounded like.
        LevelSession::Settle();
        sounds.Keep();
    }

    static Json Round(const Json& value)
    {
        // A double turns into a text with one decimal, so that tiny differences in reckoning stay
        // out of the record; other values are left alone.
        if (value.IsDouble())
        {
            return Course::Round(value.AsDouble(), 1);
        }
        Json rounded = value.Clone();
        for (size_t i = 0; i < value.Size(); ++i)
        {
            rounded.SetAt(i, Round(value.At(i)));
        }
        return rounded;
    }
    /// The team falls, as often as it gets up.
    bool Lose(const std::string& panel)
    {
        // Does its work inside the condition: each time it is asked, it strikes down whoever lives
        // by then. IsFighting is asked again for each hero, since the death of one may end the
        // fight.
        const auto fall = [&panel]
        {
            for (const auto& hero : TavGamePlay::ActorList(Client::Services::battle->fighters.players))
            {
                if (IsFighting() && IsLiving(hero))
                {
                    hero->SetActorToDead();
                }
            }
            return IsShown(panel);
        };
        return StepFor(60, fall);
    }
    /// One of the team is brought back before the player gives up, so that there is something to pay for.
    void GiveUp()
    {
        auto& battle = *Client::Services::battle;
        // Has to have fallen already: the test kills the last of the players before it calls this.
        TavGamePlay::Actor& fallen = *battle.fighters.players.back();
        battle.GetRevivals().Buy(fallen);
        StepFor(3, [&] { return !fallen.IsDead(); });
        Run("UIManager.ShowTipPanel('BattleSettingPanel', {})");
        StepFor(3, [] { return IsShown("BattleSettingPanel"); });
        Press("BattleSettingPanel", "Leave");
    }
    /// In a crusade that is possible once.
    static void CastForTeam()
    {
        // The cast to a reference throws std::bad_cast if the soul is of another class, instead of
        // going on with a null pointer.
        auto& soul =
            dynamic_cast<TavGamePlay::TeamSoulActor&>(*Client::Services::clientBattleManager->TeamSoulActor);
        for (const auto& [id, skill] : soul.GetActorSkillManager()->GetSkills())
        {
            soul.CastSkill(*skill, nullptr);
        }
    }
    /// Who stands against the team, and how healthy.
    static std::string DescribeEnemies()
    {
        std::string text;
        // Gives a text like "Wolf 120, Bear 300", with health in whole points and in the order of
        // the section's list.
        for (const auto& enemy : Client::Services::clientBattleManager->GetCurrentSectionEnemies())
        {
            Client::Hero& hero = *enemy->Hero;
            text += Engine::Concat(text.empty() ? "" : ", ", hero.CharacterItem->Name, " ",
                                   Course::Round(hero.GetHP(), 0));
        }
        return text;
    }
    /// Without what the server's clock says.
    static Testing::PlayerState Read()
    {
        Testing::PlayerState state;
        for (const char* const part : {"player_info", "user_mission", "user_arena2", "crusadeData",
                                       "trainingData", "RaceChallengeData", "race_mission",
                                       "profession_mission", "holy_temple", "boss_challenge_isUnlockHero"})
        {
            const Json value = Client::DataCenterManager::GetInstance().GetUserDataByKey(part);
            // A part that the player does not have yet is left out, so that it is told as new once
            // he gets it.
            if (!value.IsNull())
            {
                Testing::Flatten(part, value, state);
            }
        }
        // Goes by the end of the whole path, so a member with such a name is dropped at any depth.
        std::erase_if(state, [](const auto& one)
                      { return one.first.ends_with("Time") || one.first.ends_with("TS"); });
        return state;
    }
    /// The report is told by how many records of each kind it has.
    static Json Shorten(const Json& body)
    {
        // The request's own body stays whole; the loop below still reads its records from there.
        Json text = body.Clone();
        text.Remove("transId");
        if (body.Has("battleReport"))
        {
            // Three records of kind 1 and two of kind 4 become "1 ×3, 4 ×2". The map sorts by
            // kind, so the order of the records does not show.
            std::map<int, int> counts;
            for (const Json& record : body["battleReport"].Items())
            {
                ++counts[record.At(0).AsInt()];
            }
            std::string report;
            for (const auto& [kind, count] : counts)
            {
                report += Engine::Concat(report.empty() ? "" : ", ", kind, " ×", count);
            }
            text.Set("battleReport", report);
        }
        return text;
    }

    Testing::SoundWatch sounds;
    const Testing::Follower follower;
};

TEST_F(CoursesOfResults, Results)
{
    Enter();
    Client::Services::battleManager->Seed = 7;
    // The values are indexes into words below, so both lists have to grow at the same places.
    enum How
    {
        Won,
        Again,
        WithoutLoss,
        Slowly,
        Lost,
        GivenUp,
        TimeUp,
        Watched
    };
    constexpr const char* words[] = {"",       ", again",    ", without a loss", ", slowly",
                                     ", lost", ", given up", ", time up",        ", watched"};
    struct Case
    {
        int level;
        const char* panel;
        BattleModules module = BattleModules::None;
        // Rows that name no end are plain wins.
        How how = Won;
    };
    Course course;
    // Rows depend on those before them, as all run in one session: a row moved or put in between
    // can change the lines of those that follow.
    for (const Case& each :
         std::vector<Case>{{10002, "BattleVictoryPanel"},
                           {10004, "BattleVictoryPanel"},
                           {10005, "BattleVictoryPanel"},
                           {10006, "BattleVictoryPanel"},
                           {20101, "GeneralBattleVictoryPanel"},
                           {20203, "MapResourcesBattleEndPanel"},
                           {20301, "CrusadeBattleEndPanel"},
                           {20302, "CrusadeBattleEndPanel"},
                           {20401, "SecretMissionBattleEndPanel"},
                           {20501, "BattleVictoryPanel"},
                           {20601, "EndlessChallengeEnd"},
                           {20701, "UltimateChallengeWinPanel"},
                           {20801, "ProfessionChallengeEndPanel"},
                           {21001, "WorldBossBattleEndPanel", {}, TimeUp},
                           {21101, "UltimateEndBattlePanel"},
                           {21201, "RaceChallengeBattleEndPanel"},
                           {21301, "BattleVictoryPanel"},
                           {21401, "ArenaVictoryPanel"},
                           {21401, "BattleVictoryPanel", BattleModules::PVP_Simulator},
                           {20901, "TeacherEndBattle"},
                           {20901, "BattleVictoryPanel", BattleModules::PVE_Guide},
                           {10002, "BattleDefeatPanel", {}, Lost},
                           {20203, "MapResourcesBattleEndPanel", {}, Lost},
                           {20501, "BattleDefeatPanel", {}, Lost},
                           {10005, "BattleVictoryPanel", {}, WithoutLoss},
                           {10006, "BattleVictoryPanel", {}, Again},
                           {20101, "BattleDefeatPanel", {}, Lost},
                           {20203, "MapResourcesBattleEndPanel", {}, Again},
                           {20203, "MapResourcesBattleEndPanel", {}, WithoutLoss},
                           {20301, "BattleDefeatPanel", {}, Lost}, // those who have fallen stay away
                           {20301, "CrusadeBattleEndPanel", {}, Again},
                           {20302, "BattleDefeatPanel", {}, Lost},
                           {20302, "CrusadeBattleEndPanel", {}, Again},
                           {20401, "SecretMissionBattleEndPanel", {}, Lost},
                           {20501, "BattleVictoryPanel", {}, WithoutLoss},
                           {20501, "BattleDefeatPanel", {}, GivenUp},
                           {20601, "EndlessChallengeEnd", {}, Lost},
                           {20701, "BattleDefeatPanel", {}, Lost},
                           {20801, "BattleDefeatPanel", {}, Lost},
                           {20801, "ProfessionChallengeEndPanel", {}, Again},
                           {21001, "BattleDefeatPanel", {}, GivenUp},
                           {21001, "WorldBossBattleEndPanel"},
                           {21101, "UltimateEndBattlePanel", {}, Lost},
                           {21201, "RaceChallengeBattleEndPanel", {}, TimeUp},
                           {21301, "BattleVictoryPanel", {}, Again},
                           {21401, "ArenaVictoryPanel", {}, Lost},
                           {40004, "ArenaVictoryPanel", {}, Watched}, // whatever became of the fight before
                           {10006, "BattleVictoryPanel", {}, Slowly},
                           {20203, "MapResourcesBattleEndPanel", {}, Slowly},
                           {20501, "BattleVictoryPanel", {}, Slowly},
                           {21301, "BattleVictoryPanel", {}, Slowly}})
    {
        const std::string subject = Engine::Concat("Level ", each.level, words[each.how]);
        // Whatever was asked since the last case is thrown away, so that only this one's requests
        // are told.
        server.TakeRequests();
        // Read before the level begins, so that what it costs to enter counts as a change too.
        const Testing::PlayerState before = Read();
        Begin(each.level, each.module);
        // A level may come to its panel without being seen fighting here; then the steps that bend
        // the fight are passed over.
        ASSERT_TRUE(StepFor(60, [&] { return IsFighting() || IsShown(each.panel); })) << each.level;
        if (each.how != Watched && IsFighting())
        {
            // Told before the test strikes anybody down.
            course.Tell(subject, "meets", DescribeEnemies(), "");
            const TavGamePlay::ActorList enemies =
                Client::Services::clientBattleManager->GetCurrentSectionEnemies();
            // A lost fight still leaves one enemy dead. A lone enemy is spared, since without him
            // nobody would stand against the team in this section.
            if (each.how == Lost && enemies.size() > 1)
            {
                enemies.front()->SetActorToDead();
            }
            if (each.how == Slowly)
            {
                // Moves the clock instead of playing that long, and gives the game a step to take
                // it in.
                Client::Services::battle->GetClock().used = 100;
                Step();
            }
            if (each.how == Again)
            {
                CastForTeam();
            }
            if (each.how == TimeUp)
            {
                StepFor(3, [] { return false; }); // somebody strikes
                TavGamePlay::BattleClock& clock = Client::Services::battle->GetClock();
                // Set after those three seconds and not before them, or the fight could be over
                // with no blow struck.
                clock.used = 60;
                clock.raceEnd = 0;
            }
            else if (each.how != WithoutLoss)
            {
                // Not only for lost fights: a plain win, Again, Slowly and GivenUp lose the last
                // of the team here too. GiveUp relies on it, for it buys that one back.
                Client::Services::battle->fighters.players.back()->SetActorToDead();
            }
        }
        if (each.how == GivenUp)
        {
            GiveUp();
        }
        sounds.Take(); // those of the fight have a record of their own
        // Each way has its own patience: Lose strikes the team for up to 60 seconds, a fight out
        // of time gets 10, a watched one 200. The others go through Play, those given up included.
        ASSERT_TRUE(each.how == Lost      ? Lose(each.panel)
                    : each.how == TimeUp  ? StepFor(10, [&] { return IsShown(each.panel); })
                    : each.how == Watched ? StepFor(200, [&] { return IsShown(each.panel); })
                                          : Play({each.panel}))
            << subject;
        StepFor(2, [] { return false; }); // a trial's reward has to come
        for (const auto& request : server.TakeRequests())
        {
            // Shortened first and rounded then, so that the kinds of records are read from the
            // numbers as they were sent.
            course.Tell(subject, "asks", request.route, Round(Shorten(request.body)).Write());
        }
        const auto& panel = Client::UIManager::state.InstantiatedPanelDic.at(each.panel);
        course.Tell(subject, "shows", each.panel, Testing::GetWords(*panel));
        for (const char* const way : {"Home", "Onward", "Repeat"})
        {
            // Missing or hidden ways are passed over. A line reads like "Home at 120 -200", so a
            // button that has moved shows as well.
            if (const Engine::Node* const button = panel->FindChild(way); button && button->IsActive())
            {
                course.Tell(subject, "leads on by", way + Testing::DescribePlace(*button), "");
            }
        }
        course.Tell(subject, "heard:", sounds.Take(), "");
        // Read while the panel is still open. What changes on leaving comes too late for this case
        // and is already in the next one's state before.
        Testing::TellChanges(course, subject, before, Read());
        Leave();
        // The next case has to begin at home; if this one does not get there, the whole test ends.
        ASSERT_TRUE(StepFor(30, IsAtHome)) << each.level;
    }
    course.Compare("Results");
}

} // namespace
