/*
 * Ties a button to one skill of one fighter and keeps its look in step with events from the
 * notification bus. Bind stores the ids, and the Hear methods compare them with those in an event
 * before passing it to the hooks that derived buttons fill in. A hint effect is shared by several
 * casts through a counter, and since it arrives by callback, its state is checked again on
 * arrival. Bind must run before ChooseTarget, which may read the skill without a check.
 */
#include "client/hud/CastButton.h"
#include "client/actors/Actor.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/PoolManager.h"
#include "client/base/EventKeys.h"
#include "client/base/lmDebug.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/Fighters.h"
#include "client/battle/TargetChoice.h"
#include "client/heroes/Skill.h"
#include "client/hud/CountDownLabel.h"
#include "client/hud/HudEffects.h"
#include "client/records/SkillItem.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Picture.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

namespace EventKeys = TavNotification::EventKeys;
using TavNotification::Events;
using TavNotification::NotificationCenter;

void CastButton::OnEnabled()
{
    auto& bus = NotificationCenter::GetInstance();
    bus.AddWhileOn<&CastButton::HearReady>(Events::SKILL_IS_READY, *this);
    bus.AddWhileOn<&CastButton::HearCoolDown>(Events::SKILL_IS_CD, *this);
    bus.AddWhileOn<&CastButton::HearHideButton>(Events::HIDE_SKILL_BUTTON, *this);
    bus.AddWhileOn<&CastButton::HearDetonated>(Events::WARHEAD_WAS_DETONATED, *this);
    bus.AddWhileOn<&CastButton::HearOperateHint>(Events::SKILLBUTTON_OPERATE_HINT, *this);
}

void CastButton::Bind(Skill& newSkill)
{
    skill = &newSkill;
    actorId = newSkill.ActorId;
    SkillId = newSkill.InstanceID;
    // The actor is looked up by actorId, so the ids above have to be set first.
    RefreshActor();
    ClearHint();
    if (CountDownWidget)
    {
        CountDownWidget->StopCountDown();
    }
    TriggerParticleFx->SetActive(false);
    DisableCover->SetAlpha(0);
    SlienceCover->SetAlpha(0);
    // The circle starts full and is emptied by HearReady once this skill is reported ready.
    SkillCDCircle->SetFillAmount(1);
    SkillIcon->SetTexture(AssetLoader::LoadAsset<Engine::Texture>(newSkill.Item->Icon));
}

void CastButton::RefreshActor()
{
    // Just the id is kept for good; the object is looked up again, so Owner can follow a fighter
    // who was made anew under the same id.
    Owner = TavGamePlay::Fighters::Of(GetBattle()).Find(actorId);
}

TavGamePlay::Battle& CastButton::GetBattle()
{
    return *Services::battle;
}

bool CastButton::IsMyActor(const Arguments& arguments) const
{
    // An event without an actor id matches no button, and neither does one that comes before Bind.
    return skill && arguments.Data.Get(EventKeys::ActorId) == actorId;
}

bool CastButton::IsMine(const Arguments& arguments) const
{
    return IsMyActor(arguments) && arguments.Data.Get(EventKeys::SkillId) == SkillId;
}

void CastButton::Post(std::string_view event) const
{
    Arguments arguments;
    arguments.Set(EventKeys::SkillId, SkillId).Set(EventKeys::ActorId, actorId);
    NotificationCenter::GetInstance().Announce(event, arguments);
}

float CastButton::GetCoolDownShare() const
{
    // 3 seconds left of 12 give 0.25. With no skill or no cooldown the share is 0, which also
    // avoids dividing by zero.
    return skill && skill->CurrentCD > 0 ? skill->LeftCD / skill->CurrentCD : 0;
}

void CastButton::StartCountDown(float seconds) const
{
    if (CountDownWidget)
    {
        CountDownWidget->StartCountDown(seconds, CountDownLabel::CountDownType::ShowSecondsType, true);
    }
}

void CastButton::ShowReadyEffect(const char* path)
{
    HudEffects::ShowOn(GetNode(), path, 2);
}

bool CastButton::ChooseTarget()
{
    // The choice belongs to the battle, not to this button. A tap while one is on ends it without
    // a target and returns true, so the caller casts. Otherwise a skill that can choose opens the
    // choice and returns false, and the cast waits for the next tap. Without an Owner there is
    // nobody to choose for, so it is cast directly.
    auto& choice = TavGamePlay::TargetChoice::Of(GetBattle());
    if (choice.isOn)
    {
        choice.End(nullptr);
        return true;
    }
    if (skill->Item->CanChooseTarget && Owner)
    {
        choice.Begin(*Owner, *skill);
        return false;
    }
    return true;
}

