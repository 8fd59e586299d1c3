/*
 * Brings up the Lua scripts and holds the functions through which the client calls them.
 * StartUpLua() works through a fixed list of steps: make the state, open modules, bind classes,
 * run the entrance script, look up its functions and connect the events. The count of finished
 * steps survives an error, so a later call resumes there. If NeedDisposeLuaState is set, the
 * scripts are then reloaded within the same state. At the end "Main" runs, and the scripts answer
 * through LuaStartUpCallBack(), which makes IsReady() true.
 */
#include "client/script/CoreBindLua.h"
#include "client/base/NotificationCenter.h"
#include "client/script/LuaBinder.h"
#include "client/script/LuaConst.h"
#include "client/script/LuaFileUtils.h"
#include "client/script/ScriptLooper.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/scene/Node.h"

namespace Client
{

namespace
{

constexpr const char* GuideModule = "CSGuideAssistant";

} // namespace

CoreBindLua& CoreBindLua::GetInstance()
{
    static CoreBindLua instance;
    return instance;
}

// The object itself stays, so references to it remain valid. It goes back to where it was before
// the first start.
void CoreBindLua::Shutdown()
{
    CoreBindLua& self = GetInstance();
    // First of all, so that no event is sent to scripts whose state is about to go.
    TavNotification::NotificationCenter::GetInstance().SetScripts(nullptr);
    self.IsLuaStartupSuccess = false;
    self.NeedDisposeLuaState = false;
    // Belongs together with the reset of the state: with the old count the next start would skip
    // CreateState() and work on a null pointer.
    self.completedSteps = 0;
    self.state.reset();
}

void CoreBindLua::CreateState()
{
    auto& files = LuaFileUtils::GetInstance();
    // The file list is shared and may still hold folders of an earlier start.
    files.Dispose();
    files.AddFolder(LuaConst::luaResDir());
    state = std::make_unique<Engine::ScriptState>();
    // Both functions hold the file list by reference, so it has to live as long as the state. One
    // reads a script, the other tells where it was looked for in vain.
    state->SetSource({[&files](const std::string& name) { return files.ReadFile(name); },
                      [&files](const std::string& name) { return files.FindFileError(name); }});
    constexpr double longestFrame = 5; // seconds of work: no machine is so slow
    state->Watch(longestFrame);
}

void CoreBindLua::OpenCJson()
{
    // Two modules with their own names: on bad input the first raises an error, while the safe one
    // returns nil and a message.
    state->OpenModule("cjson");
    state->OpenModule("cjson.safe");
}

void CoreBindLua::OpenLuaLooper()
{
    Engine::Node* daemon = Engine::Node::Find("daemon");
    // Logged and not thrown: the step counts as done and the start goes on, with FollowFrames()
    // finding no looper.
    if (daemon == nullptr)
    {
        Engine::Log::Error("there is no object daemon: scripts get no frames");
        return;
    }
    // Scripts may call this again. A second looper on the same node would run their updates twice
    // in a frame.
    looper = daemon->Get<ScriptLooper>();
    if (!looper)
    {
        looper = daemon->Add<ScriptLooper>();
    }
}

void CoreBindLua::FetchEntryFunctions(bool isReload)
{
    // The pairs hold references, so an assignment in the loop below reaches the members, although
    // the pairs are const.
    const std::pair<Function&, const char*> functions[] = {
        {ShowPanelFunc, "ShowPanelByName"},
        {OnClosePanelFunc, "OnClosePanelByName"},
        {OnClosePanelByDeviceFunc, "OnClosePanelByDevice"},
        {UnloadPanelFunc, "UnloadPanelByName"},
        {DistributeCSEventsFunc, "DistributeCSEvents"},
        {DistributeIGBEventsFunc, "DistributeIGBEvents"},
        {OnLevelWasLoadedFunc, "OnLevelWasLoaded"},
        {LocalNotificationInit, "OnLocalNotificationInit"},
        {InitLocalSettings, "InitLocalSettings"},
    };
    for (const auto& [function, name] : functions)
    {
        // At the first start all are looked up. In a reload a function that is already set stays,
        // and just the empty ones are looked up again.
        if (!isReload || !function) // the first script's own outlive it
        {
            function = state->Find(name);
        }
    }
}

// Unlike the entry functions these are replaced each time, because RequireGuide() has loaded the
// guide anew and the old ones belong to the module before.
void CoreBindLua::FetchGuideFunctions()
{
    InitGuideFunc = state->Find("InitGuide");
    IsInGuideFunc = state->Find("IsInGuide");
    IsInConstraintGuideFunc = state->Find("IsInConstraintGuide");
    IsInFirstBattleGuideFunc = state->Find("IsInFirstBattleGuide");
    StartFirstBattleGuideFunc = state->Find("StartFirstBattleGuide");
    IntoFirstBattleGuideModeFunc = state->Find("IntoFirstBattleGuideMode");
    CheckEndBattleGuideFunc = state->Find("CheckEndBattleGuide");
    CloseGuidePanelFunc = state->Find("CloseGuidePanel");
    AddSubGuideStepFunc = state->Find("AddSubGuideStep");
    TriggerGuideBySkillFunc = state->Find("TriggerGuideBySkill");
    TeacherBattleToGuideModeFunc = state->Find("TeacherBattleToGuideMode");
    TeacherRefreshTaskValue = state->Find("TeacherRefreshTaskValue");
    TeachPlayAgain = state->Find("TeachPlayAgain");
    HideHeader = state->Find("HideHeader");
}

// Needed after a reload as well, so that the frames go to the newly found functions.
void CoreBindLua::FollowFrames()
{
    if (looper)
    {
        looper->Follow(state->Find("Update"), state->Find("LateUpdate"), state->Find("FixedUpdate"));
    }
}

void CoreBindLua::RequireGuide()
{
    // Requiring a module that counts as loaded would not run its file again.
    state->Forget(GuideModule); // also what an error has left half loaded
    state->Require(GuideModule);
}

void CoreBindLua::StartUpLua()
{
    // Scripts can reach this method too. A call from within a step would run that same step again,
    // since it is counted only after it returns.
    if (isStartingUp)
    {
        throw std::logic_error("the scripts are just being started: they can't start themselves");
    }
    isStartingUp = true;
    // Serves as a guard for the scope: its deleter lowers the flag also when a step throws.
    // Otherwise one failed start would block all later ones.
    const std::unique_ptr<bool, void (*)(bool*)> end(&isStartingUp, [](bool* flag) { *flag = false; });
    // The order matters: modules and classes must be there before the entrance script runs, its
    // functions exist only afterwards, and events are connected last, when there is something to
    // receive them. The size must match the list: if it is too large, an empty function is left at
    // the end and throws when called.
    const std::array<std::function<void()>, 15> steps{
        [this] { CreateState(); },
        [this] { state->OpenModule("pb"); },
        [this] { state->OpenModule("struct"); },
        [this] { state->OpenModule("lpeg"); },
        [this] { state->EmptyStack(); },
        [this] { LuaBinder::Bind(*state); },
        [this] { LuaBinder::BindDelegates(*state); },
        [this] { OpenCJson(); },
        [this] { OpenLuaLooper(); },
        [this]
        {
            // Both calls are one step, so if the second fails, the next start runs the entrance
            // script again.
            state->Run("LuaEntrance");
            state->KeepFiles();
        },
        [this] { RequireGuide(); },
        [this] { FetchEntryFunctions(false); },
        [this] { FetchGuideFunctions(); },
        [this] { FollowFrames(); },
        [this] { TavNotification::NotificationCenter::GetInstance().SetScripts(this); },
    };
    // If "struct" at index 2 throws, the count stays 2, and the next call tries it again with the
    // state and "pb" kept. After a complete start the count is 15 and the loop is skipped.
    while (completedSteps < steps.size())
    {
        steps[completedSteps]();
        ++completedSteps;
    }
    if (NeedDisposeLuaState)
    {
        // The scripts unload themselves through a function of their own, so it has to be called
        // before the functions are forgotten.
        state->Find("UnRequireAllLuaFiles")();
        state->ForgetFunctions();
        RequireGuide();
        FetchEntryFunctions(true);
        FetchGuideFunctions();
        FollowFrames();
        ReImportLuaFiles.clear();
        // Lowered last: if anything above throws, the next call does the whole reload again.
        NeedDisposeLuaState = false;
    }
    // Not a counted step: it runs at each call that gets this far, also when all steps were done
    // before.
    state->Find("Main")();
}

void CoreBindLua::LuaStartUpCallBack()
{
    // Set before the event, so that listeners already find IsReady() true.
    IsLuaStartupSuccess = true;
    Ready();
}

void CoreBindLua::ReloadLuaFile(const std::string& module)
{
    // Before the start and after Shutdown() there is nothing to reload, and the call does nothing.
    if (state)
    {
        state->Forget(module);
        state->Require(module);
    }
}

bool CoreBindLua::IsLuaFileExist(const std::string& fileName) const
{
    // The folder depends on the width of the running program: a 64-bit one looks in the folder
    // whose name ends in 64. The file name comes without its ending.
    const std::string folder = LuaConst::LuaLogicRunning().string() + (sizeof(void*) == 8 ? "64" : "32");
    return std::filesystem::is_regular_file(folder + "/" + fileName + ".lua");
}

void CoreBindLua::LuaGC()
{
    // Collects nothing itself but tells the scripts that a level was loaded. Before their
    // functions are looked up it does nothing.
    if (OnLevelWasLoadedFunc)
    {
        OnLevelWasLoadedFunc();
    }
}

bool CoreBindLua::Ask(const Function& function, bool otherwise)
{
    // Keeps its first value if the script fails: IsInGuide() then says false, but
    // CheckEndBattleGuide() says true, so a broken guide can't hold up the end of a battle.
    bool answer = otherwise;
    Engine::Guard("the guide", [&] { answer = function.Ask(); });
    return answer;
}

CoreBindLua::Function CoreBindLua::Find(const std::string& name)
{
    // Without a state the result knows just its name, so it can be fetched before the scripts are
    // started.
    return state ? state->Find(name) : Function(name);
}

void CoreBindLua::DistributeCSEvents(int eventId, const Engine::Value& arguments)
{
    // Not checked here: the sender has to ask IsReady() first, as the function is looked up late
    // in the start.
    DistributeCSEventsFunc(eventId, arguments);
}

void CoreBindLua::DistributeIGBEvents(int eventId, const Engine::Value& arguments)
{
    DistributeIGBEventsFunc(eventId, arguments);
}

} // namespace Client

