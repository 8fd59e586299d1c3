/*
 * Leads a battle from the landing through its sections to the end. In each section the team walks
 * to the fight, a boss may be introduced and a story told, then the fight runs until it is judged;
 * a win raises the section and the walk begins again. The steps share the section number, a few
 * flags and the state in battle.phase, which late callbacks check before they act. Several changes
 * wait for the next fixed step through AtNextStep. TeamWalk keeps count of who is still under way,
 * so that a walk's end is reported once.
 */
#include "client/battle/BattleCourse.h"
#include "client/actors/special/StratagemActor.h"
#include "client/assets/PoolManager.h"
#include "client/base/GroundPlane.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattleClock.h"
#include "client/battle/BattleField.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattleNews.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BattleProps.h"
#include "client/battle/BossCircle.h"
#include "client/battle/CirclingTeam.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/FighterBirths.h"
#include "client/battle/Fighters.h"
#include "client/battle/FightSettings.h"
#include "client/battle/Revivals.h"
#include "client/battle/TargetChoice.h"
#include "client/battle/WaveDirector.h"
#include "client/battle/WayPoints.h"
#include "client/heroes/Hero.h"
#include "client/records/HeroRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "client/ui/panels/UIManager.h"
#include "engine/animation/Animator.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

using Client::GroundPlane;
using Client::Services;
using TavNotification::Events;
using TavNotification::NotificationCenter;
using Side = Client::BattleSide;

namespace
{

bool CanWalk(const Actor& actor)
{
    return actor.Hero && actor.Hero->CharacterItem && actor.Hero->CharacterItem->CanMove;
}

/// Over a copy: whoever starts to fight may call others, or fall.
template <class Action> void ForLiving(ActorList actors, Action action)
{
    for (const auto& actor : actors)
    {
        // Asked anew for each one, so that somebody felled by an earlier action is passed over.
        if (IsLiving(actor))
        {
            action(*actor);
        }
    }
}

} // namespace

// Starts a new count. The raised number makes callbacks from an earlier walk worthless, and the
// end of a walk that was still running is dropped without a call. The walk cannot end before Seal.
void TeamWalk::Begin(std::function<void()> ended)
{
    ++number;
    underWay.clear();
    onEnd = std::move(ended);
    isRunning = true;
    isSealed = false;
}

// Returns what the actor calls on arrival. It remembers the walk's number: somebody sent off in
// walk 3 who arrives during walk 4 changes nothing. It also keeps a plain pointer to this object,
// which has to outlive it.
std::function<void()> TeamWalk::Add(Actor& actor)
{
    underWay.emplace_back(actor);
    return [this, walk = number, self = Engine::Ref(actor)]
    {
        if (walk == number && self)
        {
            Leave(*self);
        }
    };
}

// Says that nobody else will be added. Without it, an actor who arrives at once would end the walk
// while others are still being sent off. If nobody was added, the walk ends right here.
void TeamWalk::Seal()
{
    isSealed = true;
    CheckEnd();
}

// Used for arrival and for death alike. Actors who no longer exist are swept out as well, so that
// the walk does not wait for them.
void TeamWalk::Leave(const Actor& actor)
{
    if (isRunning && std::erase_if(underWay, [&actor](const auto& one) { return !one || one == &actor; }) > 0)
    {
        CheckEnd();
    }
}

bool TeamWalk::WaitsFor(const Actor& actor) const
{
    return isRunning && std::ranges::find(underWay, &actor, &Engine::Ref<Actor>::Get) != underWay.end();
}

void TeamWalk::CheckEnd()
{
    if (isRunning && isSealed && underWay.empty())
    {
        isRunning = false;
        // The walk is marked as over and the callback taken out before the call, so the callback
        // may begin a new walk on the same object. An empty callback would throw here.
        std::exchange(onEnd, nullptr)();
    }
}

BattleCourse::BattleCourse(ClientBattleManager& client, BattleManager& battle)
    : client(client), battle(battle), camera(battle)
{
}

// There is one slot: a new action replaces one that is still waiting.
void BattleCourse::AtNextStep(std::function<void()> action)
{
    next = std::move(action);
}

