/*
 * Takes one part of a plot from its trigger to its end. StartPlot gives each event a routine,
 * which waits out the event's delay and calls the handler that Kinds has for its type. Handlers
 * report through Complete, at once or much later, and OnFrame ends the part when no event is left
 * open. The run number ties these steps together: StopPlot raises it, so what an earlier run left
 * behind can be told from the present one. End then passes control to the next part or the battle,
 * and to the plot above.
 */
#include "client/story/PlotPartBehaviour.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/BattleCourse.h"
#include "client/story/PlotBehaviour.h"
#include "client/story/PlotManagerBehaviour.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Template.h"

namespace Client
{

using Engine::Concat;
using Engine::Log;
using TavGamePlay::BattleCourse;
using Self = PlotPartBehaviour;
using Types = EventTypes;

/// A new kind is a line here, with a number of its own.
const PlotPartBehaviour::Kind PlotPartBehaviour::Kinds[] = {
    {Types::Move, "Move", &Self::Move},
    {Types::PlayerMove, "PlayerMove", &Self::PlayerMove},
    {Types::PlayAnimation, "PlayAnimation", &Self::PlayAnimation},
    {Types::Dialogue, "Dialogue", &Self::Dialogue},
    {Types::ObjectAppear, "ObjectAppear", &Self::ObjectAppear},
    {Types::ObjectDisappear, "ObjectDisappear", &Self::ObjectDisappear},
    {Types::CameraLens, "CameraLens", &Self::CameraLens},
    {Types::PlayCameraPath, "PlayCameraPath", &Self::PlayCameraPath},
    {Types::Effect, "Effect", &Self::Effect},
    {Types::CameraShake, "CameraShake", &Self::CameraShake},
    {Types::StartBattle, "StartBattle", &Self::StartBattle},
    {Types::EnemyMove, "EnemyMove", &Self::EnemyMove},
    {Types::ShowObject, "ShowObject", &Self::ShowObject},
    {Types::Face, "Face", &Self::Face},
    {Types::Narration, "Narration", &Self::Narration},
    {Types::BlackScreen, "BlackScreen", &Self::BlackScreen},
    {Types::AirWindow, "AirWindow", &Self::AirWindow},
    {Types::Rotation, "Rotation", &Self::Rotation},
    {Types::PlayAudio, "PlayAudio", &Self::PlayAudio}};

const PlotPartBehaviour::Kind* PlotPartBehaviour::FindKind(EventTypes type)
{
    // Null stands for a type without a line in Kinds, such as None; ExecutePlotEvent counts such
    // an event as done.
    const auto* const found = std::ranges::find(Kinds, type, &Kind::type);
    return found != std::end(Kinds) ? found : nullptr;
}

PlotBehaviour* PlotPartBehaviour::GetPlot() const
{
    // The scene's tree is the link: the plot sits on the parent of the part's node, and its
    // manager one level higher. Moving a part elsewhere in the tree cuts it off from both.
    const Node* const parent = GetNode().GetParent();
    return parent != nullptr ? parent->Get<PlotBehaviour>() : nullptr;
}

PlotManagerBehaviour* PlotPartBehaviour::GetManager() const
{
    const PlotBehaviour* const plot = GetPlot();
    const Node* const parent = plot != nullptr ? plot->GetNode().GetParent() : nullptr;
    return parent != nullptr ? parent->Get<PlotManagerBehaviour>() : nullptr;
}

// From start to end.

void PlotPartBehaviour::OnEnabled()
{
    TavNotification::NotificationCenter::GetInstance().AddWhileOn<&PlotPartBehaviour::OnPlotMoveRelease>(
        TavNotification::Events::PLOT_MOVE_RELEASED, *this);
}

void PlotPartBehaviour::OnStarted()
{
    // StartPlot may have been called before this; without the look at isBegun the part would start
    // over.
    if (TriggerType == PlotTriggerTypes::Activated && !isBegun)
    {
        StartPlot();
    }
}

bool PlotPartBehaviour::AwaitsWalk() const
{
    // isBegun stays set after the part has ended, so a part that has played does not wait for a
    // walker again.
    return TriggerType == PlotTriggerTypes::MoveToTrigger && !isBegun && GetNode().IsActive();
}

bool PlotPartBehaviour::IsUnderWay() const
{
    // The second half covers the gap between switching the node on and OnStarted, when an
    // Activated part is due but does not run yet.
    return isRunning || (TriggerType == PlotTriggerTypes::Activated && !isBegun && GetNode().IsActive());
}

void PlotPartBehaviour::StartPlot()
{
    // Has to come first: routines of the run before hold indices into progress, which is filled
    // afresh below.
    StopPlot();
    // Set before the node is switched on, so that an OnStarted that follows from it finds the part
    // begun and does not start it a second time.
    isBegun = isRunning = true;
    progress.assign(PlotEventList.size(), {});
    lastDone = -1;
    GetNode().SetActive(true);
    SetEnabled(true);
    Log::Info(
        Concat("Start ", GetNode().GetName(), ".. ", static_cast<int>(PlotEventList.size()), " events"));
    // An event without delay may stop or restart the part while this loop still runs. If run is 1
    // here and event 0 leads to StopPlot, run becomes 2 and events 1 and up are not started.
    const int thisRun = run;
    for (size_t i = 0; i < PlotEventList.size() && run == thisRun; ++i)
    {
        StartRoutine(ExecutePlotEvent(i));
    }
}

void PlotPartBehaviour::StopPlot()
{
    // Makes the callbacks that WhenDone gave out so far stale.
    ++run;
    isRunning = false;
    StopAllRoutines();
    // The list is emptied before the first window goes, so nothing that a Destroy sets off can
    // change it under the loop.
    for (const auto& one : std::exchange(shown, {}))
    {
        if (one)
        {
            one->Destroy();
        }
    }
    windows = {};
}

void PlotPartBehaviour::OnDestroyed()
{
    StopPlot();
}

Engine::Routine PlotPartBehaviour::ExecutePlotEvent(size_t event)
{
    const Kind* const known = FindKind(PlotEventList[event].EventType);
    if (known == nullptr)
    {
        // An unknown kind must count as done, or the part would never end.
        Complete(event);
        co_return;
    }
    const Kind& kind = *known;
    Log::Info(Concat("Execute PlotEvent_", kind.name, ".."));
    // Zero or less means no wait: the handler is then called without a pause.
    if (PlotEventList[event].EventTime > 0)
    {
        co_await Engine::WaitSeconds(PlotEventList[event].EventTime);
    }
    // Set after the delay, so FindUnderWay passes over events that still wait: a PlayerMove due
    // after 2 seconds is not finished by a move that ends after 1. Set before the handler, so a
    // report that comes during it finds its event.
    progress[event].isUnderWay = true;
    // A handler that fails has its event closed here, and the others go on.
    if (!Engine::Guard(kind.name, [&] { (this->*kind.act)(event); }))
    {
        Complete(event);
    }
}

void PlotPartBehaviour::OnFrame()
{
    // isClicked lets a click start the part once; otherwise the next click would begin it anew in
    // mid-course.
    if (TriggerType == PlotTriggerTypes::ClickTrigger && !isClicked && IsClicked())
    {
        isClicked = true;
        StartPlot();
    }
    // Asked here and not in Complete, so that End does not run in the middle of a handler. A part
    // without events passes at once, since all_of holds for an empty list.
    if (isRunning && std::ranges::all_of(progress, &Progress::isDone))
    {
        End();
    }
}

bool PlotPartBehaviour::IsClicked() const
{
    // A touch while a window is open does not count. Without a ClickTrigger, a touch anywhere else
    // will do.
    const bool isTouched = Engine::Input::WentButtonDown(0) && !UIManager::IsWindowOpen();
    if (!isTouched || !ClickTrigger)
    {
        return isTouched;
    }
    const auto& camera = Services::mainCameraComponent;
    const Engine::Vector2 place = Engine::Input::GetPointerPosition();
    const auto hit =
        camera ? Engine::Physics::Raycast(camera->ScreenToRay({place.x, place.y, 0})) : std::nullopt;
    // The collider must sit on the ClickTrigger node itself; one on a child does not count.
    // Without a camera there is no hit.
    return hit && hit->collider && ClickTrigger == &hit->collider->GetNode();
}

void PlotPartBehaviour::End()
{
    // Cleared before the calls below, so that isRunning being true after them can only mean a new
    // start.
    isRunning = false;
    PlotManagerBehaviour* const manager = GetManager();
    const Engine::Ref<Self> self(*this);
    if (NextPlot)
    {
        Log::Info("next plot: " + NextPlot->GetName());
        NextPlot->SetActive(true);
    }
    else if (manager != nullptr && std::exchange(manager->PlotIsEnd, 0) == 1 && Services::battle)
    {
        BattleCourse::Of(*Services::battle).CheckBattleState();
    }
    if (!self || isRunning) // the battle is over, or it has begun anew
    {
        return;
    }
    SetEnabled(false);
    Log::Info(Concat("End ", GetNode().GetName(), ".."));
    if (PlotBehaviour* const plot = GetPlot())
    {
        plot->OnPlotPartEnd();
    }
}

// How far events are.

void PlotPartBehaviour::Complete(size_t event)
{
    // Later reports for the same event change nothing, so lastDone keeps the event that was the
    // last to finish.
    if (!std::exchange(progress[event].isDone, true))
    {
        lastDone = static_cast<int>(event);
    }
}

std::function<void()> PlotPartBehaviour::WhenDone(size_t event)
{
    // The index alone would not do: a callback from run 3 that comes in run 4 would close the
    // event with the same index there. The Ref covers a part that is gone by then.
    return [self = Engine::Ref<Self>(*this), event, number = run]
    {
        if (self && self->run == number)
        {
            self->Complete(event);
        }
    };
}

void PlotPartBehaviour::Miss(size_t event, std::string_view what)
{
    // The type must have a line in Kinds, as the result is used without a check; handlers are
    // reached through Kinds, so it holds for them.
    Log::Error(Concat("plot part ", GetNode().GetName(), ", event ", static_cast<int>(event), " (",
                      FindKind(PlotEventList[event].EventType)->name, "): ", what));
    Complete(event);
}

size_t PlotPartBehaviour::FindUnderWay(EventTypes type) const
{
    // With several of one type under way the lowest index is found, so each report closes one of
    // them, in list order.
    size_t event = 0;
    while (event < progress.size() &&
           !(PlotEventList[event].EventType == type && progress[event].isUnderWay && !progress[event].isDone))
    {
        ++event;
    }
    return event;
}

void PlotPartBehaviour::OnPlotMoveRelease(Engine::Object*, TavNotification::TavEventArgs*)
{
    OnPatrollingEnd();
}

void PlotPartBehaviour::OnPatrollingEnd()
{
    // A report that no PlayerMove waits for is dropped, not kept for a later one.
    const size_t event = FindUnderWay(EventTypes::PlayerMove);
    if (event < progress.size())
    {
        Complete(event);
    }
}

} // namespace Client

