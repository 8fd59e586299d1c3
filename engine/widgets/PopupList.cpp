/*
 * Builds a list of texts under a widget when its node is clicked, and destroys it once a line is
 * chosen, the selection moves elsewhere, the node is clicked again or the component is disabled.
 * Open makes the nodes; a click on a line comes back through Choose, which hands the name of the
 * line's node to SetValue. `list` is the sole record of whether the list is open.
 */
#include "engine/widgets/PopupList.h"
#include "engine/core/Describe.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Panel.h"
#include "engine/widgets/Sprite.h"
#include "engine/widgets/TouchBox.h"

namespace Engine
{

void PopupList::SetValue(std::string newValue)
{
    // Choosing the line that is already chosen ends here: the list closes, but nobody hears of a
    // change.
    if (newValue == value)
    {
        return;
    }
    value = std::move(newValue);
    if (label)
    {
        label->SetText(value);
    }
    if (IsOn()) // content that is being read changes nothing
    {
        onChange.Run("choice changed");
    }
}

void PopupList::OnCreated()
{
    // An empty value leaves the label with the text it already has.
    if (label && !value.empty())
    {
        label->SetText(value);
    }
}

void PopupList::OnDisabled()
{
    Close();
}

bool PopupList::IsOpen() const
{
    return static_cast<bool>(list);
}

void PopupList::Close()
{
    if (list)
    {
        // Nothing clears `list` here: IsOpen counts on the reference coming up empty once the node
        // is gone.
        list->Destroy();
    }
}

void PopupList::OnClick()
{
    if (IsOpen())
    {
        Close();
    }
    else
    {
        Open();
    }
}

void PopupList::OnSelect(bool isSelected)
{
    if (isSelected || !list)
    {
        return;
    }
    const Node* selected = InterfaceCamera::GetSelected();
    // Touching a line moves the selection into the list. Closing now would destroy that line
    // before its click reaches Choose.
    if (selected != nullptr && selected->IsInside(*list))
    {
        InterfaceCamera::Select(&GetNode()); // or it wouldn't hear when the next touch goes elsewhere
        return;
    }
    Close();
}

void PopupList::Open()
{
    const auto* own = Get<Widget>();
    // Without a widget, a rectangle of 200 by 40 around the node's origin stands in for it.
    const Rect sides = own != nullptr ? own->GetSides() : Rect{-100, -20, 200, 40};
    const int lineHeight = fontSize * 3 / 2;
    const int width = static_cast<int>(sides.width);
    // With a font size of 28 a line is 42 high, so three items make 3 * 42 + 24 = 150, which
    // leaves 12 units above the first line and below the last.
    const int height = lineHeight * static_cast<int>(items.size()) + 24;
    Node& node = Node::Create("list", &GetNode(), false);
    node.SetLocalPosition({sides.x + sides.width / 2, sides.y - 6, 0});
    node.Add<Panel>().SetDepth(Panel::GetNextDepth());
    const auto add = [&](Node& parent, const std::string& name, const std::string& picture, int w,
                         int h) -> Sprite&
    {
        Node& part = Node::Create(name, &parent);
        auto& sprite = part.Add<Sprite>();
        sprite.SetAtlas(atlas);
        sprite.SetSpriteName(picture);
        sprite.SetType(Sprite::Type::Sliced);
        sprite.SetSize(w, h);
        return sprite;
    };
    Sprite& plate = add(node, "background", background, width, height);
    plate.SetPivot(Widget::Pivot::Top);
    plate.GetNode().Add<TouchBox>();
    for (size_t i = 0; i < items.size(); ++i)
    {
        // The node is named after the item because Choose reads the text back from that name.
        Sprite& line = add(node, items[i], highlight, width - 24, lineHeight);
        // Places count down from the plate's top edge: with lines of 42 the first middle lies at
        // -33, the second at -75.
        line.GetNode().SetLocalPosition(
            {0, -12 - (static_cast<float>(i) + 0.5f) * static_cast<float>(lineHeight), 0});
        line.SetDepth(1);
        line.SetColor(highlightColor);
        // Items are compared by text, so equal ones light up together.
        line.SetAlpha(items[i] == value ? 1 : 0.01f);
        line.GetNode().Add<TouchBox>();
        EventListener::Get(line.GetNode()).onClick.Set<&PopupList::Choose>(*this);
        Node& text = Node::Create("text", &node);
        text.SetLocalPosition(line.GetNode().GetLocalPosition());
        auto& words = text.Add<Label>();
        words.SetFontSize(fontSize);
        words.SetDepth(2);
        words.SetText(items[i]);
    }
    node.SetLayerOfAll(GetNode().GetLayer());
    // Switched on last, when the parts are complete and on the layer of this node.
    node.SetActive(true);
    list = node;
}

void PopupList::Choose(Node& line)
{
    // The name has to be read before Close, which destroys the line. Listeners of onChange
    // therefore run while the list is still open.
    SetValue(line.GetName());
    Close();
}

} // namespace Engine

DESCRIBE(Engine::PopupList, Engine::Component)
{
    Field("items", &Self::items);
    Field("label", &Self::label);
    Field("atlas", &Self::atlas);
    Field("background", &Self::background);
    Field("highlight", &Self::highlight);
    Field("highlightColor", &Self::highlightColor);
    Field("fontSize", &Self::fontSize);
    Stored("value", &Self::GetValue, &Self::SetValue);
    Field("onChange", &Self::onChange);
    Method(
        "SetOnChange", +[](Self& self, Engine::Delegate<void()> call) { self.onChange.Set(call); });
    Method("Close", &Self::Close);
}
