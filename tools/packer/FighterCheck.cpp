#include "client/actors/body/ActorFramesEvents.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "tools/packer/LevelCheck.h"

namespace Tools
{

using namespace Engine;

namespace
{

bool HasTrigger(const Animator& animator, const std::string& name)
{
    return std::ranges::any_of(
        animator.GetController()->GetParameters(), [&name](const auto& one)
        { return one.name == name && one.type == AnimatorController::ParameterType::Trigger; });
}

void CheckSkill(const TavGamePlay::SkillBehaviour& skill, const Node& model, const std::string& place)
{
    const auto* const animator = model.Get<Animator>();
    for (const auto* timeline : {&skill.SingTimeLine, &skill.SkillTimeLine})
    {
        for (const auto& [time, event] : *timeline)
        {
            const std::string& part = event.ParticleFXSelfRefTransName;
            if (!part.empty() && model.FindChild(part) == nullptr)
            {
                Log::Error(Concat(place, model.GetName(), " has no ", part));
            }
            for (const std::string& trigger : {event.AniTriggerName, event.ContinueAniTriggerName})
            {
                if (!trigger.empty() && !HasTrigger(*animator, trigger))
                {
                    Log::Error(
                        Concat(place, animator->GetController()->GetName(), " has no trigger ", trigger));
                }
            }
        }
    }
}

} // namespace

void CheckFighters(const TableRows& tables, const FindModel& find)
{
    std::map<std::string, Json> skills;
    const auto all = tables.find("skill_base");
    for (const Json& row : all != tables.end() ? all->second.Items() : std::vector<Json>())
    {
        skills.emplace(row["id"].ToText(), row);
    }
    const auto fighters = tables.find("hero_character");
    for (const Json& row : fighters != tables.end() ? fighters->second.Items() : std::vector<Json>())
    {
        const std::string place = Concat("tables/hero_character.json: row ", row["id"].ToText(), ", ");
        const Node* const model = find(row["modelURL"].ToText());
        const auto* const animator = model != nullptr ? model->Get<Animator>() : nullptr;
        if (model != nullptr && (animator == nullptr || !animator->HasController() ||
                                 model->Get<TavGamePlay::ActorFramesEvents>() == nullptr))
        {
            Log::Error(Concat(place, "modelURL: ", model->GetName(),
                              " needs an Engine.Animator with a controller and a "
                              "TavGamePlay.ActorFramesEvents, or he never hits"));
            continue;
        }
        for (const Json& id : model != nullptr ? row["skills"].Items() : std::vector<Json>())
        {
            const auto skill = skills.find(id.ToText());
            for (const Json& path :
                 skill != skills.end() ? skill->second["skillAction"].Items() : std::vector<Json>())
            {
                const Node* const performed = find(path.ToText());
                const auto* const behaviour =
                    performed != nullptr ? performed->Get<TavGamePlay::SkillBehaviour>() : nullptr;
                if (behaviour != nullptr)
                {
                    CheckSkill(*behaviour, *model,
                               Concat(place, "skill ", id.ToText(), ", ", path.ToText(), ": "));
                }
                else if (performed != nullptr)
                {
                    Log::Error(Concat("tables/skill_base.json: row ", id.ToText(), ", skillAction: ",
                                      path.ToText(), " has no component that performs a skill"));
                }
            }
        }
    }
}

} // namespace Tools
