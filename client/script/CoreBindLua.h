#pragma once

#include "client/base/ScriptEvents.h"
#include "engine/core/Event.h"
#include "engine/core/Object.h"
#include "engine/script/ScriptState.h"

namespace Client
{

class ScriptLooper;

/// The one way to the scripts, which are most menu screens and the tutorial: starts them in a fixed order and
/// keeps the functions that the client calls. Until they have reported back, events for them are dropped.
class CoreBindLua : public Engine::Object, public TavNotification::ScriptEvents
{
public:
    using Function = Engine::ScriptFunction;

    static CoreBindLua& GetInstance();
    /// The state is never replaced while the program runs; a world that ends takes it along.
    static void Shutdown();

    /// Start-up, the reload after a repair, and the scripts' "Main". A step that fails throws, and the next
    /// call goes on with it.
    void StartUpLua();
    /// The scripts' answer: they are ready.
    void LuaStartUpCallBack();
    void DisposetLuaState() { IsLuaStartupSuccess = false; }
    void ReloadLuaFile(const std::string& module);
    bool IsLuaFileExist(const std::string& fileName) const;

    // Steps of the start-up that scripts may repeat.
    void OpenCJson();
    void OpenLuaLooper();

    void LuaGC();
    // The client's own questions. A guide that fails leads nobody, and holds nothing back.
    bool IsInGuide() { return Ask(IsInGuideFunc, false); }
    bool IsInConstraintGuide() { return Ask(IsInConstraintGuideFunc, false); }
    bool IsInFirstBattleGuide() { return Ask(IsInFirstBattleGuideFunc, false); }
    bool CheckEndBattleGuide() { return Ask(CheckEndBattleGuideFunc, true); }
    void OnLocalNotificationInit() { LocalNotificationInit(0); }
    void OnInitLocalSettings() { InitLocalSettings(); }
    /// A function that is looked up at each call.
    Function Find(const std::string& name);

    bool IsReady() const override { return IsLuaStartupSuccess; }
    void DistributeCSEvents(int eventId, const Engine::Value& arguments) override;
    void DistributeIGBEvents(int eventId, const Engine::Value& arguments) override;

    bool IsLuaStartupSuccess = false;
    bool NeedDisposeLuaState = false;                        // the next start-up reloads the scripts
    static inline std::vector<std::string> ReImportLuaFiles; // what an update has brought of them
    Engine::Event<> Ready;

    Function InitGuideFunc, ShowPanelFunc, OnClosePanelFunc, OnClosePanelByDeviceFunc, UnloadPanelFunc,
        DistributeCSEventsFunc, DistributeIGBEventsFunc, OnLevelWasLoadedFunc, LocalNotificationInit,
        InitLocalSettings;
    Function IsInGuideFunc, IsInConstraintGuideFunc, IsInFirstBattleGuideFunc, StartFirstBattleGuideFunc,
        IntoFirstBattleGuideModeFunc, CheckEndBattleGuideFunc, CloseGuidePanelFunc, AddSubGuideStepFunc,
        TriggerGuideBySkillFunc, TeacherBattleToGuideModeFunc, TeacherRefreshTaskValue, TeachPlayAgain,
        HideHeader;

private:
    CoreBindLua() = default;
    static bool Ask(const Function& function, bool otherwise);
    void CreateState();
    void RequireGuide();
    void FetchEntryFunctions(bool isReload);
    void FetchGuideFunctions();
    void FollowFrames();

    std::unique_ptr<Engine::ScriptState> state;
    Engine::Ref<ScriptLooper> looper;
    size_t completedSteps = 0;
    bool isStartingUp = false;
};

} // namespace Client
