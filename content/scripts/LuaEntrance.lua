-- The first script: what all others stand on. Modules are required by name ("ui.login" is the file ui/login.lua).

local unpack = table.unpack or unpack

local beats = {} -- all that modules may have joined

-- Who takes part in the frames: EachFrame:Add(function(dt, unscaledDt) … end)
local function newBeat()
    local beat = { calls = {}, changes = 0 } -- so many were taken away
    beats[#beats + 1] = beat
    -- The list is never changed, only replaced: whoever goes through it goes to its end.
    function beat:Add(call) -- who is there already stays there once
        local calls = { unpack(self.calls) }
        calls[#calls + 1] = not self:Has(call) and call or nil
        self.calls = calls
    end
    function beat:Has(call)
        for _, known in ipairs(self.calls) do
            if known == call then
                return true
            end
        end
        return false
    end
    function beat:Remove(call)
        local left = {}
        for _, known in ipairs(self.calls) do
            if known ~= call then
                left[#left + 1] = known
            end
        end
        self.changes = self.changes + #self.calls - #left
        self.calls = left
    end
    function beat:Run(...)
        local before, failure = self.changes, nil
        for _, call in ipairs(self.calls) do -- one that fails doesn't silence the others
            if self.changes == before or self:Has(call) then -- else another one has just taken it away
                local isDone, problem = xpcall(call, debug.traceback, ...)
                failure = failure or (not isDone and problem or nil)
            end
        end
        if failure then
            error(failure, 0)
        end
    end
    return beat
end

EachFrame = newBeat()

EachFrame.now = 0 -- seconds of frames, also while the game stands still

function Update(dt, unscaledDt)
    EachFrame.now = EachFrame.now + unscaledDt
    EachFrame:Run(dt, unscaledDt)
end

function LateUpdate() end
function FixedUpdate() end

-- Panels are modules below "panels"; one without a module gets that of "panels/Plain.lua". They hear, with their view (see
-- ui/View.lua), OnNew(view, name), OnShow(view, parameters), OnRefresh(view), OnClose(view), OnBackKey(view) and OnUnload().
--
-- OnBackKey is what the device's back key does there: the panel's own way out, or nothing where the player has to choose. A panel
-- without it closes. A tip that is only part of what lies below it returns false: then that is asked.
--
-- ComesUnasked is for those that open by themselves while the player presses something else: see View:OnClick.
local panels = {}
local views = {}

local calls = { OnNew = true, OnShow = true, OnRefresh = true, OnClose = true, OnBackKey = true, OnUnload = true }

-- In place of a script that can't be read: the player gets out of its panel, and may have the files fetched anew, after a fight at home.
local Damaged = {}

local function isInBattle()
    return TavDaemon.Daemon.BattleManager.CurrentBattleType ~= TavGamePlay.BattleTypes.None
end

function Damaged.OnShow()
    local bus, arrival = TavNotification.NotificationCenter.GetInstance(), "close_loading_panel"
    bus:RemoveEventHandler(arrival, Damaged.OnShow)
    if isInBattle() then
        bus:AddEventHandler(arrival, Damaged.OnShow)
    else
        TavDaemon.Daemon.FixClient()
    end
end

function Damaged.OnNew(view)
    for _, way in ipairs({ "Close", "Close_Button", "Leave", "Band" }) do -- a boss's introduction is only a band
        if view.node:Find(way) then
            view:OnClick(way, function()
                if view.node.activeSelf then -- else the panel's own script has closed it
                    Damaged.OnBackKey(view)
                end
            end)
        end
    end
end

function Damaged.OnBackKey(view)
    local isScreen = not UIManager.TipPanelDic[view.panel]
    if view.panel == "LoginPanel" then -- nothing lies behind it
        Damaged.OnShow()
    elseif isScreen and isInBattle() and TavDaemon.Daemon.BattleManagerClient:GetBattleStatus() ~= TavGamePlay.BattleStatus.InProgress then
        TavDaemon.Daemon.BattleManager:EndBattle() -- what tells its end
    else
        view:Close()
    end
end

local function panel(name)
    if panels[name] == nil then
        local found, module = pcall(require, "panels." .. name)
        local problem = not found and (type(module) == "string" and module or "panels/" .. name .. ".lua throws no text")
        if problem and not problem:find("module 'panels." .. name .. "' not found", 1, true) then
            Engine.Log.Error(problem)
            module = Damaged
        end
        -- Of a script that an update has taken away a comment is left, which gives nothing back.
        panels[name] = type(module) == "table" and module or require("panels.Plain")
        for key, value in pairs(panels[name]) do
            if type(value) == "function" and type(key) == "string" and key:find("^On%u") and not calls[key] then
                Engine.Log.Warning("panels/" .. name .. ".lua: nobody calls " .. key)
            end
        end
    end
    return panels[name]
end

local function call(name, method, ...)
    local handler = panel(name)[method]
    if handler then
        return true, handler(...)
    end
end

-- A tap beside a window that has a cross closes it, unless its way out is one of its own (OnBackKey): that has to be meant. The second
-- half of a double tap that opened the window doesn't count.
local DOUBLE_TAP = 0.5 -- seconds

local function closeByTapBeside(name, view)
    local veil = view.node:Find("Veil")
    if veil and view.node:Find("Close") and not panel(name).OnBackKey then
        EventListener.Get(veil).onClick:Add(function()
            if EachFrame.now - view.shownAt >= DOUBLE_TAP then
                view:Close()
            end
        end)
    end
end

function ShowPanelByName(name, node, isNew, parameters)
    if isNew then
        views[name] = require("ui.View").Of(node)
        local isWhole, problem = pcall(call, name, "OnNew", views[name], name)
        if not isWhole then
            Engine.Log.Error(tostring(problem))
            Damaged.OnNew(views[name]) -- its buttons may lack what they do
        end
        closeByTapBeside(name, views[name])
    end
    views[name].shownAt = EachFrame.now
    if panel(name).ComesUnasked then
        require("ui.View").Guard(name)
    end
    call(name, "OnShow", views[name], parameters)
end

function RefreshPanelByName(name)
    call(name, "OnRefresh", views[name])
end

function OnClosePanelByName(name)
    if views[name] then
        call(name, "OnClose", views[name])
    end
end

function UnloadPanelByName(name)
    if views[name] then
        call(name, "OnUnload")
        views[name] = nil
    end
end

function OnClosePanelByDevice(name)
    if not require("ui.View").IsMeant(name) then
        return
    end
    local view = views[name]
    local isSound, answer = pcall(call, name, "OnBackKey", view)
    if not isSound then
        Engine.Log.Error(tostring(answer))
        if IsAlive(view.node) and view.node.activeSelf then -- its own way out leads nowhere
            Damaged.OnBackKey(view)
        end
    elseif not answer then
        UIManager.BackUIPanel()
    end
end

function AnswerBackKey(name) -- of a tip
    if not require("ui.View").IsMeant(name) then
        return true
    end
    local isTold, answer = call(name, "OnBackKey", views[name])
    if not isTold then
        UIManager.CloseTipPanel(name)
    end
    return answer ~= false
end

-- What the client tells, by number: ClientEvents:On(TavNotification.Events.LUA_EVENT_LEVEL_UP, function(oldLevel, newLevel) … end);
-- changes of the player's data (IGB_EVENT_…) in DataEvents.
local function newEvents()
    local events = { handlers = {} }
    function events:On(id, handler)
        self.handlers[id] = self.handlers[id] or newBeat()
        self.handlers[id]:Add(handler)
    end
    function events:Off(id, handler)
        if self.handlers[id] then
            self.handlers[id]:Remove(handler)
        end
    end
    function events:Post(id, parameters)
        if self.handlers[id] then
            local values = {}
            local count = 0
            if parameters ~= nil then
                for i, value in ipairs(parameters) do
                    values[i] = value
                    count = i
                end
            end
            self.handlers[id]:Run(unpack(values, 1, count))
        end
    end
    return events
end

ClientEvents = newEvents()
DataEvents = newEvents()

function DistributeCSEvents(id, parameters)
    ClientEvents:Post(id, parameters)
end

function DistributeIGBEvents(id, parameters)
    DataEvents:Post(id, parameters)
end

-- Panels that stay while scenes change keep what they show. Where that is an account's (IsOfAccount), they go with it.
local isAccountLeft = false

ClientEvents:On(TavNotification.Events.LUA_EVENT_LOGOUT_GAME, function()
    isAccountLeft = true
end)

function OnLevelWasLoaded()
    if isAccountLeft then
        isAccountLeft = false
        for name, view in pairs(views) do
            if panel(name).IsOfAccount then
                UnloadPanelByName(name)
                if IsAlive(view.node) then
                    view.node:Destroy()
                end
            end
        end
    end
    collectgarbage()
end

function OnLocalNotificationInit(id)
end

-- The player's data has come: what has not been chosen yet, and the picture's tiers are fitted to the device.
function InitLocalSettings()
    require("ui.Today").Wait()
    local settings = require("ui.Settings")
    for name, value in pairs({ teamFrame = true, bossIntroduce = true, sceneState = 1 }) do
        if settings.Get(name) == nil then
            settings.Set(name, value)
        end
    end
    local picture = TavDaemon.Daemon.RenderMasterControlAgent
    picture:SetGraphicsQuality(picture:GraphicsQualitySettingRecommend())
    picture:ToggleGraphicsPipelineSafeMode(false) -- with a server's own tiers it is still on
end

-- A reload forgets every module but those of the runtime, and who takes part in what, but for this file.
local kept = {}
for name in pairs(package.loaded) do
    kept[name] = true
end
for _, beat in ipairs(beats) do
    beat.kept = beat.calls
end

function UnRequireAllLuaFiles()
    for name in pairs(package.loaded) do
        if not kept[name] then
            package.loaded[name] = nil
        end
    end
    panels = {}
    views = {}
    for _, beat in ipairs(beats) do
        beat.calls = beat.kept or {}
    end
end

function Main()
    require("Game")
    CoreBindLua.GetInstance():LuaStartUpCallBack()
end
