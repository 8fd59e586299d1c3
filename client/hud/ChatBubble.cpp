/*
 * Fits a bubble to its text and moves it to where it can be read. KeepInScreen measures the node
 * as it stands, so SetText comes first. FindRoom then shifts the place away from the bounds that
 * FindWords collects, in the local units of the interface's camera, and limits it to the screen.
 */
#include "client/hud/ChatBubble.h"
#include "client/base/Services.h"
#include "client/hud/BattleMainUI.h"
#include "engine/scene/Node.h"
#include "engine/widgets/InterfaceRoot.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

namespace
{

/// What the battle's panel has to say while somebody speaks.
std::vector<Engine::Widget::Bounds> FindWords()
{
    std::vector<Engine::Widget::Bounds> found;
    const BattleMainUI* const panel = BattleMainUI::current.Get();
    if (panel == nullptr)
    {
        return found;
    }
    const Engine::Node* const goals =
        panel->StarRuleContainer ? &panel->StarRuleContainer->GetNode() : nullptr;
    for (const Engine::Node* const words : std::initializer_list<const Engine::Node*>{
             goals, panel->StratagemProgressContainer.Get(), panel->BattleInfoContainer.Get(),
             panel->BossInfoContainer.Get()})
    {
        const auto* const widget = words != nullptr ? words->GetInChildren<Engine::Widget>() : nullptr;
        // Containers that are missing, switched off or fully transparent take up no room.
        if (widget != nullptr && widget->IsOn() && widget->GetFinalAlpha() > 0)
        {
            found.push_back(Engine::Widget::MeasureBounds(*Services::uiCamera, *words));
        }
    }
    return found;
}

} // namespace

void ChatBubble::SetText(const std::string& text) const
{
    // The label may still be wrapped from an earlier text, so it is freed to measure the natural
    // width. A text 400 wide is then held to 325 and wrapped, and the frame becomes 393 wide.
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
    if (top && Services::uiRoot)
    {
        const Engine::Vector2 place =
            FindRoom(Engine::Widget::MeasureBounds(*node, *node), top->ToLocal(node->GetPosition()));
        node->SetPosition(top->ToWorld({place, 0}));
    }
}

Engine::Vector2 ChatBubble::FindRoom(const Engine::Widget::Bounds& bubble, Engine::Vector2 place)
{
    for (const Engine::Widget::Bounds& read : FindWords())
    {
        const Engine::Vector2 least = place + bubble.min;
        const Engine::Vector2 most = place + bubble.max;
        const bool isCovered =
            least.x < read.max.x && most.x > read.min.x && least.y < read.max.y && most.y > read.min.y;
        // With read.max.x at -300 and least.x at -350, the bubble moves 50 to the right. In the
        // other case its top comes down to the lower edge of the words.
        if (isCovered && read.max.x < 0) // at the left: below would be the speaker's face
        {
            place.x += read.max.x - least.x;
        }
        else if (isCovered)
        {
            place.y -= most.y - read.min.y;
        }
    }
    const Engine::Vector2 half = Services::uiRoot->GetSize() * 0.5f;
    const Engine::Vector2 most = half - bubble.max;
    // The inner min keeps the lower limit from passing the upper one, as clamp demands, when a
    // bubble is larger than the screen.
    return glm::clamp(place, glm::min(-half - bubble.min, most), most);
}

bool ChatBubble::IsLeft(float x, bool isInUse, bool wasLeft)
{
    constexpr float Margin = 100;
    // At x = 50 a bubble in use keeps whichever side it had, while a new one goes left.
    return !isInUse ? x > 0 : wasLeft ? x >= -Margin : x > Margin;
}

} // namespace Client
