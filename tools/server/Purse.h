#pragma once

#include "engine/core/Json.h"

namespace Tools
{

/// What a player owns, by the numbers of items: coins, gems and energy, and what lies in his bag. Changes are
/// written into the reply, too.
class Purse
{
public:
    static constexpr int Coins = 1;
    static constexpr int Gems = 2;
    static constexpr int Experience = 4; // the player's: Accounts::Give has it, and the next
    static constexpr int HeroExperience = 5;

    Purse(Engine::Json ofGame, Engine::Json forReply) : game(std::move(ofGame)), reply(std::move(forReply)) {}

    int Count(int item) const;
    /// Takes with a negative count, and never more than there is.
    void Add(int item, int count);
    /// Each item by its number, and how many of it. False when something is missing: then nothing is taken.
    bool Pay(const std::vector<std::pair<int, int>>& price);

private:
    Engine::Json game;
    Engine::Json reply;
};

} // namespace Tools
