#pragma once

#include "client/heroes/InstanceDataObject.h"
#include "engine/core/Ref.h"

namespace Client
{

class Hero;
struct SkillItem;

/// One skill of one hero: its record, its level and the numbers that the hero's growth and buffs change. Its
/// InstanceID is the skill's id.
class Skill : public InstanceDataObject
{
public:
    using Rows = std::vector<std::vector<int>>;

    Skill(Key, int id) : InstanceDataObject(id) {}

    /// Whoever asks for an enhancement, so that a system can take back all of its own.
    enum class Source
    {
        Battle,
        Talent,
        Friendship,
        HolyStone
    };
    /// Row: any number, the skill's id, the kind of change, its amount and further arguments. The same row
    /// with the same count of layers takes it back. The skill's numbers always follow from its record and the
    /// enhancements in force, so one that is taken back leaves nothing behind.
    void Enhance(const std::vector<float>& row, bool isAdd, int layerCount, Source source);
    void TakeBack(Source source);

    void ChangeSkillItem(const std::shared_ptr<const SkillItem>& newItem, bool isRetainCd);
    /// The record's duration again, whatever enhances it.
    void CalculateGuideTime();
    void CalculateSingTime();
    void CalculateActionDuartion();

    bool IsUnlock() const;
    bool IsUnlockByNextStarLeve() const;
    /// The skill's share of its hero's battle point.
    float GetBattlePoint() const;

    std::shared_ptr<const SkillItem> Item;
    std::string ItemIDToString;
    Engine::Ref<Hero> Owner;
    int Level = 1;
    float Damage = 0; // the scripts'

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

protected:
    void LoadData() override;

private:
    struct Enhancement
    {
        std::vector<float> row;
        int layers; // below 0: taken back before it was added
        Source source;
    };

    void ReadItem();
    void Recompute();
    void Apply(const Enhancement& enhancement);
    Rows* FindRows(int selector);

    std::vector<Enhancement> enhancements;
};

} // namespace Client
