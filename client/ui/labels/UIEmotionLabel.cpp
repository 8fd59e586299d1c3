/*
 * Replaces picture codes in a label's text with blanks and lays sprites over them.
 * ShowEmotionLabel takes the codes from the front; for each, Place measures the text up to that
 * code, makes room and positions the sprite, with AddLines adding empty lines above a high one.
 * lastScale and lastIndex tell the next picture what the line of the latest one already has.
 * LineUp corrects the heights at the end, and the ShowPicture methods reveal sprites that were
 * made hidden.
 */
#include "client/ui/labels/UIEmotionLabel.h"
#include "engine/core/Describe.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

using Engine::Label;
using Engine::Node;
using Engine::Vector3;

/// Where the letters of a text stand in the label.
class UIEmotionLabel::Layout
{
public:
    // Measures by setting the text in the label itself, so the final text must be set once the
    // measuring is done, as ShowEmotionLabel does.
    Layout(Label& label, const std::string& text)
    {
        label.SetText(text);
        places = label.GetCharacterPlaces();
        if (places.positions.empty())
        {
            // An empty text has no places; one at the origin keeps front() and the fallback of
            // Find valid.
            places = {{Vector3(0)}, {0}};
        }
    }

    Vector3 At(size_t index) const { return places.positions[Find(index)]; }
    bool AreOnOneLine(size_t a, size_t b) const { return At(a).y == At(b).y; }
    float GetLeft() const { return places.positions.front().x; }
    /// The first letter of that letter's line.
    size_t FindLine(size_t index) const
    {
        size_t entry = Find(index);
        while (entry > 0 && places.positions[entry - 1].y == places.positions[entry].y)
        {
            --entry;
        }
        return entry == 0 ? 0 : static_cast<size_t>(places.indices[entry]);
    }
    int CountLines() const
    {
        int lines = 1;
        for (size_t i = 1; i < places.positions.size(); ++i)
        {
            lines += places.positions[i].y != places.positions[i - 1].y;
        }
        return lines;
    }

private:
    /// The first entry for one that has none.
    size_t Find(size_t index) const
    {
        const auto found =
            std::lower_bound(places.indices.begin(), places.indices.end(), static_cast<int>(index));
        return found != places.indices.end() && *found == static_cast<int>(index)
                   ? static_cast<size_t>(found - places.indices.begin())
                   : 0;
    }

    Label::Places places;
};

Label& UIEmotionLabel::GetLabel() const
{
    auto* label = Get<Label>();
    if (label == nullptr)
    {
        throw std::runtime_error("UIEmotionLabel: there is no label on \"" + GetNode().GetName() + "\"");
    }
    return *label;
}

// Reads the codes from the label's present text and takes the complete ones out of it. A further
// call needs a text with codes set first, or it only removes the pictures.
std::string UIEmotionLabel::ShowEmotionLabel(bool show)
{
    for (const auto& data : m_spriteList)
    {
        if (data->go)
        {
            data->go->Destroy();
        }
    }
    m_spriteList.clear();
    lastScale = 1;
    lastIndex = 0;

    Label& label = GetLabel();
    std::string text = label.GetText();
    // Place has removed the former code, so a search from the front finds the next. In "Hi
    // %psmile$" start is 3 and end is 10, which gives the name "smile". A code without "$" stays
    // as text and ends the search.
    for (size_t start = text.find("%p"); start != std::string::npos; start = text.find("%p"))
    {
        const size_t end = text.find('$', start);
        if (end == std::string::npos)
        {
            break;
        }
        auto data = std::make_shared<EmotionData>();
        data->start_index = static_cast<int>(start);
        data->end_index = static_cast<int>(end) + 1;
        data->sprite_name = text.substr(start + 2, end - start - 2);
        m_spriteList.push_back(data);
        text = Place(text.substr(0, end + 1), *data) + text.substr(end + 1);
    }
    label.SetText(text);
    LineUp();
    for (const auto& data : m_spriteList)
    {
        data->go->SetActive(show);
    }
    return text;
}

