/*
 * Shows pages in a WebPagePanel inside a started game and works them as a player would. Find looks
 * up a label by its words and Tap calls the click listener at or above it, so the form test needs
 * no positions on the screen. What the panel reports through its callbacks submitted and closed is
 * gathered in local variables and compared. The second test sends real key presses instead, since
 * it is about which of several open panels the Escape key reaches.
 */
#include "client/publisher/standin/WebPagePanel.h"
#include "client/publisher/standin/PluginStandIn.h"
#include "client/publisher/standin/StandInPanel.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Text.h"
#include "engine/input/Input.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "tests/support/StartedGame.h"

namespace
{

using namespace GameOrvani;

class WebPages : public Testing::StartedGame
{
protected:
    /// By what is written on it.
    Engine::Node* Find(const std::string& word)
    {
        // The first label that contains the word wins, so a word must not also be part of an
        // earlier label's text.
        for (const auto* label : panel->GetNode().GetAllInChildren<Engine::Label>())
        {
            if (label->GetText().find(word) != std::string::npos)
            {
                return &label->GetNode();
            }
        }
        return nullptr;
    }
    void Tap(const std::string& word)
    {
        Engine::Node* const node = Find(word);
        // A failed ASSERT leaves only Tap, not the test that called it; the word in the message
        // tells which tap it was.
        ASSERT_NE(node, nullptr) << word;
        Engine::EventListener* listener = node->GetInParents<Engine::EventListener>();
        ASSERT_NE(listener, nullptr) << word;
        listener->onClick(listener->GetNode());
    }
    // Not owned. Each test sets it after Start, and Find must not be called before.
    WebPagePanel* panel = nullptr;
};

TEST_F(WebPages, AFormIsSentAsItIsFilledIn)
{
    Start();
    panel = StandInPanel::Add("UI/WebPage")->Get<WebPagePanel>();
    panel->GetNode().SetActive(true);
    std::string sent;
    panel->submitted = [&](size_t form, const Engine::Url::Fields& fields)
    {
        // The number of the form comes first, counted from 0. The page has a small form in front,
        // so the one under test must report 1.
        sent = Engine::ToText(static_cast<int>(form));
        for (const auto& [name, value] : fields)
        {
            sent += " " + name + "=" + value;
        }
    };
    panel->Show("http://a.example/x", WebPage::Read(R"(<form><input name=other></form>
        <form><input name=who placeholder=Who value=Ann><input name=secret type=password placeholder=Secret>
        <label><input type=checkbox name=news value=yes>News</label>
        <label><input type=checkbox name=old value=yes checked>Old</label>
        <label><input type=radio name=side value=l checked>Left</label><label><input type=radio name=side value=r>Right</label>
        <select name=size><option value=1>Small<option value=2 selected>Middle<option value=3>Large</select>
        <button name=do value=keep>Keep</button><button name=do value=drop>Drop</button></form>)"));
    std::string fields;
    for (const auto* field : panel->GetNode().GetAllInChildren<Engine::TextInput>())
    {
        const bool isSecret = field->inputType == Engine::TextInput::InputType::Password;
        fields += Engine::Concat(field->hint, isSecret ? " hidden" : "", " [", field->savedAs, "] ");
    }
    // What is typed is saved under the site without the path, plus the name of the field. A
    // password field has an empty savedAs.
    EXPECT_EQ(fields, " [site http://a.example other] Who [site http://a.example who] Secret hidden [] ");
    Tap("Keep");
    // An unchecked box is left out altogether, and of the two buttons just the pressed one sends
    // its value.
    EXPECT_EQ(sent, "1 who=Ann secret= old=yes side=l size=2 do=keep");
    Tap("News");
    Tap("Old");
    Tap("Right");
    // A tap on a select moves it to its next option and its label shows the current one: Middle
    // gives size 3, and the tap on Large below wraps round to size 1.
    Tap("Middle");
    Tap("Drop");
    EXPECT_EQ(sent, "1 who=Ann secret= news=yes side=r size=3 do=drop");
    Tap("Large");
    Tap("Right"); // stays chosen
    Tap("News");
    Tap("Keep");
    EXPECT_EQ(sent, "1 who=Ann secret= side=r size=1 do=keep");
}

/// Such as the one whether the game may save a picture.
TEST_F(WebPages, TheBackKeyAnswersTheQuestionOverOneFirst)
{
    Start();
    panel = StandInPanel::Add("UI/WebPage")->Get<WebPagePanel>();
    panel->GetNode().SetActive(true);
    int closed = 0;
    panel->closed = [&] { ++closed; };
    PluginStandIn::PlayMessage("ShowAlertDialog",
                               {Engine::Value::OfText("Title"), Engine::Value::OfText("Text"),
                                Engine::Value::OfText("Yes"), Engine::Value::OfText("No")});
    Step(20);
    const auto isAsked = []
    {
        const auto& panels = Engine::Node::FindComponents<Client::ConfirmCancelPanel>();
        return std::ranges::any_of(panels, [](const auto* each) { return each->GetNode().IsActive(); });
    };
    // First round: the question is open, Escape closes it and the page stays, so closed is 0.
    // Second round: no question is left, and the same key closes the page, so closed is 1.
    for (const int expected : {0, 1})
    {
        EXPECT_EQ(isAsked(), expected == 0);
        Engine::Input::PressKey(Engine::KeyCode::Escape);
        Step();
        Engine::Input::ReleaseKey(Engine::KeyCode::Escape);
        Step(20); // a second press in that time would be for leaving the game
        EXPECT_EQ(closed, expected);
    }

    // Also one of the game: somebody invites him.
    bool isRefused = false;
    Client::UIManager::Ask({.text = "?", .cancel = [&] { isRefused = true; }});
    Engine::Input::PressKey(Engine::KeyCode::Escape);
    Step();
    Engine::Input::ReleaseKey(Engine::KeyCode::Escape);
    Step(20);
    EXPECT_TRUE(isRefused);
    // Still 1 from the loop above: the key went to the question alone.
    EXPECT_EQ(closed, 1);
}

} // namespace
