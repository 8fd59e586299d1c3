/*
 * Plays a tester who gets packages from the server before the game itself starts. The fixture lays
 * a good archive and a broken one on the server, loads the start scene and waits until the panel
 * lists both. The tests click nodes by name, step until "Busy" is gone, and read the outcome from
 * the labels, from the files in the data folder and from the flag that tells whether the scripts
 * have started.
 */
#include "client/base/DiskManager.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/net/NetWorkConnection.h"
#include "client/ui/panels/UIManager.h"
#include "engine/io/Files.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Toggle.h"
#include "tests/net/GameSession.h"
#include "tests/support/Archives.h"
#include "tests/support/StepUntil.h"

namespace
{

using Client::CoreBindLua;
using Engine::Files;
using Engine::Node;

/// The server has packages for testers: the start stops there.
class DebugUpdate : public Testing::GameSession
{
protected:
    DebugUpdate()
    {
        // Both packages must lie there before Open, which waits for exactly two rows in the list.
        Pack("music.zip", "Lua/Lua/Music.lua");
        EXPECT_TRUE(Files::Write(packages / "broken.zip", "no archive"));
        Open();
    }
    void Open()
    {
        OpenSample();
        Engine::Scenes::Load("Startup");
        EXPECT_TRUE(StepUntil([] { return Find("List") != nullptr && Find("List")->GetChildCount() == 2; }));
    }
    void Pack(const std::string& package, const std::string& name) const
    {
        Testing::WriteArchive(packages / package, {{name, "-- a test"}});
    }
    static Node* Find(const std::string& name) { return Node::Find("DebugUpdatePanel/" + name); }
    // Calls the handler directly. The node is dereferenced unchecked, so a test may only click
    // what is there by then.
    static void Click(const std::string& name) { Engine::EventListener::Get(*Find(name)).OnClick(); }
    static std::string StateOf(const std::string& package)
    {
        return Find("List/" + package + "/State")->Get<Engine::Label>()->GetText();
    }

