/*
 * Tells where a ray meets a node's flat rectangle and which of two boxes lies on top. Enabled
 * boxes keep themselves in the list that GetAll hands out; Find tests one of them, and IsAbove
 * settles between two that are hit. Find works in the node's space with the rectangle from
 * GetSides, then checks the alpha of the area and the view of the panel it finds.
 */
#include "engine/widgets/TouchBox.h"
#include "engine/core/Describe.h"
#include "engine/widgets/Panel.h"

#include <limits>

namespace Engine
{

namespace
{

std::vector<TouchBox*> boxes;

} // namespace

const std::vector<TouchBox*>& TouchBox::GetAll()
{
    return boxes;
}

void TouchBox::OnEnabled()
{
    boxes.push_back(this);
}

void TouchBox::OnDisabled()
{
    std::erase(boxes, this);
}

Rect TouchBox::GetSides() const
{
    if (const auto* area = fitsWidget ? GetNode().Get<Area>() : nullptr)
    {
        return area->GetSides();
    }
    return {center.x - size.x / 2, center.y - size.y / 2, size.x, size.y};
}

std::optional<Vector3> TouchBox::Find(const Ray& ray) const
{
    const Node& node = GetNode();
    const Vector3 from = node.ToLocal(ray.origin);
    // Two points are converted and subtracted, so the node's own position cancels out.
    const Vector3 way = node.ToLocal(ray.origin + ray.direction) - from;
    if (std::abs(way.z) < 1e-9f)
    {
        return std::nullopt;
    }
    // The rectangle lies at z = 0: with from.z = -10 and way.z = 2 the factor is 5. A ray along
    // the plane would divide by almost 0 and has left above.
    const Vector3 place = from + way * (-from.z / way.z);
    const Rect sides = GetSides();
    if (place.x < sides.x || place.y < sides.y || place.x > sides.x + sides.width ||
        place.y > sides.y + sides.height)
    {
        return std::nullopt;
    }
    const Vector3 world = node.ToWorld(place);
    const auto* area = node.GetInParents<Area>();
    const auto* panel = node.GetInParents<Panel>();
    if ((area != nullptr && area->GetFinalAlpha() <= 0.001f) || (panel != nullptr && !panel->IsInView(world)))
    {
        return std::nullopt;
    }
    return world;
}

// Tuples compare from left to right: the panel's depth, its drawing order, then the depth within
// it. The instance id gives boxes that tie in all of these a fixed order.
std::tuple<int, uint64_t, int, int> TouchBox::GetOrder() const
{
    const Node& node = GetNode();
    const auto* panel = node.GetInParents<Panel>();
    const auto* widget = node.Get<Widget>();
    // A box around several widgets lies where the highest of them does, but a panel's own below all that it
    // holds.
    const int depth = widget != nullptr              ? widget->GetDepth()
                      : node.Get<Panel>() != nullptr ? std::numeric_limits<int>::min()
                                                     : Widget::GetNextDepth(node) - 1;
    return {panel != nullptr ? panel->GetDepth() : 0, panel != nullptr ? panel->GetDrawingOrder() : 0, depth,
            GetInstanceId()};
}

bool TouchBox::IsAbove(const TouchBox& other) const
{
    return GetOrder() > other.GetOrder();
}

} // namespace Engine

DESCRIBE(Engine::TouchBox, Engine::Component)
{
    Field("fitsWidget", &Self::fitsWidget);
    Field("center", &Self::center);
    Field("size", &Self::size);
}
