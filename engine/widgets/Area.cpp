/*
 * Keeps rectangles in line with the edges of other nodes and multiplies alphas down the tree.
 * UpdateAnchors makes FollowAnchors run at once; that brings the target areas into place first,
 * finds each anchored edge in the space of the node's parent, and calls SetSides if the rectangle
 * has changed. GetFinalAlpha climbs through GetParentArea, which remembers its answer until the
 * tree or the node's place in it changes. Switching an area on or off joins it to Drawing or takes
 * it out.
 */
#include "engine/widgets/Area.h"
#include "engine/core/Describe.h"
#include "engine/scene/Time.h"
#include "engine/widgets/Drawing.h"
#include "engine/widgets/InterfaceRoot.h"

namespace Engine
{

void Area::SetAnchor(Node& target, int left, int bottom, int right, int top)
{
    leftAnchor = {target, 0, left};
    bottomAnchor = {target, 0, bottom};
    rightAnchor = {target, 1, right};
    topAnchor = {target, 1, top};
    UpdateAnchors();
}

void Area::ClearAnchors()
{
    leftAnchor = rightAnchor = bottomAnchor = topAnchor = {};
}

void Area::UpdateAnchors()
{
    // Forgets that this area was already placed in this frame, or FollowAnchors would return
    // without doing anything.
    anchoredFrame = -1;
    FollowAnchors();
}

void Area::FollowAnchors()
{
    // The frame is noted before the work begins. Areas anchored to each other in a ring therefore
    // stop at the second visit instead of calling each other without end.
    if (!IsAnchored() || std::exchange(anchoredFrame, Time::GetFrame()) == Time::GetFrame())
    {
        return;
    }
    Node& node = GetNode();
    const Node* known = nullptr; // all edges mostly hang on one
    Rect sides;
    const auto findEdge = [&](const Anchor& anchor, bool isHorizontal)
    {
        const Node& target = *anchor.target;
        // The sides are looked up again only when the target differs from that of the edge before,
        // so four edges on one node need a single lookup.
        if (std::exchange(known, &target) != &target)
        {
            if (auto* area = target.Get<Area>(); area != nullptr && area != this)
            {
                area->FollowAnchors(); // it has to be in place first
            }
            sides = FindSides(target);
        }
        // The coordinate that isn't asked for stays at the target's middle, which matters when the
        // target is turned against the parent. With sides from -50 and 100 wide, relative 1 and
        // absolute -10 give x = 40.
        Vector3 point(sides.x + sides.width / 2, sides.y + sides.height / 2, 0);
        const auto offset = static_cast<float>(anchor.absolute);
        (isHorizontal ? point.x : point.y) = isHorizontal ? sides.x + sides.width * anchor.relative + offset
                                                          : sides.y + sides.height * anchor.relative + offset;
        // A point in the target's space is already in the parent's space here, so the way through
        // the world can be left out.
        if (&target == node.GetParent()) // nearly all are
        {
            return isHorizontal ? point.x : point.y;
        }
        const Vector3 world = target.ToWorld(point);
        const Vector3 here = node.GetParent() != nullptr ? node.GetParent()->ToLocal(world) : world;
        return isHorizontal ? here.x : here.y;
    };
    const Rect own = GetSides();
    const Vector3 place = node.GetLocalPosition();
    const Vector3 scale = node.GetLocalScale();
    // The present rectangle in the parent's space, the same space as the edges found above: at x
    // 10 with scale 2, an own left side of -50 lies at -90.
    const Rect before{place.x + own.x * scale.x, place.y + own.y * scale.y, own.width * scale.x,
                      own.height * scale.y};
    Rect after = before;
    const auto follow =
        [&](const Anchor& low, const Anchor& high, bool isHorizontal, float& start, float& length)
    {
        // Two edges set both start and length, and the length stops at 0 if they cross. One edge
        // only moves the rectangle: a right edge at 100 with a width of 30 starts it at 70. With
        // none the old values stay.
        if (low.target && high.target)
        {
            start = findEdge(low, isHorizontal);
            length = std::max(findEdge(high, isHorizontal) - start, 0.0f);
        }
        else if (low.target || high.target)
        {
            start = low.target ? findEdge(low, isHorizontal) : findEdge(high, isHorizontal) - length;
        }
    };
    follow(leftAnchor, rightAnchor, true, after.x, after.width);
    follow(bottomAnchor, topAnchor, false, after.y, after.height);
    // Differences up to a thousandth of a unit count as none, so rounding alone doesn't lead to
    // SetSides.
    const auto differs = [](float a, float b) { return std::abs(a - b) > 0.001f; };
    if (differs(before.x, after.x) || differs(before.y, after.y) || differs(before.width, after.width) ||
        differs(before.height, after.height))
    {
        SetSides(after);
    }
}

void Area::SetAlpha(float value)
{
    alpha = Clamp01(value);
}

Area* Area::GetParentArea() const
{
    // Both versions are packed into one number, the tree's in the upper half, so a single
    // comparison notices a change of either.
    const uint64_t version = uint64_t(Drawing::GetTreeVersion()) << 32 | GetNode().GetPlaceVersion();
    if (std::exchange(parentVersion, version) != version)
    {
        const Node* parent = GetNode().GetParent();
        // The search begins at the parent node, so that an area doesn't find itself.
        parentArea = parent != nullptr ? parent->GetInParents<Area>() : nullptr;
    }
    return parentArea.Get();
}

float Area::GetFinalAlpha() const
{
    float all = alpha;
    for (const Area* area = GetParentArea(); area != nullptr; area = area->GetParentArea())
    {
        all *= area->alpha;
    }
    return all;
}

Rect Area::FindSides(const Node& node)
{
    if (const auto* area = node.Get<Area>())
    {
        return area->GetSides();
    }
    if (const auto* root = node.Get<InterfaceRoot>())
    {
        // A root's rectangle is centred on its origin: a size of 800 by 600 gives -400, -300, 800,
        // 600.
        const Vector2 size = root->GetSize();
        return {-size.x / 2, -size.y / 2, size.x, size.y};
    }
    return {};
}

void Area::OnCreated()
{
    serial = Drawing::TakeSerial();
    Drawing::ChangeTree();
}

void Area::OnEnabled()
{
    parentVersion = 0; // it may come from a pool, where references end
    Drawing::Join(*this);
    UpdateAnchors();
}

void Area::OnDisabled()
{
    Drawing::Leave(*this);
    GoOff();
}

} // namespace Engine

DESCRIBE(Engine::Anchor)
{
    Field("target", &Self::target);
    Field("relative", &Self::relative);
    Field("absolute", &Self::absolute);
}

DESCRIBE(Engine::Area, Engine::Component)
{
    Field("leftAnchor", &Self::leftAnchor);
    Field("rightAnchor", &Self::rightAnchor);
    Field("bottomAnchor", &Self::bottomAnchor);
    Field("topAnchor", &Self::topAnchor);
    Stored("alpha", &Self::GetAlpha, &Self::SetAlpha);
    Property("finalAlpha", &Self::GetFinalAlpha);
    Method("SetAnchor", &Self::SetAnchor);
    Method("ClearAnchors", &Self::ClearAnchors);
    Method("UpdateAnchors", &Self::UpdateAnchors);
}
