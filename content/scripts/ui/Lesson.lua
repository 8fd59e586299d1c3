-- What a lesson asks for stands beside its fight: it begins anew when somebody falls or is hurt too much.
local Lesson = {}

local HEALTH = 3 -- the kind of task that is kept until the fight is over

local left -- the last section whose end has led on

-- Each task as a line, and those that are open once more.
local function describe(client)
    local lines, open = {}, {}
    for id, task in pairs(client.TaskData) do
        local done = math.min(client.TaskValue[id], task.Count)
        local line = task.Count > 1 and string.format("%s  %d/%d", task.Desc, done, task.Count) or task.Desc
        local isDone = done >= task.Count and (task.Type ~= HEALTH or client:EnemyAllDead())
        lines[#lines + 1] = isDone and "[8CEBA5]✓ " .. line .. "[-]" or line
        open[#open + 1] = not isDone and line or nil
    end
    return lines, open
end

-- What it asked for and didn't get, as a list of texts.
function Lesson.Open()
    return select(2, describe(TavDaemon.Daemon.BattleManagerClient))
end

-- The way on after the last enemy of a section is the scripts' to begin.
function Lesson.GoOn()
    local battle = TavDaemon.Daemon.BattleManagerClient
    local section = battle:GetCurrentBattleSection()
    if not battle:EnemyAllDead() then
        left = nil -- somebody fell, and it has begun anew
    elseif section ~= left and not battle:PlayerTeamAllDead() then
        left = section
        battle:TeacherModeSetPlayerToNextBattle()
    end
end

local function show()
    EachFrame:Remove(show)
    local battle = TavDaemon.Daemon.BattleManager
    if battle.CurrentBattleModule == TavGamePlay.BattleModules.PVE_Teach and IsAlive(battle.BattleUI) then
        battle.BattleUI:ShowTaskInfoContainer(table.concat((describe(TavDaemon.Daemon.BattleManagerClient)), "\n"), true)
        Lesson.GoOn()
    end
end

function Lesson.BeginAnew()
    left = nil
end

-- In the next frame: by then the battle has counted it.
function Lesson.Refresh()
    EachFrame:Add(show)
end

function Lesson.Listen()
    local bus = TavNotification.NotificationCenter.GetInstance()
    for _, event in ipairs({ "close_loading_panel", "actor_is_dead", "actor_is_brith" }) do -- births: it begins anew
        bus:AddEventHandler(event, Lesson.Refresh)
    end
    bus:AddEventHandler("close_loading_panel", Lesson.BeginAnew)
end

return Lesson
