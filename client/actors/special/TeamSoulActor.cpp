/*
 * Drives an actor that stands for the whole team and casts skills in its name. Once awakened it
 * moves itself at each step, to the middle of the team or of the boss circle, depending on the
 * battle mode. The first check point battle puts its skills on cooldown or marks them as spent. A
 * cast goes through CastSkill, with targets given by the caller, chosen by the player or found on
 * the spot, and ends in a cooldown or, for an artifact, in the spent set.
 */
#include "client/actors/special/TeamSoulActor.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BossCircle.h"
#include "client/battle/Fighters.h"
#include "client/battle/TargetChoice.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Skill.h"
#include "client/heroes/TeamSoulHero.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/records/SkillItem.h"
#include "client/skills/effects/SkillEffectManager.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/core/Json.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::Services;
using Engine::Vector3;
using TavNotification::Events;

void TeamSoulActor::Birth(Client::BattleSide side, int actorId, std::shared_ptr<Client::Hero> hero,
                          Callback callBack)
{
    Side = side;
    ActorId = actorId;
    Hero = std::move(hero);
    // Only a TeamSoulHero has its attributes refreshed; for another hero, or none, the cast gives
    // null and the step is left out.
    if (auto* soul = dynamic_cast<Client::TeamSoulHero*>(Hero.get()))
    {
        soul->RefreshAttributes();
    }
    InstantiateAvatar(-1, false, std::move(callBack), false);
}

Engine::Node& TeamSoulActor::GetActorPartByIndex(int) const
{
    // Whatever part is asked for, the answer is the actor's own node, since there is no model with
    // parts.
    return GetNode();
}

void TeamSoulActor::Step()
{
    if (isAwakened)
    {
        RefreshSoulPosition();
    }
}

void TeamSoulActor::RefreshSoulPosition()
{
    if (BattlePhase::Of(GetBattle()).mode == BattleModes::BattleMode_B)
    {
        // While the circle has no centre, the soul stays where it is.
        if (const auto& centre = BossCircle::Of(GetBattle()).Centre)
        {
            GetNode().SetPosition(centre->GetPosition());
        }
        return;
    }
    if (BattlePhase::Of(GetBattle()).mode != BattleModes::BattleMode_A)
    {
        return;
    }
    Vector3 sum{0};
    int count = 0;
    for (const auto& hero : Fighters::Of(GetBattle()).players)
    {
        // The dead and those out of formation are left out, so that they do not pull the middle
        // away from the team.
        if (hero && !hero->IsDead() && hero->IsInTeamFormation())
        {
            sum += hero->GetNode().GetPosition();
            ++count;
        }
    }
    // The average of the counted positions: heroes at x 2 and x 6 give 8 / 2 = 4. The lower bound
    // of 1 prevents a division by zero when nobody counts.
    GetNode().SetPosition(sum / static_cast<float>(std::max(count, 1)));
}

void TeamSoulActor::StartCheckPointBattle()
{
    // Later check point battles leave the skills alone, so cooldowns that are running are not
    // started afresh.
    if (!std::exchange(isCheckedBattle, true))
    {
        StartUpSkills();
    }
}

void TeamSoulActor::Spend(int skillId)
{
    spent.insert(skillId);
    TavNotification::NotificationCenter::GetInstance().Announce(
        Events::SKILL_IS_DISABLE, TavNotification::TavEventArgs()
                                      .Set(TavNotification::EventKeys::SkillId, skillId)
                                      .Set(TavNotification::EventKeys::ActorId, ActorId));
}

/// In a crusade an artifact works once, whatever battle it was in.
void TeamSoulActor::StartUpSkills()
{
    // In battles that do not keep their fighters no saved state is read, so the flag is no boolean
    // and the skill takes the cooldown branch.
    const bool isKept = Client::BattleTerms::Of(GetBattle()).KeepsFighters();
    for (const auto& [id, skill] : Hero->Skills)
    {
        const Engine::Json state = isKept ? Client::DataCenterManager::GetInstance().GetUserDataByKey(
                                                Engine::Concat("crusadeData&&artifactInfo&&", id))
                                          : Engine::Json();
        const Engine::Json flag = state["castFlag"];
        if (flag.IsBool() && flag.AsBool())
        {
            Spend(id);
        }
        else
        {
            skill->SetToCDState(true);
        }
    }
}

void TeamSoulActor::CastSkill(Client::Skill& skill, const ActorList* targets)
{
    // A skill without an action has nothing to perform: its buffs are sent at once and the given
    // targets are not used.
    if (skill.Item->SkillAction.empty())
    {
        GetSkillEffectManager()->SendSkillBuff(&skill, this, 0, nullptr, SkillEffectiveTimeTypes::Common);
    }
    else
    {
        const auto* behaviours = GetActorSkillManager()->GetSkillBehaviours(skill.InstanceID);
        // Without a behaviour to perform it the cast ends here, before the skill is spent or put
        // on cooldown.
        if (behaviours == nullptr || !behaviours->front())
        {
            return;
        }
        // Declared outside the condition because targets may point to it until the performer has
        // started.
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
    // An artifact is marked as spent instead of cooling down; HasSpent reports it from then on.
    if (skill.Item->ReleaseType == Client::SkillReleaseTypes::ArtifactSkill)
    {
        Spend(skill.InstanceID);
    }
    else
    {
        skill.SetToCDState(false);
    }
}

void TeamSoulActor::ReleaseSkillToChoosedTarget(Actor& target)
{
    // The list is kept in the actor, so it outlasts this call. If no skill is chosen, the target
    // is still locked but nothing is cast.
    lockedTargets = {Engine::Ref<Actor>(target)};
    if (const auto& skill = TargetChoice::Of(GetBattle()).skill)
    {
        CastSkill(*skill, &lockedTargets);
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::TeamSoulActor, TavGamePlay::Actor) {}
