#include "client/publisher/standin/StandInPanel.h"
#include "client/base/Services.h"
#include "engine/io/Resources.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"

namespace GameOrvani
{

Engine::Node* StandInPanel::Add(const char* name)
{
    Engine::Node* const interface = Client::Services::uiCamera.Get();
    const auto source = std::dynamic_pointer_cast<Engine::Template>(Engine::Resources::Load(name));
    return interface != nullptr && source ? &source->InstantiateInactive(interface) : nullptr;
}

} // namespace GameOrvani
