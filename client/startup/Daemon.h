#pragma once

#include "engine/scene/Component.h"

namespace TavDaemon
{

/// Where the engine enters the game: the component of the first scene's object "daemon", which outlives every
/// scene. It fills `Client::Services` from its siblings and from the named objects of that scene, sets the
/// engine's switches and loads the log-in scene.
class Daemon : public Engine::Component
{
public:
    static inline int FirstSceneIndex = 1;

    static void QuitGame();
    static void Vibrate();

private:
    void OnCreated() override;
    void OnStarted() override;
    void OnApplicationQuit() override;
    /// The way to the log-in, if there is a server.
    void OnScriptsReady();
};

} // namespace TavDaemon
