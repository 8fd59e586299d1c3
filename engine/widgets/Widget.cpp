/*
 * Keeps a widget's rectangle, tint and depth, and works out where it lies in its node's space, in
 * the world or in another node's space. Setters mark only what they touch: a new look sets the
 * widget's own changed flag, a new depth sets the order flag of the panel it was given. Geometry
 * goes from the pivot through GetSides to GetWorldCorners, and MeasureBounds joins those corners
 * over a whole branch of nodes.
 */
#include "engine/widgets/Widget.h"
#include "engine/core/Describe.h"
#include "engine/graphics/QuadBuffer.h"
#include "engine/widgets/Drawing.h"
#include "engine/widgets/Panel.h"

namespace Engine
{

// Negative sizes become 0, and an unchanged size costs no refill. SetWidth and SetHeight come
// through here as well, so an override sees them too.
void Widget::SetSize(int newWidth, int newHeight)
{
    newWidth = std::max(newWidth, 0);
    newHeight = std::max(newHeight, 0);
    if (newWidth != width || newHeight != height)
    {
        width = newWidth;
        height = newHeight;
        Change();
    }
}

void Widget::SetDepth(int value)
{
    if (std::exchange(depth, value) != value && panel)
    {
        panel->isOrderChanged = true;
    }
}

void Widget::SetPivot(Pivot value)
{
    pivot = value;
    Change();
}

Vector2 Widget::GetPivotPoint() const
{
    const int number = static_cast<int>(pivot);
    // Pivots are numbered row by row from the top left, so their order in the enum matters.
    // TopRight is 2 and gives (1, 1); Bottom is 7, column 1 and row 2, and gives (0.5, 0).
    return {static_cast<float>(number % 3) * 0.5f, 1 - static_cast<float>(number / 3) * 0.5f};
}

void Widget::SetColor(const Color& value)
{
    // Alpha goes its own way, so a fade alone doesn't have the corners filled again.
    SetAlpha(value.a);
    if (value.r != tint.r || value.g != tint.g || value.b != tint.b)
    {
        tint = value;
        Change();
    }
}

uint32_t Widget::GetTint() const
{
    // Packed as opaque, since the alpha isn't part of the tint.
    return QuadBuffer::Pack({tint.r, tint.g, tint.b, 1});
}

void Widget::SetShownPart(const Rect& part)
{
    if (!(part == shownPart))
    {
        shownPart = part;
        Change();
    }
}

bool Widget::IsVisible() const
{
    if (!IsOn() || GetFinalAlpha() <= 0.001f)
    {
        return false;
    }
    const Panel* drawer = GetPanel();
    return drawer == nullptr || drawer->IsInView(*this);
}

Panel* Widget::GetPanel() const
{
    return GetNode().GetInParents<Panel>();
}

Rect Widget::GetSides() const
{
    const Vector2 size(GetWidth(), GetHeight());
    // A centred widget of 100 by 40 gets its lower left corner at (-50, -20), with the node at the
    // origin.
    const Vector2 corner = -GetPivotPoint() * size;
    return {corner.x, corner.y, size.x, size.y};
}

void Widget::SetSides(const Rect& sides)
{
    Node& node = GetNode();
    const Vector3 scale = node.GetLocalScale();
    // The sides are in the parent's space, the size in the widget's own: 200 at a scale of 2
    // become 100 units. A mirrored axis counts by its absolute scale, and a scale of 0 leaves the
    // length undivided.
    const auto toUnits = [](float length, float by)
    { return static_cast<int>(std::lround(by != 0 ? length / std::abs(by) : length)); };
    const Vector2 pivotPoint = GetPivotPoint();
    SetSize(toUnits(sides.width, scale.x), toUnits(sides.height, scale.y));
    // The node belongs at the pivot, not at the corner: sides from 10 with a width of 200 and a
    // centred pivot put it at 110. Its depth in space, z, stays.
    node.SetLocalPosition({sides.x + sides.width * pivotPoint.x, sides.y + sides.height * pivotPoint.y,
                           node.GetLocalPosition().z});
}

std::array<Vector3, 4> Widget::GetWorldCorners() const
{
    const Rect sides = GetSides();
    const Node& node = GetNode();
    const float right = sides.x + sides.width;
    const float top = sides.y + sides.height;
    return {node.ToWorld({sides.x, sides.y, 0}), node.ToWorld({sides.x, top, 0}),
            node.ToWorld({right, top, 0}), node.ToWorld({right, sides.y, 0})};
}

Widget::Bounds Widget::MeasureBounds(const Node& relativeTo, const Node& content, bool inactiveToo)
{
    Bounds bounds;
    for (const Widget* widget : content.GetAllInChildren<Widget>(inactiveToo))
    {
        if (!inactiveToo && !widget->IsEnabled())
        {
            continue;
        }
        for (const Vector3& corner : widget->GetWorldCorners())
        {
            const Vector2 place(relativeTo.ToLocal(corner));
            // The first corner replaces the zeros that the bounds start with; otherwise the origin
            // would be counted in. The flag may fall only after both lines have read it.
            bounds.min = bounds.isEmpty ? place : glm::min(bounds.min, place);
            bounds.max = bounds.isEmpty ? place : glm::max(bounds.max, place);
            bounds.isEmpty = false;
        }
    }
    return bounds;
}

int Widget::GetNextDepth(const Node& node)
{
    // Starts at 0, so a branch without widgets, or with negative depths only, gives 0. Widgets
    // that are off count too: they would collide once they are turned on.
    int next = 0;
    for (const Widget* widget : node.GetAllInChildren<Widget>(true))
    {
        next = std::max(next, widget->GetDepth() + 1);
    }
    return next;
}

void Widget::Fill(std::vector<Corner>&) const {}

} // namespace Engine

DESCRIBE(Engine::Widget::Bounds)
{
    Field("min", &Self::min);
    Field("max", &Self::max);
    Property("size", &Self::GetSize);
    Property("center", &Self::GetCenter);
}

DESCRIBE(Engine::Widget, Engine::Area)
{
    Enum<Self::Pivot>("Pivot", {{"TopLeft", Self::Pivot::TopLeft},
                                {"Top", Self::Pivot::Top},
                                {"TopRight", Self::Pivot::TopRight},
                                {"Left", Self::Pivot::Left},
                                {"Center", Self::Pivot::Center},
                                {"Right", Self::Pivot::Right},
                                {"BottomLeft", Self::Pivot::BottomLeft},
                                {"Bottom", Self::Pivot::Bottom},
                                {"BottomRight", Self::Pivot::BottomRight}});
    Stored("color", &Self::GetColor, &Self::SetColor);
    Stored("pivot", &Self::GetPivot, &Self::SetPivot);
    Stored("depth", &Self::GetDepth, &Self::SetDepth);
    Stored("width", &Self::GetWidth, &Self::SetWidth);
    Stored("height", &Self::GetHeight, &Self::SetHeight);
    Property("isVisible", &Self::IsVisible);
    Property("panel", &Self::GetPanel);
    Method("SetSize", &Self::SetSize);
    Static("MeasureBounds", &Self::MeasureBounds);
    Static("GetNextDepth", &Self::GetNextDepth);
}
