#pragma once

#include "engine/core/Describe.h"
#include "engine/scene/Component.h"

namespace TavDaemon
{

/// What happens whenever a scene has been loaded: sound and cameras take it over, and if it is the awaited
/// one, its battle starts, or the panel comes back that the player left for the last battle.
class LevelFinishedLoading : public Engine::Component
{
    DESCRIBED;

public:
    /// The scene counts as loaded once the panel that was reopened is there: see EndPanelWait().
    static inline bool IsWaitingPanelLoading = false;
    static inline bool IsShowMainScenePanel = false;
    /// Set by scripts: reopened in place of the panel that belongs to the last battle.
    static inline std::string ShowingPanelName;

    static void ShowUIPanelAfterBattle();
    /// A panel has finished showing, or cannot be shown. Does nothing unless one is waited for.
    static void EndPanelWait();

private:
    void OnEnabled() override;

    void OnLevelFinishedLoading(const std::string& scene);
    static void MakeConnectionWithCurrentScene(const std::string& scene);
};

} // namespace TavDaemon
