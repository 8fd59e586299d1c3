#pragma once

#include "client/ui/panels/TemplatePanel.h"

namespace Engine
{
class Asset;
class Label;
class Picture;
class ProgressBar;
} // namespace Engine

namespace TavNotification
{
class TavEventArgs;
}

namespace TavGameUI
{

/// Covers the change from one scene to the next. Once its picture is on screen, everything of the old scene
/// goes.
class LoadingScenePanel : public TemplatePanel
{
public:
    Engine::Link<Engine::Label> TipsLabel;
    Engine::Link<Engine::ProgressBar> ProgressBar;
    Engine::Link<Engine::Picture> BGTexture;
    Engine::Link<Engine::Picture> LogoIcon;

    void OnShowCompleted(const Values& parameters) override;

private:
    /// Without a step forward for so long somebody is gone for whom the scene waits: the player is asked.
    static constexpr double Patience = 45; // seconds

    void OnCreated() override;
    void OnEnabled() override;
    void OnFrame() override;
    void ConfigLoadingBg();
    void ConfigTipsLabel();
    void OnTextureLoaded(const std::shared_ptr<Engine::Asset>& picture);
    Engine::Routine LeaveOldScene();
    void ClosePanel(Engine::Object*, TavNotification::TavEventArgs*);

    std::string background; // the picture's path
    float shownProgress = 0;
    double lastStep = 0; // when it changed
};

} // namespace TavGameUI
