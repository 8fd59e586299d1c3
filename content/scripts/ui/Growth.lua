-- Where a hero's strength comes from, in rows of a picture, a name and a text.
local Account = require("ui.Account")
local Known = require("ui.Known")
local View = require("ui.View")

local Growth = {}

local PERCENT = 4 -- how a "hero_attribute" is written

local function records()
    return StaticConfigManager.GetInstance()
end

local data = Account.Data

function Growth.Value(attribute, value)
    local isShare = records():GetHeroAttributeItemByItemID(attribute).Format == PERCENT
    return isShare and string.format("%g%%", math.floor(value * 1000 + 0.5) / 10) or string.format("%d", math.floor(value + 0.5))
end

-- What layers of attributes bring together: "HP +160  ARM +5".
local function bonus(...)
    local gains = {}
    for attribute = 1, BattleAttributeManager.GetInstance().AttributesCount - 1 do
        local value = 0
        for _, layer in ipairs({ ... }) do
            value = value + layer[attribute]
        end
        if math.abs(value) > 0.0001 then
            gains[#gains + 1] = View.Say("hero_attribute_shortName_" .. attribute) .. " +" .. Growth.Value(attribute, value)
        end
    end
    return table.concat(gains, "  ")
end

-- With a sentence on what it is.
local function row(icon, kind, names, gains)
    return { icon = icon, isThere = #names > 0, name = View.Say("list_named", View.Say("growth_" .. kind), View.Join(names)),
             text = "[A9B8D8]" .. View.Say("growth_what_" .. kind) .. "[-]\n" .. (gains or "") }
end

function Growth.Skills(hero)
    return Known(hero.CharacterItem.SkillIds, function(id)
        local item, skill = records():GetSkillItemByItemID(id), hero:GetSkillByItemId(id)
        return { icon = item.Icon, name = item.Name, isThere = skill ~= nil and skill:IsUnlock(),
                 text = skill and skill:IsUnlock() and DescriptionFormatter.Instance:SkillDescFormat(hero, skill, item.Details)
                     or View.Say("hero_locked", item.UnlockCon) }
    end)
end

local function talents(hero)
    local names, gains = {}, { bonus(hero.TalentAttributes) }
    local icons = Known(hero.CharacterItem.Talent, function(id)
        local level, talent = hero.Talents[tostring(id)] or 0, records():GetTalentItemByItemId(id)
        if level > 0 then
            names[#names + 1] = talent.Name .. (talent.MaxLevel > 1 and " " .. level or "")
            if talent.MaxLevel == 1 then -- it changes a skill: no number tells that
                gains[#gains + 1] = View.Say(talent.Desc)
            end
        end
        return talent.Icon
    end)
    return row(icons[1] or hero.CharacterItem.Icon, "talents", names, table.concat(gains, "  "))
end

local function friendships(hero)
    local function read(member)
        return function(id)
            return records():GetFriendshipSkillItemByItemID(id)[member]
        end
    end
    local icon = Known(hero.CharacterItem.FriendshipSkill, read("Icon"))[1] or hero.CharacterItem.Icon
    return row(icon, "friendship", Known(hero.Friendships, read("Name")), bonus(hero.FriendshipAttributes))
end

local function soul(hero)
    return Known(hero.SuitId ~= 0 and { hero.SuitId } or {}, function(id)
        local item = records():GetItemItemByItemID(id)
        local skill = records():GetSoulPartItemByItemID(id).Skill
        local gains = bonus(hero.SuitAttributes)
        if skill ~= 0 then
            gains = gains .. "  " .. records():GetSkillItemByItemID(skill).Name
        end
        return row(item.Icon, "soul", { item.Name }, gains)
    end)[1] or row("Png/Items/Materials/Ferryman.png", "soul", {})
end

local function stones(hero)
    local names, counts, icon = {}, {}, "Png/Items/Materials/River.png"
    local plate = {}
    for _, id in pairs(hero.HolyPlate) do
        plate[#plate + 1] = id
    end
    local groups = Known(plate, function(id)
        return records():GetHolyStoneUnitItemByItemID(data("user_stone&&" .. id).stoneUnitId).StoneGroupItem
    end)
    for _, group in ipairs(groups) do
        if not counts[group.Name] then
            icon = #names == 0 and group.Icon or icon
            names[#names + 1] = group.Name
        end
        counts[group.Name] = (counts[group.Name] or 0) + 1
    end
    for i, name in ipairs(names) do
        names[i] = counts[name] > 1 and View.Say("trial_item", name, counts[name]) or name
    end
    return row(icon, "stones", names, bonus(hero.HolyStoneAttributes))
end

-- What nobody has yet isn't spoken of.
local function begun(rows)
    local found = {}
    for _, entry in ipairs(rows) do
        found[#found + 1] = entry.isThere and entry or nil
    end
    return found
end

function Growth.OfHero(hero)
    return begun({ talents(hero), friendships(hero), soul(hero), stones(hero) })
end

local function names(parts, nameOf)
    local found = {}
    for key, value in pairs(parts or {}) do
        found[#found + 1] = { key, value }
    end
    return Known(found, function(part)
        return nameOf(part[1], part[2])
    end)
end

-- What the player owns and every hero of his has a share of.
function Growth.OfAccount()
    local account = BattleAttributeManager.GetInstance()
    local artifacts = names(data("user_artifact"), function(_, artifact)
        return records():GetArtifactItemByItemID(artifact.artifactId).Name
    end)
    local suits = names(account.SoulGroupState, function(suit, count)
        return View.Say("growth_stars", records():GetSuitItemByItemId(suit).Name, count)
    end)
    local supporters = names(data("user_hero_support"), function(_, support)
        local hero = InstanceDataManager.GetInstance():GetHeroByInstanceID(support.cid)
        return hero and hero.CharacterItem.Name
    end)
    local schools = names(data("user_alliance&&magicAcademyAttr"), function(id, level)
        return records():GetAllianceMagicItemByItemID(tonumber(id)).Name .. " " .. level
    end)
    local books = {}
    for _, layer in pairs(account.HandBookAttributes) do
        books[#books + 1] = layer
    end
    return begun({
        row("Png/Skills/Morning.png", "artifact", artifacts, bonus(account.ArtifactAttributes)),
        row("Png/Items/Materials/Star.png", "suit", suits, bonus(account.StarSoulAttributes, account.SoulGroupAttributes)),
        row("Png/Skills/Ranks.png", "support", supporters, bonus(account.HeroSupportAttributes, unpack(books))),
        row("Png/Skills/Word.png", "academy", schools, bonus(account.MagicAcademyAttributes)),
    })
end

return Growth
