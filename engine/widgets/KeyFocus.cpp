/*
 * Decides where the keyboard goes in an interface, from the touch boxes alone: a control counts
 * when the middle of its box, turned into a screen point, hits that very node. FindNext sorts such
 * controls into reading order and steps through them, FindDefault and FindList search the boxes in
 * the order TouchBox::GetAll gives them. Nothing is remembered between calls but the light that
 * Mark puts over the selected control.
 */
#include "engine/widgets/KeyFocus.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Texture2D.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/DragScrollView.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/Picture.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/TextInput.h"
#include "engine/widgets/TextList.h"
#include "engine/widgets/Toggle.h"
#include "engine/widgets/TouchBox.h"

namespace Engine
{

namespace
{

template <class T> bool Has(const Node& node)
{
    const T* const part = node.Get<T>();
    return part != nullptr && part->IsOn();
}

Vector2 GetMiddle(const TouchBox& box)
{
    const Rect sides = box.GetSides();
    return InterfaceCamera::ToScreen(box.GetNode(), {sides.x + sides.width / 2, sides.y + sides.height / 2});
}

bool IsReached(const Node& node)
{
    // Only the middle is tried: a control with a covered edge is still reached, while one whose
    // middle lies under another node's box is not.
    return Has<TouchBox>(node) && InterfaceCamera::FindTopmost(GetMiddle(*node.Get<TouchBox>())) == &node;
}

/// In the order in which one reads: those of a row stand at about the same height.
using Place = std::pair<int, float>;
Place GetPlace(const TouchBox& box)
{
    const float row = static_cast<float>(Display::GetHeight()) / 24;
    const Vector2 middle = GetMiddle(box);
    // Screen points count upwards, so the row is negated to sort the upper ones first. On a
    // display 1080 high a row is 45 pixels: a middle at y = 1000 lies in row -22, one at y = 500
    // in row -11. Within a row, x decides from left to right.
    return {-static_cast<int>(middle.y / row), middle.x};
}

/// A control that does nothing any more still stands there, and so does one that a list has moved out of
/// sight. What a window lies over is no place in that window.
std::optional<Place> FindFormerPlace(const Node& node)
{
    // Asks for the parts whether they are on or not, unlike Has, since a control that was switched
    // off must still yield its place.
    const bool isControl = node.Get<ButtonColor>() != nullptr || node.Get<Toggle>() != nullptr ||
                           node.Get<TextInput>() != nullptr;
    const auto* const box = isControl ? node.Get<TouchBox>() : nullptr;
    if (box == nullptr)
    {
        return std::nullopt;
    }
    const Node* const top = InterfaceCamera::FindTopmost(GetMiddle(*box));
    // Something inside the node doesn't cover it, nor does a box that lies below: where the
    // control's own box is off, the hit may be whatever is behind it.
    const bool isCovered = top != nullptr && !top->IsInside(node) && top->Get<TouchBox>()->IsAbove(*box);
    return isCovered ? std::nullopt : std::optional(GetPlace(*box));
}

const ScrollView* GetView(const Node& node)
{
    return Has<DragScrollView>(node) ? node.Get<DragScrollView>()->GetView() : nullptr;
}

} // namespace

bool KeyFocus::IsButton(const Node& node)
{
    return !Has<TextInput>(node) && (Has<ButtonColor>(node) || Has<Toggle>(node)) && IsReached(node);
}

bool KeyFocus::IsCovered(const Node& node)
{
    // Not simply the opposite of IsReached: a node without a touch box that is on is neither
    // reached nor covered.
    return Has<TouchBox>(node) && !IsReached(node);
}

Node* KeyFocus::FindDefault()
{
    for (const TouchBox* box : TouchBox::GetAll())
    {
        const auto* const button = box->GetNode().Get<Button>();
        if (button != nullptr && button->isDefault && IsButton(box->GetNode()))
        {
            return &box->GetNode();
        }
    }
    return nullptr;
}

bool KeyFocus::IsControl(const Node& node)
{
    return IsButton(node) || (Has<TextInput>(node) && IsReached(node));
}

Node* KeyFocus::FindNext(const Node* from, bool isBackwards)
{
    using Control = std::pair<Place, Node*>;
    std::vector<Control> controls;
    for (const TouchBox* box : TouchBox::GetAll())
    {
        if (IsControl(box->GetNode()))
        {
            controls.emplace_back(GetPlace(*box), &box->GetNode());
        }
    }
    if (controls.empty())
    {
        return nullptr;
    }
    std::ranges::sort(controls);
    if (isBackwards)
    {
        std::ranges::reverse(controls);
    }
    auto next = std::ranges::find(controls, from, &Control::second);
    // Found by node and not by place, so two controls at the same place both get their turn.
    if (next != controls.end())
    {
        ++next;
    }
    else if (const auto place = from != nullptr ? FindFormerPlace(*from) : std::nullopt)
    {
        // The nearest place onwards in the direction of travel. With controls at (-22, 100) and
        // (-22, 400), a former place of (-22, 300) leads to the second one forwards and to the
        // first one backwards.
        next =
            std::ranges::find_if(controls, [&](const Control& control)
                                 { return isBackwards ? control.first <= *place : control.first >= *place; });
    }
    // Running off the end wraps around. A null `from`, or one without a former place, also ends
    // here and starts at the front, which is the last control when going backwards.
    return next != controls.end() ? next->second : controls.front().second;
}

Node* KeyFocus::FindList(const Node* selected)
{
    const auto* const listener = selected != nullptr ? selected->Get<EventListener>() : nullptr;
    // Keys belong to a text field or to a node with a key listener, so the arrows must not scroll
    // a list as well.
    if (selected != nullptr &&
        (Has<TextInput>(*selected) || (listener != nullptr && !listener->onKey.IsEmpty())))
    {
        return nullptr;
    }
    const ScrollView* const own = selected != nullptr ? GetView(*selected) : nullptr;
    Node* first = nullptr;
    for (const TouchBox* box : TouchBox::GetAll())
    {
        Node& node = box->GetNode();
        const ScrollView* const view = GetView(node);
        // A node with a view to drag counts only while that view can move; without one it must be
        // a text list.
        if ((view != nullptr ? view->CanMove() : Has<TextList>(node)) && IsReached(node))
        {
            // The check for null matters: a text list has no view, and would otherwise match a
            // selected control that has none either.
            if (view != nullptr && view == own)
            {
                return &node;
            }
            first = first != nullptr ? first : &node;
        }
    }
    return first;
}

void KeyFocus::Mark(Node* node)
{
    static Ref<Node> mark;
    // There is one light at a time, so the old one goes first, also when the new node gets none.
    if (mark)
    {
        mark->Destroy();
    }
    const auto* const box = node != nullptr && !Has<TextInput>(*node) ? node->Get<TouchBox>() : nullptr;
    if (box == nullptr)
    {
        return;
    }
    const Rect sides = box->GetSides();
    Node& light = Node::Create("key focus", node);
    light.SetLayer(node->GetLayer());
    light.SetLocalPosition({sides.x + sides.width / 2, sides.y + sides.height / 2, 0});
    auto& picture = light.Add<Picture>();
    picture.SetTexture(Texture2D::White());
    picture.SetSize(static_cast<int>(sides.width), static_cast<int>(sides.height));
    picture.SetColor({1, 1, 1, 0.25f});
    const auto* const widget = node->Get<Widget>();
    // One above the control's own widget, so that the light is drawn over it; as a child of the
    // control it moves along with it.
    picture.SetDepth(widget != nullptr ? widget->GetDepth() + 1 : 1);
    mark = light;
}

} // namespace Engine
