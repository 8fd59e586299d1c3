-- A panel's controls, by their paths in its template: View.Of(node):Text("Frame/Title", "Heroes")
local View = {}
View.__index = View

local NEXT = 18 -- between neighbours in a line
local GUARDED = 0.5 -- seconds

local cameAt = {} -- of panels that came by themselves, by name

function View.Of(node, panel)
    return setmetatable({ node = node, panel = panel or node.name }, View)
end

-- Texts of the player's language. A key without a text reads as itself, so that nobody misses the gap.
function View.Say(key, ...)
    local text = DescriptionFormatter.Instance:DescFormat(key, ...)
    return text ~= "" and text or key
end

-- Names one after the other, as the player's language lists them.
function View.Join(names)
    return table.concat(names, View.Say("list_comma"))
end

function View:Node(path)
    if path == nil or path == "" then
        return self.node
    end
    return self.node:Find(path) or error(self.node.name .. " has no " .. path, 2)
end

function View:At(path)
    return View.Of(self:Node(path), self.panel)
end

function View:Get(path, class)
    return self:Node(path):GetComponent(class) or error(self.node.name .. "/" .. path .. " lacks a component", 2)
end

function View:Text(path, text)
    self:Get(path, Label).text = tostring(text)
end

function View:Show(path, isOn)
    self:Node(path):SetActive(isOn and true or false)
end

-- Of a row of stars, named by their numbers: so many shine.
function View:Stars(path, count)
    local row = self:Node(path)
    for i = 1, row.childCount do
        self:Get(path .. "/" .. i, Sprite).alpha = i <= count and 1 or 0.2
    end
end

-- A picture by its path in content. Its bundle goes with the panel.
function View:Picture(path, asset)
    if not asset then -- of a row that a game doesn't have
        return
    end
    local picture = self:Get(path, Picture)
    AssetLoader.LoadAssetAsync(asset, function(texture)
        if IsAlive(picture) then
            picture.texture = texture
        end
    end, AssetUnloadMode.Normal)
    UIManager.RegisterUIDynamicAssets(self.panel, asset)
end

-- Entries in a grid: a copy of its "Item" for each, named by its number. `fill` gets the copy's view and the entry, and `tap`, if
-- there is one, the number of the one that was tapped: that of the latest filling.
function View:Row(path, entries, fill, tap)
    local list = self:Node(path)
    for i, entry in ipairs(entries) do
        local item = list:Find(tostring(i))
        if not item then
            item = list:Find("Item"):Clone(list)
            item.name = tostring(i)
        end
        if tap then
            EventListener.Get(item):SetOnClick(function()
                tap(i)
            end)
        end
        item:SetActive(true)
        fill(View.Of(item, self.panel), entry)
    end
    for i = #entries + 1, list.childCount do
        local item = list:Find(tostring(i))
        if item then
            item:SetActive(false)
        end
    end
    local grid = list:GetComponent(Grid)
    if grid then
        grid:Reposition()
    end
end

-- The first of the entries below that path, beside each other: pictures with numbers, each of which takes a cell, or what its number
-- needs. All together take no more than the room: first the cells get narrower, then everything smaller. They begin at the path's
-- place, or lie around it.
function View:Line(path, count, cell, room, isCentred)
    local line, places, length = self:Node(path), {}, 0
    cell = math.min(cell, room / math.max(count, 1))
    for i = 1, count do
        local number = line:Find(i .. "/Number")
        local width = number.localPosition.x + number:GetComponent(Label).textSize.x
        places[i] = length
        length = length + (i < count and math.max(cell, width + NEXT) or width)
    end
    local scale = math.min(1, room / math.max(length, 1))
    line.localScale = Vector3(scale, scale, 1)
    for i, place in ipairs(places) do
        line:Find(tostring(i)).localPosition = Vector3(place - (isCentred and length / 2 or 0), 0, 0)
    end
end

-- A row, or several, that scroll. It stays where it was, as far as there are entries; where it was empty before it starts at its
-- beginning: nothing had a place yet.
function View:List(path, entries, fill, tap)
    local first = self:Node(path):Find("1")
    local wasEmpty = not (first and first.activeSelf)
    self:Row(path, entries, fill, tap)
    local scroll = self:Get(path, ScrollView)
    if wasEmpty then
        scroll:ResetPosition()
    else
        scroll.position = scroll.position -- what is shorter now has moved out of sight
    end
    scroll:Move(Vector2(0, 0)) -- the bar learns how much there is
    scroll.verticalBar.gameObject:SetActive(scroll.verticalBar.barSize < 0.99)
end

-- Scrolls a list to its beginning, or as far as it takes to see the entry with that number.
function View:Reveal(path, number)
    local list, scroll, entries = self:Node(path), self:Get(path, ScrollView), 0
    while list:Find(tostring(entries + 1)) and list:Find(tostring(entries + 1)).activeSelf do
        entries = entries + 1
    end
    local function depthOf(entry)
        return list:Find("1").localPosition.y - list:Find(tostring(entry)).localPosition.y
    end
    local length, height = entries > 0 and depthOf(entries) or 0, self:Get(path, Grid).cellHeight
    local isSeen = length == 0 or depthOf(number) + height <= scroll.verticalBar.barSize * (length + height) + 1
    scroll.position = Vector2(0, isSeen and 0 or depthOf(number) / length)
end

-- What is pressed just as a panel comes by itself was meant for what it covers.
function View.Guard(panel)
    cameAt[panel] = EachFrame.now
end

function View.IsMeant(panel)
    return cameAt[panel] == nil or EachFrame.now - cameAt[panel] >= GUARDED
end

-- Those of the panels, by their names, that are open windows: they keep fingers from what lies below.
function View.Windows(panels)
    local names = {}
    for name, panel in pairs(panels) do
        if IsAlive(panel) and panel.activeInHierarchy and panel:Find("Veil") then
            names[name] = true
        end
    end
    return names
end

-- For a new panel: what is added once stays.
function View:OnClick(path, handler)
    EventListener.Get(self:Node(path)).onClick:Add(function(...)
        if View.IsMeant(self.panel) then
            handler(...)
        end
    end)
end

-- What the client tells, by an event's number or name in TavNotification.Events, for as long as the panel is there.
function View:Hear(event, handler)
    local bus = TavNotification.NotificationCenter.GetInstance()
    local function hear(...)
        if IsAlive(self.node) then
            handler(...)
        elseif type(event) == "number" then
            ClientEvents:Off(event, hear)
        else
            bus:RemoveEventHandler(event, hear)
        end
    end
    if type(event) == "number" then
        ClientEvents:On(event, hear)
    else
        bus:AddEventHandler(event, hear)
    end
end

-- A tip goes by itself; a screen gives way to the one before it.
function View:Close()
    if UIManager.TipPanelDic[self.panel] then
        UIManager.CloseTipPanel(self.panel)
    else
        UIManager.BackUIPanel()
    end
end

return View
