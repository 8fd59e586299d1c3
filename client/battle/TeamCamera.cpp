/*
 * Steers the main camera for one battle. Take hangs it by the settings kept on a scene object, and
 * FollowFirstHero then ties it to the first living hero. When the followed hero falls, or somebody
 * rises after all had fallen, Follow moves the tie to another. Each such change leaves an offset
 * in the camera, which OnFixedStep wears down, so the view glides instead of jumping.
 */
#include "client/battle/TeamCamera.h"
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/CameraTriggerBehaviour.h"
#include "client/battle/Fighters.h"
#include "client/render/camera/MainCameraController.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

using Client::Services;
using Engine::Vector3;

void TeamCamera::Begin()
{
    if (Services::mainCameraController && Engine::Node::Find("maincamera_position") != nullptr)
    {
        Services::mainCameraController->ResetCameraData();
    }
    Take("maincamera_position");
}

Actor* TeamCamera::FindFirstHero() const
{
    const auto found = std::ranges::find_if(Fighters::Of(battle).players, IsLiving);
    return found != Fighters::Of(battle).players.end() ? found->Get() : nullptr;
}

void TeamCamera::Take(const char* settings)
{
    const auto& camera = Services::mainCameraController;
    const Engine::Node* const node = Engine::Node::Find(settings);
    const auto* const view = node != nullptr ? node->Get<TavAux::CameraTriggerBehaviour>() : nullptr;
    Actor* const hero = FindFirstHero();
    // Camera, view and hero must all be there before anything is changed, so a failed call leaves
    // the present view as it is.
    if (!camera || view == nullptr || hero == nullptr)
    {
        return;
    }
    camera->MakeFollowTarget();
    camera->CameraFollowTarget->SetPosition(hero->GetNode().GetPosition());
    camera->FrozenRotation = true;
    camera->Spring = false;
    // What is left of an earlier glide would shift the new view.
    camera->Offset = Vector3(0);
    camera->OnCameraTriggerEntered(view->CameraPosition.Get(), view->ViewType, view->Following,
                                   &hero->GetNode(), view->UpdateMode);
}

void TeamCamera::FollowFirstHero()
{
    const auto& camera = Services::mainCameraController;
    Actor* const hero = FindFirstHero();
    // Follow uses the camera without a test, so its callers make sure that there is one.
    if (BattlePhase::Of(battle).mode != BattleModes::BattleMode_A || !camera || hero == nullptr)
    {
        return;
    }
    Follow(*hero);
    camera->FrozenRotation = false;
    camera->Spring = false;
    camera->ViewType = TavRender::CameraViewType::FollowSingleTarget;
    camera->UpdateMode = TavRender::CameraUpdateMode::Immediate;
}

void TeamCamera::Follow(Actor& hero)
{
    auto& camera = *Services::mainCameraController;
    const Vector3 position = hero.GetNode().GetPosition();
    // Keeps the point that is looked at in place: old position plus old offset equals new position
    // plus new offset. From a hero at x = 10 with offset 0 to one at x = 4, the offset becomes 6.
    // It has to be worked out before the followed node is replaced.
    camera.Offset +=
        (camera.FollowingSingleTransform ? camera.FollowingSingleTransform->GetPosition() : position) -
        position;
    camera.FollowingSingleTransform = followed = hero.GetNode();
}

/// The others go on without him.
void TeamCamera::OnActorIsDead(const Actor& actor)
{
    const auto& camera = Services::mainCameraController;
    Actor* const hero = FindFirstHero();
    // If somebody else is followed, or nobody is left alive, the camera stays where it is.
    if (camera && camera->FollowingSingleTransform == &actor.GetNode() && hero != nullptr)
    {
        Follow(*hero);
    }
}

/// Where all had fallen, the camera has stayed with the last of them, who may not rise.
void TeamCamera::OnRevived(Actor& actor)
{
    const auto& camera = Services::mainCameraController;
    const Actor* const last =
        camera && camera->FollowingSingleTransform ? camera->FollowingSingleTransform->Get<Actor>() : nullptr;
    if (last != nullptr && last->IsDead())
    {
        Follow(actor);
    }
}

void TeamCamera::OnFixedStep()
{
    constexpr float perSecond = 1;
    const auto& camera = Services::mainCameraController;
    // Once something else has taken the camera, its offset is no longer this class's to shrink.
    if (followed && camera && camera->FollowingSingleTransform == followed)
    {
        // A steady share goes with each step: at 0.02 s it is 2 percent, which leaves about 36
        // percent after one second.
        camera->Offset *= 1 - perSecond * Engine::Time::FixedDelta;
    }
}

} // namespace TavGamePlay
