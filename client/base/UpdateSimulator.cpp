#include "client/base/UpdateSimulator.h"
#include "engine/core/Describe.h"

namespace Client
{

Engine::Event<>& UpdateSimulator::OnUpdate()
{
    static Engine::Event<> handlers;
    return handlers;
}

void UpdateSimulator::OnFrame()
{
    // One failing skill must not stop the others.
    OnUpdate().CallEach("UpdateSimulator.OnUpdate");
}

} // namespace Client

DESCRIBE(Client::UpdateSimulator, Engine::Component) {}
