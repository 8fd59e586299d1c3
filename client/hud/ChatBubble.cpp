#include "client/hud/ChatBubble.h"
#include "client/base/Services.h"
#include "engine/scene/Node.h"
#include "engine/widgets/InterfaceRoot.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

void ChatBubble::SetText(const std::string& text) const
{
    label->SetOverflow(Engine::Label::Overflow::ResizeFreely);
    label->SetText(text);
    if (label->GetWidth() > MaxTextWidth)
    {
        label->SetOverflow(Engine::Label::Overflow::ResizeHeight);
        label->SetWidth(MaxTextWidth);
    }
    background->SetSize(label->GetWidth() + 68, label->GetHeight() + 53);
}

void ChatBubble::Show(bool isShown) const
{
    if (background != nullptr)
    {
        background->SetAlpha(isShown ? 1.0f : 0.0f);
    }
}

void ChatBubble::KeepInScreen() const
{
    const auto& top = Services::uiCamera;
    if (!top || !Services::uiRoot)
    {
        return;
    }
    const Engine::Vector2 half = Services::uiRoot->GetSize() * 0.5f;
    const auto bounds = Engine::Widget::MeasureBounds(*node, *node);
    Engine::Vector3 place = top->ToLocal(node->GetPosition());
    place.x =
        std::clamp(place.x, std::min(-half.x - bounds.min.x, half.x - bounds.max.x), half.x - bounds.max.x);
    place.y =
        std::clamp(place.y, std::min(-half.y - bounds.min.y, half.y - bounds.max.y), half.y - bounds.max.y);
    node->SetPosition(top->ToWorld({place.x, place.y, 0}));
}

bool ChatBubble::IsLeft(float x, bool isInUse, bool wasLeft)
{
    constexpr float Margin = 100;
    return !isInUse ? x > 0 : wasLeft ? x >= -Margin : x > Margin;
}

} // namespace Client
