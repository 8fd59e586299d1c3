/*
 * Drives a one-line text field with simulated touches, keys, typed and composed text, and checks
 * the value it holds as well as the part of it that the label shows. The fixture builds field and
 * label under a form that is switched off, links them, and then switches the form on. Input is
 * queued through the static functions of Input and takes effect with the next Step, so checks of
 * what was typed come after a step.
 */
#include "engine/widgets/TextInput.h"
#include "engine/input/Clipboard.h"
#include "engine/input/Input.h"
#include "engine/scene/Hooks.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"
#include "tests/support/InterfaceParts.h"
#include "tests/support/SteppedWorld.h"

namespace
{

using namespace Engine;

/// A field 180 wide, which has room for some twenty letters, and a button below it.
class TextInputTest : public Testing::SteppedWorld
{
protected:
    struct Sender : Component
    {
        TextInput* field = nullptr;
        std::vector<std::string> sent;
        // Taps on the button have taken the selection from the field by now, hence the SetSelected
        // at the end.
        void Send(Node&)
        {
            sent.push_back(field->GetValue());
            field->SetValue("");
            field->SetSelected(true); // for the next line
        }
        void HearChange() { ++changes; }
        int changes = 0;
    };

    TextInputTest()
    {
        label.SetOverflow(Label::Overflow::ClampContent);
        label.SetSize(180, 30);
        input.label = label;
        sender.field = &input;
        form.SetActive(true);
        Step(2);
    }

    void Tap(Vector2 place)
    {
        Step(20); // or two of them select all
        Input::PressTouch(0, parts.ToScreen(place));
        Input::ReleaseTouch(0, parts.ToScreen(place));
        Step();
    }
    void Write(const std::string& text)
    {
        Input::TypeText(text);
        Step();
    }
    // The second key is down before the first and up after it, as a held modifier would be.
    // Without one, KeyCode::None goes the same way.
    void Press(KeyCode key, KeyCode with = KeyCode::None)
    {
        Input::PressKey(with);
        Input::PressKey(key);
        Input::ReleaseKey(key);
        Input::ReleaseKey(with);
        Step();
    }
    /// Just left of a letter that is shown.
    Vector2 FindPlace(size_t letter) const
    {
        // Letters count from the first one shown, not from the start of the value. The one unit
        // more lands just inside the letter's left edge, so the cursor goes before it.
        return {label.GetSides().x + label.GetCharacterPlaces().positions[letter].x + 1, 0};
    }

