#pragma once

#include "client/records/OrNone.h"

namespace Client
{
enum class BattleStarRuleTypes;
}

namespace TavGamePlay
{

class Battle;

/// One way to earn a star, and how it stands.
struct BattleStarLevelState
{
    Client::BattleStarRuleTypes RuleType{};
    float Progress = 0; // events so far; of a boss the health that is left, in percent
    float TotalCount = 0;
    bool IsCompleted = false;
};

/// What a battle is worth: its stars by the level's rules, and the score of those that want somebody to
/// survive.
class BattleStars
{
public:
    explicit BattleStars(Battle& battle) : battle(battle) {}
    static BattleStars& Of(const Battle& battle);

    Client::OrNone<std::vector<BattleStarLevelState>> states;

    void Begin();
    /// The stars are seen until the replay begins.
    void Restart();
    /// Something has happened that such rules count.
    void Count(Client::BattleStarRuleTypes rule);
    void CheckTime(float left);
    /// A bit for each star that is earned; none after a defeat, unless that is ignored.
    int GetLevel(bool ignoreResult) const;
    /// At 0 the battle is lost.
    void SubtractScore(float value);

private:
    Battle& battle;
    float neededTime = 0; // with less time left the star is lost; 0: no such star
    float score = 100;
};

} // namespace TavGamePlay
