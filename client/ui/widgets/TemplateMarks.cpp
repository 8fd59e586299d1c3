#include "engine/core/Describe.h"
#include "engine/scene/Component.h"

/// Templates carry these for scripts that look for them; they do nothing themselves.
namespace Client
{

class NewerCardItem : public Engine::Component
{
};

class CheckAnchor : public Engine::Component
{
};

} // namespace Client

DESCRIBE(Client::NewerCardItem, Engine::Component) {}
DESCRIBE(Client::CheckAnchor, Engine::Component) {}
