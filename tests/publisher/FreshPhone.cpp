/*
 * Puts the publisher layer's shared state back to that of a phone without any history, and answers
 * its dialogs from a queue that the test fills. The constructor resets the singletons, the view
 * and the recorded calls, then installs a handler that notes each question and replies. The
 * handler holds a pointer to this object, so the destructor has to remove it.
 */
#include "tests/publisher/FreshPhone.h"
#include "client/publisher/analytics/OrvaniAnalytics.h"
#include "client/publisher/ChannelManager.h"
#include "client/publisher/phone/SDKSystemInfo.h"
#include "client/publisher/sdk/SDKData.h"
#include "client/publisher/standin/PluginStandIn.h"
#include "client/publisher/standin/ServiceNotes.h"
#include "client/publisher/wire/GameOrvaniString.h"
#include "engine/device/AndroidStandIn.h"

namespace Testing
{

using GameOrvani::PluginStandIn;

FreshPhone::FreshPhone()
{
    LumoplayChannel::ChannelManager::GetInstance().IsSDKTest = false;
    GameOrvani::SDKData::Forget();
    GameOrvani::OrvaniAnalytics::Forget();
    GameOrvani::SDKSystemInfo::Forget();
    GameOrvani::GameOrvaniString::SetLang(nullptr);
    GameOrvani::ServiceNotes::Take();
    GetView().Hide();
    PluginStandIn::Forget();
    dynamic_cast<Engine::AndroidStandIn&>(Engine::AndroidBridge::Get()).ForgetCalls();
    PluginStandIn::ask = [this](const PluginStandIn::Question& question, const PluginStandIn::Answer& answer)
    {
        questions.push_back(question.text);
        // With answers {false} the first question gets no and the second, finding the queue empty,
        // gets yes.
        const bool isYes = answers.empty() || answers.front();
        if (!answers.empty())
        {
            answers.pop_front();
        }
        // Comes last, when the queue has already moved on, so that a question raised from inside
        // the answer finds its own reply in front.
        answer(isYes);
    };
}

FreshPhone::~FreshPhone()
{
    PluginStandIn::ask = {};
}

GameOrvani::WebViewStandIn& FreshPhone::GetView()
{
    return dynamic_cast<GameOrvani::WebViewStandIn&>(GameOrvani::Outside<GameOrvani::WebView>::Get());
}

bool FreshPhone::Shows(const std::string& address)
{
    const auto& view = GetView();
    // The address may stand anywhere in the page's, so a path is enough.
    return !view.IsLoading() && view.IsShown() && view.GetAddress().find(address) != std::string::npos;
}

std::vector<std::string> FreshPhone::GetCalls(const std::string& start)
{
    std::vector<std::string> calls;
    for (const std::string& call :
         dynamic_cast<Engine::AndroidStandIn&>(Engine::AndroidBridge::Get()).GetCalls())
    {
        if (call.starts_with(start))
        {
            calls.push_back(call);
        }
    }
    return calls;
}

} // namespace Testing
