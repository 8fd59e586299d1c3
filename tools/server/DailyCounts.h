#pragma once

#include "engine/core/Json.h"

namespace Tools
{

/// What a player may do so many times a day: the account's "today". A day begins at midnight where the server
/// is.
class DailyCounts
{
public:
    static constexpr auto Bought = "bought";   // by the ware's id
    static constexpr auto Paid = "paid";       // by the kind of cart
    static constexpr auto Greeted = "greeted"; // as number 0; the client's own

    /// Changes are written into the reply, too.
    DailyCounts(Engine::Json ofGame, Engine::Json forReply)
        : game(std::move(ofGame)), reply(std::move(forReply))
    {
    }

    int Get(const std::string& what, int id) const;
    void Raise(const std::string& what, int id);

    /// Days since 1970 in the server's zone, which clients hear of.
    static int Today();
    /// Forgets what an earlier day has counted, and tells how many have begun since then: none when this one
    /// had already, also before the clock was set back.
    static int BeginDay(const Engine::Json& game);

private:
    Engine::Json game;
    Engine::Json reply;
};

} // namespace Tools
