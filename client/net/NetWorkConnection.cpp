#include "client/net/NetWorkConnection.h"
#include "engine/core/Describe.h"

DESCRIBE(Client::NetWorkConnection, Engine::Component)
{
    Field("IsInGame", &Self::IsInGame);
}
