-- The village behind the menus.
local Account = require("ui.Account")

local Home = {}

local shownIn, shownTeam

-- Nothing while the player is elsewhere.
function Home.Scene()
    local scene = UIManager.MainSceneUI
    return scene ~= nil and IsAlive(scene) and scene or nil
end

-- The team goes to its stands, unless it stands there already.
function Home.PlaceTeam()
    local scene = Home.Scene()
    local team = table.concat(Account.Team(), " ")
    if scene and Account.IsThere() and (scene ~= shownIn or team ~= shownTeam) then
        shownIn, shownTeam = scene, team
        scene:ResetCamera()
        scene:CheckHeroData()
    end
end

return Home
