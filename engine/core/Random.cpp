/*
 * Draws random numbers from three separate generators, each seeded from the random device on first
 * use and reseeded together by Seed. Both Range overloads scale a Fraction, which a scripted
 * function can supply instead. Look and BeginLooks have generators of their own, so calling them
 * never shifts the sequence that Range sees.
 */
#include "engine/core/Random.h"

#include <random>

namespace Engine
{

namespace
{

// The generator is fixed by the standard, its distributions are not: fractions are made here.
std::mt19937_64& Generator()
{
    static std::mt19937_64 generator{std::random_device{}()};
    return generator;
}

std::minstd_rand& LookGenerator()
{
    static std::minstd_rand generator{std::random_device{}()};
    return generator;
}

std::minstd_rand& RowGenerator()
{
    static std::minstd_rand generator{std::random_device{}()};
    return generator;
}

std::function<double()>& Scripted()
{
    static std::function<double()> scripted;
    return scripted;
}

/// In [0, 1], both ends included.
double Fraction()
{
    if (Scripted())
    {
        return Scripted()();
    }
    // Dropping 11 of 64 bits leaves 53, which a double holds exactly; dividing by 2^53 - 1 lets
    // the largest draw give exactly 1.
    constexpr uint64_t steps = (uint64_t(1) << 53) - 1;
    return static_cast<double>(Generator()() >> 11) / static_cast<double>(steps);
}

} // namespace

void Random::Seed(uint64_t seed)
{
    Generator().seed(seed);
    LookGenerator().seed(static_cast<uint32_t>(seed));
    RowGenerator().seed(static_cast<uint32_t>(seed));
}

float Random::Range(float min, float max)
{
    return static_cast<float>(min + (static_cast<double>(max) - min) * Fraction());
}

int Random::Range(int min, int max)
{
    if (max <= min)
    {
        return min;
    }
    // Counted in 64 bits because max - min can exceed an int. The cap handles a fraction of 1:
    // Range(0, 6) would otherwise give 6, not 5.
    const int64_t count = static_cast<int64_t>(max) - min;
    return static_cast<int>(
        min + std::min(static_cast<int64_t>(Fraction() * static_cast<double>(count)), count - 1));
}

float Random::Look(float min, float max)
{
    constexpr auto steps = static_cast<float>(std::minstd_rand::max() - std::minstd_rand::min());
    return min + (max - min) * (static_cast<float>(LookGenerator()() - std::minstd_rand::min()) / steps);
}

uint32_t Random::BeginLooks()
{
    return static_cast<uint32_t>(RowGenerator()());
}

void Random::Script(std::function<double()> nextFraction)
{
    Scripted() = std::move(nextFraction);
}

} // namespace Engine
