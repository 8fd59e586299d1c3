/*
 * Works out which part of the interface a panel shows and how it leaves the screen. The view comes
 * from the clip region or, without clipping, from the root's size; GetCut narrows it by the views
 * of the panels around it, and both IsInView tests go by that cut. The clipping setters only set
 * isChanged and draw nothing themselves. When the panel goes off, it lets go of its widgets and
 * either hands its picture over to fade or destroys it.
 */
#include "engine/widgets/Panel.h"
#include "engine/core/Describe.h"
#include "engine/widgets/AlphaTween.h"
#include "engine/widgets/Drawing.h"
#include "engine/widgets/InterfaceRoot.h"
#include "engine/widgets/PanelRenderer.h"

namespace Engine
{

namespace
{

Rect Intersect(const Rect& a, const Rect& b)
{
    const float left = std::max(a.x, b.x);
    const float bottom = std::max(a.y, b.y);
    // Rectangles that don't meet get a size of 0 instead of a negative one: 0 to 10 and 20 to 30
    // give 10 - 20, so 0.
    return {left, bottom, std::max(std::min(a.x + a.width, b.x + b.width) - left, 0.0f),
            std::max(std::min(a.y + a.height, b.y + b.height) - bottom, 0.0f)};
}

/// The upright rectangle around another node's rectangle, in this node's space.
Rect Bring(const Rect& rect, const Node& from, const Node& to)
{
    const Vector2 a(to.ToLocal(from.ToWorld({rect.x, rect.y, 0})));
    const Vector2 b(to.ToLocal(from.ToWorld({rect.x + rect.width, rect.y + rect.height, 0})));
    // The two corners may have changed sides if one space is mirrored against the other, hence the
    // minimum and the absolute size.
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
}

} // namespace

int Panel::GetNextDepth()
{
    // Starting at 0 keeps the result from being negative: depths 0 and 5 give 6, a lone panel at
    // -3 gives 0, and so does having no panels.
    int next = 0;
    for (const Panel* panel : Drawing::GetPanels())
    {
        next = std::max(next, panel->GetDepth() + 1);
    }
    return next;
}

uint64_t Panel::GetDrawingOrder() const
{
    return renderer ? renderer->GetSerial() : 0;
}

void Panel::SetClipping(bool value)
{
    isClipping = value;
    isChanged = true;
}

void Panel::SetClipRegion(const Vector4& value)
{
    clipRegion = value;
    isChanged = true;
}

void Panel::SetClipOffset(Vector2 value)
{
    clipOffset = value;
    isChanged = true;
}

Vector2 Panel::GetViewSize() const
{
    const Rect sides = GetSides();
    return {sides.width, sides.height};
}

Rect Panel::GetSides() const
{
    if (isClipping)
    {
        return {clipRegion.x + clipOffset.x - clipRegion.z / 2,
                clipRegion.y + clipOffset.y - clipRegion.w / 2, clipRegion.z, clipRegion.w};
    }
    const InterfaceRoot* root = InterfaceRoot::Get();
    if (root == nullptr)
    {
        return {};
    }
    const Vector2 size = root->GetSize();
    // The root's version fills the upper 32 bits and the panel's the lower, so a move of either
    // gives another key and the rectangle is worked out again.
    const uint64_t version = uint64_t(root->GetNode().GetPlaceVersion()) << 32 | GetNode().GetPlaceVersion();
    if (screen.version != version || screen.size != size)
    {
        screen = {version, size,
                  Bring({-size.x / 2, -size.y / 2, size.x, size.y}, root->GetNode(), GetNode())};
    }
    return screen.sides;
}

void Panel::SetSides(const Rect& sides)
{
    if (!isClipping)
    {
        return; // its view is the screen
    }
    const Vector3 place = GetNode().GetLocalPosition();
    // The node's own position is taken off because these sides are seen from its parent, while the
    // region is in the node's space. Only the size is rounded: a width of 100.4 from 0 keeps its
    // middle at 50.2 and becomes 100.
    SetClipRegion({sides.x + sides.width / 2 - place.x - clipOffset.x,
                   sides.y + sides.height / 2 - place.y - clipOffset.y, std::round(sides.width),
                   std::round(sides.height)});
}

Panel* Panel::GetParentPanel() const
{
    const Node* parent = GetNode().GetParent();
    return parent != nullptr ? parent->GetInParents<Panel>() : nullptr;
}

std::optional<Rect> Panel::GetCut() const
{
    const Panel* parent = GetParentPanel();
    // This climbs to the outermost panel first, so a panel that doesn't clip is still cut by those
    // above it.
    const auto around = parent != nullptr ? parent->GetCut() : std::nullopt;
    if (!around)
    {
        return isClipping ? std::optional(GetSides()) : std::nullopt;
    }
    const Rect outer = Bring(*around, parent->GetNode(), GetNode());
    return isClipping ? Intersect(outer, GetSides()) : outer;
}

bool Panel::IsInView(const Widget& widget) const
{
    const auto cut = GetCut();
    if (!cut)
    {
        return true;
    }
    Vector2 low(std::numeric_limits<float>::max());
    Vector2 high(std::numeric_limits<float>::lowest());
    for (const Vector3& corner : widget.GetWorldCorners())
    {
        const Vector2 place(GetNode().ToLocal(corner));
        low = glm::min(low, place);
        high = glm::max(high, place);
    }
    // A widget that only touches the edge is out of view, whereas the test for a point counts the
    // edge as inside.
    return low.x < cut->x + cut->width && high.x > cut->x && low.y < cut->y + cut->height && high.y > cut->y;
}

bool Panel::IsInView(Vector3 worldPoint) const
{
    const auto cut = GetCut();
    const Vector3 place = GetNode().ToLocal(worldPoint);
    return !cut || (place.x >= cut->x && place.x <= cut->x + cut->width && place.y >= cut->y &&
                    place.y <= cut->y + cut->height);
}

void Panel::GoOff()
{
    for (Widget* widget : widgets)
    {
        widget->panel = nullptr; // they look for it again, also when it is back before the next drawing
    }
    widgets.clear();
    Drawing::ChangeTree();
    if (!renderer)
    {
        return;
    }
    if (const float seconds = GetFadingTime(); seconds > 0)
    {
        // The panel forgets the renderer before it fades, so the fading picture no longer depends
        // on this panel.
        std::exchange(renderer, nullptr)->FadeOut(seconds);
    }
    else
    {
        renderer->GetNode().Destroy();
    }
}

float Panel::GetFadingTime() const
{
    const Node* switched = &GetNode();
    // The lowest node that is itself switched off is taken as the cause, and only an AlphaTween on
    // that very node counts. One from 0 to 1 in 0.3 seconds gives 0.3; one from 1 to 0 gives none.
    while (switched != nullptr && switched->IsActiveSelf())
    {
        switched = switched->GetParent();
    }
    const auto* coming = switched != nullptr ? switched->Get<AlphaTween>() : nullptr;
    return coming != nullptr && coming->restartsWhenOn && coming->from < coming->to ? coming->duration : 0;
}

} // namespace Engine

DESCRIBE(Engine::Panel, Engine::Area)
{
    Stored("depth", &Self::GetDepth, &Self::SetDepth);
    Stored("isClipping", &Self::IsClipping, &Self::SetClipping);
    Stored("clipRegion", &Self::GetClipRegion, &Self::SetClipRegion);
    Stored("clipOffset", &Self::GetClipOffset, &Self::SetClipOffset);
    // It can only be read, as it follows from the clip region or the screen.
    Property("viewSize", &Self::GetViewSize);
    Static("GetNextDepth", &Self::GetNextDepth);
}
