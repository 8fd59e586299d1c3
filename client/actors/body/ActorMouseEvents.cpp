#include "client/actors/body/ActorMouseEvents.h"
#include "client/actors/Actor.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "client/battle/BattleRunner.h"
#include "client/battle/TargetChoice.h"
#include "client/records/SkillEnums.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/core/Describe.h"

namespace TavGamePlay
{

using Client::Services;

void ActorMouseEvents::SetActor(Actor* wearer)
{
    actor = wearer;
}

void ActorMouseEvents::OnMouseDown()
{
    const auto& battle = Services::battle;
    if (!battle || battle->type == BattleTypes::None || battle->GetChoice().isGuided || !actor)
    {
        return;
    }
    if (battle->GetChoice().isOn)
    {
        DoChooseSkillTargetJob();
    }
    else if (battle->IsClientBattle())
    {
        constexpr auto tapped = Client::SkillTriggerCondition::Trigger_By_Click_Actor;
        actor->GetActorSkillManager()->ChecSkillByTriggerCondition(tapped);
        actor->GetBuffManager()->CheckBuffByTriggerCondition(tapped);
    }
    else
    {
        battle->GetRunner()->OnClickActorRequest(actor->ActorId);
    }
}

void ActorMouseEvents::DoChooseSkillTargetJob()
{
    if (actor && actor->CanBeChoosed)
    {
        Services::battle->GetChoice().End(actor.Get());
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::ActorMouseEvents, Engine::Component)
{
    Method("SetActor", &Self::SetActor);
    Method("OnMouseDown", &Self::OnMouseDown);
    Method("DoChooseSkillTargetJob", &Self::DoChooseSkillTargetJob);
}
