#pragma once

namespace Testing
{

/// Counts what the program allocates while it lives, on all threads.
class Allocations
{
public:
    Allocations();
    uint64_t Count() const;

private:
    uint64_t before;
};

} // namespace Testing
