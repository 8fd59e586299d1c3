#pragma once

#include "client/records/BattleTypes.h"

namespace TavGamePlay
{

class Battle;

/// What the player has set for his fights, as far as this one and his progress allow it: their speed, and
/// whether the heroes choose their skills themselves.
class FightSettings
{
public:
    /// The level of the map that opens a setting.
    struct Lock
    {
        bool isOn = false;
        std::string level;
    };

    explicit FightSettings(Battle& battle) : battle(battle) {}
    static FightSettings& Of(const Battle& battle);

    // What the player has chosen for all fights, on the disk.
    bool isAutomaticKept = false;
    float keptSpeed = 1; // 1 to 3
    void ReadKept();
    void KeepAutomatic(bool isAutomatic);
    void KeepSpeed(float speed);

    /// Who chooses the heroes' skills now.
    OperationModes mode = OperationModes::Manually;
    /// For another fight. The mode stays in a replay.
    void Restart();

    /// A fight begins: takes up what was chosen for all of them. False when this one leaves no choice.
    bool TakeUp();
    /// Only who chooses the skills: the story before the fight wants to know it, too.
    bool TakeUpMode();
    int GetSpeed() const { return speed; } // 1 to 3
    /// False when the next one is locked, and it goes back to the first.
    bool ChooseNextSpeed();
    void ChooseAutomatic(bool isAutomatic);
    bool IsAutomatic() const;

    Lock automatic;
    Lock speeds;  // all but the first
    Lock highest; // the third

private:
    bool HasChoice() const;
    bool IsKept() const;
    void ApplySpeed(int value);

    Battle& battle;
    int speed = 1;
};

} // namespace TavGamePlay
