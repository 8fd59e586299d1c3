/*
 * Queues up to 65535 entries, with head at the oldest and tail at the next free slot; equal
 * indexes mean empty, which is why a full ring keeps one slot free.
 */
#pragma once

namespace Client
{

/// A ring of fixed size; one slot always stays free.
template <class T> class CircleQueue
{
public:
    static constexpr int MAX_CAPACITY = 65536;

    bool EnQueue(T item)
    {
        if (IsFull())
        {
            return false;
        }
        slots[static_cast<size_t>(tail)] = std::move(item);
        tail = Next(tail);
        return true;
    }
    /// Drops the oldest entry.
    bool DeQueue()
    {
        if (IsEmpty())
        {
            return false;
        }
        // Only the index moves; the old item stays in its slot until EnQueue() overwrites it.
        head = Next(head);
        return true;
    }
    bool IsFull() const { return head == Next(tail); }
    bool IsEmpty() const { return head == tail; }
    // The added capacity keeps the difference from going negative after a wrap: head 65530 and
    // tail 4 give -65526 + 65536 = 10.
    int Count() const { return (tail - head + MAX_CAPACITY) % MAX_CAPACITY; }

private:
    static int Next(int index) { return (index + 1) % MAX_CAPACITY; }

    std::vector<T> slots = std::vector<T>(MAX_CAPACITY);
    int head = 0;
    int tail = 0;
};

} // namespace Client
