#pragma once

namespace Client
{

/// What it costs to bring a fallen hero back: each time more, first in coins of its own, else in diamonds.
struct RevivePrice
{
    int amount = 0;
    bool isInCoins = false;
    bool canBePaid = false;

    /// `prices` as a level has them: base, step and cap in coins, then in diamonds.
    static int Of(const std::vector<int>& prices, bool isInCoins, int revives);
    static RevivePrice Now();
    void Pay() const;
};

} // namespace Client
