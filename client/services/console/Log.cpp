#include "client/services/console/Log.h"
#include "client/services/console/BuiltInPart.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Panel.h"
#include "engine/widgets/ScrollBar.h"
#include "engine/widgets/TouchBox.h"

namespace DeviceRuntimeDebug
{

using namespace Engine;

namespace
{

template <class T> T* Take(const Node& tab, const char* name)
{
    Node* node = tab.FindChild(name);
    if (node == nullptr)
    {
        Engine::Log::Error(std::string("the debug console's log has no ") + name);
        return nullptr;
    }
    T* component = node->Get<T>();
    return component != nullptr ? component : &node->Add<T>();
}

} // namespace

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
    scrollBar = Take<ScrollBar>(GetNode(), TRANSFORM_SCROLLBAR_NAME);
    const auto* box = scrollBar ? scrollBar->Get<TouchBox>() : nullptr;
    boxWidth = box != nullptr ? box->GetSides().width : 0;
}

void Log::WriteLineWithColor(const std::string& message, std::string_view color)
{
    Label* line = TakeLine({nextPlace.x + 3, nextPlace.y, 0});
    if (line == nullptr)
    {
        return;
    }
    lines.emplace_back(line);
    // Before the height is asked for: it follows from the width.
    line->SetWidth(static_cast<int>(innerPanelSize.x - boxWidth - 3));
    line->SetText(std::string(color) + message);
    nextPlace.y -= static_cast<float>(line->GetHeight() + line->GetSpacingY());
    RefreshLayout();
}

Label* Log::TakeLine(Vector3 place)
{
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
    Node* parent = GetNode().FindChild(TRANSFORM_SCROLLVIEW_NAME);
    Node* node = parent != nullptr ? AddBuiltInPart(LABEL_RESOURCES_PATH, *parent, place) : nullptr;
    return node != nullptr ? node->Get<Label>() : nullptr;
}

void Log::RefreshLayout()
{
    Node* node = GetNode().FindChild(TRANSFORM_SCROLLVIEW_NAME);
    if (auto* panel = node != nullptr ? node->Get<Panel>() : nullptr)
    {
        const float bottom = panel->GetClipRegion().y - panel->GetClipRegion().w / 2;
        const float hidden = std::max(bottom - nextPlace.y, 0.0f);
        node->SetLocalPosition({node->GetLocalPosition().x, hidden, 0});
        panel->SetClipOffset({0, -hidden});
    }
}

} // namespace DeviceRuntimeDebug

DESCRIBE(DeviceRuntimeDebug::Log, Engine::Component) {}