void BattleCourse::OnFixedStep()
{
    camera.OnFixedStep();
    if (next && battle.phase.GetState() != BattleStates::None) // else it has ended meanwhile
    {
        Engine::Time::AlignSteps();
        // Emptied before the call, so that the action can itself ask for the next step.
        std::exchange(next, nullptr)();
    }
}

// From the landing to the first steps.

void BattleCourse::Begin()
{
    if (client.GetBattleSectionsCount() == 0)
    {
        throw std::runtime_error(Engine::Concat("level ", battle.GetLevel().ItemID, " has no sections"));
    }
    if (!battle.Is(BattleModules::PVP_Simulator))
    {
        // The order in the list decides who gets which place, since PlaceTeam and SendPatrol go
        // through it by position. Equal numbers keep their order, and empty entries sort as 0. A
        // simulated PVP battle keeps the order it was given.
        std::ranges::stable_sort(battle.fighters.players, {},
                                 [](const auto& actor)
                                 { return actor ? actor->Hero->CharacterItem->FormationNumber : 0; });
    }
    client.GetWaves().EnterSection(section);
    PlaceTeam(section);
    battle.PlaceTeamCentre();
    if (battle.IsHeroesAgainstHeroes())
    {
        client.GetField().LayOut(Side::Enemy, section);
        const ActorList& enemies = client.GetWaves().GetEnemies(0);
        for (size_t i = 0; i < enemies.size(); ++i)
        {
            const auto* place = client.GetField().GetPlace(Side::Enemy, 0, 0, static_cast<int>(i));
            if (enemies[i] && place != nullptr)
            {
                enemies[i]->GetNode().SetPosition(place->GetPosition());
                enemies[i]->GetNode().SetRotation(place->GetRotation());
            }
        }
    }
    camera.Begin();
    // After the landing come the story, if there is one, then the starting effect, and StartBattle
    // on a fixed step after that.
    const auto landed = [this](Actor*)
    {
        const auto showHint = [this]
        {
            const auto start = [this]
            {
                battle.GetSettings().TakeUp();
                AtNextStep([this] { StartBattle(); });
            };
            battle.CallLater(BattleManager::StartEffectTime,
                             battle.phase.InThisBattle(start)); // also where no interface shows the effect
            Tell(battle, News::Starting{});
        };
        battle.GetSettings().TakeUpMode(); // a story reads on by itself where heroes fight so
        // The story calls showHint when it is over; if none is run, or in a replay, it has to be
        // called here, or the battle would not start.
        if (battle.phase.isReplay || !client.ExcuteStoryLine("battle_before", showHint))
        {
            showHint();
        }
    };
    battle.ActorsStartLanding(battle.fighters.players, landed, true);
}

void BattleCourse::PlaceTeam(int pathIndex) const
{
    client.GetField().LayOut(Side::Player, pathIndex);
    int position = 0;
    for (const ActorList* team : {&battle.fighters.players, &client.HostageTeam})
    {
        for (const auto& member : *team)
        {
            // The position counts on through both lists and over empty entries: with five heroes
            // listed, the first hostage gets place 5, even if a hero's entry is empty.
            const Engine::Node* place = client.GetField().GetPlace(Side::Player, pathIndex, 0, position++);
            if (member && place != nullptr)
            {
                member->GetNode().SetPosition(place->GetPosition());
                member->GetNode().SetRotation(place->GetRotation());
            }
        }
    }
}

void BattleCourse::StartBattle()
{
    // A story or a wait may lie between the landing and this call, so the battle can be lost by
    // now.
    if (section < client.GetBattleSectionsCount() && client.GetBattleStatus() != BattleStatus::Lose)
    {
        battle.GetClock().Start();
        client.SetStratagemResumeMove(); // a story may have come first
        StartPatrol();
        for (const auto& escorted : client.Stratagem)
        {
            if (auto* actor = IsLiving(escorted) ? dynamic_cast<StratagemActor*>(escorted.Get()) : nullptr)
            {
                actor->WaitForMove();
            }
        }
    }
}

// The walk.

