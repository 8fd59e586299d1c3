/*
 * Feeds faulty, self-starting and oddly timed buff and effect rows to a running battle, then
 * checks health, log lines and what stays on the fighters. Rows come either from JSON passed to
 * Load, which must run before StartEffect uses their ids, or from items built in the test and
 * handed to Give. Step and Fight then move the battle on. Several tests compare a Describe text
 * taken before the first buff with one taken after the last has ended, so a state that outlives
 * its buff shows up as a difference.
 */
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/mind/ClientActor.h"
#include "client/battle/BattleReport.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/FightSettings.h"
#include "client/heroes/Hero.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/SingleBuff.h"
#include "client/skills/effects/SkillEffectManager.h"
#include "tests/support/BuffField.h"
#include "tests/support/Tables.h"

namespace
{

using namespace TavGamePlay;
using Client::SkillTriggerCondition;

/// Rows that go wrong, set themselves off or come too often: they cost what they name and leave nothing.
class BuffFaults : public Testing::BuffField
{
protected:
    BuffFaults()
    {
        // The tests count exact amounts, such as 10 armour or 20 lost health, so both fighters are
        // made plain before a row touches them.
        MakePlain(hero);
        MakePlain(foe);
    }

    // Skill 5 comes with each load and names effect 96, which none of the tables here define, so
    // there is one dangling reference besides those a test writes itself. InitConfigData comes
    // last because it has to work on the tables just put in place.
    void Load(const char* buffs, const char* effects)
    {
        Testing::LoadTables({{"buff_base", buffs},
                             {"skill_effect", effects},
                             {"skill_base", R"([{"id": 5, "commonEffect": [[1, 96]]}])"}});
        Client::StaticConfigManager::GetInstance().InitConfigData();
    }
    void StartEffect(int id)
    {
        hero.GetSkillEffectManager()->HandleEffectItems({id}, foe, nullptr, nullptr, Engine::Vector3(0));
    }
    static float GetArmour(const Actor& actor) { return actor.Hero->GetArmorClass(); }
};

TEST_F(BuffFaults, AnUnknownModelHoldsItsCarrierNoLongerThanItsBuff)
{
    ExpectErrors({"no id 999999"});
    const std::string before = Describe(foe);
    Give(foe, MakeLasting(1, {{302, 999999}}, 0.5f), hero);
    EXPECT_TRUE(foe.GetBuffManager()->CanNotMove());
    EXPECT_TRUE(foe.CanNotCastSkill);
    // The buff lasts 0.5, so 0.7 is past its end and the unknown model must not have kept the
    // fighter held.
    Fight(0.7f);
    EXPECT_EQ(Describe(foe), before);
}

TEST_F(BuffFaults, UnknownBuffsAndConditionsCostNobodyElseHis)
{
    ExpectErrors({"left out: "});
    // Effect 1 starts buffs 1, 98, 3 and 2, and 98 has no row. Buff 1 would cost 10 but has the
    // unknown condition 99; buff 2 has the unknown row 799 ahead of one that costs 1. A loss of
    // exactly 1 therefore shows that buff 1 stayed out and that buff 2 went on past its bad row.
    // Buff 3, with its duration of 9, is the one left on the foe.
    Load(
        R"([{"id": 1, "effects": [[105, 0, 10, 0, 0]], "chance": [1, 0, 0, 0], "effectConditions": [[1], [99]]},
             {"id": 2, "effects": [[799], [105, 0, 1, 0, 0]], "chance": [1, 0, 0, 0]},
             {"id": 3, "effects": [[528, 98], [529, 98]], "chance": [1, 0, 0, 0], "buffDuration": 9, "effectTimer": 1,
              "effectCount": 1}])",
        R"([{"id": 1, "startBuffs": [1, 98, 3, 2]}])");
    const float before = GetHP(foe);
    StartEffect(1);
    StartEffect(97);
    EXPECT_EQ(GetHP(foe), before - 1);
    EXPECT_EQ(foe.GetBuffManager()->GetAllBuffs().size(), 1);
    StartEffect(1);
    auto& records = Client::StaticConfigManager::GetInstance();
    EXPECT_NO_THROW((void)records.GetSkillItemByItemID(5)); // it does the rest
    // The exact count fails the test both when a fault goes unreported and when the second start
    // of effect 1 adds lines of its own.
    EXPECT_EQ(std::ranges::count_if(log, [](const auto& line) { return line.find("left out") != line.npos; }),
              5);
}

