/*
 * Runs the buff effects through tables of example rows and compares the fighters before, during
 * and after. A row is a list of numbers that begins with the effect's type, and a buff made from
 * it is given to a carrier by another fighter. Lasting effects must leave no trace when they stop;
 * those that act once are judged by a single number read afterwards. The later tests cover what
 * needs time, a team, a running cast or a model. Fighters are shared by the cases of a test, so
 * the order of cases and the resets between them matter.
 */
#include "client/actors/body/ForcedMotion.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/mind/ClientActor.h"
#include "client/assets/ObjectProperties.h"
#include "client/battle/BattleManager.h"
#include "client/battle/BattlePhase.h"
#include "client/battle/BattleReport.h"
#include "client/battle/BossCircle.h"
#include "client/battle/CirclingTeam.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/HeroRecords.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/skills/buffs/BuffEffect.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/SingleBuff.h"
#include "client/skills/effects/SkillEffectManager.h"
#include "engine/animation/Animator.h"
#include "tests/support/BuffField.h"
#include "tests/support/Tables.h"

namespace
{

using namespace TavGamePlay;
using Client::BuffEffectType;
using Client::BuffTypes;
using Row = std::vector<double>;

/// Each kind of row, with one example.
class BuffEffects : public Testing::BuffField
{
protected:
    static constexpr int Shaman = 1000301; // who has three skills

    BuffEffects()
    {
        MakePlain(hero);
        MakePlain(foe);
    }

