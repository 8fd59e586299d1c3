/*
 * Plays against a server that delays, cuts, damages or loses messages, then checks that both sides
 * hold the same account. Each round draws one kind of fault and takes 60 steps, in which Play
 * sends mission results and deals with the panels that trouble brings up. Afterwards the faults
 * end, the connection is cut once more, and the test waits until the player is in the game and no
 * request is open. Only then are player data, missions and items compared.
 */
#include "client/net/NetWorkConnection.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "tests/net/GameSession.h"

#include <random>

namespace
{

using namespace Client;
using Engine::Json;

/// A player who goes on playing, whatever the server does to him.
class FaultyServer : public Testing::GameSession
{
protected:
    // Gives 0 to below - 1, so below must be at least 1. The seed is fixed, so the same order of
    // calls draws the same numbers.
    int Draw(int below) { return static_cast<int>(random() % static_cast<unsigned>(below)); }

    void ChangeFaults()
    {
        // The first entry is a server without faults, so about one round in nine plays
        // undisturbed.
        const Tools::Faults faults[] = {{},
                                        {.delay = 0.05},
                                        {.isSilent = true},
                                        {.isByteWise = true},
                                        {.batch = 3},
                                        {.cutChance = 0.2},
                                        {.damageChance = 0.2},
                                        {.lossChance = 0.2},
                                        {.isRefusing = true}};
        server.SetFaults(faults[Draw(std::size(faults))]);
        // About one round in six also begins with a lost connection, half of them by Kick and half
        // by Cut.
        if (Draw(6) == 0)
        {
            if (Draw(2) == 0)
            {
                server.GetConnector().Kick();
            }
            else
            {
                server.GetConnector().Cut();
            }
        }
    }

    void Play()
    {
        // No more than three results are under way at once, so they don't pile up while the server
        // is silent.
        if (open < 3)
        {
            const Json result =
                Json::Object({{"missionId", 10001 + Draw(6)}, {"starLevel", Draw(8)}, {"reviveCount", 0}});
            // Raised before Request, so that open couldn't fall below zero even if the callback
            // ran within the call.
            ++open;
            ++asked;
            connection->Request("connector.battleHandler.endMissionBattle", result,
                                [this](bool, const Json&) { --open; });
        }
        // The panel is left alone three times in four, so reconnecting comes after pauses of
        // different lengths.
        if (IsShown("ReConnectNetWorkPanel") && Draw(4) == 0)
        {
            UIManager::CloseTipPanel("ReConnectNetWorkPanel");
            connection->ReConnectNetWork();
        }
        if (IsShown("RequestErrorPanel"))
        {
            UIManager::CloseTipPanel("RequestErrorPanel");
        }
        if (IsShown("ConfirmCancelPanel"))
        {
            Confirm();
        }
    }

    std::minstd_rand random{5};
    int open = 0; // requests whose callback has not run
    int asked = 0;
};

TEST_F(FaultyServer, LeavesTheSameAccountOnBothSides)
{
    // FAULTS=10000 plays for an hour or two.
    const char* wanted = std::getenv("FAULTS");
    // A text that isn't a number gives 0 rounds, and then the expectations about entries and
    // requests fail.
    const int rounds = wanted != nullptr ? Engine::ParseInt(wanted).value_or(0) : 40;
    failsForErrors = false; // it is told of whatever the server does
    Start();
    LogIn();
    int entries = 0;
    bool wasInGame = true;
    for (int round = 0; round < rounds; ++round)
    {
        ChangeFaults();
        for (int i = 0; i < 60; ++i)
        {
            Play();
            Step(1, 0.1f); // half a minute is over in a moment
            // Counts each change from outside to inside, not the steps spent there. As wasInGame
            // begins as true, the log-in above isn't counted, and one entry already proves that
            // the player found his way back.
            entries += connection->IsInGame && !wasInGame ? 1 : 0;
            wasInGame = connection->IsInGame;
        }
    }
    EXPECT_GT(entries, 0);
    EXPECT_GT(asked, 10);

    // The server comes to its senses. What was asked for is answered, and the next entry brings the rest.
    server.SetFaults({});
    // Forces a new connection, so the waits below begin either with the panel or with the player
    // out of the game.
    server.GetConnector().Cut();
    const auto mend = [this]
    {
        if (IsShown("ReConnectNetWorkPanel"))
        {
            UIManager::CloseTipPanel("ReConnectNetWorkPanel");
            connection->ReConnectNetWork();
        }
        return connection->IsInGame && open == 0;
    };
    ASSERT_TRUE(StepUntil([this] { return IsShown("ReConnectNetWorkPanel") || !connection->IsInGame; }));
    ASSERT_TRUE(StepUntil(mend)) << open;
    // Heroes who have grown are weighed after an entry: then it takes another one to bring their strength.
    Json game = Json::Object();
    // While game is still empty the comparison differs, which brings the first entry; the second
    // is made only if the two sides still disagree.
    for (int entry = 0; entry < 2 && Read("player_info") != game["player_info"]; ++entry)
    {
        connection->ReConnectNetWork();
        // The old connection may still count as in the game, and without this wait the next one
        // could be over at once.
        ASSERT_TRUE(StepUntil([this] { return !connection->IsInGame; }));
        ASSERT_TRUE(StepUntil([this] { return connection->IsInGame; }));
        game = server.GetGame("Ariane");
    }
    EXPECT_EQ(Read("player_info"), game["player_info"]);
    EXPECT_EQ(Read("user_mission"), game["user_mission"]);
    // From row 1 on, the first column is what the client is asked for and the second the count it
    // has to give.
    for (size_t i = 1; i < game["user_item"].Size(); ++i)
    {
        const Json row = game["user_item"].At(i);
        EXPECT_EQ(InstanceDataManager::GetInstance().GetInventoryCount(row.At(0).AsInt()), row.At(1).AsInt());
    }
    std::printf("%d results sent, %d entries into the game\n", asked, entries);
}

} // namespace
