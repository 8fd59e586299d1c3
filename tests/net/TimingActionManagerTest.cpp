/*
 * Drives timing actions with a hand-set server clock and counted steps. The fixture puts the
 * clock, the connection and the manager on one node, starts at noon UTC with the player in the
 * game, and registers actions through Add. Whatever fires lands in the diary as its data and the
 * minute of the day, and Take empties the diary, so each look covers only what came since the last
 * one. The hourly event and the energy event go to small listeners that count them.
 */
#include "client/net/TimingActionManager.h"
#include "client/base/NotificationCenter.h"
#include "client/base/ScriptEvents.h"
#include "client/base/Services.h"
#include "client/base/TimeManager.h"
#include "client/net/NetWorkConnection.h"
#include "client/playerdata/DataCenterManager.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/Tables.h"

namespace
{

using namespace Client;
using testing::ElementsAre;

struct Diary : Engine::Object
{
    // Writes before it throws, so a failing action leaves its line too. The minute is that of the
    // clock on firing, not of the due time: at noon 43200 / 60 gives 720.
    void Note(int64_t now, const Engine::Json& data)
    {
        lines.push_back(data.ToText() + "@" + std::to_string(now % 86400 / 60));
        if (data == Engine::Json("bad"))
        {
            throw std::runtime_error("an action fails");
        }
    }
    std::vector<std::string> lines;
};

// Receives the script events for as long as it lives and takes itself out on destruction, so that
// the centre keeps no pointer to a dead object.
struct Alarm : TavNotification::ScriptEvents
{
    Alarm() { TavNotification::NotificationCenter::SetScripts(this); }
    ~Alarm() override { TavNotification::NotificationCenter::SetScripts(nullptr); }
    bool IsReady() const override { return true; }
    void DistributeCSEvents(int id, const Engine::Value&) override { rings += id == 81; }
    void DistributeIGBEvents(int, const Engine::Value&) override {}
    int rings = 0;
};

class TimingActions : public Testing::SteppedWorld
{
protected:
    TimingActions()
    {
        Engine::Node& node = Engine::Node::Create("daemon");
        Services::timeManager = time = &node.Add<TavGamePlay::TimeManager>();
        Services::netWorkConnection = session = &node.Add<NetWorkConnection>();
        actions = &node.Add<TimingActionManager>();
        time->SetServerTimeStamp(Noon, false);
        session->IsInGame = true;
    }
    void Add(const char* name, int64_t due)
    {
        actions->AddTimingActionWithTimeTemp(TimingActionManager::TimingAction::To<&Diary::Note>(diary), due,
                                             name);
    }
    std::vector<std::string> Take() { return std::exchange(diary.lines, {}); }

    static constexpr int64_t Noon = 1'700'049'600;
    Diary diary;
    TavGamePlay::TimeManager* time;
    NetWorkConnection* session;
    TimingActionManager* actions;
};

TEST_F(TimingActions, FireOnceLatestFirstAlsoWhileTheGameIsPaused)
{
    Engine::Time::SetScale(0);
    Add("a", Noon);
    Add("bad", Noon - 5);
    Add("c", Noon + 1);
    Add("later", Noon + 3600);
    // The check comes after about fifty steps even at scale 0. The due actions run in reverse
    // order of adding, not by due time: "bad" is due before "a" and still precedes it. Its throw
    // neither holds up "a" nor brings "bad" back in the 200 steps that follow.
    Step(49);
    EXPECT_THAT(Take(), ElementsAre());
    Step(2);
    EXPECT_THAT(Take(), ElementsAre("c@720", "bad@720", "a@720"));
    Step(200);
    EXPECT_THAT(Take(), ElementsAre());
    Engine::Time::SetScale(1);
}

TEST_F(TimingActions, WaitUntilThePlayerIsInTheGame)
{
    session->IsInGame = false;
    Add("a", Noon);
    Step(200);
    EXPECT_THAT(Take(), ElementsAre());
    // The overdue action was kept, not dropped, and fires at the next check.
    session->IsInGame = true;
    Step(51);
    EXPECT_EQ(Take().size(), 1u);
}

TEST_F(TimingActions, AnIntervalFillsTheRestOfTheServersDay)
{
    const auto note = TimingActionManager::TimingAction::To<&Diary::Note>(diary);
    // It is 13:30. Were the intervals 0 and 25 to add anything due by the next noon, the lists
    // below would hold more than one entry.
    time->SetServerTimeStamp(Noon + 5400, false);
    actions->AddTimingActionWithTimeInterval(note, 6, "x"); // 18:00 and midnight are ahead
    actions->AddTimingActionWithTimeInterval(note, 0, "x");
    actions->AddTimingActionWithTimeInterval(note, 25, "x");
    time->SetServerTimeStamp(Noon + 6 * 3600, false);
    Step(51);
    EXPECT_THAT(Take(), ElementsAre("x@1080"));
    // The midnight action fires twelve hours late and carries the minute it ran at. The new day
    // isn't filled again, so the last check finds nothing.
    time->SetServerTimeStamp(Noon + 86400, false);
    Step(51);
    EXPECT_THAT(Take(), ElementsAre("x@720"));
    Step(51);
    EXPECT_THAT(Take(), ElementsAre());
}

TEST_F(TimingActions, EveryHourRingsOnceWhateverTheCheckReads)
{
    Alarm alarm;
    time->SetServerTimeStamp(Noon + 3598, false);
    Step(51);
    EXPECT_EQ(alarm.rings, 0);
    time->SetServerTimeStamp(Noon + 3601, false); // the full second itself was missed
    Step(51);
    EXPECT_EQ(alarm.rings, 1);
    // Several checks fit into 200 steps, but 13:00 has already rung and isn't repeated.
    time->SetServerTimeStamp(Noon + 3598, false); // a reply sets the clock back a little
    Step(200);
    EXPECT_EQ(alarm.rings, 1);
}

TEST_F(TimingActions, EnergyIsLookedAtOnceItMayHaveGrown)
{
    struct Ear : Engine::Object
    {
        void Hear(Engine::Object*, TavNotification::TavEventArgs*) { ++heard; }
        int heard = 0;
    } ear;
    using TavNotification::Events;
    TavNotification::NotificationCenter::GetInstance().AddEventHandler<&Ear::Hear>(
        Events::REFRESH_PLAYER_ENERGY, ear);
    Testing::LoadTables({{"global_setting", R"([{"id": "energyRegenerationRate", "value": 300}])"}});
    auto& data = DataCenterManager::GetInstance();
    data.UpdateUserDataByKey("player_info", Engine::Json::Object());
    // 290 seconds are short of the regeneration rate of 300, so no event is posted yet.
    data.UpdateUserDataByKey("player_info&&energyCTS", Noon - 290);
    Step(51);
    EXPECT_EQ(ear.heard, 0);
    data.UpdateUserDataByKey("player_info&&energyCTS", Noon - 300);
    Step(51);
    EXPECT_EQ(ear.heard, 1);
}

} // namespace
