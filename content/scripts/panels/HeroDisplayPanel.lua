-- Everybody whom the player has, the strongest first. A tap leads to one.
local Account = require("ui.Account")

local HeroDisplayPanel = {}

function HeroDisplayPanel.OnNew(view)
    view:OnClick("Close", function()
        UIManager.BackUIPanel()
    end)
end

local function fill(card, hero, isWaiting)
    card:Picture("Picture", hero.CharacterItem.Icon)
    card:Text("Corner/Number", hero.Level)
    card:Text("Name", hero.CharacterItem.Name)
    card:Text("Kind", hero.CharacterItem.CharacterName)
    card:Stars("Stars", hero.Item.StarLevel)
    card:Show("News", isWaiting)
end

function HeroDisplayPanel.OnShow(view)
    view.heroes = Account.Heroes()
    local waiting = require("ui.Raising").Possible()
    view:List("Cards", view.heroes, function(card, hero)
        fill(card, hero, waiting[hero.InstanceID])
    end, function(i)
        UIManager.CloseUIPanel(false, true) -- gives way to it
        UIManager.ShowUIPanel("HeroInfoPanelNew", true, { view.heroes[i].InstanceID })
    end)
end

return HeroDisplayPanel
