#include "client/actors/special/TeamSoulActor.h"
#include "client/actors/body/ActorMouseEvents.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/Skill.h"
#include "client/heroes/TeamSoulHero.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/Player.h"
#include "client/records/SkillItem.h"
#include "client/skills/effects/SkillEffectManager.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Gestures.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::Services;
using Engine::Gestures;
using Engine::Vector2;
using Engine::Vector3;
using TavNotification::Events;

namespace
{

constexpr float Still = 0.000001f;
constexpr float ShortestDrag = 10; // pixels

} // namespace

void TeamSoulActor::Birth(Client::BattleSide side, int actorId, std::shared_ptr<Client::Hero> hero, Callback callBack)
{
    Side = side;
    ActorId = actorId;
    Hero = std::move(hero);
    if (auto* soul = dynamic_cast<Client::TeamSoulHero*>(Hero.get()))
    {
        soul->RefreshAttributes();
    }
    InstantiateAvatar(-1, false, std::move(callBack), false);
}

Engine::Node& TeamSoulActor::GetActorPartByIndex(int) const
{
    return GetNode();
}

bool TeamSoulActor::IsOwn() const
{
    return Services::player && Services::player->UID == teamUID;
}

void TeamSoulActor::AwakenSoul(int newTeamUID)
{
    teamUID = newTeamUID;
    isAwakened = true;
    if (IsOwn())
    {
        Gestures::FingerDown().Add<&TeamSoulActor::HandleOnFingerDown>(*this);
        WhenOff([this] { Gestures::FingerDown().Remove<&TeamSoulActor::HandleOnFingerDown>(*this); });
    }
}

void TeamSoulActor::AddFingerDragDelegate()
{
    if (isListening || !IsOwn() || Services::battleManager->CurrentBattleMode != BattleModes::BattleMode_B)
    {
        return;
    }
    isListening = true;
    Gestures::DragBegin().Add<&TeamSoulActor::HandleOnDragBegin>(*this);
    Gestures::DragMove().Add<&TeamSoulActor::HandleOnDragMove>(*this);
    Gestures::DragEnd().Add<&TeamSoulActor::HandleOnDragEnd>(*this);
    TavNotification::NotificationCenter::GetInstance().AddWhileOn<&TeamSoulActor::OnRefreshTeamMoveSpeed>(
        Events::REFRESH_TEAM_MOVE_SPEED, *this);
}

void TeamSoulActor::OnDisabled()
{
    if (std::exchange(isListening, false))
    {
        Gestures::DragBegin().Remove<&TeamSoulActor::HandleOnDragBegin>(*this);
        Gestures::DragMove().Remove<&TeamSoulActor::HandleOnDragMove>(*this);
        Gestures::DragEnd().Remove<&TeamSoulActor::HandleOnDragEnd>(*this);
    }
}

void TeamSoulActor::Step()
{
    if (isAwakened)
    {
        HandleDragBehaviour();
        RefreshSoulPosition();
    }
}

void TeamSoulActor::RefreshSoulPosition()
{
    const auto& battle = *Services::battleManager;
    if (battle.CurrentBattleMode == BattleModes::BattleMode_B)
    {
        if (battle.TeamCenterLocator)
        {
            GetNode().SetPosition(battle.TeamCenterLocator->GetPosition());
        }
        return;
    }
    if (battle.CurrentBattleMode != BattleModes::BattleMode_A)
    {
        return;
    }
    Vector3 sum{0};
    int count = 0;
    for (const auto& hero : battle.PlayerTeam)
    {
        if (hero && !hero->IsDead() && hero->IsInTeamFormation())
        {
            sum += hero->GetNode().GetPosition();
            ++count;
        }
    }
    GetNode().SetPosition(sum / static_cast<float>(std::max(count, 1)));
}

void TeamSoulActor::HandleDragBehaviour()
{
    auto& battle = *Services::battleManager;
    if (!dragFinger && !isSliding)
    {
        return;
    }
    if (!dragFinger && std::abs(Speed) <= Still)
    {
        oldSpeed = 0;
        isSliding = false;
        battle.StopMoveTeamInModeB();
        return;
    }
    if (Speed != oldSpeed)
    {
        oldSpeed = Speed;
        battle.MoveTeamInBattleModeB(Speed);
    }
}

bool TeamSoulActor::CanMoveTeamInBattle() const
{
    return Services::clientBattleManager->CurrentState == BattleStates::CheckPointBattle;
}

float TeamSoulActor::GetSpeed() const
{
    const auto& battle = *Services::battleManager;
    return battle.InitialMovepeed() + (direction > 0   ? battle.GetClockwiseTeamMoveSpeed()
                                       : direction < 0 ? battle.GetAnticlockwiseTeamMoveSpeed()
                                                       : 0);
}

void TeamSoulActor::HandleOnDragBegin(int, Vector2 position, Vector2)
{
    if (!dragFinger && CanMoveTeamInBattle())
    {
        dragStart = position.x;
        direction = 0;
    }
}

