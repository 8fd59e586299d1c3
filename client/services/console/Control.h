#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace DeviceRuntimeDebug
{

/// The console's tab of buttons: one for each pass of the section that the configuration file names, in rows
/// of four.
class Control : public Engine::Component
{
public:
    static constexpr const char* RESOURCE_BUTTON_PATH = "UI/Debugger_Button";
    static constexpr const char* TRANSFORM_LABEL_NAME = "Label";

    /// From the upper left corner; again, it starts anew.
    void Setup(Engine::Vector2 origin, Engine::Vector2 gridSize);

private:
    std::vector<Engine::Ref<Engine::Node>> buttons;
};

} // namespace DeviceRuntimeDebug
