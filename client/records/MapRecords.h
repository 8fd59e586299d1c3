/*
 * Typed rows of the tables for chapters, map tasks, resource levels, training levels and progress
 * rewards. Their fields are filled by the FIELD initializers during construction; MapTaskItem
 * alone needs a second step, its Complete(), for values that depend on several fields.
 */
#pragma once

#include "client/records/Record.h"

namespace Client
{

struct MapChapterItem : Record
{
    static constexpr auto Table = "map_chapter";
    // Reads the id from its cell, so a column check reports a table without that column. Records
    // with RequestedId() take the number that was asked for instead.
    FIELD(int, ItemID, "id");
    FIELD(int, UnlockLevel, "unlockLevel");
    FIELD(Text, Name, Localized("name"));
    FIELD(Ints, Star, "star");
    FIELD(Ints, NormalLevel, "normalLevel");
    FIELD(Ints, EliteLevel, "eliteLevel");
    FIELD(Ints, BossLevel, "bossLevel");
    FIELD(Ints, Story, "story");
    FIELD(IntMap, NormalReward1, "normalReward1");
    FIELD(IntMap, NormalReward2, "normalReward2");
    FIELD(IntMap, NormalReward3, "normalReward3");
    FIELD(IntMap, EliteReward1, "eliteReward1");
    FIELD(IntMap, EliteReward2, "eliteReward2");
    FIELD(IntMap, EliteReward3, "eliteReward3");
};

struct MapTaskItem : Record
{
    using CountsById = std::vector<std::pair<int, int>>;

    static constexpr auto Table = "map_task";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, Type, "type");
    // Names no source, since its text key is not built like that of a Localized field: Complete()
    // looks it up, for task 7 under map_task_desc7. It stays empty during a column check.
    FIELD(Text, Desc);
    FIELD(Ints, Value, "value");
    FIELD(int, Count, "count");
    // Filled for tasks of type 1 only: a Value of {101, 102} becomes {{101, 1}, {102, 1}}. A skill
    // that stands twice in Value makes AddKey() throw a TableError, so the task cannot be read.
    FIELD(CountsById, InterruptSkill);

protected:
    void Complete(RecordSource& source) override;
};

} // namespace Client

namespace TavGamePlay
{

struct MapResourcesItem : Client::Record
{
    static constexpr auto Table = "map_resources";
    FIELD(int, ItemID, "id");
    FIELD(int, Type, "type");
    FIELD(int, UnlockLevel, "unlockLevel");
    FIELD(int, PreId, "preId");
    FIELD(int, DifficultTypes, "difficultTypes");
    FIELD(Ints, UnlockTime, "unlockTime");
    FIELD(IntMap, Reward, "reward");
    FIELD(IntMap, ExtraReward, "extraReward");
};

/// The levels of MapLevelId stand in order of difficulty.
struct MapTrainingItem : Client::Record
{
    static constexpr auto Table = "training_instance";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, BossPoint, "bossPoint");
    FIELD(Ints, MapLevelId, "mapLevelId");
    FIELD(Ints, BossBattlePower, "bossBattlePower");
};

} // namespace TavGamePlay

namespace Client
{

struct MapProgressRewardItem : Record
{
    static constexpr auto Table = "battle_progress_reward";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, MissionCount, "missionCount");
    FIELD(Ints, ShowItem, "showItem");
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Desc, Localized("desc"));
    FIELD(IntMap, Reward, "reward");
};

} // namespace Client
