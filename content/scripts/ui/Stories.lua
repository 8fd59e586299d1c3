-- Stories over a fight are read with keys, too: Return and the space bar go on as a tap does. Where heroes fight by themselves,
-- the lines go on by themselves when there was time to read them. What is pressed just as a story begins was meant for the fight.
local View = require("ui.View")

local Stories = {}

local AUTOMATIC = 2 -- of who uses the skills
local FIRST, EACH_LETTER = 1.5, 0.07 -- seconds for a line
local GUARDED = 0.6 -- seconds
local keys = Engine.KeyCode

local isHeld = false -- the selection
local age = 0 -- of the story, in seconds
local coveredAt = 0 -- the last frame in which a window lay over it, or the game stood still
local read, since = 0, 0 -- how many lines have come, and the time that the last one stands there

-- None while the fight goes on below the words.
local function isWaiting()
    local manager = StoryCommandManager.Instance
    return manager ~= nil and IsAlive(manager) and manager.IsPlaying
        and TavDaemon.Daemon.BattleManagerClient.CurrentState == TavGamePlay.BattleStates.StoryMode
end

local function isReadByNow(seconds)
    local count, words = 0, ""
    for _, command in ipairs(StoryCommandManager.Instance.CommandList) do
        if command.IsExcuted then
            count = count + 1
            words = command.Content
        end
    end
    since = count == read and since + seconds or 0
    read = count
    local length = words ~= "" and #View.Say(words) or 0
    return since > FIRST + length * EACH_LETTER
end

-- Return would choose a button where nothing is selected, or what was has gone, and the only one there skips the story.
function Stories.HoldSelection(holder, isOn)
    local selected = InterfaceCamera.selectedObject
    if isOn and not (selected and selected.activeInHierarchy) then
        InterfaceCamera.selectedObject = holder
    elseif not isOn and selected == holder then
        InterfaceCamera.selectedObject = nil
    end
end

local function guard(isOn)
    local panel = StoryCommandManager.Instance.Panel
    local node = IsAlive(panel) and panel:Find("StoryPanel/Guard")
    if node then
        node:SetActive(isOn)
    end
end

-- Also in the frame of the answer, whose key was not meant for the story. To be asked in each frame.
function Stories.IsCovered()
    local frame = Engine.Time.frameCount
    if Engine.Time.timeScale == 0 or next(View.Windows(UIManager.InstantiatedPanelDic)) then
        coveredAt = frame
    end
    return frame - coveredAt <= 1
end

function Stories.IsKeyPressed()
    for _, key in ipairs({ keys.Return, keys.KeypadEnter, keys.Space }) do
        if Engine.Input.WentKeyDown(key) then
            return true
        end
    end
    return false
end

local function follow(_, seconds)
    local isOn = isWaiting()
    local isCovered = isOn and Stories.IsCovered()
    if isOn or isHeld then
        isHeld = isOn and not isCovered -- a window has a button of its own for Return
        local manager = StoryCommandManager.Instance
        if manager and IsAlive(manager) then -- else its battle was left in the middle of a story
            Stories.HoldSelection(manager.gameObject, isHeld)
        end
    end
    if not isOn then
        read, since, age = 0, 0, 0
        return
    end
    if isCovered then
        return
    end
    if age < GUARDED then
        age = age + seconds
        guard(age < GUARDED)
        return
    end
    local isAutomatic = TavDaemon.Daemon.BattleManagerClient.CurrentOperationMode == AUTOMATIC
    if Stories.IsKeyPressed() or isAutomatic and isReadByNow(seconds) then
        since = 0
        StoryCommandManager.Instance:ClickScreen(StoryCommandManager.Instance.gameObject)
    end
end

function Stories.Listen()
    EachFrame:Add(follow)
end

return Stories
