/*
 * Finds the height of the ground at a place with one ray straight down.
 */
#include "client/battle/Ground.h"
#include "client/base/LayersID.h"
#include "engine/physics/Physics.h"

namespace TavGamePlay
{

std::optional<float> FindGround(Engine::Vector3 place)
{
    constexpr float up = 1;
    constexpr float down = 5;
    constexpr auto fighters = 1u << static_cast<uint32_t>(Client::LayersID::Units);
    // Starting 1 above, a ray of 6 reaches 5 below; without the mask a fighter standing there
    // could be hit instead.
    const auto hit = Engine::Physics::Raycast({place + Engine::Vector3(0, up, 0), {0, -1, 0}}, up + down,
                                              Engine::Physics::DefaultLayers & ~fighters);
    return hit ? std::optional(hit->point.y) : std::nullopt;
}

} // namespace TavGamePlay
