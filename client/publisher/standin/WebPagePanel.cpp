#include "client/publisher/standin/WebPagePanel.h"
#include "engine/core/Describe.h"
#include "engine/core/Rounding.h"
#include "engine/core/Text.h"
#include "engine/graphics/Display.h"
#include "engine/widgets/EventListener.h"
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

void ListenTo(Engine::Event<Node&>& event, std::function<void()> call)
{
    const std::function<void(Node&)> handler = [call = std::move(call)](Node&) { call(); };
    event.Set(Engine::Delegate<void(Node&)>(Engine::ToValue(handler).AsFunction()));
}

Engine::Event<Node&>& ClickOn(Node& node)
{
    return Engine::EventListener::Get(node).onClick;
}

} // namespace

void WebPagePanel::SetInsets(const WebView::Insets& insets)
{
    const auto toUnits = [](int pixels)
    { return Engine::ToInt(pixels * 1080.0 / std::max(Engine::Display::GetHeight(), 1)); };
    Frame->leftAnchor.absolute = toUnits(insets.left);
    Frame->rightAnchor.absolute = -toUnits(insets.right);
    Frame->bottomAnchor.absolute = toUnits(insets.bottom);
    Frame->topAnchor.absolute = -toUnits(insets.top);
    Frame->UpdateAnchors();
}

void WebPagePanel::Show(const std::string& address, const WebPage& page)
{
    for (const auto& line : std::exchange(lines, {}))
    {
        if (line)
        {
            line->Destroy();
        }
    }
    inputs.clear();
    Address->SetText(address);
    ListenTo(ClickOn(*Close), [this] { closed(); });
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
}

Node& WebPagePanel::AddItem(const WebPage::Item& item)
{
    const Engine::Link<Node>& kind = item.kind == Kind::Heading ? Heading
                                     : item.kind == Kind::Text  ? Text
                                     : item.kind == Kind::Link  ? Link
                                     : item.kind == Kind::Field ? Field
                                                                : Button;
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
        inputs.push_back({item.form, item.target, line});
    }
    else
    {
        line.GetInChildren<Engine::Label>(true)->SetText(item.text);
    }
    line.SetActive(true);
    const auto submit = [this, form = item.form] { submitted(form, ReadFields(form)); };
    if (item.kind == Kind::Field)
    {
        if (!item.value.empty())
        {
            line.Get<Engine::TextInput>()->SetValue(item.value);
        }
        ListenTo(Engine::EventListener::Get(line).onSubmit, submit);
    }
    else if (item.kind == Kind::Link)
    {
        ListenTo(ClickOn(line), [this, target = item.target] { followed(target); });
    }
    else if (item.kind == Kind::Button)
    {
        ListenTo(ClickOn(line), submit);
    }
    return line;
}

Engine::Url::Fields WebPagePanel::ReadFields(size_t form) const
{
    Engine::Url::Fields fields;
    for (const Input& input : inputs)
    {
        if (input.form == form && input.node)
        {
            const auto* written = input.node->Get<Engine::TextInput>();
            written->SaveValue();
            fields.emplace_back(input.name, written->GetValue());
        }
    }
    return fields;
}

} // namespace GameOrvani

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