void CastButton::HearReady(Engine::Object*, Arguments* arguments)
{
    if (IsMine(*arguments))
    {
        lmDebug::Log("onSkillReady is ready ~~~~~~~~~~~~~");
        SkillCDCircle->SetFillAmount(0);
        TriggerParticleFx->SetActive(false); // what was cast last may still be on its way
        OnSkillReady();
    }
}

void CastButton::HearCoolDown(Engine::Object*, Arguments* arguments)
{
    if (IsMine(*arguments))
    {
        OnSkillInCD(arguments->Data.Get(EventKeys::LeftCDTime).value_or(0),
                    arguments->Data.Get(EventKeys::IsInitCD).value_or(false));
        // A cooldown means that the skill was used, so one of the casts that the hint answers is
        // counted off.
        TakeOffHint();
    }
}

void CastButton::HearHideButton(Engine::Object*, Arguments*)
{
    // The ids aren't compared here, so the event reaches each enabled button; HearDetonated does
    // compare them and then takes the same path.
    TriggerParticleFx->SetActive(false);
    OnTriggerEnd();
}

void CastButton::HearDetonated(Engine::Object* sender, Arguments* arguments)
{
    if (IsMine(*arguments))
    {
        HearHideButton(sender, arguments);
    }
}

void CastButton::HearOperateHint(Engine::Object*, Arguments* arguments)
{
    if (!skill)
    {
        return;
    }
    isHintWanted = arguments->Data.Get(EventKeys::IsHintStart).value_or(false);
    const auto wanted = arguments->Data.Get(EventKeys::Strategy).value_or(std::vector<int>());
    const auto& answers = skill->Item->Strategy;
    // One shared value is enough: answers {2, 5} match a wanted {5}. Events with nothing in common
    // leave the counter as it is.
    if (std::find_first_of(answers.begin(), answers.end(), wanted.begin(), wanted.end()) == answers.end())
    {
        return;
    }
    // A start that can't be shown, because the button refuses it or its fighter is missing or
    // dead, is counted like an end.
    if (!isHintWanted || !CanShowHint() || !Owner || Owner->IsDead())
    {
        TakeOffHint();
        return;
    }
    // Just the first start fetches the effect. Two starts and one end leave the counter at 1 and
    // the hint on; the second end brings it to 0 and removes it.
    if (++hints > 1)
    {
        return;
    }
    const auto arrived = [self = Engine::Ref(this)](Engine::Node& effect)
    {
        self->hint = &effect;
        // The hint may have been ended while the effect was still on its way. TakeOffHint had
        // nothing to store then, so it is called again now that hint is set.
        if (!self->isHintWanted || self->hints == 0)
        {
            self->TakeOffHint();
        }
    };
    HudEffects::TakeOnto(GetNode(), "TavPrefabs/UI/BattleUI/SkillButton_operate_hint.prefab", arrived);
}

void CastButton::TakeOffHint()
{
    // The floor of 0 keeps surplus ends, such as a cooldown with no hint showing, from cancelling
    // out a later start.
    hints = std::max(hints - 1, 0);
    if (hints == 0 && hint)
    {
        PoolManager::GetInstance().Store(hint.Get());
        // Cleared once it is stored, so that the same node isn't given back to the pool twice.
        hint = nullptr;
    }
}

void CastButton::ClearHint()
{
    // With the counter at 0 first, a single call takes the effect off, however many casts were
    // still counted.
    hints = 0;
    TakeOffHint();
}

} // namespace Client

DESCRIBE(Client::CastButton, Engine::Component)
{
    Field("SkillIcon", &Self::SkillIcon);
    Field("SkillCDCircle", &Self::SkillCDCircle);
    Field("SkillCDCover", &Self::SkillCDCover);
    Field("DisableCover", &Self::DisableCover);
    Field("SlienceCover", &Self::SlienceCover);
    Field("TriggerParticleFx", &Self::TriggerParticleFx);
    Field("CountDownWidget", &Self::CountDownWidget);
    Field("JobIcon", &Self::JobIcon);
    Field("SkillId", &Self::SkillId);
    Field("CanClick", &Self::CanClick);
    Field("Owner", &Self::Owner);
    Method("RefreshActor", &Self::RefreshActor);
}
