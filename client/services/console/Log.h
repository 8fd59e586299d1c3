#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Label;
class ScrollView;
} // namespace Engine

namespace DeviceRuntimeDebug
{

/// The console's tab of log lines: the last 64, the newest in view.
class Log : public Engine::Component
{
public:
    static constexpr size_t MAX_LOG_COUNT = 64;
    static constexpr const char* LABEL_RESOURCES_PATH = "UI/Debugger_LogLabel";
    static constexpr const char* TRANSFORM_SCROLLBAR_NAME = "ScrollView_Group/Vertical Scroll Bar";
    static constexpr const char* TRANSFORM_SCROLLVIEW_NAME = "ScrollView_Group/ScrollView";

    /// As labels have them marked up.
    struct LabelColors
    {
        static constexpr std::string_view Red = "[FF0000]";
        static constexpr std::string_view Green = "[00FF00]";
        static constexpr std::string_view Blue = "[0000FF]";
        static constexpr std::string_view White = "[FFFFFF]";
    };

    /// Lines start at the upper left corner; again, it starts anew.
    void Setup(Engine::Vector2 origin, Engine::Vector2 newInnerPanelSize);
    void WriteLine(const std::string& message) { WriteLineWithColor(message, LabelColors::White); }
    void WriteLineError(const std::string& message) { WriteLineWithColor(message, LabelColors::Red); }
    void WriteLineWithColor(const std::string& message, std::string_view color);
    /// Brings the newest line into view, as each new line does.
    void RefreshLayout();

private:
    void OnEnabled() override { isRefreshDue = true; }
    void OnLateFrame() override;

    void OnContentClicked(Engine::Node&) { RefreshLayout(); }
    Engine::Label* TakeLine(Engine::Vector3 place);

    Engine::Ref<Engine::ScrollView> scrollView;
    std::deque<Engine::Ref<Engine::Label>> lines;
    Engine::Vector2 nextPlace{0};
    Engine::Vector2 innerPanelSize{0};
    float boxWidth = 0; // of the scroll bar
    bool isRefreshDue = false;
};

} // namespace DeviceRuntimeDebug
