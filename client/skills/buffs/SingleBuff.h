#pragma once

#include "client/assets/ObjectPool.h"
#include "client/records/SkillEnums.h"
#include "client/skills/buffs/BuffEffect.h"
#include "client/skills/buffs/BuffShow.h"
#include "client/skills/Ticks.h"
#include "engine/core/Math.h"
#include "engine/core/Ref.h"

namespace Client
{
class Skill;
struct BuffItem;
} // namespace Client

namespace TavGamePlay
{

class Actor;
class BuffManager;

/// One buff on one fighter, by one caster. It applies its rows at its start, in ticks, or when something that
/// it waits for happens, and undoes the lasting ones at its end.
///
/// Everything nests: a row may hurt, which sets off other buffs, which end this one. It is used again only in
/// a later frame, so its record and context stand as long as one of its own calls reads them.
///
/// SingleBuff.cpp has its life and schedule, BuffRows.cpp what an application does.
class SingleBuff : public Client::PooledObject, public std::enable_shared_from_this<SingleBuff>
{
public:
    /// What it was given with.
    struct Context
    {
        Client::SkillEffectTypes school{};
        Engine::Ref<Client::Skill> skill;
        int targetsCount = 1;
        Engine::Vector3 warHeadPos;
        int attackCount = 0;
    };
    /// Raised for one hit, by rows before it and by what the two fighters carry.
    enum Modifier
    {
        Critical_Chance,
        Critical_Effect,
        Damage_Bonus,
        Phy_Through,
        Spe_Through,
        Damage_HitChance,
        Cure_Bonus
    };
    using Formula = std::array<float, 7>;
    /// Of one row, from the buff's start to its end: being undone does not clear it.
    struct Tracker
    {
        float last = 0;
        float sum = 0;
    };
    using AttributeChanges = std::vector<std::pair<int, float>>; // by attribute

    SingleBuff() : show(*this) {}
    ~SingleBuff() override = default;
    /// From the pool.
    static std::shared_ptr<SingleBuff> Take();

    // Set by the manager before StartWork().
    std::shared_ptr<const Client::BuffItem> Item;
    int BuffKey = 0;
    Engine::Ref<BuffManager> Manager;
    Engine::Ref<Actor> Carrier;
    Engine::Ref<Actor> Attacker;

    void StartWork(const Context& given);
    /// A repeated application (1), more layers or a cut. Ends nothing.
    void ChangeLayerCount(const Context& given, int change);
    void AddBuffLayer(int change) { ChangeLayerCount(Context(context), change); }
    void StopWork();
    void Update();
    /// All ticks that are left, at once.
    void ImmediateAllEffect();
    /// Something that it waits for has happened.
    void HandleTriggeredBuff();
    void ExtendTime(float seconds);

    bool IsLive() const { return isLive; }
    bool HasTag(int buffType) const; // of its record's categories
    int GetLayerCount() const { return layerCount; }
    const Context& GetContext() const { return context; }
    int GetSkillLevel() const;
    int GetSkillId() const; // of its record
    /// The number in a row's third column at the skill's level. Its growth comes next, where there is one.
    double AtSkillLevel(const EffectRow& row) const;
    /// Seconds, after tenacity.
    float GetEffectDuration() const { return effectDuration; }
    BuffShow& GetShow() { return show; }

    // For the functions of rows.
    /// By the numbers that rows use, from 1; others change nothing.
    void ChangeFormulaAttr(int attrType, double baseValue, double growthValue, int level, int layers);
    Formula& GetFormula() { return formula; }
    /// The hit is divided among so many.
    void SetTargetsCount(int count) { context.targetsCount = count; }
    Tracker& GetTracker(int index) { return trackers[index]; }
    /// What rows 521 have applied now, for the carrier's friends or its enemies.
    AttributeChanges& GetChangesByHeroNum(bool isOfEnemies) { return changesByHeroNum[isOfEnemies]; }
    /// To the battle's report. Timing and attribute rows are reported without asking.
    void Report(int index, bool isAdded) const;

protected:
    /// The server's buffs put functions of their own in the place of some.
    virtual const BuffEffect* FindEffect(Client::BuffEffectType type) const { return BuffEffect::Find(type); }
    void ApplyRow(const EffectRow& row, int index);
    void UndoRow(const EffectRow& row, int index);
    /// For the server's, which end by its reports.
    void SetStartState(bool isStarted) { isLive = isStarted; }

    Context context;
    int layerCount = 0;

private:
    /// The course of its ticks.
    struct Schedule
    {
        bool isTimed = false;  // it ends after its duration
        bool isPolled = false; // it looks ten times a second whether its conditions hold
        float timer = 0;
        float pollTimer = 0;
        Ticks ticks;
    };

    void ReadyToExcuteBuffEffect();
    float GetDuration() const;
    void HandleEffectByTime();
    void CheckBuffEachFrame();
    /// `isExtra`: in a tick that its record doesn't have, but an extension.
    void EffectToTarget(bool isExtra = false);
    void ApplyRows(bool isExtra);
    bool IsConditionReady() const;
    bool CanExcuteEffect() const;
    /// It applies once when its conditions begin to hold.
    bool AppliesWhileConditionsHold() const;
    void HandleInvalidBuff();
    void DoStopBuffJob();
    /// After its layers have changed, when no tick will do it.
    void ReapplyRows(const std::vector<size_t>& rows);

    BuffShow show;
    Formula formula{};
    std::vector<AppliedRow> applied; // one for each row
    std::vector<Tracker> trackers;   // the same
    std::array<AttributeChanges, 2> changesByHeroNum;
    Schedule schedule;
    float effectDuration = 0;
    int effectiveCount = 0; // applications
    int applying = 0;       // those that run now, within each other
    int restarts = 0;       // how a walk over the rows sees that they were undone meanwhile
    bool isLive = false;
    std::optional<int> layersToCome; // while the rows of the old ones are undone
};

} // namespace TavGamePlay
