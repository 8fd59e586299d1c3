-- What tools/fights puts behind its list of fights: logs in, plays one after the other, some twice, and quits. A fight that is
-- played again must end with the same report, whatever came before it and whether it is seen or not.
local daemon, scenes, States = TavDaemon.Daemon, TavDaemon.AsyncLoadSceneManager.Instance, TavGamePlay.BattleStates
local battle, client = daemon.BattleManager, daemon.BattleManagerClient
local steps, step, frames, quiet, still = {}, "start", 0, 0, 0
local number, fight = 0, nil
local report, isSecond, isTold = nil, false, false
local finger, pause, story

local function go(to)
    step, frames = to, 0
end

local function tell(kind, words)
    print("VIOLATION\t" .. fight.level .. "\t" .. battle.BattleUsedTime .. "\t" .. kind .. "\t" .. tostring(words))
end

-- Its own dice: the second time the same happens.
local dice = 1
local function roll(from, to)
    dice = (dice * 16807) % 2147483647
    return from + dice % (to - from + 1)
end

-- Whoever presses buttons and drags doesn't do quite the same the second time.
local function isLikeBefore()
    return not (fight.isManual or fight.isDisturbed)
end

local function firstDifference(one, other)
    local place = 1
    while one:byte(place) == other:byte(place) do
        place = place + 1
    end
    local from = math.max(place - 150, 1)
    return one:sub(from, place + 100) .. "   <>   " .. other:sub(from, place + 100)
end

TavNotification.NotificationCenter.GetInstance():AddEventHandler("battle_is_end", function()
    if not fight or isTold then
        return
    end
    isTold = true
    local now = client:GetBattleStatus() .. " " .. battle.BattleUsedTime .. " " .. client:EndReport():ToJson()
    if not isSecond then
        report = now
    elseif report and report ~= now and isLikeBefore() then
        tell("ends otherwise the second time", firstDifference(report, now))
    end
end)

function steps.start()
    if frames == 60 then
        require("ui.Login").Enter("Ann")
        go("home")
    end
end

local function begin()
    dice = fight.level
    finger, pause, story, quiet, still, isTold = nil, nil, nil, 0, 0, false
    go("wait")
end

function steps.home()
    if scenes.CurrentAsyncLoadScene ~= "MainScene" then
        frames = 0
    end
    if frames < 50 then
        return
    end
    number = number + 1
    fight = fights[number]
    if not fight then
        print("PLAYED")
        Engine.World.Quit(0)
        return
    end
    print("FIGHT\t" .. fight.level .. "\t" .. (isLikeBefore() and "plain" or "played"))
    report, isSecond = nil, false
    battle.Seed = fight.level
    battle.CurrentBattleType, battle.CurrentBattleModule = TavGamePlay.BattleTypes.PVE, TavGamePlay.BattleModules.PVE_Normal
    client:InitMapLevelInfo(fight.level)
    daemon.Player.PlayerTeamIds = fight.heroes
    scenes:AsyncLoadScene(fight.level)
    begin()
end

local function leave()
    battle:EndBattle()
    go("home")
end

function steps.wait()
    if client.CurrentState == States.CheckPointBattle or isTold then -- it can be over in a step
        client.CurrentOperationMode = fight.isManual and 1 or 2
        go("fight")
    elseif frames > 1500 then
        tell("the fight never begins", client.CurrentState)
        leave()
    end
end

-- What a player, his money and stories do to a fight.
local function disturb()
    if pause then
        pause = pause - 1
        if pause == 0 then
            battle:ResumeBattle()
            pause = nil
        end
        return
    end
    if story then
        story = story - 1
        if story == 0 then
            story = nil
            if client.CurrentState == States.StoryMode then
                client:AllActorsStartCheckPointBattle()
            end
        end
        return
    end
    if client.CurrentState ~= States.CheckPointBattle then
        return
    end
    if finger then
        finger.left = finger.left - 1
        finger.x = finger.x + finger.speed
        if finger.left == 0 then
            Engine.Input.ReleaseTouch(0, {x = finger.x, y = 180})
            finger = nil
        else
            Engine.Input.MoveTouch(0, {x = finger.x, y = 180})
        end
    end
    local what = roll(1, 700)
    if what < 8 and not finger then
        finger = {x = 500, speed = roll(-8, 8), left = roll(2, 200)}
        Engine.Input.PressTouch(0, {x = 500, y = 180})
    elseif what < 11 then
        for _, actor in ipairs(battle.PlayerTeam) do
            if actor:IsDead() then
                battle:ReviveActor(actor)
                break
            end
        end
    elseif what == 11 then
        battle:PauseBattle()
        pause = roll(1, 60)
    elseif what == 12 then
        client:TerminateBattleByPlot()
        client:SetBattleState(States.StoryMode)
        story = roll(1, 100)
    elseif what == 13 then
        client:SetPlayerTeamStrategyMoving(roll(1, 2))
    end
end

function steps.fight()
    if fight.isDisturbed then
        disturb()
    end
    if fight.isUnseen and (isSecond or not fight.isPlayedAgain) and battle.BattleUI then
        battle.BattleUI.gameObject:Destroy()
    end
    local isOn = client.CurrentState == States.CheckPointBattle
    quiet = isTold and quiet + 1 or 0
    still = isOn and 0 or still + 1
    if isOn and fight.isManual and frames % 25 == 0 then
        local skill = fight.skills[frames / 25 * 7 % #fight.skills + 1]
        local button = battle.BattleUI and battle.BattleUI:GetSkillButtonById(skill)
        if button then
            button:OnClick()
        end
    end
    if frames > 9000 then
        tell("the fight never ends", client.CurrentState)
        leave()
    elseif not isTold and still > 3000 then -- the way to the next section takes some seconds
        tell("it neither goes on nor ends", client.CurrentState)
        leave()
    elseif quiet < 400 then
        return
    elseif fight.isPlayedAgain and not isSecond then
        isSecond = true
        require("ui.Battle").Again(client:GetBattleStatus() == 2 and "BattleVictoryPanel" or "BattleDefeatPanel")
        begin()
    else
        leave()
    end
end

EachFrame:Add(function()
    frames = frames + 1
    local teller = StoryCommandManager.Instance
    if fight and teller and teller.IsPlaying and frames % (isSecond and 90 or 40) == 0 then -- read more slowly
        teller:StorySkip(teller.gameObject)
    end
    steps[step]()
end)
