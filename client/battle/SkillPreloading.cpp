/*
 * Fills the pools with what a skill needs before it is used: its action objects, the effects on
 * their time lines, warheads, summoned models and sounds. Requests run in two stages, since the
 * effects and warheads to fetch are known only when an action object has arrived and its
 * SkillBehaviour can be read. A shared WhenAll gets one entry for each first-stage template
 * request, and that request's callback settles it. MakeSkillBehaviour stands apart: it loads a
 * single performer through AssetLoader and hands it to a callback.
 */
#include "client/battle/SkillPreloading.h"
#include "client/assets/AssetLoader.h"
#include "client/assets/PoolManager.h"
#include "client/battle/BattleManager.h"
#include "client/records/HeroRecords.h"
#include "client/records/LevelRecords.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "engine/core/WhenAll.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"

namespace TavGamePlay
{

using Client::PoolManager;

namespace
{

// An unset template is passed over here, so callers need not test each slot themselves.
void Pool(const Engine::Held<Engine::Template>& source, int count,
          const PoolManager::InstanceCallback& callBack = {})
{
    if (source)
    {
        PoolManager::GetInstance().PreLoadingBattleTemplate(*source, count, callBack);
    }
}

void PreloadTimeLine(const std::vector<SkillTimePoint>& timeLine)
{
    for (const SkillTimePoint& point : timeLine)
    {
        Pool(point.Event.ParticleFXTemplate, 1);
    }
}

void PreloadBulletResource(const Engine::Node& bullet, int count)
{
    if (const auto* behaviour = bullet.Get<AttackBehaviour>())
    {
        for (const AttackEvent& event : behaviour->AttackEventList)
        {
            Pool(event.ParticleFXTemplate, count);
            Pool(event.ExplosionFXTemplate, count);
        }
    }
}

void PreloadBehaviourDependency(const Client::SkillItem& skill, const SkillBehaviour& behaviour,
                                bool hasBullets)
{
    PreloadTimeLine(behaviour.SingTimeLine);
    PreloadTimeLine(behaviour.SkillTimeLine);
    // Copies the count, since a bullet may arrive after this call has returned. Its effects are
    // then pooled in the same number as the bullets, for each attack event.
    const auto loaded = [count = skill.TargetCount](Engine::Node* bullet)
    {
        if (bullet != nullptr)
        {
            PreloadBulletResource(*bullet, count);
        }
    };
    for (const auto& bullet : behaviour.WarHeadTemplates)
    {
        if (hasBullets)
        {
            Pool(bullet, skill.TargetCount, loaded);
        }
    }
    Pool(behaviour.WarningTemplate, skill.TargetCount);
}

/// Only a skill's first action lets warheads go.
void PreloadSkillBehaviours(const std::shared_ptr<const Client::SkillItem>& skill,
                            const PreloadTemplateData& data, Engine::WhenAll& all)
{
    for (size_t i = 0; i < skill->SkillAction.size(); ++i)
    {
        // The entry is added while the closure is built, before the request goes out. It is
        // settled on both paths: a missing node, or one without a SkillBehaviour, must not keep
        // the group waiting. The effects requested just before that add no entries of their own.
        const auto loaded = [skill, isFirst = i == 0, arrived = all.Add()](Engine::Node* node)
        {
            if (const auto* behaviour = node != nullptr ? node->Get<SkillBehaviour>() : nullptr)
            {
                PreloadBehaviourDependency(*skill, *behaviour, isFirst);
            }
            arrived();
        };
        PoolManager::GetInstance().PreLoadingBattleTemplate(skill->SkillAction[i], data.Count, loaded,
                                                            data.UnloadMode);
    }
}

void PreloadSkillResources(const Client::SkillItem& skill, const PreloadTemplateData& data,
                           Engine::WhenAll& all)
{
    PoolManager& pool = PoolManager::GetInstance();
    auto& records = Client::StaticConfigManager::GetInstance();
    for (const std::string& path : skill.ResourcesURL)
    {
        pool.PreLoadingBattleTemplate(path, data.Count, Count(all), data.UnloadMode);
    }
    for (const auto& [monster, count] : skill.SummonInfo)
    {
        const auto hero = records.GetHeroItemByItemID(records.GetMapEnemyItemByItemID(monster)->AvatarId);
        // The model is reached from the map enemy through his avatar's hero to that hero's
        // character. The pool gets as many as the skill summons, not data.Count.
        pool.PreLoadingBattleTemplate(hero->CharacterItem->ModelURL, count, Count(all), data.UnloadMode);
    }
    for (const int id : skill.AudioIds)
    {
        pool.PreLoadBattleAudio(id);
    }
}

} // namespace

std::function<void(Engine::Node*)> Count(Engine::WhenAll& all)
{
    // The entry is made when Count is called, not when the node comes, so the group already waits
    // before the request starts.
    return [arrived = all.Add()](Engine::Node*) { arrived(); };
}

void PreloadSkill(const std::shared_ptr<const Client::SkillItem>& skill, const PreloadTemplateData& data,
                  Engine::WhenAll& all)
{
    PreloadSkillBehaviours(skill, data, all);
    PreloadSkillResources(*skill, data, all);
}

void MakeSkillBehaviour(const std::string& path, std::function<void(SkillBehaviour*)> callBack)
{
    const auto loaded = [callBack = std::move(callBack)](const std::shared_ptr<Engine::Asset>& asset)
    {
        const auto source = std::dynamic_pointer_cast<Engine::Template>(asset);
        // A failed load and a template without the component both end as null, and the callback is
        // told either way.
        auto* const behaviour = source ? source->Instantiate().Get<SkillBehaviour>() : nullptr;
        if (behaviour != nullptr)
        {
            PreloadTimeLine(behaviour->SingTimeLine);
            PreloadTimeLine(behaviour->SkillTimeLine);
        }
        if (callBack)
        {
            callBack(behaviour);
        }
    };
    Client::AssetLoader::LoadAssetAsync(path, loaded);
}

} // namespace TavGamePlay
