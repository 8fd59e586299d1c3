/*
 * Arranges a node's children in a grid in two passes. Reposition first measures the children and
 * finds the widest cell of each column and the tallest of each line, then walks a pen over the
 * cells and sets their positions. It runs at the start and on a frame that finds repositionNow
 * set, and tells the listeners of onReposition once the positions stand.
 */
#include "engine/widgets/Table.h"
#include "engine/core/Describe.h"
#include "engine/widgets/Widget.h"

namespace Engine
{

void Table::Reposition()
{
    // Cleared before the work, so a listener of onReposition that sets it again gets another pass
    // on a later frame.
    repositionNow = false;
    struct Cell
    {
        Node* node;
        Widget::Bounds bounds; // seen from the child's place
    };
    std::vector<Cell> cells;
    for (Node* child : GetNode().GetChildren())
    {
        if (!hidesInactive || child->IsActiveSelf())
        {
            Widget::Bounds bounds = Widget::MeasureBounds(GetNode(), *child, !child->IsActive());
            const Vector2 place(child->GetLocalPosition());
            bounds.min -= bounds.isEmpty ? Vector2(0) : place;
            bounds.max -= bounds.isEmpty ? Vector2(0) : place;
            cells.push_back({child, bounds});
        }
    }
    // At least 1, as the line count below divides by it even without cells. Seven cells in three
    // columns make (7 + 2) / 3 = 3 lines.
    const size_t perLine = columns > 0 ? static_cast<size_t>(columns) : std::max<size_t>(cells.size(), 1);
    std::vector<float> widths(perLine);
    std::vector<float> heights((cells.size() + perLine - 1) / perLine);
    for (size_t i = 0; i < cells.size(); ++i)
    {
        const Vector2 size = cells[i].bounds.GetSize();
        widths[i % perLine] = std::max(widths[i % perLine], size.x);
        heights[i / perLine] = std::max(heights[i / perLine], size.y);
    }
    Vector2 pen(0);
    for (size_t i = 0; i < cells.size(); ++i)
    {
        const float height = heights[i / perLine];
        const Widget::Bounds& bounds = cells[i].bounds;
        // On the left of its column, in the middle of its line.
        const float middle = pen.y + (growsUp ? padding.y + height / 2 : -padding.y - height / 2);
        // Taking off bounds.min.x puts the content's left edge, not the node's origin, at the
        // padding. With padding 5 and a first column 40 wide, the second column's content begins
        // at 50 + 5 = 55.
        cells[i].node->SetLocalPosition({pen.x + padding.x - bounds.min.x, middle - bounds.GetCenter().y,
                                         cells[i].node->GetLocalPosition().z});
        pen.x += widths[i % perLine] + padding.x * 2;
        if ((i + 1) % perLine == 0)
        {
            pen = {0, pen.y + (height + padding.y * 2) * (growsUp ? 1.0f : -1.0f)};
        }
    }
    onReposition.CallEach("table arranged");
}

void Table::OnStarted()
{
    Reposition();
}

void Table::OnFrame()
{
    if (repositionNow)
    {
        Reposition();
    }
}

} // namespace Engine

DESCRIBE(Engine::Table, Engine::Component)
{
    Field("columns", &Self::columns);
    Field("padding", &Self::padding);
    Field("growsUp", &Self::growsUp);
    Field("hidesInactive", &Self::hidesInactive);
    Field("repositionNow", &Self::repositionNow);
    Event("onReposition", &Self::onReposition);
    Method("Reposition", &Self::Reposition);
}
