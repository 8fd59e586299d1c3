/*
 * Carries the calls of a model's animation clips to the fighter last given to SetActor. Attack and
 * run events end in his AttackMotion, birth, death and introduction events in the fighter himself,
 * and enabling or disabling the model's node adds or removes his shadow. Each of these asks
 * GetFighter first and does nothing when it answers null, so a model without a wearer, or one
 * shown outside a battle, can play the same clips. Sounds alone skip that question.
 */
#include "client/actors/body/ActorFramesEvents.h"
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/actors/body/AttackMotion.h"
#include "client/battle/BattlePhase.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/services/Audio.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

void ActorFramesEvents::SetActor(Actor* wearer)
{
    actor = wearer;
}

Actor* ActorFramesEvents::GetFighter() const
{
    // The wearer is tested first because the battle is asked of him.
    const bool isFighter = actor && Client::BattleTerms::Of(actor->GetBattle()).type != BattleTypes::None;
    return isFighter ? actor.Get() : nullptr;
}

void ActorFramesEvents::OnAttackAnimationEvent()
{
    if (Actor* fighter = GetFighter())
    {
        fighter->GetAttack().Strike();
    }
}

void ActorFramesEvents::OnMultiAttackAnimationEvent()
{
    if (Actor* fighter = GetFighter())
    {
        fighter->GetAttack().StrikeAgain();
    }
}

void ActorFramesEvents::OnActorBirth()
{
    if (Actor* fighter = GetFighter())
    {
        fighter->OnActorBirth();
    }
}

void ActorFramesEvents::OnActorDead()
{
    if (Actor* fighter = GetFighter())
    {
        fighter->OnActorDead();
    }
}

void ActorFramesEvents::OnActorHitRunStart()
{
    if (Actor* fighter = GetFighter())
    {
        fighter->GetAttack().BeginRun();
    }
}

void ActorFramesEvents::OnActorHitRunEnd()
{
    if (Actor* fighter = GetFighter())
    {
        fighter->GetAttack().EndRun();
    }
}

void ActorFramesEvents::OnActorActionAudio(int id)
{
    // No fighter is needed, so clips are heard outside battles too.
    Client::Audio::PlayEffect(id);
}

void ActorFramesEvents::OnActorIntroduceStart()
{
    if (Actor* fighter = GetFighter())
    {
        fighter->EndIntroduction();
    }
}

void ActorFramesEvents::OnActorIntroduceEnd()
{
    const Actor* const fighter = GetFighter();
    // A battle of a proper type may still have no phase; then no introduction is reported.
    if (fighter != nullptr && BattlePhase::Of(fighter->GetBattle()).GetState() != BattleStates::None)
    {
        StartRoutine(WaitForShowIntroducePanel());
    }
}

Engine::Routine ActorFramesEvents::WaitForShowIntroducePanel()
{
    co_await Engine::WaitSeconds(0.5);
    // The fighter is asked for again and not kept over the half second, in which the model may
    // have got another wearer or none.
    if (Actor* fighter = GetFighter())
    {
        fighter->Tell(News::Introduced{});
    }
}

/// Who has waited out of sight joins. One from the pool still knows who wore it last.
void ActorFramesEvents::OnEnabled()
{
    Actor* fighter = GetFighter();
    // Without the comparison, a pooled model switched on for someone else would add a shadow to
    // its last wearer.
    if (fighter != nullptr && fighter->Avatar == &GetNode())
    {
        fighter->AddShadow();
    }
}

/// The model goes back to its pool.
void ActorFramesEvents::OnDisabled()
{
    if (Actor* fighter = GetFighter())
    {
        fighter->RemoveShadow();
    }
}

} // namespace TavGamePlay

// Calls by name go by these strings, so a method that is renamed has to keep its string here or
// its clips lose it.
DESCRIBE(TavGamePlay::ActorFramesEvents, Engine::Component)
{
    Method("SetActor", &Self::SetActor);
    Method("OnAttackAnimationEvent", &Self::OnAttackAnimationEvent);
    Method("OnMultiAttackAnimationEvent", &Self::OnMultiAttackAnimationEvent);
    Method("OnActorBirth", &Self::OnActorBirth);
    Method("OnActorDead", &Self::OnActorDead);
    Method("OnActorHitRunStart", &Self::OnActorHitRunStart);
    Method("OnActorHitRunEnd", &Self::OnActorHitRunEnd);
    Method("OnActorActionAudio", &Self::OnActorActionAudio);
    Method("OnActorIntroduceStart", &Self::OnActorIntroduceStart);
    Method("OnActorIntroduceEnd", &Self::OnActorIntroduceEnd);
}
