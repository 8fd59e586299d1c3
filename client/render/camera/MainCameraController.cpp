/*
 * Drives the main camera towards a goal position and rotation. A Switch method stores the view
 * type, the mode and its parameters and may update at once; OnFixedStep then repeats the update
 * with the stored mode. Each update computes the goal for the view type, then jumps there or
 * glides a share of the way. Most following views pass through CameraFollowTarget, an anchor node
 * that MakeFollowTarget must have created, or their goal doesn't change. The end callback is
 * called near its marker, or at once when a following view begins.
 */
#include "client/render/camera/MainCameraController.h"
#include "client/render/FightInView.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/scene/StepMotion.h"
#include "engine/scene/Time.h"

namespace TavRender
{

using Engine::Distance;
using Engine::FromEuler;
using Engine::Lerp;
using Engine::Quaternion;
using Engine::Time;
using Engine::Vector3;

namespace
{

constexpr float ArrivalDistance = 0.1f;
constexpr float RangeTrailing = 0.8f; // of the way to the followed object, for each new goal
constexpr float LeastClimb = 0.1f;    // the path-point view keeps its height below that

/// The marker turns the camera about the up axis, its child "len" tilts it.
Quaternion GetLensRotation(const Engine::Node& marker)
{
    const Engine::Node* const lens = marker.FindChild("len");
    if (lens == nullptr)
    {
        return marker.GetRotation();
    }
    const Vector3 tilt = lens->GetEuler();
    // The marker's own pitch and roll are dropped here, whereas without the child its whole
    // rotation counts.
    return FromEuler({tilt.x, marker.GetEuler().y, tilt.z});
}

} // namespace

void MainCameraController::OnCameraTriggerEntered(Node* marker, CameraViewType view,
                                                  const CameraFollowingParameters& following, Node* target,
                                                  CameraUpdateMode mode, Callback onEnd)
{
    // Both are stored before the switch, because SwitchToFollow calls End itself. A callback still
    // waiting from an earlier trigger is replaced without being called.
    endCallback = std::move(onEnd);
    endMarker = marker;
    switch (view)
    {
    case CameraViewType::Static:
        if (marker != nullptr)
        {
            SwitchToStatic(marker->GetPosition(), GetLensRotation(*marker), mode);
        }
        break;
    case CameraViewType::StaticAimingSingleTarget:
        if (marker != nullptr)
        {
            SwitchToStaticAimingSingleTarget(marker->GetPosition(), GetLensRotation(*marker), target, mode);
        }
        break;
    case CameraViewType::FollowSingleTarget:
    case CameraViewType::FollowMultiTargets:
    case CameraViewType::FollowRangeTarget:
    case CameraViewType::FollowSingleTargetForPlot:
    case CameraViewType::FollowTeamCenterTarget:
        SwitchToFollow(view, target, following, mode);
        break;
    // The current view goes on for these, as it does for a static view without a marker, though
    // the callback and marker have already been replaced.
    case CameraViewType::None:
    case CameraViewType::StaticAimingMultiTargets:
    case CameraViewType::FollowCameraPathPoint:
        break;
    }
}

void MainCameraController::SwitchToStatic(Vector3 position, const Quaternion& rotation, CameraUpdateMode mode)
{
    UpdateMode = mode;
    ViewType = CameraViewType::Static;
    StaticPosition = position;
    StaticRotation = rotation;
    Enter(mode);
}

void MainCameraController::SwitchToStaticAimingSingleTarget(Vector3 position, const Quaternion& rotation,
                                                            Node* target, CameraUpdateMode mode)
{
    UpdateMode = mode;
    ViewType = CameraViewType::StaticAimingSingleTarget;
    StaticPosition = position;
    StaticRotation = rotation;
    // May be null; ComputeStatic then keeps the rotation given here.
    StaticAimingSingleTarget = target;
    Enter(mode);
}

void MainCameraController::SwitchToStaticAimingMultiTarget(Vector3 position, const Quaternion& rotation,
                                                           const std::vector<Engine::Ref<Node>>& targets,
                                                           CameraUpdateMode mode)
{
    UpdateMode = mode;
    ViewType = CameraViewType::StaticAimingMultiTargets;
    StaticPosition = position;
    StaticRotation = rotation;
    StaticAimingMultiTargets = targets;
    // This view bypasses Enter, so isMoving keeps its value. In the other modes the camera first
    // moves at the next update, where ComputeStatic jumps for this view in any mode.
    if (mode == CameraUpdateMode::Immediate)
    {
        UpdateCamera(mode);
        Engine::StepMotion::Jump(GetNode());
    }
}

void MainCameraController::SwitchToFollow(CameraViewType view, Node* target,
                                          const CameraFollowingParameters& following, CameraUpdateMode mode)
{
    UpdateMode = mode;
    ViewType = view;
    FollowingSingleTransform = target;
    if (target != nullptr)
    {
        // The facing is taken once, on entry. Views that use targetRotation therefore don't swing
        // round when the followed node turns; with a null target the earlier facing stays.
        targetRotation = target->GetRotation();
    }
    FollowingDistance = following._distance;
    FollowingHeight = following._height;
    FollowingXOffset = following._rotationUpAndDwon;
    FollowingRotateAround = following._rotationLeftAndRight;
    if (view == CameraViewType::FollowRangeTarget)
    {
        // SetGoal receives this as its turns argument, so here true lets the goal's rotation be
        // set from targetRotation. Leaving the view doesn't clear it, and Trail reads it too.
        FrozenRotation = true;
    }
    // Otherwise the first Trail would also catch up for time from an earlier view.
    timeSinceTrailing = 0;
    FollowingUpdateTimeCounter = FollowingUpdateTimeThreshold; // the last view's goal isn't this one's
    Enter(mode);
    End(); // whoever waits goes on: a camera that follows hardly ever comes by the marker
}

void MainCameraController::Enter(CameraUpdateMode mode)
{
    // Has to come before the update, which after the start moves the camera through its goal only
    // while this is set.
    isMoving = true;
    UpdateCamera(mode);
    if (mode != CameraUpdateMode::Interpolated)
    {
        Engine::StepMotion::Jump(GetNode());
    }
}

// Updates once out of turn with the stored mode. Unlike Enter it doesn't set isMoving, so a camera
// that is held after its arrival isn't released.
void MainCameraController::UpdateCameraForTransfer()
{
    UpdateCamera(UpdateMode);
    Engine::StepMotion::Jump(GetNode());
}

void MainCameraController::ResetCameraData()
{
    UpdateMode = CameraUpdateMode::Immediate;
    ViewType = CameraViewType::Static;
    // Only the goal and the settings change here; the node itself moves with the next update,
    // which in this view and mode jumps.
    StaticPosition = goalPosition = Vector3(0);
    StaticRotation = goalRotation = Quaternion(1, 0, 0, 0);
    FollowingSingleTransform = nullptr;
    FollowingMultiTransforms.clear();
    FollowingDistance = -2;
    FollowingHeight = 1;
    FollowingXOffset = 0;
    FollowingPosSmoothFactor = 1.5f;
    FollowingRotSmoothFactor = 1.5f;
    FollowingUpdateTimeThreshold = 0.3f;
    FollowingUpdateTimeCounter = 0;
    Offset = Vector3(0);
    Spring = false;
    ResetTime();
}

void MainCameraController::OnCreated()
{
    ResetCameraData();
}

void MainCameraController::OnEnabled()
{
    GetNode().KeepAcrossScenes();
}

void MainCameraController::OnStarted()
{
    // Until this is set every update jumps to its goal, and the single-target and range views take
    // the followed node's place directly instead of going through the anchor.
    isRunning = true;
}

void MainCameraController::OnFixedStep()
{
    UpdateCamera(UpdateMode);
    // Arrival is measured to the marker, not to the goal, and only while a callback waits. Without
    // one isMoving stays set and the camera keeps following its goal.
    if (endCallback && endMarker &&
        Distance(GetNode().GetPosition(), endMarker->GetPosition()) < ArrivalDistance)
    {
        // Cleared before End, because the callback may enter a new view that sets it again; in the
        // other order that view would be stopped at once.
        isMoving = false;
        End();
    }
}

void MainCameraController::End()
{
    std::exchange(endCallback, {})(); // it may enter the next view, with a callback of its own
}

void MainCameraController::UpdateCamera(CameraUpdateMode mode)
{
    ComputeGoal(mode);
    // Once running, a moving camera glides in Interpolated mode and jumps in the others. With
    // isMoving false only the goal is renewed, apart from what ComputeStatic sets itself.
    if (!isRunning || (isMoving && mode != CameraUpdateMode::Interpolated))
    {
        JumpToGoal();
    }
    else if (isMoving)
    {
        GlideToGoal();
    }
}

void MainCameraController::ComputeGoal(CameraUpdateMode mode)
{
    switch (ViewType)
    {
    case CameraViewType::Static:
    case CameraViewType::StaticAimingSingleTarget:
    case CameraViewType::StaticAimingMultiTargets:
        ComputeStatic(mode);
        return;
    // These two leave the goal as it is; for the path-point view the camera still moves towards it
    // in GlideToGoal.
    case CameraViewType::None:
    case CameraViewType::FollowCameraPathPoint:
        return;
    default:
        break;
    }
    // With nothing to follow the goal stays put and the camera finishes its way there. The
    // team-centre view needs a node as well, although it takes its position from the fight.
    if (!FollowingSingleTransform)
    {
        return;
    }
    switch (ViewType)
    {
    case CameraViewType::FollowSingleTarget:
        FollowSingle(mode);
        break;
    case CameraViewType::FollowRangeTarget:
        FollowRange(mode);
        break;
    case CameraViewType::FollowTeamCenterTarget:
        FollowClosely(Engine::Need(FightInView::Find())->GetTeamCentre());
        break;
    // FollowMultiTargets and FollowSingleTargetForPlot both end here and follow the one node in
    // FollowingSingleTransform.
    default:
        FollowClosely(FollowingSingleTransform->GetPosition());
        break;
    }
}

/// At once, these stand on their place even while the camera is held still.
void MainCameraController::ComputeStatic(CameraUpdateMode mode)
{
    goalPosition = StaticPosition;
    goalRotation = StaticRotation;
    bool jumps = mode == CameraUpdateMode::Immediate;
    if (ViewType == CameraViewType::Static)
    {
        goalPosition += LensPosition;
        // The angles are added in degrees, axis by axis: a pitch of 20 with a lens pitch of 5
        // gives 25.
        goalRotation = FromEuler(Engine::ToEuler(StaticRotation) + LensRotation);
    }
    else if (ViewType == CameraViewType::StaticAimingMultiTargets)
    {
        jumps = true;
    }
    else if (StaticAimingSingleTarget)
    {
        // The direction is taken from StaticPosition, not from where the camera is now, so the aim
        // is exact once it has arrived. The rotation is set at once in every mode; only the
        // position may glide.
        goalRotation = Engine::LookRotation(StaticAimingSingleTarget->GetPosition() - StaticPosition);
        GetNode().SetRotation(goalRotation);
    }
    if (jumps)
    {
        JumpToGoal();
    }
}

void MainCameraController::FollowSingle(CameraUpdateMode mode)
{
    // Counts every step, including those on which no goal is due, so that Trail gets the whole
    // span and not just one step.
    timeSinceTrailing += Time::FixedDelta;
    if (IsGoalDue(mode))
    {
        if (Spring || !isRunning)
        {
            // With Spring the goal uses the node's live place and facing, without the anchor or
            // Offset, so the camera turns along with it.
            SetGoal(FollowingSingleTransform->GetPosition(), FollowingSingleTransform->GetRotation(), true);
        }
        else
        {
            Trail();
        }
    }
    // One-time change from gliding to sticking: once the camera is within RangeValue of the goal,
    // later steps run in Immediate mode. RangeValue then returns to its small default for the next
    // use.
    if (ArriveSwitchImmediate && Distance(GetNode().GetPosition(), goalPosition) < RangeValue)
    {
        if (!Spring)
        {
            // Brings the goal up to date for the steps since the last due one. If that was this
            // very step, the time is 0 and the anchor stays where it is.
            Trail();
        }
        RangeValue = ArrivalDistance;
        ArriveSwitchImmediate = false;
        UpdateMode = CameraUpdateMode::Immediate;
    }
}

void MainCameraController::MakeFollowTarget()
{
    if (!CameraFollowTarget)
    {
        CameraFollowTarget = Node::Create("CameraFollowTarget");
    }
}

/// The anchor catches up for the time since it last did, or it would lose whoever runs.
void MainCameraController::Trail()
{
    const float time = std::exchange(timeSinceTrailing, 0.0f);
    if (CameraFollowTarget)
    {
        const Vector3 followed = FollowingSingleTransform->GetPosition() + Offset;
        // With a FollowSpeed of 2 and 0.3 seconds gone by, the anchor covers 0.6 of the way.
        CameraFollowTarget->SetPosition(
            Lerp(CameraFollowTarget->GetPosition(), followed, FollowSpeed * time));
        SetGoal(CameraFollowTarget->GetPosition(), targetRotation, FrozenRotation);
    }
}

void MainCameraController::FollowRange(CameraUpdateMode mode)
{
    if (!IsGoalDue(mode))
    {
        return;
    }
    const Vector3 followed = FollowingSingleTransform->GetPosition();
    if (!isRunning)
    {
        SetGoal(followed, FollowingSingleTransform->GetRotation(), true);
    }
    else if (CameraFollowTarget)
    {
        // If the followed node stands still, a gap of 10 shrinks to 2 at the first goal and 0.4 at
        // the second. Offset isn't added in this view.
        CameraFollowTarget->SetPosition(Lerp(CameraFollowTarget->GetPosition(), followed, RangeTrailing));
        SetGoal(CameraFollowTarget->GetPosition(), targetRotation, FrozenRotation);
    }
}

// Doesn't ask IsGoalDue, so the goal moves with every update and the anchor sits on the position
// without lag.
void MainCameraController::FollowClosely(Vector3 position)
{
    if (CameraFollowTarget)
    {
        CameraFollowTarget->SetPosition(position + Offset);
        SetGoal(CameraFollowTarget->GetPosition(), targetRotation, true);
    }
}

bool MainCameraController::IsGoalDue(CameraUpdateMode mode)
{
    FollowingUpdateTimeCounter += Time::FixedDelta;
    // Immediate mode never waits. Otherwise a threshold of 0.3 and a fixed step of 0.02 make a
    // goal due about every 15 steps; SwitchToFollow fills the counter so that the first call is
    // due at once.
    if (mode != CameraUpdateMode::Immediate && FollowingUpdateTimeCounter < FollowingUpdateTimeThreshold)
    {
        return false;
    }
    FollowingUpdateTimeCounter = 0;
    return true;
}

void MainCameraController::SetGoal(Vector3 base, const Quaternion& facing, bool turns)
{
    // FollowingXOffset is left out here: it tilts the camera but doesn't move it. For an unturned
    // facing, no turn around, distance -2 and height 1, the goal is base + (0, 1, -2).
    const Vector3 view = facing * FromEuler({0, FollowingRotateAround, 0}) * Vector3(0, 0, 1);
    goalPosition = base + view * FollowingDistance + Vector3(0, FollowingHeight, 0);
    if (turns)
    {
        goalRotation = facing * FromEuler({FollowingXOffset, FollowingRotateAround, 0});
    }
}

void MainCameraController::JumpToGoal()
{
    GetNode().SetPosition(goalPosition);
    GetNode().SetRotation(goalRotation);
}

void MainCameraController::GlideToGoal()
{
    Node& camera = GetNode();
    const Vector3 from = camera.GetPosition();
    // A share of what remains, so the camera slows as it nears the goal. With a fixed step of 0.02
    // and a factor of 1.5 it covers 0.03 of the gap each step.
    const float share = Time::FixedDelta * FollowingPosSmoothFactor;
    camera.SetPosition(ViewType == CameraViewType::FollowCameraPathPoint ? ApproachPathPoint(from, share)
                                                                         : Lerp(from, goalPosition, share));
    camera.SetRotation(Lerp(camera.GetRotation(), goalRotation, Time::FixedDelta * FollowingRotSmoothFactor));
}

/// Faster the longer it takes, never beyond the goal.
Vector3 MainCameraController::ApproachPathPoint(Vector3 from, float share)
{
    approachTime += Time::FixedDelta;
    const float way = Distance(from, goalPosition);
    // Guards the division by way below.
    if (way == 0)
    {
        return from;
    }
    // The point lies approachTime * SpeedThreshold from here: after 2 seconds at a threshold of 3
    // that is 6 units. The camera then covers only share of that stretch.
    Vector3 next = from + (goalPosition - from) * (approachTime * SpeedThreshold / way);
    if (std::abs(next.y - from.y) <= LeastClimb)
    {
        next.y = from.y;
    }
    // A point beyond the goal is discarded for a plain glide to the goal, whose height isn't held
    // back by LeastClimb.
    return Distance(next, from) > way ? Lerp(from, goalPosition, share) : Lerp(from, next, share);
}

} // namespace TavRender

