-- Everybody whom the player has, the strongest first. A tap leads to one.
local Account = require("ui.Account")

local HeroDisplayPanel = {}

function HeroDisplayPanel.OnNew(view)
    view:OnClick("Close", function()
        UIManager.BackUIPanel()
    end)
end

local function fill(card, hero)
    card:Picture("Picture", hero.CharacterItem.Icon)
    card:Text("Corner/Number", hero.Level)
    card:Text("Name", hero.CharacterItem.Name)
    card:Text("Kind", hero.CharacterItem.CharacterName)
    card:Stars("Stars", hero.Item.StarLevel)
    card:Show("News", require("ui.Raising").IsPossibleFor(hero))
end

function HeroDisplayPanel.OnShow(view)
    view.heroes = Account.Heroes()
    view:List("Cards", view.heroes, fill, function(i)
        UIManager.CloseUIPanel(false, true) -- gives way to it
        UIManager.ShowUIPanel("HeroInfoPanelNew", true, { view.heroes[i].InstanceID })
    end)
end

return HeroDisplayPanel
