#include "client/actors/body/AttackMotion.h"
#include "client/actors/mind/ActorSkillManager.h"
#include "client/actors/mind/ClientActor.h"
#include "client/assets/ObjectProperties.h"
#include "client/assets/PoolManager.h"
#include "client/config/BinLoader.h"
#include "client/config/DescriptionFormatter.h"
#include "client/heroes/Hero.h"
#include "client/heroes/Skill.h"
#include "client/records/SkillItem.h"
#include "client/records/StaticConfigManager.h"
#include "client/skills/buffs/BuffManager.h"
#include "client/skills/performing/DiceController.h"
#include "client/skills/performing/LineRenderController.h"
#include "client/skills/performing/SkillBehaviour.h"
#include "client/skills/performing/SkillConditionChecker.h"
#include "engine/animation/Animator.h"
#include "engine/core/Text.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/io/Files.h"
#include "engine/scene/Node.h"
#include "tests/support/Battlefield.h"
#include "tests/support/Folders.h"

namespace
{

using namespace Engine;
using TavGamePlay::SkillBehaviour;
using testing::ElementsAre;

constexpr int Bandit = 1000201;
constexpr int Talia = 2000503;

/// Two or more bandits cast what they never learned.
class Casts : public Testing::Battlefield
{
protected:
    /// About that many milliseconds after the cast.
    static auto At(int time) { return testing::AllOf(testing::Ge(time), testing::Le(time + 40)); }
    static bool IsHome(const Actor& actor)
    {
        return actor.Avatar->GetLocalPosition() == Vector3(0) &&
               actor.Avatar->GetLocalScale() == actor.OldLocalScale;
    }

    /// What no pool keeps.
    static std::multiset<std::string> GetShown()
    {
        std::multiset<std::string> names;
        for (const auto* one : Node::FindComponents<Client::ObjectProperties>())
        {
            if (!one->isParked)
            {
                names.insert(one->GetKey());
            }
        }
        return names;
    }