void BattleCourse::StartPatrol()
{
    // Remembered so that FlashBattleToNextWaypoint can tell a walk from the time after a win, when
    // section is already one higher.
    walkedSection = section;
    // Lets CheckBossIntroduce through once more for this section.
    isFightDue = false;
    client.GetCirclingTeam().IsMoving = false;
    battle.phase.Enter(BattleStates::Patrolling);
    client.GetField().LayOut(Side::Player, section);
    const bool isHeroesOnly = battle.IsHeroesAgainstHeroes();
    battle.phase.mode = isHeroesOnly || battle.Is(BattleModules::PVE_Crusade_Monster)
                            ? BattleModes::BattleMode_A
                            : client.GetWaves().GetMode(section);
    SendPatrol();
    const ActorList enemies = isHeroesOnly ? client.GetWaves().GetEnemies(0) : ActorList();
    for (size_t i = 0; i < enemies.size(); ++i)
    {
        if (enemies[i])
        {
            // The enemy heroes walk too, but without a callback: the patrol ends without waiting
            // for them.
            enemies[i]->StartPatrolling(section, static_cast<int>(i), {}, 0);
        }
    }
}

/// Those with the longer way start first, so that the team arrives together.
void BattleCourse::SendPatrol()
{
    constexpr float apart = 0.2f;
    constexpr float perMember = 0.4f;
    const bool wasFlashed = std::exchange(isFlashed, false);
    // In the first section, or after a flash, the team has already been placed at point 0, so it
    // heads for point 1.
    const int firstPoint = section == 0 || wasFlashed ? 1 : 0;
    const Client::WayPoint* const point = client.GetField().GetWayPoint(Side::Player, section, firstPoint);
    patrol.Begin([this] { OnPatrolEnd(); });
    float wait = 0;
    float firstTime = 0;
    int member = 0;
    int position = 0;
    ActorList team = battle.fighters.players;
    team.insert(team.end(), client.HostageTeam.begin(), client.HostageTeam.end());
    for (const auto& actor : team)
    {
        // The index counts the fallen too and sets the expected time; the position counts only the
        // living, so the survivors close ranks.
        const int index = member++;
        if (!IsLiving(actor))
        {
            continue;
        }
        float delay = 0;
        const Engine::Node* place = client.GetField().GetPlace(Side::Player, section, firstPoint, position);
        const float speed = actor->Hero->GetMoveSpeed();
        if (point != nullptr && !point->NeedFormation && place != nullptr && speed > 0)
        {
            const float time =
                GroundPlane::DistanceForXZ(actor->GetNode().GetPosition(), place->GetPosition()) / speed;
            firstTime = position == 0 ? time : firstTime;
            // Each member should arrive 0.4 seconds after the one before. With ways of 2, 3 and 2
            // seconds, the first leaves at 0. The second needs longer than the expected 2.4 and
            // leaves at 0.2. The third is expected at 2.8, so he waits 0.4 plus 0.8 and leaves at
            // 1.2.
            const float expected = perMember * static_cast<float>(index) + firstTime;
            delay = time >= expected ? wait : wait + expected - time;
            wait += time >= expected ? apart : 0;
        }
        // Whoever cannot walk is not counted, as he would not arrive and the walk would not end.
        // The others are counted now, before their delay, so that early arrivals do not end it.
        const std::function<void()> arrived = CanWalk(*actor) ? patrol.Add(*actor) : nullptr;
        const auto go = [this, actor, position, arrived]
        {
            // The hero may have fallen or the walk may be over when his delay is up.
            if (IsLiving(actor) && battle.phase.GetState() == BattleStates::Patrolling)
            {
                actor->StartPatrolling(section, position, arrived, 0);
            }
        };
        battle.phase.CallLater(client, delay, go);
        ++position;
    }
    // Summoned helpers on the player's side come along, but nobody waits for them.
    ForLiving(client.SummonTeam,
              [](Actor& actor)
              {
                  if (actor.GetNode().GetTag() == Client::Tags::Player)
                  {
                      actor.StartPatrolling(0, 0, {}, 0);
                  }
              });
    patrol.Seal();
}

void BattleCourse::OnPatrolEnd()
{
    // A walk that ends during a story reports nothing; GoOn sees to those who have arrived by
    // then.
    if (battle.phase.GetState() != BattleStates::Patrolling)
    {
        return;
    }
    if (client.PlayerTeamAllDead())
    {
        CheckBattleStatus(); // lost, or somebody will be revived and go on
    }
    else
    {
        CheckBossIntroduce();
    }
}

