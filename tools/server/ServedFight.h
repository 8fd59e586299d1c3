#pragma once

#include "engine/core/Json.h"

namespace Tools
{

/// A fight as a battle server decides it. The players' teams turn about a boss, or two teams face each other.
/// It goes on in steps of a tenth of a second, and all that happens comes out as the records that clients
/// play back.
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
        std::vector<int> skills = {}; // of the whole team
        bool isAutomatic = false;     // nobody is behind it: the heroes do all by themselves
    };
    /// A row of the content's tables; only the constructor and Join() ask.
    using FindRow = std::function<Json(const std::string& table, const Json& id)>;

    /// Without a boss the first two teams fight each other.
    ServedFight(const std::vector<Team>& teams, int bossMonster, FindRow findRow);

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
    struct Effect
    {
        int buff = 0;
        int kind = 0;
        float power = 0;
        float more = 0;
    };
    struct Skill
    {
        int id = 0;
        std::vector<Effect> effects;
        bool isHelp = false;
        int hit = 0;    // milliseconds until it does
        int length = 0; // until the next one
        int pause = 0;  // until a charge comes back
        int charges = 1;
        int full = 0; // by then all of them are back

        /// When there is one.
        int GetReady() const { return full - (charges - 1) * pause; }
    };
    struct Fighter
    {
        int id = 0;
        int item = 0;
        int level = 1;
        int uid = 0;
        int camp = 1;
        int monster = 0;
        bool isAutomatic = false;
        float x = 0;
        float z = 0;
        float most = 0;
        float hp = 0;
        float strength = 0;
        float shield = 0;
        int free = 0; // until then it does something, or nothing
        int target = 0;
        std::vector<Skill> skills; // the first one is its usual attack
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
    void Remove(int uid);
    void AddBoss(int monster);
    Skill ReadSkill(int id) const;
    Json DescribeFighter(const Fighter& fighter);
    Json DescribeCentre(const Centre& centre) const;
    static std::pair<float, float> GetPlace(const Centre& centre);
    Centre* FindCentre(int uid);
    Fighter* Find(int id);
    Fighter* FindOpponent(const Fighter& fighter);
    bool IsAnybodyLeft(int camp) const;

    void Step();
    void Act(Fighter& fighter);
    void Use(Fighter& fighter, Skill& skill, Fighter& target);
    void Strike(int from, const Effect& effect, int to);
    void Hurt(int from, int buff, int to, int kind, float damage);
    void Fall(Fighter& fighter);
    void Bind(int from, int buff, int to, int milliseconds);
    void TurnCentres();
    void Quake();
    using Happening = std::function<void(ServedFight& fight)>;
    void Later(int milliseconds, Happening happening);
    void Record(std::initializer_list<Json> values);

    const FindRow findRow;
    const bool hasBoss;
    const bool isOpen; // whoever has fallen may come again
    std::vector<Fighter> fighters;
    std::vector<Fighter> souls; // of whole teams
    std::vector<Centre> centres;
    std::map<int, int> numbers; // of the teams, by player: nobody gets another's
    std::optional<Area> area;
    std::multimap<int, Happening> due;
    std::map<std::pair<int, int>, int> bonds; // lasting buffs: on whom, which; until when
    Json records = Json::Array();             // of this step
    int now = 0;
    int lastRecord = 0;
    int lastArea = 0;
    int winner = 0;
};

} // namespace Tools
