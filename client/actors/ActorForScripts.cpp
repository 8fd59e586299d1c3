/*
 * Publishes the fighter component to scripts by binding each script name to a field, a property or
 * a call. Many calls pass through small wrappers made at compile time: they check that the fighter
 * is complete, find the object that does the work (the fighter, its attack, circling, forced
 * motion or show) and call the member on it. Whole throws on an incomplete fighter, while IfWhole
 * ignores the call. Tells turns a call into a piece of news and hands it to the fighter's Tell.
 * Other names are bound without a check and also work on a fighter that is not complete.
 */
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/actors/ActorShow.h"
#include "client/actors/body/AttackMotion.h"
#include "client/actors/body/CircleWalk.h"
#include "client/actors/body/FollowPath.h"
#include "client/actors/body/ForcedMotion.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/BuffEnums.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/effects/SkillEffectManager.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "engine/animation/Animator.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/graphics/Renderer.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/scene/Node.h"

namespace
{

/// Scripts can put the component on any node, and find fighters who are not born yet.
template <class Fighter> Fighter& MakeSure(Fighter& actor)
{
    // Gives the same fighter back, so the check can stand inside an expression, ahead of the
    // member access it guards. The node's name goes into the message to show which object the
    // script had in hand.
    if (!actor.IsComplete())
    {
        throw std::logic_error(Engine::Concat(actor.GetNode().GetName(), " is no complete fighter"));
    }
    return actor;
}

// Sets the hero for scripts. An empty hero passes only while the fighter has none; taking away an
// existing one throws before the assignment, so the old hero stays. MakeSure is not used here, so
// a hero can be given before the fighter is complete.
void SetHero(TavGamePlay::Actor& actor, const std::shared_ptr<Client::Hero>& hero)
{
    if (!hero && actor.Hero) // a copy of somebody who has none yet has none either
    {
        throw std::logic_error(Engine::Concat(actor.GetNode().GetName(), " can't fight without a hero"));
    }
    actor.Hero = hero;
}

/// What he gives a team. Scripts change single values in their place.
template <Client::BattleSide team> Client::AttributeArray& FindAuras(TavGamePlay::Actor& actor)
{
    // Gives a reference into the skill manager's own array, which the three helpers below rely on:
    // one reads through it, one assigns through it and one takes its address. The team is a
    // template argument, so each side gets plain functions of its own.
    return MakeSure(actor).GetActorSkillManager()->GetAuraAttributes(team);
}
// Returns by value, so putting another number into the result does not reach the fighter. Changes
// in place go through LocateAuras.
template <Client::BattleSide team> Client::AttributeArray ReadAuras(TavGamePlay::Actor& actor)
{
    return FindAuras<team>(actor);
}
// Replaces the whole array of one side by assigning through the reference; the other side's array
// is left alone.
template <Client::BattleSide team> void WriteAuras(TavGamePlay::Actor& actor, Client::AttributeArray values)
{
    FindAuras<team>(actor) = values;
}
// Gives the address of the array itself, so that one element can be changed without reading and
// writing back the whole. The void pointer must have been made from an Actor pointer, because the
// static_cast neither checks nor adjusts it. The address is good only as long as the skill
// manager's array lives.
template <Client::BattleSide team> void* LocateAuras(const Engine::Thunk&, void* actor)
{
    return &FindAuras<team>(*static_cast<TavGamePlay::Actor*>(actor));
}

/// Whoever does it for him: he himself, or one of his objects.
template <class Owner> auto& Find(TavGamePlay::Actor& actor)
{
    // The branch is chosen at compile time from the class that owns the method, and discarded
    // branches take no part in deducing the return type, so each Owner can give a different type.
    // &AttackMotion::Strike, for example, has the owner AttackMotion and is called on GetAttack().
    // A further helper class needs a branch of its own here, or it falls through to the fighter
    // itself.
    if constexpr (std::is_same_v<Owner, TavGamePlay::AttackMotion>)
    {
        return actor.GetAttack();
    }
    else if constexpr (std::is_same_v<Owner, TavGamePlay::CircleWalk>)
    {
        return actor.GetCircling();
    }
    else if constexpr (std::is_same_v<Owner, TavGamePlay::ForcedMotion>)
    {
        return actor.GetForcedMotion();
    }
    else if constexpr (std::is_same_v<Owner, TavGamePlay::ActorShow>)
    {
        return actor.GetShow();
    }
    else
    {
        return actor;
    }
}

// Turns a member function into a plain function that takes the fighter first. The two
// specialisations below take the method's type apart into result, owner and arguments. A type that
// fits neither, such as a noexcept method, ends up with this nullptr.
template <auto Method, class Type = decltype(Method)> constexpr std::nullptr_t Whole = nullptr;
// For methods that are not const. Whole<&ActorShow::DropCoins>, for example, finds the owner
// ActorShow, so the function checks the fighter, takes GetShow() and calls DropCoins on that. The
// unary plus turns the lambda into a function pointer.
template <auto Method, class Result, class Owner, class... Arguments>
constexpr auto Whole<Method, Result (Owner::*)(Arguments...)> = +[](TavGamePlay::Actor& actor,
                                                                    Arguments... arguments) -> Result {
    // MakeSure runs inside the call to Find, so an incomplete fighter throws before one of its
    // objects is asked for. Forwarding moves arguments taken by value and passes references on as
    // references.
    return (Find<Owner>(MakeSure(actor)).*Method)(std::forward<Arguments>(arguments)...);
};
// The same for const methods, whose type is a different one. Without this specialisation
// CanBeRenderer, which is const, would be bound to nullptr.
template <auto Method, class Result, class Owner, class... Arguments>
constexpr auto Whole<Method, Result (Owner::*)(Arguments...) const> = +[](TavGamePlay::Actor& actor,
                                                                          Arguments... arguments) -> Result {
    return (Find<Owner>(MakeSure(actor)).*Method)(std::forward<Arguments>(arguments)...);
};

/// What clips call too: those of a hero who only stands somewhere mean nothing.
template <auto Method, class Type = decltype(Method)> constexpr std::nullptr_t IfWhole = nullptr;
// Accepts only void methods without arguments, since a skipped call has no result to give back;
// any other signature gets the nullptr above. Bind a name this way when an animation clip may fire
// it on a figure outside a fight, where Whole would throw.
template <auto Method, class Owner>
constexpr auto IfWhole<Method, void (Owner::*)()> = +[](TavGamePlay::Actor& actor)
{
    if (actor.IsComplete())
    {
        (Find<Owner>(actor).*Method)();
    }
};

/// News by the names that scripts know.
template <class News, class... Arguments>
constexpr auto Tells = +[](TavGamePlay::Actor& actor, Arguments... arguments)
{ MakeSure(actor).Tell(News{arguments...}); };

} // namespace

