/*
 * Keeps a count for each task of the level and raises it as skills are interrupted or begun, or
 * sets it anew when health and enemy deaths are checked. Begin loads the tasks and their counts
 * under the same ids, and Restart clears only the counts. A timed skill can accomplish the mission
 * by itself, while the two checks just return whether their goal is met. A level without such a
 * task passes its check.
 */
#include "client/battle/MapTasks.h"
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/records/MapLevelItem.h"
#include "client/records/MapRecords.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/script/CoreBindLua.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"

namespace TavGamePlay
{

using Client::MapTaskItem;
using Client::Services;
using Side = Client::BattleSide;

namespace
{

// Compared with the Type of the task records, so the numbers have to match those in the tables.
enum Kinds
{
    Interruptions = 1, // of skills by their ids
    HpLine = 3,        // everybody stays above it
    TimedSkill = 4,    // a skill begins while a monster casts, between two moments of that
    EnemyDeaths = 5
};

void Tell(Client::CoreBindLua::Function Client::CoreBindLua::*function)
{
    auto& scripts = Client::CoreBindLua::GetInstance();
    if (scripts.IsReady())
    {
        (scripts.*function).Try();
    }
}

bool HasValues(const MapTaskItem& task, size_t count)
{
    if (task.Value.size() < count)
    {
        Engine::Log::Error(Engine::Concat("map task ", task.ItemID, " lacks values"));
    }
    return task.Value.size() >= count;
}

} // namespace

// Both lists are references into the client's data, so the client has to outlive this object.
MapTasks::MapTasks(ClientBattleManager& client, const Battle& battle)
    : tasks(client.TaskData), counts(client.TaskValue), client(client), battle(battle)
{
}

void MapTasks::Begin()
{
    for (const int id : Client::BattleTerms::Of(battle).GetLevel().MapTask)
    {
        const auto add = [&]
        {
            // Looked up before either list is touched, so that a failure here leaves no task
            // without a count.
            const auto task = Client::StaticConfigManager::GetInstance().GetMapTaskItemByItemID(id);
            Client::GetOrAdd(tasks, id) = task;
            Client::GetOrAdd(counts, id) = 0;
        };
        Engine::Guard(Engine::Concat("map task ", id), add);
    }
}

void MapTasks::Restart()
{
    for (auto& [id, count] : counts)
    {
        count = 0;
    }
}

/// The first of its kind is the one that counts.
const MapTaskItem* MapTasks::Find(int type) const
{
    const auto found =
        std::ranges::find_if(tasks, [type](const auto& task) { return task.second->Type == type; });
    // Null if the level has none of this kind, which the checks take as a goal that is met.
    return found != tasks.end() ? found->second.get() : nullptr;
}

void MapTasks::OnInterrupted(const Client::Skill& skill)
{
    if (client.IsInTeachGuide)
    {
        return;
    }
    for (const auto& [id, task] : tasks)
    {
        if (task->Type != Interruptions || Client::FindKey(task->InterruptSkill, skill.ItemID) == nullptr)
        {
            continue;
        }
        ++Client::GetOrAdd(counts, id);
        // In a lesson the first task that matches is counted and shown, and the search ends;
        // elsewhere each matching task counts.
        if (Client::BattleTerms::Of(battle).IsLesson())
        {
            Tell(&Client::CoreBindLua::TeacherRefreshTaskValue);
            return;
        }
    }
}

void MapTasks::OnStarted(const Client::Skill& skill)
{
    // Value holds the player's skill, the monster, the monster's skill and the two moments, in
    // this order. Both moments are excluded: with 1 and 3, a time of 2 counts and a time of
    // exactly 3 does not.
    const auto isInTime = [this](const MapTaskItem& task)
    {
        const Actor* const monster = client.GetEnemyByMonsterId(task.Value[1]);
        const SkillBehaviour* const cast =
            monster != nullptr ? monster->CurrentSkillBehaviour.Get() : nullptr;
        using States = SkillBehaviour::SkillStates; // one that is over keeps its time
        return cast != nullptr && cast->GetState() != States::Finished &&
               cast->GetState() != States::Interrupted && cast->GetSkillItem() != nullptr &&
               cast->GetSkillItem()->ItemID == task.Value[2] &&
               cast->GetTimeCounter() > static_cast<float>(task.Value[3]) &&
               cast->GetTimeCounter() < static_cast<float>(task.Value[4]);
    };
    // Goes through a copy, which also shares ownership of the records, so that a change to the
    // list during MissionAccomplished does not disturb the loop.
    for (const auto& [id, task] : std::vector(tasks)) // the last one may end the battle
    {
        // The order matters: the length is checked before Value is read, and the count rises only
        // if all else holds. With a Count of 2, the second skill in time ends the mission.
        if (task->Type == TimedSkill && HasValues(*task, 5) && task->Value[0] == skill.ItemID &&
            isInTime(*task) && ++Client::GetOrAdd(counts, id) >= task->Count)
        {
            client.MissionAccomplished(true);
        }
    }
}

bool MapTasks::CheckHealth()
{
    const MapTaskItem* const task = Find(HpLine);
    if (task == nullptr || !HasValues(*task, 1))
    {
        return true;
    }
    const auto& team = Fighters::Of(battle).GetCamp(Side::Player, Side::Player);
    // Strictly above: with a line of 500, a hero at 500 fails the goal. Empty places are passed
    // over.
    const auto isAbove = [line = static_cast<float>(task->Value[0])](const auto& actor)
    { return !actor || actor->Hero->GetHP() > line; };
    int& count = Client::GetOrAdd(counts, task->ItemID);
    // Set anew at each check and not added up, so a hero who is healed above the line again
    // restores it.
    count = std::ranges::all_of(team, isAbove) ? 1 : 0;
    return count == 1 && count >= task->Count;
}

bool MapTasks::CheckEnemyDeaths()
{
    const MapTaskItem* const task = Find(EnemyDeaths);
    if (task == nullptr)
    {
        return true;
    }
    const int count = client.EnemyDeathCount();
    // Takes over the client's total, so repeated checks do not count a death twice. It is stored
    // before the comparison, so the scripts can read progress such as 2 of 3.
    Client::GetOrAdd(counts, task->ItemID) = count;
    if (count < task->Count)
    {
        return false;
    }
    if (Client::BattleTerms::Of(battle).IsLesson())
    {
        Tell(&Client::CoreBindLua::TeacherRefreshTaskValue);
    }
    return true;
}

} // namespace TavGamePlay
