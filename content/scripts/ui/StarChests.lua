-- Three chests of each chapter, which the server opens once for so many of its stars.
local Account = require("ui.Account")
local Chapters = require("ui.Chapters")
local Order = require("ui.Order")
local Say = require("ui.View").Say

local StarChests = {}

StarChests.COUNT = 3

function StarChests.Stars(chapter)
    local won = 0
    for _, level in ipairs(chapter.NormalLevel) do
        won = won + Account.Stars(level)
    end
    return won
end

function StarChests.IsOpened(chapter, number)
    return Account.Data("user_mission&&starChests&&" .. chapter.ItemID .. "&&" .. number) ~= nil
end

local function isEarned(chapter, number)
    return not StarChests.IsOpened(chapter, number) and StarChests.Stars(chapter) >= chapter.Star[number]
end

-- Nobody opens any without a server.
function StarChests.IsReady(chapter, number)
    return NetWorkConnection.HasServer() and isEarned(chapter, number)
end

-- In one of these chapters, counted from 1; all of them unless told.
function StarChests.IsAnyReady(first, last)
    local chapters = Chapters.All()
    for place = first or 1, last or #chapters do
        for number = 1, StarChests.COUNT do
            if StarChests.IsReady(chapters[place], number) then
                return true
            end
        end
    end
    return false
end

local function tell(text)
    UIManager.ShowTipPanel("TextTipsPanel", { text })
end

local DOUBLE_TAP = 0.5 -- seconds
local opened, openedAt -- the last one

-- Opens it and calls `done`, or says what is missing.
function StarChests.Open(chapter, number, done)
    local path = "user_mission&&starChests&&" .. chapter.ItemID .. "&&" .. number
    local Pay = require("ui.Pay")
    local rewards = require("ui.Trials").Describe(Pay.Useful(Pay.List(chapter["NormalReward" .. number])))
    if StarChests.IsOpened(chapter, number) then
        local isSecondTap = opened == path and EachFrame.now - openedAt < DOUBLE_TAP
        tell(isSecondTap and Say("chest_got", rewards) or Say("chest_opened"))
    elseif not NetWorkConnection.HasServer() then
        tell(Say("chest_alone"))
    elseif not isEarned(chapter, number) then
        tell(Say("chest_locked", chapter.Star[number], rewards))
    else
        Order.Send("missionHandler.openStarChest", { chapter = chapter.ItemID, chest = number }, function()
            DataCenterManager.GetInstance():UpdateUserDataByKey(path, 1)
            opened, openedAt = path, EachFrame.now
            tell(Say("chest_got", rewards))
            done()
        end)
    end
end

return StarChests