// The strings are what scripts ask for, and several differ from the member behind them, such as
// Wind for Spin or SoarInAir for Lift. Renaming a member is harmless to scripts as long as its
// string stays. When adding a name, decide whether it may run on an incomplete fighter, must throw
// or should be ignored, and choose the binding by that.
DESCRIBE(TavGamePlay::Actor, Engine::Component)
{
    using State = Self::InCheckPointBattleState;
    using Side = Client::BattleSide;
    namespace News = TavGamePlay::News;

    // Names are spelled out because C++ keeps none for enumerators at run time. A state added to
    // the enum needs its own pair here before scripts can use it by name.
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

    // Bound by member pointer, so no check or other code from this file runs between a script and
    // the value.
    Field("ActorId", &Self::ActorId);
    Field("Side", &Self::Side);
    Field("ActorType", &Self::ActorType);
    // Writing goes through SetHero, so its rule about empty heroes holds for scripts too. Reading
    // gives a shared pointer, which keeps the hero alive while the script holds it.
    Stored(
        "Hero", +[](Self& self) { return self.Hero; }, &SetHero);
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
    Field("MoveAroundBuffDirection", &Self::MoveAroundBuffDirection);
    Field("RotateTargetUID", &Self::RotateTargetUID);
    Field("OldLocalScale", &Self::OldLocalScale);
    Field("PlanarShadowCasterIDs", &Self::PlanarShadowCasterIDs);
    Field("SortDataForFloat", &Self::SortDataForFloat);
    Field("NextReadyLocator", &Self::NextReadyLocator);
    // There is no setter: scripts read the state here and change it through SetActorState.
    Property("State", &Self::GetState);
    // The setter writes the bare flag and nothing else follows from it, even on an incomplete
    // fighter.
    Property(
        "IsInBattlePostion", &Self::IsInBattlePostion,
        +[](Self& self, bool isThere) { self.doing.isInBattlePosition = isThere; });
    // Also a bare flag. It is not the same as the method SetInTeamFormation, which goes through
    // the fighter's own code and throws when the fighter is not complete.
    Property(
        "InTeamFormation", &Self::IsInTeamFormation,
        +[](Self& self, bool isInside) { self.doing.isInTeamFormation = isInside; });
    Property(
        "SkinMeshRenders", +[](Self& self) { return self.GetShadowCasters(); });
    Property("PlayerAuraAttributes", &ReadAuras<Side::Player>, &WriteAuras<Side::Player>);
    // Belongs to the property registered just before it, as back() is the last member added. Keep
    // the two together: put after the enemy property, this line would set the enemy's locate and
    // leave the player's without one.
    description.members.back().locate = &LocateAuras<Side::Player>;
    Property("EnemyAuraAttributes", &ReadAuras<Side::Enemy>, &WriteAuras<Side::Enemy>);
    description.members.back().locate = &LocateAuras<Side::Enemy>;

    // Its parts.
    Method("BuffManager", &Self::GetBuffManager);
    Method("SkillEffectManager", &Self::GetSkillEffectManager);
    Method("FindAttackTargetsAI", &Self::GetFindAttackTargetsAI);
    Method("ActorSkillManager", &Self::GetActorSkillManager);
    Method("GetFollowPath", &Self::GetFollowPath);
    Method("ActorAnimator", &Self::ActorAnimator);
    Method("CapsuleCollider", &Self::CapsuleCollider);
    Method(
        "GetHeroStatusInfoBar", +[](Self& self) { return self.statusInfoBar.Get(); });
    // The method returns a reference and scripts take a pointer, so the address is passed on and
    // the part is not copied.
    Method(
        "GetActorPartByIndex", +[](Self& self, int index) { return &self.GetActorPartByIndex(index); });
    Method("ActorRadius", &Self::ActorRadius);
    Method("ActorHeight", &Self::ActorHeight);
    // Asks the hero anew on each call, so a changed move speed shows at once. The check comes
    // before Hero is followed.
    Method(
        "ActorSpeed", +[](Self& self) { return MakeSure(self).Hero->GetMoveSpeed(); });

    // Life and what it is doing.
    Method("IsDead", &Self::IsDead);
    Method("SetActorState", Whole<&Self::SetActorState>);
    // Asking is allowed on an incomplete fighter, while the calls that switch battle states on or
    // off throw.
    Method("IsTurnedOn", &Self::IsTurnedOn);
    Method("TurnOnBattleState", Whole<&Self::TurnOnBattleState>);
    Method("TurnOffBattleState", Whole<&Self::TurnOffBattleState>);
    Method("TurnOffAllBattleState", Whole<&Self::TurnOffAllBattleState>);
    Method("StartStandby", Whole<&Self::StartStandby>);
    Method("StartStandByForTeach", Whole<&Self::StartStandByForTeach>);
    Method("StartPatrolling", Whole<&Self::StartPatrolling>);
    Method("StartCheckPointBattle", Whole<&Self::StartCheckPointBattle>);
    Method("ResetState", Whole<&Self::ResetState>);
    Method("Move", Whole<&Self::Move>);
    Method("OnActorBirth", IfWhole<&Self::OnActorBirth>);
    Method("IsGoingToBattlePosition", &Self::IsGoingToBattlePosition);

    // Targets.
    Method("GetLockedTargets", &Self::GetLockedTargets);
    Method("SetLockedTargets", &Self::SetLockedTargets);
    Method("GetDefaultAttackTarget", &Self::GetDefaultAttackTarget);
    Method("SetActorDefaultTarget", &Self::SetActorDefaultTarget);
    // From here a target is worked out by the fighter itself, which needs a complete one. The
    // locked and default targets above can be read and set without that.
    Method("ConfirmDefaultAttackTarget", Whole<&Self::ConfirmDefaultAttackTarget>);
    Method("ForcetRefreshDefaultAttackTarget", Whole<&Self::ForcetRefreshDefaultAttackTarget>);
    Method("GetOppositeSide", &Self::GetOppositeSide);
    Method("SetCanBeChoosedState", Whole<&Self::SetCanBeChoosedState>);
    Method("IsInAttackRange", Whole<&Self::IsInAttackRange>);
    Method("GetSelf2EnemyDistance", Whole<&Self::GetSelf2EnemyDistance>);

    // Skills.
    Method("GetSkillByID", Whole<&Self::GetSkillByID>);
    Method(
        "GetSkillReleaseRate",
        +[](Self& self, const Client::Skill& skill) { return MakeSure(self).GetSkillReleaseRate(skill); });
    Method("StartNormalAttack", Whole<&TavGamePlay::AttackMotion::BeginNormalAttack>);
    Method("StopSkillAttack", Whole<&Self::StopSkillAttack>);
    Method(
        "ReleaseSkillToChoosedTarget",
        +[](Self& self, Self& target) { MakeSure(self).ReleaseSkillToChoosedTarget(target); });
    // The four names bound with IfWhole here pass moments of an attack clip to the attack motion.
    // They do nothing on a fighter that is not complete.
    Method("OnAttackAnimationEvent", IfWhole<&TavGamePlay::AttackMotion::Strike>);
    Method("OnMultiAttackAnimationEvent", IfWhole<&TavGamePlay::AttackMotion::StrikeAgain>);
    Method("OnActorHitRunStart", IfWhole<&TavGamePlay::AttackMotion::BeginRun>);
    Method("OnActorHitRunEnd", IfWhole<&TavGamePlay::AttackMotion::EndRun>);
    Method("GetSkillInterrupted", Whole<&Self::GetSkillInterrupted>);
    Method("GetSkillInterruptedForce", Whole<&Self::GetSkillInterruptedForce>);

    // Damage and death.
    Method(
        "GetDamage", // gives what was left of it
        +[](Self& self, float damage, Self* attacker, int result, int effect)
        {
            // Scripts pass both kinds as numbers, and the casts do not check them. A result of 2
            // becomes Miss and 4 becomes Critical; a number past 7 names no enumerator.
            MakeSure(self).GetDamage(damage, attacker, static_cast<TavGamePlay::DamageResultTypes>(result),
                                     static_cast<Client::BuffEffectType>(effect));
            // The parameter is this lambda's own copy, so the script's variable stays as it was
            // and the remainder can reach it only as the return value.
            return damage;
        });
    Method("SetActorCanBeAttack", &Self::SetActorCanBeAttack);
    Method("SetActorToDead", Whole<&Self::SetActorToDead>);
    Method("SetActorDrop", Whole<&Self::SetActorDrop>);
    // Ignored on an incomplete fighter, unlike ActorIsDead below, which throws.
    Method("OnActorDead", IfWhole<&Self::OnActorDead>);
    Method("ActorIsDead", Whole<&Self::ActorIsDead>);
    Method("HandleActorDeadVerification", Whole<&Self::HandleActorDeadVerification>);
    Method("DisplayDeathParticleFX", Whole<&TavGamePlay::ActorShow::ShowDeath>);
    Method("DisplayCoinDropParticleFX", Whole<&TavGamePlay::ActorShow::DropCoins>);
    Method("PlayDeathAudio", Whole<&TavGamePlay::ActorShow::PlayDeathAudio>);

    // Its body.
    Method("InstantiateAvatar", Whole<&Self::InstantiateAvatar>);
    Method("ChangeAvatar", Whole<&Self::ChangeAvatar>);
    Method("ChangeActorAvatar", Whole<&Self::ChangeActorAvatar>);
    Method("ChangeHeroAvatarCallBack", Whole<&Self::ChangeHeroAvatarCallBack>);
    Method("ChangeActorToSheep", Whole<&Self::ChangeActorToSheep>);
    Method("OnChangeSheepEnd", Whole<&Self::OnChangeSheepEnd>);
    Method("StoreAvatar", Whole<&Self::StoreAvatar>);
    // Bound without a check, so a fighter that never became complete can be removed as well.
    Method("DestorySelf", &Self::DestorySelf);
    Method("CanBeRenderer", Whole<&Self::CanBeRenderer>);
    Method("ChangeAvatarScale", Whole<&Self::ChangeAvatarScale>);
    Method("ChangeActorColor", Whole<&Self::ChangeActorColor>);
    Method("ResetActorColor", Whole<&Self::ResetActorColor>);
    Method("ChangeActorSpecialEffect", Whole<&Self::ChangeActorSpecialEffect>);
    Method("ResetSpecialEffect", Whole<&Self::ResetSpecialEffect>);
    Method("SetAvatarStage", &Self::SetAvatarStage);
    Method("SetAnimatorSpeed", Whole<&Self::SetAnimatorSpeed>);

    // What is done to it.
    Method("AddAbnormalState", Whole<&Self::AddAbnormalState>);
    Method("RemoveAbnormalState", Whole<&Self::RemoveAbnormalState>);
    Method("Wind", Whole<&TavGamePlay::ForcedMotion::Spin>);
    Method("SoarInAir", Whole<&TavGamePlay::ForcedMotion::Lift>);
    Method("StopSoarFly", Whole<&TavGamePlay::ForcedMotion::Drop>);
    Method("StartStrategyMoving", Whole<&Self::StartStrategyMoving>);
    // Both fighters must be complete, so the target goes through MakeSure too and either one can
    // make the call throw.
    Method(
        "SetActorToTeleSport", +[](Self& self, float value, Self& target)
                               { MakeSure(self).SetActorToTeleSport(value, MakeSure(target)); });
    Method("SetActorBeatBackState", Whole<&Self::SetActorBeatBackState>);
    Method("SetActorResetNormalAttack", Whole<&Self::SetActorResetNormalAttack>);
    Method("SetActorToCharge", Whole<&Self::SetActorToCharge>);

    // Round a boss.
    Method(
        "IsArounding", +[](Self& self) { return self.GetCircling().isOnTheWay; });
    // Reads and writes the number in the circling object directly. Setting it does not by itself
    // start or stop a walk.
    Property(
        "AroundDirection", +[](Self& self) { return self.GetCircling().direction; },
        +[](Self& self, float direction) { self.GetCircling().direction = direction; });
    Method("StartAroundTarget", Whole<&Self::StartAroundTarget>);
    Method("StartSlideMoveAroundTarget", Whole<&Self::StartSlideMoveAroundTarget>);
    Method("StopAroundTarget", Whole<&TavGamePlay::CircleWalk::Halt>);
    Method("SetInTeamFormation", Whole<&Self::SetInTeamFormation>);
    Method("RecordPosInfoToCenter", Whole<&TavGamePlay::CircleWalk::TakePlace>);
    Method("NotifySingleEffectCheckSelf", Whole<&TavGamePlay::CircleWalk::TellAreas>);

    // What it shows.
    Method("NoticeLockedTargets", Whole<&TavGamePlay::ActorShow::MarkTargets>);
    // The locator is fixed to None, so scripts choose only the effect and its time.
    Method(
        "ShowBeLockedHint", +[](Self& self, const std::string& url, float seconds)
                            { MakeSure(self).GetShow().ShowEffectAt(url, Self::Locators::None, seconds); });
    Method("ChangeParticlesLayer", Whole<&TavGamePlay::ActorShow::ChangeFlashLayer>);
    Method("CanShowFloating", Whole<&TavGamePlay::ActorShow::CanShowNumbers>);
    // The types after the news become the function's parameters and fill the news in that order,
    // so they must match its members. Braces refuse narrowing, which turns a wrong number type
    // into a compile error.
    Method("ShowPerformingSkillName", Tells<News::SkillNamed, const std::string&, const std::string&>);
    Method("ShowBeCastedSkillIcon", Tells<News::SkillSuffered, int>);
    Method("ShowDamageFloatingNumber",
           Tells<News::Damaged, float, TavGamePlay::DamageResultTypes, const Self*>);
    Method("ShowShieldAbsorbDamage", Tells<News::Absorbed, float, const Self*>);
    Method("ShowBlockDamageFloatingNumber", Tells<News::Blocked, float>);
    Method("ShowImmuneBuffFloating", Tells<News::Immune, int>);
    Method("ShowBuffEffectFloating", Tells<News::BuffNamed, const std::string&>);
    Method("ShowChatBubble", Tells<News::Speaking, const std::string&, bool>);
    // Sends the same news as ShowChatBubble with the flag false, so a listener handles both
    // through one type.
    Method(
        "DisableChatBubble",
        +[](Self& self) {
            MakeSure(self).Tell(News::Speaking{"", false});
        });
    Method("InitFloatingNumber", Tells<News::NumbersWanted>);
    Method("RemoveNumberFloating", Tells<News::NumbersEnded>);
    Method("HideNumberFloating", Tells<News::NumbersHidden, float>);
    // Showing is the hiding news with 0, where HideNumberFloating passes on the script's own
    // number.
    Method(
        "ShowNumberFloating", +[](Self& self) { MakeSure(self).Tell(News::NumbersHidden{0}); });
    // Both names send the same news, and it carries no value from the script.
    Method("SetProgressValue", Tells<News::HealthChanged>);
    Method("SetHpProgressValue", Tells<News::HealthChanged>);
    Method(
        "InitStatusInfoBar",
        +[](Self& self, const std::function<void()>& callBack)
        {
            // The callback runs as soon as Tell returns and waits for nothing further.
            MakeSure(self).Tell(News::BarWanted{});
            // Scripts may leave the callback out; calling an empty std::function would throw.
            if (callBack)
            {
                callBack();
            }
        });
    // Sends the news that ChangeAvatar also sends once a new model is on.
    Method("SetStatusInfoBarPosition", Tells<News::Dressed>);
    Method("RemoveStatusInfoBar", Tells<News::BarEnded>);
    Method("ShowClickSkillButton", Whole<&TavGamePlay::ActorShow::ShowClickButton>);
    Method("DestroyClickSkillButton", Whole<&TavGamePlay::ActorShow::RemoveClickButton>);
    // Scripts may ask for these; they have never done anything.
    Method(
        "CanShowSkillName", +[](Self&, Client::Skill*) { return false; });
    Method(
        "HighLightActorByColor", +[](Self&, int) {});
    // What its battle has it do by itself.
    Method("InitAvatarData", Whole<&Self::InitAvatarData>);
    Method("InitActorData", Whole<&Self::InitActorData>);
    Method("CheckActorState", Whole<&Self::CheckActorState>);
    Method("CheckActorDeadState", Whole<&Self::CheckActorDeadState>);
    Method("ActorIsDying", Whole<&Self::ActorIsDying>);
    // PutOn adds a shadow only when the battle has a type; a call from a script skips that test.
    Method("AddShadow", Whole<&Self::AddShadow>);
    Method("StartPerformingSkill", Whole<&TavGamePlay::AttackMotion::Begin>);
    Method("PlaySkillEffect", Whole<&TavGamePlay::ActorShow::Flash>);
    Method("ShowSkillProgress", Whole<&TavGamePlay::ActorShow::ShowProgress>);
    Method("StartAbnormalAction", Whole<&Self::StartAbnormalAction>);
    Method("RotateAttackerBySkill", Whole<&TavGamePlay::AttackMotion::BeginTurn>);
    Method("RotationToTarget", Whole<&TavGamePlay::AttackMotion::TurnToTarget>);
    Method("RotationToDefault", Whole<&Self::RotationToDefault>);
    Method("GetRotateTargetPos", Whole<&Self::GetRotateTargetPos>);
    Method("RefreshPositionLocator", Whole<&Self::RefreshPositionLocator>);
    Method("DoMoveAroundJob", Whole<&TavGamePlay::CircleWalk::Walk>);
    Method("DoSlideAroundJob", Whole<&TavGamePlay::CircleWalk::Slide>);
    // The legs belong to the attack motion, so this one is called on GetAttack() and not on the
    // circling object.
    Method("DoStopAroundJob", Whole<&TavGamePlay::AttackMotion::StopLegs>);
    Method("InStopAroundTarget", Whole<&TavGamePlay::CircleWalk::WaitAfterHalt>);
    Method("NeedSingleEffectCheckSelf", Whole<&TavGamePlay::CircleWalk::TellAreasInTime>);
    Method("InSelfRotation", Whole<&TavGamePlay::AttackMotion::Turn>);
}
