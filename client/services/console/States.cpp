/*
 * Shows named values on screen, a pair of labels for each slot. The int and float setters turn
 * their value into text and go through SetString, which gets the labels from GetSlot. Labels are
 * made at the first write to a slot and kept, so Setup must come before that write to affect where
 * they stand.
 */
#include "client/services/console/States.h"
#include "client/services/console/BuiltInPart.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"

namespace DeviceRuntimeDebug
{

using namespace Engine;

void States::Setup(Vector2 newOrigin, Vector2 newGridSize)
{
    origin = newOrigin;
    gridSize = newGridSize;
}

bool States::SetInt(int slotId, const std::string& name, int value)
{
    return SetString(slotId, name, ToText(value));
}

bool States::SetFloat(int slotId, const std::string& name, float value)
{
    return SetString(slotId, name, ToText(value));
}

bool States::SetString(int slotId, const std::string& name, const std::string& value)
{
    if (!IsAvalibleSlotId(slotId))
    {
        return false;
    }
    // Without both labels nothing is written, yet the result is still true: it speaks only for the
    // id.
    if (const Slot& slot = GetSlot(slotId); slot.name && slot.value)
    {
        slot.name->SetText(name);
        slot.value->SetText(value);
    }
    return true;
}

States::Slot& States::GetSlot(int slotId)
{
    Slot& slot = slots[static_cast<size_t>(slotId)];
    if (slot.name)
    {
        return slot;
    }
    // Slot 6 gives column 1 and row 2, so its centre lies 1.5 cells right of the origin and 2.5
    // below it.
    const auto column = static_cast<float>(slotId / 4);
    const auto row = static_cast<float>(slotId % 4);
    const Vector3 place(origin.x + gridSize.x * (column + 0.5f), origin.y - gridSize.y * (row + 0.5f),
                        GetNode().GetPosition().z);
    if (Node* group = AddBuiltInPart(RESOURCE_BUTTON_PATH, GetNode(), place))
    {
        const auto find = [group](const char* name)
        {
            const Node* node = group->FindChild(name);
            return node != nullptr ? node->Get<Label>() : nullptr;
        };
        slot = {find(TRANSFORM_LABEL_NAME), find(TRANSFORM_LABEL_VALUE)};
    }
    return slot;
}

} // namespace DeviceRuntimeDebug

DESCRIBE(DeviceRuntimeDebug::States, Engine::Component) {}
