/*
 * Follows fighters and stories from their table rows into the templates these name, and logs what
 * would keep a fighter from arriving, hitting or dying, or a story step from finding its people.
 * CheckFighters starts with CheckDeaths, which needs the tables alone, then goes from a character
 * to his model, his skills and the templates that perform them, where CheckSkill compares names in
 * the skill with the parts and triggers of the model. CheckStories does the like for the steps of
 * a story. Templates come from the caller's find; where it gives null, the checks that need the
 * template are passed over without a message.
 */
#include "client/actors/body/ActorFramesEvents.h"
#include "client/base/Numbers.h"
#include "client/records/BuffEnums.h"
#include "client/records/HeroEnums.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "client/skills/warheads/AttackBehaviour.h"
#include "client/story/StoryContainer.h"
#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"
#include "tools/packer/LevelCheck.h"

namespace Tools
{

using namespace Engine;

namespace
{

// The controller is read without a test, so callers make sure first that the animator has one. A
// parameter of the same name but another type doesn't count.
bool HasTrigger(const Animator& animator, const std::string& name)
{
    return std::ranges::any_of(
        animator.GetController()->GetParameters(), [&name](const auto& one)
        { return one.name == name && one.type == AnimatorController::ParameterType::Trigger; });
}

/// Whether a clip that the trigger starts, or one that follows by itself, calls for the hit.
bool Hits(const AnimatorController& controller, const std::string& trigger)
{
    using Transitions = std::vector<AnimatorController::Transition>;
    // A condition holds its parameter as an index into the controller's list, so the name has to
    // be looked up there.
    const auto isSet = [&](const AnimatorController::Condition& one)
    {
        return one.test == AnimatorController::Condition::Test::Set &&
               controller.GetParameters()[static_cast<size_t>(one.parameter)].name == trigger;
    };
    for (const AnimatorController::Layer& layer : controller.GetLayers())
    {
        // States still to be visited, as indices into this layer's own states; they mean nothing
        // in another layer, so each one begins with an empty list.
        std::vector<int> open;
        const auto add = [&open](const Transitions& all, const auto& isWanted)
        {
            for (const auto& transition : all)
            {
                if (isWanted(transition))
                {
                    open.push_back(transition.to);
                }
            }
        };
        // One condition on the trigger is enough; what else the transition asks for is not
        // weighed, so the answer is whether the hit can come, not whether it will.
        const auto starts = [&isSet](const auto& transition)
        { return std::ranges::any_of(transition.conditions, isSet); };
        // Without conditions a transition needs nobody to set anything, so its target belongs to
        // the same attack.
        const auto follows = [](const auto& transition) { return transition.conditions.empty(); };
        add(layer.any.timed, starts);
        add(layer.any.untimed, starts);
        // Nobody knows here which state the fighter is in when the trigger is set, so the
        // transitions of all states count, beside those from any state.
        for (const auto& state : layer.states)
        {
            add(state.transitions.timed, starts);
            add(state.transitions.untimed, starts);
        }
        // Walks on from the states the trigger starts. If it starts state 3, whose clip has no
        // event, and a timed transition without conditions leads from 3 to 4, whose clip calls
        // OnAttackAnimationEvent, the answer is true. The set seen ends the walk where states lead
        // back to each other, as an attack and its idle pose may.
        for (std::set<int> seen; !open.empty();)
        {
            const int next = open.back();
            open.pop_back();
            if (!seen.insert(next).second)
            {
                continue;
            }
            const auto& state = layer.states[static_cast<size_t>(next)];
            if (state.clip && std::ranges::any_of(state.clip->GetEvents(), [](const auto& event)
                                                  { return event.call == "OnAttackAnimationEvent"; }))
            {
                return true;
            }
            add(state.transitions.timed, follows);
        }
    }
    return false;
}

// Takes a warhead already made from its template, as the components are read from a node. One
// without a usable attack is reported once and not looked at further.
void CheckWarHead(const Node& node, const std::string& place)
{
    const auto* const attack = node.Get<TavGamePlay::AttackBehaviour>();
    if (attack == nullptr || !attack->HasWarHead())
    {
        Log::Error(Concat(place, node.GetName(),
                          " hits nobody: beside its AttackBehaviour there is no warhead of the kind that "
                          "DamageJudgeType names"));
        return;
    }
    // The speed only matters to what flies: an event with the curve None may have a speed of 0.
    for (const auto& event : attack->AttackEventList)
    {
        if (event.BallisticType != TavGamePlay::BallisticCurveType::None && event.FlyingSpeed <= 0)
        {
            Log::Error(
                Concat(place, node.GetName(), " never arrives: its FlyingSpeed is ", event.FlyingSpeed));
        }
    }
}

// The model must have an Animator with a controller, which CheckFighters has seen to before it
// calls; neither is tested again here.
void CheckSkill(const TavGamePlay::SkillBehaviour& skill, const Node& model, const std::string& place)
{
    const auto* const animator = model.Get<Animator>();
    // The single launch point counts only while the list of several is empty, so with both filled
    // in the single one is not looked for.
    std::vector<std::string> launches = skill.MultiLaunchTransPath;
    if (launches.empty() && !skill.LaunchPointTransPath.empty())
    {
        launches.push_back(skill.LaunchPointTransPath);
    }
    for (const std::string& path : launches)
    {
        if (model.FindChild(path) == nullptr)
        {
            Log::Error(Concat(place, model.GetName(), " has no ", path, " to shoot from"));
        }
    }
    for (const auto& warHead : skill.WarHeadTemplates)
    {
        if (warHead)
        {
            // The copy lives only for this check: it is made inactive and destroyed again, so that
            // the templates looked over don't pile up.
            Node& made = warHead->InstantiateInactive();
            CheckWarHead(made, place);
            made.Destroy();
        }
    }
    // Collects the triggers of both timelines for the message at the end. The hit may come from
    // any one of them, so the verdict has to wait until all are read.
    std::string triggers;
    bool hits = false;
    for (const auto* timeline : {&skill.SingTimeLine, &skill.SkillTimeLine})
    {
        for (const auto& [time, event] : *timeline)
        {
            // An empty name means that no part is asked for, and is no fault; the same goes for
            // the two triggers below.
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
                    // Once a trigger is missing, nothing can be said about whether the skill hits,
                    // so a second message on the same cause is spared.
                    return;
                }
                triggers += trigger.empty() ? "" : " " + trigger;
                hits = hits || (!trigger.empty() && Hits(*animator->GetController(), trigger));
            }
        }
    }
    // A skill that sets no trigger at all is not blamed, as it has no clip that could call for the
    // hit.
    if (!triggers.empty() && !hits)
    {
        Log::Error(Concat(place, "he never hits: in ", animator->GetController()->GetName(), " no clip of",
                          triggers, " calls OnAttackAnimationEvent"));
    }
}

