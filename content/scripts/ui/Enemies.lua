-- Who waits in a level, as its panels show it.
local Enemies = {}

local Known = require("ui.Known")
local records = StaticConfigManager.GetInstance()

function Enemies.Face(id, isRound)
    local enemy = records:GetMapEnemyItemByItemID(id)
    local character = records:GetHeroCharacterItemByItemID(records:GetHeroItemByItemID(enemy.AvatarId).ItemCID)
    return isRound and character.RoundIcon ~= "" and character.RoundIcon or character.Icon
end

-- One of each kind, the last wave's leader first.
function Enemies.Of(level)
    local kinds, known = {}, {}
    local waves = level.EnemyIds or {} -- heroes are named elsewhere
    for wave = #waves, 1, -1 do
        Known(waves[wave], function(id)
            local face = Enemies.Face(id)
            if not known[face] then
                known[face] = true
                kinds[#kinds + 1] = id
            end
        end)
    end
    return kinds
end

return Enemies
