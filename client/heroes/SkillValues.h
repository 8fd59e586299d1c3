#pragma once

namespace Client
{

/// The numbers of a skill that its hero's growth and buffs change.
struct SkillValues
{
    using Rows = std::vector<std::vector<int>>;

    float SkillCD = 0;     // before the hero's reduction
    float SkillInitCD = 0; // the first one of a battle
    float SingDuration = 0;
    float GuideDuration = 0;
    float ActionDuration = 0;
    int EffectCount = 0;
    float EffectInterval = 0;
    int TargetCount = 0;

    // Ids of skill effects, a row for each explosion.
    Rows StartEffect;
    Rows CommonEffect;
    Rows WarheadDisEffect;

    /// Row: any number, the skill's id, the kind of change, its amount and further arguments. Layers below 0
    /// take it back.
    void Change(const std::vector<double>& row, int layers);
    /// Once all changes are made.
    void Limit();

private:
    Rows* FindRows(int selector);
};

} // namespace Client
