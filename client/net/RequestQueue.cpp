#include "client/base/DoOnMainThread.h"
#include "client/base/NotificationCenter.h"
#include "client/base/Services.h"
#include "client/config/DescriptionFormatter.h"
#include "client/net/MaskedText.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/ReplyMerge.h"
#include "client/net/session/SessionClient.h"
#include "client/script/CoreBindLua.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/scene/Time.h"

namespace Client
{

using TavNotification::NotificationCenter;

namespace
{

constexpr double TimeOut = 30;
constexpr int Success = 200;
constexpr int ServiceStopped = 1024;

std::string NameWait(int transId)
{
    return Engine::Concat("request ", transId);
}

/// Changes of the player's data reach the scripts after the reply's callback, whatever becomes of that.
struct HeldDataEvents
{
    HeldDataEvents() { NotificationCenter::GetInstance().IsIGBBlocking = true; }
    ~HeldDataEvents()
    {
        Engine::Guard("data events", [] { NotificationCenter::GetInstance().CheckIGBEventsQueue(); });
    }
};

void LogMessage(const char* what, const std::string& route, const Engine::Json& message)
{
    if (Engine::Log::IsOn())
    {
        Engine::Log::Info(Engine::Concat(what, route, " : \n", MaskedText(message)));
    }
}

} // namespace

void NetWorkConnection::Request(const std::string& route, const Json& data, Callback action, bool)
{
    _queueRD.push_back(std::make_shared<RequestData>(RequestData{route, data, std::move(action)}));
    CheckRequestQueue();
}

void NetWorkConnection::Notify(const std::string& route, const Json& data)
{
    if (!_sessionClient || !_sessionClient->IsConnected())
    {
        return;
    }
    Json body = data.IsNull() ? Json::Object() : data;
    body.Set("transId", ++_transId);
    _sessionClient->notify(route, body);
}

void NetWorkConnection::CheckRequestQueue()
{
    if (IsInGame && !_isRequseting && !_queueRD.empty())
    {
        _isRequseting = true;
        Send(_queueRD.front(), true);
    }
}

void NetWorkConnection::DoRequestJob(const RequestData& request, bool needDequeue)
{
    const bool isFirst = needDequeue && !_queueRD.empty();
    Send(isFirst ? _queueRD.front() : std::make_shared<RequestData>(request), isFirst);
}

void NetWorkConnection::Send(std::shared_ptr<RequestData> request, bool isQueued)
{
    const int transId = ++_transId;
    UIManager::ShowPanelLoadingCircle(true, NameWait(transId));
    if (request->data.IsNull())
    {
        request->data = Json::Object();
    }
    request->data.Set("transId", transId);
    LogMessage("Request: ", request->route, request->data);
    sent[transId] = {request, transId, isQueued, Engine::Time::UnscaledNow(), connection};
    if (!_sessionClient)
    {
        return; // lost, like one on a dead connection: its time runs out
    }
    // On the network's thread there is only the number.
    const auto answered = [self = Engine::Ref(this), transId](const Json& reply)
    {
        DoOnMainThread::ExecuteOnMainThread(
            [self, transId, reply]
            {
                if (self)
                {
                    self->OnReply(transId, reply);
                }
            });
    };
    try
    {
        _sessionClient->request(request->route, request->data, answered);
    }
    catch (...)
    {
        // It can never go out, and must not keep the others.
        UIManager::HidePanelLoadingCircle(NameWait(transId));
        sent.erase(transId);
        if (isQueued)
        {
            _queueRD.pop_front();
            _isRequseting = false;
        }
        throw;
    }
}

void NetWorkConnection::OnReply(int transId, const Json& reply)
{
    const auto found = sent.extract(transId);
    if (found.empty())
    {
        return; // the player has logged out
    }
    const Sent& answered = found.mapped();
    RequestData& request = *answered.request;
    UIManager::HidePanelLoadingCircle(NameWait(transId));
    // One that was sent twice is answered twice, and the second time somebody else's request is under way.
    const bool isFirst = answered.isQueued && !_queueRD.empty() && _queueRD.front() == answered.request;
    if (isFirst)
    {
        _queueRD.pop_front();
        _isRequseting = false;
    }
    {
        const HeldDataEvents held;
        LogMessage("CallBack: ", request.route, reply);
        const bool ok = CheckRequestCallBackState(reply, transId);
        if (ok)
        {
            ReplyMerge::Merge(reply, request.route == "connector.playerHandler.enterGame");
        }
        const Callback action =
            answered.isQueued && !isFirst ? nullptr : std::exchange(request.action, nullptr);
        if (action)
        {
            Engine::Guard(request.route, [&] { action(ok, ok ? reply["data"] : reply); });
        }
    }
    CheckRequestQueue();
}

bool NetWorkConnection::CheckRequestCallBackState(const Json& reply, int transId)
{
    if (reply["code"] == Json(Success) && reply["transId"] == Json(transId))
    {
        return true;
    }
    DoOnMainThread::ExecuteOnMainThread(
        [self = Engine::Ref(this), reply]
        {
            if (self)
            {
                self->ShowRequestError(reply);
            }
        });
    return false;
}

void NetWorkConnection::ShowRequestError(const Json& reply)
{
    const std::string text = reply["data"].ToText();
    if (reply["code"] == Json(ServiceStopped))
    {
        UIManager::ShowStopServicePanel(text);
        return;
    }
    const int code = reply["code"].IsInt() ? reply["code"].AsInt() : 0;
    UIManager::ShowTipPanel("RequestErrorPanel", {Engine::ToValue(code), Engine::ToValue(text)});
}

bool NetWorkConnection::IsReceiving() const
{
    return _sessionClient && _sessionClient->IsReceiving();
}

/// The circle counts too, but only while it is shown.
void NetWorkConnection::GiveUpLateRequests()
{
    const double now = Engine::Time::UnscaledNow();
    if (IsReceiving())
    {
        for (auto& [transId, request] : sent)
        {
            request.time += Engine::Time::UnscaledDelta();
        }
    }
    const bool isLate =
        std::ranges::any_of(sent, [now](const auto& entry)
                            { return !entry.second.isGivenUp && now - entry.second.time >= TimeOut; });
    if (isLate || (handshakeStart > 0 && now - handshakeStart >= TimeOut))
    {
        RequestTimeOut();
    }
}

/// What is under way is not waited for any more. Answers that come all the same still count.
void NetWorkConnection::StopWaiting()
{
    handshakeStart = 0;
    UIManager::HidePanelLoadingCircle("log-in");
    for (auto& [transId, request] : sent)
    {
        request.isGivenUp = true;
        UIManager::HidePanelLoadingCircle(NameWait(transId));
    }
}

void NetWorkConnection::RequestTimeOut()
{
    _isRequseting = false;
    StopWaiting();
    if (CoreBindLua::GetInstance().IsLuaStartupSuccess)
    {
        UIManager::ShowTipPanel("ReConnectNetWorkPanel");
        return;
    }
    const auto& texts = DescriptionFormatter::GetInstance();
    UIManager::Ask({.text = texts.DescFormat("ui_reconnect_network"),
                    .confirm =
                        [self = Engine::Ref(this)]
                    {
                        if (self)
                        {
                            self->SwitchNetWork();
                        }
                    },
                    .confirmLabel = texts.DescFormat("ui_button_retry"),
                    .hasOneButton = true});
}

} // namespace Client
