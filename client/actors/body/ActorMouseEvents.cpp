/*
 * Turns a tap on a model into one of three things for its wearer: he is picked as a skill's
 * target, his own tap-triggered skills and buffs are checked, or the battle's runner gets a
 * request with his id. Which one depends on the running target choice first and on the kind of
 * battle second.
 */
#include "client/actors/body/ActorMouseEvents.h"
#include "client/actors/Actor.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/battle/BattleRunner.h"
#include "client/battle/TargetChoice.h"
#include "client/heroes/BattleTerms.h"
#include "client/records/SkillEnums.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/core/Describe.h"

namespace TavGamePlay
{

void ActorMouseEvents::SetActor(Actor* wearer)
{
    actor = wearer;
}

void ActorMouseEvents::OnMouseDown()
{
    if (!actor)
    {
        return;
    }
    const Battle& battle = actor->GetBattle();
    const auto& terms = Client::BattleTerms::Of(battle);
    const TargetChoice& choice = TargetChoice::Of(battle);
    if (terms.type == BattleTypes::None || choice.isGuided)
    {
        return;
    }
    // Asked before the kind of battle, so that a tap meant to pick a target never sets off the
    // tapped fighter's own skills as well.
    if (choice.isOn)
    {
        DoChooseSkillTargetJob();
    }
    else if (terms.IsClientBattle())
    {
        constexpr auto tapped = Client::SkillTriggerCondition::Trigger_By_Click_Actor;
        actor->GetActorSkillManager()->ChecSkillByTriggerCondition(tapped);
        actor->GetBuffManager()->CheckBuffByTriggerCondition(tapped);
    }
    else
    {
        BattleRunner::Of(battle)->OnClickActorRequest(actor->ActorId);
    }
}

void ActorMouseEvents::DoChooseSkillTargetJob()
{
    TargetChoice::Tap(actor.Get());
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::ActorMouseEvents, Engine::Component)
{
    Method("SetActor", &Self::SetActor);
    Method("OnMouseDown", &Self::OnMouseDown);
    Method("DoChooseSkillTargetJob", &Self::DoChooseSkillTargetJob);
}
