#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Engine
{

/// Puts the children of its node into cells.
class Grid : public Component
{
public:
    enum class Arrangement
    {
        Horizontal, // row by row
        Vertical    // column by column
    };
    enum class Sorting
    {
        None,
        Alphabetic, // by name; names that are numbers by their value
        Horizontal,
        Vertical,
        Custom
    };

    Arrangement arrangement = Arrangement::Horizontal;
    Sorting sorting = Sorting::None;
    int pivot = 0;      // a Widget::Pivot: which point of the whole lies at the node's place
    int maxPerLine = 0; // 0: one line
    float cellWidth = 200;
    float cellHeight = 200;
    bool hidesInactive = true; // those leave no empty cell

    /// On the next frame.
    bool repositionNow = false;
    void Reposition();
    Event<> onReposition{Listeners::WhileAlive};
    std::function<bool(const Node&, const Node&)> isBefore; // for custom sorting

    /// In the order of their cells.
    std::vector<Node*> GetChildList() const;
    /// "10" after "9", other names as texts.
    static bool IsNameBefore(const Node& a, const Node& b);

private:
    void OnStarted() override;
    void OnFrame() override;
};

} // namespace Engine
