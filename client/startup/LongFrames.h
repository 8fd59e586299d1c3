#pragma once

namespace Engine
{
class World;
}

namespace Client
{

/// Skills, effects and buffs go by frames, and who wins must not depend on how fast the machine is, or the
/// game goes. So a long frame of a fight is taken in equal parts, of which only the last is seen.
class LongFrames
{
public:
    /// One frame, whole or in parts.
    static void Step(Engine::World& world, float frameTime);
};

} // namespace Client
