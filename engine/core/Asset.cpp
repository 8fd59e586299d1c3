/*
 * Describes an asset by its name, to be read and set.
 */
#include "engine/core/Asset.h"
#include "engine/core/Describe.h"

DESCRIBE(Engine::Asset, Engine::Object)
{
    Property("name", &Self::GetName, &Self::SetName);
}
