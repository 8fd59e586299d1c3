#include "engine/widgets/KeyFocus.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Texture2D.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/DragScrollView.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/Picture.h"
#include "engine/widgets/TextInput.h"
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

std::optional<Vector2> FindPlace(const Node& node)
{
    const auto* const box = node.Get<TouchBox>();
    if (box == nullptr || !box->IsOn())
    {
        return std::nullopt;
    }
    const Rect sides = box->GetSides();
    const Vector2 place =
        InterfaceCamera::ToScreen(node, {sides.x + sides.width / 2, sides.y + sides.height / 2});
    return InterfaceCamera::FindTopmost(place) == &node ? std::optional(place) : std::nullopt;
}

} // namespace

bool KeyFocus::IsButton(const Node& node)
{
    return !Has<TextInput>(node) && (Has<ButtonColor>(node) || Has<Toggle>(node)) && FindPlace(node);
}

bool KeyFocus::IsCovered(const Node& node)
{
    return Has<TouchBox>(node) && !FindPlace(node);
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

Node* KeyFocus::FindNext(const Node* from, bool isBackwards)
{
    // Those of a row stand at about the same height.
    const float row = static_cast<float>(Display::GetHeight()) / 24;
    std::vector<std::tuple<int, float, Node*>> controls;
    for (const TouchBox* box : TouchBox::GetAll())
    {
        Node& node = box->GetNode();
        const auto place = Has<TextInput>(node) || Has<ButtonColor>(node) || Has<Toggle>(node)
                               ? FindPlace(node)
                               : std::nullopt;
        if (place)
        {
            controls.emplace_back(-static_cast<int>(place->y / row), place->x, &node);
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
    auto next =
        std::ranges::find(controls, from, [](const auto& control) { return std::get<Node*>(control); });
    next = next == controls.end() || std::next(next) == controls.end() ? controls.begin() : std::next(next);
    return std::get<Node*>(*next);
}

ScrollView* KeyFocus::FindList(const Node* selected)
{
    const ScrollView* own = nullptr;
    if (selected != nullptr)
    {
        const auto* const listener = selected->Get<EventListener>();
        if (Has<TextInput>(*selected) || (listener != nullptr && !listener->onKey.IsEmpty()))
        {
            return nullptr;
        }
        const auto* const part = selected->Get<DragScrollView>();
        own = part != nullptr ? part->GetView() : nullptr;
    }
    ScrollView* first = nullptr;
    for (const TouchBox* box : TouchBox::GetAll())
    {
        const Node& node = box->GetNode();
        ScrollView* const view =
            Has<DragScrollView>(node) && FindPlace(node) ? node.Get<DragScrollView>()->GetView() : nullptr;
        if (view != nullptr && view == own)
        {
            return view;
        }
        first = first != nullptr ? first : view;
    }
    return first;
}

void KeyFocus::Mark(Node* node)
{
    static Ref<Node> mark;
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
    picture.SetDepth(widget != nullptr ? widget->GetDepth() + 1 : 1);
    mark = light;
}

} // namespace Engine
