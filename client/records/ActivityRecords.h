#pragma once

#include "client/records/Record.h"

namespace Client
{

struct ActivityRewardItem : Record
{
    static constexpr auto Table = "activity_reward";
    FIELD(int, ItemID, "id");
    FIELD(IntMap, Reward, "reward");
    FIELD(IntMap, SpecialReward, "specialReward");
};

struct ActivityTextureItem : Record
{
    static constexpr auto Table = "activity_texture";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, Type, "type");
    FIELD(Text, Path, "path");
};

struct ActivityGiftItem : Record
{
    static constexpr auto Table = "activity_gift";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, Tag, "giftTag");
    FIELD(int, CurrencyType, "currencyType");
    FIELD(int, Price, "price");
    FIELD(int, VipLimit, "vipLimit");
    FIELD(int, BuyLimitType, "buyLimitType");
    FIELD(int, BuyLimitCount, "buyLimitCount");
    FIELD(int, ShowItemId, "showItemId");
    FIELD(float, Discount, "discount");
    FIELD(Text, Name, Localized("name"));
    FIELD(int64_t, DiscountStartTime, "discountStartTime", TimeStampOf);
    FIELD(int64_t, DiscountEndTime, "discountEndTime", TimeStampOf);
    FIELD(Text, StartTime);
    FIELD(Text, EndTime);
    FIELD(Ints, MonthCardLimit, "monthCardLimit");
    FIELD(IntRows, Items, "items");

private:
    /// Seconds since 1970 of a date text in the device's zone; 0 for none.
    static int64_t TimeStampOf(const Text& date);
};

/// DicPrivilege holds the rows of Privilege by their first number.
struct ActivityMonthCard : Record
{
    using ValuesById = std::vector<std::pair<int, float>>;

    static constexpr auto Table = "month_card";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(int, Duration, "duration");
    FIELD(IntRows, Rewards, "rewards");
    FIELD(IntRows, DailyRewards, "dailyRewards");
    FIELD(int, MaxTime, "maxTime");
    FIELD(Text, BackGround, "backGround");
    FIELD(Text, ICON, "icon");
    FIELD(Text, NumberImage, "numWords");
    FIELD(FloatRows, Privilege, "privilege");
    FIELD(int, PrivilegeCount, [this] { return static_cast<int>(Privilege.size()); });
    FIELD(ValuesById, DicPrivilege, "privilege", PrivilegesOf);

private:
    static ValuesById PrivilegesOf(const FloatRows& rows);
};

struct OpenActivityConditionItem : Record
{
    static constexpr auto Table = "open_activity_condition";
    FIELD(int, ItemID, "id");
    FIELD(int, LevelLimit, "levelLimit");
    FIELD(Ints, TimeLimit, "timeLimit");
};

struct FinanceRewardItem : Record
{
    static constexpr auto Table = "finance_reward";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, LevelLimit, "levelLimit");
    FIELD(int, Reward, "reward");
};

struct ExchangeRewardItem : Record
{
    static constexpr auto Table = "exchange_reward";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, ExchangeCount, "exchangeCount");
    FIELD(IntMap, ExchangeNeedItem, "item");
    FIELD(IntMap, ExchangedItem, "reward");
};

struct EnergyRewardItem : Record
{
    static constexpr auto Table = "energy_reward";
    FIELD(int, ItemID, "id");
    FIELD(int, StartTime, "startTime");
    FIELD(int, EndTime, "endTime");
    FIELD(IntMap, Reward, "reward");
    FIELD(int, ConsumeDiammond, "consumeDiammond");
};

struct BuyCoinRewardItem : Record
{
    static constexpr auto Table = "buy_coin_reward";
    FIELD(int, ItemID, "id");
    FIELD(int, Count, "count");
    FIELD(IntMap, Reward, "reward");
};

} // namespace Client
