#pragma once

namespace Testing
{

/// Counts what the program allocates while it lives, on all threads.
class Allocations
{
public:
    Allocations();
    Allocations(const Allocations&) = delete;
    ~Allocations();
    uint64_t Count() const;

private:
    uint64_t before;
};

} // namespace Testing