/// Whoever is called for some seconds only goes if he dies of time, and an enemy falls if he dies of hits.
void CheckDeaths(const TableRows& tables)
{
    const auto monsters = RowsById(tables, "map_monster");
    const auto stars = RowsById(tables, "hero_base");
    const auto characters = RowsById(tables, "hero_character");
    // An id without a row gives a null value, which the next lookup takes as well, so a chain of
    // lookups needs no tests in between.
    const auto find = [](const auto& rows, const Json& id)
    {
        const auto row = rows.find(id.ToText());
        return row != rows.end() ? row->second : Json();
    };
    // From a row of map_monster over avatarId to hero_base, and over its cid to hero_character,
    // where deathMode is kept.
    const auto findWho = [&](const Json& monster)
    { return find(characters, find(stars, find(monsters, monster)["avatarId"])["cid"]); };
    // Whoever could not be found counts as dying, so that a broken link between tables isn't
    // reported here as a wrong deathMode.
    const auto diesOf = [](const Json& who, Client::DeathModes mode)
    {
        const auto modes = who["deathMode"].Items();
        return !who.IsObject() || std::ranges::find(modes, Json(static_cast<int>(mode))) != modes.end();
    };
    // Many levels and buffs lead to the same character, so he is reported once, by whichever loop
    // meets him first. He goes into the set only after he has failed the test, as the insertion
    // stands last in both conditions.
    std::set<std::string> told;
    for (const auto& [name, rows] : tables)
    {
        for (const Json& level : name.starts_with("map_") ? rows.Items() : std::vector<Json>())
        {
            // The column enemyIds is a list of waves, and each wave a list of rows in map_monster.
            for (const Json& wave : level["enemyIds"].Items())
            {
                for (const Json& enemy : wave.Items())
                {
                    const Json who = findWho(enemy);
                    if (!diesOf(who, Client::DeathModes::Death_By_HP) &&
                        told.insert(who["id"].ToText()).second)
                    {
                        Log::Error(Concat("tables/hero_character.json: row ", who["id"].ToText(),
                                          ", deathMode: without a 1 nobody wins ", name, " ",
                                          level["id"].ToText(), ", where he is an enemy"));
                    }
                }
            }
        }
    }
    for (const Json& buff : RowsOf(tables, "buff_base"))
    {
        for (const Json& effect : buff["effects"].Items())
        {
            const auto kind = static_cast<Client::BuffEffectType>(Client::IntOf(effect.At(0)));
            // Where the seconds stand depends on the kind: a trap has them at index 2, an actor at
            // index 4, while the one who is called is at index 1 for both. With 0 seconds he has
            // no time to run out, and needs no death by time.
            const size_t seconds = kind == Client::BuffEffectType::Summon_Actor ? 4 : 2;
            const Json who = findWho(effect.At(1));
            if ((kind == Client::BuffEffectType::Summon_Actor ||
                 kind == Client::BuffEffectType::Summon_Trap) &&
                effect.At(seconds).AsNumber() > 0 && !diesOf(who, Client::DeathModes::Death_By_CD) &&
                told.insert(who["id"].ToText()).second)
            {
                Log::Error(Concat("tables/hero_character.json: row ", who["id"].ToText(),
                                  ", deathMode: without a 2 he stays when the seconds that buff ",
                                  buff["id"].ToText(), " gives him are over"));
            }
        }
    }
}

