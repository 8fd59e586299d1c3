/*
 * Breaks scripts on purpose and checks that the game can still be played. One way is to put a
 * failing function wherever the client calls scripts or tells them of events; the other is to
 * overwrite panel scripts with damaged ones. The tests start the client first, since Run and the
 * script folder are used after that, and then step it until the expected panel or state is there.
 */
#include "client/base/NotificationCenter.h"
#include "client/net/NetWorkConnection.h"
#include "client/script/LuaConst.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Class.h"
#include "engine/core/Text.h"
#include "engine/input/Input.h"
#include "engine/input/KeyCode.h"
#include "engine/io/Files.h"
#include "tests/battle/LevelSession.h"

namespace
{

/// What makers of scripts get wrong costs them what the script does, and not the game.
class FailingScripts : public Testing::LevelSession
{
protected:
    /// Each event that the client tells of has somebody who fails when he hears it.
    static void FailAtEachEvent()
    {
        // A global function, so that the later calls of Run can refer to it by name.
        Run("function fail() error('a mistake') end");
        for (const auto& [name, handlers] : TavNotification::Events::EventTable())
        {
            Run(Engine::Concat("TavNotification.NotificationCenter.GetInstance():AddEventHandler('", name,
                               "', fail)"));
        }
        Run("for id = 1, 7000 do ClientEvents:On(id, fail) DataEvents:On(id, fail) end");
    }
    /// All that the client asks and tells the scripts, but for their panels and events.
    static void FailAtEachCall()
    {
        for (const Engine::Class::Member& member : Engine::FindClass<Client::CoreBindLua>()->GetMembers())
        {
            const bool isFunction = member.type->kind == Engine::Type::Kind::Function;
            // Panels must still open and events must still reach their handlers, or the failures
            // there would never be met.
            if (isFunction && member.name.find("Panel") == std::string::npos &&
                !member.name.starts_with("Distribute"))
            {
                Run(Engine::Concat("CoreBindLua.GetInstance().", member.name, " = fail"));
            }
        }
    }
};

TEST_F(FailingScripts, KeepNobodyFromPlaying)
{
    ExpectErrors({"a mistake"});
    Start();
    // After the start, but before the login, so that logging in already meets the failing
    // handlers.
    FailAtEachEvent();
    FailAtEachCall();
    LogIn();
    ASSERT_TRUE(StepFor(10, IsAtHome));
    Begin(10001);
    ASSERT_TRUE(StepFor(60, IsFighting));
    ASSERT_TRUE(Play({"BattleVictoryPanel"}));
    Leave();
    ASSERT_TRUE(StepFor(30, IsAtHome));

    connection->ReConnectNetWork();
    // Waits for the connection to drop first; otherwise the next wait could end at once, on the
    // state from before.
    ASSERT_TRUE(StepUntil([this] { return !connection->IsInGame; }));
    ASSERT_TRUE(StepUntil([this] { return connection->IsInGame; }));
    LogOut();
}

TEST_F(FailingScripts, LeadANewcomerHomeWhenHisFirstFightCannotBegin)
{
    ExpectErrors({"a mistake"});
    Start();
    // Only this one call fails here, so what is tested is the way home and not the other failures.
    Run("CoreBindLua.GetInstance().StartFirstBattleGuideFunc = function() error('a mistake') end");
    LogIn("Newcomer");
    EXPECT_TRUE(StepFor(20, IsAtHome));
}

TEST_F(FailingScripts, APanelWhoseScriptIsDamagedCanBeLeftAndAsksForARepair)
{
    Start();
    LogIn();
    ASSERT_TRUE(StepFor(10, IsAtHome));
    // The table is never closed, so Lua cannot even parse the file.
    ASSERT_TRUE(Engine::Files::Write(Client::LuaConst::luaResDir() / "panels/ShoppingMallPanel.lua",
                                     "local ShoppingMallPanel = {"));
    const auto press = [this](Engine::KeyCode key)
    {
        Engine::Input::PressKey(key);
        Engine::Input::ReleaseKey(key);
        Step(20);
    };
    // The panel is left once by key and once by its button, and asks for the repair anew each time
    // it is shown.
    for (const bool byKey : {true, false})
    {
        Client::UIManager::ShowUIPanel("ShoppingMallPanel");
        ASSERT_TRUE(StepUntil([] { return IsShown("ShoppingMallPanel"); }));
        Step(30);
        EXPECT_TRUE(IsShown("ConfirmCancelPanel")) << byKey;
        press(Engine::KeyCode::Escape); // he can mend it later
        // The first Escape answers only the question; the panel beneath needs a step of its own.
        EXPECT_FALSE(IsShown("ConfirmCancelPanel"));
        EXPECT_TRUE(IsShown("ShoppingMallPanel"));
        if (byKey)
        {
            press(Engine::KeyCode::Escape);
        }
        else
        {
            Press("ShoppingMallPanel", "Close");
            Step(20);
        }
        EXPECT_FALSE(IsShown("ShoppingMallPanel"));
    }
    EXPECT_TRUE(HasLogged("panels/ShoppingMallPanel.lua"));

    // What a script throws may be no text, and its own way out may fail.
    ASSERT_TRUE(Engine::Files::Write(Client::LuaConst::luaResDir() / "panels/RecruitPanel.lua", "error({})"));
    Client::UIManager::ShowUIPanel("RecruitPanel");
    ASSERT_TRUE(StepUntil([] { return IsShown("ConfirmCancelPanel"); }));
    press(Engine::KeyCode::Escape);
    // Replaces the function in the module table that require returns. The panel has to close
    // although its own handler for the key throws.
    Run("require('panels.LevelMapPanel').OnBackKey = function() error('a mistake') end");
    Client::UIManager::ShowUIPanel("LevelMapPanel");
    ASSERT_TRUE(StepUntil([] { return IsShown("LevelMapPanel"); }));
    press(Engine::KeyCode::Escape);
    EXPECT_FALSE(IsShown("LevelMapPanel"));
    // This script loads but fails while the panel is being set up; its close button must work all
    // the same.
    Run("require('panels.ChatPanel').OnNew = function() error('half made') end");
    Client::UIManager::ShowTipPanel("ChatPanel", {});
    ASSERT_TRUE(StepUntil([] { return IsShown("ChatPanel"); }));
    Step(30);
    Press("ChatPanel", "Close");
    Step(20);
    EXPECT_FALSE(IsShown("ChatPanel"));
    for (const char* error : {"panels/RecruitPanel.lua throws no text", "a mistake", "half made"})
    {
        EXPECT_TRUE(HasLogged(error)) << error;
    }

    // What comes by itself over a fight goes with a tap, too.
    ASSERT_TRUE(Engine::Files::Write(Client::LuaConst::luaResDir() / "panels/BossIntroducePanel.lua", "="));
    Client::UIManager::ShowTipPanel("BossIntroducePanel", {});
    ASSERT_TRUE(StepUntil([] { return IsShown("ConfirmCancelPanel"); }));
    press(Engine::KeyCode::Escape);
    Press("BossIntroducePanel", "Band");
    Step(30);
    EXPECT_FALSE(IsShown("BossIntroducePanel"));
    EXPECT_TRUE(HasLogged("panels/BossIntroducePanel.lua"));

    // The repair begins where the game does, and leaves no account behind.
    Client::UIManager::ShowUIPanel("RecruitPanel");
    ASSERT_TRUE(StepUntil([] { return IsShown("ConfirmCancelPanel"); }));
    Step(30);
    // Return accepts the repair, where Escape put it off above.
    press(Engine::KeyCode::Return);
    ASSERT_TRUE(StepUntil([] { return IsShown("LoginPanel"); }));
    EXPECT_EQ(Engine::Scenes::GetActiveName(), "LoginScene");
    EXPECT_FALSE(connection->IsInGame);
    LogIn();
    ASSERT_TRUE(StepFor(10, IsAtHome));
    // This script was overwritten with one that throws. That the panel now opens without the
    // question shows that the repair has replaced it.
    Client::UIManager::ShowUIPanel("RecruitPanel");
    ASSERT_TRUE(StepUntil([] { return IsShown("RecruitPanel"); }));
    Step(30);
    EXPECT_FALSE(IsShown("ConfirmCancelPanel"));
}

} // namespace
