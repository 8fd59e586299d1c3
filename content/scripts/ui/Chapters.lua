-- The campaign's chapters: as many as its table has.
-- `land`: the number of the country that the map has shown last.
local Chapters = { land = 1 }

local ID_COLUMN = 0

function Chapters.All()
    local chapters = {}
    for _, id in ipairs(BinLoader.Instance:GetIdsByConfigTableIndex(Configs.MapChapter, ID_COLUMN)) do
        chapters[#chapters + 1] = StaticConfigManager.GetInstance():GetMapChapterItemByItemId(id)
    end
    table.sort(chapters, function(a, b) return a.ItemID < b.ItemID end)
    return chapters
end

-- The one with that level; nothing for trials.
function Chapters.Of(level)
    for _, chapter in ipairs(Chapters.All()) do
        for _, id in ipairs(chapter.NormalLevel) do
            if id == level then
                return chapter
            end
        end
    end
end

return Chapters
