-- Of the campaign, of crusades, and of battles that the server decides.
local Defeat = require("ui.Defeat")

return {
    ComesUnasked = true,
    OnNew = Defeat.Prepare,
    OnShow = function(view)
        Defeat.Show(view)
    end,
    OnBackKey = require("ui.Battle").Leave,
}
