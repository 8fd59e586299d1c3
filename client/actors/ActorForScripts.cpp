#include "client/actors/Actor.h"
#include "client/actors/body/FollowPath.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/hud/HeroStatusInfoBar.h"
#include "client/records/BuffEnums.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/effects/SkillEffectManager.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Renderer.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/scene/Node.h"

DESCRIBE(TavGamePlay::Actor, Engine::Component)
{
    using State = Self::InCheckPointBattleState;
    using Side = Client::BattleSide;

    Enum<Self::States>("States", {{"None", Self::States::None},
                                  {"Born", Self::States::Born},
                                  {"StandBy", Self::States::StandBy},
                                  {"Patrolling", Self::States::Patrolling},
                                  {"InCheckPointBattle", Self::States::InCheckPointBattle},
                                  {"Dying", Self::States::Dying},
                                  {"Dead", Self::States::Dead},
                                  {"Pose", Self::States::Pose}});
    Enum<State>("InCheckPointBattleState", {{"None", State::None},
                                            {"Idle", State::Idle},
                                            {"FindTarget", State::FindTarget},
                                            {"MovingTowardTarget", State::MovingTowardTarget},
                                            {"MovingAroundTarget", State::MovingAroundTarget},
                                            {"StopAroundTarget", State::StopAroundTarget},
                                            {"GoToBattlePosition", State::GoToBattlePosition},
                                            {"NormalAttacking", State::NormalAttacking},
                                            {"SkillAttacking", State::SkillAttacking},
                                            {"InAttackinterval", State::InAttackinterval},
                                            {"StrategyMoving", State::StrategyMoving},
                                            {"MovingToTargetPosition", State::MovingToTargetPosition}});

    Field("ActorId", &Self::ActorId);
    Field("Side", &Self::Side);
    Field("ActorType", &Self::ActorType);
    Field("Hero", &Self::Hero);
    Field("Owner", &Self::Owner);
    Field("Avatar", &Self::Avatar);
    Field("IsMyActor", &Self::IsMyActor);
    Field("IsAlliance", &Self::IsAlliance);
    Field("CanBeChoosed", &Self::CanBeChoosed);
    Field("CanNotCastSkill", &Self::CanNotCastSkill);
    Field("FormationSequence", &Self::FormationSequence);
    Field("CurrentSkill", &Self::CurrentSkill);
    Field("CurrentSkillBehaviour", &Self::CurrentSkillBehaviour);
    Field("PositionLocator", &Self::PositionLocator);
    Field("MoveTransform", &Self::MoveTransform);
    Field("MoveToTargetPos", &Self::MoveToTargetPos);
    Field("AroundDirection", &Self::AroundDirection);
    Field("MoveAroundBuffDirection", &Self::MoveAroundBuffDirection);
    Field("RotateTargetUID", &Self::RotateTargetUID);
    Field("OldLocalScale", &Self::OldLocalScale);
    Field("PlanarShadowCasterIDs", &Self::PlanarShadowCasterIDs);
    Field("SortDataForFloat", &Self::SortDataForFloat);
    Field("NextReadyLocator", &Self::NextReadyLocator);
    Property("State", &Self::GetState);
    Property(
        "IsInBattlePostion", &Self::IsInBattlePostion,
        +[](Self& self, bool isThere) { self.doing.isInBattlePosition = isThere; });
    Property(
        "InTeamFormation", &Self::IsInTeamFormation,
        +[](Self& self, bool isInside) { self.doing.isInTeamFormation = isInside; });
    Property(
        "SkinMeshRenders", +[](Self& self) { return self.GetShadowCasters(); });
    Property(
        "PlayerAuraAttributes",
        +[](Self& self) { return self.actorSkillManager->GetAuraAttributes(Side::Player); });
    Property(
        "EnemyAuraAttributes",
        +[](Self& self) { return self.actorSkillManager->GetAuraAttributes(Side::Enemy); });

    // Its parts.
    Method("BuffManager", &Self::GetBuffManager);
    Method("SkillEffectManager", &Self::GetSkillEffectManager);
    Method("FindAttackTargetsAI", &Self::GetFindAttackTargetsAI);
    Method("ActorSkillManager", &Self::GetActorSkillManager);
    Method("GetFollowPath", &Self::GetFollowPath);
    Method("ActorAnimator", &Self::ActorAnimator);
    Method("CapsuleCollider", &Self::CapsuleCollider);
    Method("GetHeroStatusInfoBar", &Self::GetHeroStatusInfoBar);
    Method(
        "GetActorPartByIndex", +[](Self& self, int index) { return &self.GetActorPartByIndex(index); });
    Method("ActorRadius", &Self::ActorRadius);
    Method("ActorHeight", &Self::ActorHeight);
    Method(
        "ActorSpeed", +[](Self& self) { return self.Hero->GetMoveSpeed(); });

    // Life and what it is doing.
    Method("IsDead", &Self::IsDead);
    Method("SetActorState", &Self::SetActorState);
    Method("IsTurnedOn", &Self::IsTurnedOn);
    Method("TurnOnBattleState", &Self::TurnOnBattleState);
    Method("TurnOffBattleState", &Self::TurnOffBattleState);
    Method("TurnOffAllBattleState", &Self::TurnOffAllBattleState);
    Method("StartStandby", &Self::StartStandby);
    Method("StartStandByForTeach", &Self::StartStandByForTeach);
    Method("StartPatrolling", &Self::StartPatrolling);
    Method("StartCheckPointBattle", &Self::StartCheckPointBattle);
    Method("ResetState", &Self::ResetState);
    Method("Move", &Self::Move);
    Method("OnActorBirth", &Self::OnActorBirth);
    Method("IsGoingToBattlePosition", &Self::IsGoingToBattlePosition);

    // Targets.
    Method("GetLockedTargets", &Self::GetLockedTargets);
    Method("SetLockedTargets", &Self::SetLockedTargets);
    Method("GetDefaultAttackTarget", &Self::GetDefaultAttackTarget);
    Method("SetActorDefaultTarget", &Self::SetActorDefaultTarget);
    Method("ConfirmDefaultAttackTarget", &Self::ConfirmDefaultAttackTarget);
    Method("ForcetRefreshDefaultAttackTarget", &Self::ForcetRefreshDefaultAttackTarget);
    Method("GetOppositeSide", &Self::GetOppositeSide);
    Method("SetCanBeChoosedState", &Self::SetCanBeChoosedState);
    Method("IsInAttackRange", &Self::IsInAttackRange);
    Method("GetSelf2EnemyDistance", &Self::GetSelf2EnemyDistance);

    // Skills.
    Method("GetSkillByID", &Self::GetSkillByID);
    Method(
        "GetSkillReleaseRate",
        +[](Self& self, const Client::Skill& skill) { return self.GetSkillReleaseRate(skill); });
    Method("StartNormalAttack", &Self::StartNormalAttack);
    Method("StopSkillAttack", &Self::StopSkillAttack);
    Method(
        "ReleaseSkillToChoosedTarget",
        +[](Self& self, Self& target) { self.ReleaseSkillToChoosedTarget(target); });
    Method("OnAttackAnimationEvent", &Self::OnAttackAnimationEvent);
    Method("OnMultiAttackAnimationEvent", &Self::OnMultiAttackAnimationEvent);
    Method("OnActorHitRunStart", &Self::OnActorHitRunStart);
    Method("OnActorHitRunEnd", &Self::OnActorHitRunEnd);
    Method("GetSkillInterrupted", &Self::GetSkillInterrupted);
    Method("GetSkillInterruptedForce", &Self::GetSkillInterruptedForce);

    // Damage and death.
    Method(
        "GetDamage", // gives what was left of it
        +[](Self& self, float damage, Self* attacker, int result, int effect)
        {
            self.GetDamage(damage, attacker, static_cast<TavGamePlay::DamageResultTypes>(result),
                           static_cast<Client::BuffEffectType>(effect));
            return damage;
        });
    Method("SetActorCanBeAttack", &Self::SetActorCanBeAttack);
    Method("SetActorToDead", &Self::SetActorToDead);
    Method("SetActorDrop", &Self::SetActorDrop);
    Method("OnActorDead", &Self::OnActorDead);
    Method("ActorIsDead", &Self::ActorIsDead);
    Method("HandleActorDeadVerification", &Self::HandleActorDeadVerification);
    Method("DisplayDeathParticleFX", &Self::DisplayDeathParticleFX);
    Method("DisplayCoinDropParticleFX", &Self::DisplayCoinDropParticleFX);
    Method("PlayDeathAudio", &Self::PlayDeathAudio);

    // Its body.
    Method("InstantiateAvatar", &Self::InstantiateAvatar);
    Method("ChangeAvatar", &Self::ChangeAvatar);
    Method("ChangeActorAvatar", &Self::ChangeActorAvatar);
    Method("ChangeHeroAvatarCallBack", &Self::ChangeHeroAvatarCallBack);
    Method("ChangeActorToSheep", &Self::ChangeActorToSheep);
    Method("OnChangeSheepEnd", &Self::OnChangeSheepEnd);
    Method("StoreAvatar", &Self::StoreAvatar);
    Method("DestorySelf", &Self::DestorySelf);
    Method("CanBeRenderer", &Self::CanBeRenderer);
    Method("ChangeAvatarScale", &Self::ChangeAvatarScale);
    Method("ChangeActorColor", &Self::ChangeActorColor);
    Method("ResetActorColor", &Self::ResetActorColor);
    Method("ChangeActorSpecialEffect", &Self::ChangeActorSpecialEffect);
    Method("ResetSpecialEffect", &Self::ResetSpecialEffect);
    Method("SetAvatarStage", &Self::SetAvatarStage);
    Method("SetAnimatorSpeed", &Self::SetAnimatorSpeed);

    // What is done to it.
    Method("AddAbnormalState", &Self::AddAbnormalState);
    Method("RemoveAbnormalState", &Self::RemoveAbnormalState);
    Method("Wind", &Self::Wind);
    Method("SoarInAir", &Self::SoarInAir);
    Method("StopSoarFly", &Self::StopSoarFly);
    Method("StartStrategyMoving", &Self::StartStrategyMoving);
    Method(
        "SetActorToTeleSport",
        +[](Self& self, float value, Self& target) { self.SetActorToTeleSport(value, target); });
    Method("SetActorBeatBackState", &Self::SetActorBeatBackState);
    Method("SetActorResetNormalAttack", &Self::SetActorResetNormalAttack);
    Method("SetActorToCharge", &Self::SetActorToCharge);

    // Round a boss.
    Method("IsArounding", &Self::IsArounding);
    Method("StartAroundTarget", &Self::StartAroundTarget);
    Method("StartSlideMoveAroundTarget", &Self::StartSlideMoveAroundTarget);
    Method("StopAroundTarget", &Self::StopAroundTarget);
    Method("SetInTeamFormation", &Self::SetInTeamFormation);
    Method("RecordPosInfoToCenter", &Self::RecordPosInfoToCenter);
    Method("NotifySingleEffectCheckSelf", &Self::NotifySingleEffectCheckSelf);

    // What it shows.
    Method("NoticeLockedTargets", &Self::NoticeLockedTargets);
    Method(
        "ShowBeLockedHint", +[](Self& self, const std::string& url, float seconds)
                            { self.ShowEffectAt(url, Self::Locators::None, seconds); });
    Method("ChangeParticlesLayer", &Self::ChangeParticlesLayer);
    Method("ShowPerformingSkillName", &Self::ShowPerformingSkillName);
    Method("ShowBeCastedSkillIcon", &Self::ShowBeCastedSkillIcon);
    Method("CanShowFloating", &Self::CanShowFloating);
    Method("ShowBlockDamageFloatingNumber", &Self::ShowBlockDamageFloatingNumber);
    Method("ShowShieldAbsorbDamage", &Self::ShowShieldAbsorbDamage);
    Method("ShowImmuneBuffFloating", &Self::ShowImmuneBuffFloating);
    Method("ShowBuffEffectFloating", &Self::ShowBuffEffectFloating);
    Method("ShowChatBubble", &Self::ShowChatBubble);
    Method("DisableChatBubble", &Self::DisableChatBubble);
    Method("HideNumberFloating", &Self::HideNumberFloating);
    Method("ShowNumberFloating", &Self::ShowNumberFloating);
    Method("SetProgressValue", &Self::SetProgressValue);
    Method("SetHpProgressValue", &Self::SetHpProgressValue);
    Method("ShowClickSkillButton", &Self::ShowClickSkillButton);
    Method("DestroyClickSkillButton", &Self::DestroyClickSkillButton);
    // Scripts may ask for these; they have never done anything.
    Method(
        "CanShowSkillName", +[](Self&, Client::Skill*) { return false; });
    Method(
        "HighLightActorByColor", +[](Self&, int) {});
    // What its battle has it do by itself.
    Method("InitAvatarData", &Self::InitAvatarData);
    Method("InitActorData", &Self::InitActorData);
    Method("CheckActorState", &Self::CheckActorState);
    Method("CheckActorDeadState", &Self::CheckActorDeadState);
    Method("ActorIsDying", &Self::ActorIsDying);
    Method("AddShadow", &Self::AddShadow);
    Method("InitStatusInfoBar", &Self::InitStatusInfoBar);
    Method("SetStatusInfoBarPosition", &Self::SetStatusInfoBarPosition);
    Method("RemoveStatusInfoBar", &Self::RemoveStatusInfoBar);
    Method("InitFloatingNumber", &Self::InitFloatingNumber);
    Method("RemoveNumberFloating", &Self::RemoveNumberFloating);
    Method("StartPerformingSkill", &Self::StartPerformingSkill);
    Method("PlaySkillEffect", &Self::PlaySkillEffect);
    Method("ShowSkillProgress", &Self::ShowSkillProgress);
    Method("ShowDamageFloatingNumber", &Self::ShowDamageFloatingNumber);
    Method("StartAbnormalAction", &Self::StartAbnormalAction);
    Method("RotateAttackerBySkill", &Self::RotateAttackerBySkill);
    Method("RotationToTarget", &Self::RotationToTarget);
    Method("RotationToDefault", &Self::RotationToDefault);
    Method("GetRotateTargetPos", &Self::GetRotateTargetPos);
    Method("RefreshPositionLocator", &Self::RefreshPositionLocator);
    Method("DoMoveAroundJob", &Self::DoMoveAroundJob);
    Method("DoSlideAroundJob", &Self::DoSlideAroundJob);
    Method("DoStopAroundJob", &Self::DoStopAroundJob);
    Method("InStopAroundTarget", &Self::InStopAroundTarget);
    Method("NeedSingleEffectCheckSelf", &Self::NeedSingleEffectCheckSelf);
    Method("InSelfRotation", &Self::InSelfRotation);
}
