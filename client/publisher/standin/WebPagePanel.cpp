/*
 * Shows a WebPage as a column of cloned template lines and reports what the player does with them.
 * Show replaces all lines; AddItem fills one and, for a form's inputs, adds a function to inputs
 * that reads the current value. A button or a submitted field makes ReadFields run those of its
 * form, and the result goes to submitted; links go to followed and the close button to closed.
 * These three callbacks need to be set before a page is shown.
 */
#include "client/publisher/standin/WebPagePanel.h"
#include "client/publisher/standin/StandInPanel.h"
#include "client/ui/panels/TemplatePanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Describe.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/graphics/Display.h"
#include "engine/input/Input.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Gui.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Panel.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/TextInput.h"

namespace GameOrvani
{

using Engine::Node;
using Kind = WebPage::Item::Kind;

namespace
{

Engine::Event<Node&>& ClickOn(Node& node)
{
    return Engine::EventListener::Get(node).onClick;
}

} // namespace

void WebPagePanel::OnFrame()
{
    // The question over it takes the key first: a phone's, or one of the game.
    const auto* question = Client::UIManager::GetUI(Client::PanelName::ConfirmCancelPanel);
    // The confirm panel can exist while hidden, so it counts only while its node is active.
    const bool isAsked = Engine::Gui::isCovered || (question != nullptr && question->GetNode().IsActive());
    if (closed && !isAsked && Engine::Input::WentKeyDown(Engine::KeyCode::Escape))
    {
        Engine::Input::TakeKey(Engine::KeyCode::Escape); // the game below doesn't get it
        closed();
    }
}

void WebPagePanel::SetInsets(const WebView::Insets& insets)
{
    // Scales pixels to units of which the display's height has 1080: on a display 2160 pixels
    // high, an inset of 100 becomes 50. The max keeps a height of 0 from being a divisor.
    const auto toUnits = [](int pixels)
    { return Engine::ToInt(pixels * 1080.0 / std::max(Engine::Display::GetHeight(), 1)); };
    Frame->leftAnchor.absolute = toUnits(insets.left);
    // Right and top offsets are negative because they lead inwards from their edges.
    Frame->rightAnchor.absolute = -toUnits(insets.right);
    Frame->bottomAnchor.absolute = toUnits(insets.bottom);
    Frame->topAnchor.absolute = -toUnits(insets.top);
    Frame->UpdateAnchors();
}

void WebPagePanel::Show(const std::string& address, const WebPage& page)
{
    // The list is emptied here, so lines and page.items match index for index once the new lines
    // are added. SelectFirst relies on that. A line may already be gone, hence the test.
    for (const auto& line : std::exchange(lines, {}))
    {
        if (line)
        {
            line->Destroy();
        }
    }
    // These belong to the old lines. If they stayed, values of the last page would be sent along
    // with a form of the new one.
    inputs.clear();
    ticks.clear();
    alternatives.clear();
    Address->SetText(page.title.empty() ? address : page.title);
    StandInPanel::Listen(ClickOn(*Close), [this] { closed(); });
    // The sides are read just below, so the anchors have to be brought up to date first.
    View->Get<Engine::Panel>()->UpdateAnchors();
    constexpr float gap = 20;
    const Engine::Rect view = View->Get<Engine::Panel>()->GetSides();
    float y = view.y + view.height;
    for (const WebPage::Item& item : page.items)
    {
        Node& line = AddItem(item);
        lines.emplace_back(line);
        const auto* shown = line.Get<Engine::Widget>();
        line.SetLocalPosition({view.x, y, 0});
        y -= static_cast<float>(shown->GetHeight()) + gap;
    }
    View->Get<Engine::ScrollView>()->ResetPosition();
    SelectFirst(page);
}

/// What is written first; on a page without fields, what leads on.
void WebPagePanel::SelectFirst(const WebPage& page)
{
    // In order of preference: a field far down the page wins over a link at its top.
    for (const Kind kind : {Kind::Field, Kind::Button, Kind::Link})
    {
        const auto found = std::ranges::find(page.items, kind, &WebPage::Item::kind);
        if (found != page.items.end())
        {
            Engine::InterfaceCamera::Select(lines[static_cast<size_t>(found - page.items.begin())].Get());
            return;
        }
    }
}

Node& WebPagePanel::AddItem(const WebPage::Item& item)
{
    // Ticks and choices have no line of their own and use that of a link, which is pressed in the
    // same way.
    const Engine::Link<Node>& kind = item.kind == Kind::Heading  ? Heading
                                     : item.kind == Kind::Text   ? Text
                                     : item.kind == Kind::Field  ? Field
                                     : item.kind == Kind::Button ? Button
                                                                 : Link;
    Node& line = kind->Clone(View.Get(), false);
    auto& widget = *line.Get<Engine::Widget>();
    const int width = Engine::ToInt(View->Get<Engine::Panel>()->GetViewSize().x);
    if (item.kind != Kind::Button)
    {
        widget.SetWidth(width);
    }
    if (item.kind == Kind::Field)
    {
        auto& input = *line.Get<Engine::TextInput>();
        input.hint = item.text;
        if (item.isPassword)
        {
            input.inputType = Engine::TextInput::InputType::Password;
        }
        else
        {
            // Each site sees what was written on its own pages.
            input.savedAs =
                Engine::Concat("site ", Engine::Url::GetOrigin(Address->GetText()), " ", item.target);
        }
        // Reads when the form is sent, not now. The line may be gone by then, so the node is
        // tested, and no value means the field is left out.
        const auto read = [node = Engine::Ref<Node>(line)]() -> std::optional<std::string>
        {
            const auto* written = node ? node->Get<Engine::TextInput>() : nullptr;
            if (written == nullptr)
            {
                return std::nullopt;
            }
            written->SaveValue();
            return written->GetValue();
        };
        inputs.push_back({item.form, item.target, read});
    }
    else
    {
        line.GetInChildren<Engine::Label>(true)->SetText(item.text);
    }
    line.SetActive(true);
    // The item is copied, because the handler can run long after the page given to Show is gone.
    const auto submit = [this, item]
    {
        Engine::Url::Fields fields = ReadFields(item.form);
        if (item.kind == Kind::Button && !item.target.empty())
        {
            fields.emplace_back(item.target, item.value); // of several buttons, the one that was pressed
        }
        submitted(item.form, fields);
    };
    if (item.kind == Kind::Field)
    {
        if (!item.value.empty())
        {
            line.Get<Engine::TextInput>()->SetValue(item.value);
        }
        StandInPanel::Listen(Engine::EventListener::Get(line).onSubmit, submit);
    }
    else if (item.kind == Kind::Link)
    {
        StandInPanel::Listen(ClickOn(line), [this, target = item.target] { followed(target); });
    }
    else if (item.kind == Kind::Button)
    {
        StandInPanel::Listen(ClickOn(line), submit);
    }
    else if (item.kind == Kind::Tick)
    {
        AddTick(item, line);
    }
    else if (item.kind == Kind::Choice)
    {
        AddChoice(item, line);
    }
    return line;
}

void WebPagePanel::AddTick(const WebPage::Item& item, Node& line)
{
    // Holds the number of the box that is on, or nothing. A plain box has one to itself.
    auto ticked = std::make_shared<std::optional<size_t>>();
    if (item.isAlternative)
    {
        // Alternatives of the same form and name share the one their first box brought. If boxes
        // 4, 5 and 6 share it, a press on 5 stores 5, and 4 and 6 are off without being told.
        ticked = alternatives.try_emplace({item.form, item.target}, ticked).first->second;
    }
    // Serves as the box's number. It is unique on the page because every box adds an input below.
    const size_t own = inputs.size();
    // Of several alternatives ticked in advance, the last one wins.
    if (item.isTicked)
    {
        *ticked = own;
    }
    const auto show =
        [ticked, own, text = item.text, label = Engine::Ref(line.GetInChildren<Engine::Label>(true))]
    {
        if (label)
        {
            label->SetText((*ticked == own ? "[x] " : "[  ] ") + text);
        }
    };
    // A press can change other boxes than the one pressed, so all are written anew.
    const auto showAll = [this] { std::ranges::for_each(ticks, [](const auto& each) { each(); }); };
    // A plain box goes on and off; an alternative can only be put on, and goes off when another of
    // its group is pressed.
    const auto press = [ticked, own, showAll, isAlternative = item.isAlternative]
    {
        *ticked = *ticked == own && !isAlternative ? std::nullopt : std::optional(own);
        showAll();
    };
    StandInPanel::Listen(ClickOn(line), press);
    // Added before showAll, so that the new box is drawn too, and an earlier alternative loses its
    // mark if this one came ticked.
    ticks.emplace_back(show);
    showAll();
    // A box that is off gives no value, and ReadFields then leaves out its name as well.
    inputs.push_back({item.form, item.target, [ticked, own, value = item.value] {
                          return *ticked == own ? std::optional(value) : std::nullopt;
                      }});
}

/// Each press takes the next one.
void WebPagePanel::AddChoice(const WebPage::Item& item, Node& line)
{
    // Without options there is nothing to send, and the size would be a divisor of 0 below.
    if (item.options.empty())
    {
        return;
    }
    const auto found =
        std::ranges::find(item.options, item.value, &std::pair<std::string, std::string>::first);
    // A value that isn't among the options gives the index behind the last, which the remainder
    // turns into the first: 3 % 3 is 0.
    const auto chosen =
        std::make_shared<size_t>(static_cast<size_t>(found - item.options.begin()) % item.options.size());
    const auto show =
        [chosen, options = item.options, label = Engine::Ref(line.GetInChildren<Engine::Label>(true))]
    {
        if (label)
        {
            label->SetText("< " + options[*chosen].second + " >");
        }
    };
    // Behind the last option comes the first again: of three, 0, 1, 2, then 0.
    const auto press = [chosen, show, count = item.options.size()]
    {
        *chosen = (*chosen + 1) % count;
        show();
    };
    StandInPanel::Listen(ClickOn(line), press);
    show();
    // Sends the option's value, not the text shown on the line.
    inputs.push_back({item.form, item.target,
                      [chosen, options = item.options] { return std::optional(options[*chosen].first); }});
}

// Gives the values in the order of the page. Hidden fields aren't among them: they stay in the
// page's form, which submitted can find by the index it gets.
Engine::Url::Fields WebPagePanel::ReadFields(size_t form) const
{
    Engine::Url::Fields fields;
    for (const Input& input : inputs)
    {
        // Inputs of other forms aren't even read.
        const auto value = input.form == form ? input.read() : std::nullopt;
        if (value)
        {
            fields.emplace_back(input.name, *value);
        }
    }
    return fields;
}

} // namespace GameOrvani

// Names the linked nodes for the engine. Ticks and choices need no entry, as AddItem gives them
// the Link line.
DESCRIBE(GameOrvani::WebPagePanel, Engine::Component)
{
    Field("Frame", &Self::Frame);
    Field("Address", &Self::Address);
    Field("Close", &Self::Close);
    Field("View", &Self::View);
    Field("Heading", &Self::Heading);
    Field("Text", &Self::Text);
    Field("Link", &Self::Link);
    Field("Field", &Self::Field);
    Field("Button", &Self::Button);
}
