#pragma once

#include "engine/core/Json.h"
#include "engine/core/Object.h"

namespace Client
{

class NetWorkConnection;

/// What the game asks the server: in turn, each request once the one before it is answered and handled, and
/// the game is entered.
class RequestQueue : public Engine::Object
{
public:
    using Json = Engine::Json;
    using Callback = std::function<void(bool ok, Json data)>;

    struct RequestData
    {
        std::string route;
        Json data; // gets the member "transId" when it is sent
        Callback action;
        int firstTransId = 0; // the server hears it as "repeats" when this goes out again
    };

    explicit RequestQueue(NetWorkConnection& connection) : connection(connection) {}

    /// The callback hears (true, "data") or (false, the whole reply), after the reply was merged into the
    /// player's data.
    void Request(const std::string& route, const Json& data, Callback action);
    /// At once, and without an answer. Lost while there is no connection.
    void Notify(const std::string& route, const Json& data);
    void CheckRequestQueue();
    /// `needDequeue`: it is the queue's first. Others pass the queue by.
    void DoRequestJob(const RequestData& request, bool needDequeue);
    /// Whether the reply counts; if not, the player is told why.
    bool CheckRequestCallBackState(const Json& reply, int transId);

    void OnFrame();
    /// Somebody has waited for too long.
    bool IsLate() const;
    /// What is under way is not waited for any more. It stays in the queue and is sent again; answers that
    /// come all the same still count.
    void GiveUp();
    /// There is a new connection.
    void OnConnecting();
    /// The player has logged out: no answer counts.
    void Clear();

    /// Of those that pass the queue by, one is waited for: the player is on his way into the game.
    bool IsEntering() const;
    /// Requests wait, and none is under way.
    bool IsStuck() const { return !isRequesting && !waiting.empty(); }
    std::vector<RequestData> GetWaiting() const;

    int lastTransId = 0;       // of all that was sent
    bool isRequesting = false; // the queue's first is under way

private:
    /// A request that went out. One that was given up goes out again, and then has two of these.
    struct Sent
    {
        std::shared_ptr<RequestData> request;
        bool isQueued = false;
        double waited = 0; // seconds
        int connection = 0;
        bool isGivenUp = false;
    };

    void Send(std::shared_ptr<RequestData> request, bool isQueued);
    bool IsAnyoneWaiting(const RequestData& request) const;
    void OnReply(int transId, const Json& reply);
    static void ShowRequestError(const Json& reply);

    NetWorkConnection& connection;
    std::deque<std::shared_ptr<RequestData>> waiting; // the one under way stays first until it is answered
    std::map<int, Sent> sent;                         // by transId
};

} // namespace Client
