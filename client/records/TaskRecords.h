/*
 * Row types for the task, achievement, sign-in and carnival tables. Each struct names its table in
 * Table and ties its members to columns by the string in FIELD; the structs hold data and have no
 * logic of their own. Member and column names often differ, as with Type and "taskType", so
 * renaming a member is one matter and changing its string another.
 */
#pragma once

#include "client/records/Record.h"

namespace Client
{

struct TaskItem : Record
{
    static constexpr auto Table = "task_base";
    FIELD(int, ItemID, "id");
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Desc, Localized("desc"));
    FIELD(Text, Icon, "icon");
    FIELD(Text, UnfinishedTip, Localized("unfinishedTip"));
    FIELD(int, Type, "taskType");
    FIELD(int, BoxSprite, "boxSprite");
    FIELD(int, Score, "score");
    FIELD(int, Count, "count");
    FIELD(int, IsFinallTask, "isFinallyTask");
    FIELD(Ints, Conditions, "conditionId");
    FIELD(Ints, Panel, "panel");
    FIELD(IntMap, Reward, "reward");
};

struct TaskDailyRewardItem : Record
{
    static constexpr auto Table = "task_daily_reward";
    FIELD(int, ItemID, "id");
    FIELD(int, Score, "score");
    FIELD(IntMap, Reward, "reward");
};

struct AchievementLevelItem : Record
{
    static constexpr auto Table = "achievement_level";
    FIELD(int, ItemID, "id");
    // A list here, while the other records with a Score hold a single number.
    FIELD(Ints, Score, "score");
    FIELD(Text, Title, Localized("title"));
    // A plain list, not the IntMap of the other Reward members, so code that walks those maps
    // can't take this one unchanged.
    FIELD(Ints, Reward, "reward");
};

struct DailySignRewardItem : Record
{
    static constexpr auto Table = "daily_sign_reward";
    FIELD(int, ItemID, "id");
    FIELD(int, RewardId, "rewardId");
    FIELD(int, Num, "num");
    FIELD(int, VipDouble, "vipDouble");
    FIELD(int, MonthCardDouble, "monthCardDouble");
};

struct DailySignSpecialRewardItem : Record
{
    static constexpr auto Table = "daily_sign_special_reward";
    FIELD(int, ItemID, "id");
    FIELD(Ints, SpecialItem, "specialItem");
};

struct CarnivalTaskItem : Record
{
    static constexpr auto Table = "carnival_task";
    FIELD(int, ItemID, "id");
    FIELD(Ints, ActivityId, "activityId");
    FIELD(Text, Title, Localized("title"));
    FIELD(Text, Desc, Localized("desc"));
};

struct CarnivalRewardItem : Record
{
    static constexpr auto Table = "carnival_reward";
    FIELD(int, ItemID, "id");
    FIELD(int, Score, "score");
    FIELD(IntMap, Reward, "reward");
};

} // namespace Client
