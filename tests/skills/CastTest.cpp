#include "client/actors/mind/ClientActor.h"
#include "client/heroes/Skill.h"
#include "engine/animation/Animator.h"
#include "engine/scene/Node.h"
#include "tests/support/Battlefield.h"

namespace
{

using Casts = Testing::Battlefield;

constexpr int Bandit = 1000201;

TEST_F(Casts, HitAtTheAttackFrame)
{
    Actor& bryn = Add(Bandit, Side::Player, {0, 0, 0});
    Actor& foe = Add(Bandit, Side::Enemy, {0, 0, 1.5f});
    Cast(bryn, 1001, {&foe});
    Fight(2);
    EXPECT_THAT(GetHitTimes(foe), testing::ElementsAre(testing::AllOf(testing::Ge(450), testing::Le(480))));
}

} // namespace
