-- Everybody whom the player has, the strongest first. A tap leads to one.
local Account = require("ui.Account")

local HeroDisplayPanel = {}

local PLACES = 10

function HeroDisplayPanel.OnNew(view)
    view:OnClick("Close", function()
        UIManager.BackUIPanel()
    end)
    for i = 1, PLACES do
        view:OnClick("Cards/" .. i, function()
            UIManager.CloseUIPanel(false, true) -- gives way to it
            UIManager.ShowUIPanel("HeroInfoPanelNew", true, { view.heroes[i].InstanceID })
        end)
    end
end

function HeroDisplayPanel.OnShow(view)
    view.heroes = Account.Heroes()
    for i = 1, PLACES do
        local hero = view.heroes[i]
        view:Show("Cards/" .. i, hero ~= nil)
        if hero then
            local card = view:At("Cards/" .. i)
            card:Picture("Picture", hero.CharacterItem.Icon)
            card:Text("Corner/Number", hero.Level)
            card:Text("Name", hero.CharacterItem.Name)
            card:Text("Kind", hero.CharacterItem.CharacterName)
            card:Stars("Stars", hero.Item.StarLevel)
        end
    end
end

return HeroDisplayPanel
