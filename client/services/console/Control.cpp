/*
 * Fills the console's tab with one button for each pass name in the configuration's current
 * section. Setup removes the buttons of an earlier call, reads the names afresh, and then creates,
 * labels and connects a button for each.
 */
#include "client/services/console/Control.h"
#include "client/services/console/BuiltInPart.h"
#include "client/services/console/ControlButtonCallback.h"
#include "client/services/console/DDConfigBuilder.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"

namespace DeviceRuntimeDebug
{

using namespace Engine;

namespace
{

std::vector<std::string> ReadPassNames()
{
    std::vector<std::string> names;
    const Json config = DDConfigBuilder::ReadConfig();
    const std::string current = config["CurrentSection"].ToText();
    const auto sections = config["Sections"].Items();
    // The first section of that name wins. An empty CurrentSection matches nothing, not even a
    // section without a name, and the result is then an empty list.
    const auto section = std::find_if(sections.begin(), sections.end(),
                                      [&current](const Json& each)
                                      { return !current.empty() && each["Name"].ToText() == current; });
    if (section != sections.end())
    {
        for (const Json& name : (*section)["Pass"].Items())
        {
            names.push_back(name.ToText());
        }
    }
    return names;
}

} // namespace

void Control::Setup(Vector2 origin, Vector2 gridSize)
{
    for (const Ref<Node>& button : std::exchange(buttons, {}))
    {
        if (button)
        {
            button->Destroy();
        }
    }
    const auto names = ReadPassNames();
    for (size_t i = 0; i < names.size(); ++i)
    {
        // The 0.5 puts a button in the middle of its cell, and y falls with each row. With origin
        // (-960, 380) and cells of 480 by 157.5, button 5 is in column 1 of row 1, at (-240,
        // 143.75).
        const Vector3 place(origin.x + gridSize.x * (static_cast<float>(i % 4) + 0.5f),
                            origin.y - gridSize.y * (static_cast<float>(i / 4) + 0.5f),
                            GetNode().GetPosition().z);
        Node* button = AddBuiltInPart(RESOURCE_BUTTON_PATH, GetNode(), place);
        if (button == nullptr)
        {
            // The template is the same for each button, so one failure ends the loop.
            return;
        }
        buttons.emplace_back(button);
        if (Node* label = button->FindChild(TRANSFORM_LABEL_NAME))
        {
            label->Get<Label>()->SetText(names[i]);
        }
        EventListener::Get(*button).onClick.Set(ControlButtonCallback::Find(names[i], i));
    }
}

} // namespace DeviceRuntimeDebug

DESCRIBE(DeviceRuntimeDebug::Control, Engine::Component) {}
