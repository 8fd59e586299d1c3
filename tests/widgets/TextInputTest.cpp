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
    Input::TakeTextLeft();
    Tap({0, -60});
    EXPECT_EQ(sender.sent, std::vector<std::string>{"\u5c0f\u7ea2"});
    EXPECT_EQ(input.GetValue(), "");
    EXPECT_TRUE(input.IsSelected());
    EXPECT_TRUE(Input::TakeTextLeft()) << "the input method would go on in the next line";

    // Another window takes the keys.
    input.SetValue("a");
    Input::ComposeText("bc");
    Step();
    Hooks::RaiseFocus(false);
    EXPECT_EQ(input.GetValue(), "abc");
    EXPECT_TRUE(Input::TakeTextLeft());
    EXPECT_TRUE(Input::IsTextWanted());
}

} // namespace
