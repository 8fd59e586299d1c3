#pragma once

#include "engine/core/Value.h"

namespace Engine
{

/// A list of an object or of a class, as scripts see it: they change it where it stands. Positions count from
/// 1, as everywhere in Lua.
class LiveList
{
public:
    using Predicate = std::function<bool(Value)>;

    /// `owner` is what the list stands in: it keeps a shared object alive and tells when another one is gone.
    LiveList(Value owner, void* list, const Type& type) : owner(std::move(owner)), list(list), type(&type) {}
    /// A new list that belongs to the script.
    LiveList(std::shared_ptr<void> list, const Type& type);

    int Count() const;
    Value Copy() const;
    /// Nothing beyond the end.
    Value Get(int position) const;
    /// One beyond the end appends.
    void Set(int position, const Value& item);
    void Add(const Value& item);
    void AddRange(const Value::List& items);
    void Insert(int position, const Value& item);
    void RemoveAt(int position);
    /// The first equal one.
    bool Remove(const Value& item);
    int RemoveAll(const Predicate& fits);
    void Clear();

    /// 0 when there is none.
    int IndexOf(const Value& item) const;
    int FindIndex(const Predicate& fits) const;
    Value Find(const Predicate& fits) const;
    Value::List FindAll(const Predicate& fits) const;
    void ForEach(const std::function<void(Value)>& action) const;
    /// By a comparison that gives a number below, at or above 0; equal ones keep their order.
    void Sort(const std::function<double(Value, Value)>& compare);
    void Reverse();

private:
    void* Place() const;
    size_t Index(int position, size_t end) const;
    void Replace(const Value::List& items);

    Value owner;
    void* list;
    const Type* type;
};

} // namespace Engine
