/*
 * Plays out small fights between a hero and a foe to pin down how buffs begin, tick, stack,
 * trigger, shield and end. A test builds a buff from rows of numbers, gives it to a fighter on
 * behalf of another, lets simulated time pass, and then reads HP, armour, counters or the
 * carrier's list of buffs. Two kinds of detour exist: some tests call the buff manager directly
 * because they need a school or a skill along with the buff, and the later ones load JSON tables
 * and let the skill effect manager hand out the buffs. The figures depend on the order of these
 * calls, since HP and remaining buffs carry over from one step of a test to the next.
 */
#include "client/actors/body/ActorFramesEvents.h"
#include "client/actors/body/ActorMouseEvents.h"
#include "client/actors/body/CircleWalk.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/mind/ClientActor.h"
#include "client/assets/ObjectProperties.h"
#include "client/base/NotificationCenter.h"
#include "client/battle/BattleReport.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/Hero.h"
#include "client/records/HeroRecords.h"
#include "client/records/StaticConfigManager.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/ClickButtonSkillBehaviour.h"
#include "client/skills/buffs/RowNumbers.h"
#include "client/skills/buffs/SingleBuff.h"
#include "client/skills/effects/SkillEffectManager.h"
#include "tests/support/BuffField.h"
#include "tests/support/Tables.h"

namespace
{

using namespace TavGamePlay;
using Client::BuffItem;
using Client::HeroAttributes;
using Client::InterruptBuffType;
using Client::SkillTriggerCondition;
using Engine::Node;
using testing::ElementsAre;

// The fighters, the clock and the helpers for making and giving buffs come from the base class;
// added here are the ways to watch losses over time and to match them.
class Buffs : public Testing::BuffField
{
protected:
    // Both fighters are made plain first because the tests compare exact losses, such as 10 HP for
    // a row of 10. Fighters that a test adds itself are not covered by this: it makes them plain
    // too, or asks only whether a value rose or fell.
    Buffs()
    {
        MakePlain(hero);
        MakePlain(foe);
    }

