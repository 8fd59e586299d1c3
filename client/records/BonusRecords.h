/*
 * Maps buff, extra attribute, floor and aura tables onto typed records. ReviveBuffItem and
 * CrusadeBuffItem settle their Type in Complete, because their column may hold a number or a text;
 * the other records fill their fields through FIELD alone.
 */
#pragma once

#include "client/records/Record.h"

namespace Client
{

struct ReviveBuffItem : Record
{
    static constexpr auto Table = "revive_buff";
    FIELD(int, Id, RequestedId());
    // Names no column because Complete sets it: a number in the type column is taken as it stands,
    // otherwise the record's id is used. With id 12, a cell of 3 gives 3 and a text gives 12.
    FIELD(int, Type);
    FIELD(FloatMap, Bonus, "bonus");
    FIELD(Text, Icon, "icon");
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Desc, "desc");

protected:
    void Complete(RecordSource& source) override;
};

struct TrainingBuffItem : Record
{
    static constexpr auto Table = "training_buff";
    FIELD(int, ItemID, "id");
    FIELD(int, Price, "price");
    FIELD(Text, Type, "type");
    FIELD(Text, Desc, "desc");
    FIELD(FloatMap, Effect, "effect");
};

struct RaceBuffItem : Record
{
    static constexpr auto Table = "race_buff";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, Type, "type");
    FIELD(FloatMap, Attr, "attr");
    FIELD(Text, Icon, "icon");
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Desc, Localized("desc"));
};

struct RaceExtraAttrItem : Record
{
    static constexpr auto Table = "race_extra_attr";
    FIELD(int, ItemID, "id");
    FIELD(FloatMap, Attrs, "attr");
};

struct CrusadeBuffItem : Record
{
    static constexpr auto Table = "crusade_buff";
    FIELD(int, Id, RequestedId());
    // Set in Complete by the same rule as ReviveBuffItem::Type.
    FIELD(int, Type);
    FIELD(FloatMap, Bonus, "bonus");
    FIELD(Text, Icon, "icon");
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Desc, Localized("desc"));

protected:
    void Complete(RecordSource& source) override;
};

struct SecretFloorItem : Record
{
    static constexpr auto Table = "secret_floor";
    FIELD(int, Id, RequestedId());
    FIELD(int, NormalAuraId, "normalAuraId");
    FIELD(IntMap, Reward, "reward");
};

/// Strengthens the enemy team: type 1 by attribute rows, type 2 by rows of skill ids.
struct DifficultyAuraItem : Record
{
    static constexpr auto Table = "difficulty_aura";
    FIELD(int, Id, RequestedId());
    FIELD(int, Type, "type");
    FIELD(Text, Icon, "icon");
    FIELD(Text, Des, Localized("des"));
    FIELD(Text, Name, Localized("name"));
    // Look at Type before reading these rows. Skill ids arrive as floats, which hold every whole
    // number exactly only up to 16777216, so convert them before using them as ids.
    FIELD(FloatRows, Effect, "effect");
    FIELD(int, EffectTargetType, "effectTargetType");
};

} // namespace Client
