-- What may help after a defeat: what the player could do at home, then what the level's table advises.
local Account = require("ui.Account")
local View = require("ui.View")

local PLACES, MOST_TIPS = 5, 3
local FILL_PLACES, INTERRUPT, WOUNDS = 1, 2, 3 -- of the table's tips
local AUTOMATIC = 2 -- of who uses the skills

return function(level)
    local tips = { level and require("ui.Battle").IsByHand(level) and View.Say("level_byHand") or nil }
    local isBorrowed = level and #(level.PlayerTeam or {}) > 0 -- nobody raises such heroes
    local isFull = isBorrowed or #Account.Team() >= PLACES
    if not isFull and #Account.Heroes() <= #Account.Team() and Account.Player().Diamonds >= TavAux.GlobalSetting.GetValueByName("recruitPrice") then
        tips[#tips + 1] = View.Say("end_recruit")
    end
    local strength = level and require("ui.Crusade").Strength(level, Account.Team())
    if level and not isBorrowed and strength < level.RecommendPoint then
        local canLearn = require("ui.Raising").CanLearn(Account.HeroesOf(Account.Team()))
        tips[#tips + 1] = View.Say(canLearn and "end_weak" or "level_power", math.floor(strength), level.RecommendPoint)
    end
    if not isBorrowed and next((require("ui.Raising").Possible())) then
        tips[#tips + 1] = View.Say("end_raise")
    end
    local holds = { [FILL_PLACES] = not isFull and #Account.Heroes() > #Account.Team(), [WOUNDS] = NetWorkConnection.HasServer() }
    local isAutomatic = TavDaemon.Daemon.BattleManagerClient.CurrentOperationMode == AUTOMATIC
    for _, id in ipairs(level and level.DefeatTips or {}) do
        if id == INTERRUPT and isAutomatic then
            table.insert(tips, 1, View.Say("end_auto")) -- whatever else may help, this is what lost the fight
        elseif holds[id] ~= false then
            tips[#tips + 1] = View.Say("ui_battle_defeatTips_" .. id)
        end
    end
    return { unpack(tips, 1, MOST_TIPS) }
end
