#pragma once

#include "engine/core/Json.h"

namespace Client
{

/// The first words on a new connection: who speaks, then the server's numbers for routes and its heartbeat.
struct HandShakeService
{
    static constexpr const char* Version = "0.3.0";
    static constexpr const char* Type = "android";

    static Engine::Json MakeRequest(const Engine::Json& user);
    /// What the server's answer has under "sys". Throws for a refusal and for anything else.
    static Engine::Json ReadReply(const Engine::Json& reply);
};

} // namespace Client
