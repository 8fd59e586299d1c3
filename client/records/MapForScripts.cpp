/*
 * Wraps a record's map for scripts so that reading works as usual and every change throws.
 */
#include "client/records/MapForScripts.h"

#include "engine/script/LiveMap.h"

namespace Client
{

namespace
{

[[noreturn]] void RefuseChange()
{
    throw Engine::ConversionError("a configuration record cannot be changed");
}

} // namespace

Engine::Value MapForScripts(std::shared_ptr<void> map, const Engine::Type& type)
{
    return Engine::ToValue(std::make_shared<Engine::LiveMap>(std::move(map), type));
}

Engine::ContainerAccess ForReading(Engine::ContainerAccess access)
{
    // The parameter is a copy, so the accessors of the map type itself keep working for other
    // users.
    access.put = [](void*, const Engine::Value&, const Engine::Value&) { RefuseChange(); };
    // No return is needed, because RefuseChange() is [[noreturn]].
    access.remove = [](void*, const Engine::Value&) -> bool { RefuseChange(); };
    return access;
}

} // namespace Client
