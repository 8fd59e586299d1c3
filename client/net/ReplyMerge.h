#pragma once

#include "engine/core/Json.h"

namespace Client
{

/// Brings what the server adds to its replies into the player's data: clock, bag, heroes and so on. Always in
/// the same order, whatever the reply's.
struct ReplyMerge
{
    /// Of the reply to entering the game only the clock: the rest is that reply's own business.
    static void Merge(const Engine::Json& reply, bool isEnteringGame);
};

} // namespace Client
