/*
 * Brings fallen fighters back in two separate ways, both ending in BattleRunner::ReviveActor.
 * Bought revivals depend on the kind of level and cost coins or else diamonds, at a price that
 * changes with the number already bought. Free ones exist only in races: OnFallen queues a fallen
 * player and Advance revives him once his wait is over, so it must be called regularly with the
 * time that has passed.
 */
#include "client/battle/Revivals.h"
#include "client/actors/Actor.h"
#include "client/battle/BattleRunner.h"
#include "client/battle/Fighters.h"
#include "client/config/GlobalSetting.h"
#include "client/heroes/BattleTerms.h"
#include "client/playerdata/DataCenterManager.h"
#include "client/playerdata/InstanceDataManager.h"
#include "client/records/LevelRecords.h"
#include "client/records/MapLevelItem.h"
#include "client/services/LMUtilities.h"
#include "engine/scene/Time.h"

namespace TavGamePlay
{

namespace
{

bool AreSold(MapLevelTypes type)
{
    // With the function that switches it off.
    constexpr std::pair<MapLevelTypes, int> levels[] = {
        {MapLevelTypes::Map_General, 69},         {MapLevelTypes::Map_Elite, 70},
        {MapLevelTypes::Map_BossChallenge, 71},   {MapLevelTypes::Map_Team_Instance, 72},
        {MapLevelTypes::Map_Team3p_Instance, 73}, {MapLevelTypes::Map_World_Boss, 74}};
    // A type missing from the list offers no revival; a listed one does unless its toggle is on.
    const auto* const found = std::ranges::find(levels, type, &std::pair<MapLevelTypes, int>::first);
    return found != std::end(levels) && !Client::LMUtilities::CheckToggleState(found->second);
}

} // namespace

Revivals::Revivals(Battle& battle)
    : isOffered(AreSold(Client::BattleTerms::Of(battle).GetLevel().MapType)), battle(battle)
{
    constexpr int reviveCoin = 14;
    // Both balances are read once; Buy then lowers these copies.
    coins = Client::InstanceDataManager::GetInstance().GetInventoryCount(reviveCoin);
    diamonds = Client::DataCenterManager::GetInstance().GetNumberByKey("player_info&&diamond");
    if (Client::BattleTerms::Of(battle).IsRace())
    {
        leftTimes = TavAux::GlobalSetting::GetIntByName("raceChallengeMaxReviveCount");
    }
}

// For a price.

int Revivals::PriceOf(const std::vector<int>& prices, bool isInCoins, int revives)
{
    // The list holds start, step and highest price, first for coins and then for diamonds. With
    // 10, 5, 30 and two revivals bought, the next costs 10 + 5 * 2 = 20; after six it stops at 30.
    // A list too short for its group gives 0.
    const size_t first = isInCoins ? 0 : 3;
    return prices.size() < first + 3
               ? 0
               : std::min(prices[first + 2], prices[first] + prices[first + 1] * revives);
}

int Revivals::GetPrice(bool isInCoins) const
{
    return PriceOf(Client::BattleTerms::Of(battle).GetLevel().RevivePrice, isInCoins, count);
}

Revivals::Price Revivals::GetPrice() const
{
    // Coins go first. If they fall short the price is quoted in diamonds, and the last value tells
    // whether those suffice.
    if (const int price = GetPrice(true); coins >= price)
    {
        return {price, true, true};
    }
    const int price = GetPrice(false);
    return {price, false, diamonds >= price};
}

bool Revivals::IsPossible(const Actor& fallen) const
{
    const BattleRunner* const runner = BattleRunner::Of(battle);
    return isOffered && fallen.IsDead() && runner != nullptr && runner->CanReviveNow();
}

void Revivals::Buy(Actor& fallen)
{
    if (!CanBuy(fallen))
    {
        return;
    }
    if (Client::BattleTerms::Of(battle).IsClientBattle()) // elsewhere the server keeps the account
    {
        // Taken before count goes up, as the price depends on it.
        const Price price = GetPrice();
        ++count;
        (price.isInCoins ? coins : diamonds) -= price.amount;
    }
    BattleRunner::Of(battle)->ReviveActor(fallen);
}

// By themselves.

void Revivals::OnFallen(Actor& actor)
{
    constexpr float wait = 3;
    const ActorList& team = Fighters::Of(battle).players;
    // One who is already waiting does not use up a second turn.
    if (leftTimes > 0 && !GetTimeUntil(actor) &&
        std::ranges::find(team, &actor, &Engine::Ref<Actor>::Get) != team.end())
    {
        --leftTimes;
        rising.push_back({Engine::Ref(actor), wait - Engine::Time::Delta()});
    }
}

void Revivals::Advance(float seconds)
{
    // Those due are copied and leave the queue before anyone is revived, so a revival that changes
    // the queue cannot disturb a loop over it.
    std::vector<Rising> due;
    for (Rising& one : rising)
    {
        one.time = std::max(one.time - seconds, 0.0f);
        if (one.time == 0)
        {
            due.push_back(one);
        }
    }
    std::erase_if(rising, [](const Rising& one) { return one.time == 0 || !one.actor; });
    for (const Rising& one : due)
    {
        // He may have been brought back another way while he waited.
        if (one.actor && one.actor->IsDead())
        {
            BattleRunner::Of(battle)->ReviveActor(*one.actor);
        }
    }
}

std::optional<float> Revivals::GetTimeUntil(const Actor& fallen) const
{
    const auto found = std::ranges::find(rising, &fallen, [](const Rising& one) { return one.actor.Get(); });
    return found != rising.end() ? std::optional(found->time) : std::nullopt;
}

} // namespace TavGamePlay
