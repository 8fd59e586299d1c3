/*
 * Runs the bridge between client and scripts on small Lua files that the fixture writes to a
 * temporary folder. The scripts append words to the global `trace`, and a test compares the whole
 * text, so it checks what ran as well as the order. A test first writes the files it needs, then
 * calls StartUpLua, then causes frames or events, and finally reads the text through a script
 * function `tell`. The bridge, the settings and the notification centre are reached through static
 * calls and are not owned by a test. The test at the end runs no scripts and checks the list of
 * classes.
 */
#include "client/script/CoreBindLua.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Settings.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/script/LuaBinder.h"
#include "client/script/LuaConst.h"
#include "client/script/LuaFileUtils.h"
#include "engine/device/Application.h"
#include "engine/io/Files.h"
#include "tests/support/Folders.h"
#include "tests/support/SteppedWorld.h"
#include "tests/support/TemporaryFolder.h"

using namespace Client;
using testing::HasSubstr;

namespace
{

/// Scripts in a data folder of their own. They append to the global text `trace`.
class CoreBindLuaTest : public Testing::SteppedWorld
{
protected:
    CoreBindLuaTest()
    {
        Engine::Application::persistentFolder = folder.GetPath();
        // Decipher depends on these settings: once a test has emptied them, even an undamaged file
        // is refused.
        Settings::Use(*Engine::Json::Parse(
            R"({"scripts": {"passPhrase": "twelve bytes", "salt": "saltsalt", "vector": "0123456789abcdef"}})"));
        // The entrance script looks this node up by its name and starts the trace with "no looper"
        // if it finds no component on it.
        Engine::Node::Create("daemon");
        // Defines the functions the bridge calls, most of which leave a word in the trace. Update
        // clears `fail` before it raises the error, so just one frame breaks and the next can show
        // that frames go on.
        Write("LuaEntrance", R"(
            trace = "entrance"
            if not Engine.Node.FindActive("daemon"):GetComponent(typeof(Engine.Component)) then trace = "no looper" end
            for _, name in ipairs({"InitGuide", "ShowPanelByName", "IsInGuide"}) do
                _G[name] = function() return true end
            end
            function DistributeCSEvents(id, values)
                trace = trace .. " event" .. id .. (values and ":" .. values[1] or "")
            end
            function Update(dt) trace = trace .. " frame"; if fail then fail = false; error("broken frame") end end
            function UnRequireAllLuaFiles() trace = trace .. " unrequire" end
            function Main() trace = trace .. " main" end)");
        // This default has no `tell`, so a test that calls Trace must write a script that defines
        // one.
        Write("CSGuideAssistant", "trace = trace .. ' guide'; function CloseGuidePanel() end");
    }
    ~CoreBindLuaTest() override
    {
        // The bridge outlives the fixture, and without this the next test would meet a running
        // script state. It happens before the members go, so the folder still exists at this
        // point.
        CoreBindLua::Shutdown();
        Settings::Use({});
    }

    void Write(const std::string& module, std::string_view text) const
    {
        // ASSERT_TRUE needs a function that returns void, and a failure leaves just this function;
        // the calling test goes on.
        ASSERT_TRUE(Engine::Files::Write(LuaConst::luaResDir() / (module + ".lua"), text));
    }
    std::string Trace()
    {
        std::string trace;
        // The script gets a C++ function and calls it with the text. It refers to the local
        // `trace`, so a script may call it during `tell` but must not keep it for later.
        const auto take =
            Engine::ToValue(std::function<void(std::string)>([&trace](std::string text) { trace = text; }));
        bridge.Find("tell")(take);
        return trace;
    }

