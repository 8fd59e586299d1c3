#pragma once

#include "client/ui/panels/TemplatePanel.h"
#include "engine/core/Math.h"

namespace Engine
{
class Label;
class Node;
class Slider;
} // namespace Engine

namespace Client
{

/// For whoever makes scenes: buttons that move and turn the main camera's lens, and tell where it is. They
/// are hidden until the toggle shows them.
class CameraControlUI : public TavGameUI::TemplatePanel
{
public:
    /// Its buttons are named after what they do, up to the first "_": "TurnLeft_Button".
    Engine::Link<Engine::Node> ButtonView;
    Engine::Link<Engine::Node> ButtonViewToggle;
    Engine::Link<Engine::Slider> CameraScaleSilder;
    Engine::Link<Engine::Label> FovLabel;
    Engine::Link<Engine::Label> RotationLabel;
    Engine::Link<Engine::Label> PositionLabel;

    /// For the slider: the width of the view, from 30 to 90 degrees.
    void ChangeScale();

private:
    void OnStarted() override;
    void OnFrame() override;

    void OnButton(Engine::Node& button, bool isPressed);
    void OnToggle(Engine::Node& button);
    void MoveLens();

    std::string held;
    bool isOpen = false;
    Engine::Vector3 lensPosition{0};
    Engine::Vector3 lensRotation{0};
};

} // namespace Client
