/*
 * Keeps a fighter's skills in tables by release type, along with the pooled objects that perform
 * them. InitActorSkills empties everything, fills the tables from the hero and starts the loads;
 * performers may arrive later, and loadRequest tells whether they are still wanted.
 * ChangeActorSkill swaps a skill for a substitute or back. In battle CheckTriggerSkill hands a
 * skill to the actor's states, while ActivateBuffSkills releases buff skills directly. Aura values
 * gather in auras and reach the teams through EnableAuraSkills, which keeps a copy so that
 * DisableAuraSkills takes off the same amounts.
 */
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/actors/mind/FindAttackTargetsAI.h"
#include "client/actors/mind/TriggerSkillAI.h"
#include "client/assets/PoolManager.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/FightTemplates.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/playerdata/BattleAttributeManager.h"
#include "client/records/Record.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/effects/SkillEffectManager.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/core/WhenAll.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

using Client::PoolManager;
using Client::Services;
using Client::Skill;
using Client::SkillReleaseTypes;
using Client::SkillTriggerCondition;
using TavNotification::Events;
namespace EventKeys = TavNotification::EventKeys;

namespace
{

// Seconds between two regular checks. With frames of 0.04 s the sums are 0.04, 0.08 and 0.12, so
// the third frame does the check, and the count starts again from 0, not from 0.02.
constexpr float BuffSkillInterval = 0.1f;

/// In the place of the old one, where there is one.
void Replace(ActorSkillManager::Skills& table, int oldId, const std::shared_ptr<Skill>& skill)
{
    // The entry keeps its position but takes the new skill's id as its key, so it is no longer
    // found under oldId. Without an old entry the skill is appended, unless its id is there
    // already.
    const auto found =
        std::find_if(table.begin(), table.end(), [oldId](const auto& one) { return one.first == oldId; });
    if (found != table.end())
    {
        *found = {skill->InstanceID, skill};
    }
    else if (ActorSkillManager::Find(table, skill->InstanceID) == nullptr)
    {
        table.emplace_back(skill->InstanceID, skill);
    }
}

/// Equals keep their order.
void SortByPriority(ActorSkillManager::Skills& table)
{
    std::ranges::stable_sort(table, std::ranges::greater(),
                             [](const auto& one) { return one.second->Item->Priority; });
}

} // namespace

void ActorSkillManager::OnCreated()
{
    actor = Get<Actor>();
}

void ActorSkillManager::OnEnabled()
{
    TavNotification::NotificationCenter::GetInstance().AddWhileOn<&ActorSkillManager::OnSkillTriggered>(
        Events::Skill_TRIGGERED_BY_CONDITION, *this);
}

Skill* ActorSkillManager::Find(const Skills& table, int id)
{
    const auto* skill = Client::FindKey(table, id);
    return skill != nullptr ? skill->get() : nullptr;
}

const ActorSkillManager::Behaviours* ActorSkillManager::GetSkillBehaviours(int skillId) const
{
    // The pointer leads into the behaviours vector. It is good until a load adds an entry or
    // StoreSkillBehavioursToPool empties the vector, so it must not be held across either.
    return Client::FindKey(behaviours, skillId);
}

ActorSkillManager::Skills* ActorSkillManager::GetTable(SkillReleaseTypes type)
{
    // A type without a case of its own goes to skills. The job skill has its own member and auras
    // go to the effect manager, hence null for them.
    switch (type)
    {
    case SkillReleaseTypes::BuffSkill:
        return &buffSkills;
    case SkillReleaseTypes::None:
    case SkillReleaseTypes::JobSkill:
    case SkillReleaseTypes::AuraSkill:
        return nullptr;
    default:
        return &skills;
    }
}

void ActorSkillManager::InitActorSkills(Done callBack)
{
    StoreSkillBehavioursToPool();
    DisableAuraSkills();
    auras = {};
    actionIndex = 0;
    skills.clear();
    buffSkills.clear();
    allSkills.clear();
    jobSkill = nullptr;
    // Loads still on their way carry the old number, so what they bring goes back to the pool
    // instead of to the new skills.
    ++loadRequest;
    // Also when it is overtaken: somebody counts the births.
    Engine::WhenAll all(callBack ? std::move(callBack) : [] {});
    for (const int id : actor->Hero->UsingSkills)
    {
        const std::shared_ptr<Skill> skill = actor->Hero->GetSkillByItemId(id);
        if (!skill)
        {
            continue;
        }
        skill->InitSkillData(actor->ActorId);
        if (skill->Item->ReleaseType == SkillReleaseTypes::AuraSkill)
        {
            actor->GetSkillEffectManager()->InsertAuraSkill(*skill, true);
        }
        else
        {
            allSkills.emplace_back(id, skill);
        }
        if (skill->Item->ReleaseType == SkillReleaseTypes::JobSkill)
        {
            jobSkill = skill;
        }
        else if (Skills* table = GetTable(skill->Item->ReleaseType))
        {
            table->emplace_back(id, skill);
        }
        LoadBehaviours(*skill, all.Add());
    }
    SortByPriority(skills);
}

