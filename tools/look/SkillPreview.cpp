/*
 * Sets up a scene in which one skill is performed over and over, from the tables and templates of
 * the content folder. The constructor looks up the skill's action and a model that goes with it,
 * creates the managers, two figures and the behaviour, and leaves a function behind that Step
 * calls at intervals. Tables are read through the SourceContent handed in, templates through
 * AssetSource, whose source SourceContent installs when it is constructed, so that object has to
 * exist first.
 */
#include "tools/look/SkillPreview.h"
#include "client/assets/PoolManager.h"
#include "client/base/UpdateSimulator.h"
#include "client/battle/BattleManager.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "engine/core/Text.h"
#include "engine/scene/AssetSource.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"
#include "tools/look/SourceContent.h"

namespace Tools
{

using namespace Engine;

namespace
{

Node& Make(const std::string& path, Vector3 place, float degrees)
{
    const auto source = AssetSource::Find<Template>("templates/" + path);
    if (!source)
    {
        throw std::invalid_argument("there is no template " + path);
    }
    return source->Instantiate(place, AngleAxis(degrees, {0, 1, 0}));
}

/// The first row for which that is so.
template <class Condition>
Json FindRow(const SourceContent& content, const std::string& table, const Condition& isWanted)
{
    // A missing table and one that doesn't parse both become an empty array, so the caller gets
    // the same null as for a row that isn't there.
    const Json rows =
        Json::Parse(content.Read("tables/" + table + ".json").value_or("[]")).value_or(Json::Array());
    for (const Json& row : rows.Items())
    {
        if (isWanted(row))
        {
            return row;
        }
    }
    return nullptr;
}

/// Heroes have it by itself, monsters with its level.
bool Has(const Json& row, int skill)
{
    const auto skills = row["skills"].Items();
    // For skill 7, an entry 7 matches by the first comparison and an entry [7, 2] by the second.
    return std::ranges::any_of(skills, [skill](const Json& one)
                               { return one == Json(skill) || one.At(0) == Json(skill); });
}

std::string FindModel(const SourceContent& content, int skill)
{
    const auto has = [skill](const Json& row) { return Has(row, skill); };
    Json hero = FindRow(content, "hero_character", has);
    if (hero.IsNull())
    {
        // A monster has no model here: its avatarId leads to a row of hero_base, and the cid of
        // that one to the hero.
        const Json avatar = FindRow(content, "map_monster", has)["avatarId"];
        const Json base =
            FindRow(content, "hero_base", [&](const Json& row) { return row["id"] == avatar; })["cid"];
        hero = FindRow(content, "hero_character", [&](const Json& row) { return row["id"] == base; });
    }
    // The lookups above go on without asking whether they found a row, so this test stands for the
    // whole chain.
    if (!hero["modelURL"].IsText())
    {
        throw std::invalid_argument(Concat("no hero has the skill ", skill));
    }
    return hero["modelURL"].AsText();
}

} // namespace

SkillPreview::SkillPreview(const SourceContent& content, int skill)
{
    const Json row =
        FindRow(content, "skill_base", [skill](const Json& one) { return one["id"] == Json(skill); });
    const Json action = row["skillAction"].At(0);
    if (!action.IsText())
    {
        throw std::invalid_argument(Concat("the skill ", skill, " shows nothing"));
    }
    Node::Create("pools").Add<Client::PoolManager>();
    Node::Create("updates").Add<Client::UpdateSimulator>();
    Node::Create("battle").Add<TavGamePlay::BattleManager>().type = TavGamePlay::BattleTypes::PVE;

    constexpr float distance = 3; // of both from the middle
    Node& caster = Make(FindModel(content, skill), {-distance, 0, 0}, 90);
    Node& target = Make("Models/Knight.prefab", {distance, 0, 0}, -90);
    auto* const behaviour = Make(action.AsText(), Vector3(0), 0).Get<TavGamePlay::SkillBehaviour>();
    if (behaviour == nullptr)
    {
        throw std::invalid_argument("nothing performs " + action.AsText());
    }
    if (Node* const eye = Node::Find("camera_cutscenes")) // as near as both still have room
    {
        // The view runs from here to a point one unit above the middle, along (0, -3, 8).
        const Vector3 place(0, 4, -8);
        eye->SetPosition(place);
        eye->SetRotation(LookRotation(Vector3(0, 1, 0) - place));
    }
    behaviour->InitActorDataForRelax(caster);
    behaviour->AttackTargets = {Ref(target)};
    // The function keeps a plain pointer, so Step needs the node made from the action to be still
    // there.
    perform = [behaviour] { behaviour->StartPerformingForEditor(); };
}

void SkillPreview::Step()
{
    // Counted up after the test, so the first call performs at once, and then those after 150 and
    // 300 more frames.
    if (frame++ % Pause == 0)
    {
        perform();
    }
}

} // namespace Tools
