-- Fights one level again and again for tools/balance, by itself or as somebody would who looks at what enemies do: he keeps what
-- stuns for casts that can be interrupted, heals who is low, walks out of fire and uses everything else when it is ready.
local json = require("cjson")
local battle, client = TavDaemon.Daemon.BattleManager, TavDaemon.Daemon.BattleManagerClient
local bus = TavNotification.NotificationCenter.GetInstance()
local isPlayed, isTold = os.getenv("PLAYER") == "somebody", os.getenv("TRACE") == "True"
local left, seed, strength = tonumber(os.getenv("FIGHTS")), 1, 0
local wanted = tonumber(os.getenv("WANTED")) -- how strong the team is at least
local frames, since, isFighting, isEnding = 0, 0, false, false

local REACTION = 0.4 -- seconds
local OWN, ENEMY = 2, 1 -- whom a skill is for
local INTERRUPT, STEP_ASIDE, SHELTER = 1, 2, 8 -- what a cast asks for
local CASTING = 128 -- of what a fighter may be doing at once
local MOST_LEVELS = 52 -- that a team is raised by

local function tell(...)
    if isTold then
        print(string.format("%6.1f", battle.BattleUsedTime), ...)
    end
end

-- What the client makes of the heroes: their attributes, and how strong they are together. One whom it knows keeps his level.
local function measure(records)
    local heroes, sum = InstanceDataManager.GetInstance(), 0
    for _, record in ipairs(records) do
        record.cid = record.cid + #records
        heroes:UpdateHeroData(record)
        local hero = heroes:GetHeroByInstanceID(record.cid)
        hero:RefreshHeroAttributes()
        hero:RefreshFutureAttributes()
        for k = 0, BattleAttributeManager.GetInstance().AttributesCount - 1 do
            record.attrs[k + 1] = hero.Attributes[k]
        end
        record.battlePoint = hero.FutureBattlePoint
        sum = sum + record.battlePoint
    end
    return sum
end

-- With the account's heroes, who are so many levels higher as they lack strength.
local function enter()
    local game = json.decode(Engine.Resources.Load("server/enterGame").text)
    game.user_hero = json.decode(os.getenv("TEAM"))
    game.user_formation.d1.heros = {}
    game.user_artifact, game.user_stone, game.user_suit, game.user_hero_support = nil, nil, nil, nil
    game.user_handbook, game.user_alliance = nil, nil
    game.extra_data.artifactFormation, game.extra_data.suitInfo = nil, nil
    local data = DataCenterManager.GetInstance()
    data:InitGameData(Engine.Json.Parse(json.encode(game)))
    strength = measure(game.user_hero)
    for _ = 1, MOST_LEVELS do
        if strength < wanted then
            for _, record in ipairs(game.user_hero) do
                record.level = record.level + 1
            end
            strength = measure(game.user_hero)
        end
    end
    for i, record in ipairs(game.user_hero) do
        game.user_formation.d1.heros[i] = record.cid
    end
    data:InitGameData(Engine.Json.Parse(json.encode(game)))
    TavDaemon.AsyncLoadSceneManager.Instance:AsyncLoadScene("MainScene")
end