void BattleCourse::WalkBack(std::function<void()> arrived)
{
    // A second request while the team is walking back is dropped together with its callback.
    if (walkBack.IsRunning())
    {
        return;
    }
    walkBack.Begin(std::move(arrived));
    const int last = client.GetField().GetWayPointCount(Side::Player, section) - 1;
    int position = 0;
    for (const ActorList* team : {&battle.fighters.players, &client.HostageTeam})
    {
        ForLiving(*team,
                  [&](Actor& actor)
                  {
                      const int place = position++;
                      if (CanWalk(actor))
                      {
                          actor.StartPatrolling(section, place, walkBack.Add(actor), std::max(last, 0));
                      }
                  });
    }
    walkBack.Seal();
}

void BattleCourse::Pause()
{
    const BattleStates state = battle.phase.GetState();
    // A story may follow another while the team is still walking. The state is StoryMode already
    // then, so the patrol itself has to be asked.
    const bool isOnTheWay =
        state == BattleStates::Patrolling || (state == BattleStates::StoryMode && patrol.IsRunning());
    if (!isOnTheWay) // else nobody fights, and all keep their way
    {
        client.TerminateBattleByPlot();
    }
    client.SetStratagemPauseMove();
    battle.phase.Enter(BattleStates::StoryMode);
}

// Returns from a story to the state before it. A fight is started again for everybody. A walk goes
// on, or begins anew if the team has been flashed ahead.
void BattleCourse::GoOn(BattleStates before)
{
    if (battle.phase.GetState() != BattleStates::StoryMode || before == BattleStates::None)
    {
        return;
    }
    client.SetStratagemResumeMove();
    battle.phase.Enter(before);
    if (before == BattleStates::CheckPointBattle)
    {
        AllActorsStartCheckPointBattle();
    }
    else if (before == BattleStates::Patrolling && isFlashed)
    {
        CheckBattleState();
    }
    else if (before == BattleStates::Patrolling)
    {
        const auto follow = [this](Actor& actor)
        {
            // He arrived during the story, when OnPatrolEnd did nothing. Sent off again, he gives
            // the patrol a new end, and that one leads to the fight.
            if (actor.GetState() != Actor::States::Patrolling && !patrol.WaitsFor(actor))
            {
                JoinPatrol(actor); // he has come meanwhile
            }
        };
        ForLiving(battle.fighters.players, follow);
    }
}

// Before the fight.

void BattleCourse::CheckPointBattleStart()
{
    if (battle.phase.GetState() == BattleStates::Patrolling)
    {
        CheckBossIntroduce();
    }
}

void BattleCourse::CheckBossIntroduce()
{
    // Several ways lead here, such as the patrol's end and CheckPointBattleStart. Only the first
    // goes on until StartPatrol clears the flag.
    if (std::exchange(isFightDue, true))
    {
        return;
    }
    const auto goOn = [this]
    {
        // The section is noted whether or not a boss is shown, so a second pass through the same
        // section goes straight to the story.
        const bool isKnown = std::exchange(introducedSection, section) == section;
        // Only in the last section: with three of them, when section is 2.
        if (!isKnown && IsLiving(battle.circle.boss) && section + 1 == client.GetBattleSectionsCount() &&
            battle.GetLevel().NeedBossIntroduce && !battle.phase.isReplay)
        {
            isIntroducing = true;
            IntroduceBoss(*battle.circle.boss);
        }
        else
        {
            CheckStoryLine();
        }
    };
    AtNextStep(goOn);
}