DESCRIBE(Client::EventTypes)
{
    // None has no line in Kinds and is named by hand; the other names come from the table, so a
    // new kind needs no change here.
    Names({{"None", Client::EventTypes::None}});
    for (const Client::PlotPartBehaviour::Kind& kind : Client::PlotPartBehaviour::Kinds)
    {
        Names({{kind.name, kind.type}});
    }
}

DESCRIBE_ENUM(Client::PlotTriggerTypes, None, MoveToTrigger, ClickTrigger, Activated, SystemTrigger)

DESCRIBE(Client::PlotPartBehaviour, Engine::Component)
{
    Field("EditFlag", &Self::EditFlag);
    Field("ShowInInspector", &Self::ShowInInspector);
    Field("PartName", &Self::PartName);
    Field("PartDescription", &Self::PartDescription);
    Field("PlotEventList", &Self::PlotEventList);
    Field("TriggerType", &Self::TriggerType);
    Field("MoveToTrigger", &Self::MoveToTrigger);
    Field("TriggerObject", &Self::TriggerObject);
    Field("ClickTrigger", &Self::ClickTrigger);
    Field("NextPlot", &Self::NextPlot);
    Method("StartPlot", &Self::StartPlot);
    Method("EnablePlot", &Self::EnablePlot);
    Method("OnEnemyMoveRelease", &Self::OnEnemyMoveRelease);
    Method("OnPatrollingEnd", &Self::OnPatrollingEnd);
}
