/*
 * Reconfigures the network addresses as two toggles change, and starts the game's network once the
 * choice is confirmed. Both toggles report to one handler, which only counts changes.
 */
#include "client/update/SwitchNetworkRoute.h"
#include "client/base/Services.h"
#include "client/net/NetWorkConnection.h"
#include "client/net/StartUpRoad.h"
#include "client/ui/DeviceStatusMonitor.h"
#include "engine/core/Describe.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Toggle.h"

namespace TavAux
{

using Client::NetWorkConnection;
using Client::Services;

void SwitchNetworkRoute::OnStarted()
{
    // Listeners come before the first values, so that changes reported by SetValue are counted
    // too.
    toggle1->onChange.Add<&SwitchNetworkRoute::OnChanged>(*this);
    toggle2->onChange.Add<&SwitchNetworkRoute::OnChanged>(*this);
    toggle1->SetValue(false);
    toggle2->SetValue(true);
}

void SwitchNetworkRoute::OnChanged()
{
    // The count starts again at zero after each rebuild.
    if (++flag == toggle1->group)
    {
        flag = 0;
        Services::netWorkConnection->GetRoad().ConfigNetworkURL();
    }
}

void SwitchNetworkRoute::OnConfirmed()
{
    Services::netWorkConnection->GetRoad().InitGameNetWork();
    DeviceStatusMonitor::GetInstance().Init(NetWorkConnection::GATE_WAY_URL);
    // Comes last, as it removes this component's own node.
    GetNode().Destroy();
}

} // namespace TavAux

DESCRIBE(TavAux::SwitchNetworkRoute, Engine::Component)
{
    Field("toggle1", &Self::toggle1);
    Field("toggle2", &Self::toggle2);
    Method("OnConfirmed", &Self::OnConfirmed);
}
