/*
 * Puts a fighter into states such as stun, sheep or silence and takes it out again. The table
 * `states` says for each type which counters it raises, what the body does and which extra steps
 * run; AddState and RemoveState serve all of them and look up the entry by the row's type. Both
 * change the counters first, then let the body follow under a guard, then bring the silence flag
 * up to date. GetHindrance reads the same table, so its answers agree with what is counted.
 */
#include "client/actors/Actor.h"
#include "client/actors/ActorNews.h"
#include "client/actors/body/ForcedMotion.h"
#include "client/base/EventKeys.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BattleRunner.h"
#include "client/battle/Fighters.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/SingleBuff.h"
#include "engine/core/Guard.h"
#include "engine/core/Rounding.h"
#include "engine/scene/Node.h"

/// Rows that put their carrier into a state for as long as the buff lasts: counters, mostly, that others
/// read.
namespace TavGamePlay
{

using Client::BuffEffectType;
using Client::Services;
using TavNotification::Events;
using Counter = int BuffCounters::*;

namespace
{

constexpr int StoneColor = 12;
constexpr int NoSheep = -1;

/// `action` is what the body does: null: it notices nothing, "": it only stops.
struct State
{
    BuffEffectType type;
    // Places that an entry leaves out are null, and Count passes over them.
    std::array<Counter, 5> counters;
    const char* action = nullptr;
    void (*before)(SingleBuff& buff, const EffectRow& row) = nullptr; // the body does it
    void (*after)(SingleBuff& buff) = nullptr;
    // Gets the number of applications that are being undone, since the end comes once for all of
    // them.
    void (*beforeEnd)(SingleBuff& buff, int times) = nullptr;
    void (*afterEnd)(SingleBuff& buff) = nullptr;
};

void BecomeSheep(SingleBuff& buff, const EffectRow& row)
{
    // The model is optional: a row with nothing but its type counts as NoSheep.
    const int model = row.size() > 1 ? Engine::ToInt(row[1]) : NoSheep;
    buff.Carrier->Tell(News::BuffNamed{"sheep"});
    if (model == NoSheep)
    {
        // NoSheep takes the same call as the end of the state, so no model is put on here.
        buff.Carrier->OnChangeSheepEnd();
    }
    else
    {
        buff.Carrier->ChangeActorToSheep(model);
    }
}

void Soar(SingleBuff& buff)
{
    buff.Carrier->GetForcedMotion().Lift(buff.GetEffectDuration());
}

// Charm runs this at its start and at its end, both times after BeCharmed_Counter has changed, so
// the target is confirmed under the new count.
void ChooseTarget(SingleBuff& buff)
{
    buff.Carrier->ConfirmDefaultAttackTarget();
}

constexpr Counter Attack = &BuffCounters::CanNotAttack_Counter;
constexpr Counter Move = &BuffCounters::CanNotMove_Counter;
constexpr Counter Cast = &BuffCounters::CanNotCast_Counter;
constexpr Counter Stiff = &BuffCounters::Freeze_Counter;

// The fields go by position, so a nullptr keeps the place of a step that is left out. A type
// belongs here once, because the lookups take the first match. Invincible and NotDie have no
// action and leave the body alone.
constexpr State states[]{
    {BuffEffectType::Stun, {Attack, Move, Cast}, "BeStun"},
    {BuffEffectType::Sheep,
     {Attack, Move, Cast},
     "",
     BecomeSheep,
     nullptr,
     [](SingleBuff& buff, int) { buff.Carrier->OnChangeSheepEnd(); }},
    {BuffEffectType::Blind, {Attack}, ""},
    {BuffEffectType::Freeze, {Attack, Move, Cast, Stiff}, ""},
    {BuffEffectType::Sleep, {Attack, Move, Cast}, ""},
    {BuffEffectType::Wind,
     {Attack, Move, Cast, &BuffCounters::Immune_All_Effect_Counter, &BuffCounters::Immune_All_Buff_Counter},
     "",
     nullptr,
     [](SingleBuff& buff)
     {
         // One turn is added with each application, and the end takes them back together: three
         // applications are undone by Spin(-3).
         buff.Carrier->GetForcedMotion().Spin(1);
         Soar(buff);
     },
     [](SingleBuff& buff, int times) { buff.Carrier->GetForcedMotion().Spin(-times); }},
    {BuffEffectType::Silence, {Cast}, ""},
    {BuffEffectType::Fetter, {Attack, Move}, ""},
    {BuffEffectType::Charm,
     {&BuffCounters::BeCharmed_Counter, Cast},
     "",
     nullptr,
     ChooseTarget,
     nullptr,
     ChooseTarget},
    {BuffEffectType::Disarm, {Attack}, ""},
    {BuffEffectType::StrikeToFly, {Attack, Move, Cast}, "", nullptr, Soar},
    {BuffEffectType::Immobile, {Attack, Move, Cast, Stiff}, ""},
    {BuffEffectType::SoarInAir, {Attack, Move, Cast}, "BeStun", nullptr, Soar},
    {BuffEffectType::ForceStun, {Attack, Move, Cast}, "BeStun"},
    {BuffEffectType::Petrify,
     {Attack, Move, Cast, Stiff},
     "",
     nullptr,
     [](SingleBuff& buff) { buff.Carrier->ChangeActorColor(StoneColor); },
     nullptr,
     [](SingleBuff& buff) { buff.Carrier->ResetActorColor(); }},
    {BuffEffectType::Invincible, {&BuffCounters::Invincible_Counter}},
    {BuffEffectType::NotDie, {&BuffCounters::NotDie_Counter}},
    // Only counted.
    {BuffEffectType::Fear, {}},
    {BuffEffectType::Burning, {}},
    {BuffEffectType::Poison, {}},
    {BuffEffectType::Invisible, {}},
};

const State& GetState(const EffectRow& row)
{
    // The result is used without a test for the end of the table, so the row's type must be in it.
    // That holds for rows that come through GetAbnormalEffects, which makes its effects from this
    // same table.
    return *std::find_if(std::begin(states), std::end(states),
                         [&](const State& state) { return state.type == GetRowType(row); });
}

void Count(BuffManager& manager, const State& state, int change)
{
    for (const Counter counter : state.counters)
    {
        if (counter != nullptr)
        {
            int& count = manager.GetCounters().*counter;
            // Never below 0: a count of 1 that is lowered by 2 stays at 0, so the next state still
            // raises it to 1.
            count = std::max(count + change, 0);
        }
    }
}

/// The player's buttons go dark while the fighter cannot cast.
void SyncSilence(Actor& actor, const BuffManager& manager)
{
    // The exchange stores the new answer and hands back the old one, so the event goes out only
    // when the two differ. A second silence on top of the first announces nothing, and neither
    // does the end of one while the other still holds.
    if (std::exchange(actor.CanNotCastSkill, manager.CanNotCast()) != manager.CanNotCast())
    {
        TavNotification::NotificationCenter::GetInstance().Announce(
            manager.CanNotCast() ? Events::SKILL_IS_SILENCE : Events::SKILL_SILENCE_END,
            TavNotification::TavEventArgs().Set(TavNotification::EventKeys::ActorId, actor.ActorId));
    }
}

/// Round a boss the team walks together, or not at all.
void StopTeam(const Actor& actor)
{
    const Battle& battle = actor.GetBattle();
    const bool isCircling = BattlePhase::Of(battle).mode == BattleModes::BattleMode_B;
    BattleRunner* const runner = BattleRunner::Of(battle);
    // All of it must hold: there is a runner, the mode is BattleMode_B, the fighter has the player
    // tag and the players cannot move.
    if (runner != nullptr && isCircling && actor.GetNode().GetTag() == Client::Tags::Player &&
        !Fighters::Of(battle).CanPlayersMove())
    {
        runner->StopTeam();
    }
}

void AddState(SingleBuff& buff, const EffectRow& row, int, AppliedRow&)
{
    const State& state = GetState(row);
    BuffManager& manager = *buff.Manager;
    Actor& actor = *buff.Carrier;
    // Remembered before Count, to tell below whether this very state holds the fighter in place.
    const int heldBefore = manager.GetCounters().CanNotMove_Counter;
    manager.AbnormalBuffs.Add(static_cast<int>(state.type));
    Count(manager, state, 1);
    // True for a state that lists Move, even if another already held the fighter: 1 becomes 2.
    // Silence raises only Cast, so it does not stop the team.
    const bool isHeldNow = manager.GetCounters().CanNotMove_Counter > heldBefore;
    const auto showState = [&]
    {
        if (state.before != nullptr)
        {
            state.before(buff, row);
        }
        if (state.action != nullptr)
        {
            actor.AddAbnormalState(state.action);
        }
        // The steps above may have ended the buff. Lifting or recolouring the body then would come
        // after its undoing, with nothing left to take it back.
        if (state.after != nullptr && buff.IsLive())
        {
            state.after(buff);
        }
    };
    Engine::Guard("state", showState); // it holds all the same
    SyncSilence(actor, manager);
    if (isHeldNow)
    {
        StopTeam(actor);
    }
}

// Undoes all applications in one go: with a `times` of 3 the type is removed three times and its
// counters drop by 3, while the body's action is taken back once.
void RemoveState(SingleBuff& buff, const EffectRow& row, int, AppliedRow& applied)
{
    const State& state = GetState(row);
    BuffManager& manager = *buff.Manager;
    for (int i = 0; i < applied.times; ++i)
    {
        manager.AbnormalBuffs.Remove(static_cast<int>(state.type));
    }
    // Lowered before the body's steps, so the counts are right even if one of those fails, and
    // afterEnd already sees them without this buff.
    Count(manager, state, -applied.times);
    const auto endState = [&]
    {
        if (state.beforeEnd != nullptr)
        {
            state.beforeEnd(buff, applied.times);
        }
        if (state.action != nullptr)
        {
            buff.Carrier->RemoveAbnormalState();
        }
        if (state.afterEnd != nullptr)
        {
            state.afterEnd(buff);
        }
    };
    Engine::Guard("state", endState);
    // After the guard, so that the buttons follow the counters whatever became of the body's
    // steps.
    SyncSilence(*buff.Carrier, manager);
}

} // namespace

Hindrance GetHindrance(BuffEffectType type)
{
    // A type that is not in the table hinders nothing. Silence gives casts alone, Fetter gives
    // attacks and moves.
    const auto state = std::ranges::find(states, type, &State::type);
    const auto has = [&](Counter counter) {
        return state != std::end(states) &&
               std::ranges::find(state->counters, counter) != state->counters.end();
    };
    return {has(Attack), has(Move), has(Cast)};
}

std::span<const BuffEffect> GetAbnormalEffects()
{
    // Made at the first call and static, because the span that is returned only points into it.
    static const auto effects = []
    {
        std::array<BuffEffect, std::size(states)> made;
        std::transform(std::begin(states), std::end(states), made.begin(),
                       [](const State& state) {
                           // One column is enough here: the sheep's model, the one further number
                           // read in these functions, may be missing.
                           return WithBuff({state.type, "state", 1, AddState, RemoveState});
                       });
        return made;
    }();
    return effects;
}

} // namespace TavGamePlay
