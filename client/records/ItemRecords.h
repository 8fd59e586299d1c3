/*
 * Declares the item records: the base row of an item and the tables that add what boxes, heroes,
 * donations, wishes, recipes and gifts need. Most fields come straight from a column. ItemItem and
 * MoneyGiftItem also ask StaticConfigManager for a record of another type by their own id, so they
 * depend on those tables too.
 */
#pragma once

#include "client/records/Record.h"
#include "client/records/StaticConfigManager.h"

namespace Client
{

enum class ConsumableType
{
    // ItemBox takes 2. The number 3 is left out, so RecipeProp needs its explicit 4; without it,
    // it would become 3.
    Exp = 1,
    ItemBox,
    RecipeProp = 4
};

enum class ItemBoxType
{
    // Counting starts at 1, which makes Rondom 2 and Choose 3. DESCRIBE_ENUM in the source file
    // repeats these spellings, so rename them in both places.
    Fixed = 1,
    Rondom,
    Choose
};

/// Where the icon of a drop flies to.
enum class ScreenPosType
{
    // Numbered by position: None is 0, Boss_CKL 1 and Boss_BuffBubble 2. An enumerator put in
    // between shifts those after it.
    None,
    Boss_CKL,
    Boss_BuffBubble
};

/// What using an item gives. Id -1 stands for items that cannot be used: it has no row.
struct ConsumableItem : Record
{
    static constexpr auto Table = "item_consumable";
    static RecordSource Open(int id) { return {id != -1 ? Table : nullptr, id}; }
    FIELD(int, ItemID, RequestedId());
    FIELD(int, Value, "value");
    FIELD(ConsumableType, Type, "type");
};

struct ItemItem : Record
{
    static constexpr auto Table = "item_base";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Desc, Localized("desc"));
    FIELD(Text, FuncDesc, "funcDesc");
    FIELD(Text, Icon, "icon"); // with the folder of the item's type
    /// "Png/Items/Money/"; nothing for types whose icons are named by their whole paths.
    static Text FindFolder(int type);
    FIELD(float, Price, "price");
    FIELD(int, Type, "type");
    FIELD(int, Quality, "quality");
    FIELD(int, SortID, "sortId");
    FIELD(int, Alliance, "alliance");
    FIELD(int, Wish, "wish");
    FIELD(Ints, DropLevel, "dropLevel");
    FIELD(IntRows, DropZone, "dropZone");
    FIELD(IntRows, GetWay, "getWay");
    FIELD(Ints, Shop, "shop");
    FIELD(Ints, CanUse, "canUse");
    // Reads ItemID and Type, so it has to stay declared below them. Item 501 with Type 1 asks for
    // consumable 501; with Type 2 it asks for -1, for which ConsumableItem::Open() names no table.
    FIELD(std::shared_ptr<const ConsumableItem>, Consumable,
          [this]
          { return StaticConfigManager::GetInstance().GetConsumableItemByItemID(Type == 1 ? ItemID : -1); });

protected:
    void Complete(RecordSource&) override;
};

struct ItemBoxItem : Record
{
    static constexpr auto Table = "item_box";
    // Comes from the row's own "id" column, unlike ItemItem, which takes the id it was asked for.
    FIELD(int, ItemID, "id");
    FIELD(ItemBoxType, Type, "type");
    FIELD(IntRows, BaseItem, "baseItem");
    FIELD(IntRows, ChooseItem, "chooseItem");
    FIELD(IntRows, RandomItem, "randomItem");
    FIELD(IntRows, WeightItem, "weightItem");
};

struct ItemHeroItem : Record
{
    static constexpr auto Table = "item_hero";
    FIELD(int, ItemID, "id");
    FIELD(int, HeroId, "heroId");
};

struct ItemDonateItem : Record
{
    static constexpr auto Table = "item_donate";
    FIELD(int, ItemID, "id");
    FIELD(int, ApplyCount, "applyCount");
    FIELD(int, DonateCount, "donateCount");
};

struct ItemWishItem : Record
{
    static constexpr auto Table = "item_wish";
    FIELD(int, ItemID, "id");
    FIELD(int, ApplyCount, "applyCount");
    FIELD(int, GiveCount, "giveCount");
    FIELD(int, Intimacy1, "intimacy1");
    FIELD(int, Intimacy2, "intimacy2");
};

struct RecipeItem : Record
{
    static constexpr auto Table = "item_recipe";
    FIELD(int, ItemID, "id");
    FIELD(Text, Name, Localized("name"));
    FIELD(int, Grade, "grade");
    FIELD(int, Type, "type");
    FIELD(Floats, SpendTime, "spendTime");
    FIELD(int, HeroLimit, "heroLimit");
    FIELD(Ints, Proficiency, "proficiency");
    FIELD(int, ProficiencyNeed, "proficiencyNeed");
    FIELD(int, Rare, "rare");
    FIELD(IntRows, Condition, "condition");
    FIELD(Ints, Reward, "reward");
};

struct MoneyGiftItem : Record
{
    static constexpr auto Table = "money_gift";
    FIELD(int, ItemID, RequestedId());
    // Not a column of this table: the name is that of the item with the same id, so each gift
    // needs a matching item. ItemID must be filled before this runs.
    FIELD(Text, Name,
          [this] { return StaticConfigManager::GetInstance().GetItemItemByItemID(ItemID)->Name; });
    FIELD(IntRows, Items, "items");
};

struct FlyToUIItem : Record
{
    static constexpr auto Table = "item_fly_to_ui";
    FIELD(int, ItemID, RequestedId());
    FIELD(ScreenPosType, FlyTargetType, "flyTargetType");
    FIELD(Text, Icon, "icon");
};

struct IconItem : Record
{
    static constexpr auto Table = "icon";
    FIELD(int, ItemID, "id");
    FIELD(int, Type, "type");
    FIELD(Text, Icon, "icon");
};

} // namespace Client
