/*
 * Feeds the engine's log and named values into a window that is built when it is first shown.
 * While the component is on, a log notice passes lines to Log or LogError. Until the window's tabs
 * exist, lines and values wait in two pending containers, which SetupWindow empties into the tabs.
 * Hiding the window only deactivates it, so its contents remain.
 */
#include "client/services/console/DeviceDebug.h"
#include "client/services/console/BuiltInPart.h"
#include "client/services/console/Control.h"
#include "client/services/console/Log.h"
#include "client/services/console/States.h"
#include "engine/core/Background.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Toggle.h"

#include <thread>

namespace DeviceRuntimeDebug
{

using namespace Engine;

namespace
{

// Of the window's content, in units of the interface.
constexpr Vector2 innerPanelSize(1920, 920);
constexpr Vector2 origin(-960, 380);
// Four columns of 480 fill the panel's width of 1920, starting half of it left of the middle.
constexpr Vector2 gridSize(480, 157.5f);

// Warnings are left out; a severity other than Info and Warning counts as an error and opens the
// window.
void Receive(const Ref<DeviceDebug>& console, Engine::Log::Severity severity, const std::string& message)
{
    // A line from another thread is delivered later, when the console may be gone, so this is
    // checked on delivery.
    if (!console)
    {
        return;
    }
    if (severity == Engine::Log::Severity::Info)
    {
        console->Log(message);
    }
    else if (severity != Engine::Log::Severity::Warning)
    {
        console->LogError(message);
    }
}

} // namespace

void DeviceDebug::OnCreated()
{
    showButton = GetNode().FindChild(TRANSFORM_BUTTON_SHOW_WINDOW_NAME);
    if (showButton)
    {
        EventListener::Get(*showButton).onClick.Add<&DeviceDebug::OnShowClicked>(*this);
    }
}

void DeviceDebug::OnEnabled()
{
    const int notice = Engine::Log::OnLine(
        [self = Ref(*this), mainThread = std::this_thread::get_id()](const Engine::Log::Line& line)
        {
            if (std::this_thread::get_id() == mainThread)
            {
                Receive(self, line.severity, line.message);
                return;
            }
            // Lines from other threads do not touch the widgets directly but go through
            // Background. Severity and text are captured as copies, because the line is only a
            // reference.
            Background::Finish(Background::Open(), [self, severity = line.severity, message = line.message]
                               { Receive(self, severity, message); });
        });
    // Without this, switching the component off and on would leave two notices, and each line
    // would appear twice.
    WhenOff([notice] { Engine::Log::RemoveNotice(notice); });
}

void DeviceDebug::Log(const std::string& message)
{
    Write(message, Log::LabelColors::White);
}

void DeviceDebug::LogError(const std::string& message)
{
    // The window comes first: it has to exist before its log tab can be selected, and building it
    // creates the log that Write then uses directly.
    ShowWindow();
    ShowLogContent();
    Write(message, Log::LabelColors::Red);
}

// A pending line keeps only a view of its colour, so the colour must be text that outlives the
// call, as the constants in LabelColors do.
void DeviceDebug::Write(const std::string& message, std::string_view color)
{
    if (log)
    {
        log->WriteLineWithColor(message, color);
        return;
    }
    if (pendingLines.size() == Log::MAX_LOG_COUNT)
    {
        pendingLines.pop_front();
    }
    pendingLines.emplace_back(message, color);
}

void DeviceDebug::SetInt(int slotId, const std::string& name, int value)
{
    SetString(slotId, name, ToText(value));
}

void DeviceDebug::SetFloat(int slotId, const std::string& name, float value)
{
    SetString(slotId, name, ToText(value));
}

void DeviceDebug::SetString(int slotId, const std::string& name, const std::string& value)
{
    if (states)
    {
        states->SetString(slotId, name, value);
    }
    else if (States::IsAvalibleSlotId(slotId))
    {
        // An entry already there is left alone: slot 2 set to 10 and then to 20 while values are
        // pending shows 10.
        pendingStates.try_emplace(slotId, name, value);
    }
}

void DeviceDebug::ShowWindow()
{
    // Built once; later calls just make the same window active again.
    if (!window)
    {
        window = AddBuiltInPart("UI/Window", GetNode(), Vector3(0));
        if (!window)
        {
            return;
        }
        window->SetName(TRANSFORM_WINDOW_NAME);
        SetupWindow();
    }
    window->SetActive(true);
    if (showButton)
    {
        showButton->SetActive(false);
    }
}

void DeviceDebug::OnHideClicked(Node&)
{
    if (showButton)
    {
        showButton->SetActive(true);
    }
    window->SetActive(false);
}

void DeviceDebug::ShowLogContent()
{
    Node* tab = window ? window->FindChild(TRANSFORM_TAB_LOG_NAME) : nullptr;
    if (auto* toggle = tab != nullptr ? tab->Get<Toggle>() : nullptr)
    {
        toggle->SetValue(true);
    }
}

// Needs a window, which SetupWindow has checked. A component already on the node is reused, so
// laying out again does not add a second one.
template <class Tab> Tab* DeviceDebug::TakeTab(const char* name) const
{
    Node* node = window->FindChild(name);
    if (node == nullptr)
    {
        Engine::Log::Error(Concat("the debug console's window has no ", name));
        return nullptr;
    }
    Tab* tab = node->Get<Tab>();
    return tab != nullptr ? tab : &node->Add<Tab>();
}

void DeviceDebug::SetupWindow()
{
    // SetupWindow is public and may be called before a window was ever shown.
    if (!window)
    {
        return;
    }
    if (auto* control = TakeTab<Control>(TRANSFORM_CONTENT_CONTROL_NAME))
    {
        control->Setup(origin, gridSize);
    }
    log = TakeTab<DeviceRuntimeDebug::Log>(TRANSFORM_CONTENT_LOG_NAME);
    if (log)
    {
        log->Setup(origin, innerPanelSize);
        // Setup has to come before this, since the log accepts lines only once it has its scroll
        // view. The queue is emptied before the loop, so that another layout does not write the
        // same lines again.
        for (const auto& [message, color] : std::exchange(pendingLines, {}))
        {
            log->WriteLineWithColor(message, color);
        }
    }
    states = TakeTab<States>(TRANSFORM_CONTENT_STATES_NAME);
    if (states)
    {
        states->Setup(origin, gridSize);
        // Goes by ascending slot, whatever order the values came in.
        for (const auto& [slotId, state] : std::exchange(pendingStates, {}))
        {
            states->SetString(slotId, state.first, state.second);
        }
    }
    if (Node* hideButton = window->FindChild(TRANSFORM_BUTTON_HIDE_WINDOW_NAME))
    {
        EventListener::Get(*hideButton).onClick.Set<&DeviceDebug::OnHideClicked>(*this);
    }
}

} // namespace DeviceRuntimeDebug

DESCRIBE(DeviceRuntimeDebug::DeviceDebug, Engine::Component) {}
