/*
 * Springs the content of a scroll view to a place, sending each step through ScrollView::Move so
 * that the clip offset and the bars keep up with the node.
 */
#include "engine/widgets/SpringPanel.h"
#include "engine/core/Describe.h"
#include "engine/widgets/ScrollView.h"

namespace Engine
{

SpringPanel& SpringPanel::Begin(ScrollView& view, Vector3 target, float strength)
{
    // Has to come first: where SpringPosition::Begin finds no spring, it adds a plain one, which
    // the cast below doesn't allow for.
    if (view.Get<SpringPanel>() == nullptr)
    {
        view.GetNode().Add<SpringPanel>();
    }
    return static_cast<SpringPanel&>(SpringPosition::Begin(view.GetNode(), target, strength));
}

void SpringPanel::MoveTo(Vector3 place)
{
    if (auto* view = Get<ScrollView>())
    {
        const Vector3 scale = GetNode().GetLocalScale();
        const Vector3 way = place - GetNode().GetLocalPosition();
        // Move multiplies by the scale again. A direction scaled to 0 can't be divided and stays
        // put.
        view->Move({scale.x != 0 ? way.x / scale.x : 0, scale.y != 0 ? way.y / scale.y : 0});
    }
}

} // namespace Engine

DESCRIBE(Engine::SpringPanel, Engine::SpringPosition)
{
    Static(
        "Begin", +[](Engine::ScrollView& view, Engine::Vector3 target, float strength)
                 { return &Self::Begin(view, target, strength); });
}
