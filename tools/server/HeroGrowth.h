#pragma once

#include "engine/core/Json.h"

namespace Tools
{

class Accounts;

/// How heroes rise: by what they learn in fights, and by what the player gives them.
class HeroGrowth
{
public:
    using Json = Engine::Json;

    explicit HeroGrowth(Accounts& accounts) : accounts(accounts) {}

    /// As many levels as it is good for, which are returned; the rest is kept.
    int Learn(const Json& hero, int experience) const;
    /// Whether more of his shards lead to a star: those in the bag may be enough for all that he lacks.
    bool NeedsShards(const Json& game, const Json& hero) const;
    /// The reply to one who raises a hero; nothing for any other route. What changes is written into `game`.
    std::optional<Json> Take(std::string_view route, const Json& game, const Json& order) const;

private:
    std::optional<int> PriceStar(const Json& row) const;
    bool Drink(const Json& game, const Json& hero, const Json& order, const Json& reply) const;
    bool RaiseStar(const Json& game, const Json& hero, const Json& order, const Json& reply) const;
    bool RaiseQuality(const Json& game, const Json& hero, const Json& order, const Json& reply) const;
    static bool Weigh(const Json& game, const Json& hero, const Json& order, const Json& reply);

    Accounts& accounts;
};

} // namespace Tools
