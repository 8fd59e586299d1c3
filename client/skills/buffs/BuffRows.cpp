/*
 * Carries out a buff's rows on its carrier and records what must be undone. EffectToTarget is the
 * way in: it checks nesting, conditions and immunity, then lets ApplyRows go through the rows,
 * which ApplyRow handles one by one. The applied list holds, for each row, how often it took
 * effect and whether that was reported; UndoRow empties the entry and reverses the row. When the
 * conditions of a buff that is tied to them stop holding, HandleInvalidBuff undoes its rows and
 * clears the way for a new application.
 */
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/base/Numbers.h"
#include "client/base/Services.h"
#include "client/battle/BattleReport.h"
#include "client/records/SkillRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/services/Audio.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/SingleBuff.h"
#include "client/skills/performing/SkillConditionChecker.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"

/// One application of a buff: the conditions, the rows, and what has to be undone of them.
namespace TavGamePlay
{

using Client::BuffEffectType;
using Client::BuffTypes;
using Client::InterruptBuffType;
using Client::Services;

namespace
{

/// Buffs answer buffs: a heal sets off another, which sets off the first. One call from outside gets so many
/// applications, nested so deep, and the rest are dropped.
class Application
{
public:
    // Refused applications are counted too, and the destructor lowers only the depth. So count
    // grows over the whole chain and starts again with the next outermost call.
    Application()
    {
        if (depth++ == 0)
        {
            count = 0;
        }
        ++count;
    }
    Application(const Application&) = delete;
    ~Application() { --depth; }

    bool IsAllowed(int buffId) const
    {
        // The 17th level of nesting is refused, and so is the 301st application in one chain,
        // however flat it is.
        const bool isAllowed = depth <= MaxDepth && count <= MaxCount;
        if (!isAllowed)
        {
            Client::StaticConfigManager::GetInstance().TellOnce(
                Engine::Concat("buff ", buffId, ", as buffs answer each other without end"));
        }
        return isAllowed;
    }

private:
    static constexpr int MaxDepth = 16;
    static constexpr int MaxCount = 300;

