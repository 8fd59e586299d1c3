#pragma once

#include "client/ui/panels/TemplatePanel.h"

namespace Engine
{
class Label;
}

namespace Client
{

/// What the player is asked, as the confirm dialog's parameters: text, confirm, cancel, the labels of the two
/// buttons ("": the usual ones), whether the first button is the only one, how long it is asked, whether
/// other questions wait for it, and whether it comes while the player presses something else.
struct Question
{
    std::string text;
    std::function<void()> confirm = {};
    std::function<void()> cancel = {};
    std::string confirmLabel = {};
    std::string cancelLabel = {};
    bool hasOneButton = false;
    /// It withdraws itself, unanswered, once this says no.
    std::function<bool()> isOpen = {};
    bool isOnTop = false; // whatever is asked already waits, and comes back after it
    bool comesUnasked = false;

    Engine::Value::List ToValues() const;
    /// A value of another kind counts as missing.
    static Question From(const Engine::Value::List& parameters);
    /// A single button that does something, such as trying again: whatever waits for it is lost otherwise.
    bool MustBeAnswered() const { return hasOneButton && confirm; }
};

/// The one dialog that asks. A new question replaces the one on screen, unless that must be answered or has
/// come on top of others: then it waits for its turn.
class ConfirmCancelPanel : public TavGameUI::TemplatePanel
{
public:
    Engine::Link<Engine::Node> ConfirmBtn;
    Engine::Link<Engine::Node> CancelBtn;
    Engine::Link<Engine::Label> PanelInfo;
    Engine::Link<Engine::Label> ConfirmLabel;
    Engine::Link<Engine::Label> CancelLabel;

    void OnShowCompleted(const Values& parameters) override;
    void OnConfirmClicked() { Press(question.confirm); }
    void OnCancelClicked() { Press(question.cancel); }
    void OnClosePanelByDevice() override;

    /// Of the question on screen and those that wait.
    bool MustBeAnswered() const;
    /// Everything that was asked is of no importance any more.
    void Withdraw();

private:
    void OnFrame() override;
    void Present(Question next);
    void RefreshButtonsState();
    void Press(const std::function<void()>& answer);
    void Answer(std::function<void()> answer);

    Question question;
    std::deque<Question> waiting;
    /// Where somebody wrote as it came: he goes on, as his letters are no answer, and Return sends his line.
    Engine::Ref<Engine::Node> field;
};

} // namespace Client
