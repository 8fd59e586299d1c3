/*
 * Throws random mixes of buffs, triggers, dispels and ticks at three fighters and demands that
 * each looks as before once its buffs are cleared. The dice are seeded with the number of the mix,
 * DoAnything draws the actions and MakeAny draws the buffs they hand out. Fighters live on from
 * one mix to the next, and those who died are replaced along with their reference text. State kept
 * by the battle, not by a fighter, is checked separately at the end of each mix.
 */
#include "client/actors/mind/ClientActor.h"
#include "client/battle/BossCircle.h"
#include "client/battle/ClientBattleManager.h"
#include "client/heroes/Hero.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/buffs/SingleBuff.h"
#include "tests/support/BuffField.h"

#include <random>

namespace
{

using namespace TavGamePlay;
using Client::BuffItem;
using Client::InterruptBuffType;
using Client::SkillTriggerCondition;
using Row = std::vector<double>;

// All chance goes through Pick and the one generator. Adding, removing or moving a draw shifts
// those after it, so a mix number from an earlier failure then stands for a different mix.
class BuffMixes : public Testing::BuffField
{
protected:
    // Gives 0 to count - 1. The count must be above zero, as it is the divisor.
    int Pick(int count) { return static_cast<int>(dice() % static_cast<unsigned>(count)); }
    // Returns a reference into the list, which must not be empty and must live as long as the
    // result is used.
    template <class List> const auto& PickFrom(const List& list)
    {
        return *std::next(std::begin(list), Pick(static_cast<int>(std::size(list))));
    }

    // Half of the buffs work a single time and may draw from both tables; the others may repeat
    // and draw from the free one alone. A row of the second table applied twice but undone once
    // would leave a remainder, which the test would take for a fault of the buffs.
    std::shared_ptr<BuffItem> MakeAny()
    {
        // What is done once, or counts each time.
        static const std::vector<Row> free{{101, 0, 30, 0, 0},
                                           {103, 0, 30, 0, 0},
                                           {105, 0, 30, 0, 0},
                                           {107, 0, 40, 0, 0},
                                           {109},
                                           {110},
                                           {111},
                                           {112},
                                           {113},
                                           {114},
                                           {115},
                                           {119, 1},
                                           {121},
                                           {122, 3, 4},
                                           {125, 3, 0.5, 0, 1},
                                           {136},
                                           {137, 1},
                                           {138, 2, 1},
                                           {139, 5, 1001},
                                           {301},
                                           {303},
                                           {304},
                                           {305},
                                           {306},
                                           {307},
                                           {308},
                                           {310},
                                           {313},
                                           {314},
                                           {315},
                                           {316},
                                           {317},
                                           {318},
                                           {319},
                                           {320},
                                           {321},
                                           {401},
                                           {402},
                                           {403},
                                           {713, 1, 1}};
        // What is undone once, and so may only be applied once.
        static const std::vector<Row> single{{501, 0, 60, 0, 0, 0, 1, 1},
                                             {501, 0, 60, 0, 0, 0, 1, 1, 1},
                                             {502, 2},
                                             {507, 301, 105},
                                             {513, 1, 0.5},
                                             {513, 2, 8},
                                             {514, 0.25},
                                             {515, 0.5},
                                             {518, 77},
                                             {521, 3, 5, 0, 1},
                                             {521, 4, 5, 0, 2},
                                             {522, 3},
                                             {526, 0.5},
                                             {527},
                                             {528, 1001},
                                             {529, 1001},
                                             {530},
                                             {532, 1, 2},
                                             {533},
                                             {534, 1},
                                             {534, 2},
                                             {536, 2},
                                             {542, 10},
                                             {543, 1, 1, 0.5, 10010},
                                             {544, 1, 3, 1, 0},
                                             {545, 3},
                                             {546, 0, 50, 0, 0},
                                             {600, 3, 5},
                                             {600, 4, -5}};
        // Only eight ids for up to 14 actions, so buffs with the same id but different contents
        // often meet on one fighter.
        const auto buff = Make(1 + Pick(8), {});
        buff->Bod = 1 + Pick(2);
        buff->CanBeDispel = Pick(2) == 0;
        buff->MaxLayers = Pick(4);
        const bool isOnce = Pick(2) == 0;
        for (int rows = 1 + Pick(4); rows > 0; --rows)
        {
            // For a buff that works once, each row has an even chance of coming from either table.
            // The second draw is skipped for the others.
            buff->Effects.push_back(PickFrom(isOnce && Pick(2) == 0 ? single : free));
        }
        if (isOnce)
        {
            // One in four gets no duration at all, the rest 0.1, so both kinds of ending come up.
            buff->BuffDuration = Pick(4) == 0 ? 0 : 0.1f;
            buff->EffectTimer = 1;
            buff->EffectCount = 1;
        }
        else
        {
            buff->BuffDuration = 0.1f;
            // Timer, count and trigger limit can each be 0, which brings those edge cases into the
            // mixes.
            buff->EffectTimer = Pick(3);
            buff->EffectCount = Pick(4);
            buff->TriggerCondition = static_cast<SkillTriggerCondition>(1 + Pick(20));
            buff->CanEffectiveCount = Pick(3);
            // The same 1 that the row {713, 1, 1} carries, just as the extension test pairs type 3
            // with {713, 3, 3}.
            buff->EffectType = {1};
        }
        if (Pick(3) == 0)
        {
            // The picked value is copied into the new list before the temporary vector it refers
            // to is destroyed.
            buff->InterruptConditions = {PickFrom(std::vector{
                InterruptBuffType::Interrupt_By_Single_Damage, InterruptBuffType::Interrupt_By_SameType,
                InterruptBuffType::Interrupt_By_Shield_Zero, InterruptBuffType::Interrupt_By_Caster_Dead,
                InterruptBuffType::Interrupt_By_Count_Shield_Zero,
                InterruptBuffType::Interrupt_By_SuckCure_Shield_Zero})};
        }
        return buff;
    }