/// On one target it may go on for ever; on five they would be thousands within seconds.
TEST_F(BuffFaults, AnEffectThatStartsItselfOnAllIsHeldBack)
{
    for (const int x : {1, 2, 3, 4})
    {
        // Four more enemies beside the foe make the five targets.
        MakePlain(Add(Bandit, Side::Enemy, {x, 0, 3}));
    }
    Load(
        R"([{"id": 1, "effects": [[705, 1]], "chance": [1, 0, 0, 0]},
             {"id": 2, "effects": [[705, 2], [105, 0, 1, 0, 0]], "chance": [1, 0, 0, 0]}])",
        R"([{"id": 1, "targetSide": 1, "targetType": 3, "rangeType": 4, "startBuffs": [1], "specialArgs": [[2, 0.1]]},
             {"id": 2, "startBuffs": [2], "specialArgs": [[2, 0.1]]}])");
    const float before = GetHP(foe);
    StartEffect(2);
    Fight(3);
    // Accepts 22 to 30 hits in three seconds, since each round of effect 2 costs 1 and starts the
    // next.
    EXPECT_NEAR(before - GetHP(foe), 26, 4); // one each time
    // Has to be asked before effect 1 starts, because that one does write the line to the same
    // log.
    EXPECT_FALSE(HasLogged("without end"));
    StartEffect(1);
    Fight(1);
    EXPECT_TRUE(HasLogged("skill effects multiply without end"));
    EXPECT_LE(hero.GetSkillEffectManager()->CountRunning(), 500);
}

// Health goes from 100 to 110 with the buff's own first heal, which is itself a change of health
// but must not set it off again. The second buff heals 1, making 111, and that change triggers the
// waiting buff for another 10: 121. Its single allowed trigger is then used up and it goes.
TEST_F(BuffFaults, ItsOwnRowsDoNotTriggerABuffBeyondItsLimit)
{
    foe.Hero->SetHP(100);
    const auto buff = MakeLasting(1, {{Heal, 0, 10, 0, 0}}, 100);
    buff->TriggerCondition = SkillTriggerCondition::Trigger_By_After_HpChange;
    buff->CanEffectiveCount = 1;
    Give(foe, buff, hero);
    EXPECT_EQ(GetHP(foe), 110);
    EXPECT_EQ(foe.GetBuffManager()->GetAllBuffs().size(), 1);
    Give(foe, Make(2, {{Heal, 0, 1, 0, 0}}), hero); // from outside: once more, and it is over
    EXPECT_EQ(GetHP(foe), 121);
    EXPECT_TRUE(foe.GetBuffManager()->GetAllBuffs().empty());
}

/// The loss of health that its row waits for starts an effect that takes the buff away.
TEST_F(BuffFaults, ARowThatEndsItsBuffAsItComesAgainIsReportedAsOftenAsItCame)
{
    Load(R"([{"id": 2, "effects": [[122, 1]], "chance": [1, 0, 0, 0]}])",
         R"([{"id": 9, "startBuffs": [2]}])");
    const auto buff = MakeLasting(1, {{543, 1, 1, -0.1, 9}}, 4);
    buff->EffectCount = 2;
    // Recording begins before the buff is given, so that its arrival can be part of the report.
    clientBattle->GetReport().Begin();
    ASSERT_NE(Give(foe, buff, hero), nullptr);
    Step();
    foe.Hero->SetHP(foe.Hero->GetMaxHP() / 2);
    Step(175);
    EXPECT_TRUE(foe.GetBuffManager()->GetAllBuffs().empty()) << "before its time";
    std::string kinds;
    for (const auto& record : clientBattle->GetReport().End().Items())
    {
        kinds += record.At(0).ToText();
    }
    // Joining the first field of each record checks number and order together: a record too many,
    // too few or out of place changes the text.
    EXPECT_EQ(kinds, "3347");
}

TEST_F(BuffFaults, AnExtensionMakesStatesLongerAndHurtsOn)
{
    const std::string before = Describe(foe);
    const auto buff = MakeLasting(1, {{Attribute, Armour, 10}, {Stun}, {507, 302}, {Holy, 0, 5, 0, 0}}, 1);
    buff->EffectType = {3};
    const float hp = GetHP(foe);
    Give(foe, buff, hero);
    Give(foe, Make(2, {{713, 3, 3}}), hero);
    Fight(3.5f);
    // Still 10 after four hits, not 40: the damage row repeats while the attribute row is applied
    // once.
    EXPECT_EQ(GetArmour(foe), 10);
    EXPECT_TRUE(foe.GetBuffManager()->CanNotMove());
    // Four hits of 5. The buff was made to last 1, so without the extension it would be over long
    // before 3.5; one second later it has to be gone.
    EXPECT_EQ(GetHP(foe), hp - 20);
    Fight(1);
    EXPECT_EQ(Describe(foe), before);
}

