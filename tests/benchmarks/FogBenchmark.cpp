/*
 * Measures an update of the fog on a grid of 128 by 128 cells, next to a plain fill and upload of
 * a texture of that size.
 */
#include "client/ui/maps/fog/FogComputation.h"
#include "engine/graphics/Texture2D.h"

#include <benchmark/benchmark.h>

using namespace Engine;

namespace
{

constexpr int side = 128;

/// The plainest thing to do with the fog's texture: what an update is measured against.
void FogFill(benchmark::State& state)
{
    Texture2D texture(side, side);
    std::vector<uint8_t> bytes(side * side * 4);
    for (auto _ : state)
    {
        std::ranges::fill(bytes, uint8_t{7});
        texture.SetPixels(bytes);
    }
}
BENCHMARK(FogFill);

/// Eight revealers among walls.
void FogUpdate(benchmark::State& state)
{
    auto walls = std::make_shared<Client::FogCells>(side * side, Color{0, 0, 0, 1});
    // 37 doesn't divide 128, so the walls shift from row to row: columns 0, 37, 74 and 111, then
    // 20, 57 and 94.
    for (size_t i = 0; i < walls->size(); i += 37)
    {
        (*walls)[i].r = 1;
    }
    Client::FogComputation turn{
        .width = side, .height = side, .resistance = walls, .frameTime = 0.02f, .layers = {}};
    turn.layers.push_back({std::make_shared<Client::FogCells>(side * side, Color{0, 0, 0, 0}), {}});
    for (int i = 0; i < 8; ++i)
    {
        // The eight lie on a slanted line from (8, 20) to (120, 97), inside the grid.
        turn.layers[0].looks.push_back({8 + i * 16, 20 + i * 11, static_cast<float>(state.range(0)), 0});
    }
    for (auto _ : state)
    {
        turn.Run(15, 5);
    }
}
BENCHMARK(FogUpdate)->Arg(6)->Arg(17);

} // namespace
