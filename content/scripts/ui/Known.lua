-- What a function gives for each of some ids, as a list. An id that this build doesn't know costs its own entry, and not the panel;
-- the log tells once what was left out, and why.
local told = {}

return function(ids, make)
    local made = {}
    for _, id in ipairs(ids or {}) do
        local isKnown, value = pcall(make, id)
        if isKnown then
            made[#made + 1] = value
        elseif not told[tostring(value)] then
            told[tostring(value)] = true
            Engine.Log.Warning("left out: " .. tostring(value))
        end
    end
    return made
end