// Shows the boss by a panel or by a performance, depending on his initial state. Both ways have a
// time limit, and a failure announces the same event as a proper end, so that the battle does not
// wait for ever.
void BattleCourse::IntroduceBoss(Actor& boss)
{
    constexpr float longestPanel = 20;
    constexpr float longestPerformance = 60; // its panel comes last
    // Cameras wait for this too.
    const auto giveUp = [] { NotificationCenter::GetInstance().Announce(Events::BOSS_INTRODUCE_END); };
    const auto goOn = [this, giveUp]
    {
        if (isIntroducing) // the panel has not come, or its script has failed
        {
            giveUp();
        }
    };
    client.SetStratagemPauseMove();
    const Client::HeroCharacterItem& character = *boss.Hero->CharacterItem;
    if (character.InitialState == Client::CharacterInitialState::None)
    {
        // Panels come when they are loaded: until then skills, buffs and clock stand still.
        battle.phase.Enter(BattleStates::StoryMode);
        const auto show = [&boss]
        { Client::UIManager::ShowTipPanel("BossIntroducePanel", {Engine::ToValue(boss.Hero->InstanceID)}); };
        if (!Client::UIManager::Instance || !Engine::Guard("BossIntroducePanel", show))
        {
            giveUp();
            return;
        }
        client.CallLater(longestPanel, goOn);
        return;
    }
    // Set before the template is asked for, so that a load that does not answer is covered too.
    client.CallLater(longestPerformance, goOn);
    battle.GetClock().Stop();
    const auto perform = [giveUp, self = Engine::Ref(boss)](Engine::Node* node)
    {
        // There is no node if loading failed, and the boss may be gone by the time it is done.
        auto* const behaviour = node != nullptr ? node->Get<SkillBehaviour>() : nullptr;
        if (behaviour == nullptr || !self)
        {
            giveUp();
            return;
        }
        behaviour->InitActorDataForRelax(self->GetNode());
        behaviour->StartPerformingForRelax();
    };
    Client::PoolManager::GetInstance().InstantiateTemplate(
        battle.phase.InThisBattle(perform), character.InitialBehaviour, Engine::Vector3(0), {1, 0, 0, 0});
}

void BattleCourse::OnBossIntroduceEnd()
{
    constexpr float pause = 0.5f;
    constexpr auto endOfIntroduction = "end of the introduction";
    if (isIntroducing)
    {
        battle.phase.Enter(BattleStates::StoryMode); // the pause is no time of the fight's either
        const auto goOn = [this]
        {
            // Still set during the pause, so that a hero revived meanwhile is left for the fight
            // to find.
            isIntroducing = false;
            battle.phase.Enter(BattleStates::Patrolling);
            // A performance stopped the clock; after a panel this changes nothing, as it was still
            // running.
            battle.GetClock().Start();
            CheckStoryLine();
        };
        // A second announcement within the half second drops the first wait and starts it afresh,
        // so that the fight is not begun twice.
        client.StopRoutines(endOfIntroduction);
        client.CallLater(
            pause, [this, goOn] { AtNextStep(goOn); }, 0, endOfIntroduction);
    }
}

void BattleCourse::CheckStoryLine()
{
    const auto told = [this] { AtNextStep([this] { StartFight(); }); };
    // Keys count from 1: section 0 asks for sub_battle_before_1.
    if (!TellStory(Engine::Concat("sub_battle_before_", section + 1), told))
    {
        StartFight();
    }
}

// False means that told will not be called and the caller has to go on by itself. The story is
// looked up first, so that a section without one does not enter StoryMode.
bool BattleCourse::TellStory(const std::string& key, std::function<void()> told) const
{
    if (!client.HasStoryLine(key))
    {
        return false;
    }
    battle.phase.Enter(BattleStates::StoryMode);
    return client.ExcuteStoryLine(key, std::move(told));
}

// Runs next at once if the field has no animations, otherwise when the animation's time is up. The
// parameter hides the member of the same name, which is AtNextStep's slot.
void BattleCourse::AfterSceneAnimation(bool isStart, std::function<void()> next)
{
    BattleAnimatorManager* const scene = client.GetField().GetAnimations();
    if (scene == nullptr)
    {
        next();
        return;
    }
    // The section is kept by value, as the member may have moved on before the animation ends.
    const auto ended = [scene = Engine::Ref(scene), played = section, next = std::move(next)]
    {
        if (scene)
        {
            scene->Freeze(played);
        }
        next();
    };
    client.CallLater(scene->Play(section, isStart), ended);
}

// The fight.

/// From one pose: a hand that shoots must not be where loading, panels or stories have left it.
void BattleCourse::Steady() const
{
    for (const auto& [id, actor] : battle.fighters.all)
    {
        if (Engine::Animator* animator = IsLiving(actor) ? actor->ActorAnimator() : nullptr)
        {
            animator->Play("Idle");
        }
    }
}

