/*
 * Runs one buff from StartWork() to StopWork(). A buff without a duration applies its rows and
 * stops within the first call; the others are updated each frame, which polls their conditions,
 * runs due ticks and ends them when their time is up. A change of layers undoes the rows and
 * starts the schedule again without ending the buff. Since rows can end or restart the very buff
 * that runs them, the calls that apply or undo rows hold a shared pointer to it, look at isLive
 * again afterwards and compare `restarts`.
 */
#include "client/skills/buffs/SingleBuff.h"
#include "client/actors/Actor.h"
#include "client/base/Services.h"
#include "client/base/UpdateSimulator.h"
#include "client/battle/BattlePhase.h"
#include "client/heroes/Hero.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/services/Audio.h"
#include "client/skills/buffs/BuffManager.h"
#include "engine/core/Rounding.h"
#include "engine/scene/Node.h"

namespace TavGamePlay
{

using Client::InterruptBuffType;
using Client::Services;

namespace
{

constexpr float PollInterval = 0.1f;

Client::ObjectPool<SingleBuff> pool(15, Client::BattlePool::Wanted::OnDevice);

// In story mode Update() does nothing, so the buff's time stands still as well.
bool IsInStory(const Engine::Ref<Actor>& carrier)
{
    return carrier && BattlePhase::Of(carrier->GetBattle()).GetState() == BattleStates::StoryMode;
}

} // namespace

std::shared_ptr<SingleBuff> SingleBuff::Take()
{
    return pool.Take();
}

void SingleBuff::StartWork(const Context& given)
{
    const auto keep = shared_from_this();
    // The object comes from a pool, so what its last use left has to go. `restarts` runs on, as
    // only its differences matter.
    applied.assign(Item->Effects.size(), {});
    trackers.assign(Item->Effects.size(), {});
    changesByHeroNum = {};
    schedule = {};
    formula = {};
    effectDuration = 0;
    effectiveCount = 0;
    layersToCome.reset();
    context = given;
    layerCount = 1;
    isLive = true;
    if (Item->BuffDuration != 0) // others end in this call
    {
        Client::UpdateSimulator::OnUpdate().Add<&SingleBuff::Update>(*this);
    }
    ReadyToExcuteBuffEffect();
    if (isLive)
    {
        show.ShowBuffIcon();
    }
}

void SingleBuff::ReadyToExcuteBuffEffect()
{
    // Conditions are polled only for buffs without ticks of their own.
    schedule.isPolled = !Item->EffectConditions.empty() && Item->EffectCount == 0;
    if (Item->BuffDuration == 0)
    {
        // Applied and undone in one go: lasting rows of such a buff are taken back at once.
        EffectToTarget();
        StopWork();
    }
    else
    {
        const int start = restarts;
        Manager->InterruptBuffsByType(InterruptBuffType::Interrupt_By_SameType, -1, BuffKey, &Item->Effects);
        // Ending the others may have ended this buff or started it anew. In the second case the
        // inner run has already set up the schedule, and going on would do it twice.
        if (!isLive || start != restarts)
        {
            return;
        }
        show.PlayBuffParticleFx(Item->ParticleURL1, true);
        schedule.ticks.rule = Item->EffectTimer;
        schedule.ticks.count = Item->EffectCount;
        schedule.ticks.duration = Item->BuffDuration;
        // The ticks get the record's full duration, while the buff itself may end sooner: 10
        // seconds with a Tenacity of 0.3 make 7.
        effectDuration = GetDuration();
        schedule.isTimed = true;
        // A tick due at 0 comes now instead of with the next frame.
        if (schedule.ticks.GetNextTime() == 0)
        {
            HandleEffectByTime();
        }
    }
    Client::Audio::PlayEffect(Item->Audio1);
}

/// The tenacious shake off what holds them sooner.
float SingleBuff::GetDuration() const
{
    // One row of the abnormal family is enough to shorten the whole buff.
    const bool holds = std::any_of(
        Item->Effects.begin(), Item->Effects.end(),
        [](const EffectRow& row)
        { return !row.empty() && GetBuffFamily(GetRowType(row)) == Client::BuffTypes::AbnormalType; });
    const bool isTenacious = holds && Carrier->Hero && Carrier->Hero->Item;
    return isTenacious ? Item->BuffDuration * (1 - Carrier->Hero->Item->Tenacity) : Item->BuffDuration;
}

void SingleBuff::Update()
{
    if (isLive && !IsInStory(Carrier))
    {
        const auto keep = shared_from_this();
        CheckBuffEachFrame();
        HandleEffectByTime();
        show.UpdateLinkEffectBetweenTargets();
    }
}

void SingleBuff::CheckBuffEachFrame()
{
    if (schedule.isPolled && Carrier->GetState() == Actor::States::InCheckPointBattle)
    {
        schedule.pollTimer += Engine::Time::Delta();
        if (schedule.pollTimer >= PollInterval)
        {
            // Set to 0 instead of reduced by the interval, so a long frame leads to one look, not
            // several.
            schedule.pollTimer = 0;
            HandleTriggeredBuff();
        }
    }
}

void SingleBuff::HandleEffectByTime()
{
    if (!isLive || !schedule.isTimed)
    {
        return;
    }
    if (schedule.ticks.IsDue(schedule.timer))
    {
        // Ticks beyond the record's count are extra ones. With a count of 3, `done` is 0, 1 and 2
        // for its own; an extension's first finds 3.
        EffectToTarget(schedule.ticks.done++ >= schedule.ticks.count);
    }
    // Looked at after the tick, so that one due at the very end still applies.
    if (schedule.timer >= effectDuration)
    {
        StopWork();
    }
    schedule.timer += Engine::Time::Delta();
}

void SingleBuff::ImmediateAllEffect()
{
    const auto keep = shared_from_this();
    while (isLive && schedule.isTimed && !IsInStory(Carrier) && !schedule.ticks.IsOver())
    {
        // Jumps straight to the next tick. Each turn uses one up, and the buff ends on the way if
        // that time reaches its duration.
        schedule.timer = schedule.ticks.GetNextTime();
        HandleEffectByTime();
    }
}

void SingleBuff::HandleTriggeredBuff()
{
    // A CanEffectiveCount of 0 sets no limit.
    const auto isSpent = [this]
    { return Item->CanEffectiveCount != 0 && effectiveCount >= Item->CanEffectiveCount; };
    if (!isLive || (applying > 0 && isSpent())) // what its own rows set off doesn't count once it is spent
    {
        return;
    }
    const auto keep = shared_from_this();
    EffectToTarget();
    if (isSpent())
    {
        StopWork();
    }
}

void SingleBuff::ExtendTime(float seconds)
{
    const float interval = schedule.ticks.GetInterval();
    // With a tick every 2 seconds, 4 more seconds bring 2 more ticks. Without an interval only the
    // end moves.
    schedule.ticks.extra += interval > 0 ? Engine::ToInt(seconds / interval) : 0;
    effectDuration += seconds;
}

void SingleBuff::ChangeLayerCount(const Context& given, int change)
{
    if (!isLive)
    {
        return;
    }
    if (layersToCome) // the end of the old ones has brought another
    {
        *layersToCome += change;
        return;
    }
    const auto keep = shared_from_this();
    // Noted before the undoing, for ReapplyRows() to know which rows were in force.
    std::vector<size_t> held;
    for (size_t i = 0; i < applied.size(); ++i)
    {
        if (applied[i].times > 0)
        {
            held.push_back(i);
        }
    }
    ++restarts;
    // From here until the exchange below, a nested change is added to this number instead of
    // undoing the rows again: a change of 1 that sets off a cut of 1 comes to 0.
    layersToCome = change;
    show.ClearParticleFx(true);
    DoStopBuffJob();
    const int layers = *std::exchange(layersToCome, std::nullopt);
    if (!isLive) // what it undid has ended it
    {
        return;
    }
    changesByHeroNum = {};
    const Schedule before = std::exchange(schedule, {});
    schedule.pollTimer = before.pollTimer;
    // A plain repetition starts the time and the count of applications afresh.
    if (change == 1)
    {
        effectiveCount = 0;
    }
    else // it goes on where it was
    {
        schedule.timer = before.timer;
        schedule.ticks.done = before.ticks.done;
    }
    context = given;
    // At least one layer stays, whatever the cut, and a MaxLayers of 0 counts as 1. With 2 layers,
    // 5 more and a maximum of 4, the result is 4.
    layerCount = std::clamp(layerCount + layers, 1, std::max(Item->MaxLayers, 1));
    const int start = restarts;
    ReadyToExcuteBuffEffect();
    const bool willTick = schedule.isTimed && !schedule.ticks.IsOver();
    // Needed when no tick is left to bring the rows back with the new layers. If the buff was
    // restarted meanwhile, that run has seen to them.
    if (change != 1 && start == restarts && !willTick)
    {
        ReapplyRows(held);
    }
    if (isLive)
    {
        show.ShowBuffIcon();
    }
}

void SingleBuff::StopWork()
{
    if (!isLive)
    {
        return;
    }
    const auto keep = shared_from_this();
    // Cleared before the rows are undone, so that a nested StopWork() returns at once.
    isLive = false;
    ++restarts;
    Client::UpdateSimulator::OnUpdate().Remove<&SingleBuff::Update>(*this);
    DoStopBuffJob();
    show.RemoveBuffIcon();
    show.ClearLinkEffect();
    if (Manager)
    {
        // Leaves the manager before it goes back to the pool, or the manager would still list a
        // buff that can be taken for another use.
        Manager->TakeOut(BuffKey);
    }
    pool.Store(keep);
}

void SingleBuff::DoStopBuffJob()
{
    show.ClearParticleFx(false);
    for (size_t i = 0; i < applied.size() && i < Item->Effects.size(); ++i)
    {
        UndoRow(Item->Effects[i], static_cast<int>(i));
    }
    // The closing sound and particles are left out when the carrier's node is gone from view or
    // inactive.
    if (Carrier && Carrier->GetNode().IsActive())
    {
        Client::Audio::PlayEffect(Item->Audio3);
        show.PlayBuffParticleFx(Item->ParticleURL3, false);
    }
}

bool SingleBuff::HasTag(int buffType) const
{
    return std::find(Item->EffectType.begin(), Item->EffectType.end(), buffType) != Item->EffectType.end();
}

// A buff given without a skill counts as level 1.
int SingleBuff::GetSkillLevel() const
{
    return context.skill ? context.skill->Level : 1;
}

int SingleBuff::GetSkillId() const
{
    return context.skill ? context.skill->ItemID : 0;
}

} // namespace TavGamePlay
