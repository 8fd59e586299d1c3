/*
 * Lets the player edit one line of text and shows it in a label. Typed, pasted and composed text
 * goes through OnText, which filters and shortens it; Change then stores the new value, redraws
 * and tells the listeners. The cursor, the mark and firstShown are byte offsets that have to stand
 * where a letter begins, so code that moves them steps by whole letters. Show redraws everything
 * from this state: ShowText picks the part that fits, and ShowCaret and ShowSelection place their
 * nodes by the letters then in the label.
 */
#include "engine/widgets/TextInput.h"
#include "engine/core/Describe.h"
#include "engine/graphics/Texture2D.h"
#include "engine/input/Clipboard.h"
#include "engine/input/Input.h"
#include "engine/scene/Time.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Letters.h"
#include "engine/widgets/Picture.h"

namespace Engine
{

namespace
{

size_t CountLetters(std::string_view text)
{
    size_t count = 0;
    for (size_t place = 0; place < text.size(); ++count)
    {
        NextLetter(text, place);
    }
    return count;
}

/// Breaks and tabs between words are a space on a single line.
std::string ToLine(std::string_view text)
{
    // A run of breaks becomes one space, and none at either end or beside a space that is there:
    // "a\r\n\tb" and "a \n b" both give "a b". Other control characters are dropped. The cast
    // keeps the bytes of letters beyond ASCII, which are negative where char is signed.
    std::string line;
    bool isBroken = false;
    for (const char letter : text)
    {
        if (letter >= '\t' && letter <= '\r')
        {
            isBroken = true;
        }
        else if (static_cast<unsigned char>(letter) >= ' ' && !(isBroken && letter == ' '))
        {
            if (std::exchange(isBroken, false) && !line.empty() && line.back() != ' ')
            {
                line += ' ';
            }
            line += letter;
        }
    }
    return line;
}

} // namespace

Label* TextInput::GetLabel() const
{
    return label ? label.Get() : Get<Label>();
}

void TextInput::OnCreated()
{
    if (Label* shown = GetLabel())
    {
        // Read before the first Show, which may put the hint's colour on the label.
        textColor = shown->GetColor();
        // A label that takes its text's size has none of its own: the field's is the limit then.
        const Widget* field = Get<Widget>();
        // Has to be read before the overflow changes below, since from then on the label's width
        // follows its text.
        room = shown->GetOverflow() == Label::Overflow::ResizeFreely && field != nullptr && field != shown
                   ? field->GetWidth()
                   : shown->GetWidth();
        shown->SetMarkup(false); // the player's text is shown as it is written
        shown->SetMaxLines(1);
        shown->SetOverflow(Label::Overflow::ResizeFreely);
    }
    isReady = true;
}

void TextInput::OnStarted()
{
    // A value that is already there wins over the saved one. It is set without Change, so loading
    // doesn't run onChange.
    if (!savedAs.empty() && load && value.empty())
    {
        value = load(savedAs);
        cursor = mark = value.size();
    }
    Show();
}

void TextInput::OnDisabled()
{
    if (isSelected)
    {
        SetSelected(false);
        OnSelect(false); // which no longer reaches a component that is off
    }
}

void TextInput::OnApplicationFocus(bool isFocused)
{
    // The field stays selected; only the unfinished composition is put into the value.
    if (!isFocused)
    {
        EndComposition();
    }
}

void TextInput::SetValue(std::string newValue)
{
    const size_t end = newValue.size();
    Change(std::move(newValue), end);
}

void TextInput::Change(std::string newValue, size_t newCursor)
{
    // The cursor moves even if the text is the same, which is why that case still redraws.
    // newCursor is an offset into newValue, not into the old value.
    cursor = mark = newCursor;
    if (newValue == value)
    {
        Show();
        return;
    }
    value = std::move(newValue);
    Show();
    if (!IsOn())
    {
        return; // content that is being read changes nothing
    }
    onChange.Run("text changed");
}

void TextInput::SaveValue() const
{
    if (!savedAs.empty() && save)
    {
        save(savedAs, value);
    }
}

void TextInput::SetSelected(bool selected)
{
    // Deselecting does nothing unless this node holds the selection, so one field can't take it
    // away from another.
    if (selected || InterfaceCamera::GetSelected() == &GetNode())
    {
        InterfaceCamera::Select(selected ? &GetNode() : nullptr);
    }
}

void TextInput::OnSelect(bool selected)
{
    // Comes first, while the cursor is still where the composition is shown.
    EndComposition();
    const auto* const pointer = InterfaceCamera::GetCurrent();
    if (selected && pointer != nullptr && pointer->pressed == &GetNode())
    {
        PointCursor(); // before a long line moves
    }
    isSelected = selected;
    blink = 0;
    // PointCursor moves only the cursor; without this, the text between the old mark and the click
    // would be selected.
    mark = cursor;
    Input::WantText(selected);
    if (!selected)
    {
        SaveValue();
    }
    Show();
}

/// What an input method was putting together stays as it stands.
void TextInput::EndComposition()
{
    if (!composition.empty())
    {
        // The text is moved out first because OnText clears the member before it reads its
        // argument. Going through OnText also applies validate and the limit.
        OnText(std::exchange(composition, {}));
        Input::WantText(false); // or it would come again
        Input::WantText(isSelected);
    }
}

std::string TextInput::GetWritten() const
{
    return std::string(value).insert(cursor, composition);
}

void TextInput::OnComposition(const std::string& text)
{
    composition = text;
    Show();
}

void TextInput::OnText(const std::string& text)
{
    composition.clear();
    // validate sees the text as it came, breaks included; what it returns is made a single line
    // afterwards.
    std::string added = ToLine(validate ? validate(text) : text);
    if (characterLimit > 0)
    {
        // Selected letters don't count, since the new text replaces them: with a limit of 10 and 9
        // letters, 2 of them selected, 3 more may come. The min keeps the subtraction from
        // wrapping when SetValue has stored more than the limit.
        const size_t present = CountLetters(value) - CountLetters(GetSelection());
        const size_t allowed =
            static_cast<size_t>(characterLimit) - std::min<size_t>(present, characterLimit);
        size_t end = 0;
        // Steps by letters, so the cut doesn't split one that takes several bytes.
        for (size_t i = 0; i < allowed && end < added.size(); ++i)
        {
            NextLetter(added, end);
        }
        added.resize(end);
    }
    if (!added.empty())
    {
        const size_t from = std::min(cursor, mark);
        Change(value.substr(0, from) + added + value.substr(std::max(cursor, mark)), from + added.size());
    }
    else
    {
        Show(); // without what was being composed
    }
}

size_t TextInput::StepBack(size_t place) const
{
    // Bytes of the form 10xxxxxx continue a UTF-8 letter, so it goes on to the byte that begins
    // it. From 2 in "é" (C3 A9) it passes A9 and stops at 0.
    while (place > 0 && (static_cast<unsigned char>(value[--place]) & 0xc0) == 0x80)
    {
    }
    return place;
}

std::string TextInput::GetSelection() const
{
    return value.substr(std::min(cursor, mark), std::max(cursor, mark) - std::min(cursor, mark));
}

void TextInput::EraseSelection()
{
    const size_t from = std::min(cursor, mark);
    // With nothing selected the value comes out the same, and Change only redraws.
    Change(value.substr(0, from) + value.substr(std::max(cursor, mark)), from);
}

void TextInput::OnDoubleClick()
{
    mark = 0;
    cursor = value.size();
    Show();
}

void TextInput::OnPress(bool isPressed)
{
    if (isPressed)
    {
        PointCursor();
        // Starts a new selection here; a drag then moves the cursor and leaves the mark.
        mark = cursor;
        Show();
    }
}

void TextInput::OnDrag(Vector2)
{
    InterfaceCamera::CancelClick(); // or soon after another one it would select all
    PointCursor();
    Show();
}

/// Before the letter that begins nearest to the pointer.
void TextInput::PointCursor()
{
    const Label* const shown = GetLabel();
    if (shown == nullptr)
    {
        return;
    }
    // Needs a current pointer, which OnSelect makes sure of before it calls.
    const Vector2 pointer = InterfaceCamera::GetCurrent()->position;
    const float x = InterfaceCamera::ToLocal(shown->GetNode(), pointer).x - shown->GetSides().x;
    const auto places = shown->GetCharacterPlaces().positions;
    // Letters hidden on the left count too. The count and the places are taken before
    // EndComposition, which redraws the label and may scroll it.
    size_t letters = CountLetters(GetWritten().substr(0, firstShown));
    // Goes past a letter once the pointer is beyond its middle. With places 0, 10 and 20 and x =
    // 12, it passes 5 but not 15, so the cursor comes before the second letter.
    for (size_t i = 1; i < places.size() && (places[i - 1].x + places[i].x) / 2 < x; ++i)
    {
        ++letters;
    }
    EndComposition();
    blink = 0;
    // The count becomes a byte offset in the value, which now holds what was composed. Stopping at
    // its end gives 0 when the places were those of the hint.
    for (cursor = 0; letters > 0 && cursor < value.size(); --letters)
    {
        NextLetter(value, cursor);
    }
}

/// Control with a letter. False: it means nothing here.
bool TextInput::EditByKey(KeyCode key)
{
    if (!InterfaceCamera::IsKeyHeld(KeyCode::LeftControl) &&
        !InterfaceCamera::IsKeyHeld(KeyCode::RightControl))
    {
        return false;
    }
    if (key == KeyCode::A)
    {
        OnDoubleClick();
    }
    else if ((key == KeyCode::C || key == KeyCode::X) && HasSelection() && inputType != InputType::Password)
    {
        Clipboard::SetText(GetSelection());
        if (key == KeyCode::X)
        {
            EraseSelection();
        }
    }
    else if (key == KeyCode::V)
    {
        OnText(Clipboard::GetText());
    }
    // Copying or cutting nothing, or a password, still counts as handled, so the key isn't passed
    // on to MoveCursor.
    return key == KeyCode::A || key == KeyCode::C || key == KeyCode::X || key == KeyCode::V;
}

void TextInput::MoveCursor(KeyCode key)
{
    size_t next = cursor;
    if (next < value.size())
    {
        NextLetter(value, next);
    }
    const bool isSelecting =
        InterfaceCamera::IsKeyHeld(KeyCode::LeftShift) || InterfaceCamera::IsKeyHeld(KeyCode::RightShift);
    // Without Shift, an arrow goes to the edge of the selection instead of one letter on: from 2
    // to 5 selected, left gives 2 and right gives 5.
    const bool leavesSelection = HasSelection() && !isSelecting;
    switch (key)
    {
    case KeyCode::LeftArrow:
        cursor = leavesSelection ? std::min(cursor, mark) : StepBack(cursor);
        break;
    case KeyCode::RightArrow:
        cursor = leavesSelection ? std::max(cursor, mark) : next;
        break;
    case KeyCode::Home:
        cursor = 0;
        break;
    case KeyCode::End:
        cursor = value.size();
        break;
    default:
        return;
    }
    // With Shift the mark stays behind and the selection grows or shrinks.
    mark = isSelecting ? mark : cursor;
    Show();
}

void TextInput::OnKey(KeyCode key)
{
    blink = 0;
    switch (key)
    {
    case KeyCode::Backspace:
    case KeyCode::Delete:
        // With nothing selected, one end moves over the neighbouring letter, which makes it the
        // selection that is erased below. At either end of the text nothing moves.
        if (!HasSelection() && key == KeyCode::Backspace)
        {
            cursor = StepBack(cursor);
        }
        else if (!HasSelection() && cursor < value.size())
        {
            NextLetter(value, mark);
        }
        EraseSelection();
        return;
    case KeyCode::Return:
    case KeyCode::KeypadEnter:
        // Before the listeners, so that one of them may select the field again.
        SetSelected(false);
        onSubmit.Run("text submitted");
        return;
    case KeyCode::Escape:
        Input::TakeKey(key); // it leaves the field, not the panel
        SetSelected(false);
        return;
    default:
        if (!EditByKey(key))
        {
            MoveCursor(key);
        }
        return;
    }
}

void TextInput::Show()
{
    Label* shown = GetLabel();
    if (isReady && shown != nullptr && shown->IsAlive()) // earlier, the label's own colour isn't known yet
    {
        // First, as the caret is placed by firstShown and by the letters this leaves in the label.
        ShowText(*shown);
        ShowCaret(*shown);
    }
}

void TextInput::ShowText(Label& shown)
{
    const std::string text = GetWritten();
    const bool isHint = text.empty();
    shown.SetColor(isHint ? hintColor : textColor);
    const size_t before = std::exchange(firstShown, 0);
    if (isHint)
    {
        shown.SetText(hint);
        return;
    }
    // Measures by putting the part into the label, so the last call decides what is shown. Offsets
    // refer to the real text even when stars stand for it.
    const auto fits = [&](size_t begin, size_t end)
    {
        const std::string_view part = std::string_view(text).substr(begin, end - begin);
        shown.SetText(inputType == InputType::Password ? std::string(CountLetters(part), '*')
                                                       : std::string(part));
        return room <= 0 || shown.GetWidth() <= room;
    };
    if (fits(0, text.size()))
    {
        return;
    }
    std::vector<size_t> places; // where a letter begins, and the end
    for (size_t place = 0; place < text.size(); NextLetter(text, place))
    {
        places.push_back(place);
    }
    places.push_back(text.size());
    auto first = places.begin();
    if (isSelected)
    {
        // It stays where it was while the cursor is in sight, and as long as its end fills the field.
        const auto last = std::ranges::lower_bound(places, cursor + composition.size());
        // places begins with 0, so there is a place at or before the old start, and prev is valid.
        const auto stays = std::prev(std::ranges::upper_bound(places, std::min(before, cursor)));
        // Moves the start back if the rest of the text would otherwise leave room unused.
        first = std::partition_point(first, stays, [&](size_t begin) { return !fits(begin, text.size()); });
        // Then moves it forward until the cursor fits. With room for 5 equal letters of 10, an old
        // start of 0 and the cursor at 8, it becomes 3, and letters 3 to 8 are shown.
        first = std::partition_point(first, last, [&](size_t begin) { return !fits(begin, *last); });
        firstShown = *first;
    }
    const auto tooLong =
        std::partition_point(first, places.end(), [&](size_t end) { return fits(firstShown, end); });
    // Called for its effect on the label. next(first) keeps the end from coming before the start.
    fits(firstShown,
         *std::prev(std::max(tooLong, std::next(first)))); // nothing stands beyond the field's end
}

void TextInput::ShowCaret(Label& shown)
{
    if (isSelected && !caret)
    {
        Node& node = Node::Create("caret", &shown.GetNode());
        node.SetLayer(shown.GetNode().GetLayer());
        auto& line = node.Add<Label>();
        line.SetFont(shown.GetFont());
        line.SetText("|");
        caret = node;
    }
    if (!caret)
    {
        return;
    }
    caret->SetActive(isSelected);
    auto& line = *caret->Get<Label>();
    line.SetFontSize(shown.GetFontSize());
    line.SetColor(textColor);
    line.SetDepth(shown.GetDepth() + 1);
    const Rect sides = shown.GetSides();
    const std::string text = GetWritten();
    const auto places = shown.GetCharacterPlaces().positions;
    const auto findX = [&](size_t place)
    {
        // A place left of the shown part is taken to its left edge, and one beyond it to the last
        // position; without the max the unsigned subtraction would wrap.
        const size_t letters =
            CountLetters(std::string_view(text).substr(firstShown, std::max(place, firstShown) - firstShown));
        return places.empty() ? sides.x : sides.x + places[std::min(letters, places.size() - 1)].x;
    };
    const float x = findX(cursor + composition.size());
    caret->SetLocalPosition({x, sides.y + sides.height / 2, 0});
    ShowSelection(shown, x, findX(mark));
}

void TextInput::ShowSelection(const Label& shown, float from, float to)
{
    // Dark during a composition, as the mark's offset doesn't allow for the text inserted at the
    // cursor.
    const bool isLit = isSelected && HasSelection() && composition.empty();
    if (isLit && !light)
    {
        Node& node = Node::Create("selection", &shown.GetNode());
        node.SetLayer(shown.GetNode().GetLayer());
        auto& picture = node.Add<Picture>();
        picture.SetTexture(Texture2D::White());
        picture.SetColor({0.3f, 0.55f, 0.95f, 0.6f});
        light = node;
    }
    if (!light)
    {
        return;
    }
    light->SetActive(isLit);
    const Rect sides = shown.GetSides();
    auto& picture = *light->Get<Picture>();
    // The cursor may be on either side of the mark: 120 and 80 give a width of 40 around 100.
    picture.SetSize(static_cast<int>(std::abs(to - from)), static_cast<int>(sides.height));
    picture.SetDepth(shown.GetDepth() - 1);
    light->SetLocalPosition({(from + to) / 2, sides.y + sides.height / 2, 0});
}

void TextInput::OnFrame()
{
    if (isSelected && caret)
    {
        blink += Time::UnscaledDelta();
        // Half a second on, half a second off. Setting blink to 0 elsewhere makes the caret
        // visible at once after a key or click.
        caret->Get<Label>()->SetAlpha(std::fmod(blink, 1.0f) < 0.5f ? 1.0f : 0.0f);
        const Node& line = *caret->GetParent();
        const Rect sides = line.Get<Label>()->GetSides();
        const float x = caret->GetLocalPosition().x;
        // Told anew on each such frame, so the place stays right when the label moves on the
        // screen.
        const Vector2 foot = InterfaceCamera::ToScreen(line, {x, sides.y});
        const Vector2 head = InterfaceCamera::ToScreen(line, {x, sides.y + sides.height});
        Input::SetTextPlace({foot.x, foot.y, 1, head.y - foot.y});
    }
}

} // namespace Engine

DESCRIBE(Engine::TextInput, Engine::Component)
{
    Enum<Self::InputType>("InputType",
                          {{"Standard", Self::InputType::Standard}, {"Password", Self::InputType::Password}});
    Field("label", &Self::label);
    Field("hint", &Self::hint);
    Field("hintColor", &Self::hintColor);
    Field("inputType", &Self::inputType);
    Field("characterLimit", &Self::characterLimit);
    Field("savedAs", &Self::savedAs);
    // Set through SetValue, so the cursor goes to the end of the value that is read.
    Stored("value", &Self::GetValue, &Self::SetValue);
    Property("isSelected", &Self::IsSelected, &Self::SetSelected);
    Field("onChange", &Self::onChange);
    Field("onSubmit", &Self::onSubmit);
    Field("validate", &Self::validate);
    Method("SaveValue", &Self::SaveValue);
}
