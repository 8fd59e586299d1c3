#include "engine/widgets/TextList.h"
#include "engine/core/Describe.h"
#include "engine/widgets/Label.h"

namespace Engine
{

void TextList::AddText(std::string text)
{
    paragraphs.push_back(std::move(text));
    while (static_cast<int>(paragraphs.size()) > std::max(paragraphLimit, 1))
    {
        paragraphs.pop_front();
    }
    SetScroll(scroll > 0 ? scroll + 1 : 0); // whoever reads older lines keeps them before the eyes
}

void TextList::Clear()
{
    paragraphs.clear();
    SetScroll(0);
}

void TextList::SetScroll(int value)
{
    scroll = std::clamp(value, 0, std::max(static_cast<int>(paragraphs.size()) - 1, 0));
    isChanged = true;
}

/// Laying out the text is the costly part: many that come at once are laid out once.
void TextList::OnLateFrame()
{
    if (std::exchange(isChanged, false))
    {
        Show();
    }
}

void TextList::Show()
{
    Label* shown = label ? label.Get() : Get<Label>();
    if (shown == nullptr)
    {
        return;
    }
    // As many of the latest as there is room for.
    const int room = shown->GetHeight();
    shown->SetOverflow(Label::Overflow::ClampContent);
    std::string text;
    const auto add = [&](const std::string& longer)
    {
        shown->SetText(longer);
        const bool hasRoom = !shown->IsCutOff() && shown->GetTextSize().y <= static_cast<float>(room);
        const bool isAdded = hasRoom || text.empty();
        text = isAdded ? longer : text;
        return isAdded;
    };
    const size_t end = paragraphs.size() - static_cast<size_t>(scroll);
    size_t first = end;
    while (first > 0 && add(first == end ? paragraphs[first - 1] : paragraphs[first - 1] + "\n" + text))
    {
        --first;
    }
    // Nobody scrolls past the oldest: what is left of the room has those that follow.
    while (first == 0 && scroll > 0 &&
           add(text + "\n" + paragraphs[paragraphs.size() - static_cast<size_t>(scroll)]))
    {
        --scroll;
    }
    shown->SetText(text);
}

void TextList::OnScroll(float amount)
{
    SetScroll(scroll + static_cast<int>(std::lround(amount)));
}

void TextList::OnDrag(Vector2 delta)
{
    constexpr float pixelsPerParagraph = 24;
    dragged -= delta.y;
    const float steps = std::trunc(dragged / pixelsPerParagraph);
    dragged -= steps * pixelsPerParagraph;
    SetScroll(scroll + static_cast<int>(steps));
}

} // namespace Engine

DESCRIBE(Engine::TextList, Engine::Component)
{
    Field("label", &Self::label);
    Field("paragraphLimit", &Self::paragraphLimit);
    Property("scroll", &Self::GetScroll, &Self::SetScroll);
    Method("AddText", &Self::AddText);
    Method("Clear", &Self::Clear);
}
