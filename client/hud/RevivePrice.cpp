/*
 * Works out the price of the next revival from the level's list, choosing coins when they suffice
 * and diamonds otherwise, and books the payment in battles run on the device.
 */
#include "client/hud/RevivePrice.h"
#include "client/base/Services.h"
#include "client/battle/BattleManager.h"
#include "client/records/MapLevelItem.h"

namespace Client
{

int RevivePrice::Of(const std::vector<int>& prices, bool isInCoins, int revives)
{
    const size_t first = isInCoins ? 0 : 3;
    // With base 10, step 5 and cap 30, the third revival costs 20 and the sixth 30, not 35. A list
    // too short for the currency makes it free.
    return prices.size() < first + 3 ? 0 : std::min(prices[first + 2], prices[first] + prices[first + 1] * revives);
}

RevivePrice RevivePrice::Now()
{
    const auto& battle = *Services::battleManager;
    const auto& prices = battle.GetLevel().RevivePrice;
    const int coins = Of(prices, true, battle.ReviveCount);
    if (battle.ReviveCoinBeforeBattle >= coins)
    {
        return {coins, true, true};
    }
    const int diamonds = Of(prices, false, battle.ReviveCount);
    return {diamonds, false, battle.DiamondBeforeBattle >= diamonds};
}

void RevivePrice::Pay() const
{
    auto& battle = *Services::battleManager;
    if (battle.IsClientBattle()) // elsewhere the server keeps the account
    {
        ++battle.ReviveCount;
        (isInCoins ? battle.ReviveCoinBeforeBattle : battle.DiamondBeforeBattle) -= amount;
    }
}

} // namespace Client
