#include "client/startup/LongFrames.h"
#include "client/base/Services.h"
#include "client/battle/Battle.h"
#include "engine/core/Clock.h"
#include "engine/core/Rounding.h"
#include "engine/scene/Time.h"
#include "engine/scene/World.h"

namespace Client
{

using Engine::World;

namespace
{

constexpr float Longest = 0.04f; // of game time; fights are drawn 30 times a second

int CountParts(float frameTime)
{
    const bool isFight = Services::battle && Services::battle->IsClientBattle();
    return isFight ? std::max(Engine::CeilToInt(frameTime * Engine::Time::GetScale() / Longest), 1) : 1;
}

} // namespace

void LongFrames::Step(World& world, float frameTime)
{
    // A machine that is too slow for the parts would take ever longer frames, and more parts.
    const double patience = Engine::Clock::Elapsed() + static_cast<double>(frameTime) / 3;
    const int parts = CountParts(frameTime);
    const float part = frameTime / static_cast<float>(parts);
    float left = frameTime;
    for (int i = 1; i < parts && Engine::Clock::Elapsed() < patience; ++i)
    {
        world.Step(part, false);
        left -= part;
        if (World::IsQuitting())
        {
            return; // to whoever has ended the program this frame was the last
        }
    }
    world.Step(left);
}

} // namespace Client
