#pragma once

#include "engine/core/Json.h"
#include "engine/core/Object.h"
#include "engine/core/Ref.h"

namespace Engine
{
class Node;
}

namespace Client
{

class NetWorkConnection;

/// From the log-in scene's opening to the scripts: what the program came with is put in place, the texts
/// come, and the version check tells what else there is.
class StartUpRoad : public Engine::Object
{
public:
    using Json = Engine::Json;

    explicit StartUpRoad(NetWorkConnection& connection) : connection(connection) {}

    void SwitchNetWork();
    void ConfigNetworkURL();
    void InitGameNetWork();
    void InitNetData();
    static void ClearPersistentData();
    void InstallDelivered();
    void CheckLocale();
    /// The version check; also after a repair, when nothing of what was downloaded is left.
    void InitGame();
    void InitGameCallBack(bool ok, const Json& data);
    /// False for a host that is none, and after too many of them.
    bool RedirectGateWayURL(const std::string& host);
    void CheckMinClientVersion();

    /// Shown again by the next version check.
    Engine::Ref<Engine::Node> checkUpdatePanel;

private:
    void DownloadLocale();
    void ShowCheckUpdatePanel();
    void EndVersionCheck();
    void StartGame();

    NetWorkConnection& connection;
    int redirections = 0;
};

} // namespace Client
