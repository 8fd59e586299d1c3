/*
 * Counts the calls of the global operator new while at least one Allocations object is alive, by
 * replacing that operator for the whole program.
 */
#include "tests/benchmarks/Allocations.h"

#include <atomic>
#include <cstdlib>
#include <new>

namespace
{

std::atomic<uint64_t> count{0};
std::atomic<int> counters{0}; // to count takes as long as an allocation itself

} // namespace

[[gnu::noinline]] void* operator new(size_t size)
{
    if (counters.load(std::memory_order_relaxed) > 0)
    {
        ++count;
    }
    if (void* memory = std::malloc(size))
    {
        return memory;
    }
    throw std::bad_alloc();
}

[[gnu::noinline]] void operator delete(void* memory) noexcept
{
    std::free(memory);
}

[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept
{
    std::free(memory);
}

namespace Testing
{

// The total is never set back; each object subtracts what it saw at its start, so several can
// overlap.
Allocations::Allocations() : before(count)
{
    ++counters;
}

Allocations::~Allocations()
{
    --counters;
}

uint64_t Allocations::Count() const
{
    return count - before;
}

} // namespace Testing
