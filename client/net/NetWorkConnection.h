#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Component.h"

namespace Client
{

/// The game-server session, and the way to it from the log-in scene.
class NetWorkConnection : public Engine::Component
{
public:
    /// From the log-in scene's opening to the scripts, which take over from there.
    void SwitchNetWork();
    /// Also after a repair, when nothing of what was downloaded is left.
    void InitGame();

    // Addresses that follow from the gateway's host, "server.gateway" in the settings.
    static inline std::string HTTP_URL;
    static inline std::string CONFIG_URL;
    static inline std::string LOCALE_URL;
    static inline std::string GATE_WAY_URL; // the bare host
    static inline std::string HTTP_ACCOUNT_URL;
    static inline std::string AVATAR_URL;

    /// Names the text file that the player reads.
    std::string Locale = "en_us";
    /// From the end of each entry into the game to the start of the next.
    bool IsInGame = false;
    bool StaticConfigLoaded = false;
    /// Shown again by the next version check.
    Engine::Ref<Engine::Node> CheckUpdatePanel;

private:
    void OnCreated() override;

    static void ClearPersistentData();
    static void ConfigNetworkURL();
};

} // namespace Client