    /// When it lost how much, in steps of 20 ms from now on; the first counts what has happened before.
    std::vector<std::pair<int, float>> Watch(const Actor& actor, float seconds, float before)
    {
        std::vector<std::pair<int, float>> losses;
        for (int time = 0; time <= static_cast<int>(seconds * 1000); time += 20)
        {
            // Looking comes before stepping, so a loss that happened before the call is noted at
            // time 0. The comparison is exact and the noted value is a difference: a gain would
            // appear as a negative loss, and two hits within one step as a single sum.
            if (const float now = GetHP(actor); now != before)
            {
                losses.emplace_back(time, before - now);
                before = now;
            }
            Step();
        }
        return losses;
    }
    // Ends the running skill effects by event instead of by waiting for them, so that the next
    // effect in a test starts with none left over.
    static void ClearEffects()
    {
        TavNotification::NotificationCenter::GetInstance().PostNotification(
            TavNotification::Events::CLEAR_ALL_BATTLE_EFFECT);
    }
    static float GetArmour(const Actor& actor) { return actor.Hero->GetArmorClass(); }
    // Allows two steps of 20 ms either way for the time but nothing for the amount: At(300, 10)
    // accepts 260 to 340 ms and a loss of exactly 10.
    static auto At(int time, float loss)
    {
        return testing::Pair(testing::AllOf(testing::Ge(time - 40), testing::Le(time + 40)), loss);
    }
};

TEST_F(Buffs, ApplyTheirRowsWhenTheirTicksAreDue)
{
    // Gives the buff and returns the HP from before that. As the call stands among the arguments
    // of Watch, the buff is already at work when watching begins, and a first tick at once still
    // counts as a loss at time 0.
    const auto start = [this](int timer, std::vector<std::vector<double>> rows)
    {
        const auto buff = Make(1, std::move(rows));
        // Three ticks in 0.9 s make a spacing of 0.3 s. Timer 1 puts them at the start of each
        // stretch (0, 300, 600 ms), timer 2 at its end (300, 600, 900 ms), and timer 0 ignores the
        // spacing and spends them on successive steps (0, 20, 40 ms).
        buff->BuffDuration = 0.9f;
        buff->EffectCount = 3;
        buff->EffectTimer = timer;
        const float before = GetHP(foe);
        Give(foe, buff, hero);
        return before;
    };
    const std::vector<double> hurt{Holy, 0, 10, 0, 0};
    // Watching for 1.5 s outlasts the 0.9 s of the buff, so it is gone before the next line gives
    // another one with the same id.
    EXPECT_THAT(Watch(foe, 1.5f, start(1, {hurt})), ElementsAre(At(0, 10), At(300, 10), At(600, 10)));
    EXPECT_THAT(Watch(foe, 1.5f, start(2, {hurt})), ElementsAre(At(300, 10), At(600, 10), At(900, 10)));
    EXPECT_THAT(Watch(foe, 1.5f, start(0, {hurt})), ElementsAre(At(0, 10), At(20, 10), At(40, 10)));
    EXPECT_TRUE(foe.GetBuffManager()->GetAllBuffs().empty());
}

TEST_F(Buffs, CarryOneCopyOfAnAttributeForAllTheirLayers)
{
    // The same buff is given four times. Each of the first three adds a layer and 10 armour, while
    // the fourth changes neither, so armour stays at layers times 10 and does not pile up with the
    // number of gifts.
    const auto buff = MakeLasting(1, {{Attribute, Armour, 10}}, 1);
    std::vector<std::pair<int, float>> seen;
    for (int i = 0; i < 4; ++i)
    {
        const SingleBuff* given = Give(foe, buff, hero);
        seen.emplace_back(given->GetLayerCount(), GetArmour(foe));
    }
    EXPECT_THAT(seen, ElementsAre(std::pair(1, 10), std::pair(2, 20), std::pair(3, 30), std::pair(3, 30)));

    // Cut to two layers it goes on with their worth, without hurting again.
    const float hp = GetHP(foe);
    // Takes one of the three layers of buff 1, so its armour must go from 30 to 20. Reapplying the
    // whole worth without first removing the old one would give 50.
    Give(foe, Make(2, {{138, 1, 1}}), hero);
    EXPECT_EQ(GetArmour(foe), 20);
    EXPECT_EQ(GetHP(foe), hp);
    // Longer than the one second the buff lasts. Armour must come back to exactly 0, which shows
    // that the end takes off what two layers are worth and not the three it once had.
    Fight(1.2f);
    EXPECT_EQ(GetArmour(foe), 0);
}

TEST_F(Buffs, HoldAFighterUntilTheLastOfThemEnds)
{
    // Stuns on each of its five ticks, yet must count as one holder. If ticks were counted singly
    // and only one taken back at the end, the counters compared below would not return to their
    // initial state.
    const auto manyTicks = Make(1, {{Stun}});
    manyTicks->BuffDuration = 0.5f;
    manyTicks->EffectCount = 5;
    manyTicks->EffectTimer = 1;
    Give(foe, manyTicks, hero);
    Give(foe, MakeLasting(2, {{Stun}}, 1), hero);
    // At 0.7 s the stun of 0.5 s is over and the one of 1 s still runs, so the foe has to stay
    // held. The further 0.5 s make 1.2 s, past the end of both.
    Fight(0.7f);
    EXPECT_TRUE(foe.GetBuffManager()->CanNotMove());
    EXPECT_TRUE(foe.CanNotCastSkill);
    Fight(0.5f);
    EXPECT_EQ(foe.GetBuffManager()->GetCounters(), BuffCounters());
    EXPECT_FALSE(foe.CanNotCastSkill);
}

/// What holds them, and nothing else.
TEST_F(Buffs, LeaveTheTenaciousSooner)
{
    // The item is copied before it is changed, and the copy put in its place, because the original
    // is held by a shared pointer and others may be reading the same record.
    const auto tenacious = std::make_shared<Client::HeroItem>(*foe.Hero->Item);
    tenacious->Tenacity = 0.5f;
    foe.Hero->Item = tenacious;
    Give(foe, MakeLasting(1, {{Stun}}, 1), hero);
    Give(foe, MakeLasting(2, {{Attribute, Armour, 10}}, 1), hero);
    // A tenacity of 0.5 halves the stun of 1 s. At 0.45 s it must still hold and at 0.6 s no
    // longer, while the armour, also given for 1 s, has to be there at both times.
    Fight(0.45f);
    EXPECT_TRUE(foe.GetBuffManager()->CanNotMove());
    Fight(0.15f);
    EXPECT_FALSE(foe.GetBuffManager()->CanNotMove());
    EXPECT_EQ(GetArmour(foe), 10);
}

TEST_F(Buffs, StealTheLifeOfAHitOnce)
{
    constexpr double stealLife = 114;
    hero.Hero->SetHP(1000);
    // This is the damage that the row turns into life: 1000 + 200 = 1200. It is set once, before
    // the loop, so the second buff must find it spent; otherwise it would heal another 200.
    hero.Hero->JobSkillRealDamage = 200;
    for (int i = 0; i < 2; ++i)
    {
        Give(hero, Make(1, {{stealLife}}), hero);
        EXPECT_EQ(GetHP(hero), 1200);
    }
}

/// What each of the conditions is: the waiting buff gives armour when it goes off.
TEST_F(Buffs, WaitForWhatTheyAreToldToWaitFor)
{
    using C = SkillTriggerCondition;
    const std::vector<double> blow{101, 0, 10, 0, 0};
    const std::vector<double> spell{103, 0, 10, 0, 0};
    const std::vector<double> heal{Heal, 0, 10, 0, 0};
    // SetBattleAttributes adds to what is there, which is why the cases below undo a change by
    // passing the same number with a minus sign.
    const auto change = [](Actor& actor, HeroAttributes attribute, float value)
    { actor.Hero->SetBattleAttributes(static_cast<int>(attribute), value); };
    // These two exist to die in the last two cases. The foe cannot serve for that, as it still has
    // to strike the hero after the loop, and the cases about numbers of fighters come earlier,
    // while both still stand.
    Actor& friendly = Add(Bandit, Side::Player, {2, 0, 0});
    Actor& prey = Add(Bandit, Side::Enemy, {5, 0, 0});
    const struct
    {
        C condition;
        std::function<void()> cause;
    } cases[]{
        {C::Trigger_By_After_GetDamage, [&] { Give(hero, Make(50, {blow}), foe); }},
        {C::Trigger_By_GetDamage_Physical, [&] { Give(hero, Make(50, {blow}), foe); }},
        {C::Trigger_By_GetDamage_Spell, [&] { Give(hero, Make(50, {spell}), foe); }},
        {C::Trigger_By_After_HpChange, [&] { Give(hero, Make(50, {spell}), foe); }},
        {C::Trigger_By_Cure, [&] { Give(hero, Make(50, {heal}), foe); }},
        {C::Trigger_By_GetDamage_Percent_30,
         [&] {
             // Sized from the maximum HP so that the hit is just above three tenths of it,
             // whatever the hero's HP may be.
             Give(hero, Make(50, {{Holy, 0, 0.31 * hero.Hero->GetMaxHP(), 0, 0}}), foe);
         }},
        {C::Trigger_By_Block,
         [&]
         {
             change(hero, HeroAttributes::BlockChancePercent, 1);
             Give(hero, Make(50, {blow}), foe);
             change(hero, HeroAttributes::BlockChancePercent, -1);
         }},
        {C::Trigger_By_Target_Critical_Damage,
         [&]
         {
             change(foe, HeroAttributes::CriticalChancePercent, 1);
             Give(hero, Make(50, {blow}), foe);
             change(foe, HeroAttributes::CriticalChancePercent, -1);
         }},
        {C::Trigger_By_Attacker_Critical_Damage,
         [&]
         {
             change(hero, HeroAttributes::CriticalChancePercent, 1);
             Give(foe, Make(50, {blow}), hero);
             change(hero, HeroAttributes::CriticalChancePercent, -1);
         }},
        {C::Trigger_By_Miss,
         [&]
         {
             change(hero, HeroAttributes::DodgeChancePercent, 9);
             Give(hero, Make(50, {blow}), foe);
             change(hero, HeroAttributes::DodgeChancePercent, -9);
         }},
        {C::Trigger_By_EnemysNum, [&] { hero.GetBuffManager()->StartCheckPointBattle(); }},
        {C::Trigger_By_TeamMemberNum, [&] { hero.GetBuffManager()->StartCheckPointBattle(); }},
        {C::Trigger_By_EnemyDead, [&] { prey.SetActorToDead(); }},
        {C::Trigger_By_PlayerDead, [&] { friendly.SetActorToDead(); }},
    };
    for (const auto& one : cases)
    {
        // With a trigger condition set, giving the buff must not apply its row yet, hence the
        // check for 0 armour before the cause. The 100 s keep it from running out while it waits.
        const auto waiting = Make(60, {{Attribute, Armour, 7}});
        waiting->BuffDuration = 100;
        waiting->TriggerCondition = one.condition;
        SingleBuff* buff = Give(hero, waiting, hero);
        EXPECT_EQ(GetArmour(hero), 0);
        one.cause();
        // Asks for more than 0 and not for 7, because one cause may set the buff off several times
        // and each time may leave armour behind.
        EXPECT_GT(GetArmour(hero), 0) << static_cast<int>(one.condition);
        // Puts the hero back for the next case: the waiting buff is stopped, remaining armour is
        // taken off by adding its negative, and HP is filled up so that the hits of many cases do
        // not add up to a death.
        buff->StopWork();
        hero.Hero->SetBattleAttributes(static_cast<int>(Armour),
                                       -GetArmour(hero)); // copies of further triggers
        hero.Hero->SetHeroHP();
        Step();
    }

    // What can still be said before and after one's own death.
    const auto lastWill = Make(61, {{Holy, 0, 5, 0, 0}});
    lastWill->BuffDuration = 100;
    lastWill->TriggerCondition = C::Trigger_By_After_MySelfDead;
    const auto rescue = Make(62, {{403}});
    rescue->BuffDuration = 100;
    rescue->TriggerCondition = C::Trigger_By_Before_MySelfDead;
    // The same hit of a million is dealt twice. With the rescue waiting, the hero is left with 1
    // HP; once it is stopped, nothing intervenes and the hero dies. The pointer is kept for that
    // stop.
    SingleBuff* rescued = Give(hero, rescue, hero);
    Give(hero, Make(50, {{Holy, 0, 1e6, 0, 0}}), foe);
    EXPECT_FALSE(hero.IsDead());
    EXPECT_EQ(GetHP(hero), 1);
    rescued->StopWork();
    Give(hero, Make(50, {{Holy, 0, 1e6, 0, 0}}), foe);
    EXPECT_TRUE(hero.IsDead());
    // Death has to clear the carrier's list, including buffs whose 100 s are far from over.
    EXPECT_TRUE(hero.GetBuffManager()->GetAllBuffs().empty());
}

/// What the fighter does itself, and what is done to it.
TEST_F(Buffs, WaitForCastsBlowsInterruptionsAndTaps)
{
    using C = SkillTriggerCondition;
    constexpr int shamanId = 1000301;
    constexpr int thrownAxe = 20202;
    Actor& shaman = Add(shamanId, Side::Player, {1, 0, 0});
    // The skill and its target have to be set before the state is turned on, because entering the
    // state is what starts the cast. The case for casting checks right afterwards, without any
    // time passing, so the trigger has to fire inside that call.
    const auto cast = [&]
    {
        shaman.CurrentSkill = shaman.GetSkillByID(thrownAxe);
        shaman.SetLockedTargets({Engine::Ref<TavGamePlay::Actor>(foe)});
        shaman.TurnOnBattleState(Actor::InCheckPointBattleState::SkillAttacking);
    };
    const struct
    {
        C condition;
        std::function<void()> cause;
    } cases[]{
        {C::Trigger_By_CastSkill, cast},
        {C::Trigger_By_Skill_Interrupt,
         [&]
         {
             // A cast is interrupted in two ways, by a row made for it here and by a stun in the
             // next case. In both the cast must already be running, or there would be nothing to
             // interrupt.
             cast();
             Give(shaman, Make(50, {{136}}), foe);
         }},
        {C::Trigger_By_Skill_Interrupt,
         [&]
         {
             cast();
             Give(shaman, MakeLasting(50, {{Stun}}, 0.1f), foe);
         }},
        {C::Trigger_By_After_NormalAttack,
         [&]
         {
             // Goes to the manager directly because the blow must come with the skill that dealt
             // it: that is how it can be told from other damage. The foe is hit, but the buff that
             // has to answer is the one waiting on the shaman who strikes.
             Client::Skill* const attack = shaman.GetActorSkillManager()->GetJobSkill().get();
             foe.GetBuffManager()->HandleBuffEffect(Client::SkillEffectTypes::None,
                                                    Make(50, {{101, 0, 10, 0, 0}}), shaman, attack, 1,
                                                    Engine::Vector3(0), 0);
         }},
        {C::Trigger_By_Click_Actor, [&] { shaman.Avatar->Get<ActorMouseEvents>()->OnMouseDown(); }},
    };
    // The shaman is not made plain and may have armour of its own, so the cases compare with this
    // value and not with 0.
    const float before = GetArmour(shaman);
    for (const auto& one : cases)
    {
        const auto waiting = Make(60, {{Attribute, Armour, 7}});
        waiting->BuffDuration = 100;
        waiting->TriggerCondition = one.condition;
        Give(shaman, waiting, hero);
        EXPECT_EQ(GetArmour(shaman), before);
        one.cause();
        EXPECT_GT(GetArmour(shaman), before) << static_cast<int>(one.condition);
        // Beyond buffs and armour, the battle state has to be turned off too, so that the next
        // case starts its cast from rest.
        shaman.GetBuffManager()->ClearAllBuffs();
        shaman.TurnOffAllBattleState(Actor::InCheckPointBattleState::None);
        shaman.Hero->SetBattleAttributes(static_cast<int>(Armour), before - GetArmour(shaman));
    }
}

TEST_F(Buffs, DoNotTakeAHeldBlowForAnInterruptedCast)
{
    const auto waiting = Make(60, {{Attribute, Armour, 7}});
    waiting->BuffDuration = 100;
    waiting->TriggerCondition = SkillTriggerCondition::Trigger_By_Skill_Interrupt;
    Give(hero, waiting, hero);
    const float before = GetArmour(hero);
    // The same setting as an interrupted cast, except that the state is a normal attack with the
    // hero's job skill. The stun stops the blow, but a buff waiting for an interrupted skill must
    // not go off.
    hero.CurrentSkill = hero.GetActorSkillManager()->GetJobSkill().get();
    hero.SetLockedTargets({Engine::Ref<TavGamePlay::Actor>(foe)});
    hero.TurnOnBattleState(Actor::InCheckPointBattleState::NormalAttacking);
    Give(hero, MakeLasting(50, {{Stun}}, 0.1f), foe);
    EXPECT_EQ(GetArmour(hero), before);
}

/// In the direction and with the speed of their rows; only whom no player leads.
TEST_F(Buffs, SendOthersRoundTheirTarget)
{
    // Makes the foe a fighter that no player leads. The row's direction -1 times its speed 0.25
    // gives the expected -0.25, while the hero, given the very same buff, has to stay at 0.
    foe.ActorType = ActorType::Summon;
    for (Actor* const actor : {&hero, &foe})
    {
        Give(*actor, MakeLasting(1, {{535, -1, 0.25}}), hero);
        EXPECT_EQ(actor->MoveAroundBuffDirection, actor == &foe ? -0.25f : 0);
    }
}

TEST_F(Buffs, ThatChangeASkillAreSeenByLaterOnes)
{
    constexpr int attack = 20201;
    constexpr int thrownAxe = 20202;
    const auto has = [&](int id)
    { return Client::FindKey(hero.GetActorSkillManager()->GetAllSkills(), id) != nullptr; };
    ASSERT_TRUE(has(attack));
    // The row names the skill to replace and then its replacement. Both are checked each time,
    // since a swap that only added the new skill, or only put the old one back, would leave the
    // hero with two.
    SingleBuff* const buff = Give(hero, MakeLasting(1, {{525, attack, thrownAxe, 0}}), foe);
    EXPECT_TRUE(has(thrownAxe));
    EXPECT_FALSE(has(attack));
    buff->StopWork();
    EXPECT_TRUE(has(attack));
    EXPECT_FALSE(has(thrownAxe));
}

TEST_F(Buffs, ForAllHitsOfACarrierCanBeTakenBack)
{
    BuffManager& manager = *hero.GetBuffManager();
    const std::string before = Describe(hero);
    // The two rows differ only in their second number, so a removal that compared less than the
    // whole row could take away the wrong one.
    const std::vector<double> row{124, 3, 0.5, 0.1, 1, 2};
    manager.AddChangeAllDamageAttrEffectCount(row);
    manager.AddChangeAllDamageAttrEffectCount({124, 4, 0.5, 0.1, 1, 2});
    manager.RemoveChangeAllDamageAttrEffectCount(row);
    // One row has been taken back and the other is still at work, so the description must still
    // differ from the first one.
    EXPECT_NE(Describe(hero), before);
    // Removing a row that is no longer there must do nothing: no count below zero, and no harm to
    // the other row. Only then can the last removal lead back to the description from the start.
    manager.RemoveChangeAllDamageAttrEffectCount(row); // once too often
    manager.RemoveChangeAllDamageAttrEffectCount({124, 4, 0.5, 0.1, 1, 2});
    EXPECT_EQ(Describe(hero), before);
}

TEST_F(Buffs, KeepTheirEffectsOnAnotherModel)
{
    // Counts the fires below a node by their key. The expected number is 1 after each change of
    // model: 0 would mean that the effect stayed behind, 2 that it was started anew beside the old
    // one.
    const auto countFires = [](const Node& node)
    {
        const auto parts = node.GetAllInChildren<Client::ObjectProperties>();
        return std::ranges::count_if(parts, [](const auto* part) { return part->GetKey() == "Fire"; });
    };
    const auto burning = MakeLasting(1, {{Attribute, Armour, 1}}, 100);
    burning->ParticleURL1 = {{"TavPrefabs/Effects/Fire.prefab", "1"}};
    SingleBuff* const buff = Give(foe, burning, hero);
    Step(2);
    EXPECT_EQ(countFires(*foe.Avatar), 1);
    const auto own = foe.Hero->CharacterItem->ModelURL;
    // Goes to another model, back to the fighter's own and away again, so that a model worn before
    // is covered too. The count is taken right after each change, with no step in between.
    for (const std::string& url : {std::string("Models/Wolf.prefab"), own, std::string("Models/Wolf.prefab")})
    {
        foe.ChangeActorAvatar(url);
        EXPECT_EQ(countFires(*foe.Avatar), 1) << url;
    }
    Step(2);
    EXPECT_EQ(countFires(*Add(Bandit, Side::Enemy, {4, 0, 3}).Avatar), 0); // who wears the old model now
    for (const char* url :
         {"Models/Golem.prefab", "Models/Knight.prefab"}) // the second before the first is there
    {
        foe.ChangeActorAvatar(url);
    }
    Step(20);
    // Both changes were asked for without a step between them, so the first model may arrive when
    // it is no longer wanted. Exactly one body may hang below the fighter, and it must be the one
    // asked for last.
    const auto worn = foe.GetNode().GetAllInChildren<ActorFramesEvents>();
    EXPECT_EQ(worn.size(), 1u);
    EXPECT_THAT(foe.Avatar->GetName(), testing::HasSubstr("Knight"));
    EXPECT_EQ(countFires(*foe.Avatar), 1);
    buff->StopWork();
    Fight(6); // it dies down first
    EXPECT_EQ(countFires(*foe.Avatar), 0);
}

TEST_F(Buffs, EndWhenSomethingInterruptsThem)
{
    // The stun would last 100 s, so when it vanishes in this test, that is due to the interruption
    // and not to time.
    const auto give = [this](InterruptBuffType type)
    {
        const auto buff = MakeLasting(1, {{Stun}}, 100);
        buff->InterruptConditions = {type};
        Give(foe, buff, hero);
    };
    // A reference to the manager's own list, so the later checks see its current state without
    // asking again.
    const auto& all = foe.GetBuffManager()->GetAllBuffs();
    give(InterruptBuffType::Interrupt_By_Single_Damage);
    Give(foe, Make(2, {{106, 0, 10, 0, 0}}), hero);
    EXPECT_EQ(all.size(), 1) << "an area's damage wakes nobody";
    Give(foe, Make(2, {{Holy, 0, 10, 0, 0}}), hero);
    EXPECT_TRUE(all.empty());

    give(InterruptBuffType::Interrupt_By_SameType);
    // A buff of another type may join the stun, which makes two. The second stun then pushes out
    // buff 1 and takes its place, so the number stays at two and only the search by id shows the
    // exchange.
    Give(foe, MakeLasting(3, {{Attribute, Armour, 1}}), hero);
    EXPECT_EQ(all.size(), 2);
    Give(foe, MakeLasting(4, {{Stun}}), hero);
    EXPECT_EQ(foe.GetBuffManager()->FindBuffById(1), nullptr);
    EXPECT_EQ(all.size(), 2);

    give(InterruptBuffType::Interrupt_By_Caster_Dead);
    // The death of some other fighter on the caster's side must not matter; only that of the hero,
    // who gave the stun, ends it.
    Add(Bandit, Side::Player, {4, 0, 0}).SetActorToDead();
    EXPECT_NE(foe.GetBuffManager()->FindBuffById(1), nullptr);
    hero.SetActorToDead();
    EXPECT_EQ(foe.GetBuffManager()->FindBuffById(1), nullptr);
}

TEST_F(Buffs, MeetTheChancesOfBothSides)
{
    const auto change = [](Actor& actor, HeroAttributes attribute, float value)
    { actor.Hero->SetBattleAttributes(static_cast<int>(attribute), value); };
    const auto lands = [this](float chance, bool isHelped, bool isResisted)
    {
        const auto buff = MakeLasting(1, {{Attribute, Armour, 10}});
        // The third number says how far the giver's hit chance counts, the fourth how far the
        // carrier's resistance does. Both attributes are raised by 1 below, so the results come
        // out at 0 or 1 and no luck is involved: 0 + 1 lands, 1 - 1 fails, and 1 + 1 - 1 lands
        // again.
        buff->Chance = {chance, 0, isHelped ? 1.0f : 0.0f, isResisted ? 1.0f : 0.0f};
        SingleBuff* const given = Give(foe, buff, hero);
        // Noted before the buffs are cleared, since the pointer should not be used once the
        // manager has dropped the buff.
        const bool isThere = given != nullptr;
        foe.GetBuffManager()->ClearAllBuffs();
        return isThere;
    };
    change(hero, HeroAttributes::BuffHitChancePercent, 1);
    change(foe, HeroAttributes::BuffResistChancePercent, 1);
    EXPECT_TRUE(lands(1, false, false));
    EXPECT_FALSE(lands(0, false, false));
    EXPECT_TRUE(lands(0, true, false));
    EXPECT_FALSE(lands(1, false, true));
    EXPECT_TRUE(lands(1, true, true));
}

/// One that runs already, too, and only of the school that its carrier is immune to.
TEST_F(Buffs, DoNothingToWhoIsImmuneToTheirSchool)
{
    // Five ticks in one second, at the end of each stretch: 0.2, 0.4, 0.6, 0.8 and 1 s. After 0.5
    // s two have struck, which makes the loss of 20.
    const auto burn = Make(1, {{Holy, 0, 10, 0, 0}});
    burn->BuffDuration = 1;
    burn->EffectCount = 5;
    burn->EffectTimer = 2;
    for (const auto school : {Client::SkillEffectTypes::Physical, Client::SkillEffectTypes::Spell})
    {
        foe.Hero->SetHeroHP();
        const float full = GetHP(foe);
        // Called directly because the school is passed along with the buff and is not part of it.
        // The same buff can therefore run once as physical and once as a spell.
        foe.GetBuffManager()->HandleBuffEffect(school, burn, hero, nullptr, 1, Engine::Vector3(0), 0);
        Fight(0.5f);
        EXPECT_EQ(GetHP(foe), full - 20);
        // Immunity begins in the middle of the run. The spell stops hurting at 20 though it goes
        // on ticking, while the physical one does its three remaining ticks and reaches 50. The
        // counter is set by hand and has to be put back by hand.
        foe.GetBuffManager()->GetCounters().ImmuneSpell_Counter = 1;
        Fight(1);
        EXPECT_EQ(GetHP(foe), full - (school == Client::SkillEffectTypes::Spell ? 20 : 50));
        foe.GetBuffManager()->GetCounters().ImmuneSpell_Counter = 0;
    }
}

/// The buttons go dark once, and light up again once.
TEST_F(Buffs, TellWhenASilenceBeginsAndEnds)
{
    struct Notes : Engine::Object
    {
        void Begin(Engine::Object*, TavNotification::TavEventArgs*) { text += "silent "; }
        void End(Engine::Object*, TavNotification::TavEventArgs*) { text += "free "; }
        std::string text;
    } notes;
    using TavNotification::Events;
    auto& bus = TavNotification::NotificationCenter::GetInstance();
    bus.AddEventHandler<&Notes::Begin>(Events::SKILL_IS_SILENCE, notes);
    bus.AddEventHandler<&Notes::End>(Events::SKILL_SILENCE_END, notes);
    // The two stuns overlap: the first ends after 0.5 s, the second after 1 s. The end may be told
    // only when the last is over, and neither the second beginning nor the first end may add a
    // word.
    Give(foe, MakeLasting(1, {{Stun}}, 0.5f), hero);
    Give(foe, MakeLasting(2, {{Stun}}, 1), hero);
    EXPECT_EQ(notes.text, "silent ");
    Fight(1.2f);
    EXPECT_EQ(notes.text, "silent free ");
    // The notification center outlives this test while the notes are a local object, so the
    // handlers have to be taken off before it goes out of scope.
    bus.RemoveEventHandler<&Notes::Begin>(Events::SKILL_IS_SILENCE, notes);
    bus.RemoveEventHandler<&Notes::End>(Events::SKILL_SILENCE_END, notes);
}

TEST_F(Buffs, ThatAreCutGoOnWhereTheyWere)
{
    const auto buff = MakeLasting(1, {{Attribute, Armour, 10}}, 1);
    Give(foe, buff, hero);
    Give(foe, buff, hero);
    // The cut comes after 0.7 of the buff's 1 s. With 0.4 s more the total is 1.1 s and the armour
    // must be gone; had the cut started the time anew, the buff would run until 1.7 s and still
    // give 10.
    Fight(0.7f);
    Give(foe, Make(2, {{138, 1, 1}}), hero);
    EXPECT_EQ(GetArmour(foe), 10);
    Fight(0.4f);
    EXPECT_EQ(GetArmour(foe), 0);
}

TEST_F(Buffs, ShieldAgainstWhatTheyAreMeantFor)
{
    constexpr double againstSpells = 2;
    // The shield could swallow 1000, far more than either hit, so whether HP is lost depends only
    // on the kind it is meant for: the spell is stopped and the blow goes through.
    Give(foe, MakeLasting(1, {{501, 0, 1000, 0, 0, 0, againstSpells, 1}}), hero);
    const float full = GetHP(foe);
    Give(foe, Make(2, {{103, 0, 10, 0, 0}}), hero);
    EXPECT_EQ(GetHP(foe), full);
    Give(foe, Make(2, {{101, 0, 10, 0, 0}}), hero);
    EXPECT_LT(GetHP(foe), full);
}

TEST_F(Buffs, HurtThroughShieldsAndKill)
{
    // The shield holds 30. The first hit of 20 leaves it 10, the second uses those up and passes
    // the other 10 on to HP, so what is left of a broken shield still counts.
    Give(foe, MakeLasting(1, {{501, 0, 30, 0, 0, 0, 1, 1}}), hero);
    const float full = GetHP(foe);
    Give(foe, Make(2, {{Holy, 0, 20, 0, 0}}), hero);
    EXPECT_EQ(GetHP(foe), full);
    Give(foe, Make(2, {{Holy, 0, 20, 0, 0}}), hero);
    EXPECT_EQ(GetHP(foe), full - 10);
    Give(foe, Make(2, {{Holy, 0, 1e6, 0, 0}}), hero);
    EXPECT_TRUE(foe.IsDead());
    Fight(8); // it sinks, and its model goes back
    EXPECT_FALSE(foe.Avatar);
}

TEST_F(Buffs, ShieldUntilTheyAreTappedAway)
{
    // Made for three taps at 100 each, and ended by its interrupt condition when the taps are used
    // up, long before its 100 s.
    const auto shield = MakeLasting(1, {{519, 3, 100}}, 100);
    shield->InterruptConditions = {InterruptBuffType::Interrupt_By_Click_Shield_Zero};
    Give(foe, shield, hero);
    auto& button = Node::Create("button").Add<ClickButtonSkillBehaviour>();
    button.Init(foe, &hero);
    std::vector<std::pair<float, size_t>> seen; // what a tap costs, and the buffs that are left
    for (int tap = 0; tap < 4; ++tap)
    {
        // Goes to the hero, so it does not show in the number of the foe's buffs. The added 0.5
        // makes the second tap cost 100 * 1.5 = 150, and the third costs 150 as well, because a
        // further 0 takes nothing away.
        Give(hero, Make(2, {{128, tap == 1 ? 0.5 : 0}}), foe); // its own rage makes it softer
        const float before = GetHP(foe);
        button.OnClickButton();
        seen.emplace_back(before - GetHP(foe), foe.GetBuffManager()->GetAllBuffs().size());
    }
    // The third tap still costs its share and also removes the shield. The fourth finds no shield
    // and must cost nothing.
    EXPECT_THAT(seen, ElementsAre(std::pair(100, 1), std::pair(150, 1), std::pair(150, 0), std::pair(0, 0)));
}

/// What a server replays: the killing hit comes before the death, and the death before what it ends.
TEST_F(Buffs, AreReportedInTheOrderOfTheirDoing)
{
    clientBattle->GetReport().Begin();
    // Begins and runs out within the 0.2 s that follow, which gives the leading 3 and 4 of the
    // expected records. The next lasting buff gives only a 3 for now; its 4 has to wait until the
    // foe dies.
    Give(foe, MakeLasting(1, {{600, Armour, 5}, {401}}, 0.1f), hero);
    Fight(0.2f);
    Give(foe, MakeLasting(1, {{507, Stun}}), hero);
    Give(foe, Make(2, {{301}, {Holy, 0, 7, 0, 0}}), hero);
    Give(foe, Make(3, {{Holy, 0, 20000, 0, 0}}), hero);
    std::string records;
    for (const auto& record : clientBattle->GetReport().End().Items())
    {
        records += record.At(0).ToText() + " ";
        if (record.At(0).AsInt() == 2)
        {
            const auto hit = record.At(7);
            EXPECT_EQ(record.At(2).AsInt(), foe.ActorId);
            EXPECT_EQ(record.At(3).AsInt(), hero.ActorId);
            EXPECT_EQ(hit.Size(), 9);
            // A hit carries the HP before it and then the damage. The foe starts with 10000: 10000
            // - 7 = 9993 for the first hit, and 9993 - 20000 = -10007 for the killing one, so the
            // damage is reported in full and not cut to the HP that was left.
            EXPECT_EQ(hit.At(0).AsInt() - hit.At(1).AsInt(), hit.At(1).AsInt() == 7 ? 9993 : -10007);
        }
    }
    // The end of this line is what matters: the killing hit (the second 2), the death (6), and
    // only then the end of the buff that still ran (4). The small hit before gives the first 2.
    EXPECT_EQ(records, "3 4 3 2 2 6 4 7 ");
}

TEST_F(Buffs, ShareLinkAndReturnDamage)
{
    Actor& second = Add(Bandit, Side::Enemy, {2, 0, 3});
    Actor& third = Add(Bandit, Side::Enemy, {4, 0, 3});
    MakePlain(second);
    MakePlain(third);
    // Sets the order of the four numbers in the expectations below: the foe who is hit, its two
    // companions, and the hero who hits.
    const std::vector<Actor*> all{&foe, &second, &third, &hero};
    const auto hit = [&](float damage)
    {
        std::vector<float> losses;
        for (const Actor* actor : all)
        {
            losses.push_back(GetHP(*actor));
        }
        Give(foe, Make(99, {{Holy, 0, damage, 0, 0}}), hero);
        for (size_t i = 0; i < all.size(); ++i)
        {
            losses[i] -= GetHP(*all[i]);
        }
        return losses;
    };
    // The carriers get the row from the second fighter, which matters for rows that send damage to
    // their giver. They are cleared after the hit, so the cases do not mix.
    const auto on = [&](const std::vector<Actor*>& carriers, std::vector<double> row, float damage)
    {
        for (Actor* carrier : carriers)
        {
            Give(*carrier, MakeLasting(1, {row}), second);
        }
        const auto losses = hit(damage);
        for (Actor* carrier : carriers)
        {
            carrier->GetBuffManager()->ClearAllBuffs();
        }
        return losses;
    };
    // Shared damage is split evenly among the carriers, 90 / 3 = 30 or 90 / 2 = 45, while linked
    // damage leaves the foe its full 80 and hurts the other carrier for half of that on top.
    EXPECT_THAT(on({&foe, &second, &third}, {527}, 90), ElementsAre(30, 30, 30, 0));
    EXPECT_THAT(on({&foe, &second}, {527}, 90), ElementsAre(45, 45, 0, 0));
    EXPECT_THAT(on({&foe, &second}, {526, 0.5}, 80), ElementsAre(80, 40, 0, 0));
    // The giver takes 0.3 of 101, which is 30.3, and the foe keeps 70.7. Both are rounded up, to
    // 31 and 71, so the parts add up to one more than the hit.
    EXPECT_THAT(on({&foe}, {515, 0.3}, 101), ElementsAre(71, 31, 0, 0));
    // With 514 the hitter gets a quarter and the foe is spared it, 60 and 20. With 513 the foe
    // bears all 80 and the hitter is hurt besides, by a share of the damage (1, 0.5) or by a fixed
    // amount (2, 7).
    EXPECT_THAT(on({&foe}, {514, 0.25}, 80), ElementsAre(60, 0, 0, 20));
    EXPECT_THAT(on({&foe}, {513, 1, 0.5}, 80), ElementsAre(80, 0, 0, 40));
    EXPECT_THAT(on({&foe}, {513, 2, 7}, 80), ElementsAre(80, 0, 0, 7));
    EXPECT_THAT(hit(80), ElementsAre(80, 0, 0, 0));
    for (const Actor* actor : all)
    {
        EXPECT_EQ(actor->GetBuffManager()->GetReactions(), DamageReactions());
    }
}

/// Without a limit these would never come to an end.
TEST_F(Buffs, AnswerEachOtherOnlySoOften)
{
    // Starting at 1 HP leaves room for healing. At full HP a heal would change nothing, and the
    // two buffs that wait for a change would have no reason to answer.
    foe.Hero->SetHP(1);
    for (const int id : {1, 2})
    {
        const auto buff = Make(id, {{Heal, 0, 1, 0, 0}});
        buff->BuffDuration = 100;
        buff->TriggerCondition = SkillTriggerCondition::Trigger_By_After_HpChange;
        Give(foe, buff, hero);
    }
    Give(foe, Make(3, {{Heal, 0, 1, 0, 0}}), hero);
    EXPECT_TRUE(HasLogged("buffs answer each other"));
    const float healed = GetHP(foe) - 1;
    // The bounds are wide on purpose: some answers must get through and the chain must stop, but
    // how many rounds it takes is not fixed here.
    EXPECT_GT(healed, 10);
    EXPECT_LT(healed, 1000);
    EXPECT_FALSE(foe.IsDead());
}

/// It ends itself between two of its rows: what is over in a moment still comes, what would last does not.
TEST_F(Buffs, MayEndThemselvesHalfWay)
{
    // The second row ends buff 1, which is the buff itself. The first stun must then be taken
    // back, the second stun and the armour must not begin, and the damage of 10 still lands.
    // Anything begun after the end would have nobody left to undo it.
    const auto buff = MakeLasting(1, {{Stun}, {122, 1}, {Stun}, {Attribute, Armour, 5}, {Holy, 0, 10, 0, 0}});
    const float before = GetHP(foe);
    EXPECT_EQ(Give(foe, buff, hero), nullptr);
    EXPECT_EQ(foe.GetBuffManager()->GetCounters(), BuffCounters());
    EXPECT_EQ(GetArmour(foe), 0);
    EXPECT_EQ(GetHP(foe), before - 10);
}

TEST_F(Buffs, AreTurnedAwayByChanceImmunityAndInvincibility)
{
    // Announced beforehand because the error is expected: it belongs to the chance with a single
    // number further down, which is refused instead of being filled up with zeros.
    ExpectErrors({"buff 1 lacks numbers of its chance"});
    const auto buff = MakeLasting(1, {{Stun}}, 1);
    buff->Bod = 2;
    const auto isTaken = [&]
    {
        const bool taken = Give(foe, buff, hero) != nullptr;
        foe.GetBuffManager()->ClearAllBuffs();
        return taken;
    };
    EXPECT_TRUE(isTaken());
    buff->Chance = {0, 0, 0, 0};
    EXPECT_FALSE(isTaken());
    buff->Chance = {1};
    EXPECT_FALSE(isTaken());
    buff->Chance = {1, 0, 0, 0};
    // Each of these rows is enough to turn the stun away, though its chance is 1 again. The foe
    // gives them to itself and is cleared after each, so they are tested one at a time; the last
    // check shows that nothing of them stays behind.
    for (const std::vector<double>& row : {std::vector<double>{401}, {507, Stun}, {545, 1}})
    {
        Give(foe, MakeLasting(2, {row}), foe);
        EXPECT_EQ(Give(foe, buff, hero), nullptr) << row[0];
        foe.GetBuffManager()->ClearAllBuffs();
    }
    EXPECT_TRUE(isTaken());
}

TEST_F(Buffs, HaveAFunctionForEachKindOfRow)
{
    for (int number = 1; number < 800; ++number)
    {
        const auto type = static_cast<Client::BuffEffectType>(number);
        // A kind of row has to be known in both places or in neither, so adding one means touching
        // both. Numbers that stand for no kind pass because both sides are false.
        EXPECT_EQ(BuffEffect::Find(type) != nullptr, !TavGamePlay::FindRowNumbers(type).empty())
            << number << " stands in the table of its family or in RowNumbers.inc, but not in both";
    }
    std::vector<int> idle;
    for (const BuffEffect& effect : BuffEffect::GetAll())
    {
        // Compares addresses, so a type that stood in the tables twice would fail: the search can
        // return only one of the two.
        EXPECT_EQ(BuffEffect::Find(effect.type), &effect);
        if (effect.apply == nullptr)
        {
            idle.push_back(static_cast<int>(effect.type));
        }
    }
    // Kinds without a function to apply are allowed only if they are listed here, so a forgotten
    // function shows up as an extra number.
    EXPECT_THAT(idle, testing::UnorderedElementsAre(530, 538));
}

TEST_F(Buffs, ComeFromSkillEffectsInTheirTime)
{
    Actor& near = Add(Bandit, Side::Enemy, {1, 0, 3});
    Actor& far = Add(Bandit, Side::Enemy, {0, 0, 30});
    // Stands as far to the one side as the near one does to the other. It is within reach, so only
    // the limit on the number of targets can spare it.
    const Actor& third = Add(Bandit, Side::Enemy, {-1, 0, 3});
    Testing::LoadTables({{"buff_base", R"([
        {"id": 1, "effects": [[105, 0, 1, 0, 0]], "chance": [1, 0, 0, 0]},
        {"id": 2, "effects": [[105, 0, 10, 0, 0]], "chance": [1, 0, 0, 0]},
        {"id": 3, "effects": [[105, 0, 100, 0, 0]], "chance": [1, 0, 0, 0]}])"},
                         {"skill_effect", R"([
        {"id": 1, "specialArgs": [[2, 0.5]], "effectDuration": 0.9, "effectCount": 3, "effectTimer": 1, "startBuffs": [1],
         "effectBuffs": [2], "endBuffs": [3]},
        {"id": 2, "effectBuffs": [2], "effectCount": 1, "targetSide": 1, "targetType": 3, "rangeType": 1, "rangePoint": 1,
         "rangeValue": [5], "specialArgs": [[1, 2]]}])"}});
    Client::StaticConfigManager::GetInstance().InitConfigData();
    auto& manager = *hero.GetSkillEffectManager();
    const float before = GetHP(foe);
    manager.HandleEffectItems({1}, foe, nullptr, nullptr, Engine::Vector3(0));
    // The effect waits 0.5 s, then ticks three times at intervals of 0.3 s. Its start and first
    // tick fall together (1 + 10 = 11 at 500 ms), two more ticks follow at 800 and 1100, and the
    // end strikes for 100 at 1400, which is 500 + 900.
    EXPECT_THAT(Watch(foe, 2, before), ElementsAre(At(500, 11), At(800, 10), At(1100, 10), At(1400, 100)));
    EXPECT_EQ(manager.CountRunning(), 0);

    const float all[]{GetHP(foe), GetHP(near), GetHP(far)};
    manager.HandleEffectItems({2}, foe, nullptr, nullptr, Engine::Vector3(0));
    EXPECT_EQ(GetHP(foe), all[0] - 10);
    EXPECT_LT(GetHP(near), all[1]);
    EXPECT_EQ(GetHP(far), all[2]);
    EXPECT_EQ(GetHP(third), third.Hero->GetMaxHP()) << "it works twice";
}

TEST_F(Buffs, FollowAreasThatGrowAreTakenOrWalkedThrough)
{
    Testing::LoadTables({{"buff_base", R"([
        {"id": 1, "effects": [[600, 3, 5]], "chance": [1, 0, 0, 0], "buffDuration": 50, "effectCount": 1, "effectTimer": 1},
        {"id": 2, "effects": [[105, 0, 10, 0, 0]], "chance": [1, 0, 0, 0]}])"},
                         {"skill_effect", R"([
        {"id": 1, "effectDuration": 9, "effectCount": 90, "effectTimer": 1, "effectBuffs": [2], "targetSide": 1,
         "targetType": 3, "rangeType": 1, "rangePoint": 2, "rangeValue": [1], "specialArgs": [[3, 0, 1, 8, 0]]},
        {"id": 2, "effectDuration": 9, "startBuffs": [2], "targetSide": 2, "targetType": 3, "rangeType": 1, "rangePoint": 3,
         "rangeValue": [2], "particleURL": "TavPrefabs/Effects/Fire.prefab", "specialArgs": [[4, 1, 1, 0]]},
        {"id": 3, "effectDuration": 3, "effectBuffs": [1], "targetSide": 1, "targetType": 3, "rangeType": 1, "rangePoint": 2,
         "rangeValue": [5], "specialArgs": [[6]]}])"}});
    Client::StaticConfigManager::GetInstance().InitConfigData();
    auto& manager = *hero.GetSkillEffectManager();

    // It starts at 1 and reaches the foe, who stands at 3, after 2 seconds.
    manager.HandleEffectItems({1}, foe, nullptr, nullptr, Engine::Vector3(0));
    // The area ticks 90 times in 9 s, that is each 100 ms. Watching stops at 2.05 s, before the
    // tick at 2100 could strike again, so exactly one loss is expected.
    EXPECT_THAT(Watch(foe, 2.05f, GetHP(foe)), ElementsAre(At(2000, 10)));
    ClearEffects();
    EXPECT_EQ(manager.CountRunning(), 0);

    // The place belongs to who stands on it for a second.
    const float before = GetHP(hero);
    manager.HandleEffectItems({2}, hero, nullptr, nullptr, Engine::Vector3(0));
    EXPECT_THAT(Watch(hero, 2, before), ElementsAre(At(1100, 10)));
    ClearEffects();

    // In the zone, out of it, and in it when it ends.
    manager.HandleEffectItems({3}, foe, nullptr, nullptr, Engine::Vector3(0));
    EXPECT_EQ(GetArmour(foe), 5);
    for (const auto& [z, armour] : {std::pair(9, 0), std::pair(4, 5)})
    {
        foe.GetNode().SetPosition({0, 0, z});
        // A position set by hand is not noticed by the areas; the fighter has to tell them. At 9
        // it is outside the radius of 5 and loses the armour, at 4 it is inside and has it again.
        foe.GetCircling().TellAreas();
        EXPECT_EQ(GetArmour(foe), armour);
    }
    // The zone ends after 3 s while its buff would last 50, so the armour has to go with the zone
    // and not with the buff's own time.
    Fight(3.2f);
    EXPECT_EQ(GetArmour(foe), 0);
}

/// Who stands there long enough has it; others hold that up, or take it for themselves.
TEST_F(Buffs, WaitForPlacesThatBothSidesWant)
{
    Testing::LoadTables(
        {{"buff_base", R"([{"id": 2, "effects": [[105, 0, 10, 0, 0]], "chance": [1, 0, 0, 0]}])"},
         {"skill_effect", R"([
        {"id": 1, "effectDuration": 9, "startBuffs": [2], "targetSide": 2, "targetType": 3, "rangeType": 1, "rangePoint": 3,
         "rangeValue": [2], "particleURL": "TavPrefabs/Effects/Fire.prefab", "specialArgs": [[4, 1, 0.5, 0]]},
        {"id": 2, "effectDuration": 9, "startBuffs": [2], "targetSide": 2, "targetType": 3, "rangeType": 1, "rangePoint": 3,
         "rangeValue": [2], "particleURL": "TavPrefabs/Effects/Fire.prefab", "specialArgs": [[4, 1, 0.5, 1, 0.8, 0.4]]},
        {"id": 3, "effectDuration": 9, "startBuffs": [2], "targetSide": 2, "targetType": 3, "rangeType": 1, "rangePoint": 3,
         "rangeValue": [2], "particleURL": "TavPrefabs/Effects/Fire.prefab", "specialArgs": [[4, 1, 0.5, 2]]}])"}});
    Client::StaticConfigManager::GetInstance().InitConfigData();
    auto& manager = *hero.GetSkillEffectManager();
    const auto stand = [](Actor& actor, bool isThere) {
        // The places have a radius of 2, so 1 is inside and 20 well outside.
        actor.GetNode().SetPosition({0, 0, isThere ? 1 : 20});
    };
    const struct
    {
        int effect;
        // Ten characters for the 50 rounds of 0.1 s, five rounds each. The index below runs up to
        // 49 / 5 = 9, so a shorter string would be read past its end.
        const char* own; // by halves of a second, whether each side is there
        const char* others;
        std::string end;
    } cases[]{
        {1, "xxx-------", "----------", "taken after 12"}, {1, "x-xxx-----", "----------", "taken after 21"},
        {1, "xxx-------", "xxxxxxxxxx", "taken after 12"}, {2, "x-xxx-----", "-x--------", "taken after 22"},
        {2, "----------", "xxxx------", "lost after 10"},  {2, "--xxxxx---", "x---------", "taken after 21"},
        {3, "xxxxxx----", "-xx-------", "taken after 21"},
    };
    for (const auto& one : cases)
    {
        // Has to come before the effect is started, because the place is laid where the hero
        // stands at that moment.
        stand(hero, true); // where the place will be
        const float before = GetHP(hero);
        manager.HandleEffectItems({one.effect}, hero, nullptr, nullptr, Engine::Vector3(0));
        std::string end = "nobody's"; // and after how many tenths of a second
        for (int i = 0; i < 50 && end == "nobody's"; ++i)
        {
            stand(hero, one.own[i / 5] == 'x');
            stand(foe, one.others[i / 5] == 'x');
            Fight(0.1f);
            const std::string time = " after " + std::to_string(i + 1);
            // The place hurts whoever takes it, so a loss of HP is the sign that the hero has it.
            // An effect that stops without such a loss was lost to the others. The loss is looked
            // at first, since a place that was taken may have stopped running as well.
            end = GetHP(hero) < before ? "taken" + time : manager.CountRunning() == 0 ? "lost" + time : end;
        }
        EXPECT_EQ(end, one.end) << one.effect << " " << one.own << " " << one.others;
        // Places still running would keep the count above zero in the next case and hide a loss
        // there.
        ClearEffects();
    }
}

} // namespace