    const std::filesystem::path packages = serverFolder / "files/packages/debug";
};

TEST_F(DebugUpdate, PackagesAreInstalledBeforeTheGame)
{
    ExpectErrors({"broken.zip"});
    Click("Download"); // nothing is ticked
    Step(3);
    EXPECT_EQ(Find("Busy"), nullptr);
    for (const char* package : {"broken.zip", "music.zip"})
    {
        EXPECT_EQ(StateOf(package), "未下载");
        Find(std::string("List/") + package)->Get<Engine::Toggle>()->SetValue(true);
    }
    Click("Download");
    Step();
    EXPECT_NE(Find("Busy"), nullptr);
    Click("Enter"); // not now
    ASSERT_TRUE(StepUntil([] { return Find("Busy") == nullptr; }));
    EXPECT_EQ(StateOf("music.zip"), "已下载");
    EXPECT_EQ(StateOf("broken.zip"), "未下载");
    EXPECT_EQ(Files::Read(folder / "data/Lua/Lua/Music.lua"), "-- a test");
    // The click on Enter during the download was dropped, not kept for later: the scripts have not
    // started even now that "Busy" is gone.
    EXPECT_FALSE(CoreBindLua::GetInstance().IsLuaStartupSuccess);
    // The label follows the last attempt: a package that was installed before goes back to "未下载"
    // when its new archive cannot be unpacked.
    EXPECT_TRUE(Files::Write(packages / "music.zip", "broken meanwhile"));
    ExpectErrors({"broken.zip", "music.zip"});
    Click("Download");
    Step();
    ASSERT_TRUE(StepUntil([] { return Find("Busy") == nullptr; }));
    EXPECT_EQ(StateOf("music.zip"), "未下载");
    Pack("music.zip", "Lua/Lua/Music.lua");
    Click("Download");
    Step();
    ASSERT_TRUE(StepUntil([] { return Find("Busy") == nullptr; }));
    EXPECT_EQ(StateOf("music.zip"), "已下载");

    // No package brought this script, so Clear must put it aside in OwnScripts before data/Lua
    // goes.
    EXPECT_TRUE(Files::Write(folder / "data/Lua/Lua/Try.lua", "-- mine"));
    Click("Clear");
    EXPECT_EQ(Files::Read(folder / "data/OwnScripts/Try.lua"), "-- mine");
    EXPECT_EQ(StateOf("music.zip"), "未下载");
    EXPECT_FALSE(std::filesystem::exists(folder / "data/Lua"));
    Click("Cleared/OK");
    EXPECT_EQ(Find("Cleared"), nullptr);
    Click("Enter");
    EXPECT_TRUE(StepUntil([] { return CoreBindLua::GetInstance().IsLuaStartupSuccess; }));
}

/// The repair empties the folders: nothing may write there any more.
TEST_F(DebugUpdate, ARepairEndsIt)
{
    Find("List/music.zip")->Get<Engine::Toggle>()->SetValue(true);
    Click("Download");
    // Posted without a step after the click, so the repair meets a download that has only just
    // been asked for.
    TavNotification::NotificationCenter::GetInstance().PostNotification(TavNotification::Events::FIX_CLIENT);
    Step(3);
    EXPECT_EQ(Node::Find("DebugUpdatePanel"), nullptr);
    EXPECT_FALSE(std::filesystem::exists(folder / "data/Lua/Lua/Music.lua"));
}

/// It has fetched a package, or begun to unpack it, and goes before it hears of the end.
TEST_F(DebugUpdate, WhatItHasBegunEndsWithoutIt)
{
    // For a file that is not there, file_size gives the largest possible number instead of
    // throwing. That equals no real size, so a missing file counts as not fetched.
    const auto isFetched = [this]
    {
        std::error_code error;
        return std::filesystem::file_size(Client::DiskManager::GetDebugTempDataPath() / "music.zip", error) ==
               std::filesystem::file_size(packages / "music.zip");
    };
    const auto isUnpacked = []
    {
        const Node* const text = Find("Busy/Text");
        return text != nullptr && text->Get<Engine::Label>()->GetText().starts_with("正在解压");
    };
    for (const bool waitsForBoth : {false, true})
    {
        Find("List/music.zip")->Get<Engine::Toggle>()->SetValue(true);
        Click("Download");
        // The first round waits with an empty step: the scene stands still, so the panel cannot
        // notice that its file has come. The second needs real steps, as the text changes only
        // while the panel runs.
        ASSERT_TRUE(waitsForBoth ? StepUntil(isUnpacked) : Testing::StepUntil([] {}, isFetched));
        Node::Find("DebugUpdatePanel")->Destroy();
        Step(3);
        End(); // by then its threads have told what they had to tell
        Open();
    }
}

TEST_F(DebugUpdate, AnotherRouteAsksTheServerAgain)
{
    Client::UIManager::ShowSwitchNetworkPanel();
    Step(2);
    Node& panel = *Node::Find("SwitchNetworkPanel");
    EXPECT_TRUE(panel.FindChild("Route2")->Get<Engine::Toggle>()->GetValue());
    // A value that no route has, so that the address found after the toggle can only come from the
    // toggle.
    Client::NetWorkConnection::GATE_WAY_URL = "elsewhere";
    panel.FindChild("Route1")->Get<Engine::Toggle>()->SetValue(true);
    EXPECT_EQ(Client::NetWorkConnection::GATE_WAY_URL, server.GetAddress());
    // The start has already asked for the version, so only a rise above this count shows a new
    // question.
    const int before = server.versionChecks;
    panel.FindChild("Confirm")->Get<Engine::Button>()->OnClick();
    EXPECT_TRUE(StepUntil([&] { return server.versionChecks > before; }));
    EXPECT_EQ(Node::Find("SwitchNetworkPanel"), nullptr);
}

} // namespace
