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
    const auto source = Engine::Resources::Load<Engine::Template>(name);
    return interface != nullptr && source ? &source->InstantiateInactive(interface) : nullptr;
}

void StandInPanel::Listen(Engine::Event<Engine::Node&>& event, std::function<void()> call)
{
    const std::function<void(Engine::Node&)> handler = [call = std::move(call)](Engine::Node&) { call(); };
    event.Set(Engine::Delegate<void(Engine::Node&)>(Engine::ToValue(handler).AsFunction()));
}

} // namespace GameOrvani
