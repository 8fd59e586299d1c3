-- The village behind the menus.
local Account = require("ui.Account")

local Home = {}

local shownIn, shownTeam, alone, spin

-- Nothing while the player is elsewhere.
function Home.Scene()
    local scene = UIManager.MainSceneUI
    return scene ~= nil and IsAlive(scene) and scene or nil
end

-- The player, and not on his way there.
function Home.IsThere()
    return TavDaemon.Daemon.BattleManager.CurrentBattleType == TavGamePlay.BattleTypes.None
        and TavDaemon.AsyncLoadSceneManager.Instance.CurrentAsyncLoadScene == "MainScene"
        and TavDaemon.AsyncLoadSceneManager.Instance.CurrentProgress >= 1
end

local awaited = {}

function Home.IsAnythingAsked()
    local question = UIManager.GetUI(PanelName.ConfirmCancelPanel)
    return question ~= nil and IsAlive(question) and question.gameObject.activeInHierarchy
end

-- Calls `act` once the player is at home, however often it is asked for until then, and if `isQuiet` once no question waits for his
-- answer. Whoever logs out before that takes it with him.
function Home.Await(act, isQuiet)
    if awaited[act] then
        return
    end
    awaited[act] = function()
        if Home.IsThere() and not (isQuiet and Home.IsAnythingAsked()) then
            EachFrame:Remove(awaited[act])
            awaited[act] = nil
            act()
        end
    end
    EachFrame:Add(awaited[act])
end

ClientEvents:On(TavNotification.Events.LUA_EVENT_LOGOUT_GAME, function()
    for _, wait in pairs(awaited) do
        EachFrame:Remove(wait)
    end
    awaited = {}
end)

-- In a window with one button, which nobody has asked for.
function Home.Tell(text)
    Home.Await(function()
        UIManager.ShowConfirCancelPanel({ text, function() end, nil, nil, nil, true, nil, nil, true })
    end, true)
end

local function castShadow(model)
    local parts = model.activeSelf and model:GetComponent(ComponentLocator)
    if parts then
        parts:AddAvatarShadow()
    end
end

-- The team goes to its stands, unless it stands there already.
function Home.PlaceTeam()
    local scene = Home.Scene()
    local team = table.concat(Account.Team(), " ")
    if scene and Account.IsThere() and (scene ~= shownIn or team ~= shownTeam) then
        shownIn, shownTeam = scene, team
        scene:ResetCamera()
        scene:CheckHeroData()
        for place, shade in ipairs(scene.Shadow) do
            shade:SetActive(Account.Team()[place] ~= nil) -- nobody's shadow lies on an empty stand
        end
        for _, stand in ipairs(scene.HeroList) do
            for i = 0, stand.childCount - 1 do
                castShadow(stand:GetChild(i))
            end
        end
    end
end

-- As if he had been there all the time.
local function standBy(model)
    local animator = model:GetComponent(Engine.Animator)
    animator:Play("Idle", 0, 0)
    animator:SetLayerWeight(1, 1)
    animator:SetTrigger("Standby_A")
end

-- One hero in front of the camera, beside what is told about him. The team makes room.
function Home.ShowAlone(hero)
    local scene = Home.Scene()
    if not scene then
        return
    end
    local place, village = scene.HeroInfoScene, scene.Environment
    if village then
        village:SetActive(true) -- off while a screen covered it from which the player comes back
    end
    scene.HeroList[1].parent:SetActive(false)
    place:SetActive(true)
    local view, point = place:Find("View"), place:Find("Point")
    TavDaemon.Daemon.MainCameraController:SwitchToStatic(view.position, view.rotation, TavRender.CameraUpdateMode.Interpolated)
    for i = 0, point.childCount - 1 do
        point:GetChild(i):SetActive(false)
    end
    local path = hero.CharacterItem.HighModelURL
    local name = path:match("([^/]+)%.prefab$") or path
    local known = point:Find(name)
    alone = hero
    if known then
        known:SetActive(true)
        spin = known:GetComponent(SpinHero)
        standBy(known)
        return
    end
    AssetLoader.LoadAssetAsync(path, function(template)
        if template and IsAlive(point) and alone == hero then
            local model = template:Instantiate(point)
            model.name = name
            spin = model:AddComponent(SpinHero)
            standBy(model)
            castShadow(model)
        end
    end, AssetUnloadMode.Normal)
end

-- What a hero reaches is seen on him. Sounds are those of the table "audio".
local REACHED = {
    Level = { effect = "TavPrefabs/Effects/NewLevel.prefab", gesture = "Cheer", sound = 2025 },
    Star = { effect = "TavPrefabs/Effects/NewStar.prefab", gesture = "Introduce", sound = 2021 }, -- he kneels, and rises
    Gear = { effect = "TavPrefabs/Effects/NewGear.prefab", gesture = "Recruit", sound = 2022 },
}
local LIGHT_TIME = 4 -- seconds, longer than each takes

function Home.Celebrate(what)
    local reached = REACHED[what]
    local scene = Home.Scene()
    if not reached or not scene or not spin or not IsAlive(spin) then
        return
    end
    local model = spin.gameObject
    model:GetComponent(Engine.Animator):SetTrigger(reached.gesture)
    TavDaemon.Daemon.Audio:PlayAudioById(reached.sound, false, 1, false)
    AssetLoader.LoadAssetAsync(reached.effect, function(template)
        if template and IsAlive(model) then
            template:Instantiate(model.parent):Destroy(LIGHT_TIME)
        end
    end, AssetUnloadMode.Normal)
end

-- A finger turns the one who stands alone.
function Home.Turn(way)
    if spin and IsAlive(spin) then
        spin:OnDrag(way)
    end
end

-- The village as the player left it.
function Home.ShowTeam()
    local scene = Home.Scene()
    alone = nil
    if scene then
        scene.HeroInfoScene:SetActive(false)
        scene:SetEnvironmentState(true)
        scene:ResetSceneRenderingController()
        scene:ResetCamera()
    end
end

-- For screens that have a scene of their own.
function Home.Hide()
    local scene = Home.Scene()
    if scene then
        scene:SetEnvironmentState(false)
    end
end

return Home
