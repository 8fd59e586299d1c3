#pragma once

#include "engine/scene/Component.h"

namespace GameOrvani
{

/// The phone's own message boxes, one after the other.
class SDKAlertMessage : public Engine::Component
{
public:
    using Answered = std::function<void(bool isYes)>;

    void ShowMessage(const std::string& message, const std::string& a_ok, Answered a_onResult);
    void ShowMessageYESNO(const std::string& message, const std::string& a_yes, const std::string& a_no,
                          Answered a_onResult);
    void ShowAlertDialog(const std::string& title, const std::string& message, const std::string& yesBtn,
                         const std::string& noBtn, Answered a_onResult);

    /// The phone's answer: "true" or "false".
    void OnAlertMessageResult(const std::string& res);

private:
    struct Dialog
    {
        std::string method; // of the plug-in's message class
        std::vector<std::string> texts;
        Answered answered;
    };
    void Enter(Dialog dialog);
    void ShowFirst();
    void Finish(bool isYes);

    std::deque<Dialog> dialogs; // the first is on the screen
};

} // namespace GameOrvani
