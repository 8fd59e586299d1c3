-- Before the castle: the way into the game.
local View = require("ui.View")

local LoginPanel = {}

function LoginPanel.OnNew(view)
    view:Text("Bottom/Server", View.Say("login_server", NetWorkConnection.GATE_WAY_URL))
    view:OnClick("Bottom/Enter", function()
        require("ui.Login").Enter()
    end)
end

return LoginPanel