std::string UIEmotionLabel::Place(std::string head, EmotionData& data)
{
    Label& label = GetLabel();
    Node& node = Node::Create("(clone)emotion_sprite", &label.GetNode());
    node.SetLayer(label.GetNode().GetLayer());
    const float scale = label.GetNode().GetLocalScale().x;
    node.SetLocalScale(Vector3(1 / scale));
    auto& sprite = node.Add<Engine::Sprite>();
    sprite.SetAtlas(atlas);
    sprite.SetSpriteName(data.sprite_name);
    sprite.SetPivot(Engine::Widget::Pivot::BottomLeft);
    sprite.SetDepth(label.GetDepth());
    sprite.MakeNativeSize();
    data.go = node;

    const auto fontSize = static_cast<float>(std::max(label.GetFontSize(), 1));
    // A blank is taken as a quarter of the font size: a sprite 50 wide at size 20 gets 10 blanks.
    // One 50 high at scale 1 covers 3 lines and so needs 2 above its own.
    const auto blanks = static_cast<size_t>(std::ceil(static_cast<float>(sprite.GetWidth()) / fontSize * 4));
    const int linesAbove =
        static_cast<int>(std::ceil(static_cast<float>(sprite.GetHeight()) / (fontSize * scale))) - 1;
    auto start = static_cast<size_t>(data.start_index);
    head.replace(start, std::string::npos, blanks, ' ');
    // The blanks run over the end of the line if the first of them and the place behind the last
    // differ in height. A line break before them then lets the picture begin a line.
    const bool isWrapped = !Layout(label, head).AreOnOneLine(start, start + blanks);
    if (isWrapped)
    {
        head.insert(start++, 1, '\n');
    }
    start += static_cast<size_t>(AddLines(head, start, std::max(linesAbove, 0), isWrapped));

    const Layout layout(label, head);
    // Taking off lastScale keeps the number the same for pictures on one line, even when a later
    // one adds more lines above it. LineUp relies on that.
    data.line_index = layout.CountLines() - lastScale;
    data.pos = layout.At(start);
    data.pos.x = isWrapped ? layout.GetLeft() : data.pos.x;
    data.pos.y -= fontSize / 2; // from the middle of its line to the lower edge
    node.SetLocalPosition(data.pos);
    return head;
}

// Lines that an earlier picture brought to the same line count as present. Example: the first
// picture, on the first line, needs 2 above. Present is 1, so 1 is missing; the ending makes it 2,
// lastScale becomes 3, and lastIndex moves by 2 along with the text.
int UIEmotionLabel::AddLines(std::string& head, size_t place, int linesAbove, bool isWrapped)
{
    const Layout layout(GetLabel(), head);
    const int present = layout.AreOnOneLine(place, lastIndex) ? lastScale : 0;
    int added = std::max(linesAbove - present, 0);
    lastScale = std::max(linesAbove, present);
    lastIndex = place;
    if (added > 0)
    {
        const int ending = isWrapped ? 0 : 1; // of the line before
        added += ending;
        lastScale += ending;
        lastIndex += static_cast<size_t>(added);
        head.insert(layout.FindLine(place), static_cast<size_t>(added), '\n');
    }
    return added;
}

// Lines added for a later picture push its whole line down, though the earlier sprites on it are
// already placed. Going from last to first carries the last one's height to all of them.
void UIEmotionLabel::LineUp()
{
    for (size_t i = m_spriteList.size(); i-- > 1;)
    {
        const EmotionData& later = *m_spriteList[i];
        EmotionData& earlier = *m_spriteList[i - 1];
        if (later.line_index == earlier.line_index)
        {
            earlier.pos.y = later.pos.y;
            earlier.go->SetLocalPosition(earlier.pos);
        }
    }
}

void UIEmotionLabel::ShowPictureAll()
{
    for (const auto& data : m_spriteList)
    {
        if (data->go)
        {
            data->go->SetActive(true);
        }
    }
}

// `index` is the start_index of a picture, not its rank in the list: 3 for the one in "Hi
// %psmile$".
void UIEmotionLabel::ShowPictureAtIndex(int index)
{
    for (const auto& data : m_spriteList)
    {
        if (data->start_index == index && data->go)
        {
            data->go->SetActive(true);
        }
    }
}

} // namespace Client

DESCRIBE(Client::EmotionData)
{
    Field("start_index", &Self::start_index);
    Field("end_index", &Self::end_index);
    Field("sprite_name", &Self::sprite_name);
    Field("sprite_width", &Self::sprite_width);
    Field("line_index", &Self::line_index);
    Field("pos", &Self::pos);
    Field("go", &Self::go);
}

DESCRIBE(Client::UIEmotionLabel, Engine::Component)
{
    Field("atlas", &Self::atlas);
    Property(
        "m_spriteList", +[](Self& label) { return label.m_spriteList; });
    Method("ShowEmotionLabel", &Self::ShowEmotionLabel);
    Method("ShowPictureAll", &Self::ShowPictureAll);
    Method("ShowPictureAtIndex", &Self::ShowPictureAtIndex);
}
