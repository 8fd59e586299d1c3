/*
 * Keeps one child of its node in the middle of the scroll view above it. When the component
 * starts, and whenever the view reports the end of a drag, the nearest active child is chosen and
 * its offset handed to a spring that moves the view. Without a scroll view above, nothing happens.
 */
#include "engine/widgets/CenterOnChild.h"
#include "engine/core/Describe.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/SpringPanel.h"

namespace Engine
{

void CenterOnChild::OnStarted()
{
    if (auto* view = GetNode().GetInParents<ScrollView>())
    {
        view->onDragFinished.Add<&CenterOnChild::Recenter>(*this);
        Recenter();
    }
}

void CenterOnChild::Recenter()
{
    const auto* view = GetNode().GetInParents<ScrollView>();
    if (view == nullptr)
    {
        return;
    }
    const Rect sides = view->GetPanel().GetSides();
    const Vector3 middle(sides.x + sides.width / 2, sides.y + sides.height / 2, 0);
    Node* nearest = nullptr;
    float least = 0;
    for (Node* child : GetNode().GetChildren())
    {
        // The child's place is brought into the view's space, since the panel's sides are given
        // there.
        const float distance = Distance(view->GetNode().ToLocal(child->GetPosition()), middle);
        // The first active child is taken at any distance; on a tie the earlier one stays.
        if (child->IsActiveSelf() && (nearest == nullptr || distance < least))
        {
            nearest = child;
            least = distance;
        }
    }
    if (nearest != nullptr)
    {
        CenterOn(*nearest);
    }
}

void CenterOnChild::CenterOn(Node& child)
{
    auto* view = GetNode().GetInParents<ScrollView>();
    if (view == nullptr)
    {
        return;
    }
    const Node& space = view->GetNode();
    const Rect sides = view->GetPanel().GetSides();
    Vector3 way = Vector3(sides.x + sides.width / 2, sides.y + sides.height / 2, 0) -
                  space.ToLocal(child.GetPosition());
    // No way is made across the direction of scrolling.
    way.x = view->movement == ScrollView::Movement::Vertical ? 0 : way.x;
    way.y = view->movement == ScrollView::Movement::Horizontal ? 0 : way.y;
    // The way is in the view's own units but its position in its parent's: at a scale of 2, 30
    // units become 60.
    SpringPanel::Begin(*view, space.GetLocalPosition() + Vector3(way.x, way.y, 0) * space.GetLocalScale(),
                       strength);
    // Set before the call, so that listeners already get this child from GetCentered, though the
    // spring has only begun.
    centered = child;
    onCenter.CallEach("centred", child);
}

} // namespace Engine

DESCRIBE(Engine::CenterOnChild, Engine::Component)
{
    Field("strength", &Self::strength);
    Event("onCenter", &Self::onCenter);
    Property("centeredObject", &Self::GetCentered);
    Method("Recenter", &Self::Recenter);
    Method("CenterOn", &Self::CenterOn);
}
