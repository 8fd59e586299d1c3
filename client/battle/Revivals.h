#pragma once

#include "client/battle/ActorList.h"

namespace TavGamePlay
{

class Battle;

/// Who of the player's fallen heroes gets up again in one battle. In some levels he pays for it, each time
/// more; in a race the first few get up by themselves.
class Revivals
{
public:
    /// What the next one costs: coins of its own as long as they last, else diamonds.
    struct Price
    {
        int amount = 0;
        bool isInCoins = false;
        bool canBePaid = false;
    };

    explicit Revivals(Battle& battle);
    static Revivals& Of(const Battle& battle);

    bool isOffered = false; // for a price
    int count = 0;          // that were paid for
    int coins = 0;          // what the player has to pay with
    int diamonds = 0;
    int leftTimes = 0; // by themselves

    /// `prices` as a level has them: base, step and cap in coins, then in diamonds.
    static int PriceOf(const std::vector<int>& prices, bool isInCoins, int revives);
    int GetPrice(bool isInCoins) const;
    Price GetPrice() const;
    /// He lies there, and the fight goes on.
    bool IsPossible(const Actor& fallen) const;
    bool CanBuy(const Actor& fallen) const { return IsPossible(fallen) && GetPrice().canBePaid; }
    void Buy(Actor& fallen);

    void OnFallen(Actor& actor);
    void Advance(float seconds);
    /// Until he gets up by himself, if he does.
    std::optional<float> GetTimeUntil(const Actor& fallen) const;
    bool IsExpected() const { return !rising.empty(); }

private:
    Battle& battle;
    struct Rising
    {
        Engine::Ref<Actor> actor;
        float time = 0; // left
    };
    std::vector<Rising> rising;
};

} // namespace TavGamePlay
