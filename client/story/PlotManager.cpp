/*
 * Creates the actors that plots use from one common template, keeps them by number for lookup, and
 * opens scenes that hold plots alone. InstantiateAvatar counts each model it asks for in loading,
 * and the callback of that model counts it off again. OpenScene resets the count, sets up the
 * camera and starts a routine, which tells AsyncLoadSceneManager that the resources are loaded
 * once the count is back at zero or patience runs out.
 */
#include "client/story/PlotManager.h"
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/assets/AssetLoader.h"
#include "client/base/Services.h"
#include "client/battle/CameraTriggerBehaviour.h"
#include "client/heroes/SummonHero.h"
#include "client/records/Record.h"
#include "client/render/camera/GameCameras.h"
#include "client/render/camera/MainCameraController.h"
#include "client/scenes/AsyncLoadSceneManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"

namespace Client
{

using TavGamePlay::Actor;

Engine::Node* PlotManager::FindAvatar(int actorId) const
{
    const auto* const avatar = FindKey(PlotAvatarDic, actorId);
    return avatar != nullptr ? avatar->Get() : nullptr;
}

void PlotManager::InstantiateAvatar(int itemId, int actorId, const Node& place)
{
    const auto base = AssetLoader::LoadAsset<Engine::Template>("TavPrefabs/Avatar/HeroBase.prefab");
    // The copy stays inactive until its number, side and hero are set, so nothing on it wakes up
    // half filled.
    Node* const node = base ? &base->InstantiateInactive() : nullptr;
    auto* const actor = node != nullptr ? node->Get<Actor>() : nullptr;
    if (actor == nullptr)
    {
        Engine::Log::Error(Engine::Concat("there is no template for the plot's actor ", actorId));
        // Leaving here comes before the count is raised, so a missing template doesn't hold up the
        // scene.
        return;
    }
    node->SetName("Plot_avatar_" + place.GetName());
    node->SetTag(place.GetTag()); // what it sets off, and how it goes
    node->SetPosition(place.GetPosition());
    node->SetRotation(place.GetRotation());
    const auto hero = InstanceDataObject::Make<SummonHero>(itemId);
    hero->InitHeroInfo(BattleSide::Player);
    actor->ActorId = actorId;
    actor->Side = BattleSide::Player;
    actor->Hero = hero;
    // Only an empty entry is filled. A second actor with the same number still appears in the
    // scene, but FindAvatar keeps giving the first.
    auto& registered = GetOrAdd(PlotAvatarDic, actorId);
    if (!registered)
    {
        registered = node;
    }
    node->SetActive(true);
    // Counted before the request, so that a callback that comes at once can't take the count below
    // zero.
    ++loading;
    // The manager may be gone when the model arrives, hence the check of the reference before the
    // count is touched.
    const auto ready = [self = Engine::Ref(*this)](Actor* one)
    {
        one->Tell(TavGamePlay::News::BarEnded{}); // nobody fights here
        if (self)
        {
            --self->loading;
        }
    };
    actor->InstantiateAvatar(hero->ItemID, true, ready, false);
}

void PlotManager::OpenScene()
{
    loading = 0;
    Engine::Physics::SetStepping(true); // for the volumes that actors walk into
    SetCameraState();
    StartRoutine(WaitForAvatars());
}

Engine::Routine PlotManager::WaitForAvatars()
{
    constexpr double patience = 10;
    // Markers such as NpcPoint ask for their actors when they start. Without these frames the
    // count could still be 0 and the wait would end before it had begun.
    co_await Engine::NextFrame(); // the scene's own components start
    co_await Engine::NextFrame();
    const double end = Engine::Time::UnscaledNow() + patience;
    // Unscaled time keeps the limit working while the game's time is slowed or stopped. If the
    // wait begins at 42, it ends after 52 at the latest, even if a model never arrives.
    const auto isReady = [this, end] { return loading <= 0 || Engine::Time::UnscaledNow() > end; };
    co_await Engine::WaitUntil(isReady);
    TavDaemon::AsyncLoadSceneManager::GetInstance().EndingResourcesLoaded();
}

void PlotManager::SetCameraState()
{
    TavRender::GameCameras::SetActiveCameras(TavRender::CameraType::Main);
    const auto& camera = Services::mainCameraController;
    const Node* const place = Node::Find("maincamera_position");
    const auto* const view = place != nullptr ? place->Get<TavAux::CameraTriggerBehaviour>() : nullptr;
    // The main camera is already active at this point, so without a view it merely stays where it
    // is.
    if (!camera || view == nullptr)
    {
        Engine::Log::Error("the scene of a plot has no view for the camera: maincamera_position");
        return;
    }
    camera->MakeFollowTarget();
    camera->FrozenRotation = true;
    camera->OnCameraTriggerEntered(view->CameraPosition.Get(), view->ViewType, view->Following, nullptr,
                                   view->UpdateMode);
}

} // namespace Client

DESCRIBE(Client::PlotManager, Engine::Component)
{
    Field("PlotAvatarDic", &Self::PlotAvatarDic);
    Method("SetCameraState", &Self::SetCameraState);
    Method("FindAvatar", &Self::FindAvatar);
}
