-- Somebody new joins the player, on a stage of his own; of somebody whom he knows there are pieces.
local Account = require("ui.Account")
local Home = require("ui.Home")
local Known = require("ui.Known")
local Order = require("ui.Order")
local Raising = require("ui.Raising")
local View = require("ui.View")

local RecruitPanel = {}

local function price()
    return math.floor(TavAux.GlobalSetting.GetValueByName("recruitPrice"))
end

-- While somebody shows himself nothing is in his way. Once gems would bring nothing more, no price is asked.
local function showControls(view, isOn)
    view:Show("Bottom", isOn and Raising.IsAnybodyWanted())
    view:Show("Close_Button", isOn)
end

local function news(answer)
    return answer.isNew and View.Say("recruit_new") or View.Say("recruit_known", answer.pieces)
end

local function tell(view, answer)
    local character = StaticConfigManager.GetInstance():GetHeroCharacterItemByItemID(answer.character)
    local who = view:At("Who")
    who:Text("New", news(answer))
    who:Text("Name", character.Name)
    who:Text("Title", character.CharacterName)
    who:Text("Story", View.Say("hero_character_story_" .. answer.character))
    view:Show("Who", true)
    showControls(view, true)
    Order.Guard() -- whoever taps to get on calls nobody else
    TavDaemon.Daemon.Audio:ResumeBgMusic() -- which made room for the fanfare
end

-- Whoever is new takes a free place in the team.
local function joinTeam(character)
    local team = Account.Team()
    for _, hero in ipairs(#team < 5 and Account.Heroes() or {}) do
        if hero.CharacterItem.ItemID == character then
            team[#team + 1] = hero.InstanceID
            Account.SetTeam(team)
            return
        end
    end
end

local function present(view, answer)
    view:Show("Hint", false)
    view:Show("Who", false)
    showControls(view, false)
    local stage = view.stage:GetComponent(HeroDrunbySceneUI)
    stage.IsNewHero = answer.isNew == true
    stage.OnFinish = Action(function()
        tell(view, answer)
    end)
    -- Whom this build can't show is told of; of whom it doesn't know at all the next hero list tells.
    local isShown, problem = pcall(stage.StartYouShow, stage, answer.character)
    if not isShown then
        Engine.Log.Warning(problem)
        if not pcall(tell, view, answer) then
            showControls(view, true)
        end
    end
end

-- Whoever has left the gate before the answer hears of it where he is.
local function tellElsewhere(answer)
    Home.Await(function()
        if Engine.Node.FindActive("MainScenePanel") then
            Home.PlaceTeam() -- which may be larger now
        end
        Known({ answer.character }, function(id)
            local name = StaticConfigManager.GetInstance():GetHeroCharacterItemByItemID(id).Name
            UIManager.ShowTipPanel("TextTipsPanel", { View.Say("list_named", name, news(answer)) })
        end)
    end)
end

local function call(view)
    if not NetWorkConnection.HasServer() then
        UIManager.ShowTipPanel("TextTipsPanel", { View.Say("recruit_alone") })
    elseif Account.Player().Diamonds < price() then
        UIManager.ShowTipPanel("TextTipsPanel", { View.Say("recruit_price", price()) })
    else
        Order.Send("heroHandler.recruit", {}, function(answer)
            if answer.isNew then
                require("ui.Strength").Refresh() -- he has learned something since the server's numbers
                joinTeam(answer.character)
            end
            if IsAlive(view.node) and view.node.activeSelf then
                present(view, answer)
            else
                tellElsewhere(answer)
            end
        end)
    end
end

local function hint()
    return not NetWorkConnection.HasServer() and "recruit_alone" or Raising.IsAnybodyWanted() and "recruit_hint" or "refused_recruit"
end

function RecruitPanel.OnNew(view)
    view:Text("Bottom/Price/Amount", price())
    view:Show("Bottom/Price", NetWorkConnection.HasServer())
    view:OnClick("Bottom/Call", function()
        call(view)
    end)
    view:OnClick("Close_Button", function()
        UIManager.BackUIPanel()
    end)
end

function RecruitPanel.OnShow(view)
    view.stage = UIManager.Scene3DPanels.RecruitPanel
    Home.Hide()
    view.stage:SetActive(true)
    TavDaemon.Daemon.RenderMasterControlAgent:ConnectWithSceneRenderParams(view.stage:Find("Picture"), true)
    view.stage:GetComponent(HeroDrunbySceneUI):Reset()
    view:Show("Hint", true)
    view:Text("Hint/Label", View.Say(hint()))
    view:Show("Who", false)
    showControls(view, true)
end

function RecruitPanel.OnBackKey(view)
    if view:Node("Close_Button").activeSelf then
        UIManager.BackUIPanel()
    end
end

function RecruitPanel.OnClose(view)
    TavDaemon.Daemon.Audio:ResumeBgMusic()
    if view.stage and IsAlive(view.stage) then
        view.stage:SetActive(false)
    end
    Home.ShowTeam()
end

return RecruitPanel