    // Declared before the skill, because the skill is looked up in this fighter while the members
    // are initialized.
    Actor& caster = Add(Shaman, Side::Enemy, {3, 0, 3});
    Client::Skill& skill = *caster.GetActorSkillManager()->GetSkills().front().second;
};

/// It is seen in the fighter's numbers or in the report, and gone when the buff is over.
TEST_F(BuffEffects, ThatLastAreUndone)
{
    // Rows for types that need more than their own number. A lasting type that is not listed gets
    // a row with the type alone, so a newly added effect is tested without an entry here.
    const std::map<int, Row> rows{
        {501, {501, 0, 60, 0, 0, 0, 1, 1}},
        {502, {502, 2}},
        {507, {507, 301}},
        {513, {513, 1, 0.5}},
        {514, {514, 0.25}},
        {515, {515, 0.5}},
        {518, {518, 77}},
        {519, {519, 3, 10}},
        {521, {521, 3, 5, 0, 2}},
        {522, {522, 3}},
        {524, {524, 1}},
        {525, {525, 20201, 20202, 0}},
        {526, {526, 0.5}},
        {531, {531, 1, 1}},
        {532, {532, 1, 2}},
        {534, {534, 1}},
        {535, {535, 1, 2}},
        {536, {536, 2}},
        {539, {539, 20201, 5, 2}},
        {540, {540, 90, 2}},
        {541, {541, 0, 0, 1, 0, 3, 1}},
        {542, {542, 10}},
        {543, {543, 1, 1, 0.5, 10010}},
        {544, {544, 1, 3, 1, 0}},
        {545, {545, 3}},
        {546, {546, 0, 50, 0, 0}},
        {600, {600, 3, 5}},
    };
    // Not in these numbers: they change the scene, the skills or the looks.
    const std::set<int> unseen{518, 519, 522, 525, 530, 531, 532, 533, 536, 538, 539, 541, 543};
    Actor& summoned = foe; // whom buffs may lead
    summoned.ActorType = ActorType::Summon;
    for (const BuffEffect& effect : BuffEffect::GetAll())
    {
        const int type = static_cast<int>(effect.type);
        // The model is looked at below, and the panel where there is an interface.
        if (!effect.IsLasting() || type == 524 || type == 537)
        {
            continue;
        }
        const auto example = rows.find(type);
        // Type 532 is tried on the hero, who is also the giver; the others go to the foe.
        Actor& carrier = type == 532 ? hero : foe;
        const std::string before = Describe(carrier);
        // The report is open from before the buff is given until after it has stopped, so it
        // catches the records of both ends.
        clientBattle->GetReport().Begin();
        SingleBuff* buff = Give(
            carrier,
            MakeLasting(1, {example != rows.end() ? example->second : Row{static_cast<double>(type)}}), hero);
        ASSERT_NE(buff, nullptr) << type;
        const std::string meanwhile = Describe(carrier);
        // Has to be read while the buff works, as the count is back at zero after StopWork.
        const int held = carrier.GetBuffManager()->CountAbnormalState(effect.type);
        buff->StopWork();
        std::string kinds;
        for (const auto& record : clientBattle->GetReport().End().Items())
        {
            // Puts the first value of each record into one string without separators, so a single
            // comparison checks both which records came and their order.
            kinds += record.At(0).ToText();
        }
        const bool isState =
            effect.GetFamily() == BuffTypes::AbnormalType || effect.GetFamily() == BuffTypes::GainType;
        // Only the abnormal and the gain family are counted as states on the carrier.
        EXPECT_EQ(held, isState ? 1 : 0) << effect.name << type;
        EXPECT_EQ(kinds, isState ? "7" : type == 521 ? "53547" : "347") << effect.name;
        // The part behind the last bar is left out here, so a change there alone does not count as
        // seen. The check for full recovery below compares the whole text.
        EXPECT_EQ(meanwhile.substr(0, meanwhile.rfind('|')) != before.substr(0, before.rfind('|')),
                  !unseen.contains(type))
            << effect.name << type;
        EXPECT_EQ(Describe(carrier), before) << effect.name << type;
        EXPECT_EQ(carrier.GetBuffManager()->CountAbnormalState(effect.type), 0) << type;
    }
    // The team's counters on the boss circle are outside the description, so they are checked
    // once, after all effects have ended.
    EXPECT_THAT(TavGamePlay::BossCircle::Of(*battle).TeamBuffs, testing::Each(0));
}

TEST_F(BuffEffects, ThatActOnceDoWhatTheySay)
{
    // Gives a buff of duration 100 that can be dispelled and has effect type 9, so that cases can
    // pick it out by id, by type or by its Bod.
    const auto lasting = [&](Actor& carrier, int id, int bod)
    {
        const auto buff = MakeLasting(id, {{600, 3, 1}}, 100);
        buff->Bod = bod;
        buff->CanBeDispel = true;
        buff->EffectType = {9};
        return Give(carrier, buff, hero);
    };
    const auto countBuffs = [&] { return static_cast<double>(foe.GetBuffManager()->GetAllBuffs().size()); };
    // Starts from exactly three buffs: 11 and 12 with a Bod of 1, and 13 with a Bod of 2.
    const auto giveThree = [&]
    {
        foe.GetBuffManager()->ClearAllBuffs();
        lasting(foe, 11, 1);
        lasting(foe, 12, 1);
        lasting(foe, 13, 2);
    };
    const auto castId = static_cast<double>(skill.ItemID);
    // Puts the skill at the very start of its wait, so that it cannot become ready within the two
    // steps of isReady by itself.
    const auto coolDown = [&]
    {
        skill.SetToCDState(false);
        skill.LeftCD = skill.CurrentCD;
    };
    const auto isReady = [&]
    {
        Step(2);
        return skill.IsReady && skill.LeftCD == 0 ? 1.0 : 0.0; // also for the report
    };
    const auto hp = [&] { return static_cast<double>(GetHP(foe)); };
    const struct
    {
        Row row;
        Actor& carrier;
        std::function<void()> prepare;
        std::function<double()> look;
        double result;
    } cases[]{
        {{110}, foe, giveThree, countBuffs, 2},
        {{111}, foe, giveThree, countBuffs, 1},
        {{112}, foe, giveThree, countBuffs, 2},
        {{113}, foe, giveThree, countBuffs, 2},
        {{122, 11, 13}, foe, giveThree, countBuffs, 1},
        {{138, 12, 1}, foe, giveThree, countBuffs, 2},
        {{139, 12, 10010}, foe, giveThree, countBuffs, 2},
        {{114},
         foe,
         [&]
         {
             foe.Hero->SetHP(100);
             foe.Hero->JobSkillRealDamage = 50;
         },
         hp,
         150},
        {{132, 0.5}, foe, [&] { foe.Hero->SetHP(100); }, hp, 50},
        {{117, 1e9}, foe, [] {}, [&] { return foe.Hero->CKLValue > 0 ? 1.0 : 0.0; }, 1},
        {{118, castId, 4}, caster, [] {}, [&] { return static_cast<double>(skill.CastCount); }, 4},
        {{119, castId}, caster, coolDown, isReady, 1},
        {{129, 2, 1}, caster, coolDown, isReady, 1},
        {{129, 2, 1, 999}, caster, coolDown, isReady, 0},
        {{130, 2, 1, static_cast<double>(skill.Item->ReleaseType)}, caster, coolDown, isReady, 1},
        {{121}, foe, [] {}, [&] { return foe.GetDefaultAttackTarget() == &hero ? 1.0 : 0.0; }, 1},
        {{124, 3, 1, 0, 1},
         foe,
         [] {},
         [&]
         { return static_cast<double>(foe.GetBuffManager()->GetReactions().changeAllDamageAttrs.size()); },
         1},
        {{128, 0.5},
         foe,
         [] {},
         [&] { return static_cast<double>(hero.Hero->ClickShieldData.DamageGrow); },
         0.5},
        {{705, 10010},
         foe,
         [&] { foe.Hero->SetHeroHP(); },
         [&] { return hp() < foe.Hero->GetMaxHP() ? 1.0 : 0.0; },
         1},
        {{714, 9, 10010},
         foe,
         [&]
         {
             giveThree();
             foe.Hero->SetHeroHP();
         },
         [&] { return hp() < foe.Hero->GetMaxHP() ? 1.0 : 0.0; },
         1},
        {{713, 7, 9},
         foe,
         giveThree,
         [&] { return static_cast<double>(foe.GetBuffManager()->FindBuffById(11)->GetEffectDuration()); },
         107},
        {{131}, foe, [] {}, [&] { return foe.IsDead() ? 1.0 : 0.0; }, 1},
        {{126}, caster, [] {}, [&] { return caster.IsDead() ? 1.0 : 0.0; }, 1},
    };
    for (const auto& one : cases)
    {
        one.prepare();
        Give(one.carrier, Make(1, {one.row}), hero);
        EXPECT_EQ(one.look(), one.result) << one.row[0];
    }
}

TEST_F(BuffEffects, ThatStopCastsMoveFightersAndTouchOtherBuffs)
{
    using State = Actor::InCheckPointBattleState;
    // Brings the three fighters back to full health without buffs or battle states, and puts the
    // foe at z = 8, unturned and aiming at the hero. The distances below are measured from that
    // place.
    const auto reset = [&]
    {
        for (Actor* actor : {&hero, &foe, &caster})
        {
            actor->GetBuffManager()->ClearAllBuffs();
            actor->TurnOffAllBattleState(State::None);
            actor->Hero->SetHeroHP();
        }
        foe.GetNode().SetPosition({0, 0, 8});
        foe.GetNode().SetRotation({1, 0, 0, 0});
        foe.SetLockedTargets({Engine::Ref<TavGamePlay::Actor>(hero)});
    };
    // Sets up a running skill by hand instead of casting it, so that nothing but the buff can end
    // it.
    const auto cast = [&](bool canBeInterrupted)
    {
        // The record is copied before the flag is changed, as others may hold the same one.
        const auto item = std::make_shared<Client::SkillItem>(*skill.Item);
        item->CanBeInterrupt = canBeInterrupted;
        skill.Item = item;
        caster.CurrentSkill = &skill;
        caster.SetLockedTargets({Engine::Ref<TavGamePlay::Actor>(hero)});
        caster.TurnOnBattleState(State::SkillAttacking);
    };
    const auto isCasting = [&] { return caster.IsTurnedOn(State::SkillAttacking) ? 1.0 : 0.0; };
    // Rounded to a tenth, so small differences in movement do not matter.
    const auto getPlace = [&] { return std::round(foe.GetNode().GetPosition().z * 10) / 10.0; };
    const auto wait = [&](float seconds)
    {
        Fight(seconds);
        return getPlace();
    };
    const auto getLoss = [&] { return static_cast<double>(foe.Hero->GetMaxHP() - GetHP(foe)); };
    // Three bites of 10 points that wait on a timer. No time passes in the cases that use it, so
    // any loss comes from the row under test.
    const auto poison = [&]
    {
        const auto buff = Make(11, {{105, 0, 10, 0, 0}});
        buff->BuffDuration = 9;
        buff->EffectCount = 3;
        buff->EffectTimer = 2;
        buff->EffectType = {9};
        Give(foe, buff, hero);
    };
    const struct
    {
        std::vector<Row> rows;
        Actor& carrier;
        std::function<void()> prepare;
        std::function<double()> look;
        double result;
    } cases[]{
        {{{109}}, caster, [&] { cast(false); }, isCasting, 1},
        {{{109}}, caster, [&] { cast(true); }, isCasting, 0},
        {{{136}}, caster, [&] { cast(false); }, isCasting, 0},
        {{{115}},
         caster,
         [&] { cast(false); },
         [&] { return caster.IsTurnedOn(State::NormalAttacking) ? 1.0 - isCasting() : 0.0; },
         1},
        {{{702}}, foe, [] {}, [&] { return wait(0.2f) < 6 ? 1.0 : 0.0; }, 1},
        {{{703, 1}}, foe, [] {}, [&] { return std::abs(getPlace()) < 3 ? 1.0 : 0.0; }, 1},
        {{{704, 3}}, foe, [] {}, [&] { return std::abs(wait(3) - 5) < 0.3 ? 1.0 : 0.0; }, 1},
        {{{137, 9}}, foe, poison, getLoss, 30},
        {{{137, 8}}, foe, poison, getLoss, 0},
        // More for who is hurt himself.
        {{{125, SingleBuff::Damage_Bonus + 1, 0.5, 0, 1}, {105, 0, 100, 0, 0}}, foe, [] {}, getLoss, 100},
        {{{125, SingleBuff::Damage_Bonus + 1, 0.5, 0, 1}, {105, 0, 100, 0, 0}},
         foe,
         [&] { hero.Hero->SetHP(hero.Hero->GetMaxHP() / 2); },
         getLoss,
         150},
    };
    for (const auto& one : cases)
    {
        reset();
        one.prepare();
        Give(one.carrier, Make(1, one.rows), hero);
        EXPECT_EQ(one.look(), one.result) << one.rows[0][0];
    }

    reset();
    Testing::LoadTables(
        {{"skill_effect", R"([{"id": 1, "effectDuration": 9}, {"id": 2, "effectDuration": 9}])"}});
    // The loaded table takes effect only when the configuration is read again.
    Client::StaticConfigManager::GetInstance().InitConfigData();
    auto& manager = *hero.GetSkillEffectManager();
    manager.HandleEffectItems({1, 2}, foe, nullptr, nullptr, Engine::Vector3(0));
    EXPECT_EQ(manager.CountRunning(), 2);
    // Ends the effect with id 2 and leaves the other running, so one of two remains.
    Give(hero, Make(1, {{133, 2}}), foe);
    Step(2);
    EXPECT_EQ(manager.CountRunning(), 1);

    // One that begins after a second can be spared until then.
    Testing::LoadTables({{"skill_effect", R"([{"id": 3, "effectDuration": 9, "specialArgs": [[2, 1]]}])"}});
    Client::StaticConfigManager::GetInstance().InitConfigData();
    const struct
    {
        Row row;
        int frames;
        // The 1 at the end of the row spares an effect that has not begun. After 10 frames it is
        // still waiting and stays; after 60 its second has passed and it ends like the one without
        // the 1.
        int left;
    } ends[]{{{133, 3}, 10, 0}, {{133, 3, 1}, 10, 1}, {{133, 3, 1}, 60, 0}};
    for (const auto& one : ends)
    {
        // Effects from earlier are still running, so only the difference belongs to this case.
        const int others = manager.CountRunning();
        manager.HandleEffectItems({3}, foe, nullptr, nullptr, Engine::Vector3(0));
        Step(one.frames);
        Give(hero, Make(1, {one.row}), foe);
        Step(2);
        EXPECT_EQ(manager.CountRunning() - others, one.left) << one.frames;
        // The plain row ends the effect even if it was spared, so the next case starts without it.
        Give(hero, Make(1, {{133, 3}}), foe);
        Step(2);
    }
}

TEST_F(BuffEffects, ThatChangeTheModelGiveTheOwnOneBack)
{
    const auto getModel = [&] { return foe.Avatar->Get<Client::ObjectProperties>()->GetKey(); };
    // A copy, so that the changed models stay with this foe and do not reach the shared record.
    const auto character = std::make_shared<Client::HeroCharacterItem>(*foe.Hero->CharacterItem);
    character->EvolveModelURL = {"Models/Golem.prefab"};
    character->HighModelURL = "Models/Knight.prefab"; // finer, for the menus only
    foe.Hero->CharacterItem = character;
    foe.SetActorState(Actor::States::InCheckPointBattle);
    constexpr double wolf = 10101;
    // The second number of type 524 counts the evolved models from 1. The list has one entry, so 2
    // finds nothing and the foe keeps its own model.
    for (const auto& [row, model] : {std::pair(Row{524, 1}, "Golem"),
                                     {Row{524, 2}, "Bandit"}, // there is no second
                                     {Row{302, wolf}, "Wolf"}})
    {
        Give(foe, MakeLasting(1, {row}, 0.5f), hero);
        EXPECT_EQ(getModel(), model) << row[0];
        // Longer than the buff's 0.5 seconds, so the own model must be back.
        Fight(0.7f);
        EXPECT_EQ(getModel(), "Bandit") << row[0];
        // The returned model must not be left in its birth animation.
        EXPECT_NE(foe.Avatar->Get<Engine::Animator>()->GetCurrentState().name, "Birth")
            << row[0]; // deaf to orders
    }
}

/// Round a boss they walk together: whatever ailed the last of them before, nobody walks once he is held.
TEST_F(BuffEffects, ThatHoldTheLastOfATeamStopIt)
{
    Actor& last = Add(Bandit, Side::Player, {1, 0, 0});
    auto& team = clientBattle->GetCirclingTeam();
    // Uses the state's number both as the buff's id and as its type, so different states do not
    // replace each other.
    const auto give = [&](Actor& carrier, BuffEffectType state)
    { Give(carrier, MakeLasting(static_cast<int>(state), {{static_cast<double>(state)}}), foe); };
    using enum BuffEffectType;
    // Nine pairs in all. The earlier state does not stop walking by itself, but it must not hide
    // the hold that follows it on the same fighter.
    for (const BuffEffectType before : {Disarm, Silence, Blind})
    {
        for (const BuffEffectType held : {BuffEffectType::Stun, Fetter, Freeze})
        {
            battle->phase.mode = BattleModes::BattleMode_B;
            // Set again for each pair, since the pair before ended with the team standing.
            team.IsMoving = true;
            give(hero, held);
            // The hero is held already; the team goes on because its last member is only hampered.
            give(last, before);
            EXPECT_TRUE(team.IsMoving) << "he can still walk";
            give(last, held);
            EXPECT_FALSE(team.IsMoving) << static_cast<int>(before) << " " << static_cast<int>(held);
            hero.GetBuffManager()->ClearAllBuffs();
            last.GetBuffManager()->ClearAllBuffs();
        }
    }
}

/// The last who spins it lets go, and another begins in the same frame.
TEST_F(BuffEffects, SpinNoFasterForBeginningAnew)
{
    // The turn of one frame in degrees, brought into the range from -180 to 180: going from 350 to
    // 10 is read as 20 and not as -340.
    const auto turn = [&]
    {
        const float before = foe.GetNode().GetEuler().y;
        Step();
        return std::remainder(foe.GetNode().GetEuler().y - before, 360.0f);
    };
    // The argument is added to a count of those who spin the fighter, so each 1 needs a -1 later.
    foe.GetForcedMotion().Spin(1);
    Step();
    const float once = turn();
    EXPECT_NE(once, 0);
    // The count drops to zero and rises again before a frame has passed. If the first spin were
    // still running beside the new one, the turn would be twice as large.
    foe.GetForcedMotion().Spin(-1);
    foe.GetForcedMotion().Spin(1);
    Step();
    EXPECT_NEAR(turn(), once, 0.01f);
    foe.GetForcedMotion().Spin(-1);
    // Gives the spin time to stop before the next turn is measured.
    Step(2);
    EXPECT_NEAR(turn(), 0, 0.01f);
}

} // namespace
