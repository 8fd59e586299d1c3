/*
 * Maps the crusade, race and profession challenge tables onto typed records. The fields are filled
 * from columns, localized texts or the requested id, apart from CrusadeMagicItem::EffectType,
 * which is worked out from the effect rows of the same record.
 */
#pragma once

#include "client/records/Record.h"
#include "engine/core/Rounding.h"

namespace TavGamePlay
{

struct CrusadeItem : Client::Record
{
    static constexpr auto Table = "crusade_item";
    FIELD(int, Id, RequestedId());
    FIELD(Text, Icon, "icon");
    FIELD(int, Storable, "storable");
    FIELD(int, Type, "type");
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Desc, Localized("desc"));
    FIELD(Floats, Effects, "effects");
    FIELD(int, IsRelocate, "isRelocate");
};

/// A row of Effect: side, attribute, value at level 1, growth per level.
struct CrusadeMagicItem : Client::Record
{
    static constexpr auto Table = "crusade_magic";
    FIELD(int, Id, RequestedId());
    FIELD(int, Type, "type");
    FIELD(Text, Icon, "icon");
    FIELD(Text, Name, Localized("name"));
    FIELD(int, EffectCount, "effectCount");
    FIELD(Text, Desc, Localized("desc"));
    // A row {2, 5, 100, 10} means side 2 and attribute 5, with 100 at level 1 and 100 + 2 * 10 =
    // 120 at level 3.
    FIELD(FloatRows, Effect, "effect");
    // Takes the side of the first row for the whole item, so {{2, 5, 100, 10}} gives 2 and later
    // rows have no say. The outer list is tested before its first row is touched; if either is
    // empty the result is 0.
    FIELD(int, EffectType,
          [this] { return !Effect.empty() && !Effect[0].empty() ? Engine::ToInt(Effect[0][0]) : 0; });
    FIELD(Ints, Price, "price");
};

struct CrusadeCaveItem : Client::Record
{
    static constexpr auto Table = "crusade_cave";
    FIELD(int, Id, RequestedId());
    FIELD(int, ItemId, "itemId");
    FIELD(int, MonsterId1, "monsterId1");
    FIELD(int, MonsterId2, "monsterId2");
    FIELD(int, MonsterId3, "monsterId3");
    FIELD(Text, Icon, "icon");
};

struct CrusadeFloorItem : Client::Record
{
    static constexpr auto Table = "crusade_floor";
    // The record keeps no id beside the bonus, so the caller has to remember which floor it asked
    // for.
    FIELD(FloatMap, Bonus, "attrBonus");
};

struct RaceGroupItem : Client::Record
{
    static constexpr auto Table = "race_group";
    FIELD(int, ItemID, "id");
    FIELD(Text, Name, Localized("name"));
    FIELD(Ints, Level, "level");
    FIELD(IntRows, MissionReward, "missionReward");
    FIELD(IntRows, RankReward, "rankReward");
    FIELD(IntRows, ShowReward, "showReward");
};

struct RaceInstanceItem : Client::Record
{
    static constexpr auto Table = "race_instance";
    FIELD(int, ItemID, "id");
    FIELD(Ints, Time, "time");
    FIELD(Ints, MissionIds, "missionIds");
    FIELD(Ints, Attrs, "attrs");
};

/// A level's place in MissionIds is its difficulty.
struct ProfessionDailyItem : Client::Record
{
    static constexpr auto Table = "profession_daily";
    FIELD(int, ItemID, "id");
    // The order carries meaning: moving a level within the list changes its difficulty.
    FIELD(Ints, MissionIds, "missionIds");
    FIELD(int, Job, "job");
    FIELD(IntMap, ShowBoxReward, "showReward");
    // The type is spelt std::string because the field itself is called Text, the name other
    // records use for that type.
    FIELD(std::string, Text, Localized("text"));
    FIELD(Floats, Params, "levelParams");
    FIELD(int, SupperHero, "supperHero");
};

struct ProfessionMissionGroupItem : Client::Record
{
    static constexpr auto Table = "profession_mission_group";
    FIELD(int, ItemID, "id");
    FIELD(Ints, MissionIds, "missionIds");
};

} // namespace TavGamePlay
