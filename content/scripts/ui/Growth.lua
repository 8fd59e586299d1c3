-- Where a hero's strength comes from, in rows of a picture, a name and a text.
local Account = require("ui.Account")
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

-- Of a way to grow that the hero has not begun the picture is dim, and the text says how it is.
local function row(icon, kind, names, text)
    local isThere = #names > 0
    return { icon = icon, isThere = isThere, name = View.Say("growth_" .. kind) .. (isThere and ": " .. table.concat(names, ", ") or ""),
             text = isThere and text or View.Say("growth_" .. kind .. "None") }
end

function Growth.Skills(hero)
    local rows = {}
    for _, id in ipairs(hero.CharacterItem.SkillIds) do
        local item, skill = records():GetSkillItemByItemID(id), hero:GetSkillByItemId(id)
        rows[#rows + 1] = { icon = item.Icon, name = item.Name, isThere = skill ~= nil and skill:IsUnlock(),
                            text = skill and skill:IsUnlock() and DescriptionFormatter.Instance:SkillDescFormat(hero, skill, item.Details)
                                or View.Say("hero_locked") }
    end
    return rows
end

local function talents(hero)
    local names, gains = {}, { bonus(hero.TalentAttributes) }
    for _, id in ipairs(hero.CharacterItem.Talent) do
        local level, talent = hero.Talents[tostring(id)] or 0, records():GetTalentItemByItemId(id)
        if level > 0 then
            names[#names + 1] = talent.Name .. (talent.MaxLevel > 1 and " " .. level or "")
            if talent.MaxLevel == 1 then -- it changes a skill: no number tells that
                gains[#gains + 1] = View.Say(talent.Desc)
            end
        end
    end
    return row(records():GetTalentItemByItemId(hero.CharacterItem.Talent[1]).Icon, "talents", names, table.concat(gains, "  "))
end

local function friendships(hero)
    local names = {}
    local icon = records():GetFriendshipSkillItemByItemID(hero.CharacterItem.FriendshipSkill[1]).Icon
    for _, id in ipairs(hero.Friendships) do
        names[#names + 1] = records():GetFriendshipSkillItemByItemID(id).Name
    end
    return row(icon, "friendship", names, bonus(hero.FriendshipAttributes))
end

local function soul(hero)
    if hero.SuitId == 0 then
        return row("Png/Items/Materials/Ferryman.png", "soul", {})
    end
    local item = records():GetItemItemByItemID(hero.SuitId)
    local skill = records():GetSoulPartItemByItemID(hero.SuitId).Skill
    local gains = bonus(hero.SuitAttributes)
    if skill ~= 0 then
        gains = gains .. "  " .. records():GetSkillItemByItemID(skill).Name
    end
    return row(item.Icon, "soul", { item.Name }, gains)
end

local function stones(hero)
    local names, counts, icon = {}, {}, "Png/Items/Materials/River.png"
    for _, id in pairs(hero.HolyPlate) do
        local group = records():GetHolyStoneUnitItemByItemID(data("user_stone&&" .. id).stoneUnitId).StoneGroupItem
        if not counts[group.Name] then
            icon = #names == 0 and group.Icon or icon
            names[#names + 1] = group.Name
        end
        counts[group.Name] = (counts[group.Name] or 0) + 1
    end
    for i, name in ipairs(names) do
        names[i] = counts[name] > 1 and counts[name] .. " x " .. name or name
    end
    return row(icon, "stones", names, bonus(hero.HolyStoneAttributes))
end

function Growth.OfHero(hero)
    return { talents(hero), friendships(hero), soul(hero), stones(hero) }
end

local function names(path, nameOf)
    local found = {}
    for key, value in pairs(data(path) or {}) do
        found[#found + 1] = nameOf(key, value)
    end
    return found
end

-- What the player owns and every hero of his has a share of.
function Growth.OfAccount()
    local account = BattleAttributeManager.GetInstance()
    local artifacts = names("user_artifact", function(_, artifact)
        return records():GetArtifactItemByItemID(artifact.artifactId).Name
    end)
    local suits = {}
    for suit, count in pairs(account.SoulGroupState) do
        suits[#suits + 1] = View.Say("growth_stars", records():GetSuitItemByItemId(suit).Name, count)
    end
    local supporters = names("user_hero_support", function(_, support)
        local hero = InstanceDataManager.GetInstance():GetHeroByInstanceID(support.cid)
        return hero and hero.CharacterItem.Name
    end)
    local schools = names("user_alliance&&magicAcademyAttr", function(id, level)
        return records():GetAllianceMagicItemByItemID(tonumber(id)).Name .. " " .. level
    end)
    local books = {}
    for _, layer in pairs(account.HandBookAttributes) do
        books[#books + 1] = layer
    end
    return { row("Png/Skills/Morning.png", "artifact", artifacts, bonus(account.ArtifactAttributes)),
             row("Png/Items/Materials/Star.png", "suit", suits, bonus(account.StarSoulAttributes, account.SoulGroupAttributes)),
             row("Png/Skills/Ranks.png", "support", supporters, bonus(account.HeroSupportAttributes, unpack(books))),
             row("Png/Skills/Word.png", "academy", schools, bonus(account.MagicAcademyAttributes)) }
end

return Growth
