/*
 * Shows one question at a time and keeps the others in a queue. A question arrives as a plain list
 * of values, is turned back into a struct, and is then presented, queued, or put in front of the
 * one on screen. Buttons, the back key and a question that is no longer open all end in Answer,
 * which closes the dialog, runs the chosen callback and brings up the next in the queue.
 */
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/config/DescriptionFormatter.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/scene/Node.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/KeyFocus.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"

namespace Client
{

using Engine::Value;

namespace
{

constexpr float OffsetX = 200; // of the confirm button, with the other one beside it

/// Null where nobody writes.
Engine::Node* FindField()
{
    Engine::Node* const selected = Engine::InterfaceCamera::GetSelected();
    return selected != nullptr && selected->Get<Engine::TextInput>() != nullptr ? selected : nullptr;
}

// A list may be shorter than the struct: with two entries the text and the confirm action are
// read, and the rest stay empty or false.
template <class T> T Read(const Value::List& parameters, size_t index, Engine::Type::Kind kind)
{
    return index < parameters.size() && parameters[index].GetKind() == kind
               ? Engine::FromValue<T>(parameters[index])
               : T();
}

} // namespace

Value::List Question::ToValues() const
{
    // The order is the contract with From, which reads by index: a new field goes into both at the
    // same place.
    return {Engine::ToValue(text),         Engine::ToValue(confirm),     Engine::ToValue(cancel),
            Engine::ToValue(confirmLabel), Engine::ToValue(cancelLabel), Engine::ToValue(hasOneButton),
            Engine::ToValue(isOpen),       Engine::ToValue(isOnTop),     Engine::ToValue(comesUnasked)};
}

Question Question::From(const Value::List& parameters)
{
    using Kind = Engine::Type::Kind;
    using Action = std::function<void()>;
    return {.text = Read<std::string>(parameters, 0, Kind::Text),
            .confirm = Read<Action>(parameters, 1, Kind::Function),
            .cancel = Read<Action>(parameters, 2, Kind::Function),
            .confirmLabel = Read<std::string>(parameters, 3, Kind::Text),
            .cancelLabel = Read<std::string>(parameters, 4, Kind::Text),
            .hasOneButton = Read<bool>(parameters, 5, Kind::Bool),
            .isOpen = Read<std::function<bool()>>(parameters, 6, Kind::Function),
            .isOnTop = Read<bool>(parameters, 7, Kind::Bool),
            .comesUnasked = Read<bool>(parameters, 8, Kind::Bool)};
}

void ConfirmCancelPanel::OnShowCompleted(const Values& parameters)
{
    Question next = Question::From(parameters);
    const bool isAsking = GetNode().IsActive();
    // The displaced question goes to the front of the queue, so it returns before those that
    // waited already. If both are on top, the new one replaces the old.
    if (isAsking && next.isOnTop && !question.isOnTop)
    {
        waiting.push_front(std::move(question));
    }
    else if (isAsking && !next.isOnTop && (question.isOnTop || MustBeAnswered()))
    {
        // MustBeAnswered looks at the queue as well, so an ordinary question cannot slip past one
        // that waits there for its answer.
        waiting.push_back(std::move(next));
        return;
    }
    TemplatePanel::OnShowCompleted(parameters);
    Present(std::move(next));
}

void ConfirmCancelPanel::OnFrame()
{
    if (question.isOpen && !question.isOpen())
    {
        // Neither confirm nor cancel runs, but the next question in the queue still gets its turn.
        Answer({});
        return;
    }
    // Screens that open below it select their own buttons and fields.
    const Engine::Node* const selected = Engine::InterfaceCamera::GetSelected();
    // The selection is taken back only if it lies outside the dialog and is not the field in which
    // somebody wrote as the question came.
    if ((selected == nullptr || (!selected->IsInside(GetNode()) && selected != field.Get())) &&
        Engine::KeyFocus::IsButton(*ConfirmBtn))
    {
        Engine::InterfaceCamera::Select(ConfirmBtn.Get());
    }
}

void ConfirmCancelPanel::OnClosePanelByDevice()
{
    if (!question.MustBeAnswered())
    {
        OnCancelClicked();
    }
}

bool ConfirmCancelPanel::MustBeAnswered() const
{
    return question.MustBeAnswered() || std::ranges::any_of(waiting, &Question::MustBeAnswered);
}

void ConfirmCancelPanel::Withdraw()
{
    // The queue goes before the panel closes, and no callback of a dropped question runs.
    waiting.clear();
    question = {};
    Close(true);
}

void ConfirmCancelPanel::Present(Question next)
{
    question = std::move(next);
    const auto label = [](const std::string& own, const char* usual)
    { return !own.empty() ? own : DescriptionFormatter::GetInstance().DescFormat(usual); };
    PanelInfo->SetText(question.text);
    ConfirmLabel->SetText(label(question.confirmLabel, "ui_button_ok"));
    CancelLabel->SetText(label(question.cancelLabel, "ui_button_cancel"));
    RefreshButtonsState();
    // The panel is used again for the next question, so the guard is set or ended for each one.
    question.comesUnasked ? Guard() : EndGuard();
    field = FindField();
    if (!field)
    {
        Engine::InterfaceCamera::Select(ConfirmBtn.Get()); // Return answers
    }
}

void ConfirmCancelPanel::RefreshButtonsState()
{
    Engine::Vector3 place = ConfirmBtn->GetLocalPosition();
    // A single button stands at 0; with two, the confirm button stands at 200. Both cases are set,
    // as the previous question may have had the other layout.
    place.x = question.hasOneButton ? 0 : OffsetX;
    ConfirmBtn->SetLocalPosition(place);
    CancelBtn->SetActive(!question.hasOneButton);
}

void ConfirmCancelPanel::Press(const std::function<void()>& answer)
{
    if (IsMeant())
    {
        Answer(answer);
    }
}

// Takes the callback by value: Press hands over a reference into the question, which is emptied
// here before the callback runs.
void ConfirmCancelPanel::Answer(std::function<void()> answer)
{
    const Engine::Ref self(this); // the answer may end everything
    question = {};
    // Closed before the callback, so that the callback can show this same dialog again with a
    // question of its own.
    Close(true);
    if (answer)
    {
        Engine::Guard("answer of the confirm dialog", answer);
    }
    // If the callback has opened the dialog again, the queue waits for that question's end.
    // Otherwise, say A waits because B came on top: once B is answered, A is taken from the front
    // and shown again.
    if (self && !GetNode().IsActive() && !waiting.empty())
    {
        Question next = std::move(waiting.front());
        waiting.pop_front();
        next.comesUnasked = true; // a double click answers one
        GetNode().SetActive(true);
        Present(std::move(next));
    }
}

} // namespace Client

DESCRIBE(Client::ConfirmCancelPanel, TavGameUI::TemplatePanel)
{
    Field("ConfirmBtn", &Self::ConfirmBtn);
    Field("CancelBtn", &Self::CancelBtn);
    Field("PanelInfo", &Self::PanelInfo);
    Field("ConfirmLabel", &Self::ConfirmLabel);
    Field("CancelLabel", &Self::CancelLabel);
    Method("OnConfirmClicked", &Self::OnConfirmClicked);
    Method("OnCancelClicked", &Self::OnCancelClicked);
}
