-- The player's choices, which stay on the device.
local Settings = {}

local function read()
    local stored = DiskManager.ReadTempDataFromDisk("Settings")
    return stored ~= nil and stored:ToTable() or {}
end

function Settings.Get(name)
    return read()[name]
end

function Settings.Set(name, value)
    local settings = read()
    settings[name] = value
    DiskManager.WriteTempDataToDisk("Settings", settings)
end

return Settings
