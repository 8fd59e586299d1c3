/*
 * Checks how LongFrames::Step divides the time of one frame into parts. Watcher notes the length
 * of each part in milliseconds from OnFrame, and "seen" from a routine that waits for the end of
 * the frame, so a single string shows both how often the game stepped and which step led to a
 * picture.
 */
#include "client/startup/LongFrames.h"
#include "client/battle/BattleManager.h"
#include "engine/core/Text.h"
#include "tests/support/SteppedWorld.h"

namespace
{

using namespace Engine;
using TavGamePlay::BattleTypes;

/// Whoever goes by frames, and whoever waits for the picture.
struct Watcher : Component
{
    std::string seen;
    double work = 0; // that a frame makes, in seconds
    bool isLast = false;

    void OnEnabled() override { StartRoutine(AwaitPictures()); }
    void OnFrame() override
    {
        seen += Concat(std::lround(Time::Delta() * 1000), " ");
        // Moves the clock on as if the frame had taken that long to compute.
        Clock::Advance(work);
        isLast ? World::Quit() : void();
    }
    Routine AwaitPictures()
    {
        for (;;)
        {
            co_await EndOfFrame();
            seen += "seen ";
        }
    }
};

struct LongFrames : Testing::SteppedWorld
{
    std::string Take(float frameTime)
    {
        watcher.seen.clear();
        Client::LongFrames::Step(*world, frameTime);
        return watcher.seen;
    }

    TavGamePlay::BattleManager& battle = Node::Create("battle").Add<TavGamePlay::BattleManager>();
    Watcher& watcher = Node::Create("watcher").Add<Watcher>();
};

TEST_F(LongFrames, OfAFightAreTakenInPartsOfWhichTheLastIsSeen)
{
    const struct
    {
        // The scale counts before the division: 33 ms at 1.8 are 59.4, taken as two parts of 29.7.
        // For RPVP 33 ms at 4 stay one part of 132.
        BattleTypes type;
        float scale;
        float frameTime;
        const char* seen;
    } cases[]{
        {BattleTypes::PVE, 1, 0.033f, "33 seen "},     {BattleTypes::PVE, 1.8f, 0.033f, "30 30 seen "},
        {BattleTypes::PVE, 1, 0.1f, "33 33 33 seen "}, {BattleTypes::PVE, 0, 0.1f, "0 seen "},
        {BattleTypes::None, 1, 0.1f, "100 seen "},   // at home nobody wins
        {BattleTypes::RPVP, 4, 0.033f, "132 seen "}, // the server decides
    };
    for (const auto& [type, scale, frameTime, seen] : cases)
    {
        battle.type = type;
        Time::SetScale(scale);
        EXPECT_EQ(Take(frameTime), seen) << frameTime << " at " << scale;
    }
}

TEST_F(LongFrames, GetNoLongerThroughTheirParts)
{
    battle.type = BattleTypes::PVE;
    watcher.work = 0.05;
    // 200 ms would be five parts of 40. Two of them cost 0.1 s of work, and the remaining three
    // are then taken at once as 120.
    EXPECT_EQ(Take(0.2f), "40 40 120 seen ") << "the game keeps its speed, however slow the machine";
}

TEST_F(LongFrames, EndWithThePartThatEndsTheProgram)
{
    battle.type = BattleTypes::PVE;
    watcher.isLast = true;
    // The first of three parts quits, so neither the others nor the picture follow.
    EXPECT_EQ(Take(0.1f), "33 ");
}

} // namespace
