/*
 * Times one step of a world crowded with moving bodies. 100 walkers move their character
 * controllers in the fixed step, while the timed loop itself shifts 200 triggers and then advances
 * the clock and the world by 0.02 s. Places come from a random generator with a fixed seed, so
 * that runs can be compared.
 */
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/SphereCollider.h"
#include "engine/scene/Node.h"
#include "engine/scene/World.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace
{

/// Walks back and forth on a crowded field.
class Walker : public Component
{
    void OnFixedStep() override
    {
        auto& controller = *Get<CharacterController>();
        controller.Move(way * 0.08f + Vector3(0, -0.1f, 0));
        // Farther than 20 from the origin, the walker turns straight back to the middle. The
        // height is left out of the new direction, so it stays level and of length 1.
        if (Length(GetNode().GetPosition()) > 20)
        {
            way = Normalized(Vector3(-GetNode().GetPosition().x, 0, -GetNode().GetPosition().z));
        }
    }

    Vector3 way{1, 0, 0};
};

/// 100 walking capsules, 200 triggers that each frame are somewhere else, a floor and 20 walls.
void PhysicsStep(benchmark::State& state)
{
    Clock::Hold(0);
    Random::Seed(1);
    World world;
    const auto place = [](const char* name)
    {
        Node& node = Node::Create(name);
        node.SetPosition({Random::Range(-20.0f, 20.0f), 0, Random::Range(-20.0f, 20.0f)});
        return &node;
    };
    auto& floor = Node::Create("floor").Add<BoxCollider>();
    // A box 1 high around y = -0.5 has its top at y = 0, the height at which the others are
    // placed.
    floor.center.y = -0.5f;
    floor.size = {100, 1, 100};
    floor.isStatic = true;
    for (int i = 0; i < 20; ++i)
    {
        auto& wall = place("wall")->Add<BoxCollider>();
        wall.size = {2, 4, 0.5f};
        wall.isStatic = true;
    }
    for (int i = 0; i < 100; ++i)
    {
        Node* node = place("body");
        node->Add<CharacterController>().center = {0, 1, 0};
        node->Add<Walker>();
        Node::Create("model", node).Add<CapsuleCollider>().center = {0, 1, 0};
        node->GetChild(0)->SetLocalPosition({0, 0, 0});
    }
    std::vector<Node*> shots;
    for (int i = 0; i < 200; ++i)
    {
        shots.push_back(place("shot"));
        shots.back()->Add<SphereCollider>().isTrigger = true;
    }
    for (auto _ : state)
    {
        for (Node* shot : shots)
        {
            shot->Translate({0.2f, 0, 0});
            // Wraps round, from 20.1 to -19.9, so that the triggers stay on the field however long
            // the loop runs.
            if (shot->GetPosition().x > 20)
            {
                shot->Translate({-40, 0, 0});
            }
        }
        Clock::Advance(0.02);
        world.Step(0.02f);
    }
}
BENCHMARK(PhysicsStep)->Unit(benchmark::kMicrosecond);

} // namespace