namespace
{

using TavRender::CameraUpdateMode;
using TavRender::CameraViewType;
using TavRender::MainCameraController;

/// Scripts have an operation for each of the views that follow.
template <CameraViewType View>
void Follow(MainCameraController& self, Engine::Node* target, float distance, float height, float xOffset,
            float rotateAround, CameraUpdateMode mode)
{
    // The braces fill CameraFollowingParameters in the order of its members, so xOffset becomes
    // the up-and-down angle and rotateAround the left-and-right one. Reordering that struct would
    // silently mix them up.
    self.SwitchToFollow(View, target, {distance, height, xOffset, rotateAround}, mode);
}

} // namespace

DESCRIBE(TavRender::MainCameraController, Engine::Component)
{
    Field("ViewType", &Self::ViewType);
    Field("CamSEType", &Self::CamSEType);
    Field("UpdateMode", &Self::UpdateMode);
    Field("StaticPosition", &Self::StaticPosition);
    Field("StaticRotation", &Self::StaticRotation);
    Field("LensPosition", &Self::LensPosition);
    Field("LensRotation", &Self::LensRotation);
    Field("StaticAimingSingleTarget", &Self::StaticAimingSingleTarget);
    Field("StaticAimingMultiTargets", &Self::StaticAimingMultiTargets);
    Field("FollowingSingleTransform", &Self::FollowingSingleTransform);
    Field("FollowingMultiTransforms", &Self::FollowingMultiTransforms);
    Field("FollowingDistance", &Self::FollowingDistance);
    Field("FollowingHeight", &Self::FollowingHeight);
    Field("FollowingXOffset", &Self::FollowingXOffset);
    Field("FollowingPosSmoothFactor", &Self::FollowingPosSmoothFactor);
    Field("FollowingRotSmoothFactor", &Self::FollowingRotSmoothFactor);
    Field("FollowingUpdateTimeThreshold", &Self::FollowingUpdateTimeThreshold);
    Field("FollowingUpdateTimeCounter", &Self::FollowingUpdateTimeCounter);
    Field("FollowingRotateAround", &Self::FollowingRotateAround);
    Field("FollowSpeed", &Self::FollowSpeed);
    Field("Damping", &Self::Damping);
    Field("Offset", &Self::Offset);
    Field("CameraFollowTarget", &Self::CameraFollowTarget);
    Field("BattleCenter", &Self::BattleCenter);
    Field("BattleDirection", &Self::BattleDirection);
    Field("FrozenRotation", &Self::FrozenRotation);
    Field("Spring", &Self::Spring);
    Field("ArriveSwitchImmediate", &Self::ArriveSwitchImmediate);
    Field("RangeValue", &Self::RangeValue);
    Field("SpeedThreshold", &Self::SpeedThreshold);
    Method("OnCameraTriggerEntered", &Self::OnCameraTriggerEntered);
    Method("SwitchToStatic", &Self::SwitchToStatic);
    Method("SwitchToStaticAimingSingleTarget", &Self::SwitchToStaticAimingSingleTarget);
    Method("SwitchToStaticAimingMultiTarget", &Self::SwitchToStaticAimingMultiTarget);
    // The template argument fixes the view for each name, so a script can't pair a name with
    // another view.
    Method("SwitchToFollowSingleTarget", &Follow<CameraViewType::FollowSingleTarget>);
    Method("SwitchToFollowMultiTargets", &Follow<CameraViewType::FollowMultiTargets>);
    Method("SwitchToFollowRangeTarget", &Follow<CameraViewType::FollowRangeTarget>);
    Method("SwitchToFollowSingleTargetForPlot", &Follow<CameraViewType::FollowSingleTargetForPlot>);
    Method("SwitchToFollowTeamCenter", &Follow<CameraViewType::FollowTeamCenterTarget>);
    Method("UpdateCamera", &Self::UpdateCamera);
    Method("UpdateCameraForTransfer", &Self::UpdateCameraForTransfer);
    Method("ResetCameraData", &Self::ResetCameraData);
    Method("ResetTime", &Self::ResetTime);
    Method("SetTargetPosition", &Self::SetTargetPosition);
    Method("SetTargetRotation", &Self::SetTargetRotation);
}

DESCRIBE(TavRender::CameraFollowingParameters)
{
    Field("_distance", &Self::_distance);
    Field("_height", &Self::_height);
    Field("_rotationUpAndDwon", &Self::_rotationUpAndDwon);
    Field("_rotationLeftAndRight", &Self::_rotationLeftAndRight);
}

DESCRIBE_ENUM(TavRender::CameraViewType, None, Static, StaticAimingSingleTarget, StaticAimingMultiTargets,
              FollowSingleTarget, FollowMultiTargets, FollowRangeTarget, FollowCameraPathPoint,
              FollowSingleTargetForPlot, FollowTeamCenterTarget)

DESCRIBE_ENUM(TavRender::CameraUpdateMode, None, Immediate, Interpolated)

DESCRIBE_ENUM(TavRender::CameraSpecialEffectType, None, Shake, Floating)
