/*
 * Fills the body of a battle's result, with one method for each kind of battle. They draw on the
 * battle, the client's settings and the stored user data, and on the sender's own status, escape
 * flag and star level. The star level has to be taken by TakeStars before a body that sends it is
 * filled; only the ultimate training does so itself. A crusade also writes the state of heroes and
 * artifacts back to the user data, where its next fight finds it.
 */
#include "client/actors/Actor.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/special/TeamSoulActor.h"
#include "client/base/Services.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattleStars.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/ResultSender.h"
#include "client/battle/Revivals.h"
#include "client/heroes/Hero.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/records/MapRecords.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

/// What each module tells the server. Peers read the members in this order.
namespace TavGamePlay
{

using Engine::Json;

namespace
{

// Stands in for the star level or the battle result when the player has left the battle.
constexpr int escaped = -1;

Json GetUserData(std::string_view path)
{
    return Client::DataCenterManager::GetInstance().GetUserDataByKey(path);
}

int GetUserNumber(std::string_view path)
{
    return Client::DataCenterManager::GetInstance().GetNumberByKey(path);
}

/// What is left of the skills' cool-downs, in hundredths of a second.
Json GetCoolDowns(const Actor& actor)
{
    Json left = Json::Object();
    for (const auto& [id, skill] : actor.GetActorSkillManager()->GetSkills())
    {
        const auto type = skill->Item->ReleaseType;
        // Other release types are left out, so the result may be an empty object. A skill with 2.5
        // seconds left is sent as 250.
        if (type == Client::SkillReleaseTypes::SmallSkill || type == Client::SkillReleaseTypes::BigSkill)
        {
            left.Set(Engine::ToText(skill->ItemID), Engine::ToInt(skill->LeftCD * 100));
        }
    }
    return left;
}

/// Some die in full health.
float GetHPPercent(const Actor& actor)
{
    return actor.IsDead() ? 0 : actor.Hero->GetHPShare() * 100;
}

Json DescribeEnemies(const ClientBattleManager& client, const BattleManager& battle)
{
    Json enemies = Json::Array();
    for (const int id : client.CrusadeEnemyActorIDs)
    {
        const Actor* const actor = battle.fighters.Find(id);
        if (actor == nullptr)
        {
            // Keeps the place in the array: the entries carry no id and follow the order of
            // CrusadeEnemyActorIDs, so skipping one would shift those behind it.
            enemies.Append(Json::Object({{"HP", 0}}));
            continue;
        }
        Json enemy = Json::Object({{"HP", Engine::ToInt(GetHPPercent(*actor))}});
        const Json skills = GetCoolDowns(*actor);
        if (skills.Size() > 0)
        {
            enemy.Set("skills", skills);
        }
        enemies.Append(enemy);
    }
    return enemies;
}

Json DescribeHeroes(const BattleManager& battle)
{
    Json heroes = Json::Object();
    for (const auto& actor : battle.fighters.players)
    {
        if (actor)
        {
            // Rounded up, so that a living hero with 0.4 per cent left is sent as 1 and not as 0,
            // which the dead get.
            heroes.Set(Engine::ToText(actor->Hero->InstanceID),
                       Json::Object({{"HP", Engine::CeilToInt(GetHPPercent(*actor))},
                                     {"skills", GetCoolDowns(*actor)}}));
        }
    }
    return heroes;
}

/// Beside what is kept of those that have stayed at home.
void Keep(const char* path, const Json& states)
{
    const Json stored = GetUserData(path);
    // Changes a clone, so the stored object is untouched until the update. With 1, 2 and 3 stored
    // and a new state for 2, the entries 1 and 3 stay and that of 2 is replaced as a whole.
    Json all = stored.IsObject() ? stored.Clone() : Json::Object();
    for (const auto& [id, state] : states.Members())
    {
        all.Set(id, state);
    }
    Client::DataCenterManager::GetInstance().UpdateUserDataByKey(path, all);
}

/// One that an earlier fight has spent stays so, even if this one was over before anybody could cast.
Json DescribeArtifacts(const ClientBattleManager& client)
{
    const Json kept = GetUserData("crusadeData&&artifactInfo");
    Json artifacts = Json::Object();
    const auto* const soul = dynamic_cast<const TeamSoulActor*>(client.TeamSoulActor.Get());
    if (soul == nullptr)
    {
        return artifacts;
    }
    for (const auto& [id, skill] : soul->GetActorSkillManager()->GetSkills())
    {
        const std::string key = Engine::ToText(skill->ItemID);
        // Either source is enough, and of the stored flag only a true counts. As the result is
        // stored again by FillCrusade, the flag passes from fight to fight.
        const bool isSpent = soul->HasSpent(skill->InstanceID) || kept[key]["castFlag"] == Json(true);
        artifacts.Set(key, Json::Object({{"cd", Engine::ToInt(skill->LeftCD * 100)}, {"castFlag", isSpent}}));
    }
    return artifacts;
}

} // namespace

void ResultSender::TakeStars(bool ignoreResult)
{
    // Kept for the bodies that are filled later; a second call replaces it.
    starLevel = battle.GetStars().GetLevel(ignoreResult);
}

void ResultSender::AddLevel(Json& body)
{
    body.Set("missionId", client.CurrentLevelId);
}

void ResultSender::FillMission(Json& body)
{
    AddLevel(body);
    body.Set("starLevel", starLevel);
    body.Set("reviveCount", battle.GetRevivals().count);
}

void ResultSender::FillCrusade(Json& body)
{
    const bool isLost = status == BattleStatus::Lose;
    // The enemies' state is sent only after a defeat that was fought out; a win or an escape goes
    // without it.
    if (isLost && !isEscape)
    {
        body.Set("enemyInfo", DescribeEnemies(client, battle));
    }
    body.Set("gridId", client.CrusadeGridID);
    // An escape sends neither heroes nor artifacts and leaves the stored ones as they were before
    // the fight.
    if (!isEscape)
    {
        const Json heroes = DescribeHeroes(battle);
        const Json artifacts = DescribeArtifacts(client);
        body.Set("herosInfo", heroes);
        body.Set("artifactInfo", artifacts);
        Keep("crusadeData&&herosInfo", heroes);
        Keep("crusadeData&&artifactInfo", artifacts);
    }
    // Escape is asked first, so it gives 2 whatever the status is; otherwise a defeat gives 0 and
    // anything else 1.
    body.Set("battleState", isEscape ? 2 : isLost ? 0 : 1);
}

void ResultSender::FillTraining(Json& body)
{
    using Records = Client::StaticConfigManager;
    const auto record =
        Records::GetInstance().Find(&Records::GetMapTrainingItemByItemID, GetUserNumber("trainingData&&id"));
    const std::vector<int> levels = record ? record->MapLevelId : std::vector<int>();
    const auto found = std::ranges::find(levels, client.CurrentLevelId);
    // The place of the level in its record, from 1: with levels 301, 302 and 303, level 302 gives
    // 2. A missing record or a level that is not listed gives 0.
    body.Set("difficultyLevel", found != levels.end() ? static_cast<int>(found - levels.begin()) + 1 : 0);
}

void ResultSender::FillResources(Json& body)
{
    // After an escape this is the whole body, with no level and no ratio.
    body.Set("starLevel", isEscape ? escaped : starLevel);
    if (!isEscape)
    {
        AddLevel(body);
        // Carries the number of enemies that have died, not a share of them.
        body.Set("ratio", static_cast<double>(client.EnemyDeathCount()));
    }
}

void ResultSender::FillSecret(Json& body)
{
    body.Set("nodeId", client.BigSecretNodeID);
    body.Set("result", GetResult());
    // All places of the team less those alive: 5 places with 3 alive give 2. The cast keeps the
    // subtraction signed.
    body.Set("dieNum", static_cast<int>(battle.fighters.players.size()) - client.PlayerAliveCount());
}

void ResultSender::FillEndless(Json& body)
{
    AddLevel(body);
    body.Set("battleResult", GetResult());
    body.Set("time", static_cast<double>(battle.GetClock().used));
}

void ResultSender::FillUltimateChallenge(Json& body)
{
    AddLevel(body);
    body.Set("battleResult", GetResult());
    // Read from the user data under the race challenge's key, not from the battle.
    body.Set("buffIndex", GetUserNumber("RaceChallengeData&&buff"));
}

void ResultSender::FillProfession(Json& body)
{
    AddLevel(body);
    // In milliseconds, whereas the endless battle sends the clock's own value.
    body.Set("time", GetMilliseconds());
    body.Set("battleResult", GetResult());
}

void ResultSender::FillGuide(Json& body)
{
    // Sends the stored list of guides and nothing about the fight.
    body.Set("clientData",
             Json::Object({{"completedGuideIds", GetUserData("extra_data&&clientData&&completedGuideIds")}}));
}

void ResultSender::FillWorldBoss(Json& body)
{
    if (!isEscape)
    {
        body.Set("groupId", GetUserData("world_boss_group"));
        body.Set("damage", battle.GetTeamDamage());
        body.Set("reviveCount", battle.GetRevivals().count);
    }
    // There is no value for a defeat: whoever stays to the end sends 1, and the damage tells how
    // well it went.
    body.Set("battleResult", isEscape ? escaped : 1);
}

/// A lost lesson earns its stars too.
void ResultSender::FillUltimateTraining(Json& body)
{
    // Has to come before the star level is set below, and replaces one taken earlier. The result
    // is ignored unless the player has escaped.
    TakeStars(!isEscape);
    AddLevel(body);
    body.Set("starLevel", starLevel);
}

void ResultSender::FillRaceChallenge(Json& body)
{
    body.Set("result", GetResult());
    body.Set("useTime", static_cast<double>(battle.GetClock().used));
}

void ResultSender::FillHolyTemple(Json& body)
{
    AddLevel(body);
    // Sends what TakeStars last stored, without asking for the result.
    body.Set("starLevel", starLevel);
}

void ResultSender::FillArena(Json& body)
{
    body.Set("result", GetResult());
}

} // namespace TavGamePlay
