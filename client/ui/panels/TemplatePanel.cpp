/*
 * Hangs a panel filled in code under the container of its unload mode, resets its position and
 * scale, and leaves the filling to the virtual OnShowCompleted. Show keeps the node that Close
 * later switches off. Guard and IsMeant share one deadline in real time, by which a panel can tell
 * early presses from meant ones.
 */
#include "client/ui/panels/TemplatePanel.h"
#include "client/base/Services.h"
#include "engine/core/Describe.h"
#include "engine/core/Text.h"
#include "engine/scene/Node.h"
#include "engine/scene/Time.h"

namespace TavGameUI
{

using Client::AssetUnloadMode;
using Client::Services;

void TemplatePanel::Show(AssetUnloadMode unloadMode, const Values& parameters)
{
    Engine::Node& node = GetNode();
    // Until this is set, Close finds nothing to switch off and does nothing.
    shown = node;
    node.SetParent(
        (unloadMode == AssetUnloadMode::Normal ? Services::scenePanels : Services::keptPanels).Get(), false);
    node.SetLocalPosition(Engine::Vector3(0));
    node.SetLocalScale(Engine::Vector3(1));
    OnShowCompleted(parameters);
}

void TemplatePanel::OnShowCompleted(const Values&)
{
    GetNode().SetActive(true);
}

void TemplatePanel::Guard()
{
    constexpr double guarded = 0.5; // seconds, as for the panels of scripts
    // Called at 10.0, it makes IsMeant false before 10.5 and true from then on.
    deafUntil = Engine::Time::Real() + guarded;
}

bool TemplatePanel::IsMeant() const
{
    return Engine::Time::Real() >= deafUntil;
}

void TemplatePanel::FailParameter(size_t index, const char* what, const std::exception& reason)
{
    // The index counts from 0 but the message from 1: index 0 is "parameter 1".
    throw Engine::ConversionError(
        Engine::Concat("parameter ", static_cast<int>(index) + 1, ", ", what, ": ", reason.what()));
}

void TemplatePanel::Close(bool)
{
    if (shown)
    {
        shown->SetActive(false);
    }
}

} // namespace TavGameUI

DESCRIBE(TavGameUI::TemplatePanel, Engine::Component)
{
    Property(
        "PanelName", +[](Self& self) { return self.PanelName; },
        +[](Self& self, Client::PanelName name) { self.PanelName = name; });
    Method("Show", &Self::Show);
    Method("Close", &Self::Close);
    Method("OnClosePanelByDevice", &Self::OnClosePanelByDevice);
    Method("OnShowCompleted", &Self::OnShowCompleted);
}
