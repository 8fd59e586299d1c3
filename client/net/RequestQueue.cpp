/*
 * Sends the game's requests to the server one at a time and hands each answer back to whoever
 * asked. Request puts an entry at the end of waiting, CheckRequestQueue sends the first when the
 * game is entered and nothing is under way, and OnReply, back on the main thread, takes it off,
 * merges the data, runs the callback and sends the next. Each sending gets its own transId and its
 * own entry in sent; a queued request sent twice is one shared object with two entries, which is
 * how a late second answer is told from the first.
 */
#include "client/net/RequestQueue.h"
#include "client/base/DoOnMainThread.h"
#include "client/base/NotificationCenter.h"
#include "client/net/GameLink.h"
#include "client/net/MaskedText.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/ReplyMerge.h"
#include "client/net/session/SessionClient.h"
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

std::string NameWait(int transId, const std::string& route)
{
    return Engine::Concat("request ", transId, ", ", route);
}

/// Changes of the player's data reach the scripts after the reply's callback, whatever becomes of that.
struct HeldDataEvents
{
    HeldDataEvents() { NotificationCenter::GetInstance().IsIGBBlocking = true; }
    ~HeldDataEvents()
    {
        const auto deliver = [] { NotificationCenter::GetInstance().CheckIGBEventsQueue(); };
        while (!Engine::Guard("data events", deliver)) // one that fails doesn't keep back the others
        {
        }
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

void RequestQueue::Request(const std::string& route, const Json& data, Callback action)
{
    waiting.push_back(std::make_shared<RequestData>(RequestData{route, data, std::move(action)}));
    if (waiting.back()->action)
    {
        for (const auto& [transId, request] : sent) // it waits for the one that is under way
        {
            if (request.isQueued && !request.isGivenUp)
            {
                UIManager::ShowPanelLoadingCircle(true, NameWait(transId, request.request->route));
            }
        }
    }
    CheckRequestQueue();
}

/// What nobody does anything with leaves the player alone: he writes the next line of a chat meanwhile.
bool RequestQueue::IsAnyoneWaiting(const RequestData& request) const
{
    return request.action ||
           std::ranges::any_of(waiting, [](const auto& one) { return one->action != nullptr; });
}

void RequestQueue::Notify(const std::string& route, const Json& data)
{
    if (!connection.GetLink().IsConnected())
    {
        return;
    }
    Json body = data.IsNull() ? Json::Object() : data;
    body.Set("transId", ++lastTransId);
    connection.GetLink().GetClient()->notify(route, body);
}

void RequestQueue::CheckRequestQueue()
{
    if (connection.IsInGame && IsStuck())
    {
        // Set before Send, so that nothing Send sets off can find the queue idle. The entry stays
        // first until OnReply pops it.
        isRequesting = true;
        Send(waiting.front(), true);
    }
}

void RequestQueue::DoRequestJob(const RequestData& request, bool needDequeue)
{
    // The queue's own object is sent, not the caller's copy, because OnReply compares pointers to
    // recognise the first. With an empty queue the flag is ignored and the copy goes out unqueued.
    const bool isFirst = needDequeue && !waiting.empty();
    Send(isFirst ? waiting.front() : std::make_shared<RequestData>(request), isFirst);
}

void RequestQueue::Send(std::shared_ptr<RequestData> request, bool isQueued)
{
    const int transId = ++lastTransId;
    UIManager::ShowPanelLoadingCircle(true, NameWait(transId, request->route), IsAnyoneWaiting(*request));
    if (request->data.IsNull())
    {
        request->data = Json::Object();
    }
    request->data.Set("transId", transId);
    Json body = request->data;
    // Sent first as 5, a request given up and sent again as 9 carries transId 9 and repeats 5; a
    // third sending as 12 still says 5.
    if (request->firstTransId != 0)
    {
        body = body.Clone(); // the caller may order something else by his own
        body.Set("repeats", request->firstTransId);
    }
    else
    {
        request->firstTransId = transId;
    }
    LogMessage("Request: ", request->route, body);
    const GameLink& link = connection.GetLink();
    sent[transId] = {.request = request, .isQueued = isQueued, .connection = link.GetNumber()};
    if (link.GetClient() == nullptr)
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
    if (!Engine::Guard(request->route, [&] { link.GetClient()->request(request->route, body, answered); }))
    {
        answered(Json::Object({{"code", 0}})); // it can never go out, which is as good as refused
    }
}

void RequestQueue::OnReply(int transId, const Json& reply)
{
    // Taking the entry out makes a second answer to the same number find nothing. It also keeps
    // the request alive after pop_front below.
    const auto found = sent.extract(transId);
    if (found.empty())
    {
        return; // the player has logged out
    }
    const Sent& answered = found.mapped();
    RequestData& request = *answered.request;
    UIManager::HidePanelLoadingCircle(NameWait(transId, request.route));
    // One that was sent twice is answered twice, and the second time somebody else's request is under way.
    const bool isFirst = answered.isQueued && !waiting.empty() && waiting.front() == answered.request;
    if (isFirst)
    {
        waiting.pop_front();
        isRequesting = false;
    }
    {
        const HeldDataEvents held;
        LogMessage("CallBack: ", request.route, reply);
        const bool ok = CheckRequestCallBackState(reply, transId);
        if (ok)
        {
            ReplyMerge::Merge(reply, request.route == "connector.playerHandler.enterGame");
        }
        // Say 5 was given up and sent again as 9. The answer to 5 still finds its request first,
        // pops it and runs the callback; a good one to 9 then merges its data but calls nobody.
        const Callback action =
            answered.isQueued && !isFirst ? nullptr : std::exchange(request.action, nullptr);
        if (action)
        {
            Engine::Guard(request.route, [&] { action(ok, ok ? reply["data"] : reply); });
        }
    }
    CheckRequestQueue();
}

bool RequestQueue::CheckRequestCallBackState(const Json& reply, int transId)
{
    // Both must match: a reply with code 200 but transId 8 fails for request 7, and a callback
    // that is due hears false.
    if (reply["code"] == Json(Success) && reply["transId"] == Json(transId))
    {
        return true;
    }
    DoOnMainThread::ExecuteOnMainThread([reply] { ShowRequestError(reply); });
    return false;
}

void RequestQueue::ShowRequestError(const Json& reply)
{
    const std::string text = reply["data"].ToText();
    if (reply["code"] == Json(ServiceStopped))
    {
        UIManager::ShowStopServicePanel(text);
        return;
    }
    // A code that is not an integer is shown as 0.
    const int code = reply["code"].IsInt() ? reply["code"].AsInt() : 0;
    UIManager::ShowTipPanel("RequestErrorPanel", {Engine::ToValue(code), Engine::ToValue(text)});
}

/// The circle counts too, but only while it is shown.
void RequestQueue::OnFrame()
{
    // While IsReceiving holds, nobody's time runs: 20 seconds waited, 15 receiving and 9 more make
    // 29, still under TimeOut.
    const double passed = connection.GetLink().IsReceiving() ? 0 : Engine::Time::UnscaledDelta();
    for (auto& [transId, request] : sent)
    {
        request.waited += passed;
    }
}

bool RequestQueue::IsLate() const
{
    return std::ranges::any_of(sent, [](const auto& entry)
                               { return !entry.second.isGivenUp && entry.second.waited >= TimeOut; });
}

// The entries stay in sent, so late answers still find their request. isRequesting is left as it
// is, so nothing is sent again from here.
void RequestQueue::GiveUp()
{
    for (auto& [transId, request] : sent)
    {
        request.isGivenUp = true;
        UIManager::HidePanelLoadingCircle(NameWait(transId, request.request->route));
    }
}

/// Answers of the last one may still be on their way through the dispatcher.
void RequestQueue::OnConnecting()
{
    // With the new number 5, entries of connection 4 stay and those of 3 or lower go.
    std::erase_if(sent, [last = connection.GetLink().GetNumber() - 1](const auto& entry)
                  { return entry.second.connection < last; });
}

void RequestQueue::Clear()
{
    // Comes first, since hiding the circles needs the entries. lastTransId runs on, so an answer
    // from before the log-out can't match a later request.
    GiveUp();
    sent.clear();
    waiting.clear();
    isRequesting = false;
}

bool RequestQueue::IsEntering() const
{
    return std::ranges::any_of(sent, [](const auto& entry)
                               { return !entry.second.isQueued && !entry.second.isGivenUp; });
}

std::vector<RequestQueue::RequestData> RequestQueue::GetWaiting() const
{
    // Copies in queue order, the one under way included. firstTransId goes along, so a copy of one
    // already sent still names its first number.
    std::vector<RequestData> requests;
    std::ranges::transform(waiting, std::back_inserter(requests),
                           [](const auto& request) { return *request; });
    return requests;
}

} // namespace Client
