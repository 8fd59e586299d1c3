#include "client/publisher/phone/SDKAlertMessage.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/device/AndroidBridge.h"

namespace GameOrvani
{

using Engine::AndroidBridge;
using Engine::Concat;
using Engine::Log;
using Engine::Value;

void SDKAlertMessage::ShowMessage(const std::string& message, const std::string& a_ok, Answered a_onResult)
{
    Enter({"ShowMessage", {message, a_ok}, std::move(a_onResult)});
}

void SDKAlertMessage::ShowMessageYESNO(const std::string& message, const std::string& a_yes,
                                       const std::string& a_no, Answered a_onResult)
{
    Log::Info("Show Alert Msg: " + message);
    Enter({"ShowMessageYESNO", {message, a_yes, a_no}, std::move(a_onResult)});
}

void SDKAlertMessage::ShowAlertDialog(const std::string& title, const std::string& message,
                                      const std::string& yesBtn, const std::string& noBtn,
                                      Answered a_onResult)
{
    Log::Info(Concat("ShowAlertDialog: ", title, " ", message, " ", yesBtn, " ", noBtn));
    Enter({"ShowAlertDialog", {title, message, yesBtn, noBtn}, std::move(a_onResult)});
}

void SDKAlertMessage::Enter(Dialog dialog)
{
    dialogs.push_back(std::move(dialog));
    if (dialogs.size() == 1)
    {
        ShowFirst();
    }
}

void SDKAlertMessage::ShowFirst()
{
    try
    {
        auto& android = AndroidBridge::Get();
        const Value message = android.Make("AlertMessage", {});
        Value::List texts;
        std::ranges::transform(dialogs.front().texts, std::back_inserter(texts), &Value::OfText);
        const auto show = [self = Engine::Ref(this), message, method = dialogs.front().method, texts,
                           receiver = GetNode().GetName()]
        {
            const bool isShown = Engine::Guard("a message box",
                                               [&]
                                               {
                                                   auto& phone = AndroidBridge::Get();
                                                   phone.CallOn(message, "Init", {Value::OfText(receiver)});
                                                   phone.CallOn(message, method, texts);
                                               });
            if (!isShown && self)
            {
                self->Finish(false);
            }
        };
        android.RunOnUiThread(show);
    }
    catch (const std::exception& error)
    {
        Log::Warning(error.what());
        Finish(false);
    }
}

void SDKAlertMessage::OnAlertMessageResult(const std::string& res)
{
    const std::string answer = Engine::ToLower(res);
    if (answer != "true" && answer != "false")
    {
        Log::Error("a message box was answered with " + res);
    }
    Finish(answer == "true");
}

void SDKAlertMessage::Finish(bool isYes)
{
    if (dialogs.empty())
    {
        return;
    }
    // It stays first until it is dealt with: what its answer asks waits in the line.
    const Answered answered = std::exchange(dialogs.front().answered, {});
    const Engine::Ref self(this); // the answer may end everything
    if (answered)
    {
        Engine::Guard("the answer of a message box", [&] { answered(isYes); });
    }
    if (!self)
    {
        return;
    }
    dialogs.pop_front();
    if (!dialogs.empty())
    {
        ShowFirst();
    }
}

} // namespace GameOrvani

DESCRIBE(GameOrvani::SDKAlertMessage, Engine::Component)
{
    Method("OnAlertMessageResult", &Self::OnAlertMessageResult);
}
