#pragma once

#include "engine/core/Event.h"
#include "engine/core/Json.h"

namespace Client
{

/// Notes to the game server from those who know no connection. Nobody waits for an answer; without a
/// connection they are lost.
struct ServerNotes
{
    static inline Engine::Event<const std::string&, const Engine::Json&> Sent;
};

} // namespace Client
