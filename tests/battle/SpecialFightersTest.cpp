/*
 * Puts fighters outside the usual teams through real levels: the team's soul, a walker, a thief
 * and a summoned creature. Each test reaches a running fight through BeginFight, takes its actor
 * from the lists in Services, changes something and steps the world until the effect must show.
 * Those lists belong to the running battle, so actors are looked up again after a replay. Where
 * health is compared before and after a single cast, Pacify has to come first, or other blows
 * would blur the result.
 */
#include "client/actors/special/StratagemActor.h"
#include "client/actors/special/TeamSoulActor.h"
#include "client/actors/special/ThiefActor.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/battle/ClientBattleManager.h"
#include "client/battle/FighterBirths.h"
#include "client/battle/Fighters.h"
#include "client/battle/TargetChoice.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/BuffEnums.h"
#include "client/records/HeroEnums.h"
#include "client/skills/buffs/BuffManager.h"
#include "tests/battle/LevelSession.h"

namespace
{

using Client::Services;
using TavGamePlay::Actor;

/// Who is in a fight without being one of the two teams.
class SpecialFighters : public Testing::LevelSession
{
protected:
    void BeginFight(int level)
    {
        Enter();
        Begin(level);
        ASSERT_TRUE(StepFor(90, IsFighting));
    }
    /// Nobody strikes any more.
    void Pacify()
    {
        for (const auto& [id, actor] : Services::battleManager->fighters.all)
        {
            // Entries without an actor are passed over. The soul is left alone as well, since its
            // artifact is what the test casts next.
            if (actor && actor != Services::clientBattleManager->TeamSoulActor)
            {
                actor->StopSkillAttack();
                actor->SetActorState(Actor::States::StandBy);
            }
        }
        Step(100); // what flies arrives
    }
};

/// Its artifact hits all enemies at once, when it is ready.
TEST_F(SpecialFighters, TheTeamsSoulGoesWithItAndStrikesAll)
{
    BeginFight(10002);
    auto* const soul =
        dynamic_cast<TavGamePlay::TeamSoulActor*>(Services::clientBattleManager->TeamSoulActor.Get());
    // The cast gives null if there is no soul or if it is of another type, and the test stops here
    // in both cases.
    ASSERT_NE(soul, nullptr);
    const auto getCentre = []
    {
        // The zero is needed, because a glm vector isn't reliably cleared by default and the
        // positions are added to it.
        Engine::Vector3 sum(0);
        const auto& team = Services::battleManager->fighters.players;
        for (const auto& hero : team)
        {
            sum += hero->GetNode().GetPosition();
        }
        return sum / static_cast<float>(team.size());
    };
    Step(50);
    EXPECT_LT(glm::distance(soul->GetNode().GetPosition(), getCentre()), 0.2f);

    Pacify();
    Client::Skill& artifact = *soul->Hero->Skills.front().second;
    EXPECT_FALSE(artifact.IsReady);
    EXPECT_TRUE(StepFor(15, [&] { return artifact.IsReady; }));
    const auto& enemies = Services::clientBattleManager->GetCurrentSectionEnemies();
    std::vector<float> health;
    for (const auto& enemy : enemies)
    {
        // The maximum is raised first, and health is recorded after SetHeroHP, so it is the value
        // that the strike starts from. The large number lets the enemies outlast the casts below,
        // which go on using them by the same index.
        enemy->Hero->SetBattleAttributes(static_cast<int>(Client::HeroAttributes::MaxHp), 100000);
        enemy->Hero->SetHeroHP();
        health.push_back(enemy->Hero->GetHP());
    }
    // With a single enemy, a strike at all of them would prove nothing.
    EXPECT_GT(enemies.size(), 1u);
    soul->CastSkill(artifact, nullptr);
    Step(100);
    for (size_t i = 0; i < health.size(); ++i)
    {
        EXPECT_LT(enemies[i]->Hero->GetHP(), health[i]) << i;
    }
    EXPECT_TRUE(IsLiving(Services::clientBattleManager->TeamSoulActor));

    // The player may choose at whom it goes.
    auto& choice = Services::battleManager->GetChoice();
    // With three enemies this chooses index 2 and then 0, so the hit must follow the tap and not a
    // fixed place in the list. Health is read anew in each round, because the earlier strikes have
    // lowered it.
    for (const size_t chosen : {health.size() - 1, size_t(0)})
    {
        const float before = enemies[chosen]->Hero->GetHP();
        choice.Begin(*soul, artifact);
        EXPECT_TRUE(enemies[chosen]->CanBeChoosed);
        TavGamePlay::TargetChoice::Tap(enemies[chosen].Get());
        EXPECT_FALSE(choice.isOn);
        EXPECT_FALSE(enemies[chosen]->CanBeChoosed);
        // The lock must hold the tapped enemy and nobody else.
        EXPECT_THAT(soul->GetLockedTargets(), testing::ElementsAre(enemies[chosen]));
        Step(100);
        EXPECT_LT(enemies[chosen]->Hero->GetHP(), before);
    }

    constexpr int ofAHero = 1002; // nobody has loaded for the soul what performs it
    const float before = enemies[0]->Hero->GetHP();
    soul->CastSkill(*soul->Hero->InstantiateSkill(ofAHero, 1), nullptr);
    Step(100);
    // Exact equality works because the fighters have been pacified, so no other blow lands during
    // these steps.
    EXPECT_EQ(enemies[0]->Hero->GetHP(), before);
}

/// The teams begin a replay in full health. Only if he has fallen he does, too.
TEST_F(SpecialFighters, AWalkerKeepsHisWoundsInAReplay)
{
    BeginFight(10005);
    // The return type is written out because a plain lambda would return a copy of the hero, and
    // SetHP would then miss the real one. The lookup is repeated at each call, since a replay
    // fills the list again.
    const auto getWalker = []() -> Client::Hero&
    { return *Services::clientBattleManager->Stratagem.at(0)->Hero; };
    const auto getOther = []() -> Client::Hero&
    { return *Services::battleManager->fighters.players.at(0)->Hero; };
    // A walker at a quarter of his health must come back with a quarter, and one at 0 with full
    // health. The hero beside him is set to a quarter both times and must return to 1.
    for (const auto& [share, afterwards] : {std::pair{0.25f, 0.25f}, {0.0f, 1.0f}})
    {
        getWalker().SetHP(getWalker().GetMaxHP() * share);
        getOther().SetHP(getOther().GetMaxHP() * 0.25f);
        Services::battleManager->PlayAgain();
        // The walker is checked as soon as he is back and once more when fighting begins, so a
        // later reset on the way into the fight would show too.
        ASSERT_TRUE(StepFor(60, [] { return !Services::clientBattleManager->Stratagem.empty(); }));
        EXPECT_NEAR(getWalker().GetHPShare(), afterwards, 0.01f);
        EXPECT_EQ(getOther().GetHPShare(), 1);
        ASSERT_TRUE(StepFor(90, IsFighting));
        EXPECT_NEAR(getWalker().GetHPShare(), afterwards, 0.01f);
    }
}

/// He goes on during fights, and stands in stories.
TEST_F(SpecialFighters, AWalkerGoesHisWayToTheEnd)
{
    BeginFight(10005);
    const auto& walkers = Services::clientBattleManager->Stratagem;
    ASSERT_EQ(walkers.size(), 1u);
    // A cast to a reference throws std::bad_cast if the walker is of another type, so no null
    // check follows.
    const auto& walker = dynamic_cast<TavGamePlay::StratagemActor&>(*walkers[0]);
    const auto measure = [&]
    {
        const float before = walker.GetThroughtDistance();
        Step(50);
        return walker.GetThroughtDistance() - before;
    };
    EXPECT_GT(walker.GetThroughtDistance(), 0);
    EXPECT_GT(measure(), 0.5f);
    EXPECT_FALSE(walker.statusInfoBar) << "nobody can hurt him";
    Services::clientBattleManager->SetStratagemPauseMove();
    // One step lets the pause take hold before measuring, because the next check expects a
    // distance of exactly 0.
    Step();
    EXPECT_EQ(measure(), 0);
    Services::clientBattleManager->SetStratagemResumeMove();
    EXPECT_GT(measure(), 0.5f);
    // An old man: this team wins before he is there.
    walker.Hero->BattleAttributes[static_cast<int>(Client::HeroAttributes::MoveSpeed)] = 3;
    // The exact comparison demands that the distance walked ends precisely at the total and
    // doesn't run past it.
    EXPECT_TRUE(StepFor(60, [&] { return walker.GetThroughtDistance() == walker.GetTotalDistance(); }));
}

/// The first of them, who runs until somebody hurts him.
TEST_F(SpecialFighters, AThiefWhoIsHitFightsBack)
{
    BeginFight(10002);
    Step(5);
    Fell(Services::clientBattleManager->GetCurrentSectionEnemies());
    TavGamePlay::ThiefActor* thief = nullptr;
    const auto isThere = [&thief]
    {
        for (const auto& [id, actor] : Services::battleManager->fighters.all)
        {
            // A null actor gives a null result, so empty entries do no harm. A thief once found is
            // kept when later entries are something else.
            auto* const found = dynamic_cast<TavGamePlay::ThiefActor*>(actor.Get());
            thief = found != nullptr ? found : thief;
        }
        return thief != nullptr && thief->GetBuffManager()->CanNotAttack();
    };
    ASSERT_TRUE(StepFor(40, isThere)); // in the second fight
    float damage = 1;
    thief->GetDamage(damage, Services::battleManager->fighters.players.front().Get(),
                     TavGamePlay::DamageResultTypes::Normal, Client::BuffEffectType::Single_Physical_Damage);
    // Checked without a step in between, so the change has to happen within GetDamage itself.
    EXPECT_FALSE(thief->GetBuffManager()->CanNotAttack());
    EXPECT_EQ(thief->GetState(), Actor::States::InCheckPointBattle);
}

/// From fight to fight, and until he falls.
TEST_F(SpecialFighters, ASummonedOneKeepsToItsMaster)
{
    // Announced before the row with the unknown creature is given, as that row is expected to log
    // this error.
    ExpectErrors({"no id 999999"});
    BeginFight(10002);
    auto& client = *Services::clientBattleManager;
    Actor& master = *Services::battleManager->fighters.players.at(0);
    Give(master, master, {701, 999999, 2, 90, 0, 1}); // whom nobody knows
    EXPECT_TRUE(client.SummonTeam.empty());
    Give(master, master, {701, 90101, 500, 90, 0, 1}); // far from all ground
    // Held as a Ref and not as a plain reference, because the wolf is still asked about after its
    // end.
    const Engine::Ref<Actor> wolf = client.SummonTeam.back();
    EXPECT_LT(wolf->DistanceTo(master), 1);
    Step(100);
    Fell(client.GetCurrentSectionEnemies());
    ASSERT_TRUE(StepFor(60, [&] { return client.GetCurrentBattleSection() == 2 && IsFighting(); }));
    ASSERT_TRUE(IsLiving(wolf));
    // The bound is wider than after the summoning, as the wolf has followed its master to another
    // fight and needn't stand right beside him.
    EXPECT_LT(wolf->DistanceTo(master), 8);
    EXPECT_TRUE(StepFor(5, [&] { return wolf->GetDefaultAttackTarget() != nullptr; }));
    master.SetActorToDead();
    EXPECT_TRUE(StepFor(1, [&] { return !IsLiving(wolf); }));
}

} // namespace
