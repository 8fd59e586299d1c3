/*
 * Writes the content version into a label whenever the notification centre reports that it has
 * changed; the event's arguments are not used, as the text is fetched anew.
 */
#include "client/startup/VersionInfo.h"
#include "client/base/NotificationCenter.h"
#include "client/update/ContentVersion.h"
#include "engine/widgets/Label.h"

namespace TavAux
{

using TavNotification::Events;
using TavNotification::NotificationCenter;

void VersionInfo::OnEnabled()
{
    NotificationCenter::GetInstance().AddWhileOn<&VersionInfo::ConfigVersionLabel>(
        Events::RESOURCE_VERSION_CHANGED, *this);
}

void VersionInfo::ConfigVersionLabel(Engine::Object*, TavNotification::TavEventArgs*)
{
    // The link may be empty, and then the event passes without effect.
    if (VersionLabel)
    {
        VersionLabel->SetText("Ver: " + Client::ContentVersion::Full());
    }
}

} // namespace TavAux

DESCRIBE(TavAux::VersionInfo, Engine::Component)
{
    Field("VersionLabel", &Self::VersionLabel);
}
