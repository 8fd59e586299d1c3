#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/actors/special/LocatingActor.h"
#include "client/actors/special/TeamSoulActor.h"
#include "client/assets/PoolManager.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/BuffEnums.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/skills/buffs/ClickButtonSkillBehaviour.h"
#include "client/skills/performing/LineRenderController.h"
#include "engine/scene/Node.h"

/// What a fighter shows of what it does and suffers.
namespace TavGamePlay
{

using Client::BattleSide;
using Client::PoolManager;
using Client::Services;
using Client::SkillReleaseTypes;

namespace
{

constexpr const char* FlashPath = "TavPrefabs/Auxiliary/shanguang.prefab";
constexpr const char* LockCirclePath = "TavPrefabs/Auxiliary/lock_target_circle.prefab";
constexpr const char* ClickButtonPath = "TavPrefabs/UI/BattleUI/Boss_Skill_ClickButton.prefab";

bool IsForOwnSide(const Client::Skill& skill)
{
    return skill.Item->TargetSide == static_cast<int>(BattleSide::Player);
}

} // namespace

void Actor::ShowEffectAt(const std::string& path, Locators part, float seconds,
                         const std::function<void(Engine::Node&)>& shown)
{
    Engine::Node& place = part == Locators::None ? GetNode() : GetActorPart(part);
    const auto arrived = [seconds, shown](Engine::Node* effect)
    {
        if (effect != nullptr && shown)
        {
            shown(*effect);
        }
        PoolManager::GetInstance().Store(effect, seconds);
    };
    PoolManager::GetInstance().InstantiateTemplate(arrived, path, place.GetPosition(),
                                                   GetNode().GetRotation(), &place, CanBeRenderer());
}

void Actor::PlaySkillEffect()
{
    const auto keep = [self = Engine::Ref(this)](Engine::Node& flash)
    {
        if (self)
        {
            self->widgets.skillLight = flash;
        }
    };
    ShowEffectAt(FlashPath, Locators::Head, 1, keep);
}

void Actor::ChangeParticlesLayer(int layer)
{
    if (widgets.skillLight)
    {
        PoolManager::GetInstance().ChangeLayers(*widgets.skillLight, layer);
    }
}

void Actor::ShowSkillProgress()
{
    if (CurrentSkill && (CurrentSkill->Item->SingDuration > 0 || CurrentSkill->GuideDuration > 0))
    {
        Tell(News::Casting{});
    }
}

void Actor::NoticeLockedTargets()
{
    if (!CurrentSkill)
    {
        return;
    }
    const std::string& tag = GetNode().GetTag();
    if (tag == Client::Tags::Boss)
    {
        for (const auto& target : lockedTargets)
        {
            const bool isMarked = target && !target->IsDead() && target->Side != Side &&
                                  dynamic_cast<LocatingActor*>(target.Get()) == nullptr &&
                                  dynamic_cast<TeamSoulActor*>(target.Get()) == nullptr;
            if (isMarked)
            {
                target->ShowEffectAt(LockCirclePath, Locators::None, CurrentSkill->ActionDuration);
            }
        }
    }
    const SkillReleaseTypes type = CurrentSkill->Item->ReleaseType;
    if (tag == Client::Tags::Player &&
        (type == SkillReleaseTypes::SmallSkill || type == SkillReleaseTypes::BigSkill))
    {
        const bool isFriendly = IsForOwnSide(*CurrentSkill);
        ShowEffectAt(isFriendly ? "TavPrefabs/Auxiliary/cast_skill_hint_green.prefab"
                                : "TavPrefabs/Auxiliary/cast_skill_hint_red.prefab",
                     Locators::Foot, 1.5f);
        const auto& hits = CurrentSkill->Item->HitPoints;
        for (const auto& target : lockedTargets)
        {
            if (target && target != this)
            {
                LineRenderController::Draw(*this, *target, hits.empty() ? 0 : hits[0], isFriendly);
            }
        }
    }
}

Engine::Event<Actor&>& Actor::OnFirstNews()
{
    static Engine::Event<Actor&> event;
    return event;
}

void Actor::Tell(const ActorNews& news)
{
    if (onNews.IsEmpty())
    {
        OnFirstNews().CallEach("what shows a fighter", *this);
    }
    onNews.CallEach("news of a fighter", news);
}

bool Actor::CanShowFloating(const Actor* attacker) const
{
    return IsMyActor || (attacker != nullptr && attacker->IsMyActor);
}

void Actor::ShowClickSkillButton(Actor* attacker)
{
    DestroyClickSkillButton();
    const auto arrived = [self = Engine::Ref(this), attacker = Engine::Ref(attacker)](Engine::Node* made)
    {
        auto* button = made != nullptr ? made->Get<ClickButtonSkillBehaviour>() : nullptr;
        if (button == nullptr)
        {
            return;
        }
        if (!self || self->widgets.clickSkillButton || self->Hero->ClickShieldData.ShieldValue <= 0)
        {
            PoolManager::GetInstance().Store(made);
            return;
        }
        self->widgets.clickSkillButton = made;
        made->SetLocalScale(Engine::Vector3(1));
        button->Init(*self, attacker.Get());
    };
    PoolManager::GetInstance().InstantiateTemplate(arrived, ClickButtonPath, Engine::Vector3(0), {1, 0, 0, 0},
                                                   Services::scenePanels.Get());
}

void Actor::DestroyClickSkillButton()
{
    if (widgets.clickSkillButton)
    {
        PoolManager::GetInstance().Store(widgets.clickSkillButton.Get());
        widgets.clickSkillButton = nullptr;
    }
}

} // namespace TavGamePlay
