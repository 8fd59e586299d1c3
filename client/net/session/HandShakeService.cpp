/*
 * Builds the JSON greeting that opens a connection and checks the reply; Protocol sends the one
 * and takes route numbers and heartbeat seconds from what ReadReply() returns.
 */
#include "client/net/session/HandShakeService.h"

namespace Client
{

using Engine::Json;

Json HandShakeService::MakeRequest(const Json& user)
{
    return Json::Object({{"sys", Json::Object({{"version", Version}, {"type", Type}})},
                         {"user", user.IsNull() ? Json::Object() : user}});
}

Json HandShakeService::ReadReply(const Json& reply)
{
    if (!reply.IsObject() || reply["code"] != Json(200) || !reply["sys"].IsObject())
    {
        throw std::runtime_error("Handshake error! Please check your handshake config.");
    }
    return reply["sys"];
}

} // namespace Client
