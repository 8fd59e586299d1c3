-- The player's level from which on a level is open: its own table says it, or for all of a kind the table "global_setting".
local kinds = TavGamePlay.MapLevelTypes

local SETTINGS = {
    [kinds.Map_Arena] = "arenaUnlockLevel",
    [kinds.Map_Team_Instance] = "teamInstanceZoneUnlockLevel",
    [kinds.Map_Secret] = "secretMissionUnlockLevel",
    [kinds.Map_Crusade_Monster] = "crusadeUnlockLevel",
    [kinds.Map_Crusade_Hero] = "crusadeUnlockLevel",
    [kinds.Map_BossChallenge] = "bossMissionUnlockLevel",
    [kinds.Map_EndlessChallenge] = "endlessMissionUnlockLevel",
    [kinds.Map_AllianceBoss] = "allianceUnlockLevel",
    [kinds.Map_RPVP] = "moduleUnlockLevelRankMatch",
    [kinds.Map_Race] = "ulitimateChallengeUnlockLevel",
    [kinds.Map_Profession] = "professionChallengeUnlockLevel",
    [kinds.Map_World_Boss] = "worldBossUnlockLevel",
    [kinds.Map_RaceChallenge] = "raceChallengeUnlockLevel",
}

return function(level)
    local setting = SETTINGS[level.MapType]
    if level.MapType == kinds.Map_Resources then
        local cart = StaticConfigManager.GetInstance():GetMapResourcesItemByItemID(level.ItemID)
        setting = "resMissionType" .. cart.Type .. "UnlockLevel"
    end
    return math.max(level.UnlockLevel, level.MinPlayerLevel, setting and TavAux.GlobalSetting.GetValueByName(setting) or 0)
end