void ActorSkillManager::LoadBehaviours(const Skill& skill, const Done& ready)
{
    const auto& paths = skill.Item->SkillAction;
    if (actor->IsDead() || paths.empty())
    {
        ready();
        return;
    }
    // One empty slot for each action, shared by the callbacks below: whatever the order in which
    // the nodes come, each goes to the slot of its own path.
    const auto loaded = std::make_shared<Behaviours>(paths.size());
    const auto isWanted = [self = Engine::Ref(this), request = loadRequest]
    { return self && self->loadRequest == request; };
    const auto keep = [=, this, id = skill.InstanceID]
    {
        const bool isComplete = std::all_of(loaded->begin(), loaded->end(),
                                            [](const auto& one) { return static_cast<bool>(one); });
        // isWanted comes first because it also checks that this object still exists, which
        // GetSkillBehaviours needs. A set is kept whole or not at all: if one of three performers
        // is missing, the other two go to the pool.
        if (isWanted() && isComplete && GetSkillBehaviours(id) == nullptr)
        {
            behaviours.emplace_back(id, *loaded);
        }
        else
        {
            Store(*loaded);
        }
        ready();
    };
    Engine::WhenAll all(keep);
    for (size_t i = 0; i < paths.size(); ++i)
    {
        const auto arrived =
            [=, this, id = skill.InstanceID, path = paths[i], hasCome = all.Add()](Engine::Node* made)
        {
            auto* behaviour = made != nullptr ? made->Get<SkillBehaviour>() : nullptr;
            if (behaviour == nullptr)
            {
                Engine::Log::Error(Engine::Concat("Nothing performs skill ", id, ": ", path));
            }
            // A performer that gets past this test belongs to a wanted load, which is why the next
            // branch may use actor. hasCome is called whichever branch is taken, or the set would
            // stay unfinished and ready would not be called.
            if (made != nullptr && (!isWanted() || behaviour == nullptr))
            {
                PoolManager::GetInstance().Store(made);
            }
            else if (behaviour != nullptr)
            {
                behaviour->InitAttackerData(*actor);
                (*loaded)[i] = behaviour;
            }
            hasCome();
        };
        TakeForFight(actor->GetBattle(), arrived, paths[i]);
    }
}

void ActorSkillManager::Store(const Behaviours& performers)
{
    for (const auto& behaviour : performers)
    {
        if (behaviour)
        {
            behaviour->Reset();
            PoolManager::GetInstance().Store(&behaviour->GetNode());
        }
    }
}

void ActorSkillManager::StoreSkillBehavioursToPool()
{
    // The member is emptied before the first performer is reset, so nothing that the reset sets
    // off can find a performer that is on its way to the pool.
    for (const auto& [id, performers] : std::exchange(behaviours, {}))
    {
        Store(performers);
    }
}

void ActorSkillManager::ChangeActorAavatar()
{
    for (const auto& [id, performers] : behaviours)
    {
        for (const auto& behaviour : performers)
        {
            if (behaviour)
            {
                behaviour->InitAttackerData(*actor);
            }
        }
    }
}

int ActorSkillManager::GetJobSkillBehaviourIndex()
{
    if (!jobSkill || jobSkill->Item->ActionList.empty())
    {
        return -1;
    }
    const auto& actions = jobSkill->Item->ActionList;
    // The index is checked before use, not after the increment, because ChangeActorSkill may have
    // put in a job skill with a shorter list: index 3 in a list of two starts again at 0. Entries
    // count from 1, so a list of 2, 1 gives 1, then 0, then 1 again.
    actionIndex = actionIndex < actions.size() ? actionIndex : 0;
    return actions[actionIndex++] - 1;
}

std::shared_ptr<Skill> ActorSkillManager::CreateSkill(int id)
{
    // A substitute is made once for each id and stays here, also through InitActorSkills, so a
    // skill that is changed repeatedly gets the same object.
    if (const auto* made = Client::FindKey(substitutes, id))
    {
        return *made;
    }
    auto& records = Client::StaticConfigManager::GetInstance();
    if (!records.Find(&Client::StaticConfigManager::GetSkillItemByItemID, id))
    {
        return nullptr;
    }
    substitutes.emplace_back(id, Client::InstanceDataObject::Make<Skill>(id));
    return substitutes.back().second;
}

