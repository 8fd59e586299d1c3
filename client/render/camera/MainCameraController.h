#pragma once

#include "client/render/camera/CameraViews.h"
#include "engine/core/Delegate.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace TavRender
{

/// Moves "camera_main". Its view gives a goal in each fixed step, where the camera goes at once or glides.
/// Levels, stories and the battle choose the view; scripts write the public fields too.
class MainCameraController : public Engine::Component
{
public:
    using Callback = Engine::Delegate<void()>;
    using Node = Engine::Node;
    using Vector3 = Engine::Vector3;
    using Quaternion = Engine::Quaternion;

    /// Enters a view. `marker` is the place of a static one, and its child "len" tilts the lens. The callback
    /// runs once: when a follow view is entered, otherwise when the camera arrives at the marker.
    void OnCameraTriggerEntered(Node* marker, CameraViewType view, const CameraFollowingParameters& following,
                                Node* target, CameraUpdateMode mode, Callback onEnd = {});

    void SwitchToStatic(Vector3 position, const Quaternion& rotation, CameraUpdateMode mode);
    void SwitchToStaticAimingSingleTarget(Vector3 position, const Quaternion& rotation, Node* target,
                                          CameraUpdateMode mode);
    void SwitchToStaticAimingMultiTarget(Vector3 position, const Quaternion& rotation,
                                         const std::vector<Engine::Ref<Node>>& targets,
                                         CameraUpdateMode mode);
    void SwitchToFollow(CameraViewType view, Node* target, const CameraFollowingParameters& following,
                        CameraUpdateMode mode);

    void UpdateCamera(CameraUpdateMode mode);
    /// Whoever is followed has just been put elsewhere.
    void UpdateCameraForTransfer();
    void ResetCameraData();
    void MakeFollowTarget();
    void ResetTime() { approachTime = 0; }
    /// The goal of the path-point view, which computes none.
    void SetTargetPosition(Vector3 position) { goalPosition = position; }
    void SetTargetRotation(const Quaternion& rotation) { goalRotation = rotation; }

    CameraViewType ViewType = CameraViewType::Static;
    CameraSpecialEffectType CamSEType = CameraSpecialEffectType::None;
    CameraUpdateMode UpdateMode = CameraUpdateMode::Immediate;

    Vector3 StaticPosition;
    Quaternion StaticRotation{1, 0, 0, 0};
    Vector3 LensPosition; // on top of the plain static view
    Vector3 LensRotation;
    Engine::Ref<Node> StaticAimingSingleTarget;
    std::vector<Engine::Ref<Node>> StaticAimingMultiTargets;

    Engine::Ref<Node> FollowingSingleTransform;
    std::vector<Engine::Ref<Node>> FollowingMultiTransforms;
    float FollowingDistance = -2;
    float FollowingHeight = 1;
    float FollowingXOffset = 0;
    float FollowingRotateAround = 0;
    float FollowingPosSmoothFactor = 1.5f; // shares of the way, per second
    float FollowingRotSmoothFactor = 1.5f;
    float FollowingUpdateTimeThreshold = 0.3f; // a gliding camera gets a new goal so often
    float FollowingUpdateTimeCounter = 0;
    float FollowSpeed = 2;
    float Damping = 0.5f; // does nothing; scripts know it
    Vector3 Offset;
    /// What the camera really follows: it trails the followed object. There is none before
    /// MakeFollowTarget().
    Engine::Ref<Node> CameraFollowTarget;
    Engine::Ref<Node> BattleCenter;
    Engine::Ref<Node> BattleDirection;
    bool FrozenRotation = false; // the views that trail also turn the camera
    bool Spring = false;         // FollowSingleTarget looks where the followed object looks, without trailing
    bool ArriveSwitchImmediate = false; // from within RangeValue of the goal on, the camera is tied to it
    float RangeValue = 0;
    float SpeedThreshold = 1.2f;

private:
    void OnCreated() override;
    void OnEnabled() override;
    void OnStarted() override;
    void OnFixedStep() override;

    void Enter(CameraUpdateMode mode);
    void ComputeGoal(CameraUpdateMode mode);
    void ComputeStatic(CameraUpdateMode mode);
    void FollowSingle(CameraUpdateMode mode);
    void FollowRange(CameraUpdateMode mode);
    void FollowClosely(Vector3 position);
    bool IsGoalDue(CameraUpdateMode mode);
    void Trail();
    void SetGoal(Vector3 base, const Quaternion& facing, bool turns);
    void JumpToGoal();
    void GlideToGoal();
    Vector3 ApproachPathPoint(Vector3 from, float share);
    void End();

    Vector3 goalPosition;
    Quaternion goalRotation{1, 0, 0, 0};
    Quaternion targetRotation{1, 0, 0, 0}; // of the followed object, as the view was entered
    Callback endCallback;
    Engine::Ref<Node> endMarker;
    float timeSinceTrailing = 0;
    float approachTime = 0;
    bool isMoving = false; // off: goals are computed, but the camera stays
    bool isRunning = false;
};

} // namespace TavRender
