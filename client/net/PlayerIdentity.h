#pragma once

#include "engine/core/Json.h"

namespace Client
{

/// Who the player is to the server.
struct PlayerIdentity
{
    std::string Channel;
    std::string UUID; // the device's
    std::string UserId;
    std::string Token;
    int Zone = 0;
    std::string AuthToken;
    int UID = 0;
    Engine::Json Connector; // "host" and "port" of the game connection

    static std::string GetTimeStap();
    /// What a request of that moment is signed with.
    std::string GetSig(const std::string& timeStamp) const;
};

} // namespace Client
