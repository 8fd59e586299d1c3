/*
 * Calls the hooks of components in the order of the number that Enlist gives each of them. One
 * that goes on before it has started waits in `starting`; RunStarts starts it, and only then does
 * it enter the lists, one for each kind of hook. Run goes through one list and drops whoever has
 * marked that hook as unused, and MarkUsed brings it back.
 */
#include "engine/scene/Ticks.h"
#include "engine/core/Guard.h"
#include "engine/scene/HookGuard.h"

namespace Engine
{

namespace
{

/// Sorted by the components' order. While it runs, whoever leaves is blanked and whoever joins waits for the
/// next run.
class TickList
{
public:
    struct Entry
    {
        uint64_t order;
        Component* component;
    };

    void Join(uint64_t order, Component& component)
    {
        const auto place = Place(entries, order);
        if (place != entries.end() && place->order == order)
        {
            place->component = &component; // back in the frame in which it left
        }
        else if (isRunning)
        {
            joining.push_back({order, &component});
        }
        else
        {
            entries.insert(place, {order, &component});
        }
    }

    void Leave(uint64_t order)
    {
        if (const auto place = Place(entries, order); place != entries.end() && place->order == order)
        {
            // Entries are erased in bulk: of 10 entries, the sixth gap outside a run closes them
            // all. Leaving twice or coming back into a blank makes the count too high, which only
            // brings the erasing forward.
            place->component = nullptr;
            ++gaps;
            if (!isRunning && gaps > entries.size() / 2) // without a picture one list never runs
            {
                CloseGaps();
            }
        }
        std::erase_if(joining, [order](const Entry& entry) { return entry.order == order; });
    }

    template <class Call> void Run(Call&& call)
    {
        isRunning = true;
        for (Entry& entry : entries)
        {
            if (entry.component != nullptr && !call(*entry.component))
            {
                entry.component = nullptr;
                ++gaps;
            }
        }
        isRunning = false;
        if (gaps > 0)
        {
            CloseGaps();
        }
        // isRunning must be false by now, or Join would put these back among the waiting instead
        // of sorting them in.
        for (const Entry& entry : std::exchange(joining, {}))
        {
            Join(entry.order, *entry.component);
        }
    }

private:
    void CloseGaps()
    {
        std::erase_if(entries, [](const Entry& entry) { return entry.component == nullptr; });
        gaps = 0;
    }
    static std::vector<Entry>::iterator Place(std::vector<Entry>& list, uint64_t order)
    {
        // The first entry whose order is not below the wanted one. Among 3, 5 and 9, asking for 5
        // finds 5, and asking for 6 finds 9, before which 6 belongs; so callers compare the order
        // themselves.
        return std::lower_bound(list.begin(), list.end(), order,
                                [](const Entry& entry, uint64_t wanted) { return entry.order < wanted; });
    }

    std::vector<Entry> entries;
    std::vector<Entry> joining;
    bool isRunning = false;
    size_t gaps = 0; // at least as many as there are
};

constexpr std::array kinds{Ticks::Fixed, Ticks::Frame, Ticks::Late, Ticks::Gui};
std::array<TickList, kinds.size()> lists;

TickList& GetList(Ticks::Kind kind)
{
    // The kinds are bits, not indexes: Late is 4 but stands third, so its list is at index 2.
    return lists[static_cast<size_t>(std::ranges::find(kinds, kind) - kinds.begin())];
}

std::vector<Link<Component>> starting; // a pool may have retired it meanwhile
uint64_t lastOrder = 0;

} // namespace

void Ticks::Enlist(Component& component)
{
    const bool isTicking = component.isOn && component.isStarted;
    if (isTicking)
    {
        // The lists find it by its old number, so it has to leave before it gets the new one.
        Leave(component);
    }
    component.order = ++lastOrder;
    if (isTicking)
    {
        Join(component);
    }
}

void Ticks::Join(Component& component)
{
    if (!component.isStarted)
    {
        starting.emplace_back(component);
        return;
    }
    for (size_t i = 0; i < kinds.size(); ++i)
    {
        if ((component.unusedTicks & kinds[i]) == 0)
        {
            lists[i].Join(component.order, component);
        }
    }
}

void Ticks::Leave(Component& component)
{
    if (component.isStarted)
    {
        for (TickList& list : lists)
        {
            list.Leave(component.order);
        }
    }
}

void Ticks::MarkUsed(Component& component, Kind kind)
{
    component.unusedTicks &= static_cast<uint8_t>(~kind);
    if (component.isOn && component.isStarted)
    {
        GetList(kind).Join(component.order, component);
    }
}

void Ticks::RunStarts()
{
    // Those that a start brings about start in the same go.
    for (size_t i = 0; i < starting.size(); ++i)
    {
        // By index, with the size read anew each round: a start may append here, and the vector
        // may then move its elements.
        if (Component* component = starting[i].Get())
        {
            Start(*component);
        }
    }
    starting.clear();
}

void Ticks::RunStart(Component& component)
{
    // Set before Join, which would otherwise queue the component again, and before the hook, so
    // that a Start from inside it does nothing.
    component.isStarted = true;
    Join(component);
    RunHook(component, "started", [&component] { component.OnStarted(); });
}

void Ticks::Run(Kind kind)
{
    const auto run = [kind](const char* name, auto hook)
    {
        GetList(kind).Run(
            [&](Component& component)
            {
                RunHook(component, name, [&] { hook(component); });
                return (component.unusedTicks & kind) == 0;
            });
    };
    switch (kind)
    {
    case Fixed:
        run("fixed step", [](Component& component) { component.OnFixedStep(); });
        break;
    case Frame:
        run("frame", [](Component& component) { component.OnFrame(); });
        break;
    case Late:
        run("late frame", [](Component& component) { component.OnLateFrame(); });
        break;
    case Gui:
        run("immediate widgets", [](Component& component) { component.OnGui(); });
        break;
    }
}

void Ticks::Clear()
{
    // lastOrder goes on counting, so no number is given twice across worlds.
    lists = {};
    starting.clear();
}

} // namespace Engine
