/*
 * Carries out the events that change objects, sound, the camera and the screen. A handler gets the
 * index of its event and either finishes it within the call or leaves that to a routine or
 * callback, which waits until the turn, view, shake or black screen is over. If something needed
 * is missing, Miss logs it and closes the event, so the part can still end. ObjectAppear and
 * ShowObject also hand the manager a way back to the old state through BeforeReplay.
 */
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/render/camera/MainCameraController.h"
#include "client/services/Audio.h"
#include "client/story/NodeShaker.h"
#include "client/story/PlotBehaviour.h"
#include "client/story/PlotManagerBehaviour.h"
#include "client/story/PlotPanels.h"
#include "client/story/PlotPartBehaviour.h"
#include "client/story/Vanishing.h"
#include "client/ui/panels/PanelTexts.h"
#include "client/ui/panels/UIManager.h"
#include "engine/audio/AudioSource.h"
#include "engine/core/Random.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"

/// What plots do to objects, to the camera and to the screen.
namespace Client
{

using Engine::Vector3;
using TavGamePlay::Actor;
using TavRender::CameraViewType;
using TavRender::MainCameraController;

void PlotPartBehaviour::BeforeReplay(std::function<void()> undo) const
{
    PlotManagerBehaviour* const manager = GetManager();
    // GetPlot needs no check of its own, since GetManager finds a manager only by way of a plot.
    // For the Root plot the undo is dropped.
    if (manager != nullptr && GetPlot()->ID != PlotBehaviour::Root)
    {
        manager->BeforeReplay(std::move(undo));
    }
}

void PlotPartBehaviour::ObjectAppear(size_t event)
{
    const PlotEvent& appear = PlotEventList[event];
    if (!appear.AppearObject || !appear.AppearPosition)
    {
        Miss(event, "the object or its place is missing");
        return;
    }
    // The old position is read here, before the move; read inside the lambda it would be the new
    // one. The object may be gone by the time of the replay, hence the check.
    const auto undo = [object = appear.AppearObject, position = appear.AppearObject->GetPosition()]
    {
        if (object)
        {
            object->SetPosition(position);
        }
    };
    BeforeReplay(undo);
    appear.AppearObject->SetPosition(appear.AppearPosition->GetPosition());
    Complete(event);
}

void PlotPartBehaviour::ObjectDisappear(size_t event)
{
    // A Ref of its own, which can be asked again after the calls below.
    const Ref<Node> object = PlotEventList[event].DisappearObject;
    if (!object)
    {
        Miss(event, "the object is gone already");
        return;
    }
    auto* const actor = object->Get<Actor>();
    // A player goes by dying, other actors leave the battle's count and are then destroyed, and
    // plain objects are just destroyed. No undo is registered for this event.
    if (actor != nullptr && object->GetTag() == Tags::Player)
    {
        actor->SetActorToDead();
    }
    else if (actor != nullptr)
    {
        Vanish(*actor); // the battle counts without him
        // Vanish may already have taken the object away, and the actor pointer with it, so the Ref
        // is asked before the pointer is used again.
        if (object)
        {
            actor->DestorySelf();
        }
    }
    else
    {
        object->Destroy();
    }
    Complete(event);
}

void PlotPartBehaviour::Effect(size_t event)
{
    const PlotEvent& effect = PlotEventList[event];
    if (!effect.RuntimeEffect)
    {
        Miss(event, "there is no effect");
        return;
    }
    // The new node is not remembered: the event does not wait for the effect to play out, and
    // StopPlot does not remove it.
    effect.RuntimeEffect->Instantiate(effect.EffectPosition, Engine::FromEuler(effect.EffectRotation));
    Complete(event);
}

void PlotPartBehaviour::ShowObject(size_t event)
{
    const Ref<Node> object = PlotEventList[event].ShowObject;
    if (!object)
    {
        Miss(event, "there is nothing to show");
        return;
    }
    Localize(*object);
    // Keeps the object's own switch as it was, so an object that was already on stays on after the
    // undo.
    const auto undo = [object, wasOn = object->IsActiveSelf()]
    {
        if (object)
        {
            object->SetActive(wasOn);
        }
    };
    BeforeReplay(undo);
    object->SetActive(true);
    Complete(event);
}

void PlotPartBehaviour::Rotation(size_t event)
{
    StartRoutine(Turn(event));
}

Engine::Routine PlotPartBehaviour::Turn(size_t event)
{
    constexpr float step = 0.033f;
    constexpr float speed = 5;
    constexpr float tolerance = 1;
    const PlotEvent& turn = PlotEventList[event];
    const Ref<Node> object = turn.RotationObject;
    if (!object)
    {
        Miss(event, "there is nothing to turn");
        co_return;
    }
    // Only y turns to the authored value; x and z keep what they are at the start.
    const Vector3 now = object->GetEuler();
    const Engine::Quaternion goal = Engine::FromEuler({now.x, turn.RotationValue, now.z});
    // Each step covers a share of what is left, so the goal is approached but not met exactly;
    // without the tolerance the loop might not end. With a frame of 0.02 seconds the share is 5 *
    // 0.02 = 0.1, a tenth of the remaining way. An object that goes away meanwhile ends the loop
    // too, and the event still completes.
    while (object && Engine::Angle(object->GetRotation(), goal) >= tolerance)
    {
        object->SetRotation(Engine::Lerp(object->GetRotation(), goal, speed * Engine::Time::Delta()));
        co_await Engine::WaitSeconds(step);
    }
    Complete(event);
}

void PlotPartBehaviour::PlayAudio(size_t event)
{
    const PlotEvent& play = PlotEventList[event];
    if (play.PlayAudioType == PlayAudioType::AudioId)
    {
        Audio::PlayEffect(play.AudioID);
    }
    // For types other than Target the list is empty and the loop does nothing. An entry whose
    // object is gone yields no sources. The event is done as soon as the sounds have started.
    for (const auto& object :
         play.PlayAudioType == PlayAudioType::Target ? play.AudioList : PlotEvent::Nodes())
    {
        for (Engine::AudioSource* source :
             object ? object->GetAll<Engine::AudioSource>() : std::vector<Engine::AudioSource*>())
        {
            source->Play();
        }
    }
    Complete(event);
}

// The camera.

/// A scene may have one for its cut scenes.
Engine::Camera* PlotPartBehaviour::GetGameCamera() const
{
    const Node* const own = Node::Find("camera_cutscenes");
    auto* const camera = own != nullptr ? own->Get<Engine::Camera>() : nullptr;
    // May still be null, when there is no main camera either; callers have to check.
    return camera != nullptr ? camera : Services::mainCameraComponent.Get();
}

void PlotPartBehaviour::CameraLens(size_t event)
{
    StartRoutine(WaitForCamera(event));
}

/// The end of any view ends the waits for all that came before it. One whose place is taken by others, be it
/// the battle, has nobody who would report its end.
Engine::Routine PlotPartBehaviour::WaitForCamera(size_t event)
{
    // Refers into PlotEventList and is read again after the wait, so the list must not change
    // while the routine lives.
    const PlotEvent& lens = PlotEventList[event];
    const Engine::Camera* const camera = GetGameCamera();
    auto* const own = camera != nullptr ? camera->Get<MainCameraController>() : nullptr;
    // A controller on the chosen camera's own node comes first, then the main one.
    const Ref<MainCameraController> controller = own != nullptr ? own : Services::mainCameraController.Get();
    if (!controller)
    {
        Miss(event, "there is no camera to move");
        co_return;
    }
    // Read before the view is set, as its end may be reported within that call. If before is 2 and
    // cameraEnds is 3 afterwards, the wait is over at once.
    const int before = cameraEnds;
    controller->FollowingPosSmoothFactor = lens.FollowingSmoothFactor;
    controller->OnCameraTriggerEntered(
        lens.CameraPosition.Get(), lens.ViewType, lens.Following, lens.Target.Get(), lens.UpdateMode,
        MainCameraController::Callback::To<&PlotPartBehaviour::OnCameraEnd>(*this));
    // Taken after the call, when the controller holds this view's place. Together with ViewType it
    // is the mark by which isOver sees that another view has taken over.
    const Vector3 place = controller->StaticPosition;
    const auto isOver = [&]
    {
        // The controller is checked before its members are read; that order has to stay.
        return cameraEnds != before || !controller || !lens.CameraPosition ||
               controller->ViewType != lens.ViewType || controller->StaticPosition != place;
    };
    if (!isOver())
    {
        co_await Engine::WaitUntil(isOver);
    }
    Complete(event);
}

void PlotPartBehaviour::CameraShake(size_t event)
{
    const PlotEvent& shake = PlotEventList[event];
    const Engine::Camera* const camera = GetGameCamera();
    if (camera == nullptr)
    {
        Miss(event, "there is no camera to shake");
        return;
    }
    // Holds the range by value, as it is called long after this handler has returned.
    const auto draw = [range = shake.ShakeRange] { return Vector3(Engine::Random::Look(-range, range)); };
    // WhenDone makes an end that comes after a restart harmless to the new run.
    NodeShaker::Start(
        camera->GetNode(),
        {.draw = draw, .interval = shake.ShakeCD, .duration = shake.ShakeTime, .ended = WhenDone(event)});
}

// The screen.

void PlotPartBehaviour::BlackScreen(size_t event)
{
    StartRoutine(WaitForBlackScreen(event));
}

Engine::Routine PlotPartBehaviour::WaitForBlackScreen(size_t event)
{
    constexpr double patience = 10;
    // Unscaled time, so a slowed or halted game clock does not prolong the wait. Begun at 100, it
    // gives up once the clock is past 110, even if the panel never came.
    const double end = Engine::Time::UnscaledNow() + patience;
    // Shared with the callback, which may come after this routine has been stopped and its locals
    // are gone.
    const auto isShown = std::make_shared<bool>(false);
    UIManager::ShowUIPanel(PanelName::BlackScreenUI, [isShown] { *isShown = true; });
    const auto isOver = [&]
    {
        const auto* const panel =
            *isShown ? dynamic_cast<const BlackScreenUI*>(UIManager::GetUI(PanelName::BlackScreenUI))
                     : nullptr;
        // Until the panel is reported as shown only the time limit counts, because a missing panel
        // would otherwise look like a finished one. After that, a panel that is closed or no
        // longer plays ends the wait.
        return (*isShown && (panel == nullptr || !panel->IsPlaying)) || Engine::Time::UnscaledNow() > end;
    };
    co_await Engine::WaitUntil(isOver);
    Complete(event);
}

} // namespace Client