    Actor& caster = Add(Bandit, Side::Player, {0, 0, 0});
    Actor& foe = Add(Bandit, Side::Enemy, {0, 0, 1.5f});
};

/// Whatever strikes, strikes when the animation says so.
TEST_F(Casts, FollowTheAnimationsAttackFrame)
{
    Cast(caster, 1001, {&foe});
    Fight(2);
    EXPECT_THAT(GetHitTimes(foe), ElementsAre(At(450)));

    Animator& animator = *caster.ActorAnimator();
    animator.speed = 0.5f;
    Cast(caster, 1001, {&foe});
    Fight(3);
    EXPECT_THAT(GetHitTimes(foe), ElementsAre(At(900)));

    // The event comes later in the clip.
    const auto file = Files::Read(Testing::SourceFolder() / "content/models/Bandit.animator");
    const std::string later =
        Replace(std::string(file->begin(), file->end()), R"("time":0.45,)", R"("time":0.85,)");
    animator.speed = 1;
    animator.SetController(Held<AnimatorController>(AnimatorController::Parse("later", later)));
    Fight(1); // its birth
    Cast(caster, 1001, {&foe});
    Fight(2);
    EXPECT_THAT(GetHitTimes(foe), ElementsAre(At(850)));
}

TEST_F(Casts, HitInWavesAndWithEachAttackFrame)
{
    Cast(caster, 2002, {&foe}); // three cuts, 0.3 s apart
    Fight(3);
    EXPECT_THAT(GetHitTimes(foe), ElementsAre(At(450), At(750), At(1050)));

    Cast(caster, 20102, {&foe}); // a movement with two attack frames
    Fight(3);
    EXPECT_THAT(GetHitTimes(foe), ElementsAre(At(600), At(950)));
}

TEST_F(Casts, SingBeforeTheyHit)
{
    Cast(caster, 5003, {&foe});
    Fight(1);
    EXPECT_EQ(caster.CurrentSkillBehaviour->GetState(), SkillBehaviour::SkillStates::Singing);
    Fight(2);
    EXPECT_THAT(GetHitTimes(foe), ElementsAre(At(1200 + 600)));
}

/// No further wave begins, whichever attack frame began them.
TEST_F(Casts, EndAtOnceWhenTheyAreStopped)
{
    Client::Skill& skill = Cast(caster, 20102, {&foe});
    skill.EffectCount = 4;
    skill.EffectInterval = 0.5f;
    Fight(1.3f); // waves of the first frame at 0.6 and 1.1 s, of the second at 0.95 s
    EXPECT_THAT(GetHitTimes(foe), ElementsAre(At(600), At(950), At(1100)));
    caster.StopSkillAttack();
    caster.StopSkillAttack();
    Fight(3);
    EXPECT_EQ(GetHitTimes(foe).size(), 3u);
}

TEST_F(Casts, EndAChargeWithThem)
{
    foe.GetNode().SetPosition({0, 0, 20});
    Cast(caster, 1001, {&foe});
    caster.SetActorToCharge(0);
    Fight(0.3f);
    const Vector3 place = caster.GetNode().GetPosition();
    EXPECT_NEAR(place.z, 6, 1);
    caster.StopSkillAttack();
    Fight(1);
    EXPECT_EQ(caster.GetNode().GetPosition().z, place.z);
}

TEST_F(Casts, DashFromEnemyToEnemyAndHome)
{
    Actor& second = Add(Bandit, Side::Enemy, {4, 0, 3});
    Cast(caster, 6003, {&foe});
    Vector3 farthest(0);
    for (int i = 0; i < 200; ++i)
    {
        Fight(0.02f);
        const Vector3 place = caster.Avatar->GetPosition();
        farthest = place.x > farthest.x ? place : farthest;
    }
    // The first hop already looks for somebody else near its target, the second stays there.
    EXPECT_THAT(GetHitTimes(second), ElementsAre(At(450), At(1250)));
    EXPECT_THAT(GetHitTimes(foe), ElementsAre(At(2050)));
    EXPECT_NEAR(Distance({farthest.x, 0, farthest.z}, {4, 0, 3}), 1, 0.3);
    EXPECT_TRUE(IsHome(caster));
    EXPECT_EQ(caster.GetNode().GetPosition().z, 0); // only the model has gone anywhere
}

TEST_F(Casts, PutAStoppedDasherBackHome)
{
    for (const float seconds : {0.5f, 0.6f, 1.0f, 1.4f, 2.9f})
    {
        Cast(caster, 6003, {&foe});
        Fight(seconds);
        caster.StopSkillAttack();
        EXPECT_TRUE(IsHome(caster)) << seconds;
        Fight(1);
        EXPECT_TRUE(IsHome(caster)) << seconds;
    }
}

/// They fall after 2.5 seconds, if the cast lasts so long.
TEST_F(Casts, RollNoDiceOnceTheyAreStopped)
{
    const auto countDice = []
    {
        const auto dice = Node::FindComponents<Client::DiceController>();
        return std::ranges::count_if(dice, [](const auto* die) { return die->GetNode().IsActive(); });
    };
    Cast(caster, 20702, {&foe});
    Fight(2);
    caster.StopSkillAttack();
    Fight(1.5f);
    EXPECT_EQ(countDice(), 0);
    Cast(caster, 20702, {&foe});
    Fight(2.7f);
    EXPECT_EQ(countDice(), 3);
}

/// A cast at a fixed place lets its target go, and that alone.
TEST_F(Casts, FaceTheirTargetsAgainWhenTheyComeFromThePool)
{
    const auto isFaced = [&](Vector3 place)
    {
        foe.GetNode().SetPosition(place);
        caster.GetAttack().TurnToTarget();
        return Distance(caster.GetNode().GetRotation() * Vector3(0, 0, 1), glm::normalize(place)) < 0.01f;
    };
    const SkillBehaviour* first = nullptr;
    for (const int time : {1, 2})
    {
        Cast(caster, 20702, {&foe});
        SkillBehaviour& dice = *caster.CurrentSkillBehaviour;
        first = first != nullptr ? first : &dice;
        EXPECT_EQ(&dice, first) << "not from the pool";
        EXPECT_TRUE(isFaced({3, 0, 0})) << time;
        Fight(5.2f); // the dice lie where they fell
        EXPECT_FALSE(isFaced({-3, 0, 0})) << time;
        dice.Reset();
        Client::PoolManager::GetInstance().Store(&dice.GetNode());
        Step();
    }
}

TEST_F(Casts, DrawALineToTheirTargetsUntilTheyHitOrStop)
{
    const auto find = []() -> LineRenderer*
    {
        const Node* line = Node::Find("ant_line_red");
        auto* const renderer = line != nullptr ? line->Get<LineRenderer>() : nullptr;
        return renderer != nullptr && renderer->GetPointCount() > 0 ? renderer : nullptr;
    };
    const auto draw = [&]
    {
        TavGamePlay::LineRenderController::Draw(caster, foe, 0.3f, false);
        for (int i = 0; i < 500 && find() == nullptr; ++i)
        {
            Step();
        }
        return find();
    };
    const LineRenderer* line = draw();
    ASSERT_NE(line, nullptr);
    EXPECT_NEAR(Distance(line->GetPoint(0), line->GetPoint(1)), 0.5f, 0.01f); // it ends one short of him
    Fight(0.8f);
    EXPECT_NE(find(), nullptr); // a second at least
    Fight(0.4f);
    EXPECT_EQ(find(), nullptr);

    ASSERT_NE(draw(), nullptr);
    Cast(foe, 1001, {&caster});
    foe.StopSkillAttack();
    EXPECT_NE(find(), nullptr); // somebody else's
    Cast(caster, 1001, {&foe});
    caster.StopSkillAttack();
    EXPECT_EQ(find(), nullptr);
}

/// Warm Light waits for somebody at three quarters of his health or less.
TEST_F(Casts, WaitForTheirConditions)
{
    const auto item = Client::StaticConfigManager::GetInstance().GetSkillItemByItemID(3002);
    for (const auto& [share, isReady] : {std::pair(1.0f, false), {0.8f, false}, {0.7f, true}, {0.1f, true}})
    {
        caster.Hero->SetHP(caster.Hero->GetMaxHP() * share);
        foe.Hero->SetHP(1); // his health counts for nothing
        EXPECT_EQ(TavGamePlay::SkillConditionChecker::IsSkillConditionReady(*item, caster), isReady) << share;
    }
}

/// Round a giant who breaks the ground before him, one can step aside, also while he sings.
TEST_F(Casts, OfAGiantHitOnlyWhatIsBeforeHim)
{
    Actor& late = Add(Bandit, Side::Enemy, {0, 0, 3});
    Actor& aside = Add(Bandit, Side::Enemy, {3, 0, 0});
    Cast(caster, 20505, {&foe});
    Fight(3);
    late.GetNode().SetPosition({3, 0, 1});
    Fight(3);
    EXPECT_EQ(GetHitTimes(foe).size(), 1u);
    EXPECT_THAT(GetHitTimes(late), testing::IsEmpty());
    EXPECT_THAT(GetHitTimes(aside), testing::IsEmpty());
}

/// Warm Light melts the wax of whoever is held in it, whomever it is meant for, and heals nobody else.
TEST_F(Casts, HealWhoeverStandsInWaxToo)
{
    Actor& healer = Add(Talia, Side::Player, {0, 0, -4});
    Actor& waxed = Add(Bandit, Side::Player, {2, 0, 0});
    const auto isHeld = [&] { return waxed.GetBuffManager()->FindBuffById(220020) != nullptr; };
    Cast(foe, 22002, {&waxed});
    Fight(2);
    ASSERT_TRUE(isHeld());
    for (int i = 0; i < 2; ++i)
    {
        Cast(healer, 3002, {&healer});
        caster.Hero->SetHP(100); // he could do with it
        Fight(1.5f);
        EXPECT_EQ(caster.Hero->GetHP(), 100);
    }
    EXPECT_FALSE(isHeld());
}

/// Also once his ability has grown.
TEST_F(Casts, OfAShieldStopWhatTheirTextSays)
{
    constexpr int abilityPower = 2;
    const auto read = [](const Client::Skill& skill)
    {
        const std::string text = Client::DescriptionFormatter::SkillDescFormatByDesc(
            {.descComCalParams = skill.Item->DescComCalParams}, "{1}", skill.Level);
        std::pair<float, float> shareAndMore;
        EXPECT_EQ(std::sscanf(text.c_str(), "%f%%+%f", &shareAndMore.first, &shareAndMore.second), 2) << text;
        return shareAndMore;
    };
    for (const int id : {1002, 20902})
    {
        caster.Hero->SetBattleAttributes(abilityPower, 40 - caster.Hero->GetAbilityPower());
        for (const float stopped : {300.0f, 500.0f})
        {
            const auto [share, more] = read(Cast(caster, id, {&caster}));
            Fight(1);
            EXPECT_FLOAT_EQ(caster.Hero->ShieldData.ShieldValue, stopped) << id;
            EXPECT_FLOAT_EQ(share / 100 * caster.Hero->GetAbilityPower() + more, stopped) << id;
            caster.Hero->SetBattleAttributes(abilityPower, 40);
        }
    }
}

TEST_F(Casts, OfStunnedMothsBeatNoWings)
{
    const auto countBlows = [this](bool isStunned)
    {
        Cast(foe, 22103, {&caster});
        Fight(2);
        if (isStunned)
        {
            Cast(caster, 1003, {&foe});
        }
        Fight(4);
        return GetHitTimes(caster).size();
    };
    EXPECT_EQ(countBlows(false), 1u);
    EXPECT_EQ(countBlows(true), 0u);
}

/// One of its templates is missing: nobody can cast it, and the others are free for who can.
TEST_F(Casts, KeepNoTemplateOfASkillThatIsIncomplete)
{
    ExpectErrors({"TavPrefabs/Skills/Nobody.prefab"});
    TavGamePlay::ActorSkillManager& own = *caster.GetActorSkillManager();
    auto& item = const_cast<Client::SkillItem&>(*own.GetJobSkill()->Item);
    own.StoreSkillBehavioursToPool();
    Step();
    const auto before = GetShown();
    const auto complete = item.SkillAction;
    item.SkillAction.push_back("TavPrefabs/Skills/Nobody.prefab");
    own.InitActorSkills({});
    Step(10);
    item.SkillAction = complete;
    EXPECT_EQ(own.GetSkillBehaviours(own.GetJobSkill()->InstanceID), nullptr);
    own.StoreSkillBehavioursToPool();
    EXPECT_EQ(GetShown(), before);
}

/// Every skill of the sample game is performed without a complaint, and leaves nothing on the field.
TEST_F(Casts, OfTheWholeSampleGameAreThere)
{
    for (const int id : Client::BinLoader::GetInstance().GetIdsOf("skill_base"))
    {
        const auto before = GetShown();
        const size_t line = log.size();
        if (Client::StaticConfigManager::GetInstance().GetSkillItemByItemID(id)->SkillAction.empty())
        {
            continue; // an aura
        }
        const Client::Skill& skill = Cast(caster, id, {&foe});
        ASSERT_TRUE(caster.CurrentSkillBehaviour) << id;
        Fight(skill.ActionDuration + 20); // until its buffs are over and their effects have faded
        EXPECT_EQ(caster.CurrentSkillBehaviour->GetState(), SkillBehaviour::SkillStates::Finished) << id;
        caster.CurrentSkillBehaviour->Reset();
        Client::PoolManager::GetInstance().Store(&caster.CurrentSkillBehaviour->GetNode());
        EXPECT_EQ(GetShown(), before) << id;
        for (size_t i = line; i < log.size(); ++i)
        {
            EXPECT_EQ(log[i].find("rror"), std::string::npos) << id << ": " << log[i];
        }
    }
}

} // namespace
