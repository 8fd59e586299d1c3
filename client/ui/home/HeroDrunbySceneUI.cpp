/*
 * Plays the scene in which one hero is presented on a stage. StartYouShow resets the stage, then
 * finds or loads the model; Present hands it to two routines, StartShow for the setting and
 * PlayEffect for the timed reveal, whose end is told by an announcement and OnFinish. Reset has to
 * come before each new hero: it stops the routines and raises presentations, the number by which
 * late loads learn that their hero is no longer wanted. Models stay in heroDic and are only hidden
 * between shows, while the performance is destroyed and made anew.
 */
#include "client/ui/home/HeroDrunbySceneUI.h"
#include "client/assets/AssetLoader.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/SkillPreloading.h"
#include "client/records/HeroRecords.h"
#include "client/render/camera/MainCameraController.h"
#include "client/render/looks/ParticleScaler.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "client/services/Audio.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "engine/animation/Animator.h"
#include "engine/animation/AnimatorController.h"
#include "engine/animation/PositionTween.h"
#include "engine/animation/TransformTween.h"
#include "engine/core/Describe.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/scene/Template.h"

namespace Client
{

using Engine::Node;
using Engine::Vector3;
using TavNotification::Events;
using TavNotification::NotificationCenter;
using TavRender::LumoplayRenderMasterControlAgent;

namespace
{

void Switch(const Engine::Link<Node>& node, bool isOn)
{
    if (node)
    {
        node->SetActive(isOn);
    }
}

void Replay(Engine::Tween* tween)
{
    if (tween != nullptr)
    {
        tween->Replay();
    }
}

} // namespace

void HeroDrunbySceneUI::StartYouShow(int heroCid)
{
    Reset();
    CreateHero(heroCid);
}

void HeroDrunbySceneUI::OnDisabled()
{
    Reset();
}

void HeroDrunbySceneUI::OnDestroyed()
{
    DropPerformance();
}

void HeroDrunbySceneUI::Reset()
{
    constexpr float fieldOfView = 18;
    // The angle stays on the main camera after the show; MainSceneUI::ResetCamera sets its own,
    // 32.
    LumoplayRenderMasterControlAgent::SetMainCameraFOV(fieldOfView);
    if (Camera && Services::mainCameraController)
    {
        Services::mainCameraController->SwitchToStatic(Camera->GetPosition(), Camera->GetRotation(),
                                                       TavRender::CameraUpdateMode::Immediate);
    }
    // Ends StartShow and PlayEffect wherever they wait, so a show cut short neither announces its
    // end nor calls OnFinish.
    StopAllRoutines();
    // Loads begun before this hold a smaller number and are turned away in their callbacks.
    ++presentations;
    DropPerformance();
    Switch(BirthEffect, false);
    for (const auto& leaf : Leaves)
    {
        Switch(leaf, false);
    }
    // Both tweens go off before the poses are restored below, since a slide still under way could
    // move things again.
    if (TweenTransform)
    {
        TweenTransform->SetEnabled(false);
    }
    if (StageTweenPos)
    {
        StageTweenPos->SetEnabled(false);
    }
    if (HeroPoint && TransfromPoint)
    {
        HeroPoint->SetLocalPosition(TransfromPoint->GetLocalPosition());
        HeroPoint->SetLocalScale(TransfromPoint->GetLocalScale());
        HeroPoint->SetLocalRotation(TransfromPoint->GetLocalRotation());
    }
    if (Stage)
    {
        Stage->SetLocalPosition(stagePos);
    }
    Switch(UpStarOrQualityEffect, false);
    Switch(HaloEffect, false);
    // Hidden, not destroyed: CreateHero finds them here when the same hero comes again.
    for (const auto& [character, model] : heroDic)
    {
        if (model)
        {
            model->SetActive(false);
        }
    }
}

void HeroDrunbySceneUI::CreateHero(int heroCid)
{
    // Set before any loading, because the load callback and LoadPerformance both read it.
    characterItem = StaticConfigManager::GetInstance().GetHeroCharacterItemByItemID(heroCid);
    // An entry whose reference has become empty counts as unknown, so the model is loaded again
    // and the entry overwritten.
    if (const auto known = heroDic.find(heroCid); known != heroDic.end() && known->second)
    {
        Present(known->second.Get());
        return;
    }
    const auto loaded = [self = Engine::Ref(this), presentation = presentations,
                         heroCid](const std::shared_ptr<Engine::Asset>& asset)
    {
        // The number is compared before anything is instantiated, so a late asset leaves no stray
        // model. It also ensures that characterItem still belongs to the hero that was asked for.
        if (!self || self->presentations != presentation)
        {
            return;
        }
        const auto source = std::dynamic_pointer_cast<Engine::Template>(asset);
        // A failed load, or an asset that is no Template, gives null here and still goes on to
        // Present.
        Node* const model = source ? &source->Instantiate(self->HeroPoint.Get()) : nullptr;
        if (model != nullptr)
        {
            auto& records = StaticConfigManager::GetInstance();
            model->SetLocalEuler(Vector3(0));
            ParticleScaler::ChangeObjectScale(
                model, records.GetHeroItemByItemID(self->characterItem->InitialId)->ScalingSize);
            self->heroDic[heroCid] = model;
        }
        self->Present(model);
    };
    AssetLoader::LoadAssetAsync(characterItem->HighModelURL, loaded, AssetUnloadMode::Normal);
}

/// Without a model the stage shows all the rest: whoever waits for the end must not wait for ever.
void HeroDrunbySceneUI::Present(Node* model)
{
    // Null is stored as well, so that the hero of the previous show is not performed again in
    // place of one that failed to load.
    Hero = model;
    heroAnimator = model != nullptr ? model->Get<Engine::Animator>() : nullptr;
    if (model != nullptr)
    {
        model->SetLocalPosition(Vector3(0));
        // The model stays hidden until PlayEffect or Perform switches it on.
        model->SetActive(false);
    }
    StartRoutine(StartShow());
}

void HeroDrunbySceneUI::LoadPerformance()
{
    // Without a path skill stays empty, and Perform falls back to the animator's trigger.
    if (characterItem->DrunbyActionPath.empty())
    {
        return;
    }
    const auto loaded =
        [self = Engine::Ref(this), presentation = presentations](TavGamePlay::SkillBehaviour* performance)
    {
        if (performance == nullptr)
        {
            return;
        }
        if (!self || self->presentations != presentation)
        {
            // Unlike a late model asset, the performance already exists as a node by now and has
            // to be destroyed.
            performance->GetNode().Destroy();
            return;
        }
        performance->GetNode().SetParent(&self->GetNode());
        self->skill = performance;
    };
    // Only the first path is used. The load runs beside the show; if it isn't done when Perform is
    // reached, the trigger is used instead.
    TavGamePlay::MakeSkillBehaviour(characterItem->DrunbyActionPath.front(), loaded);
}

void HeroDrunbySceneUI::DropPerformance()
{
    if (skill)
    {
        skill->Reset(); // its effects go, too
        skill->GetNode().Destroy();
    }
}

// Brings a collider taller than heroMaxHeight down to it by a uniform scale: a height of 2 with
// the limit 1.7 gives 0.85. This replaces the scale set at loading, and lower heroes keep theirs.
void HeroDrunbySceneUI::ShrinkHero()
{
    const auto* body = Hero ? Hero->Get<Engine::CapsuleCollider>() : nullptr;
    if (body != nullptr && body->height > heroMaxHeight)
    {
        Hero->SetLocalScale(Vector3(heroMaxHeight / body->height));
    }
}

Engine::Routine HeroDrunbySceneUI::StartShow()
{
    constexpr float settling = 0.2f;
    LoadPerformance();
    Switch(Room, true);
    // Halo and birth effects belong to a hero the player already had; for a new one both stay off.
    Switch(HaloEffect, !IsNewHero);
    Switch(BirthEffect, !IsNewHero);
    ShrinkHero();
    co_await Engine::WaitSeconds(settling);
    for (const auto& leaf : Leaves)
    {
        Switch(leaf, true);
    }
    StartRoutine(PlayEffect());
}

// The timed part of the show. With WaitBirthTime 1, WaitEffectTime 0.5 and a clip of 3 seconds, a
// known hero appears at 1, performs at 1.5, and the slides start at 4.7.
Engine::Routine HeroDrunbySceneUI::PlayEffect()
{
    constexpr int fanfare = 2025;
    constexpr float rest = 0.2f;
    Switch(UpStarOrQualityEffect, true);
    if (Services::audio)
    {
        Services::audio->PauseBgMusic();
        Audio::PlayEffect(fanfare);
    }
    co_await Engine::WaitSeconds(WaitBirthTime);
    // A new hero stays hidden through the second wait as well and first appears in Perform.
    if (!IsNewHero && Hero)
    {
        Hero->SetActive(true);
    }
    co_await Engine::WaitSeconds(WaitEffectTime);
    Perform();
    co_await Engine::WaitSeconds(GetAnimationClipLength() + rest);
    Replay(TweenTransform.Get());
    Replay(StageTweenPos.Get());
    NotificationCenter::GetInstance().Announce(Events::LUA_EVENT_HERO_DRUNBY_ANIMATION,
                                               NotificationCenter::Array());
    // Waits until the slide is over, its delay included: 0.3 and 0.5 make 0.8 seconds. Without the
    // tween OnFinish follows with no added time.
    co_await Engine::WaitSeconds(TweenTransform ? TweenTransform->delay + TweenTransform->duration : 0);
    OnFinish();
}

// Shows the hero and lets him greet, by the loaded performance if there is one, else by the
// Recruit trigger. Without a model it does nothing, and PlayEffect still runs to its end.
void HeroDrunbySceneUI::Perform()
{
    if (!Hero)
    {
        return;
    }
    Hero->SetActive(true);
    if (skill)
    {
        skill->InitActorDataForRelax(*Hero);
        skill->StartPerformingForRelax();
    }
    else if (heroAnimator)
    {
        heroAnimator->SetTrigger("Recruit");
    }
}

// Takes the first clip whose name contains Recruit, and 2 seconds if there is no animator,
// controller or such clip. The length is that of the clip even when Perform uses the loaded
// performance.
float HeroDrunbySceneUI::GetAnimationClipLength() const
{
    constexpr float usual = 2;
    if (heroAnimator && heroAnimator->HasController())
    {
        for (const auto& clip : heroAnimator->GetController()->GetClips())
        {
            if (clip && clip->GetName().find("Recruit") != std::string::npos)
            {
                return static_cast<float>(clip->GetLength());
            }
        }
    }
    return usual;
}

} // namespace Client

