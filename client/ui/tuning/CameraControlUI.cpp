/*
 * Moves and turns the main camera's lens while a button is held, and sets the field of view from a
 * slider. OnButton only notes which button is down; OnFrame calls MoveLens as long as there is
 * one, then writes the camera's pose to the labels. MoveLens adds up a position and a rotation of
 * its own and hands these totals to the camera controller.
 */
#include "client/ui/tuning/CameraControlUI.h"
#include "client/base/lmDebug.h"
#include "client/base/Numbers.h"
#include "client/base/Services.h"
#include "client/render/camera/MainCameraController.h"
#include "client/render/camera/PoseText.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Node.h"
#include "engine/widgets/AlphaTween.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Slider.h"

namespace Client
{

using Engine::EventListener;
using Engine::Vector3;
using TavRender::CameraViewType;
using TavRender::PoseText;

namespace
{

constexpr float LeastView = 30; // degrees
// Slider values from 0 to 1 become 30 to 90 degrees: 0.5 gives 0.5 * 60 + 30 = 60.
constexpr float ViewRange = 60;

struct Step
{
    std::string_view name;
    Vector3 way; // along the ground it follows the camera's view
    Vector3 turn;
};
// Added once per frame, so holding a button for 10 frames moves the lens by 1 or turns it by 5,
// and a higher frame rate makes it faster.
constexpr float Stride = 0.1f;
constexpr float Turn = 0.5f;
const Step Steps[] = {
    {"Up", {0, Stride, 0}, {}},      {"Down", {0, -Stride, 0}, {}},   {"Left", {-Stride, 0, 0}, {}},
    {"Right", {Stride, 0, 0}, {}},   {"Forward", {0, 0, Stride}, {}}, {"Back", {0, 0, -Stride}, {}},
    {"TurnUp", {}, {-Turn, 0, 0}},   {"TurnDown", {}, {Turn, 0, 0}},  {"TurnLeft", {}, {0, -Turn, 0}},
    {"TurnRight", {}, {0, Turn, 0}},
};

} // namespace

void CameraControlUI::OnStarted()
{
    for (Engine::Node* button : ButtonView->GetChildren())
    {
        EventListener::Get(*button).onPress.Add<&CameraControlUI::OnButton>(*this);
    }
    EventListener::Get(*ButtonViewToggle).onClick.Add<&CameraControlUI::OnToggle>(*this);
    if (Services::mainCameraComponent)
    {
        // The reverse of ChangeScale: a view of 60 degrees puts the slider at 0.5.
        CameraScaleSilder->SetValue((Services::mainCameraComponent->fieldOfView - LeastView) / ViewRange);
    }
    ButtonView->SetActive(false);
    CameraScaleSilder->GetNode().SetActive(false);
}

void CameraControlUI::OnButton(Engine::Node& button, bool isPressed)
{
    // "TurnLeft_Button" becomes "TurnLeft", and a name without "_" is kept whole. Letting go, or
    // pressing while the panel is closed, clears it.
    held = isPressed && isOpen ? button.GetName().substr(0, button.GetName().find('_')) : "";
}

void CameraControlUI::OnToggle(Engine::Node&)
{
    constexpr float duration = 0.5f;
    isOpen = !isOpen;
    for (Engine::Node* part : {ButtonView.Get(), &CameraScaleSilder->GetNode()})
    {
        // Needed in both directions, since a part has to be active to be seen fading out. Nothing
        // here sets it inactive afterwards, so the test of isOpen in OnButton is what ignores
        // presses while closed.
        part->SetActive(true);
        Engine::AlphaTween::Begin(*part, duration, isOpen ? 1.0f : 0.0f).from = isOpen ? 0.0f : 1.0f;
    }
}

void CameraControlUI::OnFrame()
{
    if (!Services::mainCamera)
    {
        return;
    }
    if (!held.empty())
    {
        MoveLens();
    }
    PositionLabel->SetText(PoseText('P', Services::mainCamera->GetPosition()));
    RotationLabel->SetText(PoseText('R', Services::mainCamera->GetEuler()));
}

void CameraControlUI::MoveLens()
{
    const auto step = std::ranges::find(Steps, std::string_view(held), &Step::name);
    if (step != std::end(Steps))
    {
        // Only the yaw is taken, so a camera that looks down still moves level with "Forward" and
        // "Back".
        const auto facing = Engine::FromEuler({0, Services::mainCamera->GetEuler().y, 0});
        lensPosition += facing * step->way;
        lensRotation += step->turn;
        if (held == "TurnUp")
        {
            lmDebug::Log(PoseText('R', lensRotation));
        }
    }
    const auto& controller = Services::mainCameraController;
    // The totals reach the controller in these two view types only. In others they still grow, and
    // are handed over once the type fits and a button is held.
    if (controller && (controller->ViewType == CameraViewType::Static ||
                       controller->ViewType == CameraViewType::FollowMultiTargets))
    {
        controller->LensRotation = lensRotation;
        controller->LensPosition = lensPosition;
    }
}

void CameraControlUI::ChangeScale()
{
    if (Services::mainCameraComponent)
    {
        const float view = CameraScaleSilder->GetValue() * ViewRange + LeastView;
        Services::mainCameraComponent->fieldOfView = view;
        FovLabel->SetText(Engine::Concat("FOV:", Numbers::FormatFloatByRoundMode(view, 2)));
    }
}

} // namespace Client

DESCRIBE(Client::CameraControlUI, TavGameUI::TemplatePanel)
{
    Field("ButtonView", &Self::ButtonView);
    Field("ButtonViewToggle", &Self::ButtonViewToggle);
    Field("CameraScaleSilder", &Self::CameraScaleSilder);
    Field("FovLabel", &Self::FovLabel);
    Field("RotationLabel", &Self::RotationLabel);
    Field("PositionLabel", &Self::PositionLabel);
    Method("ChangeScale", &Self::ChangeScale);
}