void ActorSkillManager::ChangeActorSkill(int oldId, int newId, bool isRetainCd, bool isBack,
                                         const Done& callBack)
{
    Client::Hero& hero = *actor->Hero;
    // The sources swap with the direction: on the way out the old skill is the hero's and the new
    // one a substitute, on the way back the old one is the substitute.
    const std::shared_ptr<Skill> oldSkill = isBack ? CreateSkill(oldId) : hero.GetUsingSkillByItemId(oldId);
    const std::shared_ptr<Skill> newSkill = isBack ? hero.GetReplacedSkill(newId, oldId) : CreateSkill(newId);
    if (!oldSkill || !newSkill)
    {
        return;
    }
    if (!isBack)
    {
        newSkill->Owner = &hero;
        newSkill->Level = oldSkill->Level;
        newSkill->InitSkillData(actor->ActorId);
    }
    oldSkill->DisableSkillTimer();
    actor->Tell(News::SkillChanged{oldId, *newSkill});
    if (!actor->IsDead())
    {
        newSkill->ResetCDTimer();
        newSkill->SetToCDState(!isRetainCd);
        if (isRetainCd)
        {
            newSkill->ResetCDTimer();
            newSkill->SetReleaseCount(oldSkill->ReleaseCount);
            if (!newSkill->IsReady || newSkill->ReleaseCount < newSkill->Item->ReleaseCount)
            {
                // Carries over how far the old skill had come: with a new cool-down of 10 s and 4
                // s left on the old one, the argument is 10 - 4 = 6.
                newSkill->ChangeSkillLeftCD(newSkill->CurrentCD - oldSkill->LeftCD);
            }
        }
    }
    const SkillReleaseTypes type = newSkill->Item->ReleaseType;
    if (type == SkillReleaseTypes::JobSkill)
    {
        jobSkill = newSkill;
    }
    else if (type == SkillReleaseTypes::AuraSkill)
    {
        // The auras have to be off while their sources change. EnableAuraSkills does nothing as
        // long as givenAuras is set, so without this step the teams would keep the old values.
        const bool areOn = givenAuras.has_value();
        DisableAuraSkills();
        actor->GetSkillEffectManager()->InsertAuraSkill(*oldSkill, false);
        actor->GetSkillEffectManager()->InsertAuraSkill(*newSkill, true);
        if (areOn)
        {
            EnableAuraSkills();
        }
    }
    else if (Skills* table = GetTable(type))
    {
        Replace(*table, oldId, newSkill);
        SortByPriority(skills);
    }
    Replace(allSkills, oldId, newSkill);
    const Done done = callBack ? callBack : [] {};
    // Performers stay under their own skill's id after a change, so a change back can find them
    // and skip the load.
    if (GetSkillBehaviours(newSkill->InstanceID) != nullptr)
    {
        done();
    }
    else
    {
        LoadBehaviours(*newSkill, done);
    }
}

void ActorSkillManager::StartUpSkills()
{
    for (const Skills& table : {skills, buffSkills}) // copies: a ready one may change them
    {
        for (const auto& [id, skill] : table)
        {
            skill->SetToCDState(true);
        }
    }
}

void ActorSkillManager::AddAuraAttribute(Client::BattleSide team, int attribute, float value)
{
    auto& values = team == Client::BattleSide::Player ? auras.player : auras.enemy;
    if (attribute >= 0 && static_cast<size_t>(attribute) < values.size())
    {
        values[static_cast<size_t>(attribute)] += value;
    }
}

void ActorSkillManager::EnableAuraSkills()
{
    if (!givenAuras)
    {
        givenAuras = auras;
        GiveAuras(auras, 1);
    }
}

void ActorSkillManager::DisableAuraSkills()
{
    if (givenAuras)
    {
        // Takes off the copy, not auras, which may have grown since: if 5 was given and
        // AddAuraAttribute then made it 8, 5 comes off. Subtracting 8 would leave the team 3
        // short.
        GiveAuras(*givenAuras, -1);
        givenAuras.reset();
    }
}

void ActorSkillManager::GiveAuras(const Auras& given, float sign)
{
    auto& teams = Client::BattleAttributeManager::GetInstance();
    for (size_t i = 0; i < given.player.size(); ++i)
    {
        teams.PlayerTeamAttributes[i] += given.player[i] * sign;
        teams.EnemyTeamAttributes[i] += given.enemy[i] * sign;
    }
}

