#include "client/actors/Actor.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/UpdateSimulator.h"
#include "client/battle/Battle.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/Fighters.h"
#include "client/heroes/BattleTerms.h"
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

namespace TavGamePlay
{

using Client::BattleSide;
using Client::CoreBindLua;
using Client::DataCenterManager;
using Client::Services;
using Client::Skill;
using Client::SkillReleaseTypes;
using Client::UpdateSimulator;
using TavNotification::Events;
using TavNotification::NotificationCenter;
namespace EventKeys = TavNotification::EventKeys;

namespace
{

/// A skill in the hands of a fighter: its running cool-down, its charges, and the casts that it begins
/// itself.
class FighterSkill final : public Client::SkillCourse
{
public:
    explicit FighterSkill(Skill& skill) : skill(skill) {}

    void Begin(int actorId) override;
    void SetToCDState(bool isInitCD) override;
    void SetSkillToReady() override;
    void DisableSkillTimer() override;
    void ResetCDTimer() override;
    void SetReleaseCount(int value) override;
    void ChangeSkillLeftCD(float seconds) override;
    void SetServerBattleCDTimer(float leftTime) override;
    void AddInterruptCount(int count) override;
    void SendStartSkillEffect(const ActorList& targets) override;

private:
    void ConfigCDTime(bool isInitCD);
    std::optional<float> FindStoredCD() const;
    bool IsCharged() const { return skill.IsReady && skill.ReleaseCount >= skill.Item->ReleaseCount; }
    void RefreshLeftCD();
    void StartTimer();
    void Tick();
    void PostEvent(std::string_view event, std::optional<bool> isInitCD = {}) const;
    void OnBattleModeQuit(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    Skill& skill;
    Engine::Ref<Battle> battle; // from Begin() on
    Engine::Ref<Actor> actor;
    float cdTime = 0; // since the running cool-down began
    bool isInBattle = false;
};

/// Heroes know no fight, and get the part of it that their skills need from here.
const bool isOffered = []
{
    Client::SkillCourse::make = [](Skill& skill) -> std::unique_ptr<Client::SkillCourse>
    { return std::make_unique<FighterSkill>(skill); };
    return true;
}();

void FighterSkill::Begin(int actorId)
{
    auto& bus = NotificationCenter::GetInstance();
    if (!std::exchange(isInBattle, true))
    {
        bus.AddEventHandler<&FighterSkill::OnBattleModeQuit>(Events::BATTLE_MODE_QUIT, *this);
    }
    skill.ActorId = actorId;
    battle = Services::battle;
    actor = Fighters::Of(*battle).Find(actorId);
    skill.IsReady = false;
    skill.LeftCD = 0;
    cdTime = 0;
    skill.CastCount = 1;
    skill.OriginationBulletKey = 0;
    skill.InterruptCount = skill.Item->InterruptCount;
    skill.ReleaseCount = 0;
    if (skill.Item->ReleaseType == SkillReleaseTypes::JobSkill && skill.Owner)
    {
        skill.Owner->JobSkillActionDuration = skill.ActionDuration;
    }
}

void FighterSkill::OnBattleModeQuit(Engine::Object*, TavNotification::TavEventArgs*)
{
    actor = nullptr;
    isInBattle = false;
    DisableSkillTimer();
    NotificationCenter::GetInstance().RemoveEventHandler<&FighterSkill::OnBattleModeQuit>(
        Events::BATTLE_MODE_QUIT, *this);
}

void FighterSkill::PostEvent(std::string_view event, std::optional<bool> isInitCD) const
{
    TavNotification::TavEventArgs arguments;
    arguments.Set(EventKeys::SkillId, skill.InstanceID).Set(EventKeys::ActorId, skill.ActorId);
    if (isInitCD)
    {
        arguments.Set(EventKeys::LeftCDTime, skill.LeftCD).Set(EventKeys::IsInitCD, *isInitCD);
    }
    NotificationCenter::GetInstance().Announce(event, arguments);
}

void FighterSkill::SetToCDState(bool isInitCD)
{
    if (isInitCD)
    {
        skill.ReleaseCount = 0;
        cdTime = 0;
    }
    else
    {
        skill.ReleaseCount = std::max(skill.ReleaseCount - 1, 0);
        if (skill.Item->ReleaseCount <= 1) // else the time counts on for the next charge
        {
            cdTime = 0;
        }
        if (!skill.Item->TriggerGuide.empty())
        {
            CoreBindLua::GetInstance().TriggerGuideBySkillFunc.Try(skill.Item->TriggerGuide);
        }
    }
    ConfigCDTime(isInitCD);
    skill.IsReady = false;
    RefreshLeftCD();
    const bool castsItself = skill.Item->ReleaseType == SkillReleaseTypes::ImmediatePassiveSkill;
    if (skill.CurrentCD <= 0 && !castsItself)
    {
        SetSkillToReady();
        return;
    }
    PostEvent(Events::SKILL_IS_CD, isInitCD);
    StartTimer(); // one without a cool-down that casts itself waits for the next frame, or it would never end
}

void FighterSkill::ConfigCDTime(bool isInitCD)
{
    const float share = skill.Owner ? 1 - skill.Owner->GetChangeSkillCdPercent() : 1;
    const std::optional<float> stored = isInitCD ? FindStoredCD() : std::nullopt;
    skill.CurrentCD = share * (isInitCD && !stored ? skill.SkillInitCD : skill.SkillCD);
    if (stored)
    {
        cdTime += skill.CurrentCD - *stored;
    }
}

/// In a crusade a skill goes on where the last battle left it: seconds, of which the server keeps hundredths.
std::optional<float> FighterSkill::FindStoredCD() const
{
    if (!skill.Owner || !battle || !battle->KeepsFighters())
    {
        return std::nullopt;
    }
    std::string path;
    if (dynamic_cast<Client::TeamSoulHero*>(skill.Owner.Get()) != nullptr)
    {
        path = Engine::Concat("crusadeData&&artifactInfo&&", skill.InstanceID, "&&cd");
    }
    else if (skill.Owner->Side == BattleSide::Player)
    {
        path = Engine::Concat("crusadeData&&herosInfo&&", skill.Owner->InstanceID, "&&skills&&",
                              skill.InstanceID);
    }
    else if (skill.Owner->Side == BattleSide::Enemy)
    {
        path = Engine::Concat("crusadeData&&sceneInfo&&", battle->GetCrusadeGrid(), "&&data&&enemyInfo&&",
                              skill.Owner->CrusadeIndex, "&&skills&&", skill.InstanceID);
    }
    const Engine::Json value = DataCenterManager::GetInstance().GetUserDataByKey(path);
    return value.IsNumber() ? std::optional(static_cast<float>(value.AsNumber(0)) * 0.01f) : std::nullopt;
}

void FighterSkill::RefreshLeftCD()
{
    skill.LeftCD = std::max(skill.CurrentCD - cdTime, 0.0f);
}

void FighterSkill::ResetCDTimer()
{
    cdTime = 0;
    if (!IsCharged()) // else nothing is left, whatever the last one took
    {
        RefreshLeftCD();
    }
}

void FighterSkill::StartTimer()
{
    if (isInBattle && !std::exchange(skill.isTicking, true))
    {
        UpdateSimulator::OnUpdate().Add<&FighterSkill::Tick>(*this);
    }
}

void FighterSkill::DisableSkillTimer()
{
    if (std::exchange(skill.isTicking, false))
    {
        UpdateSimulator::OnUpdate().Remove<&FighterSkill::Tick>(*this);
    }
}

void FighterSkill::Tick()
{
    if (!skill.isTicking) // stopped by an earlier one of this frame
    {
        return;
    }
    const SkillReleaseTypes type = skill.Item->ReleaseType;
    if (actor && actor->IsDead() &&
        (type == SkillReleaseTypes::SmallSkill ||
         type == SkillReleaseTypes::BigSkill)) // it begins anew when he gets up
    {
        DisableSkillTimer();
        return;
    }
    if (!battle || battle->phase.GetState() != BattleStates::StoryMode)
    {
        cdTime += Engine::Time::Delta();
    }
    RefreshLeftCD();
    if (skill.LeftCD <= 0)
    {
        SetSkillToReady();
    }
}

void FighterSkill::SetSkillToReady()
{
    skill.IsReady = true;
    cdTime = 0;
    skill.ReleaseCount = std::min(skill.ReleaseCount, std::max(skill.Item->ReleaseCount, 1) - 1) +
                         1; // tables may say anything
    if (skill.ReleaseCount < skill.Item->ReleaseCount)
    {
        ConfigCDTime(false);
        RefreshLeftCD();
        StartTimer();
    }
    else
    {
        DisableSkillTimer();
        skill.LeftCD = 0; // it may have become ready before its time
    }
    skill.InterruptCount = skill.Item->InterruptCount;
    PostEvent(Events::SKILL_IS_READY);
    if (skill.Item->ReleaseType == SkillReleaseTypes::ImmediatePassiveSkill && actor && !actor->IsDead() &&
        !actor->GetBuffManager()->CanNotCast())
    {
        actor->StopSkillAttack();
        actor->CurrentSkill = &skill;
        if (actor->GetState() == Actor::States::InCheckPointBattle)
        {
            actor->TurnOnBattleState(Actor::InCheckPointBattleState::FindTarget);
        }
    }
}

void FighterSkill::SetReleaseCount(int value)
{
    skill.ReleaseCount = std::clamp(value, 0, std::max(skill.Item->ReleaseCount, 1));
    if (skill.ReleaseCount >= 1)
    {
        skill.IsReady = true;
        PostEvent(Events::SKILL_IS_READY);
    }
}

void FighterSkill::ChangeSkillLeftCD(float seconds)
{
    if (seconds >= 0 && IsCharged())
    {
        return;
    }
    cdTime += seconds;
    RefreshLeftCD();
    PostEvent(Events::SKILL_IS_CD, false);
}

void FighterSkill::SetServerBattleCDTimer(float leftTime)
{
    const float left = leftTime / 1000;
    skill.CurrentCD = skill.SkillInitCD >= left ? skill.SkillInitCD : skill.SkillCD;
    cdTime = skill.CurrentCD - left;
    RefreshLeftCD();
}

void FighterSkill::AddInterruptCount(int count)
{
    skill.InterruptCount = Engine::Saturate<int>(std::max<int64_t>(int64_t(skill.InterruptCount) + count, 0));
    if (skill.Item->InterruptCount >= 2)
    {
        PostEvent(Events::SKILL_ADD_INTERRUPT_COUNT);
    }
}

void FighterSkill::SendStartSkillEffect(const ActorList& targets)
{
    if (skill.StartEffect.empty() || !actor)
    {
        return;
    }
    const ActorList all = targets; // what is sent may change whom the caster has locked
    for (const auto& target : all)
    {
        if (target && actor)
        {
            actor->GetSkillEffectManager()->SendSkillBuff(&skill, target.Get(), 0, nullptr,
                                                          SkillEffectiveTimeTypes::StartPerformingSkill);
        }
    }
}

} // namespace

} // namespace TavGamePlay
