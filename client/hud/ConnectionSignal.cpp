/*
 * Shows the ping as an icon, a colour and a number, in shared battles only. Configure switches the
 * widgets and fills them at once, so that they don't wait for the first interval of Advance.
 */
#include "client/hud/ConnectionSignal.h"
#include "client/heroes/BattleTerms.h"
#include "client/hud/BattleMainUI.h"
#include "client/hud/HudColors.h"
#include "client/ui/DeviceStatusMonitor.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Sprite.h"

namespace Client
{

void ConnectionSignal::Configure()
{
    const bool isShared = panel.GetTerms().type == TavGamePlay::BattleTypes::MPVE;
    panel.NetworkSignal->GetNode().SetActive(isShared);
    panel.NetworkPing->GetNode().SetActive(isShared);
    Refresh();
}

void ConnectionSignal::Advance(float seconds)
{
    constexpr float interval = 5;
    time += seconds;
    if (time >= interval)
    {
        time = 0;
        Refresh();
    }
}

void ConnectionSignal::Refresh() const
{
    if (panel.GetTerms().type != TavGamePlay::BattleTypes::MPVE)
    {
        return;
    }
    const auto* monitor = Engine::Node::FindComponent<TavAux::DeviceStatusMonitor>();
    // Without a monitor, or with a negative value, the ping counts as 0.
    const int ping = monitor != nullptr ? std::max(monitor->PingValue, 0) : 0;
    // Both limits belong to the better step: 100 is still green and 300 still yellow. Above 300
    // the text stays at "500ms", whatever the real value, so 301 and 2000 look the same.
    panel.NetworkSignal->SetSpriteName(ping > 300   ? panel.PingName1
                                       : ping > 100 ? panel.PingName2
                                                    : panel.PingName3);
    panel.NetworkPing->SetColor(ping > 300   ? HudColors::Red
                                : ping > 100 ? HudColors::Yellow
                                             : HudColors::Green);
    panel.NetworkPing->SetText(Engine::Concat(ping > 300 ? 500 : ping, "ms"));
}

} // namespace Client
