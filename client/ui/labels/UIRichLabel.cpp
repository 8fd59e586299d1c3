/*
 * Cuts a tagged text into pieces of one look and shows each in a label of its own. Excute runs
 * AnalyzeText, which fills _datas, and then Print, which gives piece i the node's child i,
 * measures the labels and has PlaceRow or PlaceColumn place them. _datas and _labels go by the
 * same index there. A changed property ends in Excute, so changing several lays the text out
 * several times.
 */
#include "client/ui/labels/UIRichLabel.h"
#include "engine/core/Numbers.h"

namespace Client
{

using Engine::Label;
using Engine::Node;
using Engine::Vector3;

namespace
{

/// The value of the tag that begins the text. Nothing: it is no tag. An empty value stands for one that is
/// missing.
std::optional<std::string_view> ReadValue(std::string_view tag)
{
    // Both are sought in all of the remaining text, so an "=" behind the "]" also means no tag. In
    // "[size=40]8" they are found at 8 and 5, which leaves "40".
    const size_t end = tag.find(']');
    const size_t equals = tag.find('=');
    if (end == std::string_view::npos || (equals != std::string_view::npos && equals + 1 >= end))
    {
        return std::nullopt;
    }
    return equals == std::string_view::npos ? "" : tag.substr(equals + 1, end - equals - 1);
}

} // namespace

void UIRichLabel::SetText(std::string value)
{
    _text = std::move(value);
    Excute();
}

void UIRichLabel::Excute()
{
    AnalyzeText();
    Print();
}

// `open` holds the names of the tags still open, and `current` the look that results.
// "[size=40]8[-] of" gives "8" at size 40 and " of" at the default size.
void UIRichLabel::AnalyzeText()
{
    const RichLabelData standard{_localFont.empty() ? nullptr : _localFont.front(), "", _fontSize, 0};
    RichLabelData current = standard;
    std::vector<std::string_view> open;
    bool isConsumed = false; // the tag that the next "]" ends
    size_t begin = 0;        // of what is still to be shown
    _datas.clear();
    // Ends the piece that runs from `begin`. Empty ones are dropped, as between two tags side by
    // side.
    const auto emit = [&](size_t end)
    {
        if (end > begin)
        {
            _datas.push_back(current);
            _datas.back().Text = _text.substr(begin, end - begin);
        }
        begin = end;
    };

    for (size_t i = 0; i < _text.size(); ++i)
    {
        // The text goes on behind a tag that was understood. One that was not stays visible, since
        // `begin` still stands at its "[".
        if (_text[i] == ']' && std::exchange(isConsumed, false))
        {
            begin = i + 1;
        }
        if (_text[i] != '[')
        {
            continue;
        }
        const std::string_view tag = std::string_view(_text).substr(i);
        const auto names = {"font", "size", "offsetY", "-]"};
        const auto found = std::find_if(names.begin(), names.end(),
                                        [&](const char* name) { return tag.substr(1).starts_with(name); });
        // Only the beginning of the name was compared. Other brackets, such as "[b]", stay in the
        // text.
        if (found == names.end())
        {
            continue;
        }
        emit(i);
        std::string_view name = *found;
        if (name == "-]")
        {
            // A "[-]" with nothing open is swallowed as well. Otherwise it brings back the label's
            // default, not the value of an outer tag of the same kind: in
            // "[size=40]a[size=20]b[-]c" the "c" has the default size.
            isConsumed = true;
            if (!open.empty())
            {
                name = open.back();
                open.pop_back();
                current.UIFont = name == "font" ? standard.UIFont : current.UIFont;
                current.FontSize = name == "size" ? standard.FontSize : current.FontSize;
                current.OffsetY = name == "offsetY" ? 0 : current.OffsetY;
            }
            continue;
        }
        const auto value = ReadValue(tag);
        if (!value)
        {
            continue;
        }
        if (name == "font")
        {
            const auto number = Engine::ParseInt(*value);
            if (!number)
            {
                continue;
            }
            // With a number beyond the list the tag is shown as text and the font stays, yet it is
            // counted as open below, so that its "[-]" finds a partner.
            isConsumed = *number >= 1 && *number <= static_cast<int>(_localFont.size());
            if (isConsumed)
            {
                current.UIFont = _localFont[static_cast<size_t>(*number) - 1];
            }
        }
        else if (name == "size")
        {
            const auto size = Engine::ParseInt(*value);
            isConsumed = size.has_value();
            current.FontSize = size.value_or(0);
        }
        else
        {
            const auto offset = Engine::ParseFloat(*value);
            isConsumed = offset.has_value();
            current.OffsetY = offset.value_or(0);
        }
        open.push_back(name);
    }
    emit(_text.size());
    // A text of nothing but tags is shown as it stands, tags included.
    if (_datas.empty() && !_text.empty())
    {
        _datas.push_back({current.UIFont, _text, current.FontSize, 0});
    }
}

// The node's children belong to this class: they are reused by index, and those beyond the last
// piece are destroyed, whatever they are.
void UIRichLabel::Print()
{
    Node& node = GetNode();
    _labels.clear();
    for (size_t i = 0; i < _datas.size(); ++i)
    {
        Node* child = node.GetChild(i);
        if (child == nullptr)
        {
            child = &Node::Create(Engine::ToText(static_cast<int>(i)), &node);
            child->SetLayer(node.GetLayer());
        }
        child->SetLocalPosition(Vector3(0));
        child->SetLocalScale(Vector3(1));
        auto* found = child->Get<Label>();
        Label& label = found != nullptr ? *found : child->Add<Label>();
        SetLabelProperty(label);
        label.SetFont(_datas[i].UIFont);
        label.SetFontSize(_datas[i].FontSize);
        label.SetText(_datas[i].Text);
        child->SetActive(true);
        _labels.emplace_back(label);
    }
    // Destroy must take the child out of the node at once, or this loop would not end.
    while (Node* surplus = node.GetChild(_datas.size()))
    {
        surplus->Destroy();
    }
    _width = 0;
    for (const auto& label : _labels)
    {
        _width += static_cast<float>(label->GetWidth());
    }
    if (_isSortY)
    {
        PlaceColumn();
    }
    else
    {
        PlaceRow();
    }
}

void UIRichLabel::SetLabelProperty(Label& label) const
{
    // The placing reads the labels' widths and heights, so these must follow the text.
    label.SetOverflow(Label::Overflow::ResizeFreely);
    label.SetFontStyle(_localFontStyle);
    label.SetGradient(_applyGradient);
    label.SetGradientTop(_gradientTop);
    label.SetGradientBottom(_gradientBottom);
    label.SetSpacingX(_spacingX);
    label.SetSpacingY(_spacingY);
    label.SetEffect(_fontEffect);
    label.SetEffectDistance({_floatSpacingX, _floatSpacingY});
    label.SetEffectColor(_effectColor);
    label.SetColor(_colorTint);
    label.SetDepth(_sortInLayer);
}

void UIRichLabel::PlaceRow()
{
    // Automatic counts as Center here. Widths of 40 and 60 without extra space give a shift of -50
    // and put the middles at -30 and 20.
    const float shift = _localAlignment == LMAlignMent::Left    ? 0
                        : _localAlignment == LMAlignMent::Right ? -_width
                                                                : -_width / 2;
    float before = 0;
    for (size_t i = 0; i < _labels.size(); ++i)
    {
        const Label& label = *_labels[i];
        // The first label sets the measure: beside its height of 40, a label of 20 has a room of
        // 10, by which Top raises it and Bottom or Automatic lowers it.
        const float room = static_cast<float>(_labels.front()->GetHeight() - label.GetHeight()) / 2;
        const float lift = _localVAlignment == LMVAlignMent::Center ? 0
                           : _localVAlignment == LMVAlignMent::Top  ? room
                                                                    : -room;
        const auto half = static_cast<float>(label.GetWidth() / 2);
        label.GetNode().SetLocalPosition(
            {before + half + static_cast<float>(i) * _labelSpace + shift, _datas[i].OffsetY + lift, 0});
        before += static_cast<float>(label.GetWidth());
    }
}

// Goes down from the node's own place; the two alignments play no part. Heights of 40 and 20 with
// a space of 5 give -20 and -10 - 40 - 5 = -55.
void UIRichLabel::PlaceColumn()
{
    float before = 0;
    for (size_t i = 0; i < _labels.size(); ++i)
    {
        const auto height = static_cast<float>(_labels[i]->GetHeight());
        _labels[i]->GetNode().SetLocalPosition(
            {0, _datas[i].OffsetY - height / 2 - before - static_cast<float>(i) * _labelSpace, 0});
        before += height;
    }
}

} // namespace Client

