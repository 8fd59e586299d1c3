#pragma once

namespace Engine
{

/// The one source of chance. Seeded, it repeats: battles and their reports depend on the order of draws.
class Random
{
public:
    static void Seed(uint64_t seed);
    /// Uniform in [min, max], both ends included.
    static float Range(float min, float max);
    /// Uniform in [min, max), the upper end excluded; min when the range is empty.
    static int Range(int min, int max);
    static float Value() { return Range(0.0f, 1.0f); }
    /// For what is only seen or heard: a draw of its own, which no battle notices, though it repeats with the
    /// same seed. Both ends included.
    static float Look(float min, float max);
    /// Where a row of such draws begins that somebody makes himself, for he needs many. Never 0.
    static uint32_t BeginLooks();

    /// Tests hand out the next draws themselves, as fractions in [0, 1]; an empty function ends that.
    static void Script(std::function<double()> nextFraction);
};

} // namespace Engine
