-- A request was refused. Parameters: the code, and what the server says.
local RequestErrorPanel = {}

function RequestErrorPanel.OnNew(view)
    view:OnClick("Close", function()
        UIManager.CloseTipPanel("RequestErrorPanel")
    end)
end

function RequestErrorPanel.OnShow(view, parameters)
    local texts = DescriptionFormatter.Instance
    local text = texts:DescFormat("request_error_" .. tostring(parameters[1]))
    view:Text("Text", text ~= "" and text or texts:DescFormat("request_error_common"))
end

return RequestErrorPanel