local function living(team)
    local found = {}
    for _, actor in ipairs(team) do
        if IsAlive(actor) and not actor:IsDead() then
            found[#found + 1] = actor
        end
    end
    return found
end

-- Some levels are neither won nor lost: a lesson has its tasks, and whoever is only measured shall last.
local JUDGES = {
    [TavGamePlay.MapLevelTypes.Map_Teach] = function()
        for id, task in pairs(client.TaskData) do
            if client.TaskValue[id] < task.Count then
                return false
            end
        end
        return true
    end,
    [TavGamePlay.MapLevelTypes.Map_World_Boss] = function()
        return #living(battle.PlayerTeam) > 0 and #living(battle:EnemyTeam()) > 0
    end,
}

local function finish()
    if not isFighting then
        return
    end
    isFighting, since, left = false, frames, left - 1
    local judge = JUDGES[battle.CurrentMapLevelItem.MapType]
    local isWon = client:GetBattleStatus() == 2
    if judge then
        isWon = judge()
    end
    local stars = isWon and require("ui.Account").CountStars(battle:GetBattleStarLevel(false)) or 0
    print(table.concat({ "FIGHT", isWon and 1 or 0, stars, battle.BattleUsedTime, strength }, "\t"))
end
bus:AddEventHandler("battle_is_end", function()
    isEnding = true -- the star for winning comes right after this
end)

local function health(actor)
    return actor.Hero.HP / actor.Hero.MaxHP
end

local function isCasting(actor)
    return actor:IsTurnedOn(CASTING) and actor.CurrentSkill or nil
end

local function asks(skill, what)
    for _, hint in ipairs(skill.Item.OperationHint or {}) do
        if hint == what then
            return true
        end
    end
    return false
end

local function cast(actor, skill, target)
    tell(actor.Hero.CharacterItem.Name, skill.Item.Name, target and target.Hero.CharacterItem.Name or "")
    if target and skill.Item.CanChooseTarget then
        battle:ReadyToChooseSkillTarget(actor, skill)
        battle:EndChooseSkillTarget(target)
        return
    end
    local arguments = TavNotification.TavEventArgs()
    arguments.Data = { actorId = actor.ActorId, skillId = skill.InstanceID }
    bus:PostNotification("skill_released", nil, arguments)
end

local acted, walked, hasSingers = 0, nil, false

-- Whether anybody waits in the level whom one has to interrupt.
local function lookAhead(level)
    local records = StaticConfigManager.GetInstance()
    hasSingers = not level.EnemyIds -- but other heroes
    for _, wave in ipairs(level.EnemyIds or {}) do
        for _, id in ipairs(wave) do
            for _, skill in ipairs(records:GetMapEnemyItemByItemID(id).Skills) do
                hasSingers = hasSingers or records:GetSkillItemByItemID(skill[1]).CanBeInterrupt
            end
        end
    end
end

local function isOnFire(heroes)
    local fire = Engine.Node.FindActive("BurningField")
    for _, hero in ipairs(fire and heroes or {}) do
        if Vector3.Distance(hero.gameObject.position, fire.position) < 3.5 then
            return true
        end
    end
    return false
end

-- Round the boss until everybody is where a cast does not reach.
local function goToShelter(heroes, boss)
    local shelter = Engine.Node.FindActive("WellWater")
    if not shelter or not battle:CanMoveTeamInBattle() and not walked then
        return
    end
    local x, z = 0, 0
    for _, hero in ipairs(heroes) do
        x = x + (hero.gameObject.position.x - boss.gameObject.position.x) / #heroes
        z = z + (hero.gameObject.position.z - boss.gameObject.position.z) / #heroes
    end
    local to = shelter.position - boss.gameObject.position
    local side = (z * to.x - x * to.z) / math.sqrt((x * x + z * z) * (to.x * to.x + to.z * to.z))
    if math.abs(side) < 0.2 and x * to.x + z * to.z > 0 then
        battle:StopMoveTeamInModeB()
        walked = nil
    elseif not walked then
        tell("goes to the water")
        walked = battle.BattleUsedTime
        battle:MoveTeamInBattleModeB(side > 0 and battle:GetClockwiseTeamMoveSpeed() or battle:GetAnticlockwiseTeamMoveSpeed())
    end
end

local function stepAside(isAsked, heroes)
    local isBurning = isOnFire(heroes)
    if (isAsked or isBurning) and not walked and battle:CanMoveTeamInBattle() then
        tell("steps aside")
        walked = battle.BattleUsedTime
        local speed = battle:GetClockwiseTeamMoveSpeed()
        battle:MoveTeamInBattleModeB(battle:IsBlockedByAirWall(speed) and battle:GetAnticlockwiseTeamMoveSpeed() or speed)
    elseif walked and battle.BattleUsedTime - walked > (isBurning and 5 or 1.5) then
        walked = nil
        battle:StopMoveTeamInModeB()
    end
end

-- How everybody is, for who wants to know what decides a fight.
local function tellHealth(heroes, enemies)
    local shares = {}
    for i, team in ipairs({ heroes, enemies }) do
        for _, actor in ipairs(team) do
            shares[#shares + 1] = math.ceil(100 * health(actor))
        end
        shares[#shares + 1] = i == 1 and "|" or nil
    end
    tell(table.concat(shares, " "))
end

local function play()
    if math.abs(battle.BattleUsedTime - acted) < REACTION then
        return
    end
    acted = battle.BattleUsedTime
    local heroes, enemies = living(battle.PlayerTeam), living(battle:EnemyTeam())
    tellHealth(heroes, enemies)
    local danger, isFire, unbearable = nil, false, nil
    for _, enemy in ipairs(enemies) do
        local skill = isCasting(enemy)
        if skill and skill.Item.CanBeInterrupt then
            danger = enemy
            tell("  " .. enemy.Hero.CharacterItem.Name .. " prepares " .. skill.Item.Name)
        end
        isFire = isFire or skill ~= nil and asks(skill, STEP_ASIDE)
        unbearable = skill and asks(skill, SHELTER) and enemy or unbearable
    end
    if not isPlayed then
        return
    end
    if unbearable then
        goToShelter(heroes, unbearable)
    else
        stepAside(isFire, heroes)
    end
    if walked or unbearable then
        return -- who casts stands still, in the fire too
    end
    table.sort(heroes, function(a, b)
        return health(a) < health(b)
    end)
    for _, hero in ipairs(heroes) do
        for _, id in ipairs(hero.Hero.UsingSkills) do
            local skill = hero:GetSkillByID(id)
            local item = skill.Item
            local stuns = false
            for _, use in ipairs(item.Strategy or {}) do
                stuns = stuns or use == INTERRUPT
            end
            local isPressed = item.ReleaseType == 2 or item.ReleaseType == 3
            if isPressed and skill.IsReady and not hero.CanNotCastSkill and not isCasting(hero) and #enemies > 0 then
                if stuns and hasSingers then
                    if danger then
                        cast(hero, skill, danger)
                        danger = nil
                    end
                elseif item.TargetSide == OWN and item.Conditions and #item.Conditions > 0 then
                    if health(heroes[1]) < 0.65 then
                        cast(hero, skill, heroes[1])
                    end
                else
                    cast(hero, skill, item.TargetSide == ENEMY and enemies[1] or hero)
                end
            end
        end
    end
end

EachFrame:Add(function()
    frames = frames + 1
    local stories = StoryCommandManager
    if frames == 60 then
        enter()
    elseif since == 0 and frames > 100 and TavDaemon.AsyncLoadSceneManager.Instance.CurrentAsyncLoadScene == "MainScene" then
        local level = StaticConfigManager.GetInstance():GetMapLevelItemByItemID(tonumber(os.getenv("LEVEL")))
        since, isFighting, battle.Seed = frames, true, seed
        lookAhead(level)
        require("ui.Battle").Start(level)
    elseif since > 0 then
        client.CurrentOperationMode = isPlayed and 1 or 2
        if stories.Instance.IsPlaying then
            stories.Instance:StorySkip(stories.Instance.gameObject)
        end
        if isFighting and (isPlayed or isTold) and client.CurrentState == TavGamePlay.BattleStates.CheckPointBattle then
            play()
        end
        if isFighting and (isEnding and battle.BattleUsedTime > 0 or frames - since > 8000) then -- some end twice
            finish()
        end
        isEnding = false
        if not isFighting and left <= 0 then
            Engine.World.Quit(0)
        elseif not isFighting and frames - since > 150 then
            seed, acted, walked = seed + 1, 0, nil
            if battle.CurrentMapLevelItem.MapType == TavGamePlay.MapLevelTypes.Map_RaceChallenge then
                since = 0 -- a race ends for good: the next one begins at home
                battle:EndBattle()
                return
            end
            since, isFighting, battle.Seed = frames, true, seed
            battle:PlayAgain()
        end
    end
end)
