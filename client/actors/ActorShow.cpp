#include "client/actors/Actor.h"
#include "client/actors/special/LocatingActor.h"
#include "client/actors/special/TeamSoulActor.h"
#include "client/assets/PoolManager.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattleManager.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/HeroStatusInfoBar.h"
#include "client/hud/NumberFloating.h"
#include "client/hud/SkillIconFloating.h"
#include "client/hud/SkillNameFloating.h"
#include "client/records/BuffEnums.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/skills/buffs/ClickButtonSkillBehaviour.h"
#include "client/skills/performing/LineRenderController.h"
#include "engine/core/Rounding.h"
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

ImmuneTextType GetImmuneText(int effectType)
{
    using Client::BuffEffectType;
    switch (static_cast<BuffEffectType>(effectType))
    {
    case BuffEffectType::Single_Physical_Damage:
    case BuffEffectType::AOE_Physical_Damage:
        return ImmuneTextType::Physical;
    case BuffEffectType::Single_Spell_Damage:
    case BuffEffectType::AOE_Spell_Damage:
        return ImmuneTextType::Spell;
    case BuffEffectType::SkillInterrupt:
        return ImmuneTextType::Interrupt;
    default:
        return effectType > 300 && effectType < 400 ? ImmuneTextType::Control : ImmuneTextType::Normal;
    }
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
    PoolManager::GetInstance().InstantiateTemplate(arrived, path, place.GetPosition(), GetNode().GetRotation(), &place,
                                                   CanBeRenderer());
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

void Actor::ShowPerformingSkillName(const std::string& name, const std::string& icon)
{
    const auto arrived = [self = Engine::Ref(this), name, icon](Engine::Node* made)
    {
        auto* label = made != nullptr ? made->Get<Client::SkillNameFloating>() : nullptr;
        if (label == nullptr || !self)
        {
            PoolManager::GetInstance().Store(made);
            return;
        }
        made->SetLocalScale(Engine::Vector3(1));
        label->StartShow(name, self->Hero->CharacterItem->JobType, icon, self->GetActorPart(Locators::Body),
                         1.5f);
    };
    PoolManager::GetInstance().InstantiateTemplate(arrived, "TavPrefabs/UI/BattleUI/skill_name_show.prefab",
                                                   Engine::Vector3(0), {1, 0, 0, 0},
                                                   Services::scenePanels.Get());
}

void Actor::ShowBeCastedSkillIcon(int skillId)
{
    const auto arrived = [self = Engine::Ref(this), skillId](Engine::Node* made)
    {
        using Client::SkillIconFloating;
        auto* icon = made != nullptr ? made->Get<SkillIconFloating>() : nullptr;
        if (icon == nullptr || !self)
        {
            PoolManager::GetInstance().Store(made);
            return;
        }
        icon->ConfigDisplayInfo(skillId, self->GetActorPart(Locators::Head).GetPosition(),
                                SkillIconFloating::SkillIconFloatingType::SpreadOnActor);
    };
    PoolManager::GetInstance().InstantiateTemplate(arrived, "TavPrefabs/UI/BattleUI/skill_icon_show.prefab",
                                                   Engine::Vector3(0), {1, 0, 0, 0},
                                                   Services::scenePanels.Get());
}

void Actor::ShowSkillProgress()
{
    Client::BattleMainUI* panel = Services::battleManager->GetBattleUI();
    if (panel != nullptr && CurrentSkill && (CurrentSkill->Item->SingDuration > 0 || CurrentSkill->GuideDuration > 0))
    {
        panel->ShowPlayerSkillBar(*this);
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
    if (tag == Client::Tags::Player && (type == SkillReleaseTypes::SmallSkill || type == SkillReleaseTypes::BigSkill))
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

bool Actor::CanShowFloating(const Actor* attacker) const
{
    return widgets.numberFloating && (IsMyActor || (attacker != nullptr && attacker->IsMyActor));
}

void Actor::ShowDamageFloatingNumber(float damage, DamageResultTypes result, const Actor* attacker)
{
    if (CanShowFloating(attacker))
    {
        widgets.numberFloating->DamageShow(Engine::ToInt(damage), Side, result);
    }
}

void Actor::ShowShieldAbsorbDamage(float damage, const Actor* attacker)
{
    if (CanShowFloating(attacker))
    {
        widgets.numberFloating->ShieldAbsorbDamageShow(Engine::ToInt(std::abs(damage)));
    }
}

void Actor::ShowBlockDamageFloatingNumber(float damage)
{
    if (widgets.numberFloating)
    {
        widgets.numberFloating->BlockDamageShow(Engine::ToInt(damage));
    }
}

void Actor::ShowImmuneBuffFloating(int effectType)
{
    if (widgets.numberFloating)
    {
        widgets.numberFloating->ShowImmuneHint(GetImmuneText(effectType));
    }
}

void Actor::ShowBuffEffectFloating(const std::string& name)
{
    if (widgets.numberFloating)
    {
        widgets.numberFloating->ShowBuffHint(name);
    }
}

void Actor::ShowInterruptHint()
{
    if (widgets.numberFloating)
    {
        widgets.numberFloating->ShowInterruptHint();
    }
}

void Actor::ShowChatBubble(const std::string& text, bool restrictInScreen)
{
    if (widgets.numberFloating)
    {
        widgets.numberFloating->ShowChatBubble(static_cast<int>(Locators::Head), text, restrictInScreen);
    }
}

void Actor::DisableChatBubble()
{
    if (widgets.numberFloating)
    {
        widgets.numberFloating->DisableChatBubble();
    }
}

void Actor::HideNumberFloating(float duration)
{
    if (widgets.numberFloating)
    {
        widgets.numberFloating->HideForDuration(duration);
    }
}

void Actor::ShowNumberFloating()
{
    if (widgets.numberFloating)
    {
        widgets.numberFloating->ShowNumberFloating();
    }
}

void Actor::SetProgressValue()
{
    if (widgets.statusInfoBar)
    {
        widgets.statusInfoBar->SetSheildProgressValue();
    }
}

void Actor::SetHpProgressValue()
{
    SetProgressValue();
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
