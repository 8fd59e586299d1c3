/*
 * Applies and ends buff rows that last for a time, and GetTimingEffects pairs each type with its
 * start and, where there is one, its end. What an end must take back is remembered between the two
 * calls: in the AppliedRow (times and value), in the buff's trackers and changes by hero number,
 * or in the counters of the buff manager. The count in times already includes the running
 * application when a start handler is called, so a handler that declines takes one off again.
 * Starts and ends must be changed together, or an attribute or counter stays shifted after the
 * buff.
 */
#include "client/actors/ActorNews.h"
#include "client/actors/body/CircleWalk.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/mind/ClientActor.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/base/Tags.h"
#include "client/battle/BattleReport.h"
#include "client/battle/BossCircle.h"
#include "client/battle/Fighters.h"
#include "client/config/DescriptionFormatter.h"
#include "client/config/GlobalSetting.h"
#include "client/heroes/BattleTerms.h"
#include "client/heroes/Hero.h"
#include "client/records/HeroRecords.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/RowActions.h"
#include "client/skills/buffs/SingleBuff.h"
#include "engine/core/Rounding.h"
#include "engine/scene/Node.h"

/// Timing rows that change what their carrier is: its attributes, its walk, its looks, its skills.
namespace TavGamePlay
{

using Client::BattleSide;
using Client::BuffEffectType;
using Client::Services;
using Engine::ToInt;
using FieldState = Actor::InCheckPointBattleState;
using TavNotification::Events;
using TavNotification::NotificationCenter;

namespace
{

using Row = const EffectRow&;

// Attributes that follow the number of heroes.

constexpr int ByAllies = 1;
constexpr int ByEnemies = 2;

// The camp is looked up from the actor's own side, so Player means his own camp, himself included.
// The fallen and traps don't count.
int CountCamp(const Actor& actor, BattleSide camp)
{
    const auto& fighters = Fighters::Of(actor.GetBattle()).GetCamp(actor.Side, camp);
    return static_cast<int>(std::count_if(fighters.begin(), fighters.end(),
                                          [](const auto& one)
                                          { return IsLiving(one) && one->ActorType != ActorType::Trap; }));
}

// Replaces the share given last time instead of adding to it: the old amount is taken off, then
// the new one is put on. If three allies at 10 gave 30 and one falls, the hero gets -30 and +20
// and keeps 20. The amount is held by side and attribute, which is why it is a reference that gets
// overwritten between the two calls.
void SetByHeroNum(SingleBuff& buff, Row row, float value)
{
    const int attribute = ToInt(row[1]);
    float& current = Client::GetOrAdd(buff.GetChangesByHeroNum(ToInt(row[4]) == ByEnemies), attribute);
    buff.Carrier->Hero->SetBattleAttributes(attribute, -current);
    current = value;
    buff.Carrier->Hero->SetBattleAttributes(attribute, current);
    if (BattleReport& report = BattleReport::Of(buff.Carrier->GetBattle()); report.IsOn())
    {
        report.AddAttribute(buff.Carrier->ActorId, attribute, current);
    }
}

void ChangeByHeroNum(SingleBuff& buff, Row row, int, AppliedRow& applied)
{
    // A side that is neither of the two changes nothing and doesn't count as applied.
    const int side = ToInt(row[4]);
    if (side != ByAllies && side != ByEnemies)
    {
        --applied.times;
        return;
    }
    // The carrier is among his own camp and is taken out again: five living allies with him make
    // 4, and at 10 each the share is 40. The floor of 0 matters when he no longer counts as living
    // himself.
    const int heroes = side == ByEnemies ? CountCamp(*buff.Carrier, BattleSide::Enemy)
                                         : std::max(CountCamp(*buff.Carrier, BattleSide::Player) - 1, 0);
    SetByHeroNum(buff, row, static_cast<float>(buff.AtSkillLevel(row)) * static_cast<float>(heroes));
}

// A share of 0 takes off the last one and leaves 0 behind, so ending once more would change
// nothing.
void EndByHeroNum(SingleBuff& buff, Row row, int, AppliedRow&)
{
    SetByHeroNum(buff, row, 0);
}

/// What a change of health brings, for good.
void ChangeByHp(SingleBuff& buff, Row row, int index, AppliedRow&)
{
    // Any other number in row[1] lets both directions through.
    constexpr int onlyLosses = 1;
    constexpr int onlyGains = 2;
    Client::Hero& hero = *buff.Carrier->Hero;
    const float now = hero.GetHP();
    // The reading is renewed before anything is tested, so a change that the direction filters out
    // is dropped and not added to the next one.
    const float last = std::exchange(buff.GetTracker(index).last, now);
    float change = now - last;
    const int direction = ToInt(row[1]);
    const float step = static_cast<float>(row[3]);
    // A last reading of 0 means that there is none yet, so the first call only records. A rise
    // from no health at all is passed over for the same reason. The test of step also guards the
    // division below.
    if (last == 0 || step == 0 || (direction == onlyLosses && change >= 0) ||
        (direction == onlyGains && change <= 0))
    {
        return;
    }
    if (ToInt(row[2]) == 1)
    {
        // With 1 in row[2] the change becomes a share of full health, and row[3] is then a share
        // too.
        change = hero.GetMaxHP() > 0 ? change / hero.GetMaxHP() : 0;
    }
    // Parts of a step count in proportion. From 800 to 700 of 1000 is -0.1 as a share; with a step
    // of 0.1 and 5 in row[6] the value is -5, and a step of -0.1 would turn the loss into +5.
    const float value = (change / step) * static_cast<float>(row[6]);
    if (ToInt(row[4]) == 1)
    {
        // With 1 in row[4] the value goes to rage and the attribute in row[5] isn't read.
        ChangeRage(hero, value);
    }
    else
    {
        hero.SetBattleAttributes(ToInt(row[5]), value);
    }
}

void ForgetHp(SingleBuff& buff, Row, int index, AppliedRow&)
{
    // Sets the tracker back to "no reading", so that a later start doesn't count what happened to
    // the health in between.
    buff.GetTracker(index).last = 0;
}

/// Skill effects for every so much of health or rage. However many start, one step is taken off.
void TriggerByChange(SingleBuff& buff, Row row, int index, AppliedRow&)
{
    Client::Hero& hero = *buff.Carrier->Hero;
    SingleBuff::Tracker& tracker = buff.GetTracker(index);
    // row[1] chooses what is watched and row[2] what it is measured against, each on its own; the
    // change is a true share only if both name the same kind.
    const float now = ToInt(row[1]) == 1 ? hero.GetHP() : hero.CKLValue;
    const float whole =
        ToInt(row[2]) == 1 ? hero.GetMaxHP() : TavAux::GlobalSetting::GetValueByName("MaxCKLValue");
    const float step = static_cast<float>(row[3]);
    const float last = std::exchange(tracker.last, now);
    const float change = now - last;
    // The first reading has nothing to be compared with, so it only sets the starting point and
    // clears the sum.
    if (last == 0)
    {
        tracker.sum = 0;
        return;
    }
    // Only changes in the direction of the step's sign are gathered; the others move the reading
    // but leave the sum alone. A step of 0 ends here too, before it could divide.
    if (change * step <= 0 || whole <= 0)
    {
        return;
    }
    const float sum = tracker.sum + change / whole;
    // With a step of 0.1, a sum of 0.02 and a rise of 0.3 the new sum is 0.32: three effects start
    // and 0.22 is kept. A sum that just equals the step starts nothing yet. For a negative step
    // both signs turn and the result is the same. The sum is stored before the effects start, so a
    // change of health that one of them causes meets the new value.
    tracker.sum = std::abs(sum) > std::abs(step) ? sum - step : sum;
    // Both ends are looked at again before each start, since an effect may have removed the
    // attacker or the carrier.
    for (int left = std::abs(sum) > std::abs(step) ? ToInt(sum / step) : 0;
         left > 0 && buff.Attacker && buff.Carrier; --left)
    {
        StartSkillEffect(buff, ToInt(row[4]), *buff.Attacker);
    }
}

/// How the player's team walks round a boss.
void ChangeTeam(const SingleBuff& buff, Row row, float value)
{
    const int index = ToInt(row[1]);
    // A number outside the list, a negative one included, throws here instead of writing
    // elsewhere.
    BossCircle::Of(buff.Carrier->GetBattle()).TeamBuffs.at(static_cast<size_t>(index)) += value;
    // These three bear on the speed of the team's walk, so its listeners are told to work it out
    // again.
    if (index >= 1 && index <= 3)
    {
        NotificationCenter::GetInstance().Announce(Events::REFRESH_TEAM_MOVE_SPEED);
    }
}

void AddTeamAttribute(SingleBuff& buff, Row row, int, AppliedRow& applied)
{
    // The numbers belong to the player's team as a whole, so a carrier on another side declines
    // the row.
    if (buff.Carrier->Side != BattleSide::Player)
    {
        --applied.times;
        return;
    }
    // The amount is kept because layers and skill level may differ by the time of the end: if 3
    // layers at 20 added 60, then 60 is taken off, whatever the buff has by then.
    applied.value = static_cast<float>(buff.GetLayerCount()) * static_cast<float>(buff.AtSkillLevel(row));
    ChangeTeam(buff, row, static_cast<float>(applied.value));
}

void EndTeamAttribute(SingleBuff& buff, Row row, int, AppliedRow& applied)
{
    ChangeTeam(buff, row, -static_cast<float>(applied.value));
}

// The walk.

/// Whom no player leads.
bool IsLedByBuffs(const Actor& actor)
{
    const std::string& tag = actor.GetNode().GetTag();
    return tag == Client::Tags::Alliance || tag == Client::Tags::Npc ||
           (actor.ActorType == ActorType::Summon && actor.Side == BattleSide::Enemy);
}

void MoveAround(SingleBuff& buff, Row row, int, AppliedRow& applied)
{
    if (!IsLedByBuffs(*buff.Carrier))
    {
        --applied.times;
        return;
    }
    // The row counts once, however often it is applied: a second application arrives with times at
    // 2, adds 0 and is set back to 1. It still renews the direction and speed below, and the end
    // takes off exactly one.
    buff.Manager->GetCounters().Moving_Around_Target_Counter += applied.times == 1 ? 1 : 0;
    applied.times = 1;
    if (auto* actor = dynamic_cast<ClientActor*>(buff.Carrier.Get()))
    {
        // row[1] gives the direction and row[2] the speed, so -1 and 30 make -30.
        actor->MoveAroundBuffDirection = static_cast<float>(ToInt(row[1])) * static_cast<float>(row[2]);
        actor->StartAroundTargetBySpeed(actor->MoveAroundBuffDirection);
    }
}

void EndMoveAround(SingleBuff& buff, Row, int, AppliedRow&)
{
    // If the row ends while its buff lives on, the walk isn't halted and only the counter goes
    // down.
    if (!buff.IsLive())
    {
        buff.Carrier->GetCircling().Halt();
        auto* actor = dynamic_cast<ClientActor*>(buff.Carrier.Get());
        if (actor != nullptr && !actor->IsTurnedOn(FieldState::NormalAttacking | FieldState::SkillAttacking))
        {
            actor->AdjustActorBehaviour();
        }
    }
    int& counter = buff.Manager->GetCounters().Moving_Around_Target_Counter;
    // Held at 0, so that an end without a counted start can't push it below and swallow a later
    // one.
    counter = std::max(counter - 1, 0);
}

void MoveToPlace(SingleBuff& buff, Row row, int, AppliedRow& applied)
{
    Actor& actor = *buff.Carrier;
    // In a client battle the walk is for those whom buffs lead; elsewhere each carrier takes it.
    if (Client::BattleTerms::Of(buff.Carrier->GetBattle()).IsClientBattle() && !IsLedByBuffs(actor))
    {
        --applied.times;
        return;
    }
    // The angle is measured from the world's forward axis, not from where the actor looks. 90
    // degrees and a distance of 5 lead to a place 5 further along x.
    const auto turn = glm::angleAxis(glm::radians(static_cast<float>(row[1])), Engine::Vector3(0, 1, 0));
    actor.MoveToTargetPos =
        actor.GetNode().GetPosition() + turn * Engine::Vector3(0, 0, 1) * static_cast<float>(row[2]);
    ++buff.Manager->GetCounters().Moving_To_Target_Pos_Counter; // 0 again on arrival
    actor.TurnOnBattleState(FieldState::MovingToTargetPosition);
}

void EndMoveToPlace(SingleBuff& buff, Row, int, AppliedRow& applied)
{
    int& counter = buff.Manager->GetCounters().Moving_To_Target_Pos_Counter;
    // Each application added one, so all of them go at once. The floor is needed because the
    // counter may already be 0 after an arrival.
    counter = std::max(counter - applied.times, 0);
    buff.Carrier->TurnOffBattleState(FieldState::MovingToTargetPosition);
}

void AddRotationSpeed(SingleBuff& buff, Row row, int, AppliedRow&)
{
    buff.Manager->GetCounters().BulletRotationSpeed += static_cast<float>(row[1]);
}

void EndRotationSpeed(SingleBuff& buff, Row row, int, AppliedRow& applied)
{
    // Every application added row[1], so three of them at 10 take off 30. Other rows that turn the
    // bullets keep their part of the sum.
    buff.Manager->GetCounters().BulletRotationSpeed -=
        static_cast<float>(applied.times) * static_cast<float>(row[1]);
}

// The looks.

void ChangeColor(SingleBuff& buff, Row row, int, AppliedRow&)
{
    buff.Carrier->ChangeActorColor(ToInt(row[1]));
}

void EndColor(SingleBuff& buff, Row, int, AppliedRow&)
{
    buff.Carrier->ResetActorColor();
}

void ChangeModel(SingleBuff& buff, Row row, int, AppliedRow& applied)
{
    const auto& models = buff.Carrier->Hero->CharacterItem->EvolveModelURL;
    // Models are numbered from 1 in the row, so 1 picks the first entry of the list.
    const int number = ToInt(row[1]);
    if (number < 1 || static_cast<size_t>(number) > models.size()) // it keeps the one it wears
    {
        --applied.times;
        return;
    }
    buff.Carrier->ChangeActorAvatar(models[static_cast<size_t>(number) - 1]);
}

void EndModel(SingleBuff& buff, Row, int, AppliedRow&)
{
    // Goes back to the character's basic model, not to one that another row may have put on
    // before.
    buff.Carrier->ChangeActorAvatar(buff.Carrier->Hero->CharacterItem->ModelURL);
}

/// One factor, however often it was applied: a size is only seen.
void ChangeScale(SingleBuff& buff, Row row, int, AppliedRow& applied)
{
    const float factor = static_cast<float>(row[1]);
    // A factor of 0 or less is declined here, and that is what lets EndScale divide by it.
    if (factor <= 0)
    {
        --applied.times;
    }
    else if (applied.times == 1)
    {
        buff.Carrier->ChangeAvatarScale(factor);
    }
}

void EndScale(SingleBuff& buff, Row row, int, AppliedRow&)
{
    // The reciprocal undoes the one factor that was put on, and leaves factors from other rows in
    // place: 2 at the start, 0.5 at the end.
    buff.Carrier->ChangeAvatarScale(1 / static_cast<float>(row[1]));
}

void ShowBubble(SingleBuff& buff, Row row, int, AppliedRow&)
{
    // The text is found by a key made from row[2], so 7 gives chat_bubble_7.
    const std::string key = Engine::Concat("chat_bubble_", ToInt(row[2]));
    buff.Carrier->Tell(
        News::Speaking{Client::DescriptionFormatter::GetInstance().DescFormat(key), ToInt(row[1]) == 1});
}

void EndBubble(SingleBuff& buff, Row, int, AppliedRow&)
{
    buff.Carrier->Tell(News::Speaking{"", false});
}

void ShowViolence(SingleBuff& buff, Row, int, AppliedRow&)
{
    buff.Carrier->Tell(News::Violent{});
    NotificationCenter::GetInstance().Announce(Events::LUA_EVENT_REFRESH_BOSS_VIOLENT,
                                               NotificationCenter::Array());
}

// The skills.

void ChangeSkill(SingleBuff& buff, Row row, int, AppliedRow&)
{
    buff.Carrier->GetActorSkillManager()->ChangeActorSkill(ToInt(row[1]), ToInt(row[2]), ToInt(row[3]) == 1,
                                                           false);
}

void EndChangeSkill(SingleBuff& buff, Row row, int, AppliedRow&)
{
    // The two skills change places against the start, so the second gives way to the first, and
    // the last argument marks the way back.
    buff.Carrier->GetActorSkillManager()->ChangeActorSkill(ToInt(row[2]), ToInt(row[1]), ToInt(row[3]) == 1,
                                                           true);
}

void IntensifySkill(SingleBuff& buff, Row row, int, AppliedRow& applied)
{
    // Keeps the layers that went in, so that the end hands back the same count even if the buff
    // has gained or lost some since.
    applied.value = buff.GetLayerCount();
    buff.Carrier->Hero->IntensiveSkill(row, true, buff.GetLayerCount());
}

void EndIntensifySkill(SingleBuff& buff, Row row, int, AppliedRow& applied)
{
    buff.Carrier->Hero->IntensiveSkill(row, false, ToInt(applied.value));
}

} // namespace

std::span<const BuffEffect> GetTimingEffects()
{
    // AddBuffLayer and Robot_Move_Buff stand here without handlers. The entries that end in true
    // are those whose handlers work from a remembered amount in the buff, a tracker or a share by
    // hero number. A nullptr or a left-out end means that nothing is taken back.
    static constexpr BuffEffect effects[]{
        {BuffEffectType::Change_Atrributes_By_HeroNum, "Change_Atrributes_By_HeroNum", 5, ChangeByHeroNum,
         EndByHeroNum, true},
        {BuffEffectType::ChangeColor, "ChangeColor", 2, ChangeColor, EndColor},
        WithBuff({BuffEffectType::ChangeAavatar, "ChangeAavatar", 2, ChangeModel, EndModel}),
        WithBuff({BuffEffectType::ChangeSkill, "ChangeSkill", 4, ChangeSkill, EndChangeSkill}),
        {BuffEffectType::AddBuffLayer, "AddBuffLayer"},
        WithBuff({BuffEffectType::ChatBubble, "ChatBubble", 3, ShowBubble, EndBubble}),
        WithBuff({BuffEffectType::Change_Team_Attributes, "Change_Team_Attributes", 3, AddTeamAttribute,
                  EndTeamAttribute}),
        WithBuff({BuffEffectType::NPC_Move_Buff, "NPC_Move_Buff", 3, MoveAround, EndMoveAround}),
        WithBuff({BuffEffectType::Change_Avatar_Scale, "Change_Avatar_Scale", 2, ChangeScale, EndScale}),
        WithBuff({BuffEffectType::Play_Violent_Effect, "Play_Violent_Effect", 1, ShowViolence}),
        {BuffEffectType::Robot_Move_Buff, "Robot_Move_Buff"},
        WithBuff(
            {BuffEffectType::Change_Skill_Param, "Change_Skill_Param", 3, IntensifySkill, EndIntensifySkill}),
        WithBuff({BuffEffectType::Move_To_Target_Pos, "Move_To_Target_Pos", 3, MoveToPlace, EndMoveToPlace}),
        {BuffEffectType::Change_Attributes_By_HP, "Change_Attributes_By_HP", 7, ChangeByHp, ForgetHp, true},
        WithBuff({BuffEffectType::Rotation_Bullet_And_Actor, "Rotation_Bullet_And_Actor", 2, AddRotationSpeed,
                  EndRotationSpeed}),
        {BuffEffectType::Trigger_New_Effect_By_HP_Or_CKL_Change, "Trigger_New_Effect_By_HP_Or_CKL_Change", 5,
         TriggerByChange, nullptr, true},
    };
    return effects;
}

} // namespace TavGamePlay
