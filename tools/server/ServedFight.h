#pragma once

#include "tools/server/FightTargets.h"

namespace Client
{
enum class InterruptBuffType;
}

namespace TavGamePlay
{
enum class DamageResultTypes;
}

namespace Tools
{

/// A fight as a battle server decides it. The players' teams turn about a boss, or two teams face each other.
/// It goes on in steps of a tenth of a second, and all that happens comes out as the records that clients
/// play back.
///
/// ServedFight.cpp has its course and what players want, ServedFightSkills.cpp what skills do: they follow
/// the tables as the device does.
class ServedFight
{
public:
    using Json = Engine::Json;

    struct Team
    {
        int uid = 0;
        int camp = 1;
        Json heroes =
            Json::Array(); // as the player owns them, at most five; none: they come later, see Join()
        std::vector<std::pair<int, int>> skills = {}; // of the whole team, and their levels
        bool isAutomatic = false;                     // nobody is behind it: the heroes do all by themselves
    };
    /// Only the constructor and Join() ask.
    using FindRow = SkillTables::FindRow;
    static constexpr int StepTime = 100; // milliseconds

    /// Without a boss the first two teams fight each other. One from the same seed goes the same way, as long
    /// as the players want the same. After so many seconds it is over, but the alliance's boss has until the
    /// night.
    ServedFight(const std::vector<Team>& teams, int bossMonster, FindRow findRow, uint32_t seed = 1,
                float seconds = 180);

    /// Everybody as he is now, for whoever comes in.
    Json Describe();
    /// Once there is a winner: the record that says so, again.
    Json DescribeEnd();
    /// {"1500": [record, …], …}: all until then, in milliseconds since the start.
    Json Advance(int time);
    int GetTime() const { return now; }
    /// 1 or 2, the camp that has won; 3 when time was up; 0 while the fight goes on.
    int GetWinner() const { return winner; }
    /// Whether any of the player's heroes have come, on their feet or not.
    bool HasFighters(int uid) const;

    // What players want, each with his own.
    void Cast(int uid, int fighter, int skill, int target);
    void Turn(int uid, int direction);
    /// All heroes of a player attack that one from now on.
    void Aim(int uid, int target);
    void Revive(int uid, int fighter);
    /// Heroes come in late, or again after they have fallen.
    void Join(const Team& team);
    /// Beside others his heroes fight on by themselves. In a duel he has lost it, and where all may come and
    /// go his heroes go with him.
    void Leave(int uid);

private:
    /// Types of records.
    enum Types
    {
        Birth = 1,
        Dead,
        Move,
        Release,
        BuffAdd,
        BuffEffect,
        BuffDelete,
        AroundMove = 9,
        TeamCentre = 11,
        DefaultTarget = 13,
        ShowArea = 17,
        HideArea,
        ChangeTargets,
        StopMove = 21,
        StopAttack,
        ControlArea,
        ShieldValue,
        Gauge = 27,
        Immune,
        Complete = 98,
        End
    };
    static constexpr int Boss = 1;
    static constexpr int Soul = 90; // and on, by team
    /// Buffs and their rows in a step: what clients hear of it has to fit into one message.
    static constexpr int MostAtOnce = 400;

    using Fighter = ServedFighter;
    using Skill = SkillTables::Skill;
    using Row = SkillTables::Row;
    using SkillRef = std::shared_ptr<const Skill>;
    using Aims = std::vector<FightTarget>;
    /// Who has set something off.
    struct Cause
    {
        int caster = 0;
        int cast = 0;  // his; 0: nothing breaks it off
        int use = 0;   // of the skill
        int level = 1; // of the skill
        int skill = 0;
    };
    /// One use of a skill effect.
    struct Run
    {
        Cause cause;
        SkillTables::Effect effect;
        FightTarget aim;
        int times = 0;
        bool isOver = false;
    };
    /// Of a team that turns about the boss.
    struct Centre
    {
        int uid = 0;
        bool isAutomatic = false;
        float angle = 0; // degrees, clockwise from the boss's z axis
        int direction = 0;
        int lastTold = 0;
    };
    struct Area
    {
        int id = 0;
        float x = 0;
        float z = 0;
        int end = 0; // when it strikes
    };

    void AddTeam(const Team& team, int number);
    void AddSoul(const Team& team, int number);
    void Remove(int uid);
    void AddBoss(int monster);
    void StartSkills(Fighter& fighter) const;
    void WalkUp();
    Json DescribeFighter(const Fighter& fighter);
    Json DescribeCentre(const Centre& centre) const;
    static std::pair<float, float> GetPlace(const Centre& centre);
    Centre* FindCentre(int uid);
    Fighter* Find(int id);
    Fighter* FindOpponent(const Fighter& fighter);
    bool IsAnybodyLeft(int camp) const;

