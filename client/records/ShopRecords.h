/*
 * Maps the tables of shops, goods, auctions and cards to typed records. Only ShopBaseItem converts
 * a cell, looking its unlock level up in the global settings. Start and end times stay text, so
 * whoever compares them must parse them first. Prices, limits and level ranges are likewise only
 * carried here, and applying them is left to the callers.
 */
#pragma once

#include "client/records/Record.h"

namespace Client
{

struct ShopBaseItem : Record
{
    static constexpr auto Table = "shop_base";
    FIELD(int, ItemID, "id");
    // The cell holds the name of a global setting, and SettingOf puts that setting's number here.
    // The member is a plain int, so a setting changed later shows only in a record that is read
    // anew.
    FIELD(int, UnlockLevel, "unlockLevel", SettingOf);
    FIELD(int, RefreshCD, "autoRefreshCd");
    FIELD(int, RefreshCountCap, "refreshCountCap");
    FIELD(int, Currency, "refreshCurrency");
    FIELD(int, HotSaleGoods, "hotSaleGoods");
    FIELD(int, HotSaleDisplayLimit, "hotSaleDisplayLimit");
    FIELD(Ints, RefreshPrice, "refreshPrice");

private:
    static int SettingOf(const Text& key);
};

struct ShopItem : Record
{
    static constexpr auto Table = "shop_item";
    FIELD(int, ItemID, "id");
    // ItemID is the id of the shop row, this is the number in its itemId column: the two must not
    // be swapped in a lookup.
    FIELD(int, ShopItemID, "itemId");
    FIELD(int, Count, "count");
    FIELD(int, Price, "price");
    FIELD(int, RequireLevel, "requireLevel");
    FIELD(int, RequireVip, "requireVip");
    FIELD(float, Discount, "discount");
    FIELD(int, CurrencyType, "currencyType");
    FIELD(int, BuyCount, "countLimit");
};

struct AuctionItem : Record
{
    static constexpr auto Table = "auction_item";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, AuctionItemID, "itemId");
    FIELD(int, Count, "count");
    FIELD(int, Condition, "condition");
    FIELD(int, InitPrice, "initPrice");
    FIELD(int, MaxPrice, "maxPrice");
    FIELD(int, InitPrice2, "initPrice2");
    FIELD(int, MaxPrice2, "maxPrice2");
};

struct AllianceShopItem : Record
{
    static constexpr auto Table = "alliance_shop";
    FIELD(int, ItemID, "id");
    FIELD(int, Cost, "cost");
    // A plain number from unlockCondition, not the name of a setting as in ShopBaseItem.
    FIELD(int, UnlockLevel, "unlockCondition");
    FIELD(float, Discount, "discount");
    FIELD(int, GoodsCount, "goodsCount");
};

struct CoinCardItem : Record
{
    static constexpr auto Table = "card_coin";
    FIELD(int, ItemID, "id");
    FIELD(Text, StartTime, "startTime");
    FIELD(Text, EndTime, "endTime");
    FIELD(int, RewardId, "rewardId");
    FIELD(int, MinLevel, "minLevel");
    FIELD(int, MaxLevel, "maxLevel");
    FIELD(int, PreviewLevel, "previewLevel");
};

struct CoinCardAdvItem : CoinCardItem
{
    // Hides the Table of CoinCardItem, so the inherited columns are read from this table instead.
    static constexpr auto Table = "card_coin_adv";
};

struct DiamondCardItem : Record
{
    static constexpr auto Table = "card_diamond";
    FIELD(int, ItemID, "id");
    FIELD(Text, StartTime, "startTime");
    FIELD(Text, EndTime, "endTime");
    FIELD(int, RewardId, "rewardId");
    FIELD(int, ConditionType, "conditionType");
    FIELD(int, ConditionValue, "conditionValue");
    FIELD(int, MinLevel, "minLevel");
    FIELD(int, MaxLevel, "maxLevel");
    FIELD(int, PreviewLevel, "previewLevel");
};

// Stands apart from DiamondCardItem: it names no minLevel, maxLevel or previewLevel column, which
// inherited members would ask of this table.
struct DiamondCardAdvItem : Record
{
    static constexpr auto Table = "card_diamond_adv";
    FIELD(int, ItemID, "id");
    FIELD(Text, StartTime, "startTime");
    FIELD(Text, EndTime, "endTime");
    FIELD(int, RewardId, "rewardId");
    FIELD(int, ConditionType, "conditionType");
    FIELD(int, ConditionValue, "conditionValue");
};

struct VipCardItem : Record
{
    static constexpr auto Table = "card_vip";
    FIELD(int, ItemID, "id");
    FIELD(Text, StartTime, "startTime");
    FIELD(Text, EndTime, "endTime");
    FIELD(Ints, ShowItems, "showItems");
};

} // namespace Client
