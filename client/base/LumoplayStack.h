#pragma once

namespace Client
{

/// A stack without duplicates: what is pushed again moves to the top.
template <class T> class LumoplayStack
{
public:
    void Push(T item)
    {
        Remove(item);
        items.insert(items.begin(), std::move(item));
    }
    /// Throws std::out_of_range when it is empty, as Peek() does.
    T Pop()
    {
        T top = Peek();
        items.erase(items.begin());
        return top;
    }
    const T& Peek() const { return items.at(0); }
    void Remove(const T& item) { std::erase(items, item); }
    void Clear() { items.clear(); }
    int Count() const { return static_cast<int>(items.size()); }
    bool IsInStack(const T& item) const { return std::find(items.begin(), items.end(), item) != items.end(); }

private:
    std::vector<T> items; // the top first
};

} // namespace Client
