#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Engine
{

/// Shows an endless or a long list with a few items: those that leave a scroll view on one side come back on
/// the other.
class WrapContent : public Component
{
public:
    int itemSize = 100;
    // The first and the last place in the list; both 0: it has no ends.
    int minIndex = 0;
    int maxIndex = 0;
    /// An item has taken a new place: its number among the children, its place in the list.
    Event<Node&, int, int> onInitializeItem{Listeners::WhileAlive};

    /// Puts the items in line and fills them all.
    void SortByName();
    void Wrap();

private:
    void OnStarted() override;
    void OnLateFrame() override;

    void Initialize(size_t number);
    bool IsHorizontal() const;

    std::vector<Ref<Node>> items;
};

} // namespace Engine