void TeamSoulActor::HandleOnDragMove(int finger, Vector2 position, Vector2)
{
    const float way = dragStart - position.x;
    if (!CanMoveTeamInBattle() || (dragFinger && dragFinger != finger) || std::abs(way) <= ShortestDrag)
    {
        return;
    }
    dragFinger = finger;
    direction = way > 0 ? 1 : -1;
    Speed = GetSpeed();
}

void TeamSoulActor::HandleOnDragEnd(int finger, Vector2)
{
    if (dragFinger != finger)
    {
        return;
    }
    dragFinger.reset();
    direction = 0;
    Services::battleManager->StopMoveTeamInModeB();
    Speed = Services::battleManager->InitialMovepeed();
    oldSpeed = 0;
    isSliding = std::abs(Speed) > Still;
}

void TeamSoulActor::OnRefreshTeamMoveSpeed(Engine::Object*, TavNotification::TavEventArgs*)
{
    if (dragFinger && direction == 0)
    {
        return;
    }
    Speed = GetSpeed();
    isSliding = isSliding || (!dragFinger && std::abs(Speed) > Still);
}

/// A second finger chooses whom a skill hits while the first one turns the team.
void TeamSoulActor::HandleOnFingerDown(int, Vector2)
{
    const auto& battle = *Services::battleManager;
    const auto& camera = Services::mainCameraComponent;
    if (battle.CurrentBattleType == BattleTypes::None || battle.IsInChooseTargetGuide || !battle.IsChoosingTarget ||
        Engine::Input::GetTouchCount() < 2 || Engine::Input::WentButtonDown(0) || !camera)
    {
        return;
    }
    const Vector2 touch = Engine::Input::GetTouches().back().position;
    const auto hit = Engine::Physics::Raycast(camera->ScreenToRay({touch.x, touch.y, 0}));
    if (auto* chosen = hit ? hit->collider->Get<ActorMouseEvents>() : nullptr)
    {
        chosen->DoChooseSkillTargetJob();
    }
}

void TeamSoulActor::StartCheckPointBattle()
{
    if (!std::exchange(isCheckedBattle, true))
    {
        StartUpSkills();
    }
}

void TeamSoulActor::PostDisabled(int skillId) const
{
    TavNotification::TavEventArgs arguments;
    arguments.Data.Set(TavNotification::EventKeys::SkillId, skillId).Set(TavNotification::EventKeys::ActorId, ActorId);
    TavNotification::NotificationCenter::GetInstance().PostNotification(Events::SKILL_IS_DISABLE, nullptr, &arguments);
}

/// In a crusade an artifact works once, whatever battle it was in.
void TeamSoulActor::StartUpSkills()
{
    const auto& battle = *Services::battleManager;
    const bool isCrusade = battle.Is(BattleModules::PVE_Crusade_Monster) || battle.Is(BattleModules::PVE_Crusade_Hero);
    for (const auto& [id, skill] : Hero->Skills)
    {
        const Engine::Json state = isCrusade ? Client::DataCenterManager::GetInstance().GetUserDataByKey(
                                                   Engine::Concat("crusadeData&&artifactInfo&&", id))
                                             : Engine::Json();
        const Engine::Json flag = state["castFlag"];
        if (flag.IsBool() && flag.AsBool())
        {
            PostDisabled(id);
        }
        else
        {
            skill->SetToCDState(true);
        }
    }
}

void TeamSoulActor::CastSkill(Client::Skill& skill, const ActorList* targets)
{
    if (skill.Item->SkillAction.empty())
    {
        GetSkillEffectManager()->SendSkillBuff(&skill, this, 0, nullptr, SkillEffectiveTimeTypes::Common);
    }
    else
    {
        const auto* behaviours = GetActorSkillManager()->GetSkillBehaviours(skill.InstanceID);
        if (behaviours == nullptr || !behaviours->front())
        {
            return;
        }
        ScratchActors found;
        if (targets == nullptr)
        {
            GetFindAttackTargetsAI()->FindAttackTargets(*found, *skill.Item, skill.TargetCount);
            targets = &*found;
        }
        const Engine::Ref<SkillBehaviour> performer = behaviours->front();
        skill.SendStartSkillEffect(*targets);
        performer->StartPerforming(skill, *targets);
        performer->StartSkillAttack();
    }
    if (skill.Item->ReleaseType == Client::SkillReleaseTypes::ArtifactSkill)
    {
        PostDisabled(skill.InstanceID);
    }
    else
    {
        skill.SetToCDState(false);
    }
}

void TeamSoulActor::ReleaseSkillToChoosedTarget(Actor& target)
{
    lockedTargets = {Engine::Ref<Actor>(target)};
    if (const auto& skill = Services::battleManager->CastingSkill)
    {
        CastSkill(*skill, &lockedTargets);
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::TeamSoulActor, TavGamePlay::Actor) {}