void BattleCourse::StartFight()
{
    Steady();
    client.SetStratagemResumeMove();
    battle.phase.Enter(BattleStates::CheckPointBattle);
    battle.ConfigBattleCampTargetsBySide();
    const bool isBossFight = battle.phase.mode == BattleModes::BattleMode_B;
    if (isBossFight)
    {
        // The circle has to be measured and placed before the team takes its places on it.
        battle.PlaceTeamCentre();
        client.GetCirclingTeam().TakePlaces();
    }
    if (battle.IsHeroesAgainstHeroes())
    {
        const int last = client.GetField().GetWayPointCount(Side::Enemy, section) - 1;
        // The enemies' last way point gives the direction; a path without points asks for point 0
        // instead of -1.
        const Client::WayPoint* point =
            client.GetField().GetWayPoint(Side::Enemy, section, std::max(last, 0));
        client.BattleDirection = point != nullptr ? point->WPGo : nullptr;
    }
    else
    {
        client.BattleDirection = client.GetWaves().GetDirection(section);
    }
    const auto begin = [this]
    {
        if (battle.phase.GetState() ==
            BattleStates::CheckPointBattle) // else it is over, or a story has come between
        {
            AllActorsStartCheckPointBattle();
        }
    };
    AfterSceneAnimation(true, begin);
    Tell(battle, News::FightBegun{isBossFight});
}

void BattleCourse::AllActorsStartCheckPointBattle()
{
    // This also runs when a fight goes on after a story, and thieves are sent once per section.
    if (std::exchange(thievesOfSection, section) != section)
    {
        client.GetBirths().SendThieves(client.GetWaves().GetRow(section));
    }
    battle.phase.Enter(BattleStates::CheckPointBattle);
    walkBack.BreakOff(); // a pause may have come between, and the next wave waits for it
    PlayerTeamCheckPointBattle();
    const auto fight = [](Actor& actor) { actor.StartCheckPointBattle(); };
    for (const ActorList* team : std::initializer_list<const ActorList*>{
             &client.GetBossFriends(), &client.Stratagem, &battle.fighters.GetEnemies(), &client.SummonTeam,
             &battle.fighters.allies})
    {
        ForLiving(*team, fight);
    }
    if (client.TeamSoulActor)
    {
        client.TeamSoulActor->StartCheckPointBattle();
    }
    client.GetWaves().Check();
    JudgeIfNobodyCame();
}

// A verdict is otherwise prompted by a death, so a fight without enemies would not end. The delay
// lets the start finish first, and the state is asked again because it may have changed by then.
void BattleCourse::JudgeIfNobodyCame()
{
    if (client.EnemyAllDead())
    {
        const auto judge = [this]
        {
            if (battle.phase.GetState() == BattleStates::CheckPointBattle)
            {
                CheckBattleStatus();
            }
        };
        client.CallLater(0, judge);
    }
}

void BattleCourse::PlayerTeamCheckPointBattle()
{
    for (const ActorList* team : {&battle.fighters.players, &client.HostageTeam})
    {
        ForLiving(*team, [](Actor& actor) { actor.StartCheckPointBattle(); });
    }
}

void BattleCourse::OnActorIsDead(const Actor* actor)
{
    if (actor != nullptr)
    {
        // Before any verdict: nobody may wait for the dead. If he was the last one under way, the
        // walk ends here, and OnPatrolEnd judges or goes on.
        patrol.Leave(*actor);
        walkBack.Leave(*actor);
        camera.OnActorIsDead(*actor);
    }
    // Outside the fight a death does not call for a verdict here, nor does that of any other actor
    // type.
    if (battle.phase.GetState() == BattleStates::CheckPointBattle && actor != nullptr &&
        actor->ActorType == ActorType::Actor)
    {
        CheckBattleStatus();
    }
}

void BattleCourse::OnRevived(Actor& actor)
{
    camera.OnRevived(actor);
    if (isIntroducing)
    {
        return; // the fight will find him
    }
    // Only a walking team is joined on its way; in other states he starts to fight at once.
    if (battle.phase.GetState() != BattleStates::Patrolling)
    {
        actor.StartCheckPointBattle();
        return;
    }
    JoinPatrol(actor);
}

