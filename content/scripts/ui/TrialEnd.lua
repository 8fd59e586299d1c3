-- The end of a battle beside the campaign: who fought, a few lines, what it paid, and the way on. What was lost ends as any other fight.
-- The given function makes the lines of the panel's parameters. With them it may name `stars`, a bit for each, where they are not those
-- of the level's own rules, `items`, where the result itself has paid some, and `isWon`, where the battle's own status doesn't tell;
-- what is only measured (`isMeasured`) is lost only if that says so, and has the panel's title in place of victory and defeat.
-- `goOn` gives a text for a way on from there, and what it does; in place of it the same fight can be had once more.
local Battle = require("ui.Battle")
local Defeat = require("ui.Defeat")
local Trials = require("ui.Trials")
local View = require("ui.View")

local WITHOUT_STARS = 50 -- so much higher is the outcome
local LOST = 3 -- of BattleStatus; a lesson is neither lost nor won
local VICTORY, DEFEAT = 2101, 2102 -- sounds: not the panel's row names one, since only the result tells which

local function starsOf(level)
    return level and #(level.StarRules or {}) > 0 and TavDaemon.Daemon.BattleManager:GetBattleStarLevel(false) or nil
end

return function(describe, goOn)
    local leave = Battle.Leave
    local TrialEnd = { ComesUnasked = true, OnBackKey = leave }

    function TrialEnd.OnNew(view)
        Defeat.Prepare(view)
        Battle.PrepareWaysOn(view)
        view:OnClick("Leave", leave)
        view:OnClick("Onward", function()
            view.onward()
        end)
    end

    function TrialEnd.OnShow(view, parameters)
        parameters = parameters or {}
        local told = describe(parameters)
        local level = TavDaemon.Daemon.BattleManager.CurrentMapLevelItem
        local isLost = TavDaemon.Daemon.BattleManagerClient:GetBattleStatus() == LOST
        local isWon = told.isWon or told.isWon == nil and (told.isMeasured or not isLost)
        TavDaemon.Daemon.Audio:PlayAudioById(isWon and VICTORY or DEFEAT, false, 1, false)
        view:Show("Won", isWon)
        view:Show("Glow", isWon)
        view:Show("Lost", not isWon)
        view:Show("Outcome", isWon)
        local title = told.isMeasured and "panel_title_" .. view.panel
        view:Text("Won/Title", View.Say(title or "end_victory"))
        view:Text("Lost/Ribbon/Title", View.Say(title or "end_defeat"))
        local stars = isWon and (told.stars or not told.isMeasured and starsOf(level))
        view:Show("Stars", stars)
        if stars then
            Battle.ShowStars(view, stars)
        end
        local outcome = view:At("Outcome")
        outcome.node.localPosition = Vector3(0, stars and 0 or WITHOUT_STARS, 0)
        outcome:Text("Level", level and level.Name or "")
        told[#told + 1] = isWon and Battle.SayReturn(level, told.items) or nil
        outcome:Text("Lines", table.concat(told, "   "))
        Battle.ShowTeam(outcome)
        Battle.ShowItems(outcome, told.items or {})
        local onward
        if goOn and level and isWon then
            onward, view.onward = goOn(level)
        end
        view:Text("Onward/Label", onward or "")
        view:Show("Onward", onward)
        view:Show("Leave", onward)
        Battle.ShowWaysOn(view, isWon and not onward, level)
        if not isWon then
            told[#told + 1] = told.items and #told.items > 0 and Trials.Describe(told.items) or nil
            Defeat.Show(view, told)
        else
            Trials.Claim(level, view, function(items, news)
                told[#told + 1] = news ~= "" and news or nil
                outcome:Text("Lines", table.concat(told, "   "))
                Battle.ShowItems(outcome, require("ui.Pay").Sum(told.items or {}, items))
            end, stars or nil)
        end
    end

    return TrialEnd
end
