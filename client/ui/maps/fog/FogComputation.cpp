/*
 * Computes one turn of the fog on a grid, layer by layer. Fade turns cells in sight into cells
 * seen before and moves their clearness toward its target; then each look marks what it sees now,
 * casting light through eight octants until IsBlocked stops it. The order matters, since fading
 * afterwards would wipe out the fresh marks. The methods change nothing but the cells they are
 * handed.
 */
#include "client/ui/maps/fog/FogComputation.h"

namespace Client
{

namespace
{

constexpr float seenBefore = 0.5f;

} // namespace

void FogComputation::Run(float revealSpeed, float coverSpeed) const
{
    for (const Layer& layer : layers)
    {
        Fade(*layer.cells, revealSpeed, coverSpeed);
        for (const Look& look : layer.looks)
        {
            LookAround(*layer.cells, look);
        }
    }
}

void FogComputation::Fade(FogCells& cells, float revealSpeed, float coverSpeed) const
{
    // Held to 1 so that a long frame lands on the target and not beyond: from 0.2 toward 1, a
    // share of 0.5 gives 0.6.
    const float covering = Engine::Clamp01(frameTime * coverSpeed);
    const float revealing = Engine::Clamp01(frameTime * revealSpeed);
    for (Engine::Color& cell : cells)
    {
        if (cell.r == 1)
        {
            cell.g += (opacities.r - cell.g) * revealing;
            // A cell still in view gets its 1 back from LookAround in the same turn, so its g goes
            // on rising in the next one.
            cell.r = seenBefore;
        }
        else
        {
            cell.g += ((cell.r == 0 ? opacities.b : opacities.g) - cell.g) * covering;
        }
    }
}

void FogComputation::LookAround(FogCells& cells, const Look& look) const
{
    // The octants differ in which axis dx and dy go to and with which sign: the first takes dx -1,
    // dy -2 to x -2, y 1.
    constexpr Octant octants[] = {{0, 1, -1, 0}, {1, 0, 0, -1}, {-1, 0, 0, -1}, {0, -1, -1, 0},
                                  {0, -1, 1, 0}, {-1, 0, 0, 1}, {1, 0, 0, 1},   {0, 1, 1, 0}};
    if (look.x < 0 || look.x >= width || look.y < 0 || look.y >= height)
    {
        return;
    }
    Engine::Color& start = cells[static_cast<size_t>(look.x + look.y * width)];
    // The octants begin at row 1 and leave out the viewer's own cell, so it is marked here.
    start.r = 1;
    start.g = 1;
    for (const Octant& octant : octants)
    {
        CastLight(cells, look, 1, 1, 0, octant);
    }
}

const Engine::Color& FogComputation::GetResistance(int cell) const
{
    static constexpr Engine::Color open{0, 0, 0, 1};
    // A negative cell becomes a huge index and thus counts as open, like all beyond the map.
    const auto index = static_cast<size_t>(cell);
    return resistance && index < resistance->size() ? (*resistance)[index] : open;
}

bool FogComputation::IsBlocked(int cell, int startCell, float upVision) const
{
    const Engine::Color& there = GetResistance(cell);
    const Engine::Color& here = GetResistance(startCell);
    // Height blocks only upward, and zone 1 is seen from everywhere, though an eye in zone 1 does
    // not see into zone 2.
    return there.r != 0 || there.g - here.g > upVision || there.b != 0 || (there.a != here.a && there.a != 1);
}

// Scans rows outward between two slopes, from 1 on the diagonal to 0 on the axis. Where a wall
// begins, a nested call follows the light before it, and this call goes on behind it. For a wall
// at dx -1, dy -2 the slopes are 1 and 0.2: the nested call ends at 1, this one resumes from 0.2.
void FogComputation::CastLight(FogCells& cells, const Look& look, int row, float start, float end,
                               const Octant& octant) const
{
    if (start < end)
    {
        return;
    }
    const int startCell = look.eye.value_or(look.x + look.y * width);
    // Beyond the grid there is nothing to see, however far somebody could.
    const int farthest = static_cast<int>(std::min(static_cast<float>(width + height), look.range));
    float newStart = 0;
    bool isBlocked = false;
    for (int distance = row; distance <= farthest && !isBlocked; ++distance)
    {
        const int dy = -distance;
        for (int dx = -distance; dx <= 0; ++dx)
        {
            const int x = look.x + dx * octant.xx + dy * octant.xy;
            const int y = look.y + dx * octant.yx + dy * octant.yy;
            const float left = (static_cast<float>(dx) - 0.5f) / (static_cast<float>(dy) + 0.5f);
            const float right = (static_cast<float>(dx) + 0.5f) / (static_cast<float>(dy) - 0.5f);
            if (x < 0 || y < 0 || x >= width || y >= height || start < right)
            {
                continue;
            }
            if (end > left)
            {
                // The slopes fall along the row, so the cells after this one lie past the end as
                // well.
                break;
            }
            const int cell = x + y * width;
            const bool isWall = IsBlocked(cell, startCell, look.upVision);
            // The range is round: with 2, the cell at 1, 1 is shown (2 against 4), but 1, 2 is not
            // (5).
            if (static_cast<float>(dx * dx + dy * dy) <= look.range * look.range &&
                (showsBlockers || !isWall))
            {
                cells[static_cast<size_t>(cell)].r = 1;
            }
            if (isBlocked)
            {
                if (isWall)
                {
                    // Pushed along by each wall in a run, so light resumes at the far edge of the
                    // last. A row that ends blocked stops the outer loop.
                    newStart = right;
                }
                else
                {
                    isBlocked = false;
                    start = newStart;
                }
            }
            else if (isWall && static_cast<float>(distance) < look.range)
            {
                isBlocked = true;
                CastLight(cells, look, distance + 1, start, left, octant);
                newStart = right;
            }
        }
    }
}

} // namespace Client
