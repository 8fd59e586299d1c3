#pragma once

#include "client/heroes/InstanceDataObject.h"
#include "client/heroes/SkillValues.h"
#include "engine/core/Ref.h"

namespace TavGamePlay
{
class Actor;
}

namespace Client
{

class Hero;
class Skill;
struct SkillItem;

/// The part of a skill that only a fight has: it spends charges and brings them back. The fight makes one for
/// each skill that it uses (FighterSkill.cpp); what it counts stands in the skill, for all to read.
class SkillCourse : public Engine::Object
{
public:
    static inline std::unique_ptr<SkillCourse> (*make)(Skill& skill) = nullptr;

    virtual void Begin(int actorId) = 0;
    virtual void SetToCDState(bool isInitCD) = 0;
    virtual void SetSkillToReady() = 0;
    virtual void DisableSkillTimer() = 0;
    virtual void ResetCDTimer() = 0;
    virtual void SetReleaseCount(int value) = 0;
    virtual void ChangeSkillLeftCD(float seconds) = 0;
    virtual void SetServerBattleCDTimer(float leftTime) = 0;
    virtual void AddInterruptCount(int count) = 0;
    virtual void SendStartSkillEffect(const std::vector<Engine::Ref<TavGamePlay::Actor>>& targets) = 0;
};

/// One skill of one hero: its record, its level and the numbers that the hero's growth and buffs change. Its
/// InstanceID is the skill's id.
class Skill : public InstanceDataObject, public SkillValues
{
public:
    Skill(Key, int id) : InstanceDataObject(id) {}

    /// Whoever asks for an enhancement, so that a system can take back all of its own.
    enum class Source
    {
        Battle,
        Talent,
        Friendship,
        HolyStone
    };
    /// By a row of SkillValues::Change(). The same row with the same count of layers takes it back. The
    /// skill's numbers always follow from its record and the enhancements in force, so one that is taken back
    /// leaves nothing behind.
    void Enhance(const std::vector<double>& row, bool isAdd, int layerCount, Source source);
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

    // In a battle. A cast takes a charge, and each cool-down brings one back; most skills have one.
    /// Binds it to its fighter until the battle is left.
    void InitSkillData(int actorId) { GetCourse().Begin(actorId); }
    /// After a cast, or for the first time in a battle.
    void SetToCDState(bool isInitCD) { GetCourse().SetToCDState(isInitCD); }
    void SetSkillToReady() { GetCourse().SetSkillToReady(); }
    void DisableSkillTimer() { GetCourse().DisableSkillTimer(); }
    void ResetCDTimer() { GetCourse().ResetCDTimer(); }
    void SetReleaseCount(int value) { GetCourse().SetReleaseCount(value); }
    /// Seconds for type 1, a share of the running cool-down for type 2; above 0 it shortens.
    void ChangeSkillLeftCD(int type, float value)
    {
        ChangeSkillLeftCD(type == 1 ? value : type == 2 ? value * CurrentCD : 0);
    }
    void ChangeSkillLeftCD(float seconds) { GetCourse().ChangeSkillLeftCD(seconds); }
    /// The server's word on what is left, in milliseconds.
    void SetServerBattleCDTimer(float leftTime) { GetCourse().SetServerBattleCDTimer(leftTime); }
    void AddInterruptCount(int count) { GetCourse().AddInterruptCount(count); }
    bool CanbeInterruptByInterruptCount() const { return InterruptCount < 1; }
    void SendStartSkillEffect(const std::vector<Engine::Ref<TavGamePlay::Actor>>& targets)
    {
        GetCourse().SendStartSkillEffect(targets);
    }

    int ActorId = 0;
    bool IsReady = false;   // a charge is there, and no cast has been since it came
    bool isTicking = false; // a cool-down runs
    float CurrentCD = 0;    // the whole of the running cool-down
    float LeftCD = 0;
    int ReleaseCount = 1;         // charges
    int InterruptCount = 0;       // hits that it still takes without being interrupted
    int CastCount = 1;            // in a row
    int OriginationBulletKey = 0; // the number of its latest warhead

protected:
    void LoadData() override;

private:
    struct Enhancement
    {
        std::vector<double> row; // whose ids no float holds
        int layers;              // below 0: taken back before it was added
        Source source;
    };

    void ReadItem();
    void Recompute();

    SkillCourse& GetCourse()
    {
        if (!course)
        {
            course = SkillCourse::make(*this);
        }
        return *course;
    }

    std::vector<Enhancement> enhancements;
    std::unique_ptr<SkillCourse> course;
};

} // namespace Client