DESCRIBE_ENUM(Client::LMAlignMent, Automatic, Left, Center, Right)
DESCRIBE_ENUM(Client::LMVAlignMent, Automatic, Top, Center, Bottom)

DESCRIBE(Client::UIRichLabel, Engine::Component)
{
    Property("text", &Self::GetText, &Self::SetText);
    Property("width", &Self::GetWidth);
    Method("Excute", &Self::Excute);
    // Content sets the field, which lays nothing out; scripts set the property, which does.
    Field("_text", &Self::_text);
// Set compares by ==, so the type of a member added here needs that operator. An equal value lays
// nothing out, whereas "text" does so each time.
#define RICH_LABEL_FIELD(PROPERTY, FIELD)                                                                    \
    Field(#FIELD, &Self::FIELD);                                                                             \
    Property(PROPERTY, &Self::Get<&Self::FIELD>, &Self::Set<&Self::FIELD, decltype(Self::FIELD)>)
    RICH_LABEL_FIELD("localFont", _localFont);
    RICH_LABEL_FIELD("fontSize", _fontSize);
    RICH_LABEL_FIELD("localFontStyle", _localFontStyle);
    RICH_LABEL_FIELD("applyGradient", _applyGradient);
    RICH_LABEL_FIELD("gradientTop", _gradientTop);
    RICH_LABEL_FIELD("gradientBottom", _gradientBottom);
    RICH_LABEL_FIELD("spacingX", _spacingX);
    RICH_LABEL_FIELD("spacingY", _spacingY);
    RICH_LABEL_FIELD("horizontal", _localAlignment);
    RICH_LABEL_FIELD("vertical", _localVAlignment);
    RICH_LABEL_FIELD("fontEffect", _fontEffect);
    RICH_LABEL_FIELD("effectColor", _effectColor);
    RICH_LABEL_FIELD("floatSpacingX", _floatSpacingX);
    RICH_LABEL_FIELD("floatSpacingY", _floatSpacingY);
    RICH_LABEL_FIELD("labelSpace", _labelSpace);
    RICH_LABEL_FIELD("color", _colorTint);
    RICH_LABEL_FIELD("sortInLayer", _sortInLayer);
    RICH_LABEL_FIELD("isSortY", _isSortY);
#undef RICH_LABEL_FIELD
}
