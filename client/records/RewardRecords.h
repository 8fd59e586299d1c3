/*
 * Maps the configuration tables of rewards, such as those of arena, training and bosses, to typed
 * records. A record names its table in Table, and a FIELD ties a member to a column, with a
 * converter where the cell needs reshaping. Rewards come in two shapes, IntMap and IntRows, and a
 * caller written for one can't take the other without a conversion. The registry in
 * StaticConfigManager.cpp checks the columns named by the records it lists, so a column renamed in
 * a table must be renamed here too.
 */
#pragma once

#include "client/records/Record.h"

namespace TavGamePlay
{

struct ArenaRankDailyRewardItem : Client::Record
{
    static constexpr auto Table = "arena_daily_reward";
    FIELD(int, ItemID, "id");
    FIELD(int, Rank, "rank");
    FIELD(IntMap, Reward, "reward");
};

struct ArenaRankSingleRewardItem : Client::Record
{
    static constexpr auto Table = "arena_top_reward";
    FIELD(int, ItemID, "id");
    FIELD(int, Rank, "rank");
    FIELD(int, Quality, "quality");
    FIELD(IntMap, Reward, "reward");
};

struct ArenaScoreRewardItem : Client::Record
{
    static constexpr auto Table = "arena_score_reward";
    FIELD(int, ItemID, "id");
    // The column is called point here, while TrainingScoreRewardItem finds its Score in a column
    // called score.
    FIELD(int, Score, "point");
    FIELD(IntMap, Reward, "reward");
};

struct ArenaRankItem : Client::Record
{
    static constexpr auto Table = "arena_rank";
    // The id is that of the request, not a cell, so this record names no id column.
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("title"));
    FIELD(Text, Icon, "icon");
    FIELD(int, Point, "point");
    FIELD(IntMap, WeeklyReward, "weeklyReward");
    // The plain reward column is the top reward here, next to a column of its own for the weekly
    // one.
    FIELD(IntMap, TopReward, "reward");
};

struct TrainingDailyRewardItem : Client::Record
{
    static constexpr auto Table = "training_daily_reward";
    FIELD(int, ItemID, "id");
    FIELD(int, Rank, "rank");
    FIELD(IntMap, Reward, "reward");
};

struct TrainingScoreRewardItem : Client::Record
{
    static constexpr auto Table = "training_score_reward";
    FIELD(int, ItemID, "id");
    FIELD(int, Score, "score");
    FIELD(int, Quality, "quality");
    FIELD(IntMap, Reward, "reward");
};

struct ProfessionRewardItem : Client::Record
{
    static constexpr auto Table = "profession_reward";
    FIELD(int, ItemID, "id");
    FIELD(int, Day, "day");
    FIELD(IntMap, Reward, "reward");
};

struct BossStarRewardItem : Client::Record
{
    static constexpr auto Table = "boss_star_reward";
    FIELD(int, ItemID, "id");
    FIELD(IntMap, Reward, "reward");
};

struct RankMatchLevelItem : Client::Record
{
    static constexpr auto Table = "rank_match_level";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(int, Rank, "rank");
    FIELD(IntMap, Reward, "reward");
    FIELD(Text, Icon, "icon");
    FIELD(Text, SubIcon, "subIcon");
};

} // namespace TavGamePlay

namespace Client
{

struct RaceChallengeRewardItem : Record
{
    static constexpr auto Table = "race_challenge_reward";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, Point, "point");
    FIELD(IntMap, Reward, "reward");
};

struct BossRewardItem : Record
{
    static constexpr auto Table = "boss_reward_item";
    FIELD(int, ItemID, RequestedId());
    // AllianceBossRewardItem reads this same column, so a change to its format has to suit both
    // records.
    FIELD(IntMap, Items, "items");
};

struct WorldBossGroupItem : Record
{
    static constexpr auto Table = "world_boss_group";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, MissionId, "missionId");
    FIELD(IntRows, DamageReward, "damageReward");
    FIELD(IntRows, RankReward1, "rankReward1");
    FIELD(IntRows, RankReward2, "rankReward2");
    FIELD(IntRows, ShowReward, "showReward");
};

/// The same cells as BossRewardItem, as rows of id and count.
struct AllianceBossRewardItem : Record
{
    static constexpr auto Table = "boss_reward_item";
    FIELD(int, ItemID, RequestedId());
    FIELD(IntRows, Reward, "items", RowsOf);

private:
    // Takes the cell as the map that BossRewardItem keeps and gives it back as rows.
    static IntRows RowsOf(const IntMap& items);
};

struct AllianceBossPersonalItem : Record
{
    static constexpr auto Table = "boss_personal_reward";
    FIELD(int, ItemID, RequestedId());
    FIELD(IntRows, RankMap, "rankMap");
};

struct AllianceBossSigninItem : Record
{
    static constexpr auto Table = "alliance_boss_signin";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, Diamond, "diamond");
    FIELD(int, DKP, "dkp");
};

} // namespace Client
