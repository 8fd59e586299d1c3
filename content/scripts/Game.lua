-- The sample game's own start. A file "Try.lua" beside this one runs too: the place to drive the client from outside.
require("ui.Plots").Listen()
require("ui.Cheering").Listen()
require("ui.Tales").Listen()
require("ui.Stories").Listen()
require("ui.SkillBar").Listen()
require("ui.Lesson").Listen()
require("ui.Artifacts").Listen()

require("ui.TeamBattle") -- which a server may open at any time

require("ui.BattleLoading") -- hears how far others are before it is seen

require("ui.Strength") -- of heroes who grow

require("ui.Chat") -- hears what is said from the start

local found, problem = pcall(require, "Try")
if not found and not tostring(problem):find("module 'Try' not found", 1, true) then
    error(problem, 0)
end
