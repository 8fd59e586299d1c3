#include "client/actors/mind/ClientActor.h"
#include "tests/support/BuffField.h"

namespace
{

struct BuffLooks : Testing::BuffField
{
    BuffLooks() : BuffField("tests/courses/content") {}

    /// The parts of his effect that are on: those for at least so many layers, and those for just so many.
    static std::string GetLayers(const Actor& actor)
    {
        std::string shown;
        for (const char* const part : {"ShowBeforeLayerCount", "ShowAtLayerCount"})
        {
            Engine::Node* const parent = actor.GetNode().FindDeep(part);
            for (const Engine::Node* child :
                 parent != nullptr ? parent->GetChildren() : std::vector<Engine::Node*>())
            {
                shown += child->IsActive() ? child->GetName() : "-";
            }
            shown += " ";
        }
        return shown;
    }
};

TEST_F(BuffLooks, EachFighterShowsHowManyLayersHeHas)
{
    const auto buff = MakeLasting(1, {{600, 3, 1}});
    buff->ParticleURL1 = {{"TavPrefabs/Effects/Layers.prefab", "2"}};
    const auto shield = MakeLasting(2, {{502, 3}});
    shield->ParticleURL1 = buff->ParticleURL1;
    Give(hero, buff, foe);
    Give(hero, buff, foe);
    Give(foe, shield, foe);
    Step(5);
    EXPECT_EQ(GetLayers(hero), "12- -2- ");
    Give(hero, buff, foe);
    EXPECT_EQ(GetLayers(hero), "123 --3 ");
    Give(foe, Make(3, {{101, 0, 10, 0, 0}}), hero); // which costs the shield one
    EXPECT_EQ(GetLayers(foe), "12- -2- ");
    EXPECT_EQ(GetLayers(hero), "123 --3 ");
}

/// Its effect arrives after the buff. With one layer at most there is nothing to count.
TEST_F(BuffLooks, AnEffectThatComesLateShowsTheLayersToo)
{
    for (const auto& [most, shown] : {std::pair(1, "123 123 "), {2, "1-- 1-- "}, {3, "1-- 1-- "}})
    {
        const auto buff = MakeLasting(most, {{600, 3, 1}});
        buff->MaxLayers = most;
        buff->ParticleURL1 = {{"TavPrefabs/Effects/Layers.prefab", "2"}};
        Actor& carrier = Add(Bandit, Side::Enemy, {static_cast<float>(most), 0, 5});
        Give(carrier, buff, hero);
        Step(5);
        EXPECT_EQ(GetLayers(carrier), shown) << most;
    }
}

} // namespace
