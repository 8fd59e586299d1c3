-- The player's level from which on a level is open: its own table says it, or for all of a kind the table "global_setting".
return function(level)
    local setting = level.OpeningSetting
    if level.MapType == TavGamePlay.MapLevelTypes.Map_Resources then
        local cart = StaticConfigManager.GetInstance():GetMapResourcesItemByItemID(level.ItemID)
        setting = "resMissionType" .. cart.Type .. "UnlockLevel"
    end
    return math.max(level.UnlockLevel, level.MinPlayerLevel, setting ~= "" and TavAux.GlobalSetting.GetValueByName(setting) or 0)
end