    Testing::TemporaryFolder folder;
    CoreBindLua& bridge = CoreBindLua::GetInstance();
};

TEST_F(CoreBindLuaTest, StartsInItsOrderAndReloads)
{
    Write("CSGuideAssistant", "trace = trace .. ' guide'; function tell(take) take(trace) end");
    bridge.StartUpLua();
    EXPECT_EQ(Trace(), "entrance guide main");
    EXPECT_TRUE(bridge.IsInGuide());
    EXPECT_FALSE(bridge.CheckEndBattleGuide()); // nobody defined it
    // Without NeedDisposeLuaState a second start runs Main again and nothing else.
    bridge.StartUpLua();
    EXPECT_EQ(Trace(), "entrance guide main main");

    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.PostNotificationToLUA(5); // they have not reported yet
    bridge.LuaStartUpCallBack();
    bus.PostNotificationToLUA(6, TavNotification::NotificationCenter::Array(std::string("x")));
    bridge.NeedDisposeLuaState = true;
    bridge.StartUpLua();
    // Event 5 was posted before the scripts had reported and is dropped, not delivered late. The
    // reload runs the guide and Main again but not the entrance, whose word stands just once.
    EXPECT_EQ(Trace(), "entrance guide main main event6:x unrequire guide main");
}

TEST_F(CoreBindLuaTest, AReloadEndsWhatForgottenFilesHadSubscribed)
{
    // The file subscribes each time it runs, and the reload runs it a second time. If the first
    // subscription survived, one event would write " heard" twice.
    Write("CSGuideAssistant", R"(
        function tell(take) take(trace) end
        TavNotification.NotificationCenter.GetInstance():AddEventHandler("skill_is_cd", function() trace = trace .. " heard" end))");
    bridge.StartUpLua();
    bridge.NeedDisposeLuaState = true;
    bridge.StartUpLua();
    TavNotification::NotificationCenter::GetInstance().PostNotification("skill_is_cd");
    EXPECT_EQ(Trace(), "entrance main unrequire main heard");
}

TEST_F(CoreBindLuaTest, WhatTheGuideDefinesIsThereAgainAfterAReload)
{
    // Two of these names are defined by the entrance as well. The trace tells whose functions are
    // called: the entrance's Update would write " frame", and its ShowPanelByName nothing.
    Write("CSGuideAssistant", R"(
        function tell(take) take(trace) end
        for _, name in ipairs({"ShowPanelByName", "OnClosePanelByName", "Update"}) do
            _G[name] = function() trace = trace .. " " .. name end
        end)");
    bridge.StartUpLua();
    bridge.NeedDisposeLuaState = true;
    bridge.StartUpLua();
    bridge.ShowPanelFunc();
    bridge.OnClosePanelFunc();
    Step();
    EXPECT_EQ(Trace(), "entrance main unrequire main ShowPanelByName OnClosePanelByName Update");
}

TEST_F(CoreBindLuaTest, ScriptsReadWhatEventsAndQueriesAnswer)
{
    // Three pushes and one Pop leave a Count of 1, because the second "Shop" does not make a
    // further entry. The next part gives "4nil0": setting skillId to nil removes it, and replacing
    // the first Data with an empty one leaves the second object's Data as it was.
    Write("CSGuideAssistant", R"(
        function tell(take) take(trace) end
        TavNotification.NotificationCenter.GetInstance():AddEventHandler("skill_is_cd", function(sender, arguments)
            trace = trace .. " skill " .. arguments.Data.skillId
        end)
        local wall = Engine.Node.Create("wall")
        wall.position = Vector3(0, 0, 5)
        wall:AddComponent(Engine.BoxCollider)
        local panels = LumoplayStack()
        for _, name in ipairs({"Shop", "Map", "Shop"}) do panels:Push(name) end
        trace = trace .. " " .. panels:Pop() .. panels.Count
        local arguments = TavNotification.TavEventArgs()
        arguments.Data = {actorId = 4, skillId = 5}
        arguments.Data.skillId = nil
        local others = TavNotification.TavEventArgs()
        others.Data = arguments.Data
        arguments.Data = {}
        trace = trace .. " " .. others.Data.actorId .. tostring(others.Data.skillId) .. arguments.Data.Count
        function measure() trace = trace .. " wall at " .. Engine.Physics.Raycast(Vector3(0, 0, 0), Vector3(0, 0, 1), 9).distance end)");
    bridge.StartUpLua();
    TavNotification::TavEventArgs arguments;
    arguments.Set(TavNotification::EventKeys::SkillId, 7);
    TavNotification::NotificationCenter::GetInstance().PostNotification("skill_is_cd", nullptr, &arguments);
    Step();
    bridge.Find("measure")();
    // The ray ends at the near side of the wall, at 4.5, half a unit before its centre at 5.
    EXPECT_EQ(Trace(), "entrance Shop1 4nil0 main skill 7 frame wall at 4.5");
}

TEST_F(CoreBindLuaTest, EnteringTheGameHasTheScriptsPrepareTheirSettings)
{
    Write("CSGuideAssistant", R"(
        function InitLocalSettings() trace = trace .. " settings" end
        function tell(take) take(trace) end)");
    bridge.StartUpLua();
    bridge.LuaStartUpCallBack();
    // The test does not call the script function itself; loading the game data has to lead to
    // InitLocalSettings.
    DataCenterManager::GetInstance().InitGameData(Engine::Json::Object());
    EXPECT_EQ(Trace(), "entrance main settings");
}

TEST_F(CoreBindLuaTest, ScriptsCannotStartThemselvesAnew)
{
    // The pcall keeps the refusal from ending the start, so " main" still follows. If the reason
    // is another than expected, its text lands in the trace and shows up in the failure.
    Write("CSGuideAssistant", R"(
        local isDone, reason = pcall(function() CoreBindLua.GetInstance():StartUpLua() end)
        trace = trace .. " " .. tostring(isDone) .. (reason:find("can't start themselves") and "!" or reason)
        function tell(take) take(trace) end)");
    bridge.StartUpLua();
    EXPECT_EQ(Trace(), "entrance false! main");
}

TEST_F(CoreBindLuaTest, AFailedStepIsTakenUpAgain)
{
    // The first start breaks off after the entrance. The second goes on with the guide and does
    // not repeat the entrance, so that word appears once.
    Write("CSGuideAssistant", "error('no guide')");
    EXPECT_ANY_THROW(bridge.StartUpLua());
    Write("CSGuideAssistant", "trace = trace .. ' guide'; function tell(take) take(trace) end");
    bridge.StartUpLua();
    EXPECT_EQ(Trace(), "entrance guide main");
}

TEST_F(CoreBindLuaTest, AnErrorInAFrameIsLoggedAndTheNextFrameRuns)
{
    // The entrance has already run when the guide sets `fail`, so the error comes in the first
    // frame and not during the start.
    Write("CSGuideAssistant", "fail = true; function tell(take) take(trace) end");
    bridge.StartUpLua();
    Step(2);
    EXPECT_TRUE(HasLogged("LuaEntrance"));
    EXPECT_TRUE(HasLogged("broken frame"));
    EXPECT_EQ(Trace(), "entrance main frame frame");
}

TEST_F(CoreBindLuaTest, ScriptsTakePartInStepsAndAtBothEndsOfAFrame)
{
    Write("CSGuideAssistant", R"(
        local function note(name)
            return function(...)
                trace = trace .. " " .. name
                for _, seconds in ipairs({...}) do trace = trace .. string.format(" %.2f", seconds) end
            end
        end
        trace = ""
        FixedUpdate, Update, LateUpdate = note("step"), note("frame"), note("end")
        function Main() end
        function tell(take) take(trace) end)");
    bridge.StartUpLua();
    Engine::Time::SetScale(2);
    Step();
    // At double speed a frame of 0.02 seconds counts as 0.04, which makes two fixed steps of 0.02.
    // Update gets both the scaled and the real time, and LateUpdate gets no arguments.
    EXPECT_EQ(Trace(), " step 0.02 step 0.02 frame 0.04 0.02 end");
    Engine::Time::SetScale(1);
}

TEST_F(CoreBindLuaTest, WhoIsTakenOutOfAFrameRunsNoMoreAndAReloadForgetsAllButTheFirstScriptsOwn)
{
    Write("CSGuideAssistant", "");
    // Takes the entrance script from the content folder in place of the fixture's short one, since
    // its EachFrame and ClientEvents are what is tested.
    Write("LuaEntrance", *Engine::Files::Read(Testing::SourceFolder() / "content/scripts/LuaEntrance.lua"));
    Write("Game", R"(
        trace = ""
        local function second() trace = trace .. "2" end
        EachFrame:Add(function() trace = trace .. "1" EachFrame:Remove(second) end)
        EachFrame:Add(second)
        function tell(take)
            UnRequireAllLuaFiles()
            take(trace .. " " .. #EachFrame.calls .. " " .. #ClientEvents.handlers[999].calls)
        end)");
    bridge.StartUpLua();
    Step(2);
    // The first function removes the second before its turn in the same frame, so two frames give
    // "11" without a 2. After the scripts are forgotten no frame call is left, while the one
    // handler for event 999 remains.
    EXPECT_EQ(Trace(), "11 0 1");
}

TEST_F(CoreBindLuaTest, APanelHearsOfEventsAsLongAsItIsThere)
{
    const auto scripts = Testing::SourceFolder() / "content/scripts";
    Write("CSGuideAssistant", "");
    Write("LuaEntrance", *Engine::Files::Read(scripts / "LuaEntrance.lua"));
    Write("ui/View", *Engine::Files::Read(scripts / "ui/View.lua"));
    // A post goes out both ways, through DistributeCSEvents to the scripts and through the
    // notification centre. The view hears both until its node is destroyed; after that neither
    // "never" nor a second "closed" may appear, and the handler list must be empty.
    Write("Game", R"(
        local events, heard = TavNotification.Events, ""
        local node = Engine.Node.Create("panel")
        local view = require("ui.View").Of(node)
        view:Hear(events.LUA_EVENT_ONCHAT, function(word) heard = heard .. word end)
        view:Hear(events.CLOSE_LOADING_PANEL, function() heard = heard .. "closed " end)
        function tell(take)
            local bus = TavNotification.NotificationCenter.GetInstance()
            local function post(word)
                DistributeCSEvents(events.LUA_EVENT_ONCHAT, { word })
                bus:PostNotification(events.CLOSE_LOADING_PANEL)
            end
            post("said ")
            node:Destroy()
            post("never")
            take(heard .. #ClientEvents.handlers[events.LUA_EVENT_ONCHAT].calls)
        end)");
    bridge.StartUpLua();
    EXPECT_EQ(Trace(), "said closed 0");
    // Looks at the C++ side too: a subscription left behind there would keep the dead panel's
    // function.
    EXPECT_TRUE(
        TavNotification::Events::EventTable().at(TavNotification::Events::CLOSE_LOADING_PANEL).IsEmpty());
}

TEST_F(CoreBindLuaTest, EncipheredFilesRunAndDamagedOnesAreRefused)
{
    const std::string secret = LuaFileUtils::Encipher("function tell(take) take('deciphered') end");
    EXPECT_THAT(secret, testing::Not(HasSubstr("deciphered")));
    Write("CSGuideAssistant", secret);
    bridge.StartUpLua();
    EXPECT_EQ(Trace(), "deciphered");

    std::string longer = secret;
    longer[5] = '\x7f';
    std::string negative = secret;
    negative[7] = '\xff';
    // Two copies are cut short and two have one byte changed. All must be refused with an
    // exception, so that no garbled text is run as a script.
    for (const std::string& damaged :
         {secret.substr(0, secret.size() - 5), secret.substr(0, 6), longer, negative})
    {
        EXPECT_THROW(LuaFileUtils::Decipher(damaged), std::runtime_error);
    }
    Settings::Use({});
    EXPECT_THROW(LuaFileUtils::Decipher(secret), std::runtime_error);
}

TEST_F(CoreBindLuaTest, OnlyFilesOfTheScriptFolderAreFound)
{
    auto& files = LuaFileUtils::GetInstance();
    files.Dispose();
    files.AddFolder(LuaConst::luaResDir());
    Write("ui/login", "x");
    EXPECT_EQ(files.FindFile("ui/login"), files.FindFile("ui/login.lua"));
    // The comparison above would also hold if neither search found anything, so this makes sure
    // that there is a result.
    EXPECT_TRUE(files.FindFile("ui/login"));
    EXPECT_FALSE(files.FindFile("LuaEntrance2"));
    // Has the form in which Lua's require lists the places it has tried, so that it can be joined
    // to such a message.
    EXPECT_EQ(files.FindFileError("a"), "\n\tno file '" + (LuaConst::luaResDir() / "a.lua").string() + "'");
    EXPECT_FALSE(files.AddSearchPath((LuaConst::luaResDir() / "?.lua").string()));
    EXPECT_THROW(files.AddFolder("Lua"), std::invalid_argument);
}

/// Of the others nothing is known but the name.
TEST(LuaBinder, HasAClassForEachName)
{
    std::vector<std::string> missing;
    std::set<std::string> names;
    for (const auto& name : LuaBinder::GetClasses())
    {
        // insert reports false in `second` if the name was there before, which catches a class
        // entered twice.
        EXPECT_TRUE(names.insert(name.name).second) << name.name << " is listed twice";
        if (name.type == nullptr)
        {
            missing.push_back(name.name);
        }
        else
        {
            EXPECT_FALSE(name.scriptPath.empty());
        }
    }
    // ElementsAre wants exactly these names in this order. The test thus fails when a further
    // class lacks its type, and also when one of these gets one, and then the name has to be taken
    // off here.
    EXPECT_THAT(missing, testing::ElementsAre("CurrencyType", "ItemType", "HeroEquipType",
                                              "HeroAttributeDisplayColumn", "AlliancePosition",
                                              "AllianceWelfareTags", "UICode", "ActorSpecialEffect",
                                              "FormationTypes", "EquipmentEnchantItem", "EquipmentSuitItem"));
}

} // namespace