    // Shared by the buffs of all fighters, because a chain may run from one to another and back.
    static inline int depth = 0;
    static inline int count = 0;
};

bool IsSingleDamageType(BuffEffectType type)
{
    return type == BuffEffectType::Single_Physical_Damage || type == BuffEffectType::Single_Spell_Damage ||
           type == BuffEffectType::Single_Holy_Damage;
}

/// The rows that a server replays from the report.
bool IsReported(const BuffEffect& effect)
{
    return effect.GetFamily() == BuffTypes::TimingType || effect.GetFamily() == BuffTypes::AttributeType;
}

} // namespace

BuffEffectType GetRowType(const EffectRow& row)
{
    // An empty row becomes None instead of being read at index 0.
    return row.empty() ? BuffEffectType::None : static_cast<BuffEffectType>(Engine::ToInt(row[0]));
}

void SingleBuff::EffectToTarget(bool isExtra)
{
    if (!Carrier || !Attacker || !Manager)
    {
        return;
    }
    const Application application;
    if (!application.IsAllowed(Item->ItemID))
    {
        return;
    }
    // Conditions come before immunity, so rows whose conditions have lapsed are undone even while
    // the carrier is immune.
    if (!IsConditionReady())
    {
        HandleInvalidBuff();
        return;
    }
    if (!CanExcuteEffect())
    {
        return;
    }
    // Held locally because a row may end this buff and leave Manager empty, while the key set
    // below must still be cleared.
    const Engine::Ref<BuffManager> manager = Manager;
    // Each application starts with an empty formula and puts the outer one back, so that bonuses
    // gathered for a nested application do not leak into the one around it.
    const Formula outer = std::exchange(formula, {}); // of an application that this one runs in
    const bool isOutermost = manager->applyingBuffKey == 0;
    if (isOutermost)
    {
        manager->applyingBuffKey = BuffKey;
    }
    ++applying;
    // The guard keeps a failing row from skipping the lines below, which would leave the counter,
    // the key and the formula wrong for later applications.
    Engine::Guard("buff", [&] { ApplyRows(isExtra); });
    --applying;
    if (isOutermost && manager)
    {
        manager->applyingBuffKey = 0;
    }
    formula = outer;
}

void SingleBuff::ApplyRows(bool isExtra)
{
    const auto item = Item;
    // If restarts differs later, the buff has begun anew during this loop.
    const int start = restarts;
    // Buffs set off inside another buff's application leave the check for births and deaths alone.
    if (Manager->applyingBuffKey == BuffKey)
    {
        Manager->CheckAttributeChangeByHeroDieOrBirth();
    }
    // Counted before the rows run, so that a buff bound to its conditions is refused by
    // CanExcuteEffect if its own rows set it off again.
    ++effectiveCount;
    Client::Audio::PlayEffect(item->Audio2);
    show.PlayBuffParticleFx(item->ParticleURL2, false);
    show.ShowBuffEffectFloating();
    for (size_t i = 0; i < item->Effects.size() && Carrier && Manager; ++i)
    {
        const EffectRow& row = item->Effects[i];
        const BuffEffectType type = GetRowType(row);
        // This comes before the immunity check, so single damage interrupts buffs even when the
        // row itself is then turned away.
        if (IsSingleDamageType(type))
        {
            Manager->InterruptBuffsByType(InterruptBuffType::Interrupt_By_Single_Damage);
        }
        if (Manager->IsSkillEffectImmuned(context.school) ||
            Manager->CanImmuneBuffs.Count(static_cast<int>(type)) > 0)
        {
            Carrier->Tell(News::Immune{static_cast<int>(type)});
            continue;
        }
        // What an earlier row has ended or begun anew gets no lasting row from here any more.
        const BuffEffect* effect = FindEffect(type);
        const bool isCurrent = isLive && start == restarts;
        // An extension makes what holds last longer, not hold twice.
        const bool isHeld = isExtra && i < applied.size() && applied[i].times > 0;
        // Rows that do not last run in any case, and unknown types go on so that ApplyRow can
        // report them. A lasting row with times at 1 is skipped on an extension, but on an
        // ordinary tick it goes to 2.
        if (effect == nullptr || !effect->IsLasting() || (isCurrent && (!isHeld || effect->isAnewEachTick)))
        {
            ApplyRow(row, static_cast<int>(i));
        }
    }
}

void SingleBuff::ApplyRow(const EffectRow& row, int index)
{
    const BuffEffect* effect = FindEffect(GetRowType(row));
    if (effect == nullptr || row.size() < effect->columns)
    {
        Client::StaticConfigManager::GetInstance().TellOnce(
            Engine::Concat("buff ", Item->ItemID, ": row ", index,
                           effect == nullptr ? " has no known type" : " is too short"));
        return;
    }
    const auto place = static_cast<size_t>(index);
    if (applied.size() <= place) // rows that the server sends
    {
        applied.resize(place + 1);
        trackers.resize(place + 1);
    }
    // Counted in advance; an apply function that finds nothing to do takes the count back. From 1
    // it goes to 2, and if it is 1 again afterwards, nothing is reported.
    const int before = applied[place].times++;
    // Cleared while the row runs, so that an UndoRow in the middle of it knows this application
    // has not been reported yet.
    const bool wasReported = std::exchange(applied[place].isReported, false);
    if (effect->apply != nullptr)
    {
        // What fails may have changed something before: it counts, so that the end undoes it.
        Engine::Guard(effect->name, [&] { effect->apply(*this, row, index, applied[place]); });
    }
    if (applied[place].times <= before) // nothing to do
    {
        applied[place].isReported = wasReported;
    }
    else if (IsReported(*effect))
    {
        applied[place].isReported = true;
        Report(index, true);
    }
    if (!effect->IsLasting())
    {
        // A row that does not last leaves nothing to undo, so its entry is emptied at once.
        applied[place] = {};
    }
}

void SingleBuff::UndoRow(const EffectRow& row, int index)
{
    // Emptied before the undo runs, so a second call that the undo sets off finds times at 0 and
    // does nothing. The undo works with the old entry.
    AppliedRow done = std::exchange(applied.at(static_cast<size_t>(index)), {});
    const BuffEffect* effect = done.times > 0 ? FindEffect(GetRowType(row)) : nullptr;
    if (effect == nullptr || !effect->IsLasting() || !Carrier)
    {
        return;
    }
    // Keeps the report in pairs: the addition is written first, so that no removal stands without
    // one.
    if (IsReported(*effect) && !done.isReported) // undone before its application was over
    {
        Report(index, true);
    }
    if (effect->undo != nullptr)
    {
        Engine::Guard(effect->name, [&] { effect->undo(*this, row, index, done); });
    }
    if (IsReported(*effect))
    {
        Report(index, false);
    }
}

void SingleBuff::ReapplyRows(const std::vector<size_t>& rows)
{
    for (const size_t i : rows)
    {
        // Asked again for each row, since the one before may have ended the buff. Rows that still
        // hold are left alone.
        if (isLive && Attacker && applied[i].times == 0)
        {
            ApplyRow(Item->Effects[i], static_cast<int>(i));
        }
    }
}

bool SingleBuff::IsConditionReady() const
{
    return Item->EffectConditions.empty() ||
           SkillConditionChecker::IsBuffConditionReady(*Item, *Attacker, *Carrier);
}

// True for a polled buff without a limit on its applications. Such a buff applies once and then
// waits until its conditions have failed.
bool SingleBuff::AppliesWhileConditionsHold() const
{
    return schedule.isPolled && Item->CanEffectiveCount == 0;
}

bool SingleBuff::CanExcuteEffect() const
{
    // Immunity to all effects is asked first, so it shows no hint; the invincibility check does.
    return !Manager->ImmuneAllEffect() && !Manager->IsInvincibleEffective(Item->Bod) &&
           !(AppliesWhileConditionsHold() && effectiveCount >= 1);
}

/// Timing rows stay until the end.
void SingleBuff::HandleInvalidBuff()
{
    if (!AppliesWhileConditionsHold() || effectiveCount < 1)
    {
        return;
    }
    // Back at 0, the next poll at which the conditions hold may apply the rows again.
    effectiveCount = 0;
    for (size_t i = 0; i < applied.size(); ++i)
    {
        if (GetBuffFamily(GetRowType(Item->Effects[i])) != BuffTypes::TimingType)
        {
            UndoRow(Item->Effects[i], static_cast<int>(i));
        }
    }
}

double SingleBuff::AtSkillLevel(const EffectRow& row) const
{
    // Level 1 gives the base value. With base 10 and growth 2, level 4 gives 10 + 3 * 2 = 16.
    return row.at(2) + (GetSkillLevel() - 1.0) * Client::ValueAt(row, 3);
}

void SingleBuff::ChangeFormulaAttr(int attrType, double baseValue, double growthValue, int level, int layers)
{
    // Attributes count from 1 and the array from 0; a number outside it is ignored. Calls add up:
    // base 5, growth 1, level 2 and 3 layers add 3 * 6 = 18.
    if (attrType >= 1 && attrType <= static_cast<int>(formula.size()))
    {
        formula[static_cast<size_t>(attrType - 1)] +=
            static_cast<float>(layers) * static_cast<float>(baseValue + (level - 1.0) * growthValue);
    }
}

void SingleBuff::Report(int index, bool isAdded) const
{
    if (Carrier && Services::clientBattleManager)
    {
        using Kind = BattleReport::Kind;
        // An attacker who is gone is written as 0, so that the end of the buff still gets into the
        // report.
        BattleReport::Of(Carrier->GetBattle())
            .Add(isAdded ? Kind::BuffAdded : Kind::BuffRemoved, Carrier->ActorId,
                 Attacker ? Attacker->ActorId : 0, GetSkillId(), Item->ItemID, index, layerCount);
    }
}

} // namespace TavGamePlay
