/*
 * Passes presses, drags and scrolling on its node to a scroll view, which is looked up for each
 * event; if there is none, the input is dropped.
 */
#include "engine/widgets/DragScrollView.h"
#include "engine/core/Describe.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/ScrollView.h"

namespace Engine
{

ScrollView* DragScrollView::GetView() const
{
    // A link that is set goes before the search among the parents.
    return scrollView ? scrollView.Get() : GetNode().GetInParents<ScrollView>();
}

void DragScrollView::OnPress(bool isPressed)
{
    if (ScrollView* view = GetView())
    {
        view->Press(isPressed);
    }
}

void DragScrollView::OnDragStart()
{
    InterfaceCamera::CancelClick(); // whoever scrolls a list doesn't choose from it
}

void DragScrollView::OnDrag(Vector2 delta)
{
    const auto* pointer = InterfaceCamera::GetCurrent();
    if (ScrollView* view = GetView(); view != nullptr && pointer != nullptr)
    {
        // The pointer is already at the new place: at 110 after a delta of 10, the drag goes from
        // 100 to 110.
        view->Drag(pointer->position - delta, pointer->position);
    }
}

void DragScrollView::OnScroll(float amount)
{
    if (ScrollView* view = GetView())
    {
        view->Scroll(amount);
    }
}

} // namespace Engine

DESCRIBE(Engine::DragScrollView, Engine::Component)
{
    Field("scrollView", &Self::scrollView);
}
