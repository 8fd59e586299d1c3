#pragma once

#include "engine/scene/Component.h"

namespace Engine
{
class TextInput;
}

namespace Client
{

/// Lifts a screen while the phone's keyboard would cover the text field that the player writes into.
class KeybroadViewAdapt : public Engine::Component
{
public:
    static KeybroadViewAdapt& Create(Engine::Node& attachRoot, Engine::TextInput& inputField);

    Engine::Link<Engine::TextInput> InputField;
    Engine::Link<Engine::Node> Root;

private:
    void OnStarted() override;
    void OnFrame() override;

    void RecordOrigin();
    void Lift();

    Engine::Vector3 adaptPanelOriginLocalPos{0};
    Engine::Vector3 adaptPanelOriginPos{0}; // of the field's text, in the world
    bool isSelected = false;
};

} // namespace Client
