/*
 * Maps the tables for functions, modules, strengthening hints and panels onto typed records. The
 * first four structs hand on their columns as they are or localized. PanelItem also converts: its
 * private helpers add the path prefix, put default sounds in place of 0 and turn number cells into
 * flags.
 */
#pragma once

#include "client/records/Record.h"

namespace Client
{

struct FunctionUnlockItem : Record
{
    static constexpr auto Table = "function_unlock";
    FIELD(int, ItemID, RequestedId());
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, UnlockDesc, "unlockDesc");
    // A text, unlike the numeric Level of ModuleListItem, so it has to be parsed before it can be
    // compared with a level.
    FIELD(Text, UnlockLevel, "unlockLevel");
    FIELD(Text, UnlockMission, "unlockMission");
    FIELD(Text, Icon, "icon");
};

struct FunctionEntranceItem : Record
{
    static constexpr auto Table = "function_entrance";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, Group, "group");
    FIELD(int, DisplayCondition, "displayCondition");
    FIELD(int, UnlockID, "unlockID");
    FIELD(int, SortID, "sortID");
    FIELD(Ints, Task, "task");
    FIELD(Ints, Count, "count");
    FIELD(Ints, Reward, "reward");
    FIELD(Text, Icon, "icon");
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, DescType, Localized("descType"));
    FIELD(Text, DescTime, Localized("descTime"));
    FIELD(Text, DescFunction, Localized("descFunction"));
};

struct ModuleListItem : Record
{
    static constexpr auto Table = "module_list";
    FIELD(int, ItemID, RequestedId());
    FIELD(int, Level, "level");
    FIELD(int, MissionId, "missionId");
    FIELD(int, VipLevel, "vipLevel");
    FIELD(int, SwitchId, "switchId");
};

struct ToBeStrengthenItem : Record
{
    static constexpr auto Table = "to_be_strengthen";
    FIELD(int, ItemID, "id");
    FIELD(Ints, Panel, "panel");
    FIELD(Text, Name, Localized("name"));
    FIELD(Text, Desc, Localized("desc"));
    FIELD(Text, Icon, "icon");
    FIELD(int, Type, "type");
    FIELD(int, TabId, "tabId");
    FIELD(int, IconBg, "iconBg");
    FIELD(int, FunctionToggleId, "functionToggleId");
};

/// How a panel is put on screen; the panel's name is its id.
struct PanelItem : Record
{
    static constexpr auto Table = "panel";
    FIELD(Text, PanelName, RequestedId());
    // The prefix goes on without a test: "Shop/Main" becomes "TavPrefabs/UI/Shop/Main", and an
    // empty cell becomes the bare prefix.
    FIELD(Text, Path, "path", PathOf);
    // An empty cell stays empty, so testing for empty tells whether a scene path was given; on
    // Path that test would not work.
    FIELD(Text, ScenePath, "scenePath", ScenePathOf);
    FIELD(Text, DarkAreaDesc, Localized("darkAreaDesc"));
    // A cell of 0 becomes 1003 and others stay: 25 gives 25, and -1 gives -1, which is no sound.
    // Ask NeedShowAudio before using the number.
    FIELD(int, ShowAudioId, "showAudio", ShowAudioOf);
    FIELD(int, CloseAudioId, "closeAudio", CloseAudioOf);
    // Tests the raw cell, not ShowAudioId. Only -1 turns the sound off; 0 counts as wanted,
    // because it stands for the default.
    FIELD(bool, NeedShowAudio, "showAudio", IsAudio);
    FIELD(bool, NeedCloseAudio, "closeAudio", IsAudio);
    FIELD(bool, IsFullScreen, "isFullScreen", IsOne);
    // Reads the opposite way to IsFullScreen: 0 means true here, and every other number false.
    FIELD(bool, IsLua, "isLua", IsZero);

private:
    static constexpr auto Prefix = "TavPrefabs/UI/";

    static Text PathOf(const Text& path) { return Prefix + path; }
    static Text ScenePathOf(const Text& path) { return path.empty() ? path : Prefix + path; }
    static int ShowAudioOf(int cell) { return cell != 0 ? cell : 1003; }
    static int CloseAudioOf(int cell) { return cell != 0 ? cell : 1004; }
    static bool IsAudio(int cell) { return cell != -1; }
    static bool IsOne(int cell) { return cell == 1; }
    static bool IsZero(int cell) { return cell == 0; }
};

} // namespace Client
