/*
 * Chooses what a console button does when clicked; the handlers here just log a line. Find looks
 * for a handler by pass name first and falls back on one by position.
 */
#include "client/services/console/ControlButtonCallback.h"
#include "engine/core/Log.h"
#include "engine/core/Numbers.h"

namespace DeviceRuntimeDebug
{

void ControlButtonCallback::OnButtonClick_Blur(Engine::Node&)
{
    Engine::Log::Info("Blur");
}

void ControlButtonCallback::OnButtonClick_DoF(Engine::Node&)
{
    Engine::Log::Info("DoF");
}

void ControlButtonCallback::OnButtonClick_Bloom(Engine::Node&)
{
    Engine::Log::Info("Bloom");
}

// The position is a template argument because a handler is made from a function known at compile
// time; each position thus needs an instance of its own in the table below.
template <int Position> void ControlButtonCallback::OnButtonClick_Handle(Engine::Node&)
{
    Engine::Log::Info("OnButtonClick_Handle_" + Engine::ToText(Position));
}

ControlButtonCallback::Handler ControlButtonCallback::Find(std::string_view passName, size_t position)
{
    static const std::map<std::string_view, Handler> named{{"Blur", Handler::To<&OnButtonClick_Blur>()},
                                                           {"DoF", Handler::To<&OnButtonClick_DoF>()},
                                                           {"Bloom", Handler::To<&OnButtonClick_Bloom>()}};
    static const std::array numbered{
        Handler::To<&OnButtonClick_Handle<0>>(), Handler::To<&OnButtonClick_Handle<1>>(),
        Handler::To<&OnButtonClick_Handle<2>>(), Handler::To<&OnButtonClick_Handle<3>>(),
        Handler::To<&OnButtonClick_Handle<4>>(), Handler::To<&OnButtonClick_Handle<5>>(),
        Handler::To<&OnButtonClick_Handle<6>>(), Handler::To<&OnButtonClick_Handle<7>>()};
    const auto found = named.find(passName);
    // The name goes before the position: "Bloom" gets its own handler even at position 9, "Fog" at
    // position 2 gets the numbered one, and "Fog" at position 8 gets an empty handler.
    return found != named.end() ? found->second : position < numbered.size() ? numbered[position] : Handler();
}

} // namespace DeviceRuntimeDebug
