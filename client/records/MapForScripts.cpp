#include "client/records/MapForScripts.h"

#include "engine/script/LiveMap.h"

namespace Client
{

Engine::Value MapForScripts(std::shared_ptr<void> map, const Engine::Type& type)
{
    return Engine::ToValue(std::make_shared<Engine::LiveMap>(std::move(map), type));
}

void RefuseChange()
{
    throw Engine::ConversionError("a configuration record cannot be changed");
}

} // namespace Client