DESCRIBE(Client::HeroDrunbySceneUI, Engine::Component)
{
    Field("Leaves", &Self::Leaves);
    Field("Camera", &Self::Camera);
    Field("HeroPoint", &Self::HeroPoint);
    Field("Hero", &Self::Hero);
    Field("Room", &Self::Room);
    Field("Stage", &Self::Stage);
    Field("TransfromPoint", &Self::TransfromPoint);
    Field("TweenTransform", &Self::TweenTransform);
    Field("StageTweenPos", &Self::StageTweenPos);
    Field("UpStarOrQualityEffect", &Self::UpStarOrQualityEffect);
    Field("HaloEffect", &Self::HaloEffect);
    Field("BirthEffect", &Self::BirthEffect);
    Field("WaitBirthTime", &Self::WaitBirthTime);
    Field("WaitEffectTime", &Self::WaitEffectTime);
    Field("OnFinish", &Self::OnFinish);
    Field("IsNewHero", &Self::IsNewHero);
    Field("characterItem", &Self::characterItem);
    Field("skill", &Self::skill);
    // Ignores the instance and gives the shared agent from Services.
    Property(
        "ermca", +[](Self&) { return Client::Services::renderMasterControlAgent.Get(); });
    Field("heroAnimator", &Self::heroAnimator);
    Field("heroMaxHeight", &Self::heroMaxHeight);
    Field("stagePos", &Self::stagePos);
    Field("heroDic", &Self::heroDic);
    Method("StartYouShow", &Self::StartYouShow);
    Method("Reset", &Self::Reset);
    Method("GetAnimationClipLength", &Self::GetAnimationClipLength);
}