    Testing::InterfaceParts parts;
    Node& form = Node::Create("form", &parts.root, false);
    Node& node = parts.AddTouchable("field", {0, 0}, 200, 40, &form).GetNode();
    Label& label = parts.AddNode("text", {0, 0}, &node).Add<Label>();
    TextInput& input = node.Add<TextInput>();
    Sender& sender = parts.AddTouchable("send", {0, -60}, 100, 40).GetNode().Add<Sender>();
};

TEST_F(TextInputTest, WhatIsBeingComposedStaysInAFieldThatIsLeft)
{
    EventListener::Get(sender.GetNode()).onClick.Set<&Sender::Send>(sender);
    Tap({0, 0});
    Write("\u5c0f");
    Input::ComposeText("\u7ea2");
    Step();
    // Drops what was noted so far, so that the check after the tap tells of the tap alone.
    Input::TakeTextLeft();
    Tap({0, -60});
    EXPECT_EQ(sender.sent, std::vector<std::string>{"\u5c0f\u7ea2"});
    EXPECT_EQ(input.GetValue(), "");
    EXPECT_TRUE(input.IsSelected());
    EXPECT_TRUE(Input::TakeTextLeft()) << "the input method would go on in the next line";

    // Another window takes the keys; and a tap puts the cursor elsewhere in the same field.
    for (const bool isAway : {true, false})
    {
        // Composing goes on behind the "a", so both ways of leaving must keep "abc".
        input.SetValue("a");
        Input::ComposeText("bc");
        Step();
        isAway ? Hooks::RaiseFocus(false) : Tap(FindPlace(0));
        EXPECT_EQ(input.GetValue(), "abc");
        EXPECT_TRUE(Input::TakeTextLeft());
        EXPECT_TRUE(Input::IsTextWanted());
    }
    // The second round tapped before the "a"; the "x" proves that the cursor went there.
    Write("x");
    EXPECT_EQ(input.GetValue(), "xabc");
}

TEST_F(TextInputTest, AFullFieldNoLongerShowsWhatItDoesNotTake)
{
    input.characterLimit = 2;
    Tap({0, 0});
    Write("ab");
    // Composed text may stand beyond the limit of 2 while it is being written; once the same
    // letter is typed for good it is refused and has to vanish.
    Input::ComposeText("c");
    Step();
    EXPECT_EQ(label.GetText(), "abc");
    Write("c");
    EXPECT_EQ(label.GetText(), "ab");
}

TEST_F(TextInputTest, ALongLineShowsWhatStandsAroundItsCursor)
{
    input.onChange.Set<&Sender::HearChange>(sender);
    const std::string line = "The quick brown fox jumps over the lazy dog, and runs";
    Tap({0, 0});
    Write(line);
    EXPECT_TRUE(line.ends_with(label.GetText())) << label.GetText();
    EXPECT_LT(label.GetText().size(), line.size());
    Press(KeyCode::Home);
    Press(KeyCode::RightArrow);
    EXPECT_TRUE(label.GetText().starts_with("The quick")) << label.GetText();
    Press(KeyCode::End);
    Press(KeyCode::A, KeyCode::LeftControl);
    // The first letter replaces the selected line, the others follow it. A cursor counted wrongly
    // after two bytes would put the "l" in the wrong place.
    for (const char* const letter : {"\u00e9", "l", "a", "n"}) // the first one takes two bytes
    {
        Write(letter);
    }
    EXPECT_EQ(label.GetText(), "\u00e9lan");

    input.SetValue(line);
    Press(KeyCode::A, KeyCode::LeftControl);
    // Deleting 53 selected letters must be heard as one change, not as 53.
    const int before = sender.changes;
    Press(KeyCode::Backspace);
    EXPECT_EQ(sender.changes, before + 1);
    Write(line); // all room is used again after some of its end has gone
    // 53 letters less 40 leave "The quick bro", which fits and so must be shown from its first
    // letter, though the view had moved to the end.
    for (int i = 0; i < 40; ++i)
    {
        Press(KeyCode::Backspace);
    }
    EXPECT_EQ(label.GetText(), line.substr(0, line.size() - 40));
}

TEST_F(TextInputTest, AClickPlacesTheCursorAndADragSelects)
{
    const std::string line = "The quick brown fox jumps over the lazy dog, and runs";
    input.SetValue(line);
    Tap(FindPlace(4)); // the line stays where it was
    Write("very ");
    EXPECT_EQ(input.GetValue(), "The very quick brown fox jumps over the lazy dog, and runs");
    input.SetValue(line); // with its end in sight
    // If 20 of the 53 letters are shown, 33 are hidden, and a tap before shown letter 3 must write
    // at 36.
    const size_t hidden = line.size() - label.GetText().size();
    Tap(FindPlace(3));
    Write("_");
    EXPECT_EQ(input.GetValue().find('_'), hidden + 3);

    input.SetValue("one two three");
    Tap(FindPlace(0));
    // The whole drag falls into one step. It covers "two ", from letter 4 up to letter 8.
    Input::PressTouch(0, parts.ToScreen(FindPlace(4)));
    Input::MoveTouch(0, parts.ToScreen(FindPlace(8)));
    Input::ReleaseTouch(0, parts.ToScreen(FindPlace(8)));
    Step();
    Press(KeyCode::Delete);
    EXPECT_EQ(input.GetValue(), "one three");
}

TEST_F(TextInputTest, KeysCountInTheirOrderHoweverLongAFrameTakes)
{
    Tap({0, 0});
    // Pasting makes "one two " of this: breaks and tabs shrink to single spaces, and none is left
    // in front.
    Clipboard::SetText("\n one\r\n\ttwo \n");
    Input::PressKey(KeyCode::LeftControl);
    Input::PressKey(KeyCode::V);
    Input::ReleaseKey(KeyCode::V);
    Input::ReleaseKey(KeyCode::LeftControl);
    // Control is up again, so this must write an "a" and not select all. Likewise Shift is up
    // before the arrow; were it still counted, the "a" would be selected and the "d" would replace
    // it.
    Input::PressKey(KeyCode::A);
    Input::TypeText("a");
    Input::ReleaseKey(KeyCode::A);
    Input::PressKey(KeyCode::LeftShift);
    Input::ReleaseKey(KeyCode::LeftShift);
    Input::PressKey(KeyCode::LeftArrow);
    Input::TypeText("d");
    Step();
    EXPECT_EQ(input.GetValue(), "one two da");
}

} // namespace
