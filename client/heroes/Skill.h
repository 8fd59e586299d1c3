#pragma once

#include "client/heroes/InstanceDataObject.h"
#include "engine/core/Ref.h"

namespace TavGamePlay
{
class Actor;
}

namespace TavNotification
{
class TavEventArgs;
}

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

    // In a battle, where its sources are in SkillInBattle.cpp. A cast takes a charge, and each cool-down brings
    // one back; most skills have one.
    /// Binds it to its fighter until the battle is left.
    void InitSkillData(int actorId);
    /// After a cast, or for the first time in a battle.
    void SetToCDState(bool isInitCD);
    void SetSkillToReady();
    void DisableSkillTimer();
    void ResetCDTimer() { cdTime = 0; }
    void SetReleaseCount(int value);
    /// Seconds for type 1, a share of the running cool-down for type 2; above 0 it shortens.
    void ChangeSkillLeftCD(int type, float value);
    void ChangeSkillLeftCD(float seconds);
    /// The server's word on what is left, in milliseconds.
    void SetServerBattleCDTimer(float leftTime);
    void AddInterruptCount(int count);
    bool CanbeInterruptByInterruptCount() const { return InterruptCount < 1; }
    void SendStartSkillEffect(const std::vector<Engine::Ref<TavGamePlay::Actor>>& targets);

    int ActorId = 0;
    bool IsReady = false; // a charge is there, and no cast has been since it came
    float CurrentCD = 0;  // the whole of the running cool-down
    float LeftCD = 0;
    int ReleaseCount = 1;   // charges
    int InterruptCount = 0; // hits that it still takes without being interrupted
    int CastCount = 1;      // in a row
    int OriginationBulletKey = 0; // the number of its latest warhead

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

    void ConfigCDTime(bool isInitCD);
    std::optional<float> FindStoredCD() const;
    void RefreshLeftCD();
    void StartTimer();
    void Tick();
    void PostEvent(std::string_view event, std::optional<bool> isInitCD = {}) const;
    void OnBattleModeQuit(Engine::Object* sender, TavNotification::TavEventArgs* arguments);

    std::vector<Enhancement> enhancements;
    Engine::Ref<TavGamePlay::Actor> actor;
    float cdTime = 0; // since the running cool-down began
    bool isTicking = false;
    bool isInBattle = false;
};

} // namespace Client
