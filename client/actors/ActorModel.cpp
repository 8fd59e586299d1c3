/*
 * Loads a fighter's model, dresses the fighter in it, and clears everything away at the end.
 * InstantiateAvatar does the first dressing and then sets up the skills, while ChangeAvatar swaps
 * the model later; both go through LoadModel and PutOn. Models arrive by callback, so each
 * callback holds an Engine::Ref and tests it before touching the fighter. The counter modelRequest
 * ties them together: a newer load or DestorySelf raises it, and a model from an older request
 * goes back to the pool.
 */
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/actors/ActorShow.h"
#include "client/actors/body/ActorFramesEvents.h"
#include "client/actors/body/ActorMouseEvents.h"
#include "client/actors/body/ActorMovement.h"
#include "client/actors/body/Movable.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/assets/PoolManager.h"
#include "client/base/EventKeys.h"
#include "client/base/LayersID.h"
#include "client/base/Tags.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/Fighters.h"
#include "client/battle/FightTemplates.h"
#include "client/config/GlobalConstants.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/MonsterHero.h"
#include "client/records/AppearanceCode.h"
#include "client/records/HeroRecords.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/SingleBuff.h"
#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"

/// How a fighter gets its model and the widgets over it, and gives them back.
namespace TavGamePlay
{

using Client::AppearanceCode;
using Client::PoolManager;

namespace
{

constexpr Engine::Quaternion Upright{1, 0, 0, 0};

} // namespace

// A monster placed on the map brings its own scale, and its one AvatarColor code yields both the
// colour and the effect id. Others take the scale of their item, or 1 without one, and 0 for both
// ids.
Actor::Look Actor::GetLook() const
{
    const auto monster = std::dynamic_pointer_cast<Client::MonsterHero>(Hero);
    if (monster && monster->MapEnemyItem)
    {
        const Client::MapEnemyItem& item = *monster->MapEnemyItem;
        return {item.ScalingSize, AppearanceCode::GetColorIdWithCode(item.AvatarColor),
                AppearanceCode::GetSpecialEffectIdWithCode(item.AvatarColor)};
    }
    return {Hero && Hero->Item ? Hero->Item->ScalingSize : 1, 0, 0};
}

void Actor::InitAvatarData()
{
    avatarStage = 0;
    isInstantiated = false;
}

void Actor::InstantiateAvatar(int itemId, bool needRefreshRadius, Callback callBack, bool needBirthParticleFX)
{
    InitAvatarData();
    const auto finish = [self = Engine::Ref(this), callBack]
    {
        if (!self)
        {
            return;
        }
        self->isInstantiated = true;
        if (callBack)
        {
            callBack(self.Get());
        }
        if (self->IsDead()) // while it was loading: no animation will tell of its death
        {
            self->StoreAvatar();
            self->SetActorState(States::Dead);
        }
    };
    // With -1 there is no model to wait for: only the skills are set up, and no numbers, bar or
    // introduction follow.
    if (itemId == -1)
    {
        actorSkillManager->InitActorSkills(finish);
        return;
    }
    const auto dressed = [=, self = Engine::Ref(this)](Engine::Node* model)
    {
        if (!self)
        {
            return;
        }
        if (model != nullptr)
        {
            self->PutOn(*model, self->GetLook(), needRefreshRadius);
            if (needBirthParticleFX) // flat, until it lands
            {
                model->SetLocalScale({0, self->OldLocalScale.y, 0});
            }
            self->Tell(News::NumbersWanted{});
        }
        else // it fights all the same
        {
            // PutOn would have done this; without a model it must be called here.
            self->InitMovers();
        }
        self->Tell(News::BarWanted{});
        self->actorSkillManager->InitActorSkills(finish);
        self->WaitForIntroduction();
    };
    // An unknown item gives an empty address, which still goes through LoadModel, so the skills
    // are set up whenever its callback comes.
    const auto item = Client::StaticConfigManager::GetInstance().GetHeroItemByItemID(itemId);
    LoadModel(item && item->CharacterItem ? item->CharacterItem->ModelURL : "", dressed);
}

void Actor::LoadModel(const std::string& url, std::function<void(Engine::Node*)> callBack)
{
    // Two loads in a row get, say, 1 and 2. When the first model arrives, modelRequest is 2, so it
    // is stored and its callback gets nullptr.
    const int request = ++modelRequest;
    const auto arrived = [self = Engine::Ref(this), request, url, callBack](Engine::Node* model)
    {
        if (!self || self->modelRequest != request)
        {
            if (model != nullptr)
            {
                PoolManager::GetInstance().Store(model);
            }
            // The callback runs even for an outdated request. InstantiateAvatar then goes on
            // without a model, and ChangeAvatar leaves things as they are.
            callBack(nullptr);
            return;
        }
        if (model == nullptr)
        {
            Engine::Log::Error(Engine::Concat("There is no model ", url.empty() ? "at all" : url, " for ",
                                              self->GetNode().GetName()));
        }
        callBack(model);
    };
    // Position, rotation and visibility are read now, when the model is asked for, not when it
    // arrives.
    TakeForFight(GetBattle(), arrived, url, GetNode().GetPosition(), GetNode().GetRotation(), &GetNode(),
                 CanBeRenderer());
}

// Puts the model on at the fighter's own origin and upright, then points its frame and tap events
// at this fighter. Both event components are optional.
void Actor::PutOn(Engine::Node& model, const Look& look, bool needRefreshRadius)
{
    Wear(model, look, needRefreshRadius);
    model.SetLocalPosition(Engine::Vector3(0));
    model.SetLocalRotation(Upright);
    if (auto* events = model.Get<ActorFramesEvents>())
    {
        events->SetActor(this);
    }
    if (auto* taps = model.Get<ActorMouseEvents>())
    {
        taps->SetActor(this);
    }
    if (Client::BattleTerms::Of(GetBattle()).type != BattleTypes::None)
    {
        AddShadow();
    }
    InitMovers();
}

void Actor::InitMovers()
{
    if (movable != nullptr)
    {
        movable->InitData();
    }
    if (movement != nullptr)
    {
        movement->InitData();
    }
}

/// A boss that is introduced first waits in a pose, or out of sight.
void Actor::WaitForIntroduction()
{
    // Needs a level that asks for it, and a replay skips it.
    const bool isIntroduced = Client::BattleTerms::Of(GetBattle()).GetLevel().NeedBossIntroduce &&
                              !BattlePhase::Of(GetBattle()).isReplay;
    if (!isIntroduced || GetNode().GetTag() != Client::Tags::Boss || !Avatar || !Hero->CharacterItem)
    {
        return;
    }
    if (Hero->CharacterItem->InitialState == Client::CharacterInitialState::SpecialState &&
        ActorAnimator() != nullptr)
    {
        ActorAnimator()->SetTrigger("Initial");
    }
    else if (Hero->CharacterItem->InitialState == Client::CharacterInitialState::Hide)
    {
        Avatar->SetLocalPosition(TavAux::GlobalConstants::Vector3_OutSideWorld);
    }
}

// Undoes only the hiding: a boss that waited in a pose is not at that outside position and stays
// as it is.
void Actor::EndIntroduction()
{
    if (Avatar && Avatar->GetLocalPosition() == TavAux::GlobalConstants::Vector3_OutSideWorld)
    {
        Avatar->SetLocalPosition(Engine::Vector3(0));
    }
}

void Actor::ChangeAvatar(const std::string& url, bool needRefreshRadius, Callback callBack)
{
    const auto arrived = [self = Engine::Ref(this), needRefreshRadius, callBack](Engine::Node* model)
    {
        // The caller's callback is not called in this case.
        if (!self || model == nullptr) // it keeps what it wears
        {
            return;
        }
        self->InitAvatarData();
        Look look = self->GetLook();
        // Read before PutOn, while the scale is still that of the current look.
        look.scale = self->GetScale(); // also what buffs have made of it
        self->PutOn(*model, look, needRefreshRadius);
        self->isInstantiated = true;
        self->actorSkillManager->ChangeActorAavatar();
        self->Tell(News::Dressed{});
        if (callBack)
        {
            callBack(self.Get());
        }
    };
    LoadModel(url, arrived);
}

bool Actor::CanBeRenderer() const
{
    return !IsAlliance || Fighters::Of(GetBattle()).areAlliesShown;
}

void Actor::OnChangeAllianceRenderState(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    if (IsAlliance && Avatar)
    {
        // An event that doesn't say counts as shown.
        const bool isShown = arguments->Data.Get(TavNotification::EventKeys::IsRenderer).value_or(true);
        PoolManager::GetInstance().ChangeLayers(
            *Avatar, static_cast<int>(isShown ? Client::LayersID::Units : Client::LayersID::ObjectPoolLayer));
    }
}

void Actor::DestorySelf()
{
    ++modelRequest; // a model on its way is not wanted any more
    show->RemoveClickButton();
    Tell(News::BarEnded{});
    Tell(News::NumbersEnded{});
    // Skills stop before their behaviours go back to the pool.
    StopSkillAttack();
    if (actorSkillManager != nullptr)
    {
        actorSkillManager->StoreSkillBehavioursToPool();
    }
    if (buffManager != nullptr)
    {
        buffManager->ClearAllBuffs();
    }
    StoreAvatar();
    PoolManager::GetInstance().StoreAttached(GetNode()); // effects that would end with it
    for (const auto& marker : {MoveTransform, PositionLocator})
    {
        if (marker)
        {
            marker->Destroy();
        }
    }
    // Comes last, because the node takes its children with it and whatever is pooled must have
    // left by then.
    GetNode().Destroy();
}

} // namespace TavGamePlay
