/*
 * Keeps one revealer for each enabled component in step with the fog. Enabling builds it, every
 * frame refreshes its range and registers it once the fog has its faction, and disabling takes it
 * out again. Each frame then ends in Watch, where units with an image hide themselves if their
 * place is not revealed to RevealFaction. A separate starter makes the fog and the hero's marker
 * from templates.
 */
#include "client/ui/maps/fog/FogUnits.h"
#include "client/ui/maps/fog/FogOfWar.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/Text.h"
#include "engine/io/Resources.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"
#include "engine/widgets/Widget.h"

namespace Lumoplay_FogOfWar
{

using Client::FogOfWar;
using Client::Revealer;

void FogSeer::OnEnabled()
{
    revealer = std::make_shared<Revealer>(Revealer{VisionRange, GetFaction(), UpVision, GetNode()});
}

void FogSeer::OnFrame()
{
    // Only the range follows changes while enabled; faction and UpVision stay as they were read in
    // OnEnabled.
    revealer->VisionRange = VisionRange;
    // The fog may be set up after it, and again.
    if (!FogOfWar::IsRegistered(*revealer) && revealer->Faction < static_cast<int>(FogOfWar::Factions.size()))
    {
        // Faction 2 needs at least three entries in Factions; until they exist this is tried again
        // every frame.
        FogOfWar::RegisterRevealer(revealer);
    }
    Watch();
}

void FogSeer::OnDisabled()
{
    // It may never have been registered, if the fog had no entry for its faction.
    if (FogOfWar::IsRegistered(*revealer))
    {
        FogOfWar::UnRegisterRevealer(revealer);
    }
    revealer = nullptr;
}

} // namespace Lumoplay_FogOfWar

namespace Client
{

void ExampleUnitSprites::Watch()
{
    if (!Image || Faction == FogOfWar::RevealFaction)
    {
        return;
    }
    const bool isSeen =
        FogOfWar::IsPositionRevealedByFaction(GetNode().GetPosition(), FogOfWar::RevealFaction);
    // With a delay of 0.5 and frames of 0.2 seconds the time grows to 0.2, 0.4 and 0.6, so the
    // image goes in the third unseen frame. With a delay of 0 it goes in the first.
    unseenTime = isSeen ? 0 : unseenTime + Engine::Time::Delta();
    Image->SetEnabled(isSeen || unseenTime < TurnOffDelay);
}

void FowsStarter::OnStarted()
{
    constexpr const char* folder = "TavPrefabs/UI/Windows/BigSecretArea/";
    for (const auto& [part, name] :
         {std::pair("FogOfWarSystem", "FogOfWarSystem"), {"SecretMissionHero", "Revealer"}})
    {
        const auto source = Engine::Resources::Load<Engine::Template>(std::string(folder) + part);
        if (!source)
        {
            Engine::Log::Error(Engine::Concat("the program lacks ", folder, part));
            // One missing template does not keep the other from being made.
            continue;
        }
        Engine::Node& made = source->Instantiate();
        made.SetName(name);
        made.SetPosition(Engine::Vector3(0));
    }
}

void FogOfWarDontDestroy::OnStarted()
{
    GetNode().KeepAcrossScenes();
}

} // namespace Client

DESCRIBE(Lumoplay_FogOfWar::FogOfWarRevealer, Engine::Component)
{
    Field("VisionRange", &Self::VisionRange);
    Field("UpVision", &Self::UpVision);
}

DESCRIBE(Client::ExampleUnitSprites, Engine::Component)
{
    Field("VisionRange", &Self::VisionRange);
    Field("UpVision", &Self::UpVision);
    Field("Faction", &Self::Faction);
    Field("Image", &Self::Image);
    Field("TurnOffDelay", &Self::TurnOffDelay);
}

DESCRIBE(Client::FowsStarter, Engine::Component) {}

DESCRIBE(Client::FogOfWarDontDestroy, Engine::Component) {}
