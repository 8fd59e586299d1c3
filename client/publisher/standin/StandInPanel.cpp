/*
 * Puts templates under the interface camera, finds their texts and binds their events, for panels
 * that take the place of a phone's own.
 */
#include "client/publisher/standin/StandInPanel.h"
#include "client/base/Services.h"
#include "client/config/DescriptionFormatter.h"
#include "engine/io/Resources.h"
#include "engine/scene/Node.h"
#include "engine/scene/Template.h"

namespace GameOrvani
{

Engine::Node* StandInPanel::Add(const char* name)
{
    Engine::Node* const interface = Client::Services::uiCamera.Get();
    const auto source = Engine::Resources::Load<Engine::Template>(name);
    // A template that can't be loaded gives null too. The copy starts inactive, so the caller can
    // fill it before it is seen.
    return interface != nullptr && source ? &source->InstantiateInactive(interface) : nullptr;
}

std::string StandInPanel::Say(const std::string& key, const std::string& part)
{
    const std::string text = Client::DescriptionFormatter::GetInstance().DescFormat(key, part);
    return !text.empty() ? text : key;
}

void StandInPanel::Listen(Engine::Event<Engine::Node&>& event, std::function<void()> call)
{
    // The event passes its node, which the caller's function doesn't take, so a wrapper drops it.
    const std::function<void(Engine::Node&)> handler = [call = std::move(call)](Engine::Node&) { call(); };
    event.Set(Engine::Delegate<void(Engine::Node&)>(Engine::ToValue(handler).AsFunction()));
}

} // namespace GameOrvani