void BattleCourse::JoinPatrol(Actor& actor)
{
    if (!patrol.IsRunning())
    {
        // The others have arrived already, so a new walk is begun for him. Its end may call
        // CheckBossIntroduce a second time, which isFightDue catches.
        patrol.Begin([this] { OnPatrolEnd(); });
    }
    const auto member = std::ranges::find(battle.fighters.players, &actor, &Engine::Ref<Actor>::Get);
    const std::function<void()> arrived = CanWalk(actor) ? patrol.Add(actor) : nullptr;
    actor.StartPatrolling(section, static_cast<int>(member - battle.fighters.players.begin()), arrived, 0);
    patrol.Seal();
}

void BattleCourse::CheckBattleStatus()
{
    const BattleStatus status = Judge();
    client.SetCurrentBattleStatus(status);
    if (status == BattleStatus::InProgress)
    {
        // While the battle goes on, a death may be what the next wave was waiting for.
        if (battle.phase.GetState() == BattleStates::CheckPointBattle)
        {
            client.GetWaves().Check();
        }
    }
    else if (status == BattleStatus::Win)
    {
        WinSection();
    }
    else
    {
        client.MissionAccomplished(false);
    }
}

// Defeat is looked for first: if the last hero and the last enemy fall together, the battle is
// lost, unless a revival is expected. Victory counts only during the fight, so that a walk past an
// empty field is not taken for one. A taught battle stays in progress.
BattleStatus BattleCourse::Judge()
{
    if (battle.IsTaught()) // the scripts go on from here
    {
        client.JudgeLesson();
        return BattleStatus::InProgress;
    }
    return client.PlayerTeamAllDead() && !battle.GetRevivals().IsExpected() ? BattleStatus::Lose
           : battle.phase.GetState() == BattleStates::CheckPointBattle && client.EnemyAllDead()
               ? BattleStatus::Win
               : BattleStatus::InProgress;
}

void BattleCourse::WinSection()
{
    // Worked out before SetPlayerToNextBattle raises the section: with three sections, it becomes
    // true when section 2 is won.
    isCleared = section + 1 >= client.GetBattleSectionsCount();
    // Entered before the announcements, so that a death they cause is not judged as part of the
    // fight again.
    battle.phase.Enter(BattleStates::StandBy);
    client.SetPlayerTeamStandBy();
    auto& bus = NotificationCenter::GetInstance();
    bus.Announce(Events::BATTLE_IS_WIN);
    bus.Announce(Events::CLEAR_ACTOR_DEBUFF);
    battle.GetChoice().End(nullptr);
    ReadyToSetPlayerToNextBattle();
}

void BattleCourse::ReadyToSetPlayerToNextBattle()
{
    client.GetBirths().StopThieves();
    client.GetWaves().Stop();
    AfterSceneAnimation(false, [this] { SetPlayerToNextBattle(); });
}

void BattleCourse::SetPlayerToNextBattle()
{
    // After the last section this equals the number of sections, which CheckBattleState takes as
    // the end of the battle.
    ++section;
    client.GetWaves().EnterSection(section);
    const auto goOn = [this] { CheckBattleState(); };
    // The section has been raised already, so winning section 0 asks for sub_battle_end_1.
    if (!TellStory(Engine::Concat("sub_battle_end_", section), goOn))
    {
        goOn();
    }
}

// Either the next walk or the end of the battle. It is reached after a win and when a story has
// flashed the team ahead.
void BattleCourse::CheckBattleState()
{
    client.SetStratagemResumeMove();
    if (section < client.GetBattleSectionsCount())
    {
        camera.FollowFirstHero();
        StartPatrol();
    }
    else
    {
        client.MissionAccomplished(false);
    }
}

void BattleCourse::FlashBattleToNextWaypoint()
{
    // After a fight's own end the next section has begun already.
    const int next = walkedSection == section ? section + 1 : section;
    if (next < client.GetField().CountPaths())
    {
        // Tells GoOn to begin a new walk and SendPatrol to skip the point where the team now
        // stands.
        isFlashed = true;
        client.SetPlayerTeamStandBy();
        PlaceTeam(next);
        camera.Take("splashCamera_position");
    }
}

} // namespace TavGamePlay
