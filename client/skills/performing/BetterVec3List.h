#pragma once

#include "engine/core/Math.h"

namespace TavGamePlay
{

/// Points that come and go without new memory. Nothing is thrown for an index that is none.
class BetterVec3List
{
public:
    using Vector3 = Engine::Vector3;

    explicit BetterVec3List(size_t capacity = 0) { items.reserve(capacity); }

    size_t GetSize() const { return items.size(); }
    size_t GetCapacity() const { return items.capacity(); }
    Vector3& operator[](size_t index) { return items[index]; }
    const Vector3& operator[](size_t index) const { return items[index]; }
    auto begin() const { return items.begin(); }
    auto end() const { return items.end(); }

    void Add(Vector3 item)
    {
        if (items.size() == items.capacity())
        {
            items.reserve(std::max<size_t>(2 * items.capacity(), 32));
        }
        items.push_back(item);
    }
    /// An index outside appends.
    void Insert(int index, Vector3 item)
    {
        const size_t place = IsInside(index) ? static_cast<size_t>(index) : items.size();
        Add(item);
        std::rotate(items.begin() + static_cast<std::ptrdiff_t>(place), items.end() - 1, items.end());
    }
    /// -1 when it is not there.
    int IndexOf(Vector3 item) const
    {
        const auto found = std::find(items.begin(), items.end(), item);
        return found != items.end() ? static_cast<int>(found - items.begin()) : -1;
    }
    bool Contains(Vector3 item) const { return IndexOf(item) >= 0; }
    /// The first that is equal.
    bool Remove(Vector3 item) { return RemoveAt(IndexOf(item)); }
    bool RemoveAt(int index)
    {
        if (!IsInside(index))
        {
            return false;
        }
        items.erase(items.begin() + index);
        return true;
    }
    /// The last one; zero when there is none.
    Vector3 Pop()
    {
        const Vector3 last = items.empty() ? Vector3(0) : items.back();
        items.resize(items.empty() ? 0 : items.size() - 1);
        return last;
    }
    void Clear() { items.clear(); }
    void Release() { std::vector<Vector3>().swap(items); }
    void Trim() { items.shrink_to_fit(); }
    /// All of them, in memory of just that size.
    const std::vector<Vector3>& ToArray()
    {
        Trim();
        return items;
    }
    /// `compare` gives more than 0 where the first belongs behind the second. Equals keep their order.
    template <class Compare> void Sort(Compare compare)
    {
        std::stable_sort(items.begin(), items.end(),
                         [&](const Vector3& a, const Vector3& b) { return compare(b, a) > 0; });
    }

private:
    bool IsInside(int index) const { return index >= 0 && static_cast<size_t>(index) < items.size(); }

    std::vector<Vector3> items;
};

} // namespace TavGamePlay
