/*
 * Turns a label with a line under it into a tappable link at the left edge of its widget. Creation
 * connects taps on the label's node, and SetLabel later supplies the handler, the text and the
 * places that follow from the text's width.
 */
#include "client/ui/labels/TextButton.h"
#include "engine/core/Describe.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"

namespace TavGameUI
{

namespace
{

constexpr float Overhang = 3; // of the line, at either end of the text

void MoveTo(Engine::Node& node, float x)
{
    const Engine::Vector3 place = node.GetLocalPosition();
    node.SetLocalPosition({x, place.y, place.z});
}

} // namespace

void TextButton::OnCreated()
{
    if (Buttonlabel)
    {
        Engine::EventListener::Get(Buttonlabel->GetNode()).onClick.Set<&TextButton::OnLabelClicked>(*this);
    }
}

void TextButton::OnLabelClicked(Engine::Node&)
{
    const ClickHandler handler = clickHandler; // it may set another
    handler();
}

void TextButton::SetLabel(std::string text, ClickHandler callBack)
{
    clickHandler = std::move(callBack);
    Buttonlabel->SetText(std::move(text));
    const auto left = -static_cast<float>(Get<Engine::Widget>()->GetWidth()) / 2;
    // Read after SetText, since the width must be that of the new text. In a widget 200 wide, a
    // text 60 wide has its middle at -100 + 30 = -70; the line is 66 long and runs from -103 to
    // -37.
    const auto width = static_cast<float>(Buttonlabel->GetWidth());
    MoveTo(Buttonlabel->GetNode(), left + width / 2);
    if (UnderLine)
    {
        const float length = width + 2 * Overhang;
        UnderLine->SetWidth(static_cast<int>(length));
        MoveTo(UnderLine->GetNode(), left + length / 2 - Overhang);
    }
}

} // namespace TavGameUI

DESCRIBE(TavGameUI::TextButton, Engine::Component)
{
    Field("Buttonlabel", &Self::Buttonlabel);
    Field("UnderLine", &Self::UnderLine);
    Method("SetLabel", &Self::SetLabel);
}
