/*
 * Runs a skill's cool-down and charges through a battle. InitSkillData comes first: it binds the
 * skill to an actor and empties its charges. SetToCDState then chooses the length of the cool-down
 * and starts the timer, Tick adds the frame time to cdTime, and SetSkillToReady gives a charge and
 * either begins the next cool-down or stops the timer. LeftCD is not counted itself but derived
 * from CurrentCD and cdTime by RefreshLeftCD. What happens is announced as events that carry the
 * ids of the skill and of its actor.
 */
#include "client/actors/Actor.h"
#include "client/base/CtrlUtilities.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/UpdateSimulator.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/heroes/TeamSoulHero.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/records/SkillItem.h"
#include "client/script/CoreBindLua.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/effects/SkillEffectManager.h"
#include "engine/core/Json.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/scene/Time.h"

namespace Client
{

using TavGamePlay::Actor;
using TavGamePlay::BattleModules;
using TavNotification::Events;
using TavNotification::NotificationCenter;
namespace EventKeys = TavNotification::EventKeys;

void Skill::InitSkillData(int actorId)
{
    auto& bus = NotificationCenter::GetInstance();
    // A second call within one battle must not add the handler twice. OnBattleModeQuit lowers the
    // flag again and removes the handler.
    if (!std::exchange(isInBattle, true))
    {
        bus.AddEventHandler<&Skill::OnBattleModeQuit>(Events::BATTLE_MODE_QUIT, *this);
    }
    ActorId = actorId;
    actor = Services::battleManager->GetActorByActorId(actorId);
    IsReady = false;
    LeftCD = 0;
    cdTime = 0;
    CastCount = 1;
    OriginationBulletKey = 0;
    InterruptCount = Item->InterruptCount;
    // No charge yet: the first one comes from SetSkillToReady, when the initial cool-down is over.
    ReleaseCount = 0;
    if (Item->ReleaseType == SkillReleaseTypes::JobSkill && Owner)
    {
        Owner->JobSkillActionDuration = ActionDuration;
    }
}

void Skill::OnBattleModeQuit(Engine::Object*, TavNotification::TavEventArgs*)
{
    actor = nullptr;
    // With the flag down StartTimer does nothing, so a late call cannot set the timer going again
    // after the battle.
    isInBattle = false;
    DisableSkillTimer();
    NotificationCenter::GetInstance().RemoveEventHandler<&Skill::OnBattleModeQuit>(Events::BATTLE_MODE_QUIT, *this);
}

void Skill::PostEvent(std::string_view event, std::optional<bool> isInitCD) const
{
    TavNotification::TavEventArgs arguments;
    arguments.Data.Set(EventKeys::SkillId, InstanceID).Set(EventKeys::ActorId, ActorId);
    // Only the cool-down events pass isInitCD and so carry the time left; the others go out with
    // the two ids alone.
    if (isInitCD)
    {
        arguments.Data.Set(EventKeys::LeftCDTime, LeftCD).Set(EventKeys::IsInitCD, *isInitCD);
    }
    NotificationCenter::GetInstance().Announce(event, nullptr, &arguments);
}

void Skill::SetToCDState(bool isInitCD)
{
    if (isInitCD)
    {
        ReleaseCount = 0;
        cdTime = 0;
    }
    else
    {
        ReleaseCount = std::max(ReleaseCount - 1, 0);
        // With several charges a cast keeps the time already gathered: 4 seconds into a cool-down
        // of 10, it leaves 6 to wait and not 10.
        if (Item->ReleaseCount <= 1) // else the time counts on for the next charge
        {
            cdTime = 0;
        }
        if (!Item->TriggerGuide.empty())
        {
            CoreBindLua::GetInstance().TriggerGuideBySkillFunc(Item->TriggerGuide);
        }
    }
    // Before RefreshLeftCD, because this sets CurrentCD and may move cdTime, and the event below
    // carries the LeftCD that follows from both.
    ConfigCDTime(isInitCD);
    IsReady = false;
    RefreshLeftCD();
    const bool castsItself = Item->ReleaseType == SkillReleaseTypes::ImmediatePassiveSkill;
    // Without a cool-down the skill is ready within this call, and no SKILL_IS_CD goes out.
    if (CurrentCD <= 0 && !castsItself)
    {
        SetSkillToReady();
        return;
    }
    PostEvent(Events::SKILL_IS_CD, isInitCD);
    StartTimer(); // one without a cool-down that casts itself waits for the next frame, or it would never end
}

void Skill::ConfigCDTime(bool isInitCD)
{
    // A reduction of 0.2 turns a cool-down of 10 seconds into one of 8. Without an owner nothing
    // is reduced.
    const float share = Owner ? 1 - Owner->GetChangeSkillCdPercent() : 1;
    const std::optional<float> stored = isInitCD ? FindStoredCD() : std::nullopt;
    CurrentCD = share * (isInitCD && !stored ? SkillInitCD : SkillCD);
    if (stored)
    {
        // cdTime is 0 at this point, so LeftCD comes out as exactly the stored time: with a
        // CurrentCD of 8 and 3 stored, cdTime becomes 5 and 3 are left. The whole is then SkillCD
        // and not SkillInitCD.
        cdTime += CurrentCD - *stored;
    }
}

/// In a crusade a skill goes on where the last battle left it: seconds, of which the server keeps hundredths.
std::optional<float> Skill::FindStoredCD() const
{
    const auto& battle = *Services::battleManager;
    if (!Owner || (!battle.Is(BattleModules::PVE_Crusade_Monster) && !battle.Is(BattleModules::PVE_Crusade_Hero)))
    {
        return std::nullopt;
    }
    std::string path;
    // Asked before the side, since the team soul's times stand under a branch of their own.
    if (dynamic_cast<TeamSoulHero*>(Owner.Get()) != nullptr)
    {
        path = Engine::Concat("crusadeData&&artifactInfo&&", InstanceID, "&&cd");
    }
    else if (Owner->Side == BattleSide::Player)
    {
        path = Engine::Concat("crusadeData&&herosInfo&&", Owner->InstanceID, "&&skills&&", InstanceID);
    }
    else if (Owner->Side == BattleSide::Enemy)
    {
        path = Engine::Concat("crusadeData&&sceneInfo&&", Services::clientBattleManager->CrusadeGridID,
                              "&&data&&enemyInfo&&", Owner->CrusadeIndex, "&&skills&&", InstanceID);
    }
    const Engine::Json value = DataCenterManager::GetInstance().GetUserDataByKey(path);
    // A stored 250 means 2.5 seconds. Where no number is found, the skill begins with its ordinary
    // first cool-down.
    return value.IsNumber() ? std::optional(static_cast<float>(value.AsNumber(0)) * 0.01f) : std::nullopt;
}

void Skill::RefreshLeftCD()
{
    LeftCD = std::max(CurrentCD - cdTime, 0.0f);
}

void Skill::StartTimer()
{
    // Outside a battle nothing starts, and a timer that already runs is not added a second time.
    if (isInBattle && !std::exchange(isTicking, true))
    {
        UpdateSimulator::OnUpdate().Add<&Skill::Tick>(*this);
    }
}

void Skill::DisableSkillTimer()
{
    if (std::exchange(isTicking, false))
    {
        UpdateSimulator::OnUpdate().Remove<&Skill::Tick>(*this);
    }
}

void Skill::Tick()
{
    if (!isTicking) // stopped by an earlier one of this frame
    {
        return;
    }
    const SkillReleaseTypes type = Item->ReleaseType;
    // Skills of other types go on counting while their actor is dead.
    if (actor && actor->IsDead() &&
        (type == SkillReleaseTypes::SmallSkill ||
         type == SkillReleaseTypes::BigSkill)) // it begins anew when he gets up
    {
        DisableSkillTimer();
        return;
    }
    // In story mode the time stands still, but the check below still runs, so a cool-down that
    // ChangeSkillLeftCD has brought to 0 ends all the same.
    if (Services::clientBattleManager->CurrentState != TavGamePlay::BattleStates::StoryMode)
    {
        cdTime += Engine::Time::Delta();
    }
    RefreshLeftCD();
    if (LeftCD <= 0)
    {
        SetSkillToReady();
    }
}

void Skill::SetSkillToReady()
{
    IsReady = true;
    cdTime = 0;
    // Adds one charge up to the record's count, which is taken as at least 1. With a record of 2,
    // 0 charges become 1, and 2 stay 2.
    ReleaseCount = std::min(ReleaseCount, std::max(Item->ReleaseCount, 1) - 1) + 1; // tables may say anything
    if (ReleaseCount < Item->ReleaseCount)
    {
        ConfigCDTime(false);
        // When Tick has called, the timer still runs and this changes nothing. It matters when
        // SetToCDState comes here directly.
        StartTimer();
    }
    else
    {
        DisableSkillTimer();
    }
    InterruptCount = Item->InterruptCount;
    PostEvent(Events::SKILL_IS_READY);
    // A skill that casts itself becomes the actor's current one at once, provided that he lives
    // and his buffs let him cast.
    if (Item->ReleaseType == SkillReleaseTypes::ImmediatePassiveSkill && actor && !actor->IsDead() &&
        !actor->GetBuffManager()->CanNotCast())
    {
        actor->StopSkillAttack();
        actor->CurrentSkill = this;
        if (actor->GetState() == Actor::States::InCheckPointBattle)
        {
            actor->TurnOnBattleState(Actor::InCheckPointBattleState::FindTarget);
        }
    }
}

void Skill::SetReleaseCount(int value)
{
    ReleaseCount = std::clamp(value, 0, std::max(Item->ReleaseCount, 1));
    if (ReleaseCount >= 1)
    {
        IsReady = true;
        PostEvent(Events::SKILL_IS_READY);
    }
}

void Skill::ChangeSkillLeftCD(int type, float value)
{
    // For type 2, a value of 0.25 takes 2 seconds off a CurrentCD of 8. Any other type moves the
    // time by 0.
    ChangeSkillLeftCD(type == 1 ? value : type == 2 ? value * CurrentCD : 0);
}

void Skill::ChangeSkillLeftCD(float seconds)
{
    // With all charges there, nothing is left to shorten.
    if (seconds >= 0 && IsReady && ReleaseCount >= Item->ReleaseCount)
    {
        return;
    }
    // LeftCD may reach 0 here without making the skill ready: the charge is given by the next
    // Tick.
    cdTime += seconds;
    RefreshLeftCD();
    PostEvent(Events::SKILL_IS_CD, false);
}

void Skill::SetServerBattleCDTimer(float leftTime)
{
    const float left = leftTime / 1000;
    // The time left tells which cool-down runs. With a first one of 5 seconds and a usual one of
    // 12, 3000 ms give a CurrentCD of 5 and a cdTime of 2, while 8000 ms give 12 and 4. LeftCD
    // follows at the next RefreshLeftCD.
    CurrentCD = SkillInitCD >= left ? SkillInitCD : SkillCD;
    cdTime = CurrentCD - left;
}

void Skill::AddInterruptCount(int count)
{
    // Added in 64 bits, so that the sum cannot overflow before it is cut to the range from 0 to
    // the greatest int.
    InterruptCount = Engine::Saturate<int>(std::max<int64_t>(int64_t(InterruptCount) + count, 0));
    if (Item->InterruptCount >= 2)
    {
        PostEvent(Events::SKILL_ADD_INTERRUPT_COUNT);
    }
}

void Skill::SendStartSkillEffect(const TavGamePlay::ActorList& targets)
{
    if (StartEffect.empty() || !actor)
    {
        return;
    }
    const TavGamePlay::ActorList all = targets; // what is sent may change whom the caster has locked
    for (const auto& target : all)
    {
        // The caster is asked for again before each target: OnBattleModeQuit would clear it if the
        // battle ended in between.
        if (target && actor)
        {
            actor->GetSkillEffectManager()->SendSkillBuff(
                this, target.Get(), 0, nullptr, TavGamePlay::SkillEffectiveTimeTypes::StartPerformingSkill);
        }
    }
}

} // namespace Client
