/*
 * Plays the whole way from the start of the game through the publisher's login page into the
 * village, with the game server and the publisher's server both answering. Enter presses the
 * button on the login panel and waits for the page; the test then submits a name and follows the
 * connection until it is in the game. A second player takes the same way and loses his connection
 * on it.
 */
#include "client/base/Services.h"
#include "client/base/Settings.h"
#include "client/net/NetWorkConnection.h"
#include "client/playerdata/Player.h"
#include "client/publisher/sdk/SDKData.h"
#include "engine/core/Text.h"
#include "engine/widgets/EventListener.h"
#include "tests/net/GameSession.h"
#include "tests/publisher/FreshPhone.h"

namespace
{

using GameOrvani::SDKData;

class PublisherRoad : public Testing::GameSession, protected Testing::FreshPhone
{
protected:
    PublisherRoad()
    {
        // One server object supplies both sets of settings, so the token that the publisher issues
        // can be checked where the game logs in.
        Client::Settings::Use(Engine::Json::Object(
            {{"server", server.GetClientSettings()}, {"publisher", server.GetPublisherSettings()}}));
    }

    void Enter()
    {
        const auto find = [] { return Engine::Node::Find("LoginPanel/Bottom/Enter"); };
        ASSERT_TRUE(StepUntil([&find] { return find() != nullptr; }));
        Engine::EventListener::Get(*find()).OnClick();
        ASSERT_TRUE(StepUntil([] { return Shows("/MobileStartV8.shtml"); }));
    }
};

TEST_F(PublisherRoad, LeadsFromTheVersionCheckToTheVillage)
{
    // Set before Start, because the client learns it on the way to the login page; FreshPhone has
    // put the flag to false.
    server.isSDKTest = true;
    Start();
    Enter();
    EXPECT_TRUE(SDKData::Get().TestMode);
    GetView().Submit(0, {{"name", "Ariane"}});
    ASSERT_TRUE(StepUntil([this] { return connection->IsInGame; }));
    EXPECT_EQ(Engine::Scenes::GetActiveName(), "MainScene");
    EXPECT_EQ(Read("player_info&&roleName"), Engine::Json("Ariane"));
    ASSERT_TRUE(StepUntil([] { return !SDKData::Get().RoleId.empty(); })); // what the menu's pages ask for
    EXPECT_EQ(SDKData::Get().RoleId, Engine::ToText(Client::Services::player->UID));
    EXPECT_EQ(server.GetPublisher().FindName(connection->player.UserId, connection->player.Token), "Ariane");
    EXPECT_FALSE(HasLogged(connection->player.Token));

    // Another one on the same phone, whose connection is lost on his way.
    connection->LogoutGame();
    Enter();
    // From here on connections are refused, so the publisher's login leads to the panel and not
    // into the game.
    server.SetFaults({.isRefusing = true});
    GetView().Submit(0, {{"name", "Corvin"}});
    ASSERT_TRUE(StepUntil([] { return IsShown("ReConnectNetWorkPanel"); }));
    server.SetFaults({});
    Press("ReConnectNetWorkPanel", "Again");
    ASSERT_TRUE(StepUntil([this] { return connection->IsInGame; }));
    EXPECT_EQ(Read("player_info&&roleName"), Engine::Json("Corvin"));
}

} // namespace
