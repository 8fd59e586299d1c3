/*
 * Runs the player's choice of a skill's target, from the first marking of candidates to the cast.
 * ReadyToChooseSkillTarget stores caster and skill, KeepChoosingTarget refreshes the candidates
 * and checks whether the choice still stands, and EndChooseSkillTarget casts or, given null, gives
 * up. They share SkillCaster, CastingSkill, IsChoosingTarget and running.candidates. Two helpers
 * for the whole scene follow: one puts living actors on stand-by, the other darkens the view.
 */
#include "client/actors/Actor.h"
#include "client/actors/ComponentLocator.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/Skill.h"
#include "client/hud/BattleMainUI.h"
#include "client/records/SkillItem.h"
#include "client/render/looks/LumoMaterialConsole.h"
#include "client/render/pipeline/LumoplayRenderMasterControlAgent.h"
#include "engine/graphics/Camera.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"
#include "engine/widgets/InterfaceCamera.h"

/// The player chooses whom a skill hits.
namespace TavGamePlay
{

using Client::Services;

namespace
{

/// In the colour of whoever aims at it.
void HighLight(const Actor& target, Client::BattleSide side)
{
    using Console = TavRender::LumoMaterialConsole;
    using Looks = Console::LumoMaterialPresets;
    // Avatar, locator and material console may each be missing; then nothing flashes.
    const auto* const locator = target.Avatar ? target.Avatar->Get<Client::ComponentLocator>() : nullptr;
    if (Console* const body = locator != nullptr ? locator->bodyMaterialConsole.Get() : nullptr)
    {
        constexpr float duration = 0.5f;
        body->Flash(side == Client::BattleSide::Player ? Looks::RimBlueFlash : Looks::RimRedFlash, duration);
    }
}

} // namespace

void BattleManager::MarkCandidates(bool canBeChoosed, bool refreshSelectFlag)
{
    for (const auto& actor : running.candidates)
    {
        // Only the living are marked, but marks come off the dead too, or one who died as a
        // candidate would keep his.
        if (actor && (!canBeChoosed || !actor->IsDead()))
        {
            actor->SetCanBeChoosedState(canBeChoosed, refreshSelectFlag);
        }
    }
}

void BattleManager::ReadyToChooseSkillTarget(Actor& attacker, Client::Skill& skill)
{
    // Caster and skill must be set before RefreshSkillCandidates, which reads both.
    SkillCaster = &attacker;
    CastingSkill = &skill;
    IsChoosingTarget = true;
    running.choosingSkillTimer = 0;
    RefreshSkillCandidates();
    if (Client::BattleMainUI* ui = GetBattleUI())
    {
        ui->ShowReleaseSkillHint();
        ui->DisableSkillButtons(skill.InstanceID);
    }
}

void BattleManager::RefreshSkillCandidates()
{
    // Marks come off before the list is cleared, as it is what tells MarkCandidates whom to
    // unmark. The list stays empty if caster, skill or the caster's target finder is missing.
    MarkCandidates(false, false);
    running.candidates.clear();
    if (SkillCaster && CastingSkill && SkillCaster->GetFindAttackTargetsAI() != nullptr)
    {
        const Client::SkillItem& item = *CastingSkill->Item;
        SkillCaster->GetFindAttackTargetsAI()->ConfirmCandidates(
            running.candidates, static_cast<Side>(item.TargetSide), false, item.AttackRange);
    }
    MarkCandidates(true, true);
    if (Client::BattleMainUI* ui = GetBattleUI())
    {
        ui->RefreshMemberButtons();
    }
}

/// Somebody is there to cast it, and the fight goes on.
bool BattleManager::CanStillChoose() const
{
    // The state is checked only in a battle that the client runs; elsewhere a living caster and a
    // skill are enough.
    return IsLiving(SkillCaster) && CastingSkill &&
           (!IsClientBattle() ||
            Services::clientBattleManager->CurrentState == BattleStates::CheckPointBattle);
}

void BattleManager::KeepChoosingTarget()
{
    if (!CanStillChoose())
    {
        EndChooseSkillTarget(nullptr);
        return;
    }
    constexpr float interval = 0.1f;
    // Compared before the frame's time is added: with frames of 0.04 s the calls see 0, 0.04, 0.08
    // and 0.12, and the fourth one refreshes.
    if (running.choosingSkillTimer >= interval)
    {
        running.choosingSkillTimer = 0;
        RefreshSkillCandidates();
    }
    running.choosingSkillTimer += Engine::Time::Delta();
    CheckClickArea();
}

/// A tap on the bare ground gives the choice up. Fighters and widgets answer for themselves.
void BattleManager::CheckClickArea()
{
    const auto& camera = Services::mainCameraComponent;
    // While IsInChooseTargetGuide is set, a tap elsewhere does not end the choice.
    if (!Engine::Input::WentButtonDown(0) || IsInChooseTargetGuide || !camera)
    {
        return;
    }
    const Engine::Vector2 point = Engine::Input::GetPointerPosition();
    const auto hit = Engine::Physics::Raycast(camera->ScreenToRay({point.x, point.y, 0}));
    // A ray that hits nothing leaves the choice open; only a collider that is no avatar, with no
    // widget over it, ends it.
    if (hit && hit->collider && !IsAvatar(hit->collider->GetNode()) &&
        !Engine::InterfaceCamera::IsOverWidget(point))
    {
        EndChooseSkillTarget(nullptr);
    }
}

/// What was aimed has been cast meanwhile.
void BattleManager::OnSkillInCD(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    using namespace TavNotification::EventKeys;
    // Both ids must match, so the same skill id from another actor changes nothing. An event
    // without them gives empty optionals, which equal no number.
    if (IsChoosingTarget && CastingSkill && arguments->Data.Get(SkillId) == CastingSkill->InstanceID &&
        arguments->Data.Get(ActorId) == CastingSkill->ActorId)
    {
        EndChooseSkillTarget(nullptr);
    }
}

void BattleManager::EndChooseSkillTarget(Actor* target)
{
    // Lowered before the cast, so that OnSkillInCD, if it is called during the cast, does not
    // enter here a second time.
    IsChoosingTarget = false;
    // If the caster cannot cast now, the target is dropped and the choice ends all the same.
    if (target != nullptr && SkillCaster && !SkillCaster->CanNotCastSkill)
    {
        SkillCaster->ReleaseSkillToChoosedTarget(*target);
        HighLight(*target, SkillCaster->Side);
    }
    // The list itself stays filled until the next RefreshSkillCandidates clears it.
    MarkCandidates(false, true);
    if (Client::BattleMainUI* ui = GetBattleUI())
    {
        ui->HideReleaseSkillHint();
        ui->EnableSkillButtons();
        ui->RefreshMemberButtons();
    }
}

void BattleManager::SetAllActorsStandBy()
{
    for (const auto& [id, actor] : AllActors)
    {
        // The dead are left out, or they would be put into StandBy as well.
        if (actor && !actor->IsDead())
        {
            actor->SetActorState(Actor::States::StandBy);
        }
    }
}

void BattleManager::MakeBattleSceneDark(bool isDark)
{
    constexpr float shade = 0.6f;
    // The colour is black either way; only the fourth component changes, between 0.6 and 0.
    TavRender::LumoplayRenderMasterControlAgent::SetFinalLerpColor({0, 0, 0, isDark ? shade : 0});
}

} // namespace TavGamePlay