bool ActorSkillManager::CheckTriggerSkill()
{
    Skill* skill = actor->GetBuffManager()->CanNotCast() ? nullptr : TriggerSkillAI::GetTriggerSkill(*actor);
    if (skill == nullptr)
    {
        return false;
    }
    actor->CurrentSkill = skill;
    if (actor->GetState() == Actor::States::InCheckPointBattle)
    {
        SkillCastCount = 1;
        actor->TurnOnBattleState(Actor::InCheckPointBattleState::FindTarget);
    }
    return true;
}

void ActorSkillManager::ChecSkillByTriggerCondition(SkillTriggerCondition condition)
{
    TavNotification::NotificationCenter::GetInstance().Announce(
        Events::Skill_TRIGGERED_BY_CONDITION, TavNotification::TavEventArgs()
                                                  .Set(EventKeys::ActorId, actor->ActorId)
                                                  .Set(EventKeys::TriggerCondition, condition));
}

void ActorSkillManager::OnSkillTriggered(Engine::Object*, TavNotification::TavEventArgs* arguments)
{
    constexpr auto beforeDeath = SkillTriggerCondition::Trigger_By_Before_MySelfDead;
    // The announcement goes to the managers of other fighters as well, so the id picks out the one
    // it is about.
    if (arguments->Data.Get(EventKeys::TriggerCondition) == beforeDeath &&
        arguments->Data.Get(EventKeys::ActorId) == actor->ActorId)
    {
        ActivateBuffSkills(beforeDeath);
    }
}

void ActorSkillManager::ActivateBuffSkills(SkillTriggerCondition condition)
{
    buffSkillTime += Engine::Time::Delta();
    // A named condition passes at any time, and it too restarts the interval of the regular check.
    if (condition == SkillTriggerCondition::None && buffSkillTime < BuffSkillInterval)
    {
        return;
    }
    buffSkillTime = 0;
    std::vector<Skill*> found;
    TriggerSkillAI::GetTriggerBuffSkills(found, *actor, condition);
    for (Skill* skill : found)
    {
        // Comes before the release, so it applies even when ReleaseBuffSkill returns early because
        // the performers are not loaded.
        skill->SetToCDState(false);
        ReleaseBuffSkill(*skill);
    }
}

void ActorSkillManager::ReleaseBuffSkill(Skill& skill, const ActorList* targets)
{
    if (skill.Item->SkillAction.empty())
    {
        actor->GetSkillEffectManager()->SendSkillBuff(&skill, actor, 0, nullptr,
                                                      SkillEffectiveTimeTypes::Common);
        return;
    }
    const Behaviours* performers = GetSkillBehaviours(skill.InstanceID);
    if (performers == nullptr || !performers->front())
    {
        return;
    }
    ScratchActors found;
    if (targets == nullptr)
    {
        actor->GetFindAttackTargetsAI()->FindAttackTargets(*found, *skill.Item, skill.TargetCount);
        targets = &*found;
    }
    // A reference of its own rather than the pointer into behaviours: that table may change while
    // the skill starts, and the performer may be gone by the time it is tested again below.
    const Engine::Ref<SkillBehaviour> performer = performers->front();
    performer->StartPerforming(skill, *targets);
    skill.SendStartSkillEffect(*targets);
    if (performer)
    {
        performer->StartSkillAttack();
    }
}

void ActorSkillManager::RefreshBossSkillTimer(const Skill* skill)
{
    // With a skill, its CurrentCD is told; without one, each entry of skills is told with its
    // SkillInitCD, as at the start of a battle.
    if (skill != nullptr)
    {
        actor->Tell(News::SkillAwaited{*skill, skill->CurrentCD});
        return;
    }
    for (const auto& [id, one] : skills)
    {
        (void)id;
        actor->Tell(News::SkillAwaited{*one, one->SkillInitCD});
    }
}

} // namespace TavGamePlay

DESCRIBE(TavGamePlay::ActorSkillManager, Engine::Component)
{
    Field("SkillCastCount", &Self::SkillCastCount);
    Property("JobSkill", &Self::GetJobSkill);
    Property("Skills", &Self::GetSkills);
    Property("BuffSkills", &Self::GetBuffSkills);
    Property("AllSkills", &Self::GetAllSkills);
    Method("StartUpSkills", &Self::StartUpSkills);
    Method("EnableAuraSkills", &Self::EnableAuraSkills);
    Method("DisableAuraSkills", &Self::DisableAuraSkills);
}