    void Step();
    void TakeAim(int uid, int target);
    void Act(Fighter& fighter);
    Fighter* ChooseOpponent(Fighter& fighter);
    bool Approach(Fighter& fighter);
    bool HasRoom(const Fighter& fighter, float x, float z) const;
    std::pair<float, float> FindPlace(const Fighter& fighter, const Fighter& opponent, float range) const;
    static void Walk(Fighter& fighter);
    void Stand(Fighter& fighter);
    void Fall(Fighter& fighter);

    // Skills.
    FightTargets Targets() { return {fighters, chance}; }
    static bool MayChoose(const Fighter& fighter, const ServedSkill& skill);
    void UseByThemselves(Fighter& fighter);
    Aims FindAims(Fighter& fighter, const Skill& skill);
    std::optional<FightTarget> FindMiddle(const Fighter& fighter) const;
    static Json Describe(const Aims& aims);
    void Use(Fighter& fighter, ServedSkill& skill, const Aims& aims);
    bool SendWave(const Cause& cause, const SkillRef& skill, Aims& aims, int wave);
    bool LookAgain(Fighter& caster, const Skill& skill, Aims& aims, int wave);
    void BreakOff(Fighter& fighter);
    void Interrupt(Fighter& fighter, bool isForced);

    // Their effects.
    void StartEffect(const Cause& cause, int effect, FightTarget aim);
    void SetOff(const Cause& cause, int effect, int target);
    void Begin(const std::shared_ptr<Run>& run);
    void Show(const Run& run, int effect);
    void Give(Run& run, const std::vector<int>& buffs, bool isTick);

    // Buffs.
    bool HasRoom();
    void GiveBuff(const Cause& cause, int buff, Fighter& carrier, int targets);
    void Hold(ServedBuff given, const SkillTables::Buff& buff, Fighter& carrier);
    void ApplyRows(Fighter& carrier, const ServedBuff& buff);
    void ApplyRow(Fighter& carrier, const ServedBuff& buff, const Row& row, size_t place);
    float GetValue(Fighter& carrier, const ServedBuff& buff, const Row& row);
    static bool Stops(const Fighter& carrier, const Row& row);
    void EndBuff(Fighter& carrier, int number, bool isTold = true);
    bool Ends(const ServedBuff& buff, Client::InterruptBuffType reason) const;
    void EndBuffs(Fighter& carrier, const std::function<bool(const ServedBuff&)>& isMeant);
    void Dispel(Fighter& carrier, const Row& row);
    void ChangeValue(Fighter& fighter, const ServedBuff& buff, const Row& row, float change);
    void KeepShare(Fighter& fighter, float before, int buff, int from);
    void GiveAuras();

    // Health.
    void Strike(Fighter& carrier, const ServedBuff& buff, const Row& row);
    void Hurt(int from, int buff, Fighter& target, Client::BuffEffectType kind, float damage,
              TavGamePlay::DamageResultTypes result = {});
    float Absorb(int from, Fighter& target, Client::BuffEffectType kind, float damage);
    float GetWeight() const;

    void TurnCentres();
    void Quake();
    using Happening = std::function<void(ServedFight& fight)>;
    static int ToMilliseconds(float seconds);
    void Later(int milliseconds, Happening happening);
    void AtEnd(float seconds, const Happening& happening);
    /// Ticks as the tables have them, until one says that it was the last.
    void Tick(int start, SkillTables::Ticks ticks, const std::function<bool(ServedFight& fight)>& act);
    void Record(std::initializer_list<Json> values);

    const FindRow findRow;
    SkillTables tables;
    FightChance chance;
    float armourFactor = 0; // the game's settings
    float resistanceFactor = 0;
    const bool hasBoss;
    const bool isOpen; // whoever has fallen may come again
    const int duration;
    std::vector<Fighter> fighters;
    std::vector<Fighter> souls; // of whole teams
    std::vector<Centre> centres;
    std::map<int, int> numbers; // of the teams, by player: nobody gets another's
    std::map<int, int> aims;    // by player, until the next step
    std::optional<Area> area;
    std::set<int> lastingAreas; // of skills
    std::multimap<int, Happening> due;
    Json records = Json::Array(); // of this step
    int now = 0;
    int lastRecord = 0;
    int lastArea = 0;
    int lastBuff = 0;
    int running = 0;    // effects
    int atOnce = 0;     // buffs and their rows, in this step
    bool isCut = false; // of effects, as there were too many
    int fallen = 0;     // the camp that has nobody left
    int winner = 0;
};

} // namespace Tools
