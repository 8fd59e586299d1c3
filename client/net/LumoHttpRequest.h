#pragma once

#include "engine/core/Json.h"

namespace Engine
{
struct HttpReply;
}

namespace Client
{

/// Requests to the game gateway and the account service, enciphered both ways. Several may be under way. A
/// failure on the way asks the player whether to try again, and the callback waits for the outcome of that.
class LumoHttpRequest
{
public:
    using Callback = std::function<void(bool ok, Engine::Json data)>;
    using Fields = std::vector<std::pair<std::string, std::string>>;

    /// Of requests with a purpose only the newest counts. The others are void, with the questions that they
    /// have asked, and their callbacks never run.
    enum class Purpose
    {
        Any,
        VersionCheck,
        LogIn
    };
    /// Nobody waits for it any more.
    static void Void(Purpose purpose);

    static constexpr int AccountService = 2; // the address of any other URL type is the gateway's

    /// `body` is JSON text.
    static void CreateHttpRequest(const std::string& route, const std::string& body, const Callback& callback,
                                  int urlType, Purpose purpose = Purpose::Any);
    /// Uploads a file with some fields, in the open. One that cannot be read ends in the callback, with
    /// false.
    static void HttpPostData(const std::string& route, const std::string& fileKeyName,
                             const std::string& filePath, const Fields& fields, const Callback& callback,
                             int urlType);

    /// All that it takes to ask again.
    struct RequestState
    {
        std::string Route;
        std::string RequestInfoUnEncrytion;
        Callback callback;
        int URLType = 1;
        // Of an upload.
        std::string fileKeyName;
        std::string filePath;
        Fields fields;

        Purpose purpose = Purpose::Any;
        int turn = 0; // of those with that purpose; trying again makes no new one
    };
    /// Tells the player what is wrong; true for a reply that counts.
    static bool CheckHttpCallBackState(const RequestState& request, const Engine::Json& reply);
    /// A server that lets in only who has its settings file, and another file: the player is told whom to
    /// ask. False for all other troubles.
    static bool TellOtherSettings(const Engine::HttpReply& reply);

private:
    using State = std::shared_ptr<const RequestState>;

    static void Start(const State& state);
    static bool IsWanted(const RequestState& state);
    static void OnReply(const State& state, const Engine::HttpReply& reply);
    static void TellEnd(const State& state, int code, const std::string& text);
    static void AskToRetry(const State& state, const std::string& text);
};

} // namespace Client
