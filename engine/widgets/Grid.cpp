/*
 * Lays out the children of a node in a grid. GetChildList copies the children, drops inactive ones
 * if asked and sorts them; Reposition turns each index in that list into a column and a row,
 * writes the local position and then calls onReposition. It runs once on start, and again in the
 * next OnFrame after repositionNow was set.
 */
#include "engine/widgets/Grid.h"
#include "engine/core/Describe.h"
#include "engine/core/Numbers.h"
#include "engine/scene/Node.h"

namespace Engine
{

bool Grid::IsNameBefore(const Node& a, const Node& b)
{
    // Both names must be numbers, else both are compared as texts. As numbers 9 comes before 10;
    // as texts "10" would come first.
    const auto first = ParseLong(a.GetName());
    const auto second = ParseLong(b.GetName());
    return first && second ? *first < *second : a.GetName() < b.GetName();
}

std::vector<Node*> Grid::GetChildList() const
{
    // A copy, so that erasing and sorting leave the node's own order alone.
    std::vector<Node*> children = GetNode().GetChildren();
    if (hidesInactive)
    {
        std::erase_if(children, [](const Node* child) { return !child->IsActiveSelf(); });
    }
    // Stable: children that compare equal keep the node's order and don't change cells from one
    // call to the next.
    const auto sort = [&](auto&& isBeforeOther)
    { std::stable_sort(children.begin(), children.end(), isBeforeOther); };
    switch (sorting)
    {
    case Sorting::None:
        break;
    case Sorting::Alphabetic:
        sort([](const Node* a, const Node* b) { return IsNameBefore(*a, *b); });
        break;
    case Sorting::Horizontal:
        sort([](const Node* a, const Node* b) { return a->GetLocalPosition().x < b->GetLocalPosition().x; });
        break;
    case Sorting::Vertical:
        // The highest first, as y grows upwards and Reposition fills its rows downwards.
        sort([](const Node* a, const Node* b) { return a->GetLocalPosition().y > b->GetLocalPosition().y; });
        break;
    case Sorting::Custom:
        // An empty function would throw when called, so without one the node's order stays.
        if (isBefore)
        {
            sort([this](const Node* a, const Node* b) { return isBefore(*a, *b); });
        }
        break;
    }
    return children;
}

void Grid::Reposition()
{
    // Cleared before the listeners run, so one that sets it again gets another pass in the next
    // frame.
    repositionNow = false;
    const std::vector<Node*> children = GetChildList();
    const int count = static_cast<int>(children.size());
    // At least 1, as it divides below, and no more than there are children: 3 children with a
    // maximum of 5 count as 3 columns for the pivot.
    const int perLine = maxPerLine > 0 ? std::min(maxPerLine, std::max(count, 1)) : std::max(count, 1);
    // Rounded up: 7 children at 3 per line give (7 + 2) / 3 = 3 lines.
    const int lines = (count + perLine - 1) / perLine;
    const bool isHorizontal = arrangement == Arrangement::Horizontal;
    const Vector2 steps = isHorizontal ? Vector2(perLine - 1, lines - 1) : Vector2(lines - 1, perLine - 1);
    // The pivot counts through three columns and three rows from the upper left. With 3 columns of
    // 200 and pivot 1, x starts at -2 * 200 * 1 / 2 = -200, so the cells lie at -200, 0 and 200.
    const Vector2 origin(-steps.x * cellWidth * static_cast<float>(pivot % 3) / 2,
                         steps.y * cellHeight * static_cast<float>(pivot / 3) / 2);
    for (int i = 0; i < count; ++i)
    {
        const int column = isHorizontal ? i % perLine : i / perLine;
        const int row = isHorizontal ? i / perLine : i % perLine;
        Node& child = *children[static_cast<size_t>(i)];
        child.SetLocalPosition({origin.x + static_cast<float>(column) * cellWidth,
                                origin.y - static_cast<float>(row) * cellHeight, child.GetLocalPosition().z});
    }
    onReposition.CallEach("grid arranged");
}

void Grid::OnStarted()
{
    Reposition();
}

void Grid::OnFrame()
{
    if (repositionNow)
    {
        Reposition();
    }
}

} // namespace Engine

DESCRIBE(Engine::Grid, Engine::Component)
{
    Enum<Self::Arrangement>("Arrangement", {{"Horizontal", Self::Arrangement::Horizontal},
                                            {"Vertical", Self::Arrangement::Vertical}});
    Enum<Self::Sorting>("Sorting", {{"None", Self::Sorting::None},
                                    {"Alphabetic", Self::Sorting::Alphabetic},
                                    {"Horizontal", Self::Sorting::Horizontal},
                                    {"Vertical", Self::Sorting::Vertical},
                                    {"Custom", Self::Sorting::Custom}});
    Field("arrangement", &Self::arrangement);
    Field("sorting", &Self::sorting);
    Field("pivot", &Self::pivot);
    Field("maxPerLine", &Self::maxPerLine);
    Field("cellWidth", &Self::cellWidth);
    Field("cellHeight", &Self::cellHeight);
    Field("hidesInactive", &Self::hidesInactive);
    Field("repositionNow", &Self::repositionNow);
    Event("onReposition", &Self::onReposition);
    Method("Reposition", &Self::Reposition);
    Method("GetChildList", &Self::GetChildList);
}
