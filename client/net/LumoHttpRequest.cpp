/*
 * Posts requests to the gateway or the account service and brings the answers to their callbacks
 * on the main thread. All about a request travels in one shared RequestState: Start builds the
 * HTTP message from it, OnReply deciphers and checks the answer, and AskToRetry starts over with a
 * copy. A request with a purpose carries the turn in which it was made. IsWanted compares that
 * with the shared count before a reply leads to a panel or a callback, so a newer request silences
 * the older ones.
 */
#include "client/net/LumoHttpRequest.h"
#include "client/base/DoOnMainThread.h"
#include "client/base/Settings.h"
#include "client/config/DescriptionFormatter.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/SecurityAgent.h"
#include "client/net/UploadBody.h"
#include "client/ui/panels/ConfirmCancelPanel.h"
#include "client/ui/panels/UIManager.h"
#include "engine/core/Convert.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/Files.h"
#include "engine/net/Http.h"

namespace Client
{

using Engine::Json;
using TavSecurity::SecurityAgent;

namespace
{

// A purpose that hasn't been seen yet starts at 0, since operator[] puts a zero there.
std::map<LumoHttpRequest::Purpose, int> turns; // which one counts

/// Who waits.
std::string NameWait(const void* request)
{
    // The reply's handler holds the state, so its address stays unique while the request runs, and
    // the circles of several requests are told apart.
    return Engine::Concat("gateway request ", reinterpret_cast<uintptr_t>(request));
}

} // namespace

void LumoHttpRequest::CreateHttpRequest(const std::string& route, const std::string& body,
                                        const Callback& callback, int urlType, Purpose purpose)
{
    // Comes first, so that the turn read below is the new one: the second log-in makes turn 1 void
    // and carries turn 2 itself.
    Void(purpose);
    Start(std::make_shared<RequestState>(RequestState{.Route = route,
                                                      .RequestInfoUnEncrytion = body,
                                                      .callback = callback,
                                                      .URLType = urlType,
                                                      .purpose = purpose,
                                                      .turn = turns[purpose]}));
}

void LumoHttpRequest::Void(Purpose purpose)
{
    // Any stays at 0 and its requests carry 0, so they are wanted whatever else is asked.
    turns[purpose] += purpose != Purpose::Any ? 1 : 0;
}

bool LumoHttpRequest::IsWanted(const RequestState& state)
{
    return state.turn == turns[state.purpose];
}

void LumoHttpRequest::HttpPostData(const std::string& route, const std::string& fileKeyName,
                                   const std::string& filePath, const Fields& fields,
                                   const Callback& callback, int urlType)
{
    // Purpose and turn keep their defaults, Any and 0, so an upload can't be made void.
    Start(std::make_shared<RequestState>(
        RequestState{route, {}, callback, urlType, fileKeyName, filePath, fields}));
}

void LumoHttpRequest::Start(const State& state)
{
    const std::string& base =
        state->URLType == AccountService ? NetWorkConnection::HTTP_ACCOUNT_URL : NetWorkConnection::HTTP_URL;
    Engine::HttpRequest request{.url = base + state->Route, .method = "POST"};
    // A key name makes it an upload. The file is read anew at each attempt.
    if (!state->fileKeyName.empty())
    {
        const auto file = Engine::Files::Read(state->filePath);
        if (!file)
        {
            Engine::Log::Error("there is no file to upload: " + state->filePath);
            if (state->callback)
            {
                // Runs before Start() returns, and no waiting circle has been shown by then.
                state->callback(false, nullptr);
            }
            return;
        }
        const std::string boundary = UploadBody::MakeBoundary();
        request.headers = {{"Content-Type", "multipart/form-data; boundary=" + boundary}};
        request.body = UploadBody::Make(boundary, state->fileKeyName, state->filePath, *file, state->fields);
    }
    else
    {
        request.headers = {{"Content-Type", "text/plain"}};
        request.body = SecurityAgent::EncryptString(state->RequestInfoUnEncrytion);
    }
    Engine::Log::Info("Post: " + request.url);
    UIManager::ShowPanelLoadingCircle(false, NameWait(state.get()));
    Engine::Http::Send(std::move(request),
                       [state](const Engine::HttpReply& reply) { OnReply(state, reply); });
}

void LumoHttpRequest::OnReply(const State& state, const Engine::HttpReply& answer)
{
    // Stands before the check below, or the circle of a void request would stay on the screen.
    UIManager::HidePanelLoadingCircle(NameWait(state.get()));
    if (!IsWanted(*state))
    {
        return;
    }
    std::optional<Json> reply;
    // For an answer that came through, Parse() may replace this with its own words.
    std::string problem = answer.IsOk() ? "the answer cannot be read" : answer.Describe();
    if (answer.IsOk())
    {
        Engine::Guard(state->Route,
                      [&]
                      {
                          const auto text = SecurityAgent::DecodeString(answer.body);
                          reply = text ? Json::Parse(*text, &problem) : std::nullopt;
                      });
    }
    // Without a readable code the outcome stays open: the callback runs only if the player tries
    // again and that attempt brings an answer.
    if (!reply || !reply->IsObject() || !reply->Has("code"))
    {
        Engine::Log::Error(Engine::Concat("ReadCallBack: ", state->Route, ": ", problem));
        if (!TellOtherSettings(answer))
        {
            AskToRetry(state, DescriptionFormatter::GetInstance().DescFormat("ui_reconnect_network"));
        }
        return;
    }
    // A refusal only queues its panel here. The callback then gets false, together with the
    // reply's data.
    const bool ok = CheckHttpCallBackState(*state, *reply);
    // After the panel of a refusal, which waits in the same queue.
    DoOnMainThread::ExecuteOnMainThread(
        [state, ok, data = (*reply)["data"]]
        {
            // Asked a second time, since a newer request may have come while this job waited in
            // the queue.
            if (state->callback && IsWanted(*state))
            {
                state->callback(ok, data);
            }
        });
}

bool LumoHttpRequest::CheckHttpCallBackState(const RequestState& request, const Json& reply)
{
    // A copy of its own, because the queued job outlives the reference.
    const auto state = std::make_shared<const RequestState>(request);
    constexpr int success = 200;
    constexpr int serviceStopped = 1024;
    constexpr int noRetry = 1012;
    // A missing code, or one that is no integer, becomes 0 and counts as a refusal.
    const int code = reply["code"].IsInt() ? reply["code"].AsInt() : 0;
    if (code == success)
    {
        return true;
    }
    const std::string text = reply["data"].ToText();
    DoOnMainThread::ExecuteOnMainThread(
        [state, code, text]
        {
            if (!IsWanted(*state))
            {
                return;
            }
            const auto& texts = DescriptionFormatter::GetInstance();
            // 1024 opens the stop panel for any request. 1012 ends the version check and is a mere
            // tip elsewhere. Another code, say 500, is a tip for an account request (URL type 2)
            // and a question whether to retry for URL type 1.
            if (code == serviceStopped)
            {
                UIManager::ShowStopServicePanel(text);
            }
            else if (code == noRetry && state->purpose == Purpose::VersionCheck)
            {
                TellEnd(state, code, text);
            }
            else if (code == noRetry || state->URLType != 1)
            {
                UIManager::ShowTipPanel("RequestErrorPanel", {Engine::ToValue(code), Engine::ToValue(text)});
            }
            else
            {
                const std::string own = texts.DescFormat(Engine::Concat("request_error_", code));
                AskToRetry(state, !own.empty() ? own : texts.DescFormat("request_error_common"));
            }
        });
    return false;
}

bool LumoHttpRequest::TellOtherSettings(const Engine::HttpReply& reply)
{
    // It takes both: a reply marked as distrusted, and settings that name certificates. Otherwise
    // the trouble is left to the retry question.
    if (!reply.isDistrusted || Settings::GetText("server.certificates").empty())
    {
        return false;
    }
    const auto& texts = DescriptionFormatter::GetInstance();
    UIManager::Ask({.text = texts.DescFormat("notice_otherSettings"),
                    .confirm = &UIManager::ExitGame,
                    .confirmLabel = texts.DescFormat("ui_version_check_exit"),
                    .hasOneButton = true,
                    .comesUnasked = true});
    return true;
}

/// Nobody comes past the version check, and the tips' panels come later.
void LumoHttpRequest::TellEnd(const State& state, int code, const std::string& text)
{
    const auto& texts = DescriptionFormatter::GetInstance();
    const std::string own = texts.DescFormat(Engine::Concat("request_error_", code));
    // The game's own text for the code goes first, then the server's, then the common one. The
    // code follows in brackets, as in "(1012)".
    const std::string& said = !own.empty() ? own : text;
    UIManager::Ask({.text = Engine::Concat(!said.empty() ? said : texts.DescFormat("request_error_common"),
                                           " (", code, ")"),
                    .confirm = &UIManager::ExitGame,
                    .confirmLabel = texts.DescFormat("ui_version_check_exit"),
                    .hasOneButton = true,
                    .isOpen = [state] { return IsWanted(*state); },
                    .comesUnasked = true});
}

void LumoHttpRequest::AskToRetry(const State& state, const std::string& text)
{
    // The copy keeps purpose and turn, so it is wanted for just as long as the first attempt was,
    // and its new address gives the new wait a name of its own. isOpen ties the question to the
    // same turn.
    UIManager::Ask({.text = text,
                    .confirm = [state] { Start(std::make_shared<RequestState>(*state)); },
                    .confirmLabel = DescriptionFormatter::GetInstance().DescFormat("ui_button_retry"),
                    .hasOneButton = true,
                    .isOpen = [state] { return IsWanted(*state); },
                    .comesUnasked = true});
}

} // namespace Client
