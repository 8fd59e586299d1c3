#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Engine
{
class Label;
}

namespace DeviceRuntimeDebug
{

/// The console's tab of named values: 16 slots, in columns of four.
class States : public Engine::Component
{
public:
    static constexpr const char* RESOURCE_BUTTON_PATH = "UI/Debugger_StateLabelGroup";
    static constexpr const char* TRANSFORM_LABEL_NAME = "Label_Name";
    static constexpr const char* TRANSFORM_LABEL_VALUE = "Label_Value";
    static constexpr int slotCount = 16;

    /// From the upper left corner, for the slots that are not shown yet.
    void Setup(Engine::Vector2 newOrigin, Engine::Vector2 newGridSize);

    // False when there is no such slot.
    bool SetInt(int slotId, const std::string& name, int value);
    bool SetFloat(int slotId, const std::string& name, float value);
    bool SetString(int slotId, const std::string& name, const std::string& value);
    static bool IsAvalibleSlotId(int slotId) { return slotId >= 0 && slotId < slotCount; }

private:
    struct Slot
    {
        Engine::Ref<Engine::Label> name;
        Engine::Ref<Engine::Label> value;
    };
    Slot& GetSlot(int slotId);

    Engine::Vector2 origin{0};
    Engine::Vector2 gridSize{0};
    std::array<Slot, slotCount> slots;
};

} // namespace DeviceRuntimeDebug