    // Three of the twelve outcomes trigger, dispel or step; the other nine give a buff, so buffs
    // pile up faster than they are taken away.
    void DoAnything(std::vector<Actor*>& actors)
    {
        Actor& actor = *PickFrom(actors);
        switch (Pick(12))
        {
        case 0:
            // The same range of 1 to 20 as in MakeAny, so any condition a buff may wait for can
            // also be raised here.
            actor.GetBuffManager()->CheckBuffByTriggerCondition(
                static_cast<SkillTriggerCondition>(1 + Pick(20)));
            break;
        case 1:
            // The first argument covers both values MakeAny gives to Bod.
            actor.GetBuffManager()->DispelBuff(1 + Pick(2), Pick(2));
            break;
        case 2:
            Step();
            break;
        default:
            // Carrier and caster are drawn separately and may be the same fighter.
            Give(actor, MakeAny(), *PickFrom(actors), 1 + Pick(3));
            break;
        }
    }

    std::mt19937 dice;
};

/// However buffs come together, end each other and outlive their casters: they leave nothing behind.
/// MIXES=10000 tries more of them.
TEST_F(BuffMixes, LeaveFightersAsTheyWere)
{
    // Some rows name 1001, and random triggers can set buffs off in a ring, so both messages
    // belong to a normal run.
    ExpectErrors({"left out: Client::BuffItem 1001", "answer each other without end"});
    std::vector<Actor*> actors{&hero, &foe, &Add(Bandit, Side::Enemy, {2, 0, 3})};
    std::vector<std::string> before;
    for (Actor* actor : actors)
    {
        MakePlain(*actor);
        // Taken after MakePlain, as the plain state is the one to come back to.
        before.push_back(Describe(*actor));
    }
    const char* wanted = std::getenv("MIXES");
    const int mixes = wanted != nullptr ? std::atoi(wanted) : 1000;
    int deaths = 0;
    for (int mix = 0; mix < mixes; ++mix)
    {
        // Seeding in each mix makes its draws independent of how many the earlier mixes used.
        dice.seed(static_cast<unsigned>(mix));
        for (int left = 3 + Pick(12); left > 0; --left)
        {
            DoAnything(actors);
        }
        // Mixes 0, 100, 200 and so on: ten such deaths in the usual 1000. The buffs must be gone
        // at once, before anything else clears them.
        if (mix % 100 == 0) // by one blow
        {
            Actor& victim = *PickFrom(actors);
            victim.SetActorToDead();
            EXPECT_TRUE(victim.GetBuffManager()->GetAllBuffs().empty()) << mix;
        }
        // Only even mixes get the 15 steps; odd ones are cleared while their buffs are still
        // fresh.
        for (int i = 0; i < 15 && mix % 2 == 0; ++i) // some run out, others are cleared
        {
            Step();
        }
        // A loop of its own, so that no fighter is compared while another still carries buffs.
        for (size_t i = 0; i < actors.size(); ++i)
        {
            actors[i]->GetBuffManager()->ClearAllBuffs();
        }
        for (size_t i = 0; i < actors.size(); ++i)
        {
            // Stops at the first difference, since later mixes would start from the spoiled state.
            // The dead are compared as well, and health is seen to only afterwards, so the text
            // must not depend on either.
            ASSERT_EQ(Describe(*actors[i]), before[i]) << "mix " << mix << ", fighter " << i;
            if (actors[i]->IsDead())
            {
                ++deaths;
                const Side side = actors[i]->Side;
                actors[i]->GetNode().SetActive(false);
                // The newcomer takes the same slot and side but is a different fighter, so it
                // needs a reference text of its own. The side is read before the pointer is
                // overwritten.
                actors[i] = &Add(Bandit, side, {static_cast<float>(i), 0, 3});
                MakePlain(*actors[i]);
                before[i] = Describe(*actors[i]);
            }
            actors[i]->Hero->SetHeroHP();
        }
        // Locks and team buffs belong to the battle, so they are checked here beside the texts of
        // the single fighters.
        ASSERT_TRUE(clientBattle->LockedSkillEffectTargets.empty()) << mix;
        ASSERT_THAT(TavGamePlay::BossCircle::Of(*battle).TeamBuffs, testing::Each(0)) << mix;
    }
    // For 1000 mixes at least 5, half of the ten blows dealt above. It makes sure that the path
    // for dead fighters was really taken.
    EXPECT_GE(deaths, mixes / 200);
}

} // namespace
