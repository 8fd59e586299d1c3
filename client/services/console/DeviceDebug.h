#pragma once

#include "client/base/ComponentBaseSingle.h"

namespace DeviceRuntimeDebug
{

class Log;
class States;

/// A console on the device's own screen, for whoever has no other: a small button opens a window with
/// buttons, the log and named values, and an error in the log opens it by itself. Put the template
/// "UI/Debugger" under the interface of any scene.
class DeviceDebug : public Client::ComponentBaseSingle<DeviceDebug>
{
public:
    static constexpr const char* TRANSFORM_WINDOW_NAME = "Window";
    static constexpr const char* TRANSFORM_CONTENT_CONTROL_NAME = "Content_Control";
    static constexpr const char* TRANSFORM_TAB_LOG_NAME = "Tab_Log";
    static constexpr const char* TRANSFORM_CONTENT_LOG_NAME = "Content_Log";
    static constexpr const char* TRANSFORM_CONTENT_STATES_NAME = "Content_States";
    static constexpr const char* TRANSFORM_BUTTON_HIDE_WINDOW_NAME = "Button_HideWindow";
    static constexpr const char* TRANSFORM_BUTTON_SHOW_WINDOW_NAME = "Button_ShowWindow";

    // What comes before the window was first opened is shown then: the last lines, the first value of each
    // slot.
    void Log(const std::string& message);
    /// Opens the window on the log.
    void LogError(const std::string& message);
    void SetInt(int slotId, const std::string& name, int value);
    void SetFloat(int slotId, const std::string& name, float value);
    void SetString(int slotId, const std::string& name, const std::string& value);

    void ShowWindow();
    void ShowLogContent();
    /// Lays out the tabs anew.
    void SetupWindow();

private:
    void OnCreated() override;
    void OnEnabled() override;

    void OnShowClicked(Engine::Node&) { ShowWindow(); }
    void OnHideClicked(Engine::Node&);
    void Write(const std::string& message, std::string_view color);
    template <class Tab> Tab* TakeTab(const char* name) const;

    Engine::Ref<Engine::Node> window;
    Engine::Ref<Engine::Node> showButton;
    Engine::Ref<DeviceRuntimeDebug::Log> log;
    Engine::Ref<States> states;
    std::deque<std::pair<std::string, std::string_view>> pendingLines; // with their colours
    std::map<int, std::pair<std::string, std::string>> pendingStates;  // name and value by slot
};

} // namespace DeviceRuntimeDebug