// The four questions to the guide go straight to the script functions and not to the methods of
// the same name, which would turn an error into a default answer. The plus makes a plain function
// pointer of each lambda.
DESCRIBE(Client::CoreBindLua, Engine::Object)
{
    Static("GetInstance", &Self::GetInstance);
    Method("StartUpLua", &Self::StartUpLua);
    Method("LuaStartUpCallBack", &Self::LuaStartUpCallBack);
    Method("DisposetLuaState", &Self::DisposetLuaState);
    Method("ReloadLuaFile", &Self::ReloadLuaFile);
    Method("IsLuaFileExist", &Self::IsLuaFileExist);
    Method("LuaGC", &Self::LuaGC);
    // A script hears of their errors.
    Method(
        "IsInGuide", +[](Self& self) { return self.IsInGuideFunc.Ask(); });
    Method(
        "IsInConstraintGuide", +[](Self& self) { return self.IsInConstraintGuideFunc.Ask(); });
    Method(
        "IsInFirstBattleGuide", +[](Self& self) { return self.IsInFirstBattleGuideFunc.Ask(); });
    Method(
        "CheckEndBattleGuide", +[](Self& self) { return self.CheckEndBattleGuideFunc.Ask(); });
    Method("OnLocalNotificationInit", &Self::OnLocalNotificationInit);
    Method("OnInitLocalSettings", &Self::OnInitLocalSettings);
    Field("IsLuaStartupSuccess", &Self::IsLuaStartupSuccess);
    Field("NeedDisposeLuaState", &Self::NeedDisposeLuaState);
    Method("OpenCJson", &Self::OpenCJson);
    Method("OpenLuaLooper", &Self::OpenLuaLooper);
    Field("InitGuideFunc", &Self::InitGuideFunc);
    Field("ShowPanelFunc", &Self::ShowPanelFunc);
    Field("OnClosePanelFunc", &Self::OnClosePanelFunc);
    Field("OnClosePanelByDeviceFunc", &Self::OnClosePanelByDeviceFunc);
    Field("UnloadPanelFunc", &Self::UnloadPanelFunc);
    Field("DistributeCSEventsFunc", &Self::DistributeCSEventsFunc);
    Field("DistributeIGBEventsFunc", &Self::DistributeIGBEventsFunc);
    Field("OnLevelWasLoadedFunc", &Self::OnLevelWasLoadedFunc);
    Field("LocalNotificationInit", &Self::LocalNotificationInit);
    Field("InitLocalSettings", &Self::InitLocalSettings);
    Field("IsInGuideFunc", &Self::IsInGuideFunc);
    Field("IsInConstraintGuideFunc", &Self::IsInConstraintGuideFunc);
    Field("IsInFirstBattleGuideFunc", &Self::IsInFirstBattleGuideFunc);
    Field("StartFirstBattleGuideFunc", &Self::StartFirstBattleGuideFunc);
    Field("IntoFirstBattleGuideModeFunc", &Self::IntoFirstBattleGuideModeFunc);
    Field("CheckEndBattleGuideFunc", &Self::CheckEndBattleGuideFunc);
    Field("CloseGuidePanelFunc", &Self::CloseGuidePanelFunc);
    Field("AddSubGuideStepFunc", &Self::AddSubGuideStepFunc);
    Field("TriggerGuideBySkillFunc", &Self::TriggerGuideBySkillFunc);
    Field("TeacherBattleToGuideModeFunc", &Self::TeacherBattleToGuideModeFunc);
    Field("TeacherRefreshTaskValue", &Self::TeacherRefreshTaskValue);
    Field("TeachPlayAgain", &Self::TeachPlayAgain);
    Field("HideHeader", &Self::HideHeader);
}
