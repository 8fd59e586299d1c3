/*
 * Hands a camera view to the main camera controller when the right visitor enters this object's
 * collider. The entry is sorted by battle type into a story way and a fight way, and both end in
 * TakeCamera, which sends either the view of a boss introduction or the ordinary one. After an
 * introduction the ordinary view follows when the notification of its end arrives. While a range
 * view is on, each physics step also draws the target towards the middle of the fight. A replay
 * puts target, collider and flags back, so that the trigger can fire again.
 */
#include "client/battle/CameraTriggerBehaviour.h"
#include "client/actors/Actor.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/Fighters.h"
#include "client/records/BattleTypes.h"
#include "client/records/MapLevelItem.h"
#include "client/render/camera/CameraMovingRange.h"
#include "client/render/camera/MainCameraController.h"
#include "client/render/FightInView.h"
#include "client/story/PlotManager.h"
#include "engine/core/Describe.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace TavAux
{

using Client::Services;
using Engine::Distance;
using Engine::Lerp;
using Engine::Vector3;
using TavGamePlay::BattleTypes;
using TavNotification::Events;
using TavNotification::NotificationCenter;
using TavRender::CameraUpdateMode;
using TavRender::CameraViewType;

namespace
{

/// Inside the rectangle that lies around the centre's object, along its axes.
bool IsInRange(const Engine::Node& centre, Engine::Vector2 size, Vector3 point)
{
    // The way is measured along the centre's own right and forward axes, so a turned centre turns
    // the rectangle too, and height plays no part as long as the centre stands upright. The size
    // is the full extent: 6 by 3 allows 3 to either side and 1.5 ahead or behind, the border
    // included.
    const Vector3 way = point - centre.GetPosition();
    return std::abs(glm::dot(way, centre.GetRight())) <= size.x / 2 &&
           std::abs(glm::dot(way, centre.GetForward())) <= size.y / 2;
}

} // namespace

void CameraTriggerBehaviour::OnStarted()
{
    // A controller on the cut scene camera goes before the one that the services know.
    const Node* const cutScenes = Node::Find("camera_cutscenes");
    controller = cutScenes != nullptr ? cutScenes->Get<TavRender::MainCameraController>() : nullptr;
    if (!controller)
    {
        controller = Services::mainCameraController;
    }
    collider = Get<Engine::Collider>();
    // Target is overwritten by a hero or an avatar later, and a range view moves it. These two
    // keep what the scene had set, for OnPlayAgain.
    authoredTarget = Target;
    if (Target)
    {
        authoredTargetPosition = Target->GetPosition();
    }
}

void CameraTriggerBehaviour::OnEnabled()
{
    auto& bus = NotificationCenter::GetInstance();
    bus.AddWhileOn<&CameraTriggerBehaviour::OnBossIntroduceEnd>(Events::BOSS_INTRODUCE_END, *this);
    bus.AddWhileOn<&CameraTriggerBehaviour::OnPlayAgain>(Events::PLAY_AGAIN, *this);
}

void CameraTriggerBehaviour::OnTriggerEnter(Engine::Collider& other)
{
    // Fetched anew at each entry. The methods below use battle and controller without a test of
    // their own, so they must be reached through this check.
    battle = Services::battle;
    if (!controller || !battle)
    {
        return;
    }
    const BattleTypes type = battle->type;
    if (type == BattleTypes::PLOT)
    {
        EnterInPlot(other.GetNode());
    }
    else if (type == BattleTypes::PVE && !isCameraTriggered)
    {
        EnterInBattle(other.GetNode());
    }
}

void CameraTriggerBehaviour::EnterInPlot(const Node& visitor)
{
    if (ViewType != CameraViewType::FollowSingleTargetForPlot)
    {
        return;
    }
    Node* const avatar = Services::plotManager ? Services::plotManager->FindAvatar(ActorId) : nullptr;
    // The visitor is matched by name, not by identity, and an avatar that is not found leaves the
    // trigger waiting.
    if (avatar != nullptr && avatar->GetName() == visitor.GetName())
    {
        Target = avatar;
        collider->SetEnabled(false);
        TakeCamera();
    }
}

void CameraTriggerBehaviour::EnterInBattle(const Node& visitor)
{
    constexpr std::array tags = {"Player", "Enemy", "Boss"};
    // The enum's value is the index into the names, so both must keep the same order: Enemy is 1
    // and picks the second.
    const auto tag = static_cast<size_t>(TargetTag);
    if (visitor.GetTag() != (tag < tags.size() ? tags[tag] : ""))
    {
        return;
    }
    // The team's centre is followed in whatever phase the battle is, so this case comes before the
    // test for patrolling. The collider stays on here; isCameraTriggered alone keeps a second
    // entry out.
    if (Target && Target->GetName() == "teamCenterLocator")
    {
        controller->Spring = true;
        TakeCamera();
        return;
    }
    // Nothing has been marked as triggered yet, so an entry in another phase does not use the
    // trigger up.
    if (battle->phase.GetState() != TavGamePlay::BattleStates::Patrolling)
    {
        return;
    }
    controller->SetEnabled(true);
    if (TriggerObject && TriggerObject != &visitor)
    {
        return;
    }
    collider->SetEnabled(false);
    if (ViewType == CameraViewType::FollowSingleTarget ||
        (ViewType == CameraViewType::FollowMultiTargets && !TriggerObject))
    {
        // These views follow a hero, the first in the list who lives. With nobody alive, Target
        // stays as it was.
        const auto& team = battle->fighters.players;
        const auto first = std::ranges::find_if(team, TavGamePlay::IsLiving);
        if (first != team.end())
        {
            Target = (*first)->GetNode();
        }
    }
    else if (ViewType == CameraViewType::FollowRangeTarget && !TriggerObject)
    {
        // The target of a range view also gives the battle's direction; OnPlayAgain takes it away
        // again.
        controller->BattleDirection = Target;
        controller->Offset = Vector3(0);
    }
    TakeCamera();
}

void CameraTriggerBehaviour::TakeCamera()
{
    // Set for the introduction as well, because OnBossIntroduceEnd asks for it before it brings
    // the ordinary view.
    isCameraTriggered = true;
    const auto& level = battle->level;
    // The introduction needs the consent of both this trigger and the level, and a replay skips
    // it.
    if (!NeedBossIntroduce || level == nullptr || !level->NeedBossIntroduce || battle->phase.isReplay)
    {
        EnterView(UpdateMode);
        return;
    }
    // Only the smoothing and the view itself change now. Range value, arrival switch and range
    // following wait for EnterView.
    controller->FollowingPosSmoothFactor = BIFollowingPosSmoothFactor;
    controller->FollowingRotSmoothFactor = BIFollowingRotSmoothFactor;
    controller->OnCameraTriggerEntered(CameraPosition.Get(), ViewType, BIFollowing, Target.Get(),
                                       BIUpdateMode);
}

// The mode comes from the caller: UpdateMode on a plain entry, Immediate after an introduction.
void CameraTriggerBehaviour::EnterView(CameraUpdateMode mode)
{
    if (ViewType == CameraViewType::FollowRangeTarget)
    {
        SetFollowRange(true);
        if (auto* const range = TargetMovingRange ? TargetMovingRange->Get<CameraMovingRange>() : nullptr)
        {
            range->SetEnabled(false);
        }
        controller->ResetTime();
    }
    controller->FollowingPosSmoothFactor = FollowingPosSmoothFactor;
    controller->FollowingRotSmoothFactor = FollowingRotSmoothFactor;
    controller->ArriveSwitchImmediate = ArriveSwitchImmediate;
    controller->RangeValue = RangeValue;
    controller->OnCameraTriggerEntered(CameraPosition.Get(), ViewType, Following, Target.Get(), mode);
}

void CameraTriggerBehaviour::OnFixedStep()
{
    if (!isFollowingRange || ViewType != CameraViewType::FollowRangeTarget || !TargetMovingRange || !Target)
    {
        return;
    }
    const Vector3 position = Target->GetPosition();
    const auto middle = Engine::Need(TavRender::FightInView::Find())->FindMiddle();
    // The step's length serves as the share of the way. With a step of 0.02 s, a middle 5 away
    // moves the target by 0.1. Without a middle the target is mixed with itself and rests.
    const Vector3 next = Lerp(position, middle.value_or(position), Engine::Time::FixedDelta);
    // A step that would leave the rectangle is dropped whole, not cut short at the border. With
    // Damping 1 the step must exceed 0.01.
    if (IsInRange(*TargetMovingRange, TargetMovingRangeSize, next) &&
        Distance(next, position) > Damping * 0.01f)
    {
        Target->SetPosition(next);
    }
}

void CameraTriggerBehaviour::OnBossIntroduceEnd(Engine::Object*, TavNotification::TavEventArgs*)
{
    // Triggers that have not taken the camera hear this too, and must not bring their view.
    if (isCameraTriggered && NeedBossIntroduce && controller)
    {
        EnterView(CameraUpdateMode::Immediate);
    }
}

void CameraTriggerBehaviour::OnPlayAgain(Engine::Object*, TavNotification::TavEventArgs*)
{
    isCameraTriggered = false;
    SetFollowRange(false);
    if (collider)
    {
        collider->SetEnabled(true);
    }
    if (controller)
    {
        controller->BattleDirection = nullptr;
    }
    // What the last battle followed may be a hero, who is not to be moved.
    Target = authoredTarget;
    if (Target)
    {
        // The drift of a range view has moved the node itself, so giving back the reference alone
        // would not do.
        Target->SetPosition(authoredTargetPosition);
    }
}

} // namespace TavAux

