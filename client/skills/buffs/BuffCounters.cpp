/*
 * Counts how often each id was added and drops its pair once the count falls below 1, so an empty
 * list means that nothing is counted.
 */
#include "client/skills/buffs/BuffCounters.h"
#include "client/records/Record.h"

namespace TavGamePlay
{

int IdCounts::Count(int id) const
{
    const int* count = Client::FindKey(counts, id);
    return count != nullptr ? *count : 0;
}

void IdCounts::Add(int id)
{
    ++Client::GetOrAdd(counts, id);
}

void IdCounts::Remove(int id)
{
    if (int* count = Client::FindKey(counts, id); count != nullptr && --*count < 1)
    {
        std::erase_if(counts, [id](const auto& one) { return one.first == id; });
    }
}

} // namespace TavGamePlay
