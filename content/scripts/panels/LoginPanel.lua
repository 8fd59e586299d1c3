-- Before the castle: who is it that wants to go in?
local View = require("ui.View")
local Login = require("ui.Login")

local LoginPanel = {}

function LoginPanel.OnNew(view)
    local name = view:Get("Bottom/Name", TextInput)
    name.hint = View.Say("login_name")
    if Login.HasPublisher() then -- his page asks for the name
        view:Show("Bottom/Name", false)
        view:Node("Bottom/Enter").localPosition = Vector3(0, 30, 0)
    end
    view:Text("Bottom/Server", NetWorkConnection.HasServer() and View.Say("login_server", NetWorkConnection.GATE_WAY_URL)
              or View.Say("login_alone"))
    local function enter()
        if Login.HasPublisher() then
            Login.WithPublisher()
        else
            name:SaveValue()
            Login.Enter(name.value)
            name.isSelected = name.value:match("^%s*$") ~= nil
        end
    end
    view:OnClick("Bottom/Enter", enter)
    EventListener.Get(view:Node("Bottom/Name")).onSubmit:Add(enter)
end

function LoginPanel.OnShow(view) -- Return goes in
    if Login.HasPublisher() then
        InterfaceCamera.selectedObject = view:Node("Bottom/Enter")
    else
        view:Get("Bottom/Name", TextInput).isSelected = true
    end
end

function LoginPanel.OnBackKey() -- nothing lies behind it
end

return LoginPanel
