/*
 * Plays the publisher's Android classes where there is no phone. The four Play methods are
 * registered by class name and get the called method's name with its arguments. Init calls store
 * the name of the object that wants the answers in `state`, and Send later passes results to it as
 * text, so they must come before the calls they serve. What a phone would ask its user goes
 * through Ask, which uses the `ask` hook if one is set and a dialog over the game otherwise.
 */
#include "client/publisher/standin/PluginStandIn.h"
#include "client/publisher/phone/SDKPermission.h"
#include "client/publisher/standin/Caption.h"
#include "client/publisher/standin/FloatingMenuPanel.h"
#include "client/publisher/standin/StandInPanel.h"
#include "client/publisher/wire/GameOrvaniString.h"
#include "client/publisher/wire/Preferences.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Background.h"
#include "engine/core/Convert.h"
#include "engine/core/Text.h"
#include "engine/device/AndroidObject.h"
#include "engine/device/AndroidStandIn.h"
#include "engine/device/Application.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Display.h"
#include "engine/io/Files.h"
#include "engine/widgets/Gui.h"
#include "engine/widgets/InterfaceCamera.h"

namespace GameOrvani
{

using Engine::AndroidStandIn;
using Engine::Json;
using Engine::Value;

namespace
{

// Initialising this constant does the registering. The calls are chained with &&, so a class is
// registered only if the ones before it succeeded.
const bool isPlayed = AndroidStandIn::Play("SDKProxyHelper", &PluginStandIn::PlayProxy) &&
                      AndroidStandIn::Play("AlertMessage", &PluginStandIn::PlayMessage) &&
                      AndroidStandIn::Play("GameOrvaniSDKPlugin", &PluginStandIn::PlayPlugin) &&
                      AndroidStandIn::Play("ShareChooser", &PluginStandIn::PlayChooser);

Value MakeObject(const char* className)
{
    return Engine::ToValue(std::make_shared<Engine::AndroidObject>(className));
}

void Send(const std::string& receiver, const char* method, const std::string& text)
{
    AndroidStandIn::AnswerTo(receiver, method, {Value::OfText(text)});
}

/// As a phone words it: nobody outside knows the permissions' names.
std::string NameUse(const std::string& permission)
{
    // "android.permission.CAMERA" becomes "CAMERA", looked up as "phone_use_CAMERA". A name
    // without a dot is used whole, because npos + 1 is 0.
    const std::string name = permission.substr(permission.rfind('.') + 1);
    const std::string key = "phone_use_" + name;
    const std::string use = StandInPanel::Say(key);
    // Getting the key itself back means that there is no text for it, and the general wording with
    // the bare name is used.
    return use != key ? use : StandInPanel::Say("phone_use", name);
}

const char* NameOf(bool value)
{
    return value ? "true" : "false";
}

/// Over everything, and not the game's own dialog: a phone's is answered whatever the game does.
void AskPlayer(const PluginStandIn::Question& question, const PluginStandIn::Answer& answer)
{
    static Engine::Ref<Engine::Node> dialog;
    if (!dialog)
    {
        dialog = StandInPanel::Add("TavPrefabs/UI/Windows/Generic/ConfirmCancelPanel");
    }
    if (!dialog)
    {
        // Without a dialog the question counts as refused, so that the asker still gets an answer.
        answer(false);
        return;
    }
    // The answer may ask the next question and show the same dialog again. That is why the later
    // step looks whether the dialog is active instead of simply clearing isCovered.
    const auto finish = [answer](bool isYes)
    {
        dialog->SetActive(false);
        // What lies below must not get the same tap.
        Engine::Background::Finish(Engine::Background::Open(),
                                   [] { Engine::Gui::isCovered = dialog && dialog->IsActive(); });
        answer(isYes);
    };
    Engine::Gui::isCovered = true;
    Engine::InterfaceCamera::Select(nullptr); // a phone's own dialog has the keys, whatever field is below
    // An empty `no` gives a dialog with one button, which is what StartBanner asks for.
    dialog->Get<Client::ConfirmCancelPanel>()->OnShowCompleted(
        Client::Question{.text = question.text,
                         .confirm = [finish] { finish(true); },
                         .cancel = [finish] { finish(false); },
                         .confirmLabel = question.yes,
                         .cancelLabel = question.no,
                         .hasOneButton = question.no.empty()}
            .ToValues());
}

} // namespace

PluginStandIn::State PluginStandIn::state;

// Receivers, granted permissions, refusals and the banner's mark all go back to their beginnings.
// The `ask` hook is not part of the state and stays.
void PluginStandIn::Forget()
{
    state = {};
}

// With the hook set no dialog appears, and the hook has to call `answer` itself, or the game goes
// on waiting.
void PluginStandIn::Ask(const Question& question, Answer answer)
{
    if (ask)
    {
        ask(question, std::move(answer));
    }
    else
    {
        AskPlayer(question, answer);
    }
}

Value PluginStandIn::PlayProxy(const std::string& method, const Value::List& arguments)
{
    // Too few arguments make `at` throw. A method that isn't known below is ignored and gives an
    // empty value.
    const auto text = [&arguments](size_t index) { return arguments.at(index).AsText(); };
    if (method == "instance")
    {
        return MakeObject("SDKProxyHelper");
    }
    if (method == "initBannerAndMenuObject")
    {
        state.menuReceiver = text(0);
    }
    else if (method == "initPermissionObject")
    {
        state.permissionReceiver = text(0);
    }
    else if (method == "initCaptureObject")
    {
        state.captureReceiver = text(0);
    }
    else if (method == "initMenu" || method == "initBanner")
    {
        (method == "initMenu" ? state.menu : state.banner) =
            Json::Parse(text(0)).value_or(nullptr)["message"];
    }
    else if (method == "startBanner")
    {
        StartBanner();
    }
    else if (method == "toggleMenu")
    {
        // The entries come from the last initMenu. The receiver is looked up when the player
        // chooses, not now, so a later initBannerAndMenuObject redirects the answers.
        FloatingMenuPanel::Toggle(arguments.at(0).AsBool(), state.menu["entries"],
                                  [](const char* answer, const std::string& chosen)
                                  { Send(state.menuReceiver, answer, chosen); });
    }
    else if (method == "hasPermission")
    {
        // An old "never ask" is taken back before the answer, so that asking again remains
        // possible. Only permissions allowed since the state was last cleared count as granted.
        ForgetRefusal(text(0));
        return Engine::ToValue(static_cast<int>(state.granted.contains(text(0)) ? PermissionResult::GRANTED
                                                                                : PermissionResult::DENY));
    }
    else if (method == "askPermission")
    {
        AskPermission(text(0));
    }
    else if (method == "startScreenShot")
    {
        Capture(text(0), text(1));
    }
    else if (method == "showProgressDialog")
    {
        // Showing and hiding use the same name, "publisher", so that the one undoes the other.
        Client::UIManager::ShowPanelLoadingCircle(false, "publisher");
    }
    else if (method == "dismissProgressDialog")
    {
        Client::UIManager::HidePanelLoadingCircle("publisher");
    }
    return {};
}

void PluginStandIn::StartBanner()
{
    const std::string text = state.banner["text"].ToText();
    // The banner is shown once until Forget. The exchange is reached only when there is a text, so
    // a call with an empty banner doesn't use up that one time. The receiver gets "none" at once,
    // or it would wait for a banner that never comes.
    if (text.empty() || std::exchange(state.isBannerShown, true))
    {
        Send(state.menuReceiver, "OnBannerResult", "none");
        return;
    }
    // There is only one button, so whichever way the dialog ends counts as "seen".
    Ask({text, state.banner["button"].ToText(), ""},
        [](bool) { Send(state.menuReceiver, "OnBannerResult", "seen"); });
}

/// "Never ask" would be for good: the phone's page that takes it back isn't there.
void PluginStandIn::ForgetRefusal(const std::string& permission)
{
    const std::string key = GameOrvaniString::MR_PERMISSION_PRE + permission;
    // Only NEVERASK is changed, into DENY; other stored results stay as they are.
    if (Preferences::ReadInt(key) == static_cast<int>(PermissionResult::NEVERASK))
    {
        Preferences::Write(key, static_cast<int>(PermissionResult::DENY));
    }
}

void PluginStandIn::AskPermission(const std::string& permission)
{
    // The permission is copied, since the player answers after this method has returned.
    const auto answered = [permission](bool isAllowed)
    {
        if (isAllowed)
        {
            state.granted.insert(permission);
        }
        else if (++state.refusals[permission] > 1)
        {
            PlayPlugin("toast", {Value::OfText(StandInPanel::Say("phone_refused", NameUse(permission)))});
        }
        // A question is answered with ALLOW, while hasPermission reports the same permission as
        // GRANTED.
        const auto result = isAllowed ? PermissionResult::ALLOW : PermissionResult::DENY;
        Send(state.permissionReceiver, "AskPermissionFromNative", Engine::ToText(static_cast<int>(result)));
    };
    Ask({StandInPanel::Say("phone_ask", NameUse(permission)), StandInPanel::Say("phone_allow"),
         StandInPanel::Say("phone_deny")},
        answered);
}

void PluginStandIn::Capture(const std::string& file, const std::string& user)
{
    const auto path = Engine::Application::persistentFolder / "Pictures" / (file + ".png");
    bool isStored = false;
    // The frame and the interface are drawn afresh before saving, since the last picture may still
    // hold the dialog.
    Engine::Camera::DrawFrame(); // without the dialog that was answered just now
    Engine::Gui::Draw();
    if (Engine::Display::IsOpen() && Engine::Display::SavePicture(path))
    {
        // The saved file is read back, given the user's name as its caption and written over
        // itself. The result is "true" only if that last writing worked, and the receiver hears of
        // a failure too.
        auto picture = Engine::Images::Read("captured screen", Engine::Files::Read(path).value_or(""));
        if (picture)
        {
            Caption::Write(*picture, user);
            isStored = Engine::Images::WritePng(path, *picture);
        }
    }
    Send(state.captureReceiver, "OnCaptureResult", NameOf(isStored));
}

Value PluginStandIn::PlayMessage(const std::string& method, const Value::List& arguments)
{
    if (method == "Init")
    {
        state.messageReceiver = arguments.at(0).AsText();
        return {};
    }
    // ShowAlertDialog passes title, text, yes and no, so its text is argument 1; the others begin
    // with the text. The title becomes a first line above it. With only text and yes there is no
    // index 2, so `no` is empty and the dialog has one button.
    const size_t first = method == "ShowAlertDialog" ? 1 : 0; // behind the title
    const std::string title = first > 0 ? arguments.at(0).AsText() + "\n" : "";
    Ask({title + arguments.at(first).AsText(), arguments.at(first + 1).AsText(),
         first + 2 < arguments.size() ? arguments[first + 2].AsText() : ""},
        [](bool isYes) { Send(state.messageReceiver, "OnAlertMessageResult", NameOf(isYes)); });
    return {};
}

Value PluginStandIn::PlayPlugin(const std::string& method, const Value::List& arguments)
{
    // AskPermission calls this directly as well. Before the interface exists there is nowhere to
    // show a tip, and the toast is dropped.
    if (method == "toast" && Client::UIManager::Instance)
    {
        Client::UIManager::ShowTipPanel("TextTipsPanel", arguments);
    }
    return method == "instance" ? MakeObject("GameOrvaniSDKPlugin") : Value();
}

Value PluginStandIn::PlayChooser(const std::string& method, const Value::List& arguments)
{
    if (method == "Init")
    {
        state.shareReceiver = arguments.at(0).AsText();
    }
    else if (method == "createChooser")
    {
        // Nothing is shared: the player is asked, and the receiver gets "0" for yes or "2" for no.
        Ask({StandInPanel::Say("phone_share", arguments.at(1).AsText()), StandInPanel::Say("phone_shareYes"),
             StandInPanel::Say("ui_button_cancel")},
            [](bool isYes) { Send(state.shareReceiver, "OnShareResult", isYes ? "0" : "2"); });
    }
    return {};
}

} // namespace GameOrvani
