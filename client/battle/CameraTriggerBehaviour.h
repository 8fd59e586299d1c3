#pragma once

#include "client/render/camera/CameraViews.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace TavGamePlay
{
class Battle;
}

namespace TavNotification
{
class TavEventArgs;
}

namespace TavRender
{
class MainCameraController;
}

namespace TavAux
{

enum class TargetTags
{
    Player,
    Enemy,
    Boss
};

/// A volume of a level that hands a view to the camera when the team walks in, once in each battle; on some
/// objects, only the settings of such a view ("maincamera_position").
class CameraTriggerBehaviour : public Engine::Component
{
public:
    using Node = Engine::Node;

    Engine::Ref<Node> CameraPosition; // its child "len" tilts the lens
    TavRender::CameraViewType ViewType = TavRender::CameraViewType::None;
    TavRender::CameraUpdateMode UpdateMode = TavRender::CameraUpdateMode::None;
    TavRender::CameraFollowingParameters Following;
    Engine::Ref<Node> CameraRange;
    Engine::Ref<Node> Target;
    Engine::Ref<Node> TriggerObject; // when set, nobody else sets it off
    float FollowingPosSmoothFactor = 1;
    float FollowingRotSmoothFactor = 1;
    TargetTags TargetTag = TargetTags::Player;
    /// Of a range view: the target drifts towards the fight, inside a rectangle around this object.
    Engine::Ref<Node> TargetMovingRange;
    Engine::Vector2 TargetMovingRangeSize{6, 3};
    float Damping = 1; // smaller steps, in centimetres, are not taken
    int ActorId = 0;   // whom the view of a story follows
    bool ArriveSwitchImmediate = false;
    float RangeValue = 0.1f;
    bool PreviewBIMode = false;

    // The view while a boss is introduced; the one above follows when that ends.
    bool NeedBossIntroduce = false;
    TavRender::CameraUpdateMode BIUpdateMode = TavRender::CameraUpdateMode::None;
    TavRender::CameraFollowingParameters BIFollowing;
    float BIFollowingPosSmoothFactor = 1;
    float BIFollowingRotSmoothFactor = 1;

    void SetFollowRange(bool follows) { isFollowingRange = follows; }

private:
    void OnStarted() override;
    void OnEnabled() override;
    void OnFixedStep() override;
    void OnTriggerEnter(Engine::Collider& other) override;

    void EnterInPlot(const Node& visitor);
    void EnterInBattle(const Node& visitor);
    void TakeCamera();
    void EnterView(TavRender::CameraUpdateMode mode);
    void OnBossIntroduceEnd(Engine::Object*, TavNotification::TavEventArgs*);
    void OnPlayAgain(Engine::Object*, TavNotification::TavEventArgs*);

    Engine::Ref<TavGamePlay::Battle> battle;
    Engine::Ref<Engine::Collider> collider;
    Engine::Ref<TavRender::MainCameraController> controller;
    Engine::Ref<Node> authoredTarget;
    Engine::Vector3 authoredTargetPosition;
    bool isFollowingRange = false;
    bool isCameraTriggered = false;
};

} // namespace TavAux