/// Who stands in the scene goes by his number among a level's fighters, a portrait by his character.
bool IsInScene(const Client::StoryCommand& step)
{
    // The command to hide somebody in the scene means a level's fighter even where the flag is not
    // set.
    return step.IsInScene || step.Type == Client::StoryCommandType::HideCharacterInScene;
}

// Only for these commands is ID a person; for the others it is not looked up, whatever it holds.
bool HasSomebody(const Client::StoryCommand& step)
{
    using Type = Client::StoryCommandType;
    return step.Type == Type::Dialog || step.Type == Type::Animation ||
           step.Type == Type::HideCharacterInScene;
}

} // namespace

void CheckStories(const TableRows& tables, const FindModel& find)
{
    const auto characters = RowsById(tables, "hero_character");
    const auto monsters = RowsById(tables, "map_monster");
    for (const auto& [id, row] : RowsById(tables, "story_base"))
    {
        const Node* const story = find("TavPrefabs/Story/" + row["url"].ToText());
        const auto* const container = story != nullptr ? story->Get<Client::StoryContainer>() : nullptr;
        // If the template or its container isn't there, the list is empty and the story is passed
        // over.
        const auto steps =
            container != nullptr ? container->StoryCommandList : std::vector<Client::StoryCommand>();
        for (size_t i = 0; i < steps.size(); ++i)
        {
            const auto& step = steps[i];
            const std::string place = Concat("templates/TavPrefabs/Story/", row["url"].ToText(),
                                             ": StoryCommandList[", uint64_t(i), "]");
            // The same number means different rows: 7 is a row of map_monster for somebody in the
            // scene, and one of hero_character for a portrait.
            const auto& people = IsInScene(step) ? monsters : characters;
            const auto who = people.find(std::to_string(step.ID));
            // With this case out of the way, the next branch may read the row behind who, as it
            // asks HasSomebody again before it does. It looks for the animation of portraits only,
            // and only where their model has an Animator with a controller.
            if (HasSomebody(step) && who == people.end())
            {
                Log::Error(Concat(place, ".ID: ", IsInScene(step) ? "map_monster" : "hero_character",
                                  " has no row ", step.ID));
            }
            else if (const Node* const model =
                         HasSomebody(step) && !IsInScene(step) && !step.Animation.empty()
                             ? find(who->second["modelURL"].ToText())
                             : nullptr;
                     model != nullptr && model->Get<Animator>() != nullptr &&
                     model->Get<Animator>()->HasController() &&
                     !HasTrigger(*model->Get<Animator>(), step.Animation))
            {
                Log::Error(
                    Concat(place, ".Animation: ", model->GetName(), " has no trigger ", step.Animation));
            }
            // Looked up for steps of all types, as the list may be empty but holds rows of
            // map_monster wherever it is filled.
            for (const int joining : step.ItemIDs)
            {
                if (!monsters.contains(std::to_string(joining)))
                {
                    Log::Error(Concat(place, ".ItemIDs: map_monster has no row ", joining));
                }
            }
        }
    }
}