DESCRIBE_ENUM(TavAux::TargetTags, Player, Enemy, Boss)

DESCRIBE(TavAux::CameraTriggerBehaviour, Engine::Component)
{
    Field("CameraPosition", &Self::CameraPosition);
    Field("ViewType", &Self::ViewType);
    Field("UpdateMode", &Self::UpdateMode);
    Field("Following", &Self::Following);
    Field("CameraRange", &Self::CameraRange);
    Field("Target", &Self::Target);
    Field("TriggerObject", &Self::TriggerObject);
    Field("FollowingPosSmoothFactor", &Self::FollowingPosSmoothFactor);
    Field("FollowingRotSmoothFactor", &Self::FollowingRotSmoothFactor);
    Field("TargetTag", &Self::TargetTag);
    Field("TargetMovingRange", &Self::TargetMovingRange);
    Field("TargetMovingRangeSize", &Self::TargetMovingRangeSize);
    Field("Damping", &Self::Damping);
    Field("ActorId", &Self::ActorId);
    Field("ArriveSwitchImmediate", &Self::ArriveSwitchImmediate);
    Field("RangeValue", &Self::RangeValue);
    Field("PreviewBIMode", &Self::PreviewBIMode);
    Field("NeedBossIntroduce", &Self::NeedBossIntroduce);
    Field("BIUpdateMode", &Self::BIUpdateMode);
    Field("BIFollowing", &Self::BIFollowing);
    Field("BIFollowingPosSmoothFactor", &Self::BIFollowingPosSmoothFactor);
    Field("BIFollowingRotSmoothFactor", &Self::BIFollowingRotSmoothFactor);
    Method("SetFollowRange", &Self::SetFollowRange);
}
