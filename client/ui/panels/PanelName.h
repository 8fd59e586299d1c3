#pragma once

namespace Client
{

/// The panels whose behaviour is written here. Each has the row of its name in the table "panel".
enum class PanelName
{
    LevelMap,
    LoadingScenePanel,
    CameraControlUI,
    BattleMainUI,
    DialogUI,
    BlackScreenUI,
    LoginUI,
    PlotSelectorUI,
    MatchingBattlePanel,
    CountDownPanel,
    ConnectionTips,
    UpdatePanel,
    ConfirmCancelPanel,
    StoryPanel,
    VersionCheckPanel,
    StopServicesPanel,
    DownloadConfigPanel,
    CheckUpdatePanel
};

} // namespace Client
