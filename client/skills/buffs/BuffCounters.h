#pragma once

namespace TavGamePlay
{

/// How many running buffs want something of their carrier: a state holds while its counter is above 0. Each
/// effect lowers what it raised, as often as it raised it.
struct BuffCounters
{
    int CanNotAttack_Counter = 0;
    int CanNotMove_Counter = 0;
    int CanNotCast_Counter = 0;
    int Freeze_Counter = 0;
    int Invincible_Counter = 0;
    int ImmunePhysical_Counter = 0;
    int ImmuneSpell_Counter = 0;
    int Immune_All_Effect_Counter = 0;
    int Immune_All_Buff_Counter = 0;
    int NotDie_Counter = 0;
    int BeCharmed_Counter = 0;
    int Filter_Passivity_Skill_Counter = 0;
    int Filter_Initiative_Skill_Counter = 0;
    int Moving_To_Target_Pos_Counter = 0;
    int Moving_Around_Target_Counter = 0;
    float BulletRotationSpeed = 0; // degrees a second, of rays and whoever casts them

    friend bool operator==(const BuffCounters&, const BuffCounters&) = default;
};

/// How many running rows name an id; those that none names are not in it.
class IdCounts
{
public:
    void Add(int id);
    /// Nothing for one that is not there.
    void Remove(int id);
    int Count(int id) const;
    bool IsEmpty() const { return counts.empty(); }

    friend bool operator==(const IdCounts&, const IdCounts&) = default;

private:
    std::vector<std::pair<int, int>> counts;
};

} // namespace TavGamePlay
