return require("ui.BattleLoading")
