#pragma once

#include "client/battle/ActorList.h"
#include "client/battle/TeamCamera.h"
#include "client/records/BattleTypes.h"

namespace TavGamePlay
{

class Battle;
class BattleManager;
class ClientBattleManager;

/// Some of the team walk somewhere. Whoever arrives or falls is out; the end comes once, when nobody is on
/// the way any more, and at once when nobody ever was.
class TeamWalk
{
public:
    void Begin(std::function<void()> ended);
    /// Before it sets out; gives what it has to call when it arrives.
    std::function<void()> Add(Actor& actor);
    /// All are on their way.
    void Seal();
    void Leave(const Actor& actor);
    /// Nobody is on the way any more, and there is no end to come.
    void BreakOff() { isRunning = false; }
    bool IsRunning() const { return isRunning; }
    bool WaitsFor(const Actor& actor) const;

private:
    void CheckEnd();

    ActorList underWay;
    std::function<void()> onEnd;
    int number = 0; // arrivals of an earlier walk count not
    bool isRunning = false;
    bool isSealed = false;
};

/// The course of one attempt at a level: the team lands, walks the path of a section and fights what waits at
/// its end, section by section, until the last one is cleared or everybody has fallen.
class BattleCourse
{
public:
    BattleCourse(ClientBattleManager& client, BattleManager& battle);
    static BattleCourse& Of(const Battle& battle);

    /// Everybody is there, and the loading panel has closed.
    void Begin();
    int GetSection() const { return section; }
    /// The last fight is won; what still runs is only shown.
    bool IsCleared() const { return isCleared; }

    /// Whoever lives and can walk goes back to the places of the fight.
    void WalkBack(std::function<void()> arrived);
    void PlayerTeamCheckPointBattle();
    void AllActorsStartCheckPointBattle();
    /// Nobody's death will end a fight without enemies.
    void JudgeIfNobodyCame();
    void OnActorIsDead(const Actor* actor);
    void OnRevived(Actor& actor);
    void OnBossIntroduceEnd();
    void OnFixedStep();

    // For stories and lessons.
    /// The fight stands still, or the team on its way to it.
    void Pause();
    /// From where it stood in that state, unless somebody has led the battle on meanwhile.
    void GoOn(BattleStates before);
    void CheckPointBattleStart();
    void ReadyToSetPlayerToNextBattle();
    void CheckBattleState();
    void FlashBattleToNextWaypoint();
    /// A lesson begins its last section anew.
    void StepBack(int lastSection) { section = std::min(section, lastSection); }

private:
    /// What waits for a panel, a story or a walk goes on from the beginning of a step: the fight is the same
    /// then, whatever has come before it.
    void AtNextStep(std::function<void()> action);
    void PlaceTeam(int pathIndex) const;
    void StartBattle();
    void StartPatrol();
    void SendPatrol();
    /// Somebody who was not there when the others set out.
    void JoinPatrol(Actor& actor);
    void OnPatrolEnd();
    void CheckBossIntroduce();
    void IntroduceBoss(Actor& boss);
    void CheckStoryLine();
    /// False where the level has none. The fight stands still while it loads, too.
    bool TellStory(const std::string& key, std::function<void()> told) const;
    void Steady() const;
    void StartFight();
    void CheckBattleStatus();
    BattleStatus Judge();
    void WinSection();
    void SetPlayerToNextBattle();
    /// The scene plays first, where it has something for this moment.
    void AfterSceneAnimation(bool isStart, std::function<void()> next);

    ClientBattleManager& client;
    BattleManager& battle;
    TeamCamera camera;
    TeamWalk patrol;
    TeamWalk walkBack;
    std::function<void()> next;
    int section = 0;
    int walkedSection = -1; // the last one that the team has set out for
    int introducedSection = -1;
    int thievesOfSection = -1; // who have come
    bool isFightDue = false;   // the walk's end or a plot has called for it
    bool isIntroducing = false;
    bool isFlashed = false; // the team stands at the next section's start already
    bool isCleared = false;
};

} // namespace TavGamePlay
