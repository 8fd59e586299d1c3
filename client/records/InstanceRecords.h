/*
 * Declares the row types for team, alliance and secret instances, for the zone menu and for the
 * chapters that list instances by id. Each struct names its table in Table and ties its fields to
 * that table's columns, with no logic of its own. The two 3p types reuse the 2p fields and change
 * only the table.
 */
#pragma once

#include "client/records/Record.h"

namespace TavGamePlay
{

struct TeamInstanceItem : Client::Record
{
    static constexpr auto Table = "team_2p_instance";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Description, Localized("description"));
    FIELD(Ints, Levels, "levels");
    FIELD(int, Difficulty, "difficulty");
    FIELD(int, PlayerMode, "playerMode");
    FIELD(int, MinPlayerLevel, "minPlayerLevel");
    FIELD(int, TypeId, "typeId");
    FIELD(int, RecommendBattlePower, "recommendBattlePower");
    FIELD(Ints, Rewards, "rewards");
    FIELD(IntMap, Recommend, "recommend");
    FIELD(Ints, QuickChat, "quickChat");
};

// Declaring Table again hides the base's constant, it does not override it. Code that names
// Team3pInstanceItem reads the 3p table, while code written for TeamInstanceItem still sees
// "team_2p_instance". A column added to the base must therefore exist in both tables.
struct Team3pInstanceItem : TeamInstanceItem
{
    static constexpr auto Table = "team_3p_instance";
};

struct AllianceInstanceItem : Client::Record
{
    static constexpr auto Table = "alliance_instance";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(int, UnlockLevel, "unlockLevel");
    FIELD(Ints, Missions, "missions");
};

struct InstanceZoneMenuItem : Client::Record
{
    static constexpr auto Table = "instance_zone_menu";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Desc, Localized("desc"));
    FIELD(Ints, Reward, "reward");
};

struct SecretInstanceItem : Client::Record
{
    static constexpr auto Table = "secret_instance";
    // The key is called Id here, not ItemID as in the other records of these tables, so a template
    // that uses ItemID does not compile with this type.
    FIELD(int, Id, RequestedId());
    FIELD(int, Type, "type");
    FIELD(Text, Name, Localized("name"));
    FIELD(IntRows, Point, "point");
    FIELD(Ints, RewardTimeBucket, "rewardTimeBucket");
    FIELD(Text, ResPath, "resPath");
};

} // namespace TavGamePlay

namespace Client
{

struct Team2pChapterItem : Record
{
    static constexpr auto Table = "team_2p_chapter";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Desc, Localized("desc"));
    FIELD(Ints, InstanceIds, "instanceIds");
};

// Both chapter tables must keep the same columns, since only Table differs.
struct Team3pChapterItem : Team2pChapterItem
{
    static constexpr auto Table = "team_3p_chapter";
};

struct AllianceTeamChapterItem : Record
{
    static constexpr auto Table = "alliance_team_chapter";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(Ints, InstanceIds, "instanceIds");
};

} // namespace Client