TEST_F(BuffFaults, WhatHoldsOrDoesNotIsGoneAfterSeveralTicks)
{
    const std::string before = Describe(foe);
    const auto buff = MakeLasting(1, {{507, Stun}, {545, 7}, {534, 1}, {534, 2}, {542, 10}, {518, 77}}, 0.5f);
    buff->EffectCount = 4;
    Give(foe, buff, hero);
    Fight(0.4f);
    // A reference, so the later checks see the current state of the list and not a copy from this
    // moment.
    const auto& locked = clientBattle->LockedSkillEffectTargets;
    Give(foe, MakeLasting(2, {{518, 77}}, 0.5f), hero);
    Fight(0.3f);
    // The first buff ended at 0.5 and the second, given at 0.4, runs until 0.9. At 0.7 only the
    // second holds target 77, and at 1.0 neither does.
    EXPECT_EQ(locked.size(), 1) << "the second buff still locks it";
    Fight(0.3f);
    EXPECT_TRUE(locked.empty());
    EXPECT_EQ(Describe(foe), before);
}

TEST_F(BuffFaults, TheLastTickOfAnEffectComesAtAnyFrameRate)
{
    Load(
        R"([{"id": 1, "effects": [[105, 0, 10, 0, 0]], "chance": [1, 0, 0, 0]}])",
        R"([{"id": 1, "effectBuffs": [1], "effectTimer": 2, "effectCount": 1, "effectDuration": 1, "specialArgs": [[2, 0.5]]},
             {"id": 2, "effectBuffs": [1], "effectTimer": 2, "effectCount": 3, "effectDuration": 1.1,
              "specialArgs": [[2, 0.3]]}])");
    for (const float frame : {0.01f, 1 / 60.f, 0.02f, 1 / 30.f, 0.07f, 0.1f, 0.3f})
    {
        for (const int id : {1, 2})
        {
            const float before = GetHP(foe);
            StartEffect(id);
            // The cast rounds down, so a frame of 0.3 gives 6 steps or 1.8 seconds, still longer
            // than the longest effect duration of 1.1.
            Step(static_cast<int>(2 / frame), frame);
            // One tick of 10 for effect 1 and three for effect 2. Health is not restored between
            // runs, so the starting value is read afresh each time.
            EXPECT_EQ(before - GetHP(foe), id == 1 ? 10 : 30) << frame;
        }
    }
}

TEST_F(BuffFaults, WhoLosesAShareOfHisHealthCanDieOfIt)
{
    // Each buff leaves a tenth: 1000, 100, 10, 1. A fourth would leave 0.1, which counts as 0 and
    // kills. Health is set back to 1000 on each call, so the calls do not add up.
    const auto shrink = [this](int times)
    {
        foe.Hero->SetHP(1000);
        for (int i = 0; i < times; ++i)
        {
            Give(foe, Make(1, {{132, 0.1}}), hero);
        }
        return GetHP(foe);
    };
    EXPECT_EQ(shrink(3), 1);
    SingleBuff* const undying = Give(foe, MakeLasting(2, {{403}}), hero);
    EXPECT_EQ(shrink(5), 1);
    EXPECT_FALSE(foe.IsDead());
    undying->StopWork();
    // Comes last because it kills the foe.
    EXPECT_EQ(shrink(4), 0);
    EXPECT_TRUE(foe.IsDead());
}

/// It became ready while its owner was silenced, and its player casts by hand.
TEST_F(BuffFaults, ASkillThatCastsItselfIsNotLostToASilence)
{
    constexpr int shamanId = 1000301;
    Actor& shaman = Add(shamanId, Side::Player, {1, 0, 0});
    Client::Skill& skill = *shaman.GetActorSkillManager()->GetSkills().front().second;
    // The changes go into a copy of the record, so whoever else holds the original item does not
    // see them.
    const auto item = std::make_shared<Client::SkillItem>(*skill.Item);
    item->ReleaseType = Client::SkillReleaseTypes::ImmediatePassiveSkill;
    item->Conditions.clear();
    skill.Item = item;
    TavGamePlay::FightSettings::Of(*battle).mode = OperationModes::Manually;
    SingleBuff* const silence = Give(shaman, MakeLasting(1, {{308}}), foe);
    skill.SetSkillToReady();
    // The skill is made ready during the silence and not again afterwards, so the later success
    // shows that its readiness was kept.
    EXPECT_FALSE(shaman.GetActorSkillManager()->CheckTriggerSkill());
    silence->StopWork();
    EXPECT_TRUE(shaman.GetActorSkillManager()->CheckTriggerSkill());
    EXPECT_EQ(shaman.CurrentSkill, &skill);

    foe.GetNode().SetPosition({0, 0, 45}); // a long way, and no order comes until its end
    shaman.StartCheckPointBattle();
    SingleBuff* const second = Give(shaman, MakeLasting(1, {{308}}), foe);
    skill.SetSkillToReady();
    second->StopWork();
    // Here the test does not ask for the trigger itself; the running battle has to pick the skill
    // up once the silence ends.
    Fight(0.1f);
    EXPECT_TRUE(shaman.IsTurnedOn(Actor::InCheckPointBattleState::SkillAttacking));
}

} // namespace
