/*
 * Handles defeat, restart and revival in the client's battles. JudgeLesson halts a lost lesson and
 * sets isTeachDefeated; OnActorDead uses up that flag and lets a script offer another try;
 * ResetBattleStateForTeach then puts the fight back to its last section. There and in ReviveActor
 * the order is the same: reset the actor, let him land, and only then let him fight. The later
 * steps run as callbacks, so they look again at whether the actor is there.
 */
#include "client/actors/Actor.h"
#include "client/actors/body/CircleWalk.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/battle/BattleCourse.h"
#include "client/battle/BattleField.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/CirclingTeam.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/Fighters.h"
#include "client/battle/HeroRoster.h"
#include "client/battle/MapTasks.h"
#include "client/battle/ResultSender.h"
#include "client/battle/WaveDirector.h"
#include "client/records/MapLevelItem.h"
#include "client/script/CoreBindLua.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/core/WhenAll.h"
#include "engine/scene/Node.h"

/// Lessons, which begin a fight anew in place of losing it, and whoever gets up again.
namespace TavGamePlay
{

using Client::Services;
using TavNotification::Events;
using TavNotification::NotificationCenter;

const std::vector<std::shared_ptr<Client::Hero>>& ClientBattleManager::GetPlayerHeros() const
{
    return heroes->player;
}

void ClientBattleManager::JudgeLesson()
{
    // The player's team is tested first, so if both sides are dead it counts as a defeat. While
    // both have somebody alive, nothing happens.
    if (PlayerTeamAllDead())
    {
        isTeachDefeated = true;
        GetCirclingTeam().IsMoving = false;
        SetPlayerTeamStandBy();
        SetEnemyTeamStandBy();
        SetStratagemPauseMove();
    }
    else if (EnemyAllDead())
    {
        battle->phase.Enter(BattleStates::None);
    }
}

void ClientBattleManager::OnActorDead()
{
    // As long as CheckHealth holds, the script runs only for a defeat that was noted, and the
    // exchange clears the note so that one defeat asks once. If CheckHealth fails, the exchange
    // isn't reached and the script runs whatever the flag says.
    if (attempt->result->HasEnded() || (GetTasks().CheckHealth() && !std::exchange(isTeachDefeated, false)))
    {
        return;
    }
    auto& scripts = Client::CoreBindLua::GetInstance();
    if (scripts.IsReady())
    {
        scripts.TeachPlayAgain.Try();
    }
}

void ClientBattleManager::ResetBattleStateForTeach()
{
    isTeachDefeated = false; // whoever fell with the last one is counted, too
    // Sections count from 0, and the course may have gone past the last path. With 3 paths,
    // section 3 steps back to 2; without paths the limit stays 0.
    if (const int last = std::max(field->CountPaths() - 1, 0); GetCourse().GetSection() > last)
    {
        GetCourse().StepBack(last);
        GetWaves().ReturnTo(last);
    }
    GetCirclingTeam().IsMoving = false;
    NotificationCenter::GetInstance().Announce(Events::CLEAR_ALL_BATTLE_EFFECT);
    GetTasks().Restart();
    // The team is emptied before the loop, so whatever these deaths set off can't change the list
    // that is being walked.
    for (const auto& summoned : std::exchange(SummonTeam, {}))
    {
        if (summoned)
        {
            summoned->SetActorToDead();
            summoned->DestorySelf();
        }
    }
    ActorList everybody = GetCurrentSectionEnemies();
    everybody.insert(everybody.end(), battle->fighters.players.begin(), battle->fighters.players.end());
    // The loop below uses each entry without a test, so empty ones have to go first.
    std::erase_if(everybody, [](const auto& actor) { return !actor; });
    const auto land = [this, everybody]
    {
        GetTasks().CheckEnemyDeaths(); // those of earlier waves stay fallen
        const auto fight = [this](Actor*) { GetCourse().AllActorsStartCheckPointBattle(); };
        battle->ActorsStartLanding(everybody, fight, true);
    };
    // Nobody lands until all the resets have reported; then all start together, and the fight
    // begins from the landing's callback.
    Engine::WhenAll all(battle->phase.InThisBattle(land));
    for (const auto& actor : everybody)
    {
        actor->GetBuffManager()->ClearAllBuffs();
        const auto reset = [arrived = all.Add()](Actor* one)
        {
            if (one != nullptr)
            {
                one->AnnounceBirth();
            }
            // Reported for a missing actor too, else the others would wait for him without end.
            arrived();
        };
        actor->ResetState(reset);
    }
    ResetPosition();
}

void ClientBattleManager::ResetPosition()
{
    constexpr int bossArea = 2;
    const int path = GetCourse().GetSection();
    field->LayOut(Side::Player, path);
    int position = 0;
    for (const auto& hero : battle->fighters.players)
    {
        if (!hero || hero->IsDead())
        {
            continue;
        }
        // In a boss area each hero has a place of his own. Elsewhere the team stands at the path's
        // last way point: with 4 of them, that is index 3.
        const Engine::Node* const place =
            battle->GetLevel().AreaType == bossArea
                ? hero->PositionLocator.Get()
                : field->GetPlace(hero->Side, path, field->GetWayPointCount(Side::Player, path) - 1,
                                  position);
        // Counted for living heroes alone, so the dead leave no gaps in the formation.
        ++position;
        if (place != nullptr)
        {
            hero->GetNode().SetPosition(place->GetPosition());
        }
    }
}

bool ClientBattleManager::CanReviveNow() const
{
    using enum BattleStates;
    return !GetCourse().IsCleared() &&
           (battle->phase.GetState() == CheckPointBattle || battle->phase.GetState() == StandBy);
}

void ClientBattleManager::ReviveActor(Actor& actor)
{
    // Who fell before the team came to the boss has no place there yet.
    const bool hasPlace = battle->phase.mode == BattleModes::BattleMode_B && actor.GetCircling().radius > 0;
    if (!hasPlace)
    {
        actor.GetNode().SetPosition(battle->fighters.GetTeamCentre());
    }
    const auto land = [this, hasPlace](Actor* revived)
    {
        const auto landed = [this, hasPlace](Actor* one)
        {
            // He may have fallen again, or be gone, by the time he has landed.
            if (one != nullptr && !one->IsDead())
            {
                if (!hasPlace && battle->phase.mode == BattleModes::BattleMode_B)
                {
                    // Places in the circle are given out before the others hear of him, so that he
                    // already has one when the course takes him back.
                    GetCirclingTeam().TakePlaces();
                }
                one->AnnounceBirth();
                GetCourse().OnRevived(*one);
            }
        };
        if (revived != nullptr)
        {
            battle->SingleActorStartLanding(*revived, landed, true, 0, false);
        }
    };
    actor.ResetState(battle->phase.InThisBattle(land));
}

} // namespace TavGamePlay
