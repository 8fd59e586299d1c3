/*
 * Sets up a small battle in the sample world, puts fighters into it and records how their health
 * changes after a skill is cast. Add comes first, then Cast, which heals everybody and starts the
 * record anew, then Fight, which steps the world and notes the differences in health. The lists of
 * fighters and of their health run in parallel: index i means the same fighter in both.
 */
#include "tests/support/Battlefield.h"
#include "client/actors/mind/ClientActor.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/PoolManager.h"
#include "client/base/Services.h"
#include "client/base/UpdateSimulator.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/heroes/EnemyHero.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Template.h"
#include "tests/support/Tables.h"

namespace Testing
{

using namespace Engine;
using Client::PoolManager;
using Client::Services;

Battlefield::Battlefield(const std::string& additions)
{
    failsForErrors = true;
    ExpectErrors({"the template of Summon_"}); // creatures are born in levels
    OpenSample(additions);
    LoadSampleTables(additions);
    Node::Create("pools").Add<PoolManager>();
    Node::Create("updates").Add<Client::UpdateSimulator>();
    battle = &Node::Create("battle").Add<TavGamePlay::BattleManager>();
    clientBattle = &Node::Create("client battle").Add<TavGamePlay::ClientBattleManager>();
    clientBattle->SetEnabled(false); // nobody wins or loses
    Services::clientBattleManager = clientBattle;
    battle->type = TavGamePlay::BattleTypes::PVE;
    battle->module = TavGamePlay::BattleModules::PVE_Normal;
    battle->phase.mode = TavGamePlay::BattleModes::BattleMode_A;
    battle->phase.Enter(TavGamePlay::BattleStates::CheckPointBattle);
    // One unit thick and centred half a unit below zero, so its top lies at height 0 and a fighter
    // placed at y = 0 stands on it.
    auto& floor = Node::Create("floor").Add<BoxCollider>();
    floor.size = {100, 1, 100};
    floor.center = {0, -0.5f, 0};
    floor.isStatic = true;
    Physics::SetStepping(true);
    Step();
}

Battlefield::~Battlefield()
{
    // Skills are let go while the nodes still exist; as members they would otherwise outlive the
    // world, being destroyed only after this body.
    skills.clear();
    world.reset();
}

Battlefield::Actor& Battlefield::Add(int monsterId, Side side, Vector3 place)
{
    const auto base = Client::AssetLoader::LoadAsset<Template>("TavPrefabs/Avatar/HeroBase.prefab");
    Node& node = base->Instantiate(place, {1, 0, 0, 0});
    node.SetTag(side == Side::Player ? "Player" : "Enemy");
    auto hero = Client::InstanceDataObject::Make<Client::EnemyHero>(monsterId);
    hero->InitHeroInfo(side);
    auto& actor = *node.Get<Actor>();
    bool isBorn = false;
    // Ids follow the order of adding: the first fighter gets 1, the second 2. The callback may
    // come in a later frame, hence the loop below.
    actor.Birth(side, static_cast<int>(fighters.size()) + 1, std::move(hero), false,
                [&](auto*) { isBorn = true; });
    for (int i = 0; i < 500 && !isBorn; ++i)
    {
        Step();
    }
    // Notes the failure and goes on, since an ASSERT needs a function that returns void.
    EXPECT_TRUE(isBorn) << monsterId;
    actor.IsMyActor = side == Side::Player;
    actor.SetActorState(Actor::States::StandBy);
    if (side == Side::Player)
    {
        battle->fighters.players.emplace_back(actor);
    }
    battle->fighters.all.emplace_back(actor.ActorId, actor);
    battle->fighters.Join(actor);
    fighters.push_back(&actor);
    health.push_back(actor.Hero->GetHP());
    Step(50); // the animation of its birth
    return actor;
}

Client::Skill& Battlefield::Cast(Actor& caster, int skillId, const std::vector<Actor*>& targets)
{
    const auto skill = caster.Hero->InstantiateSkill(skillId, 1);
    // Keeps the skill alive for the returned reference and for the plain pointer that the caster
    // gets below.
    skills.push_back(skill);
    skill->InitSkillData(caster.ActorId);
    Engine::Ref<TavGamePlay::SkillBehaviour> behaviour;
    const auto arrived = [&behaviour](Node* made)
    { behaviour = made != nullptr ? made->Get<TavGamePlay::SkillBehaviour>() : nullptr; };
    PoolManager::GetInstance().InstantiateTemplate(arrived, skill->Item->SkillAction.at(0), Vector3(0),
                                                   {1, 0, 0, 0});
    for (int i = 0; i < 500 && !behaviour; ++i)
    {
        Step();
    }
    if (!behaviour)
    {
        throw std::runtime_error("nothing performs " + skill->Item->SkillAction[0]);
    }
    caster.CurrentSkill = skill.get();
    caster.CurrentSkillBehaviour = behaviour;
    caster.SetLockedTargets(TavGamePlay::ActorList(targets.begin(), targets.end()));
    // The baseline is taken after the wait for the template, so what happened in those steps is
    // not counted as an effect of the skill.
    for (size_t i = 0; i < fighters.size(); ++i)
    {
        fighters[i]->Hero->SetHeroHP();
        health[i] = fighters[i]->Hero->GetHP();
    }
    changes.clear();
    castFrame = Time::GetFrame();
    behaviour->InitAttackerData(caster);
    behaviour->StartPerforming(*skill, caster.GetLockedTargets());
    return *skill;
}

void Battlefield::Fight(float seconds)
{
    // Rounded, because 0.02 has no exact float and a quotient just under a whole number would lose
    // a step: 0.3 seconds give 15 steps.
    for (int left = static_cast<int>(std::lround(seconds / 0.02f)); left > 0; --left)
    {
        Step();
        NoteChanges();
    }
}

void Battlefield::NoteChanges()
{
    for (size_t i = 0; i < fighters.size(); ++i)
    {
        const float hp = fighters[i]->Hero->GetHP();
        if (hp != health[i])
        {
            // Health falling from 1000 to 940 seven frames after the cast is kept as 140, the id
            // and -60. Two hits in one step merge into one entry, and damage fully healed within
            // the same step leaves none.
            changes.push_back({(Time::GetFrame() - castFrame) * 20, fighters[i]->ActorId, hp - health[i]});
            health[i] = hp;
        }
    }
}

std::vector<int> Battlefield::GetHitTimes(const Actor& target) const
{
    std::vector<int> times;
    for (const Change& change : changes)
    {
        if (change.actorId == target.ActorId && change.hp < 0)
        {
            times.push_back(change.time);
        }
    }
    return times;
}

} // namespace Testing
