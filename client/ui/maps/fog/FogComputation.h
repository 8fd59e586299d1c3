#pragma once

#include "engine/core/Math.h"

namespace Client
{

using FogCells = std::vector<Engine::Color>; // row by row from below

/// One turn of the fog, for the main thread or a worker: every cell fades, then the revealers look around. It
/// holds copies of all that others may change meanwhile.
///
/// A cell's r says whether it is seen: 0 never, 0.5 before, 1 now. Its g is how clear it is shown.
class FogComputation
{
public:
    struct Look
    {
        int x = 0; // the cell
        int y = 0;
        float range = 0; // in cells
        float upVision = 0;
        std::optional<int> eye = {}; // the cell whose height and zone count, in place of that one
    };
    struct Layer
    {
        std::shared_ptr<FogCells> cells;
        std::vector<Look> looks;
    };

    int width = 0;
    int height = 0;
    /// r: a wall; g: the ground's height; b: somebody who blocks the sight; a: the zone, 1 for every. What it
    /// does not cover is open.
    std::shared_ptr<const FogCells> resistance;
    bool showsBlockers = false;
    Engine::Color opacities{1, 1, 0, 1}; // of cells that are seen, were seen, were never seen
    float frameTime = 0;
    std::vector<Layer> layers; // one for each faction

    void Run(float revealSpeed, float coverSpeed) const;
    void Fade(FogCells& cells, float revealSpeed, float coverSpeed) const;
    /// Outside of the grid nobody sees anything.
    void LookAround(FogCells& cells, const Look& look) const;
    bool IsBlocked(int cell, int startCell, float upVision) const;

    /// How one octant lies.
    struct Octant
    {
        int xx, xy, yx, yy;
    };
    /// From this row of the octant on, between two slopes.
    void CastLight(FogCells& cells, const Look& look, int row, float start, float end,
                   const Octant& octant) const;

private:
    const Engine::Color& GetResistance(int cell) const;
};

} // namespace Client
