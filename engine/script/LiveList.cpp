/*
 * Lets a script read and change a native list where it stands, through the access functions of its
 * type. Place guards each access and throws once the owner is gone; items that come in pass
 * through Fit before they are stored or compared. RemoveAll, FindAll, ForEach and Sort run the
 * script's function over a copy, whereas FindIndex reads the live list. RemoveAll, Sort, Reverse
 * and Clear write their result back with Replace.
 */
#include "engine/script/LiveList.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/script/Fit.h"

namespace Engine
{

// The owner keeps the list alive, so the raw pointer beside it stays valid.
LiveList::LiveList(std::shared_ptr<void> list, const Type& type)
    : owner(Value::OfShared(list, nullptr)), list(list.get()), type(&type)
{
}

void* LiveList::Place() const
{
    if (owner.IsGone())
    {
        throw ConversionError(Concat("the ", owner.Describe(), " that held this list has been destroyed"));
    }
    return list;
}

// `end` is the last position allowed: the size for an item that exists, one more for an insertion.
// In a list of 3, RemoveAt takes 1 to 3 and Insert 1 to 4. The result counts from 0, as the access
// functions do.
size_t LiveList::Index(int position, size_t end) const
{
    if (position < 1 || static_cast<size_t>(position) > end)
    {
        throw ConversionError(Concat("there is no position ", position, " in a list of ", Count()));
    }
    return static_cast<size_t>(position) - 1;
}

int LiveList::Count() const
{
    return static_cast<int>(type->access->size(Place()));
}

Value LiveList::Copy() const
{
    return type->access->copy(Place());
}

Value LiveList::Get(int position) const
{
    return position < 1 || position > Count() ? Value()
                                              : type->access->get(Place(), static_cast<size_t>(position) - 1);
}

void LiveList::Set(int position, const Value& item)
{
    // In a list of 3, position 4 appends, while 0 and 5 throw in Index.
    if (position == Count() + 1)
    {
        Add(item);
        return;
    }
    type->access->set(Place(), Index(position, type->access->size(Place())), Fit(item, *type->element));
}

void LiveList::Add(const Value& item)
{
    type->access->insert(Place(), type->access->size(Place()), Fit(item, *type->element));
}

void LiveList::AddRange(const Value::List& items)
{
    for (const Value& item : items)
    {
        Add(item);
    }
}

void LiveList::Insert(int position, const Value& item)
{
    type->access->insert(Place(), Index(position, type->access->size(Place()) + 1),
                         Fit(item, *type->element));
}

void LiveList::RemoveAt(int position)
{
    type->access->erase(Place(), Index(position, type->access->size(Place())));
}

bool LiveList::Remove(const Value& item)
{
    const int position = IndexOf(item);
    if (position > 0)
    {
        RemoveAt(position);
    }
    return position > 0;
}

int LiveList::RemoveAll(const Predicate& fits)
{
    Value::List left;
    // The list is rewritten only after the last call of the predicate, so one that throws leaves
    // the list as it was.
    const Value all = Copy();
    for (const Value& item : all.AsList())
    {
        if (!fits(item))
        {
            left.push_back(item);
        }
    }
    const int removed = static_cast<int>(all.AsList().size() - left.size());
    Replace(left);
    return removed;
}

void LiveList::Clear()
{
    Replace({});
}

int LiveList::IndexOf(const Value& item) const
{
    // Fitted the way stored items are: in a list of texts, a search for the number 5 looks for its
    // text.
    const Value wanted = Fit(item, *type->element);
    return FindIndex([&wanted](const Value& other) { return other == wanted; });
}

int LiveList::FindIndex(const Predicate& fits) const
{
    for (int i = 1; i <= Count(); ++i) // the predicate may change the list
    {
        if (fits(Get(i)))
        {
            return i;
        }
    }
    return 0;
}

Value LiveList::Find(const Predicate& fits) const
{
    // No match gives position 0, which Get answers with an empty value.
    return Get(FindIndex(fits));
}

Value::List LiveList::FindAll(const Predicate& fits) const
{
    Value::List found;
    const Value all = Copy();
    std::copy_if(all.AsList().begin(), all.AsList().end(), std::back_inserter(found), fits);
    return found;
}

void LiveList::ForEach(const std::function<void(Value)>& action) const
{
    // The walk goes over the copy, so the action may add or remove items without upsetting it.
    const Value all = Copy();
    std::for_each(all.AsList().begin(), all.AsList().end(), action);
}

void LiveList::Sort(const std::function<double(Value, Value)>& compare)
{
    // A merge sort of our own: std::sort runs out of its range when a script's comparison contradicts itself.
    Value::List items = Copy().AsList();
    Value::List merged(items.size());
    // Each pass merges neighbouring sorted runs of `width` items into runs twice as long: 5 items
    // take passes of 1, 2 and 4. Lists of none or one skip the loop.
    for (size_t width = 1; width < items.size(); width *= 2)
    {
        for (size_t start = 0; start < items.size(); start += 2 * width)
        {
            // The last pair may be cut short: with 5 items, width 2 and start 4, both middle and
            // end are 5, so the right run is empty and the left one is carried over.
            const size_t middle = std::min(start + width, items.size());
            const size_t end = std::min(start + 2 * width, items.size());
            size_t left = start;
            size_t right = middle;
            for (size_t to = start; to < end; ++to)
            {
                // The bounds are tested before the comparison is called, so no answer of the
                // script can lead outside the two runs. Only a result above 0 takes the right
                // item, which keeps equal ones in order.
                const bool isLeft =
                    left < middle && (right == end || !(compare(items[left], items[right]) > 0));
                merged[to] = std::move(items[isLeft ? left++ : right++]);
            }
        }
        // `merged` now holds the moved-from items, and the next pass overwrites all of them.
        items.swap(merged);
    }
    Replace(items);
}

void LiveList::Reverse()
{
    Value::List items = Copy().AsList();
    std::reverse(items.begin(), items.end());
    Replace(items);
}

void LiveList::Replace(const Value::List& items)
{
    // Trimming from the end shifts no other item. Going from 3 items to 2 drops position 3, then
    // sets 1 and 2; a longer result grows the list, because Set appends at one beyond the end.
    while (Count() > static_cast<int>(items.size()))
    {
        RemoveAt(Count());
    }
    for (size_t i = 0; i < items.size(); ++i)
    {
        Set(static_cast<int>(i) + 1, items[i]);
    }
}

} // namespace Engine

DESCRIBE(Engine::LiveList)
{
    Property("Count", &Self::Count);
    Method("__len", &Self::Count);
    Indexer(&Self::Get, &Self::Set);
    Method("Add", &Self::Add);
    Method("AddRange", &Self::AddRange);
    Method("Insert", &Self::Insert);
    Method("RemoveAt", &Self::RemoveAt);
    Method("Remove", &Self::Remove);
    Method("RemoveAll", &Self::RemoveAll);
    Method("Clear", &Self::Clear);
    Method("IndexOf", &Self::IndexOf);
    Method(
        "Contains", +[](Self& self, const Engine::Value& item) { return self.IndexOf(item) > 0; });
    Method(
        "Exists", +[](Self& self, const Self::Predicate& fits) { return self.FindIndex(fits) > 0; });
    Method("FindIndex", &Self::FindIndex);
    Method("Find", &Self::Find);
    Method("FindAll", &Self::FindAll);
    Method("ForEach", &Self::ForEach);
    Method("Sort", &Self::Sort);
    Method("Reverse", &Self::Reverse);
    Method("ToTable", &Self::Copy);
}