void CheckFighters(const TableRows& tables, const FindModel& find)
{
    CheckDeaths(tables);
    const auto skills = RowsById(tables, "skill_base");
    const auto characters = RowsById(tables, "hero_character");
    // Characters already reported for standing still with a speed. Several rows of hero_base may
    // share one cid: if 10 and 11 both give character 5 a speed, one message is enough, since the
    // row to change is his.
    std::set<std::string> told;
    for (const auto& [id, row] : RowsById(tables, "hero_base"))
    {
        const auto character = characters.find(row["cid"].ToText());
        if (character == characters.end())
        {
            continue;
        }
        const bool walks = character->second["canMove"].AsNumber() == 1;
        // Speed and canMove have to agree: one who walks needs a speed above 0, and one who stands
        // has none.
        if (walks && row["speed"].AsNumber() <= 0)
        {
            Log::Error(
                Concat("tables/hero_base.json: row ", id, ", speed: he walks, and would never arrive"));
        }
        else if (!walks && row["speed"].AsNumber() > 0 && told.insert(row["cid"].ToText()).second)
        {
            Log::Error(Concat("tables/hero_character.json: row ", row["cid"].ToText(),
                              ", canMove: without a 1 he stands, and hero_base ", id, " gives him a speed"));
        }
    }
    for (const Json& row : RowsOf(tables, "hero_character"))
    {
        const std::string place = Concat("tables/hero_character.json: row ", row["id"].ToText(), ", ");
        // A skill without a row counts as an attack, so that a wrong id doesn't bring a second
        // message about a missing attack.
        const auto isAttack = [&skills](const Json& id)
        {
            const auto skill = skills.find(id.ToText());
            return skill == skills.end() ||
                   skill->second["releaseType"].AsNumber() == 1; // or it was told already
        };
        const auto own = row["skills"].Items();
        // Asked only of those who walk. An empty list of skills fails too, as none of nothing is
        // an attack.
        if (row["canMove"].AsNumber() == 1 && std::ranges::none_of(own, isAttack))
        {
            Log::Error(place + "skills: none of them is an attack (releaseType 1)");
        }
        const Node* const model = find(row["modelURL"].ToText());
        if (row["modelURL"].ToText().empty())
        {
            Log::Error(Concat(place, "modelURL: without a model nobody sees him, and he never hits"));
        }
        const auto* const animator = model != nullptr ? model->Get<Animator>() : nullptr;
        if (model != nullptr && (animator == nullptr || !animator->HasController() ||
                                 model->Get<TavGamePlay::ActorFramesEvents>() == nullptr))
        {
            Log::Error(Concat(place, "modelURL: ", model->GetName(),
                              " needs an Engine.Animator with a controller and a "
                              "TavGamePlay.ActorFramesEvents, or he never hits"));
            // CheckSkill reads the animator and its controller without a test, so a model that
            // lacks them must not get that far.
            continue;
        }
        // Without a model there is nothing to hold the skills against, and the list walked is
        // empty.
        for (const Json& id : model != nullptr ? row["skills"].Items() : std::vector<Json>())
        {
            const auto skill = skills.find(id.ToText());
            // One skill may be performed by several templates, and each of them is checked against
            // this character's model. A skill that two characters share is therefore checked
            // twice, as their parts and triggers may differ.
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
