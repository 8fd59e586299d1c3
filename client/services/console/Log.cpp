/*
 * Shows log lines as labels stacked downwards in a scroll view. Setup finds the view and resets
 * the place for the next line; each written line takes a label, new or recycled, and moves that
 * place down. Scrolling to the newest line is only marked as due and done in OnLateFrame.
 */
#include "client/services/console/Log.h"
#include "client/services/console/BuiltInPart.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/TouchBox.h"

namespace DeviceRuntimeDebug
{

using namespace Engine;

void Log::Setup(Vector2 origin, Vector2 newInnerPanelSize)
{
    for (const Ref<Label>& line : std::exchange(lines, {}))
    {
        if (line)
        {
            line->GetNode().Destroy();
        }
    }
    nextPlace = origin;
    innerPanelSize = newInnerPanelSize;
    const Node* bar = GetNode().FindChild(TRANSFORM_SCROLLBAR_NAME);
    const auto* box = bar != nullptr ? bar->Get<TouchBox>() : nullptr;
    // Without a scroll bar the lines take its width too.
    boxWidth = box != nullptr ? box->GetSides().width : 0;
    const Node* view = GetNode().FindChild(TRANSFORM_SCROLLVIEW_NAME);
    scrollView = view != nullptr ? view->Get<ScrollView>() : nullptr;
    if (!scrollView)
    {
        Engine::Log::Error(Concat("the debug console's window has no ", TRANSFORM_SCROLLVIEW_NAME));
    }
    EventListener::Get(GetNode()).onClick.Set<&Log::OnContentClicked>(*this);
}

void Log::WriteLineWithColor(const std::string& message, std::string_view color)
{
    // The 3 is a gap at the left, and the line's width is reduced by as much. A line is dropped
    // when there is no scroll view or no label to be had.
    Label* line = scrollView ? TakeLine({nextPlace.x + 3, nextPlace.y, 0}) : nullptr;
    if (line == nullptr)
    {
        return;
    }
    lines.emplace_back(line);
    // Before the height is asked for: it follows from the width.
    line->SetWidth(static_cast<int>(innerPanelSize.x - boxWidth - 3));
    line->SetText(std::string(color) + message);
    // The place only moves down until the next Setup: from y 380, a line of height 20 with spacing
    // 2 puts the next at 358.
    nextPlace.y -= static_cast<float>(line->GetHeight() + line->GetSpacingY());
    isRefreshDue = true;
}

Label* Log::TakeLine(Vector3 place)
{
    // The 65th line takes over the label of the first, moved below the newest. The caller appends
    // it again, so the queue stays ordered from oldest to newest. If that label is gone, a new one
    // is created.
    if (lines.size() >= MAX_LOG_COUNT)
    {
        const Ref<Label> oldest = lines.front();
        lines.pop_front();
        if (oldest)
        {
            oldest->GetNode().SetLocalPosition(place);
            return oldest.Get();
        }
    }
    const Node* node = AddBuiltInPart(LABEL_RESOURCES_PATH, scrollView->GetNode(), place);
    return node != nullptr ? node->Get<Label>() : nullptr;
}

void Log::RefreshLayout()
{
    if (scrollView)
    {
        // A vertical position of 1 is the lower end, where the newest line is.
        scrollView->SetPosition({0, 1});
    }
}

void Log::OnLateFrame()
{
    // Once a frame, however many lines came, and after the scroll view has gone to its own start.
    if (std::exchange(isRefreshDue, false))
    {
        RefreshLayout();
    }
}

} // namespace DeviceRuntimeDebug

DESCRIBE(DeviceRuntimeDebug::Log, Engine::Component) {}
